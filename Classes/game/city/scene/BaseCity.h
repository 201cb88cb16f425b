// What the player's city, a resource city and a scouted city have in common: an isometric map that is dragged and
// zoomed, its grid, the buildings and walkers on it, and the camera.
#pragma once

#include "game/city/map/CityPathFinding.h"
#include "game/city/map/MapData.h"
#include "game/city/map/MapUtils.h"
#include "game/ui/touch/InteractLayer.h"

#include <map>
#include <optional>
#include <unordered_map>

namespace engine {
class DrawNode;
class Sprite;
}

namespace varn {

class ActorUnit;
class BuildingData;
class BuildingUnit;
class WallUnit;

// From the ground up; the scripts use the numbers.
enum class MapLayer : int32_t { Background, Bottom, Grid, Defence, Units, Foreground, Top };
enum class CityType : int32_t { Own = 0, Scouted = 1 };

class BaseCity : public InteractLayer {
public:
    using Vec2 = engine::Vec2;
    using Buildings = std::vector<BuildingUnit*>;

    BaseCity();
    static BaseCity* create(const MapConfig& config);
    bool init(const MapConfig& config) { return initWithFile(config); }
    // Takes everything off the map.
    virtual void clear();

    // ---- The map
    const MapConfig& getMapConfig() const { return m_config; }
    MapUtils& getMapUtils() { return m_utils; }
    MapData& getMapData() { return *m_data; }
    CityPathFinding& getPathFinding() { return m_pathFinding; }
    CityType getCityType() const { return m_cityType; }
    // Its owner is to be attacked; all that is his wears his colour.
    bool isFoes() const { return m_isFoes; }
    // The city itself for a number that is no layer.
    engine::Node* getMapLayer(MapLayer layer);
    engine::Node* getBgNode() const { return m_pBgNode; }
    engine::Node* getFgNode() const { return m_pFgNode; }
    engine::Node* getFuncNode() const { return m_pFuncNode; }
    // Where a node of the ground's layout lies on the map's layers.
    Vec2 placeOf(const engine::Node& node) const;

    void initMapData() { m_data.emplace(m_config); }
    void setMapData(const Vec2& cell, int width, int height, int value);
    void initPathFindingData() { updatePathData(); }
    // After every change of the grid.
    void updatePathData();

    // ---- Units
    // Made by the scripts, but for walls and obstacles; not yet on the map. Null when they make none.
    BuildingUnit* createBuildingUnit(BuildingData* data);
    void addMapUnit(BuildingUnit* unit, bool registered);
    // Without clean-up the unit is only taken off its layer, and stays known by its id.
    void removeMapUnit(int64_t id, bool cleanUp);
    void addActor(ActorUnit* actor);
    void removeActor(ActorUnit* actor);
    // Two walls were found on one cell.
    virtual void sendOverlap(int64_t id, int64_t anotherId);

    // ---- Looking up, in the order of the ids
    Buildings getBuildings() const;
    Buildings getBuildingsByType(int32_t type) const;
    std::unordered_map<int32_t, Buildings> getBuildingsByTypes(const std::vector<int32_t>& types) const;
    BuildingUnit* getBuildingByType(int32_t type, bool idleOnly = false) const;
    BuildingUnit* getBuildingByConfId(int32_t confId) const;
    BuildingUnit* getBuildingUnitByID(int64_t id) const;
    BuildingUnit* getBuildingUnitByStrID(const std::string& id) const;
    // The foremost whose picture is touched, else whose footprint is.
    BuildingUnit* getTouchUnit(const engine::Touch* touch) const;
    // The first of that row of ConfActor.
    ActorUnit* getActorUnit(int32_t sn) const;
    const std::vector<engine::RefPtr<ActorUnit>>& getActors() const { return m_actors; }
    // Those on the map, without the walls of a lifted row.
    const std::vector<WallUnit*>& getWalls() const { return m_walls; }
    // 0 without a wall.
    int64_t getWallUseId(int x, int y) const;
    // Every wall joins its neighbours anew.
    void updateWalls();
    bool isValidPosition(const BuildingUnit* unit) const;
    bool isValidPosition(const Vec2& cell) const;

    // ---- What is drawn on the ground
    void showMapGrid(bool shown);
    virtual void drawMapGrid(engine::DrawNode* node);
    virtual void clearGrid(engine::DrawNode* node);
    void drawDefenceArea();
    // Shows for a moment where attackers can land.
    virtual void updateDefenceArea();
    virtual void resetDefenceArea();
    void showLvStatus(bool shown);
    bool isLvStatus() const { return m_bLvStatus; }

    // ---- Camera. While it moves by itself, touches do nothing.
    float getCurrentScale() const { return scale(); }
    // The cell in the middle of the screen.
    Vec2 getScreenCenterPos() const;
    void moveToPos(const Vec2& worldPos);
    // From afar, as a city opens.
    void moveToCenter(const Vec2& worldPos);
    void setToPos(const Vec2& worldPos);
    virtual void moveOver() {}
    using InteractLayer::onMultiTouchesBegan;
    void onMultiTouchesBegan() override;

protected:
    static constexpr engine::Color3B kUntinted{255, 255, 255};

    ~BaseCity() override;
    virtual bool initWithFile(const MapConfig& config);
    virtual void initMapView();
    // Shows the markers of the ground's cells, each in the colour that the function gives for its cell, or not at all.
    void showDefenceTiles(const std::function<std::optional<engine::Color3B>(int x, int y)>& colorOf);
    // It never gets so small that the ground does not fill the screen.
    void limitScale(float smallest, float largest);
    static void sendOverlapOf(int64_t humanId, int64_t id, int64_t anotherId);
    void registerAnew(BuildingUnit* unit, int64_t oldId);
    void removeMapUnits();
    // The selected one where the finger came down on it, also behind another; else the foremost.
    BuildingUnit* unitToDrag(const engine::Touch* touch, BuildingUnit* selected) const;

    CityType m_cityType = CityType::Own;
    bool m_isFoes = false;

private:
    struct DefenceTile {
        int x, y;
        engine::WeakPtr<engine::Sprite> sprite;
    };

    void loadGround(const Vec2& corner);
    void lockCamera();
    void dropUnits();

    MapConfig m_config;
    MapUtils m_utils{m_config};
    std::optional<MapData> m_data;
    CityPathFinding m_pathFinding;

    std::array<engine::WeakPtr<engine::Node>, 7> m_layers;
    engine::WeakPtr<engine::Node> m_pBgNode, m_pFgNode, m_pFuncNode;
    std::vector<DefenceTile> m_defenceTiles;
    std::map<int64_t, engine::RefPtr<BuildingUnit>> m_mapUnits;
    std::vector<WallUnit*> m_walls;
    std::vector<engine::RefPtr<ActorUnit>> m_actors;
    float m_restingScale = 1; // at which the camera comes to rest
    bool m_bLvStatus = false;
};

} // namespace varn
