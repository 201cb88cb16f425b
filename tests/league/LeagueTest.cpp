// The league window by touches against the local server, with a second player on a plain socket.
#include "engine/base/Format.h"
#include "game/city/unit/FunctionUnit.h"
#include "game/config/ConfPromptlyDirectedInfo.h"
#include "game/league/guild/GuildModule.h"
#include "game/league/guild/GuildPlayerSearchTab.h"
#include "game/league/guild/GuildPromptlyDirectedInfoTab.h"
#include "game/league/guild/GuildSignModule.h"
#include "game/model/GuildModel.h"
#include "game/model/GuildWarModel.h"
#include "server/league/Leagues.h"
#include "tests/support/MapVisitor.h"
#include "tests/support/PeerPlayer.h"

#include <league.pb.h>

namespace {

using namespace varn;
using engine::format;
using test::PeerPlayer;

test::Base settled()
{
    test::Base base;
    base.human = "level: 9 diamond: 350 gold: 0 oil: 0 medals: 300";
    base.add(1, 5, 26, 17);
    return base;
}

class LeagueTest : public test::MapVisitor {
protected:
    LeagueTest() : MapVisitor(settled()) {}
    static GuildModule* window() { return GuildModule::shown(); }
    static bool isMarked() { return find("icon_notice", find("node_guild")); }
    static bool isCalledForHelp() { return find("btn", city().getFunctionUnit(FunctionUnitSn::LeagueHelp)); }
    void openWindow()
    {
        tapNear("btn_1", "node_guild");
        ASSERT_TRUE(waitFor([] { return window() && window()->getTabIndex() != 0; }));
        sync();
    }
    void tapIn(ModuleType panel, const std::string& what) { tap(find(what, module(panel))); }
    void choose(const std::string& player, const std::string& deed)
    {
        tapIn(ModuleId::Guild, player);
        tap(deed);
        sync();
    }
    // The inputs of the uppermost panel are the last ones.
    void typeLast(const std::string& text)
    {
        const auto inputs = std::ranges::count_if(shown(), [](engine::Node* node) { return dynamic_cast<engine::EditBox*>(node); });
        type(static_cast<size_t>(inputs) - 1, text);
    }
    template <class Kind>
    static std::vector<Kind*> all()
    {
        std::vector<Kind*> found;
        for (engine::Node* node : shown())
            if (auto* one = dynamic_cast<Kind*>(node)) found.push_back(one);
        return found;
    }
};

TEST_F(LeagueTest, FoundsOneAndRunsIt)
{
    PeerPlayer bert(server, "Bert"), pia(server, "Pia");
    openWindow();
    EXPECT_EQ(window()->getTabIndex(), GuildModule::Leagues);
    tap("Found a league");
    type(0, "Lantern Guard");
    type(1, "By night");
    type(2, "9999999999");
    type(3, "-1x23");
    say<msg::SCGetLeagueInfo>("leagueInfo { id: 5 name: 'Late' }");
    EXPECT_EQ(window()->getTabIndex(), GuildModule::Home) << "looked up before the form was open";
    for (const char* box : {"checkbox_2", "checkbox_2"}) tap(box);
    tap("btn_flag");
    std::vector<engine::Node*> flags = shown(module(ModuleId::GuildSelectIcon));
    std::erase_if(flags, [](engine::Node* node) { return node->name() != "img_photo"; });
    tap(flags.at(6));
    tap("Confirm");
    tap("btn_creat");
    tap("btn_yes");
    ASSERT_TRUE(sees("My league"));
    ASSERT_TRUE(sees("By night"));
    EXPECT_EQ(last<msg::CSCreateLeague>().ShortDebugString(),
              R"(name: "Lantern Guard" description: "By night" joinType: 1 needMedal: 2147483647 needLevel: 12 flag: 7)");
    EXPECT_EQ(human().diamond(), 150);

    tap("Edit");
    type(1, "0");
    type(2, "");
    say<msg::SCLeagueInfoChange>("addMsg { id: 9001 type: 2 createTime: 1 humanName: 'Eve' }");
    say<msg::SCLeagueInfoChange>("delMsg: 9001");
    say<msg::SCLeagueInfoChange>(format("leagueInfo { id: %d description: 'By day' }", human().unionid())); // another officer's
    tap("Save");
    sync();
    EXPECT_EQ(last<msg::CSEditLeague>().ShortDebugString(), R"(description: "By day" joinType: 1 needMedal: 0 needLevel: 0 flag: 7)");
    EXPECT_EQ(window()->getTabIndex(), GuildModule::Home);

    // No neighbour had so many medals.
    for (PeerPlayer* applicant : {&pia, &bert}) {
        step(1, 1);
        EXPECT_EQ(applicant->refusalOf<msg::CSApply>(format("leagueId: %d", human().unionid())), "");
    }
    sync();
    EXPECT_TRUE(find("2", find("tab3")));
    tap("Applications");
    EXPECT_FALSE(find("icon_notice", find("tab3")));
    EXPECT_GT(Eyes::middleOf(find("Bert")).y, Eyes::middleOf(find("Pia")).y) << "the newest first";
    say<msg::SCLeagueInfoChange>("addMsg { id: 9002 type: 2 createTime: 1 humanName: 'Last' }");
    const Vec2 refuse = Eyes::middleOf(Eyes::findNear("Refuse", "Pia"));
    for (int touch = 1; touch <= 2; ++touch) {
        tapAt(refuse);
        sync();
    }
    EXPECT_EQ(received<msg::CSRefuseApply>().size(), 1) << "the next applicant has come to where the finger is";
    visitor.wait(0.5);
    const Vec2 accept = Eyes::middleOf(Eyes::findNear("Accept", "Bert"));
    engine::EventDispatcher& events = engine::Director::instance().events();
    events.touch(engine::EventDispatcher::Phase::Began, {{0, accept}});
    say<msg::SCLeagueInfoChange>("addMsg { id: 9001 type: 2 createTime: 9000000000000 humanName: 'Eve' }");
    EXPECT_GT(Eyes::middleOf(find("Eve")).y, Eyes::middleOf(find("Bert")).y) << "she has taken his row";
    events.touch(engine::EventDispatcher::Phase::Ended, {{0, accept}});
    sync();
    say<msg::SCLeagueInfoChange>("delMsg: 9001");
    EXPECT_EQ(bert.await<msg::SCHumanInfoChange>().human().unionname(), "Lantern Guard");
    EXPECT_FALSE(find("Pia"));

    tap("Find players");
    tap("btn_search");
    ASSERT_TRUE(sees("Enter a commander's name first."));
    type(0, "mar");
    tap("btn_search");
    ASSERT_TRUE(sees("Old Marshal"));
    EXPECT_GT(Eyes::middleOf(find("Old Marshal")).y, Eyes::middleOf(find("Marrow")).y) << "the highest level first";
    const auto rows = [] { return all<GuildSearchPlayerItem>().size(); };
    const size_t few = rows();
    msg::SCSearchPlayer many;
    for (int level = 1; level <= 3000; ++level) many.add_player()->set_level(level);
    server.send(many);
    sync();
    EXPECT_TRUE(find("3000"));
    EXPECT_LT(rows(), 20u) << "only those in sight";
    tap("btn_search");
    ASSERT_TRUE(waitFor([&] { return rows() == few; }));
    choose("Marrow", "Invite");
    choose("Old Marshal", "View league");
    ASSERT_TRUE(sees("Leviathan"));
    const Vec2 cross = Eyes::middleOf(find("btn_close", module(ModuleId::Guild)));
    tapAt(cross);
    visitor.wait(0.35);
    tapAt(cross);
    visitor.wait(0.5);
    ASSERT_TRUE(window()) << "the second tap was for the page that lay over the players";
    ASSERT_EQ(window()->getTabIndex(), GuildModule::Players);

    tap("Find leagues");
    tap("Advertise");
    typeLast("Join us");
    tapIn(ModuleId::GuildRecommend, "btn_send");
    tap("btn_yes");
    ASSERT_TRUE(sees("“Join us”"));
    tap("Advertise");
    const std::string left = wordsOf(find("txt_day"));
    step(70, 1);
    EXPECT_NE(wordsOf(find("txt_day")), left);
    typeLast("Join us now");
    tap("btn_change_notice");
    ASSERT_TRUE(sees("“Join us now”"));
    EXPECT_EQ(human().diamond(), 50);

    tap("My league");
    ASSERT_TRUE(sees("Marrow"));
    tap("Notice");
    tap("Notice to the league");
    EXPECT_FALSE(module(ModuleId::GuildSendNotice));
    tap("Notice");
    tap("Send");
    ASSERT_TRUE(sees("Write your notice first."));
    typeLast("Muster at dawn");
    tap("Send");
    sync();
    EXPECT_EQ(last<msg::CSSendNotice>().notice(), "Muster at dawn");
    EXPECT_FALSE(module(ModuleId::GuildSendNotice));
    tapIn(ModuleId::Guild, "btn_mail");
    ASSERT_TRUE(sees("*Everyone in the league*"));
    tapIn(ModuleId::MailWrite, "btn_close");

    tapIn(ModuleId::Guild, human().name());
    EXPECT_FALSE(find("Visit")) << "her own row has no menu";
    tapIn(ModuleId::Guild, "Bert");
    const Vec2 promote = Eyes::middleOf(find("Promote"));
    tapAt(promote);
    visitor.wait(0.35);
    tapAt(promote);
    sync();
    EXPECT_TRUE(received<msg::CSChangeRole>().empty()) << "a role has come to where the finger is";
    EXPECT_TRUE(find("Member(2)"));
    visitor.wait(0.5);
    tap("Marshal(0/3)");
    sync();
    EXPECT_EQ(bert.await<msg::SCHumanInfoChange>().human().unionrole(), server::Role::Marshal);
    choose("Marrow", "Remove");
    tap("Confirm");
    ASSERT_TRUE(sees("2/30"));
    choose("Bert", "Make leader");
    tap("Confirm");
    sync();
    EXPECT_EQ(human().unionrole(), server::Role::Marshal);
    choose("Bert", "Promote");
    EXPECT_FALSE(find("Deputy(*")) << "a marshal makes no deputy";
    tap("Find leagues");
    EXPECT_FALSE(find("Elite(*"));
    EXPECT_EQ(window()->getTabIndex(), GuildModule::Leagues) << "the touch that closes the menu goes on";

    tapIn(ModuleId::Guild, "btn_close");
    tap("btn_rank");
    tap("Leviathan");
    EXPECT_FALSE(find("Recruit")) << "he is in a league";
    tap("Stormbringer");
    picture("rank_recruit");
    tap("Recruit");
    ASSERT_TRUE(sees("The invitation is on its way."));
}

TEST_F(LeagueTest, FollowsWhatAnotherLeaderDoes)
{
    const std::string hostile = "[ff0000]%s%n <a href=x>\\nПривет";
    PeerPlayer bert(server, "Bert");
    bert.refusalOf<msg::CSCreateLeague>("name: 'Owls' description: '" + hostile + "' joinType: 1 needMedal: 0 needLevel: 15 flag: 3");
    bert.refusalOf<msg::CSAdvertiseLeague>("content: '" + hostile + "'");
    openWindow();
    EXPECT_TRUE(find("“[ff0000]%s%n <a href=x> Привет”"));
    tap("Owls");
    tap("Join");
    ASSERT_TRUE(sees("This league asks for level 15."));
    tap("Find a league");
    tapIn(ModuleId::Guild, "btn_close");

    EXPECT_TRUE(isMarked()) << "a league of the neighbours has invited her";
    goOut();
    tap("btn_home");
    ASSERT_TRUE(waitFor([] { return find("btn_shop") && !city().isLocked(); }));
    EXPECT_TRUE(isMarked());
    openWindow();
    tap("Invitations");
    const Vec2 accept = Eyes::middleOf(Eyes::findNear("Accept", "Ironclad Pact"));
    visitor.drag(accept, accept - Vec2(0, 25));
    sync();
    EXPECT_TRUE(received<msg::CSAgreeInvite>().empty()) << "who scrolls answers nobody";
    tapNear("Refuse", "Ironclad Pact");
    tapIn(ModuleId::Guild, "btn_close");
    EXPECT_FALSE(isMarked());
    expectServerAgrees();

    bert.refusalOf<msg::CSInviteHuman>(format("humanId: %d", human().id()));
    sync();
    EXPECT_TRUE(isMarked());
    openWindow();
    tap("Invitations");
    choose("Bert", "View league");
    EXPECT_TRUE(find("[ff0000]%s%n <a href=x> Привет"));
    tap("Invitations");
    EXPECT_FALSE(find("Ironclad Pact"));
    tap("Accept");
    ASSERT_TRUE(sees("2/30"));
    EXPECT_FALSE(isMarked() || find("Edit"));
    tapIn(ModuleId::Guild, "Bert");
    EXPECT_TRUE(find("Online"));
    tap("Applications");
    ASSERT_TRUE(sees("Night Heron"));
    EXPECT_FALSE(find("Accept"));

    tap("My league");
    bert.refusalOf<msg::CSChangeRole>(format("targetId: %d role: 2", human().id()));
    tap("Edit");
    tap(all<engine::EditBox>().front());
    ASSERT_TRUE(engine::EditBox::inputOwner());
    constexpr ModuleType kForMembers[] = {
        ModuleId::GuildSign,     ModuleId::GuildSendNotice, ModuleId::GuildRecommend, ModuleId::GuildSendGiftPlayer,
        ModuleId::GuildSendGift, ModuleId::GuildBattleInfo, ModuleId::GuildSelectIcon};
    for (const ModuleType panel : kForMembers) ASSERT_TRUE(ModuleManager::Instance()->showModule(panel));
    bert.refusalOf<msg::CSKickMember>(format("targetId: %d", human().id()));
    ASSERT_TRUE(sees("You have been removed from your league."));
    for (const ModuleType panel : kForMembers) EXPECT_TRUE(waitFor([&] { return !module(panel); }, 1)) << panel;
    EXPECT_TRUE(waitFor([] { return !engine::EditBox::inputOwner(); }, 1)) << "its form has gone";
    EXPECT_TRUE(find("txt_prize"));
    EXPECT_FALSE(find("Save"));

    // She gets in while she looks at another page, which stays alone.
    tap("Find a league");
    type(0, "ironc");
    tap("btn_search");
    sync();
    EXPECT_FALSE(find("Owls"));
    tap("Ironclad Pact");
    tap("Join");
    ASSERT_TRUE(sees("Your application has been sent."));
    tap("Find a league");
    ASSERT_TRUE(sees("My league"));
    EXPECT_FALSE(find("Leave"));
    tap("My league");
    ASSERT_TRUE(sees("9/30"));

    // What no server of ours would let through.
    msg::SCLeagueInfoChange change;
    change.mutable_leagueinfo()->set_id(human().unionid());
    change.mutable_leagueinfo()->set_name("Cut \xd0" + std::string(50'000, 'W'));
    change.mutable_leagueinfo()->set_description(std::string(500, '\n') + "%n");
    server.send(change);
    sync();
    EXPECT_TRUE(find("Cut *..."));
    picture("league_hostile");
}

TEST_F(LeagueTest, SignsInImpeachesAndLeaves)
{
    openWindow();
    for (const char* league : {"Ironclad Pact", "Harbour Watch"}) {
        tapIn(ModuleId::Guild, "tab2");
        tap(league);
        ASSERT_TRUE(sees("Join"));
        auto* members = dynamic_cast<engine::ScrollView*>(find("scroll", window()));
        EXPECT_EQ(members->percentVertical(), 0) << league;
        members->jumpToBottom();
    }
    const Vec2 join = Eyes::middleOf(find("Join"));
    tapAt(join);
    ASSERT_TRUE(sees("10/30"));
    tapAt(join);
    EXPECT_FALSE(module(ModuleId::AskDialog)) << "\"Leave\" has come to where the finger is";
    EXPECT_TRUE(waitFor([] { return isCalledForHelp(); }));
    EXPECT_TRUE(find("icon_notice", find("btn_3")));
    tap("Sign in");
    tap("Calendar");
    ASSERT_TRUE(module(ModuleId::GuildSign)) << "only a tap beside it closes it";
    tap("btn_help");
    ASSERT_TRUE(sees("Tap the framed reward*"));
    tap(find("size", all<GuildSignItem>().at(0)));
    sync();
    EXPECT_TRUE(received<msg::CSLeagueSign>().empty()) << "that touch has only closed the rules";
    tap(find("size", all<GuildSignItem>().at(3)));
    ASSERT_TRUE(sees("Crystalx100"));
    picture("league_reward_tip");
    tapAt({20, 20});
    tap(find("size", all<GuildSignItem>().at(0)));
    sync();
    EXPECT_EQ(human().gold(), 2000);
    EXPECT_TRUE(find("icon_received", all<GuildSignItem>().at(0)));
    EXPECT_FALSE(find("icon_frame", all<GuildSignItem>().at(1)));
    EXPECT_FALSE(find("Claim", find("node_sign_box_3")));
    doubleTap(Eyes::findNear("Claim", "node_sign_box_2"));
    EXPECT_EQ(received<msg::CSObatainLeagueSign>().size(), 1);
    EXPECT_TRUE(find("icon_received", find("node_sign_box_2")));
    EXPECT_TRUE(find("icon_notice", find("btn_3", window()))) << "the first box still waits";
    tapNear("Claim", "node_sign_box_1");
    sync();
    EXPECT_EQ(human().gold(), 7000);
    EXPECT_FALSE(find("icon_notice", find("btn_3", window())));
    const Vec2 box = Eyes::middleOf(find("size", find("node_sign_box_3")));
    for (size_t tries = 3; tries <= 4; ++tries) {
        tapAt(box);
        ASSERT_TRUE(sees("Too few members have signed in today."));
        visitor.wait(4);
        EXPECT_EQ(received<msg::CSObatainLeagueSign>().size(), tries) << "a refusal ends the waiting too";
    }
    auto* days = dynamic_cast<engine::ScrollView*>(find("scroll", module(ModuleId::GuildSign)));
    days->jumpToBottom();
    say<msg::SCLeagueInfoChange>("sign { leagueSignAmount: 30 }");
    EXPECT_EQ(days->percentVertical(), 100) << "she reads on while others sign in";
    tapIn(ModuleId::GuildSign, "btn_close");

    GuildWarModel::Instance()->saveBattleState(0, 1000);
    tap("Leave");
    ASSERT_TRUE(sees("You cannot leave during a league battle."));
    logInAgain();
    if (!window()) openWindow();
    visitor.wait(0.5);
    tap("Leave");
    tap("Confirm");
    sync();
    EXPECT_FALSE(window() || isCalledForHelp() || find("*Harbour Watch*", module(ModuleId::ChatDialog)));
    EXPECT_EQ(human().unionid(), 0);
    expectServerAgrees();

    openWindow();
    tap("Driftwood Company");
    tap("Join");
    ASSERT_TRUE(sees("4/30"));
    tap("Nadia Flint");
    EXPECT_FALSE(find("Impeach"));
    tap("My league");
    choose("Saltbeard", "Impeach");
    ASSERT_TRUE(sees("The leader has been impeached."));
    EXPECT_TRUE(find("Edit"));
    choose("Saltbeard", "Visit");
    ASSERT_TRUE(sees("Player card"));
    tap("Home");
    ASSERT_TRUE(sees("My league"));
}

TEST_F(LeagueTest, TheScriptsMakeAndRefreshThePages)
{
    ConfPromptlyDirectedInfo::m_rows.clear();
    ConfPromptlyDirectedInfo::m_rows[1].row = "7, a,b, C, D, E";
    ConfPromptlyDirectedInfo::m_rows[2].row = "0, 12, x1, , 00";
    server::joinLeague(server.world(), *server.world().players.find(human().id()), *server::leaguesOn(server.world(), 1).front());
    sync();
    openWindow();
    EXPECT_EQ(window()->getTabIndex(), GuildModule::Home);
    tap("Rights");
    std::string cells;
    for (PromptlyDirectedItem* cell : all<PromptlyDirectedItem>()) {
        const auto* box = dynamic_cast<engine::CheckBox*>(find("checkbox", cell));
        cells += (box ? box->isSelected() ? "yes" : "no" : wordsOf(find("txt", cell))) + "|";
    }
    EXPECT_EQ(cells, "7|a,b|C|D|E|no|yes|x1|no|no|");

    run(R"(window = varn.ModuleManager:Instance():getModule(154)
           window:setLuaFunction('GuildMsgTab', function(name) print('asked for ' .. name) end)
           window:removeLuaFunction('GuildSearchTab_updateView'))");
    tap("Applications");
    EXPECT_TRUE(logged("asked for GuildMsgTab"));
    EXPECT_FALSE(find("Nobody has applied."));
    tap("Find leagues");
    EXPECT_TRUE(find("btn_search"));
    EXPECT_FALSE(find("Northern Crown"));
    run(R"(local page = nil
           window:setLuaFunction('GuildMsgTab', function() page = varn.GuildMsgTab:create() return page end)
           window:setLuaFunction('GuildMsgTab_updateView', function() page:updateView() window:removeAllFunction() end))");
    tap("Applications");
    EXPECT_TRUE(find("Nobody has applied.")) << "a page that was not made is asked for again";
    tap("Find players");
    EXPECT_FALSE(find("btn_search"));
}

} // namespace
