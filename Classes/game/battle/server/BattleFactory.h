// Makes the land or the sea variant of what a battle needs.
#pragma once

#include <cstdint>
#include <memory>

namespace varn {

class BAPathFinding;
class FightDataManager;
class FightServer;
class FightUnitManager;

class BattleFactory {
public:
    static std::unique_ptr<FightDataManager> createFightDataManager(int32_t battleType, FightServer& server);
    static std::unique_ptr<FightUnitManager> createFightUnitManager(int32_t battleType, FightServer& server);
    static std::unique_ptr<BAPathFinding> createBAPathFinding(int32_t battleType);
};

} // namespace varn
