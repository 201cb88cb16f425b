#include "game/config/ServerConfig.h"

#include "engine/files/Files.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"
#include "game/core/base/StringUtil.h"

#include <tinyxml2.h>

namespace varn {

MANAGER(ServerConfig)

void ServerConfig::init()
{
    tinyxml2::XMLDocument document;
    const std::string text = engine::files::read("../res/settings.xml");
    m_loaded = document.Parse(text.c_str(), text.size()) == tinyxml2::XML_SUCCESS;
}

const std::string* ServerConfig::findSwitch(const std::string& key) const
{
    const auto it = m_switches.find(key);
    return it == m_switches.end() ? nullptr : &it->second;
}

bool ServerConfig::getSwitchBool(const std::string& key, bool def) const
{
    const std::string* value = findSwitch(key);
    return value ? *value == "true" : def;
}

int32_t ServerConfig::getSwitchInt(const std::string& key, int32_t def) const
{
    const std::string* value = findSwitch(key);
    return value && StringUtil::BeginsWithNumber(*value) ? StringUtil::ParseInt(*value) : def;
}

float ServerConfig::getSwitchFloat(const std::string& key, float def) const
{
    const std::string* value = findSwitch(key);
    return value && StringUtil::BeginsWithNumber(*value) ? StringUtil::ParseFloat(*value) : def;
}

std::string ServerConfig::getSwitchStr(const std::string& key, const std::string& def) const
{
    const std::string* value = findSwitch(key);
    return value ? *value : def;
}

static const auto binding = engine::ScriptClass<ServerConfig>("varn", "varn.ServerConfig")
    .fn<&ServerConfig::Instance>("Instance")
    .fn<&ServerConfig::isLoadComplete>("isLoadComplete")
    .fn<&ServerConfig::setSwitch>("setSwitch")
    .fn<&ServerConfig::getSwitchBool>("getSwitchBool")
    .fn<&ServerConfig::getSwitchInt>("getSwitchInt")
    .fn<&ServerConfig::getSwitchFloat>("getSwitchFloat")
    .fn<&ServerConfig::getSwitchStr>("getSwitchStr");

} // namespace varn
