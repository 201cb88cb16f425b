/*
 * Runs the elite arena's main panel and the notice of a new top rank. Showing the panel tells the
 * server that the player enters, and the answers arrive as events: the matches fill rank, daily
 * reward and opponent slots, the challenge message fills the counter and keeps the numbers needed
 * for buying more. A tap on an opponent passes the checks in onSearchClick and searchEvent before
 * the server is asked for him. Nothing can be bought until the first challenge message has come.
 */
#include "game/panels/arena/BattleArenaModule.h"

#include "game/config/ConfArenaCombatCost.h"
#include "game/config/ModuleId.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/NarenaCSHelper.h"
#include "game/panels/BaseViews.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"
#include "game/panels/FightChecks.h"

#include <arena.fwd.h>
#include <arena.pb.h>
#include <shared.pb.h>

namespace varn {

namespace {

// The layout names its slots node_player_1 to node_player_5, so slots count from 1 and the
// message's matches from 0.
constexpr int kSlots = 5;

const msg::DHuman& human() { return PlayerModel::Instance()->getHuman(); }
std::string slotPath(int slot) { return engine::format("node_player_%d", slot); }

} // namespace

MODULE(BattleArenaModule, ModuleId::Arena)
PANEL(BattleArenaModule, "csd/battlearena/battlearena_view.csb")
{
    // The returned handler holds the module type by value, as it is called long after this body
    // has ended.
    const auto opens = [](ModuleType type) { return [type] { ModuleManager::Instance()->showModule(type); }; };
    bindCloseButtons();
    setTitle(LangManager::Instance()->getStr("battle_room_title2"));
    content.text("btn_reward.txt", "battlearena_view_txt_1");
    content.text("btn_report.txt", "battlearena_view_txt_2");
    content.text("btn_integral_reward.txt", "battlearena_view_txt_3");
    content.text("btn_shop.txt", "battlearena_view_txt_4");
    content.text("btn_rank.txt", "battlearena_view_txt_5");
    content.click("btn_reward", NarenaCSHelper::CSReceiveDaliyRankReward, MsgId::CSReceiveDaliyRankReward);
    content.click("btn_buy_attack_number", &BattleArenaModule::onBuyBattleTime, MsgId::CSBuyNArenaChallenge);
    content.click("btn_rank", opens(ModuleId::ArenaRank));
    content.click("btn_report", opens(ModuleId::ArenaReport));
    content.click("btn_shop", opens(ModuleId::ArenaShop));
    content.click("btn_help", [this] { showRules(*this, m_rules); });
    // The slots stay hidden until updateView has opponents to put in them.
    for (int slot = 1; slot <= kSlots; ++slot) content.visible(slotPath(slot), false);
    // Called once by hand, since the marks may already be in the model and ModulePrompted tells
    // only of later changes.
    showScoreMark();

    listen(Event::SCUpdateNArenaMatches, &BattleArenaModule::updateView);
    listen(Event::SCUpdateNArenaChallenge, &BattleArenaModule::showChallenges);
    listen(Event::ModulePrompted, &BattleArenaModule::showScoreMark);
    listen(Event::PlayerDataChanged, [this](int32_t changed) { showArenaCoins(this->content(), changed); });
}

void BattleArenaModule::show()
{
    PanelModule::show();
    NarenaCSHelper::CSEnterNArena();
}

// ---- What the server says

void BattleArenaModule::updateView(const msg::SCUpdateNArenaMatches* record)
{
    const PanelPart view = content();
    view.fitted("txt_player_name", human().name());
    view.format("txt_player_level", "level_char", human().level());
    view.plain("txt_rank_number", std::to_string(record->rankindex()));
    showArenaCoins(view);
    updateRankReward(*record);
    // With 3 matches, slots 1 to 3 take matches 0 to 2, and slots 4 and 5 are hidden. The second
    // size check keeps matches(slot - 1) from reading past the end.
    for (int slot = 1; slot <= kSlots; ++slot) {
        view.visible(slotPath(slot), slot <= record->matches_size());
        if (slot <= record->matches_size()) showOpponent(view.part(slotPath(slot)), record->matches(slot - 1));
    }
    view.visible("txt_nothing", record->matches().empty());
}

void BattleArenaModule::updateRankReward(const msg::SCUpdateNArenaMatches& record)
{
    constexpr int32_t kResearchPoints = 9;
    // A currency that the server does not list is shown as 0. Should one be listed twice, the
    // later amount counts.
    int32_t coins = 0, points = 0;
    for (const msg::NArenaItem& item : record.rankitems()) {
        if (item.type() == CurrencyType::Challenge) coins = item.amount();
        if (item.type() == kResearchPoints) points = item.amount();
    }
    content().enabled("btn_reward", record.hasreward());
    content().plain("txt_res_reward_num_1", std::to_string(coins));
    content().plain("txt_res_reward_num_2", std::to_string(points));
}

void BattleArenaModule::showOpponent(const PanelPart& slot, const msg::NArenaPlayer& opponent)
{
    slot.format("txt_rank_num", "arena_level_txt2", opponent.index());
    const PanelPart card = slot.part("node_content");
    card.fitted("txt_name", opponent.name());
    card.plain("txt_level", engine::format("Lv.%d", opponent.level()));
    card.image("img_photo", headImage(opponent.icon(), "mainui_photo_%d.png"));
    card.image("img_flag", countryFlag(opponent.locale()));
    // The list may hold the player himself; his card then shows neither the attack button nor the
    // area to tap.
    for (const char* path : {"btn_attack", "touch_size"}) card.visible(path, opponent.humanid() != human().id());
    // The id is copied into the handler, because the message that the opponent belongs to need not
    // last until the tap.
    card.click("touch_size", [this, id = opponent.humanid()] { onSearchClick(id); });
}

void BattleArenaModule::showChallenges(const msg::SCUpdateNArenaChallenge* record)
{
    // Both are kept for onBuyBattleTime: the first picks the price, the second tells the offer how
    // many challenges are left.
    m_boughtToday = record->refreshcount();
    m_left = record->challengecount();
    content().plain("txt_attack_num", engine::format("%d/%d", record->challengecount(), record->maxchallengecount()));
}

void BattleArenaModule::showScoreMark()
{
    constexpr int32_t kScoreRewards = 13;
    const auto* marks = PlayerModel::Instance()->getGameDatas(ModuleId::Arena);
    // Without data for this module the mark is left as it is. With data, a missing entry counts as
    // no reward waiting, the same as 0.
    if (!marks) return;
    const auto waiting = marks->m_mapDatas.find(kScoreRewards);
    content().visible("btn_integral_reward.icon_notice", waiting != marks->m_mapDatas.end() && waiting->second > 0);
}

// ---- Buttons

void BattleArenaModule::onSearchClick(int64_t humanId)
{
    // The answer may come after the panel has closed, so the callback holds it weakly and then
    // does nothing.
    confirmSuperWeapon([panel = engine::WeakPtr<BattleArenaModule>(this), humanId] {
        if (panel) panel->searchEvent(humanId);
    });
}

void BattleArenaModule::searchEvent(int64_t humanId)
{
    // Holds just the id, so the request does not depend on this panel still being there.
    awaitBase([humanId] { NarenaCSHelper::CSViewNArenaChallengeHuman(humanId); });
}

void BattleArenaModule::onBuyBattleTime()
{
    constexpr int32_t kDearest = 30;
    // Empty until the server has told the count, which is not the same as 0 bought: guessing 0
    // would offer the first price to someone who has already paid it.
    if (!m_boughtToday) return;
    // The row is that of the next purchase, and the price stops rising at row 30: 0 bought gives
    // row 1, 29 gives row 30, and 45 gives row 30 too. Taking the minimum before adding 1 also
    // keeps a huge count from overflowing. Without a row nothing is offered.
    if (const auto* price = rowOf<ConfArenaCombatCost>(std::min(*m_boughtToday, kDearest - 1) + 1))
        offerChallenge(
            price->needDiamond, [] { NarenaCSHelper::CSBuyNArenaChallenge(true); }, engine::whileAlive(this, [this] { return m_left; }));
}

// ---- The notice

MODULE(BattleArenaRankNoticeModule, ModuleId::ArenaRankNotice)
PANEL(BattleArenaRankNoticeModule, "csd/battlearena/battlearena_rank_change_notice.csb")
{
    bindCloseButtons();
    bg.text("node_content.txt_title", "arena_rank_notice_title");
    content.click("btn_yes", &BattleArenaRankNoticeModule::remove);
    listen(Event::SCNArenaTopRankReward, &BattleArenaRankNoticeModule::updateView);
}

void BattleArenaRankNoticeModule::updateView(const msg::SCNArenaTopRankReward* reward)
{
    holdTaps();
    const PanelPart view = content();
    view.plain("txt_rank_1", std::to_string(reward->historytoprank()));
    view.plain("txt_rank_2", std::to_string(reward->nowrank()));
    // The places gained, as a lower number is a better rank: from 120 to 95 gives 25. One side is
    // widened first, so that the subtraction is done in 64 bits.
    view.plain("txt_rank_3", std::to_string(int64_t{reward->historytoprank()} - reward->nowrank()));
    view.plain("txt_res_reward", std::to_string(reward->rewardamount()));
    MainCityModel::setupResIcon(view.node(), "img_res", reward->rewardtype());
}

} // namespace varn
