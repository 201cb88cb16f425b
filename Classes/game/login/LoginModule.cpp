/*
 * Logs in by account name alone and goes into the game with the first role, making one if there is
 * none. Either button leads through doOnLoginBtn to the server list request; its answer gives the
 * address for doLogin, onConnected sends the login, and onLoginResult asks for the roles. onRoles
 * then enters or creates, and a created role leads back to the same question. m_bLocalList must be
 * set before the request, as it picks the address of the list. updateView shows the progress from
 * a table.
 */
#include "game/login/LoginModule.h"

#include "engine/base/Log.h"
#include "engine/widget/Controls.h"
#include "game/config/ConfHeadImg.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/GameConfig.h"
#include "game/login/LoginEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/ServerListModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/LoginCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <account.pb.h>

namespace varn {

namespace {

constexpr int kMaxLength = 25;
constexpr float kFontSize = 32;
constexpr const char* kBattleReadPath = "/login/battle/";
constexpr const char* kBattleUploadPath = "/login/upload_battle/";

// What each state says, and whether the login buttons stay.
struct Status {
    int state;
    const char* text;
    // With isKey the text is looked up in the language table; otherwise it is shown as it stands.
    bool isKey, buttons;
};
// A state without a row leaves text and buttons as they are. NameEmpty hides the buttons, and
// editBoxEnded brings them back through Ready once a name is typed.
constexpr Status kStatus[] = {
    {LoginSequence::Ready, "", false, true},
    {LoginSequence::Connecting, "net_connectting", true, false},
    {LoginSequence::ConnectFailed, "net_connect_failed", true, true},
    {LoginSequence::LoggedIn, "login success, init data...", false, false},
    {LoginSequence::RoleNotCreated, "create role failed!", false, true},
    {LoginSequence::NameEmpty, "user name or ip is null...", false, false},
    {LoginSequence::RoleRefused, "ip is wrong ...", false, false},
};

} // namespace

MODULE(LoginModule, ModuleId::DeveloperLogin)

PANEL(LoginModule, "csd/login/login.csb")
{
    root.click("btn_login", &LoginModule::onLoginBtn);
    root.click("btn_login_1", &LoginModule::onLoginLocalBtn);
    root.visible("node_ip", false);

    m_name = placeInput(
        root.node("input_bg"),
        {.maxLength = kMaxLength, .fontSize = kFontSize, .placeholder = LangManager::Instance()->getStr("login_username_place")});
    // Without an input typedName stays empty, and each attempt to log in ends at NameEmpty.
    if (m_name) {
        m_name->setText(GameConfig::Instance()->getDefaultName());
        m_name->setDelegate(this);
    }

    listenToSequence();
    // The event acts like the second button and so uses the local server list.
    listen(Event::LoginAsked, &LoginModule::onLoginLocalBtn);
    listen(Event::LoginRefused, &LoginModule::onLoginRefused);
}

void LoginModule::show()
{
    PanelModule::show();
    updateView(Ready);
    AudioManager::playLoginBGMusic();
}

void LoginModule::updateView(EState state)
{
    for (const Status& status : kStatus) {
        if (status.state != state) continue;
        DisplayUtil::SetTextString(m_pCSBNode, "txt_info", status.isKey ? LangManager::Instance()->getStr(status.text) : status.text);
        showButtons(status.buttons);
    }
    if (state == Connecting) await();
}

void LoginModule::showButtons(bool shown)
{
    for (const char* button : {"btn_login", "btn_login_1"}) DisplayUtil::SetNodeVisible(m_pCSBNode, button, shown);
}

std::string LoginModule::typedName() const { return m_name ? StringUtil::trimmed(m_name->text()) : std::string(); }
void LoginModule::editBoxEnded(engine::EditBox*) { updateView(typedName().empty() ? NameEmpty : Ready); }

void LoginModule::onLoginBtn()
{
    m_bLocalList = false;
    doOnLoginBtn();
}

void LoginModule::onLoginLocalBtn()
{
    m_bLocalList = true;
    doOnLoginBtn();
}

void LoginModule::doOnLoginBtn()
{
    if (typedName().empty()) {
        updateView(NameEmpty);
        return;
    }
    // Comes ahead of the new request, so that it can only concern an earlier attempt.
    endLogin();
    updateView(Connecting);
    requestServerList();
}

void LoginModule::requestServerList()
{
    const GameConfig& config = *GameConfig::Instance();
    const std::string address = m_bLocalList ? config.getLocalServerListUrl() : config.getServerListUrl();
    // The configured address is a format string with a place for the account. The name is escaped
    // for JSON first and the whole is then encoded for the address: for bob the text before
    // encoding is {"account":"bob"}.
    const std::string url = StringUtil::Format(address, StringUtil::URLEncode("{\"account\":\"" + escaped(typedName()) + "\"}"));
    engine::log("[url]  %s", url);
    ask(engine::HttpRequest::create(engine::HttpRequest::Method::Get, url));
}

void LoginModule::onRequestComplete(const engine::HttpResponse& response)
{
    engine::log("[LoginModule::onRequestComplete] %d ", response.success ? 1 : 0);
    // The body is parsed only after a successful request, and doServerListLogin reads the model
    // only after a successful parse. Either failure shows ConnectFailed, which brings the buttons
    // back.
    if (response.success && ServerListModel::Instance()->parseServerList(response.body)) doServerListLogin();
    else updateView(ConnectFailed);
}

void LoginModule::doServerListLogin()
{
    engine::log("[LoginModule::doServerListLogin] ");
    m_ip = ServerListModel::Instance()->getIp();
    m_port = std::to_string(ServerListModel::Instance()->getPort());
    doLogin();
}

// Reads m_account and not the input, so onConnected has to set it first.
std::string LoginModule::getLoginString() const { return "{\"account\":\"" + escaped(m_account) + "\",\"password\":\"\"}"; }

void LoginModule::onConnected()
{
    // Read again, as the input may have changed since the button was pressed. If it is empty by
    // now, no login is sent.
    const std::string name = typedName();
    if (name.empty()) return;
    m_account = name;
    const GameConfig& config = *GameConfig::Instance();
    sendLogin({getLoginString(), "account", config.getDeviceGuid(), config.getChannelUserid()});
    GameConfig::Instance()->saveIpAndUsername(m_ip, m_account, m_port, "110");
}

void LoginModule::onLoginResult(const msg::SCLoginResult* result)
{
    engine::log("result code:%d", result->resultcode());
    GameConfig& config = *GameConfig::Instance();
    // These settings are made before the result is judged, so they hold after a refused login too.
    config.setServerIdAndName("999", {});
    ServerConfig::Instance()->setBattleReadUrl(config.developerBattleHost + kBattleReadPath);
    ServerConfig::Instance()->setBattleUploadUrl(config.developerBattleHost + kBattleUploadPath);
    config.addGod();
    // Codes above 0 mean success. With 0 or less the reason is shown in red, and Ready brings the
    // buttons back for another attempt.
    if (result->resultcode() > 0) {
        LoginCSHelper::CSQueryCharacters();
        return;
    }
    engine::log("error:%d,%s", result->resultcode(), result->resultreason());
    ModuleManager::Instance()->showNotice(result->resultreason(), {255, 0, 0});
    updateView(Ready);
}

void LoginModule::onRoles(const msg::SCQueryCharactersResult* roles)
{
    engine::log("characters num:%d", roles->characters_size());
    if (roles->characters_size() > 0) {
        // The list is saved before the first role is logged in; the player isn't asked which one.
        PlayerModel::Instance()->saveRoleList(*roles);
        LoginCSHelper::CSCharacterLogin(roles->characters(0).id());
        return;
    }
    engine::log("characters size is 0,create new one");
    const auto& images = ConfHeadImg::m_rows;
    // The new role gets an empty name and the first head image of the table, or 0 if the table is
    // empty.
    LoginCSHelper::CSCharacterCreate({}, images.empty() ? 0 : images.begin()->first);
}

// The new id isn't used: asking again lets onRoles save the list and enter as with any existing
// role.
void LoginModule::onRoleCreated(int64_t) { LoginCSHelper::CSQueryCharacters(); }

} // namespace varn
