// The tutorial.
#pragma once

#include "game/core/event/EventId.h"

namespace varn::Event {

EVENT(StoryOver, 190000)
EVENT(FilmOver, 910005)
EVENT(GuideSceneReady, 920001)

} // namespace varn::Event
