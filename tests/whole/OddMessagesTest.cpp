// Every message of the server, filled with extreme values, arrives while each kind of screen is open.
//
// SEED=7 TIMES=10 makes another and a longer run; with TELL=1 it prints each message before it arrives.
#include "game/model/Tutorial.h"
#include "game/model/WorldModel.h"
#include "game/net/CustomMsgHelper.h"
#include "game/net/MsgIDMgr.h"
#include "game/net/handlers/MsgHelper.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/ui/ModuleFactory.h"
#include "game/world/reports/BattleReportData.h"
#include "host/gallery/Exhibits.h"
#include "server/Neighbours.h"
#include "tests/support/OddValues.h"
#include "tests/whole/WayHome.h"

#include <google/protobuf/stubs/logging.h>
#include <msgCpp.fwd.h>

#include <iostream>
#include <map>

using namespace varn;

namespace {

using Message = google::protobuf::Message;
using Messages = std::vector<std::unique_ptr<Message>>;

// Collects the prototypes of the server's messages: ids 100 to 7999 are tried in turn, those that
// name no message are passed over, and of the rest only names that begin with SC are kept.
std::vector<const Message*> kindsOfServer()
{
    std::vector<const Message*> kinds;
    for (int id = 100; id < 8000; ++id)
        if (const Message* kind = messageOfId(id); kind && kind->GetDescriptor()->name().starts_with("SC")) kinds.push_back(kind);
    return kinds;
}

// Stands before the native handlers and keeps what the server really says.
class Ear {
public:
    // Puts hear in the place of each native handler. The handler itself is taken out because hear
    // calls it, so the game goes on as before.
    static void listen()
    {
        for (const auto& [id, handler] : handlers()) {
            MsgIDMgr::Instance()->removeGCCallback(id);
            MsgIDMgr::Instance()->addGCCallback(id, &hear);
        }
    }
    static bool isHandled(int id) { return handlers().contains(id); }

    // Copies by message id. An id enters only together with its first message, so no list in here
    // is empty and bear may draw from each. Being static, it outlives a test and is emptied in
    // TearDown.
    static inline std::map<int, Messages> heard;
    // Set while receive hands over made-up messages. Without it they would be kept as the server's
    // own words, and later calls of bear would spoil what is already spoiled.
    static inline bool deaf = false;

private:
    static const std::map<int, MsgHandler>& handlers()
    {
        // The list is expanded with EACH, which makes an entry of a name; names under IGNORE and
        // LOCAL expand to nothing and so get no entry.
        static const std::map<int, MsgHandler> all{
#define LIST "game/net/handlers/all.def"
#define IGNORE(Name)
#define LOCAL(Name)
#define EACH(Name) {MsgId::Name, &MsgHelper::Name},
#include "game/net/handlers/walk.def"
        };
        return all;
    }
    static void hear(Message* message)
    {
        const int id = idOfMessage(*message);
        // Copied before the handler runs, since that gets a pointer through which it could change
        // the message.
        if (!deaf) heard[id].emplace_back(message->New())->CopyFrom(*message);
        handlers().at(id)(message);
    }
};

class OddMessagesTest : public test::WayHome {
protected:
    void SetUp() override
    {
        WayHome::SetUp();
        // Only what arrives from here on is kept. The startAgain at the end of SetUp goes the way
        // home once more, now with the ear in place, and so gives bear something to spoil.
        Ear::listen();
        // The login would look its host up.
        MsgIDMgr::Instance()->removeGCCallback(MsgId::SCRedirect);
        odd.complete = true;
        // Besides the ends of the integer ranges, ids that the game really knows, so that some
        // messages get past a failed lookup. The model must be filled by now, hence after
        // WayHome::SetUp.
        odd.numbers.insert(odd.numbers.end(), {INT64_MIN, INT64_MAX, INT32_MAX, INT32_MIN, human().id(), kGarrison, kOwnFortress, kItem,
                                               model().getBuildingDataByType(BuildingType::Troops)->id});
        startAgain();
    }
    // What such messages ask for is not there, and the scripts are samples.
    void TearDown() override
    {
        Ear::heard.clear();
        gaps.take();
        log.clear();
        WayHome::TearDown();
    }

    // Nothing that the last messages left may outlast this.
    void startAgain()
    {
        // A failed assertion leaves only this method, so callers with more to do wrap it in
        // ASSERT_NO_FATAL_FAILURE. The log is emptied last, to drop also what the way home has
        // written.
        run("varn.Game:Instance():reqDisconnect(1)");
        step(3, kFrame);
        ASSERT_TRUE(goHome());
        step(4, 0.25); // the build menu leaves
        log.clear();
    }

    static bool isOpen(ModuleType type) { return module(type) && module(type)->isVisible(); }

    // First what the server has said so far, spoiled, then one of every kind, invented. A message that takes the screen
    // away is followed by `again`.
    void bear(const std::function<bool()>& isThere, const std::function<void()>& again, int rounds)
    {
        Messages spoiled, invented;
        // Everything is made before the first message is sent, so answers that come meanwhile are
        // not drawn from in this call. With rounds 2 and TIMES=10, each kind is invented 20 times.
        for (int round = rounds * test::fromEnvironment("TIMES", 1); round > 0; --round) {
            for (const auto& [id, said] : Ear::heard) mixIn(spoiled, odd.spoiled(*said[anyBelow(said.size())]));
            for (const Message* kind : kindsOfServer()) mixIn(invented, odd.like(*kind));
        }
        for (const Messages* messages : {&spoiled, &invented}) {
            for (const auto& message : *messages) {
                // Asked before each message, the first included: a screen that is not yet there is
                // opened by this too. After the last message nothing is reopened, and callers
                // start again themselves.
                if (!isThere()) ASSERT_NO_FATAL_FAILURE(again());
                receive(*message);
                // Time passes after about one in twenty of the natively handled messages, so that
                // several pile up between two frames.
                if (Ear::isHandled(idOfMessage(*message)) && anyBelow(20) == 0) step(1, 0.6);
            }
            step(2, 1);
        }
    }

    static constexpr int32_t kGarrison = 1001001, kOwnFortress = 1002004, kItem = 10001;

private:
    // The count must be at least 1. The draw comes from odd, so the same seed also repeats order
    // and pauses.
    size_t anyBelow(size_t count) { return static_cast<size_t>(odd.number(0, static_cast<int>(count) - 1)); }
    void mixIn(Messages& messages, std::unique_ptr<Message> message)
    {
        messages.push_back(std::move(message));
        // Shuffles while the list grows. With two messages there, a third lands at index 2; if 0
        // is drawn, it goes first and the former first goes last.
        std::swap(messages.back(), messages[anyBelow(messages.size())]);
    }
    static void receive(const Message& message)
    {
        // Printed before the message is delivered, so after a crash the last line names the one
        // that did it.
        if (test::fromEnvironment("TELL", 0)) std::cerr << message.GetTypeName() << ' ' << message.ShortDebugString() << '\n';
        // Partial, since a message may lack required fields. The same bytes go to the native side
        // first and then to the scripts.
        const std::string body = message.SerializePartialAsString();
        Ear::deaf = true;
        MsgIDMgr::Instance()->doMsg(idOfMessage(message), body);
        MsgIDMgr::Instance()->doByteMsgToLua(idOfMessage(message), body);
        Ear::deaf = false;
    }
    // Each test has values of its own.
    static unsigned seed()
    {
        const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
        auto sum = static_cast<unsigned>(test::fromEnvironment("SEED", 1));
        // Unsigned, so that overflow merely wraps. With SEED=1 and a suite name that begins with
        // "Lo", the sum goes 1 * 31 + 76 = 107, then 107 * 31 + 111 = 3428. Parameters are part of
        // the name, so each lot differs too.
        for (const char letter : std::string(test.test_suite_name()) + test.name()) sum = sum * 31 + static_cast<unsigned>(letter);
        return sum;
    }

    // Seeded while the fixture is constructed; GoogleTest already knows the current test by then.
    test::OddValues odd{seed()};
    google::protobuf::LogSilencer m_aboutTextsThatAreNoUtf8;
};

// ---- Panels and dialogs, in several lots so that they run side by side

constexpr size_t kLots = 12;
class OddMessagesAtPanelsTest : public OddMessagesTest, public testing::WithParamInterface<size_t> {};

TEST_P(OddMessagesAtPanelsTest, BreakNothing)
{
    std::map<ModuleType, gallery::Exhibit> ofEachType;
    // Only the first exhibit of a type is kept. The type must be known to the factory, because
    // bear reopens the panel by type alone.
    for (const gallery::Exhibit& exhibit : gallery::exhibits())
        if (ModuleFactory::has(exhibit.type) && !gallery::needsServer(exhibit.type)) ofEachType.emplace(exhibit.type, exhibit);
    size_t index = 0;
    for (const auto& [type, exhibit] : ofEachType) {
        // Lot 3 takes the panels at 3, 15, 27 and so on. The map is ordered by type, so the lots
        // share out all panels without overlap.
        if (index++ % kLots != GetParam()) continue;
        SCOPED_TRACE(exhibit.name);
        exhibit.show();
        visitor.wait(exhibit.seconds);
        bear([type] { return isOpen(type); }, [type] { ModuleManager::Instance()->showModule(type); }, 1);
        ASSERT_NO_FATAL_FAILURE(startAgain());
    }
}

INSTANTIATE_TEST_SUITE_P(Lots, OddMessagesAtPanelsTest, testing::Range<size_t>(0, kLots));

// ---- What fills the screen

class OddMessagesAtScenesTest : public OddMessagesTest, public testing::WithParamInterface<ModuleType> {
protected:
    // Starts from the city, where startAgain ends, which is why MainCity needs no step of its own.
    // Should a helper fail on the way, the wait below still runs.
    void reach(ModuleType type)
    {
        switch (type) {
        case ModuleId::MainCity: break;
        case ModuleId::EnterGame: switchServer(); break;
        case ModuleId::VisitUi: CommonCSHelper::CSViewPlayer(server::neighbours(server.world()).front()->human().id()); break;
        case ModuleId::World: goOut(); break;
        case ModuleId::ResourceCityUi: goOut(), WorldCSHelper::CSEnterContestedFortress(kOwnFortress); break;
        case ModuleId::ScoutUi: goOut(), WorldCSHelper::CSViewFortress(kGarrison, false); break;
        case ModuleId::Battle: attack(); break;
        case ModuleId::BattleResult: attackAndRetreat(1); break;
        case ModuleId::BattleReport: replay(); break;
        }
        ASSERT_TRUE(waitFor([type] { return isOpen(type); })) << screen();
        visitor.wait(1);
    }

private:
    void goOut()
    {
        tap("btn_attack");
        visitor.wait(2);
    }
    void attack()
    {
        goOut();
        WorldCSHelper::CSAttackFortress(kGarrison, false);
        ASSERT_TRUE(sees("Retreat"));
        visitor.wait(1.5);
        tapAt({250, 440});
    }
    // The seconds are how long the battle lasts before the retreat.
    void attackAndRetreat(double seconds)
    {
        ASSERT_NO_FATAL_FAILURE(attack());
        visitor.wait(seconds);
        retreat();
        ASSERT_TRUE(sees("Return", 30));
    }
    void replay()
    {
        // Fought once per test: the id outlasts startAgain, so when a message takes the replay
        // away, it is asked for again without another battle.
        if (!m_battle) {
            ASSERT_NO_FATAL_FAILURE(attackAndRetreat(6));
            m_battle = WorldModel::Instance()->getBattleReportList(ReportClass::Attack).at(0)->battleid();
            ASSERT_TRUE(goHome());
        }
        CustomMsgHelper::CSBattleReview(m_battle, "");
    }

    int64_t m_battle = 0;
};

TEST_P(OddMessagesAtScenesTest, BreakNothing)
{
    const ModuleType type = GetParam();
    // Unlike a panel, a scene cannot simply be shown again, so the whole way to it is gone anew.
    const auto again = [this, type] {
        ASSERT_NO_FATAL_FAILURE(startAgain());
        reach(type);
    };
    ASSERT_NO_FATAL_FAILURE(reach(type));
    ASSERT_NO_FATAL_FAILURE(bear([type] { return isOpen(type); }, again, 2));
    ASSERT_NO_FATAL_FAILURE(startAgain());
}

// Each of these needs its case in reach; without one, reach would just wait for a screen that
// nothing opens.
const ModuleType kScenes[] = {ModuleId::EnterGame,      ModuleId::MainCity,     ModuleId::VisitUi,      ModuleId::World, ModuleId::ScoutUi,
                              ModuleId::ResourceCityUi, ModuleId::BattleReport, ModuleId::BattleResult, ModuleId::Battle};
INSTANTIATE_TEST_SUITE_P(Scenes, OddMessagesAtScenesTest, testing::ValuesIn(kScenes));

// ---- The tutorial

class OddMessagesInTheTutorialTest : public OddMessagesTest, public testing::WithParamInterface<int32_t> {};

TEST_P(OddMessagesInTheTutorialTest, BreakNothing)
{
    const auto begin = [this] {
        ASSERT_NO_FATAL_FAILURE(startAgain());
        Tutorial::resume();
        Tutorial::start(GetParam());
        visitor.wait(1);
        ASSERT_TRUE(Tutorial::step()) << screen();
    };
    // Nothing calls begin beforehand: while no step is running, bear itself does so ahead of its
    // next message.
    ASSERT_NO_FATAL_FAILURE(bear([] { return Tutorial::step() != nullptr; }, begin, 1));
    ASSERT_NO_FATAL_FAILURE(startAgain());
}

constexpr int32_t kStory = 11003, kHandAtBuildMenu = 13001;
INSTANTIATE_TEST_SUITE_P(Steps, OddMessagesInTheTutorialTest, testing::Values(kStory, kHandAtBuildMenu));

} // namespace
