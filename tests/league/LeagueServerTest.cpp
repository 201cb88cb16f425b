// Leagues on the server, between peers who send whatever they like.
#include "engine/base/Format.h"
#include "server/Achievements.h"
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/league/Leagues.h"
#include "server/world/Places.h"
#include "tests/support/GameTest.h"
#include "tests/support/PeerPlayer.h"

#include <kept/leagues.pb.h>
#include <league.pb.h>
#include <league_battle.pb.h>
#include <rank.pb.h>

#include <optional>

namespace {

using namespace varn;
using engine::format;
using test::PeerPlayer;
namespace Role = server::Role;

std::string founding(const std::string& name, const std::string& more = "joinType: 1 needMedal: 0 needLevel: 0 flag: 1")
{
    return "name: '" + name + "' description: '' " + more;
}
std::string target(const PeerPlayer& player) { return format("targetId: %d ", player.id); }
int roleOf(const PeerPlayer& player) { return player.kept->human().unionrole(); }
void pass(int64_t milliseconds) { engine::setManualTime(engine::now() + milliseconds); }

msg::SCInitLeagueInfo ownLeague(PeerPlayer& player)
{
    player.settle();
    player.say<msg::CSInitLeagueInfo>();
    return player.await<msg::SCInitLeagueInfo>();
}

int64_t messageFrom(PeerPlayer& reader, const PeerPlayer& sender)
{
    const msg::SCInitLeagueInfo info = ownLeague(reader);
    const auto found = std::ranges::find(info.messages(), sender.id, &msg::DLeagueMessage::humanid);
    return found == info.messages().end() ? 0 : found->id();
}

// Bert leads the Owls, Cora is their marshal and Dora a member; Emil is in no league.
class LeagueServerTest : public test::GameTest {
protected:
    LeagueServerTest()
    {
        EXPECT_EQ(bert.refusalOf<msg::CSCreateLeague>(founding("Owls")), "");
        owls = server::leagueOf(server.world(), *bert.kept);
        server::joinLeague(server.world(), *cora.kept, *owls, Role::Marshal);
        server::joinLeague(server.world(), *dora.kept, *owls);
    }
    std::string toOwls() const { return format("leagueId: %d", owls->id()); }

    PeerPlayer bert{server, "Bert"}, cora{server, "Cora"}, dora{server, "Dora"}, emil{server, "Emil"};
    msg::DLeague* owls = nullptr;
};

TEST_F(LeagueServerTest, WhoHasNoRightChangesNothing)
{
    ASSERT_EQ(emil.refusalOf<msg::CSApply>(toOwls()), "");
    ASSERT_EQ(bert.refusalOf<msg::CSInviteHuman>(format("humanId: %d", emil.id)), "");
    const std::string application = format("id: %d", messageFrom(bert, emil)), invitation = format("id: %d", messageFrom(emil, bert));
    const std::string settings = "description: 'x' joinType: 0 needMedal: 0 needLevel: 0 flag: 2";
    const std::string before = server.world().players.world().SerializeAsString();

    for (PeerPlayer* player : {&dora, &emil}) {
        const std::string refusal = player == &dora ? "Only the league's officers may do this." : "You are in no league.";
        EXPECT_EQ(player->refusalOf<msg::CSEditLeague>(settings), refusal);
        EXPECT_EQ(player->refusalOf<msg::CSSendNotice>("notice: 'x'"), refusal);
        EXPECT_EQ(player->refusalOf<msg::CSInviteHuman>(format("humanId: %d", emil.id)), refusal);
        EXPECT_EQ(player->refusalOf<msg::CSAgreeApply>(application), refusal);
        EXPECT_EQ(player->refusalOf<msg::CSRefuseApply>(application), refusal);
        EXPECT_EQ(player->refusalOf<msg::CSKickMember>(target(cora)), refusal);
        EXPECT_EQ(player->refusalOf<msg::CSChangeRole>(target(*player) + "role: 1"), refusal);
        EXPECT_EQ(player->refusalOf<msg::CSAdvertiseLeague>("content: 'x'"), refusal);
        EXPECT_EQ(player->refusalOf<msg::CSEditAdvertiseLeague>("content: 'x'"), refusal);
    }
    const std::pair<const char*, std::string> refusals[] = {
        {"upwards", cora.refusalOf<msg::CSKickMember>(target(bert))},
        {"herself", cora.refusalOf<msg::CSChangeRole>(target(cora) + "role: 2")},
        {"above herself", cora.refusalOf<msg::CSChangeRole>(target(dora) + "role: 2")},
        {"the lead", cora.refusalOf<msg::CSChangeRole>(target(dora) + "role: 1")},
        {"no role", bert.refusalOf<msg::CSChangeRole>(target(dora) + "role: 8")},
        {"role 0", bert.refusalOf<msg::CSChangeRole>(target(dora) + "role: 0")},
        {"a stranger", bert.refusalOf<msg::CSKickMember>(target(emil))},
        {"another league's",
         bert.refusalOf<msg::CSKickMember>(format("targetId: %d", server::neighbours(server.world())[1]->human().id()))},
        {"a present leader", dora.refusalOf<msg::CSImpeach>(target(bert))},
        {"his own application", emil.refusalOf<msg::CSAgreeInvite>(application)},
        {"another's invitation", dora.refusalOf<msg::CSAgreeInvite>(invitation)},
        {"an invitation for him", bert.refusalOf<msg::CSAgreeApply>(invitation)},
        {"a member", bert.refusalOf<msg::CSInviteHuman>(format("humanId: %d", dora.id))},
        {"nobody", bert.refusalOf<msg::CSInviteHuman>("humanId: 5")},
        {"a second league", dora.refusalOf<msg::CSApply>(toOwls())},
        {"no calendar", emil.refusalOf<msg::CSLeagueSign>("")},
        {"nothing to leave", emil.refusalOf<msg::CSLeaveOut>("")},
        {"a long notice", bert.refusalOf<msg::CSSendNotice>("notice: '" + std::string(121, 'x') + "'")},
        {"a blank notice", bert.refusalOf<msg::CSSendNotice>("notice: '  '")},
        {"a blank advertisement", bert.refusalOf<msg::CSAdvertiseLeague>("content: '  '")},
        {"a long advertisement", bert.refusalOf<msg::CSAdvertiseLeague>("content: '" + std::string(61, 'x') + "'")},
        {"a join rule", emil.refusalOf<msg::CSCreateLeague>(founding("Larks", "joinType: 2 needMedal: 0 needLevel: 0 flag: 1"))},
        {"debts", emil.refusalOf<msg::CSCreateLeague>(founding("Larks", "joinType: 0 needMedal: -1 needLevel: 0 flag: 1"))},
    };
    for (const auto& [what, refusal] : refusals) EXPECT_NE(refusal, "") << what;
    for (const char* name : {" oWLS ", "   ", "[ff0000]Red", "%s%n", "Two\\nlines", "Cut \\xd0", "WWWWWWWWWWWWWWWWWWWWW"})
        EXPECT_NE(emil.refusalOf<msg::CSCreateLeague>(founding(name)), "") << name;
    EXPECT_TRUE(server.world().players.world().SerializeAsString() == before);
}

TEST_F(LeagueServerTest, RolesHaveTheirSeatsAndALeagueAlwaysOneLeader)
{
    server::joinLeague(server.world(), *emil.kept, *owls);
    EXPECT_EQ(bert.refusalOf<msg::CSChangeRole>(target(cora) + "role: 2"), "");
    EXPECT_EQ(cora.refusalOf<msg::CSChangeRole>(target(dora) + "role: 2"), "");
    EXPECT_EQ(bert.refusalOf<msg::CSChangeRole>(target(emil) + "role: 2"), "All places of this role are taken.");
    EXPECT_EQ(cora.refusalOf<msg::CSKickMember>(target(dora)), "This member does not rank below you.");
    EXPECT_EQ(bert.refusalOf<msg::CSChangeRole>(target(emil) + "role: 1"), "");
    EXPECT_EQ(std::pair(roleOf(emil), roleOf(bert)), std::pair(+Role::Leader, +Role::Member));

    emil.say<msg::CSLeaveOut>();
    emil.settle();
    EXPECT_EQ(roleOf(cora), Role::Leader);
    dora.say<msg::CSCharacterDelete>(format("id: %d", dora.id));
    dora.settle();
    EXPECT_EQ(ownLeague(cora).leagueinfo().memberamount(), 2);

    const int64_t id = owls->id();
    cora.refusalOf<msg::CSInviteHuman>(format("humanId: %d", emil.id));
    ASSERT_NE(messageFrom(emil, cora), 0);
    for (PeerPlayer* last : {&cora, &bert}) EXPECT_EQ(last->refusalOf<msg::CSLeaveOut>(""), "");
    EXPECT_FALSE(server::findLeague(server.world(), id));
    EXPECT_EQ(messageFrom(emil, cora), 0);
    EXPECT_EQ(emil.refusalOf<msg::CSCreateLeague>(founding("Owls")), "") << "the name is free again";
}

TEST_F(LeagueServerTest, ThresholdsAndRoomDecideWhoGetsIn)
{
    bert.refusalOf<msg::CSEditLeague>("description: '' joinType: 1 needMedal: 0 needLevel: 9 flag: 1");
    EXPECT_EQ(emil.refusalOf<msg::CSApply>(toOwls()), "This league asks for level 9.");
    bert.refusalOf<msg::CSEditLeague>("description: '' joinType: 1 needMedal: 0 needLevel: 0 flag: 1");
    const int waiting = ownLeague(cora).messages_size();
    for (int times = 0; times < 3; ++times) EXPECT_EQ(emil.refusalOf<msg::CSApply>(toOwls()), "");
    pass(server::kMinute);
    emil.settle();
    EXPECT_EQ(ownLeague(cora).messages_size(), waiting + 1);

    const std::string application = format("id: %d", messageFrom(cora, emil));
    owls->set_membertotalamount(3);
    EXPECT_EQ(cora.refusalOf<msg::CSAgreeApply>(application), "The league is full.");
    owls->set_membertotalamount(4);
    EXPECT_EQ(cora.refusalOf<msg::CSAgreeApply>(application), "");
    EXPECT_EQ(bert.refusalOf<msg::CSAgreeApply>(application), "This has been answered already.");
    EXPECT_EQ(ownLeague(emil).leagueinfo().name(), "Owls");
    emil.refusalOf<msg::CSLeaveOut>("");
    EXPECT_EQ(ownLeague(emil).messages_size(), 0) << "the neighbours' invitation ended when he joined";

    emil.say<msg::CSSearchPlayer>("name: ' bER '");
    const auto found = emil.await<msg::SCSearchPlayer>();
    ASSERT_EQ(found.player_size(), 1);
    EXPECT_EQ(found.player(0).unionid(), owls->id());
    EXPECT_FALSE(found.player(0).has_account() || found.player(0).has_diamond());
}

TEST_F(LeagueServerTest, WhoGoesLeavesTheLeadToPeopleAndHisVictoriesToTheLeague)
{
    server::World& world = server.world();
    ASSERT_EQ(emil.refusalOf<msg::CSApply>(toOwls()), "");
    const std::string application = format("id: %d", messageFrom(bert, emil));
    emil.settle();
    bert.say<msg::CSRefuseApply>(application);
    EXPECT_EQ(emil.await<msg::SCErrorNotice>().content(), "Owls has not taken you in.");

    server::joinLeague(world, *server::neighbours(world).front(), *owls, Role::Deputy);
    bert.say<msg::CSStartLeagueBattle>();
    bert.settle();
    server::countFeat(*world.clientOf(dora.id), *dora.kept, server::Feat::BattlesWon, 30);
    const auto points = [&] {
        cora.settle();
        cora.say<msg::CSEnterLeagueBattle>();
        const auto battle = cora.await<msg::SCLeagueBattle>();
        return std::pair(battle.attacker().exploits(), battle.defender().exploits());
    };
    const auto before = points();
    EXPECT_GE(before.first, 300);
    bert.settle();
    bert.say<msg::CSEnterLeagueBattle>();
    const int64_t rival = bert.await<msg::SCLeagueBattle>().defender().id();
    EXPECT_EQ(bert.refusalOf<msg::CSKickMember>(target(dora)), "");
    EXPECT_EQ(points(), before);
    server::joinLeague(world, *dora.kept, *server::findLeague(world, rival));
    EXPECT_EQ(points(), before);

    server::leaveLeague(world, *bert.kept);
    EXPECT_EQ(roleOf(cora), Role::Leader) << "though a neighbour ranks above her";
    server::leaveLeague(world, *cora.kept);
    server::joinLeague(world, *bert.kept, *owls);
    EXPECT_EQ(roleOf(bert), Role::Leader) << "the neighbour only stood in for him";
    server::handOver(world, *bert.kept, *server::neighbours(world).front());
    server::joinLeague(world, *dora.kept, *owls);
    EXPECT_EQ(roleOf(dora), Role::Member) << "the neighbour was chosen";
}

TEST_F(LeagueServerTest, ApplicationsNeverPileUp)
{
    server::World& world = server.world();
    auto& petitions = *world.players.world().MutableRepeatedExtension(server::saved::petitions);
    petitions.Clear();
    for (int i = 0; i < 100; ++i) {
        server::saved::Petition& petition = *petitions.Add();
        petition.set_id(world.players.newId());
        petition.set_isinvitation(false);
        petition.set_leagueid(owls->id());
        petition.set_playerid(server::neighbours(world).front()->human().id());
        petition.set_since(world.now());
    }
    EXPECT_EQ(emil.refusalOf<msg::CSApply>(toOwls()), "");
    EXPECT_EQ(ownLeague(cora).messages_size(), 100);
    EXPECT_NE(messageFrom(cora, emil), 0);
    emil.say<msg::CSCharacterDelete>(format("id: %d", emil.id));
    emil.settle();
    EXPECT_EQ(petitions.size(), 99) << "nobody is left to be answered";
}

TEST_F(LeagueServerTest, TheCalendarPaysOnceADayAndAnAdvertisementRunsOut)
{
    const int64_t gold = dora.kept->human().gold();
    EXPECT_EQ(dora.refusalOf<msg::CSLeagueSign>(""), "");
    EXPECT_EQ(dora.kept->human().gold(), gold + 2000);
    EXPECT_EQ(dora.refusalOf<msg::CSObatainLeagueSign>("sn: 1"), "Too few members have signed in today.");
    for (PeerPlayer* other : {&bert, &cora}) other->refusalOf<msg::CSLeagueSign>("");
    EXPECT_EQ(dora.refusalOf<msg::CSObatainLeagueSign>("sn: 1"), "");
    EXPECT_EQ(dora.refusalOf<msg::CSObatainLeagueSign>("sn: 4"), "There is no such box.");
    server::leaveLeague(server.world(), *dora.kept);
    server::joinLeague(server.world(), *dora.kept, *server::leaguesOn(server.world(), 1).front());
    EXPECT_EQ(dora.refusalOf<msg::CSLeagueSign>(""), "You have signed in today.");
    EXPECT_EQ(dora.refusalOf<msg::CSObatainLeagueSign>("sn: 1"), "You have taken this box today.");
    EXPECT_EQ(dora.kept->human().gold(), gold + 2000 + 5000);

    const int64_t diamonds = cora.kept->human().diamond();
    for (const bool bought : {true, false}) {
        cora.say<msg::CSAdvertiseLeague>("content: 'Hoot'");
        EXPECT_EQ(cora.await<msg::SCAdvertiseLeague>().result(), bought);
    }
    EXPECT_EQ(cora.kept->human().diamond(), diamonds - 100);
    dora.settle();
    pass(server::kDay);
    server.step();
    EXPECT_FALSE(dora.await<msg::SCLeagueInfoChange>().sign().hassign()) << "an open calendar hears of the new day";
    EXPECT_EQ(cora.refusalOf<msg::CSEditAdvertiseLeague>("content: 'Toot'"), "The advertisement has run out.");
    EXPECT_EQ(ownLeague(bert).sign().leaguesignamount(), 0);

    for (int day = 2; day <= 28; ++day, pass(server::kDay)) ASSERT_EQ(bert.refusalOf<msg::CSLeagueSign>(""), "") << day;
    EXPECT_EQ(ownLeague(bert).sign().selfsignamount(), 1) << "the calendar begins again";
}

TEST_F(LeagueServerTest, WhoJoinsHearsOfTheBattleAndLeavesTheMapsOfHisComrades)
{
    dora.settle();
    bert.say<msg::CSEnterLeagueBattle>();
    EXPECT_FALSE(dora.gets<msg::SCLeagueBattleStatus>()) << "he has only looked";
    bert.say<msg::CSStartLeagueBattle>();
    EXPECT_GT(dora.await<msg::SCLeagueBattleStatus>().statelefttime(), 0);
    emil.settle();
    server::joinLeague(server.world(), *emil.kept, *owls);
    EXPECT_GT(emil.await<msg::SCLeagueBattleStatus>().statelefttime(), 0);

    bert.say<msg::CSEnterWorld>();
    bert.settle();
    const auto stranger = std::ranges::find_if(bert.kept->fortresses(), [](const server::Place& place) {
        return place.relation() == server::Stranger && place.has_player() && place.player().id() != place.owner().id();
    });
    ASSERT_NE(stranger, bert.kept->fortresses().end());
    const int64_t id = stranger->player().id();
    server::joinLeague(server.world(), *server.world().players.find(id), *owls);
    EXPECT_NE(stranger->player().id(), id);
    EXPECT_EQ(bert.await<msg::SCFortress>().fortress(0).id(), stranger->id());
    const auto invader = std::ranges::find(bert.kept->fortresses(), server::Incoming, &server::Place::invadestatus);
    ASSERT_NE(invader, bert.kept->fortresses().end());
    const int64_t onHisWay = invader->player().id();
    server::joinLeague(server.world(), *server.world().players.find(onHisWay), *owls);
    EXPECT_EQ(invader->player().id(), onHisWay) << "nobody stronger leads his army";
}

// The arrows compare with the last day on which anybody looked.
TEST_F(LeagueServerTest, ARankingTellsWhoHasRisenSinceYesterday)
{
    constexpr int kRose = 2;
    const auto arrow = [&] {
        emil.settle();
        emil.say<msg::CSRank>("rankType: 3");
        const auto list = emil.await<msg::SCPlayerLevelRank>();
        return std::ranges::find(list.players(), emil.id, &msg::DRankPlayer::id)->upordown();
    };
    arrow();
    pass(server::kDay);
    emil.kept->mutable_human()->set_level(90);
    for (int look = 0; look < 2; ++look) EXPECT_EQ(arrow(), kRose);
    pass(server::kDay);
    EXPECT_NE(arrow(), kRose);
}

TEST_F(LeagueServerTest, ALeaderWhoStaysAwayForAWeekIsImpeached)
{
    std::optional<PeerPlayer> finn(std::in_place, server, "Finn");
    const int64_t id = finn->id;
    server::joinLeague(server.world(), *finn->kept, *owls);
    bert.refusalOf<msg::CSChangeRole>(target(*finn) + "role: 1");
    dora.settle();
    finn.reset();
    while (server.world().clientOf(id)) server.step();
    EXPECT_FALSE(dora.await<msg::SCLeagueMemberOnlineUpdate>().online());

    pass(7 * server::kDay - server::kMinute);
    EXPECT_NE(dora.refusalOf<msg::CSImpeach>(format("targetId: %d", id)), "");
    pass(server::kMinute);
    EXPECT_NE(emil.refusalOf<msg::CSImpeach>(format("targetId: %d", id)), "");
    EXPECT_EQ(dora.refusalOf<msg::CSImpeach>(format("targetId: %d", id)), "");
    EXPECT_EQ(roleOf(dora), Role::Leader);
    const server::saved::Player& former = *server.world().players.find(id);
    EXPECT_EQ(former.human().unionrole(), Role::Member);
    EXPECT_EQ(dora.refusalOf<msg::CSKickMember>(format("targetId: %d", id)), "");
    EXPECT_EQ(former.mails().rbegin()->detail(), "You have been removed from your league.") << "he is away";
}

TEST_F(LeagueServerTest, AllOfItOutlastsTheServer)
{
    server::Options options = server.world().options;
    options.folder = folder / "kept";
    options.onRequest = {};
    std::string told;
    {
        server::Server first(options);
        PeerPlayer gerd(first, "Gerd"), hedy(first, "Hedy");
        gerd.refusalOf<msg::CSCreateLeague>(founding("Совы"));
        gerd.refusalOf<msg::CSLeagueSign>("");
        hedy.refusalOf<msg::CSApply>(format("leagueId: %d", gerd.kept->human().unionid()));
        ASSERT_NE(messageFrom(gerd, hedy), 0);
        told = ownLeague(gerd).DebugString();
    }
    server::Server second(options);
    PeerPlayer gerd(second, "Gerd");
    EXPECT_EQ(gerd.await<msg::SCInitLeagueInfo>().DebugString(), told);
}

} // namespace
