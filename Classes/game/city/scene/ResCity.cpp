/*
 * Lets the player select and drag the buildings of a resource city, and sends their moves to the
 * server. updateData() makes the units from the fortress in WorldModel and gives each a callback
 * that leads to buildingMoved(). A tap goes to touchUnit(), which keeps the selection in
 * m_pCurBuilding, and the drag handlers work on that unit alone. The grid and the red cells appear
 * while a building is being placed and go when it is laid down or the selection changes.
 */
#include "game/city/scene/ResCity.h"

#include "game/city/CityEvents.h"
#include "game/city/building/BuildingUI.h"
#include "game/city/wall/WallGroupUnit.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/Records.h"
#include "game/model/WorldModel.h"
#include "game/net/requests/WorldCSHelper.h"

#include <world.pb.h>

namespace varn {

namespace {

constexpr engine::Color3B kBlockedTint{255, 0, 0};

} // namespace

ResCity::ResCity() = default;
ResCity::~ResCity() = default;

void ResCity::initMapView()
{
    BaseCity::initMapView();
    m_pBuildingUI = BuildingUI::create();
    if (m_pBuildingUI) {
        getMapLayer(MapLayer::Units)->addChild(m_pBuildingUI);
        m_pBuildingUI->hide();
    }
    m_touchedFunc = [this](engine::Touch* touch, engine::Event*) {
        // A tap that hits no unit passes null on, which drops the selection.
        touchUnit(getTouchUnit(touch));
        return true;
    };
    m_longTapFunc = [this](engine::Touch* touch, engine::Event*) {
        // The first test is needed: with nothing selected, a long tap on empty ground would
        // compare null with null and bring up the grid.
        if (m_pCurBuilding && getTouchUnit(touch) == m_pCurBuilding) showPlacingAids(true);
        return true;
    };
    m_dragBeganFunc = std::bind_front(&ResCity::unitDragBegin, this);
    m_dragMovedFunc = [this](engine::Touch* touch, engine::Event* event) {
        if (m_pCurBuilding) m_pCurBuilding->onDragMove(touch, event);
        return true;
    };
    // A cancelled drag ends like a finished one, so the unit gets its onDragEnd() either way.
    m_dragEndedFunc = m_dragCancelledFunc = std::bind_front(&ResCity::unitDragEnd, this);
}

void ResCity::updateData()
{
    const msg::SCEnterContestedFortress* fortress = WorldModel::Instance()->getContestFortreeInfo();
    if (!fortress) return;
    // A selected row of walls must let its walls go while it is still the selection; the next
    // lines drop the selection and then the units.
    if (auto* row = dynamic_cast<WallGroupUnit*>(m_pCurBuilding.get())) row->disableWalls();
    touchUnit(nullptr);
    removeMapUnits();
    initMapData();
    for (const msg::DCommonBuilding& building : fortress->buildings()) {
        const auto record = engine::RefPtr<BuildingData>::adopt(new BuildingData());
        record->fromCommonBuilding(building);
        BuildingUnit* unit = createBuildingUnit(record);
        if (!unit) continue;
        // The callback holds the city weakly, so a unit that outlives it does not call into a dead
        // city.
        unit->addMoveCallBack([city = engine::WeakPtr(this)](int64_t id, int x, int y) {
            if (city) city->buildingMoved(id, x, y);
        });
        unit->setUIVisible(false);
        addMapUnit(unit, true);
    }
    MapData& map = getMapData();
    // The bit is added to what the cell already has. A cell listed as both air landing and blocked
    // keeps both marks, and showBlockArea() decides which one shows.
    const auto mark = [&map](const NumberList<int32_t>& cells, uint8_t bit) {
        for (const int32_t index : cells) map.setTileData(index, map.getTileData(index) | bit);
    };
    mark(fortress->airarea(), CityCell::AirLanding);
    mark(fortress->groundarea(), CityCell::GroundLanding);
    mark(fortress->blockarea(), CityCell::Blocked);
    updatePathData();
    // Reads the marks made above, so it has to follow them.
    updateDefenceArea();
}

void ResCity::buildingMoved(int64_t id, int x, int y)
{
    if (const auto* fortress = WorldModel::Instance()->getContestFortreeInfo())
        WorldCSHelper::CSMoveContestedBuilding(fortress->id(), id, x, y);
}

void ResCity::showBlockArea(bool shown)
{
    showDefenceTiles([&](int x, int y) -> std::optional<engine::Color3B> {
        const uint8_t cell = getMapData().getGridValue(x, y);
        // Blocked is tested first, so a blocked landing cell is red while the aids are shown and
        // untinted like other landing cells once they go. A cell with neither mark gets no tile.
        if (shown && cell & CityCell::Blocked) return kBlockedTint;
        return cell & (CityCell::AirLanding | CityCell::GroundLanding) ? std::optional(kUntinted) : std::nullopt;
    });
}

void ResCity::showPlacingAids(bool shown)
{
    showMapGrid(shown);
    showBlockArea(shown);
}

// ---- Touches

void ResCity::touchUnit(BuildingUnit* touched)
{
    if (!touched && !m_pCurBuilding) return;
    // The old unit is held while the selection changes, and m_pCurBuilding is emptied at once. A
    // tap on the selected unit then finds touched equal to before and ends with nothing selected.
    const engine::RefPtr<BuildingUnit> before = std::exchange(m_pCurBuilding, nullptr).get();
    const engine::RefPtr<BuildingUnit> unit = touched == before ? nullptr : touched;
    if (before) before->disableDrag();
    if (unit) unit->enableDrag();
    // A unit that does not accept dragging never becomes the selection, and the sign is hidden as
    // for empty ground.
    if (unit && unit->isEnableDrag()) m_pCurBuilding = unit.get();
    if (m_pBuildingUI) m_pCurBuilding ? m_pBuildingUI->show(unit) : m_pBuildingUI->hide();
    showPlacingAids(false);
    // Sent last, so that listeners who ask for the current building get the new one.
    ResponderManager::dispatch(Event::ResourceCitySelectionChanged);
}

bool ResCity::unitDragBegin(engine::Touch* touch, engine::Event* event)
{
    BuildingUnit* unit = unitToDrag(touch, m_pCurBuilding);
    // onDragBegan() stands at the end of the chain, so it is called only for the selected unit and
    // only if that can move.
    if (!unit || unit != m_pCurBuilding || !unit->isCanMove() || !unit->onDragBegan(touch, event)) return false;
    showPlacingAids(true);
    return true;
}

void ResCity::unitDragEnd(engine::Touch* touch, engine::Event* event)
{
    const engine::RefPtr<BuildingUnit> unit = m_pCurBuilding.get();
    if (!unit || !unit->isDragged()) return;
    unit->onDragEnd(touch, event);
    // The aids stay up while the building has not been laid down, since the player still has to
    // find it a place.
    showPlacingAids(!unit->isLayDown());
}

} // namespace varn
