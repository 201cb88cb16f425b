// Where the hourly income of a resource comes from, and how much of it is stored.
#pragma once

#include "game/ui/popups/TouchPopup.h"

namespace varn {

class ResourceTipModule : public TouchPopup {
public:
    bool init() override;
    void updateView(int32_t currency);
};

// The same of the power, which can be filled up for diamonds.
class ResourcePowerTipModule : public TouchPopup {
public:
    bool init() override;
    void show() override;
    void updateView();
    void onBuyPower();
    // Asks the price of filling the stores. `first` runs before the request goes out.
    static void offerPower(std::function<void()> first = nullptr);

private:
    void keepOnScreen();
};

} // namespace varn
