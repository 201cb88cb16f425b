/*
 * Forwards questions and reports to the Java side through one bridge, each as a method constant
 * with a list of texts. The wrappers inside the namespace add fixed keys and the script binding to
 * the plain calls. App and channel ids come from the game configuration instead, and links are
 * opened by the engine's application object.
 */
#include "game/core/platform/DeviceTools.h"

#include "engine/base/Log.h"
#include "engine/platform/Application.h"
#include "engine/platform/JavaBridge.h"
#include "engine/script/Binder.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/GameConfig.h"

using engine::JavaBridge;

std::string DeviceToolsEx::getInfoFromDevice(const std::string& key)
{
    // The optional tells a failed call from an empty answer: the failure is logged, but the caller
    // gets an empty text either way.
    const std::optional<std::string> text = JavaBridge::instance().call({JavaBridge::kGetInfoFromDevice, {key}});
    if (!text) engine::log("DEVICE_EX: getStaticMethodInfo == false");
    return text.value_or("");
}

void DeviceToolsEx::logForBugly(const std::string& tag, const std::string& text)
{
    JavaBridge::instance().call({JavaBridge::kLogForBugly, {tag, text}});
}

void DeviceToolsEx::setReportInfo(const std::string& category, const std::string& key, const std::string& value)
{
    JavaBridge::instance().call({JavaBridge::kSetReportInfo, {category, key, value}});
}

namespace varn {

std::string DeviceTools::getInfoFromDevice(const std::string& key) { return DeviceToolsEx::getInfoFromDevice(key); }
std::string DeviceTools::getTovaxinSite() { return getInfoFromDevice("tovaxin_site"); }
std::string DeviceTools::getTovaxinKey() { return getInfoFromDevice("tovaxin_key"); }
void DeviceTools::logForBugly(const std::string& tag, const std::string& text) { DeviceToolsEx::logForBugly(tag, text); }
void DeviceTools::setInfo(const std::string& category, const std::string& key, const std::string& value)
{
    DeviceToolsEx::setReportInfo(category, key, value);
}

void SDKBridge::openUrl(const std::string& url)
{
    // Without an application object the request is dropped silently.
    if (engine::Application* application = engine::Application::instance()) application->openUrl(url);
}

std::string SDKBridge::getAppId() { return GameConfig::Instance() ? GameConfig::Instance()->appId : std::string(); }
// The channel id is kept as text and parsed on each call. Before the configuration exists this
// gives 0, and getAppId an empty text.
int SDKBridge::getPlatfromId() { return GameConfig::Instance() ? StringUtil::ParseInt(GameConfig::Instance()->sdkChannelId) : 0; }

// It is the scripts that put the device's values into the client configuration.
static const auto binding =
    engine::ScriptClass<DeviceTools>("varnplatform", "varn.DeviceTools").fn<&DeviceTools::getInfoFromDevice>("getInfoFromDevice");

} // namespace varn
