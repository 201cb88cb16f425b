// The bag, the rankings and the achievements.
#include "game/city/panels/bag/BagModule.h"
#include "game/city/panels/bag/BagUseModule.h"
#include "game/config/ModuleId.h"
#include "game/panels/rank/RankModule.h"
#include "game/model/AchievementModel.h"
#include "game/model/ItemModel.h"
#include "game/net/requests/RankCSHelper.h"
#include "game/panels/ItemTipsModule.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"

#include <bag.pb.h>
#include <rank.pb.h>
#include <tasks.pb.h>

namespace gallery {

using namespace varn;

namespace {

// Puts made-up items, rankings and achievements into the models and opens the panels that show
// them. In most exhibits the model is filled first, so that the panel finds its data as it opens;
// ranking() goes the other way and asks the server once the panel is up. Amounts at or beyond the
// 32-bit limit and long names show how the panels cope with too little room. The table at the end
// registers the exhibits.
constexpr int32_t kGoldCrate = 10001, kMost = 2'147'483'647;

// Without a template argument the panel comes back as a plain BaseUIModule, which is enough for
// opening it or adding a child. A panel of another class than the one asked for throws
// std::bad_cast.
template <class Panel = BaseUIModule>
Panel& open(ModuleType type)
{
    return dynamic_cast<Panel&>(*ModuleManager::Instance()->showModule(type));
}

void showFullBag()
{
    msg::SCItemChange change;
    for (const int32_t sn : {10001, 10002, 10003, 10004, 20001}) {
        msg::DItem& stack = *change.add_add();
        // Gives each stack an id of its own: 10001 becomes 910001, and 20001 becomes 920001.
        stack.set_itemid(900'000 + sn);
        stack.set_sn(sn);
        stack.set_num(sn == kGoldCrate ? kMost : 7);
    }
    ItemModel::Instance()->itemChange(change);
    open(ModuleId::Bag);
}

void showTip()
{
    ItemTipsModule* tip = ItemTipsModule::create();
    open(ModuleId::Bag).addChild(tip);
    // This amount does not fit into 32 bits, so it has to stay 64 bits wide on its way to the tip.
    tip->setData({ItemStruct::kCurrency, CurrencyType::Steel, 5'000'000'000});
}

std::function<void()> ranking(int32_t type)
{
    return [type] {
        open(ModuleId::Rank);
        RankCSHelper::CSRank(type);
    };
}

void showLongNames()
{
    msg::SCPlayerRank list;
    for (int32_t place = 1; place <= 6; ++place) {
        msg::DRankPlayer& player = *list.add_players();
        player.set_name("Wilhelmina Moorwater");
        // Odd places get league id 1 and even ones 0, while the league's name is set on all six.
        player.set_unionid(place % 2);
        player.set_unionname("Wardens of the West Wall");
        player.set_level(44 - place);
        player.set_viplevel(14 - 2 * place);
        player.set_medals(kMost / place);
        // Runs 2, 3, 1, 2, 3, 1 down the list, so each of the three values comes twice.
        player.set_upordown(place % 3 + 1);
        player.set_upordownrank(place * 7);
    }
    RankModel::Instance()->savePlayerLevelDatas(list.players());
    open<RankModule>(ModuleId::Rank).updateView(RankModule::Levels);
}

void showNobody()
{
    RankModel::Instance()->saveLeagueDatas(msg::SCLeagueRank());
    open<RankModule>(ModuleId::Rank).updateView(RankModule::Leagues);
}

void showLeagues()
{
    msg::SCLeagueRank list;
    for (int32_t place = 1; place <= 6; ++place) {
        msg::DLeague& league = *list.add_leagues();
        league.set_name("Wardens of the West Wall");
        // Runs from 30 down to 25, so the first league is full and the others have room.
        league.set_memberamount(31 - place);
        league.set_membertotalamount(30);
        league.set_powervalue(900'000 / place);
    }
    RankModel::Instance()->saveLeagueDatas(list);
    open<RankModule>(ModuleId::Rank).updateView(RankModule::Leagues);
}

void showAwards()
{
    msg::SCAchievementChange change;
    for (const int32_t sn : {1, 2}) {
        msg::DAchievement& award = *change.add_mod();
        award.set_confid(sn);
        award.set_propertyid(3);
        award.set_achieved(sn == 1);
        // The first award is achieved and has grade 3; the second is not, and has grade 2.
        award.set_grade(4 - sn);
        award.set_currentnum(5'000'000'000);
    }
    AchievementModel::Instance()->updateItems(change);
    open(ModuleId::Achievement);
}

// clang-format off
const Exhibits bag{
    {"bag_empty",       ModuleId::Bag,         [] { open<BagModule>(ModuleId::Bag).showTab(4); }},
    {"bag_full",        ModuleId::Bag,         showFullBag},
    {"bag_batch",       ModuleId::BagUse,      [] { open<BagUseModule>(ModuleId::BagUse).updateView(kGoldCrate, 0, kMost); }},
    {"item_tip",        ModuleId::Bag,         showTip},
    {"rank_levels",     ModuleId::Rank,        ranking(3), 0.5f},
    {"rank_empty",      ModuleId::Rank,        showNobody},
    {"rank_honour",     ModuleId::Rank,        ranking(1), 0.5f},
    {"rank_charm",      ModuleId::Rank,        ranking(4), 0.5f},
    {"rank_long_names", ModuleId::Rank,        showLongNames},
    {"rank_leagues",    ModuleId::Rank,        showLeagues},
    {"awards",          ModuleId::Achievement, showAwards},
};
// clang-format on

} // namespace

} // namespace gallery
