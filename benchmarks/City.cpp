// A frame of a grown base while it is dragged, with its overlay. As much of the base is in view as can be.
#include "benchmarks/Drag.h"

#include "game/city/scene/City.h"

BENCH(city, 0.06, "a sixtieth of a second for each frame")
{
    bench::GrownPlayer player;
    return player.costOfDragging(*varn::City::shown()->getBgNode());
}
