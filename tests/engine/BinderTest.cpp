// Native classes as scripts see them: values, overloads, objects and their end, errors, coroutines.
#include "engine/node/Layer.h"
#include "tests/support/Scripts.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

using namespace engine;

// Stands as the second base of Probe, where its part lies at another address than the Node; the
// binder has to convert the pointer and not just reinterpret it.
struct Listener2D {
    virtual ~Listener2D() = default;
    virtual int heard() const { return 0; }
};

enum class Mood : uint8_t { Calm, Angry = 7 };
// Crosses to scripts as a table. Fields that the table leaves out keep the defaults given here, so
// {sn = 4} arrives with the name "none".
struct Row {
    int32_t sn = 0;
    std::string name = "none";
    std::vector<int64_t> ids;
    std::vector<uint8_t> bytes;
};

// Counts the living Probe, Counted and Path objects together. Tests compare it with an earlier
// value to find objects that leaked or ended too soon.
int alive = 0;
// Has a counting copy constructor, which also serves for moves, so each instance is counted on its
// way through the binder.
struct Counted {
    Counted() { ++alive; }
    Counted(const Counted&) { ++alive; }
    ~Counted() { --alive; }
};

// A node that is a listener too, as many screens are.
class Probe : public Node, public Listener2D {
public:
    ENGINE_CREATE(Probe)
    Probe() { ++alive; }
    ~Probe() override { --alive; }
    int heard() const override { return 42; }

    int64_t twice(int64_t value) const { return value * 2; }
    int32_t narrow(int32_t value) const { return value; }
    static std::string kindOf(int) { return "number"; }
    static std::string kindOfText(const std::string& text) { return "text " + text; }
    // The optional tells an absent flag from false, which a plain bool could not.
    static std::string kindOfTwo(int, std::optional<bool> flag) { return flag ? (*flag ? "two yes" : "two no") : "two"; }
    std::string greet(const char* name, Mood mood) const { return std::string(name) + std::to_string(static_cast<int>(mood)); }
    Row change(Row row)
    {
        row.sn += 1;
        row.ids.push_back(1LL << 40);
        return row;
    }
    std::map<std::string, int> count(const std::vector<std::string>& words) const
    {
        std::map<std::string, int> result;
        for (const std::string& word : words) ++result[word];
        return result;
    }
    size_t different(const std::set<int>& numbers) const { return numbers.size(); }
    std::tuple<int, std::string> both() const { return {3, "three"}; }
    // Keeps the script's function beyond the call, so it can be called when the script that gave
    // it has ended, or even its engine.
    void later(std::function<void(int, const std::string&)> callback) { onLater = std::move(callback); }
    // Calls back at once, while the script that asked is still waiting in the call.
    int ask(const std::function<int(int)>& question) const { return question(20); }

    std::function<void(int, const std::string&)> onLater;
};

// Not registered with ScriptClass, on purpose, to see which class such an object gets in scripts.
class Hidden : public Probe {
public:
    ENGINE_CREATE(Hidden)
};

// Made and dropped by scripts.
class Path : public ScriptObject {
public:
    Path() { ++alive; }
    ~Path() override { --alive; }
    int length() const { return 5; }
};

void failNatively() { throw std::runtime_error("the bridge is down"); }
int hear(Listener2D* listener) { return listener ? listener->heard() : -1; }

} // namespace

// Must stand before the ScriptClass declarations that use Row, as C++ wants a specialization
// before its first use. The texts are the keys in the script's table.
template <>
struct engine::ScriptType<Row> : engine::ScriptRecord<Row, ScriptField<"sn", &Row::sn>, ScriptField<"name", &Row::name>,
                                                      ScriptField<"ids", &Row::ids>, ScriptField<"bytes", &Row::bytes>> {};
// Accepts any script value and makes a new object from it, so that an argument with a destructor
// exists while a call goes wrong.
template <>
struct engine::ScriptType<Counted> {
    static bool check(lua_State*, int) { return true; }
    static Counted get(lua_State*, int) { return {}; }
};

namespace {

// The base stands in a module that is registered later than this one.
const auto probe =
    ScriptClass<Probe>("testA", "test.Probe")
        .base<Node>()
        .fn<[] { return Probe::create(); }>("create")
        .fn<&Probe::twice>("twice")
        .fn<&Probe::narrow>("narrow")
        .fn<&Probe::kindOf, &Probe::kindOfText, &Probe::kindOfTwo>("kindOf")
        .fn<&Probe::greet>("greet")
        .fn<&Probe::change>("change")
        .fn<&Probe::count>("count")
        .fn<&Probe::different>("different")
        .fn<&Probe::both>("both")
        .fn<&Probe::later>("later")
        .fn<&Probe::ask>("ask")
        .fn<[](Probe&, Counted) {}>("take")
        .fn<&hear>("hear")
        .fn<[] { return 0; }, [](int, int) { return 2; }>("noneOrTwo")
        .fn<&failNatively>("fail");
const auto path = ScriptClass<Path>("testA", "test.Path").constructor().fn<&Path::length>("length");
// Has no native type of its own; it is a name whose base is given by name.
const auto named = ScriptClass<void>("testA", "test.Panel").base("test.Probe");
// Adds a function to a class of another module, and does so after Probe was derived from it.
const auto late = ScriptClass<Node>("testB", "engine.Node").fn<[](Node&) { return std::string("late"); }>("lateFunction");

} // namespace

// The base's functions are registered before and after the class.
class BinderTest : public testing::Test {
protected:
    BinderTest() : scripts({"testA", "engine", "testB"})
    {
        // p:retain() keeps p beyond the draining of the autorelease pool, which several tests do;
        // TearDown gives it back.
        scripts.run("__G__TRACKBACK__ = function(text) print('caught: ' .. text) end  p = test.Probe.create()  p:retain()");
    }
    void TearDown() override
    {
        scripts.run("p:release()  p = nil");
        drainAutoreleasePool();
        // Something left on the Lua stack means that a call of the test pushed more than it
        // popped.
        EXPECT_EQ(lua_gettop(scripts.state()), 0);
    }
    std::string eval(const std::string& expression) { return scripts.eval(expression); }

    test::Scripts scripts;
};

TEST_F(BinderTest, ValuesKeepWhatTheyAre)
{
    // 9007199254740992 is 2^53, up to which a Lua number holds every whole number. Too large
    // values are clamped for int32_t, NaN becomes 0 and fractions are cut toward zero. A set takes
    // the values under all keys: 5, 6, 7 and 6 again make 3. A nil at the end counts as no
    // argument, so kindOf(5, nil) picks the overload with one parameter.
    const struct {
        const char* expression;
        const char* result;
    } cases[] = {
        {"p:twice(4503599627370496) == 9007199254740992", "true"},
        {"p:twice('123456789012345') == 246913578024690", "true"}, // an id as text
        {"p:narrow(1e12) == 2147483647 and p:narrow(-1e12) == -2147483648 and p:narrow(0/0) == 0", "true"},
        {"p:narrow(-2.9)", "-2"},
        {"p:greet('you', 7)", "you7"},
        {"p:greet(9007199254740991, 7)", "90071992547409917"}, // an id as a number, where a text is wanted
        {"p:greet(0.5, 7)", "0.57"},
        {"p:change({sn = 4}).sn", "5"},
        {"p:change({sn = 4}).name", "none"},
        {"p:change({ids = {1, 2}}).ids[3] == 2^40", "true"},
        {"p:change({bytes = {1, 255}}).bytes[2]", "255"},
        {"p:change({bytes = '\\0\\255'}).bytes[2]", "255"},
        {"p:count({'a', 'b', 'a'}).a", "2"},
        {"p:different({[0] = 5, 6, last = 7, again = 6})", "3"},
        {"select(2, p:both())", "three"},
        {"p:ask(function(n) return n + 1 end)", "21"},
        {"test.Probe.kindOf(5)", "number"},
        {"test.Probe:kindOf(5)", "number"},
        {"p:kindOf('5')", "text 5"},
        {"p:kindOf(5, nil)", "number"},
        {"p:kindOf(5, false)", "two no"},
        {"p:hear(p)", "42"}, // by its second base
        {"p:hear(nil)", "-1"},
        {"p:hear({['.c_instance'] = p})", "42"}, // a table that stands for it
    };
    for (const auto& [expression, result] : cases) EXPECT_EQ(eval(expression), result) << expression;
}

TEST_F(BinderTest, ClassesHaveWhatTheirBasesHave)
{
    EXPECT_EQ(eval("p:lateFunction()"), "late"); // added to the base after the class
    EXPECT_EQ(eval("test.Panel.twice ~= nil and test.Panel.lateFunction ~= nil"), "true");
    EXPECT_EQ(eval("test.Panel.create"), "nil"); // it would make a mere Probe

    // A class that no script knows appears as the nearest known one, or as the one that is named.
    scripts.engine->stack()->pushObject(Hidden::create());
    lua_setglobal(scripts.state(), "hidden");
    EXPECT_EQ(eval("hidden:twice(2)"), "4");
    EXPECT_EQ(eval("getmetatable(hidden) == getmetatable(p)"), "true");
    // The same kind of object as before, but the class name given here decides its metatable.
    scripts.engine->stack()->pushObject(Hidden::create(), "test.Panel");
    lua_setglobal(scripts.state(), "hidden");
    EXPECT_EQ(eval("getmetatable(hidden) == test.Panel"), "true");
}

TEST_F(BinderTest, ObjectsEndOnOneSideOrTheOther)
{
    // Objects still waiting in the pool would end during the test and spoil the count.
    drainAutoreleasePool();
    const int before = alive;
    // The node holds q and nothing holds the node after the pool is drained, so both end although
    // the script still has its variables.
    scripts.run("q = test.Probe.create()  seen = {[q] = true}  node = engine.Node.create()  node:addChild(q)");
    // A table finds a userdata by identity, so this is true only if the node's child comes back as
    // the very value that was stored.
    EXPECT_EQ(eval("seen[node:childByName('')]"), "true"); // the same value for the same object
    drainAutoreleasePool();
    EXPECT_EQ(alive, before);
    // As an argument, an object that has ended arrives as a null pointer; calling a method on it
    // is an error instead.
    EXPECT_EQ(eval("p:hear(q)"), "-1");
    EXPECT_NE(eval("q:twice(1)").find("is called on an object that is gone"), std::string::npos);

    // No native side holds this object, so it ends with its last script reference.
    scripts.run("path = test.Path:new()");
    EXPECT_EQ(alive, before + 1);
    EXPECT_EQ(eval("path:length()"), "5");
    scripts.run("path = nil  collectgarbage()  collectgarbage()");
    EXPECT_EQ(alive, before);
}

TEST_F(BinderTest, ObjectsKeepTheFieldsOfScripts)
{
    drainAutoreleasePool();
    const int before = alive;
    // The values of notes are weak, so an entry lasts only as long as the child that has the note
    // as a field.
    scripts.run(R"(
        notes = setmetatable({}, {__mode = "v"})
        function adopt(name)
            local child = test.Probe.create()
            p:addChild(child, 0, name)
            child.note = {name}
            child.narrow = function() return "mine" end
            notes[name] = child.note
        end
        adopt("first")
        test.Path:new().note = "ends with its value"
        collectgarbage()  collectgarbage()
    )");
    // Only the child is left: the Path had no other reference and must not be kept alive by its
    // own field.
    EXPECT_EQ(alive, before + 1);
    // The child's own narrow comes before that of the class, while twice is still found in the
    // class.
    EXPECT_EQ(eval("p:childByName('first').note[1] .. p:childByName('first'):narrow() .. p:childByName('first'):twice(2)"), "firstmine4");
    EXPECT_EQ(eval("note or p.note or p:narrow(3)"), "3"); // nobody else has them

    scripts.run("p:removeAllChildren()");
    drainAutoreleasePool();
    EXPECT_EQ(alive, before);
    // New objects may get the address of the one that ended. They must not inherit its fields, and
    // the old note must be gone, or notes.first would be the result.
    scripts.run("for i = 1, 40 do adopt('later' .. i) end  collectgarbage()  collectgarbage()");
    EXPECT_EQ(eval("notes.first or notes.later1[1]"), "later1");
}

// What stands behind the table of fields comes before the class too.
TEST_F(BinderTest, ToluaKnowsTheObjects)
{
    // area stands behind the peer table and reaches both sides: twice comes from the class and
    // width from the peer, which gives 2 * 4.
    scripts.run(R"(
        local Door = { area = function(self) return self:twice(self.width) end, narrow = function() return "mine" end }
        door = test.Probe.create()
        p:addChild(door)
        tolua.setpeer(door, setmetatable({ width = 4 }, { __index = Door }))
    )");
    const struct {
        const char* expression;
        const char* result;
    } cases[] = {
        {"door:area() .. door:narrow()", "8mine"},
        {"tolua.getpeer(door).width", "4"},
        {"tolua.getpeer(p)", "nil"},
        {"tolua.cast(door, 'test.Probe') == door", "true"},
        {"tolua.cast(5, 'test.Probe')", "nil"},
        {"tolua.type(door) .. tolua.type(p) .. tolua.type(5)", "test.Probetest.Probenumber"},
    };
    for (const auto& [expression, result] : cases) EXPECT_EQ(eval(expression), result) << expression;
    // Assigning to the object has to change the peer's width, or area would still give 8.
    scripts.run("door.width = 5");
    EXPECT_EQ(eval("door:area()"), "10");
}

TEST_F(BinderTest, ErrorsUnwindTheScriptAndNothingElse)
{
    const int before = alive;
    // The expected text is only a part of the result. Where a function given to ask fails, the
    // error ends there: the native caller goes on and gets 0.
    const struct {
        const char* expression;
        const char* message;
    } cases[] = {
        {"p:twice()", "twice has wrong number of arguments: 0, was expecting 1"},
        {"p:twice(1, 2)", "twice has wrong number of arguments: 2, was expecting 1"},
        {"p:noneOrTwo(1)", "noneOrTwo has wrong number of arguments: 1, was expecting 2"},
        {"p:twice({})", "twice has wrong arguments"},
        {"p:count({ 'one', {} })", "count has wrong arguments"},
        {"p:change({ ids = 'one' })", "change has wrong arguments"},
        {"p:different({ 1, {} })", "different has wrong arguments"},
        {"p:twice(io.stdout)", "twice has wrong arguments"},
        {"test.Probe.twice(io.stdout, 1)", "twice has wrong"},
        {"p:fail()", "the bridge is down"},
        {"p:take(1)", "nil"},
        {"p:ask(function() error('no answer') end)", "0"},
        {"p:ask(function() p:take() end)", "0"},
    };
    for (const auto& [expression, message] : cases)
        EXPECT_NE(eval(expression).find(message), std::string::npos) << expression << ": " << scripts.log;
    // An error may strike when arguments are already converted, and their destructors must have
    // run all the same.
    EXPECT_EQ(alive, before);

    // A handler that fails itself must still leave a report, and so must an engine without one.
    scripts.run("__G__TRACKBACK__ = function() error('worse') end");
    EXPECT_NE(scripts.run("error('bad')").find("script error"), std::string::npos);
    scripts.run("__G__TRACKBACK__ = nil");
    EXPECT_NE(scripts.run("local x = nil + 1").find("attempt to perform arithmetic"), std::string::npos);
}

TEST_F(BinderTest, AnEndlessQuestionEnds)
{
    // The function hands itself to ask again and again, so only a limit on nested calls can stop
    // it before the native stack runs out.
    scripts.run("function again(n) return p:ask(again) end");
    EXPECT_EQ(eval("p:ask(again)"), "0");
    EXPECT_NE(scripts.log.find("call each other without end"), std::string::npos);
    // Two levels are still allowed after the limit was hit, so the depth must have been counted
    // back down. The outer n is 20, and the inner function returns it.
    EXPECT_EQ(eval("p:ask(function(n) return p:ask(function() return n end) end)"), "20");
}

// The game may start again in the same process.
TEST(ScriptEnginesTest, TheNextKnowsTheClassesAndCallsNothingOfTheLast)
{
    // The reference keeps the object, and with it a function of the first engine, alive beyond
    // that engine's end.
    const RefPtr<Probe> old = Probe::create();
    const auto start = [](Probe* object, const std::string& name) {
        auto scripts = std::make_unique<test::Scripts>(std::initializer_list<const char*>{"testA", "engine", "testB"});
        scripts->engine->stack()->pushObject(object);
        lua_setglobal(scripts->state(), "probe");
        scripts->run("probe:later(function(n) print('" + name + " ' .. probe:twice(n)) end)");
        return scripts;
    };
    // The result is dropped, so these Scripts end at once, before their engine is destroyed.
    start(old, "first");
    ScriptEngine::destroy();
    const RefPtr<Probe> fresh = Probe::create();
    const auto scripts = start(fresh, "second");
    // This function belongs to the engine that is gone; the call must do nothing, and so the log
    // has no line for it.
    old->onLater(2, "");
    fresh->onLater(3, "");
    // Letting go of the old function must not release one of the new engine, which the next call
    // proves.
    old->onLater = nullptr;
    fresh->onLater(4, "");
    // Three and four, doubled by the probe of the second engine.
    EXPECT_EQ(scripts->log, "second 6\nsecond 8\n");
}

// A native call that raises a script function while a coroutine runs: the main stack holds the only reference
// to the coroutine then.
TEST_F(BinderTest, CallbacksLeaveCoroutinesAlone)
{
    // The collection inside the question would free the running coroutine if nothing held it. Each
    // round also replaces the function kept by later, so 49 of them are released while the
    // coroutine runs.
    scripts.run(R"(
        total = 0
        coroutine.resume(coroutine.create(function()
            for i = 1, 50 do
                total = total + p:ask(function(n) collectgarbage() return n end)
                p:later(function(n, text) total = total + n + #text end)
            end
        end))
    )");
    // The pointer stays valid after the pop, because the fixture retains p.
    auto& native = *[this] {
        lua_getglobal(scripts.state(), "p");
        auto* object = scriptObject<Probe>(scripts.state(), -1);
        lua_pop(scripts.state(), 1);
        return object;
    }();
    // The coroutine that made this function has finished by now, so the call can't run on its
    // stack.
    native.onLater(5, "four");
    // 50 questions answered with 20 make 1000; the late call adds 5 and the 4 letters of "four".
    EXPECT_EQ(eval("total"), "1009");
    // Without a handler the error has to come out of the second resume, after a first one that
    // yielded a native result.
    scripts.run("__G__TRACKBACK__ = nil  inner = coroutine.wrap(function() coroutine.yield(p:twice(4)) error('late') end)");
    EXPECT_EQ(eval("inner()"), "8");
    EXPECT_NE(eval("inner()").find("late"), std::string::npos);
}
