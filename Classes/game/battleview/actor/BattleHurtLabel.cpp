/*
 * Shows a loss as a red number that jumps, fades and then hides itself, and being hidden is what
 * marks it as free for the next loss.
 */
#include "game/battleview/actor/BattleHurtLabel.h"

#include "engine/base/Format.h"
#include "engine/node/Actions.h"
#include "game/core/base/CalculateUtil.h"

namespace varn {

bool BattleHurtLabel::init()
{
    if (!Label::init("", "font/quorvane2.ttf", 40)) return false;
    setTextColor({255, 0, 0, 255});
    enableOutline({0, 0, 0, 255});
    rest();
    return true;
}

void BattleHurtLabel::rest()
{
    setVisible(false);
    setPosition(0, 400);
}

void BattleHurtLabel::popValue(float duration, float height, int64_t value)
{
    using namespace engine::actions;
    setText(engine::format("-%d", value));
    setOpacity(255);
    setVisible(true);
    const engine::Vec2 aside(CalculateUtil::Random(-100, 100), 0);
    engine::Action* jump = jumpBy(duration, aside, height + CalculateUtil::Random(0, 50));
    // rest() has to run last: hiding the label ends isBusy(), and the jump has left it up to 100
    // points aside.
    runAction(sequence({spawn({jump, fadeOut(duration)}), call([this] { rest(); })}));
}

} // namespace varn
