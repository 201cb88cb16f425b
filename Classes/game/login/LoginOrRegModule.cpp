/*
 * Shows one of five views of a single layout and takes an account from typed text to a finished
 * login or registration. updateView is the one place that switches views and remembers where the
 * back button leads. Both forms share the same field building and checks. Login hands the account
 * to LoginHelper and closes at once, while registration first asks whether the name is free and
 * goes on when the answers arrive as events. The account being registered is kept in members, so
 * later answers work on what was checked.
 */
#include "game/login/LoginOrRegModule.h"

#include "engine/widget/Controls.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/StringUtil.h"
#include "game/login/LoginEvents.h"
#include "game/login/LoginHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

namespace varn {

namespace {

constexpr int kMaxLength = 16;
constexpr engine::Color3B kWhite{255, 255, 255};

// Which part of the layout each view shows, where the frame's back button leads from it, and what text it holds.
struct ViewPlace {
    const char* node;
    int back;
    const char* text;
};
// The row number is the View value, so a new view needs its row at the same place as in the enum.
// Terms = 3 finds the fourth row, whose back target 2 is Register; PasswordHelp = 4 leads back to
// 1, Login.
constexpr ViewPlace kViews[] = {
    {"node_select", 0, nullptr},
    {"node_login", 0, nullptr},
    {"node_regedit", 0, nullptr},
    {"node_content", 2, "csd/login/sdk_service_terms.csb"},
    {"node_content", 1, "csd/login/sdk_password_help.csb"},
};

void notice(const char* key) { ModuleManager::Instance()->showNotice(LangManager::Instance()->getStr(key), kWhite); }

} // namespace

MODULE(LoginOrRegModule, ModuleId::LoginOrReg)

PANEL(LoginOrRegModule, "csd/login/sdk_view.csb")
{
    root.click("node_select.btn_regedit", &LoginOrRegModule::onSelectReg);
    root.click("node_select.btn_login", &LoginOrRegModule::onSelectLogin);
    // m_password doubles as the sign that a registration is under way: onRegBtnReg fills it and
    // refuse empties it.
    root.click("node_regedit.btn_regedit", &LoginOrRegModule::onRegBtnReg, [this] { return !m_password.empty(); });
    root.onCheck("node_regedit.checkbox_terms", [](bool) {}); // only heard
    root.click("node_regedit.btn_view_terms", &LoginOrRegModule::onReadAgreement);
    // Despite its node name, this button belongs to the login form and submits it.
    root.click("node_login.btn_regedit", &LoginOrRegModule::onLoginBtnLogin);
    root.click("node_login.btn_forget_pass", &LoginOrRegModule::onForgetPassword);
    content.click("btn_back", &LoginOrRegModule::goBack);
    root.click("node_bg.node_bg.btn_close", &LoginOrRegModule::close);
    root.click("node_bg.node_bg.btn_back", &LoginOrRegModule::goBack);
    m_register = makeFields({*this, root.node("node_regedit")});
    m_login = makeFields({*this, root.node("node_login")});
}

// Input lines in the place of the layout's text fields.
LoginOrRegModule::Account LoginOrRegModule::makeFields(const PanelPart& view)
{
    // The layout's field is hidden and not removed, since placeInput still takes its node.
    const auto make = [&view](const char* field, const char* placeholder, bool password) {
        view.visible(field, false);
        return placeInput(view.node(field),
                          {.maxLength = kMaxLength, .placeholder = LangManager::Instance()->getStr(placeholder), .password = password});
    };
    return {make("textfield_account", "login_username_place", false), make("textfield_password", "login_password_place", true)};
}

void LoginOrRegModule::show()
{
    PanelModule::show();
    // Only the login form is filled in beforehand, with what LoginHelper holds; the register form
    // is left alone.
    if (m_login.name) m_login.name->setText(LoginHelper::getUserName());
    if (m_login.password) m_login.password->setText(LoginHelper::getPassword());
    updateView(Choice);
}

bool LoginOrRegModule::goBack()
{
    // The choice has no view behind it, so the base class decides there. Elsewhere each step
    // follows the table: from Terms to Register, and from there to Choice.
    if (m_view == Choice) return PanelModule::goBack();
    updateView(m_backTarget);
    return true;
}

void LoginOrRegModule::updateView(int view)
{
    m_view = view;
    // All views go dark before one is lit. Terms and PasswordHelp share node_content, so the text
    // of the one must also be taken out before the other adds its own.
    for (const ViewPlace& place : kViews) DisplayUtil::SetNodeVisible(m_pCSBNode, place.node, false);
    engine::Node* text = DisplayUtil::GetChildByName(m_pContentNode, "node_txt");
    DisplayUtil::RemoveAllChildren(text);
    DisplayUtil::SetNodeVisible(m_pCSBNode, "node_bg.node_bg.btn_back", view != Choice);
    // Keeps the index inside the table. An unknown number leaves every view hidden and the back
    // target as it was.
    if (view < Choice || view > PasswordHelp) return;

    const ViewPlace& place = kViews[view];
    m_backTarget = place.back;
    DisplayUtil::SetNodeVisible(m_pCSBNode, place.node, true);
    if (place.text) DisplayUtil::AddChild(text, DisplayUtil::GetCSNode(place.text));
}

// Keyboards put a space behind a word.
std::string LoginOrRegModule::Account::userName() const { return name ? StringUtil::trimmed(name->text()) : ""; }

// Stops at the first fault, so one notice appears at a time. The name is tested after trimming, so
// blanks alone count as empty, while blanks in a password count as typed. True also means that the
// password field exists, which lets the callers use it without another check.
bool LoginOrRegModule::isComplete(const Account& account) const
{
    if (!isValidUserName(account.userName())) {
        notice("user_name_cant_be_empty");
        return false;
    }
    if (!account.password || !isValidPassword(account.password->text())) {
        notice("password_cant_be_empty");
        return false;
    }
    return true;
}

void LoginOrRegModule::onLoginBtnLogin()
{
    if (!isComplete(m_login)) return;
    LoginHelper::tryLogin(m_login.userName(), m_login.password->text());
    doLogin();
}

void LoginOrRegModule::onRegBtnReg()
{
    if (!isComplete(m_register)) return;
    const auto* terms = DisplayUtil::find<engine::CheckBox>(m_pCSBNode, "node_regedit.checkbox_terms");
    if (!terms || !terms->isSelected()) {
        notice("please_check_the_agreement");
        return;
    }
    m_userName = m_register.userName();
    m_password = m_register.password->text();
    // Not sooner: what comes then answers a form that the player has closed.
    const auto ifStillAsked = [this](void (LoginOrRegModule::*handler)()) {
        // Each answer carries the name it is about. If "ann" was asked first and "anna" is asked
        // now, a late answer for "ann" is dropped.
        return [this, handler](const std::string& name) {
            if (name == m_userName) (this->*handler)();
        };
    };
    listen(Event::AccountNameFree, ifStillAsked(&LoginOrRegModule::onNameFree));
    listen(Event::AccountNameTaken, ifStillAsked(&LoginOrRegModule::onNameTaken));
    listen(Event::AccountRegisterFailed, ifStillAsked(&LoginOrRegModule::onRegisterFailed));
    listen(Event::AccountRegistered, &LoginOrRegModule::onRegistered);
    // Sent last, so that the listeners stand and the members are filled before an answer can come.
    LoginHelper::sendUserVerifyRequest(m_userName);
}

// Those that were checked, whatever has been typed since.
void LoginOrRegModule::onNameFree() { LoginHelper::sendRegisterRequest(m_userName, m_password); }
void LoginOrRegModule::onNameTaken() { refuse("user_name_already_be_used"); }

void LoginOrRegModule::onRegisterFailed()
{
    refuse("user_reg_failed");
    ServerConfig::Instance()->init(); // the service may have moved
}

void LoginOrRegModule::refuse(const char* reason)
{
    notice(reason);
    // Marks the attempt as over. The typed text stays in the fields, so the player can change just
    // the name.
    m_password.clear();
}

void LoginOrRegModule::onRegistered(const std::string& name, const std::string& password)
{
    if (name != m_userName) return;
    // Saved before doLogin dispatches, so that whoever hears AccountReady finds the new account
    // stored.
    LoginHelper::saveUserPassword(name, password);
    doLogin();
}

// The enter-game screen goes on with that login.
void LoginOrRegModule::doLogin()
{
    ResponderManager::dispatch(Event::AccountReady);
    remove();
}

} // namespace varn
