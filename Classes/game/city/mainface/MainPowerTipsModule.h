// What is free of the grid, and what it carries at most.
#pragma once

#include "game/ui/popups/TouchPopup.h"

namespace varn {

class MainPowerTipsModule : public TouchPopup {
public:
    bool init() override;
    void show() override;
    void updateView();
};

} // namespace varn
