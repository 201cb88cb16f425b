// Statues, as the other features ask for them.
#pragma once

#include "server/Reply.h"

namespace varn::msg {
class DBuildingViewInfo;
class SCBattleResult;
class SCBuildingDeco;
class SCBuildingTitaniumFactory;
} // namespace varn::msg

namespace server {

namespace StatueItem {
enum { Bronze = 50001, Silver = 50002, Titanium = 50003, Polish = 50004 };
} // namespace StatueItem

void describeCasting(World& world, const saved::Player& player, msg::SCBuildingTitaniumFactory& smelter);
void describeStatue(World& world, const saved::Player& player, msg::SCBuildingDeco& statue);
void describeStatue(World& world, const saved::Player& player, msg::DBuildingViewInfo& statue);
// The smelter again, when it holds a statue: whether that may be placed has changed.
void sendCasting(Client& client, const saved::Player& player);
// One that stands in the city goes back into the bag, as metal.
void retrieveStatue(Client& client, saved::Player& player, const saved::Building& statue);
// Who has a smelter finds metal in a victory, by its stars.
void payStatueSpoils(Client& client, int stars, msg::SCBattleResult& result);

} // namespace server
