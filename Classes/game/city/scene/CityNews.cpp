// What the player's city does when the models and the server's messages announce something.
#include "game/city/CityEvents.h"
#include "game/city/building/DefenceUnits.h"
#include "game/city/building/ResourceUnits.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/collect/ResCollectManager.h"
#include "game/city/scene/City.h"
#include "game/city/unit/FunctionUnit.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfDeco.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/LangManager.h"
#include "game/model/CommandModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/SkinModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <army.pb.h>
#include <city.pb.h>
#include <monument.pb.h>
#include <orders.pb.h>
#include <tech.pb.h>
#include <world.pb.h>

namespace varn {

namespace {

constexpr int32_t kOrderOpen = 0;

// Answers false for an empty list. The test gets the order itself, though the list holds pointers,
// so no entry may be null.
template <class Test>
bool hasOrder(const CommandModel::Orders& orders, Test test)
{
    return std::ranges::any_of(orders, [&](const auto& order) { return test(*order); });
}

// An order with exactly 0 left has lapsed. This turns false by the passing of time alone, with no
// event to tell of it.
bool isRunning(const CommandItemData& order) { return order.time.left() > 0; }

} // namespace

// An open order for the player himself wins over the reminder about his cities. For the reminder
// one led city without a running order is enough: of three cities, two with orders and one
// without, the answer is "command_title". With no such city it is null. The answers are literals,
// so callers may keep the pointer.
const char* City::commandHint()
{
    const WorldModel& world = *WorldModel::Instance();
    const auto isDue = [](const CommandItemData& order) { return order.getData()->isexcuter() && order.getData()->status() == kOrderOpen; };
    if (hasOrder(CommandModel::Instance()->getCommands(), isDue)) return "command_exe_title";
    for (const auto& [playerId, city] : world.getLeadCitys())
        if (!hasOrder(CommandModel::Instance()->ordersOf(playerId), isRunning)) return "command_title";
    return nullptr;
}

void City::listenToBuildings()
{
    listen(Event::BuildingPlacingAsked, this, &City::askToBuy);
    listen(Event::PlacingCancelled, this, &City::cancelPlacing);
    listen(Event::BuildingAdded, this, &City::addBuildingData);
    listen(Event::BuildingChanged, this, &City::updateBuildingData);
    listen(Event::BuildingRemoved, this, &City::removeBuilding);
    listen(Event::CityReceived, this, &City::settleGrid);
    listen(Event::CityDeselectAsked, [this] { touchUnit(nullptr); });
    listen(Event::StatuePlacingAsked, [this](const ConfDeco* statue) {
        // While an ordered building waits for the server, no second one is started; showsOrdered
        // moves the camera to it instead. The empty cell leaves the choice of the place to the
        // city.
        if (!showsOrdered()) startPlacing(createMapUnit(statue->sn, {}), statue->sn);
    });
    listen(Event::SCBuyBuildingResult, [this](const msg::SCBuyBuildingResult* result) {
        // Only a refusal is dealt with here. Buildings that are added come through BuildingAdded,
        // which has its own handler above.
        if (!result->success()) refusePlacing();
    });
    listen(Event::SCPlaceMonumentResult, [this](const msg::SCPlaceMonumentResult* result) {
        if (!result->success()) refusePlacing();
    });
    listen(Event::SCMoveBuildingResult,
           [this](const msg::SCMoveBuildingResult* result) { judgeMoves(MsgId::CSMoveBuilding, result->success(), result->id()); });
    // The answer for several moves names no building, so judgeMoves gets the request alone, while
    // the answer for a single move passes its id as well.
    listen(Event::SCMoveBuildingsResult,
           [this](const msg::SCMoveBuildingsResult* result) { judgeMoves(MsgId::CSMoveBuildings, result->success()); });
    listen(Event::PlayerRecordChanged, this, &City::refreshBuildings);

    listen(Event::WorkerRemoved, this, &City::endForsakenWorks);
    // Called without an id, this shows the works of all busy builders. The lambda drops nothing
    // but the optional argument, which a bound method would still ask for.
    listen(Event::WorkersReceived, [this] { showWorks(); });
    listen(Event::WorkerChanged, [this](const msg::DBuildingWorker* worker) { showWork(*worker); });
    listen(Event::WorkersCounted, [this](int32_t allIdle) {
        BuildingUnit* headquarters = getBuildingByType(BuildingType::Headquarters);
        if (headquarters) headquarters->setState(allIdle ? BuildingStatus::Idle : BuildingStatus::Working);
    });
    listen(Event::BuildingBuffsChanged, [this] {
        for (BuildingUnit* unit : getBuildings()) unit->updateSpeedBuffer();
    });

    listen(Event::SCBuildingCurrencyChanged, [this](const msg::SCBuildingCurrencyChanged* change) {
        // The id alone does not tell the kind of building. Each cast gives null for another kind
        // or an unknown id, so news for a building that is not there is passed over.
        if (auto* producer = unitAs<ResourceBuildingUnit>(change->id()))
            producer->showCollectResource(change->amount(), change->offer(), change->isremainder());
        if (auto* store = unitAs<StorageUnit>(change->id())) store->setStore(change->amount());
    });
    listen(Event::SCBuildingStrengthenUpdate, [this](const msg::SCBuildingStrengthenUpdate* update) {
        if (auto* defence = unitAs<DefenceBuildingUnit>(update->id()))
            defence->setPowerLevel(update->strengthenlevel(), update->lefttime());
    });
}

void City::updateSigns()
{
    // Walls are left out of the refresh, so a sign that a wall should show must be updated
    // elsewhere.
    for (BuildingUnit* unit : getBuildings())
        if (unit->type() != BuildingType::Wall) unit->updateUI();
}

void City::refreshBuildings()
{
    updateSigns();
    if (!unitsAs<BaseTroopUnit>().empty()) ResponderManager::dispatch(Event::TroopBuildingsRefreshed);
}

// Whether a builder is idle shows on every building.
void City::showWork(const msg::DBuildingWorker& worker)
{
    // Held by a reference because updateSigns runs through the whole city before the countdown is
    // set. If the builder's site has no unit, nothing is refreshed at all.
    const engine::RefPtr<BuildingUnit> site = getBuildingUnitByID(worker.buildingid());
    if (!site) return;
    updateSigns();
    site->showCountDown(worker);
}

// Who worked there is no longer the player's.
void City::endForsakenWorks()
{
    const auto& workers = MainCityModel::Instance()->getWorkerQueue();
    for (BuildingUnit* unit : getBuildings()) {
        // A builder may still carry the id of his last site when idle, so the id alone is not
        // enough; he must also be at work.
        const auto worksHere = [unit](const auto& entry) {
            return entry.second->status() != BuildingStatus::Idle && entry.second->buildingid() == unit->getUUID();
        };
        // Only a building countdown is ended here; others on the same unit do not lead to this
        // call. The empty worker record takes the place of the builder who is gone.
        if (unit->isCounting(CountdownType::Build) && std::ranges::none_of(workers, worksHere)) unit->showCountDown(msg::DBuildingWorker());
    }
}

// A barracks trains once for every building that waits for its units, and shows the kind that was asked for last.
void City::showTraining(const BuildingData* latest)
{
    struct Training {
        int count = 0;
        int32_t actorSn = 0;
    };
    // Homes are grouped by the barracks that trains their soldiers. Where no such barracks stands
    // the key is null; that group is never read, as the loop below goes over existing buildings.
    std::map<const BuildingUnit*, Training> trainings;
    for (const BaseTroopUnit* home : unitsAs<BaseTroopUnit>()) {
        const ConfActor* actor = home->getActorConf();
        const auto* kind = actor ? rowOf<ConfActorType>(actor->category) : nullptr;
        // A home counts only when its soldier has a known kind and the time told for its
        // production is above zero.
        if (!kind || home->getTroopData()->productionTime.told() <= 0) continue;
        Training& training = trainings[getBuildingByType(actor->barrackBuildingType)];
        // The first home sets the kind and the latest one replaces it. With homes A, B and C and B
        // as the latest, A sets its kind, B overrides it and C only counts, so the barracks gets 3
        // and the kind of B. Without a latest record the kind of A stays.
        if (training.count++ == 0 || home->getData() == latest) training.actorSn = kind->actorSn;
    }
    for (BuildingUnit* barracks : getBuildings()) {
        // Looking up a building with no waiting homes creates an entry of zeros. This is how a
        // barracks learns that its training has ended, so do not skip buildings that are absent
        // from the map.
        const auto [count, actorSn] = trainings[barracks];
        if (!barracks->trainFor(count, actorSn)) continue; // others may be at a work of their own
        const int32_t state = barracks->getBuildingState();
        const bool trains = barracks->getTrainingCount() > 0;
        // Only the step between Idle and Training is made here. A barracks in another state, such
        // as TrainingDone, keeps it.
        if (trains && state == BuildingStatus::Idle) barracks->setState(BuildingStatus::Training);
        if (!trains && state == BuildingStatus::Training) barracks->setState(BuildingStatus::Idle);
    }
}

void City::listenToTroops()
{
    listen(Event::ProductionCountdownShown, this, &City::showTraining);
    listen(Event::BuildingUnitRenewed, [this] { showTraining(nullptr); });
    listen(Event::ProductionTimeChanged, [this](BaseTroopData* troops) {
        if (auto* unit = unitAs<BaseTroopUnit>(troops->id)) unit->showCountDown(troops);
    });
    listen(Event::ActorsAdded, [this](int64_t id, const std::vector<int32_t>* actors, int32_t mode) {
        // A unit that is not on the map, or is no troop building, drops the news. The mode is
        // passed on, as it decides whether the soldiers come out of the barracks.
        if (auto* unit = unitAs<BaseTroopUnit>(id); unit && actors) produceActors(*actors, unit, mode);
    });
    listen(Event::ActorsRemoved, [this](int64_t id, const std::vector<int32_t>* actors) {
        auto* unit = unitAs<BaseTroopUnit>(id);
        if (unit && actors) unit->removeActors(*actors);
        // Stands outside the test for the list, so the sign is refreshed even when no list of
        // soldiers came.
        if (unit) unit->updateUI();
    });
    listen(Event::RallyFlagsChanged, [this] {
        for (RallyUnit* flag : unitsAs<RallyUnit>()) flag->updateActorState();
    });

    // Both listeners below keep a copy of this lambda, which holds nothing but the city's pointer.
    // It must not capture locals by reference, since it runs long after this method has returned.
    const auto wear = [this](int32_t category, int32_t skinSn) {
        for (BaseTroopUnit* unit : unitsAs<BaseTroopUnit>()) unit->updateSkin(category, skinSn);
    };
    listen(Event::SkinWorn, [wear](const std::string& category, const std::string& skin) {
        wear(StringUtil::ParseInt(category), StringUtil::ParseInt(skin));
    });
    listen(Event::SkinsChangedTogether, [wear](const msg::SCActorSkinBatchInfo* batch) {
        for (const msg::DActorSkinInfo& info : batch->skininfos()) wear(info.actortype(), ActorSkinInfo(info).skinId);
    });
}

// Technologies, and statues.
void City::listenToResearch()
{
    listen(Event::ResearchStarted, this, &City::showResearch);

    listen(Event::StatueTimeChanged, [this](TitaniumData* record) {
        if (auto* factory = unitAs<TitaniumUnit>(record->id)) factory->showCountDown(record);
    });
    listen(Event::BagChanged, [this] {
        for (TitaniumUnit* factory : unitsAs<TitaniumUnit>()) factory->updateUI();
    });
    listen(Event::DecoStrengthened, [this](const msg::SCBuildingDecoStrengthen* news) {
        if (BuildingUnit* statue = getBuildingUnitByID(news->id())) {
            // The message gives the time that is left, and RunningTime turns it into what the
            // countdown shows.
            statue->showInfoCountDown(RunningTime(news->lefttime()).left(), CountdownType::StatueStrength);
            // The countdown is set on the statue in any case but seen only while the statue is
            // selected. The sign below follows the same rule, as updateShowBuildingInfo ignores
            // buildings that are not selected.
            statue->setCountdownVisible(statue == selected());
        }
        updateShowBuildingInfo(news->id());
    });
    // With nothing selected this passes null, which setBuildingInfo ignores, so the sign stays as
    // it was.
    const auto refreshSign = [this] { setBuildingInfo(selected() ? selected()->getData() : nullptr); };
    listen(Event::MonumentUpgraded, refreshSign);
    listen(Event::MonumentRecast, refreshSign);
}

// World map and league, and the things beside the base.
void City::listenToSurroundings()
{
    listen(Event::CollectorArrived,
           [](const msg::DWorldResourceCollector* collector) { ResCollectManager::Instance()->addCollector(collectorOf(*collector)); });
    listen(Event::CollectorRemoved, [](int32_t slot, const msg::SCRemoveWorldResourceCollector* removal, int32_t item, int32_t count) {
        ResCollectManager::Instance()->removeCollector(slot, loadOf(*removal), item, count);
    });
    listen(Event::LeadCitiesChanged, this, &City::updateCommandBuildingInfo);
    listen(Event::OrdersChanged, this, &City::updateCommandBuildingInfo);
    // An order lapses without a word.
    const auto follow = [this](float) {
        // The pointers are compared, not the texts. That works because each hint is one literal
        // returned from a single place, so an unchanged answer has the same address.
        if (m_commandHint != commandHint()) updateCommandBuildingInfo();
    };
    // One look a second is what notices a lapsed order; without it the old hint would stay until
    // the next event about orders or cities.
    schedule(follow, "orders", 1);

    // Makes a listener that calls one method on the units with one row number. The list is
    // searched when the event comes, not now, so units created later are found, and with no match
    // nothing happens.
    const auto tell = [this](int32_t sn, void (FunctionUnit::*deed)()) {
        return [this, sn, deed] {
            for (const auto& unit : m_funcUnits)
                if (unit->getUUID() == sn) (unit.get()->*deed)();
        };
    };
    listen(Event::LeagueHelpChanged, tell(FunctionUnitSn::LeagueHelp, &FunctionUnit::showGuildHelp));
    listen(Event::LeagueHelpRemainChanged, tell(FunctionUnitSn::LeagueHelp, &FunctionUnit::showGuildHelp));
    listen(Event::DailyGiftOpen, tell(FunctionUnitSn::Liveness, &FunctionUnit::showBloodbar));
    listen(Event::FerryReset, tell(FunctionUnitSn::SeaShip, &FunctionUnit::resetShip));

    // These reach the scripts only when somebody listens.
    listen(Event::TroopBuildingsRefreshed, [] {});
    listen(Event::CameraMoveEnded, [] {});
}

void City::updateCommandBuildingInfo()
{
    BuildingUnit* command = getBuildingByType(BuildingType::WeaponCommand);
    // Without the building the stored hint is not renewed. The check each second then keeps seeing
    // a difference and calls again, so a command built later gets its hint within about a second.
    if (!command) return;
    m_commandHint = commandHint();
    if (m_commandHint) command->showInfo(LangManager::Instance()->getStr(m_commandHint));
    else command->hideInfo();
}

} // namespace varn
