/*
 * Shows one call for help as a row: who asks, for what, how many have helped and the time left.
 * setData takes all of it from the event and the work that the call carries, and compares ids with
 * the player's own to choose what he can do.
 */
#include "game/league/chat/CDItem.h"

#include "game/config/ConstantsModel.h"
#include "game/model/PlayerModel.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/PanelKit.h"

#include <league.fwd.h>
#include <league.pb.h>

#include <algorithm>

namespace varn {

namespace {

int32_t mostHelpers()
{
    constexpr int32_t kRow = 94;
    return constantOf(kRow);
}

} // namespace

bool CDItem::init() { return loadLayout("csd/mainface/chat_item_guild_cd.csb"); }

void CDItem::setData(const HelpCall& data)
{
    constexpr int32_t kForResearch = 3;
    m_data = data;
    const msg::DLeagueEvent* call = data.event.get();
    const int64_t self = PlayerModel::Instance()->getHuman().id();
    const char* asks = call->type() == kForResearch ? "league_cd_tech_name" : "league_cd_building_name";
    const PanelPart cell = root();
    cell.tap("btn_help", LeagueCSHelper::CSHelpSpeedUp, MsgId::CSHelpSpeedUp, call->id());
    // The player's own call shows the sent note where others see the button; exactly one of the
    // two is visible.
    cell.visible("btn_help", call->humanid() != self);
    cell.visible("txt_message_send", call->humanid() == self);
    // A player who is already among the helpers still sees the button, but can't press it again.
    cell.enabled("btn_help", std::ranges::count(call->helppersonid(), self) == 0);
    showCut(cell, "txt_playername", call->humanname());
    showCut(cell, "txt_desc", LangManager::Instance()->getFormatStr(asks, call->buildingname()));
    cell.plain("txt_num", engine::format("%d/%d", call->helpamount(), mostHelpers()));
    countDown(cell.node("txt_cd_time"), data.work.left(), {.words = timeInWords});
}

} // namespace varn
