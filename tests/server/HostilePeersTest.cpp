// Whatever one player sends, it costs him his own connection at most, and the others nothing.
#include "engine/base/Format.h"
#include "server/league/Leagues.h"
#include "tests/support/GameTest.h"
#include "tests/support/PeerPlayer.h"

#include <account.pb.h>
#include <battle.pb.h>
#include <chat.pb.h>
#include <city.pb.h>
#include <league.pb.h>
#include <session.pb.h>
#include <shared.pb.h>

#include <stdexcept>

using namespace varn;
using engine::format;

namespace {

// No feature answers this one. Here its answer fails.
void breakDown(server::Client&, const msg::CSGetFriends&) { throw std::runtime_error("nobody has thought of this"); }
// Built at namespace scope, so it is there before main runs. The test that sends CSGetFriends
// relies on breakDown being the one to answer.
const server::Replies failing{&breakDown};

class HostilePeersTest : public test::GameTest {
protected:
    // Bert and Cora share a league, so that Cora is sent an SCLeagueMemberOnlineUpdate when Bert
    // goes. The tests await it as their sign that he has left.
    HostilePeersTest()
    {
        msg::DLeague card;
        card.set_name("Two");
        // foundLeague is an argument, so Bert's league exists before Cora joins it.
        server::joinLeague(server.world(), *cora.kept, server::foundLeague(server.world(), *bert.kept, card));
        for (test::PeerPlayer* player : {&bert, &cora}) player->settle();
    }

    test::PeerPlayer bert{server, "Bert"}, cora{server, "Cora"};
};

} // namespace

TEST_F(HostilePeersTest, ASecondRoleFindsNothingOfTheFirst)
{
    bert.kept->mutable_forces()->add_stars(3);
    bert.say<msg::CSBattleInfo>("targetId: 2 targetType: 2 battleType: 1");
    const auto battle = bert.await<msg::SCBattleInfo>();
    bert.say<msg::CSCharacterCreate>("name: 'Berta'");
    bert.say<msg::CSCharacterLogin>(format("humanId: %d", bert.await<msg::SCCharacterCreateResult>().humanid()));
    EXPECT_FALSE(cora.await<msg::SCLeagueMemberOnlineUpdate>().online());

    // The claim names a battle that was really begun, with each of its buildings at hp 0, but the
    // connection now plays Berta. Cora's update above shows that Bert has left before it is sent.
    std::string victory = format("battleId: %d battleType: 1", battle.battleid());
    for (const msg::DBattleBuilding& building : battle.buildings()) victory += format(" buidlings { id: '%s' hp: 0 }", building.id());
    EXPECT_EQ(bert.refusalOf<msg::CSBattleResult>(victory), "This battle is not being fought.");
}

TEST_F(HostilePeersTest, AnAnswerThatFailsEndsOnlyItsOwnConnection)
{
    bert.say<msg::CSGetFriends>();
    EXPECT_FALSE(bert.gets<msg::SCPing>());
    EXPECT_FALSE(cora.await<msg::SCLeagueMemberOnlineUpdate>().online());
    // Cora's connection is the one that remains. Bert then returns under the same id, so only his
    // line was lost and not his role.
    EXPECT_EQ(server.clients(), 1);
    EXPECT_EQ(test::PeerPlayer(server, "Bert").id, bert.id);
}

TEST_F(HostilePeersTest, NobodyMovesMoreBuildingsThanHeHas)
{
    const msg::DCommonBuilding& first = bert.kept->buildings(0).common();
    msg::CSMoveBuildings request;
    // The request grows from call to call: repeat(200'000) adds 190,000 moves to the 10,000
    // already there. Each puts the first building where it already stands, so only their number
    // can be at fault.
    const auto repeat = [&](int times) {
        while (request.buildings_size() < times) {
            msg::DBuildingMove& move = *request.add_buildings();
            move.set_id(first.id());
            move.set_x(first.x());
            move.set_y(first.y());
        }
        bert.send(request);
    };
    repeat(1);
    EXPECT_TRUE(bert.await<msg::SCMoveBuildingsResult>().success());
    repeat(10'000);
    EXPECT_FALSE(bert.await<msg::SCMoveBuildingsResult>().success());
    repeat(200'000);
    EXPECT_EQ(bert.await<msg::SCErrorNotice>().content(), "This request is too long or broken.");
}
