// The developers' login: a name, no password. Points battle records at the developers' own service.
#pragma once

#include "engine/widget/EditBox.h"
#include "game/login/LoginSequence.h"

namespace varn::msg {
class SCLoginResult;
class SCQueryCharactersResult;
} // namespace varn::msg

namespace varn {

class LoginModule : public LoginSequence, public engine::EditBoxDelegate {
    PANEL_CLASS
public:
    LoginModule() : LoginSequence(1, "LoginModule") {}
    void show() override;
    void updateView(EState state) override;
    void onLoginBtn();
    void onLoginLocalBtn();
    // The answer of the server-list service.
    void onRequestComplete(const engine::HttpResponse& response) override;
    void editBoxEnded(engine::EditBox* box) override;
    void editBoxReturn(engine::EditBox* box) override { editBoxEnded(box); }

private:
    void showButtons(bool shown) override;
    std::string typedName() const;
    void doOnLoginBtn();
    void requestServerList();
    void doServerListLogin();
    std::string getLoginString() const;
    void onConnected() override;
    void onLoginResult(const msg::SCLoginResult* result) override;
    void onRoles(const msg::SCQueryCharactersResult* roles) override;
    void onRoleCreated(int64_t humanId) override;
    void onLoginRefused() { updateView(Ready); }

    engine::WeakPtr<engine::EditBox> m_name;
    bool m_bLocalList = false;
};

} // namespace varn
