// The world map and its menus.
#pragma once

#include "game/core/event/EventId.h"

namespace varn {

// The events carry only pointers to these, so a declaration is enough and the map's headers stay
// out of here.
class PlaneActorAnimation;
class WorldCityUi;

} // namespace varn

namespace varn::Event {

// Name, number, then the types of the arguments in the order in which they are sent; an event
// without types carries nothing. No number stands twice in this list, and a new event needs one
// that is still free.
EVENT(CityMenuAsked, 210001, WorldCityUi*, float, float)
EVENT(ResourceMenuAsked, 210002, WorldCityUi*, float, float)
EVENT(CloudUnlockAsked, 210009, int32_t, int32_t, float, float) // sn, cost, anchor
EVENT(CloudMenuClosed, 210010)
EVENT(WorldEntered, 210011)
EVENT(ReportOnMapAsked, 210013, int64_t)
EVENT(FirstClosedLevelChanged, 210016)
EVENT(WorldMenusClosed, 210020)
EVENT(PlaneMenuClosed, 210021)
EVENT(CloudTipAsked, 210022, int32_t, int32_t, float, float)
EVENT(MarchMenuAsked, 210023, WorldCityUi*, PlaneActorAnimation*, float, float)
EVENT(CityViewTapped, 210024)
EVENT(CityTimersChanged, 210027, int32_t)
EVENT(ReportMarkAsked, 210028)
EVENT(ReportsRead, 210029)
EVENT(WorldShown, 910003)
EVENT(ConquestAnimated, 970500)
EVENT(ViewedCityShown, 970603)
EVENT(WorldArmyListChanged, 996030)
EVENT(WorldArmyListOfBuilding, 996031, std::string)
EVENT(WorldMenuClosedByScripts, 998000)

} // namespace varn::Event
