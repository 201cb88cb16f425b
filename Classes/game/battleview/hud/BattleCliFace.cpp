/*
 * Shows an attack on a base: updateUI fills in the defender, the loot, the percentage and the
 * army, and events then keep loot and progress current. Changes to gold, oil and steel pass
 * through setLoot, which stores and writes the amount in one step, so the kept count and the text
 * agree. Retreat goes through askToGiveUp of the base class, which calls giveUp here when it is
 * settled.
 */
#include "game/battleview/hud/BattleCliFace.h"

#include "engine/base/Director.h"
#include "engine/text/Label.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/server/BattleRealTimeData.h"
#include "game/battle/server/FightServer.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleManager.h"
#include "game/core/node/RichTextEx.h"

namespace varn {

bool BattleCliFace::initAttack(const std::string& layout)
{
    if (!initFace(layout, "txt_title_2")) return false;
    root().text("txt_title_res", "can_plunder_loot");
    root().text("node_res_4.txt_title_res", "may_be_obtained");
    root().title("btn_close", "retreat");
    root().click("btn_close", [this] { askToGiveUp(AskedBy::Tap); }, [this] { return m_taps.holds(); });

    m_events.listen(Event::BattleProgress, this, &BattleCliFace::doRealTimeData);
    m_events.listen(Event::BattleResourceGained, [this](int32_t currency, int32_t, int32_t left) { setLoot(currency, left); });
    // This event tells what was taken away, not what is left, so the new amount comes from the
    // kept count. Widening to 64 bits keeps the subtraction from overflowing before setLoot clamps
    // it.
    m_events.listen(Event::BattleResourceLost, [this](int32_t currency, int32_t amount) {
        if (const int32_t* loot = lootOf(currency)) setLoot(currency, int64_t{*loot} - amount);
    });
    return true;
}

void BattleCliFace::updateUI(const BattleInfo& info)
{
    updatePlayerInfo(info.defender);
    updateResourceInfo(info);
    showPercent("node_star.txt_count", info.base.percent);
    updateArmy(info);
}

void BattleCliFace::setEnableTouch(bool on) { engine::Director::instance().events().setTouchEnabled(on); }

void BattleCliFace::updatePlayerInfo(const BattleHumanInfo& defender)
{
    const PanelPart player = root().part("node_battle_player_item");
    const bool inLeague = !defender.unionName.empty();
    player.visible("have_guild", inLeague);
    player.visible("without_guild", !inLeague);
    player.plain("txt_level", std::to_string(defender.level));
    // The layout holds two sets of labels, with and without a guild. Only the visible set is
    // filled, and the guild's name exists in just one of them.
    const PanelPart words = player.part(inLeague ? "have_guild" : "without_guild");
    words.fitted("txt_playername", defender.name);
    words.plain("icon_honor.txt_num", std::to_string(defender.medal));
    if (inLeague) words.fitted("txt_guildname", defender.unionName);
}

// ---- Loot

void BattleCliFace::updateResourceInfo(const BattleInfo& info)
{
    setLoot(LootType::Gold, info.base.gold.left);
    setLoot(LootType::Oil, info.base.oil.left);
    setLoot(LootType::Steel, info.base.steel.left);
    root().visible("node_res_4", info.crystalReward > 0);
    // Ore is written directly, because lootOf covers only gold to steel and setLoot would ignore
    // it.
    root().visible("node_res_5", info.base.ore.left > 0);
    root().plain("node_res_5.txt_res", std::to_string(info.base.ore.left));
    if (info.invadeReward >= 1) showInvasionBonus(info.invadeReward);
}

// It takes the place of the loot's title.
void BattleCliFace::showInvasionBonus(int32_t percent)
{
    constexpr engine::Size kSize{400, 30};
    auto* title = root().find<engine::Label>("txt_title_res");
    if (!title) return;
    title->setVisible(false);
    auto* words = RichTextEx::create();
    words->setFitsContent(false);
    words->setContentSize(kSize);
    words->setPosition(title->position() + engine::Vec2(kSize.width / 2, 0));
    // The text takes the whole factor, not the bonus: 50 percent becomes 1.5. The 100.0 keeps the
    // division from dropping the fraction.
    const std::string text = LangManager::Instance()->getFormatStr("battle_res_get_addition", (percent + 100.0) / 100);
    DisplayUtil::ParseRichText(words, text, title->fontName(), title->fontSize());
    words->enableOutline(title->outlineColor(), title->outlineWidth());
    title->parent()->addChild(words);
}

int32_t* BattleCliFace::lootOf(int32_t currency)
{
    // The offset from gold is the index into m_loot, so the three currencies must stay consecutive
    // and in the order of the array.
    return currency >= LootType::Gold && currency <= LootType::Steel ? &m_loot[static_cast<size_t>(currency - LootType::Gold)] : nullptr;
}

// Clamped to what an int32_t can hold, and never below zero: losing 150 of 100 shows 0. The offset
// plus one picks the node, so gold goes to node_res_1.
void BattleCliFace::setLoot(int32_t currency, int64_t amount)
{
    int32_t* loot = lootOf(currency);
    if (!loot) return;
    *loot = static_cast<int32_t>(std::clamp<int64_t>(amount, 0, INT32_MAX));
    root().plain(engine::format("node_res_%d.txt_res", currency - LootType::Gold + 1), std::to_string(*loot));
}

// ---- Stars and retreat

void BattleCliFace::doRealTimeData(const BattleRealTimeData* data)
{
    constexpr int32_t kMostStars = 3;
    showPercent("node_star.txt_count", data->percent);
    // Progress may arrive many times with the same stars, so the animation plays only on a change.
    // A jump from one star to three plays star_3 alone.
    if (std::exchange(m_stars, data->stars) != data->stars && m_stars >= 1 && m_stars <= kMostStars)
        DisplayUtil::PlayNodeAnimationByName(root().node(), engine::format("star_%d", m_stars), false);
}

void BattleCliFace::giveUp()
{
    // The button goes first, so that it cannot ask for a second retreat while this one runs.
    root().visible("btn_close", false);
    BattleManager::Instance()->retreatBattle();
    if (FightServer* server = FightServer::Instance()) server->CSFightRetreat();
}

} // namespace varn
