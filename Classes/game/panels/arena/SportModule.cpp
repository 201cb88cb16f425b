/*
 * Runs the classic arena's panel from one stored copy of the server's record. Showing the panel
 * asks for the record; onRecord stores it, starts the rest and redraws everything, while a
 * purchase changes only the challenge fields of the copy. The rest between fights then counts down
 * locally and decides whether the attack or the wait button shows. Until a first record has come,
 * the button handlers that need one do nothing.
 */
#include "game/panels/arena/SportModule.h"

#include "game/config/ConfArenaBox.h"
#include "game/config/ConfArenaList.h"
#include "game/config/ModuleId.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/ArenaCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/panels/FightChecks.h"

#include <arena.fwd.h>
#include <arena.pb.h>

namespace varn {

namespace {

constexpr int32_t kSeasonOpen = 1, kFirstTier = 1;

} // namespace

MODULE(SportModule, ModuleId::ClassicArena)
PANEL(SportModule, "csd/arena/arena_view.csb")
{
    bindCloseButtons();
    setTitle(LangManager::Instance()->getStr("arena_title"));
    content.text("battle_txt", "battle_arena_txt_0");
    content.text("btn_battle_report.txt_br", "battlearena_view_txt_2");
    content.text("btn_arena_rank.txt_ar", "rank_txt");
    content.click("btn_battle_attack", &SportModule::onSearchClick, isFightPrepared);
    content.click("btn_battle_wait", &SportModule::onClearTime, MsgId::CSClearChallengeCd);
    content.click("btn_arena_box", &SportModule::onGetBox, MsgId::CSGetBoxReward);
    content.click("btn_buy", &SportModule::onBuyBattleTime, MsgId::CSBuyChallengeTimes);
    content.click("btn_arena_rank", [] { ModuleManager::Instance()->showModule(ModuleId::ClassicArenaRank); });
    content.click("btn_battle_report", [] { ModuleManager::Instance()->showModule(ModuleId::ClassicArenaReport); });
    content.click("btn_help", [this] { showRules(*this, m_rules); });
    listen(Event::SCOpenArenaPanel, &SportModule::onRecord);
    listen(Event::SCBuyChallengeTimes, &SportModule::onBought);
    listen(Event::ArenaCoolDown, &SportModule::onRestChanged);
}

void SportModule::show()
{
    PanelModule::show();
    ArenaCSHelper::CSOpenArenaPanel();
}

// ---- What the server says

void SportModule::onRecord(const msg::SCOpenArenaPanel* record)
{
    // A copy of the panel's own, which outlives the message and which onBought may change. It must
    // be stored before onRestChanged, which returns early without a record.
    m_record = std::make_shared<msg::SCOpenArenaPanel>(*record);
    PlayerModel::Instance()->setMyArenaRank(record->rank());
    // Comes before updateView, because showButtons decides by m_rest.
    onRestChanged(record->challengecdlefttime());
    updateView();
}

void SportModule::onBought(const msg::SCBuyChallengeTimes* bought)
{
    // A purchase carries only its own three fields, so without a record there is nothing to put
    // them into.
    if (!m_record) return;
    m_record->set_leftchallengetimes(bought->leftchallengetimes());
    m_record->set_buychallengetimes(bought->buychallengetimes());
    // The cost is that of the next purchase, and onBuyBattleTime offers it from here.
    m_record->set_buychallengetimescost(bought->buychallengetimescost());
    showChallenges();
}

void SportModule::onRestChanged(int32_t seconds)
{
    if (!m_record) return;
    // Widened before multiplying: in 32 bits anything above 2147483 seconds would overflow as
    // milliseconds.
    m_rest = RunningTime(int64_t{seconds} * 1000);
    showRest();
}

// Needs m_record, as do the show methods it calls except showRest's countdown; onRecord has just
// set it.
void SportModule::updateView()
{
    const PanelPart view = content();
    view.plain("node_record.txt_record", std::to_string(m_record->score()));
    view.plain("node_rank.txt_rank", std::to_string(m_record->rank()));
    showTier(view, m_record->arenasn());
    showBox();
    showChallenges();
    showButtons();
}

void SportModule::showBox()
{
    const PanelPart view = content();
    const int32_t tier = m_record->arenasn(), boxes = m_record->boxnum();
    showCount(view.part("icon_notice"), boxes);
    // Hidden only when the player has neither a tier nor a box. With tier 3 and no box it is
    // arena_box_gray_3.png; with a box waiting, the picture comes from the row of that box,
    // whatever the tier.
    view.visible("img_box", tier > 0 || boxes > 0);
    if (boxes <= 0 && tier > 0) view.image("img_box", engine::format("arena_box_gray_%d.png", tier));
    if (boxes <= 0) return;
    if (const auto* box = firstRow<ConfArenaBox>([this](const ConfArenaBox& row) { return row.boxSn == m_record->boxid(); }))
        view.image("img_box", box->boxIcon);
}

void SportModule::showChallenges()
{
    content().plain("txt_challenge_num", engine::format("%d/%d", m_record->leftchallengetimes(), m_record->freechallengetimes()));
}

// Exactly one of the three shows: over when the season is not open, wait while it is open and the
// rest runs, attack when it is open and the rest has ended.
void SportModule::showButtons()
{
    const bool open = m_record->seasonstate() == kSeasonOpen, resting = m_rest.left() > 0;
    content().visible("btn_battle_over", !open);
    content().visible("btn_battle_wait", open && resting);
    content().visible("btn_battle_attack", open && !resting);
}

// Its 0 stands for a second before the buttons change.
void SportModule::showRest()
{
    // Once the countdown has ended, showButtons looks at m_rest again and lets the attack button
    // take the place of the wait button.
    const auto over = [this] { scheduleOnce([this](float) { showButtons(); }, 1, "restOver"); };
    countDown(content().node("btn_battle_wait.txt_battle_time"), m_rest.left(), {timeInWords, over});
}

// ---- Buttons

void SportModule::onSearchClick()
{
    // The panel may be gone by the time the player has answered, hence the weak pointer.
    confirmSuperWeapon([panel = engine::WeakPtr<SportModule>(this)] {
        if (panel) panel->searchEvent();
    });
}

void SportModule::searchEvent()
{
    if (!m_record) return;
    // Without a tier no opponent is asked for; the player is told the cups that the first tier
    // needs instead.
    if (m_record->arenasn() <= 0) {
        if (const auto* first = rowOf<ConfArenaList>(kFirstTier)) notify("arena_limit", first->cupMin);
        return;
    }
    ArenaCSHelper::CSArenaMatchPlayer();
}

void SportModule::onClearTime()
{
    if (!m_record || m_rest.left() <= 0) return;
    // The rest runs on while the question is open, so the condition reads m_rest anew each time
    // and does not rely on the check above.
    askOnlyWhile(engine::whileAlive(this, [this] { return m_rest.left() > 0; }),
                 askSpend("tips_arena_cleartime_title", "tips_arena_cleartime", m_record->challengecdclearcost(),
                          [] { ArenaCSHelper::CSClearChallengeCd(); }));
}

void SportModule::onGetBox()
{
    if (!m_record) return;
    if (m_record->boxnum() <= 0) notify("arena_get_box");
    ArenaCSHelper::CSGetBoxReward();
}

void SportModule::onBuyBattleTime()
{
    if (!m_record) return;
    // The server's limit is checked before the offer, so that no price is shown for a purchase
    // beyond it.
    if (m_record->buychallengetimes() >= m_record->buychallengetimesmax()) return notify("arena_buy_battleNum");
    offerChallenge(
        m_record->buychallengetimescost(), [] { ArenaCSHelper::CSBuyChallengeTimes(); },
        engine::whileAlive(this, [this] { return m_record->leftchallengetimes(); }));
}

} // namespace varn
