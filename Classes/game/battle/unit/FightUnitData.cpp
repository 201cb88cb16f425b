/*
 * Turns a request for a new unit into its full record by reading the configuration tables. The
 * constructor copies what the request says, then initConf picks one path by the requested type:
 * scenery, building, boss body or gun, actor or super weapon. Actors and super weapons share
 * takeActorRows, while buildings and boss parts share takeKindAndSize. Steps run from the general
 * to the particular, so later ones overwrite or add to what earlier ones set, and their order
 * matters. A failed path yields no record at all. Two small helpers for unit references and
 * gathering orders stand at the end.
 */
#include "game/battle/unit/FightUnitData.h"

#include "game/battle/input/BattleUtils.h"
#include "game/battle/input/SkinUtils.h"
#include "game/battle/map/Grid.h"
#include "game/battle/trigger/TriggerTypes.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfBossAllocation.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfBuildingClass.h"
#include "game/config/ConfBuildingType.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ConfSuperWeapon.h"
#include "game/config/ConfSuperWeaponEx.h"
#include "game/config/ConfSuperWeaponExStar.h"
#include "game/config/ConfSuperWeaponSkin.h"
#include "game/config/ConfSuperWeaponSkinData.h"
#include "game/config/ConfSuperWeaponStar.h"
#include "game/config/ConfWeapon.h"
#include "game/config/ServerConfig.h"
#include "game/model/Types.h"

namespace varn {

namespace {

// Ties an armour number of the actor type table to the unit type that the record gets. Rows marked
// superWeaponsOnly are passed over unless isSuperWeapon is already set.
struct Armour {
    int32_t armorType;
    int32_t unitType;
    bool superWeaponsOnly = false;
};
constexpr Armour kArmours[] = {
    {1, UnitType::Infantry},
    {2, UnitType::Vehicle},
    {3, UnitType::Aircraft},
    {4, UnitType::Ship},
    {5, UnitType::Carrier},
    {6, UnitType::CarrierPlane},
    {7, UnitType::Submarine},
    {8, UnitType::Amphibian},
    {1002, UnitType::SuperVehicle, true},
    {1003, UnitType::SuperAircraft, true},
    {1008, UnitType::SuperShip, true},
    {1009, UnitType::SuperSubmarine, true},
    {3000, UnitType::Phantom},
    {3001, UnitType::PhantomSecond},
    {3002, UnitType::PhantomThird},
};

// Whatever the tree of their type is.
bool isHealer(const ConfActor& row)
{
    constexpr int32_t kHealerType = 3, kSoldiers = 1, kMarines = 1001;
    return row.type == kHealerType && (row.category == kSoldiers || row.category == kMarines);
}

// Set 0 and any number other than 1 to 3 give the ordinary pair of weapons.
std::pair<int32_t, int32_t> weaponsOf(const ConfBuilding& row, int32_t weaponSet)
{
    switch (weaponSet) {
    case 1: return {row.alt1Weapon1, row.alt1Weapon2};
    case 2: return {row.alt2Weapon1, row.alt2Weapon2};
    case 3: return {row.alt3Weapon1, row.alt3Weapon2};
    default: return {row.weapon1.getVal(), row.weapon2.getVal()};
    }
}

} // namespace

// The initialisers after the first read the member weaponSn, not the row. This works because
// weaponSn is declared first in the struct and members are initialised in order of declaration, so
// it must stay there.
FUWeaponData::FUWeaponData(const ConfWeapon& row, int32_t skinSn)
    : weaponSn(row.sn), weaponConf(&row), maxAttackRange(SkinUtils::GetWeaponMaxAttackRange(weaponSn, skinSn)),
      maxDamageRadius(SkinUtils::GetWeaponMaxDamageRadius(weaponSn, skinSn)),
      scatteringMaxRange(SkinUtils::GetWeaponScatteringMaxRange(weaponSn, skinSn)),
      scatteringDamage(SkinUtils::GetWeaponScatteringDamage(weaponSn, skinSn)),
      rangeDamage(SkinUtils::GetWeaponRangeDamage(weaponSn, skinSn)),
      scatteringNumber(SkinUtils::GetWeaponScatteringNumber(weaponSn, skinSn))
{}

// The constructor is private, which rules out make_unique. When initConf fails, the half-filled
// record is destroyed here and the caller gets null.
std::unique_ptr<FightUnitData> FightUnitData::create(const SFUAddData& request)
{
    std::unique_ptr<FightUnitData> record(new FightUnitData(request));
    return record->initConf(request) ? std::move(record) : nullptr;
}

FightUnitData::FightUnitData(const SFUAddData& request)
    : xgrid(request.xgrid), ygrid(request.ygrid), type(request.type), hide(request.hide), isAtker(request.isAtker),
      isSummoning(request.isSummoning), isPatrolArmy(request.patrol), id(request.id), sn(request.sn), troopId(request.troopId),
      groupId(request.groupId), parentId(request.parentId), index(request.index), status(request.status), weaponSet(request.weaponSet),
      damageAddPer(request.damageAddPer), damageAdd(request.damageAdd), hpAddPer(request.hpAddPer), damageOverride(request.damageOverride)
{
    // The centre of the single cell asked for. Whatever has a footprint is moved to the middle of
    // it later, in initByBuildingType.
    const engine::Vec2 centre = centreOf({xgrid, ygrid});
    x = bornX = centre.x;
    y = bornY = centre.y;
    // 1000 hit points with 15 percent more make 1150. Scenery and super weapons without requested
    // hit points replace this value later.
    hp = maxHp = plusPercent(request.hp, hpAddPer);
}

// Branches on the type in the request, because the paths below overwrite the record's own type
// with the final one. A boss gun and scenery keep the type they were requested with.
bool FightUnitData::initConf(const SFUAddData& request)
{
    switch (request.type) {
    case UnitType::SceneObject: return initConfScenery<ConfSceneObject>();
    case UnitType::Decoration: return initConfScenery<ConfDeco>();
    case UnitType::BuildingRequest: return initConfBuilding();
    // The skin must be known before the weapons are added, since each weapon takes its values for
    // that skin. On the other paths skinSn stays 0.
    case UnitType::ActorRequest: skinSn = request.skinSn; return initConfActor();
    case UnitType::BossBody: return initConfBossBody();
    case UnitType::BossWeapon: return takeBuildingRow();
    case UnitType::SuperWeaponRequest: return initConfSuperWeapon(request);
    default: return false;
    }
}

// What actors and super weapons have in common.
bool FightUnitData::takeActorRows()
{
    actorConf = rowOf<ConfActor>(sn);
    actorTypeConf = actorConf ? rowOf<ConfActorType>(actorConf->category) : nullptr;
    if (!actorTypeConf) return false;

    // An armour number without a fitting row leaves the requested type in place.
    for (const Armour& armour : kArmours)
        if (armour.armorType == actorTypeConf->armorType && (isSuperWeapon || !armour.superWeaponsOnly)) type = armour.unitType;
    canAttack = canDefend = isReportTarget = true;
    category = actorConf->category;
    moveSpeed = static_cast<float>(actorConf->runSpeed);
    turnSpeed = static_cast<float>(actorConf->turnSpeed);
    sight = static_cast<float>(actorConf->lockRange);
    minAttackRange = actorConf->minAttackRange;
    approachRange = maxAttackRange = actorConf->maxAttackRange;
    targetBuildingClass = actorConf->targetBuildingClass;
    deathHurtDelay = actorConf->deathHurtDelay;
    // The tree depends on the side the unit came with.
    aiType = isAtker ? actorTypeConf->aiTypeAtk : actorTypeConf->aiTypeDef;
    targetChangeTime = actorTypeConf->targetChangeTime;
    areaValue = static_cast<uint8_t>(actorTypeConf->areaValue);
    initCheckData(actorTypeConf->checkHp, actorTypeConf->checkBullet);
    return true;
}

// Builds on the plain values of takeActorRows: first the weapons, then what the skin changes, and
// last the approach range, which needs the final attack range.
bool FightUnitData::initConfActor()
{
    if (!takeActorRows()) return false;
    int32_t first = 0, second = 0, death = 0;
    BattleUtils::GetSkinWeapon(sn, skinSn, first, second, death);
    addWeaponData(first, true);
    addWeaponData(second, false);
    addDeathDamageData(death);

    if ((skinConf = SkinUtils::GetSkinLogicData(skinSn))) {
        const int32_t tree = isAtker ? skinConf->aiTypeAtk : skinConf->aiTypeDef;
        // A skin without a tree of its own, marked by 0 or less, keeps the tree of the actor type.
        if (tree > 0) aiType = tree;
        maxAttackRange += static_cast<float>(skinConf->attackRange);
        moveSpeed += static_cast<float>(skinConf->runSpeed);
    }
    // Comes after the skin, so a healer gets the doctor's tree whatever the skin says. isDoctor is
    // read from the final tree and must follow.
    if (isHealer(*actorConf)) aiType = AiType::Doctor;
    isDoctor = aiType == AiType::Doctor;
    if (actorTypeConf->air) hide = false;

    // Stops one cell inside the greatest range. If that would be nearer than the least range, it
    // takes the middle of the two: with ranges 8 to 9 and a cell of 2, 7 is too near, so it
    // becomes 8.5.
    approachRange = maxAttackRange - kCellSize;
    if (minAttackRange > approachRange) approachRange = (maxAttackRange + minAttackRange) * 0.5f;
    return true;
}

template <class Row>
void FightUnitData::takeKindAndSize(const Row& row)
{
    buildingClass = row.buildingClass;
    buildingType = row.buildingType1;
    width = row.width;
    height = row.height;
    placeKind = CellBit::Building;
    // Without a row for the building type, the tree stays the default, AiType::Wall.
    if (const auto* kind = rowOf<ConfBuildingType>(buildingType)) aiType = kind->aiTypeDef;
    // Has to come after width and height, from which the centre is worked out.
    initByBuildingType();
}

// What buildings and the boss's guns have in common.
bool FightUnitData::takeBuildingRow()
{
    buildingConf = rowOf<ConfBuilding>(sn);
    if (!buildingConf) return false;
    takeKindAndSize(*buildingConf);
    isDome = buildingType == BuildingType::Dome;
    turnSpeed = static_cast<float>(buildingConf->turnSpeed);
    sight = buildingConf->alertRange;
    minAttackRange = buildingConf->minAttackRange;
    approachRange = maxAttackRange = buildingConf->maxAttackRange;
    triggerRadius = buildingConf->triggerRadius;
    // A boss gun ignores weaponSet and takes the ordinary weapons. The type is still the requested
    // one here, as initConfBuilding changes it only after this returns.
    const auto [first, second] = weaponsOf(*buildingConf, type == UnitType::BossWeapon ? 0 : weaponSet);
    addWeaponData(first, true);
    addWeaponData(second, false);
    return true;
}

bool FightUnitData::initConfBuilding()
{
    if (!takeBuildingRow()) return false;
    deathHurtDelay = buildingConf->deathHurtDelay;
    type = UnitType::Building;
    // Walls and mines replace the placeKind that takeKindAndSize has set, so this must stay behind
    // takeBuildingRow.
    if (BuildingSpecialType::isWall(buildingClass)) {
        type = UnitType::Wall;
        placeKind = CellBit::Wall;
    } else if (BuildingSpecialType::isMine(buildingClass)) {
        type = UnitType::Mine;
        placeKind = CellBit::Mine;
        deathDelay = buildingConf->deathDelay;
    }
    if (const auto* kind = rowOf<ConfBuildingType>(buildingType)) initCheckData(kind->checkHp, kind->checkBullet);
    return true;
}

// Here sn names a row of the boss allocation, which supplies class, type and size. Only that row
// is required; buildingConf may stay null.
bool FightUnitData::initConfBossBody()
{
    const auto* row = rowOf<ConfBossAllocation>(sn);
    if (!row) return false;
    buildingConf = rowOf<ConfBuilding>(row->buildingSn);
    takeKindAndSize(*row);
    return true;
}

template <class Row>
bool FightUnitData::initConfScenery()
{
    const auto* row = rowOf<Row>(sn);
    if (!row) return false;
    buildingClass = row->buildingClass;
    width = row->width;
    height = row->height;
    placeKind = CellBit::Blocked;
    // Scenery has a single hit point, whatever the request asked for.
    hp = maxHp = 1;
    initByBuildingType();
    return true;
}

void FightUnitData::initByBuildingType()
{
    // Without a row for the class all four flags stay false.
    if (const auto* row = rowOf<ConfBuildingClass>(buildingClass)) {
        canBlock = row->block;
        canAttack = row->attack;
        canDefend = row->defence;
        isReportTarget = row->battleReport;
    }
    // footprintCentre reads only the first cell and the size, so changing x does not disturb the
    // second call.
    x = footprintCentre().x;
    y = footprintCentre().y;
    areaValue = AreaBit::Ground;
}

engine::Vec2 FightUnitData::footprintCentre() const
{
    const auto middle = [](int32_t first, int32_t cells) {
        // A footprint of 3 cells that begins at cell 10 has its middle at 11.5 cells, which is
        // then scaled to grid space.
        return (static_cast<float>(first) + static_cast<float>(cells) * 0.5f) * kCellSize;
    };
    return {middle(xgrid, width), middle(ygrid, height)};
}

bool FightUnitData::initConfSuperWeapon(const SFUAddData& request)
{
    const SFUAddData::SuperWeapon& wish = request.superWeapon;
    superWeaponConf = rowOf<ConfSuperWeapon>(wish.sn);
    superWeaponStarConf = rowOf<ConfSuperWeaponStar>(wish.star);
    superWeaponSkinDataConf = rowOf<ConfSuperWeaponSkinData>(wish.skinSn);
    if (!superWeaponConf || !superWeaponStarConf || !superWeaponSkinDataConf) return false;
    // Must be set before takeActorRows, or the armour rows kept for super weapons would not match.
    isSuperWeapon = true;
    // From here on sn is that of the actor row, no longer the super weapon's; takeActorRows looks
    // it up.
    sn = wish.atSea ? superWeaponConf->actorSnSea : superWeaponConf->actorSn;
    if (!takeActorRows()) return false;
    isDoctor = aiType == AiType::Doctor;
    // Overrides the request: an attacking super weapon starts hidden, a defending one does not.
    hide = isAtker;

    superWeaponSkinConf = rowOf<ConfSuperWeaponSkin>(superWeaponSkinDataConf->skinId);
    for (const auto& [partSn, starSn] : wish.exList) {
        const ExPart ex{rowOf<ConfSuperWeaponEx>(partSn), rowOf<ConfSuperWeaponExStar>(starSn)};
        // A part counts only if both its rows exist and the skin lists its type. Without a skin
        // row no part counts.
        if (ex.part && ex.star && superWeaponSkinConf && CalculateUtil::IsInVector(superWeaponSkinConf->exBattleList, ex.part->type))
            superWeaponExList.push_back(ex);
    }
    initSuperWeaponStrength(request);
    return true;
}

void FightUnitData::initSuperWeaponStrength(const SFUAddData& request)
{
    const ConfSuperWeaponSkinData& skin = *superWeaponSkinDataConf;
    double sum =
        static_cast<double>(skin.hp) + superWeaponConf->hp.getVal() + actorConf->hp.getVal() + superWeaponStarConf->hitpointsAdd.getVal();
    moveSpeed += static_cast<float>(skin.runSpeed);
    for (const ExPart& ex : superWeaponExList) {
        sum += ex.part->hp + ex.star->hp;
        moveSpeed += static_cast<float>(ex.part->runSpeed + ex.star->runSpeed);
    }
    // Percent times 100 gives ten-thousandths. With 10 percent from the request and 500 from the
    // star, the factor is 11500, so a sum of 2000 becomes 2300.
    const double tenThousandths = request.superWeapon.hpAddPer * 100.0 + superWeaponStarConf->hitpointsAddPer.getVal() + kWhole;
    // Hit points given in the request win over the sum; the speed gained above applies either way.
    if (request.hp <= 0) hp = maxHp = truncated(sum * tenThousandths / kWhole);

    // In the skin and actor rows deathDamage is the number of a weapon, and the skin's goes first.
    // In the super weapon's row it is an amount, added only when that weapon was found.
    addDeathDamageData(skin.deathDamage > 0 ? skin.deathDamage : actorConf->deathDamage);
    if (hasDeathDamage) deathDamage += superWeaponConf->deathDamage;
}

void FightUnitData::addWeaponData(int32_t weaponSn, bool primary)
{
    const auto* row = weaponSn > 0 ? rowOf<ConfWeapon>(weaponSn) : nullptr;
    // A missing weapon leaves no gap: if the first has no row, the second becomes the first entry
    // of weapons.
    if (!row) return;
    targetMask |= row->targetType.getVal();
    if (primary) primaryTargetMask |= row->targetType.getVal();
    weapons.emplace_back(*row, skinSn);
}

void FightUnitData::addDeathDamageData(int32_t weaponSn)
{
    const auto* row = weaponSn != 0 ? rowOf<ConfWeapon>(weaponSn) : nullptr;
    if (!row) return;
    hasDeathDamage = true;
    deathDamage = row->damagePH;
    deathDamageRadius = SkinUtils::GetWeaponMaxDamageRadius(weaponSn, skinSn);
    deathAoeType = row->aoeType;
    deathTargetType = row->targetType;
}

// Each check needs both a positive value in the table and its server switch; otherwise the
// optional stays empty.
void FightUnitData::initCheckData(int32_t checkHp, int32_t checkBullet)
{
    const ServerConfig& switches = *ServerConfig::Instance();
    if (checkHp > 0 && switches.getSwitchBool("bCheckHp", true)) hpCheck.emplace();
    if (checkBullet > 0 && switches.getSwitchBool("bCheckBullet", true)) bulletCheck.emplace();
}

const std::string& UnitRef::id() const
{
    // Static, because the function returns a reference that must outlive the call.
    static const std::string nobody;
    return m_record ? m_record->id : nobody;
}

// Needs position and groupId to be set already. It sets kind to one of two values, so a Taunt has
// to be entered afterwards.
void BattleMassInfo::init()
{
    const BALocation cell = cellOf(position);
    gridX = cell.x;
    gridY = cell.y;
    kind = groupId == UnitGroup::All ? Kind::AllGroups : Kind::Group;
}

} // namespace varn
