#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "game/core/app/Upcalls.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/platform/DeviceTools.h"
#include "game/model/ShopmallModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/PaymentCSHelper.h"

#include <monument_shop.pb.h>
#include <payment_mail.pb.h>

namespace varn {

#define LIST "game/net/handlers/shop.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCMonthCardGet& message)
{
    if (message.daypay()) ResponderManager::dispatch(Event::MonthCardReceived);
}

static void handle(msg::SCMonthCardPanelRefresh&) { PaymentCSHelper::CSMonthCardPanel(SDKBridge::getAppId(), SDKBridge::getPlatfromId(), "localId"); }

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
    Upcalls::showTipAskModule(texts.getStr("tips_add_Actors"), engine::format(texts.getStr("tips_add_Actors_content"), amount), "", texts.getStr("ok"),
                              texts.getStr("cancel"), [] { BuildingCSHelper::CSBuildAllActors(); }, {});
}

} // namespace varn
