// The name of the selected building and its row of buttons, at the lower edge of the overlay. BuildingButtons says which
// there are, BuildingActions what they do. It keeps nothing of the building: it asks for the selection each time.
#pragma once

#include "game/city/mainface/BuildingButtons.h"
#include "game/core/event/ProcessManager.h"
#include "game/model/ModelUtil.h"
#include "game/ui/PanelModule.h"
#include "game/ui/Shown.h"

namespace varn {

class BuildingInfoModule : public PanelModule, public IProcess {
    PANEL_CLASS
public:
    // Also refreshes it. Nothing without a selection.
    void show() override;
    void remove() override;
    void updateView();
    void updateButtonLayout();
    // Follows the price of finishing, the collector and the running buff.
    void process(float dt) override;

protected:
    Frame frame() const override { return Frame::None; }

private:
    static BuildingUnit* selected();
    PanelPart button(BuildingButton which);
    void press(void (*action)(BuildingUnit&));
    void fade(const char* animation, EventId<> done);
    void labelButtons(const BuildingUnit& unit, const BuildingFacts& facts);
    void showBuffBtn(const BuildingUnit& unit);
    void showBuffTime(const BuildingUnit& unit);
    void sortBtns();
    void followPrice();
    void followCollector();

    Shown<int32_t> m_price;
    Shown<bool> m_canCollect;
    PassedTime m_passed;
};

} // namespace varn
