// Which image atlases the player's city needs: remembered, so that the next start can load them ahead.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/model/Records.h"
#include "game/model/Types.h"

#include <set>

namespace varn::msg {
class DActorSkinInfo;
} // namespace varn::msg

namespace varn {

class PlayerCacheModel : public Singleton<PlayerCacheModel> {
public:
    enum Category : int32_t { Unit = 1, Building = 2, Skin = 3, Decoration = 4 };

    PlayerCacheModel() { init(); }
    void init();
    void save() const;
    const std::set<std::string>& getAll() const { return m_names; }

    void insert(const std::string& name) { m_names.insert(name); }
    void insert(int32_t category, int32_t key);
    void insert(const RecordList<msg::DActorSkinInfo>& skins);
    void insert(const std::map<int64_t, engine::RefPtr<BuildingData>>& buildings);
    void insertTroop(const std::vector<BaseTroopData*>& troops);
    int32_t getConfUnitPlistSn(int32_t category, int32_t key) const;

private:
    std::set<std::string> m_names;
    std::map<std::pair<int32_t, int32_t>, std::vector<std::string>> m_known; // by category and key
};

} // namespace varn
