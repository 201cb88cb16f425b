/*
 * Gathers what the client knows about itself into the GameConfig singleton and hands it to
 * scripts. init() clears the device and channel fields, restores the last address and name from
 * the settings, and lets readFile() lay GameConfig.xml over the members. Device details and the
 * platform login arrive through their own calls, which belong after init(), as it would wipe part
 * of them. saveIpAndUsername() writes the settings that init() and getLastServerList() read back.
 */
#include "game/core/config/GameConfig.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/files/Settings.h"
#include "engine/platform/Application.h"
#include "engine/platform/Jni.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"
#include "game/core/layer/Screens.h"
#include "game/core/base/StringUtil.h"

#include <guid.h>
#include <rapidjson/writer.h>
#include <tinyxml2.h>

#include <algorithm>
#include <sstream>

namespace varn {

MANAGER(GameConfig)

namespace {

constexpr std::ptrdiff_t kLastServers = 4;

std::string newGuid()
{
#ifdef GUID_ANDROID
    GuidGenerator generator(engine::javaEnvironment());
#else
    GuidGenerator generator;
#endif
    std::ostringstream text;
    text << generator.newGuid();
    return text.str();
}

} // namespace

void GameConfig::init()
{
    if (const engine::Application* application = engine::Application::instance()) {
        using Platform = engine::Application::Platform;
        const Platform platform = application->targetPlatform();
        // Windows counts as Android here. On a platform outside these three, device keeps the
        // value it had, empty at first.
        if (platform == Platform::Android || platform == Platform::Windows) device = "android";
        if (platform == Platform::Ios) device = "ios";
        language = application->currentLanguage();
    }
    // Reset before readFile(), so debug ends up true only if the file says so this time. Values
    // such as loginType get no reset and survive a second init() when the file leaves them out.
    debug = false;
    sdkChannelId = "0";
    for (std::string* text : {&deviceType, &deviceVersion, &deviceGuid, &deviceMac, &deviceImei, &deviceUserAgent, &deviceConnectType,
                              &channelCode, &channelUserid, &promotionCode})
        text->clear();
    deviceJailbroken = 0;
    cppVersion = "1.0.0.0";

    defaultIP = engine::settings::getText("currentIP");
    defaultName = engine::settings::getText("currentName");
    readFile();

    sdkControl = engine::files::exists("SDKConfig.xml");
    if (sdkControl) engine::log("SdkControl*************************************");

    // Serves until saveSDKLoginInfo() brings the platform's token.
    sdkToken = newGuid();
    if (debug) engine::log("[GameConfig::debug] %s", sdkToken);
}

// What the file leaves out stays as it is.
void GameConfig::readFile()
{
    tinyxml2::XMLDocument document;
    // On success the parsed tree stays in `document` for the code below. A second Parse() drops
    // the first attempt's tree, so the two files never mix. A document without a root element
    // counts as unusable too.
    const auto isUsable = [&document](const std::string& path) {
        const std::string text = engine::files::read(path);
        if (document.Parse(text.c_str(), text.size()) == tinyxml2::XML_SUCCESS && document.RootElement()) return true;
        engine::log("%s cannot be used: %s", path, text.empty() ? "missing or empty" : document.ErrorStr());
        return false;
    };
    // An update may have brought a damaged one.
    constexpr const char* kFile = "GameConfig.xml";
    if (!isUsable(kFile) && !isUsable(engine::files::packagedRoot() + kFile)) {
        // The game still comes as far as it can: with the settings beside the package, to the enter-game screen.
        if (serverXmlUrlType.empty()) {
            // Once a type is known, from an earlier init() for instance, a failed read leaves it
            // and the first screen alone.
            serverXmlUrlType = "local";
            firstView = EnterGame;
        }
        return;
    }
    const tinyxml2::XMLElement* root = document.RootElement();
    // An absent element keeps the member, but one whose value is missing or unreadable gives
    // tinyxml2's default: false here, 0 for the numbers below.
    if (const auto* element = root->FirstChildElement("debug")) debug = element->BoolAttribute("value");
    if (const auto* element = root->FirstChildElement("serverXmlUrl")) {
        if (const char* value = element->Attribute("value")) serverXmlUrl = value;
        if (const char* type = element->Attribute("type")) serverXmlUrlType = type;
    }
    if (const auto* element = root->FirstChildElement("firstView")) firstView = element->IntAttribute("value");
    if (const auto* element = root->FirstChildElement("guideOpen")) guideOpen = element->IntAttribute("value");
    if (const auto* element = root->FirstChildElement("loginType")) loginType = element->IntAttribute("value");
    const auto readText = [root](const char* name, std::string& target) {
        const auto* element = root->FirstChildElement(name);
        // Element and attribute must both be there, since assigning a null pointer to a
        // std::string is undefined. So developerBattleHost keeps its default when the file does
        // not name one.
        if (const char* value = element ? element->Attribute("value") : nullptr) target = value;
    };
    readText("savedLoginKey", savedLoginKey);
    readText("developerBattleHost", developerBattleHost);
}

std::string GameConfig::getLoginStr(const std::string& userName, const std::string& password) const
{
    // The writer escapes what JSON demands, so a quote in the password cannot end the string
    // early, and the explicit sizes keep a zero byte from cutting it short.
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    writer.StartObject();
    writer.Key("uname");
    writer.String(userName.c_str(), static_cast<rapidjson::SizeType>(userName.size()));
    writer.Key("upass");
    writer.String(password.c_str(), static_cast<rapidjson::SizeType>(password.size()));
    writer.EndObject();
    return {buffer.GetString(), buffer.GetSize()};
}

void GameConfig::saveSDKLoginInfo(const std::string& token, int64_t uid, const std::string& name, const std::string& userId,
                                  const std::string& channelId, const std::string& platform, const std::string& key)
{
    // A uid of 0 becomes "0", which is not empty and so keeps the login.
    saveSDKLoginInfo(token, std::to_string(uid), name, userId, channelId, platform, key);
}

void GameConfig::saveSDKLoginInfo(const std::string& token, const std::string& uid, const std::string& name, const std::string& userId,
                                  const std::string& channelId, const std::string& platform, const std::string& key)
{
    // Must come before saveSDKUidAndChannel(), which takes the flag back when the uid is empty;
    // the other way round, a login without a uid would count.
    sdkLogined = true;
    sdkToken = token;
    sdkName = name;
    sdkUserId = userId;
    sdkPlatform = platform;
    sdkFKey = key;
    saveSDKUidAndChannel(uid, channelId);
}

void GameConfig::saveSDKUidAndChannel(const std::string& uid, const std::string& channelId)
{
    sdkUid = dataSDKUid = uid;
    // All who have none would share a city.
    if (uid.empty()) resetSDKLogined();
    sdkChannelId = channelId;
}

void GameConfig::setDeviceInfo(const std::string& type, const std::string& version, const std::string& mac, const std::string& imei,
                               const std::string& connectType, const std::string& guid)
{
    deviceType = type;
    deviceVersion = version;
    deviceMac = mac;
    deviceImei = imei;
    deviceConnectType = connectType;
    deviceGuid = guid;
    // Works on the members, so the caller's strings keep their case. The other four are stored as
    // given.
    StringUtil::LowerCase(deviceMac);
    StringUtil::LowerCase(deviceGuid);
}

void GameConfig::setServerIdAndName(const std::string& id, const std::string& name)
{
    serverId = id;
    serverName = name;
}

void GameConfig::addGod()
{
    god = false;
    Screens::get().showNotice("What the hell is open god? My son~?:3", {255, 255, 255});
}

std::deque<std::string> GameConfig::getLastServerList() const
{
    const std::vector<std::string> ids = StringUtil::Split(engine::settings::getText("currentSID"), ",");
    // The minimum keeps the range inside the vector when fewer than four ids are stored.
    return {ids.begin(), ids.begin() + std::min<std::ptrdiff_t>(kLastServers, std::ssize(ids))};
}

void GameConfig::saveIpAndUsername(const std::string& ip, const std::string& name, const std::string& port, const std::string& sid)
{
    defaultName = name;
    defaultIP = ip;
    defaultPort = port;
    // The old list is read before currentSID is overwritten. From 3,7,1,9 a visit to 5 makes
    // 5,3,7,1,9, and the next reading cuts it to 5,3,7,1; a visit to 7 makes 7,3,1,9, as the
    // comparison keeps sid from appearing twice.
    std::string ids = sid;
    for (const std::string& id : getLastServerList())
        if (id != sid) ids += ',' + id;
    engine::settings::setText("currentIP", ip);
    engine::settings::setText("currentName", name);
    engine::settings::setText("currentPORT", port);
    engine::settings::setText("currentSID", ids);
    engine::settings::flush();
}

using Text = const std::string&;
// GETTER and SETTER turn each row of the header's lists into a script function named like the C++
// one, so a new row reaches scripts without a line here.
#define GETTER(Type, member, initial, getter) .fn<&GameConfig::getter>(#getter)
#define SETTER(member, setter) .fn<&GameConfig::setter>(#setter)
static const auto configBinding =
    engine::ScriptClass<GameConfig>("varnmamager", "varn.GameConfig")
        .constructor()
        .fn<&GameConfig::Instance>("Instance") GAME_CONFIG_VALUES(GETTER) GAME_CONFIG_SETTERS(SETTER)
        .fn<&GameConfig::getAppType>("getAppType")
        .fn<&GameConfig::getDataSDKSid>("getDataSDKSid")
        .fn<&GameConfig::getResVersion>("getResVersion")
        .fn<&GameConfig::getVersionFileUrl>("getVersionFileUrl")
        .fn<&GameConfig::getLocalServerListUrl>("getLocalServerListUrl")
        .fn<&GameConfig::getServerListUrl>("getServerListUrl")
        .fn<&GameConfig::getResVersionStr>("getResVersionStr")
        .fn<&GameConfig::getResDownloadUrl>("getResDownloadUrl")
        .fn<&GameConfig::init>("init")
        .fn<&GameConfig::getLoginStr>("getLoginStr")
        .fn<engine::overload<Text, int64_t, Text, Text, Text, Text, Text>(&GameConfig::saveSDKLoginInfo),
            engine::overload<Text, Text, Text, Text, Text, Text, Text>(&GameConfig::saveSDKLoginInfo)>("saveSDKLoginInfo")
        .fn<&GameConfig::saveSDKUidAndChannel>("saveSDKUidAndChannel")
        .fn<&GameConfig::resetSDKLogined>("resetSDKLogined")
        .fn<&GameConfig::setDeviceInfo>("setDeviceInfo")
        .fn<&GameConfig::setServerIdAndName>("setServerIdAndName")
        .fn<&GameConfig::addGod>("addGod")
        .fn<&GameConfig::saveIpAndUsername>("saveIpAndUsername");
#undef GETTER
#undef SETTER

} // namespace varn
