/*
 * Turns places on the map into depths and headings, limits incoming numbers, and starts frame
 * animations. Points of the grid and depths both pass through bounded before they are converted.
 * playOnce and playLoop share play and differ in the number of loops, whereas ask draws nothing
 * itself and leaves that to whoever handles its event.
 */
#include "game/battleview/effect/BattleEffects.h"

#include "game/animation/AnimationDataUtil.h"
#include "game/animation/FAnimation.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/event/ResponderManager.h"

#include <algorithm>

namespace varn::BattleEffects {

using engine::Vec2;

namespace {

FAnimation* play(const std::string& frames, int loops, engine::Node* parent, const Vec2& position, int z)
{
    FAnimation* animation = FAnimation::create();
    animation->setPosition(position);
    if (parent) parent->addChild(animation, z);
    // Only a single pass removes itself; an endless animation stays until its parent or its user
    // removes it.
    animation->setAutoRemove(loops == 1);
    animation->play(frames, loops);
    return animation;
}

} // namespace

// At height 150, y 300 gives 999850 and y 200 gives 999950, which is in front. The bound keeps the
// result between 900000 and 1100000.
int depthAt(float y, float height) { return 1000000 - truncated(bounded(y - height)); }

float heading(const Vec2& direction) { return AnimationDataUtil::getAngleOfVector(direction); }

float bounded(float value)
{
    constexpr float kFarthest = 100000;
    // NaN needs its own test, because clamp would hand it back unchanged.
    return std::isnan(value) ? 0 : std::clamp(value, -kFarthest, kFarthest);
}

Vec2 bounded(const Vec2& point) { return {bounded(point.x), bounded(point.y)}; }

Vec2 mapPointOf(const Vec2& gridPoint)
{
    Vec2 point = bounded(gridPoint);
    BattleMapManager::Instance()->gridPosToMapPos(point);
    return point;
}

bool hasRoom(const engine::Node* layer)
{
    constexpr size_t kMostInALayer = 4000;
    return layer->childCount() < kMostInALayer;
}

void ask(const std::string& name, const Vec2& position, float height)
{
    if (name.empty()) return;
    // The event carries the address of this local, so a handler may use it only during the
    // dispatch.
    const SEffectPlayInfo info{name, position, height};
    ResponderManager::dispatch(Event::BattleEffectAsked, &info);
}

void playSound(const std::string& name) { AudioManager::playBattleSound(name, false, false); }

FAnimation* playOnce(const std::string& frames, engine::Node* parent, const Vec2& position, int z)
{
    return play(frames, 1, parent, position, z);
}

FAnimation* playLoop(const std::string& frames, engine::Node* parent, const Vec2& position, int z)
{
    return play(frames, FAnimation::kEndless, parent, position, z);
}

} // namespace varn::BattleEffects
