// The server settings document, and the switches that the scripts set.
#pragma once

#include "game/core/base/Singleton.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace varn {

class ServerConfig : public Singleton<ServerConfig> {
public:
    void init();
    bool isLoadComplete() const { return m_loaded; }

    void setSwitch(const std::string& key, const std::string& value) { m_switches[key] = value; }
    // Only "true" is true; a number that cannot be read is the default.
    bool getSwitchBool(const std::string& key, bool def) const;
    int32_t getSwitchInt(const std::string& key, int32_t def) const;
    float getSwitchFloat(const std::string& key, float def) const;
    std::string getSwitchStr(const std::string& key, const std::string& def) const;

private:
    const std::string* findSwitch(const std::string& key) const;

    std::unordered_map<std::string, std::string> m_switches;
    bool m_loaded = false;
};

} // namespace varn
