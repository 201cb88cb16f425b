// The naming screen of a new player: a name, one of the free head images, and the request for both. It closes when
// the server has accepted them.
#pragma once

#include "game/login/RoleNaming.h"
#include "game/login/PlayerHeaderItem.h"

#include <account.fwd.h>

namespace varn {

class CreateRoleModule : public RoleNaming {
    PANEL_CLASS
public:
    // What its status line says. The numbers are not those of the login's states.
    enum EState { CheckingData = 5, Silent = 6, Refused = 8 };

    void show() override;
    void updateView(EState state);
    void updateDataView();
    bool goBack() override;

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
