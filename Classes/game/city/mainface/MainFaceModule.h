// The overlay over the main city.
#pragma once

#include "game/ui/BaseUIModule.h"

namespace varn {

class MainFaceModule : public BaseUIModule {
public:
    // Null while there is none.
    static MainFaceModule* shown();

    void showBuildingModule(bool open);
    void showBuildingInfoModule(bool visible);
    void setBlackNodeVisible(bool visible);
    // Where collected items fly to, on the screen.
    engine::Vec2 getBagPosition() const;
};

} // namespace varn
