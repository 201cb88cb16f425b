#include "game/league/guild/GuildSignModule.h"

#include "game/config/ConfSignReward.h"
#include "game/config/ConfTotalSignReward.h"
#include "game/config/ModuleId.h"
#include "game/model/GuildModel.h"
#include "game/model/ModelEvents.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/panels/ItemUtil.h"
#include "game/panels/PanelEvents.h"
#include "game/ui/PanelKit.h"

#include <league.fwd.h>
#include <league.pb.h>

#include <algorithm>
#include <utility>

namespace varn {

namespace {

constexpr int32_t kBoxes = 3, kColumns = 4, kRowsInSight = 4;
constexpr engine::Size kDayCell{81, 81};

// As rewards number it elsewhere; these tables leave out steel. 0 for none.
int32_t currencyOf(int32_t code)
{
    constexpr int32_t kCrystal = 5, kPower = 6, kSeaGold = 119, kSeaOil = 120;
    if (code == kCrystal) return CurrencyType::Crystal;
    if (code == kPower) return CurrencyType::Power;
    const bool known = (code >= CurrencyType::ChargedDiamond && code <= CurrencyType::Oil) || code == kSeaGold || code == kSeaOil;
    return known ? code : 0;
}

template <class Row>
ItemStruct rewardOf(const Row& row)
{
    return {row.type, row.type == ItemStruct::kCurrency ? currencyOf(row.rewardType) : row.rewardType, row.count};
}

// Days and boxes have the same face.
void showReward(const PanelPart& face, const ItemStruct& reward, bool taken, bool due)
{
    const bool isCurrency = reward.kind == ItemStruct::kCurrency;
    face.plain("btn_1.txt_count", std::to_string(reward.count));
    face.visible("btn_1.icon_res", isCurrency);
    face.visible("btn_1.icon_item", !isCurrency);
    if (isCurrency) face.image("btn_1.icon_res", ItemUtil::getResIcon(ItemUtil::currencyOf(reward.id)));
    else face.image("btn_1.icon_item", itemIcon(reward.id));
    face.visible("btn_1", !taken);
    face.visible("icon_received", taken);
    face.visible("icon_frame", due && !taken);
}

void askForTip(ItemStruct reward) { ResponderManager::dispatch(Event::ItemTipAsked, &reward); }

std::string boxPath(int32_t box) { return engine::format("node_sign_box_%d", box); }
int32_t daysTaken(const msg::DLeagueSign& sign) { return std::max(sign.selfsignamount(), 1) - 1 + (sign.hassign() ? 1 : 0); }
int32_t rowsFor(int32_t days) { return days / kColumns + (days % kColumns > 0 ? 1 : 0); }

} // namespace

// ---- A day

bool GuildSignItem::init() { return loadLayout("csd/guild/guild_sign_item.csb"); }

bool GuildSignItem::isTaken() const
{
    const msg::DLeagueSign* sign = GuildModel::Instance()->getSignData();
    return sign && m_nIndex < daysTaken(*sign);
}

bool GuildSignItem::isDue() const
{
    const msg::DLeagueSign* sign = GuildModel::Instance()->getSignData();
    return sign && !sign->hassign() && m_nIndex + 1 == sign->selfsignamount();
}

void GuildSignItem::setData(const ItemStruct& reward)
{
    m_data = reward;
    showReward(root(), reward, isTaken(), isDue());
    if (isDue()) root().tap("size", LeagueCSHelper::CSLeagueSign, MsgId::CSLeagueSign);
    else root().tap("size", [reward] { askForTip(reward); });
}

// ---- The rules

bool GuildSignHelpModule::init()
{
    setEventSwallow(true);
    return loadLayout("CSGuildSignHelp", "csd/guild/guild_sign_tips.csb");
}

// ---- The panel

MODULE(GuildSignModule, ModuleId::GuildSign)

PANEL(GuildSignModule, "csd/common/PanelTemplateSmall_guild_sign.csb")
{
    m_days = makeRecycleGrid<GuildSignGrid>(content.find<engine::ScrollView>("scroll"), kDayCell, kColumns);
    content.text("txt_title", "guild_sign_title");
    root.click("panel_close_self", &GuildSignModule::close);
    content.click("btn_close", &GuildSignModule::close);
    content.click("btn_help", &GuildSignModule::onHelp);
    for (int32_t box = 1; box <= kBoxes; ++box) {
        content.click(boxPath(box) + ".size", LeagueCSHelper::CSObatainLeagueSign, MsgId::CSObatainLeagueSign, box);
        content.click(boxPath(box) + ".btn_1", [this, box] { onGetRewardTip(box); });
    }
    listen(Event::LeagueSignInChanged, &GuildSignModule::updateView);
    listen(Event::LeagueSignReceived, &GuildSignModule::updateView);
    listen(Event::ItemTipAsked, &GuildSignModule::showTip);
    updateView();
}

void GuildSignModule::updateView()
{
    const msg::DLeagueSign* sign = GuildModel::Instance()->getSignData();
    if (!sign) return;
    content().plain("txt_sign_day_num", std::to_string(daysTaken(*sign)));
    content().plain("txt_sign_human_num", std::to_string(sign->leaguesignamount()));
    updateBoxes(*sign);

    std::vector<ItemStruct> days;
    for (const auto& [sn, row] : ConfSignReward::m_rows)
        if (std::ssize(days) < sign->selfsigntotalamount()) days.push_back(rewardOf(row));
    if (m_days) m_days->setDatas(std::move(days));
    if (std::exchange(m_today, sign->selfsignamount()) != sign->selfsignamount()) updateScroll(*sign);
}

void GuildSignModule::updateBoxes(const msg::DLeagueSign& sign)
{
    const LangManager& texts = *LangManager::Instance();
    int32_t box = 0;
    for (const auto& [sn, row] : ConfTotalSignReward::m_rows) {
        const PanelPart face = content().part(boxPath(++box));
        face.plain("txt_sign_num", texts.getStr("guild_sign_people") + texts.getFormatStr("guild_sign_reward_content", row.needPeople));
        const bool taken = std::ranges::count(GuildModel::Instance()->getSignRewards(), sn) > 0;
        showReward(face, rewardOf(row), taken, sign.leaguesignamount() >= row.needPeople);
    }
}

// Today's row is the uppermost, as far as the end allows.
void GuildSignModule::updateScroll(const msg::DLeagueSign& sign)
{
    auto* scroll = content().find<engine::ScrollView>("scroll");
    const int32_t hidden = rowsFor(sign.selfsigntotalamount()) - kRowsInSight, above = rowsFor(sign.selfsignamount()) - 1;
    if (scroll) scroll->jumpToPercentVertical(hidden > 0 ? percentOf(above, hidden) : 100);
}

void GuildSignModule::onGetRewardTip(int32_t box)
{
    if (const auto* row = rowOf<ConfTotalSignReward>(box)) askForTip(rewardOf(*row));
}

void GuildSignModule::showTip(const ItemStruct* reward)
{
    if (!m_tip) {
        m_tip = ItemTipsModule::create();
        if (!m_tip) return;
        addChild(m_tip);
    }
    m_tip->show();
    m_tip->setData(*reward);
}

void GuildSignModule::onHelp() { TouchPopup::open<GuildSignHelpModule>(*this, toWorld({})); }

} // namespace varn
