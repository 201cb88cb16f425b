#include "game/league/chat/CDItem.h"

#include "game/config/ConstantsModel.h"
#include "game/core/base/TimeUtil.h"
#include "game/model/PlayerModel.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/CutText.h"

#include <league_events.pb.h>
#include <shared.pb.h>

#include <algorithm>

namespace varn {

namespace {

constexpr int64_t kSecond = 1000;

int32_t mostHelpers()
{
    constexpr int32_t kRow = 94;
    return constantOf(kRow);
}

} // namespace

bool CDItem::init()
{
    if (!loadLayout("csd/mainface/chat_item_guild_cd.csb")) return false;
    root().tap("btn_help", &CDItem::onBtnClick);
    return true;
}

void CDItem::setData(const HelpCall& call)
{
    constexpr int32_t kForResearch = 3;
    m_data = call;
    m_workLeft = lessened(call->buildingremaintime(), m_pGrid->age());
    m_passed.restart();
    ProcessManager::add(this);

    const int64_t self = PlayerModel::Instance()->getHuman().id();
    const char* asks = call->type() == kForResearch ? "league_cd_tech_name" : "league_cd_building_name";
    const PanelPart cell = root();
    cell.visible("btn_help", call->humanid() != self);
    cell.visible("txt_message_send", call->humanid() == self);
    cell.enabled("btn_help", std::ranges::count(call->helppersonid(), self) == 0);
    showCut(cell, "txt_playername", call->humanname());
    showCut(cell, "txt_desc", LangManager::Instance()->getFormatStr(asks, call->buildingname()));
    cell.plain("txt_num", engine::format("%d/%d", call->helpamount(), mostHelpers()));
    showTime();
}

void CDItem::showTime() { root().plain("txt_cd_time", TimeUtil::GetFormatStrOfSecondsChar(saturated(m_workLeft / kSecond))); }

void CDItem::process(float)
{
    const int64_t passed = m_passed.take();
    if (passed == 0) return;
    m_workLeft = lessened(m_workLeft, passed);
    showTime();
}

void CDItem::onBtnClick() { LeagueCSHelper::CSHelpSpeedUp(m_data->id()); }

} // namespace varn
