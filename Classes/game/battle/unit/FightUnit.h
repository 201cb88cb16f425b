// One unit of a battle. Each frame it moves along its path, runs its timed effects and buffs, and then lets its
// behaviour tree decide; the tree reads the unit's state and calls its actions, again and again while they fit.
//
// The bodies: FightUnit.cpp (frame, actions, hit points), Movement.cpp (paths, targets, mass orders), Attack.cpp
// (weapons, damage taken), Effects.cpp (timed effects, triggers).
#pragma once

#include "game/battle/input/TimedItems.h"
#include "game/battle/map/PositionSynchro.h"
#include "game/battle/trigger/TriggerTypes.h"
#include "game/battle/unit/FUWeapon.h"

namespace varn {

class ConfTransformItem;
class FightServer;
class FightUnitBuffData;
class FightUnitManager;
struct ShotDamage;
namespace ai {
class BehaviorTree;
}

class FightUnit {
public:
    using Status = EFightUnitActionStatus;
    using Path = std::vector<engine::Vec2>;

    FightUnit(FightServer& battle, FightUnitData& record);
    FightUnit(const FightUnit&) = delete;
    FightUnit& operator=(const FightUnit&) = delete;
    virtual ~FightUnit();

    // Once it stands whole: its triggers, and what its hero gives it.
    virtual void enterBattle();
    // The next frame removes it. Who has just lost his last hit points has not had his turn to die, and does so now.
    void leaveBattle();
    virtual void process(float dt, float time);

    const std::string& id() const { return data->id; }
    engine::Vec2 position() const { return data->position(); }
    FightUnitManager& units() const;
    bool isDie() const { return data->hp <= 0 || hasFallen(); }
    bool isActor() const { return isTroopType(data->type); }
    bool isSkinActor() const { return isActor() && data->skinConf; }
    bool isBuilding() const;
    bool isWall() const { return data->type == UnitType::Wall; }
    bool isMover() const { return data->moveSpeed > 0; }
    bool isAtker() const { return data->isAtker != campChanged; }
    void chgCamp() { campChanged = !campChanged; }
    bool isOutOfControl() const;
    bool isInImmobilize() const;
    // Whose triggers and hero skills its attacks set off: a plane's are its carrier's.
    const std::string& ownerId() const { return data->parentId.empty() ? data->id : data->parentId; }

    void appear() { doTransform(Status::Appear); }
    void wait() { doTransform(Status::Wait); }
    void move() { doTransform(Status::Move); }
    void attack() { doTransform(Status::Attack); }
    void cure() { doTransform(Status::Cure); }
    void moveAttack() { doTransform(Status::MoveAttack); }
    void keepWatch() { doTransform(Status::KeepWatch); }
    void retreated() { doTransform(Status::Retreated); }
    void active() { doTransform(Status::Active); }
    void bomb() { doTransform(Status::Bomb); }
    void die() { doTransform(Status::Die); }
    void immoblize() { doTransform(Status::Immobilize); }
    void openDome();
    void doWait();

    // The dead do nothing more. For all others an action takes effect at once: no transformation takes time, though
    // trees may ask whether one runs.
    void doTransform(Status status);
    void transformDone();
    void doTransformOver(Status status, bool notify);
    bool isInTransform() const { return actionStatus == Status::InTransform && transformTime > 0; }
    bool isTransformDone() const { return actionStatus == Status::InTransform && transformTime <= 0; }
    bool isInTransformAndEnableBreak(Status status) const;
    void processTransform(float dt);
    // "type" and "objType" of its rows in ConfTransform; both stay for a unit that has none.
    void getTransformInfo(int32_t& kind, int32_t& key) const;

    // Nothing raises the dead.
    void setHp(int64_t hp, int64_t overflow);
    void chgHp(int32_t delta) { setHp(int64_t{data->hp} + delta, 0); }
    void setMaxHp(int32_t maxHp);
    // Its greatest hit points against those of its row, in ten-thousandths.
    int32_t getHpAdd() const;
    double getLostHpPer() const;
    void cleanLostHp() { lostHp = 0; }
    // Negative damage heals. `raw` leaves out the factors on damage taken and on healing.
    void hurt(int32_t damage, DamageSource source, int32_t param, const std::string& attackerId, int32_t weaponSn, bool raw);

    // Each notes what the unit wants; who calls it queues the unit with the registry or hands it a path.
    void beginFindPathToAttackTarget();
    void beginFindPathToCureTarget();
    void beginFindPathToPatrolPoint();
    void beginFindPathToRetreat();
    void beginFindPathToMassPosition();
    void beginFindPathToUnit();
    void cleanPathFinding() { pathKind = PathKind::NoRequest; }
    bool isWaitingForPath() const { return pathKind != PathKind::None && pathKind != PathKind::NoRequest; }
    bool needPathFinding() const { return !positionSynchro.isMoving() || needNewPath; }
    bool isPathFindingEnd() const;
    void endPathFinding(const Path& path);
    // There is no path.
    void endPathFinding();
    void forcePath(const Path& path);
    bool getNextMoveGrid(int32_t& x, int32_t& y) const;
    float getRealSpeed() const { return positionSynchro.getSpeed(); }
    void chgMoveSpeed();

    // Dead ones too.
    FightUnit* attackTarget() const { return attackTargetId.get(); }
    FightUnit* preAttackTarget() const { return preAttackTargetId.get(); }
    FightUnit* cureTarget() const { return cureTargetId.get(); }
    void setAttackTarget(const FightUnit* target);
    void setPreAttackTargetId(UnitRef target);
    void setCureTarget(const FightUnit* target);
    void setUnitTarget(const FightUnit* target);
    void setInRetreat(bool on);
    bool isTargetInSight(UnitRef target) const;
    // A unit under way looks only now and then, and says no in between.
    bool isTargetInRange(UnitRef target);
    virtual float getSight() const { return data->sight; }
    virtual float getRange() const;
    virtual float getMaxRange() const;
    // Where others walk to when they want this unit.
    engine::Vec2 getGridPosAsTarget() const;
    // The point of the ground above which an aircraft is seen.
    engine::Vec2 getGridCenterPlane() const;
    void addIgnoreUnit(const FightUnit* unit);
    bool isIgnoreUnit(UnitRef unit) const;
    void clearIgnoreUnits() { ignoredUnits.clear(); }
    // It has asked for a way to that unit several times in vain, and then as often again.
    bool keepsMissing(UnitRef unit) const { return unit == missedTarget && misses >= kPatience; }
    bool hasGivenUp(UnitRef unit) const;
    // What stood in the way may have gone, so it chooses anew. Nothing brings a ship further inland.
    void tryAgain();

    void startMass(const BattleMassInfo& order);
    void stopMass();
    bool isInTargetMass() const { return massActive && mass.toUnit; }
    bool isInPositionMass() const;
    UnitRef getMassTargetId() const { return massActive ? mass.target : UnitRef(); }

    const std::vector<FUWeapon>& getWeapons() const { return weapons; }
    const FUWeapon* findWeapon(int32_t weaponSn) const;
    // With what heroes and buffs make of them; 0 without such a weapon.
    float getDamage(int32_t weaponSn) const { return boosted(weaponSn, &FUWeapon::getDamage); }
    float getDamagePH(int32_t weaponSn) const { return boosted(weaponSn, &FUWeapon::getDamagePH); }
    float getScatteringDamage(int32_t weaponSn) const { return boosted(weaponSn, &FUWeapon::getScatteringDamage); }
    float getRangeDamage(int32_t weaponSn) const { return boosted(weaponSn, &FUWeapon::getRangeDamage); }
    float getDotDamage(int32_t weaponSn) const { return boosted(weaponSn, &FUWeapon::getDotDamage); }
    void processSecondWeapon();
    virtual void chgAttackSpeed() { setWeaponRate(attackSpeedRate()); }
    void setWeaponRate(float rate);
    void setKillInfo();
    void insertBulletCheckData(int32_t weaponSn, const ShotDamage& shot);

    // A unit that burns catches no second fire.
    void addDotItem(int32_t damage, float interval, float duration);
    void addCureItem(const BattleSkillCureItem& item);
    // `skillEffectSn` counts when the source is a skill.
    void startImmobilize(float duration, DamageSource source, int32_t skillEffectSn);
    void addMoveSpeedUp(float duration, float value);
    void addAttackSpeedUp(float duration, float value);
    // Tells its triggers that an effect of a player's skill has reached it.
    void reportSkill(int32_t skillEffectSn) const;
    virtual void createTriggerList(TriggerList& items);

    // For carriers and their planes.
    bool isParentDie() const { return !parent.living(); }
    virtual bool isPlaneFull() const { return false; }
    virtual PlaneState getState() const { return PlaneState::Stopped; }
    virtual bool isAllowTakeOff() const { return false; }
    virtual bool isBulletsAllLoad() const { return false; }
    virtual bool isTakeOffOver() const { return false; }
    virtual bool isBulletsEmpty() const { return false; }
    virtual bool isAllowLanding() const { return false; }
    virtual bool isLandingOver() const { return false; }
    virtual void load() {}
    virtual void standby() {}
    virtual void takeOff() {}
    virtual void attackStart() {}
    virtual void returnBack() {}
    virtual void landing() {}
    virtual void stop() {}
    // Any aircraft flies straight at its target.
    virtual void planeAttackPathFinding();
    virtual void planeReturnPathFinding() {}
    virtual void planeAttackMovePathFinding() {}
    // For a super weapon: false when it has used its skill.
    virtual bool skillStart() { return false; }

    FightServer& server;
    FightUnitData* const data;
    std::unique_ptr<FightUnitBuffData> buffData; // never null
    std::unique_ptr<ai::BehaviorTree> behaviorTree;
    Status actionStatus = Status::Wait;
    bool inactive = false; // the next frame removes it
    bool campChanged = false;
    float now = 0;
    float bodyRadius = 0;
    float centerX = 0, centerY = 0, halfWidth = 0, halfHeight = 0; // of its cells
    UnitRef parent;

    PositionSynchro positionSynchro;
    bool placeSpread = false; // infantry shares a cell
    int32_t placeSlot = 0;
    PathKind pathKind = PathKind::None;
    UnitRef pathTargetId;
    engine::Vec2 pathDestination;
    bool needNewPath = false;
    float pathFindingCD = 0;
    bool blockedByUnit = false; // it found no way to the unit at blockPosition, and goes for walls
    engine::Vec2 blockPosition;
    bool inRetreat = false;
    bool massActive = false;
    BattleMassInfo mass;

    UnitRef attackTargetId;
    float attackTargetTime = 0;
    engine::Vec2 attackTargetPos;
    UnitRef preAttackTargetId;      // a wall in the way
    UnitRef previousAttackTargetId; // in the way to whom
    UnitRef cureTargetId;
    float cureTargetTime = 0;
    engine::Vec2 cureTargetPos;
    UnitRef unitTargetId;
    engine::Vec2 unitTargetPos;
    bool hadTargetInSight = false;
    bool acrossWall = false;
    bool inForcedAttack = false; // a flame burns to the end of its volley
    int32_t killCount = 0;
    UnitRef lastAttackerId;
    int32_t lastAttackerWeapon = 0;

    bool activated = false;
    float activationTime = 0;
    bool mineBombed = false;
    bool attackedByEMP = false;
    bool domeOpened = false;

protected:
    virtual void processAttack();
    virtual void doAttackEnd();
    virtual void doDie();
    void placeAt(const engine::Vec2& position);
    float attackSpeedRate() const;
    float ranged(float range) const;

    std::vector<FUWeapon> weapons;

private:
    // Each attempt at a path draws another cell of a building, so the first few that fail say little.
    static constexpr int32_t kPatience = 8;

    struct SpeedUp {
        // True in the frame in which it ends.
        bool process(float dt);
        bool active = false;
        float value = 0, elapsed = 0, duration = 0;
    };
    // So many hit points come back whenever another step is lost.
    struct Recovery {
        int32_t step, threshold, amount;
    };

    bool hasFallen() const { return actionStatus == Status::Bomb || actionStatus == Status::Die; }
    void initBody();
    void initWeapons();
    void processDeath();
    void processPosition(float dt);
    void processMass();
    void processEffects(float dt);
    void processCureItems(float dt);
    void processCure();

    bool enter(Status status);
    void halt();
    void doAppear();
    void doMove();
    void doAttack();
    void doCure();
    void doRetreated();
    void doActive();
    void doImmoblize();
    void doBomb();
    void doAttacking(const FUWeapon& weapon);
    bool burnAround(const FUWeapon& weapon);
    void explode(const FUWeaponData& weapon);
    void freeCastArea() const;
    void clearTransform();

    void requestPath(PathKind kind, const FightUnit* target);
    void dropPatrolPoint();
    void missTarget(const FightUnit& target);
    void dropTargets();
    float boosted(int32_t weaponSn, float (FUWeapon::*value)() const) const;
    int32_t strikeBack(int32_t damage, FightUnit& attacker);
    int32_t softened(int32_t damage) const;
    int32_t absorb(int32_t damage);
    bool recover(int32_t& hp);
    void reportKill(const std::string& killerId) const;
    std::vector<int32_t> actorTriggerSns() const;
    std::vector<int32_t> buildingTriggerSns() const;
    std::vector<int32_t> heroTriggerSns() const;
    void report(TriggerConditionType type, const TriggerReport& details = {}) const;

    float bornTime = 0, deathTime = 0, rangeCheckTime = 0;
    bool isFlameUnit = false;
    bool killedTarget = false;
    int64_t lostHp = 0;
    std::optional<Recovery> recovery;
    int32_t patrolIndex = 0;
    Path patrolPoints;
    std::vector<UnitRef> ignoredUnits; // until it has found a path
    std::vector<UnitRef> givenUp;      // until a building goes
    UnitRef missedTarget;
    int32_t misses = 0;

    Status pendingStatus = Status::None;
    float transformTime = 0;
    const ConfTransformItem* transformItem = nullptr;

    bool immobilized = false;
    float immobilizeStart = 0, immobilizeDuration = 0;
    BattleFUDotItem dotItem;
    std::vector<BattleSkillCureItem> cureItems;
    SpeedUp moveSpeedUp, attackSpeedUp;
    bool domeOpening = false;
    float domeOpenTime = 0;
};

inline UnitRef::UnitRef(const FightUnit* unit) : m_record(unit ? unit->data : nullptr) {}

inline FightUnit* UnitRef::living() const
{
    FightUnit* unit = get();
    return unit && !unit->isDie() ? unit : nullptr;
}

} // namespace varn
