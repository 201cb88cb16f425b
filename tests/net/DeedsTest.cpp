// What has been asked for is under way until the server has answered that, whatever else it says meanwhile.
#include "game/net/Deeds.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/PaymentCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"
#include "game/net/requests/ShopCSHelper.h"
#include "tests/net/Connected.h"
#include "tests/support/MessageTest.h"

#include <account.fwd.h>
#include <monument_shop.fwd.h>
#include <monument_shop.pb.h>
#include <payment_mail.fwd.h>

using namespace varn;

namespace {

class DeedsTest : public test::Connected {
protected:
    void SetUp() override
    {
        Connected::SetUp();
        server.behave({.silent = true});
    }
    template <class M>
    std::function<void()> says(const std::string& text)
    {
        return [this, text] {
            const M message = test::messageOf<M>(text);
            server.sendRaw(test::frame(idOfMessage(message), message.SerializePartialAsString()) + test::numbered(1));
            EXPECT_TRUE(stepUntil([] { return diary().find("native 4088:1") != std::string::npos; }));
        };
    }
    void connectAnew()
    {
        connection()->disconnect();
        server.dropClients();
        ASSERT_TRUE(connect());
    }
};

TEST_F(DeedsTest, ADeedIsUnderWayUntilItsOwnAnswer)
{
    // Of other things it goes on talking.
    const auto wait = [this] {
        for (int i = 0; i < 6; ++i) {
            step(5, 1);
            server.sendRaw(test::numbered(1));
        }
    };
    const auto refresh = [] { ShopCSHelper::CSRefreshShop(); };
    const struct {
        const char* name;
        int request;
        std::optional<int64_t> thing;
        std::function<void()> ask, hearElse, hearAnswer;
    } cases[] = {
        {"another building", MsgId::CSUpgradeBuilding, 501, [] { BuildingCSHelper::CSUpgradeBuilding(501, 0); },
         says<msg::SCBuildingHeadQuarters>("building { id: 502 }"), says<msg::SCBuildingHeadQuarters>("building { id: 501 }")},
        {"one part of the record",
         MsgId::CSBuyVipGrade,
         {},
         [] { PaymentCSHelper::CSBuyVipGrade(1); },
         says<msg::SCHumanInfoChange>("human { gold: 5 }"),
         says<msg::SCHumanInfoChange>("human { vipGrade: 5 }")},
        {"a refusal", MsgId::CSRefreshShop, {}, refresh, says<msg::SCRefreshArenaShop>(""), says<msg::SCErrorNotice>("content: 'No.'")},
        {"no word at all", MsgId::CSRefreshShop, {}, refresh, [] {}, wait},
        {"another connection", MsgId::CSRefreshShop, {}, refresh, [] {}, [this] { connectAnew(); }},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        each.ask();
        each.hearElse();
        step(1, 0.5);
        EXPECT_TRUE(isUnderWay(each.request, each.thing));
        each.hearAnswer();
        EXPECT_FALSE(isUnderWay(each.request, each.thing));
        connectAnew();
    }

    // A fast answer does not let a hasty finger pay twice.
    refresh();
    says<msg::SCRefreshShop>("")();
    EXPECT_TRUE(isUnderWay(MsgId::CSRefreshShop));
    step(1, 0.5);
    EXPECT_FALSE(isUnderWay(MsgId::CSRefreshShop));
}

TEST_F(DeedsTest, DiamondsForWhatWasMissingAreTheSameDeed)
{
    constexpr int kWalls = 3;
    BuildingCSHelper::CSUpgradeWalls({501, 502}, 0);
    EXPECT_TRUE(isUnderWay(MsgId::CSUpgradeBuilding, 502));
    says<msg::SCAlertNotEnoughCurrencys>("type: 3")();
    step(1, 0.5);
    EXPECT_FALSE(isUnderWay(MsgId::CSUpgradeBuilding, 502));
    ResourceCSHelper::CSExchangeFunc(kWalls, {502, 503});
    EXPECT_TRUE(isUnderWay(MsgId::CSUpgradeBuilding, 503));
    EXPECT_FALSE(isUnderWay(MsgId::CSUpgradeBuilding, 501));
    connection()->sendLuaMsg(MsgId::CSExchangeFunc, 0, ""); // scripts may leave out what they like
}

} // namespace
