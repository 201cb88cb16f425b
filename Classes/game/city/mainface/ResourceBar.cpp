#include "game/city/mainface/ResourceBar.h"

#include "game/core/script/Cpp2LuaManager.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/popups/ResourceTipModule.h"

namespace varn {

namespace {

constexpr int32_t kStored[] = {CurrencyType::Gold, CurrencyType::Oil, CurrencyType::Steel, CurrencyType::Crystal};

int64_t stockOf(int32_t currency) { return PlayerModel::Instance()->getStock(currency).value_or(0); }
int64_t capacityOf(int32_t currency) { return MainCityModel::Instance()->getResMax(currency); }
engine::Vec2 onScreen(const engine::Node* node)
{
    return node && node->parent() ? node->parent()->toWorld(node->position()) : engine::Vec2();
}

void showStore(const PanelPart& row, int32_t currency, RunNumber& number)
{
    constexpr float kSeconds = 1;
    DisplayUtil::PauseNodeAnimation(row.node(), 0); // until something flies in
    number.SetRunTextString(row.node(), "txt_num", stockOf(currency));
    DisplayUtil::SetLoadingBarValueAnim(row.node(), "bar_1", percentOf(stockOf(currency), capacityOf(currency)), kSeconds);
}

// The scripts know each row's plus by a number of its own.
void askForMore(int32_t currency)
{
    const char* entry = currency == CurrencyType::Gold ? "9" : currency == CurrencyType::Steel ? "10" : "11";
    Cpp2LuaManager::Instance()->send2Lua(Cpp2LuaType::ResourceOffer, {{"enterType", entry}, {"currencyType", std::to_string(currency)}});
}

} // namespace

const char* ResourceBar::rowOf(int32_t currency)
{
    switch (currency) {
    case CurrencyType::ChargedDiamond:
    case CurrencyType::Diamond: return "node_main_res_item_diamond";
    case CurrencyType::Gold: return "node_2";
    case CurrencyType::Oil: return "node_1";
    case CurrencyType::Steel: return "node_3";
    case CurrencyType::Crystal: return "node_4";
    case CurrencyType::Power: return "node_main_res_item_power";
    default: return nullptr;
    }
}

void ResourceBar::bindTips(engine::Node& owner, const PanelPart& rows, const Gate& gate)
{
    const auto bind = [&](int32_t currency, const char* button, int32_t under) {
        const engine::WeakPtr<engine::Node> place = rows.part(rowOf(under)).node();
        rows.part(rowOf(currency)).click(button, [&owner, gate, currency, place] {
            if (gate && !gate()) return;
            if (auto* tip = TouchPopup::open<ResourceTipModule>(owner, onScreen(place))) tip->updateView(currency);
        });
    };
    for (const int32_t currency : kStored) bind(currency, "btn_1", currency);
    // The counter of power is the last, and a tip below it would leave the screen.
    if (rows.optional(rowOf(CurrencyType::Power))) bind(CurrencyType::Power, "btn_tips", CurrencyType::Crystal);
}

void ResourceBar::bindOffers(const PanelPart& rows)
{
    for (const int32_t currency : {CurrencyType::Gold, CurrencyType::Oil, CurrencyType::Steel})
        rows.part(rowOf(currency)).click("btn_2", [currency] { askForMore(currency); });
}

void ResourceBar::show(const PanelPart& rows)
{
    const std::pair<int32_t, RunNumber*> stores[] = {
        {CurrencyType::Gold, &m_gold}, {CurrencyType::Oil, &m_oil}, {CurrencyType::Steel, &m_steel}, {CurrencyType::Crystal, &m_crystal}};
    for (const auto& [currency, number] : stores) {
        const PanelPart row = rows.part(rowOf(currency));
        showStore(row, currency, *number);
        row.image("icon_res", currencyIcon(currency));
    }
    if (engine::Node* row = rows.optional(rowOf(CurrencyType::Diamond))) {
        m_diamonds.SetRunTextString(row, "txt_num", stockOf(CurrencyType::Diamond));
        DisplayUtil::PauseNodeAnimation(row, 0);
    }
    if (!rows.optional(rowOf(CurrencyType::Power))) return;
    const PanelPart power = rows.part(rowOf(CurrencyType::Power));
    showStore(power, CurrencyType::Power, m_power);
    power.visible("icon_plus", stockOf(CurrencyType::Power) < capacityOf(CurrencyType::Power));
}

void PowerGauge::show(const PanelPart& gauge, engine::Node* ring)
{
    constexpr const char* kAnimations[] = {
        "power_0_12", "power_12_24", "power_24_36", "power_36_50", "power_50_62", "power_62_74", "power_74_86", "power_86_100"};
    constexpr auto kSteps = std::ssize(kAnimations);
    const int64_t capacity = capacityOf(CurrencyType::Power);
    const int64_t percent = capacity > 0 ? std::max(saturated(stockOf(CurrencyType::Power)), 0) * int64_t{100} / capacity : 0;
    gauge.plain("txt_1", engine::format("%d%%", percent));
    DisplayUtil::PauseNodeAnimation(gauge.node(), 0);
    if (ring) DisplayUtil::PlayNodeAnimationByName(ring, kAnimations[std::min<int64_t>(percent * kSteps / 100, kSteps - 1)], true);
}

void PowerGauge::openTip(engine::Node& owner, const PanelPart& gauge)
{
    TouchPopup::open<ResourcePowerTipModule>(owner, onScreen(gauge.node("btn_power")));
}

} // namespace varn
