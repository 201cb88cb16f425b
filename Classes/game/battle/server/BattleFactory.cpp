/*
 * Chooses between the land and the sea class of a battle's parts by the battle type, in one
 * template that all the functions share.
 */
#include "game/battle/server/BattleFactory.h"

#include "game/battle/input/BattleUtils.h"
#include "game/battle/server/FightDataManager.h"
#include "game/battle/units/FightUnitManager.h"

namespace varn {

// The result is held as Land, so Sea has to derive from it and Land needs a virtual destructor.
// The arguments go through as references, so the server is passed on and not copied.
template <class Land, class Sea, class... Args>
static std::unique_ptr<Land> create(int32_t battleType, Args&... args)
{
    if (BattleUtils::IsSeaFightType(battleType)) return std::make_unique<Sea>(args...);
    return std::make_unique<Land>(args...);
}

std::unique_ptr<FightDataManager> BattleFactory::createFightDataManager(int32_t battleType, FightServer& server)
{
    return create<FightDataManager, SeaFightDataManager>(battleType, server);
}

std::unique_ptr<FightUnitManager> BattleFactory::createFightUnitManager(int32_t battleType, FightServer& server)
{
    return create<FightUnitManager, SeaFightUnitManager>(battleType, server);
}

std::unique_ptr<BAPathFinding> BattleFactory::createBAPathFinding(int32_t battleType)
{
    return create<BAPathFinding, SeaBAPathFinding>(battleType);
}

} // namespace varn
