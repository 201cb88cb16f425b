#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Format.h"
#include "game/config/ConstantsModel.h"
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
    if (message.daypay()) ResponderManager::dispatch(Event::MonthCardReceived);
}

static void handle(msg::SCMonthCardPanelRefresh&)
{
    PaymentCSHelper::CSMonthCardPanel(SDKBridge::getAppId(), SDKBridge::getPlatfromId(), "localId");
}

// ---- Goods shop and arena shop

static void handle(msg::SCShopInfo& message)
{
    ShopmallModel::Instance()->saveShopInfo(message);
    ShopmallModel::Instance()->saveItems(message.items());
}

static void handle(msg::SCArenaShopInfo& message)
{
    ShopmallModel::Instance()->saveShopArenaInfo(message);
    ShopmallModel::Instance()->saveItems(message.items());
}

static void handle(msg::SCBuyShopItem& message)
{
    if (message.result()) ShopmallModel::Instance()->updateItem(message.item());
}

static void handle(msg::SCBuyArenaShopItem& message)
{
    if (message.result()) ShopmallModel::Instance()->updateItem(message.item());
}

static void handle(msg::SCRefreshShop& message)
{
    ShopmallModel::Instance()->setRefreshAmount(message.refreshamount());
    ResponderManager::dispatch(Event::ShopRefreshed);
    ShopmallModel::Instance()->saveItems(message.items());
}

static void handle(msg::SCRefreshArenaShop& message)
{
    ShopmallModel::Instance()->setRefreshArenaAmount(message.refreshamount());
    ResponderManager::dispatch(Event::ShopRefreshed);
    ShopmallModel::Instance()->saveItems(message.items());
}

// ---- What filling all troop buildings costs

static void handle(msg::SCFuncNeedResource& message)
{
    constexpr int32_t kAddArmy = 6;
    if (message.functype() != kAddArmy) return;
    if (message.infos().empty() && !MainCityModel::Instance()->canAddArmy()) return;
    const int64_t amount = message.infos().empty() ? 0 : message.infos(0).amount();
    const LangManager& texts = *LangManager::Instance();
    Screens::get().showTipAskModule(texts.getStr("tips_add_Actors"), engine::format(texts.getStr("tips_add_Actors_content"), amount), "",
                                    texts.getStr("ok"), texts.getStr("cancel"), [] { BuildingCSHelper::CSBuildAllActors(); }, {});
}

// ---- What the player wanted costs more than he has

// Asks for it again, with diamonds for what is missing. The server numbers these functions; what they were asked
// for is what the screens have noted in the models.
static void repeatAsExchange(int32_t function)
{
    WorldModel& world = *WorldModel::Instance();
    const auto exchange = [function](const std::vector<int64_t>& parameters) { ResourceCSHelper::CSExchangeFunc(function, parameters); };
    switch (function) {
    case 6:
    case 14:
    case 30: exchange({}); break;
    case 8: world.doResExAttackFortress(world.getLastBattleCityId(), world.getLastBattleConquer()); break;
    case 9: world.doResExRevenge(); break;
    case 12: exchange({world.getLastCloudId()}); break;
    case 15: world.doResExInvasionFortress(world.getLastCloudId()); break;
    case 17: exchange({world.getLastBattleCityId()}); break;
    case 20: exchange({world.getLastClickCityId()}); break;
    case 21: exchange({0}); break;
    case 23: exchange({ShopmallModel::Instance()->getBuyIndex()}); break;
    case 24: exchange({PlayerModel::Instance()->getBuyingHeadImg()}); break;
    case 25: exchange({world.getCurMissionSn()}); break;
    case 26: exchange({world.getCurMissionSn(), world.getSweepNum()}); break;
    default: break;
    }
}

// The content names the functions that native code follows up; the others are the scripts'.
static void handle(msg::SCAlertNotEnoughCurrencys& message)
{
    std::vector<int32_t> native;
    ConstantsModel::Instance()->getConstantVecInt("SCAlertNotEnoughCurrencysCppTypes", native);
    if (std::find(native.begin(), native.end(), message.type()) == native.end()) return;
    std::vector<ResPair> missing;
    for (const msg::DCurrency& currency : message.currencys()) missing.push_back({currency.key(), saturated(currency.value())});
    Screens::get().showTipsTradeResModule(
        missing, [function = message.type()] { repeatAsExchange(function); }, {}, false);
}

} // namespace varn
