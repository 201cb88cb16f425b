/*
 * A popup that is hidden and not destroyed: remove() hides the node and drops its touch event, so
 * show() can bring it back.
 */
#include "game/world/hud/WorldQueueTipModule.h"

#include "game/core/layer/ViewSizeManager.h"

namespace varn {

bool WorldQueueTipModule::init()
{
    if (!loadLayout("WorldQueueTipModule", "csd/mainface/world_queue_tips.csb")) return false;
    ViewSizeManager::DoLayout(root().node());
    return true;
}

void WorldQueueTipModule::show()
{
    TouchPopup::show();
    setVisible(true);
}

void WorldQueueTipModule::remove()
{
    setVisible(false);
    removeOneTouchEvent();
}

} // namespace varn
