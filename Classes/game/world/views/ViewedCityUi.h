// What the overlays over somebody else's city share, whether the player scouts it or visits it: whose it is, the way to
// the owner's card, and the way back. All that they show of it is the world model's last viewed fortress.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn::msg {
class SCViewFortress;
} // namespace varn::msg

namespace varn {

class ViewedCityUi : public PanelModule {
public:
    void show() override;
    // It goes with the city that it lies on.
    void remove() override { clearEvent(); }
    bool goBack() override;
    // Nothing without a viewed fortress. The scripts hear of it.
    void updateView();

protected:
    Frame frame() const override { return Frame::None; }
    virtual void showCity(const msg::SCViewFortress& city) = 0;

    void bindButtons(const char* back);
    // The name of a garrison stands in that group of the owner's plate; in the plate itself when that is null.
    void showOwner(const msg::SCViewFortress& city, const char* garrisonGroup);
};

} // namespace varn
