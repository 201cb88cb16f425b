#include "game/battleview/hud/BattleReportFace.h"

#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleExit.h"
#include "game/battleview/control/BattleManager.h"
#include "game/config/ConfFightReportSpeed.h"
#include "game/config/ModuleId.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PlayerMarks.h"

#include <battle_events.pb.h>

namespace varn {

namespace {

// The last argument of the controller's start().
enum ReplayMode { Plain = 0, Tutorial = 1, Nameless = 2 };

void showPlayer(const PanelPart& side, const msg::DBattleReportHumanInfo& player)
{
    side.plain("lv", engine::format("lv.%d", player.level()));
    side.fitted("name", player.name());
    const LangManager& texts = *LangManager::Instance();
    side.fitted("guild", player.unionname().empty() ? texts.getStr("no_guild") : texts.getFormatStr("guild_name_is", player.unionname()));
    if (!player.has_localetype()) return;
    const std::string& locale = player.localetype();
    side.visible("countryflag", !locale.empty());
    if (!locale.empty()) side.image("countryflag", countryFlag(locale));
}

} // namespace

bool BattleReportFace::init()
{
    if (!initCsb("csd/battle/battle_replay_view")) return false;
    root().click("right_bottom.btn_return", &BattleReportFace::onBtnBack);
    root().click("mid_bottom.btn_speed", &BattleReportFace::onBtnSpeedUp);
    root().click("mid_bottom.btn_play", &BattleReportFace::onBtnPlay);
    root().text("right_bottom.btn_return.txt", "exit_playback");
    for (const char* part : {"mid_top", "mid_bottom", "right_bottom"}) root().visible(part, false);
    showPaused();
    showSpeed();

    m_events.listen(Event::BattleBegins, this, &BattleReportFace::onBattleBegins);
    m_events.listen(Event::BattleResultArrived, this, &BattleReportFace::onBtnBack);
    scheduleUpdate();
    return true;
}

void BattleReportFace::onBattleBegins(int32_t mode, const msg::SCFightBegin* message)
{
    setView(*message);
    root().visible("right_bottom", true);
    if (mode != Plain && mode != Tutorial && mode != Nameless) return;
    if (mode != Plain) root().visible("mid_top", false);
    root().visible("mid_bottom", mode != Tutorial);
    if (mode == Tutorial) return;
    DisplayUtil::PauseNodeAnimation(root().node(), 0);
    root().visible("node_end", false);
}

void BattleReportFace::setView(const msg::SCFightBegin& message)
{
    const bool known = message.has_attacker() && message.has_defencer();
    root().visible("mid_top", known);
    if (!known) return;
    root().text("mid_top.middle.str", engine::format("battle_type_%d", message.type()));
    showPlayer(root().part("mid_top.left"), message.attacker());
    showPlayer(root().part("mid_top.right"), message.defencer());
}

void BattleReportFace::showPaused()
{
    const bool paused = BattleManager::Instance()->pause().isHeldBy(BattlePause::By::Player);
    root().visible("mid_bottom.btn_play.play", !paused);
    root().visible("mid_bottom.btn_play.pause", paused);
}

void BattleReportFace::showSpeed()
{
    if (const auto* row = rowOf<ConfFightReportSpeed>(m_speedStep)) root().image("mid_bottom.btn_speed.img", row->txt);
}

void BattleReportFace::onBtnPlay()
{
    BattlePause& pause = BattleManager::Instance()->pause();
    pause.hold(BattlePause::By::Player, !pause.isHeldBy(BattlePause::By::Player));
    showPaused();
}

void BattleReportFace::onBtnSpeedUp()
{
    if (!rowOf<ConfFightReportSpeed>(++m_speedStep)) m_speedStep = 1;
    showSpeed();
    if (const auto* row = rowOf<ConfFightReportSpeed>(m_speedStep))
        BattleManager::Instance()->setPlaySpeed(static_cast<float>(row->speed) / 10);
}

void BattleReportFace::onBtnBack()
{
    BaseUIModule* screen = ModuleManager::Instance()->getModule(ModuleId::BattleReport);
    if (screen && screen->leave()) leaveBattle(*this, BattleExit::FromReplay);
}

} // namespace varn
