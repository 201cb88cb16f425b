/*
 * Turns battle descriptions into SFUAddData requests and sends nearly all of them through
 * addFightUnit, which makes the record in FightDataManager, hands it to FightUnitManager and
 * appends it to a list for the caller. The caller then passes that list to
 * FightServer::doFightUnitAdd, mostly at once, though a gradual drop parks it in m_troopQueues for
 * processTroopAdd to hand out in portions. Placing follows one pattern: findGridsAround fills a
 * queue of cells, and takeNext gives one to each unit. Scenery and boss weapons leave this path,
 * the first because it stays out of the world, the second because their positions are shifted
 * before they are registered.
 */
#include "game/battle/server/UnitSpawner.h"

#include "engine/base/Log.h"
#include "game/battle/hero/HeroSkillManager.h"
#include "game/battle/input/BattleDefUtil.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/input/SkinManager.h"
#include "game/battle/map/Grid.h"
#include "game/battle/server/FightDataManager.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/TriggerUnitData.h"
#include "game/battle/unit/Aircraft.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfAircraftCarriers.h"
#include "game/model/Types.h"

#include <battle.pb.h>
#include <battle_events.pb.h>

namespace varn {

using engine::Vec2;

namespace {

// The queue must still hold a cell, since front() on an empty deque is undefined. Callers
// therefore ask the path finding for as many cells as they have units to place.
BALocation takeNext(BAPathFinding::CellQueue& cells)
{
    const BALocation cell = cells.front();
    cells.pop_front();
    return cell;
}

// Soldiers, heroes and the units of waves.
template <class Unit>
SFUAddData actorRequest(const Unit& unit, const BALocation& cell, const std::string& troopId, bool isAtker)
{
    // Only an attacker keeps its own groupId, a defender gets 0. Attackers also start with hide
    // set, defenders without it.
    return {.id = unit.id,
            .sn = unit.sn,
            .xgrid = cell.x,
            .ygrid = cell.y,
            .isAtker = isAtker,
            .troopId = troopId,
            .groupId = isAtker ? unit.groupId : 0,
            .hide = isAtker,
            .hp = unit.hp,
            .damageAddPer = unit.atkAdd,
            .damageAdd = unit.atkValueAdd};
}

// Builds on actorRequest and adds what only soldiers have. The patrol flag is confined to
// defenders, so an attacking soldier whose patrolState is 1 still does not patrol.
SFUAddData soldierRequest(const BattleTroopUnitInfo& soldier, const BALocation& cell, const std::string& troopId, bool isAtker)
{
    constexpr int32_t kPatrolling = 1;
    SFUAddData request = actorRequest(soldier, cell, troopId, isAtker);
    request.patrol = !isAtker && soldier.patrolState == kPatrolling;
    request.skinSn = SkinManager::Instance()->getSkinSn(soldier.id);
    return request;
}

// Index 0 holds the three values of the first weapon and index 1 those of the second. Buildings
// and boss weapons share this because both hand over a BattleWeaponDamages.
std::array<WeaponDamages, 2> damagesOf(const BattleWeaponDamages& given)
{
    return {{{given.damage1, given.damagePH1, given.dotDamage1}, {given.damage2, given.damagePH2, given.dotDamage2}}};
}

// isAtker is not set here, so it keeps the default of SFUAddData. The fight type comes from the
// building's subtype, and strengthenLevel picks the weapon set.
SFUAddData buildingRequest(const BattleBuildingInfo& building, const std::string& troopId)
{
    return {.id = building.id,
            .sn = building.sn,
            .xgrid = building.xGrid,
            .ygrid = building.yGrid,
            .type = BattleDefUtil::getFightTypeByBuildingSubType(building.subtype),
            .troopId = troopId,
            .status = building.buildingStatus,
            .weaponSet = building.strengthenLevel,
            .hp = building.hp,
            .damageAddPer = building.atkAdd,
            .damageAdd = building.atkValueAdd,
            .damageOverride = damagesOf(building)};
}

// Gives the whole list one common birth point, the centre of the cell, although each unit may
// stand on a cell of its own. It has to run before the units are announced if the announcement is
// to carry the point.
void setBornAt(const std::vector<FightUnitData*>& units, const BALocation& cell)
{
    for (FightUnitData* unit : units) {
        unit->bornX = centreOf(cell).x;
        unit->bornY = centreOf(cell).y;
    }
}

} // namespace

// Collects the ids that the battle message already gives to soldiers of both sides and to
// buildings, so that createUnitId passes over them. The server is kept by reference and must
// outlive the spawner.
UnitSpawner::UnitSpawner(FightServer& server, const msg::SCBattleInfo& battle) : m_server(server), m_idPrefix(battle.summoningunitprefix())
{
    for (const auto* troops : {&battle.atksoldiers(), &battle.defsoldiers()})
        for (const msg::DBattleTroop& troop : *troops)
            for (const msg::DBattleActor& soldier : troop.soldiers()) m_ids.insert(soldier.id());
    for (const msg::DBattleBuilding& building : battle.buildings()) m_ids.insert(building.id());
}

// Asks the server for the pointer at each call and dereferences it, so the data manager must exist
// before a unit is added.
FightDataManager& UnitSpawner::world() const { return *m_server.getFightDataManager(); }

// Draws four letters or digits until the set takes them in as new. The set holds the drawn part
// without the prefix, and the prefix is put in front only in the answer.
std::string UnitSpawner::createUnitId()
{
    constexpr std::string_view kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
    constexpr int kAttempts = 9999;
    std::string id(4, ' ');
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        for (char& letter : id) letter = kLetters[static_cast<size_t>(CalculateUtil::RandomInt(0, kLetters.size()))];
        // insert answers in `second` whether the id was new, so the check and the reservation are
        // one step.
        if (m_ids.insert(id).second) break;
    }
    return m_idPrefix + id;
}

// Appends the unit, then its planes, so a carrier stands before them in `added`. One request can
// thus yield several records, and callers must not expect as many records as requests.
void UnitSpawner::addFightUnit(Records& added, const SFUAddData& request)
{
    FightUnitData* unit = world().addFightUnit(request);
    // Without a record nothing is appended or registered. Callers tell this from `added` staying
    // empty.
    if (!unit) return;
    added.push_back(unit);
    m_server.getFightUnitManager()->addFightUnit(*unit);

    // The empty parentId ends the recursion: a plane is added through this same method but carries
    // its carrier's id as parent, so it never brings planes of its own.
    const bool hasPlanes = unit->type == UnitType::Carrier && !unit->isSuperWeapon && unit->parentId.empty();
    const ConfAircraftCarriers* wing = hasPlanes ? FightUnitAircraftCarriers::wingOf(*unit) : nullptr;
    if (!wing) return;
    // The copy keeps the carrier's cell, side and bonuses. A plane then gets its own row, group
    // and id, and the carrier's id serves it both as troop and as parent. The skin is cleared,
    // because it was chosen for the carrier.
    SFUAddData plane = request;
    plane.sn = wing->planSn;
    plane.troopId = plane.parentId = unit->id;
    plane.groupId = UnitGroup::CarrierPlanes;
    plane.skinSn = 0;
    // The request's own index counts the planes, so with a num of 3 they carry 0, 1 and 2.
    for (plane.index = 0; plane.index < wing->num; ++plane.index) {
        plane.id = createUnitId();
        addFightUnit(added, plane);
    }
}

// Buildings go first, so that they stand in the world and the areas are worked out before cells
// are sought for the defenders. The boss comes later and has the areas worked out again.
void UnitSpawner::addFixedUnits()
{
    addBattleBuildings();
    for (const BattleTroopInfo& troop : m_server.getBattleInfo().defTroops) addDefencers(troop);
    addBattleScenesObj();
    if (m_server.getBattleInfo().battleType == BattleType::Boss) addBattleBoss();
    addBattleDefSuperWeapon();
}

void UnitSpawner::addBattleBuildings()
{
    if (const std::vector<BattleBuildingInfo>& buildings = m_server.getBattleInfo().buildings; !buildings.empty()) {
        // All buildings share one troop with a fresh id, and the troop is entered before its
        // members.
        const std::string troopId = BattleDefUtil::getStringID();
        world().addFightTroop(troopId, {}, false);
        Records added;
        for (const BattleBuildingInfo& building : buildings) addFightUnit(added, buildingRequest(building, troopId));
        m_server.doFightUnitAdd(added);
    }
    // Stands outside the condition, so a battle without buildings gets its area information too.
    world().generateAreaConnectedInfo();
}

// Around their building, also when that is destroyed already.
void UnitSpawner::addDefencers(const BattleTroopInfo& troop)
{
    BattleInfo& info = m_server.getBattleInfo();
    // The home is looked up in the battle's description and not among the living units. A troop
    // whose building is missing there is logged and left out before anything is marked as used.
    const auto home = std::ranges::find(info.buildings, troop.belongId, &BattleBuildingInfo::id);
    if (home == info.buildings.end()) return engine::log("battle: troop %s left out: it has no building %s", troop.id, troop.belongId);
    const BALocation centre{home->xGrid, home->yGrid};
    // The search starts from an empty queue, unlike in dropTroop, so the building's own cell is
    // not put in front. Cells of either mask will do.
    Cells cells;
    m_server.getBAPathFinding()->findGridsAround(
        centre, static_cast<int>(troop.soldiers.size()), troop.areaMask | troop.dropAreaMask, cells, troop.width, troop.height);
    world().addFightTroop(troop.id, centreOf(centre), false);
    info.onDefTroopUse(troop.id);
    Records added;
    for (const BattleTroopUnitInfo& soldier : troop.soldiers)
        addFightUnit(added, soldierRequest(soldier, takeNext(cells), troop.id, false));
    m_server.doFightUnitAdd(added);
}

// It is shown, and takes no part.
void UnitSpawner::addBattleScenesObj()
{
    // `scenery` owns the records and `shown` only points at them. Moving a unique_ptr while the
    // vector grows leaves the record where it is, so the pointers hold until the method returns,
    // and the announcement has to happen before that.
    std::vector<std::unique_ptr<FightUnitData>> scenery;
    Records shown;
    for (const BattleBuildingInfo& object : m_server.getBattleInfo().sceneObjects) {
        // Made directly, without the world or the registry. Each object gets a troop id of its
        // own, for which no troop is entered.
        auto record = FightUnitData::create(buildingRequest(object, BattleDefUtil::getStringID()));
        if (record) shown.push_back(scenery.emplace_back(std::move(record)).get());
        else engine::log("battle: object %s (%d) left out: it has no row", object.id, object.sn);
    }
    m_server.doFightUnitAdd(shown);
}

void UnitSpawner::addBattleBoss()
{
    const BattleBossUnit& boss = m_server.getBattleInfo().bossUnit;
    const std::string troopId = BattleDefUtil::getStringID();
    world().addFightTroop(troopId, {}, false);
    // Body and weapons are kept apart because doBossAdd takes them separately.
    Records body, weapons;
    addFightUnit(body, {.id = boss.id,
                        .sn = boss.sn,
                        .xgrid = boss.xGrid,
                        .ygrid = boss.yGrid,
                        .type = UnitType::BossBody,
                        .troopId = troopId,
                        .hp = boss.hp});
    // Without a body the weapons are not created, and nothing is announced.
    if (body.empty()) return;

    for (const BattleBossWeapon& weapon : boss.weapons) {
        // Each weapon forms a troop by itself, and the one fresh id names both the troop and the
        // unit.
        const std::string id = BattleDefUtil::getStringID();
        world().addFightTroop(id, {}, false);
        // Offsets are added in 64 bits and then saturated, so a large offset cannot overflow the
        // cell number. This goes straight to the world and not through addFightUnit, because the
        // position still has to be corrected before the registry sees the unit.
        FightUnitData* unit = world().addFightUnit(
            {.id = id,
             .sn = weapon.sn,
             .xgrid = saturated(int64_t{boss.xGrid} + weapon.xOffset),
             .ygrid = saturated(int64_t{boss.yGrid} + weapon.yOffset),
             .type = UnitType::BossWeapon,
             .troopId = id,
             .hp = weapon.hp,
             .damageAddPer = weapon.atkAdd,
             .damageAdd = weapon.atkValueAdd,
             .damageOverride = damagesOf(weapon)});
        if (!unit) continue;
        // Cells are whole numbers, so the rest of the offset is added in map units: a fraction of
        // 0.5 moves the weapon by half a cell.
        unit->x += weapon.xFraction * kCellSize;
        unit->y += weapon.yFraction * kCellSize;
        weapons.push_back(unit);
        m_server.getFightUnitManager()->addFightUnit(*unit);
    }
    m_server.doBossAdd(*body.front(), weapons);
    // The boss parts came in after addBattleBuildings had worked out the areas, so this is done
    // once more.
    world().generateAreaConnectedInfo();
}

// Used for both sides. The weapon's sn, star and skin travel in the nested superWeapon part, while
// the unit's own sn stays unset. Each call draws a new troop id, so one request must serve both
// the weapon and its heroes if they are to share a troop.
SFUAddData UnitSpawner::requestFor(const BattleSuperWeaponUnit& weapon, const BALocation& cell, bool isAtker) const
{
    SFUAddData request{
        .id = weapon.getBattleId(),
        .xgrid = cell.x,
        .ygrid = cell.y,
        .type = UnitType::SuperWeaponRequest,
        .isAtker = isAtker,
        .troopId = BattleDefUtil::getStringID(),
        .groupId = weapon.getGroupId(),
        .hp = weapon.getHp(),
        .damageAddPer = weapon.getAtkAdd(),
        .damageAdd = weapon.getAtkValueAdd(),
        .superWeapon = {.sn = weapon.getSn(),
                        .star = weapon.getStar(),
                        .skinSn = weapon.getSkinSn(),
                        .hpAddPer = weapon.getHpAddPer(),
                        .atSea = m_server.getBattleInfo().isInSeaBattle()}};
    for (const auto& [sn, star] : weapon.getExList()) request.superWeapon.exList.emplace_back(sn, star);
    return request;
}

void UnitSpawner::addBattleDefSuperWeapon()
{
    BattleInfo& info = m_server.getBattleInfo();
    const BattleSuperWeaponUnit& weapon = info.getDefSuperWeapon();
    // A defender without a super weapon is the normal case and ends here quietly.
    if (!weapon.isExist()) return;
    info.useDefSuperWeapon();
    Records added;
    addFightUnit(added, requestFor(weapon, {weapon.getXGrid(), weapon.getYGrid()}, false));
    m_server.doFightUnitAdd(added);
}

// The first soldier lands on the very cell.
void UnitSpawner::dropTroop(const BattleTroopInfo& troop, const BALocation& cell, bool gradually)
{
    // The troop is marked as used and entered in the world before its members, whose requests
    // refer to it by id.
    m_server.getBattleInfo().onAtkTroopUse(troop.id);
    world().addFightTroop(troop.id, centreOf(cell), true);
    // The drop cell is put into the queue beforehand, so takeNext gives it out first. The search
    // covers soldiers and heroes together: for 5 soldiers and 1 hero it is asked for 6 cells, the
    // soldiers take five, and addHeroes goes on with the same queue.
    Cells cells{cell};
    m_server.getBAPathFinding()->findGridsAround(
        cell, static_cast<int>(troop.soldiers.size() + troop.heroUnits.size()), troop.dropAreaMask, cells, troop.width, troop.height);
    Records added;
    for (const BattleTroopUnitInfo& soldier : troop.soldiers) addFightUnit(added, soldierRequest(soldier, takeNext(cells), troop.id, true));
    // The units are in the world and the registry already, so only the announcement waits. Heroes
    // are not queued, and are announced in this call either way.
    if (gradually) m_troopQueues[troop.id] = added;
    else m_server.doFightUnitAdd(added);
    addHeroes(troop.heroUnits, troop.id, cells);
}

void UnitSpawner::dropSuperWeapon(const BALocation& cell)
{
    BattleInfo& info = m_server.getBattleInfo();
    const BattleSuperWeaponUnit& weapon = info.getAtkSuperWeapon();
    const SFUAddData request = requestFor(weapon, cell, true);
    // The weapon stands on the drop cell itself. That cell is counted in the search by the extra 1
    // and then popped, so the heroes get the cells around it.
    Cells cells{cell};
    m_server.getBAPathFinding()->findGridsAround(
        cell, static_cast<int>(info.getAtkSWHeroUnitInfos().size()) + 1, weapon.getDroopAreaValue(), cells, 1, 1);
    cells.pop_front();
    Records added;
    addFightUnit(added, request);
    // Leaves before useAtkSuperWeapon, so a weapon that could not be placed is not spent and no
    // message goes out.
    if (added.empty()) return;
    info.useAtkSuperWeapon();
    m_server.doFightUnitAdd(added);

    msg::SCSuperWeaponAdd message;
    message.set_id(weapon.getBattleId());
    message.set_success(true);
    message.set_xpos(centreOf(cell).x);
    message.set_ypos(centreOf(cell).y);
    message.set_sn(weapon.getSn());
    message.set_star(weapon.getStar());
    message.set_skinsn(weapon.getSkinSn());
    m_server.SCSuperWeaponAdd(message);
    // The heroes join the troop id drawn in requestFor, which is why the request is kept in a
    // variable.
    addHeroes(info.getAtkSWHeroUnitInfos(), request.troopId, cells);
}

// `cells` is taken by reference and used up from the front, so the caller's earlier units and
// these heroes cannot get the same entry.
void UnitSpawner::addHeroes(const std::vector<BattleTroopUnitInfo>& heroes, const std::string& troopId, Cells& cells)
{
    Records added;
    for (const BattleTroopUnitInfo& unit : heroes) {
        const HeroData* hero = HeroSkillManager::Instance()->getHeroData(unit.id);
        // The check comes before takeNext, so a hero without data uses up no cell.
        if (!hero) continue;
        const BALocation cell = takeNext(cells);
        addFightUnit(added, actorRequest(unit, cell, troopId, true));

        msg::SCHeroUnitAdd message;
        // The id in the message is that of the troop. The hero itself is named by heroId and
        // confId.
        message.set_id(troopId);
        message.set_success(true);
        message.set_xpos(centreOf(cell).x);
        message.set_ypos(centreOf(cell).y);
        message.set_heroid(hero->heroId);
        message.set_herosn(hero->confId);
        message.set_herolv(hero->level);
        message.set_herostar(hero->star);
        m_server.SCHeroUnitAdd(message);
    }
    m_server.doFightUnitAdd(added);
}

// One troop after the other.
void UnitSpawner::processTroopAdd()
{
    // A queue that ran empty in the last call is dropped here, so begin() is a troop that still
    // has units waiting.
    std::erase_if(m_troopQueues, [](const auto& queue) { return queue.second.empty(); });
    if (m_troopQueues.empty()) return;
    // The map is sorted by troop id, so that decides which troop goes first, not the time of the
    // drop.
    Records& waiting = m_troopQueues.begin()->second;
    // With 7 waiting and 3 allowed per frame, the calls announce 3, 3 and 1. The portion is copied
    // out before the erase, which would invalidate the iterators.
    const auto end = waiting.begin() + std::min<std::ptrdiff_t>(m_server.settings().troopUnitsPerFrame, std::ssize(waiting));
    const Records next(waiting.begin(), end);
    waiting.erase(waiting.begin(), end);
    m_server.doFightUnitAdd(next);
}

// m_npcWave points at the next troop to come and moves on only when that one lands. Three troops
// that are due at once therefore land in three successive calls, and a late troop holds back those
// behind it.
void UnitSpawner::processDefenceAtt()
{
    BattleNpcWaveTroopInfo* troop = m_server.getBattleInfo().getNpcWaveTroopInfo(m_npcWave);
    if (!troop || m_server.getTime() < static_cast<float>(troop->attackTime)) return;
    ++m_npcWave;
    troop->sent = true;
    // Drawn once for the troop, so all its groups gather around the same cell.
    const Vec2 cell = BattleDefUtil::getDirectionRanpos(troop->attackDirection);
    for (const BattleNpcTroopGroup& group : troop->groups) addNpcGroup(*troop, group, {truncated(cell.x), truncated(cell.y)});
}

// Runs once per group, so a troop of several groups enters its troop id each time and sends a
// message for each group, which tells air from ground.
void UnitSpawner::addNpcGroup(const BattleNpcWaveTroopInfo& troop, const BattleNpcTroopGroup& group, const BALocation& cell)
{
    Cells cells;
    m_server.getBAPathFinding()->findGridsAround(cell, static_cast<int>(group.units.size()), AreaBit::Any, cells, 1, 1);
    world().addFightTroop(troop.id, centreOf(cell), true);
    Records added;
    for (const BattleNpcTroopUnit& unit : group.units) {
        SFUAddData request = actorRequest(unit, takeNext(cells), troop.id, true);
        request.hpAddPer = unit.allRate;
        request.skinSn = unit.skinLogicId;
        addFightUnit(added, request);
    }
    // The common birth point is the landing cell, set before the announcement.
    setBornAt(added, cell);
    m_server.doFightUnitAdd(added);

    msg::SCNpcTroopAdd message;
    message.set_waveid(troop.waveId);
    message.set_direction(troop.attackDirection);
    message.set_xpos(truncated(centreOf(cell).x));
    message.set_ypos(truncated(centreOf(cell).y));
    message.set_success(true);
    message.set_isairunit(group.air);
    m_server.SCNpcTroopAdd(message);
}

void UnitSpawner::summon(const std::vector<Summoned>& summoned, const TriggerUnitData* parent, bool hide,
                         const std::optional<BALocation>& origin)
{
    // A summoned carrier brings its planes into this list, so the birth point and the link to the
    // hero below cover them as well.
    Records added;
    for (const auto& [actorSn, skinSn, cell] : summoned) {
        const auto* actor = rowOf<ConfActor>(actorSn);
        if (!actor) continue;
        // The health is multiplied in 64 bits before the division, since the product may exceed 32
        // bits. A parent whose hpAdd equals kWhole, or no parent at all, leaves the row's health
        // as it is.
        addFightUnit(
            added,
            {.id = createUnitId(),
             .sn = actorSn,
             .xgrid = cell.x,
             .ygrid = cell.y,
             .isAtker = !parent || parent->isAtker,
             .troopId = parent ? parent->troopId : "DEF_TROOP_ID",
             .groupId = parent ? parent->groupId : UnitGroup::Summoned,
             .hide = hide,
             .hp = saturated(int64_t{actor->hp.getVal()} * (parent ? parent->hpAdd : kWhole) / kWhole),
             .damageAddPer = parent ? parent->atkAdd : 0,
             .damageAdd = parent ? parent->atkValueAdd : 0,
             .skinSn = skinSn,
             .isSummoning = true});
    }
    if (origin) setBornAt(added, *origin);
    // The hero link is made and sent before the units themselves are announced.
    if (parent) insertUnit2Hero(*parent, added);
    m_server.doFightUnitAdd(added);
}

void UnitSpawner::insertUnit2Hero(const TriggerUnitData& parent, const Records& added)
{
    std::vector<std::string> ids;
    for (const FightUnitData* unit : added) ids.push_back(unit->id);
    const std::vector<int64_t> heroIds = HeroSkillManager::Instance()->insertUnits(parent.id, ids);
    // The manager is asked first, because its answer names the heroes concerned. Without units or
    // heroes there is nothing to tell.
    if (ids.empty() || heroIds.empty()) return;
    msg::SCInsertUnit2Hero message;
    message.set_isatker(parent.isAtker);
    message.mutable_ids()->Add(ids.begin(), ids.end());
    message.mutable_heroids()->Add(heroIds.begin(), heroIds.end());
    m_server.SCInsertUnit2Hero(message);
}

} // namespace varn
