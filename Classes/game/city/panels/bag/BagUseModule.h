// Asks how many pieces of a stack are to be used at once.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class BagUseModule : public PanelModule {
    PANEL_CLASS
public:
    void updateView(int32_t sn, int64_t stack, int32_t held);

private:
    void choose(int64_t count);
    // And moves the slider there.
    void stepTo(int64_t count);
    void onBtnUse();

    int32_t m_sn = 0;
    int64_t m_stack = 0;
    int32_t m_held = 1;
    int32_t m_chosen = 1;
};

} // namespace varn
