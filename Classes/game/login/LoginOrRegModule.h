// The form for the game's own accounts: log in, or register after the name was found to be free.
#pragma once

#include "engine/widget/EditBox.h"
#include "game/ui/PanelModule.h"

namespace varn {

class LoginOrRegModule : public PanelModule {
    PANEL_CLASS
public:
    enum View { Choice = 0, Login = 1, Register = 2, Terms = 3, PasswordHelp = 4 };

    void show() override;
    void updateView(int view);
    bool goBack() override;
    static bool isValidUserName(const std::string& text) { return !text.empty(); }
    static bool isValidPassword(const std::string& text) { return !text.empty(); }

private:
    struct Account {
        engine::WeakPtr<engine::EditBox> name, password;
        std::string userName() const;
    };
    Frame frame() const override { return Frame::Centred; }
    Account makeFields(const PanelPart& view);
    // Says what is missing, in a notice.
    bool isComplete(const Account& account) const;

    void onSelectReg() { updateView(Register); }
    void onSelectLogin() { updateView(Login); }
    void onReadAgreement() { updateView(Terms); }
    void onForgetPassword() { updateView(PasswordHelp); }
    void onLoginBtnLogin();
    void onRegBtnReg();
    void onNameFree();
    void onNameTaken();
    void onRegistered(const std::string& name, const std::string& password);
    void onRegisterFailed();
    void refuse(const char* reason);
    void doLogin();

    Account m_login, m_register;
    int m_backTarget = Choice;
    int m_view = Choice;
    std::string m_userName;
    std::string m_password; // while the account is being registered
};

} // namespace varn
