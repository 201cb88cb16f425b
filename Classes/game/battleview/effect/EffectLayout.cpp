/*
 * Plays the timelines of effect nodes and sees to their end. The two timed players start the
 * timeline and then hand the node to endAfter, whose timer hides it or takes it off its parent.
 * That timer has one name throughout, by which stop can drop an end that is still pending. Nodes
 * for the screen's layers are borrowed from the pool and passed on by an event, still hidden.
 */
#include "game/battleview/effect/EffectLayout.h"

#include "engine/layout/Layout.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/control/FightModuleInterface.h"
#include "game/battleview/effect/BattleEffectPoolManager.h"
#include "game/config/ConfResCsb.h"
#include "game/core/event/ResponderManager.h"

namespace varn::EffectLayout {

using engine::Node;

namespace {

constexpr const char* kEndTimer = "effect end";

void play(Node& node, const ConfResCsb& row, bool loop)
{
    node.setVisible(true);
    engine::Timeline* timeline = engine::LayoutLoader::runningTimeline(&node);
    // A node that was cleaned up with an earlier parent has lost its own.
    if (!timeline && (timeline = engine::LayoutLoader::timeline(fileOf(row.aniName)))) node.runAction(timeline);
    // A layout without an animation of that name plays its first one instead.
    if (timeline && !timeline->play("animation", loop)) timeline->play(0, loop);
}

} // namespace

std::string fileOf(const std::string& aniName) { return "csd/battle/ani/" + aniName; }

void stop(Node& node)
{
    node.unschedule(kEndTimer);
    node.setVisible(false);
    // Back to the first frame, so that the next showing does not begin with an old picture.
    if (engine::Timeline* timeline = engine::LayoutLoader::runningTimeline(&node)) timeline->pauseAt(0);
}

void endAfter(Node& node, float seconds, bool remove)
{
    const auto end = [&node, remove](float) {
        if (remove) node.removeFromParent();
        else stop(node);
    };
    node.scheduleOnce(end, seconds, kEndTimer);
}

void playFor(Node& node, const ConfResCsb& row, float seconds, bool remove)
{
    play(node, row, false);
    endAfter(node, seconds, remove);
}

void playForDuration(Node& node, const ConfResCsb& row, bool remove)
{
    // A loop that is still visible runs on without a jump to its start; it only has its end
    // scheduled again.
    const bool goesOn = row.isLoop && node.isVisible();
    if (!goesOn) play(node, row, row.isLoop);
    // The row counts in milliseconds: 1500 gives 1.5 seconds.
    endAfter(node, static_cast<float>(row.duration) / 1000, remove);
}

Node* lendToScreen(const ConfResCsb& row, const engine::Vec2& worldPoint, float scaleX, float scaleY)
{
    BattleEffectPoolManager* pool = BattleEffectPoolManager::Instance();
    auto* screen = dynamic_cast<Node*>(BattleManager::Instance()->getBattleModule());
    // Checked before anything is borrowed, so a refused row takes no node from the pool.
    if (!pool || !screen || (row.location != ResCsbLocation::Bottom && row.location != ResCsbLocation::Top)) return nullptr;
    Node* node = pool->getEffectNode(row.sn, screen);
    if (!node) return nullptr;
    node->setVisible(false);
    if (!row.isDisableScale) node->setScale(scaleX, scaleY);
    ResponderManager::dispatch(row.location == ResCsbLocation::Bottom ? Event::NodeToBottomLayer : Event::NodeToTopLayer, node, worldPoint);
    return node;
}

} // namespace varn::EffectLayout
