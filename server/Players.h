// Accounts and players, in one file that is always whole.
#pragma once

#include <saved.pb.h>

#include <string>

namespace server {

class Players {
public:
    // An empty path keeps them in memory only.
    explicit Players(const std::string& path);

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
    // Writes a new file and puts it into the place of the old one.
    void save();

private:
    static void setPassword(saved::Account& account, const std::string& password);
    const saved::Account* account(const std::string& name) const;

    std::string m_path;
    saved::World m_world;
    bool m_changed = false;
};

} // namespace server
