// A panel that a script builds and serves by itself.
#include "engine/base/Log.h"
#include "engine/files/Settings.h"
#include "engine/script/Binder.h"
#include "engine/script/ScriptEngine.h"
#include "tests/support/EngineTest.h"

using namespace engine;

// Each test gets a script engine of its own, with the module "engine" loaded and the test's scene
// as the global "scene".
class EngineBindingsTest : public test::EngineTest {
protected:
    void SetUp() override
    {
        EngineTest::SetUp();
        scripts = ScriptEngine::instance();
        ScriptEngine::setCurrent(scripts);
        registerScriptModule(scripts->state(), "engine");
        scripts->stack()->pushObject(scene);
        lua_setglobal(scripts->state(), "scene");
    }
    // The scene goes first: its nodes may still hold functions of the script, and these live in
    // the Lua state that destroy takes away.
    void TearDown() override
    {
        EngineTest::TearDown();
        ScriptEngine::destroy();
    }
    // What the script prints.
    std::string run(const std::string& code)
    {
        const size_t before = log.size();
        scripts->execute(code);
        std::string text;
        for (size_t i = before; i < log.size(); ++i) text += log[i] + "|";
        return text;
    }
    ScriptEngine* scripts = nullptr;
};

TEST_F(EngineBindingsTest, APanelAnswersTouchesKeysAndTime)
{
    // The variables are global on purpose: panel, button and keys are used again by the later
    // runs.
    EXPECT_EQ(run(R"(
        panel = engine.ColorLayer.create({r = 0, g = 0, b = 200})
        scene:addChild(panel)
        count = engine.Label.create("0", "", 24)
        count:setPosition(240, 250)
        panel:addChild(count, 1, "count")

        button = engine.Button.create()
        button:setContentSize(200, 60)
        button:setPosition(240, 160)
        button:setTitle("Add")
        button:onClick(function(sender)
            local label = sender:parent():childByName("count")
            label:setText(tostring(tonumber(label:text()) + 1))
        end)
        panel:addChild(button)

        panel:onTouches(function(phase, x, y, touch) print(phase, x, y, touch:id()) return x < 100 end)
        keys = panel:onKeys(function(key, down) if key == engine.Key.Back then print("back", down) end end)
    )"),
              "");
    step();
    EXPECT_TRUE(shows({20, 20}, {0, 0, 200, 255}));
    tap({240, 160});
    tap({240, 170});
    step();
    EXPECT_EQ(run("print(panel:childByName('count'):text(), button:title())"), "2\tAdd|");

    // The function given to onTouches returns true for x = 50, so the end of that touch is
    // reported as well. For x = 400 it returns false, and nothing follows "began".
    size_t before = log.size();
    tap({50, 20});
    tap({400, 20});
    EXPECT_EQ(std::vector<std::string>(log.begin() + static_cast<long>(before), log.end()),
              (std::vector<std::string>{"began\t50\t20\t0", "ended\t50\t20\t0", "began\t400\t20\t0"}));
    before = log.size();
    Director::instance().events().key(Key::Back, true);
    // The listener that onKeys returned is its handle for removal. The second press must stay
    // silent, which leaves a single "back".
    run("panel:removeListener(keys)");
    Director::instance().events().key(Key::Back, true);
    EXPECT_EQ(std::vector<std::string>(log.begin() + static_cast<long>(before), log.end()), std::vector<std::string>{"back\ttrue"});

    run(R"(
        panel:scheduleOnce(function() print("late") end, 0.1, "late")
        button:runAction(engine.Action.sequence({engine.Action.moveTo(0.1, {x = 0, y = 0}), engine.Action.call(function() print("there", button:position().x) end), engine.Action.removeSelf()}))
    )");
    before = log.size();
    // Twelve steps of 0.02 make 0.24 seconds, more than the 0.1 of the timer and of the move.
    // Exactly two new lines show that neither function ran twice.
    step(12, 0.02f);
    EXPECT_EQ(log.size(), before + 2);
    EXPECT_TRUE(logged("late"));
    // The x is 0 already, so the call in the sequence waited for the move to be complete.
    EXPECT_TRUE(logged("there\t0"));
    // removeSelf ended the button although the script still has a variable for it: a script's
    // reference does not keep a node alive. isAlive tells this without an error and takes nil as
    // well.
    EXPECT_EQ(run("print(engine.Object.isAlive(button), engine.Object.isAlive(panel), engine.Object.isAlive(nil))"), "false\ttrue\tfalse|");
}

TEST_F(EngineBindingsTest, LayoutsAndTheirTimelines)
{
    // The keys move x from 0 at frame 0 to 60 at frame 6, the last one. The function set for the
    // last frame must already find the title at 60.
    write("panel.csb", R"({"root": {"kind": "node", "name": "root", "children": [{"kind": "text", "name": "title", "text": "Hello"}]},
                           "timeline": {"length": 6, "tracks": [{"node": "title", "property": "x", "keys": [[0, 0], [6, 60]]}]}})");
    run(R"(
        panel = engine.LayoutLoader.load("panel.csb")
        scene:addChild(panel)
        timeline = engine.LayoutLoader.timeline("panel.csb")
        panel:runAction(timeline)
        timeline:setLastFrameCallFunc(function() print("end", panel:childByName("title"):position().x) end)
        timeline:play(0, false)
    )");
    step(10);
    EXPECT_TRUE(logged("end\t60"));
    // A wrong number of arguments ends in a logged message with the method's name and both counts.
    EXPECT_NE(run("timeline:setLastFrameCallFunc(1, 2)").find("setLastFrameCallFunc has wrong number of arguments: 2, was expecting 1"),
              std::string::npos);
    // The missing layout is logged while the arguments are worked out, so its line comes before
    // the printed one, and the script goes on with nil.
    EXPECT_EQ(run("print(engine.LayoutLoader.load('none.csb'), engine.String.create('yes'):text())"),
              "layout none.csb is missing|nil\tyes|");
}

TEST_F(EngineBindingsTest, SettingsLastUntilTheNextStartAndHideTheLogin)
{
    settings::setText("password", "secret");
    run(R"(
        store = engine.Settings
        store.setText("current_language", "fr")
        store.setBool("queTechFullTip", true)
        store.setInt("cityMapSn", 3)
        store.setFloat("zoom", 1)
        store.flush()
    )");
    // Forgets the values in memory, so those below come from what flush has written.
    settings::reload();
    EXPECT_EQ(settings::getInt("cityMapSn"), 3);
    EXPECT_EQ(
        run("print(store.getText('current_language', 'en'), store.getBool('queTechFullTip'), store.getFloat('zoom'), store.getInt('none', 7))"),
        "fr\ttrue\t1\t7|");
    // For a script the engine's password looks absent and gives the default. What the script then
    // stores under the same name it can read back, but it is kept apart.
    EXPECT_EQ(run("print(store.getText('password', 'unknown'))  store.setText('password', 'mine')  print(store:getText('password'))"),
              "unknown|mine|");
    // The engine's own value has outlived the script's "mine".
    EXPECT_EQ(settings::getText("password"), "secret");
}
