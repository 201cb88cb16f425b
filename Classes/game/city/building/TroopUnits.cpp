/*
 * Keeps the soldiers of a troop building in step with its record and puts each at a place in a
 * formation. A soldier's index in m_actors is his number, and getActorPos turns number and
 * category into a spot on the map, so whatever shifts the list has to be followed by lineUp.
 * Subclasses change the pieces: getActorPos for the formation, makeSoldier for the kind of actor,
 * addActorByID for what a newcomer does. Rally flags add patrols, harbour yards turn the rows
 * seaward, and landing ships hide their soldiers and show a number instead. Countdowns and their
 * events are for the home city only.
 */
#include "game/city/building/TroopUnits.h"

#include "game/city/CityEvents.h"
#include "game/city/building/BuildingDisplays.h"
#include "game/city/scene/City.h"
#include "game/city/unit/Vehicles.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinDisplay.h"
#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfBuilding.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"

namespace varn {

using engine::Vec2;

namespace {

constexpr int kPadZ = -100000;
constexpr int32_t kTankCategories[] = {3, 6, 8, 11, 12, 13};
constexpr int32_t kCarrierArmor = 5;
constexpr Vec2 kHarbourShift{-120, 60};
constexpr Vec2 kShipNumberPlace{81, 43}; // on its plate

// On the flat map, from the middle of the building: rows from the front to the back, each filled from its right.
Vec2 slotOf(const MapUtils::Formation& formation, int slot)
{
    // The whole part of the division is the row, the remainder the place in it. In three rows of
    // three, slot 0 is one width and one height ahead of the middle, slot 4 is the middle itself,
    // and slot 8 lies opposite slot 0.
    return {((formation.rows - 1) / 2.f - static_cast<float>(slot / formation.lines)) * formation.width,
            ((formation.lines - 1) / 2.f - static_cast<float>(slot % formation.lines)) * formation.height};
}

// Which slots round a flag the first soldiers of a category take; the others take that of their number.
struct FlagOrder {
    int32_t category;
    std::vector<int> slots;
};
constexpr int32_t kInPairs = 101, kRoundTheMiddle = 103;
constexpr int kPairs = 8, kMiddleSlot = 4;
// The position in a list is the soldier's number, the value his slot. Category 7 swaps its first
// two, and number 2 falls past the end of the list and keeps slot 2.
const FlagOrder kFlagOrders[] = {
    {3, {5, 3, 1}},
    {12, {5, 3, 1}},
    {7, {1, 0}},
    {kInPairs, {10, 4, 6, 8, 9, 11, 3, 5, 10, 4, 6, 8, 9, 11, 3, 5, 13, 14}},
    {102, {5, 3, 1, 7, 8, 0}},
    {kRoundTheMiddle, {7, 1, 3, 5, 6, 8, 0, 2, 4}},
};

int flagSlotOf(int index, int32_t category)
{
    const auto order = std::ranges::find(kFlagOrders, category, &FlagOrder::category);
    return order != std::end(kFlagOrders) && static_cast<size_t>(index) < order->slots.size() ? order->slots[index] : index;
}

// Without a logic row for the skin, the soldier's own row decides. With one, the skin itself must
// not be invisible, and then either its trigger is above zero or the soldier's own row must allow
// it; so a skin can reveal a soldier who is hidden by his row. The ConfActor row has to exist, as
// it does for soldiers made by addActorByID.
bool isSeenByScouts(const ActorUnit& soldier)
{
    const bool seen = rowOf<ConfActor>(soldier.getSn())->invisibility == 0;
    const auto* skin = rowOf<ConfActorSkinDisplay>(soldier.getSkinSn());
    const auto* logic = skin ? rowOf<ConfActorSkinLogicData>(skin->defaultSkinSn) : nullptr;
    return logic ? logic->invisibility == 0 && (logic->isCloseActorTrigger > 0 || seen) : seen;
}

} // namespace

// ---- All of them

BaseTroopUnit::BaseTroopUnit() = default;
BaseTroopUnit::~BaseTroopUnit() { dismissAll(); }

// Without a record the building stands empty, which is no failure.
bool BaseTroopUnit::initKind()
{
    BaseTroopData* troops = getTroopData();
    if (!troops) return true;
    addActors(troops->actors, kInPlace);
    showCountDown(troops);
    if (troops->serialNumber > 0) showSerialNumber(troops->serialNumber, true);
    return true;
}

void BaseTroopUnit::clearData()
{
    BuildingUnit::clearData();
    dismissAll();
}

void BaseTroopUnit::dismissAll()
{
    // The list is emptied before the first soldier goes, so a second call, as from the destructor
    // after clearData, finds nothing to do. The old list keeps its soldiers referenced until the
    // loop is over.
    for (const auto& soldier : std::exchange(m_actors, {}))
        if (m_city) m_city->removeActor(soldier);
}

int BaseTroopUnit::depthAt(const Vec2& position) const { return kPadZ + MapUnit::depthAt(position); }

BaseTroopData* BaseTroopUnit::getTroopData() const { return dynamic_cast<BaseTroopData*>(getData()); }

const ConfActor* BaseTroopUnit::getActorType() const
{
    const BaseTroopData* troops = getTroopData();
    return troops && !troops->actors.empty() ? rowOf<ConfActor>(troops->actors.front()) : nullptr;
}

const ConfActor* BaseTroopUnit::getActorConf() const { return getTroopData() ? rowOf<ConfActor>(getTroopData()->buildId) : nullptr; }

int32_t BaseTroopUnit::getHouseSpace() const
{
    const auto* row = getTroopData() ? rowOf<ConfBuilding>(getSn()) : nullptr;
    return row ? row->housingSpace : 0;
}

// Reckons with the first soldier's size for all of them: a space of 20 with four soldiers of 3
// leaves 8. More soldiers than fit give 0, not a negative number, and so does a missing soldier
// row.
int32_t BaseTroopUnit::getLeftHouseSpace() const
{
    const BaseTroopData* troops = getTroopData();
    if (!troops || troops->actors.empty()) return getHouseSpace();
    const ConfActor* soldier = getActorType();
    return soldier ? std::max(0, getHouseSpace() - soldier->population * static_cast<int32_t>(troops->actors.size())) : 0;
}

ProduceChange BaseTroopUnit::isShowProduceChange() const
{
    const BaseTroopData* troops = getTroopData();
    if (troops && troops->actors.empty()) return ProduceChange::Empty;
    const ConfActor* soldier = getActorType();
    // Whole division, so a remainder too small for another soldier still counts as full: a space
    // of 10 is full with three soldiers of 3.
    const bool full = soldier && soldier->population > 0 && getHouseSpace() / soldier->population == std::ssize(troops->actors);
    return full ? ProduceChange::Full : ProduceChange::Refill;
}

// ---- Soldiers

Vec2 BaseTroopUnit::getActorPos(int index, int32_t category) const
{
    return m_mapPosition + MapUtils::isometricToNormal(slotOf(MapUtils::getActorStandPosDef(category), index));
}

// Air is asked first, so a flying category becomes a plane even if it is among the tank
// categories. Null when the category has no row.
ActorUnit* BaseTroopUnit::makeSoldier(const ConfActor& row, const Vec2& start, int32_t skinSn) const
{
    const auto* kind = rowOf<ConfActorType>(row.category);
    if (!kind) return nullptr;
    if (kind->air) return PlaneActorUnit::create(m_city, row.sn, start, skinSn);
    if (std::ranges::count(kTankCategories, row.category) > 0) return TankUnit::create(m_city, row.sn, start, skinSn);
    return ActorUnit::create(m_city, row.sn, start, skinSn);
}

ActorUnit* BaseTroopUnit::addActorByID(int32_t sn, const Vec2& from)
{
    const auto* row = m_city ? rowOf<ConfActor>(sn) : nullptr;
    if (!row) return nullptr;
    // Taken before he joins the list, so it is the index he is about to get.
    const int index = getActorCount();
    const Vec2 start = (from == kInPlace ? getActorPos(index, row->category) : from) + Vec2(0, static_cast<float>(row->stayHeight));
    ActorUnit* soldier = makeSoldier(*row, start, getTroopData() ? getTroopData()->skinSn : 0);
    if (!soldier) return nullptr;
    m_actors.emplace_back(soldier);
    m_city->addActor(soldier);
    // One who starts in place only needs his home; anybody else has to walk to it.
    if (from == kInPlace) soldier->setHome(this, index);
    else soldier->moveToTarget(this, index);
    return soldier;
}

void BaseTroopUnit::addActors(const std::vector<int32_t>& sns, const Vec2& from)
{
    for (const int32_t sn : sns) addActorByID(sn, from);
}

// Takes out the first soldier of that row. Those behind him move up, so that after the loss of
// number 1 numbers 2 and 3 become 1 and 2, but nobody walks until lineUp is called. The city is
// told before the erase, which makes the iterator invalid.
void BaseTroopUnit::removeActorById(int32_t sn)
{
    const auto soldier = std::ranges::find(m_actors, sn, &ActorUnit::getId);
    if (soldier == m_actors.end()) return;
    if (m_city) m_city->removeActor(*soldier);
    m_actors.erase(soldier);
}

void BaseTroopUnit::removeActors(const std::vector<int32_t>& sns)
{
    for (const int32_t sn : sns) removeActorById(sn);
    lineUp();
}

bool BaseTroopUnit::misses(int32_t sn) const
{
    return getTroopData() && std::ranges::count(getTroopData()->actors, sn) > std::ranges::count(m_actors, sn, &ActorUnit::getId);
}

// Sends each soldier to the place of his present index, both after losses and after the building
// has been put elsewhere.
void BaseTroopUnit::lineUp()
{
    for (int index = 0; index < getActorCount(); ++index) m_actors[index]->moveToTarget(this, index);
}

void BaseTroopUnit::updateSkin(int32_t category, int32_t skinSn)
{
    for (const auto& soldier : m_actors) {
        if (soldier->getCategory() != category) continue;
        soldier->setSkinSn(skinSn);
        soldier->updateSkin();
    }
}

void BaseTroopUnit::setVisible(bool visible)
{
    BuildingUnit::setVisible(visible);
    for (const auto& soldier : m_actors) soldier->setVisible(visible);
}

// ---- Production. That of another player's city is nobody's news.

void BaseTroopUnit::showCountDown(BaseTroopData* troops)
{
    if (!troops || !homeCity()) return;
    const int64_t left = troops->productionTime.untilToldOver();
    if (left > 0) MainCityModel::Instance()->setUnitsReady(true);
    else announceProductionEnd();
    showCountDown(left, CountdownType::Training, BuildingStatus::Working);
    ResponderManager::dispatch(Event::ProductionCountdownShown, troops);
    ResponderManager::dispatch(Event::ProductionShown);
}

// Names the barracks by the first soldier, so a building without soldiers announces nothing.
void BaseTroopUnit::announceProductionEnd()
{
    if (const ConfActor* soldier = getActorType()) ResponderManager::dispatch(Event::ProductionEnded, soldier->barrackBuildingType);
}

bool BaseTroopUnit::updateUI()
{
    if (!BuildingUnit::updateUI()) return false;
    showHint("army_can_trainning", getTroopData() && !isProducing() && MainCityModel::Instance()->canAddArmy(getTroopData()));
    return true;
}

bool TroopUnit::updateUI()
{
    if (!BaseTroopUnit::updateUI()) return false;
    ResponderManager::dispatch(Event::AddArmyButtonChanged);
    return true;
}

// ---- Rally flags

bool RallyUnit::initKind()
{
    if (name().empty() && m_city) setName("flag " + std::to_string(m_city->getBuildingsByType(BuildingType::RallyFlag).size()));
    // Read before the base class adds the soldiers, because addActorByID looks at this state to
    // decide on a patrol.
    if (const auto* flag = dynamic_cast<const FlagData*>(getData())) m_actorState = flag->state;
    if (!TroopUnit::initKind()) return false;
    if (getData() && homeCity()) ResponderManager::dispatch(Event::RallyFlagsChanged);
    return true;
}

void RallyUnit::onRemoved()
{
    TroopUnit::onRemoved();
    if (homeCity()) ResponderManager::dispatch(Event::RallyFlagsChanged);
}

Vec2 RallyUnit::getActorPos(int index, int32_t category) const
{
    const MapUtils::Formation formation = MapUtils::getActorStandPosDefInRally(category);
    const int slot = flagSlotOf(index, category);
    Vec2 place = slotOf(formation, slot);
    // The list gives the first eight and the next eight the same slots: numbers 0 and 8 both have
    // slot 10. With a width of 40 they are moved by -10 and +10 on both axes, so that two stand
    // side by side instead of in one another.
    if (category == kInPairs) place += Vec2(1, 1) * (formation.width / (index < kPairs ? -4 : 4));
    // Concerns number 8, the last in that list, who gets slot 4.
    if (category == kRoundTheMiddle && slot == kMiddleSlot) place += Vec2(-1, 1) * (formation.width / 2);
    return m_mapPosition + MapUtils::isometricToNormal(place);
}

ActorUnit* RallyUnit::addActorByID(int32_t sn, const Vec2& from)
{
    ActorUnit* soldier = TroopUnit::addActorByID(sn, from);
    // A flag not yet in the scene starts no patrol here; updateActorState can give the order
    // later.
    if (soldier && parent() && m_actorState == Patrolling) sendOnPatrol(soldier->getTeamIndex());
    return soldier;
}

// Over the flags of its own city that are built.
void RallyUnit::sendOnPatrol(int index)
{
    BaseCity::Buildings flags = m_city ? m_city->getBuildingsByType(BuildingType::RallyFlag) : BaseCity::Buildings();
    std::erase_if(flags, [](const BuildingUnit* flag) { return flag->isNew(); });
    // This flag is looked up after the new ones are erased, so that its position counts in the
    // list handed over.
    getActors()[index]->setPatrolTargets(flags, static_cast<int>(std::ranges::find(flags, this) - flags.begin()), index);
}

// Only soldiers who are on patrol are stopped; the rest stay as they are.
void RallyUnit::updateActorState()
{
    for (int index = 0; index < getActorCount(); ++index) {
        if (m_actorState == Patrolling) sendOnPatrol(index);
        else if (getActors()[index]->isPatrolling()) getActors()[index]->stopPatrol();
    }
}

// Patrolling soldiers are not called back: their home is renewed and their round goes on.
void RallyUnit::lineUp()
{
    if (m_actorState == Stationed) return TroopUnit::lineUp();
    for (int index = 0; index < getActorCount(); ++index) getActors()[index]->setHome(this, index);
}

void RallyUnit::switchActorState()
{
    m_actorState = m_actorState == Patrolling ? Stationed : Patrolling;
    // The record takes the new state as well, since initKind reads it from there. Soldiers and
    // record change at once, without waiting for the server's answer.
    if (auto* flag = dynamic_cast<FlagData*>(getData())) flag->state = m_actorState;
    updateActorState();
    BuildingCSHelper::CSChangeActorState(getUUID(), m_actorState);
    ResponderManager::dispatch(Event::PatrolSwitched);
}

void RallyUnit::setActorInvisible()
{
    for (const auto& soldier : getActors()) soldier->setVisible(isSeenByScouts(*soldier));
}

// ---- At sea

// Its rows go out from the yard.
Vec2 NavyTroopUnit::getActorPos(int index, int32_t category) const
{
    const MapUtils::Formation formation = MapUtils::getActorStandPosDef(category);
    Vec2 place = slotOf(formation, index);
    // Mirrors the rows and moves them outward. With three rows of width w, the values w, 0 and -w
    // become w, 2w and 3w, so the first row stays nearest the yard.
    place.x = static_cast<float>(formation.rows - 1) * formation.width - place.x;
    return m_mapPosition + MapUtils::isometricToNormal(place) + kHarbourShift;
}

// Armour type tells a carrier from the other ships, not the category as on land.
ActorUnit* NavyTroopUnit::makeSoldier(const ConfActor& row, const Vec2& start, int32_t skinSn) const
{
    const auto* kind = rowOf<ConfActorType>(row.category);
    if (!kind) return nullptr;
    if (kind->armorType == kCarrierArmor) return AircraftCarriersActorUnit::create(m_city, row.sn, start, skinSn);
    return ShipActorUnit::create(m_city, row.sn, start, skinSn);
}

void NavyTroopUnit::showSerialNumber(int32_t number, bool visible)
{
    hangSerialNumber("csd/building/building_ui_serialnum_navyship.csb", number, visible);
}

// Nobody sees them, so they walk nowhere.
ActorUnit* LandingShipUnit::addActorByID(int32_t sn, const Vec2&)
{
    // The given start is dropped for kInPlace, which sets a home instead of starting a walk. He
    // stays hidden, as this class's setVisible leaves the soldiers out.
    ActorUnit* soldier = BaseTroopUnit::addActorByID(sn, kInPlace);
    if (soldier) soldier->setVisible(false);
    showLoad();
    return soldier;
}

// No lineUp as in the base class, since there are no ranks to close; the sign has to be renewed
// instead.
void LandingShipUnit::removeActors(const std::vector<int32_t>& sns)
{
    for (const int32_t sn : sns) removeActorById(sn);
    showLoad();
}

void LandingShipUnit::showCountDown(BaseTroopData* troops)
{
    BaseTroopUnit::showCountDown(troops);
    showLoad();
}

// The number is always that of the soldiers aboard. The kind shown is the unit in production as
// long as its time is set, otherwise that of the first soldier, or 0 with nobody aboard.
void LandingShipUnit::showLoad()
{
    const BaseTroopData* troops = getTroopData();
    const int32_t aboard = getActors().empty() ? 0 : getActors().front()->getId();
    setAddAcorInfo(getActorCount(), troops && troops->productionTime.told() > 0 ? troops->actorId : aboard);
}

// Whatever the caller asks, the base class is told false. The digits can be moved only after that
// call, which is what hangs them.
void LandingShipUnit::showSerialNumber(int32_t number, bool)
{
    BaseTroopUnit::showSerialNumber(number, false);
    if (engine::Node* digits = displays().serialNumber ? DisplayUtil::GetChildByName(displays().serialNumber, "txt") : nullptr)
        digits->setPosition(kShipNumberPlace);
}

} // namespace varn
