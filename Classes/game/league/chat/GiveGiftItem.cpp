#include "game/league/chat/GiveGiftItem.h"

#include "game/config/ConfConstants.h"
#include "game/core/base/StringUtil.h"
#include "game/model/CurrencyModel.h"
#include "game/model/SettingModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/PresentCSHelper.h"
#include "game/panels/ItemUtil.h"
#include "game/ui/CutText.h"
#include "game/ui/PanelKit.h"

#include <gifts.fwd.h>
#include <gifts.pb.h>

#include <cmath>

namespace varn {

namespace {

enum Status { Waiting = 1, Received = 3 };

int64_t latePrice(const msg::DPresent& gift)
{
    constexpr int32_t kPercentRow = 98;
    const ConfConstants* percent = rowOf<ConfConstants>(kPercentRow);
    const double worth = CurrencyModel::Instance()->convertDiamond(gift.resourcetype(), gift.resourceamount());
    return std::llround(std::ceil(worth * (percent ? StringUtil::ParseDouble(percent->value) : 0) / 100));
}

} // namespace

std::string giftIcon(int32_t resourceType)
{
    const int32_t currency = ItemUtil::currencyOf(resourceType);
    const bool ofTheSea = currency != resourceType;
    return ofTheSea || (currency >= CurrencyType::Diamond && currency <= CurrencyType::Crystal) ? currencyIcon(currency) : "";
}

bool GiveGiftItem::init() { return loadLayout("csd/mainface/chat_item_guild_resource.csb"); }

void GiveGiftItem::setData(const GiveGiftData& gift)
{
    m_data = gift;
    const msg::DPresent& present = *m_data.getData();
    const bool received = present.status() == Received;
    updateView();

    const PanelPart cell = root();
    cell.plain("txt_num_res", std::to_string(present.resourceamount()));
    cell.image("icon_res", giftIcon(present.resourcetype()));
    cell.text("txt_title", "gift_title");
    showCut(cell, "txt_send_player", LangManager::Instance()->getFormatStr("give_gift_player", present.sendername()));
    cell.tap("btn_receive", &GiveGiftItem::onBtnClick, MsgId::CSObtainPresent, present.id());
    cell.tap("btn_receive_out", &GiveGiftItem::onBtnOutClick, MsgId::CSObtainPresent, present.id());
    cell.purpose("btn_receive_out", [id = present.id()] { return SettingModel::Instance()->isConsumeConfirm() ? 0 : id; });
    cell.enabled("btn_receive", present.status() == Waiting);
    cell.enabled("btn_receive_out", !received);
    for (const char* button : {"btn_receive", "btn_receive_out"}) cell.title(button, received ? "already_get" : "get");
    for (const char* path : {"chat_guild_clock_1", "txt_title_receive", "txt_time_receive"}) cell.visible(path, !received);
}

// A gift whose two times are over stays a late one, with nothing left.
void GiveGiftItem::updateView()
{
    const bool free = m_data.freeTime.left() > 0;
    root().visible("btn_receive", free);
    root().visible("btn_receive_out", !free);
    root().text("txt_title_receive", free ? "league_gift_get_time" : "league_gift_get_out_time");
    const auto becomeLate = [this, free] {
        if (free) updateView();
    };
    countDown(root().node("txt_time_receive"), (free ? m_data.freeTime : m_data.lateTime).left(), {timeInWords, becomeLate});
}

bool GiveGiftItem::hasRoom() const
{
    const bool full = MainCityModel::Instance()->isResFull(m_data.getData()->resourcetype());
    if (full) notify("league_gift_not_get");
    return !full;
}

void GiveGiftItem::onBtnClick()
{
    if (hasRoom()) PresentCSHelper::CSObtainPresent(m_data.getData()->id());
}

void GiveGiftItem::onBtnOutClick()
{
    if (!hasRoom()) return;
    const msg::DPresent& gift = *m_data.getData();
    askSpend("league_gift_get_out_time_titel", "tips_complete_league_gift_content", latePrice(gift), [id = gift.id()] {
        PresentCSHelper::CSObtainPresent(id);
        ChatModel::Instance()->deleteInfo(id);
    });
}

} // namespace varn
