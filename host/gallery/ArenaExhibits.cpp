// Both arenas, both shops and daily activity: as the local server fills them, and with what it seldom says.
#include "game/config/ModuleId.h"
#include "game/model/RewardModel.h"
#include "game/model/ShopmallModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/panels/arena/ArenaKit.h"
#include "game/panels/shop/ShopItem.h"
#include "game/ui/ModuleManager.h"
#include "game/model/PlayerModel.h"
#include "host/gallery/Exhibits.h"

#include <arena.pb.h>
#include <shared.pb.h>
#include <tasks.pb.h>

namespace gallery {

using namespace varn;

namespace {

constexpr int32_t kMost = 2'147'483'647, kLines = 9;
constexpr const char* kLongName = "Wilhelmina Moorwater";
constexpr float kAnswered = 0.3f, kSettled = 0.6f;

// Opens the panel, and goes on when the server has answered it.
Exhibit exhibit(const char* name, ModuleType type, std::function<void()> then = nullptr)
{
    const auto show = [type, then] {
        BaseUIModule* panel = ModuleManager::Instance()->showModule(type);
        if (panel && then) panel->scheduleOnce([then](float) { then(); }, kAnswered, "exhibit");
    };
    return {name, type, show, kSettled};
}

template <class Tip, ModuleType kPanel>
void showRulesOver()
{
    engine::WeakPtr<Tip> tip;
    showRules(*ModuleManager::Instance()->getModule(kPanel), tip);
}

// ---- The classic arena

std::function<void()> standing(int32_t tier, int32_t cups, int32_t rest, bool open)
{
    return [=] {
        msg::SCOpenArenaPanel record;
        record.set_arenasn(tier);
        record.set_score(cups);
        record.set_rank(1204);
        record.set_freechallengetimes(5);
        record.set_challengecdlefttime(rest);
        record.set_seasonstate(open);
        ResponderManager::dispatch(Event::SCOpenArenaPanel, &record);
    };
}

std::function<void()> tierOf(int32_t tier, int32_t players)
{
    return [=] {
        msg::SCArenaRankList list;
        list.set_arenasn(tier);
        list.set_bestscore(players > 0 ? kMost : 0);
        for (int32_t place = 1; place <= players; ++place) {
            msg::DArenaRankPlayer& player = *list.add_players();
            player.set_name(kLongName);
            player.set_level(60 - place);
            player.set_score(9'999'999 / place);
            player.set_titlesn(place % 3);
        }
        ResponderManager::dispatch(Event::SCArenaRankList, &list);
    };
}

template <class Report>
void fillReports(google::protobuf::RepeatedPtrField<Report>& reports, int32_t type)
{
    int64_t age = 4000;
    for (int32_t line = 0; line < kLines; ++line, age *= 11) {
        Report& report = *reports.Add();
        const int32_t stars = line % 4;
        report.set_reporttype(type);
        report.set_oppohumanname(line == 1 ? kLongName : "Nadia Flint");
        report.set_oppohumanlevel(12 + line);
        report.set_oppohumanicon(1001 + line % 7);
        report.set_starlevel(stars);
        report.set_starpercent(stars * 30 + 10);
        report.set_win((stars > 0) == (type == 1));
        report.set_scorechange(report.win() ? 10 + line : -15);
        report.set_time(age);
    }
}

void showReports()
{
    msg::SCArenaLogList list;
    fillReports(*list.mutable_logs(), 1);
    ResponderManager::dispatch(Event::SCArenaLogList, &list);
}

// ---- The elite arena

void fillLadder(google::protobuf::RepeatedPtrField<msg::NArenaPlayer>& players, int32_t count)
{
    for (int32_t place = 1; place <= count; ++place) {
        msg::NArenaPlayer& player = *players.Add();
        player.set_index(place);
        player.set_humanid(place == 2 ? PlayerModel::Instance()->getHuman().id() : place);
        player.set_name(kLongName);
        player.set_leaguename(place % 2 ? "Wardens of the West Wall" : "");
        player.set_level(60 - place);
        player.set_viplevel(14 - place);
        player.set_icon(1000 + place);
        player.set_titlesn(place % 3);
    }
}

std::function<void()> opponents(int32_t count)
{
    return [count] {
        msg::SCUpdateNArenaMatches record;
        record.set_rankindex(count > 0 ? 2 : 1);
        fillLadder(*record.mutable_matches(), count);
        ResponderManager::dispatch(Event::SCUpdateNArenaMatches, &record);
    };
}

std::function<void()> ladderOf(int32_t count)
{
    return [count] {
        msg::SCNArenaRank list;
        fillLadder(*list.mutable_players(), count);
        ResponderManager::dispatch(Event::SCNArenaRank, &list);
    };
}

void showDefences()
{
    msg::SCNArenaReport list;
    fillReports(*list.mutable_reports(), 2);
    ResponderManager::dispatch(Event::SCNArenaReport, &list);
}

void showBestRank()
{
    msg::SCNArenaTopRankReward reward;
    reward.set_historytoprank(1200);
    reward.set_nowrank(85);
    reward.set_rewardtype(CurrencyType::Diamond);
    reward.set_rewardamount(3345);
    ModuleManager::Instance()->showModule(ModuleId::ArenaRankNotice);
    ResponderManager::dispatch(Event::SCNArenaTopRankReward, &reward);
}

// ---- Shops

void showSoldAndDear()
{
    RecordList<msg::DShopItemInfo> goods;
    for (const msg::DShopItemInfo* each : ShopmallModel::Instance()->getAllItem(Shop::Goods)) {
        msg::DShopItemInfo& copy = *goods.Add() = *each;
        copy.set_buyed(goods.size() % 3 == 1);
        if (goods.size() % 3 == 2) copy.set_buycost(9'999'999);
    }
    ShopmallModel::Instance()->saveItems(Shop::Goods, goods);
}

void showNoGoods()
{
    for (const Shop shop : {Shop::Goods, Shop::Arena}) ShopmallModel::Instance()->saveItems(shop, {});
}

void showBuying()
{
    RecordList<msg::DShopItemInfo> goods;
    msg::DShopItemInfo& dear = *goods.Add();
    dear.set_itemsn(40001);
    dear.set_itemnum(250);
    dear.set_buyresource(CurrencyType::Steel);
    dear.set_buycost(kMost);
    ShopmallModel::Instance()->saveItems(Shop::Goods, goods);
    dynamic_cast<ShopBuyModule&>(*ModuleManager::Instance()->showModule(ModuleId::ShopBuy))
        .updateView(std::make_shared<msg::DShopItemInfo>(dear));
}

// ---- Daily activity

void showBusyDay()
{
    msg::SCLivenessList list;
    list.set_amount(50);
    list.add_receivedrewarditems(1);
    for (int32_t sn = 1; sn <= kLines; ++sn) {
        msg::DLiveness& quest = *list.add_quests();
        quest.set_id(sn);
        quest.set_totalamount(4);
        quest.set_currentamount(sn % 2 ? 4 : sn / 3);
        quest.set_received(sn > 3 && sn % 2);
    }
    RewardModel::Instance()->saveLivenessInfo(list);
    ResponderManager::dispatch(Event::LivenessAmountChanged);
}

// clang-format off
const Exhibits arenas{
    exhibit("arena",                 ModuleId::ClassicArena),
    exhibit("arena_rules",           ModuleId::ClassicArena,       showRulesOver<ArenaTipModule, ModuleId::ClassicArena>),
    exhibit("arena_resting",         ModuleId::ClassicArena,       standing(4, 9'999'999, 272, true)),
    exhibit("arena_closed",          ModuleId::ClassicArena,       standing(0, 85, 0, false)),
    exhibit("arena_rank",            ModuleId::ClassicArenaRank),
    exhibit("arena_rank_long",       ModuleId::ClassicArenaRank,   tierOf(4, kLines)),
    exhibit("arena_rank_empty",      ModuleId::ClassicArenaRank,   tierOf(0, 0)),
    exhibit("arena_reports",         ModuleId::ClassicArenaReport, showReports),
    exhibit("arena_reports_empty",   ModuleId::ClassicArenaReport),
    exhibit("elite_arena",           ModuleId::Arena),
    exhibit("elite_rules",           ModuleId::Arena,              showRulesOver<BattleArenaTipModule, ModuleId::Arena>),
    exhibit("elite_top",             ModuleId::Arena,              opponents(6)),
    exhibit("elite_empty",           ModuleId::Arena,              opponents(0)),
    exhibit("elite_rank",            ModuleId::ArenaRank),
    exhibit("elite_rank_long",       ModuleId::ArenaRank,          ladderOf(kLines)),
    exhibit("elite_rank_empty",      ModuleId::ArenaRank,          ladderOf(0)),
    exhibit("elite_reports",         ModuleId::ArenaReport,        showDefences),
    exhibit("elite_reports_empty",   ModuleId::ArenaReport),
    {"elite_best_rank",              ModuleId::ArenaRankNotice,    showBestRank},
    exhibit("shop",                  ModuleId::Shop),
    exhibit("shop_sold_and_dear",    ModuleId::Shop,               showSoldAndDear),
    exhibit("shop_empty",            ModuleId::Shop,               showNoGoods),
    {"shop_buy_dear",                ModuleId::ShopBuy,            showBuying},
    exhibit("arena_shop",            ModuleId::ArenaShop),
    exhibit("arena_shop_empty",      ModuleId::ArenaShop,          showNoGoods),
    exhibit("daily",                 ModuleId::Liveness),
    exhibit("daily_busy",            ModuleId::Liveness,           showBusyDay),
};
// clang-format on

} // namespace

} // namespace gallery
