// Where a battle's units come from: the base as it stands, the player's drops, the waves of an attack on the player,
// and summonings. Each is entered in the world and the registry, and then announced.
#pragma once

#include "game/battle/map/BAPathFinding.h"
#include "game/battle/unit/FightUnitData.h"

#include <map>
#include <set>

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

namespace varn {

class BattleSuperWeaponUnit;
class FightDataManager;
class FightServer;
struct BattleNpcTroopGroup;
struct BattleNpcWaveTroopInfo;
struct BattleTroopInfo;
struct BattleTroopUnitInfo;
struct TriggerUnitData;

class UnitSpawner {
public:
    struct Summoned {
        int32_t actorSn, skinSn;
        BALocation cell;
    };

    UnitSpawner(FightServer& server, const msg::SCBattleInfo& battle);

    void addFixedUnits();
    // `gradually`: they all take part at once, but are announced a few in each frame.
    void dropTroop(const BattleTroopInfo& troop, const BALocation& cell, bool gradually);
    void dropSuperWeapon(const BALocation& cell);
    // They take after their parent; without one they are the attacker's. `origin` is where they all retreat to.
    void summon(const std::vector<Summoned>& summoned, const TriggerUnitData* parent, bool hide, const std::optional<BALocation>& origin);
    void processTroopAdd();
    // At most one troop of the waves lands in a frame.
    void processDefenceAtt();

private:
    using Records = std::vector<FightUnitData*>;
    using Cells = BAPathFinding::CellQueue;

    FightDataManager& world() const;
    // With a carrier come its planes.
    void addFightUnit(Records& added, const SFUAddData& request);
    std::string createUnitId();

    void addBattleBuildings();
    void addDefencers(const BattleTroopInfo& troop);
    void addBattleScenesObj();
    void addBattleBoss();
    void addBattleDefSuperWeapon();
    void addHeroes(const std::vector<BattleTroopUnitInfo>& heroes, const std::string& troopId, Cells& cells);
    void addNpcGroup(const BattleNpcWaveTroopInfo& troop, const BattleNpcTroopGroup& group, const BALocation& cell);
    void insertUnit2Hero(const TriggerUnitData& parent, const Records& added);
    SFUAddData requestFor(const BattleSuperWeaponUnit& weapon, const BALocation& cell, bool isAtker) const;

    FightServer& m_server;
    std::string m_idPrefix;
    std::set<std::string> m_ids;
    std::map<std::string, Records> m_troopQueues;
    int m_npcWave = 0;
};

} // namespace varn
