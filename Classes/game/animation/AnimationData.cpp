/*
 * Works out what is not stored in the records: the bind point of a sequence and the items of a
 * composite by action.
 */
#include "game/animation/AnimationData.h"

namespace varn {

void ActorSingleAnimationData::derive()
{
    hasBindPoint = false;
    for (const BindPointData& point : points) {
        if (point.type != PointType::bind_point) continue;
        hasBindPoint = true;
        bindPoint = point;
    }
}

void ActorCompositeAnimationData::derive()
{
    itemsByAction.clear();
    for (const ActorCompositeAnimationItemData& item : items) itemsByAction[item.action] = item;
}

} // namespace varn
