#include "game/panels/shop/ShopModule.h"

#include "game/config/ConfRefreshCost.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/ShopCSHelper.h"
#include "game/panels/arena/ArenaKit.h"
#include "game/ui/PanelKit.h"

#include <shared.pb.h>
#include <shop.fwd.h>
#include <shop.pb.h>

namespace varn {

namespace {

constexpr int32_t kPrivilegedVip = 3;

ShopmallModel& shop() { return *ShopmallModel::Instance(); }
const msg::DHuman& human() { return PlayerModel::Instance()->getHuman(); }

const ConfRefreshCost* priceOfNextRefresh(const msg::SCArenaShopInfo& info)
{
    return rowOf<ConfRefreshCost>(saturated(int64_t{info.refreshamount()} + 1));
}

} // namespace

// ---- Both

void GoodsModule::setUpGoods(int columns, const engine::Vec2& margin, int refresh)
{
    bindCloseButtons();
    const ShopItem* cell = ShopItem::create(nullptr);
    m_grid = makeRecycleGrid<ShopItem::Grid>(
        content().find<engine::ScrollView>("Scroll"), cell ? engine::Size(cell->getWidth(), cell->getHeight()) : engine::Size(), columns);
    m_grid->m_fStartX = margin.x;
    m_grid->m_fStartY = margin.y;
    content().click("btn_refresh", &GoodsModule::onrefresh, refresh);
    listen(Event::ShopGoodsChanged, [this] { updateView(); });
    listen(Event::ShopRefreshed, [this] { showTime(); });
    schedule([this](float) { tick(); }, "refreshTime", 1);
}

void GoodsModule::show()
{
    PanelOn::show();
    askForGoods();
}

void GoodsModule::updateView()
{
    if (!m_grid) return;
    showTime();
    std::vector<ShopItem::Goods> goods;
    for (const msg::DShopItemInfo* each : shop().getAllItem(kind())) goods.push_back(std::make_shared<msg::DShopItemInfo>(*each));
    content().visible("txt_nothing", goods.empty());
    m_grid->setDatas(std::move(goods));
}

void GoodsModule::showTime()
{
    if (const std::optional<int64_t> left = timeLeft()) content().plain("txt_refresh_time", clockTime(*left));
    showNumbers();
}

// When the time is over it asks every second, until the new goods are there.
void GoodsModule::tick()
{
    const std::optional<int64_t> left = timeLeft();
    if (!left) return;
    showTime();
    if (*left <= 0) askForGoods();
}

// ---- The shop

MODULE(ShopModule, ModuleId::Shop)
PANEL(ShopModule, "csd/panel/shopmall_view.csb")
{
    constexpr int kColumns = 3;
    setUpGoods(kColumns, {10, 50}, MsgId::CSRefreshShop);
    bg.text("node_content.txt_title", "shop_time_title");
    for (const char* path : {"title_refresh_num", "txt_refresh_num"}) content.visible(path, human().viplevel() >= kPrivilegedVip);
    showPrivileges();
    showNumbers();
}

void ShopModule::updateView()
{
    showPrivileges();
    GoodsModule::updateView();
}

void ShopModule::askForGoods() { ShopCSHelper::CSShopInfo(); }
void ShopModule::onrefresh() { ShopCSHelper::CSRefreshShop(); }
std::optional<int64_t> ShopModule::timeLeft() const { return shop().shopTimeLeft(); }

// Only a VIP is told the time.
void ShopModule::showPrivileges()
{
    constexpr int64_t kLastSecond = 1000;
    const PanelPart view = content();
    const bool privileged = human().viplevel() >= kPrivilegedVip && human().timevipoverdue() >= kLastSecond;
    view.visible("title_vip_tips", !privileged);
    for (const char* path : {"title_refresh_time", "txt_refresh_time"}) view.visible(path, privileged);
}

void ShopModule::showNumbers()
{
    const msg::SCShopInfo* info = shop().getShopInfo();
    if (!info) return;
    const PanelPart view = content();
    view.format("txt_refresh_num", "activity_refresh_amount", int64_t{info->maxrefreshamount()} - info->refreshamount(),
                info->maxrefreshamount());
    if (info->refreshinterval() != 0) view.bar("bar", *timeLeft(), info->refreshinterval());
}

// ---- The arena shop

MODULE(ShopArenaModule, ModuleId::ArenaShop)
PANEL(ShopArenaModule, "csd/battlearena/battlearena_shopmall_view.csb")
{
    constexpr int kColumns = 4;
    setUpGoods(kColumns, {10, 0}, MsgId::CSRefreshArenaShop);
    setTitle(LangManager::Instance()->getStr("arena_shop"));
    root.text("title_vip_tips", "battlearena_vip_txt");
    content.text("txt_res_num_0", "arena_honor");
    content.text("btn_refresh.Text_1", "refresh");
    content.visible("title_vip_tips", false);
    for (const char* path : {"title_refresh_num", "txt_num", "title_refresh_time", "txt_refresh_time"}) content.visible(path, true);
    content.percent("bar", 0);
    showArenaCoins(content);
    listen(Event::PlayerDataChanged, [this](int32_t changed) { showArenaCoins(this->content(), changed); });
}

void ShopArenaModule::askForGoods() { ShopCSHelper::CSArenaShopInfo(); }
std::optional<int64_t> ShopArenaModule::timeLeft() const { return shop().arenaShopTimeLeft(); }

void ShopArenaModule::showNumbers()
{
    const msg::SCArenaShopInfo* info = shop().getShopArenaInfo();
    if (const ConfRefreshCost* price = info ? priceOfNextRefresh(*info) : nullptr)
        content().plain("txt_num", std::to_string(price->needDiamond));
}

void ShopArenaModule::onrefresh()
{
    const msg::SCArenaShopInfo* info = shop().getShopArenaInfo();
    if (!info) return;
    if (info->refreshamount() >= info->maxrefreshamount()) return notify("refresh_shop_arena_num");
    const ConfRefreshCost* price = priceOfNextRefresh(*info);
    if (!price) return;
    // Others come by themselves when the time of these goods is over.
    askOnlyWhile([ends = timeLeft() > 0] { return !ends || shop().arenaShopTimeLeft() > 0; },
                 askSpend("tip_title", "refresh_shop_arena", price->needDiamond, [] { ShopCSHelper::CSRefreshArenaShop(); }));
}

} // namespace varn
