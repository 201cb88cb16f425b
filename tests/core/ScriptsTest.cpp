// What passes between the core and the scripts: data tables, texts, events, and scripts that the server sends.
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/node/Layer.h"
#include "game/config/ModuleId.h"
#include "game/core/config/LangManager.h"
#include "game/core/script/Cpp2LuaManager.h"
#include "game/core/script/LuaExRunner.h"
#include "game/core/script/LuaFuncList.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/core/script/ScriptManager.h"
#include "game/core/script/ScriptUtil.h"
#include "host/NewFolder.h"
#include "tests/support/Scripts.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace varn;

// The fixture for these tests: one script state with its log and a ScriptManager set up on that
// state. Tests fill Lua globals through scripts.run and then read them back through the C++
// classes. Members are built in the order they are declared, so scripts exists before manager and
// is destroyed after it.
class ScriptsTest : public testing::Test {
protected:
    ScriptsTest() : scripts({"engine", "varnextend", "varnmanual"})
    {
        manager.init(scripts.engine);
        // The event manager comes from Instance() and is not a member here, so handlers are
        // cleared before a test registers its own. The global events stays for the test bodies.
        scripts.run("events = varn.ScriptEventManager:Instance()  events:removeAllEvent()");
    }
    // The Lua stack must be empty after a test. A reader that leaves a value behind on some path,
    // even after an error, shows up here, and a test body has to pop what it pushes.
    void TearDown() override { EXPECT_EQ(lua_gettop(scripts.state()), 0); }
    bool logged(const std::string& text) const { return scripts.log.find(text) != std::string::npos; }

    test::Scripts scripts;
    ScriptManager manager;
};

TEST_F(ScriptsTest, TablesAreReadRowByRow)
{
    // The size field sets how far the reading goes, not the length of the table. With size 4, the
    // fifth row is left out although it exists.
    scripts.run(R"(TemplateData = {
        Rows = {size = 4, {sn = 1, name = "a"}, {sn = "2", name = 5}, 7, {sn = 2.9, name = false}, {sn = 5}},
        NoSize = {{sn = 1}}, Empty = {size = 0}, Text = "no table",
    })");
    std::string rows;
    const auto read = [&](lua_State* L) { rows += std::to_string(ScriptUtil::getInt(L, "sn")) + ScriptUtil::getString(L, "name") + " "; };
    manager.readTemplateData(read, "TemplateData.Rows");
    // Row 1 gives 1a. In row 2 the text "2" is read as a number and the number 5 as text. Row 3 is
    // the number 7, not a table, so it is logged and skipped. In row 4, 2.9 is cut to 2 and the
    // false name gives empty text.
    EXPECT_EQ(rows, "1a 25 2 ");
    EXPECT_TRUE(logged("TemplateData.Rows does not have data of index 3!!!"));
    EXPECT_TRUE(logged("[ScriptUtil::getString] key name error!!!"));

    const struct {
        const char* path;
        const char* line;
    } cases[] = {
        {"TemplateData.NoSize", "[ScriptUtil::getNumber] key size error!!!"},
        {"TemplateData.Empty", ""},
        {"TemplateData.Text", "TemplateData.Text is not a sub table!!!"},
        {"Nothing.At.All", "Nothing is not a exist global table!!!"},
        {"", ""},
    };
    for (const auto& [path, line] : cases) {
        scripts.log.clear();
        manager.readTemplateData(read, path);
        // The whole log is compared, so a case must write its one line and nothing more. An empty
        // line means silence, which holds for a table of size 0 and for an empty path.
        EXPECT_EQ(scripts.log, *line ? line + std::string("\n") : "") << path;
    }
    EXPECT_EQ(rows, "1a 25 2 ");
    rows.clear();
    // The third argument picks a single row by its index. Row 9 does not exist and adds nothing to
    // the result.
    manager.readTemplateData(read, "TemplateData.Rows", 1);
    manager.readTemplateData(read, "TemplateData.Rows", 9);
    // A reader may read another table and raise events.
    manager.readTemplateData(
        [&](lua_State* L) {
            // The inner read has to leave the outer row on top of the stack, because read(L) uses
            // it again afterwards. The order is therefore 25 from the inner table and then 1a from
            // the outer one.
            manager.readTemplateData(read, "TemplateData.Rows", 2);
            ScriptEventManager::Instance()->dispatchEvent("nobody", {});
            read(L);
        },
        "TemplateData.Rows", 1);
    EXPECT_EQ(rows, "1a 25 1a ");
}

TEST_F(ScriptsTest, TablesMayAnswerThroughFunctionsThatFail)
{
    // Here a plain field access runs Lua code that can raise an error. Rows 1 and 3 get sn = 7
    // from their metatable, row 1 has no name, row 2 is missing, and a lookup of an unknown global
    // fails as well.
    scripts.run(R"(
        local defaults = {__index = function(_, key) return key == "sn" and 7 or error("no field " .. key) end}
        local rows = {setmetatable({}, defaults), nil, setmetatable({name = "c"}, defaults)}
        Lazy = setmetatable({size = 3}, {__index = function(_, index) return rows[index] or error("no row " .. index) end})
        setmetatable(_G, {__index = function(_, name) error("no global " .. name) end})
    )");
    std::string rows;
    const auto read = [&](lua_State* L) { rows += std::to_string(ScriptUtil::getInt(L, "sn")) + ScriptUtil::getString(L, "name") + " "; };
    manager.readTemplateData(read, "Lazy");
    manager.readTemplateData(read, "Absent");
    // The reader appends once both fields are read, so row 1 leaves nothing when its name raises
    // an error. Row 2 fails before the reader sees a table. Row 3 still gives 7c, so one failing
    // row does not end the loop.
    EXPECT_EQ(rows, "7c ");
    for (const char* line : {"no field name", "no row 2", "Lazy does not have data of index 2!!!", "Absent is not a exist global table!!!"})
        EXPECT_TRUE(logged(line)) << line;
    // Not even the handler for errors is there.
    EXPECT_EQ(scripts.run("print('still running')"), "still running\n");
}

TEST_F(ScriptsTest, FieldsHaveTheirKinds)
{
    scripts.run("row = {list = '1,,2,', empty = '', yes = true, one = 1, big = 1e12, small = -2.9, part = 0.1}");
    lua_State* L = scripts.state();
    // The row stays on top of the stack for the getters below, until lua_pop removes it at the
    // end.
    lua_getglobal(L, "row");
    // Empty pieces between and after commas are dropped and do not become zeros.
    EXPECT_EQ(ScriptUtil::getIntVector(L, "list"), (std::vector<int>{1, 2}));
    EXPECT_TRUE(ScriptUtil::getStringVector(L, "empty").empty());
    EXPECT_TRUE(ScriptUtil::getBool(L, "yes"));
    // Numbers outside the int range are clamped, so 1e12 becomes INT32_MAX. Fractions are cut
    // towards zero, so -2.9 becomes -2.
    EXPECT_EQ(ScriptUtil::getInt(L, "big"), INT32_MAX);
    EXPECT_EQ(ScriptUtil::getInt(L, "small"), -2);
    EXPECT_EQ(ScriptUtil::getFloat(L, "part"), 0.1f);
    scripts.log.clear();
    // Kinds are not converted into each other: 1 is no bool and true is no number. The getters
    // then return false or 0 and log the key.
    EXPECT_FALSE(ScriptUtil::getBool(L, "one"));
    EXPECT_EQ(ScriptUtil::getInt(L, "yes"), 0);
    EXPECT_EQ(scripts.log, "[ScriptUtil::getBool] key one error!!!\n[ScriptUtil::getNumber] key yes error!!!\n");
    lua_pop(L, 1);
}

TEST_F(ScriptsTest, TextsShowTheirKeysWhenTheyAreMissing)
{
    // There is no REPLACE_MODULE table yet, which means no module is replaced. The table defined
    // below must still be noticed after this first question.
    EXPECT_FALSE(manager.isReplaceModule(ModuleId::Battle));
    scripts.run(R"(
        Lang = {ok = "Yes", none = "", [7] = "seven", count = "%d of %s", long = ("x"):rep(5000), [true] = "bad", [8] = "eight", [9] = "nine"}
        DebugLang = {ok = "debug"}
        CSB_NODE_LANG = {["a.csb"] = {["node.title"] = "ok"}, ["b.csb"] = {}, ["c.csb"] = 3}
        ReleaseConfig = {LANG = "en", number = 5}
        REPLACE_MODULE = {5, "6"}
    )");
    LangManager lang;
    lang.init();
    // Empty text is a valid entry and stays empty, while a missing key is returned itself. The
    // number key 7 is found through the text "7".
    EXPECT_EQ(lang.getStr("ok") + lang.getStr("none") + lang.getStr("7") + lang.getStr("missing"), "Yessevenmissing");
    // The key true, which is neither text nor a number, does not keep 9 from being loaded.
    EXPECT_EQ(lang.getStr("9"), "nine");
    EXPECT_EQ(lang.getFormatStr("count", 3, "four"), "3 of four");
    // A missing key comes back untouched and is not used as a format, so its %d stays.
    EXPECT_EQ(lang.getFormatStr("left %d", 3), "left %d");
    // Formatted text is cut at 4095 characters, here from 5000.
    EXPECT_EQ(lang.getFormatStr("long").size(), 4095u);
    // Debug texts do not fall back to Lang: none exists there, but the key itself is returned.
    EXPECT_EQ(lang.getDebugStr("ok") + lang.getDebugStr("none"), "debugnone");
    ASSERT_NE(lang.getCSBLang("a.csb"), nullptr);
    EXPECT_EQ(lang.getCSBLang("a.csb")->at("node.title"), "ok");
    // An empty table gives an empty map and an unknown file gives nullptr, so callers can tell the
    // two apart.
    EXPECT_TRUE(lang.getCSBLang("b.csb")->empty());
    EXPECT_EQ(lang.getCSBLang("none.csb"), nullptr);
    EXPECT_TRUE(logged("ScriptManager::readLangData invalid data exist!!!"));
    EXPECT_EQ(manager.getReleaseConfigVal("LANG") + manager.getReleaseConfigVal("number") + manager.getReleaseConfigVal("X"), "en5X");
    // One id in the table is a number and the other is text. Both count.
    EXPECT_TRUE(manager.isReplaceModule(ModuleId::Battle) && manager.isReplaceModule(ModuleId::ScoutedCity) &&
                !manager.isReplaceModule(ModuleId::ResourceCity));
}

TEST_F(ScriptsTest, EventsAskAndTell)
{
    // With no handler registered, the caller's own text comes back and the check says no.
    EXPECT_EQ(LuaFuncList::getLoginExtraStr("{}"), "{}");
    EXPECT_FALSE(LuaFuncList::superWeaponNeedCheck());
    scripts.run(R"(
        REPLACE_MODULE = {5}
        node = engine.Node.create()
        events:setEventName("sendRichText", nil)
        events:setEventName("sendRichText", function(q) return q.text == "node" and node or engine.String.create("x") end)
        events:setEventName("sendRichText", function() error("the first one stays") end)
        events:setEventName("LOGIN_EXTRA", function(q) return answer end)
        events:setEventName("superWeaponNeedCheck", function() return engine.String.create(answer) end)
        events:setEventName("showModuleHOOK", function(q) shown = q.moduleId return node end)
        events:setEventName("getGuideTarget", function(q) error("lost " .. q.guideid) end)
        events:setEventName("socketMsg", function(id, body) message = id .. "," .. #body end)
        events:setEventName("sendCreateBuildingUnitHOOK", function(q)
            if q.id then return q.posX == 1.5 and q.city end
            return q.LuaBuildingData:getData()
        end)
        events:setEventName("CPP_2_LUA", function(q) told = q.type .. q.data.a .. tostring(q.data.objects and q.data.objects[1] == node) end)
    )");
    EXPECT_TRUE(logged("script event sendRichText: it has an answer already"));
    EXPECT_NE(LuaFuncList::sendRichText("node"), nullptr);
    // The handler returns an engine.String here, which is not a node, so the caller gets nullptr.
    EXPECT_EQ(LuaFuncList::sendRichText("text"), nullptr);

    // Extra login text must be an engine.String. A plain Lua string or a number leaves the default
    // in place.
    for (const auto& [answer, extra] : {std::pair("'plain'", "{}"), {"5", "{}"}, {"engine.String.create('{1}')", "{1}"}}) {
        scripts.run(std::string("answer = ") + answer);
        EXPECT_EQ(LuaFuncList::getLoginExtraStr("{}"), extra);
    }
    // Empty text, 0 and false mean no. Other text means yes, even the word no.
    for (const auto& [answer, needed] : {std::pair("''", false), {"'0'", false}, {"'false'", false}, {"'no'", true}}) {
        scripts.run(std::string("answer = ") + answer);
        EXPECT_EQ(LuaFuncList::superWeaponNeedCheck(), needed) << answer;
    }

    EXPECT_NE(LuaFuncList::sendShowModuleHOOK(4), nullptr);
    // Module 5 is in REPLACE_MODULE. The handler runs and sets shown, but its node is not passed
    // on.
    EXPECT_EQ(LuaFuncList::sendShowModuleHOOK(5), nullptr); // the scripts' own
    EXPECT_EQ(scripts.eval("shown"), "5");
    scripts.log.clear();
    EXPECT_EQ(LuaFuncList::getGuideTarget("step"), nullptr);
    EXPECT_TRUE(logged("lost step"));
    // The body has a zero byte in the middle. Its length must travel with it, or Lua would count 1
    // instead of 3.
    LuaFuncList::sendSocketMsg2Lua(1361, std::string_view("a\0b", 3));
    EXPECT_EQ(scripts.eval("message"), "1361,3");

    engine::Node* city = engine::Node::create();
    engine::Node* building = engine::Node::create();
    // Without an id the handler takes the building out of LuaBuildingData. With an id it gets the
    // position and the city and returns the city.
    EXPECT_EQ(LuaFuncList::sendCreateBuildingUnitHOOK(city, building), building);
    EXPECT_EQ(LuaFuncList::sendCreateBuildingUnitHOOK(city, 7, {1.5f, 2}), city);
    Cpp2LuaManager::Instance()->send2Lua(Cpp2LuaType::ItemsChanged, {{"a", "b"}});
    EXPECT_EQ(scripts.eval("told"), "20bnil");
    lua_getglobal(scripts.state(), "node");
    auto* node = engine::scriptObject<engine::Node>(scripts.state(), -1);
    lua_pop(scripts.state(), 1);
    // The object must arrive as the same Lua value as the global node, since the handler compares
    // them with ==. Without objects the field is nil, as in the call before.
    Cpp2LuaManager::Instance()->send2Lua(1, {{"a", "b"}}, {{node, "engine.Node"}});
    EXPECT_EQ(scripts.eval("told"), "1btrue");

    // Removing the name frees its place, so a new answer is accepted.
    scripts.run("events:removeEventName('sendRichText')  events:setEventName('sendRichText', function() return node end)");
    EXPECT_NE(LuaFuncList::sendRichText("text"), nullptr);
    engine::drainAutoreleasePool();
}

TEST_F(ScriptsTest, OnlyApprovedServerScriptsRun)
{
    const auto folder = newFolder();
    engine::files::setPackagedRoot(folder);
    const auto send = [](const std::string& text) { LuaExRunner::create()->setMsg(text, "greeting"); };
    // The script counts its own runs, so an unwanted second run would show as 2.
    const std::string text = "greeted = (greeted or 0) + 1";
    // There is no list of hashes yet, so the script is refused and its name is logged.
    send(text);
    EXPECT_TRUE(logged("'greeting'"));
    EXPECT_EQ(scripts.eval("greeted"), "nil");

    // echo -n "greeted = (greeted or 0) + 1" | sha256sum
    engine::files::write(folder / "server_scripts.sha256",
                         "190c7100bf01f62a0ba9d0511fe3144ac0782adc96f97aa1738c9869762f64c8  greeting.lua\n");
    // The list was written after the first refusal and must still be found.
    send(text);
    EXPECT_EQ(scripts.eval("greeted"), "1");
    // One extra space leaves the Lua code the same but changes the hash, so the count stays at 1.
    send(text + " ");
    EXPECT_EQ(scripts.eval("greeted"), "1");
    engine::drainAutoreleasePool();
}
