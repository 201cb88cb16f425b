/*
 * Builds the player's city from the model's records and turns touches into selecting, dragging and
 * letting go of buildings. initWithFile prepares the sign and the panels, makes the units and only
 * then starts to listen for events, since the handlers look units up by id. The selected building
 * is kept by the city model, so touches, drags and signs ask selected() for it anew. New soldiers
 * wait in a list until a short timer sends them to their homes. The last functions describe units
 * to the models and show effects on units named by id.
 */
#include "game/city/scene/City.h"

#include "engine/base/Log.h"
#include "engine/node/Actions.h"
#include "engine/text/Label.h"
#include "game/city/CityEvents.h"
#include "game/city/building/BuildingUI.h"
#include "game/city/building/ResourceUnits.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/collect/ResCollectManager.h"
#include "game/city/scene/InfoViews.h"
#include "game/city/unit/FunctionUnit.h"
#include "game/city/wall/WallUnit.h"
#include "game/config/ConfActor.h"
#include "game/config/ConstantsModel.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/base/StringUtil.h"
#include "game/model/SettingModel.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/ui/widgets/CountdownNode.h"
#include "game/ui/widgets/ReceiveResEffectMgr.h"

#include <city.pb.h>

namespace varn {

using engine::Touch;
using engine::Vec2;

namespace {

constexpr float kRecruitDelay = 0.5f; // seconds in which the barracks open their door
constexpr float kRecruitScatter = 5;
constexpr int kLootTag = 800202;
constexpr float kLootFontSize = 22, kLootRise = 80, kLootSeconds = 0.8f;

} // namespace

// ---- Life

City::City() = default;
// Defined here and not in the header because m_pInfoView owns a DecoInfoView, which the header
// merely declares. Deleting it needs the full type from InfoViews.h.
City::~City() = default;

// A false answer comes before any unit of the model is made and before any listener is set. Both
// panels are tried and logged before the common check, so one run reports both failures.
bool City::initWithFile(const MapConfig& config)
{
    if (!BaseCity::initWithFile(config)) return false;
    m_pInfoView = std::make_unique<DecoInfoView>(*this);
    m_pBuildingUI = BuildingUI::create();
    m_pBuildingBuildUI = BuildingBuildUI::create();
    if (!m_pBuildingUI) engine::log("=========building UI init error");
    if (!m_pBuildingBuildUI) engine::log("=========build UI init error");
    if (!m_pInfoView->layout() || !m_pBuildingUI || !m_pBuildingBuildUI) return false;
    getMapLayer(MapLayer::Units)->addChild(m_pBuildingUI);
    getMapLayer(MapLayer::Top)->addChild(m_pBuildingBuildUI);
    m_pBuildingUI->hide();
    m_pBuildingBuildUI->hide();

    // The units have to stand before the listeners are set: a handler that finds no unit for an id
    // mostly drops the news silently.
    initMapUnits();
    ResCollectManager::Instance()->init(this);
    showLvStatus(SettingModel::showsBuildingLevels());
    listenToBuildings();
    listenToTroops();
    listenToResearch();
    listenToSurroundings();
    join();
    return true;
}

void City::initMapView()
{
    BaseCity::initMapView();
    m_touchedFunc = std::bind_front(&City::unitTouch, this);
    m_longTapFunc = std::bind_front(&City::unitLangTap, this);
    m_dragBeganFunc = std::bind_front(&City::unitDragBegin, this);
    m_dragMovedFunc = std::bind_front(&City::unitDragMove, this);
    // End and cancel share one handler. It tells them apart by the touch, which is null for a
    // cancelled drag, and that difference reaches only the log.
    m_dragEndedFunc = m_dragCancelledFunc = std::bind_front(&City::unitDragEnd, this);
}

void City::initMapUnits()
{
    const MainCityModel& model = *MainCityModel::Instance();
    // A copy: the scripts that make the units may do anything.
    for (const auto& [id, record] : MainCityModel::Buildings(model.getBuildingList())) addMapUnit(createBuildingUnit(record), true);
    // Works, rally flags and training look up finished units, so they come after the loop that
    // adds the buildings. The path data too is worked out once, with all of them in place.
    showWorks();
    updatePathData();
    for (const int64_t id : model.getDestroyIds())
        if (BuildingUnit* unit = getBuildingUnitByID(id)) unit->showBloodbar();
    for (RallyUnit* flag : unitsAs<RallyUnit>()) flag->updateActorState();
    showTraining();
    if (const engine::Node* places = getFuncNode())
        for (const engine::Node* place : places->children()) createFuncUnitt(*place);
}

void City::showWorks(std::optional<int64_t> building)
{
    for (const auto& [id, worker] : MainCityModel::Instance()->getWorkerQueue()) {
        // Without an id, value_or yields the worker's own building, the comparison is of equals
        // and no busy worker is skipped. With building 7 given, a worker at 9 is passed over and
        // one at 7 goes on. Idle workers are left out in both cases.
        if (worker->status() == BuildingStatus::Idle || building.value_or(worker->buildingid()) != worker->buildingid()) continue;
        if (BuildingUnit* unit = getBuildingUnitByID(worker->buildingid())) unit->showCountDown(*worker);
        else engine::log("Building[%lld] cant find in work queue!", worker->buildingid());
    }
}

// Its name is any word and the unit's row: "gift_463001".
void City::createFuncUnitt(const engine::Node& place)
{
    const std::vector<std::string> words = StringUtil::Split(place.name(), "_");
    // "gift_463001" splits into "gift" and "463001" and gives row 463001. A name without an
    // underscore gives 0, and then no unit is made.
    const int32_t sn = words.size() > 1 ? StringUtil::ParseInt(words[1]) : 0;
    FunctionUnit* unit = sn != 0 ? FunctionUnit::create(this, sn, getMapUtils().worldToCell(placeOf(place))) : nullptr;
    if (!unit) return;
    unit->setScale(place.scaleX(), place.scaleY());
    getMapLayer(MapLayer::Foreground)->addChild(unit);
    m_funcUnits.emplace_back(unit);
}

void City::clear()
{
    forgetRecords();
    BaseCity::clear();
    m_funcUnits.clear();
}

// The model holds one selection, whichever city it belongs to. A building of another city
// therefore counts as none here, which keeps this city from dragging or changing it.
BuildingUnit* City::selected() const
{
    BuildingUnit* unit = MainCityModel::Instance()->getCurrentSelectBuilding();
    return unit && unit->getCity() == this ? unit : nullptr;
}

// A building that is being placed has no id from the server yet and stands under kNewId, so at
// most one can be found this way at a time.
BuildingUnit* City::pending() const { return getBuildingUnitByID(BuildingUnit::kNewId); }

// ---- Touches

FunctionUnit* City::getFuncUnitt(const Touch* touch) const
{
    return touch ? touchedUnit<FunctionUnit>(m_funcUnits, touch->location()) : nullptr;
}

FunctionUnit* City::getFunctionUnit(int64_t sn) const
{
    const auto found = std::ranges::find(m_funcUnits, sn, &FunctionUnit::getUUID);
    return found == m_funcUnits.end() ? nullptr : found->get();
}

bool City::unitTouch(Touch* touch, engine::Event*)
{
    BuildingUnit* unit = getTouchUnit(touch);
    if (!Tutorial::allowsTapOn(unit)) return false;
    // Looked up and held before touchUnit, which dispatches events whose handlers may change the
    // city. The reference keeps the thing alive until its own event is sent.
    const engine::RefPtr<FunctionUnit> thing = getFuncUnitt(touch);
    touchUnit(unit);
    if (thing) ResponderManager::dispatch(Event::FunctionUnitTapped, thing->getUUID());
    return true;
}

void City::deselect()
{
    // Taken before the model forgets the selection, for afterwards selected() would answer null
    // and the building would keep its drag enabled.
    const engine::RefPtr<BuildingUnit> unit = selected();
    MainCityModel::Instance()->setCurrentSelectBuilding(nullptr);
    m_pBuildingUI->hide();
    showMapGrid(false);
    if (unit) unit->disableDrag();
}

void City::touchUnit(BuildingUnit* touched)
{
    // A second tap on the selected building becomes null here and so deselects it. The comparison
    // must come before deselect(), which clears what it compares with.
    const engine::RefPtr<BuildingUnit> unit = touched == selected() ? nullptr : touched;
    deselect();
    if (unit) unit->enableDrag();
    // enableDrag may leave the building as it was, so its state is asked again. If it cannot be
    // dragged it is not selected, yet the change of selection is still announced below.
    if (unit && unit->isEnableDrag()) {
        MainCityModel::Instance()->setCurrentSelectBuilding(unit.get());
        m_pBuildingUI->show(unit);
        turnAway(); // it occupies him as a panel does
    }
    // While a building is being placed, a tap elsewhere leaves its panel as it is; only a tap that
    // selects the pending building shows the panel again. With nothing pending the panel is
    // hidden.
    if (!pending()) m_pBuildingBuildUI->hide();
    else if (unit == pending()) m_pBuildingBuildUI->show(unit);
    ResponderManager::dispatch(Event::CitySelectionChanged);
}

// What is in the hand is put back; what is selected is let go of, as by a tap beside it.
bool City::goBack()
{
    // A building that has been ordered is not cancelled, since the server's answer is still due.
    // The call then falls through to the selection, and it answers false if there is none.
    if (pending() && !pending()->isOrdered()) ResponderManager::dispatch(Event::PlacingCancelled);
    else if (selected()) touchUnit(nullptr);
    else return false;
    return true;
}

bool City::unitLangTap(Touch* touch, engine::Event*)
{
    if (pending()) return false;
    const BuildingUnit* unit = getTouchUnit(touch);
    if (unit && unit == selected() && unit->isCanMove()) showMapGrid(true);
    return true;
}

bool City::unitDragBegin(Touch* touch, engine::Event* event)
{
    BuildingUnit* unit = unitToDrag(touch, selected());
    // onDragBegan stands last because it starts the drag; the earlier tests must have passed by
    // then. Only the selected building can be dragged, so a drag that begins on another one is
    // refused.
    if (!m_bDragEnable || !unit || unit != selected() || !unit->isCanMove() || !unit->onDragBegan(touch, event)) return false;
    showMapGrid(true);
    return true;
}

bool City::unitDragMove(Touch* touch, engine::Event* event)
{
    BuildingUnit* unit = selected();
    if (!unit || !unit->isDragged()) return false;
    unit->onDragMove(touch, event);
    // The sign follows the building without fading, as this runs at each step of the drag. For a
    // record that is no statue the same call lets the sign go.
    showBuildingInfo(unit->getData(), unit->position(), false);
    return true;
}

// The grid stays while the building has no place.
void City::unitDragEnd(Touch* touch, engine::Event* event)
{
    const engine::RefPtr<BuildingUnit> unit = selected();
    if (!unit || !unit->isDragged()) return;
    engine::log(touch ? "=====unitDragEnd" : "=====unitDragCancel");
    unit->onDragEnd(touch, event);
    showMapGrid(!unit->isLayDown());
}

// ---- New soldiers

void City::produceActors(const std::vector<int32_t>& actors, BaseTroopUnit* home, int32_t mode)
{
    for (const int32_t actor : actors) createActor(actor, home, mode);
    // One timer serves all soldiers who come while it runs. A batch at 0 s starts it, a second at
    // 0.3 s only joins the list, and both come out at 0.5 s.
    if (!isScheduled("recruits")) scheduleOnce([this](float) { createActorAfterAni(); }, kRecruitDelay, "recruits");
}

void City::createActor(int32_t actor, BaseTroopUnit* home, int32_t mode)
{
    const auto* row = rowOf<ConfActor>(actor);
    if (!row) return;
    // This value stays when the mode is not 0 or when no barracks of the right type stands; the
    // soldier then has no starting point of his own.
    Vec2 position = BaseTroopUnit::kInPlace;
    if (BuildingUnit* barracks = mode == 0 ? getBuildingByType(row->barrackBuildingType) : nullptr) {
        barracks->setState(BuildingStatus::TrainingDone);
        const auto scatter = [] { return CalculateUtil::Random(-kRecruitScatter, kRecruitScatter); };
        // The barracks' cell plus the start offset of the soldier's category is turned into a
        // world position. Up to 5 is then added or taken away on each axis, so that a group does
        // not stand on one spot.
        position = getMapUtils().cellToWorld(barracks->getGridPos() + getMapUtils().getActorStartPosDef(row->category)) +
                   Vec2{scatter(), scatter()};
    }
    m_recruits.push_back({actor, home, position});
}

// A building that was made anew in the meantime shows them already.
void City::createActorAfterAni()
{
    // The list is emptied before the loop, so recruits added meanwhile wait for the next timer. A
    // home that was destroyed gives null through its weak pointer, and one taken off the map has
    // no parent; both are skipped.
    for (const auto& [actor, home, position] : std::exchange(m_recruits, {}))
        if (home && home->parent() && home->misses(actor)) home->addActorByID(actor, position);
}

// ---- Signs

void City::showBuildingInfo(BuildingData* data, const Vec2& position, bool fade)
{
    if (!DecoInfoView::tellsOf(data)) return m_pInfoView->fadeOut();
    setBuildingInfo(data);
    m_pInfoView->showAt(position, fade);
}

void City::setBuildingInfo(BuildingData* data)
{
    // Changes the text of the sign without moving or showing it. Null leaves the old text.
    if (data) m_pInfoView->fill(*data);
}

void City::updateShowBuildingInfo(int64_t id)
{
    if (BuildingUnit* unit = selected(); unit && unit->getUUID() == id) showBuildingInfo(unit->getData(), unit->position(), true);
}

void City::updateLvStartInfo(int64_t id)
{
    if (BuildingUnit* unit = getBuildingUnitByID(id)) unit->showLvupStatus(SettingModel::showsBuildingLevels());
}

// ---- Camera

void City::moveToCenter()
{
    // These values stand unless the constant replaces them. The first entry is x and the last is
    // y, so the vector must not be empty; fractions are cut off, and 3653.7 becomes 3653.
    std::vector<float> center{3653, 2336};
    ConstantsModel::Instance()->getConstantVecFloat("DEFAULT_CENTER_POS", center);
    moveToCenter({std::trunc(center.front()), std::trunc(center.back())});
}

void City::moveOver() { ResponderManager::dispatch(Event::CameraMoveEnded); }

// ---- What the models ask

ShownBuilding City::describe(const BuildingUnit& unit) const
{
    ShownBuilding shown{
        .record = unit.getData(),
        .type = unit.type(),
        .countdowns = unit.getCDType(),
        .hasCountdowns = unit.getCountdown() != nullptr,
        .firstSeconds = unit.getUpgradeLeftTime(),
        .secondSeconds = unit.getGoldenResearchLeftTime()};
    // For a building without troops the cast gives null and the three fields keep the defaults of
    // ShownBuilding. A troop building without a soldier's row reports 0 as its actor.
    if (const auto* troops = dynamic_cast<const BaseTroopUnit*>(&unit)) {
        shown.producing = troops->isProducing();
        shown.producedActor = troops->getActorConf() ? troops->getActorConf()->sn.getVal() : 0;
        shown.change = troops->isShowProduceChange();
    }
    return shown;
}

std::vector<ShownBuilding> City::describeAll(int32_t buildingType) const
{
    std::vector<ShownBuilding> shown;
    for (const BuildingUnit* unit : getBuildingsByType(buildingType)) shown.push_back(describe(*unit));
    return shown;
}

engine::ScriptObject* City::functionUnit(int64_t id) const { return getFunctionUnit(id); }

void City::showResearch()
{
    if (BuildingUnit* agency = getBuildingByType(BuildingType::Research)) agency->resumeCountdowns();
}

void City::hideStatueCountdown(int64_t id)
{
    if (auto* factory = unitAs<TitaniumUnit>(id)) factory->showCountDown(nullptr);
}

// The amount keeps its size at any zoom.
void City::showLoot(int64_t id, int32_t currency, int32_t amount)
{
    BuildingUnit* obstacle = getBuildingUnitByID(id);
    if (!obstacle || !parent() || amount <= 0) return;
    ReceiveResEffectMgr::Instance()->show(currency, amount, obstacle);
    auto* label = engine::Label::create("+" + std::to_string(amount), "Arial", kLootFontSize);
    label->setTextColor({255, 255, 0, 255});
    label->setTag(kLootTag);
    label->setPosition(toWorld(obstacle->position()));
    // The label hangs on the city's parent and not on the city, so zooming does not scale it; this
    // is why the obstacle's position is converted first.
    parent()->addChild(label);
    using namespace engine::actions;
    // Rising and fading run together for 0.8 s, and then the label removes itself. One that starts
    // at height 300 ends at 380.
    label->runAction(
        sequence({spawn({moveTo(kLootSeconds, label->position() + Vec2(0, kLootRise)), fadeOut(kLootSeconds)}), removeSelf()}));
}

} // namespace varn
