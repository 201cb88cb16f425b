// What lies over a map or a panel until the next touch beside it. A tap or a drag closes it, as the back key does, and goes on
// to what it was meant for, but not to the ground beside a panel. A touch that has only begun doesn't close it: it may be the
// second tap of a hasty finger, which is for nobody.
#pragma once

#include "game/core/node/DisplayUtil.h"
#include "game/ui/touch/GameLayer.h"

namespace varn {

template <class Layer>
class ClosedByTouch : public Layer {
protected:
    using Layer::Layer;
    bool doETouchBegan(engine::Touch* touch, engine::Event*) override { return touch->spend(), true; }
    void doETouchMoved(engine::Touch* touch, engine::Event*) override
    {
        if (touch->location().distance(touch->startLocation()) > DisplayUtil::kLongestTap) this->goBack();
    }
    void doETouchEnded(engine::Touch*, engine::Event*) override { this->goBack(); }
};

} // namespace varn
