/*
 * Builds an isometric city map from a MapConfig, keeps the buildings, walls and walkers on it, and
 * moves the camera over it. The config is stored first, then the grid, the path data and the node
 * layers are made from it, so later calls can rely on all three. Registered units are owned by a
 * map ordered by id, from which the lookups by type, row or id read; walls are also listed as
 * plain pointers, which must leave the list before their unit goes. Camera moves lock the touches,
 * run as actions on the city itself and unlock at their end.
 */
#include "game/city/scene/BaseCity.h"

#include "engine/base/Log.h"
#include "engine/node/Actions.h"
#include "engine/node/Shapes.h"
#include "engine/node/Sprite.h"
#include "game/city/scene/UnitKinds.h"
#include "game/city/unit/ActorUnit.h"
#include "game/city/wall/WallUnit.h"
#include "game/config/ConfConstants.h"
#include "game/config/ConstantsModel.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/base/StringUtil.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/core/node/WaterEffectSprite.h"
#include "game/model/PlayerModel.h"
#include "game/model/Records.h"
#include "game/net/requests/BuildingCSHelper.h"

#include <city.pb.h>

namespace varn {

using engine::Node;
using engine::Vec2;

namespace {

// Also the scale at which the opening zoom ends when its row of ConfConstants is missing.
constexpr float kFirstScale = 0.5f;
constexpr float kSeaScale = 8;
constexpr Vec2 kSeaCorner{-150, -150};
constexpr float kDefenceFadeSeconds = 1.5f;
constexpr float kPanSeconds = 0.5f;
// The opening zoom ends at the scale of that row of ConfConstants.
constexpr float kOpeningScale = 0.3f, kOpeningDelay = 0.3f, kOpeningSeconds = 1;
constexpr int32_t kOpenedScaleRow = 247;

Vec2 screenCenter() { return {ViewSizeManager::Instance()->halfDesignWidth, ViewSizeManager::Instance()->halfDesignHeight}; }

} // namespace

// ---- Life

BaseCity::BaseCity() = default;
// The units are told of their removal while the members of the city still exist.
BaseCity::~BaseCity() { dropUnits(); }

BaseCity* BaseCity::create(const MapConfig& config)
{
    auto* city = engine::make<BaseCity>(config);
    if (!city) engine::log("[BaseCity] create error");
    return city;
}

// The order matters: the grid is made from the config, the path data reads the grid, and the view
// draws its lines by both config and map utilities.
bool BaseCity::initWithFile(const MapConfig& config)
{
    if (!InteractLayer::init()) return false;
    m_config = config;
    initMapData();
    initPathFindingData();
    initMapView();
    setDragWithInertance(true);
    setInertance(7, 1.31f, 300, 0.85f);
    return true;
}

// The index of a layer is both its MapLayer number and its drawing order. The Grid layer has to be
// a DrawNode, because it is cast to one below without a check.
void BaseCity::initMapView()
{
    setAnchor({0, 0});
    for (size_t z = 0; z < m_layers.size(); ++z) {
        Node* layer = static_cast<MapLayer>(z) == MapLayer::Grid ? engine::DrawNode::create() : Node::create();
        layer->setContentSize(engine::Size(m_config.getMapWidth(), m_config.getMapHeight()));
        addChild(layer, static_cast<int>(z));
        m_layers[z] = layer;
    }
    // With a map height of 1000 and offsets of 100 and 50, the corner lies at (-100, 450).
    const Vec2 corner(-m_config.m_offsetX, m_config.getMapHeight() / 2 - m_config.m_offsetY);
    loadGround(corner);
    drawMapGrid(static_cast<engine::DrawNode*>(getMapLayer(MapLayer::Grid)));
    showMapGrid(false);
    // The fade in updateDefenceArea runs on the layer alone; passing the opacity on lets the
    // markers fade with it.
    getMapLayer(MapLayer::Defence)->setPassOpacityOn(true);
    resetDefenceArea();

    std::vector<float> range{0.25f, 1};
    ConstantsModel::Instance()->getConstantVecFloat("MAIN_CITY_SCALE_RANGE", range);
    limitScale(range.front(), range.back());
    setDragData(static_cast<float>(m_config.m_bgWidth), static_cast<float>(m_config.m_bgHeight), corner.x, corner.y, 1);
    // The scale goes first, since setToPos multiplies by the scale of the moment.
    setScale(kFirstScale);
    setToPos(Vec2(m_config.getMapWidth() / 2, m_config.getMapHeight() / 2));
}

void BaseCity::loadGround(const Vec2& corner)
{
    m_pBgNode = DisplayUtil::GetCSNode(m_config.m_csbFile);
    if (!m_pBgNode) return;
    m_pBgNode->setPosition(corner);
    getMapLayer(MapLayer::Background)->addChild(m_pBgNode);
    if (Node* road = m_pBgNode->childByName("node_tramcar")) road->setVisible(false);
    Node* sea = m_pBgNode->childByName("node_sea");
    if (Node* water = sea ? WaterEffectSprite::create(std::string("map/sea_wave_back.png")) : nullptr) {
        water->setScale(kSeaScale);
        water->setAnchor({0, 0});
        water->setPosition(kSeaCorner);
        sea->addChild(water);
    }
    m_pFuncNode = m_pBgNode->childByName("node_building");
    m_pFgNode = m_pBgNode->childByName("node_foreground");
    if (!m_pFgNode) return;
    // Worked out while the node still hangs in the ground's layout, after the ground was put at
    // its corner; otherwise the foreground would be off by that corner.
    m_pFgNode->setPosition(placeOf(*m_pFgNode));
    getMapLayer(MapLayer::Foreground)->addChild(m_pFgNode);
}

// On a screen of 750 by 1334 and a ground of 3000 by 2000, filling is the larger of 0.25 and
// 0.667, so a smallest scale of 0.25 is raised to 0.667. If filling exceeds the largest scale,
// both ends become the largest. A ground size of 0 counts as 1 to avoid a division by zero.
void BaseCity::limitScale(float smallest, float largest)
{
    const engine::Size screen = ViewSizeManager::Instance()->getDesignSize();
    const float filling = std::max(screen.width / static_cast<float>(std::max(m_config.m_bgWidth, 1)),
                                   screen.height / static_cast<float>(std::max(m_config.m_bgHeight, 1)));
    setScaleRange({std::min(std::max(smallest, filling), largest), largest});
}

// Scripts may still hold some of them.
void BaseCity::dropUnits()
{
    // These are plain pointers to units that the next line may free.
    m_walls.clear();
    // The map is emptied before the loop starts, so a unit that looks itself up or changes the map
    // in onRemoved cannot disturb the iteration.
    for (const auto& [id, unit] : std::exchange(m_mapUnits, {})) unit->onRemoved();
    for (const auto& actor : std::exchange(m_actors, {})) actor->setAlive(false);
}

// Registered units go one by one with their full clean-up, before the nodes under them do.
// Afterwards there are no layers, so getMapLayer gives the city itself until initMapView runs
// again, while the grid is already new.
void BaseCity::clear()
{
    removeMapUnits();
    dropUnits();
    removeAllChildren();
    m_layers = {};
    m_defenceTiles.clear();
    initMapData();
}

// A negative number turns into a huge index and so fails the range check like one that is too
// large.
Node* BaseCity::getMapLayer(MapLayer layer)
{
    const auto index = static_cast<size_t>(layer);
    return index < m_layers.size() && m_layers[index] ? m_layers[index].get() : this;
}

// Climbs from parent to parent, applying each transform, and stops below the city, whose own drag
// and zoom are thus left out. A node at (10, 20) in an unscaled parent moved to (100, 50) gives
// (110, 70).
Vec2 BaseCity::placeOf(const Node& node) const
{
    Vec2 place = node.position();
    for (const Node* above = node.parent(); above && above != this; above = above->parent()) place = above->localTransform().apply(place);
    return place;
}

// ---- The grid

void BaseCity::setMapData(const Vec2& cell, int width, int height, int value)
{
    m_data->setGridData(cell, engine::Size(width, height), static_cast<uint8_t>(value));
}

// Needs the grid to exist, so initMapData has to come first.
void BaseCity::updatePathData() { m_pathFinding.init({m_config.m_cols, m_config.m_rows, m_data->getRawData()}); }

bool BaseCity::isValidPosition(const BuildingUnit* unit) const
{
    return unit && m_data->isAvailablePos(unit->getGridPos(), unit->getSize(), unit->getConf()->areaValue);
}

bool BaseCity::isValidPosition(const Vec2& cell) const { return m_data->isAvailablePos(cell, {1, 1}, CityArea::Ground); }

// ---- Units

BuildingUnit* BaseCity::createBuildingUnit(BuildingData* data) { return data ? UnitKinds::unitFor(*this, *data) : nullptr; }

// A second unit with an id already taken gets onto the layer but not into the map; the first one
// stays registered.
void BaseCity::addMapUnit(BuildingUnit* unit, bool registered)
{
    if (!unit) return;
    getMapLayer(MapLayer::Units)->addChild(unit);
    if (registered) m_mapUnits.try_emplace(unit->getUUID(), unit);
    auto* wall = dynamic_cast<WallUnit*>(unit);
    // Only the wall that is registered under its id is listed, and only once. This also brings
    // back a wall that was taken off without clean-up and is now added with registered false.
    if (wall && getBuildingUnitByID(wall->getUUID()) == wall && std::ranges::count(m_walls, wall) == 0) m_walls.push_back(wall);
}

// The unit must already carry its new id, and that must differ from the old one. Adding before
// erasing keeps a reference throughout, so the unit is not freed in between.
void BaseCity::registerAnew(BuildingUnit* unit, int64_t oldId)
{
    m_mapUnits.try_emplace(unit->getUUID(), unit);
    m_mapUnits.erase(oldId);
}

void BaseCity::removeMapUnit(int64_t id, bool cleanUp)
{
    BuildingUnit* unit = getBuildingUnitByID(id);
    if (!unit) return;
    // The unit is still used after its entry in the map, perhaps the last reference, is erased.
    unit->keepForFrame();
    std::erase(m_walls, unit);
    unit->removeFromParent(cleanUp);
    // Up to here a lifted unit has left its layer and the wall list, yet is still found by its id.
    if (!cleanUp) return;
    m_mapUnits.erase(id);
    unit->clearData();
    unit->onRemoved();
}

// Starts from the first entry on each pass, since every removal erases an entry and may change
// others through onRemoved.
void BaseCity::removeMapUnits()
{
    while (!m_mapUnits.empty()) removeMapUnit(m_mapUnits.begin()->first, true);
}

void BaseCity::addActor(ActorUnit* actor)
{
    // An actor that already has a parent is passed over, so adding it twice does not list it
    // twice.
    if (!actor || actor->parent()) return;
    m_actors.emplace_back(actor);
    getMapLayer(MapLayer::Units)->addChild(actor);
}

void BaseCity::removeActor(ActorUnit* actor)
{
    const auto held = std::ranges::find(m_actors, actor, &engine::RefPtr<ActorUnit>::get);
    if (held == m_actors.end()) return;
    // Erasing the entry gives up the city's reference, and the actor is still needed for two more
    // calls.
    actor->keepForFrame();
    m_actors.erase(held);
    actor->setAlive(false);
    actor->removeFromParent();
}

void BaseCity::sendOverlap(int64_t id, int64_t anotherId) { sendOverlapOf(PlayerModel::Instance()->getHuman().id(), id, anotherId); }

void BaseCity::sendOverlapOf(int64_t humanId, int64_t id, int64_t anotherId)
{
    auto overlap = std::make_unique<msg::DBuildingOverlap>();
    overlap->set_id(id);
    overlap->set_anotherid(anotherId);
    // The message is released from the unique_ptr here, so this function no longer frees it.
    BuildingCSHelper::CSBuildingOverlap(humanId, overlap.release());
}

// ---- Looking up

BaseCity::Buildings BaseCity::getBuildings() const
{
    // A copy of the pointers, so a caller may remove units while going through it. The pointers do
    // not keep the units alive.
    Buildings units;
    units.reserve(m_mapUnits.size());
    for (const auto& [id, unit] : m_mapUnits) units.push_back(unit);
    return units;
}

BaseCity::Buildings BaseCity::getBuildingsByType(int32_t type) const
{
    Buildings units;
    for (const auto& [id, unit] : m_mapUnits)
        if (unit->type() == type) units.push_back(unit);
    return units;
}

std::unordered_map<int32_t, BaseCity::Buildings> BaseCity::getBuildingsByTypes(const std::vector<int32_t>& types) const
{
    std::unordered_map<int32_t, Buildings> units;
    // A type without buildings still gets an entry, with an empty list.
    for (const int32_t type : types) units[type] = getBuildingsByType(type);
    return units;
}

BuildingUnit* BaseCity::getBuildingByType(int32_t type, bool idleOnly) const
{
    for (const auto& [id, unit] : m_mapUnits)
        if (unit->type() == type && (!idleOnly || unit->getCDType() == 0)) return unit;
    return nullptr;
}

BuildingUnit* BaseCity::getBuildingByConfId(int32_t confId) const
{
    for (const auto& [id, unit] : m_mapUnits)
        if (unit->getSn() == confId) return unit;
    return nullptr;
}

BuildingUnit* BaseCity::getBuildingUnitByID(int64_t id) const
{
    const auto found = m_mapUnits.find(id);
    return found == m_mapUnits.end() ? nullptr : found->second.get();
}

BuildingUnit* BaseCity::getBuildingUnitByStrID(const std::string& id) const { return getBuildingUnitByID(StringUtil::ParseI64(id)); }

BuildingUnit* BaseCity::getTouchUnit(const engine::Touch* touch) const
{
    return touch ? touchedUnit<BuildingUnit>(getBuildings(), touch->location()) : nullptr;
}

BuildingUnit* BaseCity::unitToDrag(const engine::Touch* touch, BuildingUnit* selected) const
{
    // Tests where the touch began, not where the finger is now, so a selected building is kept
    // even after the finger has left it.
    return selected && selected->isInRect(m_beginTouch) ? selected : getTouchUnit(touch);
}

ActorUnit* BaseCity::getActorUnit(int32_t sn) const
{
    const auto found = std::ranges::find(m_actors, sn, &ActorUnit::getId);
    return found == m_actors.end() ? nullptr : found->get();
}

int64_t BaseCity::getWallUseId(int x, int y) const
{
    // Lifted walls are not in this list, so their old cells count as free of walls.
    for (const WallUnit* wall : m_walls)
        if (const BuildingData* record = wall->getData(); record && record->x == x && record->y == y) return record->id;
    return 0;
}

void BaseCity::updateWalls()
{
    for (WallUnit* wall : m_walls) wall->updateWall();
}

// ---- What is drawn on the ground

void BaseCity::showMapGrid(bool shown)
{
    // Reads the array directly: getMapLayer would fall back to the city, and hiding the grid would
    // hide everything.
    if (Node* grid = m_layers[static_cast<size_t>(MapLayer::Grid)]) grid->setVisible(shown);
}

void BaseCity::drawMapGrid(engine::DrawNode* node)
{
    if (!node) return;
    const int minX = m_config.getMapMinX(CityArea::Ground), maxX = m_config.getMapMaxX(CityArea::Ground);
    const int minY = m_config.getMapMinY(CityArea::Ground), maxY = m_config.getMapMaxY(CityArea::Ground);
    const auto line = [&](const Vec2& from, const Vec2& to) {
        node->drawSegment(m_utils.cellToWorld(from), m_utils.cellToWorld(to), 0.8f, {1, 1, 1, 0.5f});
    };
    // Both ends are included: from 2 to 5 there are four lines, one at each edge and two between.
    for (int x = minX; x <= maxX; ++x) line(Vec2(x, minY), Vec2(x, maxY));
    for (int y = minY; y <= maxY; ++y) line(Vec2(minX, y), Vec2(maxX, y));
}

void BaseCity::clearGrid(engine::DrawNode* node)
{
    if (node) node->clear();
}

void BaseCity::drawDefenceArea()
{
    Node* layer = m_layers[static_cast<size_t>(MapLayer::Defence)];
    engine::SpriteFrame* marker = layer ? DisplayUtil::GetSpriteFrameByName("alert_n2.png") : nullptr;
    // Without the layer or the picture nothing is changed, and the list of markers stays as it
    // was.
    if (!marker) return;
    layer->removeAllChildren();
    layer->setVisible(false);
    m_defenceTiles.clear();
    for (int x = 0; x < m_config.m_cols; ++x)
        for (int y = 0; y < m_config.m_rows; ++y) {
            if (!m_data->isAreaValue(x, y, CityArea::Ground)) continue;
            auto* tile = engine::Sprite::create(marker);
            tile->setAnchor({0, 0.5f});
            tile->setPosition(m_utils.cellToWorld(Vec2(x, y)));
            layer->addChild(tile);
            m_defenceTiles.push_back({x, y, tile});
        }
}

// The markers are made when they are first needed: most visits to a city never see them.
void BaseCity::showDefenceTiles(const std::function<std::optional<engine::Color3B>(int x, int y)>& colorOf)
{
    if (m_defenceTiles.empty()) drawDefenceArea();
    // Still empty when the picture is missing or no cell is ground; the layer is then left alone.
    if (m_defenceTiles.empty()) return;
    for (const auto& [x, y, sprite] : m_defenceTiles) {
        if (!sprite) continue;
        const std::optional<engine::Color3B> color = colorOf(x, y);
        sprite->setVisible(color.has_value());
        if (color) sprite->setColor(*color);
    }
    Node* layer = getMapLayer(MapLayer::Defence);
    // A fade from an earlier call would otherwise go on and hide the layer at its end. It may also
    // have left the opacity low, hence the reset.
    layer->stopAllActions();
    layer->setOpacity(255);
    layer->setVisible(true);
}

void BaseCity::updateDefenceArea()
{
    // Cells for which isDefenceTile holds get no marker; the other ground cells show theirs
    // untinted.
    showDefenceTiles([this](int x, int y) { return m_data->isDefenceTile(x, y, 1) ? std::nullopt : std::optional(kUntinted); });
    using namespace engine::actions;
    // The markers' list is checked first, because without layers getMapLayer would give the city
    // and the whole city would fade.
    if (!m_defenceTiles.empty())
        getMapLayer(MapLayer::Defence)->runAction(sequence({fadeOut(kDefenceFadeSeconds), call([this] { resetDefenceArea(); })}));
}

void BaseCity::resetDefenceArea()
{
    // Only hidden; the markers are kept for the next time.
    if (Node* layer = m_layers[static_cast<size_t>(MapLayer::Defence)]) layer->setVisible(false);
}

void BaseCity::showLvStatus(bool shown)
{
    m_bLvStatus = shown;
    for (BuildingUnit* unit : getBuildings()) unit->showLvupStatus(shown);
}

// ---- Camera

Vec2 BaseCity::getScreenCenterPos() const { return m_utils.worldToCell(toNode(screenCenter())); }
// Moves the map so that the point lies mid-screen. With a centre of (375, 667), a scale of 0.5 and
// the point (1000, 800), the map goes to (-125, 267).
void BaseCity::setToPos(const Vec2& worldPos) { setDragPosition(screenCenter() - worldPos * scale()); }

// A building is not dragged on while the map moves under it.
void BaseCity::onMultiTouchesBegan()
{
    if (m_dragCancelledFunc) m_dragCancelledFunc(nullptr, nullptr);
    InteractLayer::onMultiTouchesBegan();
}

// Stopping the actions also drops the unlocking at the end of an earlier move, so whoever calls
// this must run an action that unlocks again.
void BaseCity::lockCamera()
{
    setLocked(true);
    stopAllActions();
}

// Where it still comes down, it does so on its way there.
void BaseCity::moveToPos(const Vec2& worldPos)
{
    // During a move the present scale is only a passing one, so the goal set by the earlier move
    // is kept.
    if (!isLocked()) m_restingScale = scale();
    lockCamera();
    // Start point and scale are captured once, and each step is reckoned from them. Halfway from
    // 0.3 to 0.5 the scale is 0.4. It is set before the position, which depends on it.
    const auto glide = [this, worldPos, from = toNode(screenCenter()), scale = scale()](float way) {
        setScale(scale + (m_restingScale - scale) * way);
        setToPos(from + (worldPos - from) * way);
    };
    using namespace engine::actions;
    runAction(sequence({value(kPanSeconds, 0, 1, glide), call([this] {
                            // Unlocked before moveOver, so an override that starts another move
                            // there is not undone by this one.
                            setLocked(false);
                            moveOver();
                        })}));
}

void BaseCity::moveToCenter(const Vec2& worldPos)
{
    lockCamera();
    const auto zoomTo = [this, worldPos](float scale) {
        setScale(scale);
        setToPos(worldPos);
    };
    // Applied at once, so the city is already seen from afar during the delay.
    zoomTo(kOpeningScale);
    const auto* row = rowOf<ConfConstants>(kOpenedScaleRow);
    m_restingScale = row ? StringUtil::ParseFloat(row->value, kFirstScale) : kFirstScale;
    using namespace engine::actions;
    runAction(sequence(
        {delay(kOpeningDelay), value(kOpeningSeconds, kOpeningScale, m_restingScale, zoomTo), call([this] { setLocked(false); })}));
}

} // namespace varn
