/*
 * Translates the battle message into a BattleInfo, bounding numbers and dropping entries that
 * cannot take part. read runs the steps in a fixed order: the base data name the stage, the stage
 * gives the grid, and later steps test positions against that grid. Ids of units, buildings and
 * scenery go through claimId into one shared set, so the first to claim an id keeps it. Most
 * rejected entries are merely left out with a log line; a missing map or an unusable boss makes
 * the whole battle unplayable.
 */
#include "game/battle/input/BattleInfoReader.h"

#include "engine/base/Log.h"
#include "game/battle/hero/HeroSkillUtils.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfBattleBuff.h"
#include "game/config/ConfBossAllocation.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfGeneral.h"
#include "game/config/ConfNpcMap.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ServerConfig.h"
#include "game/config/TemplateDataUtil.h"

#include <battle.pb.h>
#include <shared.pb.h>

#include <algorithm>
#include <cmath>

namespace varn {

namespace {

constexpr int32_t kDefaultDuration = 300;
constexpr int32_t kLandTroopAtSea = 4; // of TemplateDataUtil::getTroopAddType

// Beyond these a number is absurd; within them, sums and products of the battle stay finite.
constexpr int32_t kMostHp = 1000000000;
constexpr int32_t kMostDamage = 10000000;
constexpr int32_t kMostBonus = 1000000;
constexpr int32_t kMostSeconds = 24 * 60 * 60;
constexpr int32_t kFarthestCell = 1000;

template <class Number>
Number within(Number value, int32_t least, int32_t most)
{
    // Written as a test for being inside, so that a NaN, for which both comparisons are false,
    // falls through to the handling below.
    if (value >= static_cast<Number>(least) && value <= static_cast<Number>(most)) return value;
    engine::log("battle input: the number %s is not between %d and %d", std::to_string(value), least, most);
    // Cuts to the nearer bound, so 2000000000 hit points become 1000000000. A NaN is neither above
    // nor below and becomes 0, which lies within the ranges used here.
    return static_cast<Number>(value > static_cast<Number>(most) ? most : value < static_cast<Number>(least) ? least : 0);
}

template <class Number>
Number upTo(Number value, int32_t most)
{
    // The same limit on both sides, for values that may be a penalty as well as a bonus.
    return within(value, -most, most);
}

// Bounded first, because converting a float that does not fit into an int is undefined.
int32_t cutToCell(float coordinate) { return truncated(upTo(coordinate, kFarthestCell)); }
// Coordinate 7.6 gives cell 8 here, but 7 with cutToCell. Buildings and the boss use this one,
// super weapons the other.
int32_t nearestCell(float coordinate) { return cutToCell(coordinate + 0.5f); }

// All records of fighters name these three alike.
template <class Message, class Record>
void readStrength(const Message& from, Record& to)
{
    to.hp = within(from.hp(), 0, kMostHp);
    to.atkAdd = upTo(from.atkadd(), kMostBonus);
    to.atkValueAdd = upTo(from.atkvalueadd(), kMostDamage);
}

template <class Message>
void readDamages(const Message& from, BattleWeaponDamages& to)
{
    // Filled by position, so the order here must follow that of the members in
    // BattleWeaponDamages.
    to = {upTo(from.damage1(), kMostDamage), upTo(from.damageph1(), kMostDamage), upTo(from.dotdamage1(), kMostDamage),
          upTo(from.damage2(), kMostDamage), upTo(from.damageph2(), kMostDamage), upTo(from.dotdamage2(), kMostDamage)};
}

BattleHumanInfo humanOf(const msg::DBattleHumanInfo& human)
{
    // The last member, the union's name, is left empty; readBase sets it for the defender alone.
    return {human.id(), human.name(), human.level(), within(human.command(), 0, kMostBonus), human.medal(), {}};
}

BattleBuildingInfo placeOf(const msg::DBattleBuilding& building)
{
    // What buildings and scenery have in common. The position is not tested here and buildingType
    // is left to the callers, who look it up in different tables.
    BattleBuildingInfo info;
    info.id = building.id();
    info.sn = building.sn();
    info.type = building.type();
    info.subtype = building.subtype();
    info.xGrid = nearestCell(building.pos().x());
    info.yGrid = nearestCell(building.pos().y());
    info.status = building.status();
    info.buildingStatus = building.buildingstatus();
    info.destroyPoint = upTo(building.destroypoint(), kMostBonus);
    return info;
}

// By clique: the buildings, and the super weapon, whose heroes belong to it.
std::map<int32_t, std::vector<int64_t>> cliquesOf(const msg::DBattleHeroGarrison& garrison)
{
    std::map<int32_t, std::vector<int64_t>> cliques;
    const auto enter = [&](int32_t generalSn, int64_t post) {
        const auto* general = rowOf<ConfGeneral>(generalSn);
        // Generals without a row or a clique do not count towards any effect.
        if (general && general->clique > 0) cliques[general->clique].push_back(post);
    };
    for (const msg::DBattleTroopHero& hero : garrison.troopheros()) enter(hero.confid(), hero.buildingid());
    // The super weapon's hero counts as one more general of the clique, which may lift it to an
    // effect that the buildings alone would not reach.
    if (garrison.has_superweaponhero()) enter(garrison.superweaponhero().confid(), garrison.superweaponhero().superweaponid());
    return cliques;
}

BattleTroopInfo* troopOfBuilding(std::vector<BattleTroopInfo>& troops, int64_t buildingId)
{
    // The first match. The pointer holds only as long as the vector is neither sorted nor grown.
    const auto found = std::ranges::find(troops, buildingId, &BattleTroopInfo::buildingId);
    return found == troops.end() ? nullptr : &*found;
}

} // namespace

void BattleInfoReader::read()
{
    // Must come first: the map is found by the stage id, and later steps depend on the battle
    // type.
    readBase();
    initAreaRectMap();
    for (const msg::DBattleTroop& troop : m_message.atksoldiers()) addAtkTroopInfo(troop);
    // Needs all the attacker's troops, as it sorts them and looks them up by building.
    decorateAtkTroopInfo();
    for (const msg::DBattleTroop& troop : m_message.defsoldiers()) addDefTroopInfo(troop);
    for (const msg::DBattleBuilding& building : m_message.buildings()) {
        // The building table decides: whatever has no row there is taken for scenery.
        if (rowOf<ConfBuilding>(building.sn())) addBuildingInfo(building);
        else addSceneObjInfo(building);
    }
    for (const int32_t sn : m_message.skills()) addSkillInfo(sn);

    if (m_message.has_atksuperweapon()) m_info.m_atkSuperWeapon = superWeaponOf(m_message.atksuperweapon());
    // A weapon whose unit was refused comes back empty, does not exist and so joins no group.
    if (const BattleSuperWeaponUnit& weapon = m_info.m_atkSuperWeapon; weapon.isExist())
        joinGroup(weapon.getGroupId(), weapon.getBattleId());
    // The attacker's lands where he drops it.
    if (const auto& guard = m_message.defsuperweapon();
        m_message.has_defsuperweapon() && isOnMap(guard.battleid(), cutToCell(guard.pos().x()), cutToCell(guard.pos().y())))
        m_info.m_defSuperWeapon = superWeaponOf(guard);

    if (m_info.battleType == BattleType::NpcAttack) {
        for (const msg::DBattleNPCTroop& troop : m_message.npcbattleinfo().npctroops()) addNpcTroopInfo(troop);
        for (const msg::DBattleBuffInfo& buff : m_message.npcbattleinfo().buffs()) addBuffInfo(buff);
    }
    if (m_info.battleType == BattleType::Boss) initBossInfo(m_message.bossbattleinfo());
    // Comes after the attacker's troops, because hero units are attached to the troop of their
    // building.
    for (const msg::DBattleHeroActor& hero : m_message.herounits()) initHeroUnits(hero);
}

void BattleInfoReader::readBase()
{
    m_info.battleType = m_message.battletype();
    m_info.battleName = m_message.battlename();
    m_info.crystalReward = m_message.crystalreward();
    m_info.invadeReward = m_message.invadereward();
    m_info.attacker = humanOf(m_message.attacker());
    m_info.defender = humanOf(m_message.defencer());
    m_info.defender.unionName = m_message.defencer().unionname();
    // The same points are held in two places; BattleInfo::setSkillCommand keeps them equal
    // afterwards.
    m_info.skillCommand = m_info.attacker.command;
    m_info.blockArea.assign(m_message.blockarea().begin(), m_message.blockarea().end());
    // Fields that the message does not carry leave the defaults of BattleInfo in force, here true,
    // and 4 seconds for the group orders below.
    if (m_message.has_savecheckdata()) m_info.m_saveCheckData = m_message.savecheckdata();
    if (m_message.has_groupoperationcd()) m_info.m_groupOperationCd = within(m_message.groupoperationcd(), 0, kMostSeconds);

    BattleBaseInfo& base = m_info.base;
    base.battleId = m_message.battleid();
    base.stageId = m_message.stageid();
    base.groupOpen = m_message.groupopen();
    base.duration = within(m_message.durtime(), 0, kMostSeconds);
    // A missing or negative duration has become 0 by now and is replaced by 300 seconds, except in
    // an NPC attack, where 0 stays.
    if (base.duration == 0 && m_info.battleType != BattleType::NpcAttack) base.duration = kDefaultDuration;
    // The start of the ore total; addBuildingInfo adds what the buildings hold.
    base.addResource(LootType::Ore, within(m_message.orecount(), 0, INT32_MAX));
}

void BattleInfoReader::initAreaRectMap()
{
    const ConfNpcMap* map = ServerConfig::Instance()->getRealBattleMapConf(m_info.base.stageId);
    m_info.m_playable = map && map->groundWide > 0 && map->groundHigh > 0;
    // Leaves before the grid and the areas are set. The rest of the message is still read, but the
    // battle will not begin.
    if (!m_info.m_playable) return engine::log("battle input: stage %d has no map", m_info.base.stageId);

    m_grid = {0, 0, map->groundWide, map->groundHigh};
    for (const uint8_t bit : AreaBit::kEach) {
        const std::optional<AreaRect> rect = AreaRect::ofMap(*map, bit);
        // The index into m_areas is itself a set of bits, and an area goes into every set that
        // contains its bit. With bits 1 and 2, set 3 lists both areas, set 1 just the first, and
        // set 0 stays empty. An area that the map lacks is skipped.
        for (size_t mask = 0; rect && mask < m_info.m_areas.size(); ++mask)
            if (mask & bit) m_info.m_areas[mask].push_back(*rect);
    }
}

std::vector<BattleTroopUnitInfo> BattleInfoReader::unitsOf(const RecordList<msg::DBattleActor>& actors)
{
    std::vector<BattleTroopUnitInfo> units;
    for (const msg::DBattleActor& actor : actors) {
        // A refused unit is left out without costing the troop its other units.
        if (!admitActor(actor.id(), actor.sn())) continue;
        units.push_back({actor.id(), actor.sn(), actor.groupid(), actor.belongid(), actor.patrolstate()});
        readStrength(actor, units.back());
    }
    return units;
}

BattleTroopInfo BattleInfoReader::troopOf(const msg::DBattleTroop& troop)
{
    BattleTroopInfo info;
    info.id = troop.id();
    info.belongId = troop.belongid();
    info.belongSn = troop.belongsn();
    info.actorSn = troop.actorsn();
    info.groupId = troop.groupid();
    // Claims the ids of the soldiers; the troop's own id is not entered among them.
    info.soldiers = unitsOf(troop.soldiers());
    // Without a row for the unit, masks and size keep the defaults of the record.
    if (const ConfActorType* type = TemplateDataUtil::getConfActorType(info.actorSn)) {
        info.dropAreaMask = static_cast<uint8_t>(type->droopAreaValue);
        info.areaMask = static_cast<uint8_t>(type->areaValue);
        info.width = type->sizew;
        info.height = type->sizeh;
    }
    return info;
}

void BattleInfoReader::addAtkTroopInfo(const msg::DBattleTroop& troop)
{
    BattleTroopInfo& info = m_info.atkTroops.emplace_back(troopOf(troop));
    // A troop of which no soldier was admitted stays in the list but cannot be used.
    info.available = !info.soldiers.empty();
    info.air = TemplateDataUtil::isAirActor(info.actorSn);
    info.needRemainTime = troop.needremaintime();
    info.remainTime = troop.remaintime();
    info.buildingId = troop.buildingid();
    info.serialNumber = troop.serialnumber();
    // A land troop in a sea battle is dropped on the beach instead of the ground; its other drop
    // areas remain.
    if (TemplateDataUtil::getTroopAddType(info.actorSn, info.air, m_info.isInSeaBattle()) == kLandTroopAtSea)
        info.dropAreaMask = static_cast<uint8_t>((info.dropAreaMask & ~AreaBit::Ground) | AreaBit::Beach);
    // Groups hold ids, not pointers, so the sorting that follows does not disturb them.
    joinGroup(info.groupId, info.id);
}

void BattleInfoReader::addDefTroopInfo(const msg::DBattleTroop& troop) { m_info.defTroops.emplace_back(troopOf(troop)).available = true; }

void BattleInfoReader::decorateAtkTroopInfo()
{
    // Pairs compare by serial number first, so (1, 20) comes before (2, 5). Being stable, the sort
    // keeps troops with equal pairs in the order of the message.
    std::ranges::stable_sort(m_info.atkTroops, {}, [](const BattleTroopInfo& troop) {
        return std::pair(troop.serialNumber, troop.belongSn);
    });
    // The switch turns off the cliques only; the sorting above happens either way.
    if (!ConstantsModel::Instance()->getConstantBool("USE_CLIQUE_HERO_SKILL", true)) return;

    for (const auto& [clique, posts] : cliquesOf(m_message.attacker().battleherogarrison())) {
        // The number of posts is the number of generals. If no effect covers that number, the
        // troops keep the cliqueId they have.
        if (!HeroSkillUtils::getCliqueEffect(clique, static_cast<int32_t>(posts.size()))) continue;
        // A post without a troop of its own is passed over, though it has counted towards the
        // effect.
        for (const int64_t post : posts)
            if (BattleTroopInfo* troop = troopOfBuilding(m_info.atkTroops, post)) troop->cliqueId = clique;
    }
}

void BattleInfoReader::addBuildingInfo(const msg::DBattleBuilding& building)
{
    BattleBuildingInfo info = placeOf(building);
    // The position is tested first, so that a building outside the map does not take an id away
    // from a later entry.
    if (!isOnMap(info.id, info.xGrid, info.yGrid) || !claimId(info.id)) return;
    info.strengthenLevel = building.strengthenlevel();
    // The row is there: read sends only buildings with a row this way.
    info.buildingType = rowOf<ConfBuilding>(info.sn)->buildingType1;
    readStrength(building, info);
    readDamages(building, info);
    for (const msg::DBattleBuildingResource& resource : building.resources()) {
        // Both amounts of the record start out equal, and the same amount goes into the battle's
        // total.
        const int64_t amount = within(resource.count(), 0, INT32_MAX);
        info.resources.push_back({resource.type(), amount, amount});
        m_info.base.addResource(resource.type(), amount);
    }
    // Rally flags double as patrol points, converted from cells to grid space.
    if (info.buildingType == BuildingType::RallyFlag || info.buildingType == BuildingType::SeaRallyFlag)
        m_info.patrolPoints.push_back(BattleMapManager::getGridPosOfGrid(info.xGrid, info.yGrid));
    // Moved from, so info must not be used after this.
    m_info.buildings.push_back(std::move(info));
}

// Scenery may stand beside the grid.
void BattleInfoReader::addSceneObjInfo(const msg::DBattleBuilding& object)
{
    if (!claimId(object.id())) return;
    BattleBuildingInfo& info = m_info.sceneObjects.emplace_back(placeOf(object));
    // Scenery without a row is still kept, with its buildingType unset.
    if (const auto* row = rowOf<ConfSceneObject>(info.sn)) info.buildingType = row->buildingType1;
}

void BattleInfoReader::addSkillInfo(int32_t sn)
{
    const auto* row = rowOf<ConfSkill>(sn);
    if (!row) return engine::log("battle input: there is no skill %d", sn);
    BattleSkillInfo& skill = m_info.skills.emplace_back();
    skill.sn = sn;
    skill.conf = row;
    skill.nextCost = row->costPoint;
    // Stocks come in a list of their own. A skill without an entry keeps the record's defaults,
    // and of several entries the last one counts.
    for (const msg::DBattleSkill& stock : m_message.battleskills()) {
        if (stock.sn() != sn) continue;
        skill.needAmount = stock.needamount();
        skill.amount = within(stock.amount(), 0, INT32_MAX);
    }
}

BattleSuperWeaponUnit BattleInfoReader::superWeaponOf(const msg::DBattleSuperWeapon& weapon)
{
    BattleSuperWeaponUnit unit;
    unit.m_exists = true;
    unit.m_battleId = weapon.battleid();
    unit.m_id = weapon.id();
    unit.m_sn = weapon.sn();
    unit.m_star = weapon.star();
    unit.m_skinSn = weapon.skinsn();
    for (const msg::DBattleSuperWeaponEX& extension : weapon.exlist()) unit.m_extensions.push_back({extension.sn(), extension.star()});
    unit.m_groupId = weapon.groupid();
    unit.m_hp = within(weapon.hp(), 0, kMostHp);
    unit.m_hpAddPer = upTo(weapon.hpaddper(), kMostBonus);
    unit.m_atkAdd = upTo(weapon.atkadd(), kMostBonus);
    unit.m_atkValueAdd = upTo(weapon.atkvalueadd(), kMostDamage);
    unit.m_xGrid = cutToCell(weapon.pos().x());
    unit.m_yGrid = cutToCell(weapon.pos().y());
    // The unit's sn is not read from the message; it has to be set here before admitActor can
    // check it.
    unit.initActorSn(m_info.isInSeaBattle());
    // A refused weapon is replaced by an empty one, for which isExist is false.
    return admitActor(unit.m_battleId, unit.m_actorSn) ? unit : BattleSuperWeaponUnit();
}

void BattleInfoReader::addNpcTroopInfo(const msg::DBattleNPCTroop& troop)
{
    BattleNpcTroopGroup group;
    for (const msg::DBattlleNPCActor& actor : troop.npcsoldiers()) {
        if (!admitActor(actor.id(), actor.sn())) continue;
        BattleNpcTroopUnit& unit = group.units.emplace_back();
        unit.id = actor.id();
        // The group takes the sn of its last admitted unit, and that one decides below whether the
        // group counts as air.
        unit.sn = group.sn = actor.sn();
        unit.groupId = actor.groupid();
        unit.waveId = troop.waveid();
        unit.allRate = upTo(actor.allrate(), kMostBonus);
        unit.skinLogicId = actor.skinlogicid();
        readStrength(actor, unit);
    }
    group.air = TemplateDataUtil::isAirActor(group.sn);

    const int32_t attackTime = within(troop.attacktime(), 0, INT32_MAX);
    // Entered even if all its units were refused, so that an index into npcWaveTroops matches the
    // troop's place in the message.
    m_info.npcWaveTroops.push_back({troop.waveid(), attackTime, troop.attackdirection(), troop.id(), false, {std::move(group)}});
    BattleNpcOnceAttackInfo& waves = m_info.npcOnceAttack;
    waves.troops.push_back(m_info.npcWaveTroops.back());
    // The first troop of a wave sets the wave's time, and later ones do not change it. Troops of
    // waves 1, 1, 2 give the wave ids 1, 2.
    if (waves.attackTimes.emplace(troop.waveid(), attackTime).second) waves.waveIds.push_back(troop.waveid());
}

void BattleInfoReader::addBuffInfo(const msg::DBattleBuffInfo& buff)
{
    if (const auto* row = rowOf<ConfBattleBuff>(buff.buffid()))
        m_info.npcBuffs.push_back({buff.buffid(), 1, buff.buffvalue(), row->buffIcon, row->buffBaseBoard});
}

void BattleInfoReader::initBossInfo(const msg::DBattleBossInfo& boss)
{
    const msg::DBattleBossUnit& body = boss.bossunit();
    const auto* row = rowOf<ConfBossAllocation>(body.sn());
    if (!row) engine::log("battle input: there is no boss %d", body.sn());
    // Without a row the boss has neither name nor portrait, but the rest is still filled in.
    m_info.bossBase = {boss.totalhp(), boss.lefthp(), boss.maxhurt(), boss.lefthppercent(), row ? row->name : "", row ? row->portrait : ""};

    BattleBossUnit& unit = m_info.bossUnit;
    unit = {body.id(), body.sn(), nearestCell(body.pos().x()), nearestCell(body.pos().y()), within(body.hp(), 0, INT32_MAX), {}};
    // Unlike other units, a boss cannot simply be left out, so any of these failures stops the
    // whole battle.
    if (!row || !isOnMap(unit.id, unit.xGrid, unit.yGrid) || !claimId(unit.id)) m_info.m_playable = false;

    for (const msg::DBattleBossWeapon& gun : body.weapones()) {
        BattleBossWeapon& weapon = unit.weapons.emplace_back();
        weapon.sn = gun.sn();
        readStrength(gun, weapon);
        readDamages(gun, weapon);
        // Bounded once and kept as floats, because both the whole cells and the fraction are taken
        // from them.
        const float x = upTo(gun.pos().x(), kFarthestCell), y = upTo(gun.pos().y(), kFarthestCell);
        weapon.xOffset = truncated(x);
        weapon.yOffset = truncated(y);
        // Whole part and fraction share their sign and add up to the offset: 2.75 is 2 and 0.75,
        // -1.25 is -1 and -0.25.
        weapon.xFraction = x - std::trunc(x);
        weapon.yFraction = y - std::trunc(y);
    }
}

void BattleInfoReader::initHeroUnits(const msg::DBattleHeroActor& hero)
{
    BattleTroopInfo* troop = hero.has_buildingid() ? troopOfBuilding(m_info.atkTroops, hero.buildingid()) : nullptr;
    // Heroes of a building that has no troop are dropped. Only an entry that names no building
    // belongs to the super weapon.
    if (hero.has_buildingid() && !troop) return;
    std::vector<BattleTroopUnitInfo>& units = troop ? troop->heroUnits : m_info.m_atkSuperWeaponHeroes;
    // A later entry for the same place replaces the earlier one. The old ids are released before
    // unitsOf claims the new ones, or units that occur in both would be refused as taken.
    for (const BattleTroopUnitInfo& replaced : units) m_unitIds.erase(replaced.id);
    units = unitsOf(hero.actors());
}

void BattleInfoReader::joinGroup(int32_t groupId, const std::string& id)
{
    // A number outside the groups means that the unit or troop joins none; it is not an error.
    if (groupId >= 0 && groupId < BattleInfo::kGroupCount) m_info.groups[static_cast<size_t>(groupId)].members.push_back(id);
}

// An empty id means "nobody" throughout the battle.
bool BattleInfoReader::claimId(const std::string& id)
{
    // The insertion itself is the test for duplicates: it fails if the id is already in the set.
    if (!id.empty() && m_unitIds.insert(id).second) return true;
    engine::log("battle input: the id \"%s\" is empty or taken", id);
    return false;
}

bool BattleInfoReader::admitActor(const std::string& id, int32_t sn)
{
    // The type is checked before the id, so an unknown unit does not use up an id.
    if (TemplateDataUtil::getConfActorType(sn)) return claimId(id);
    engine::log("battle input: \"%s\" is the unknown unit %d", id, sn);
    return false;
}

bool BattleInfoReader::isOnMap(const std::string& id, int32_t x, int32_t y) const
{
    if (m_grid.contains(x, y)) return true;
    engine::log("battle input: \"%s\" stands outside the map, at %d, %d", id, x, y);
    return false;
}

} // namespace varn
