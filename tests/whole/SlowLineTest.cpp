// On a slow line a player taps again, closes the panel and comes back while the server has not answered yet. What costs
// something is paid once, and its button is back afterwards.
//
// An entry is what he does from his city on, again and again; a button that rests, or is gone, he finds without effect.
#include "game/config/ModuleId.h"
#include "game/net/Deeds.h"
#include "game/ui/ModuleManager.h"
#include "tests/support/CityTest.h"

#include <bag.fwd.h>
#include <city.fwd.h>
#include <profile.fwd.h>
#include <shop.fwd.h>
#include <tech.fwd.h>
#include <vip.fwd.h>

using namespace varn;

namespace {

test::Base richBase()
{
    test::Base base;
    base.human =
        "level: 20 diamond: 50000 gold: 90000 oil: 90000 steel: 40000 crystal: 3000 power: 900 vipLevel: 3 timeVipOverdue: 864000000 "
        "zhanji: 5000";
    base.more = "items { itemId: 1 sn: 10002 num: 9 type: 1 }";
    base.add(1, 7, 26, 17).add(5, 3, 34, 26);
    return base;
}

class SlowLineTest;
struct Paid {
    const char* name;
    int request;
    void (*again)(SlowLineTest& player);
    bool endsOffer = false;
};

class SlowLineTest : public test::CityTest, public testing::WithParamInterface<Paid> {
public:
    SlowLineTest() : CityTest(richBase()) {}

    void open(ModuleType type) { EXPECT_TRUE(ModuleManager::Instance()->showModule(type)); }
    void openAt(int32_t building, const char* button) { useBuilding(building, button); }
    // What is there of it; nothing, if it is not.
    void touch(const std::string& what, const std::string& near = {})
    {
        step(30);
        engine::Node* node = near.empty() ? find(what) : Eyes::findNear(what, near);
        if (node) tapAt(Eyes::middleOf(node));
        step(10);
    }

protected:
    size_t timesSent(int id) const { return static_cast<size_t>(std::ranges::count(requests, id, &Request::id)); }
};

TEST_P(SlowLineTest, IsPaidOnce)
{
    const Paid& deed = GetParam();
    server.behave({.delay = 15'000});
    for (int tries = 0; tries < 3; ++tries) {
        deed.again(*this);
        EXPECT_TRUE(isUnderWay(deed.request));
        snapshot(std::string("waiting_") + deed.name);
        ModuleManager::Instance()->removeNormalModules();
    }
    const auto answered = [&] { return waitFor([&] { return !isUnderWay(deed.request); }, 20); };
    EXPECT_TRUE(answered());
    EXPECT_EQ(timesSent(deed.request), 1u);
    server.behave({});
    deed.again(*this);
    EXPECT_EQ(timesSent(deed.request), deed.endsOffer ? 1u : 2u) << "its button is back";
    ModuleManager::Instance()->removeNormalModules();
    EXPECT_TRUE(answered());
    visitor.wait(3); // until the figures have rolled
    expectServerAgrees();
}

const Paid kDeeds[] = {
    {"VipPoints", MsgId::CSBuyVipGrade,
     [](SlowLineTest& player) {
         player.open(ModuleId::VipGradeBuy);
         player.touch("btn_use", "VIP badge");
     }},
    {"VipTime", MsgId::CSBuyVipCard,
     [](SlowLineTest& player) {
         player.open(ModuleId::VipCardBuy);
         player.touch("btn_use");
     }},
    {"VipGift", MsgId::CSBuyVipGift,
     [](SlowLineTest& player) {
         player.open(ModuleId::Vip);
         player.touch("btn_buy");
         player.touch("btn_yes");
     },
     true},
    {"HeadPicture", MsgId::CSChangeImageId,
     [](SlowLineTest& player) {
         player.open(ModuleId::PlayerHeader);
         player.touch("btn_buy", "Admiral");
         player.touch("btn_yes");
     }},
    {"ShopRefresh", MsgId::CSRefreshShop,
     [](SlowLineTest& player) {
         player.open(ModuleId::Shop);
         player.touch("Refresh");
     }},
    {"BuildingLevel", MsgId::CSCompleteUpgradeBuilding,
     [](SlowLineTest& player) {
         player.openAt(BuildingType::Research, "btn_update");
         player.touch("btn_yes", "node_BuildingUpgradeBtn");
         player.touch("btn_yes", "Spend * diamonds*");
     }},
    {"MilitaryExperience", MsgId::CSAddMilitaryExp,
     [](SlowLineTest& player) {
         player.openAt(BuildingType::Research, "btn_tech");
         player.touch("Military");
         player.touch("btn_1", "Army's hit points*");
     }},
    {"Sale", MsgId::CSItemBagSell,
     [](SlowLineTest& player) {
         player.open(ModuleId::Bag);
         player.touch("btn_sell", "Crate of oil");
     }},
};

INSTANTIATE_TEST_SUITE_P(Deeds, SlowLineTest, testing::ValuesIn(kDeeds), [](const auto& each) { return std::string(each.param.name); });

} // namespace
