// What a panel lays below all that it shows, unseen and as large as the window: it gets the touches
// beside that.
#pragma once

#include "engine/widget/Widget.h"
#include "game/core/layer/ViewSizeManager.h"

namespace varn {

inline engine::Widget& addTouchArea(engine::Node& panel)
{
    auto* area = engine::Widget::create();
    area->setAnchor({0, 0});
    area->setPosition(panel.toNode({})); // centred panels stand off the window's corner
    area->setContentSize(ViewSizeManager::Instance()->getDesignSize());
    area->setTouchEnabled(true);
    panel.addChild(area, -1);
    return *area;
}

} // namespace varn
