#include "game/login/EnterGameModule.h"

#include "engine/base/Log.h"
#include "engine/layout/Layout.h"
#include "game/config/ModuleId.h"
#include "game/core/base/JsonField.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/GameConfig.h"
#include "game/core/platform/DeviceTools.h"
#include "game/login/EnterGameServerList.h"
#include "game/login/LoginEvents.h"
#include "game/login/LoginHelper.h"
#include "game/login/LoginOrRegModule.h"
#include "game/model/PlayerModel.h"
#include "game/model/ServerListModel.h"
#include "game/net/MsgManager.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/LoginCSHelper.h"
#include "game/ui/ModuleManager.h"

#include <account.pb.h>
#include <session.pb.h>

namespace varn {

MODULE(EnterGameModule, ModuleId::EnterGame)

namespace {

constexpr const char* kLayout = "csd/login/sdk_login.csb";
constexpr const char* kGoThroughLayout = "csd/login/sdk_login1.csb";
constexpr int kNewRoleProfession = 1002;
constexpr int kAfterRedirect = 2, kPlainLogin = 3;
// Servers that send a player on to one another would never let him go.
constexpr int kMostRedirects = 5;
// Channels of this kind have accounts of the game's own beside the platform's.
constexpr const char* kMixedChannel = "20";

enum Shown { Stay, Hide, Show };

// What each state of the login says, and which buttons it leaves.
struct Status {
    int state;
    const char* text;
    bool isKey;
    Shown login, change, button;
};
constexpr Status kStatus[] = {
    {LoginSequence::Ready, "", false, Show, Show, Show},
    {LoginSequence::ListReceived, "get_server_list_success", false, Hide, Hide, Stay},
    {LoginSequence::ListFailed, "get_server_list_failed", true, Show, Show, Stay},
    {LoginSequence::ListDataWrong, "get_server_list_data_error", true, Show, Show, Stay},
    {LoginSequence::ListUnreadable, "get_server_list_parse_failed", true, Show, Show, Stay},
    {LoginSequence::Connecting, "net_connectting", true, Hide, Hide, Hide},
    {LoginSequence::ConnectFailed, "net_connect_failed", true, Show, Show, Show},
    {LoginSequence::Connected, "net_connect_success", true, Show, Show, Stay},
    {LoginSequence::Handshake, "net_handshake_success", true, Stay, Hide, Hide},
    {LoginSequence::LoggedIn, "login success, init data...", false, Stay, Hide, Hide},
    {LoginSequence::RoleNotCreated, "create role failed!", false, Show, Show, Show},
    // Nothing goes on by itself from these two, so the buttons come back.
    {LoginSequence::NameEmpty, "user name or ip is null...", false, Show, Show, Show},
    {LoginSequence::RoleRefused, "ip is wrong ...", false, Show, Show, Show},
};

} // namespace

EnterGameModule::EnterGameModule() : LoginSequence(ModuleId::EnterGame, "EnterGameModule") {}
EnterGameModule::~EnterGameModule() = default;

const char* EnterGameModule::layoutPath() const
{
    return ServerConfig::Instance()->getSwitchBool("isGoThrough", false) ? kGoThroughLayout : kLayout;
}

void EnterGameModule::build(const PanelPart& root, const PanelPart&, const PanelPart&)
{
    if (engine::Node* version = root.node("txt_version")) version->setPosition(8, 18);
    root.plain("txt_version", LangManager::Instance()->getFormatStr("version_number", GameConfig::Instance()->getClientVersion()));
    root.plain("txt_info", "");
    root.visible("node_logo", false);
    root.click("node_login.btn_login", &EnterGameModule::onLoginBtn);
    root.click("btn_login_change", &EnterGameModule::onLoginChange);
    if (engine::Timeline* timeline = engine::LayoutLoader::timeline(kLayout)) {
        root.node()->runAction(timeline);
        timeline->play(0, true);
    }
    m_list = std::make_unique<EnterGameServerList>(*this, root.node());

    listenToSequence();
    listen(Event::SCRedirect, &EnterGameModule::onRedirect);
    listen(Event::SCInitData);
    listen(Event::PlatformRegisterFailed, &EnterGameModule::onConnectFailed);
    listen(Event::PlatformAccountRegistered, &EnterGameModule::sdkAutoLogin);
    listen(Event::AccountReady, &EnterGameModule::autoLogin);
    listen(Event::PlatformLoginSucceeded, &EnterGameModule::onSDKLoginSuccess);
    listen(Event::PlatformLoginFailed, &EnterGameModule::onSDKLoginFailed);
    listen(Event::ServerPicked, &EnterGameModule::onServerPicked);
    listen(Event::LoginAsked, &EnterGameModule::onLoginBtn);
    listen(Event::LoginAskedAgain, &EnterGameModule::onLoginBtn);
    listen(Event::PlatformLoginAsked);
}

void EnterGameModule::show()
{
    const bool platform = GameConfig::Instance()->isSDKControl();
    if (!platform) LoginHelper::sendStartRequest();
    PanelModule::show();

    m_list->showRecent();
    chooseServer({});
    DisplayUtil::SetNodeVisible(m_pCSBNode, "node_login", true);
    m_list->selectFirstGroup();
    if (platform) doSDKLogin();
}

// ---- The chosen server

void EnterGameModule::chooseServer(const std::string& id)
{
    ServerConfig& servers = *ServerConfig::Instance();
    const std::deque<std::string> recent = EnterGameServerList::lastPlayed();
    m_serverId = servers.isListed(id) ? id : recent.empty() ? servers.getLegalSId() : recent.front();
    servers.getServerInfo(m_serverId, m_ip, m_port);
    GameConfig::Instance()->setServerIdAndName(m_serverId, {});
    servers.setCurrentSid(m_serverId);
    m_list->showChosen();
}

void EnterGameModule::onServerPicked(int32_t id)
{
    m_list->close();
    giveUpLogin();
    chooseServer(std::to_string(id));
}

bool EnterGameModule::goBack() { return m_list->close(); }

// ---- Buttons and states

void EnterGameModule::updateView(EState state)
{
    for (const Status& status : kStatus) {
        if (status.state != state) continue;
        const auto set = [this](const char* path, Shown shown) {
            if (shown != Stay) DisplayUtil::SetNodeVisible(m_pCSBNode, path, shown == Show);
        };
        DisplayUtil::SetTextString(m_pCSBNode, "txt_info", status.isKey ? LangManager::Instance()->getStr(status.text) : status.text);
        set("node_login", status.login);
        set("btn_login_change", status.change);
        set("btn_login", status.button);
    }
    if (state == Connecting) await();
}

void EnterGameModule::showButtons(bool shown)
{
    for (const char* path : {"node_login", "btn_login_change"}) DisplayUtil::SetNodeVisible(m_pCSBNode, path, shown);
}

void EnterGameModule::onLoginBtn()
{
    const GameConfig& config = *GameConfig::Instance();
    const bool saved = !LoginHelper::getUserName().empty() && !LoginHelper::getPassword().empty();
    if (!config.isSDKControl()) {
        if (saved) autoLogin();
        else showLoginOrReg();
        return;
    }
    if (!config.getSDKLogined()) doSDKLogin();
    else if (config.getSDKChannelId().find(kMixedChannel) == std::string::npos) doSDKConnectServer();
    else if (saved) autoLogin();
    else doSDKLogin();
}

void EnterGameModule::onLoginChange()
{
    if (!GameConfig::Instance()->isSDKControl()) showLoginOrReg();
}

void EnterGameModule::showLoginOrReg()
{
    giveUpLogin();
    ModuleManager::Instance()->showModule(ModuleId::LoginOrReg);
    LoginHelper::endTry(false); // the form has it
}

void EnterGameModule::autoLogin() { logIn(OwnAccount); }
void EnterGameModule::sdkAutoLogin() { logIn(PlatformAccount); }

void EnterGameModule::giveUpLogin()
{
    if (!isUnderWay()) return;
    endLogin();
    updateView(Ready);
}

void EnterGameModule::logIn(Kind kind)
{
    endLogin();
    updateView(Connecting);
    if (kind != OwnAccount) LoginHelper::endTry(false);
    m_kind = kind;
    m_redirects = 0;
    ServerListModel::Instance()->setLoginType(kPlainLogin);
    chooseServer(m_serverId);
    requestServerList(userName(), password(), GameConfig::Instance()->getSDKChannelId(), GameConfig::Instance()->getSDKUid());
}

std::string EnterGameModule::userName() const
{
    return m_kind == OwnAccount ? LoginHelper::getUserName() : m_kind == PlatformAccount ? LoginHelper::getSdkUserName() : std::string();
}

std::string EnterGameModule::password() const
{
    return m_kind == OwnAccount ? LoginHelper::getPassword() : m_kind == PlatformAccount ? LoginHelper::getSdkPassword() : std::string();
}

// ---- The server check

void EnterGameModule::requestServerList(const std::string& name, const std::string& secret, const std::string& channelId,
                                        const std::string& channelUserId)
{
    if (!ServerConfig::Instance()->getSwitchBool("cpp_server_check", false)) return doServerListLogin();
    const std::string account = StringUtil::trimmed(name);
    if (account.empty()) return updateView(NameEmpty);
    const std::string url = ServerConfig::Instance()->getloginCheck();
    if (!LoginHelper::mayCarryPassword(url)) return updateView(ListFailed);
    const GameConfig& config = *GameConfig::Instance();
    const std::string check = StringUtil::Format(
        "{\"username\":\"%s\",\"password\":\"%s\",\"device\":\"%s\",\"appversion\":\"%s\",\"channelId\":\"%s\",\"channelUserId\":\"%s\",\"deviceImei\":\"%s\","
        "\"deviceGuid\":\"%s\",\"deviceMac\":\"%s\",\"devicetype\":\"%s\",\"deviceversion\":\"%s\", \"aid\":\"%s\", \"deviceudid\":\"%s\"}",
        escaped(account), escaped(secret), escaped(config.getDevice()), escaped(config.getClientVersion()), escaped(channelId),
        escaped(channelUserId), escaped(config.getDeviceImei()), LoginHelper::macDigest(), escaped(config.getDeviceMac()),
        escaped(config.getDeviceType()), escaped(config.getDeviceViersion()), escaped(config.getAid()), LoginHelper::macDigest());
    auto* request = engine::HttpRequest::create(engine::HttpRequest::Method::Post, url);
    request->body = "sid=" + m_serverId + "&l=" + StringUtil::URLEncode(check);
    ask(request);
}

void EnterGameModule::onRequestComplete(const engine::HttpResponse& response)
{
    engine::log("[EnterGameModule::onRequestComplete] %d ", response.success ? 1 : 0);
    if (!response.success) {
        updateView(ListFailed);
        ServerConfig::Instance()->init(); // it may have moved
        return;
    }
    const auto say = [this](const std::string& text) { DisplayUtil::SetTextString(m_pCSBNode, "txt_info", text); };
    const rapidjson::Document reply = parseJson(response.body);
    if (reply.HasParseError()) {
        updateView(Ready);
        say(LangManager::Instance()->getFormatStr("login_server_failed", static_cast<int>(reply.GetParseError())));
        return;
    }
    if (!reply.IsObject()) return updateView(ListDataWrong);
    bool isAllowed = false;
    readField(reply, "ok", isAllowed);
    if (!isAllowed) updateView(Ready);
    std::string reason, notice;
    if (readField(reply, "msg", reason)) say(reason);
    if (!reply.HasMember("ok")) return;
    // None is an answer too: an earlier one was about another try.
    readField(reply, "notice", notice);
    ServerConfig::Instance()->setNoticeStr(notice);
    if (isAllowed) return doServerListLogin();
    renewPlatformLogin();
    if (LoginHelper::isTrying()) {
        if (!reason.empty()) ModuleManager::Instance()->showNotice(reason, {255, 0, 0}); // the form will cover the line
        mendLogin();
    }
    if (!notice.empty()) ModuleManager::Instance()->showNoticeModule({}, notice, {}, nullptr);
}

void EnterGameModule::doServerListLogin()
{
    engine::log("[EnterGameModule::doServerListLogin] ");
    ServerConfig::Instance()->updateBattleUrl();
    doLogin();
}

// ---- The sequence

void EnterGameModule::onConnected()
{
    const std::string account = StringUtil::trimmed(userName());
    if (account.empty()) return updateView(NameEmpty);
    m_account = account;
    ServerListModel& list = *ServerListModel::Instance();
    sendLogin({getLoginString(list.getLoginType()), list.getLoginType() == kPlainLogin ? "SINGLE" : "platform", LoginHelper::macDigest(),
               GameConfig::Instance()->getSDKUid()});
    GameConfig::Instance()->saveIpAndUsername(m_ip, m_account, m_port, GameConfig::Instance()->getServerId());
    list.setLoginType(kPlainLogin);
}

std::string EnterGameModule::getLoginString(int kind) const
{
    const GameConfig& config = *GameConfig::Instance();
    const bool redirected = kind == kAfterRedirect;
    const ServerListModel& list = *ServerListModel::Instance();
    return StringUtil::Format(
        "{\"id\":\"%s\",\"token\":\"%s\",\"account\":\"%s\",\"channelId\":\"%s\",\"channelUserId\":\"%s\", \"deviceImei\":\"%s\", \"deviceMac\":\"%s\", \"aid\":\"%s\", "
        "\"deviceudid\":\"%s\", \"appversion\":\"%s\", \"password\":\"%s\", \"site\":\"%s\", \"key\":\"%s\", \"report\":\"%s\"}",
        escaped(redirected ? list.getId() : "0"), escaped(redirected ? list.getToken() : "0"), escaped(StringUtil::trimmed(userName())),
        escaped(config.getSDKChannelId()), escaped(config.getSDKUid()), escaped(config.getDeviceImei()), escaped(config.getDeviceMac()),
        escaped(config.getAid()), LoginHelper::macDigest(), escaped(config.getClientVersion()), escaped(password()),
        escaped(DeviceTools::getTovaxinSite()), escaped(DeviceTools::getTovaxinKey()), escaped(ServerConfig::Instance()->getReport()));
}

void EnterGameModule::onConnectFailed()
{
    LoginSequence::onConnectFailed();
    ServerConfig::Instance()->init(); // the server may have moved
}

void EnterGameModule::onLoginResult(const msg::SCLoginResult* result)
{
    engine::log("result code:%d", result->resultcode());
    if (result->resultcode() > 0) {
        LoginHelper::endTry(true);
        LoginCSHelper::CSQueryCharacters();
        return;
    }
    ModuleManager::Instance()->showNotice(result->resultreason(), {255, 0, 0});
    giveUpLogin();
    renewPlatformLogin();
    if (m_kind == OwnAccount) mendLogin();
}

// In the form, with the refused data: another try with the same would be refused again.
void EnterGameModule::mendLogin()
{
    showLoginOrReg();
    if (auto* form = ModuleManager::Instance()->get<LoginOrRegModule>(ModuleId::LoginOrReg)) form->updateView(LoginOrRegModule::Login);
}

void EnterGameModule::onRoles(const msg::SCQueryCharactersResult* roles)
{
    if (roles->characters_size() == 0) {
        LoginCSHelper::CSCharacterCreate({}, kNewRoleProfession);
        return;
    }
    PlayerModel::Instance()->saveRoleList(*roles);
    if (roles->characters_size() == 1) LoginCSHelper::CSCharacterLogin(roles->characters(0).id());
    else ModuleManager::Instance()->showModule(ModuleId::SelectRole);
}

void EnterGameModule::onRoleCreated(int64_t humanId) { LoginCSHelper::CSCharacterLogin(humanId); }

void EnterGameModule::onRedirect(const msg::SCRedirect* redirect)
{
    // The server that says so has no more part in it.
    endLogin();
    const std::vector<std::string> address = StringUtil::Split(redirect->address(), ":");
    if (address.size() < 2 || ++m_redirects > kMostRedirects) {
        engine::log("the login does not go on to \"%s\"", redirect->address());
        updateView(ConnectFailed);
        return;
    }
    m_ip = address[0];
    m_port = address[1];
    const std::string server = std::to_string(redirect->serverid());
    ServerConfig::Instance()->setCurrentSid(server);
    ServerListModel& list = *ServerListModel::Instance();
    list.setId(server);
    list.setToken(redirect->token());
    list.setLoginType(kAfterRedirect);
    GameConfig::Instance()->setServerIdAndName(server, {});
    GameConfig::Instance()->saveIpAndUsername(m_ip, m_account, m_port, server);
    doServerListLogin();
}

// ---- Accounts of the platform: the scripts and the app run their login.

void EnterGameModule::doSDKLogin()
{
    if (engine::Node* change = getContentNode("btn_login_change")) change->removeFromParent();
    ResponderManager::dispatch(Event::PlatformLoginAsked, m_serverId);
}

// The login that is under way began for another account.
void EnterGameModule::onSDKLoginSuccess()
{
    giveUpLogin();
    GameConfig::Instance()->setSDKFKey(ServerConfig::Instance()->getF());
    LoginHelper::sendStartRequest();
    DisplayUtil::SetNodeVisible(m_pCSBNode, "node_login.btn_login", true);
}

void EnterGameModule::onSDKLoginFailed() { DisplayUtil::SetNodeVisible(m_pCSBNode, "node_login.btn_login", true); }

// The next try begins with it: what was refused would be refused again.
void EnterGameModule::renewPlatformLogin()
{
    if (m_kind == PlatformAccount) GameConfig::Instance()->resetSDKLogined();
}

void EnterGameModule::doSDKConnectServer()
{
    endLogin();
    updateView(Connecting);
    const GameConfig& config = *GameConfig::Instance();
    LoginHelper::sendAndroidRequest(config.getSDKUid(), config.getSDKPlatform(), config.getSDKFKey());
}

} // namespace varn
