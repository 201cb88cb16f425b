// Explains the count of the world's overlay, which keeps it: a touch only hides it.
#pragma once

#include "game/ui/popups/TouchPopup.h"

namespace varn {

class WorldQueueTipModule : public TouchPopup {
public:
    ENGINE_CREATE(WorldQueueTipModule)
    bool init() override;
    void show() override;
    void remove() override;
};

} // namespace varn
