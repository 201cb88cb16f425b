// The tutorial.
#pragma once

#include "engine/base/Geometry.h"
#include "game/core/event/EventId.h"

namespace varn::Event {

EVENT(StoryOver, 190000)
EVENT(NothingToGuide, 200027)
EVENT(FilmOver, 910005)
EVENT(GuidedBattleButton, 910201, int32_t, int32_t)
EVENT(GuidedCameraMove, 910202, int32_t, int32_t, engine::Vec2)
EVENT(GuidedBattleTap, 910203, engine::Vec2)
EVENT(GuideSceneReady, 920001)
EVENT(GuideChainOver, 980701)

} // namespace varn::Event
