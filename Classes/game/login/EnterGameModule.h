// The enter-game screen: shows the chosen server, lets the player pick another, logs the account in and leads to
// the game scene.
#pragma once

#include "game/config/ServerConfig.h"
#include "game/login/LoginSequence.h"

#include <account.fwd.h>

namespace engine {
class Button;
}

namespace varn {

class EnterGameServerList;

class EnterGameModule : public LoginSequence {
public:
    EnterGameModule();
    void show() override;
    void updateView(EState state) override;
    bool goBack() override;

    void onLoginBtn();
    void onLoginChange();
    void showLoginOrReg();
    void mendLogin();
    void autoLogin();
    void sdkAutoLogin();
    void requestServerList(const std::string& userName, const std::string& password, const std::string& channelId,
                           const std::string& channelUserId);
    void doServerListLogin();
    // Holds the password: never shown or logged.
    std::string getLoginString(int kind) const;

protected:
    ~EnterGameModule() override;
    const char* layoutPath() const override;
    void build(const PanelPart& root, const PanelPart& bg, const PanelPart& content) override;

private:
    enum Kind { NoLogin = -1, OwnAccount = 0, PlatformAccount = 1 };

    // Every login begins at the chosen server, wherever an earlier one was sent on to.
    void logIn(Kind kind);
    // For who turns to something else, or is somebody else by now: a late answer would take him into the game in the
    // middle of it, or into another's city.
    void giveUpLogin();
    std::string userName() const;
    std::string password() const;
    void showButtons(bool shown) override;
    // One that is not listed gives way to the last one played on that is, or else to a new one.
    void chooseServer(const std::string& id);
    void onServerPicked(int32_t id);
    void onRequestComplete(const engine::HttpResponse& response) override;
    void onConnected() override;
    void onConnectFailed() override;
    void onLoginResult(const msg::SCLoginResult* result) override;
    void onRoles(const msg::SCQueryCharactersResult* roles) override;
    void onRoleCreated(int64_t humanId) override;
    void onRedirect(const msg::SCRedirect* redirect);
    void doSDKLogin();
    void doSDKConnectServer();
    void renewPlatformLogin();
    void onSDKLoginSuccess();
    void onSDKLoginFailed();

    std::unique_ptr<EnterGameServerList> m_list;
    std::string m_serverId; // the chosen one
    int m_kind = NoLogin;
    int m_redirects = 0; // of this login
};

} // namespace varn
