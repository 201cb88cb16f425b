// The moves that the world map makes by itself. All keep a focus, a point of a node, in the middle of the screen while the
// scale changes, as far as the map's edges allow.
#include "game/world/scene/WorldMap.h"

#include "engine/node/Actions.h"
#include "game/config/ConfCloud.h"
#include "game/config/ConfFortress.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/GuideModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/world/WorldEvents.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/hud/WorldModuleUi.h"
#include "game/world/scene/WorldCloudUi.h"

#include <world.pb.h>

#include <cmath>

namespace varn {

namespace {

namespace act = engine::actions;

constexpr float kRestingScale = 0.8f;
constexpr float kGlideSeconds = 0.3f;

// The entrance: a dive from high above a point south of the own base to one just north of it.
constexpr const char* kEnterTimer = "doEnterAction";
constexpr engine::Vec2 kDiveZoomRange{0.2f, WorldMap::kZoomRange.y};
constexpr float kDiveDelay = 0.3f, kDiveSeconds = 1.6f;
constexpr float kDiveFromScale = 0.3f, kDiveFromY = -830, kDiveToY = 150;
constexpr float kDiveThreshold = 0.07f; // of its eased time: only then does it sink

constexpr int32_t kPlainAttack = 1; // among WorldModel's attack types

engine::TimedAction* glideTo(const engine::Vec2& position) { return act::moveTo(kGlideSeconds, engine::Vec3{position.x, position.y, 0}); }

} // namespace

// ---- Coming onto the map

void WorldMap::showWithAni()
{
    Journey& journey = WorldModel::Instance()->journey();
    stopCamera();
    setScaleRange(kDiveZoomRange);
    clearBox();
    ResponderManager::add(this);
    m_destination = takeWantedPlace();
    doBattleWinEffect(nullptr);
    for (const auto& [id, cloud] : m_clouds) cloud->updateView();
    hintAtRadar();

    // For who has been sent to a place, the last battle is long over.
    if (WorldCityUi* city = m_destination ? nullptr : getCityUiById(journey.place)) {
        if (returnFromBattle(*city)) return;
    } else {
        setCamera(Camera::AboutToEnter);
        DisplayUtil::PauseNodeAnimation(scenery(), 0);
        initEnterAction();
        scheduleOnce([this](float) { doEnterAction(); }, kDiveDelay, kEnterTimer);
    }
    journey.forget();
}

// When all that a player finds without a radar has been cleared, the tutorial shows him one.
void WorldMap::hintAtRadar() const
{
    if (MainCityModel::Instance()->getBuildingDataByType(BuildingType::Radar)) return;
    for (const auto& [id, record] : WorldModel::Instance()->getFortresses()) {
        const auto* row = rowOf<ConfFortress>(id);
        const auto* cloud = row ? rowOf<ConfCloud>(row->cloud) : nullptr;
        if (cloud && cloud->radarLevel == 1 && cloud->open && record->type() != FortressType::Site) return;
    }
    ResponderManager::dispatch(Event::WorldShown);
}

bool WorldMap::returnFromBattle(WorldCityUi& city)
{
    // The view's own node goes when the battle changes the place's kind.
    engine::Node* place = city.getPosNode();
    focusOn(place);
    onScaleUpdate(kBattleScale);
    doScaleBackAction(place, kRestingScale);
    updateBox();

    WorldModel& model = *WorldModel::Instance();
    if (!model.journey().isWon) return false;
    doBattleWinEffect(&city);
    if (model.getLastFortressCleared() && model.getAttackType() == kPlainAttack)
        ResponderManager::dispatch(Event::GuideTriggered, GuideModel::WorldWinTrigger);
    if (place) model.journey().victoryAt = place->toWorld({});
    ResponderManager::dispatch(Event::ConquestAnimated);
    return true;
}

void WorldMap::initEnterAction()
{
    focusOn(DisplayUtil::GetChildByName(scenery(), "node_base.node_1.myself"), {0, kDiveFromY});
    onScaleUpdate(kDiveFromScale);
}

void WorldMap::doEnterAction()
{
    if (getIsInAction()) return;
    m_entranceTold = false;
    auto* dive = act::value(kDiveSeconds, 0, 1, [this](float time) { onEnterAniScaleUpdate(time); });
    runMove(Camera::Entering, {act::eased(dive, engine::Ease::ExponentialIn)}, [this] {
        playAni();
        goTo(std::exchange(m_destination, nullptr));
    });
}

// The wish is good for one visit.
WorldCityUi* WorldMap::takeWantedPlace() const
{
    WorldModel& model = *WorldModel::Instance();
    WorldCityUi* place = getCityUiById(model.getGoSelectCityId());
    model.setGoSelectCityId(WorldModel::kNone);
    return place;
}

// While the place lies under a cloud, the player sees the cloud.
void WorldMap::goTo(WorldCityUi* city)
{
    constexpr engine::Vec2 kRoomForMenu{0, 120};
    if (!city) return;
    clearCenterOffset();
    setPosTo(city->getPosNode(), kRoomForMenu, true, [place = engine::WeakPtr(city)] {
        if (place) place->doBtnShow();
    });
}

void WorldMap::onEnterAniScaleUpdate(float time)
{
    if (time >= kDiveThreshold && !std::exchange(m_entranceTold, true)) ResponderManager::dispatch(Event::WorldEntered);
    const float progress = std::max(0.f, (time - kDiveThreshold) / (1 - kDiveThreshold));
    // Before the centring, so that the dive ends at the same point however long its last frame was.
    m_focusOffset.y = std::lerp(m_focusOffset.y, kDiveToY, time);
    onScaleUpdate(std::lerp(kDiveFromScale, kRestingScale, progress));
}

void WorldMap::playAni() { DisplayUtil::PlayNodeAnimationByName(scenery(), "fade_in", false); }

// A move that cuts the dive short must not leave the camera up in the sky.
void WorldMap::endEntrance()
{
    if (m_camera != Camera::AboutToEnter && m_camera != Camera::Entering) return;
    stopCamera();
    setScaleRange(kZoomRange);
    onScaleUpdate(kRestingScale);
    playAni();
    updateBox();
}

// ---- Moves

void WorldMap::doMoveToScaleAction(engine::Node* node, float scale, Callback arrived)
{
    if (!node || (getIsInAction() && m_camera != Camera::ScalingBack)) return;
    endEntrance();
    focusOn(node);
    constexpr float kZoomSeconds = 0.8f;
    runMove(Camera::Moving, {act::eased(glideTo(centring(*node)), engine::Ease::CubicOut), zoomTo(kZoomSeconds, scale)},
            std::move(arrived));
    constexpr float kWaitDelay = 2, kWaitTimeout = 1;
    ModuleManager::Instance()->showWaitModule(0, nullptr, kWaitDelay, kWaitTimeout);
}

void WorldMap::setPosTo(engine::Node* node, const engine::Vec2& offset, bool animate, Callback arrived)
{
    if (!node) return;
    endEntrance();
    const engine::Vec2 target = centring(*node) - offset;
    if (animate) runMove(Camera::Moving, {glideTo(target)}, std::move(arrived));
    else setDragPosition(target);
}

void WorldMap::doScaleBackAction(engine::Node* node, float scale)
{
    if (getIsInAction()) return;
    focusOn(node);
    constexpr float kPause = 0.3f, kZoomSeconds = 0.5f;
    runMove(Camera::ScalingBack, {act::delay(kPause), zoomTo(kZoomSeconds, scale)});
}

void WorldMap::doScaleBack()
{
    if (m_focus) doScaleBackAction(m_focus, kRestingScale);
}

// Who comes back from a battle next finds the map as the dive would have left it.
void WorldMap::leave()
{
    endEntrance();
    stopCamera();
}

void WorldMap::stopCamera()
{
    stopAllActions();
    unschedule(kEnterTimer);
    setCamera(Camera::Idle);
}

// In place of whatever move runs. An open menu would be left behind.
void WorldMap::runMove(Camera state, std::vector<engine::Action*> steps, Callback arrived)
{
    if (WorldModuleUi* overlay = WorldModuleUi::shown()) overlay->closeMenus();
    stopCamera();
    setCamera(state);
    steps.push_back(act::call([this, arrived = std::move(arrived)] {
        setCamera(Camera::Idle);
        setScaleRange(kZoomRange);
        if (arrived) arrived();
    }));
    runAction(act::sequence(std::move(steps)));
}

// Neither a finger that is still down nor a glide may pull at the camera.
void WorldMap::setCamera(Camera state)
{
    m_camera = state;
    setLocked(state != Camera::Idle);
}

engine::Action* WorldMap::zoomTo(float seconds, float to)
{
    return act::value(seconds, scale(), to, [this](float now) { onScaleUpdate(now); });
}

// ---- The focus

void WorldMap::focusOn(engine::Node* node, const engine::Vec2& offset)
{
    m_focus = node;
    m_focusOffset = offset;
}

// Where the map stands when the focus offset of that node is in the middle of the screen.
engine::Vec2 WorldMap::centring(const engine::Node& node) const
{
    const ViewSizeManager& screen = *ViewSizeManager::Instance();
    return engine::Vec2(screen.halfDesignWidth, screen.halfDesignHeight) - toNode(node.toWorld(m_focusOffset)) * scale();
}

void WorldMap::onScaleUpdate(float scale)
{
    setScaleFixed(scale);
    if (m_focus) setDragPosition(centring(*m_focus));
}

} // namespace varn
