// The naming screen of a new player: a name, one of the free head images, and the request for both. It closes when
// the server has accepted them.
#pragma once

#include "game/login/RoleNaming.h"
#include "game/panels/player/PlayerHeaderItem.h"

#include <msg_forward.h>

namespace varn {

class CreateRoleModule : public RoleNaming {
    PANEL_CLASS
public:
    enum EState { LoggedIn = 5, Ready = 6, RoleRefused = 8 };

    void show() override;
    void remove() override;
    void updateView(EState state);
    void updateDataView();

private:
    void showHead(int32_t sn);
    void onLoginBtn();
    void onClose();
    void onHeadPicked(int32_t sn);
    void onNamed();
    void onRoles(const msg::SCQueryCharactersResult* roles);
    void onRoleCreation(const msg::SCCharacterCreateResult* result);
    void onRoleLogin(const msg::SCCharacterLoginResult* result);
    void onCityReceived();

    engine::WeakPtr<PlayerHeaderItem::Grid> m_grid;
    int32_t m_headId = 0; // 0 = none chosen
};

} // namespace varn
