/*
 * Builds a unit from its record and drives it step by step: process() moves it, lets effects and
 * buffs work and then runs its behaviour tree. A change of status is kept as pending until
 * transformDone() hands it to the matching do-method, which tells the server. Position and hit
 * points live in the shared record, not in the unit. A fallen unit is still processed until its
 * death damage is due, and then goes inactive.
 */
#include "game/battle/unit/FightUnit.h"

#include "game/battle/ai/BTHelper.h"
#include "game/battle/ai/BattleDebugManager.h"
#include "game/battle/hero/HeroSkillManager.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/battle/map/Grid.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfTransformItem.h"
#include "game/model/Types.h"

namespace varn {

constexpr float kHiddenSeconds = 2;
constexpr float kSoldierRadius = 20;

// bornTime is copied from `now`, so `now` has to be declared before it in the class.
FightUnit::FightUnit(FightServer& battle, FightUnitData& record)
    : server(battle), data(&record), behaviorTree(ai::BTHelper::getBehaviorTree(record.aiType, record.targetChangeTime)),
      now(battle.getTime()), parent(units().getFightUnitById(record.parentId)), positionSynchro(record.moveSpeed), bornTime(now)
{
    initBody();
    initWeapons();
    if (data->isPatrolArmy) patrolPoints = server.getBattleInfo().patrolPoints;
    // A patrol without points is no patrol: the flag is taken back, and such a unit acts like the
    // others.
    data->isPatrolArmy = !patrolPoints.empty();
    if (data->actorConf && data->actorConf->recoveryTriggerPer != 0) {
        const auto share = [this](int32_t percent) { return saturated(int64_t{data->maxHp} * percent / 100); };
        const int32_t step = share(data->actorConf->recoveryTriggerPer);
        // With 1000 maxHp, a recoveryTriggerPer of 20 and a damageRecovery of 5, the step is 200,
        // the first threshold 800 and the amount 50.
        recovery = Recovery{step, saturated(int64_t{data->maxHp} - step), share(data->actorConf->damageRecovery)};
    }
    buffData = std::make_unique<FightUnitBuffData>(*this);
    data->unit = this;
}

// The record must outlive its unit, since the link back to it is cleared here; otherwise it would
// point to a dead object.
FightUnit::~FightUnit() { data->unit = nullptr; }

void FightUnit::initBody()
{
    halfWidth = static_cast<float>(data->width) * kCellSize / 2;
    halfHeight = static_cast<float>(data->height) * kCellSize / 2;
    centerX = data->footprintCentre().x;
    centerY = data->footprintCentre().y;
    placeSpread = data->type == UnitType::Infantry;
    // The smaller half is taken, so the circle stays within the footprint of an oblong body.
    bodyRadius = placeSpread ? kSoldierRadius : std::min(halfWidth, halfHeight);
    isFlameUnit = data->buildingType == BuildingType::FlameThrower;
}

void FightUnit::initWeapons()
{
    for (const FUWeaponData& weapon : data->weapons) weapons.emplace_back(weapon, data->skinConf);
    acrossWall = !weapons.empty() && weapons.front().isAcrossWall();
    if (!data->damageOverride) return;
    // The overrides go by the weapon's place in the list, so there must be one for each weapon;
    // at() throws if one is lacking.
    for (size_t i = 0; i < weapons.size(); ++i) weapons[i].setDamages(data->damageOverride->at(i));
}

// The triggers are added first, so they are in place when the Enter skill starts. An attacking
// hero unit begins hidden, and process() shows it after kHiddenSeconds.
void FightUnit::enterBattle()
{
    TriggerManager::Instance()->addTriggerItemByFightUnit(*this);
    HeroSkillManager& heroes = *HeroSkillManager::Instance();
    heroes.triggerSkill(id(), TriggerType::Enter);
    if (isAtker() && heroes.isHeroUnit(id())) data->hide = true;
}

FightUnitManager& FightUnit::units() const { return *server.getFightUnitManager(); }

bool FightUnit::isBuilding() const
{
    return data->type == UnitType::Building || data->type == UnitType::Wall || data->type == UnitType::Mine ||
           data->type == UnitType::SceneObject;
}

bool FightUnit::isOutOfControl() const { return buffData->isOutOfControl(); }
bool FightUnit::isInImmobilize() const { return immobilized || buffData->isInImmobilize() || actionStatus == Status::InTransform; }

void FightUnit::leaveBattle()
{
    // A unit that is out of hit points but has not fallen yet dies first. After that process()
    // returns early, so a delayed death damage no longer comes.
    if (data->hp <= 0 && !hasFallen()) die();
    inactive = true;
}

void FightUnit::report(TriggerConditionType type, const TriggerReport& details) const
{
    TriggerManager::Instance()->triggerConditon(id(), type, details);
}

// The clock is set even for an inactive unit. The position moves before the tree runs, so the tree
// decides from where the unit stands now.
void FightUnit::process(float dt, float time)
{
    now = time;
    if (inactive) return;
    if (hasFallen()) processDeath();
    if (positionSynchro.isMoving()) processPosition(dt);
    pathFindingCD -= dt;
    if (data->hide && now - bornTime > kHiddenSeconds) {
        data->hide = false;
        appear();
    }
    if (data->type == UnitType::Mine && data->hp <= 0) bomb();
    if (massActive) processMass();
    processEffects(dt);
    buffData->process(dt);
    if (behaviorTree) behaviorTree->run(dt, *this);
    if (BattleDebugManager* debug = BattleDebugManager::Instance()) debug->printBehaviorInfo(*this);
}

void FightUnit::processDeath()
{
    if (!(now - deathTime > data->deathHurtDelay)) return;
    // Set before the damage is dealt, so the blast comes only once.
    inactive = true;
    if (!data->hasDeathDamage) return;
    units().doRangeDamage({.damage = data->deathDamage,
                           .fromAtker = isAtker(),
                           .area = {position(), data->deathDamageRadius, data->deathTargetType},
                           .aoeType = data->deathAoeType,
                           .sourceId = id()});
}

void FightUnit::processPosition(float dt)
{
    positionSynchro.process(dt);
    placeAt(positionSynchro.getRealPosition());
    if (!positionSynchro.isMoving()) wait();
}

void FightUnit::placeAt(const engine::Vec2& point)
{
    data->x = point.x;
    data->y = point.y;
    const BALocation cell = cellOf(point);
    // The point changes at every step, but the cell and the centre only when the unit crosses into
    // another cell.
    if (cell.x == data->xgrid && cell.y == data->ygrid) return;
    data->xgrid = cell.x;
    data->ygrid = cell.y;
    centerX = data->footprintCentre().x;
    centerY = data->footprintCentre().y;
}

// Skips the time of a transform: the status is pending and carried out in the same call.
void FightUnit::doTransform(Status status)
{
    pendingStatus = status;
    transformDone();
}

void FightUnit::transformDone()
{
    // A body that slides to the end of its path, or a spent mine that is stunned, would else die a second time.
    switch (hasFallen() ? Status::None : pendingStatus) {
    case Status::Appear: doAppear(); break;
    case Status::Wait: doWait(); break;
    case Status::Move: doMove(); break;
    case Status::Attack: doAttack(); break;
    case Status::Cure: doCure(); break;
    // Only the path search is dropped here; actionStatus stays as it was.
    case Status::MoveAttack: cleanPathFinding(); break;
    case Status::KeepWatch: enter(Status::KeepWatch); break;
    case Status::Retreated: doRetreated(); break;
    case Status::Active: doActive(); break;
    case Status::Immobilize: doImmoblize(); break;
    case Status::Bomb: doBomb(); break;
    case Status::Die: doDie(); break;
    case Status::None:
    case Status::InTransform: break;
    }
    clearTransform();
}

void FightUnit::clearTransform()
{
    pendingStatus = Status::None;
    transformTime = 0;
    transformItem = nullptr;
}

void FightUnit::doTransformOver(Status status, bool notify)
{
    // Back to None, so that enter() accepts whichever status comes next, even the one before the
    // transform.
    actionStatus = Status::None;
    clearTransform();
    if (notify) server.doUnitTransformOver(id(), status);
}

// A status beyond the end of the `breaks` list cannot break the transform.
bool FightUnit::isInTransformAndEnableBreak(Status status) const
{
    const auto index = static_cast<size_t>(status);
    return actionStatus == Status::InTransform && transformItem && index < transformItem->breaks.size() && transformItem->breaks[index] > 0;
}

void FightUnit::processTransform(float dt)
{
    if (actionStatus == Status::InTransform) transformTime -= dt;
}

// Both arguments stay untouched when no case fits, so the caller has to set them beforehand. The
// skin is asked first, so a skinned actor goes by its skin and not by its category.
void FightUnit::getTransformInfo(int32_t& kind, int32_t& key) const
{
    enum Kind : int32_t { Actor = 1, Building = 2, Skin = 3 };
    if (isSkinActor()) std::tie(kind, key) = std::pair(Skin, data->skinConf->skinId);
    else if (isActor()) std::tie(kind, key) = std::pair(Actor, data->category);
    else if (isBuilding() && data->buildingConf) std::tie(kind, key) = std::pair(Building, data->buildingType);
}

// False when the unit is in that status already. A new status ends the wait for a path.
bool FightUnit::enter(Status status)
{
    if (actionStatus == status) return false;
    cleanPathFinding();
    actionStatus = status;
    return true;
}

void FightUnit::halt()
{
    if (!isMover() || !positionSynchro.isMoving()) return;
    positionSynchro.addStop(position());
    server.doFightUnitStop(id(), position());
}

void FightUnit::doAppear()
{
    if (std::exchange(actionStatus, Status::Appear) == Status::Appear) return;
    // Twice: records that exist have it so.
    server.doFightUnitStop(id(), position());
    server.doFightUnitStop(id(), position());
}

void FightUnit::doWait()
{
    // Not through enter(), which would end a path search: a unit can wait while its path is still
    // being looked for.
    if (std::exchange(actionStatus, Status::Wait) == Status::Wait) return;
    if (isMover() && positionSynchro.isMoving()) positionSynchro.addStop(position());
    report(TriggerConditionType::Wait);
    server.doFightUnitStop(id(), position());
}

void FightUnit::doMove()
{
    if (enter(Status::Move)) report(TriggerConditionType::Move);
}

void FightUnit::doAttack()
{
    // The first call only takes up the status and stops the unit; shots can fall from the next
    // call on. doCure works the same way.
    if (enter(Status::Attack)) halt();
    else processAttack();
}

void FightUnit::doCure()
{
    if (enter(Status::Cure)) halt();
    else processCure();
}

void FightUnit::doRetreated()
{
    if (!enter(Status::Retreated)) return;
    data->retreated = true;
    server.doFightUnitRetreated(id());
    // From here on process() returns early, so nothing more happens to a retreated unit there.
    inactive = true;
}

void FightUnit::doActive()
{
    if (actionStatus == Status::Active) return;
    activated = true;
    activationTime = now;
    server.doFightUnitActive(id());
}

void FightUnit::doImmoblize()
{
    if (!enter(Status::Immobilize)) return;
    // The stop is added even if the unit stands still, and the server hears of the stun instead of
    // a stop.
    positionSynchro.addStop(position());
    server.doFightUnitImmobilize(id());
}

void FightUnit::doDie()
{
    enter(Status::Die);
    // Starts the delay after which processDeath deals the death damage.
    deathTime = server.getTime();
    server.doFightUnitDie(id());
    if (FightUnit* killer = lastAttackerId.get()) {
        // Before the message, so that the count sent includes this kill.
        killer->setKillInfo();
        server.doFightUnitKillone(killer->id(), killer->killCount);
    }
    HeroSkillManager::Instance()->triggerSkill(id(), TriggerType::Die);
    report(TriggerConditionType::Die);
    if (data->type == UnitType::Building || isWall()) freeCastArea();
}

// Troops may land where it stood, and on the row and the column before it.
void FightUnit::freeCastArea() const
{
    // With xgrid 10 and width 3, x runs from 9 to 12: the three columns of the building and the
    // one before them.
    for (int32_t x = data->xgrid - 1; x < data->xgrid + data->width; ++x)
        for (int32_t y = data->ygrid - 1; y < data->ygrid + data->height; ++y) server.addCastArea(x, y, AreaBit::Ground);
}

// Hit points below zero move to the overflow: -30 becomes 0 with 30 more overflow. The check data
// gets the change after clamping, so healing beyond maxHp is not noted.
void FightUnit::setHp(int64_t hp, int64_t overflow)
{
    const int32_t old = data->hp;
    if (old <= 0) return;
    if (hp < 0) overflow -= hp;
    data->hp = static_cast<int32_t>(std::clamp<int64_t>(hp, 0, data->maxHp));
    if (data->hpCheck) data->hpCheck->chgHpData(data->hp - old, saturated(overflow));
}

// A lower maximum takes hit points along, without a note in the check data; a higher one adds
// none.
void FightUnit::setMaxHp(int32_t maxHp)
{
    if (maxHp < 0) return;
    data->maxHp = maxHp;
    data->hp = std::min(data->hp, maxHp);
}

// The ratio of maxHp to the row's plain value, in units of kWhole: 1500 against 1000 gives one and
// a half times kWhole. Without a plain value it is kWhole, meaning unchanged.
int32_t FightUnit::getHpAdd() const
{
    const int32_t plain = data->actorConf ? data->actorConf->hp.getVal() : data->buildingConf ? data->buildingConf->hp.getVal() : 0;
    return plain > 0 ? saturated(int64_t{data->maxHp} * kWhole / plain) : kWhole;
}

double FightUnit::getLostHpPer() const { return data->maxHp > 0 ? static_cast<double>(lostHp) / data->maxHp : 0; }

} // namespace varn
