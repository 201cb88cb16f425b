// The bag, skins and the shops.
#include "game/config/ConfShopItem.h"
#include "tests/support/WatchedScreens.h"
#include "game/model/ItemModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/ShopModel.h"
#include "game/model/ShopmallModel.h"
#include "game/model/SkinModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "tests/support/MessageTest.h"

#include <army.fwd.h>
#include <army.pb.h>
#include <bag.pb.h>
#include <city.pb.h>
#include <shop.pb.h>

using namespace varn;
using test::EventLog;
using Ids = std::vector<int>;

// Checks the bag, the skins and the shops, by server messages as well as by direct calls, and
// looks at both listeners: EventLog for the C++ side and a small script for Lua. The script,
// installed before each test, keeps what it hears in the global table told, which the tests then
// examine with run. The models are singletons and a test's steps build on each other, so the
// expected counts follow from all messages before them. Config rows come first, since types,
// order, icons and limits are looked up there.
class ItemModelsTest : public test::MessageTest {
protected:
    void SetUp() override
    {
        MessageTest::SetUp();
        // told has two uses: bag changes are appended as "type: keys", and skin events are stored
        // under their own name. keys sorts the names because pairs visits a table in no fixed
        // order.
        run(R"(
            told = {}
            function keys(t) local all = {} for k in pairs(t) do all[#all + 1] = tostring(k) end table.sort(all) return table.concat(all, ' ') end
            events = varn.ScriptEventManager:Instance()
            events:setEventName('CPP_2_LUA', function(q) told[#told + 1] = q.type .. ': ' .. keys(q.data) end)
            for _, name in ipairs({ 'init', 'update', 'batchUpdate', 'reset' }) do events:setEventName('SkinModel_' .. name, function(q) told[name] = q end) end
        )");
    }
    static ItemModel& bag() { return *ItemModel::Instance(); }
    static SkinModel& skins() { return *SkinModel::Instance(); }

    test::WatchedScreens screens;
};

TEST_F(ItemModelsTest, TheBagFollowsEveryChange)
{
    tables(
        "ConfItem = { { sn = 10, label = 1 }, { sn = 20, label = 2, type2 = 4 }, { sn = 20001, label = 2 } }, ConfBagDraworder = { { sn = 10, draworder = 5 }, { sn = 20, draworder = 1 } }");
    // Item id 1 comes twice and the first entry stays, so the stacks are 3 and 4 of sn 10. With
    // true the count stops at the first stack, 3; with false it is the sum, 7.
    bag().saveItems(
        test::messageOf<msg::SCItemChange>("add { itemId: 1 sn: 10 num: 3 } add { itemId: 1 sn: 20 } add { itemId: 2 sn: 10 num: 4 }")
            .add());
    EXPECT_EQ(bag().getItemNumBySnId(10, true), 3);
    EXPECT_EQ(bag().getItemNumBySnId(10, false), 7);
    EXPECT_EQ(bag().getSeparItemnumBySnId(10), 2);

    // Kept through all the changes below, to show that a stack is updated in place and pointers to
    // it stay good while it is in the bag.
    const msg::DItem* first = bag().getItem(1);
    EventLog events({Event::BagChanged});
    // Each case starts from the bag the last one left. Adding a held id changes no count but marks
    // its 9 as new. Raising that stack from 3 to 5 sets the mark to the gain, 2, and lowering it
    // to 4 leaves the mark alone. The later stack of 6 makes it 2 + 6 = 8. An unknown id in mod is
    // not stored, though scripts are told its sn; an unknown id in del gives them nothing, but the
    // C++ event still comes.
    const struct {
        const char* change;
        int count, marked;
        const char* told;
    } cases[] = {
        {"add { itemId: 1 sn: 10 num: 9 }", 7, 9, "20: 10"}, // held already, yet new to the player
        {"mod { itemId: 1 sn: 10 num: 5 bind: 1 }", 9, 2, "20: 10"},
        {"mod { itemId: 1 sn: 10 num: 4 } mod { itemId: 9 sn: 30 num: 1 }", 8, 2, "20: 10 30"},
        {"del: 2 del: 3", 4, 2, "20: 10"},
        {"add { itemId: 3 sn: 10 num: 6 }", 10, 8, "20: 10"}, // an id that went before it came
        {"del: 77", 10, 8, "nil"},
    };
    for (const auto& each : cases) {
        receive<msg::SCItemChange>(each.change);
        EXPECT_EQ(events.take(), Ids{Event::BagChanged}) << each.change;
        EXPECT_EQ(bag().getItemNumBySnId(10, false), each.count) << each.change;
        EXPECT_EQ(bag().getNewItemNumByType(1), each.marked) << each.change;
        run(std::string("assert(tostring(told[1]) == '") + each.told + "', told[1]) told = {}");
    }

    // bind was in the second change and is not taken over, so it does not appear here.
    EXPECT_EQ(first->ShortDebugString(), "sn: 10 num: 4 itemId: 1") << "only its count changes";
    receive<msg::SCItemChange>(
        "del: 1 add { itemId: 5 sn: 20 num: 1 } add { itemId: 6 sn: 20001 num: 1 unitID: 8589934592 } add { itemId: 7 sn: 20008 num: 1 }");
    events.take();
    // Nothing new is of type 0, so nothing is cleared and no event is sent, although one was asked
    // for.
    bag().clearNewItemByType(0, true);
    EXPECT_TRUE(events.take().empty());
    bag().clearNewItemByType(1, true);
    EXPECT_EQ(events.take(), Ids{Event::BagChanged});
    EXPECT_EQ(bag().getNewItemNumByType(1), 0);
    // Items 5 and 6 have label 2. Item 7 has no config row and so counts for no type.
    EXPECT_EQ(bag().getNewItemNumByType(2), 2);

    using Items = ItemModel::Items;
    // Sorted by draworder and not by id: sn 20 has 1 and sn 10 has 5, so item 5 comes before item
    // 3.
    EXPECT_EQ(bag().getSparItems(), (Items{bag().getItem(5), bag().getItem(3)}));
    EXPECT_EQ(bag().getSpeedBuildItems(), Items{bag().getItem(6)});
    EXPECT_EQ(bag().getHeartencItems(), Items{bag().getItem(5)});
    EXPECT_EQ(bag().getByItemType(2), (Items{bag().getItem(5), bag().getItem(6)}));
    EXPECT_EQ(bag().getItemByStrId("6"), bag().getItem(6));
    // Text that is no number finds nothing.
    EXPECT_EQ(bag().getItemByStrId("abc"), nullptr);
    // Ids reach the scripts as strings: 8589934592 is 2 to the power of 33 and would not fit 32
    // bits. The items come in the order of their ids, 3, 5, 6 and 7, so the third is 6.
    run(R"(
        local bag = varn.ItemModel:Instance()
        local items = bag:getItems()
        assert(#items == 4 and items[3].itemid == '6' and items[3].unitid == '8589934592' and items[3].num == 1)
        assert(bag:getItemNumBySnId(10) == 6 and bag:getItemByStrId('6').sn == 20001 and bag:getItem(99) == nil)
    )");
}

TEST_F(ItemModelsTest, UnitsShowTheSkinThatTheyWear)
{
    tables(
        "ConfActor = { { sn = 1, category = 7, icon = 70, battleImage = 'plain' }, { sn = 2, category = 8 } }, ConfConstants = { { sn = 285, value = '1' } },"
        "ConfActorSkinDisplay = { { sn = 100, icon = 0 }, { sn = 101, icon = 71, battleImage = 'red' } },"
        "ConfActorSkinLogicData = { { sn = 1000, skinId = 100, hp = 5, nextLevelSn = 1001 }, { sn = 1001, skinId = 101, hp = 6, damage = 7 } }");
    EventLog events({Event::SkinsReceived, Event::SkinsChanged, Event::SkinWorn, Event::SkinsChangedTogether});
    // Actor type 7 comes twice and the first entry stays, with skin 101. The second would have set
    // 5.
    skins().savedatas(test::messageOf<msg::SCActorSkinInit>(
        "skinInfos { actorType: 7 skinId: 101 skins { skinId: 100 logicDataId: 1000 } skins { skinId: 101 logicDataId: 1001 expireTime: 8589934592 } }"
        "skinInfos { actorType: 7 skinId: 5 }"));
    EXPECT_EQ(events.take(), Ids{Event::SkinsReceived});
    run("local unit = told.init['7'] assert(keys(told.init) == '7' and unit.skinId == 101 and unit.skins[2].expireTime == '8589934592')");
    EXPECT_EQ(skins().getBattleImage(1), "red");
    EXPECT_EQ(skins().getIconImage(1), "army_head_71.png");
    // Constant 285 names unit 1, which wears skin 101 with icon 71.
    EXPECT_EQ(skins().getIcon(99, 0), 71) << "an unknown unit looks like the one of the constants";
    EXPECT_EQ(skins().getIconImage(2), "");
    // Logic row 1000 leads to skin 100, whose icon is 0; this getter does not fall back to the
    // unit's own icon, as getIcon does.
    EXPECT_EQ(skins().getIconImageForLogicId(1000), "army_head_0.png");
    EXPECT_EQ(skins().getSkinHp(1), 6);
    // Row 1001 has no nextLevelSn, so there is no next level and the value is 0.
    EXPECT_EQ(skins().getSkinNextHp(1), 0);

    const auto expired = test::messageOf<msg::DSkinInfo>("skinId: 101 logicDataId: 0 status: 2");
    // With 0 as the last argument the model changes silently. With 1, below, the event goes out
    // even for type 55, which has no record.
    skins().resetdata(7, expired, 100, 0);
    EXPECT_TRUE(events.take().empty());
    skins().resetdata(55, expired, 100, 1);
    EXPECT_EQ(events.take(), Ids{Event::SkinWorn});
    run("assert(told.reset.actorType == 55 and told.reset.expiredActorSkinInfo.status == 2 and told.reset.change == 1)");
    EXPECT_EQ(skins().getSkinInfo(7)->skins[1].status, 2);
    // Skin 100 has neither image nor icon, so the unit's own are used: plain and 70.
    EXPECT_EQ(skins().getBattleImage(1), "plain");
    EXPECT_EQ(skins().getIcon(1, 0), 70);
    // A logic id as second argument overrides the worn skin: 1001 shows skin 101 and so 71, while
    // 1000 shows skin 100, which falls back to 70.
    EXPECT_EQ(skins().getIcon(1, 1001), 71);
    EXPECT_EQ(skins().getIcon(1, 1000), 70);
    // Follows the worn skin 100 to its row 1000, with hp 5; the next level is row 1001, with
    // damage 7.
    EXPECT_EQ(skins().getSkinHp(1), 5);
    EXPECT_EQ(skins().getSkinNextDamage(1), 7);

    run("heard = '' events:setEventName('normalMsg', function(m) heard = heard .. m.msgid .. ':' .. tostring(m.data) .. ' ' end)");
    receive<msg::SCActorSkinInfo>("skinInfos { actorType: 7 skinId: 101 }");
    EXPECT_EQ(events.take(), (Ids{Event::SkinsChanged, Event::SkinWorn}));
    // Three units in one message cause one common event, not one each. Scripts get them keyed from
    // 0.
    receive<msg::SCActorSkinBatchInfo>(
        "skinInfos { actorType: 7 skinId: 100 } skinInfos { actorType: 8 skinId: 101 } skinInfos { actorType: 9 skinId: 1 }");
    EXPECT_EQ(events.take(), (Ids{Event::SkinsChanged, Event::SkinsChangedTogether}));
    run("assert(keys(told.batchUpdate) == '0 1 2' and told.batchUpdate['1'].actorType == 8)");
    EXPECT_EQ(skins().getSkinSn(2), 101);
    run("assert(heard == '980624:nil 980625:7 980624:nil 980630:nil ', heard)"); // a message is no text
}

TEST_F(ItemModelsTest, TheBuildMenuCountsWhatTheBagPlaces)
{
    tables(
        "ConfBuilding = { { sn = 1, buildingType1 = 45 }, { sn = 2, buildingType1 = 8 } },"
        "ConfShopItem = { { sn = 1, shopType = 8, buildingID = 1, needItemId = 10 }, { sn = 2, shopType = 8, buildingID = 2, needItemId = 10 },"
        "                 { sn = 3, shopType = 8, buildingID = 9, needItemId = 10 }, { sn = 4, shopType = 8, buildingID = 1 } }");
    receive<msg::SCItemChange>("add { itemId: 1 sn: 10 num: 3 } add { itemId: 2 sn: 10 num: 4 }");
    const ShopModel& shop = *ShopModel::Instance();
    EXPECT_EQ(shop.getShopItemsBuy(0), 3) << "the first stack's items";
    EXPECT_EQ(shop.getShopItemsBuy(8), 2) << "the stacks";
    // Row 1 needs an item and its building has a config. Row 3 names building 9, which has none,
    // and row 4 needs no item.
    EXPECT_TRUE(shop.isBuildItem(*shop.getShopItem(1)));
    EXPECT_FALSE(shop.isBuildItem(*shop.getShopItem(3)));
    EXPECT_FALSE(shop.isBuildItem(*shop.getShopItem(4)));
}

TEST_F(ItemModelsTest, TheBuildMenuCountsWhatTheHeadquartersAllows)
{
    tables(
        "ConfBuilding = { { sn = 11, buildingType1 = 1, level = 1 }, { sn = 31, buildingType1 = 3 }, { sn = 41, buildingType1 = 4 }, { sn = 81, buildingType1 = 8 } },"
        "ConfBuildingLimit = { { sn = 1, buildingNum = '1,0,3,1,0,0,0,25' } },"
        "ConfShopItem = { { sn = 1, shopType = 3, buildingID = 31 }, { sn = 2, shopType = 3, buildingID = 41 }, { sn = 3, shopType = 2, buildingID = 81 },"
        "                 { sn = 4, shopType = 5, buildingID = 31 } }");
    // buildingNum lists the limits by kind, counted from 1: 3 for kind 3, 1 for kind 4 and 25 for
    // kind 8. Kind 3 has one building that counts, as the extra one does not, so 3 - 1 = 2 may be
    // built. Kind 4 has two of one allowed; the excess counts as 0 and is not taken off the
    // other's 2.
    for (const char* building : {"id: 1 confId: 11 type: 1", "id: 2 confId: 31 type: 3", "id: 3 confId: 41 type: 4",
                                 "id: 4 confId: 41 type: 4", "id: 5 confId: 31 type: 3 extra: true"})
        receive<msg::SCCommonBuilding>(std::string("building { ") + building + " }");
    const ShopModel& shop = *ShopModel::Instance();
    EXPECT_EQ(shop.getShopItemsBuy(3), 2) << "one kind is two below its limit, but for one made from an item; the other is above it";
    EXPECT_EQ(shop.getShopItemsBuy(2), 0) << "walls are never counted";
    EXPECT_EQ(shop.getShopItemsBuy(5), 2);
    EXPECT_EQ(shop.getShopItemsBuy(0), 2) << "the fifth page is no part of the sum";
    EXPECT_TRUE(shop.isBuildItem(*shop.getShopItem(1)));
    EXPECT_FALSE(shop.isBuildItem(*shop.getShopItem(2)));
    // The page lists its rows whether or not they can still be built.
    EXPECT_EQ(shop.getShopItemsByIndex(3).size(), 2u);
}

TEST_F(ItemModelsTest, EachShopHasItsOwnGoods)
{
    const ShopmallModel& shop = *ShopmallModel::Instance();
    std::vector<size_t> goods;
    // Notes how many goods the shop holds at the moment of each event, which shows whether
    // listeners run before or after the goods are exchanged.
    EventLog events({Event::ShopRefreshed, Event::ShopGoodsChanged},
                    [&](int, const EventArgs&) { goods.push_back(shop.getAllItem(Shop::Goods).size()); });
    receive<msg::SCRefreshShop>("refreshAmount: 3");
    EXPECT_FALSE(shop.isOpen());
    receive<msg::SCShopInfo>(
        "isFunctionOpen: true refreshAmount: 1 items { sn: 5 index: 8 pageType: 1 } items { sn: 6 index: 9 pageType: 2 }");
    EXPECT_TRUE(shop.isOpen());
    // The id is the position in the list from 0, not the index that the server gave: index 9 is
    // second, so 1.
    EXPECT_EQ(shop.getIdByItem(Shop::Goods, *shop.getItem(Shop::Goods, 9)), 1);
    EXPECT_EQ(shop.getByItemType(Shop::Goods, 2).size(), 1u);
    events.take();

    receive<msg::SCBuyShopItem>("result: false item { index: 8 }");
    EXPECT_FALSE(shop.getItem(Shop::Goods, 8)->buyed()) << "a refused purchase leaves the goods for sale";
    receive<msg::SCBuyShopItem>("result: true item { index: 9 }");
    EXPECT_TRUE(shop.getItem(Shop::Goods, 9)->buyed());
    events.take();

    goods.clear();
    receive<msg::SCRefreshShop>("refreshAmount: 2 items { index: 1 }");
    EXPECT_EQ(events.take(), (Ids{Event::ShopRefreshed, Event::ShopGoodsChanged}));
    EXPECT_EQ(goods, (std::vector<size_t>{2, 1})) << "who hears of the refresh still sees the goods of before";
    EXPECT_EQ(shop.getShopInfo()->refreshamount(), 2);
    EXPECT_EQ(shop.getAllItem(Shop::Goods).size(), 1u);
    // The pointer is held over the next message to show that the record is overwritten and not
    // replaced.
    const msg::SCShopInfo* info = shop.getShopInfo();
    receive<msg::SCShopInfo>("refreshAmount: 4 items { index: 1 }");
    EXPECT_EQ(info->refreshamount(), 4) << "the panel counts down in this record";
    receive<msg::SCArenaShopInfo>("items { index: 4 } items { index: 5 } items { index: 6 }");
    EXPECT_EQ(shop.getAllItem(Shop::Arena).size(), 3u);
    // The arena has 4, 5 and 6 but no 1. The goods do have a 1, and a search across shops would
    // mark that as bought.
    receive<msg::SCBuyArenaShopItem>("result: true item { index: 1 }");
    ASSERT_TRUE(shop.getItem(Shop::Goods, 1));
    EXPECT_FALSE(shop.getItem(Shop::Goods, 1)->buyed()) << "that was another's";
}

TEST_F(ItemModelsTest, FillingTheTroopBuildingsIsAskedFirst)
{
    texts("tips_add_Actors_content = 'Train %d units?'");
    std::vector<std::string> questions;
    // Answers yes at once, so the request follows within the same receive.
    screens.onShowTipAskModule = [&](const std::string&, const std::string& content, const std::string&, const std::string&,
                                     const std::string&, Screens::Callback yes, Screens::Callback) {
        questions.push_back(content);
        yes();
    };
    // funcType 5 asks nothing here, and 6 without infos has nothing to fill. The third message
    // brings the one question and, after the yes, the one request.
    receive<msg::SCFuncNeedResource>("funcType: 5 infos { type: 1 amount: 3 }");
    receive<msg::SCFuncNeedResource>("funcType: 6"); // no troop building has room
    EXPECT_TRUE(questions.empty());
    receive<msg::SCFuncNeedResource>("funcType: 6 infos { type: 1 amount: 3 }");
    EXPECT_EQ(questions, std::vector<std::string>{"Train 3 units?"});
    EXPECT_EQ(sent(), Ids{MsgId::CSBuildAllActors});
}

TEST_F(ItemModelsTest, SkinsOfTheServerReachTheModel)
{
    // Unlike the test above, which calls the model for these two messages, this one sends them
    // through receive, so the way from the handlers to the model is covered too.
    receive<msg::SCActorSkinInit>("skinInfos { actorType: 7 skinId: 101 skins { skinId: 101 status: 1 } }");
    receive<msg::SCActorSkinTrialExpire>("actorType: 7 expiredActorSkinInfo { skinId: 101 status: 2 } currSkinId: 100 changed: 1");
    ASSERT_NE(skins().getSkinInfo(7), nullptr);
    EXPECT_EQ(skins().getSkinInfo(7)->skinId, 100);
    EXPECT_EQ(skins().getSkinInfo(7)->skins[0].status, 2);
}
