// Where buildings stand, as the player asks and the server says.
//
// What is bought gets a unit without a record, which the player drags and confirms. From then on it waits: when the server
// describes a new building of its type, that unit becomes it; a refusal takes it away. After a wall the next one is offered
// at once.
#include "engine/base/Log.h"
#include "game/city/CityEvents.h"
#include "game/city/building/BuildingUI.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/scene/City.h"
#include "game/city/scene/UnitKinds.h"
#include "game/city/wall/WallGroupUnit.h"
#include "game/config/ConfBuildingType.h"
#include "game/config/ConfGuide.h"
#include "game/config/ConfShopItem.h"
#include "game/config/ConstantsModel.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/base/StringUtil.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/PlayerModel.h"
#include "game/model/SettingModel.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/MsgManager.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/PanelKit.h"

#include <city.pb.h>

namespace varn {

using engine::Vec2;

namespace {

constexpr Vec2 kAnywhere{0, 0};
constexpr float kCellsOnScreen = 15; // from its middle
constexpr const char* kNextWall = "nextWall";

bool isMine(int32_t type) { return type == BuildingType::GroundMine || type == BuildingType::AirMine; }

// The step's target ends with the cell: "...;12,34".
Vec2 placeOfTutorial()
{
    const ConfGuide* step = Tutorial::leads() ? Tutorial::step() : nullptr;
    const std::vector<std::string> parts = step ? StringUtil::Split(step->target, ";") : std::vector<std::string>();
    const std::vector<std::string> numbers = parts.size() > 1 ? StringUtil::Split(parts[1], ",") : std::vector<std::string>();
    return numbers.size() > 1 ? Vec2(StringUtil::ParseInt(numbers[0]), StringUtil::ParseInt(numbers[1])) : kAnywhere;
}

Vec2 fixedPlaceOfNext(const UnitConfig& conf)
{
    const MainCityModel& model = *MainCityModel::Instance();
    if (conf.buildingType1 == BuildingType::Decoration && ConstantsModel::Instance()->getConstantBool("DECO_FUNC_OPEN", true))
        return model.getDecoBuildGridPosByType(conf.buildingType1, conf.buildingType2);
    return model.getStaticGridPos(conf.buildingType1, model.getBuildingNum(conf.buildingType1) + 1);
}

// Says so when it does not.
bool carriesLoadOf(const ConfShopItem* item)
{
    const bool carries = PlayerModel::Instance()->checkShopResEnough(item, CurrencyType::Load);
    if (!carries) notify("tips_power_not_enough");
    return carries;
}

} // namespace

// ---- Buying

void City::askToBuy(const ConfShopItem* item)
{
    if (!item || showsOrdered()) return;
    if (item->needBuildQueue != 1) {
        buyBuilding(item);
        return;
    }
    MainCityModel::Instance()->checkWorker([city = engine::WeakPtr(this), item] {
        if (city && carriesLoadOf(item)) city->buyBuilding(item);
    });
}

BuildingUnit* City::buyBuilding(const ConfShopItem* item)
{
    BuildingUnit* unit = item ? createMapUnit(item->buildingID, placeOfTutorial()) : nullptr;
    if (!unit) return nullptr;
    startPlacing(unit, item->sn);
    if (item->autoBuild == 0) return nullptr;
    unit->build();
    return unit;
}

void City::startPlacing(BuildingUnit* unit, int32_t shopId)
{
    if (!unit) return;
    MainCityModel::Instance()->setPlacingUnit(unit);
    m_pPlacedItem = rowOf<ConfShopItem>(shopId);
    unit->setShopID(shopId);
    touchUnit(unit);
}

Vec2 City::placeFor(const UnitConfig& conf, const Vec2& wanted)
{
    if (const Vec2 fixed = fixedPlaceOfNext(conf); fixed != kAnywhere) return fixed;
    MapData& map = getMapData();
    const auto nearestTo = [&](const Vec2& start, int32_t area) {
        map.setStartPos(start);
        return map.getAvailablePos(conf.size(), area);
    };
    if (conf.buildingType1 == BuildingType::Wall && m_pLastWall)
        if (const Vec2 next = m_pLastWall->getFreeNeighbourPos(m_nWallDir); next != MapData::kNowhere) return next;
    if (isMine(conf.buildingType1) && m_pLastBuilding) return nearestTo(m_pLastBuilding->getGridPos(), CityArea::Ground);

    const auto* type = rowOf<ConfBuildingType>(conf.buildingType1);
    const int32_t area = type ? type->areaValue : CityArea::Ground;
    const Vec2 middle = getMapConfig().getAreaCenterPos(area);
    const Vec2 cell = wanted != kAnywhere ? wanted : nearestTo({std::trunc(middle.x), std::trunc(middle.y)}, area);
    if (map.isAvailablePos(cell, conf.size(), area)) return cell;
    const BuildingUnit* headquarters = getBuildingByType(BuildingType::Headquarters);
    return nearestTo(headquarters ? headquarters->getGridPos() : getMapConfig().getAreaCenterPos(CityArea::Ground), CityArea::Ground);
}

// What is in the player's hand is put down first, so that its cells count as taken.
BuildingUnit* City::createMapUnit(int32_t confId, const Vec2& wanted)
{
    const std::optional<UnitConfig> conf = UnitConfig::ofBuilding(confId);
    if (!conf) return nullptr;
    dropPendingUnit();
    deselect();
    const Vec2 cell = placeFor(*conf, wanted);
    BuildingUnit* unit = UnitKinds::newUnit(*this, confId, cell);
    if (!unit) return nullptr;
    addMapUnit(unit, true);
    if (auto* wall = dynamic_cast<WallUnit*>(unit)) m_pLastWall = wall;
    if (isMine(unit->type())) m_pLastBuilding = unit;
    const Vec2 offCenter = cell - getScreenCenterPos();
    if (std::max(std::abs(offCenter.x), std::abs(offCenter.y)) >= kCellsOnScreen || !isWellOnScreen(*unit)) moveToPos(unit->position());
    return unit;
}

// In the middle, where nothing of the main screen lies on its two buttons.
bool City::isWellOnScreen(const BuildingUnit& unit) const
{
    constexpr float kSides = 320, kEnds = 170, kButtonsHeight = 56;
    const engine::Size screen = ViewSizeManager::Instance()->getDesignSize();
    const engine::Rect middle(kSides, kEnds, screen.width - 2 * kSides, screen.height - 2 * kEnds);
    return middle.contains(toWorld(unit.position())) &&
           middle.contains(toWorld(unit.position() + Vec2(0, unit.getHeight() + kButtonsHeight)));
}

void City::dropPendingUnit()
{
    MainCityModel::Instance()->setPlacingUnit(nullptr);
    m_pBuildingBuildUI->hide();
    if (!pending()) return;
    pending()->resetToOldPos(); // else it would be heard falling into place
    if (pending() == selected()) deselect();
    removeMapUnit(BuildingUnit::kNewId, true);
    settleGrid();
}

bool City::showsOrdered()
{
    const BuildingUnit* unit = pending();
    if (!unit || !unit->isOrdered()) return false;
    moveToPos(unit->position());
    return true;
}

void City::cancelPlacing()
{
    if (pending() && pending()->isOrdered()) return touchUnit(nullptr);
    m_pLastWall = nullptr;
    m_pLastBuilding = nullptr;
    const bool isInHand = selected() == pending();
    dropPendingUnit();
    if (isInHand) touchUnit(nullptr);
}

// It ends as if the player had called it off.
void City::refusePlacing()
{
    dropPendingUnit();
    ResponderManager::dispatch(Event::PlacingCancelled);
}

// As soon as the server has dealt with this purchase, in whatever order it tells of purse and wall; not to a player who has
// turned to something else meanwhile. Until then the two buttons stay, at rest, for a finger that taps on.
void City::offerNextAfter(const BuildingUnit* bought)
{
    const auto offer = [this, wall = engine::WeakPtr(bought), item = m_pPlacedItem](float) {
        const bool isInHand = wall && selected() == wall.get();
        if (isInHand && isUnderWay(MsgId::CSBuyBuilding)) return;
        unschedule(kNextWall);
        if (!pending()) m_pBuildingBuildUI->hide();
        const MainCityModel& model = *MainCityModel::Instance();
        if (!isInHand || !item || wall->isDragged()) return;
        if (model.getBuildingNum(item->buildingType) >= model.getBuildingMaxNum(item->buildingType)) return;
        if (carriesLoadOf(item) && PlayerModel::Instance()->isShopResourceEnough(item)) model.buyBuilding(item);
    };
    schedule(offer, kNextWall);
}

void City::updateWallDir(const WallUnit* wall, int direction)
{
    if (wall == m_pLastWall) m_nWallDir = direction;
}

void City::freeLastWall(const WallUnit* wall)
{
    if (wall == m_pLastWall) m_pLastWall = nullptr;
}

// ---- What the server says

void City::addBuildingData(BuildingData* data)
{
    if (getBuildingUnitByID(data->id)) return updateBuildingData(data);
    const std::optional<UnitConfig> conf = UnitConfig::ofBuilding(data->confid);
    const engine::RefPtr<BuildingUnit> bought = conf && pending() && pending()->type() == conf->buildingType1 ? pending() : nullptr;
    if (!bought) {
        addMapUnit(createBuildingUnit(data), true);
    } else {
        MainCityModel::Instance()->setPlacingUnit(nullptr);
        bought->updateData(data);
        registerAnew(bought, BuildingUnit::kNewId);
        if (bought->type() == BuildingType::Wall || conf->buildingClass == BuildingClass::Mine) offerNextAfter(bought);
        else m_pBuildingBuildUI->hide();
    }
    updateLvStartInfo(data->id);
    showWorks(data->id); // its builder may have been told of first
    if (MainCityModel::Instance()->isReceivingBuildings()) return;
    settleGrid();
    if (conf && conf->buildingType1 == BuildingType::RallyFlag) ResponderManager::dispatch(Event::RallyFlagsChanged);
    if (bought && bought == selected()) ResponderManager::dispatch(Event::CitySelectionChanged);
}

// One that has become another type needs another class of unit.
void City::updateBuildingData(BuildingData* data)
{
    const engine::RefPtr<BuildingUnit> unit = getBuildingUnitByID(data->id);
    const std::optional<UnitConfig> conf = UnitConfig::ofBuilding(data->confid);
    if (!unit || !conf || conf->image.empty() || conf->buildingType1 != unit->type()) {
        if (unit) removeBuilding(data->id);
        return addBuildingData(data);
    }
    const bool moved = unit->getGridPos(unit->getMapPosition()) != Vec2(data->x, data->y);
    if (moved) dissolveRowWith(data->id);
    unit->updateData(data);
    if (moved || unit == selected()) settleGrid();
    if (conf->buildingClass == BuildingClass::Headquarters) showLvStatus(SettingModel::showsBuildingLevels());
    else updateLvStartInfo(data->id);
}

void City::updateBuildingPos(const RecordList<msg::DBuildingPositionChange>& positions)
{
    for (const msg::DBuildingPositionChange& position : positions) dissolveRowWith(position.buildingid());
    deselect();
    for (const msg::DBuildingPositionChange& position : positions) {
        const bool movedSince = isAskedAgain(MsgId::CSMoveBuilding, position.buildingid());
        BuildingUnit* unit = movedSince ? nullptr : getBuildingUnitByID(position.buildingid());
        if (BuildingData* record = unit ? unit->getData() : nullptr) {
            MainCityModel::Instance()->moveRecord(*record, position);
            unit->updatePos(Vec2(static_cast<float>(record->x), static_cast<float>(record->y)));
        }
    }
    settleGrid();
    updateWalls();
    ResponderManager::dispatch(Event::CityDeselectAsked);
}

// Of one building, or of a row of walls.
void City::judgeMoves(int request, bool agreed, std::optional<int64_t> id)
{
    const Deed* judged = MsgManager::Instance()->deeds().whose([=](const Deed& deed) {
        return deed.request == request && (!id || std::ranges::count(deed.things, *id) > 0);
    });
    if (!judged) return;
    const std::vector<int64_t> moves = judged->numbers; // id and cell of each
    for (size_t i = 0; i + 2 < moves.size(); i += 3) judgeMove(moves[i], Vec2(moves[i + 1], moves[i + 2]), agreed);
    if (!agreed) settleGrid();
}

// The building stands where the last move has put it, whatever older news have said meanwhile. Until that is judged, the place
// agreed now is where a refusal would bring it back to.
void City::judgeMove(int64_t id, Vec2 cell, bool agreed)
{
    BuildingUnit* unit = getBuildingUnitByID(id);
    const bool isLast = !isUnderWay(MsgId::CSMoveBuilding, id);
    if (agreed && unit && unit->getData()) {
        ConstantsModel::Instance()->offset2ClientPos(cell);
        unit->setOldPos(cell);
        if (isLast && Vec2(unit->getData()->x, unit->getData()->y) != cell) unit->resetToOldPos();
    } else if (!agreed && isLast) {
        dissolveRowWith(id);
        if (unit) unit->resetToOldPos();
    }
}

void City::removeBuilding(int64_t id)
{
    dissolveRowWith(id);
    if (selected() && selected()->getUUID() == id) deselect();
    removeMapUnit(id, true);
    settleGrid();
    if (MainFaceModule* face = selected() ? nullptr : MainFaceModule::shown()) face->showBuildingInfoModule(false);
}

// The server has something to say of one wall: the row that holds it ends, and has not moved.
void City::dissolveRowWith(int64_t id)
{
    auto* row = unitAs<WallGroupUnit>(WallGroupUnit::kId);
    if (!row || std::ranges::count(row->getWalls(), id, &WallUnit::getUUID) == 0) return;
    row->disableWalls();
    touchUnit(nullptr);
}

// Buildings may have stood on one another for a moment, and have freed cells that are not theirs. What is in the
// player's hand gives way to what the server has placed.
void City::settleGrid()
{
    const Buildings units = getBuildings();
    const auto isInHand = [this](const BuildingUnit* unit) { return unit->isNew() || (unit == selected() && !unit->coversCells()); };
    for (BuildingUnit* unit : units)
        if (isInHand(unit)) unit->clearOldPos();
    for (BuildingUnit* unit : units)
        if (unit->coversCells()) unit->setNewPos();
    for (BuildingUnit* unit : units)
        if (isInHand(unit)) unit->checkPlace();
    updatePathData();
    BuildingUnit* held = selected();
    if (!held) return;
    m_pBuildingUI->updateData(held);
    if (!held->isDragged()) showMapGrid(!held->isLayDown());
}

void City::forgetRecords()
{
    if (auto* row = unitAs<WallGroupUnit>(WallGroupUnit::kId)) row->disableWalls();
    unschedule(kNextWall);
    m_recruits.clear();
    dropPendingUnit();
    deselect();
}

} // namespace varn
