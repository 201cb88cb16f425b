// The gauge of the city's grid on the overlay: green is as long as its capacity deserves, yellow is the share that is
// taken, red the same less a margin. They creep to new values, green last.
#pragma once

#include "game/ui/PanelPart.h"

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
        bool isThere() const { return value == target; }
        void creep(float step);
    };
    PanelPart host() { return {*this, m_host}; }
    void showBars();

    engine::WeakPtr<engine::Node> m_host;
    int64_t m_loadMax = 0;
    Bar m_green, m_yellow, m_red;
};

} // namespace varn
