/*
 * Sets up a city building from its configuration and record, marks and frees its cells on the city
 * grid, and carries it through selection, dragging and purchase. Both init overloads end in the
 * same set-up; updateData tears it down with clearData and runs it again. A drag goes from liftUp
 * through setDragPosition to layDown, while m_laidDown tells whether the current spot is valid.
 * Drops, resets and moves by the server end in settle, which marks the cells, updates the record
 * and, if asked, tells the server. m_covered keeps the marked cells, so they can be freed even
 * after position or configuration have changed.
 */
#include "game/city/building/BuildingUnit.h"

#include "engine/node/Actions.h"
#include "game/animation/ActorKinds.h"
#include "game/animation/FAnimation.h"
#include "game/city/CityEvents.h"
#include "game/city/building/BuildingDisplays.h"
#include "game/city/scene/City.h"
#include "game/config/ConfBuildingType.h"
#include "game/config/ConfShopItem.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/CalculateUtil.h"
#include "game/model/PlayerModel.h"
#include "game/model/Records.h"
#include "game/model/ToBuy.h"
#include "game/net/Deeds.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/MonumentCSHelper.h"
#include "game/ui/PanelKit.h"

#include <city.fwd.h>
#include <monument.fwd.h>

namespace varn {

using engine::Vec2;

namespace {

constexpr engine::Color3B kDimmed{155, 155, 155}, kWhite{255, 255, 255};
constexpr float kPulseSeconds = 0.8f;
constexpr const char* kStateTimer = "state";

// A grid cell holds one kind, pad or building, with Guarded added as a flag when the configuration
// has a forbidden area.
uint8_t cellValueOf(const UnitConfig& conf)
{
    const bool pad = conf.buildingType1 == BuildingType::Troops || conf.buildingType1 == BuildingType::RallyFlag;
    return (pad ? CityCell::TroopPad : CityCell::Building) | (conf.forbidenAreaWidth != 0 ? CityCell::Guarded : 0);
}

// The two types are tested before the class, so a headquarters or research building gets its own
// action whatever its class. Keep means that working has no picture of its own.
int workingActionOf(const UnitConfig& conf)
{
    if (conf.buildingType1 == BuildingType::Headquarters) return ActorAction::MAKE;
    if (conf.buildingType1 == BuildingType::Research) return ActorAction::RESEARCH;
    if (conf.buildingClass == BuildingClass::Producer) return ActorAction::PRODUCTION;
    return conf.buildingClass == BuildingClass::Training ? ActorAction::TRAINING : ActorAction::Keep;
}

// A status without a case here, such as UnderConstruction, gives Keep, and setState then leaves
// the running animation alone.
int actionOf(int32_t status, const UnitConfig& conf)
{
    switch (status) {
    case BuildingStatus::Idle: return ActorAction::IDLE1;
    case BuildingStatus::Damaged: return ActorAction::REBORN;
    case BuildingStatus::Working: return workingActionOf(conf);
    case BuildingStatus::Training: return ActorAction::TRAINING;
    case BuildingStatus::TrainingDone: return ActorAction::COMPLETE;
    default: return ActorAction::Keep;
    }
}

} // namespace

// ---- Life

BuildingUnit::BuildingUnit() : m_displays(std::make_unique<BuildingDisplays>()) {}

// The qualified call spells out that no override of a derived class runs here, since those parts
// are already destroyed. onRemoved may have run before; the cells are then not freed twice.
BuildingUnit::~BuildingUnit() { BuildingUnit::onRemoved(); }

bool BuildingUnit::init(BaseCity* city, BuildingData* data)
{
    if (!data) return false;
    // The record has to be in place before the other init runs, because that one decides by m_data
    // whether the building is new, has countdowns to resume and needs its signs updated.
    m_data = data;
    m_uuid = data->id;
    return init(city, data->confid, Vec2(data->x, data->y));
}

// Also serves a building that is still being bought, which has no record: it is raised to kLiftedZ
// and skips scaffold, countdowns and updateUI. A failing setUp or initKind makes the whole init
// fail.
bool BuildingUnit::init(BaseCity* city, int32_t sn, const Vec2& cell)
{
    m_city = city;
    if (!setUp(sn, cell)) return false;
    m_laidDown = true;
    setBasePos(m_mapPosition);
    initUI();
    if (isNew()) setLocalZ(kLiftedZ);
    if (const auto* row = rowOf<ConfBuildingType>(type())) m_canMove = row->landCanMove != 0;
    if (m_data) {
        buildingActor()->setScaffold(m_conf.width, m_conf.height);
        resumeCountdowns();
    }
    if (!initKind()) return false;
    if (m_data) updateUI();
    return true;
}

std::optional<UnitConfig> BuildingUnit::initConfData(int32_t sn) const
{
    std::optional<UnitConfig> conf = UnitConfig::ofBuilding(sn);
    // The area in which a building may be dragged comes from the row of its type, not from its
    // own. Without such a row the value that ofBuilding gave stays.
    if (const auto* row = conf ? rowOf<ConfBuildingType>(conf->buildingType1) : nullptr) conf->areaValue = row->areaValue;
    return conf;
}

void BuildingUnit::updateData(BuildingData* data)
{
    if (!data) return;
    // Read before the rebuild, because init puts the building back on the cell of its record while
    // the finger is still somewhere else.
    const Vec2 underFinger = position();
    clearData();
    init(m_city, data);
    if (m_dragEnabled) showSelected(true);
    if (m_dragging) {
        liftUp();
        setDragPosition(underFinger);
        // m_dragging is still set, so this refreshes the validity of the place without settling
        // there.
        checkPlace();
    }
    updateData2Lua();
    ResponderManager::dispatch(Event::BuildingUnitRenewed);
}

bool BuildingUnit::updateData(int32_t sn, const Vec2& cell)
{
    clearData();
    const bool made = init(m_city, sn, cell);
    updateData2Lua();
    return made;
}

void BuildingUnit::updateData2Lua() { callLuaFunction("updateData"); }

// What the scripts have hung on it under their own names stays.
void BuildingUnit::clearData()
{
    BuildingDisplays& signs = displays();
    // Walks over a copy of the child list, since removeChild changes the original.
    for (engine::Node* child : std::vector(children()))
        if (child != signs.forScripts && !child->name().starts_with("lua_ex")) removeChild(child);
    m_actor = nullptr;
    m_trainingCount = m_homesTrained = 0;
    // Otherwise the timer of an old repair could end a state of the rebuilt building.
    unschedule(kStateTimer);
    signs.arrow = signs.level = signs.serialNumber = signs.trait = nullptr;
    BuildingDisplays::remove(signs.info);
    BuildingDisplays::remove(signs.blood);
    clearOldPos();
}

void BuildingUnit::onRemoved()
{
    clearOldPos();
    BuildingDisplays& signs = displays();
    // These do not go with the children that clearData removes, so they are taken away one by one.
    for (BuildingDisplays::Sign* sign : {&signs.root, &signs.dust, &signs.statueEffect}) BuildingDisplays::remove(*sign);
    m_dragging = m_dragEnabled = false;
}

// ---- What it is

int32_t BuildingUnit::getBuildingState() const { return m_data ? m_data->status : BuildingStatus::Idle; }
Vec2 BuildingUnit::getActorPos(int, int32_t) const { return m_mapPosition; }
City* BuildingUnit::homeCity() const { return dynamic_cast<City*>(m_city.get()); }
// The cast is unchecked: m_actor has to be a BuildingActorAnimation or null.
BuildingActorAnimation* BuildingUnit::buildingActor() const { return static_cast<BuildingActorAnimation*>(m_actor.get()); }

void BuildingUnit::setConfValue(int32_t innerRange, int32_t outerRange, int32_t triggerRange)
{
    m_conf.rangeOverride1 = innerRange;
    m_conf.rangeOverride2 = outerRange;
    m_conf.rangeOverride3 = triggerRange;
}

// A record that says UnderConstruction keeps that status, though the picture still follows the
// argument. A repair with a regenTime of 30 plays REBORN, and after 30 seconds the timer calls
// actionComplete, which leads to Idle. TrainingDone without a drawing takes the same way with 0
// seconds. Other states cancel a timer left from before.
void BuildingUnit::setState(int32_t status)
{
    if (m_data && m_data->status != BuildingStatus::UnderConstruction) m_data->status = status;
    BuildingDisplays::show(displays().spanner, isCounting(CountdownType::Build) && status != BuildingStatus::Removing);
    const int action = actionOf(status, m_conf);
    if (action != ActorAction::Keep) play(action);
    // Where no drawing ends the state, a timer does. That of a repair runs on, and a dock may have none of units that come out.
    const bool repaired = status == BuildingStatus::Damaged;
    const bool undrawn = status == BuildingStatus::TrainingDone && m_actor && !m_actor->draws(action);
    if (!repaired && !undrawn) return unschedule(kStateTimer);
    const float seconds = repaired ? static_cast<float>(m_conf.regenTime) : 0;
    scheduleOnce([this, action](float) { actionComplete(action); }, seconds, kStateTimer);
}

// After a finished unit the building goes back to Training as long as m_trainingCount says that
// others are still running, otherwise to Idle.
void BuildingUnit::actionComplete(int action)
{
    if (action == ActorAction::COMPLETE) setState(m_trainingCount > 0 ? BuildingStatus::Training : BuildingStatus::Idle);
    if (action == ActorAction::REBORN) setState(BuildingStatus::Idle);
}

// ---- Its place

void BuildingUnit::moveNodeTo(const Vec2& position)
{
    setPosition(position);
    if (engine::Node* signs = displays().root) signs->setPosition(position);
}

// Leaves the unit marked as laid down without asking whether the place is free, so the caller has
// to know that it is.
void BuildingUnit::placeAt(const Vec2& position)
{
    standAt(position);
    moveNodeTo(position);
    if (engine::Node* signs = displays().root) signs->setLocalZ(MapUnit::depthAt(position));
    setBasePos(position);
    m_laidDown = true;
    setNewPos();
}

// Turns the corner cell of a footprint into the point where the node stands. It uses m_city
// unchecked, so callers need a city.
Vec2 BuildingUnit::positionOn(const Vec2& cell) const
{
    return MapUtils::translateInIso(m_city->getMapUtils().cellToWorld(cell), getSize());
}

void BuildingUnit::setGridPos(const Vec2& cell)
{
    if (m_city) placeAt(positionOn(cell));
}

void BuildingUnit::updatePos(const Vec2& cell)
{
    if (!m_city) return;
    // The server gave this place, so it is not reported back.
    settle(positionOn(cell), Server::Knows);
    if (City* city = homeCity(); city && m_dragEnabled) city->showBuildingInfo(m_data, position(), true);
}

// The record gets its new cell before tellPlace, which sends the coordinates from there. Without a
// city it stops after placeAt; without a record the server hears nothing, but onPlaced and the
// event still follow.
void BuildingUnit::settle(const Vec2& position, Server server)
{
    placeAt(position);
    if (!m_city) return;
    m_city->updatePathData();
    if (m_data) {
        const Vec2 cell = getGridPos(m_mapPosition);
        m_data->x = truncated(cell.x);
        m_data->y = truncated(cell.y);
        if (server == Server::IsTold) tellPlace();
    }
    onPlaced();
    ResponderManager::dispatch(Event::UnitLaidDown);
}

void BuildingUnit::tellPlace() const
{
    if (!m_moveWithMsg) return;
    // Works on a copy, so the callback may replace m_moveCallback while it runs.
    if (const MoveCallback callback = m_moveCallback) callback(m_data->id, m_data->x, m_data->y);
    else BuildingCSHelper::CSMoveBuilding(m_data->id, m_data->x, m_data->y);
}

void BuildingUnit::setNewPos()
{
    // Frees the former cells first; once m_covered is overwritten, nothing would know which they
    // were.
    clearOldPos();
    if (!m_city) return;
    m_covered = engine::Rect(getGridPos(m_mapPosition), getSize());
    m_city->getMapData().setGridData(m_covered->origin(), m_covered->size(), cellValueOf(m_conf));
}

// Empties m_covered before freeing, so a second call does nothing and cannot wipe cells that
// another building has marked since.
void BuildingUnit::clearOldPos()
{
    const std::optional<engine::Rect> cells = std::exchange(m_covered, std::nullopt);
    if (cells && m_city) m_city->getMapData().clearGridData(cells->origin(), cells->size());
}

Vec2 BuildingUnit::shownPlace() const { return MapUtils::translateInIso(m_basePosition, getSize()); }
// The inverse of shownPlace: this shifts from the middle to the corner by minus the size, that one
// back by plus the size.
void BuildingUnit::setBasePos(const Vec2& middle) { m_basePosition = MapUtils::translateInIso(middle, getSize() * -1); }

engine::Rect BuildingUnit::getSelfRect() const
{
    if (!m_city) return {};
    const Vec2 origin = m_city->getMapUtils().worldPosToMapPos(position() + Vec2(0, m_conf.height * MapConfig::m_tileHeight / 2));
    // One unit less on each side keeps the rectangles of adjoining buildings from sharing an edge.
    return {origin, engine::Size(m_conf.width * MapConfig::m_cellWidth - 1, m_conf.height * MapConfig::m_cellHeight - 1)};
}

Vec2 BuildingUnit::getNeighbourGrid(const Vec2& cell) const
{
    const Vec2 neighbour = cell - Vec2(1, 1);
    return m_city && m_city->isValidPosition(neighbour) ? neighbour : MapData::kNowhere;
}

// Takes the first valid diagonal neighbour of its cells. At (10, 10) with a size of 2 by 2 it
// tries (9, 9), (9, 10), (10, 9) and (10, 10) in that order.
Vec2 BuildingUnit::getAvailableGridPos() const
{
    for (int x = 0; x < m_conf.width; ++x)
        for (int y = 0; y < m_conf.height; ++y)
            if (const Vec2 free = getNeighbourGrid(getGridPos() + Vec2(x, y)); free != MapData::kNowhere) return free;
    return MapData::kNowhere;
}

// ---- Selecting

void BuildingUnit::showSelected(bool selected)
{
    if (!m_actor) return;
    using namespace engine::actions;
    for (FAnimation* part : m_actor->getFAnimations()) {
        // Stopping and whitening first keeps pulses from piling up on repeated calls, and leaves
        // no part dimmed when the pulse is cut off halfway.
        part->stopAllActions();
        part->setColor(kWhite);
        if (selected) part->runAction(repeatForever(sequence({tintTo(kPulseSeconds, kDimmed), tintTo(kPulseSeconds, kWhite)})));
    }
    if (type() == BuildingType::Decoration) setCountdownVisible(selected);
}

void BuildingUnit::enableDrag()
{
    if (!isVisible()) return;
    m_dragEnabled = true;
    if (!m_actor) return;
    showSelected(true);
    if (City* city = homeCity()) city->showBuildingInfo(m_data, position(), true);
    if (showsHeadTip() && displays().headTipKind == BuildingDisplays::HeadTip::BuildingHelp) onBtnLeagueHelp();
    AudioManager::playBuildingSelect(type());
}

// A drag that has not ended leaves no trace.
void BuildingUnit::disableDrag()
{
    m_dragEnabled = false;
    const bool dragged = std::exchange(m_dragging, false);
    // On a taken place it goes back to m_mapPosition with sound and dust; on a free one, but in
    // mid-drag, it goes back quietly. The server was told of neither, hence Knows.
    if (!m_laidDown) putDown(m_mapPosition, Server::Knows);
    else if (dragged) settle(m_mapPosition, Server::Knows);
    showSelected(false);
    if (City* city = homeCity()) city->showBuildingInfo(nullptr, {}, false);
}

// ---- Dragging

bool BuildingUnit::onDragBegan(engine::Touch* touch, engine::Event*)
{
    if (!touch || m_conf.buildingClass == BuildingClass::Obstacle) return false;
    // Frees its own cells, so that they do not count as taken when the drag tests a place.
    liftUp();
    m_beginPosition = position();
    m_beginTouch = touch->location();
    m_dragging = true;
    return true;
}

void BuildingUnit::onDragMove(engine::Touch* touch, engine::Event*)
{
    if (!m_dragging || !m_city) return;
    // Measured from the start of the drag, so rounding does not add up. At a scale of 2, a finger
    // that has moved 100 shifts the building by 50.
    if (m_canMove) setDragPosition((touch->location() - m_beginTouch) / m_city->getCurrentScale() + m_beginPosition);
    setPlaceValid(m_city->isValidPosition(this));
}

void BuildingUnit::onDragEnd(engine::Touch*, engine::Event*)
{
    m_dragging = false;
    layDown();
}

void BuildingUnit::setPlaceValid(bool valid)
{
    // Listeners hear of a change, not of each test with the same result.
    if (std::exchange(m_laidDown, valid) != valid) ResponderManager::dispatch(Event::UnitPlaceChecked, valid);
}

// Its own cells are freed for the test and marked again by settle if the place is valid. If the
// place was invalid before, the server has not heard of it yet and is told now; otherwise it
// knows.
void BuildingUnit::checkPlace()
{
    if (!m_city) return;
    clearOldPos();
    const bool stood = m_laidDown;
    setPlaceValid(m_city->isValidPosition(this));
    if (m_laidDown && !m_dragging) settle(shownPlace(), stood ? Server::Knows : Server::IsTold);
}

// It follows the finger freely within its area, and sticks to the border outside.
void BuildingUnit::setDragPosition(const Vec2& point)
{
    if (!m_city) return;
    const MapUtils& utils = m_city->getMapUtils();
    const MapConfig& map = m_city->getMapConfig();
    const int32_t area = m_conf.areaValue;
    const Vec2 least(map.getMapMinX(area), map.getMapMinY(area)), most(map.getMapMaxX(area), map.getMapMaxY(area));
    const Vec2 cell = utils.worldToCell(point);
    const bool inside = cell.x > least.x && cell.x < most.x && cell.y > least.y && cell.y < most.y;
    // With limits from 0 to 40, a finger over cell (45, 12) leaves the building at (40, 12).
    const Vec2 place = inside ? point : utils.cellToWorld(clampInto({least.x, least.y, most.x - least.x, most.y - least.y}, cell));
    moveNodeTo({std::trunc(place.x), std::trunc(place.y)});
    m_basePosition = utils.cellToWorld(getGridPos());
    ResponderManager::dispatch(Event::UnitDragged);
}

void BuildingUnit::liftUp()
{
    // While a move is unanswered the older place is kept. Moved from A to B and lifted again
    // before the answer, the building still returns to A in resetToOldPos.
    if (!isUnderWay(MsgId::CSMoveBuilding, m_uuid)) m_oldPosition = m_mapPosition;
    clearOldPos();
    setLocalZ(kLiftedZ);
}

void BuildingUnit::layDown()
{
    if (!m_city) return;
    // Dropped on a taken place, it covers no cells and tells the server nothing; the record keeps
    // the former place.
    if (!m_laidDown) {
        AudioManager::playBuildingLayFaile();
        return ResponderManager::dispatch(Event::UnitLaidDown);
    }
    putDown(shownPlace(), Server::IsTold);
}

void BuildingUnit::putDown(const Vec2& position, Server server)
{
    settle(position, server);
    if (m_canMove && m_city) m_city->updateDefenceArea();
    AudioManager::playBuildingLaySuccess();
    showDustEffect();
}

// Does nothing before the first lift or setOldPos. The record goes back too, but no request is
// sent.
void BuildingUnit::resetToOldPos()
{
    if (!m_oldPosition) return;
    m_dragging = false;
    settle(*m_oldPosition, Server::Knows);
}

// ---- Buying

bool BuildingUnit::isOrdered() const
{
    // m_ordered tells this unit from others with the same request, and the pending request limits
    // it in time: once that is answered, the unit no longer counts as ordered.
    return m_ordered && isNew() && (isUnderWay(MsgId::CSBuyBuilding, m_shopId) || isUnderWay(MsgId::CSPlaceMonument));
}

void BuildingUnit::build()
{
    AudioManager::playBuildingStart();
    if (City* city = homeCity(); city && !m_dragEnabled) city->touchUnit(this); // a tap beside the button has let go of it
    const Vec2 cell = getGridPos();
    // Read before m_ordered is set, because getShopId gives kNoShopItem once the order counts as
    // under way. For the same reason a second tap during a purchase finds no row and buys nothing.
    const auto* item = rowOf<ConfShopItem>(getShopId());
    m_ordered = true;
    const int x = truncated(cell.x), y = truncated(cell.y);
    if (type() == BuildingType::Decoration) {
        showStatueEffect();
        return MonumentCSHelper::CSPlaceMonument(x, y);
    }
    if (!item) return;
    // With nothing missing it is bought at once. If diamonds themselves are missing, a charge is
    // offered; other shortages go to sendMissing together with the purchase.
    const std::vector<ResPair> missing = toBuy(PlayerModel::Instance()->getNotEnoughRes(item));
    if (missing.empty()) return BuildingCSHelper::CSBuyBuilding(item->sn, x, y, 0);
    if (std::ranges::count(missing, CurrencyType::Diamond, &ResPair::type) > 0) return offerCharge();
    const Vec2 ofServer = MapUtils::setOffsetPos(cell);
    sendMissing(PaidFunction::BuyBuilding, missing, {item->sn, truncated(ofServer.x), truncated(ofServer.y), 0},
                {{this, "varn.BuildingUnit"}});
}

void BuildingUnit::cancelBuild()
{
    // Listeners may drop the last other reference to this unit, so it holds itself until the
    // dispatch is over.
    const engine::RefPtr<BuildingUnit> held = this;
    ResponderManager::dispatch(Event::PlacingCancelled);
}

} // namespace varn
