// Ten simulated minutes with a line that cuts the stream into random pieces and breaks now and then: every whole
// frame is handled once and in order, and after each break the player is back in his city as the server has it.
#include "engine/base/Log.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/NameCSHelper.h"
#include "tests/net/Connected.h"

#include <profile.pb.h>

#include <random>

using namespace varn;

using SoakTest = test::Connected;

TEST_F(SoakTest, TenMinutesOnABadLine)
{
    constexpr double kFrame = 0.1;
    std::mt19937 random(7);
    const auto one = [&random](int in) { return random() % static_cast<unsigned>(in) == 0; };
    engine::setLogListener(nullptr);
    enterGame();
    await<msg::SCBuildingInfoEnd>();
    const size_t buildings = MainCityModel::Instance()->getBuildingList().size();
    std::string name = PlayerModel::Instance()->getHuman().name();

    // Of the numbers sent on one connection the first ones arrive, each once, at its handler and then at the scripts.
    int sent = 0, sentBefore = 0, lost = 0, breaks = 0;
    const auto countLost = [&] {
        std::erase_if(entries, [](const std::string& entry) { return entry.find(" 4088:") == std::string::npos; });
        int next = sentBefore + 1;
        for (size_t i = 0; i < entries.size(); i += 2) {
            EXPECT_EQ(entries[i], "native 4088:" + std::to_string(next++));
            EXPECT_TRUE(entries.at(i + 1).starts_with("script")) << entries[i];
        }
        entries.clear();
        sentBefore = sent;
        return sent - (next - 1);
    };

    for (double passed = 0; passed < 600; passed += kFrame) {
        server.behave({.piece = 1 + static_cast<int>(random() % 24)});
        if (one(3)) server.sendRaw(test::numbered(++sent));
        if (one(40)) CommonCSHelper::CSServerTime();
        if (one(300)) {
            name = "Anna" + std::to_string(sent);
            NameCSHelper::CSChangeNameAndPhoto(name, 1003);
            EXPECT_TRUE(await<msg::SCChangeNameAndPhoto>().result());
        }
        step(1, kFrame);
        if (!one(400)) continue;

        ++breaks;
        server.dropClients();
        // The next request finds out.
        ASSERT_TRUE(stepUntil([] {
            if (connection()->getConnected()) CommonCSHelper::CSServerTime();
            return !connection()->getConnected();
        }));
        const int underWay = countLost();
        EXPECT_LT(underWay, 20);
        lost += underWay;

        // What the game holds afterwards can only have come from the server.
        PlayerModel::Instance()->getMutableHuman().Clear();
        MainCityModel::Instance()->clear();
        server.behave({.piece = 200});
        ASSERT_TRUE(connect());
        frames.clear();
        enterGame();
        await<msg::SCBuildingInfoEnd>();
        // What follows the city, such as the chat's backlog, is through before the line gets thin again.
        CommonCSHelper::CSPing();
        await<msg::SCPing>();
        EXPECT_EQ(PlayerModel::Instance()->getHuman().name(), name);
        EXPECT_EQ(MainCityModel::Instance()->getBuildingList().size(), buildings);
    }
    server.behave({});
    step(10);
    EXPECT_EQ(countLost(), 0);
    EXPECT_GT(breaks, 5);
    EXPECT_GT(lost, 0) << "no break has hit a frame on its way";
}
