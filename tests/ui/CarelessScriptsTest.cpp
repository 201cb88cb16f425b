// Scripts may hand over anything, and take away any node.
#include "engine/node/Sprite.h"
#include "game/config/ModuleId.h"
#include "game/login/LoginEvents.h"
#include "game/ui/PanelPart.h"
#include "tests/ui/UiTest.h"

namespace varn {

using CarelessScriptsTest = test::UiTest;

// Runs Lua chunks and panel lookups that use odd numbers, nil callbacks, missing names and nodes
// already taken away, and checks that the game gives a plain answer and goes on. script() returns
// a chunk's answer as text, while frames and taps after it bring out harm that shows later. Where
// something is refused, the tests also look for the log line or the noted gap.
TEST_F(CarelessScriptsTest, OddArgumentsHarmNothing)
{
    // In the unpack case the start position is not a number, yet reading begins at the first byte:
    // select(2) skips the returned position and leaves 97, the code of 'a'. In the last case hear
    // registers itself again while it is being called. Two tells must still give 2, as a second
    // registration would make the count higher.
    const std::pair<const char*, const char*> cases[] = {
        {"manager:getSceneModule():scheduleOnce(nil, 0, 'k') return 'done'", "done"},
        {"return tostring(varn.TexturedRing:create(1, 2^31 - 1, 'common/red_128.png'))", "nil"},
        {"return select(2, string.unpack('abcd', 'b', 0/0))", "97"},
        {"local point = {x = 50, y = 25} varn.ViewSizeManager:Instance():conertToAbsolutePosition(point) return point.x .. ' ' .. point.y",
         "568 160"},
        {"return tostring(varn.MainCityModel:Instance():getStarLevelData(-7))", "nil"},
        {"local on, tell = require('listeners')() local heard = 0 local function hear() heard = heard + 1 on(1, hear) end "
         "on(1, hear) tell(1) tell(1) return heard",
         "2"},
    };
    draw(true);
    for (const auto& [chunk, answer] : cases) {
        EXPECT_EQ(script(chunk), answer) << chunk;
        // The first chunk schedules nil with no delay, so trouble would come in the frame after it
        // and not in the chunk.
        step();
    }
}

TEST_F(CarelessScriptsTest, TheFirstScreenOutlivesItsNodes)
{
    // first is a global on purpose: the later chunk has to find the same panel, and a local would
    // end with this one.
    EXPECT_EQ(script("first = manager:showModule(151) first:removeAllChildren() return 'bare'"), "bare");
    step(2);
    ResponderManager::dispatch(Event::ServerPicked, 1);
    EXPECT_EQ(script("first:show() return 'shown'"), "shown");
    step(2);
}

// One is copied, the other moved.
TEST_F(CarelessScriptsTest, AButtonOutlivesItsPanel)
{
    draw(true);
    // retain() holds the button while it has no parent; without it, leaving the panel could free
    // it before the top layer takes it. release() gives that hold back once the new parent owns
    // the button.
    EXPECT_EQ(script(R"(
        local panel, top = manager:showModule(141), varn.LayerManager:Instance():getTopLayer()
        local button = panel:getContentNode("node_bg.node_content.node_content.btn_use")
        top:addChild(button:clone(), 0, "copy")
        button:retain()
        button:removeFromParent(false)
        top:addChild(button, 0, "button")
        button:release()
        panel:removeFromParent()
        return "taken")"),
              "taken");
    step(2);
    for (const char* name : {"copy", "button"}) {
        engine::Node* button = LayerManager::TopLayer()->childByName(name);
        ASSERT_NE(button, nullptr);
        // The panel is gone by now, so whatever the tap sets off has to manage without it.
        tap(middleOf(button));
        button->removeFromParent();
    }
}

TEST_F(CarelessScriptsTest, APanelThatShowsItselfToBeMade)
{
    // The maker asks the manager for the very type it is making, which calls the maker again. The
    // manager has to break the circle, log it and return nil, which the chunk turns into
    // "nothing".
    EXPECT_EQ(script(R"(
        require("modules").make[9999] = function(type) return manager:showModule(type) end
        return manager:showModule(9999) or "nothing")"),
              "nothing");
    EXPECT_TRUE(logged("call each other without end"));
    // An ordinary panel still opens, so the broken circle leaves the manager usable.
    EXPECT_EQ(script("return manager:showModule(800) and 'shown'"), "shown");
}

TEST_F(CarelessScriptsTest, WhatAScreenAsksForInVainIsAGap)
{
    BaseUIModule* dialog = manager->showModule(ModuleId::AskDialog);
    const PanelPart root(*dialog, dialog->getCSBNode());
    // Each of these lookups misses and must leave a gap instead of stopping the test, except
    // optional, whose miss is allowed and leaves none.
    root.visible("btn_yes.node_gone", true);
    root.optional("node_spare");
    root.text("txt_title", "no_such_key");
    root.plain("btn_no", "no label");
    DisplayUtil::SetSpriteImg(engine::Sprite::create(), "no_such.png");
    const std::string found = gaps.take();
    for (const char* gap :
         {"btn_yes.node_gone in csd/common/TipsPanelAsk.csb", "no text no_such_key", "btn_no in", "no picture no_such.png"})
        EXPECT_NE(found.find(gap), std::string::npos) << gap << " is not among " << found;
    EXPECT_EQ(found.find("node_spare"), std::string::npos);
}

} // namespace varn
