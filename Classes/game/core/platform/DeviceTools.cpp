#include "game/core/platform/DeviceTools.h"

#include "engine/platform/Application.h"
#include "game/core/config/GameConfig.h"

#include <cstdlib>

std::string DeviceToolsEx::getInfoFromDevice(const std::string&) { return {}; }
void DeviceToolsEx::logForBugly(const std::string&, const std::string&) {}
void DeviceToolsEx::setReportInfo(const std::string&, const std::string&, const std::string&) {}

namespace varn {

std::string DeviceTools::getInfoFromDevice(const std::string& key) { return DeviceToolsEx::getInfoFromDevice(key); }
std::string DeviceTools::getTovaxinSite() { return getInfoFromDevice("tovaxin_site"); }
std::string DeviceTools::getTovaxinKey() { return getInfoFromDevice("tovaxin_key"); }
void DeviceTools::logForBugly(const std::string& tag, const std::string& text) { DeviceToolsEx::logForBugly(tag, text); }
void DeviceTools::setInfo(const std::string& category, const std::string& key, const std::string& value) { DeviceToolsEx::setReportInfo(category, key, value); }

void SDKBridge::openUrl(const std::string& url)
{
    if (engine::Application* application = engine::Application::instance()) application->openUrl(url);
}

std::string SDKBridge::getAppId() { return GameConfig::Instance() ? GameConfig::Instance()->appId : std::string(); }
int SDKBridge::getPlatfromId() { return GameConfig::Instance() ? std::atoi(GameConfig::Instance()->sdkChannelId.c_str()) : 0; }

} // namespace varn
