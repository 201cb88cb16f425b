#include "game/league/guild/GuildMsgTab.h"

#include "game/league/guild/GuildUtil.h"
#include "game/model/GuildModel.h"
#include "game/model/ModelEvents.h"
#include "game/net/Deeds.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/PanelKit.h"

#include <league.fwd.h>
#include <league.pb.h>
#include <shared.pb.h>

#include <algorithm>

namespace varn {

bool GuildInfoMemberApplyItem::init()
{
    if (!loadLayout("csd/guild/guild_item_todo.csb", {"size"})) return false;
    const auto rests = [this] { return (m_pGrid->m_taps.holds() && !m_data.getData()) || isUnderWay(MsgId::CSAgreeApply, m_shown.id()); };
    root().tapAlone("btn_yes", &GuildInfoMemberApplyItem::onGet, rests);
    root().tapAlone("btn_no", &GuildInfoMemberApplyItem::onRefuse, rests);
    root().tap("btn_info", &GuildInfoMemberApplyItem::onInfo, rests);
    for (const char* button : {"btn_yes", "btn_no", "btn_info"})
        DisplayUtil::AddTouchEventListener(
            m_pCSBNode, button, engine::whileAlive(this, [this](engine::Widget* touched, engine::TouchPhase phase) {
                if (phase == engine::TouchPhase::Began) m_data = m_shown;
                if (phase == engine::TouchPhase::Cancelled || !isTap(touched)) m_data = {};
            }));
    return true;
}

void GuildInfoMemberApplyItem::setData(const GuildMessagerData& record)
{
    const msg::DLeagueMessage& message = *record.getData();
    if (m_shown.getData() && m_shown.getData()->id() != message.id()) m_pGrid->m_taps.hold(TapGuard::Read);
    m_shown = record;
    GuildUtil::showPlayer(root(), message.localetype(), message.humanicon(), message.humanname(), message.humanlevel());
    showCut(root(), "txt_desc", message.leaguename());
    for (const char* button : {"btn_yes", "btn_no"}) root().visible(button, GuildUtil::isOfficer() || !GuildUtil::isInLeague());
}

void GuildInfoMemberApplyItem::answer(Request invitation, Request application)
{
    constexpr int32_t kInvitation = 1;
    const GuildMessagerData asked = std::exchange(m_data, {});
    if (!asked.getData()) return;
    const msg::DLeagueMessage& message = *asked.getData();
    (message.type() == kInvitation ? invitation : application)(message.id());
}

void GuildInfoMemberApplyItem::onGet() { answer(LeagueCSHelper::CSAgreeInvite, LeagueCSHelper::CSAgreeApply); }
void GuildInfoMemberApplyItem::onRefuse() { answer(LeagueCSHelper::CSRefuseInvite, LeagueCSHelper::CSRefuseApply); }

void GuildInfoMemberApplyItem::onInfo()
{
    const GuildMessagerData asked = std::exchange(m_data, {});
    if (!asked.getData()) return;
    const msg::DLeagueMessage& message = *asked.getData();
    msg::DLeagueMember sender;
    sender.set_id(message.humanid());
    sender.set_name(message.humanname());
    sender.set_exploit(message.leagueid());
    raiseMemberTapped(root(), GuildMemberData(sender));
}

PANEL(GuildMsgTab, "csd/guild/guild_todo_list.csb")
{
    m_list = makeFlowGrid<GuildMsgList>(listPlace());
    listen(Event::LeagueMessagesChanged, [this] { show(); });
}

bool GuildMsgTab::compairFunc(const GuildMessagerData& one, const GuildMessagerData& other)
{
    return one.getData()->createtime() > other.getData()->createtime();
}

void GuildMsgTab::updateView()
{
    std::vector<GuildMessagerData> messages;
    for (const auto& [id, message] : GuildModel::Instance()->getMsgInfos()) messages.emplace_back(*message);
    std::ranges::stable_sort(messages, compairFunc);
    if (m_list) m_list->setDatas(messages);
    content().text("txt_title_1", GuildUtil::isInLeague() ? "league_have_todo_content" : "league_not_todo_content");
    content().visible("txt_title_1", messages.empty());
}

} // namespace varn
