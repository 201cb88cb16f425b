/*
 * Keeps the battle's units from their creation to their removal and runs their frame. m_byId owns
 * them, while m_units and the lists by side and kind hold bare pointers. addFightUnit builds a
 * unit, lets it enter the battle and then files it; process gives units their turn before it
 * serves bullets, paths and mass orders. Leaving takes two steps: removeFightUnit clears the side
 * lists, and remove frees the unit.
 */
#include "game/battle/units/FightUnitManager.h"

#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/battle/unit/Aircraft.h"
#include "game/battle/unit/FightUnitSuperWeapon.h"
#include "game/config/ConfBuilding.h"

namespace varn {

namespace {

constexpr int32_t kPlacesInCell = 9;

std::unique_ptr<FightUnit> createFightUnit(FightServer& server, FightUnitData& record)
{
    // The flag goes before the type, so a super weapon of a carrier type still becomes a
    // FightUnitSuperWeapon.
    if (record.isSuperWeapon) return std::make_unique<FightUnitSuperWeapon>(server, record);
    if (record.type == UnitType::Carrier) return std::make_unique<FightUnitAircraftCarriers>(server, record);
    if (record.type == UnitType::CarrierPlane) return std::make_unique<FightUnitAircraftPlane>(server, record);
    return std::make_unique<FightUnit>(server, record);
}

template <class Fits>
FightUnitManager::Units those(const FightUnitManager::Units& units, Fits fits)
{
    FightUnitManager::Units found;
    std::ranges::copy_if(units, std::back_inserter(found), fits);
    return found;
}

} // namespace

FightUnitManager::FightUnitManager(FightServer& server) : m_server(server) {}
FightUnitManager::~FightUnitManager() = default;

FightDataManager& FightUnitManager::world() const { return *m_server.getFightDataManager(); }

FightUnitManager::Units& FightUnitManager::Side::listOf(int32_t unitType)
{
    switch (troopMaskOf(unitType)) {
    case TargetMask::Infantry: return infantry;
    case TargetMask::Vehicles: return vehicles;
    case TargetMask::Air: return air;
    case TargetMask::Sea: return sea;
    default: return buildings;
    }
}

FightUnit& FightUnitManager::addFightUnit(FightUnitData& record)
{
    FightUnit& unit = *(m_byId[record.id] = createFightUnit(m_server, record));
    m_units.push_back(&unit);
    // Only spread units advance the counter: the first nine get slots 0 to 8, the tenth gets 0
    // again.
    if (unit.placeSpread) unit.placeSlot = m_nextPlaceSlot++ % kPlacesInCell;
    unit.enterBattle();
    if (record.type == UnitType::BossBody) m_defenders.buildings.push_back(&unit);
    // A boss body is thus among the defender's buildings but not its fighters, a boss weapon in
    // neither, and no Born trigger fires for them.
    if (record.type == UnitType::BossBody || record.type == UnitType::BossWeapon) return unit;

    TriggerManager::Instance()->triggerConditon(record.id, TriggerConditionType::Born);
    file(unit);
    // Whatever its group is.
    if (record.isAtker && !m_massOrders.empty()) unit.startMass(m_massOrders.front());
    return unit;
}

// Scenery, planes and phantoms are in no list: nothing looks for them.
void FightUnitManager::file(FightUnit& unit)
{
    const FightUnitData& record = *unit.data;
    Side& own = side(record.isAtker);
    const auto enlist = [&](Units& list) {
        list.push_back(&unit);
        own.fighters.push_back(&unit);
    };
    if (unit.isActor()) return enlist(own.listOf(record.type));
    if (record.isAtker || isPhantomType(record.type)) return;
    switch (record.type) {
    case UnitType::Wall: m_walls.push_back(&unit); break;
    // A mine with a defence tower counts as a building; either way it also joins the fighters,
    // which walls do not.
    case UnitType::Mine: enlist(record.buildingConf->defenceTower > 0 ? own.buildings : m_mines); break;
    case UnitType::CarrierPlane:
    case UnitType::SceneObject:
    case UnitType::Decoration: break;
    default:
        if (record.isReportTarget) enlist(own.buildings);
    }
}

void FightUnitManager::removeFightUnit(const FightUnit& unit)
{
    Side& own = side(unit.isAtker());
    // Erasing from a list that lacks the unit does nothing, so there is no need to know where it
    // was filed. It stays in m_units and m_byId.
    for (Units* list : {&own.listOf(unit.data->type), &own.fighters, &m_walls, &m_mines}) std::erase(*list, &unit);
}

void FightUnitManager::setAllFightUnitWaitRemoved()
{
    // By index: whoever hears of a death may add units.
    for (size_t i = 0; i < m_units.size(); ++i) m_units[i]->leaveBattle();
}

void FightUnitManager::process(float dt, float time)
{
    // By index: whoever hears of a unit's deeds may add units.
    for (size_t i = 0; i < m_units.size();) {
        // The next unit slides into the freed index, so i stays put after a removal.
        if (m_units[i]->inactive) remove(i);
        else m_units[i++]->process(dt, time);
    }
    processBullet(time);
    processPathFinding();
    processMassInfo(time);
}

void FightUnitManager::remove(size_t index)
{
    // The record, and so the id, outlives the unit.
    const FightUnitData& record = *m_units[index]->data;
    const std::string& id = record.id;
    // The server hears of it while the unit is still whole. The pointer then leaves m_units before
    // m_byId frees the unit, so the loop below cannot meet it. The side lists are not touched here
    // and must be clear of it by now.
    m_server.doFightUnitRemove(*m_units[index]);
    m_units.erase(m_units.begin() + static_cast<std::ptrdiff_t>(index));
    m_byId.erase(id);
    if (record.canBlock)
        for (FightUnit* other : m_units) other->tryAgain();
    TriggerManager::Instance()->fightUnitDie(id, false);
}

FightUnit* FightUnitManager::getFightUnitById(const std::string& id, bool aliveOnly) const
{
    const auto found = m_byId.find(id);
    return found == m_byId.end() || (aliveOnly && found->second->isDie()) ? nullptr : found->second.get();
}

bool FightUnitManager::isFightUnitExist(const std::string& id) const
{
    const FightUnit* unit = getFightUnitById(id);
    return unit && unit->data->hp > 0;
}

void FightUnitManager::makeFightUnitDead(const std::string& id)
{
    constexpr int32_t kDeadly = 10000000;
    // The unit is not taken out here: it stays held until process finds it inactive.
    if (FightUnit* unit = getFightUnitById(id)) unit->hurt(kDeadly, DamageSource::OverTime, 0, {}, 0, false);
}

FightUnitManager::Units FightUnitManager::getFightUnitByTroopId(const std::string& troopId) const
{
    return those(m_units, [&](const FightUnit* unit) { return unit->data->troopId == troopId; });
}

FightUnitManager::Units FightUnitManager::getFightUnitByCategory(int32_t category) const
{
    return those(m_units, [&](const FightUnit* unit) { return unit->data->category == category; });
}

bool FightUnitManager::chgUnitCamp(FightUnit& unit)
{
    Side &from = side(unit.isAtker()), &to = side(!unit.isAtker());
    // A unit missing from its kind's list, such as a wall, cannot change sides, and nothing has
    // been altered yet.
    if (std::erase(from.listOf(unit.data->type), &unit) == 0) return false;
    to.listOf(unit.data->type).push_back(&unit);
    std::erase(from.fighters, &unit);
    to.fighters.push_back(&unit);
    // Both sides were looked up before this, since isAtker() tells them apart.
    unit.chgCamp();

    // Its new comrades must stop aiming at it, and below it drops its own target, which may now be
    // a comrade. The loop walks a copy, so changes to the list cannot upset it.
    for (FightUnit* comrade : Units(to.fighters)) {
        if (comrade->attackTarget() == &unit) comrade->setAttackTarget(nullptr);
        if (comrade->preAttackTarget() == &unit) comrade->setPreAttackTargetId({});
    }
    unit.setAttackTarget(nullptr);
    unit.setPreAttackTargetId({});
    return true;
}

} // namespace varn
