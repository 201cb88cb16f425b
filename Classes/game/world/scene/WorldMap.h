// The map that the player drags and zooms. Its layout has up to 30 areas of nodes whose names are the ids of places and
// clouds; each gets a view, which the map feeds with the model's records. WorldMapCamera.cpp has the moves that the map
// makes by itself: during them it takes no touches.
#pragma once

#include "engine/script/ScriptEngine.h"
#include "game/core/event/ResponderManager.h"
#include "game/ui/touch/InteractLayer.h"

#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>

namespace varn {

class lua2CXXDataDelegate;
class WorldBoxUi;
class WorldCityUi;
class WorldCloudUi;

class WorldMap : public InteractLayer, public IResponder {
public:
    using Callback = std::function<void()>;
    static constexpr engine::Vec2 kZoomRange{0.65f, 1.2f};
    static constexpr float kBattleScale = 1.5f; // before a battle, and on the way back from it

    // The handler makes the views that addDelegateMap() names. Null without the layout.
    static WorldMap* create(const std::string& path, engine::ScriptFunction handler = {});
    WorldMap();
    bool initWithFile(const std::string& path);
    void initDatas();
    // The map on which a node lies, or null.
    static WorldMap* of(engine::Node* node);

    // ---- Places, clouds and boxes
    static int32_t getCityIdByName(int32_t area, const std::string& name);
    static int32_t getCloudIdByName(int32_t area, const std::string& name);
    // Each is null when there is none. Keep a view only as an engine::WeakPtr.
    WorldCityUi* getCityUiById(int32_t id) const;
    WorldCityUi* getMyCityUi() const;
    WorldCityUi* getMyLordCityUi() const;
    WorldCloudUi* getCloudUiById(int32_t id) const;
    // Where the marches are drawn.
    engine::Node* getNodeCover() const;

    void updateFortressData();
    void updateMyFortressData();
    void updateOpenedCloud(bool fade);
    // The radar level that the first cloud still shown needs; WorldModel::kNoCloud without one.
    int32_t getFirstNotOpenedCloudLevel() const;
    void updateBox();
    void clearBox();
    // Null hides it.
    void doBattleWinEffect(WorldCityUi* city);

    // ---- Camera
    // The dive from above the own base, or the way back from the place of the last battle.
    void showWithAni();
    // Nothing happens unless a panel has sent the player to one place.
    void goToWantedPlace() { goTo(takeWantedPlace()); }
    // Ends every move; what waited for its end never happens.
    void leave();
    bool getIsInAction() const { return m_camera != Camera::Idle && m_camera != Camera::AboutToEnter; }
    bool isInAnyAni() const { return m_camera != Camera::Idle; }
    // Centres the node, zooms, and calls back. Ignored during any other move but a scale-back.
    void doMoveToScaleAction(engine::Node* node, float scale, Callback arrived);
    // Brings the node to the screen's centre less the offset. Only an animated move calls back.
    void setPosTo(engine::Node* node, const engine::Vec2& offset, bool animate, Callback arrived);
    void clearCenterOffset() { m_focusOffset = {}; }
    void doScaleBackAction(engine::Node* node, float scale);
    void doScaleBack();
    void initEnterAction();
    void doEnterAction();
    void onEnterAniScaleUpdate(float time);
    void playAni();
    // Keeps the focus in the middle of the screen.
    void onScaleUpdate(float scale);
    void onMoveToUpdate(float) {}
    void setScaleFixed(float scale) { setScale(scale); }
    void setPosition3D(const engine::Vec3& position) override { setDragPosition({position.x, position.y}); }

    // ---- Views that the scripts make, by the name of their class: "WorldCityUi" or "WorldCloudUi"
    void setLuaHandler(engine::ScriptFunction handler) { m_handler = std::move(handler); }
    // The first set of a name stays; single ids join it.
    void addDelegateMap(const std::string& name, const std::unordered_set<int32_t>& ids) { m_delegated.try_emplace(name, ids); }
    void addDelegateMap(const std::string& name, int32_t id);
    bool isInCreate4LuaMap(const std::string& name, int32_t id) const;
    lua2CXXDataDelegate* createClassByLua(const std::string& name, int32_t id);
    void registerWithCreate4Lua() {}

    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

protected:
    ~WorldMap() override;

private:
    // Idle, or why it takes no touches.
    enum class Camera { Idle, AboutToEnter, Entering, Moving, ScalingBack };

    engine::Node* scenery() const;
    engine::Node* area(const char* nameFormat, int32_t number) const;
    template <class View>
    View* viewFor(std::map<int32_t, std::unique_ptr<View>>& views, const char* className, int32_t id);
    void initCloud(engine::Node& node, int32_t id);
    void initOwnBase(engine::Node& node);
    void initCity(engine::Node& node, int32_t id);
    void hintAtRadar() const;
    // True when the scripts have been told of a victory.
    bool returnFromBattle(WorldCityUi& city);

    void setCamera(Camera state);
    void runMove(Camera state, std::vector<engine::Action*> steps, Callback arrived = {});
    engine::Action* zoomTo(float seconds, float scale);
    void stopCamera();
    void endEntrance();
    WorldCityUi* takeWantedPlace() const;
    void goTo(WorldCityUi* city);
    void focusOn(engine::Node* node, const engine::Vec2& offset = {});
    engine::Vec2 centring(const engine::Node& node) const;

    engine::WeakPtr<engine::Node> m_root, m_winEffect;
    std::map<int32_t, std::unique_ptr<WorldCityUi>> m_cities;
    std::map<int32_t, std::unique_ptr<WorldCloudUi>> m_clouds;
    std::map<int32_t, std::unique_ptr<WorldBoxUi>> m_boxes; // by their positions
    engine::WeakPtr<WorldCityUi> m_lordCity;

    Camera m_camera = Camera::Idle;
    engine::WeakPtr<engine::Node> m_focus;
    engine::Vec2 m_focusOffset; // in the focus node's space
    engine::WeakPtr<WorldCityUi> m_destination;
    bool m_entranceTold = false;

    std::unordered_map<std::string, std::unordered_set<int32_t>> m_delegated;
    engine::ScriptFunction m_handler;
};

} // namespace varn
