#include "game/panels/rank/RankTips.h"

#include "engine/base/Log.h"
#include "game/core/script/Cpp2LuaManager.h"
#include "game/panels/player/MailWriteModule.h"
#include "game/model/PlayerModel.h"
#include "game/model/WorldModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/FightCSHelper.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/panels/BaseViews.h"
#include "game/ui/ModuleManager.h"

#include <league.fwd.h>
#include <rank.pb.h>
#include <shared.pb.h>

namespace varn {

void RankTip::show()
{
    removeOneTouchEvent();
    addOneTouchEvent();
    setVisible(true);
}

void RankTip::remove()
{
    setVisible(false);
    removeOneTouchEvent();
}

bool RankInfoTipModule::init()
{
    if (!GameLayer::init()) return false;
    m_mainForm = addForm("RankInfoTipModule", "csd/panel/rank_tips_rank.csb");
    if (m_mainForm) m_arenaForm = addForm("CSRankArenaTip", "csd/panel/rank_tips_arena.csb");
    if (m_arenaForm) m_leagueForm = addForm("CSRankInfoGuildTip", "csd/panel/rank_tips_rank_guild.csb");
    if (!m_leagueForm) return false;
    bindActions({*this, m_mainForm});
    bindActions({*this, m_leagueForm});
    PanelPart(*this, m_leagueForm).click("node_content.btn_recruit", &RankInfoTipModule::onBtnRecruit, MsgId::CSInviteHuman, [this] {
        return m_playerId;
    });
    return true;
}

engine::Node* RankInfoTipModule::addForm(const char* name, const char* path)
{
    engine::Node* form = DisplayUtil::CsbnodeByName(path);
    if (!form) {
        engine::log("[%s] create csd node of %s failed!!!", name, path);
        return nullptr;
    }
    addChild(form);
    form->setVisible(false);
    PanelPart(*this, form).click("node_content.btn_info", &RankInfoTipModule::onBtnInfo);
    return form;
}

void RankInfoTipModule::bindActions(const PanelPart& form)
{
    form.click("node_content.btn_view", &RankInfoTipModule::onBtnCheck);
    form.click("node_content.btn_mail", &RankInfoTipModule::onBtnMail);
    form.click("node_content.btn_copy", &RankInfoTipModule::onBtnCopy);
    form.text("node_content.btn_mail.mail", "currency_21");
    form.title("node_content.btn_copy", "copy_name");
}

void RankInfoTipModule::show(const RankData& data, int kind)
{
    constexpr GuildJob kOwnJob = -1;
    show();
    m_playerId = data.player->id();
    m_playerName = data.player->name();
    const PlayerModel& self = *PlayerModel::Instance();
    const bool mayInvite = self.getHuman().unionid() > 0 && self.doJob1AndJob2(kOwnJob) && data.player->unionid() <= 0;
    if (m_arenaForm) m_arenaForm->setVisible(kind == InArena);
    if (m_mainForm) m_mainForm->setVisible(kind == InRanking && !mayInvite);
    if (m_leagueForm) m_leagueForm->setVisible(kind == InRanking && mayInvite);
}

void RankInfoTipModule::onBtnInfo()
{
    visitBase(m_playerId);
    remove();
}

void RankInfoTipModule::onBtnCheck()
{
    WorldModel::Instance()->journey().callOff();
    FightCSHelper::CSGetLastBattleReportView(m_playerId);
    remove();
}

void RankInfoTipModule::onBtnMail() { MailWriteModule::writeTo(m_playerId, m_playerName); }

void RankInfoTipModule::onBtnCopy()
{
    remove();
    Cpp2LuaManager::Instance()->send2Lua(RankTipCopied, {{"stringCopy", m_playerName}});
}

void RankInfoTipModule::onBtnRecruit()
{
    LeagueCSHelper::CSInviteHuman(m_playerId);
    remove();
}

void RankKeepTimeTipModule::show(int days)
{
    show();
    content().format("txt_time", "time_day_1", days);
}

bool RankRuleTips::init()
{
    if (!loadLayout("RankRuleTips", "csd/arena/arena_rank_tips.csb")) return false;
    content().text("txt_tips", "my_rank_help");
    root().click("panel_close_self", [this] { remove(); });
    return true;
}

} // namespace varn
