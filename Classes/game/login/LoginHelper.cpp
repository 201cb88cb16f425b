/*
 * Builds the queries of the account service, posts them and turns the answers into events, or into
 * a flag for the start request. Requests go out through post, which hands its callback an empty
 * string for anything that is no usable answer; the callbacks tell silence from refusal by that.
 * The state is static and shared by all callers: the start flag, the number of the awaited
 * platform request, the platform login and the login being tried. A typed login enters by tryLogin
 * and is stored when endTry reports that it was let in. The bindings at the end offer the helpers
 * to the scripts.
 */
#include "game/login/LoginHelper.h"

#include "engine/base/Log.h"
#include "engine/net/Http.h"
#include "engine/script/Binder.h"
#include "game/config/ServerConfig.h"
#include "game/ui/SavedPassword.h"
#include "game/core/base/CryptManager.h"
#include "game/core/base/StringUtil.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/config/GameConfig.h"
#include "game/core/platform/LocalStorage.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/script/LuaFuncList.h"
#include "game/login/LoginEvents.h"

namespace varn {

namespace {

constexpr const char* kOwnAddress = "127.0.0.1";
constexpr const char* kNoAnswer = "------------------can load the server xml file---------------------------------";

// "?name=value&name=value", with every value encoded.
class Query {
public:
    template <class T>
    Query& add(const char* name, const T& value)
    {
        // The first value is led by '?' and later ones by '&', so the text fits right behind a
        // base address: add("a", 1).add("b", 2) gives "?a=1&b=2".
        m_text += m_text.empty() ? '?' : '&';
        m_text += name;
        m_text += '=';
        if constexpr (std::is_integral_v<T>) m_text += std::to_string(value);
        else m_text += StringUtil::URLEncode(value);
        return *this;
    }
    const std::string& text() const { return m_text; }

private:
    std::string m_text;
};

// The division drops the rest: 1700000000123 gives 1700000000.
int64_t timestamp() { return TimeUtil::getCurTime() / 1000; }

std::string platformQuery(const std::string& account, const std::string& backinfo, const std::string& f)
{
    return Query()
        .add("timestamp", timestamp())
        .add("thirdaccount", account)
        .add("f", f)
        .add("ip", std::string(kOwnAddress))
        .add("gameid", ServerConfig::Instance()->getGameID())
        .add("backinfo", backinfo)
        .text();
}

// A page comes from the network or the host.
bool isAnswer(const engine::HttpResponse& response)
{
    // Blanks are skipped before the first character is judged, so " <html>" is refused as well. A
    // body of nothing but blanks is no answer either; the npos test must stay ahead of the
    // indexing.
    const size_t start = response.body.find_first_not_of(" \t\r\n");
    return response.success && start != std::string::npos && response.body[start] != '<';
}

// The callback gets what the service says; nothing when it says nothing.
void post(const std::string& url, const std::string& body, std::function<void(const std::string&)> answer)
{
    auto* request = engine::HttpRequest::create(engine::HttpRequest::Method::Post, url);
    request->body = body;
    request->tag = "client start";
    // The continuation is moved into the request's callback, so it lives as long as that does,
    // with what it captured. It gets either the body or an empty string, so its caller hears of
    // failures too.
    request->callback = [answer = std::move(answer)](engine::HttpRequest&, const engine::HttpResponse& response) {
        if (isAnswer(response)) return answer(response.body);
        engine::log(kNoAnswer);
        answer({});
    };
    engine::HttpClient::instance().sendImmediately(request);
}

// A yes is "ok" with or without more around it.
bool isAccepted(const std::string& answer) { return answer.find("ok") != std::string::npos && answer.find("not ok") == std::string::npos; }

} // namespace

std::string LoginHelper::macDigest() { return CryptManager::Instance()->getStringMd5(GameConfig::Instance()->getDeviceMac()); }

bool LoginHelper::mayCarryPassword(const std::string& url)
{
    const bool encrypted = engine::isEncrypted(url);
    // The query is cut off before logging, as that is where the password would stand.
    if (!encrypted) engine::log("no password is sent to \"%s\": the connection would not be encrypted", engine::withoutQuery(url));
    return encrypted;
}

std::string LoginHelper::getStartString()
{
    const GameConfig& config = *GameConfig::Instance();
    // The base address must come without a query of its own, since Query starts with '?'. The same
    // holds for the other addresses built here.
    return ServerConfig::Instance()->getStartUrl() +
           Query()
               .add("timestamp", timestamp())
               .add("ip", std::string(kOwnAddress))
               .add("f", config.getSDKFKey())
               .add("gameid", ServerConfig::Instance()->getGameID())
               .add("device", config.getDevice())
               .add("appversion", config.getClientVersion())
               .add("deviceudid", macDigest())
               .add("devicetype", config.getDeviceType())
               .add("deviceversion", config.getDeviceViersion())
               .add("devicemac", config.getDeviceMac())
               .text();
}

std::string LoginHelper::getUserVerifyString(const std::string& userName)
{
    return ServerConfig::Instance()->getUserVerifyUrl() +
           Query()
               .add("timestamp", timestamp())
               .add("username", userName)
               .add("ip", std::string(kOwnAddress))
               .add("gameid", ServerConfig::Instance()->getGameID())
               .text();
}

// The password is part of the returned text. sendRegisterRequest splits the query off and sends it
// as the body; anyone who logs the text has to leave the query out.
std::string LoginHelper::getRegString(const std::string& userName, const std::string& password)
{
    const GameConfig& config = *GameConfig::Instance();
    return ServerConfig::Instance()->getRegUrl() +
           Query()
               .add("timestamp", timestamp())
               .add("username", userName)
               .add("password", password)
               .add("f", config.getSDKFKey())
               .add("ip", std::string(kOwnAddress))
               .add("gameid", ServerConfig::Instance()->getGameID())
               .add("device", config.getDevice())
               .add("appversion", config.getClientVersion())
               .add("deviceudid", config.getDeviceMac())
               .add("devicetype", config.getDeviceType())
               .add("deviceversion", config.getDeviceViersion())
               .add("devicemac", config.getDeviceGuid())
               .text();
}

std::string LoginHelper::getGameCenterRegString(const std::string& account)
{
    return ServerConfig::Instance()->getThirdRegUrl() + platformQuery(account, "GameCenter", GameConfig::Instance()->getSDKFKey());
}

std::string LoginHelper::getAndroidRegString(const std::string& account, const std::string& backinfo, const std::string& f)
{
    const std::string url = ServerConfig::Instance()->getThirdRegUrl() + platformQuery(account, backinfo, f);
    engine::log("*******LoginHelper::getAndroidRegString[%s]", engine::withoutQuery(url));
    return url;
}

void LoginHelper::sendStartRequest()
{
    // The flag is set by an accepted answer, not by sending. A failed start can therefore be asked
    // again, and calls made while one is still pending each send their own request.
    if (m_bLoginStarted) return;
    const std::string url = getStartString();
    engine::log("*******=========================LoginHelper::sendStartRequest[%s]", engine::withoutQuery(url));
    post(url, {}, [](const std::string& answer) {
        if (answer.empty()) return;
        // Compared as a whole, more strictly than isAccepted does it: "ok:2" ends up as an error
        // here.
        if (answer != "ok:1") return engine::log("Client start error: %s", answer);
        m_bLoginStarted = true;
        engine::log("Client start success");
    });
}

// Ends in one of three events: silence gives AccountRegisterFailed, exactly "ok:1" gives
// AccountNameFree, and any other text gives AccountNameTaken. A listener that only checks a name
// must therefore expect AccountRegisterFailed too.
void LoginHelper::sendUserVerifyRequest(const std::string& userName)
{
    post(getUserVerifyString(userName), {}, [userName](const std::string& answer) {
        if (answer.empty()) {
            ResponderManager::dispatch(Event::AccountRegisterFailed, userName);
        } else if (answer == "ok:1") {
            engine::log("Client getPlayerID");
            ResponderManager::dispatch(Event::AccountNameFree, userName);
        } else {
            engine::log("Client USER_NAME_VERIFIED_FAILED: %s", answer);
            ResponderManager::dispatch(Event::AccountNameTaken, userName);
        }
    });
}

// The password travels in the body, over TLS.
void LoginHelper::sendRegisterRequest(const std::string& userName, const std::string& password)
{
    const std::string url = getRegString(userName, password);
    // Tested before anything is sent. The refusal ends in the same event as a failed registration,
    // so whoever waits for an outcome gets one.
    if (!mayCarryPassword(url)) {
        ResponderManager::dispatch(Event::AccountRegisterFailed, userName);
        return;
    }
    // The last '?' is the one that Query wrote, since those inside values are encoded. From
    // "reg?timestamp=1&username=a" the address becomes "reg" and the body
    // "timestamp=1&username=a".
    const size_t query = url.rfind('?');
    post(url.substr(0, query), url.substr(query + 1), [userName, password](const std::string& answer) {
        if (isAccepted(answer)) {
            engine::log("Client USER_REG_SUCCESS ");
            ResponderManager::dispatch(Event::AccountRegistered, userName, password);
        } else {
            if (!answer.empty()) engine::log("Client USER_REG_FAILED: %s", answer);
            ResponderManager::dispatch(Event::AccountRegisterFailed, userName);
        }
    });
}

// The answer is "ok:<number>:<name>:<password>".
void LoginHelper::sendPlatformRequest(const std::string& url)
{
    // Numbers start at 1, so that 0 in m_platformAsked can mean that none is awaited. After
    // requests 1 and 2 the answer to 1 finds 2 there and is ignored; after dropPlatformRequest
    // both are.
    static int requests = 0;
    m_platformAsked = ++requests;
    // The number is copied at the time of sending. Read from the static when the answer comes, it
    // would be that of the latest request, and an old answer would pass.
    post(url, {}, [number = requests](const std::string& answer) {
        if (number != m_platformAsked) return;
        // Done before the events go out, so that a listener may start a new request at once
        // without having it dropped here.
        dropPlatformRequest();
        const std::vector<std::string> pieces = StringUtil::Split(answer, ":");
        // "ok:1:anna:pw" splits into four pieces, of which the third and fourth are the login. A
        // yes with fewer pieces has no login to take and counts as a failure.
        if (isAccepted(answer) && pieces.size() >= 4) {
            // Stored ahead of the event, which carries nothing itself: listeners fetch the login
            // through getSdkUserName and getSdkPassword.
            m_sdk_username = pieces[2];
            m_sdk_password = pieces[3];
            engine::log("Client USER_REG_SUCCESS ");
            ResponderManager::dispatch(Event::PlatformAccountRegistered);
            return;
        }
        if (!answer.empty()) {
            // Only the part before the first ':' is logged, as an answer that was cut short may
            // still hold parts of a login: "ok:1:anna" leaves just "ok". Silence skips this block,
            // so the platform login is kept for another attempt.
            engine::log("Client USER_REG_FAILED: %s", answer.substr(0, answer.find(':')));
            GameConfig::Instance()->resetSDKLogined(); // the same would be refused again
        }
        ResponderManager::dispatch(Event::PlatformRegisterFailed);
    });
}

void LoginHelper::sendRegGameCenterRequest(const std::string& account) { sendPlatformRequest(getGameCenterRegString(account)); }

void LoginHelper::sendAndroidRequest(const std::string& account, const std::string& backinfo, const std::string& f)
{
    sendPlatformRequest(getAndroidRegString(account, backinfo, f));
}

// Both getters test m_tried, so at any moment name and password come from the same login, not one
// tried and one saved.
std::string LoginHelper::getUserName() { return m_tried ? m_tried->userName : LocalStorage::Instance()->userName; }
std::string LoginHelper::getPassword() { return m_tried ? m_tried->password : LocalStorage::Instance()->password; }

void LoginHelper::saveUserPassword(const std::string& userName, const std::string& password)
{
    // Without this the getters would go on giving the tried login instead of the one just saved.
    m_tried.reset();
    LocalStorage::Instance()->storeLogin(userName, password);
}

void LoginHelper::tryLogin(const std::string& userName, const std::string& password) { m_tried = {userName, password}; }

void LoginHelper::endTry(bool letIn)
{
    // The exchange empties m_tried whatever the outcome and keeps the login in a local, which the
    // reset inside saveUserPassword can't touch. A refused try is forgotten, and the getters fall
    // back to the saved login. With nothing being tried the call does nothing.
    if (const auto tried = std::exchange(m_tried, {}); tried && letIn) saveUserPassword(tried->userName, tried->password);
}

// A login that is being tried isn't touched: until endTry, getPassword still gives its password.
void LoginHelper::clearUserPassword() { LocalStorage::Instance()->storePassword({}); }

std::string LoginHelper::getServerListUrl()
{
    return ServerConfig::Instance()->getServerUrlByVersion(GameConfig::Instance()->getClientVersion());
}
std::string LoginHelper::getServerListNotice()
{
    return ServerConfig::Instance()->getServerNoticeByVersion(GameConfig::Instance()->getClientVersion());
}

bool PaymentHelper::requestPayment(int32_t sn, const std::string& extraInfo)
{
    LuaFuncList::demoPay(sn, extraInfo);
    // Says that the script was called, not that a purchase went through.
    return true;
}

void clearSavedPassword() { LoginHelper::clearUserPassword(); }

// The scripts call it without an object.
struct LoginHelperForScripts : LoginHelper, engine::ScriptObject {};
struct PaymentHelperForScripts : PaymentHelper, engine::ScriptObject {};

// The chain runs during static initialisation. The quoted names are what scripts call, so a C++
// function can be renamed freely while its string stays.
static const auto helperBinding =
    engine::ScriptClass<LoginHelperForScripts>("varnnet", "varn.LoginHelper")
        .fn<&LoginHelper::getStartString>("getStartString")
        .fn<&LoginHelper::getUserVerifyString>("getUserVerifyString")
        .fn<&LoginHelper::getRegString>("getRegString")
        .fn<&LoginHelper::getGameCenterRegString>("getGameCenterRegString")
        .fn<&LoginHelper::getAndroidRegString>("getAndroidRegString")
        .fn<&LoginHelper::sendStartRequest>("sendStartRequest")
        .fn<&LoginHelper::sendUserVerifyRequest>("sendUserVerifyRequest")
        .fn<&LoginHelper::sendRegisterRequest>("sendRegisterRequest")
        .fn<&LoginHelper::sendRegGameCenterRequest>("sendRegGameCenterRequest")
        .fn<&LoginHelper::sendAndroidRequest>("sendAndroidRequest")
        .fn<&LoginHelper::isLoginStarted>("isLoginStarted")
        .fn<&LoginHelper::getUserName>("getUserName")
        .fn<&LoginHelper::getPassword>("getPassword")
        .fn<&LoginHelper::saveUserPassword>("saveUserPassword")
        .fn<&LoginHelper::clearUserPassword>("clearUserPassword")
        .fn<&LoginHelper::getSdkUserName>("getSdkUserName")
        .fn<&LoginHelper::getSdkPassword>("getSdkPassword")
        .fn<&LoginHelper::getServerListUrl>("getServerListUrl")
        .fn<&LoginHelper::getServerListNotice>("getServerListNotice");

static const auto paymentBinding =
    engine::ScriptClass<PaymentHelperForScripts>("varnnet", "varn.PaymentHelper").fn<&PaymentHelper::requestPayment>("requestPayment");

} // namespace varn
