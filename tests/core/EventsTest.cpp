// The lists of all rooms together: no id stands for two things.
#include "game/battleview/BattleViewEvents.h"
#include "game/city/CityEvents.h"
#include "game/core/event/CoreEvents.h"
#include "game/guide/GuideEvents.h"
#include "game/league/LeagueEvents.h"
#include "game/login/LoginEvents.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/panels/PanelEvents.h"
#include "game/ui/UiEvents.h"
#include "game/world/WorldEvents.h"

#include <gtest/gtest.h>

// Declaring an event anew succeeds only if id, name and argument types all match what is known.
// Here the same id is refused once for a shorter list of arguments and once for another name, so
// each refusal has a single cause.
TEST(EventsTest, AnIdKeepsItsNameAndArguments)
{
    using namespace varn;
    EXPECT_TRUE(declareEvent(Event::CloudUnlockAsked, "CloudUnlockAsked", eventSignature<int32_t, int32_t, float, float>()));
    EXPECT_FALSE(declareEvent(Event::CloudUnlockAsked, "CloudUnlockAsked", eventSignature<int32_t>()));
    EXPECT_FALSE(declareEvent(Event::CloudUnlockAsked, "Another", eventSignature<int32_t, int32_t, float, float>()));
}
