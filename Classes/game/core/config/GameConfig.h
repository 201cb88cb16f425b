// What this client is: the packaged configuration, the device, the last server, and what the platform login
// delivered. Only the last servers outlive the process.
#pragma once

#include "game/core/base/Singleton.h"

#include <cstdint>
#include <deque>
#include <string>

namespace varn {

// Type, member, value after construction, getter.
#define GAME_CONFIG_VALUES(VALUE)                                   \
    VALUE(std::string, defaultIP, {}, getDefaultIP)                 \
    VALUE(std::string, defaultPort, {}, getDefaultPort)             \
    VALUE(std::string, defaultName, {}, getDefaultName)             \
    VALUE(std::string, appId, {}, getAppId)                         \
    VALUE(bool, debug, false, getDebug)                             \
    VALUE(bool, sdkControl, true, isSDKControl)                     \
    VALUE(std::string, serverXmlUrl, {}, getServerXmlUrl)           \
    VALUE(std::string, serverXmlUrlType, {}, getServerXmlUrlType)   \
    VALUE(int, firstView, 0, getFirstView)                          \
    VALUE(int, guideOpen, 0, getGuideOpen)                          \
    VALUE(int, loginType, 0, getLoginType)                          \
    VALUE(std::string, localeType, {}, getLocaleType)               \
    VALUE(std::string, clientVersion, {}, getClientVersion)         \
    VALUE(std::string, device, {}, getDevice)                       \
    VALUE(std::string, deviceType, {}, getDeviceType)               \
    VALUE(std::string, deviceVersion, {}, getDeviceViersion)        \
    VALUE(std::string, deviceGuid, {}, getDeviceGuid)               \
    VALUE(std::string, deviceMac, {}, getDeviceMac)                 \
    VALUE(std::string, deviceImei, {}, getDeviceImei)               \
    VALUE(std::string, deviceUserAgent, {}, getDeviceUserAgent)     \
    VALUE(std::string, deviceConnectType, {}, getDeviceConnectType) \
    VALUE(int, deviceJailbroken, 0, getDeviceJailbroken)            \
    VALUE(std::string, channelCode, {}, getChannelCode)             \
    VALUE(std::string, channelUserid, {}, getChannelUserid)         \
    VALUE(std::string, promotionCode, {}, getPromotionCode)         \
    VALUE(std::string, cppVersion, {}, getCppVersion)               \
    VALUE(int, language, 0, getLanguage)                            \
    VALUE(bool, firstLogin, false, isFirstLogin)                    \
    VALUE(std::string, serverId, {}, getServerId)                   \
    VALUE(std::string, serverName, {}, getServerName)               \
    VALUE(bool, sdkLogined, false, getSDKLogined)                   \
    VALUE(std::string, sdkUid, {}, getSDKUid)                       \
    VALUE(std::string, sdkToken, {}, getSDKToken)                   \
    VALUE(std::string, sdkName, {}, getSDKName)                     \
    VALUE(std::string, sdkUserId, {}, getSDKUserId)                 \
    VALUE(std::string, sdkChannelId, {}, getSDKChannelId)           \
    VALUE(std::string, sdkPlatform, {}, getSDKPlatform)             \
    VALUE(std::string, sdkFKey, {}, getSDKFKey)                     \
    VALUE(std::string, dataSDKUid, {}, getDataSDKUid)               \
    VALUE(std::string, dataSDKUsername, {}, getDataSDKUsername)     \
    VALUE(std::string, dataSDKRoleid, {}, getDataSDKRoleid)         \
    VALUE(std::string, dataSDKRolename, {}, getDataSDKRolename)     \
    VALUE(std::string, dataSDKLevel, {}, getDataSDKLevel)           \
    VALUE(std::string, aid, "0", getAid)                            \
    VALUE(std::string, oldOrderId, {}, getOldOrderId)               \
    VALUE(bool, god, false, isGod)

// Member, setter.
#define GAME_CONFIG_SETTERS(SETTER)             \
    SETTER(firstLogin, setFirstLogin)           \
    SETTER(guideOpen, setGuideOpen)             \
    SETTER(localeType, setLocaleType)           \
    SETTER(sdkFKey, setSDKFKey)                 \
    SETTER(clientVersion, setClientVersion)     \
    SETTER(appId, setAppId)                     \
    SETTER(aid, setAid)                         \
    SETTER(oldOrderId, setOldOrderId)           \
    SETTER(dataSDKUid, setDataSDKUid)           \
    SETTER(dataSDKUsername, setDataSDKUsername) \
    SETTER(dataSDKSid, setDataSDKSid)           \
    SETTER(dataSDKRoleid, setDataSDKRoleid)     \
    SETTER(dataSDKRolename, setDataSDKRolename) \
    SETTER(dataSDKLevel, setDataSDKLevel)

// One shared record with public members, which C++ code may assign directly. A row in
// GAME_CONFIG_VALUES gives a member and its getter; a value that needs a setter takes another row
// in GAME_CONFIG_SETTERS. init() fills part of the record, and the save and set methods complete
// it later.
class GameConfig : public Singleton<GameConfig> {
public:
    // Names for numbers that firstView may hold. The member is a plain int and readFile() stores
    // the file's number unchecked, so values without a name can occur.
    enum FirstView { ScriptsDecide = 0, EnterGame = 2, AnimationEditor = 3 };

// First expansion of the list: each row becomes a member with its initial value, so the row of aid
// turns into std::string aid = "0"; and {} leaves a text empty. The getter's name is unused here.
#define VALUE(Type, member, initial, getter) Type member = initial;
    GAME_CONFIG_VALUES(VALUE)
#undef VALUE
    // Kept for the platform, read by nobody: getDataSDKSid answers the current server.
    std::string dataSDKSid;
    // Five numbers that open a login which an earlier version saved; without them it is taken as it stands.
    std::string savedLoginKey;
    // Where the developers' login screen keeps its battle records.
    std::string developerBattleHost = "http://127.0.0.1:8090";

// The same list again, now for the getters. They return copies, so changing a result does not
// touch the configuration. The setters that follow take their parameter type by decltype, which
// needs the member declared earlier in the class; dataSDKSid therefore has to stay above them.
#define VALUE(Type, member, initial, getter) \
    Type getter() const { return member; }
    GAME_CONFIG_VALUES(VALUE)
#undef VALUE
#define SETTER(member, setter) \
    void setter(const decltype(member)& value) { member = value; }
    GAME_CONFIG_SETTERS(SETTER)
#undef SETTER

    std::string getAppType() const { return appId; }
    std::string getDataSDKSid() const { return serverId; }
    // This and the next five answer fixed values that no configuration changes. Scripts can call
    // them by name, so removing one means removing its line in the binding too.
    int getResVersion() const { return 99999; }
    std::string getVersionFileUrl() const { return "unuse_versionfileurl"; }
    std::string getLocalServerListUrl() const { return "unuse_localserverlist"; }
    std::string getServerListUrl() const { return "unuse_serverlist"; }
    std::string getResVersionStr() const { return "unuse_resverstr"; }
    std::string getResDownloadUrl() const { return "unuse_resdownloadurl"; }

    // Reads "GameConfig.xml" and the last server; each call makes a new session token.
    void init();

    // {"uname":...,"upass":...}. Never log it.
    std::string getLoginStr(const std::string& userName, const std::string& password) const;

    // A numeric uid is turned into decimal text and then goes the way of the overload below.
    void saveSDKLoginInfo(const std::string& token, int64_t uid, const std::string& name, const std::string& userId,
                          const std::string& channelId, const std::string& platform, const std::string& key);
    // Takes over a platform login: the token replaces the one from init(), and getSDKLogined()
    // answers true afterwards unless uid is empty.
    void saveSDKLoginInfo(const std::string& token, const std::string& uid, const std::string& name, const std::string& userId,
                          const std::string& channelId, const std::string& platform, const std::string& key);
    // Called alone, it can clear the login flag, for an empty uid, but never sets it. It
    // overwrites dataSDKUid as well, so a different value from setDataSDKUid() has to be set
    // afterwards.
    void saveSDKUidAndChannel(const std::string& uid, const std::string& channelId);
    // Drops only the flag; token, name and uid remain, so a filled getSDKToken() does not tell
    // whether somebody is logged in.
    void resetSDKLogined() { sdkLogined = false; }
    // guid comes last here although deviceGuid stands earlier in the list, and as all six are
    // texts, the compiler accepts them in a wrong order. init() clears these members, so call this
    // after it.
    void setDeviceInfo(const std::string& type, const std::string& version, const std::string& mac, const std::string& imei,
                       const std::string& connectType, const std::string& guid);
    void setServerIdAndName(const std::string& id, const std::string& name);
    void addGod();

    // Ids of the servers played last, newest first, at most four.
    std::deque<std::string> getLastServerList() const;
    // Also updates the default address, name and port in memory. sid goes to the front of the
    // stored list and must be a single id without a comma, since the list is split at commas when
    // read.
    void saveIpAndUsername(const std::string& ip, const std::string& name, const std::string& port, const std::string& sid);

private:
    // Reports a failure only through the log and the fallback values, as init() goes on in either
    // case.
    void readFile();
};

} // namespace varn
