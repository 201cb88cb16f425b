/*
 * Carries what live battle and replay share: the map with its layers under the camera, the list of
 * running shows and transports, the battle events, and the sorting of fingers into drag, tap and
 * pinch. initScreen must succeed before anything else is used, as it makes the layers that the
 * listeners and tick methods rely on. Subclasses write their own process out of the two tick
 * halves and place camera and beam between them. Fingers enter through the doMultiTouches methods,
 * updateTouchMode picks the mode, and the doETouch methods serve the single finger.
 */
#include "game/battleview/screen/BattleScreen.h"

#include "engine/base/Director.h"
#include "engine/base/Format.h"
#include "engine/node/Actions.h"
#include "engine/node/Shapes.h"
#include "engine/node/Skeleton.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/input/BattleUtils.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/effect/BattleEffectPoolManager.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/battleview/effect/BattleSkillShow.h"
#include "game/battleview/effect/TransportUnit.h"
#include "game/battleview/screen/BattleAniPlayer.h"
#include "game/battleview/screen/BattleCamera.h"
#include "game/battleview/screen/BattleTriggerLine.h"
#include "game/battleview/screen/ParticleBeam.h"
#include "game/config/ConstantsModel.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/core/node/WaterEffectSprite.h"

#include <battle_events.pb.h>

namespace varn {

using engine::Node;
using engine::Vec2;

namespace {

// The camera is added without an order of its own, so this keeps the display above the map.
constexpr int kHudZ = 100;
enum TouchMode { NoTouch, OneTouch, Pinch };

// Ticks what a list holds, and takes the finished off the list and the stage. A tick may add to the list.
template <class T>
void tickAll(std::vector<engine::RefPtr<T>>& list, float dt, bool (T::*isOver)() const)
{
    // Goes by index and reads the size anew each round, because growth of the vector would break
    // iterators. What a tick adds is itself ticked in the same pass.
    for (size_t i = 0; i < list.size(); ++i) list[i]->process(dt);
    std::erase_if(list, [isOver](const engine::RefPtr<T>& node) {
        if (!(node->*isOver)()) return false;
        node->removeFromParent();
        return true;
    });
}

void addAtWorldPoint(Node* layer, Node* node, const Vec2& point)
{
    // When the layer has no room the node is simply not shown.
    if (!node || !BattleEffects::hasRoom(layer)) return;
    node->setPosition(layer->toNode(point));
    layer->addChild(node);
}

// A finger that has slid off the glass may never be reported as lifted.
bool isAtTheEdge(const engine::Touch* touch)
{
    constexpr float kEdge = 2;
    const engine::Size window = engine::Director::instance().windowSize();
    const Vec2& at = touch->location();
    // Written as a negation, so that a location that is not a number also counts as the edge. In a
    // window 1000 wide, x of 1 or 999 is at the edge, while 2 and 998 are not.
    return !(at.x >= kEdge && at.x <= window.width - kEdge && at.y >= kEdge && at.y <= window.height - kEdge);
}

} // namespace

BattleScreen::BattleScreen() = default;
BattleScreen::~BattleScreen() = default;

// ---- Building

bool BattleScreen::initScreen(Node* face)
{
    // Fails before anything is built. The display sits in a holder beside the camera and not below
    // it, so moving or zooming the map leaves it in place.
    if (!face || !BaseUIModule::init()) return false;
    m_hudHolder = Node::create();
    m_hudHolder->addChild(face);
    addChild(m_hudHolder, kHudZ);
    m_camera = BattleCamera::create();
    addChild(m_camera);

    createBg();
    m_groundLayer = addMapLayer(GroundZ);
    m_actorLayer = addMapLayer(ActorZ);
    m_topLayer = addMapLayer(TopZ);
    auto* canvas = engine::DrawNode::create();
    m_topLayer->addChild(canvas, TriggerLineZ);
    m_triggerLines = std::make_unique<BattleTriggerLine>(canvas);
    m_aniPlayer = std::make_unique<BattleAniPlayer>(m_topLayer, m_groundLayer);
    m_beam = std::make_unique<ParticleBeam>(m_topLayer);

    listenToTheBattle();
    addMultiTouchEvent();
    return true;
}

// Layers hang on the map root, so what is put on them moves and zooms with the map.
Node* BattleScreen::addMapLayer(int z)
{
    Node* layer = Node::create();
    m_camera->mapRoot()->addChild(layer, z);
    return layer;
}

void BattleScreen::createBg()
{
    m_background = DisplayUtil::CsbnodeByName("csd/map/" + BattleMapManager::Instance()->getBgName() + ".csb");
    // A map without a layout leaves m_background null and the battle goes on. Whoever reads it
    // later has to test it, as setUnlockArea does.
    if (!m_background) return;
    if (Node* beach = m_background->childByName("nod_beachwave")) {
        auto* waves = engine::Skeleton::create("spine/beachwave/beachwave");
        waves->setAnimation(0, "animation", true);
        beach->addChild(waves);
    }
    Node* sea = m_background->childByName("node_sea");
    if (auto* water = sea ? WaterEffectSprite::create("map/sea_wave_back.png") : nullptr) {
        water->setScale(13);
        water->setAnchor({0, 0});
        water->setPosition(-150, -150);
        sea->addChild(water);
    }
    m_background->setAnchor({0, 0});
    m_camera->mapRoot()->addChild(m_background);
}

// showBattleEffect, addSkillShow and showRetreat are virtual, so these listeners reach the
// override of the subclass. Events about a unit look it up by id and pass over one that has no
// actor.
void BattleScreen::listenToTheBattle()
{
    m_events.listen(Event::BattleBegins, this, &BattleScreen::onBattleBegins);
    m_events.listen(Event::BattleEffectAsked, this, &BattleScreen::showBattleEffect);
    m_events.listen(Event::SkillUsed, this, &BattleScreen::addSkillShow);
    m_events.listen(Event::RetreatAnswered, this, &BattleScreen::showRetreat);
    m_events.listen(Event::ScreenShakes, [this](const ScreenShakeInfo* shake) { m_camera->addScreenShake(*shake); });
    m_events.listen(Event::NodeToBottomLayer, [this](Node* node, Vec2 point) { addAtWorldPoint(m_groundLayer, node, point); });
    m_events.listen(Event::NodeToTopLayer, [this](Node* node, Vec2 point) { addAtWorldPoint(m_topLayer, node, point); });
    m_events.listen(Event::ParticleAiming, [this](Vec2 point) { m_beam->show(point); });
    m_events.listen(Event::BattleTargetChanged, [this](const std::string& id, const std::string& target, int32_t) {
        if (FightActor* actor = m_actors.getActor(id)) actor->doTargetChange(target);
    });
    m_events.listen(Event::BattleDomeOpened, [this](const std::string& id) {
        if (FightActor* actor = m_actors.getActor(id)) actor->doDomeOpen();
    });
    m_events.listen(Event::CureBegan, [this](const std::string& id) {
        if (FightActor* actor = m_actors.getActor(id)) actor->overlays().addSkillCureEffect(m_groundLayer);
    });
    m_events.listen(Event::CureEnded, [this](const std::string& id) {
        if (FightActor* actor = m_actors.getActor(id)) actor->overlays().removeSkillCureEffect();
    });
    m_events.listen(Event::SkillRemoved, [this](const std::string& id) {
        // Runs over a copy, so that end() may change m_skillShows without breaking the loop. An
        // ended show leaves the list and the stage in tickAll, once isFinished says so.
        for (const auto& show : std::vector(m_skillShows))
            if (show->getId() == id) show->end();
    });
    // The result lies over the map: no skill is aimed any more.
    m_events.listen(Event::BattleResultArrived, [this] {
        for (const auto& show : std::vector(m_skillShows)) show->end();
    });
    m_events.listen(Event::TroopRetreated, [this](const std::string& troop) {
        // The entry may outlive its airplane, so the pointer is tested as well.
        if (const auto it = m_retreatAirplanes.find(troop); it != m_retreatAirplanes.end() && it->second) it->second->leave();
    });
}

// ---- Life

void BattleScreen::initBattleInfo(const BattleInfo& info)
{
    m_sea = info.isInSeaBattle();
    if (m_sea) AudioManager::playSEABGMusic();
    else AudioManager::playPVEBGMusic();
}

// Acts on sea fights only. The locks on the map are hidden when the message carries a headquarters
// level, whatever its value.
void BattleScreen::onBattleBegins(int32_t, const msg::SCFightBegin* message)
{
    if (!BattleUtils::IsSeaFightType(message->type())) return;
    if (message->has_headquarterslv()) setUnlockArea();
    showStartAction();
}

void BattleScreen::setUnlockArea()
{
    const int32_t areas = m_background ? ConstantsModel::Instance()->getConstantInt("SEAWAR_UNLOCK_AREA", 10) : 0;
    // With a constant of 10 this hides nod_lock_0 to nod_lock_9. Names missing in the layout are
    // passed over, and without a background the count is zero.
    for (int32_t area = 0; area < areas; ++area)
        if (Node* lock = m_background->childByName(engine::format("nod_lock_%d", area))) lock->setVisible(false);
}

// The camera flies from the enemy's coast out to sea.
void BattleScreen::showStartAction()
{
    enum { FirstWait, Flight, LastWait, FromX, FromY, ToX, ToY, Count };
    std::vector<float> plan;
    ConstantsModel::Instance()->getConstantVecFloat("SEA_BATTLE_MAP_ACTION_INFO", plan);
    // The enum gives the order of the numbers in the constant. A list of any other length means no
    // flight and no lock.
    if (plan.size() != Count) return;
    namespace act = engine::actions;
    m_camera->setDragPosition({plan[FromX], plan[FromY]});
    m_camera->stopAllActions();
    // The flight goes on in a pause, and the battle's clock does not: who is first gives the map back.
    lockTouches(plan[FirstWait] + plan[Flight] + plan[LastWait]);
    // With waits of 1 and 0.5 seconds and a flight of 3, both the sequence and the lock last 4.5.
    // The target is corrected by the camera first, so the flight ends where the map may stand.
    m_camera->runAction(
        act::sequence({act::delay(plan[FirstWait]), act::moveTo(plan[Flight], m_camera->revisionPosition({plan[ToX], plan[ToY]})),
                       act::delay(plan[LastWait]), act::call([this] { lockTouches(0); })}));
}

void BattleScreen::processTransportsAndShows(float dt)
{
    tickAll(m_transports, dt, &TransportUnit::getComplete);
    tickAll(m_skillShows, dt, &BattleSkillShow::isFinished);
}

void BattleScreen::processLinesAndAnimations(float dt)
{
    m_triggerLines->process(dt);
    m_aniPlayer->process(dt);
    // The actors have let go of what has ended.
    BattleEffectPoolManager::Instance()->takeBackEnded(this);
}

// Leaving the parent may free the screen, so no member is touched after the first line.
void BattleScreen::remove()
{
    removeFromParent();
    ResponderManager::dispatch(Event::BattleOrWorldLeft);
    AudioManager::playCommonBGMusic();
}

// ---- Touches

void BattleScreen::doMultiTouchesBegan(const Touches& touches, engine::Event* event)
{
    if (!takesTouches()) return;
    // Some were lifted while nobody listened.
    std::erase_if(m_touches, [](const auto& touch) { return !touch->isDown(); });
    // A third finger is kept too, but only the first two steer the pinch.
    m_touches.insert(m_touches.end(), touches.begin(), touches.end());
    updateTouchMode(event);
    if (m_touchMode != OneTouch) return;
    // Set only when a finger comes down alone. One that is left over from a pinch starts a drag
    // through updateTouchMode but gets no click candidate, so lifting it is not a tap.
    m_pressPoint = m_touches.front()->location();
    m_clickCandidate = true;
}

void BattleScreen::doMultiTouchesMoved(const Touches&, engine::Event* event)
{
    if (!takesTouches()) return;
    // The stored touches are read, not those of the event, since a pinch needs both fingers even
    // if only one has moved.
    if (m_touchMode == OneTouch) doETouchMoved(m_touches[0], event);
    else if (m_touchMode == Pinch) m_camera->pinch(m_touches[0]->location(), m_touches[1]->location());
}

// Does not ask takesTouches: a lift must be noted during a lock as well, or the finger would stay
// in the list.
void BattleScreen::doMultiTouchesEnded(const Touches& touches, engine::Event* event)
{
    const auto hasEnded = [&touches](const engine::Touch* touch) { return std::ranges::find(touches, touch) != touches.end(); };
    if (std::erase_if(m_touches, hasEnded) == 0) return;
    // m_touchMode is still that of before the lift, so this was the only finger. It is already off
    // the list and is taken from the event.
    if (m_touchMode == OneTouch) doETouchEnded(touches.front(), event);
    if (forgetsTouchesAtTheEdge()) std::erase_if(m_touches, isAtTheEdge);
    // With one finger of two still down, the drag begins anew from where that finger is, and the
    // map does not jump.
    updateTouchMode(event);
}

void BattleScreen::doMultiTouchesCancelled(const Touches&, engine::Event*) { cancelTouches(); }

// Can be called in every frame: without fingers it tells nobody. The event is null here, so
// doETouchCancelled must cope with that.
void BattleScreen::cancelTouches()
{
    if (!m_touches.empty()) doETouchCancelled(m_touches[0], nullptr);
    m_touches.clear();
    m_touchMode = NoTouch;
}

// Starts the mode afresh even if it stays the same. For a pinch the drag of the first finger is
// cancelled, which also rules out a tap.
void BattleScreen::updateTouchMode(engine::Event* event)
{
    m_touchMode = m_touches.empty() ? NoTouch : m_touches.size() == 1 ? OneTouch : Pinch;
    if (m_touchMode == OneTouch) doETouchBegan(m_touches[0], event);
    if (m_touchMode != Pinch) return;
    m_camera->beginPinch(m_touches[0]->location(), m_touches[1]->location());
    doETouchCancelled(m_touches[0], event);
}

bool BattleScreen::doETouchBegan(engine::Touch* touch, engine::Event* event)
{
    m_camera->onDragBegan(touch, event);
    return true;
}

void BattleScreen::doETouchMoved(engine::Touch* touch, engine::Event* event)
{
    constexpr float kLongestTap = 20;
    // Once lost, the tap does not come back: a finger that went 25 points away and returned gives
    // no click.
    if (touch->location().distance(m_pressPoint) > kLongestTap) m_clickCandidate = false;
    m_camera->onDragMove(touch, event);
}

void BattleScreen::doETouchEnded(engine::Touch* touch, engine::Event* event)
{
    m_camera->onDragEnd(touch, event);
    m_camera->focusOn(touch->location());
    // The mark is cleared before onClick runs, so one press gives at most one click.
    if (std::exchange(m_clickCandidate, false)) onClick(touch->location());
}

void BattleScreen::doETouchCancelled(engine::Touch* touch, engine::Event* event)
{
    m_camera->onDragCancel(touch, event);
    m_clickCandidate = false;
}

} // namespace varn
