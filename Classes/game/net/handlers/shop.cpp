/*
 * Stores what the shops, the month card and the VIP gift answer, and asks the player before
 * resources or diamonds are spent. The goods shop and the arena shop take the same steps through
 * ShopmallModel, told apart by their Shop value. The two questions at the end keep their request
 * in a callback, so nothing is sent until he agrees. For a refused wish the place and its defender
 * are noted when the dialog opens and checked again when he pays.
 */
#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Format.h"
#include "game/config/ConstantsModel.h"
#include "game/config/PaidFunction.h"
#include "game/core/layer/Screens.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/platform/DeviceTools.h"
#include "game/model/PlayerModel.h"
#include "game/model/ShopmallModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/PaymentCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"

#include <msgCpp.pb.h>

#include <algorithm>

namespace varn {

#define LIST "game/net/handlers/shop.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCMonthCardGet& message)
{
    // Without daypay the answer is passed over in silence.
    if (message.daypay()) ResponderManager::dispatch(Event::MonthCardReceived);
}

static void handle(msg::SCMonthCardPanelRefresh&)
{
    // The message brings nothing that is used here; it makes the client ask for the panel's data
    // anew.
    PaymentCSHelper::CSMonthCardPanel(SDKBridge::getAppId(), SDKBridge::getPlatfromId(), "localId");
}

// Of the gift for the level that he has now.
static void handle(msg::SCCanBuyVipGift& message)
{
    // Stores the level whose gift is bought, or 0 while it can still be bought: at VIP level 5 a
    // false canbuy stores 5. The event below uses the VipLevel bit though the level itself has not
    // changed, so that the panels showing it look again.
    ShopmallModel::Instance()->setBoughtVipGift(message.canbuy() ? 0 : PlayerModel::Instance()->getHuman().viplevel());
    ResponderManager::dispatch(Event::PlayerDataChanged, PlayerPart::VipLevel);
}

// ---- Goods shop and arena shop

static void handle(msg::SCShopInfo& message)
{
    ShopmallModel::Instance()->saveShopInfo(message);
    ShopmallModel::Instance()->saveItems(Shop::Goods, message.items());
}

static void handle(msg::SCArenaShopInfo& message)
{
    ShopmallModel::Instance()->saveShopArenaInfo(message);
    ShopmallModel::Instance()->saveItems(Shop::Arena, message.items());
}

static void handle(msg::SCBuyShopItem& message)
{
    // Replaces the one item that was bought; after a failed purchase the shop stays as it was.
    if (message.result()) ShopmallModel::Instance()->updateItem(Shop::Goods, message.item());
}

static void handle(msg::SCBuyArenaShopItem& message)
{
    if (message.result()) ShopmallModel::Instance()->updateItem(Shop::Arena, message.item());
}

static void handle(msg::SCRefreshShop& message)
{
    // The event goes out between the two steps: its listeners can read the new refresh count,
    // while the items are saved after it.
    ShopmallModel::Instance()->setRefreshAmount(message.refreshamount());
    ResponderManager::dispatch(Event::ShopRefreshed);
    ShopmallModel::Instance()->saveItems(Shop::Goods, message.items());
}

static void handle(msg::SCRefreshArenaShop& message)
{
    ShopmallModel::Instance()->setRefreshArenaAmount(message.refreshamount());
    ResponderManager::dispatch(Event::ShopRefreshed);
    ShopmallModel::Instance()->saveItems(Shop::Arena, message.items());
}

// ---- What filling all troop buildings costs

static void handle(msg::SCFuncNeedResource& message)
{
    if (message.functype() != PaidFunction::TrainAll) return;
    // No price and no room for troops means nothing to ask. No price but room still asks, with 0
    // as the price.
    if (message.infos().empty() && !MainCityModel::Instance()->canAddArmy()) return;
    // Amounts of 300 and 50 become "300 oil, 50 steel" if those are the names of their types; the
    // comma is left out as long as the text is empty.
    std::string prices;
    for (const msg::DResourceInfo& info : message.infos())
        prices += engine::format("%s%d %s", prices.empty() ? "" : ", ", info.amount(), MainCityModel::getResName(info.type()));
    if (prices.empty()) prices = "0";
    // A text may name the first amount alone.
    const int64_t amount = message.infos().empty() ? 0 : message.infos(0).amount();
    const LangManager& texts = *LangManager::Instance();
    Screens::get().showTipAskModule(texts.getStr("tips_add_Actors"), texts.getFormatStr("tips_add_Actors_content", amount, prices), "",
                                    texts.getStr("ok"), texts.getStr("cancel"), [] { BuildingCSHelper::CSBuildAllActors(); }, {});
}

// ---- What the player wanted costs more than he has

namespace {

bool isAboutPlace(int32_t function)
{
    // For these three the first parameter is a place on the map.
    return function == PaidFunction::Attack || function == PaidFunction::Invade || function == PaidFunction::BreakFree;
}

// Asks for it again, with diamonds for what is missing. On the map the camera goes there first.
void repeatAsExchange(int32_t function, const std::vector<int64_t>& parameters)
{
    WorldModel& world = *WorldModel::Instance();
    // Attack parameters of 42 and 1 mean place 42 and its lord; 42 alone means no lord. An attack
    // without parameters has no place to go to and ends in the plain exchange below.
    if (function == PaidFunction::Attack && !parameters.empty())
        world.doResExAttackFortress(static_cast<int32_t>(parameters[0]), parameters.size() > 1 && parameters[1] != 0);
    else if (function == PaidFunction::Revenge) world.doResExRevenge();
    else ResourceCSHelper::CSExchangeFunc(function, parameters);
}

// What the scripts have noted before they asked in their own way, for a server that doesn't say what it refuses.
std::vector<int64_t> notedFor(int32_t function)
{
    // Used only when the server sent no parameters. Other functions get an empty list, and the
    // exchange is then asked for without any.
    if (function == PaidFunction::BreakFree) return {WorldModel::Instance()->getLastClickCityId()};
    if (function == PaidFunction::TakesZero) return {0};
    return {};
}

} // namespace

// The content names the functions that native code follows up; the others are the scripts'.
static void handle(msg::SCAlertNotEnoughCurrencys& message)
{
    std::vector<int32_t> native;
    ConstantsModel::Instance()->getConstantVecInt("SCAlertNotEnoughCurrencysCppTypes", native);
    // The list comes from the constants, so a type has to be added there before anything below
    // runs for it.
    if (std::find(native.begin(), native.end(), message.type()) == native.end()) return;
    std::vector<ResPair> missing;
    for (const msg::DCurrency& currency : message.currencys()) missing.push_back({currency.key(), saturated(currency.value())});
    std::vector<int64_t> parameters(message.params().begin(), message.params().end());
    if (parameters.empty()) parameters = notedFor(message.type());
    // The place is kNone for functions that are not about one, and also when no parameter is
    // known, so parameters[0] is never read from an empty list.
    const int32_t place = isAboutPlace(message.type()) && !parameters.empty() ? static_cast<int32_t>(parameters[0]) : WorldModel::kNone;
    const bool lord = parameters.size() > 1 && parameters[1] != 0;
    // Whoever lives there now is noted, since the base may change hands while the dialog is open.
    // The payment goes ahead only if checkDefender still agrees with it.
    const int64_t defender = WorldModel::Instance()->defenderAt(place, lord);
    // Everything is captured by value, because the callback runs after this handler has returned
    // and the message may be gone.
    const auto pay = [function = message.type(), parameters, place, lord, defender] {
        if (WorldModel::Instance()->checkDefender(defender, place, lord)) repeatAsExchange(function, parameters);
    };
    Screens::get().showTipsTradeResModule(missing, pay, {}, false);
}

} // namespace varn
