// The player's own city: a unit for every record of the city's model, selected, moved and bought by touches.
//
// Each part has a file of its own: City (building it, touches), CityPlacing (what is bought, from the menu to the
// server's answer), CityNews (what the models announce) and CityReveal (the tutorial's shows).
#pragma once

#include "game/city/building/BuildingUnit.h"
#include "game/city/scene/BaseCity.h"
#include "game/core/event/EventListeners.h"
#include "game/model/city/CityView.h"

#include <deque>
#include <memory>

namespace varn::msg {
class DBuildingPositionChange;
class DBuildingWorker;
} // namespace varn::msg

namespace varn {

class BaseTroopUnit;
class BuildingBuildUI;
class BuildingUI;
class ConfGuide;
class ConfShopItem;
class DecoInfoView;
class FunctionUnit;

class City : public BaseCity, public EventListeners, public CityView {
public:
    City();
    ENGINE_CREATE(City)
    // The player's city; null while there is none.
    static City* shown() { return static_cast<City*>(CityView::shown()); }
    void clear() override;

    // ---- Touches; true when it was taken
    bool unitTouch(engine::Touch* touch, engine::Event* event);
    bool goBack() override;
    // Selects it; null, or the selected one again, leaves nothing selected.
    void touchUnit(BuildingUnit* unit);
    void setDragEnable(bool enabled) { m_bDragEnable = enabled; }
    FunctionUnit* getFuncUnitt(const engine::Touch* touch) const;
    FunctionUnit* getFunctionUnit(int64_t sn) const;

    // ---- Placing what is bought
    // On the map, under BuildingUnit::kNewId. Cell (0, 0) leaves the place to the city.
    BuildingUnit* createMapUnit(int32_t confId, const Vec2& cell);
    // Answers the unit when it was ordered at once.
    BuildingUnit* buyBuilding(const ConfShopItem* item);
    BuildingBuildUI* getBuildingBuildUI() const { return m_pBuildingBuildUI; }
    void updateWallDir(const WallUnit* wall, int direction);
    void freeLastWall(const WallUnit* wall);

    // ---- What the server says
    void addBuildingData(BuildingData* data);
    void updateBuildingData(BuildingData* data);
    void updateBuildingPos(const RecordList<msg::DBuildingPositionChange>& positions) override;
    void showLevels(bool shown) override { showLvStatus(shown); }
    // New units come out of their barracks in mode 0; else they stand at their place at once.
    void produceActors(const std::vector<int32_t>& actors, BaseTroopUnit* home, int32_t mode);

    // ---- Signs
    // What a statue does for its owner; for any other record the sign goes.
    void showBuildingInfo(BuildingData* data, const Vec2& position, bool fade);
    void setBuildingInfo(BuildingData* data);
    void updateShowBuildingInfo(int64_t id);
    void updateLvStartInfo(int64_t id);
    void updateCommandBuildingInfo();
    // What the weapon command says: that the player's lord has an order for him, or that a city of his own has none. Null
    // when there is nothing to say.
    static const char* commandHint();

    // ---- The tutorial hides buildings and lets them appear, one after the other, by their rows
    void hideForGuide(const ConfGuide& guide);
    void showForGuide(std::deque<int32_t> confIds, std::function<void()> done);
    void showForGuide();
    void showForGuideReborn(const std::vector<int32_t>& confIds);

    using BaseCity::moveToCenter;
    void moveToCenter();
    void moveOver() override;

    ShownBuilding describe(const BuildingUnit& unit) const override;
    std::vector<ShownBuilding> describeAll(int32_t buildingType) const override;
    engine::ScriptObject* functionUnit(int64_t id) const override;
    float zoom() const override { return scale(); }
    void showResearch() override;
    void hideStatueCountdown(int64_t id) override;
    void showLoot(int64_t id, int32_t currency, int32_t amount) override;
    void forgetRecords() override;

protected:
    ~City() override;
    bool initWithFile(const MapConfig& config) override;
    void initMapView() override;

private:
    struct Recruit {
        int32_t actor;
        engine::WeakPtr<BaseTroopUnit> home;
        Vec2 position;
    };

    template <class Unit = BuildingUnit>
    Unit* unitAs(int64_t id) const
    {
        return dynamic_cast<Unit*>(getBuildingUnitByID(id));
    }
    template <class Unit>
    std::vector<Unit*> unitsAs() const
    {
        std::vector<Unit*> units;
        for (BuildingUnit* each : getBuildings())
            if (auto* unit = dynamic_cast<Unit*>(each)) units.push_back(unit);
        return units;
    }
    // The selected building and the one that is being placed, which the city's model keeps.
    BuildingUnit* selected() const;
    BuildingUnit* pending() const;

    void initMapUnits();
    void createFuncUnitt(const engine::Node& place);
    bool unitDragBegin(engine::Touch* touch, engine::Event* event);
    bool unitDragMove(engine::Touch* touch, engine::Event* event);
    void unitDragEnd(engine::Touch* touch, engine::Event* event);
    bool unitLangTap(engine::Touch* touch, engine::Event* event);
    void deselect();

    void askToBuy(const ConfShopItem* item);
    void startPlacing(BuildingUnit* unit, int32_t shopId);
    Vec2 placeFor(const UnitConfig& conf, const Vec2& wanted);
    bool isWellOnScreen(const BuildingUnit& unit) const;
    void dropPendingUnit();
    void cancelPlacing();
    void refusePlacing();
    // What has been ordered stays in the hand until the server answers. True when there is such a one: the camera goes to it.
    bool showsOrdered();
    void offerNextAfter(const BuildingUnit* bought);
    void removeBuilding(int64_t id);
    void judgeMoves(int request, bool agreed, std::optional<int64_t> id = {});
    void judgeMove(int64_t id, Vec2 cell, bool agreed);
    void dissolveRowWith(int64_t id);
    void settleGrid();
    void showWork(const msg::DBuildingWorker& worker);
    void endForsakenWorks();
    // Of all builders, or of those at one building.
    void showWorks(std::optional<int64_t> building = {});
    void showTraining(const BuildingData* latest = nullptr);

    void listenToBuildings();
    void listenToTroops();
    void listenToResearch();
    void listenToSurroundings();
    void updateSigns();
    void refreshBuildings();

    void createActor(int32_t actor, BaseTroopUnit* home, int32_t mode);
    void createActorAfterAni();

    bool m_bDragEnable = true;
    std::vector<engine::RefPtr<FunctionUnit>> m_funcUnits;
    engine::WeakPtr<WallUnit> m_pLastWall;
    engine::WeakPtr<BuildingUnit> m_pLastBuilding; // the mine that was laid last
    int m_nWallDir = -1;
    const char* m_commandHint = nullptr; // that the weapon command shows
    const ConfShopItem* m_pPlacedItem = nullptr;
    std::vector<Recruit> m_recruits;
    std::deque<int32_t> m_guideIds;
    std::function<void()> m_guideDone;
    std::unique_ptr<DecoInfoView> m_pInfoView;
    engine::RefPtr<BuildingUI> m_pBuildingUI;
    engine::RefPtr<BuildingBuildUI> m_pBuildingBuildUI;
};

} // namespace varn
