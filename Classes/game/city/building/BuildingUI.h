// What shows that a building is in the player's hand. Both follow it through the events of its drag.
#pragma once

#include "engine/node/Node.h"
#include "game/core/event/ResponderManager.h"
#include "game/ui/touch/TapGuard.h"

namespace engine {
class DrawNode;
}

namespace varn {

class BuildingUnit;

// Under the building: its footprint, green where it may stand and red where not, four arrows, and its ranges.
class BuildingUI : public engine::Node, public IResponder {
public:
    enum class Mode : int32_t { Placing = 0, RangesOnly = 1 };

    ENGINE_CREATE(BuildingUI)
    bool init() override;

    virtual void show(BuildingUnit* unit);
    virtual void hide();
    virtual void updateData(BuildingUnit* unit);
    void setUIMode(Mode mode) { m_mode = mode; }

    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

protected:
    virtual void follow();

    engine::WeakPtr<BuildingUnit> m_unit;

private:
    void drawGrid(bool valid);
    void drawDefenceArea();

    engine::WeakPtr<engine::DrawNode> m_footprint;
    engine::WeakPtr<engine::Node> m_arrows, m_ranges;
    Mode m_mode = Mode::Placing;
};

// Over a building that is being bought: yes and no.
class BuildingBuildUI : public BuildingUI {
public:
    ENGINE_CREATE(BuildingBuildUI)
    bool init() override;
    void updateData(BuildingUnit* unit) override;
    void listResponder() override;

    engine::Node* getYesBtnNode() const;
    engine::Node* getNoBtnNode() const;

protected:
    void follow() override;

private:
    engine::WeakPtr<engine::Node> m_buttons;
    TapGuard m_taps; // of "no"
};

} // namespace varn
