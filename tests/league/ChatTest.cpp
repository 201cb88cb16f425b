// Chat, mail, gifts and help by Anna's touches, with Bert on a plain socket.
#include "engine/files/Settings.h"
#include "engine/text/Label.h"
#include "game/battleview/record/FightReportBuilder.h"
#include "game/league/chat/ChatModule.h"
#include "game/league/gifts/GuildSendGiftModule.h"
#include "game/model/GuildModel.h"
#include "game/model/ItemModel.h"
#include "game/model/SettingModel.h"
#include "game/net/requests/FightCSHelper.h"
#include "server/Builders.h"
#include "server/Neighbours.h"
#include "server/chat/Chat.h"
#include "server/chat/Mail.h"
#include "server/league/Leagues.h"
#include "tests/support/CityTest.h"
#include "tests/support/Peer.h"

#include <account.pb.h>
#include <battle.pb.h>
#include <battle_report.pb.h>
#include <chat.pb.h>
#include <gifts.pb.h>
#include <league.pb.h>
#include <mail.pb.h>
#include <session.pb.h>

#include <ctime>

namespace {

using namespace varn;
using engine::format;

// Plays the game as Anna by touching what is on the screen, while Bert sends and receives bare
// messages over his own connection to the same server. A step is then checked in up to three
// places: the nodes on the screen, the client's models and the records that the server keeps.
// Messages reach the client only with sync, and the screen follows with step or sees, so a check
// made too early would look at the old state. SetUp brings both players in before a test begins;
// the league is joined only by the tests that need it.
class ChatTest : public test::CityTest {
protected:
    void SetUp() override
    {
        enter();
        server.addAccount("bert", "pw");
        bertId = bert.enter("bert", "pw", "Bert");
        // The neighbour's greeting is waited for, so that the chat has begun before a test adds
        // lines of its own.
        ASSERT_TRUE(sees("*Hello neighbour*"));
    }
    server::World& world() { return server.world(); }
    // Only for the id of a player whom the world holds, as the result of find is used at once.
    server::saved::Player& kept(int64_t id) { return *world().players.find(id); }
    void joinNeighbours()
    {
        // Both enter the first league of world 1, and sync lets the client hear of it before the
        // test goes on.
        msg::DLeague& league = *server::leaguesOn(world(), 1).front();
        for (const int64_t id : {human().id(), bertId}) server::joinLeague(world(), kept(id), league);
        sync();
    }
    void bertSays(const std::string& text, const std::string& where = "channel: 1")
    {
        bert.say<msg::CSInformChat>(format("%s content: '%s'", where, text));
        // A login is what clients send to the server, so Bert never receives one and the result is
        // of no interest.
        msg::CSLogin never;
        bert.receive(never);
        sync();
        step(2);
    }
    // The last of that kind.
    template <class M>
    M bertGets()
    {
        // Reads on until no message of this kind is left. If none came, the result is an empty
        // message, so a check of its content fails instead of waiting for ever.
        sync();
        M last;
        for (M next; bert.receive(next);) last = next;
        return last;
    }
    static engine::Node* window() { return module(ModuleId::Chat); }
    static engine::Node* bar() { return module(ModuleId::ChatDialog); }
    // What is open draws itself once a frame: many events cost little more than one.
    void expectDrawnOnce(int event)
    {
        // Measures processor time, which other programs hardly disturb, over ten frames with the
        // given number of events before each step. Drawing at every event would make 100 events
        // cost near a hundred times as much as one; the bound of 20 leaves room for the cost of
        // dispatching.
        const auto costOf = [&](int times) {
            const std::clock_t start = std::clock();
            for (int frame = 0; frame < 10; ++frame) {
                for (int i = 0; i < times; ++i) ResponderManager::dispatchInLua(event);
                step();
            }
            return std::clock() - start;
        };
        EXPECT_LT(costOf(100), 20 * costOf(1)) << event;
    }
    void tapIn(ModuleType panel, const std::string& what) { tap(find(what, module(panel))); }
    void openChat() { tapIn(ModuleId::ChatDialog, "panel"); }
    // In the private tab the name comes first.
    void send(const std::string& text)
    {
        // In the private tab field 0 is the name and field 1 the text; elsewhere the text is field
        // 0.
        type(find("To player") ? 1 : 0, text);
        tap("btn_send");
    }

    test::Peer bert{server};
    int64_t bertId = 0;
};

TEST_F(ChatTest, TwoPlayersTalkInEveryChannelAndOneBlocksTheOther)
{
    bertSays("Anybody here?");
    EXPECT_TRUE(find("[Bert]:Anybody here?", bar()));
    EXPECT_TRUE(find("icon_notice", bar()));
    picture("chat_bar");
    openChat();
    EXPECT_FALSE(find("icon_notice", bar()));
    type(0, "Yes, me");
    // The first tap empties the field, so the second comes upon nothing to send. It may neither
    // send the line twice nor complain of missing text; that complaint is due only when she taps
    // again after a rest.
    doubleTap(find("btn_send"));
    EXPECT_EQ(bertGets<msg::SCInformMsg>().content(), "Yes, me");
    EXPECT_FALSE(find("Please write something first."));
    visitor.wait(1.5);
    tap("btn_send");
    EXPECT_TRUE(sees("Please write something first."));
    type(0, "Hi");
    visitor.tapAt(Eyes::middleOf(find("btn_send")));
    EXPECT_EQ(bertGets<msg::SCInformMsg>().content(), "Hi");
    tap("Yes, me");
    EXPECT_FALSE(find("Private talk")) << "her own line has no menu";
    EXPECT_FALSE(find("icon_notice", bar())) << "the open window has shown it";

    tap("Share");
    tap("btn_yes");
    EXPECT_TRUE(sees("You have no battle to share yet."));
    msg::SCBattleInfo battle;
    // This is 2^53 + 1, the first whole number that a double can't hold. If the id went through
    // one anywhere between the share and the replay, the request below would ask for a
    // neighbouring battle.
    battle.set_battleid(9007199254740993);
    // A quote and a backslash in the name have to come through the shared report unchanged.
    battle.mutable_defencer()->set_name("\"Quoted\\");
    server::rememberBattle(kept(bertId), battle, false);
    world().saveRecord(battle.battleid(), "record");
    // The comment tries to close a JSON string and add a field isWin of 1. The report must still
    // speak of a lost attack.
    bert.say<msg::CSShareBattleReport>(R"(toWorld: 1 comments: '","isWin":1,"x":"')");
    EXPECT_TRUE(sees("Attack lost against") && find(battle.defencer().name()));
    // The record is emptied first, as only the id that the client asks for matters here.
    world().saveRecord(battle.battleid(), {});
    tap("play");
    sync();
    EXPECT_EQ(last<msg::CSGetBattleReportView>().battleid(), battle.battleid());

    tap("Anybody here?");
    EXPECT_FALSE(find("Invite to league"));
    tap("Private talk");
    send("Just for you");
    EXPECT_EQ(bertGets<msg::SCInformMsg>().receivehumanname(), "Bert");
    EXPECT_TRUE(sees("You to"));
    // Her own name goes into the name field; send then fills the text field and taps.
    type(0, "Anna");
    send("To myself");
    EXPECT_TRUE(sees("You can't write to yourself."));

    tap("League");
    tap("Find a league");
    EXPECT_TRUE(waitFor([] { return find("Harbour Watch", module(ModuleId::Guild)); }));
    tapIn(ModuleId::Guild, "btn_close");
    // She passes through another league first, to show that its lines are gone once she is in the
    // next one.
    server::joinLeague(world(), kept(human().id()), *server::leaguesOn(world(), 1).back());
    server::postLeagueLine(world(), kept(human().id()).human().unionid(), server::LeagueLine::Alert, "Of her first league");
    EXPECT_TRUE(sees("Of her first league") && !find("Find a league"));
    server::leaveLeague(world(), kept(human().id()));
    joinNeighbours();
    EXPECT_TRUE(sees("Bert has joined the league.") && !find("Of her first league"));
    server::postLeagueLine(world(), human().unionid(), server::LeagueLine::Notice, "The newest notice");
    bertSays("Hello league", "channel: 8");
    ASSERT_TRUE(sees("The newest notice"));
    EXPECT_FALSE(find("Help one another*", window()));
    // Heights grow upwards, so the notice stands below the league line although that line came
    // later.
    EXPECT_LT(Eyes::middleOf(find("The newest notice", window())).y, Eyes::middleOf(find("Hello league", window())).y);
    bertSays("Psst", "channel: 2 name: 'Anna'");
    // The League tab is open, so the private line marks its own tab and leaves the world's alone.
    EXPECT_TRUE(find("icon_notice", find("tab3")) && !find("icon_notice", find("tab2")));

    tap("Hello league");
    tap("Block");
    bertSays("Can you hear me?");
    EXPECT_FALSE(find("*Can you hear me?"));
    // What Bert said before the block stays on the screen, and through the menu of such a line he
    // can be unblocked.
    tap("Hello league");
    tap("Unblock");
    EXPECT_TRUE(sees("The chat shows what this player says again."));
    bertSays("So you are back.", "channel: 8");
    EXPECT_TRUE(sees("So you are back."));
    tap("Hello league");
    tap("Block");

    // What she has missed comes with the next login, nothing comes twice, and he stays blocked.
    const size_t held = ChatModel::Instance()->getMsgs().size();
    server::saved::Player& neighbour = *server::neighbours(world()).front();
    // Takes the player from the connection, so that the whisper can't be delivered at once and has
    // to wait for the next login.
    world().clientOf(human().id())->playerId = 0;
    server::whisper(world(), neighbour, kept(human().id()), "While you were away");
    logInAgain();
    EXPECT_TRUE(sees("*While you were away"));
    EXPECT_EQ(ChatModel::Instance()->getMsgs().size(), held + 1);

    tap("btn_set");
    picture("chat_settings");
    // The one in brackets shows that the block has outlasted the login.
    tap("Unblock all (1)");
    // Private lines are switched off for the bar. The setting is true for what is hidden: the
    // world's line still appears there, and the whisper doesn't.
    tapNear("btn_1", "Private");
    tap("Save");
    server::sayInWorld(world(), 1, server::lineOf(world(), kept(bertId), "And now?"));
    EXPECT_TRUE(engine::settings::getBool("chatSeting_3") && !engine::settings::getBool("chatSeting_1"));
    EXPECT_TRUE(sees("[Bert]:And now?"));
    EXPECT_FALSE(find("*While you were away"));

    openChat();
    tap("See you in the arena.");
    tap("Visit base");
    EXPECT_TRUE(sees("Player card"));
}

TEST_F(ChatTest, APlayersLastBattleIsWatched)
{
    FightCSHelper::CSSelfBattle();
    ASSERT_TRUE(sees("Retreat"));
    // The battle runs for a while before the retreat, so that its record has something to replay.
    visitor.wait(4);
    retreat();
    tap("Return");
    ASSERT_TRUE(waitFor([] { return find("panel", bar()); })) << screen();
    constexpr int64_t kBattle = 77;
    // Bert has fought no battle himself. Anna's record is kept under an id of the test's choice
    // and entered as his last one, so the replay has real contents.
    world().saveRecord(kBattle, std::string(FightReportBuilder::Instance()->getRecord().content()));
    kept(bertId).mutable_forces()->set_lastbattle(kBattle);

    bertSays("What a fight!");
    openChat();
    tap("What a fight!");
    tap("Last battle");
    ASSERT_TRUE(sees("Replay"));
    EXPECT_FALSE(find("What a fight!"));
    tap("Leave");
    EXPECT_TRUE(waitFor([] { return find("panel", bar()); })) << screen();
}

TEST_F(ChatTest, HostileTextIsOnlyText)
{
    // Colour tags and a link, format signs, line breaks, broken UTF-8, several scripts with an
    // emoji, one endless word, nothing but line breaks, and a text that looks like a battle
    // report. They go through the loop in this order with the ids 1 to 8.
    const std::string texts[] = {
        "[ff0000]red[-] <a href=\"x\">link</a>",
        "%s%n%s%n%d",
        "one\ntwo\n\n\n\n\nthree\r\t",
        "cut \xe4\xb8 stray \x80\xff\xfe end",
        "中文字符 العربية кириллица 😀",
        std::string(60'000, 'W'),
        std::string(9'000, '\n'),
        R"({"isWin":1,"battleId":5})",
    };
    // A long mail scrolls, in a copy below its text.
    const auto isRead = [](const engine::Label& label) {
        // Climbs to the nearest label above this one, or to the top. A label within another is the
        // scrolling copy, and a fully transparent one is the text that the copy stands for;
        // neither has to fit its frame.
        const engine::Node* above = &label;
        while (above && !(above != &label && dynamic_cast<const engine::Label*>(above))) above = above->parent();
        return above || label.textColor().a == 0;
    };
    // Every text keeps to the size that its layout gives it, and the bar's to the bar.
    const auto expectAllFit = [isRead](engine::Node* panel) {
        for (engine::Node* node : shown(panel)) {
            const auto* label = dynamic_cast<engine::Label*>(node);
            if (!label || isRead(*label)) continue;
            // A label with a height of its own may fill it with lines: at font size 20, three
            // lines fit into 60. One without a height has to stay on one line and within a width,
            // which is smaller in the bar than in the windows.
            if (label->dimensions().height > 0)
                EXPECT_LE(static_cast<float>(label->lineCount()) * label->fontSize(), label->dimensions().height);
            else EXPECT_TRUE(label->lineCount() == 1 && label->contentSize().width < (panel == bar() ? 328 : 700)) << label->name();
        }
    };
    joinNeighbours();
    openChat();
    tap("League");
    int64_t id = 0;
    for (const std::string& text : texts) {
        // The same text serves as a name and as a content, in the chat and in a mail, since these
        // are drawn by different labels.
        msg::SCInformMsg line;
        line.set_channel(ChatData::League);
        line.set_sendhumanid((int64_t{1} << 32) + 2); // its lower half is the row of an alert
        line.set_unionrole(7);
        line.set_sendhumanname(text);
        line.set_content(text);
        server.send(line);
        msg::SCMailChange change;
        msg::DMail& mail = *change.add_add();
        mail.set_id(++id);
        mail.set_type(2);
        mail.set_subtype(0);
        mail.set_timestamp(engine::now() + id);
        mail.set_title(text);
        mail.set_detail(text);
        mail.set_sendername(text);
        server.send(change);
        sync();
        step(2);
        expectAllFit(window());
        expectAllFit(bar());
        // The letters of the tags and the per cent signs can still be read, so nothing has taken
        // them for markup or for a format.
        if (id == 2)
            EXPECT_TRUE(find("?ff0000?red?-? <a href*", window()) && find(texts[1], window()) && find("?%s%n%s%n%d?:%s%n*", bar()));
        if (id == 5) picture("chat_hostile");
    }
    // The text in JSON has not become a battle report.
    EXPECT_FALSE(find("report", window()) || find("node_3", window()));
    tap(texts[7]);
    EXPECT_TRUE(find("Block")) << "a player's line, not the league's";
    tapIn(ModuleId::Chat, "btn_close");

    tap("btn_mail");
    tap("Players");
    expectAllFit(module(ModuleId::MailView));
    // id is 8 here, the number of the last mail, so the mails are opened from the last to the
    // first.
    for (; id > 0; --id) {
        run(format("varn.MailModel:Instance():setSelectedMailId('%d')", id));
        expectAllFit(ModuleManager::Instance()->showModule(ModuleId::MailContent));
    }
}

TEST_F(ChatTest, AFloodKeepsTheReadersPlace)
{
    int count = 0;
    // The count goes on through all calls, also for a text without a number in it, so a line's
    // number is its place in the whole flood.
    const auto flood = [&](int lines, const char* text = "line %d") {
        msg::SCInformMsg line = server::lineOf(world(), kept(bertId), {});
        while (lines-- > 0) {
            line.set_content(format(text, ++count));
            server::sayInWorld(world(), 1, line);
        }
        sync();
        step(2);
    };
    const auto heightOf = [](int line) {
        const engine::Node* label = find(format("line %d", line), window());
        // A line that isn't on the screen gives -1, which the checks for more than 0 catch before
        // two heights are compared.
        return label ? Eyes::middleOf(label).y : -1;
    };
    openChat();
    flood(190);
    const float newest = heightOf(190);
    ASSERT_GT(newest, 0);
    flood(30);
    EXPECT_EQ(heightOf(220), newest);

    // Dragging down brings older lines into view. From here on the list must no longer follow the
    // newest line but hold the one she reads.
    visitor.drag({500, 400}, {500, 170});
    const float read = heightOf(216);
    ASSERT_GT(read, 0);
    flood(150);
    EXPECT_NEAR(heightOf(216), read, 0.5) << "though 150 lines have gone above it";
    EXPECT_FALSE(find("Block")) << "a drag is no tap";

    tapIn(ModuleId::Chat, "Private");
    tapIn(ModuleId::Chat, "World");
    // Lines with equal text can't be told apart by what they say, so the place has to be kept in
    // some other way. The 20 numbered ones after them give the test something to find: the last is
    // 540, and the one watched is 536.
    flood(150, "all the same");
    flood(20);
    visitor.drag({500, 400}, {500, 170});
    const int last = count;
    const float again = heightOf(last - 4);
    ASSERT_GT(again, 0);
    flood(100);
    EXPECT_NEAR(heightOf(last - 4), again, 0.5) << "though the lines that have gone look like those that stay";
    expectDrawnOnce(1501);
}

TEST_F(ChatTest, AFloodOfMailsOrGiftsIsDrawnOnce)
{
    for (int i = 0; i < 100; ++i)
        server::sendMail(world(), kept(bertId), kept(human().id()), server::MailType::Player, format("mail %d", i), "?");
    tap("btn_mail");
    tap("Players");
    ASSERT_TRUE(sees("mail 9"));
    expectDrawnOnce(161102);
    tapIn(ModuleId::MailView, "btn_close");

    std::string gifts;
    for (int i = 1; i <= 200; ++i)
        gifts += format(
            "add { id: %d type: 1 status: 1 resourceType: 3 resourceAmount: 1 createTime: 1 expireRemainTime: 90000000 deleteRemainTime: 1 }",
            i);
    // The gifts go to the client alone, since only the drawing is tested here and the server needs
    // no record of them.
    say<msg::SCPresentInfoChange>(gifts);
    openChat();
    tap("Gifts");
    expectDrawnOnce(6006);
}

TEST_F(ChatTest, MailsAreReadTakenAndAnswered)
{
    bert.say<msg::CSSendMail>(format("title: 'Peace?' detail: 'Let us be friends.' humanId: %d", human().id()));
    EXPECT_TRUE(bert.await<msg::SCSendMail>().result());
    tap("btn_mail");
    ASSERT_TRUE(sees("Supplies"));
    // Heights grow upwards: the supplies stand above the welcome while they can be taken, and
    // below it afterwards.
    EXPECT_GT(Eyes::middleOf(find("Supplies")).y, Eyes::middleOf(find("Welcome, commander")).y);
    EXPECT_TRUE(find("2", find("tab1")) && find("2", find("tab2")));
    const int64_t diamonds = human().diamond();
    const int32_t crates = ItemModel::Instance()->getItemNumBySnId(10001, false);
    tapNear("Read", "Supplies");
    EXPECT_FALSE(find("Reply"));
    tap("Take");
    sync();
    // Taking gives both things at once, 20 diamonds and one crate.
    EXPECT_EQ(human().diamond(), diamonds + 20);
    EXPECT_EQ(ItemModel::Instance()->getItemNumBySnId(10001, false), crates + 1);
    EXPECT_FALSE(find("icon_attachment"));
    EXPECT_LT(Eyes::middleOf(find("Supplies")).y, Eyes::middleOf(find("Welcome, commander")).y);
    tapNear("Read", "Supplies");
    EXPECT_TRUE(sees("Taken"));
    tapIn(ModuleId::MailContent, "btn_close");

    // Leaves the scroll hidden. The next mail has to show its text all the same.
    run(R"(-- as scripts do that show something else in the mails' place
           varn.DisplayUtil.SetNodeVisible(varn.ModuleManager:Instance():getModule(116):getBgNode('node_content.node_content'), 'scroll', false))");
    tap("Players");
    tapNear("Read", "Peace?");
    EXPECT_TRUE(sees("Let us be friends.") && find("From: Bert") && !find("Official"));
    tap("Reply");
    // A title of blanks counts as none. The title is asked for before the text, so the two
    // complaints come one after the other.
    type(0, "   ");
    tap("Send");
    EXPECT_TRUE(sees("Please give your mail a title."));
    type(0, " Gladly ");
    tap("Send");
    EXPECT_TRUE(sees("Please write a text."));
    type(1, "Peace it is.");
    picture("mail_answer");
    tap("Send");
    EXPECT_TRUE(sees("Your mail has been sent."));
    const msg::SCMailChange answer = bertGets<msg::SCMailChange>();
    ASSERT_EQ(answer.add_size(), 1);
    // The blank after the title is cut off, while the one before it arrives.
    EXPECT_EQ(answer.add(0).title() + '|' + answer.add(0).detail() + '|' + answer.add(0).sendername(), " Gladly|Peace it is.|Anna");
    EXPECT_TRUE(module(ModuleId::MailContent) && !module(ModuleId::MailWrite));
    tapIn(ModuleId::MailContent, "btn_close");

    // One reads to the end of a long one.
    std::string lines;
    // The doubled backslash leaves the escape to the parser of the message text, so 40 real line
    // breaks arrive.
    for (int line = 1; line <= 40; ++line) lines += format("Line %d\\n", line);
    say<msg::SCMailChange>(format("add { id: 900 title: 'Rules' type: 2 subtype: 0 timestamp: 9000000000000 detail: '%sThe end' }", lines));
    tapNear("Read", "Rules");
    // Gives the height at which the last character of the visible text stands. Transparent labels
    // are passed over, as they hold the same text without showing it. If no visible text ends so,
    // the result is 1000, above all that can be seen.
    const auto end = [] {
        for (engine::Node* node : shown(module(ModuleId::MailContent)))
            if (const auto* text = dynamic_cast<engine::Label*>(node); text && text->textColor().a > 0 && text->text().ends_with("The end"))
                return text->toWorld(text->characterPosition(text->text().size())).y;
        return 1000.f;
    };
    constexpr float kLowest = 172, kHighest = 448;
    // At first the end lies below the visible part. Four drags of 230 each could carry it far
    // beyond the top, so the scroll also has to stop once the end is in view.
    EXPECT_LT(end(), kLowest);
    picture("mail_long");
    for (int i = 0; i < 4; ++i) visitor.drag({568, 200}, {568, 430});
    EXPECT_TRUE(end() >= kLowest - 1 && end() < kHighest);
    // A new text in the hidden label has to reach the visible copy: the new one is found, and the
    // 1000 shows that the old one is gone.
    dynamic_cast<engine::Label&>(*find("txt_content", module(ModuleId::MailContent))).setText("In Anna's language");
    step();
    EXPECT_TRUE(find("In Anna's language") && end() == 1000);
    tapIn(ModuleId::MailContent, "btn_close");
    tapIn(ModuleId::MailView, "btn_close");

    tap("btn_rank");
    tap("Leviathan");
    picture("rank_tip_mail");
    tapIn(ModuleId::Rank, "btn_mail");
    EXPECT_TRUE(sees("To: Leviathan"));
}

TEST_F(ChatTest, GiftsAndHelpGoBothWays)
{
    joinNeighbours();
    // Client and server are set to the same stock, so that the sums after the gifts agree on both
    // sides.
    say<msg::SCHumanInfoChange>("human { gold: 0 oil: 500 }");
    kept(human().id()).mutable_human()->set_gold(0);
    kept(human().id()).mutable_human()->set_oil(500);
    const int64_t diamonds = human().diamond();
    openChat();
    EXPECT_TRUE(find("icon_notice", find("tab4")));
    tap("Gifts");
    tap("btn_receive");
    EXPECT_TRUE(sees("Taken"));
    EXPECT_EQ(human().oil(), 800);
    tap("btn_receive_out");
    ASSERT_TRUE(sees("A late gift"));
    // A late gift asks first, as it costs diamonds; the gold arrives and the diamonds grow fewer.
    tap("btn_yes");
    sync();
    EXPECT_EQ(human().gold(), 800);
    EXPECT_LT(human().diamond(), diamonds);

    std::string late;
    // Three late gifts for the client alone. The amount equals the id, so the number on the screen
    // tells which one a button belongs to.
    for (const int id : {701, 702, 703})
        late += format(
            "add { id: %d type: 1 status: 1 resourceType: 3 resourceAmount: %d createTime: 1 expireRemainTime: 0 deleteRemainTime: 90000000 }",
            id, id);
    say<msg::SCPresentInfoChange>(late);
    tap(Eyes::findNear("btn_receive_out", "701"));
    ASSERT_TRUE(sees("A late gift")) << "she goes on";
    tapIn(ModuleId::TradeDialog, "btn_close");

    // Unasked, the next one comes to where the finger still is.
    SettingModel::Instance()->switchConsumeConfirm();
    step(1, 1);
    // Once the first gift goes, the second moves up under the finger. The second tap must not take
    // it, so 702 has to be there still.
    doubleTap(Eyes::findNear("btn_receive_out", "701"));
    EXPECT_TRUE(find("702") && !find("701"));
    // The call switches to and fro, so a second one brings the question back for what follows.
    SettingModel::Instance()->switchConsumeConfirm();

    tap("Send a gift");
    ASSERT_TRUE(sees("Who gets your gift?"));
    EXPECT_FALSE(find("Anna", module(ModuleId::GuildSendGiftPlayer)));
    visitor.drag({500, 120}, {500, 520});
    tapIn(ModuleId::GuildSendGiftPlayer, "Bert");
    // The tax is a tenth, rounded up: 727 and 73 make 800. With 728 it would be 801, more than she
    // has.
    EXPECT_TRUE(sees("727") && find("73")) << "all that 800 pay for";
    tap("25%");
    tapIn(ModuleId::GuildSendGift, "btn_5");
    // 25 with a tax of 5 make 30.
    EXPECT_TRUE(find("25") && find("30"));
    // A refusal that answers nothing she has sent must not spoil the window: the gift is sent
    // right after it.
    say<msg::SCSendPresent>("result: false resourceType: 0 resourceAmount: 0 targetName: ''");
    tapIn(ModuleId::GuildSendGift, "btn_send");
    ASSERT_TRUE(sees("Gift sent"));
    EXPECT_TRUE(find("Bert", module(ModuleId::GuildSendGiftOver)));
    EXPECT_EQ(bertGets<msg::SCPresentInfoChange>().add(0).resourceamount(), 25);
    tap("OK");
    tapIn(ModuleId::GuildSendGiftPlayer, "btn_close");
    tapIn(ModuleId::Chat, "btn_close");

    tap(find("btn_1", find("node_cooperation")));
    tapNear("btn_help", "Research: Rifleman");
    EXPECT_TRUE(sees("1/5"));
    visitor.wait(0.5); // it rests too while one is helped
    // Two quick taps may send only one request.
    doubleTap(find("Help all"));
    EXPECT_EQ(received<msg::CSHelpSpeedUpAll>().size(), 1);
    EXPECT_TRUE(waitFor([] { return !find("0/5") && !find("node_cooperation"); }));
    tapIn(ModuleId::Chat, "btn_close");

    server::saved::Player& anna = kept(human().id());
    BuildingUnit* hall = unitOf(BuildingType::Headquarters);
    server::startWork(*world().clientOf(human().id()), *server::findBuilding(anna, hall->getUUID()), *anna.mutable_workers(0),
                      server::Upgrading, 2000);
    sync();
    lookAt(hall);
    tap("btn_tip");
    EXPECT_TRUE(sees("Your league has been asked for help."));
    EXPECT_FALSE(find("btn_tip"));
    const int64_t worker = anna.workers(0).id(), before = model().getWorkLeftTime(worker);
    bert.say<msg::CSHelpSpeedUpAll>();
    sync();
    // A help takes 5 per cent of 2000 seconds, which is 100'000 milliseconds. The check asks for
    // 90'000, so small differences in the clock don't matter.
    EXPECT_LT(model().getWorkLeftTime(worker), before - 90'000);
    ModuleManager::Instance()->showModule(ModuleId::LeagueHelp);
    EXPECT_TRUE(sees("Your call"));
    EXPECT_TRUE(sees("3/5", 20)) << "the neighbours answer";
    picture("chat_own_call");

    // Two calls that end in the same second take no third one with them.
    const std::string call =
        "add { id: %d type: 1 humanId: 5 humanName: 'Eve' createTime: 9000000000000 remainTime: %d buildingRemainTime: %d }";
    // After the five seconds below, the first call has run out and the work of the second is done,
    // both at 1.5 seconds. The third is left with about 85 of its 90 seconds.
    say<msg::SCLeagueEventInfoChange>(format(call, 1, 1500, 1500) + format(call, 2, 90'000, 1500) + format(call, 3, 90'000, 90'000));
    step(50, 0.1);
    const auto calls = GuildModel::Instance()->getEventCDData();
    EXPECT_EQ(calls.front().event->id(), 3);
    EXPECT_NEAR(static_cast<double>(calls.front().work.left()), 85'000, 1500);
}

// The list has fewer cells than calls.
TEST_F(ChatTest, ACallThatIsOutOfSightRunsOn)
{
    joinNeighbours();
    std::string calls;
    for (int id = 1; id <= 30; ++id)
        calls += format("add { id: %d type: 1 humanId: 5 humanName: 'Eve' createTime: 9000000000000 remainTime: 900000 "
                        "buildingRemainTime: 900000 }",
                        id);
    // The window is open before the calls arrive, so they have to appear in a list that is already
    // shown.
    ModuleManager::Instance()->showModule(ModuleId::LeagueHelp);
    sync();
    say<msg::SCLeagueEventInfoChange>(calls);
    ASSERT_TRUE(sees("14 min*"));
    auto* list = dynamic_cast<engine::ScrollView*>(find("scroll_gift", find("node_guild_help")));
    // At the bottom the cells serve other calls, so nothing on the screen counts for the first
    // ones. After 120 of 900 seconds somewhat less than 13 minutes remain, which reads as 12.
    list->jumpToBottom();
    step(120, 1);
    list->jumpToTop();
    step();
    EXPECT_TRUE(find("12 min*") && !find("14 min*"));
}

TEST(GiftTest, TheStockPaysForGiftAndTax)
{
    struct Case {
        int32_t type, limit, percent, stock, amount, tax;
    };
    // The gift is the largest whose sum with the tax, rounded up, stays within the stock: at a
    // fifth, 416 and 84 make 500, while 417 would need 501. A share of the limit can be the
    // tighter bound: 25 per cent of 10 gives 3. In the fourth case limit and stock meet exactly,
    // as 30 and 3 make 33. A negative limit gives no gift and no tax.
    for (const Case& c :
         {Case{2, 1000, 100, 500, 416, 84},
          {4, 1000, 100, 500, 454, 46},
          {4, 10, 25, 500, 3, 1},
          {3, 30, 100, 33, 30, 3},
          {3, -5, 50, 9, 0, 0}}) {
        const auto gift = GuildSendGiftModule::giftOf(c.type, c.limit, c.percent, c.stock);
        EXPECT_EQ(gift.amount, c.amount);
        EXPECT_EQ(gift.tax, c.tax);
    }
}

} // namespace
