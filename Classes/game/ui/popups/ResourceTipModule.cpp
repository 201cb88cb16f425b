#include "game/ui/popups/ResourceTipModule.h"

#include "game/core/layer/ViewSizeManager.h"
#include "game/model/CurrencyModel.h"
#include "game/model/Income.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/PanelKit.h"

#include <shared.pb.h>
#include <shop.fwd.h>

namespace varn {

namespace {

int64_t inBunker(int32_t currency)
{
    const auto* bunker = dynamic_cast<BunkerData*>(MainCityModel::Instance()->getBuildingDataByType(BuildingType::Bunker));
    return bunker ? bunker->getResource(currency) : 0;
}

ResPair missingPower()
{
    return PlayerModel::Instance()->getCurrencyLackAmount(CurrencyType::Power, MainCityModel::Instance()->getResMax(CurrencyType::Power));
}

int32_t priceOf(const ResPair& missing) { return missing.amount > 0 ? CurrencyModel::Instance()->buyResDiamond({missing}) : 0; }

} // namespace

bool ResourceTipModule::init() { return loadLayout("ResourceTipModule", "csd/mainface/main_res_tips.csb"); }

void ResourceTipModule::updateView(int32_t currency)
{
    const PanelPart tip = content();
    const Income income = Income::of(currency);
    tip.text("txt_name", "currency_" + std::to_string(currency));
    tip.format("txt_output", "res_per_hour", income.total());
    tip.format("txt_output_1", "res_per_hour_main_city", income.city);
    if (currency == CurrencyType::Oil) tip.format("txt_output_2", "res_per_hour_land", income.landCount, income.land);
    tip.format("txt_output_3", "res_per_hour_statue", income.statues);
    tip.format("txt_output_4", "res_vipadd", income.ownVip, income.commonVip);
    tip.format("txt_output_5", "technologyAddNum", income.technology);
    tip.format("txt_output_6", "have_total_num", PlayerModel::Instance()->getStock(currency).value_or(0));
    tip.format("txt_output_7", "bunker_have_num", inBunker(currency));
    tip.format("txt_storage", "res_max", MainCityModel::Instance()->getResMax(currency));

    // The counter of gold is the first from the left.
    if (const engine::Node* ground = tip.node("bg"); ground && currency == CurrencyType::Gold)
        setPositionX(position().x + ground->contentSize().width / 2);
}

bool ResourcePowerTipModule::init()
{
    if (!loadLayout("CSResourcePowerTip", "csd/mainface/main_res_tips_power.csb")) return false;
    content().click("btn_buy", &ResourcePowerTipModule::onBuyPower, MsgId::CSExchangeResources, CurrencyType::Power);
    return true;
}

void ResourcePowerTipModule::show()
{
    TouchPopup::show();
    updateView();
    keepOnScreen();
}

// It stands above what was touched; near the screen's top it hangs as far below.
void ResourcePowerTipModule::keepOnScreen()
{
    constexpr float kMargin = 12;
    const engine::Node* ground = content().node("bg");
    if (!ground) return;
    const engine::Size screen = ViewSizeManager::Instance()->getDesignSize(), size = ground->contentSize();
    const engine::Vec2 corner = ground->toWorld(engine::Vec2(size.width, size.height));
    const float gap = corner.y - size.height - toWorld(engine::Vec2()).y;
    const engine::Vec2 shift(std::min(0.0f, screen.width - kMargin - corner.x), corner.y > screen.height ? -size.height - 2 * gap : 0);
    setPosition(position() + shift);
}

void ResourcePowerTipModule::updateView()
{
    constexpr int64_t kLastSecond = 1000;
    const msg::DHuman& human = PlayerModel::Instance()->getHuman();
    Income income = Income::of(CurrencyType::Power);
    if (human.timevipoverdue() < kLastSecond) income.ownVip = income.commonVip = 0;
    const int32_t price = priceOf(missingPower());

    const PanelPart tip = content();
    tip.text("txt_name", "currency_7");
    tip.format("txt_storage", "res_max", MainCityModel::Instance()->getResMax(CurrencyType::Power));
    tip.format("txt_vip", "res_vipadd", income.ownVip, income.commonVip);
    tip.format("txt_output", "res_per_hour", income.total());
    if (tip.optional("txt_output_1")) tip.format("txt_output_1", "res_per_hour_main_city", income.city);
    if (tip.optional("txt_output_3")) tip.format("txt_output_3", "res_per_hour_statue", income.statues);
    tip.format("txt_current", "current", human.power());
    tip.plain("txt_res", std::to_string(price));
    tip.visible("txt_res", price > 0);
    tip.visible("btn_buy", price > 0);
}

void ResourcePowerTipModule::onBuyPower()
{
    offerPower([popup = engine::WeakPtr<TouchPopup>(this)] {
        if (popup) popup->remove();
    });
}

void ResourcePowerTipModule::offerPower(std::function<void()> first)
{
    const ResPair missing = missingPower();
    if (missing.amount <= 0) return notify("tips_power_is_full");
    askSpend("tips_buy_power_title", "tips_buy_power_content", priceOf(missing), [missing, first = std::move(first)] {
        if (first) first();
        BuildingCSHelper::CSExchangeResources(missing.type, missing.amount, 0);
    });
}

} // namespace varn
