// Events and processes: both lists may change while they are walked.
#include "engine/base/Log.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/event/EventListeners.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/event/Time.h"
#include "tests/support/Scripts.h"

#include <gtest/gtest.h>

#include <stdexcept>

using namespace varn;

namespace {

constexpr EventId<int32_t, std::string> kPair{999901};
constexpr EventId<std::string> kText{999902};
constexpr EventId<int64_t> kWide{999903};
enum class Kind : int8_t { None, Some = 2 };
constexpr EventId<Kind> kKind{999904};
constexpr EventId<IResponder*> kObject{999905};
constexpr EventId<> kBelow{970099};
const bool declared = declareEvent(kPair, eventSignature<int32_t, std::string>()) && declareEvent(kText, eventSignature<std::string>()) &&
                      declareEvent(kWide, eventSignature<int64_t>()) && declareEvent(kKind, eventSignature<Kind>()) &&
                      declareEvent(kObject, eventSignature<IResponder*>());

struct Receiver : IResponder {
    explicit Receiver(std::vector<int> ids) : wanted(std::move(ids)) {}
    void listResponder() override { m_ids = wanted; }
    void handleResponder(int id, const EventArgs& args) override
    {
        heard.push_back(id);
        if (id == kWide) last = std::to_string(args.get(kWide));
        if (id == kText) last = args.get(kText);
        if (id == kPair) last = std::to_string(std::get<0>(args.get(kPair))) + "," + std::get<1>(args.get(kPair));
        if (id == kKind) last = std::to_string(static_cast<int>(args.get(kKind)));
        if (const auto call = onEvent) call();
    }
    std::vector<int> wanted, heard;
    std::string last;
    std::function<void()> onEvent;
};

struct Ticker : IProcess {
    explicit Ticker(int group = 0) : IProcess(group) {}
    void process(float) override
    {
        ++ticks;
        if (onTick) onTick();
    }
    int ticks = 0;
    std::function<void()> onTick;
};

} // namespace

class BusTest : public testing::Test {
protected:
    BusTest() : scripts({"varnextend", "varnmamager"})
    {
        scripts.run(
            "varn.ScriptEventManager:Instance():removeAllEvent()  heard = ''"
            "varn.ScriptEventManager:Instance():setEventName('normalMsg', function(m) heard = heard .. m.msgid .. (m.data and ':' .. m.data or '') .. ' ' end)");
    }
    std::string scriptsHeard()
    {
        const std::string text = scripts.eval("heard");
        scripts.run("heard = ''");
        return text;
    }
    test::Scripts scripts;
    ResponderManager bus;
    ProcessManager processes;
};

TEST_F(BusTest, ReceiversComeAndGoWhileTheyAreCalled)
{
    Receiver first({kPair}), second({kPair}), third({kPair});
    auto shortLived = std::make_unique<Receiver>(std::vector<int>{kPair});
    for (Receiver* receiver : {&first, &second, shortLived.get()}) ResponderManager::add(receiver);
    ResponderManager::add(&first); // a second time changes nothing
    first.onEvent = [&] {
        first.onEvent = nullptr;
        ResponderManager::remove(&first);
        shortLived.reset();
        ResponderManager::add(&third);
        ResponderManager::dispatch(kPair, 1, "inner");
    };
    second.onEvent = [] { throw std::runtime_error("broken"); };
    ResponderManager::dispatch(kPair, 1, "outer");
    EXPECT_EQ(first.heard.size(), 1u);
    EXPECT_EQ(second.heard.size(), 2u);
    EXPECT_GE(third.heard.size(), 1u);
    EXPECT_NE(scripts.log.find("broken"), std::string::npos);

    // Away and back again between two events, and away for good.
    ResponderManager::remove(&second);
    ResponderManager::add(&second);
    ResponderManager::dispatch(kPair, 1, "");
    EXPECT_EQ(second.heard.size(), 3u);
    second.onEvent = [&] { bus.clear(); };
    third.heard.clear();
    ResponderManager::dispatch(kPair, 1, "");
    ResponderManager::dispatch(kPair, 1, "");
    EXPECT_EQ(second.heard.size(), 4u);
    EXPECT_EQ(third.heard.size(), 1u); // called before the second cleared the bus
}

TEST_F(BusTest, ScriptsHearOncePerReceiver)
{
    Receiver one({kText, kPair, kWide, kBelow, Event::GameDisconnected}), two({kText, kPair});
    ResponderManager::dispatch(kText, "nobody");
    EXPECT_EQ(scriptsHeard(), "");
    ResponderManager::add(&one);
    ResponderManager::add(&two);
    ResponderManager::dispatch(kText, "hi");
    EXPECT_EQ(scriptsHeard(), "999902:hi 999902:hi ");
    ResponderManager::dispatch(kPair, 7, "later");
    ResponderManager::dispatch(kBelow);
    EXPECT_EQ(scriptsHeard(), "999901 999901 ");
}

// Scripts give one value at most, whatever the event carries.
TEST_F(BusTest, ScriptsRaiseEveryEvent)
{
    Receiver receiver({kPair, kText, kWide, kKind, kObject, Event::ScriptHeartbeat});
    ResponderManager::add(&receiver);
    const struct {
        const char* arguments;
        const char* received;
        const char* forwarded;
    } cases[] = {
        {"999901, 5", "5,", "999901 "},
        {"999901", "0,", "999901 "},
        {"999902, '12'", "12", "999902:12 "},
        {"999902, 12", "12", "999902 "},
        {"999902, 2.5", "2.5", "999902 "},
        {"999902", "", "999902 "},
        {"999903, 5000000000", "5000000000", "999903 "},
        {"999903, '9007199254740993'", "9007199254740993", "999903:9007199254740993 "},
        {"999904, 2", "2", "999904 "},
        {"999905, 2", "", "999905 "},
        {"970607, 'text'", "", "970607:text "},
    };
    for (const auto& c : cases) {
        receiver.heard.clear();
        receiver.last.clear();
        for (const char* form : {"varn.ResponderManager:Instance():", "varn.ResponderManager.", "varn.ResponderManager:"}) {
            scripts.run(form + std::string("dispatchInLua(") + c.arguments + ")");
            EXPECT_EQ(scriptsHeard(), c.forwarded) << form << c.arguments;
        }
        EXPECT_EQ(receiver.heard.size(), 3u) << c.arguments;
        EXPECT_EQ(receiver.last, c.received) << c.arguments;
    }

    // An object can come from the core alone: who wants to read it does not hear a script.
    EventListeners reader;
    reader.listen(kObject, [](IResponder*) { ADD_FAILURE(); });
    reader.join();
    scripts.run("varn.ResponderManager.dispatchInLua(999905)");
    EXPECT_EQ(receiver.heard.size(), 4u);
}

TEST_F(BusTest, ProcessesRunInGroupsThatPause)
{
    Ticker plain, frames(1), leaving;
    for (Ticker* ticker : {&plain, &plain, &frames, &leaving}) ProcessManager::add(ticker);
    leaving.onTick = [&] {
        ProcessManager::remove(&leaving);
        throw 1;
    };
    processes.process(0.1f);
    processes.pauseProcess(1);
    Ticker late(1);
    ProcessManager::add(&late);
    processes.process(0.1f);
    EXPECT_EQ(plain.ticks, 2);
    EXPECT_EQ(frames.ticks, 1);
    EXPECT_EQ(leaving.ticks, 1);
    processes.resumeProcess(1);
    ProcessManager::remove(&plain);
    ProcessManager::add(&plain);
    processes.process(0.1f);
    EXPECT_EQ(plain.ticks, 3);
    EXPECT_EQ(frames.ticks, 2);
    EXPECT_EQ(late.ticks, 1);
}

TEST_F(BusTest, TimeCountsFromItsStart)
{
    engine::setManualTime(5999);
    Time time;
    EXPECT_EQ(time.getMilliseconds(), 0);
    engine::advanceTime(0.002);
    EXPECT_EQ(time.getMilliseconds(), 2);
    engine::advanceTime(30 * 86400);
    EXPECT_EQ(time.getSeconds(), 30 * 86400);
}
