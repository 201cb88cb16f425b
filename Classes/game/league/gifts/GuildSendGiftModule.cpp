#include "game/league/gifts/GuildSendGiftModule.h"

#include "game/config/ModuleId.h"
#include "game/league/chat/GiveGiftItem.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/PresentCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/PanelKit.h"

#include <gifts.fwd.h>
#include <gifts.pb.h>
#include <shared.pb.h>

#include <algorithm>

namespace varn {

namespace {

constexpr const char *kAmount = "txt_title_1_0_0_0_0_0", *kTax = "txt_title_1_0", *kTotal = "txt_title_1_0_1";

struct Resource {
    const char* button;
    int32_t type;
    int64_t (msg::DHuman::*stock)() const;
};
struct Share {
    const char* button;
    int percent;
};
// clang-format off
constexpr Resource kResources[] = {
    {"btn_1", CurrencyType::Oil,     &msg::DHuman::oil},
    {"btn_2", CurrencyType::Gold,    &msg::DHuman::gold},
    {"btn_3", CurrencyType::Steel,   &msg::DHuman::steel},
    {"btn_4", CurrencyType::Crystal, &msg::DHuman::crystal},
    {"btn_5", CurrencyType::Diamond, &msg::DHuman::diamond},
};
constexpr Share kShares[] = {{"btn_max", 100}, {"btn_50", 50}, {"btn_25", 25}};
// clang-format on

int64_t percentRoundedUp(int64_t amount, int percent) { return (amount * percent + 99) / 100; }

// Disabled as the shown tab is: with its own picture for that, not greyed.
void showChosen(const PanelPart& part, const char* button, bool chosen)
{
    DisplayUtil::SetButtonEnabled(part.node(), button, !chosen, true);
}

} // namespace

MODULE(GuildSendGiftModule, ModuleId::GuildSendGift)
PANEL(GuildSendGiftModule, "csd/guild/guild_send_help.csb")
{
    bg.text("node_content.txt_title", "give_select_player");
    bindCloseButtons();
    content.click("btn_send", &GuildSendGiftModule::onBtn1, MsgId::CSSendPresent);
    for (const Share& share : kShares) content.click(share.button, [this, &share] { onBtnSelectResourceNum1(share.percent); });
    for (size_t i = 0; i < std::size(kResources); ++i) content.click(kResources[i].button, [this, i] { onBtnSelectResource(i); });
    for (const char* amount : {kAmount, kTax, kTotal}) content.plain(amount, {});
    listen(Event::SCGetPresentLimit, &GuildSendGiftModule::onLimits);
    listen(Event::PresentDelivered, [this](const msg::SCSendPresent*) { remove(); });
}

GuildSendGiftModule::Gift GuildSendGiftModule::giftOf(int32_t resourceType, int64_t limit, int percent, int64_t stock)
{
    const int taxPercent = resourceType == CurrencyType::Diamond ? 20 : 10;
    int64_t amount = percentRoundedUp(std::max<int64_t>(limit, 0), percent);
    if (amount + percentRoundedUp(amount, taxPercent) > stock) amount = std::max<int64_t>(stock, 0) * 100 / (100 + taxPercent);
    return {amount, percentRoundedUp(amount, taxPercent)};
}

void GuildSendGiftModule::setData(const msg::DLeagueMember& member)
{
    m_receiver = member.id();
    showCut(content(), "txt_content", member.name());
}

void GuildSendGiftModule::onLimits(const msg::SCGetPresentLimit* limits)
{
    m_limits.clear();
    for (const msg::DPresentResourceInfo& limit : limits->resources()) m_limits[limit.type()] = limit.remainamount();
    m_percent = kShares[0].percent;
    onBtnSelectResource(0);
}

void GuildSendGiftModule::onBtnSelectResource(size_t index)
{
    m_resource = index;
    for (const Resource& resource : kResources) showChosen(content(), resource.button, &resource == &kResources[index]);
    if (m_percent > 0) onBtnSelectResourceNum1(m_percent);
}

void GuildSendGiftModule::onBtnSelectResourceNum1(int percent)
{
    m_percent = percent;
    for (const Share& share : kShares) showChosen(content(), share.button, share.percent == percent);
    const Resource& resource = kResources[m_resource];
    const int32_t limit = m_limits[resource.type];
    m_gift = giftOf(resource.type, limit, percent, (PlayerModel::Instance()->getHuman().*resource.stock)());
    content().plain(kAmount, std::to_string(m_gift.amount));
    content().plain(kTax, std::to_string(m_gift.tax));
    content().plain(kTotal, std::to_string(m_gift.amount + m_gift.tax));
    if (limit <= 0) notify("give_limit");
}

void GuildSendGiftModule::onBtn1()
{
    if (m_gift.amount <= 0) return notify("guild_sign_has");
    PresentCSHelper::CSSendPresent(m_receiver, kResources[m_resource].type, saturated(m_gift.amount));
}

MODULE(GuildSendGiftOverModule, ModuleId::GuildSendGiftOver)
PANEL(GuildSendGiftOverModule, "csd/guild/guild_send_help_done.csb")
{
    bg.text("node_content.txt_title", "give_com");
    bindCloseButtons();
    content.click("btn_send", &GuildSendGiftOverModule::close);
    listen(Event::PresentDelivered, &GuildSendGiftOverModule::setData);
}

void GuildSendGiftOverModule::setData(const msg::SCSendPresent* reply)
{
    showCut(content(), "txt_title_2", reply->targetname());
    content().plain("txt_number", std::to_string(reply->resourceamount()));
    content().image("icon_res", giftIcon(reply->resourcetype()));
}

} // namespace varn
