// Statues, VIP, and the player's own panels.
#include "game/config/ModuleId.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ItemModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/panels/PanelEvents.h"
#include "game/panels/player/PlayerInfoModule.h"
#include "game/city/panels/statue/StatuePanel.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"

#include <bag.pb.h>
#include <shared.pb.h>

namespace gallery {

using namespace varn;

namespace {

// Builds a static table of exhibits, each with a name, a module type and a function that opens a
// panel in a chosen state. Most of these functions put data into the shared item, player or statue
// records first and open the panel afterwards, because that is when it reads them. The statue and
// VIP level exhibits put the record back once the panel is open. Items and the VIP time stay in
// the models, so statues_without_metal stands before the exhibits that hand out metal.
constexpr int32_t kMost = 2'147'483'647, kBronze = 50001, kSilver = 50002, kDayCard = 50021;
constexpr int32_t kSilverChampion = 452002, kItsFirstEffect = 9;

BaseUIModule& open(ModuleType type) { return *ModuleManager::Instance()->showModule(type); }

// Adds a stack only if the bag has no item of this sn. Showing an exhibit again therefore adds no
// second stack, and an amount that is already there stays as it is, whatever count says.
void give(int32_t sn, int32_t count)
{
    if (ItemModel::Instance()->getItemBySnId(sn)) return;
    msg::SCItemChange change;
    msg::DItem& stack = *change.add_add();
    // The sn moved up by 900'000 serves as the item's own id, so different sns get different ids:
    // 50001 becomes 950001.
    stack.set_itemid(900'000 + sn);
    stack.set_sn(sn);
    stack.set_num(count);
    ItemModel::Instance()->itemChange(change);
}

// The panels draw themselves when they open; the other exhibits find the records as they were.
template <class Record, class Change>
void openWith(ModuleType type, Record& record, Change change)
{
    // A full copy and not a reference, since change writes into record itself. What the panel
    // reads after open has returned is the old record again.
    const Record before = record;
    change(record);
    open(type);
    record = before;
}

// ---- Statues

std::function<void()> statuesOfTab(int tab)
{
    return [tab] {
        give(kBronze, kMost);
        give(kSilver, 5);
        // The cast to a reference throws std::bad_cast for a module without tabs, so a wrong type
        // shows at once.
        dynamic_cast<BaseTabsUIModule&>(open(ModuleId::StatueBuild)).showTab(tab);
    };
}

// Puts the same finished choice of monument and effect into either panel. statue_done and
// statue_without_plinth open the same panel and differ only in mayBePlaced.
std::function<void()> statueIn(ModuleType panel, bool mayBePlaced)
{
    // The factory is looked up when the exhibit is shown. The table itself is built during static
    // initialization, before main has started a game.
    return [=] {
        openWith(panel, needed(Statues::factory()), [=](TitaniumData& smelter) {
            smelter.monumentId = kSilverChampion;
            smelter.attributeId = kItsFirstEffect;
            smelter.place = mayBePlaced;
        });
    };
}

// ---- VIP

std::function<void()> vipOf(int32_t level, int32_t points)
{
    return [=] {
        openWith(ModuleId::Vip, PlayerModel::Instance()->getMutableHuman(), [=](msg::DHuman& human) {
            human.set_viplevel(level);
            human.set_vipgrade(points);
        });
    };
}

void showCards()
{
    give(kDayCard, 1);
    msg::DHuman time;
    // Larger than 32 bits can hold, so the panel has to carry the time in 64 bits all the way.
    time.set_timevipoverdue(5'000'000'000);
    PlayerModel::Instance()->changeHuman(time);
    open(ModuleId::VipCardBuy);
}

// ---- Cards

void showOwnCard()
{
    open(ModuleId::PlayerInfo);
    // Sent after the panel is open, so that it reaches whatever the panel listens with by then.
    ResponderManager::dispatch(Event::OwnCardAsked);
}

void showLongCard()
{
    // This owner goes straight to the panel and not into PlayerModel, so the player's own record
    // needs no restoring.
    msg::DHuman owner;
    owner.set_name("Wilhelmina Moorwater");
    owner.set_unionname("Wardens of the West Wall");
    owner.set_imageid(1010);
    owner.set_localetype("sv_SE");
    owner.set_level(60);
    owner.set_expcur(5'000'000'000);
    owner.set_viplevel(12);
    owner.set_medals(kMost);
    owner.set_combatpower(kMost);
    // 2'147'483'647 / 100 is 21'474'836, still eight digits wide.
    owner.set_threestaramount(kMost / 100);
    auto& card = dynamic_cast<PlayerInfoModule&>(open(ModuleId::PlayerInfo));
    card.updateOtherPlayerView();
    card.updateUserInfo(owner);
}

// clang-format off
const Exhibits player{
    {"statues_without_metal", ModuleId::StatueBuild,   [] { open(ModuleId::StatueBuild); }},
    {"statues_attack",        ModuleId::StatueBuild,   statuesOfTab(2)},
    {"statues_resources",     ModuleId::StatueBuild,   statuesOfTab(3)},
    {"statues_tactics",       ModuleId::StatueBuild,   statuesOfTab(4)},
    {"statue_waiting",        ModuleId::StatueWait,    statueIn(ModuleId::StatueWait, false)},
    {"statue_done",           ModuleId::StatuePlace,   statueIn(ModuleId::StatuePlace, true)},
    {"statue_without_plinth", ModuleId::StatuePlace,   statueIn(ModuleId::StatuePlace, false)},
    {"vip_beginner",          ModuleId::Vip,           vipOf(0, 10)},
    {"vip_points",            ModuleId::VipGradeBuy,   [] { open(ModuleId::VipGradeBuy); }},
    {"vip_time",              ModuleId::VipCardBuy,    showCards},
    {"vip_tenth",             ModuleId::Vip,           vipOf(10, 11'000)},
    {"vip_highest",           ModuleId::Vip,           vipOf(15, kMost)},
    {"vip_daily_points",      ModuleId::VipGrowth,     [] { open(ModuleId::VipGrowth); }},
    {"gift_pack",             ModuleId::ChargeGift,    [] { open(ModuleId::ChargeGift); }},
    {"gift_pack_none",        ModuleId::ChargeGift,    [] { open(ModuleId::ChargeGift); ResponderManager::dispatch(Event::ChargeGiftAsked, 1); }},
    {"card_own",              ModuleId::PlayerInfo,    showOwnCard},
    {"card_long_names",       ModuleId::PlayerInfo,    showLongCard},
    {"card_pictures",         ModuleId::PlayerHeader,  [] { open(ModuleId::PlayerHeader); }},
    {"card_settings",         ModuleId::PlayerSetting, [] { open(ModuleId::PlayerSetting); }},
};
// clang-format on

} // namespace

} // namespace gallery
