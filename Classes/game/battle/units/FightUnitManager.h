// All units of a battle, filed by side and kind so that a search walks only those that its weapon can hit; with them
// the bullets in flight, the queue for paths and the mass orders in force.
//
// Every list keeps the order in which the units came, and of two equal candidates the first one wins. A unit leaves
// only when it is `inactive` at the start of its turn, so no list changes under an effect that hurts.
//
// The bodies: FightUnitManager.cpp (filing, frame), Search.cpp, Paths.cpp, Range.cpp, Bullets.cpp, Mass.cpp.
#pragma once

#include "game/battle/unit/FightUnit.h"
#include "game/battle/units/Bullet.h"

#include <deque>
#include <list>
#include <unordered_map>

namespace varn {

class FightDataManager;

// Where an effect falls, and the kinds of units that it reaches there.
struct RangeArea {
    engine::Vec2 centre;
    float radius = 0;
    int32_t targetMask = 0;
};

struct RangeDamage {
    int32_t damage = 0;
    bool fromAtker = false; // it hurts the other side
    RangeArea area;
    int32_t aoeType = AoeType::Whole;
    const FightUnit* excluded = nullptr;
    DamageSource source = DamageSource::Weapon;
    int32_t param = 0;
    std::string sourceId{};
};

class FightUnitManager {
public:
    using Units = std::vector<FightUnit*>;

    explicit FightUnitManager(FightServer& server);
    virtual ~FightUnitManager();

    // Also the boss and its weapons.
    FightUnit& addFightUnit(FightUnitData& record);
    // Out of the lists by side and kind.
    void removeFightUnit(const FightUnit& unit);
    void setAllFightUnitWaitRemoved();
    void process(float dt, float time);

    FightUnit* getFightUnitById(const std::string& id, bool aliveOnly = false) const;
    bool isFightUnitExist(const std::string& id) const;
    void makeFightUnitDead(const std::string& id);
    const Units& getAllUnits() const { return m_units; }
    // A side's troops, and the defender's buildings and mines.
    const Units& getFighters(bool atker) const { return side(atker).fighters; }
    const Units& getWalls() const { return m_walls; }
    Units getFightUnitByTroopId(const std::string& troopId) const;
    Units getFightUnitByCategory(int32_t category) const;
    // False for a unit that cannot change sides.
    bool chgUnitCamp(FightUnit& unit);

    static bool isTargetAllowed(const FightUnit& unit)
    {
        return unit.data->hp > 0 && !unit.data->retreated && !isPhantomType(unit.data->type);
    }
    bool hasEnemyInRange(const FightUnit& unit, float range) const;
    bool hasEnemyInSight(const FightUnit& unit) const { return hasEnemyInRange(unit, unit.getSight()); }
    bool hasMovableEnemyInRange(const FightUnit& unit, float range) const;
    bool hasMovableEnemyInSight(const FightUnit& unit) const { return hasMovableEnemyInRange(unit, unit.getSight()); }
    // "And area": only where the unit can get to.
    bool hasMovableEnemyInRangeAndArea(const FightUnit& unit, float range) const;
    bool hasMovableEnemyInSightAndArea(const FightUnit& unit) const { return hasMovableEnemyInRangeAndArea(unit, unit.getSight()); }
    FightUnit* getTargetInRange(const FightUnit& unit, int32_t targetMask, float range) const;
    FightUnit* getNearestTargetsInSight(const FightUnit& unit) const;
    FightUnit* getNearestMovableTargetsInSight(const FightUnit& unit) const;
    FightUnit* getNearestMovableTargetsInSightAndArea(const FightUnit& unit) const;
    // Of the building class that the unit prefers.
    FightUnit* getPriorUnmovableTargetsInSight(const FightUnit& unit) const;
    FightUnit* getOneOfNearestUnmovableTargets(const FightUnit& unit) const;
    FightUnit* getCureTarget(const FightUnit& healer) const;
    FightUnit* getWallOfGrid(int32_t x, int32_t y) const;
    // On the cells between the two.
    FightUnit* getWallBetween(const FightUnit& a, const FightUnit& b) const;

    // A unit that waits already keeps its place.
    void addToPathFinding(FightUnit& unit, bool wallsPassable);

    static bool isRectangleInRange(const FightUnit& unit, const engine::Vec2& point, float squaredRadius);
    // Gives those that it hit.
    Units doRangeDamage(const RangeDamage& hit);
    void addRangeDot(bool fromAtker, const RangeArea& area, int32_t damage, float interval, float duration);
    void doRangeImmobilize(bool fromAtker, const RangeArea& area, float duration, DamageSource source, int32_t skillEffectSn = 0);
    // These three help the attacker.
    void doRangeCure(const BattleSkillCureItem& item, const RangeArea& area);
    void doRangeMoveSpeedUp(int32_t skillEffectSn, const RangeArea& area, float duration, int32_t percent);
    void doRangeAttackSpeedUp(int32_t skillEffectSn, const RangeArea& area, float duration, int32_t percent);
    // `sides` is a RangeSide. All three give the units in the area.
    Units getRangeUnitMap(int32_t sides, const RangeArea& area) const;
    Units doRangeAddTrigger(int32_t sides, const RangeArea& area, const std::vector<int32_t>& triggerSns);
    // Each trigger goes to one of them.
    Units doRangeAddRdmTrigger(int32_t sides, const RangeArea& area, const std::vector<int32_t>& triggerSns);
    void doMineBombed(const engine::Vec2& point, float radius);

    static ShotDamage damageCal(const FightUnit& shooter, const FightUnit& target, int32_t weaponSn);
    void addAttack(FightUnit& shooter, const FightUnit& target, const FUWeapon& weapon);
    void addBulletHit(const FightUnit& shooter, SBulletData& target, const FUWeapon& weapon);
    SBulletData* getBulletById(const std::string& id);
    // One of the enemy's that the unit should shoot down with a shot of that speed.
    SBulletData* getBulletInRange(const FightUnit& unit, float range, float speed);

    void addMassInfo(BattleMassInfo order);
    // Hands the unit the order, or one that it can follow. `area` is the region of the order's cell.
    bool checkMassForAttackers(const BattleMassInfo& order, FightUnit& unit, int32_t x, int32_t y, int32_t area);
    void doRetreat();

private:
    struct Side {
        Units infantry, vehicles, air, sea, buildings, fighters;
        Units& listOf(int32_t unitType);
    };
    struct PathRequest {
        UnitRef unit;
        bool wallsPassable;
    };
    // What a search takes beside troops and mines.
    enum class Standing { Nothing, Buildings, BuildingsAndWalls };
    class Targets;

    Side& side(bool atker) { return atker ? m_attackers : m_defenders; }
    const Side& side(bool atker) const { return atker ? m_attackers : m_defenders; }
    FightDataManager& world() const;
    void file(FightUnit& unit);
    void remove(size_t index);

    Targets getTargets(bool fromAtker, int32_t targetMask, Standing standing) const;
    Targets getAllTargets(const FightUnit& unit) const;
    Targets getAllMovableTargets(const FightUnit& unit) const;
    Units unitsInArea(bool fromAtker, const RangeArea& area, Standing standing) const;
    FightUnit* getWallByGrid(int32_t x, int32_t y) const;

    void processPathFinding();
    int32_t servePath(FightUnit& unit, bool wallsPassable);

    void processBullet(float now);
    void deliver(const SBulletData& bullet);
    void hurtByBullet(const SBulletData& bullet);
    engine::Vec2 strike(const SBulletData& bullet, float radius);
    void fireLaser(const SBulletData& bullet);

    void checkMassInfo(BattleMassInfo& order) const;
    void startMassForAttackers(const BattleMassInfo& order);
    BattleMassInfo redirected(const BattleMassInfo& order, const FightUnit& unit, int32_t reach) const;
    void processMassInfo(float time);

    FightServer& m_server;
    std::unordered_map<std::string, std::unique_ptr<FightUnit>> m_byId;
    Units m_units;
    Side m_attackers, m_defenders;
    Units m_walls, m_mines;
    int32_t m_nextPlaceSlot = 0;
    std::deque<PathRequest> m_pathQueue;
    std::list<SBulletData> m_bullets;
    std::vector<BattleMassInfo> m_massOrders;
};

class SeaFightUnitManager : public FightUnitManager {
public:
    using FightUnitManager::FightUnitManager;
};

} // namespace varn
