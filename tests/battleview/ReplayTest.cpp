// A replay shows what its battle showed; a forged one may show anything, but never harms the game.
#include "game/battle/input/BattleInfo.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/record/FightReportBuilder.h"
#include "game/battleview/screen/BattleReportModule.h"
#include "game/model/WorldModel.h"
#include "game/net/CustomMsgHelper.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/ui/ModuleFactory.h"
#include "tests/battleview/BattleViewTest.h"

#include <battle_report.pb.h>

#include <random>

using namespace varn;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace {

// What a screen was told, and who stood on it at the end.
struct Seen {
    std::vector<std::string> calls;
    std::map<std::string, int> hitPoints;
};
// Global, since the screens are made through ModuleFactory and are given no way back to the test.
Seen seen;

void noteTheLiving(BattleScreen& screen)
{
    for (const FightActor* one : screen.actors().getAllActors())
        if (!one->isDead()) seen.hitPoints[one->getId()] = one->getHp();
}

template <class Screen>
struct Watched : Screen {
    static BaseUIModule* make(ModuleType type)
    {
        auto* screen = new Watched();
        screen->autorelease();
        screen->setModuleType(type);
        if constexpr (std::is_same_v<Screen, BattleModule>) screen->init(type);
        else screen->init();
        return screen;
    }
    void remove() override
    {
        // A replay can close by itself, so this is the last moment at which its actors can be
        // read; for the battle the test does it before it goes home.
        if (std::is_same_v<Screen, BattleReportModule>) noteTheLiving(*this);
        Screen::remove();
    }
    void addMove(const std::string& id, const std::vector<engine::Vec2>& path) override
    {
        // The bytes of the path and not its printed numbers, so that a difference in the last bit
        // of a float counts too.
        seen.calls.push_back("move " + id + std::string(reinterpret_cast<const char*>(path.data()), path.size() * sizeof path[0]));
        Screen::addMove(id, path);
    }
    void addStop(const std::string& id, const engine::Vec2& point) override
    {
        seen.calls.push_back(engine::format("stop %s %f %f", id, point.x, point.y));
        Screen::addStop(id, point);
    }
// Notes the message under the hook's name before passing it on, so two hooks with equal contents
// stay apart. The partial form of serializing does not complain about required fields that were
// left unset.
#define WATCH(hook, Type)                                                     \
    void hook(const msg::Type& message) override                              \
    {                                                                         \
        seen.calls.push_back(#hook " " + message.SerializePartialAsString()); \
        Screen::hook(message);                                                \
    }
    // clang-format off
    WATCH(addFightUnit, DFightUnit) WATCH(addTroop, SCTroopAdd) WATCH(addAtk, SCFightAtk) WATCH(addImmobilize, SCFightImmobilize)
    WATCH(addActive, SCFightActive) WATCH(addHpChange, SCFightHpChg) WATCH(addSpeedChange, SCFightMoveSpeedChg) WATCH(addDie, SCFightDie)
    WATCH(addRetreat, SCFightUnitRetreat) WATCH(addFlameBegin, SCBattleFlameBegin) WATCH(addFlameEnd, SCBattleFlameEnd)
    WATCH(addFlamed, SCBattleFlamed) WATCH(addNPCAttTroop, SCNpcTroopAdd) WATCH(addKillone, SCFightKillone)
    WATCH(addHurtRecovery, SCFightHurtRecovery) WATCH(addPlaneTakeOff, SCPlaneTakeOff) WATCH(addPlaneLanding, SCPlaneLanding)
    WATCH(addFightTransform, SCFightTransform) WATCH(addFightTransformOver, SCFightTransformOver) WATCH(addSuperWeaponAdd, SCSuperWeaponAdd)
    WATCH(addSuperWeaponSkillStart, SCSuperWeaponSkillStart) WATCH(addSuperWeaponSkillEnd, SCSuperWeaponSkillEnd)
    WATCH(addHeroUnitAdd, SCHeroUnitAdd) WATCH(addTriggerLineInfo, SCTriggerLineInfo)
    // clang-format on
};

class Replay : public test::BattleViewTest {
protected:
    // With something of every kind in it, up to its result.
    void fight(double seconds)
    {
        planRaid();
        planSuperWeapon();
        troop("d", RocketTruck, 1);
        building("flames", 381001, 24, 23);
        building("dome", 101001, 28, 32);
        input.add_skills(Pulse);
        plan(
            "attacker { command: 90 localeType: 'en_GB' battleHeroGarrison { troopHeros { heroId: 5 buildingId: 11 confId: 4 level: 1 star: 2 } } }"
            "heroUnits { heroId: 5 buildingId: 11 actors { id: 'viper' sn: 1020 hp: 1800 } } defencer { unionName: 'Iron Pact' }");
        begin();
        FightServer& command = *FightServer::Instance();
        for (const char* id : {"a", "b", "c", "d"}) drop(id, 19, 22 + 2 * (id[0] - 'a'));
        command.CSSuperWeaponAdd(19, 31);
        for (const int skill : {Shelling, Particles, Flare}) command.CSBattleSkillUse(skill, false, 26, 25, 2100, 2040, "");
        runFor(4);
        tapAt(onScreen(29, 28));
        command.CSSuperWeaponSkillStart("colossus");
        // The first four seconds are part of the time asked for, so seconds must not be below 4;
        // fight(6) runs 4 + 2, then 8 and 1 more up to the result.
        runFor(seconds - 4);
        for (const int skill : {Pulse, AirStrike}) command.CSBattleSkillUse(skill, false, 29, 33, 2360, 2680, "");
        runFor(8);
        command.CSFightRetreat();
        runFor(1);
        finish("isWin: true levelResult: 1 battleType: 1 uploadReport: true");
    }
    void goHome()
    {
        tap("Return");
        ASSERT_TRUE(until([] { return !field(); }, 2));
    }
};

class ReplayFromTheServer : public Replay, public testing::WithParamInterface<bool> {};

TEST_P(ReplayFromTheServer, EqualsItsBattle)
{
    if (GetParam()) goOverHttp();
    // The server keeps records of its own battles only: ours takes the place of one that has just ended.
    ModuleManager::Instance()->showModule(ModuleId::Missions);
    tapNear("Attack", "mission_1");
    awaitTouches();
    // The id given out for the mission is taken over before that battle is thrown away, so that
    // our record arrives under an id the server knows.
    input.set_battleid(battle().getBaseInfo()->base.battleId);
    battle().endBattle(0);
    battle().removeBattle();
    runFor(1);
    // Registered after the battle that lent its id, so nothing of that one gets into seen.
    ModuleFactory::add("watched", &Watched<BattleModule>::make, {ModuleId::Battle});
    ModuleFactory::add("watched", &Watched<BattleReportModule>::make, {ModuleId::BattleReport});
    fight(16);
    noteTheLiving(*field());
    const Seen fought = std::exchange(seen, {});
    ASSERT_GT(fought.calls.size(), 200u);
    goHome();

    seen = {};
    requests.clear();
    CustomMsgHelper::CSBattleReview(input.battleid(), {});
    ASSERT_TRUE(until([] { return field(); }, 5)) << screen();
    ASSERT_TRUE(until([] { return !field(); }, 60));
    EXPECT_EQ(received<msg::CSGetBattleReportView>().empty(), GetParam());
    ASSERT_EQ(seen.calls.size(), fought.calls.size());
    EXPECT_TRUE(seen.calls == fought.calls);
    EXPECT_EQ(seen.hitPoints, fought.hitPoints);
    EXPECT_TRUE(received<msg::CSBattleResult>().empty()) << "a replay reports nothing";
}
INSTANTIATE_TEST_SUITE_P(ByFrameAndByHttp, ReplayFromTheServer, testing::Bool());

TEST_F(Replay, IsPausedHurriedAndLeft)
{
    fight(6);
    goHome();
    int left = 0;
    EventListeners ears;
    ears.listen(Event::BattleReportLeft, [&] { ++left; });
    ears.listen(Event::BattleResultArrived, [] { EXPECT_FALSE(WorldModel::Instance()->journey().isWon) << "it is an old victory"; });
    ears.join();
    battle().playCacheReport();
    for (const char* words : {"Anna", "Brack", "lv.4", "No league", "Attack"}) EXPECT_TRUE(sees(words));
    runFor(4);
    snapshot("battle_replay");
    tap("btn_play");
    const float paused = battle().getTime();
    const Vec2 position = field()->camera().position();
    visitor.drag({500, 300}, {600, 300});
    EXPECT_NE(field()->camera().position(), position);
    EXPECT_EQ(battle().getTime(), paused);
    tap("btn_play");
    for (const float speed : {2, 4, 1}) {
        tap("btn_speed");
        EXPECT_EQ(battle().getPlaySpeed(), speed);
    }
    tap("Leave");
    EXPECT_FALSE(field());
    EXPECT_EQ(left, 1);

    // The tutorial's, from a file, has nothing but the way out.
    WorldModel::Instance()->journey().begin();
    deliver("battle_report/1.br", std::string(FightReportBuilder::Instance()->getRecord().content()));
    run("varn.BattleManager:Instance():playLocalReport('battle_report/1.br', 1)");
    EXPECT_TRUE(sees("Leave"));
    EXPECT_FALSE(find("btn_speed") || find("Brack"));
    // The first replay was left by the button, this one leaves by itself at its end, and both have
    // to be told: the count goes to 2.
    EXPECT_TRUE(until([&] { return left == 2; }, 30));
    run("varn.BattleManager:Instance():playLocalReport('battle_report/1.br', 9)");
    EXPECT_TRUE(sees("Leave")) << "also in a mode that nobody knows";
}

// ---- Forged records

struct Entry {
    float time;
    int id;
    // Copies of an entry share this message. Whoever wants to change it must clone it through
    // entry() first, as the forging loop does, or the honest one would change with it.
    std::shared_ptr<Message> message;
};

// Sets fields to what no battle would say.
class Forger {
public:
    explicit Forger(unsigned seed) : m_chance(seed) {}
    // The plain remainder gives the same numbers for a seed everywhere, while the distributions of
    // the standard library may differ between implementations. The count must not be 0.
    size_t below(size_t count) { return m_chance() % count; }

    // Picks one field by chance and clears it, sets it or goes down into it. For a message inside
    // it calls itself, until a plain value or a cleared field ends the descent. A list of plain
    // values gets one more and keeps those it has.
    void spoil(Message& message)
    {
        const auto* descriptor = message.GetDescriptor();
        const FieldDescriptor* field = descriptor->field(static_cast<int>(below(static_cast<size_t>(descriptor->field_count()))));
        const auto& access = *message.GetReflection();
        if (below(12) == 0) return access.ClearField(&message, field);
        // One time in twenty the lists are doubled, up to 13 times, so a list of 3 could grow to 3
        // * 8192 = 24,576 entries. The limit of 100,000 bytes is asked before each doubling, as
        // the size would soon get out of hand.
        for (size_t times = below(20) == 0 ? below(14) : 0; times > 0 && message.ByteSizeLong() < 100'000; --times)
            makeTwiceAsLong(message);
        const bool list = field->is_repeated();
        // clang-format off
        const int32_t number = oneOf<int32_t>({0, -1, 1, 2, 3, 4, 6, 8, 11, 12, 13, 14, 57, 58, 201, 202, 1002, 1008, 1003, 1014, 3001, 503, 506,
                                               20301, 20701, 20901, 81001, 101001, 99999, INT32_MAX, INT32_MIN});
        const float real = oneOf<float>({0, -1, 1e-30f, 0.01f, 4640, -1e9f, 3e38f, INFINITY, -INFINITY, NAN});
        // Some of these ids belong to the battle of fight(), such as viper and colossus, so that a
        // forgery can hit someone who exists. The last one would show if a text were used as a
        // format.
        const char* text = oneOf<const char*>({"", "hq", "tower", "wall24", "a", "a1", "b1", "c1", "viper", "colossus", "nobody", "%s%n"});
        // clang-format on
#define SET(Kind, value) list ? access.Add##Kind(&message, field, value) : access.Set##Kind(&message, field, value)
        switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32: return SET(Int32, number);
        case FieldDescriptor::CPPTYPE_INT64: return SET(Int64, below(4) == 0 ? INT64_MAX : number);
        case FieldDescriptor::CPPTYPE_FLOAT: return SET(Float, real);
        case FieldDescriptor::CPPTYPE_BOOL: return SET(Bool, below(2) == 0);
        case FieldDescriptor::CPPTYPE_STRING: return SET(String, text);
        default: break;
        }
        if (!list) return spoil(*access.MutableMessage(&message, field));
        const auto count = static_cast<size_t>(access.FieldSize(message, field));
        // An empty list has nothing to spoil, so it gets a new entry; one that has some gets
        // another in a fifth of the cases, and otherwise one of them is spoiled.
        spoil(count == 0 || below(5) == 0 ? *access.AddMessage(&message, field)
                                          : *access.MutableRepeatedMessage(&message, field, static_cast<int>(below(count))));
    }

private:
    // All its lists.
    static void makeTwiceAsLong(Message& message)
    {
        // MergeFrom() appends the lists of the other message, and a message must not be merged
        // into itself, hence the copy. Single values stay as they were.
        const std::unique_ptr<Message> same(message.New());
        same->CopyFrom(message);
        message.MergeFrom(*same);
    }
    template <class T>
    T oneOf(std::initializer_list<T> values)
    {
        return values.begin()[below(values.size())];
    }
    std::mt19937 m_chance;
};

class ForgedReplay : public Replay {
protected:
    static Entry entry(float time, int id, const Message& message)
    {
        const Entry copy{time, id, std::shared_ptr<Message>(message.New())};
        copy.message->CopyFrom(message);
        return copy;
    }
    // Remembers a kind of message twice: an empty one in kinds, so that even what the fight does
    // not send can be forged, and a copy of each real one in honest, with the battle's time at its
    // arrival.
    template <class M>
    void keep(const EventId<const M*>& event)
    {
        kinds.push_back(entry(0, event, M()));
        ears.listen(event, [this, event](const M* message) { honest.push_back(entry(battle().getTime(), event, *message)); });
    }
    void play(const std::vector<Entry>& entries)
    {
        // A writer of its own, so that the record kept by the shared FightReportBuilder is not
        // written over.
        FightReportBuilder writer;
        writer.start(1);
        for (const Entry& one : entries) writer.addMessage(one.time, one.id, *one.message);
        writer.generateReport();
        battle().playServerReport(writer.getRecord());
    }
    void TearDown() override
    {
        ears.leave();
        gaps.take(); // forged rows have no pictures and texts
        Replay::TearDown();
    }

    EventListeners ears;
    std::vector<Entry> honest, kinds;
};

TEST_F(ForgedReplay, OneThatIsRefusedSaysSo)
{
    planRaid();
    // An input alone has no beginning, and without that the player refuses a record.
    play({entry(0, MsgId::SCBattleInfo, input)});
    EXPECT_FALSE(field());
    EXPECT_TRUE(sees("This record is damaged."));
}

TEST_F(ForgedReplay, AFloodIsSpreadOverFrames)
{
    std::vector<Entry> entries{entry(0, MsgId::SCBattleInfo, input), entry(0, MsgId::SCFightBegin, msg::SCFightBegin())};
    // The other 99,998 entries have the time 0 and are due at once. They share one message, so the
    // list stays small in memory.
    entries.resize(100'000, entry(0, MsgId::SCBattleSkillCureBegin, msg::SCBattleSkillCureBegin()));
    int played = 0;
    ears.listen(Event::CureBegan, [&played] { ++played; });
    ears.join();
    play(entries);
    step(3);
    EXPECT_GT(played, 0);
    EXPECT_LT(played, 10'000);
    tap("Leave");
    EXPECT_FALSE(field());
}

TEST_F(ForgedReplay, HostileMessagesArePlayedOrRefused)
{
// The list is walked with macros: what it declares with PUBLISH or LOCAL becomes a call of keep(),
// what it declares with EACH is passed over. A message added there in one of the first two ways is
// forged as well, without a change here.
#define LIST "game/net/handlers/battle.def"
#define PUBLISH(Name) keep(Event::Name);
#define LOCAL(Name) keep(Event::Name);
#define EACH(Name)
#include "game/net/handlers/walk.def"
    ears.join();
    fight(8);
    // The replays below bring the same events; with the ears still open, honest would grow from
    // seed to seed.
    ears.leave();
    goHome();

    // FORGERIES=first,count tries others.
    unsigned first = 1, count = 12;
    // FORGERIES=7,3 runs the seeds 7, 8 and 9, so a failing seed from the trace can be run alone
    // with a count of 1.
    if (const char* wanted = std::getenv("FORGERIES")) std::sscanf(wanted, "%u,%u", &first, &count);
    unsigned played = 0;
    for (unsigned seed = first; seed < first + count; ++seed) {
        SCOPED_TRACE(seed);
        Forger forger(seed);
        std::vector<Entry> entries{entry(0, MsgId::SCBattleInfo, input)};
        // Zero, three or six spoilings: in about one seed of three the input stays honest, so that
        // the messages behind it get their turn.
        for (size_t times = forger.below(3) * 3; times > 0; --times) forger.spoil(*entries[0].message);
        for (const Entry& original : honest) {
            entries.push_back(original);
            if (forger.below(2) == 0) continue;
            // A spoilt one of any kind, or of any time; now and then it takes the honest one's place.
            const Entry& model = forger.below(3) == 0 ? kinds[forger.below(kinds.size())]
                                 : forger.below(2)    ? original
                                                      : honest[forger.below(honest.size())];
            // Up to two seconds earlier than the honest one, so times also run backwards.
            Entry forged = entry(original.time - static_cast<float>(forger.below(3)), model.id, *model.message);
            for (size_t times = 1 + forger.below(5); times > 0; --times) forger.spoil(*forged.message);
            // The message's own time is fitted to its entry, because one dated beyond its entry is
            // not played and the forgery would go untested. About one in 400 keeps whatever it
            // has.
            if (const auto* time = forged.message->GetDescriptor()->FindFieldByName("timestamp"); time && forger.below(400) != 0)
                forged.message->GetReflection()->SetFloat(forged.message.get(), time, forged.time);
            // Compared by address: an entry is replaced by nothing but a forgery of itself.
            // pop_back() takes out the honest one just added, so this must come before the forged
            // one is added.
            if (&model == &original && forger.below(4) == 0) entries.pop_back();
            entries.push_back(forged);
        }
        play(entries);
        if (!field()) continue;
        ++played;
        step(40, 0.25);
        snapshot("battle_forged");
        step(40, 0.25);
        if (field()) tap("Leave");
        // Stops the whole test, because the next forgery has to start without a field.
        ASSERT_FALSE(field());
    }
    // With 12 seeds at least 7 have to be played, so the test cannot pass on refusals alone.
    EXPECT_GT(played, count / 2);
}

} // namespace
