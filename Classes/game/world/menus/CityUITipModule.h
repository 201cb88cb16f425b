// What the countdown over a city on the world map means.
#pragma once

#include "game/ui/popups/TouchPopup.h"

namespace varn {

class CityUITipModule : public TouchPopup {
public:
    bool init() override;
    // By the city's InvadeStatus; without an invasion the layout's own words stay.
    void updateView(int32_t invadeStatus);
};

} // namespace varn
