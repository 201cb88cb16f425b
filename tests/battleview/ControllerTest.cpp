// The battle's life: its clock and queue, and that it can be taken away at any moment without a trace.
#include "game/battle/input/BattleInfo.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/effect/BattleEffectPoolManager.h"
#include "game/battleview/hud/BattleSkillItem.h"
#include "game/battleview/record/FightReportBuilder.h"
#include "game/core/app/Game.h"
#include "game/core/base/ByteArray.h"
#include "tests/battleview/BattleViewTest.h"

#include <session.pb.h>

#include <sanitizer/allocator_interface.h>

using namespace varn;

namespace {

// Starts, disturbs, ends and removes battles and checks what becomes of the clock, the message
// queue, the screens, the processes and the memory. Nodes of the scene and living processes are
// counted before a battle and compared after its removal, and stir() drives a battle frame by
// frame into its busiest states. A dialog opened at the end and answered by a tap shows that
// nothing left behind still takes the touches.
class Controller : public test::BattleViewTest {
protected:
    // Counts the node itself too, so a leaf gives 1; the node must not be null.
    static size_t nodesBelow(const engine::Node* node)
    {
        size_t count = 1;
        for (const engine::Node* child : node->children()) count += nodesBelow(child);
        return count;
    }
    // Only living entries of groups 0 and 1 count, as a list may still hold dead ones.
    static size_t processes()
    {
        size_t count = 0;
        for (const int group : {0, 1})
            count += static_cast<size_t>(
                std::ranges::count(ProcessManager::Instance()->getProcessDict(group).members, true, &ProcessManager::Entry::alive));
        return count;
    }
    // Troops under way, shells in the air, a skill that waits for its aim, and the pause of the super weapon.
    void stir(int frame)
    {
        // Frame numbers have to start at 0 and leave none out: the weapon that strikes in frame 15
        // is the one added in frame 2. A step is a quarter of a second, so that is 13 * 0.25 =
        // 3.25 seconds later.
        FightServer* battleServer = FightServer::Instance();
        if (frame == 1) drop("a", 19, 27);
        if (frame == 2) battleServer->CSSuperWeaponAdd(18, 31);
        if (frame == 4) battleServer->CSBattleSkillUse(Particles, false, 28, 28, 2300, 2300, "");
        if (frame == 7) battleServer->CSBattleSkillUse(AirStrike, false, 28, 28, 2300, 2300, "");
        if (frame == 15) battleServer->CSSuperWeaponSkillStart("colossus");
        step(1, 0.25);
    }
    void expectThatTouchesCount()
    {
        bool answered = false;
        ModuleManager::Instance()->showTipInfoModule("Well", "Anybody there?", "Here", [&] { answered = true; });
        tap("Here");
        EXPECT_TRUE(answered);
        step();
    }
};

TEST_F(Controller, PlaysMessagesInTheirOrderWhenTheClockHasReachedThem)
{
    planRaid();
    begin();
    std::vector<std::string> played;
    EventListeners ears;
    ears.listen(Event::CureBegan, [&](const std::string& id) { played.push_back(id); });
    ears.join();
    const auto sayIn = [](float seconds, const std::string& id) {
        say<msg::SCBattleSkillCureBegin>("id: '" + id + "' timestamp: " + std::to_string(battle().getTime() + seconds));
    };

    // The queue keeps the order of arrival: early is due at 0.5 but stands behind late, so nothing
    // plays before 0.95 and then both do.
    sayIn(0.95f, "late");
    sayIn(0.5f, "early");
    runFor(0.9);
    EXPECT_TRUE(played.empty());
    runFor(0.1);
    EXPECT_EQ(played, (std::vector<std::string>{"late", "early"}));

    played.clear();
    sayIn(0.95f, "fast");
    const float before = battle().getTime();
    run("varn.BattleManager:Instance():setBattlePause(true)");
    FightServer::Instance()->CSBattlePause(99); // scripts may cut that short
    runFor(2);
    // Speed 0 holds the clock as the pause did, so the end of the pause changes nothing.
    run("local battle = varn.BattleManager:Instance() battle:setBattlePause(false) battle:setPlaySpeed(0)");
    runFor(2);
    EXPECT_EQ(battle().getTime(), before);
    // At double speed 0.4 seconds bring the clock 0.8 further, short of 0.95, and the next 0.1
    // bring it to 1.0.
    ResponderManager::dispatch(Event::BattleSpeed, 2);
    runFor(0.4);
    EXPECT_TRUE(played.empty());
    runFor(0.1);
    EXPECT_EQ(played.size(), 1u);

    // One that starts the next battle takes the rest of the queue with it.
    played.clear();
    ears.listen(Event::CureBegan, [&](const std::string& id) {
        played.push_back(id);
        // The queue is being played while this replaces the battle, so the playing must notice
        // that the rest belongs to the old one.
        battle().start(nullptr, &input, 0);
    });
    sayIn(0, "restart");
    sayIn(0, "never");
    runFor(1);
    EXPECT_EQ(played, std::vector<std::string>{"restart"});
    EXPECT_EQ(battle().getPlaySpeed(), 1);
    EXPECT_EQ(all<BattleModule>().size(), 1u);
    EXPECT_TRUE(actor("hq"));

    for (int twice = 0; twice < 2; ++twice) battle().endBattle(0);
    runFor(0.5);
    EXPECT_EQ(received<msg::CSBattleResult>().size(), 1u);
    EXPECT_TRUE(find("txt_uploading"));
}

TEST_F(Controller, WhatComesAtTheWrongTimeNeitherEndsNorHoldsUpTheBattle)
{
    planRaid();
    begin();
    ByteArray record;
    battle().playServerReport(record);
    ASSERT_TRUE(live()) << "it was asked for before the battle";
    // At 1e9 it does not fall due within the battle's time, and as the queue plays in order,
    // waiting for it would hold up the end.
    say<msg::SCBattleSkillCureBegin>("id: 'a' timestamp: 1e9");
    std::string casts;
    // Counts to 200 inclusive and so makes 201 casts, which are refused as one message with one
    // line in the log.
    for (int cast = 0; cast <= 200; ++cast) casts += "heroSkill {}";
    say<msg::SCEnableHeroSkill>(casts);
    EXPECT_EQ(logged("a battle: no battle sends such a SCEnableHeroSkill"), 1);
    FightServer::Instance()->end(0);
    EXPECT_TRUE(until([] { return !battle().inBattle(); }, 2));
    battle().playServerReport(record);
    ASSERT_TRUE(live()) << "its result is still to come";
    finish();
    battle().playServerReport(FightReportBuilder::Instance()->getRecord());
    EXPECT_TRUE(battle().isReplay());
    run("assert(varn.BattleManager:Instance():isPassableForAreaValue(2, 2, 2))");
    runFor(1);
    EXPECT_FALSE(module(ModuleId::BattleResult));
}

TEST_F(Controller, ABattleThatTheServerEndsIsOverAndNotReported)
{
    planRaid();
    begin();
    drop("a", 19, 27);
    runFor(1);
    say<msg::SCBattleResult>("battleType: 1 isWin: true levelResult: 1");
    ASSERT_TRUE(until([] { return module(ModuleId::BattleResult); }, 5));
    runFor(1);
    EXPECT_FALSE(battle().inBattle());
    EXPECT_EQ(FightServer::Instance()->getState(), FightServer::State::Ended);
    // The result came from the server, so nothing is reported back to it.
    EXPECT_TRUE(received<msg::CSBattleResult>().empty());
}

TEST_F(Controller, ABattleWhoseResultIsRefusedCanBeLeft)
{
    planRaid();
    begin();
    FightServer::Instance()->end(0);
    ASSERT_TRUE(sees("This battle is not being fought.")) << "the server's word";
    ASSERT_TRUE(sees("Leave"));
    picture("battle_unconfirmed");
    say<msg::SCErrorNotice>("type: 1 content: 'Maintenance at noon.'");
    // The result arrives after the refusal and withdraws the offer to leave, but the notice stays
    // until it is confirmed.
    say<msg::SCBattleResult>("battleType: 1 isWin: true levelResult: 1");
    ASSERT_TRUE(until([] { return module(ModuleId::BattleResult); }, 5));
    step(2);
    EXPECT_FALSE(find("Leave")) << "it was only late";
    ASSERT_TRUE(sees("Maintenance at noon.")) << "nobody has read that";
    step(8, 0.1);
    tap("Confirm");
    tap("Return");
    ASSERT_TRUE(until([] { return !field(); }, 2));

    begin();
    server.behave({.delay = 1000, .gateway = server::Gateway::Hasty});
    FightServer::Instance()->end(0);
    runFor(0.8);
    EXPECT_FALSE(find("Leave")) << "the server's time alone says nothing of the result";
    // The tap waits for the button, which appears only once the result has been missing for longer
    // than the 0.8 seconds above.
    tap("Leave");
    ASSERT_TRUE(until([] { return !field(); }, 2));
    EXPECT_EQ(battle().getState(), BattleState::Idle);
    expectThatTouchesCount();
}

TEST_F(Controller, TheServersNextBattleWaitsUntilThisOneHasBeenFought)
{
    planRaid();
    const auto serverBegins = [&](int64_t id) {
        input.set_battleid(id);
        MsgIDMgr::Instance()->doMsg(MsgId::SCBattleInfo, input.SerializePartialAsString());
        run("varn.MsgStoreManager:Instance():doSCBattleInfo()");
        step();
    };
    const auto fought = [] { return battle().getBaseInfo()->base.battleId; };
    for (const int64_t id : {1, 2}) serverBegins(id);
    EXPECT_EQ(fought(), 2) << "nothing had been done in the first";
    awaitTouches();
    drop("a", 19, 27);
    ASSERT_TRUE(until([] { return actor("a1"); }, 10));
    // A troop has landed by now, so the third battle has to wait, and it starts after Return.
    serverBegins(3);
    EXPECT_TRUE(actor("a1"));
    EXPECT_EQ(fought(), 2);
    finish();
    tap("Return");
    ASSERT_TRUE(until([&] { return actor("hq") && fought() == 3; }, 10));

    awaitTouches();
    serverBegins(4);
    // Takes the running battle and the waiting one; five seconds later nothing has started.
    battle().removeBattle();
    runFor(5);
    EXPECT_EQ(battle().getState(), BattleState::Idle) << "scripts, or a lost line, end both";
}

TEST_F(Controller, TheScriptsMayRemoveItWhenTheyAreAskedForItsSkins)
{
    planRaid();
    // The handler set here removes the battle from inside start(), which then has to go on and
    // return with the battle gone.
    run("local events = varn.ScriptEventManager:Instance() events:removeEventName('BATTLE_CONF_PROXY_TO_LUA')"
        "events:setEventName('BATTLE_CONF_PROXY_TO_LUA', function() varn.BattleManager:Instance():removeBattle() end)");
    battle().start(nullptr, &input, 0);
    EXPECT_EQ(battle().getState(), BattleState::Idle);
    EXPECT_FALSE(field());
    expectThatTouchesCount();
}

TEST_F(Controller, OffersTheNextTroopThatCanBeDropped)
{
    planRaid();
    // Has no troops to drop, so the search from c passes it over and comes round to a.
    troop("empty", Tank, 0);
    begin();
    const auto next = [](const char* id, bool sameAir) {
        const BattleTroopInfo* found = battle().getNextCastTroopInfo(id, sameAir);
        return found ? found->id : "none";
    };
    EXPECT_EQ(next("a", false), "b");
    // b is of the other kind, so it is skipped; from b there is no other of its kind, and b itself
    // is no answer.
    EXPECT_EQ(next("a", true), "c");
    EXPECT_EQ(next("c", false), "a");
    EXPECT_EQ(next("b", true), "none");
    EXPECT_EQ(next("unknown", false), "none");
    run("varn.BattleManager:Instance():setTroopCasted('a')");
    EXPECT_EQ(battle().getAvailableTroopInfo()->id, "b");
    run("local battle = varn.BattleManager:Instance()"
        "assert(battle:getType() == 2 and battle:getState() == 1 and battle:getTotalTime() == 180 and battle:getSkillCommand() == 30)"
        "assert(battle:getAtkSkillInfo(20101) and not battle:getAtkSkillInfo(5) and battle:getGroupMassAudio() ~= '')"
        "assert(battle:isPassableForAreaValue(2, 2, 2) and not battle:isPassableForAreaValue(29, 27, 2) and not battle:isPassableForAreaValue(-1, 2, 2))");
}

TEST_F(Controller, WhatCannotBeShownEndsWithANotice)
{
    const size_t nodes = nodesBelow(Eyes::scene());
    input.set_stageid(4711);
    battle().start(nullptr, &input, 0);
    EXPECT_TRUE(sees("This battle cannot be fought."));
    input.set_stageid(kLand);
    // The loop fills in 101 resources; that many are refused, and the state stays idle.
    auto& store = building("store", GoldVault, 28, 28);
    while (store.resources_size() <= 100) read("type: 3 count: 1", *store.add_resources());
    battle().start(nullptr, &input, 0);
    EXPECT_EQ(battle().getState(), BattleState::Idle) << "of endless kinds";
    deliver("broken.br", "no record at all");
    battle().playLocalReport("missing.br");
    battle().playCacheReport();
    battle().playLocalReport("broken.br");
    EXPECT_TRUE(sees("This record is damaged."));
    EXPECT_EQ(battle().getState(), BattleState::Idle);
    // Lets the notices go, as they are nodes of the scene too.
    runFor(5);
    EXPECT_LE(nodesBelow(Eyes::scene()), nodes);
    expectThatTouchesCount();
}

TEST_F(Controller, RemovedOrReplacedInAnyFrameItLeavesNothing)
{
    planRaid();
    planSuperWeapon();
    // The baseline is taken after the scene has settled; what was still fading would make it too
    // high.
    runFor(5);
    const size_t nodes = nodesBelow(Eyes::scene()), running = processes();
    for (int frames = 0; frames < 20; ++frames) {
        SCOPED_TRACE(frames);
        // An odd number of frames plays two battles, the second replacing the first without a
        // removal. From 16 frames on the super weapon's skill has started, so its pause is cut off
        // too.
        for (int battles = 0; battles < 1 + frames % 2; ++battles) {
            battle().start(nullptr, &input, 0);
            for (int frame = 0; frame < frames; ++frame) stir(frame);
        }
        const engine::WeakPtr<BattleScreen> left = field();
        battle().removeBattle();
        step();
        EXPECT_FALSE(left);
        EXPECT_FALSE(ActorManager::Instance());
        EXPECT_EQ(nodesBelow(Eyes::scene()), nodes);
        EXPECT_EQ(processes(), running);
        EXPECT_TRUE(ProcessManager::Instance()->getProcessDict(1).running) << "animations stand still";
        expectThatTouchesCount();
    }
}

// The parameter is the number of frames before the line is lost: 0 right after the start, 17 just
// after the weapon's skill began in frame 15.
class Disconnected : public Controller, public testing::WithParamInterface<int> {};

TEST_P(Disconnected, ItsDialogAnswersAndTheNextBattleRuns)
{
    planRaid();
    planSuperWeapon();
    battle().start(nullptr, &input, 0);
    for (int frame = 0; frame < GetParam(); ++frame) stir(frame);
    server.dropClients();
    ASSERT_TRUE(until([] { return !field(); }, 30));
    tap("OK");
    tap("Start");
    ASSERT_TRUE(sees("Anna"));
    begin();
    EXPECT_TRUE(actor("hq"));
    EXPECT_TRUE(ProcessManager::Instance()->getProcessDict(1).running);
}
INSTANTIATE_TEST_SUITE_P(BeforeTouchesCountAndInThePause, Disconnected, testing::Values(0, 17));

TEST_F(Controller, AnotherViewMayTakeItsScreenAway)
{
    planRaid();
    battle().start(nullptr, &input, 0);
    // Only the screen goes; the battle behind it runs on and still needs its result and Return.
    ModuleManager::Instance()->removeViewModules();
    drop("a", 19, 27);
    runFor(5);
    EXPECT_FALSE(field());
    expectThatTouchesCount();
    finish();
    tap("Return");
    EXPECT_TRUE(until([] { return battle().getState() == BattleState::Idle; }, 2));
}

TEST_F(Controller, ItsEffectsAndSheetsGoWithTheJourneyHome)
{
    planRaid();
    begin();
    drop("a", 19, 27);
    constexpr int32_t kSplash = 504;
    // Fetches one effect so that the pool has something to give up.
    EXPECT_TRUE(BattleEffectPoolManager::Instance()->getEffectNode(kSplash, nullptr));
    runFor(4);
    finish();
    tap("Return");
    runFor(4);
    EXPECT_EQ(BattleEffectPoolManager::Instance()->getCurSize(), 0);
    // The list goes in with one entry and must come back empty, not merely unchanged.
    run("local old = {'x'} assert(#varn.ResManager:Instance():getUnusedPlist(old) == 0 and #old == 0)");
}

#if __has_feature(address_sanitizer)
TEST_F(Controller, TwentyBattlesEndWithTheMemoryOfTheSecond)
{
    planRaid();
    planSuperWeapon();
    // Index 0 stays unused, as rounds count from 1.
    std::array<size_t, 21> bytes{};
    for (size_t round = 1; round <= 20; ++round) {
        CalculateUtil::RandomInt(0, 1, 1);
        battle().start(nullptr, &input, 0);
        for (int frame = 0; frame < 50; ++frame) stir(frame);
        finish("isWin: true levelResult: 3 battleType: 1 resource { type: 3 factResource: 10 }");
        tap("Return");
        step(3, 2);
        ASSERT_FALSE(field());
        // The test's own records would otherwise count as growth.
        log = {};
        requests = {};
        // Lua frees an object with a finalizer only in a collection after the one that ran it,
        // hence two.
        run("collectgarbage() collectgarbage()");
        bytes[round] = __sanitizer_get_current_allocated_bytes();
    }
    // Tables and histories of a bounded size fill up first, by less and less.
    EXPECT_LT(bytes[20], bytes[2] + 150'000);
    // The last three rounds show a steady leak that the wide bound lets through: 3000 bytes a
    // battle make 54'000 in 18 rounds but 9'000 here.
    EXPECT_LT(bytes[20], bytes[17] + 6'000);
}
#endif

} // namespace
