// A building, statue or obstacle on a city map, bound to its record. One that is being bought has none yet.
//
// It is laid down, and then covers its cells on the grid, or lifted by a finger. Dropped on a taken place it stays
// there, red, until it is dragged on or loses the selection; then it returns to where it was last laid.
//
// Its files: BuildingUnit (life, place, dragging, buying), BuildingCountdowns, BuildingSigns (what hangs over it) and
// BuildingEffects.
#pragma once

#include "game/city/unit/MapUnit.h"
#include "game/core/script/LuaBindDelegate.h"
#include "game/model/city/CityView.h"

#include <memory>

namespace varn::msg {
class DBuildingWorker;
} // namespace varn::msg

namespace varn {

class BuildingActorAnimation;
class BuildingData;
class City;
class ConfBuilding;
class CountdownNode;
struct BuildingDisplays;

class BuildingUnit : public MapUnit, public luaBindDelegate {
public:
    using MoveCallback = std::function<void(int64_t id, int x, int y)>;
    static constexpr int64_t kNewId = -1;
    static constexpr int32_t kNoShopItem = -1;
    static constexpr int kLiftedZ = 100000;

    BuildingUnit();
    ENGINE_CREATE(BuildingUnit)
    bool init(BaseCity* city, BuildingData* data);
    bool init(BaseCity* city, int32_t sn, const Vec2& cell);

    // Builds it anew. A selected building stays selected, a dragged one under the finger.
    virtual void updateData(BuildingData* data);
    bool updateData(int32_t sn, const Vec2& cell) override;
    virtual void updateData2Lua();
    void clearData() override;
    // Its city has taken it off the map for good.
    virtual void onRemoved();

    // ---- What it is
    BuildingData* getData() const { return m_data; }
    int64_t getUUID() const override { return m_uuid; }
    virtual bool isNew() const { return !m_data; }
    int32_t type() const { return m_conf.buildingType1; }
    int32_t getBuildingState() const;
    engine::Size getSize() const { return m_conf.size(); }
    float getHeight() const { return headHeight(); }
    // Where its soldier of that number and category stands.
    virtual Vec2 getActorPos(int index, int32_t category) const;
    void setConfValue(int32_t innerRange, int32_t outerRange, int32_t triggerRange);
    // One of BuildingStatus: what it shows, and what its record says unless it is still being built.
    virtual void setState(int32_t status);

    // ---- Its place
    void setGridPos(const Vec2& cell) override;
    // Where the server says it is.
    virtual void updatePos(const Vec2& cell);
    // Covers its cells, and frees them.
    void setNewPos();
    virtual void clearOldPos();
    bool coversCells() const { return m_covered.has_value(); }
    // The left corner of the footprint on the map's layers; while it is dragged, of the cells that it would take.
    const Vec2& getBasePos() const { return m_basePosition; }
    void setBasePos(const Vec2& middle);
    // On the flat map.
    engine::Rect getSelfRect() const;
    Vec2 getNeighbourGrid(const Vec2& cell) const;
    Vec2 getAvailableGridPos() const;
    bool isInRect(const Vec2& worldPoint) const override { return isOnPicture(worldPoint); }
    bool isInBigRect(const Vec2& worldPoint) const override { return isInFootprintBox(worldPoint); }

    // ---- Selecting and dragging
    virtual void enableDrag();
    virtual void disableDrag();
    bool isEnableDrag() const { return m_dragEnabled; }
    bool isCanMove() const { return m_canMove && !isOrdered(); }
    void setIsCanMove(bool can) { m_canMove = can; }
    // False on a place that is taken.
    bool isLayDown() const { return m_laidDown; }
    bool isDragged() const { return m_dragging; }
    bool onDragBegan(engine::Touch* touch, engine::Event* event) override;
    void onDragMove(engine::Touch* touch, engine::Event* event) override;
    void onDragEnd(engine::Touch* touch, engine::Event* event) override;
    void onDragCancel(engine::Touch* touch, engine::Event* event) override { onDragEnd(touch, event); }
    void setDragPosition(const Vec2& point) override;
    virtual void liftUp();
    virtual void layDown();
    // Something else may have come to stand where it is: it tests its place again, as after a drag.
    void checkPlace();
    // Back to where it stood before its last move.
    void resetToOldPos();
    // The server has agreed to that place; a later one is still to be judged.
    void setOldPos(const Vec2& cell) { m_oldPosition = positionOn(cell); }
    void setMoveWithMsg(bool tell) { m_moveWithMsg = tell; }
    // In place of the request to the server.
    void addMoveCallBack(MoveCallback callback) { m_moveCallback = std::move(callback); }

    // ---- Buying
    void setShopID(int32_t sn) { m_shopId = sn; }
    // None while it is ordered.
    int32_t getShopId() const { return isOrdered() ? kNoShopItem : m_shopId; }
    // It is bought, or to be placed, and the server has not answered yet.
    bool isOrdered() const;
    void build();
    void cancelBuild();

    // ---- Countdowns; the types are those of CountdownType
    int32_t getCDType() const { return m_countdowns; }
    bool isCounting(int32_t types) const { return (m_countdowns & types) != 0; }
    virtual void showCountDown(const msg::DBuildingWorker& worker);
    // What its record says is under way.
    void resumeCountdowns();
    // Without time or status it ends.
    virtual void showCountDown(int64_t leftMs, int32_t type, int32_t status);
    void showCD(int32_t startSecond, int32_t seconds, int32_t type, int32_t status);
    void hideCD(int32_t type);
    void clearCountdown(int32_t type);
    // Keeps what the first bar shows, to go on with it when that type has ended.
    void saveLastCDState(int32_t nowSecond, int32_t type);
    void updateCountDownIcon(int32_t type);
    // A statue's strengthening.
    void showInfoCountDown(int64_t leftMs, int32_t type);
    void setCountdownVisible(bool visible);
    void setCountdown2Visible(bool visible);
    // Seconds of the first and of the second bar.
    int32_t getUpgradeLeftTime() const;
    int32_t getGoldenResearchLeftTime() const;
    // Of that type, also while it waits for its bar.
    int32_t secondsLeftOf(int32_t type) const;
    // Of the bar that shows such a type; null until it has counted anything.
    CountdownNode* getCountdown(int32_t type = CountdownType::Build) const;

    // ---- Signs
    void initBuildUI();
    // Arrow, hint and the league's tip, as things stand now. False for what is no building of the player's own city.
    virtual bool updateUI();
    virtual void setUIVisible(bool visible);
    void showLvupStatus(bool shown);
    void showUpdateArrow(bool shown);
    void showInfo(const std::string& text);
    void hideInfo();
    void updateSpeedBuffer();
    // It was destroyed in a raid, and is repaired before the player's eyes.
    void showBloodbar();
    void showStatueStength(bool shown);
    virtual void showSerialNumber(int32_t number, bool visible);
    virtual void showTrait(int64_t) {}
    void showHeroDefend(engine::Node* node);
    void setAddAcorInfo(int32_t count, int32_t actorSn);
    // For the scripts, by the names that they know.
    virtual engine::Node* getNodeByVarStr(const std::string& name);

    virtual void onBtnFree();
    virtual void onBtnLeagueHelp();
    virtual void onBtnLeagueTechHelp();
    virtual void onBtnItemSpeedup();

    // ---- Effects
    void hide();
    // Drops onto its place, waits so many seconds with a bar, and calls back.
    void show(std::function<void()> callback, int64_t seconds, bool animate);
    void showDustEffect();
    void showStatueEffect();
    // The picture of the unit that is being trained; as often ended as started.
    void trainning(bool start, int32_t actorSn);
    int getTrainingCount() const { return m_trainingCount; }
    // For so many buildings that wait for its units; what scripts have started goes on beside it. False when it does so already.
    bool trainFor(int homes, int32_t actorSn);

protected:
    ~BuildingUnit() override;
    // What a kind of building adds to a fresh set-up, with or without a record.
    virtual bool initKind() { return true; }
    std::optional<UnitConfig> initConfData(int32_t sn) const override;
    void actionComplete(int action) override;
    // It stands on new cells: by a finger, or by the server's word.
    virtual void onPlaced() {}
    // Null in a resource city and in a scouted one.
    City* homeCity() const;
    BuildingActorAnimation* buildingActor() const;
    BuildingDisplays& displays() const { return *m_displays; }
    bool isUIHidden() const { return m_uiHidden; }
    bool showsHeadTip() const;
    // By its language key.
    void showHint(const char* key, bool shown);
    // Its picture pulses.
    void showSelected(bool selected);
    void hangSerialNumber(const char* layout, int32_t number, bool visible);

    // ---- Coming to a place. Each of these does what the one before it does, and more:
    // its node and its signs are there,
    void moveNodeTo(const Vec2& position);
    // it covers its cells on the grid,
    void placeAt(const Vec2& position);
    // its record says where it is, ways lead round it, and the server hears of it,
    enum class Server { Knows, IsTold };
    void settle(const Vec2& position, Server server);
    // and so does the player.
    void putDown(const Vec2& position, Server server);

    // On the cells that it takes, or would take while it is dragged.
    Vec2 shownPlace() const;
    void setPlaceValid(bool valid);
    // Leaves its cells covered, whatever becomes of it.
    void disownCells() { m_covered.reset(); }

    Vec2 m_basePosition;
    bool m_laidDown = true;
    int32_t m_countdowns = 0;

private:
    Vec2 positionOn(const Vec2& cell) const;
    void tellPlace() const;
    void initUI();
    bool canUpgradeNow(const ConfBuilding& row) const;
    void startCountdown(int32_t seconds, int32_t type, int32_t status);
    void endCountdown(int32_t type);
    void updateHeadTip();
    // Most buildings never show these, so they are made when they are first shown, or when the scripts ask for them.
    void hangArrow();
    void hangLevelBadge();
    void hangHeadTip();
    void hangLoad();
    void hideLevelBadge();
    void updateLevelBadge(const ConfBuilding& row);
    void updateStars();
    engine::Vec2 badgePosition() const;

    engine::RefPtr<BuildingData> m_data;
    int64_t m_uuid = kNewId;
    std::unique_ptr<BuildingDisplays> m_displays;
    std::optional<engine::Rect> m_covered; // the cells that it has marked
    std::optional<Vec2> m_oldPosition;     // before its last move
    MoveCallback m_moveCallback;
    int32_t m_shopId = kNoShopItem;
    int m_trainingCount = 0, m_homesTrained = 0;
    bool m_dragEnabled = false;
    bool m_canMove = true;
    bool m_ordered = false;
    bool m_moveWithMsg = true;
    bool m_uiHidden = false;
};

} // namespace varn
