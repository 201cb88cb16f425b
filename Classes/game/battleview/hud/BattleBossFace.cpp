/*
 * Drives the display of a boss battle from one number, the percentage left of the boss, from which
 * bar, text and marker are drawn. updateUI stores the boss's unit id and the starting percentage,
 * and hits are matched and scaled by these two. Afterwards a percentage from the server replaces
 * the number, while a hit lowers it. Giving up and a server percentage of zero or less end the
 * battle through the same call.
 */
#include "game/battleview/hud/BattleBossFace.h"

#include "engine/base/Log.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/server/FightServer.h"
#include "game/core/base/StringUtil.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <battle_events.pb.h>

namespace varn {

namespace {

void endBattle()
{
    if (FightServer* server = FightServer::Instance()) server->end(0);
}

} // namespace

bool BattleBossFace::init()
{
    if (!initFace("csd/battle/battle_boss_view", "txt_descend")) return false;
    root().text("mid_top.Text_bossImmune", "battle_bossImmune");
    root().title("btn_close", "battledefence_btncancel");
    root().click("btn_close", &BattleBossFace::giveUp);
    m_events.listen(Event::BossHitPoints, this, &BattleBossFace::onHitPoints);
    m_events.listen(Event::SCFightHpChg, [this](const msg::SCFightHpChg* hit) { onHit(*hit); });
    return true;
}

void BattleBossFace::giveUp()
{
    endBattle();
    engine::log("onclose boss-face");
}

void BattleBossFace::updateUI(const BattleInfo& info)
{
    root().plain("left_top.lab_name", info.bossBase.name);
    root().image("mid_top.head_bg.img", info.bossBase.portrait);
    m_bossId = info.bossUnit.id;
    m_left = m_atStart = StringUtil::ParseFloat(info.bossBase.leftHpPercent);
    updateHpBar();
    updateArmy(info);
}

// Between one and three rows count: no troops give 120, five troops give 220, and anything above
// eight gives 320.
float BattleBossFace::groupsHeight(size_t troops) const { return 20 + std::clamp(rowsOf(troops), 1.0f, 3.0f) * kButtonStep; }

void BattleBossFace::onHitPoints(const std::string& percent)
{
    m_left = StringUtil::ParseFloat(percent);
    if (m_left > 0) updateHpBar();
    else endBattle();
}

void BattleBossFace::onHit(const msg::SCFightHpChg& hit)
{
    if (hit.id() != m_bossId || hit.maxhp() < 1) return;
    // The hit carries what remains, so the loss is a running total and only its growth is
    // subtracted. Starting at 80, a boss at 900 of 1000 has lost 8; if 5 were already counted,
    // m_left drops by 3, even when the server has lowered it meanwhile.
    const float taken = m_atStart * (1 - static_cast<float>(hit.hp()) / static_cast<float>(hit.maxhp()));
    m_left = std::max(m_left - (taken - std::exchange(m_taken, taken)), 0.0f);
    updateHpBar();
}

void BattleBossFace::updateHpBar()
{
    constexpr float kHalfMarker = 12;
    const PanelPart blood = root().part("mid_top.blood_bg");
    blood.percent("bar_blood", m_left);
    blood.plain("bar_blood.lab_per", engine::format("%.2f%%", m_left));
    const engine::Node* bar = blood.node("bar_blood");
    if (engine::Node* marker = blood.node("bar_point"); bar && marker)
        marker->setPositionX(bar->position().x + bar->contentSize().width * m_left / 100 - kHalfMarker);
}

} // namespace varn
