// Accounts, players, what they share, and their battle records. The server works on them in memory, and saves what has
// changed before it answers. A new store begins with "players.txt" of its folder, a saved.World as text, if there is one.
#pragma once

#include "server/Store.h"

#include <saved.pb.h>

#include <map>
#include <string>

namespace server {

class Players {
public:
    // Without a folder they are kept in memory only.
    explicit Players(const std::string& folder);

    bool addAccount(const std::string& name, const std::string& password);
    // For an account that somebody else vouches for: its password is a new one each time.
    std::string renewPassword(const std::string& name);
    bool hasAccount(const std::string& name) const;
    bool isPassword(const std::string& name, const std::string& password) const;

    saved::World& world() { return m_world; }
    saved::Player* find(int64_t id);
    saved::Player& add(const std::string& account);
    void remove(int64_t id);
    int64_t newId();

    void changed() { m_changed = true; }
    // False while it cannot be done: nothing may be confirmed then.
    bool save();

    void saveRecord(int64_t id, const std::string& record);
    // Empty when there is none.
    std::string loadRecord(int64_t id);

private:
    static void setPassword(saved::Account& account, const std::string& password);
    const saved::Account* account(const std::string& name) const;

    using Rows = std::map<std::pair<std::string, std::string>, std::string>; // bytes by kind and key
    bool load();
    void takeOver(const std::string& textFile);
    Rows rows();

    Store m_store;
    Rows m_saved;
    std::map<int64_t, std::string> m_newRecords;
    saved::World m_world;
    bool m_changed = false;
};

} // namespace server
