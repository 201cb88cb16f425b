/*
 * Works out the opacity and the grey shade of an actor's animation from three levels. set() writes
 * a level at once, fade() and pulse() run an action that writes it step by step, and apply() then
 * brings all three to the animation. Each action is tagged with its level, so a new order replaces
 * only the action of that level.
 */
#include "game/battleview/actor/BodyLook.h"

#include "engine/node/Actions.h"
#include "game/animation/ActorAnimation.h"
#include "game/animation/FAnimation.h"
#include "game/battleview/actor/FightActor.h"

namespace varn {

using namespace engine::actions;

namespace {

// Neither opacity nor colour passes down a body's tree by itself.
void passDown(engine::Node& node, const engine::Color3B& colour)
{
    node.setPassOpacityOn(true);
    if (dynamic_cast<FAnimation*>(&node)) node.setColor(colour);
    for (engine::Node* child : node.children()) passDown(*child, colour);
}

} // namespace

void BodyLook::apply() const
{
    // 255 leaves the shade alone: 255 and 128 give 128, while 128 in both gives 64.
    const auto shade = static_cast<uint8_t>(m_levels[Invincibility] * m_levels[Stun] / 255);
    m_actor.getAnimation()->setOpacity(static_cast<uint8_t>(m_levels[Opacity]));
    passDown(*m_actor.getAnimation(), {shade, shade, shade});
}

void BodyLook::set(Level level, float value)
{
    // A fade still running would overwrite the value in its next step.
    m_actor.getAnimation()->stopActionByTag(level);
    if (std::exchange(m_levels[level], value) != value) apply();
}

void BodyLook::fade(Level level, float value, float seconds) { run(level, change(level, m_levels[level], value, seconds)); }

void BodyLook::pulse(Level level, float lowest, float seconds)
{
    engine::Action* again = repeatForever(sequence({change(level, lowest, 255, seconds), change(level, 255, lowest, seconds)}));
    run(level, sequence({change(level, m_levels[level], lowest, seconds), again}));
}

engine::Action* BodyLook::change(Level level, float from, float to, float seconds)
{
    return value(seconds, from, to, [this, level](float now) {
        m_levels[level] = now;
        apply();
    });
}

void BodyLook::run(Level level, engine::Action* action)
{
    m_actor.getAnimation()->stopActionByTag(level);
    action->setTag(level);
    m_actor.getAnimation()->runAction(action);
}

} // namespace varn
