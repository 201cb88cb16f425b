// The rename screen: uses the rename card of the bag, with the new name. The server judges the name.
#pragma once

#include "game/login/RoleNaming.h"

namespace varn::msg {
class SCChangeNameResult;
} // namespace varn::msg

namespace varn {

class ChangeRoleNameModule : public RoleNaming {
    PANEL_CLASS
public:
    void show() override;

private:
    void onvisibleBtn();
    void onResult(const msg::SCChangeNameResult* result);
};

} // namespace varn
