/*
 * Shows a city that was scouted or visited: builds records and units from the fortress in
 * WorldModel, and tells about the building that is tapped. updateData() clears the old units, adds
 * one for each building that may be seen, then marks the landing areas. A tap selects a unit, and
 * updateBuildingInfo() fills the sign from its record; a tap elsewhere, or on the same unit, puts
 * the sign away. initWithFile() fails unless both the sign and the BuildingUI exist, so the other
 * methods use them untested.
 */
#include "game/city/scene/ScoutCity.h"

#include "game/city/CityEvents.h"
#include "game/city/building/BuildingUI.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/scene/InfoViews.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConstantsModel.h"
#include "game/core/audio/AudioManager.h"
#include "game/model/Records.h"
#include "game/model/WorldModel.h"

#include <world.pb.h>

namespace varn {

using engine::RefPtr;
using engine::Vec2;

namespace {

constexpr Vec2 kSignOffset{0, -50};
constexpr float kSmallestScale = 0.25f;

template <class Record>
RefPtr<Record> make()
{
    return RefPtr<Record>::adopt(new Record());
}

template <class Record>
RefPtr<BuildingData> troopsOf(const msg::DBuildingViewInfo& info)
{
    const auto record = make<Record>();
    record->actors.assign(info.soldiers().begin(), info.soldiers().end());
    return record;
}

RefPtr<BuildingData> storeOf(const msg::DBuildingViewInfo& info)
{
    const auto record = make<StorageData>();
    // The record holds a single resource, so if several are listed the last one stays.
    for (const msg::DBuildingResourceView& resource : info.resources()) {
        record->currency = resource.type();
        // With factcount 500 and count 300 the amount is 500. Presence is tested and not the
        // value, so a factcount of 0 is used as well.
        record->amount = resource.has_factcount() ? resource.factcount() : resource.count(); // the other is what raiders can take
    }
    return record;
}

RefPtr<BuildingData> defenceOf(const msg::DBuildingViewInfo& info)
{
    const auto record = make<DefenceData>();
    record->strengthenLevel = info.strengthenlevel();
    record->strengthenTime = RunningTime(info.lefttime());
    record->starLevelId = info.starlevelid();
    return record;
}

// Of the class that its type has in the player's own city.
RefPtr<BuildingData> recordOf(const msg::DBuildingViewInfo& info)
{
    const int32_t type = info.buildinginfo().type();
    // A type that fits no case still gets a plain BuildingData, so the result is never null and
    // addBuilding() uses it without a test.
    switch (type) {
    case BuildingType::Troops:
    case BuildingType::RallyFlag: return troopsOf<TroopData>(info);
    case BuildingType::LandingShip: return troopsOf<LandingShipData>(info);
    case BuildingType::SeaTroops: return troopsOf<NavyTroopData>(info);
    case BuildingType::Titanium: return make<TitaniumData>();
    default: return BuildingType::isStore(type) ? storeOf(info) : BuildingType::isDefence(type) ? defenceOf(info) : make<BuildingData>();
    }
}

} // namespace

ScoutCity::ScoutCity() = default;
ScoutCity::~ScoutCity() = default;

bool ScoutCity::initWithFile(const MapConfig& config)
{
    // Set before the base class starts, so that whatever it makes finds the right type. ActorUnit,
    // for one, chooses its skins by it.
    m_cityType = CityType::Scouted;
    if (!BaseCity::initWithFile(config)) return false;
    m_pInfoPanel = std::make_unique<ScoutInfoView>(*this);
    m_pBuildingUI = BuildingUI::create();
    if (!m_pInfoPanel->layout() || !m_pBuildingUI) return false;
    getMapLayer(MapLayer::Top)->addChild(m_pBuildingUI);
    m_pBuildingUI->setUIMode(BuildingUI::Mode::RangesOnly);
    m_pBuildingUI->hide();
    m_touchedFunc = [this](engine::Touch* touch, engine::Event*) { return unitTouch(touch); };
    limitScale(kSmallestScale, 1);
    // Registered at the very end, so that a city which failed above does not get onto the list of
    // listeners.
    ResponderManager::add(this);
    return true;
}

// Listed, so that they reach the scripts.
void ScoutCity::listResponder() { m_ids = {Event::ScoutedBuildingInfo, Event::ScoutedBuildingTapped}; }

void ScoutCity::updateData()
{
    const msg::SCViewFortress* fortress = WorldModel::Instance()->getViewFortress();
    if (!fortress) return;
    m_isFoes = !fortress->isvisit();
    // The selection goes before the units do, so that neither the sign nor the BuildingUI stays
    // with a unit that is being removed.
    deselect();
    removeMapUnits();
    initMapData();
    for (const msg::DBuildingViewInfo& info : fortress->buildings()) addBuilding(info);
    markLandingAreas(*fortress);
}

void ScoutCity::addBuilding(const msg::DBuildingViewInfo& info)
{
    const RefPtr<BuildingData> record = recordOf(info);
    record->fromCommonBuilding(info.buildinginfo());
    // Comes after fromCommonBuilding(), which fills the record, and before the unit is made from
    // it. Ground maps keep the position as it was sent.
    if (!getMapConfig().m_bGroundMap) ConstantsModel::Instance()->offset2ClientPos(record->x, record->y);
    const auto* row = rowOf<ConfBuilding>(record->confid);
    // No unit is made for a building whose row has invisibility 1, nor for an id that already
    // stands on the map, so an entry listed twice gives one unit.
    BuildingUnit* unit = (row && row->invisibility == 1) || getBuildingUnitByID(record->id) ? nullptr : createBuildingUnit(record);
    if (!unit) return;
    unit->setUIVisible(false);
    addMapUnit(unit, true);
    if (auto* flag = dynamic_cast<RallyUnit*>(unit)) flag->setActorInvisible();
}

// Nothing is free but where troops may land. The lists count the cells of their own area, column by column.
void ScoutCity::markLandingAreas(const msg::SCViewFortress& fortress)
{
    const MapConfig& config = getMapConfig();
    MapData& map = getMapData();
    // The whole grid is filled first, over whatever the units have marked. A value of 0 below
    // therefore means a landing cell and nothing else.
    map.setGridData({}, engine::Size(config.m_cols, config.m_rows), CityCell::Building);
    const auto free = [&](const NumberList<int32_t>& cells, int32_t area) {
        const engine::Rect rect = config.getArea(area);
        const auto height = static_cast<int32_t>(rect.height);
        // In an area 10 cells high, cell 23 lies in column 23 / 10 = 2 and row 23 % 10 = 3,
        // counted from the area's origin. The test keeps out negative cells and a division by a
        // height of 0.
        for (const int32_t cell : cells)
            if (cell >= 0 && height > 0) map.clearGridData(rect.origin() + Vec2(cell / height, cell % height), {1, 1});
    };
    free(fortress.airarea(), CityArea::Air);
    free(fortress.groundarea(), CityArea::Ground);
    showDefenceTiles([&map](int x, int y) { return map.getGridValue(x, y) == 0 ? std::optional(kUntinted) : std::nullopt; });
}

void ScoutCity::sendOverlap(int64_t id, int64_t anotherId)
{
    if (const msg::SCViewFortress* fortress = WorldModel::Instance()->getViewFortress())
        sendOverlapOf(fortress->humaninfo().id(), id, anotherId);
}

// ---- Touches

bool ScoutCity::unitTouch(engine::Touch* touch)
{
    BuildingUnit* unit = getTouchUnit(touch);
    unit ? touchUnit(unit) : deselect();
    return unit != nullptr;
}

void ScoutCity::touchUnit(BuildingUnit* unit)
{
    if (!unit) return;
    // A second tap on the selected building puts its sign away.
    if (unit == m_pSelected) return deselect();
    // Must be set before updateBuildingInfo(), which reads the selection and does nothing without
    // one.
    m_pSelected = unit;
    m_pBuildingUI->show(unit);
    updateBuildingInfo();
}

void ScoutCity::deselect()
{
    m_pSelected = nullptr;
    m_pBuildingUI->hide();
    showBuildingInfo(nullptr, {});
}

void ScoutCity::updateBuildingInfo()
{
    // ScoutCityModule calls this too when a fortress has been viewed, which brings an open sign up
    // to date. A unit at (300, 400) has its sign at (300, 350).
    if (m_pSelected) showBuildingInfo(m_pSelected->getData(), m_pSelected->position() + kSignOffset);
}

void ScoutCity::showBuildingInfo(const BuildingData* data, const Vec2& position)
{
    if (!data) return m_pInfoPanel->fadeOut();
    // Listeners run in the middle of this method, and one of them may take the city down; the
    // reference keeps it and its sign alive until the end.
    const RefPtr<ScoutCity> held = this;
    const std::string id = std::to_string(data->id);
    // Goes out before the sign is filled, and ScoutedBuildingTapped once it is filled and shown.
    // Listeners that change the filled sign need the second one.
    ResponderManager::dispatch(Event::ScoutedBuildingInfo, id);
    m_pInfoPanel->fill(*data);
    m_pInfoPanel->showAt(position, true);
    AudioManager::playBuildingSelect(data->type);
    ResponderManager::dispatch(Event::ScoutedBuildingTapped, id);
}

engine::Node* ScoutCity::getBuildingInfoView() const { return m_pInfoPanel->layout(); }

} // namespace varn
