// Players whose chat lines are not shown. Every account has its own list in the settings store.
#pragma once

#include "engine/base/Object.h"
#include "game/core/base/Singleton.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>

namespace varn {

class BlackItem : public engine::ScriptObject {
public:
    BlackItem() = default;
    BlackItem(int64_t id, std::string name, std::string guildName, int32_t headId, int32_t level, int32_t vipLevel);

    int64_t getId() const { return m_id; }
    const std::string& getName() const { return m_name; }
    const std::string& getGuildName() const { return m_guildName; }
    int32_t getHeadId() const { return m_headId; }
    int32_t getLevel() const { return m_level; }
    int32_t getvipLevel() const { return m_vipLevel; }
    bool equal(const BlackItem& other) const;
    bool equal(int64_t id, const std::string& name, const std::string& guildName, int32_t headId, int32_t level, int32_t vipLevel) const;

private:
    int64_t m_id = 0;
    std::string m_name;
    std::string m_guildName;
    int32_t m_headId = 0;
    int32_t m_level = 0;
    int32_t m_vipLevel = 0;
};

class BlackListModel : public Singleton<BlackListModel> {
public:
    // The list of the player who is logged in; again only with `force` or for another player.
    void init(bool force);
    void save();
    void add(int64_t id, const BlackItem& item) { update(id, item); }
    void add(int64_t id, const std::string& name, const std::string& guildName, int32_t headId, int32_t level, int32_t vipLevel);
    // Writes the store only when something is different.
    void update(int64_t id, const BlackItem& item);
    void update(int64_t id, const std::string& name, const std::string& guildName, int32_t headId, int32_t level, int32_t vipLevel);
    void remove(int64_t id);
    BlackItem* getBlackItem(int64_t id) const;
    bool isInBlackList(int64_t id) const { return m_items.contains(id); }
    bool isMaxBlacklist() const;
    const std::map<int64_t, std::shared_ptr<BlackItem>>& getAll() const { return m_items; }
    // Before another login. The stored list stays as it is.
    void clean();

private:
    void load();

    int64_t m_playerId = 0; // whose list is loaded; 0 = none
    std::map<int64_t, std::shared_ptr<BlackItem>> m_items;
};

} // namespace varn
