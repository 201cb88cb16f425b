/*
 * Drives a login from the connection to the game scene as a chain of events, where each answer
 * sets off the next step. doLogin connects after a pause, the screens supply the steps for
 * connection, account and role list, and a role login that succeeds ends in enterScene. One timer
 * gives the buttons back when an answer stays out; another enters the scene unless the city
 * arrives first. endLogin takes the chain down from whatever stage it has reached.
 */
#include "game/login/LoginSequence.h"

#include "engine/base/Log.h"
#include "game/config/DataManager.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/GameConfig.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/script/LuaFuncList.h"
#include "game/login/LoginEvents.h"
#include "game/login/LoginHelper.h"
#include "game/model/ModelEvents.h"
#include "game/net/MsgManager.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/AccountCSHelper.h"
#include "game/ui/ModuleManager.h"

#include <account.pb.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

namespace varn {

namespace {

constexpr float kPause = 0.3f;
// What is done after it.
constexpr const char *kConnect = "connect", *kEnter = "doEnterAction";
// What a login waits for may never come, be it a place in a queue.
constexpr float kPatience = 20;
// The key under which await schedules that timer and endLogin cancels it.
constexpr const char* kWayOut = "wayOut";

} // namespace

// Handlers that are virtual, such as onConnected and onRoles, reach the screen's own version
// through these pointers. A lost connection goes straight to endLogin.
void LoginSequence::listenToSequence()
{
    listen(Event::Connected, &LoginSequence::onConnected);
    listen(Event::ConnectFailed, &LoginSequence::onConnectFailed);
    listen(Event::Disconnected, &LoginSequence::endLogin);
    listen(Event::SCLoginResult, &LoginSequence::onLoginResult);
    listen(Event::SCQueryCharactersResult, &LoginSequence::onRoles);
    listen(Event::SCCharacterCreateResult, &LoginSequence::onRoleCreation);
    listen(Event::SCCharacterLoginResult, &LoginSequence::onRoleLogin);
    listen(Event::CityReceived, &LoginSequence::onCityReceived);
    listen(Event::RoleCreationFailed, &LoginSequence::onRoleCreationFailed);
}

void LoginSequence::await()
{
    showButtons(false);
    scheduleOnce([this](float) { showButtons(true); }, kPatience, kWayOut);
}

// Each word brings the login on, and the next may take as long again.
void LoginSequence::handleResponder(int id, const EventArgs& args)
{
    // Comes before the handlers, so that their word on the buttons is the last. The other way
    // round, buttons that a handler had just shown would be hidden again.
    if (isUnderWay()) await();
    PanelModule::handleResponder(id, args);
}

std::string LoginSequence::escaped(const std::string& text)
{
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    writer.String(text.c_str(), static_cast<rapidjson::SizeType>(text.size()));
    // The writer puts quotes around the text, and these are cut off: a"b is written as "a\"b" with
    // 6 characters, of which the 4 from the second on are kept. An empty text gives 2 - 2 = 0
    // characters.
    return std::string(buffer.GetString() + 1, buffer.GetSize() - 2);
}

void LoginSequence::ask(engine::HttpRequest* service)
{
    service->tag = "request server list";
    service->setCallback(this, [this](engine::HttpRequest& asked, const engine::HttpResponse& response) {
        // A later ask or endLogin has changed m_asked by then, so an outdated answer ends here.
        if (&asked != m_asked) return;
        // Cleared before the screen hears the answer; otherwise a new request made in
        // onRequestComplete would be wiped out.
        m_asked = nullptr;
        onRequestComplete(response);
    });
    m_asked = service;
    engine::HttpClient::instance().sendImmediately(service);
}

void LoginSequence::doLogin()
{
    const auto connect = [this](float) {
        MsgManager& connection = *MsgManager::Instance();
        if (connection.getConnected()) {
            engine::log("[%s::onLoginBtn] disconnect!", m_screen);
            connection.disconnect();
        }
        // Address and port are read when the pause is over, not when doLogin is called, because
        // the lambda holds only this.
        if (connection.connect(m_ip, StringUtil::ParseUI32(m_port))) connection.setNonBlocking(true);
    };
    scheduleOnce(connect, kPause, kConnect);
}

// Covers the stages in turn: the service, the platform, the pause before connecting, and the
// connection, which counts for as long as it is open.
bool LoginSequence::isUnderWay() const
{
    return m_asked || LoginHelper::isPlatformAsked() || isScheduled(kConnect) || MsgManager::Instance()->getConnected();
}

void LoginSequence::endLogin()
{
    m_asked = nullptr;
    LoginHelper::dropPlatformRequest();
    ModuleManager::Instance()->removeModule(ModuleId::SelectRole);
    unschedule(kWayOut);
    unschedule(kConnect);
    // The city that has begun to come would mix with that of the next player.
    if (isScheduled(kEnter)) DataManager::Instance()->reset();
    // Must follow the test above, which needs to know whether this timer was still waiting.
    unschedule(kEnter);
    MsgManager::Instance()->disconnect();
}

void LoginSequence::sendLogin(const Login& login)
{
    const GameConfig& config = *GameConfig::Instance();
    // The screen supplies the text, type, guid and channel user; the rest describes the client.
    // login.text goes in twice, once as itself and once for the script that makes the extra
    // string.
    AccountCSHelper::CSLogin(
        login.text, login.type, ServerConfig::Instance()->getSwitchStr("country_flag", "DEFAULT"), config.getClientVersion(),
        config.getDevice(), config.getDeviceType(), config.getDeviceViersion(), login.guid, login.channelUser, config.getCppVersion(),
        "unuse_resver", config.getAppId(), config.getSDKPlatform(), LuaFuncList::getLoginExtraStr(login.text));
}

void LoginSequence::onConnectFailed()
{
    engine::log("SERVER_CONNECT_FAILED");
    updateView(ConnectFailed);
}

void LoginSequence::onRoleCreationFailed() { updateView(RoleNotCreated); }

void LoginSequence::onRoleCreation(const msg::SCCharacterCreateResult* result)
{
    // Only a positive code brings a role id; 0 counts as a refusal here.
    if (result->resultcode() > 0) {
        onRoleCreated(result->humanid());
        return;
    }
    tellRefusedRole(*result);
    updateView(RoleNotCreated);
}

void LoginSequence::tellRefusedRole(const msg::SCCharacterCreateResult& result)
{
    engine::log("error:%d,%s", result.resultcode(), result.resultreason());
    const LangManager& texts = *LangManager::Instance();
    ModuleManager::Instance()->showTipInfoModule(texts.getStr("tip_title"), result.resultreason(), texts.getStr("confirm"), nullptr);
}

void LoginSequence::onRoleLogin(const msg::SCCharacterLoginResult* result)
{
    // Unlike in onRoleCreation, 0 passes here and only a negative code refuses.
    if (result->resultcode() < 0) {
        endLogin();
        updateView(RoleRefused);
        return;
    }
    updateView(LoggedIn);
    scheduleOnce([](float) { ModuleManager::Instance()->enterScene(); }, kPause, kEnter);
}

// The city is complete sooner than the pause is over.
void LoginSequence::onCityReceived()
{
    clearEvent();
    // Without this, the waiting timer would enter the scene a second time.
    unschedule(kEnter);
    ModuleManager::Instance()->enterScene();
}

} // namespace varn
