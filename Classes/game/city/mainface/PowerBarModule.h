// The gauge of the city's grid on the overlay: green is as long as its capacity deserves, yellow is the share that is
// taken, red the same less a margin. They creep to new values, green last.
#pragma once

#include "game/ui/popups/TouchPopup.h"

namespace varn {

class PowerBarModule : public engine::Node {
public:
    ENGINE_CREATE(PowerBarModule)
    // It moves the bars below that node.
    bool init(engine::Node* host);
    void setPower(int64_t load, int64_t loadMax);
    float getLoadMaxProgress() const;
    void update(float dt) override;
    void onBtnShowTip();

private:
    // Shares of the whole length.
    struct Bar {
        float value = 0, target = 0;
        // True when it is there.
        bool creep(float step);
    };
    PanelPart host() { return {*this, m_host}; }
    void showBars();

    engine::WeakPtr<engine::Node> m_host;
    int64_t m_loadMax = 0;
    Bar m_green, m_yellow, m_red;
};

// What is free of the grid, and what it carries at most.
class MainPowerTipsModule : public TouchPopup {
public:
    bool init() override;
    void show() override;
    void updateView();
};

// Explains the count of the world's overlay, which keeps it: a touch only hides it.
class WorldQueueTipModule : public TouchPopup {
public:
    ENGINE_CREATE(WorldQueueTipModule)
    bool init() override;
    void show() override;
    void remove() override;
};

} // namespace varn
