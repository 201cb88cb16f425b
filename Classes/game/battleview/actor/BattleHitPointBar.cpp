/*
 * Lays a loading bar over a frame, both pictures chosen by kind, and colours the bar by one of
 * three levels of the percentage left.
 */
#include "game/battleview/actor/BattleHitPointBar.h"

#include "engine/base/Format.h"
#include "engine/widget/Controls.h"
#include "game/core/node/DisplayUtil.h"

#include <algorithm>

namespace varn {

namespace {

char levelOf(int percent) { return percent >= 67 ? 'a' : percent >= 34 ? 'b' : 'c'; }

} // namespace

bool BattleHitPointBar::init(int kind)
{
    m_kind = std::max(kind, 1);
    engine::Sprite* frame = engine::Sprite::create();
    DisplayUtil::SetSpriteImg(frame, engine::format("fight_blood_frame_%d.png", m_kind));
    addChild(frame);
    addChild(m_bar = engine::LoadingBar::create());
    m_bar->loadTexture(getBarFile());
    return true;
}

std::string BattleHitPointBar::getBarFile() const
{
    return engine::format("fight_blood_%d%s.png", m_kind, std::string(1, levelOf(m_percent)));
}

void BattleHitPointBar::setPercent(int percent)
{
    // Stores the new percentage before getBarFile() reads it. From 70 to 66 the level goes from
    // 'a' to 'b' and the picture is loaded anew; from 66 to 40 the bar only shortens.
    if (levelOf(std::exchange(m_percent, percent)) != levelOf(percent)) m_bar->loadTexture(getBarFile());
    m_bar->setPercent(static_cast<float>(percent));
}

} // namespace varn
