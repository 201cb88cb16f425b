// Chat, mail, gifts and help on the server, between peers who send whatever they like.
#include "engine/base/Format.h"
#include "server/Calendar.h"
#include "server/Builders.h"
#include "server/league/Leagues.h"
#include "tests/support/GameTest.h"
#include "tests/support/PeerPlayer.h"

#include <chat.pb.h>
#include <gifts.pb.h>
#include <league.pb.h>
#include <mail.pb.h>
#include <profile.pb.h>
#include <session.pb.h>

namespace {

using namespace varn;
using engine::format;

// Bert and Cora are in a league of their own; Dora is in none.
class ChatServerTest : public test::GameTest {
protected:
    using Player = test::PeerPlayer;

    // The members are connected before this body runs, so their kept records exist by the time the
    // league is founded. Bert founds it and Cora joins what foundLeague returns.
    ChatServerTest()
    {
        msg::DLeague card;
        card.set_name("Two");
        server::joinLeague(server.world(), *cora.kept, server::foundLeague(server.world(), *bert.kept, card));
        for (Player* player : {&bert, &cora, &dora}) player->settle();
    }
    // Moves the manual clock on from where it stands, so several calls add up and nothing has to
    // be waited for.
    static void pass(int64_t milliseconds) { engine::setManualTime(engine::now() + milliseconds); }

    Player bert{server, "Bert"}, cora{server, "Cora"}, dora{server, "Dora"};
};

TEST_F(ChatServerTest, LinesAndMailsReachOnlyWhomTheyAreForAndAreKept)
{
    bert.say<msg::CSInformChat>("channel: 8 content: 'members only'");
    // The name is written in odd case and between blanks, and still has to find Cora.
    bert.say<msg::CSInformChat>("channel: 2 name: ' cORA ' content: 'for you'");
    bert.say<msg::CSSendLeagueMail>("title: 'Plan' content: 'At dawn'");
    EXPECT_TRUE(bert.await<msg::SCSendLeagueMail>().result());
    // The two lines are awaited in the order in which Bert said them: first the one to the league,
    // then the private one.
    EXPECT_EQ(cora.await<msg::SCInformMsg>().content(), "members only");
    EXPECT_EQ(cora.await<msg::SCInformMsg>().sendhumanid(), bert.id);
    const msg::DMail plan = cora.await<msg::SCMailChange>().add(0);
    EXPECT_EQ(plan.type(), 3);
    EXPECT_FALSE(dora.gets<msg::SCInformMsg>());

    // Counted before the refused requests below, so that a mail which got through in spite of its
    // refusal would show.
    const int mails = dora.kept->mails_size();
    // The lines fail for different reasons: Dora has no league, players may not speak in two of
    // the channels, a text is broken UTF-8 or blank, a name is unknown, and a line has 101
    // letters. The doubled backslash leaves the escape to the parser of the message text, which
    // makes the byte 0xc3 of it.
    for (const std::string& line :
         {std::string("channel: 8 content: 'let me in'"), std::string("channel: 2048 content: 'a dialog'"),
          std::string("channel: 128 content: 'rolling'"), std::string("channel: 1 content: '\\xc3('"),
          std::string("channel: 1 content: '  '"), std::string("channel: 2 name: 'Nobody' content: 'hi'"),
          "channel: 1 content: '" + std::string(101, 'x') + "'"})
        EXPECT_NE(dora.refusalOf<msg::CSInformChat>(line), "") << line;
    EXPECT_NE(dora.refusalOf<msg::CSSendLeagueMail>("title: 'a' content: 'b'"), "");
    EXPECT_NE(cora.refusalOf<msg::CSSendLeagueMail>("title: 'a' content: 'b'"), "") << "she is no officer";
    EXPECT_NE(dora.refusalOf<msg::CSSendMail>("title: 'a' detail: 'b' humanId: 5"), "");
    EXPECT_NE(dora.refusalOf<msg::CSSendMail>(format("title: '%s' detail: 'b' humanId: %d", std::string(21, 'x'), dora.id)), "");
    EXPECT_NE(dora.refusalOf<msg::CSPickupMailItem>(format("id: %d", bert.kept->mails(1).id())), "") << "another's supplies";
    EXPECT_NE(dora.refusalOf<msg::CSShareBattleReport>("battleId: 77 toWorld: 1"), "");
    EXPECT_EQ(dora.kept->mails_size(), mails);
    EXPECT_FALSE(cora.gets<msg::SCInformMsg>());

    const std::string supplies = format("id: %d", dora.kept->mails(1).id());
    const int64_t diamonds = dora.kept->human().diamond();
    // An empty refusal means that the server took the request. Reading is allowed here, yet the
    // mail counts as read only once its contents are taken.
    EXPECT_EQ(dora.refusalOf<msg::CSReadMail>(supplies), "");
    EXPECT_FALSE(dora.kept->mails(1).read()) << "it still holds something";
    EXPECT_EQ(dora.refusalOf<msg::CSPickupMailItem>(supplies), "");
    EXPECT_TRUE(dora.kept->mails(1).read());
    // The second try has to fail, and the 20 diamonds may be added only once.
    EXPECT_NE(dora.refusalOf<msg::CSPickupMailItem>(supplies), "");
    EXPECT_EQ(dora.kept->human().diamond(), diamonds + 20);

    for (int i = 0; i < 70; ++i) dora.say<msg::CSInformChat>(format("channel: 1 content: 'line %d'", i));
    dora.settle();
    // The name changes in the kept record after the lines were said, so the backlog has to take it
    // from there and not from the time of speaking.
    dora.kept->mutable_human()->set_name("Nora");
    Player again(server, "Cora");
    again.say<msg::CSInformAllBuff>();
    again.say<msg::CSInformLeagueAllBuff>();
    const std::string backlog = again.await<msg::SCInformMsgAll>().DebugString();
    EXPECT_TRUE(backlog.find("line 69") != backlog.npos && backlog.find("for you") != backlog.npos);
    EXPECT_EQ(backlog.find("line 19"), backlog.npos);
    EXPECT_TRUE(backlog.find("Nora") != backlog.npos && backlog.find("Dora") == backlog.npos)
        << "who is called so no longer can't be answered";
    EXPECT_EQ(again.await<msg::SCInformLeagueMsgAll>().informmsg().rbegin()->content(), "members only");
}

TEST_F(ChatServerTest, AFormerNameLeadsToItsBearerAndStaysHis)
{
    EXPECT_EQ(cora.refusalOf<msg::CSChangeName>("name: 'Nora'"), "");
    // Cora's former name stays closed to others; otherwise a private line meant for her could
    // reach Dora.
    EXPECT_EQ(dora.refusalOf<msg::CSChangeName>("name: 'Cora'"), "This name is taken.");
    cora.settle();
    EXPECT_EQ(bert.refusalOf<msg::CSInformChat>("channel: 2 name: 'Cora' content: 'on an older line'"), "");
    // The line was sent to the old name but arrives with the present one.
    EXPECT_EQ(cora.await<msg::SCInformMsg>().receivehumanname(), "Nora");
    EXPECT_EQ(cora.refusalOf<msg::CSChangeName>("name: 'Cora'"), "") << "she may have it back";
}

TEST_F(ChatServerTest, NobodyPushesOutTheMailsOfOthers)
{
    // Settles only after the last mail, so that the counts below see the whole batch. The detail
    // is the mail's number, from 0 to count - 1.
    const auto write = [&](Player& writer, int count) {
        for (int i = 0; i < count; ++i)
            writer.say<msg::CSSendMail>(format("title: '%s' detail: '%d' humanId: %d", writer.kept->human().name(), i, cora.id));
        writer.settle();
    };
    // Counts the mails in Cora's box that this writer sent.
    const auto held = [&](const Player& writer) { return std::ranges::count(cora.kept->mails(), writer.id, &msg::DMail::sender); };
    write(bert, 3);
    cora.say<msg::CSReadMail>(format("id: %d", cora.kept->mails().rbegin()->id()));
    cora.settle();
    // The box holds 100. Dora's 130 mails push out the one of Bert's that has been read and then
    // Dora's own older ones, so Bert's two unread ones stay and number 129 is the last.
    write(dora, 130);
    EXPECT_EQ(cora.kept->mails_size(), 100);
    EXPECT_EQ(held(bert), 2) << "all but the one that she has read";
    EXPECT_EQ(cora.kept->mails().rbegin()->detail(), "129");
    // The box is full, yet all five find room beside the two, because mails of the writer who
    // fills it give way.
    write(bert, 5);
    EXPECT_EQ(held(bert), 7);
}

TEST_F(ChatServerTest, GiftsCostTheirTaxKeepToTheDaysLimitAndAreTakenOnce)
{
    // These refer to the server's own records, so later checks see what the requests have changed.
    msg::DHuman &giver = *bert.kept->mutable_human(), &taker = *cora.kept->mutable_human();
    giver.set_diamond(1000);
    giver.set_gold(1100);
    taker.set_diamond(0);
    taker.set_gold(0);
    const auto gift = [](int64_t to, int type, int amount) {
        return format("humanId: %d resourceType: %d resourceAmount: %d", to, type, amount);
    };
    // To somebody outside the league, to himself, a negative amount, one diamond above the day's
    // 100, a type that can't be given, and too much gold. With the largest int32 a tax added in 32
    // bits would overflow.
    for (const std::string& bad : {gift(dora.id, 2, 10), gift(bert.id, 2, 10), gift(cora.id, 2, -10), gift(cora.id, 2, 101),
                                   gift(cora.id, 8, 1), gift(cora.id, 3, 1001), gift(cora.id, 3, INT32_MAX)}) {
        bert.say<msg::CSSendPresent>(bad);
        EXPECT_FALSE(bert.await<msg::SCSendPresent>().result()) << bad;
    }
    // The tax on gold is a tenth: 1000 and 100 use up all 1100. On diamonds it is a fifth, rounded
    // up: 61 cost 12.2, so 13 more. Another 40 would make 101 on the same day, above the limit of
    // 100.
    bert.say<msg::CSSendPresent>(gift(cora.id, 3, 1000));
    bert.say<msg::CSSendPresent>(gift(cora.id, 2, 61));
    EXPECT_NE(bert.refusalOf<msg::CSSendPresent>(gift(cora.id, 2, 40)), "");
    EXPECT_EQ(giver.diamond(), 1000 - 61 - 13);
    EXPECT_EQ(giver.gold(), 0);

    // The gifts arrive in the order of sending, gold before diamonds, and the ids are told apart
    // by that alone.
    const std::string gold = format("id: %d", cora.await<msg::SCPresentInfoChange>().add(0).id());
    const std::string diamonds = format("id: %d", cora.await<msg::SCPresentInfoChange>().add(0).id());
    EXPECT_NE(dora.refusalOf<msg::CSObtainPresent>(diamonds), "");

    // After a day the gifts are late, and taking the gold costs diamonds. Cora has none, so both
    // gifts stay in her list until the other one brings her 61. From these she can then pay for
    // the gold, which is why the order of the next steps matters.
    pass(server::kDay);
    cora.say<msg::CSObtainPresent>(gold);
    EXPECT_EQ(cora.await<msg::SCPresentInfo>().presents_size(), 2) << "late, and she has no diamonds";
    EXPECT_EQ(cora.refusalOf<msg::CSObtainPresent>(diamonds), "");
    EXPECT_NE(cora.refusalOf<msg::CSObtainPresent>(diamonds), "");
    EXPECT_EQ(taker.diamond(), 61);
    EXPECT_EQ(cora.refusalOf<msg::CSObtainPresent>(gold), "");
    EXPECT_EQ(taker.gold(), 1000);
    EXPECT_LT(taker.diamond(), 61);

    EXPECT_EQ(bert.refusalOf<msg::CSSendPresent>(gift(cora.id, 2, 100)), "") << "a new day";
    const std::string forgotten = format("id: %d", cora.await<msg::SCPresentInfoChange>().add(0).id());
    // By now the gift has run out. Its 100 diamonds go back to Bert by mail, without the tax that
    // he paid.
    pass(3 * server::kDay);
    EXPECT_NE(cora.refusalOf<msg::CSObtainPresent>(forgotten), "");
    const msg::DMail& back = *bert.kept->mails().rbegin();
    ASSERT_EQ(back.items_size(), 1);
    EXPECT_EQ(std::pair(back.items(0).amounttype(), back.items(0).amount()), std::pair(2, 100));

    // Ten diamonds in all are far below the day's limit, so what stops the eleventh gift is the
    // number of unopened ones.
    for (int i = 0; i < 10; ++i) EXPECT_EQ(bert.refusalOf<msg::CSSendPresent>(gift(cora.id, 2, 1)), "");
    EXPECT_EQ(bert.refusalOf<msg::CSSendPresent>(gift(cora.id, 2, 1)), "This member has to open the last gifts first.");
    cora.settle();
}

TEST_F(ChatServerTest, AMemberHelpsOnceAndACallEndsWithItsWork)
{
    server::saved::Building& building = *bert.kept->mutable_buildings(0);
    msg::DBuildingWorker& worker = *bert.kept->mutable_workers(0);
    const std::string ask = format("buildingId: %d", building.common().id());
    // Starts a work of 1000 seconds for Bert, asks for help with it and returns the call's id as
    // Cora is told it. It can be used again only when the building and the worker are free.
    const auto call = [&] {
        server::startWork(*server.world().clientOf(bert.id), building, worker, server::Upgrading, 1000);
        EXPECT_EQ(bert.refusalOf<msg::CSApplyBuildingHelp>(ask), "");
        return format("eventId: %d", cora.await<msg::SCLeagueEventInfoChange>().add(0).id());
    };
    EXPECT_NE(bert.refusalOf<msg::CSApplyBuildingHelp>(ask), "") << "nothing is being built";
    const std::string first = call();
    const int64_t ends = worker.lefttimestamp();
    EXPECT_EQ(cora.await<msg::SCPrompt>().count(), 1);
    // No second call for the same work, no help from Bert himself and none from outside the
    // league. After Cora's one help there is nothing left that she could help with.
    EXPECT_NE(bert.refusalOf<msg::CSApplyBuildingHelp>(ask), "");
    EXPECT_NE(bert.refusalOf<msg::CSHelpSpeedUp>(first), "");
    EXPECT_NE(dora.refusalOf<msg::CSHelpSpeedUp>(first), "");
    EXPECT_EQ(cora.refusalOf<msg::CSHelpSpeedUp>(first), "");
    EXPECT_NE(cora.refusalOf<msg::CSHelpSpeedUpAll>(""), "");
    // One help takes 5 per cent of the work: 50 of 1000 seconds. The timestamp is the moment of
    // the end, while lefttime in the message is what remains, 950'000 milliseconds.
    EXPECT_EQ(worker.lefttimestamp(), ends - 50'000);
    EXPECT_EQ(bert.await<msg::SCBuildingWorker>().workers().lefttime(), 950'000);

    // Exactly the time that remains, so the work is done and its call has to disappear from Cora's
    // list.
    pass(950'000);
    EXPECT_EQ(cora.await<msg::SCLeagueEventInfoChange>().del_size(), 1);

    msg::DResearchWorker& line = *bert.kept->mutable_lines(0);
    line.set_techid(1001);
    line.set_lefttimestamp(engine::now() + 20'000);
    EXPECT_EQ(bert.refusalOf<msg::CSApplyTechHelp>(""), "");
    // The request for all buildings helps with research too: it takes 5 of the 20 seconds.
    EXPECT_EQ(cora.refusalOf<msg::CSHelpSpeedUpAllBuilding>(""), "");
    EXPECT_EQ(bert.await<msg::SCResearchWorker>().worker().lefttime(), 15'000);
    pass(15'000);
    EXPECT_EQ(cora.await<msg::SCLeagueEventInfoChange>().del_size(), 1);
    EXPECT_FALSE(line.hasspeedup()) << "he may ask for the next one";

    call();
    server::leaveLeague(server.world(), *bert.kept);
    EXPECT_EQ(cora.await<msg::SCLeagueEventInfoChange>().del_size(), 1);

    // It goes with him, and those who wait for no screen help at their time.
    server::joinLeague(server.world(), *bert.kept, *server::leaguesOn(server.world(), 1).front());
    // 900 of the 1000 seconds have passed, so the building can be idle only if helps have taken
    // off the other 100, which is two of 50 each.
    pass(900'000);
    server::finishWorksUnseen(server.world(), *bert.kept);
    EXPECT_EQ(building.common().status(), server::Idle);
}

} // namespace
