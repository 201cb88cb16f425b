// From the connection to the game scene, as the login screens walk it: connect, log the account in, take or make
// a role, enter. The screens say what they send and what they show.
#pragma once

#include "engine/net/Http.h"
#include "game/ui/PanelModule.h"

#include <account.fwd.h>

#include <string>

namespace varn {

class LoginSequence : public PanelModule {
public:
    enum EState {
        Ready = 0,
        ListReceived = 1,
        ListFailed = 2,
        ListDataWrong = 3,
        ListUnreadable = 4,
        Connecting = 5,
        ConnectFailed = 6,
        Connected = 7,
        Handshake = 8,
        LoggedIn = 9,
        RoleNotCreated = 10,
        NameEmpty = 11,
        RoleRefused = 12,
    };

    // The screen's name is for the log.
    LoginSequence(ModuleType type, const char* screen) : PanelModule(type), m_screen(screen) {}
    virtual void updateView(EState state) = 0;
    // Somebody owes the next word: the buttons rest until then, but not for ever.
    void await();
    void handleResponder(int id, const EventArgs& args) override;
    // Shows why the server has made no role.
    static void tellRefusedRole(const msg::SCCharacterCreateResult& result);

protected:
    virtual void showButtons(bool shown) = 0;
    struct Login {
        std::string text, type, guid, channelUser;
    };

    // Joins the events of the sequence.
    void listenToSequence();
    // Before the connection, a service may say whether and where to. Only the one that was asked last is heard.
    void ask(engine::HttpRequest* service);
    virtual void onRequestComplete(const engine::HttpResponse& response) = 0;
    // After a short pause, on a new connection.
    void doLogin();
    // Whether somebody may still answer.
    bool isUnderWay() const;
    // Nobody answers any more.
    void endLogin();
    void sendLogin(const Login& login);
    virtual void onConnected() = 0;
    virtual void onConnectFailed();
    virtual void onLoginResult(const msg::SCLoginResult* result) = 0;
    virtual void onRoles(const msg::SCQueryCharactersResult* roles) = 0;
    virtual void onRoleCreated(int64_t humanId) = 0;

    // A text as the inside of a JSON string.
    static std::string escaped(const std::string& text);

    std::string m_account;
    std::string m_ip = "127.0.0.1";
    std::string m_port = "8096";

private:
    void onRoleCreationFailed();
    void onRoleCreation(const msg::SCCharacterCreateResult* result);
    void onRoleLogin(const msg::SCCharacterLoginResult* result);
    void onCityReceived();

    const char* m_screen;
    engine::RefPtr<engine::HttpRequest> m_asked; // until it has answered
};

} // namespace varn
