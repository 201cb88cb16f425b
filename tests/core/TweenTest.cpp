/*
 * Moves nodes with tweens and steps time by hand. TweenManager creates the tweens, and
 * processes.process advances them by the seconds given, so positions after a step can be worked
 * out exactly. The tests cover the exact end, the choice of property, stopping, callbacks that
 * change the running tweens, and objects held by scripts.
 */
#include "game/core/node/TweenManager.h"

#include "engine/script/Binder.h"
#include "engine/script/ScriptEngine.h"

#include <gtest/gtest.h>

using engine::Node;
using engine::RefPtr;
using engine::Vec2;
using engine::Vec3;
using varn::TweenManager;
using varn::TweenProperty;

class TweenTest : public testing::Test {
protected:
    // Nodes and tweens waiting in the pool are released here, while the fixture's managers still
    // exist.
    void TearDown() override { engine::drainAutoreleasePool(); }

    varn::ProcessManager processes;
    TweenManager tweens;
    RefPtr<Node> node = Node::create();
};

TEST_F(TweenTest, EndsExactlyAndOnce)
{
    int ends = 0;
    std::vector<float> updates;
    tweens.tweenPosFromTo(node, {}, {100, 0}, 1, 0)->onComplete([&] { ++ends; })->onUpdate([&](float t) { updates.push_back(t); });
    // Four steps of a quarter second reach the end. The fifth must change nothing and call neither
    // callback again.
    for (const float x : {25.0f, 50.0f, 75.0f, 100.0f, 100.0f}) {
        processes.process(0.25f);
        EXPECT_EQ(node->position(), Vec2(x, 0));
    }
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(updates, (std::vector<float>{0.25f, 0.5f, 0.75f, 1}));

    tweens.tweenFromTo(node, TweenProperty::Y, 0.1f, 0.7f, 0, 0)->onComplete([&] { ++ends; });
    processes.process(0);
    // The end value must be exact. Computing 0.1f + (0.7f - 0.1f) could be off by a rounding
    // error. With no duration, even a step of 0 finishes the tween.
    EXPECT_EQ(node->position().y, 0.7f);
    EXPECT_EQ(ends, 2);
}

TEST_F(TweenTest, ChangesTheNamedProperty)
{
    float told = 0;
    tweens.tweenFromTo(node, TweenProperty::None, 5, 7, 1, 0)->onTween([&](float from, float to, float t) { told = from + to + t; });
    processes.process(0.5f);
    // With None the node stays where it is and the callback does the work: 5 + 7 + 0.5 is 12.5.
    EXPECT_EQ(told, 12.5f);
    EXPECT_EQ(node->position(), Vec2());
    tweens.tweenPos3FromTo(node, {}, {0, 0, 10}, 0, 0);
    tweens.tweenFromTo(node, TweenProperty::ScaleY, 1, 3, 0, 0);
    // A value outside the enum must be harmless to the node and to the other tweens in the same
    // step.
    tweens.tweenFromTo(node, static_cast<TweenProperty>(77), 1, 3, 0, 0);
    processes.process(0.1f);
    EXPECT_EQ(node->position3D(), Vec3(0, 0, 10));
    EXPECT_TRUE(node->scaleX() == 1 && node->scaleY() == 3);
}

TEST_F(TweenTest, StopsAllOfANode)
{
    const RefPtr<Node> other = Node::create();
    int ends = 0;
    const auto count = [&] { ++ends; };
    tweens.tweenFromTo(node, TweenProperty::X, 0, 100, 1, 0)->onComplete(count);
    tweens.tweenFromTo(other, TweenProperty::X, 0, 100, 1, 0);
    processes.process(0.1f);
    // Passing false freezes the node where it is, at 10, and does not call onComplete. The other
    // node goes on to 20.
    tweens.killTween(node, false);
    processes.process(0.1f);
    EXPECT_EQ(node->position().x, 10);
    EXPECT_EQ(other->position().x, 20);
    EXPECT_EQ(ends, 0);
    tweens.tweenFromTo(node, TweenProperty::X, 0, 100, 1, 0)->onComplete(count);
    // Passing true jumps to the end value and calls onComplete at once, without another step.
    tweens.killTween(node, true);
    EXPECT_EQ(node->position().x, 100);
    EXPECT_EQ(ends, 1);
}

// What planes do when they land: stop everything that moves them, and start the next way.
TEST_F(TweenTest, CallbacksMayStopAndStart)
{
    int ends = 0;
    // The callback stops the node's tweens while its own tween is just ending. It must not be
    // called a second time, and the tween it starts afterwards must survive.
    tweens.tweenFromTo(node, TweenProperty::X, 0, 100, 0.1f, 0)->onComplete([&] {
        ++ends;
        tweens.killTween(node, true);
        tweens.tweenFromTo(node, TweenProperty::X, 100, 200, 1, 0);
    });
    processes.process(0.1f);
    EXPECT_EQ(node->position().x, 100);
    processes.process(0.5f);
    // The new tween got no time from the step that created it: half a second of one second takes
    // it from 100 to 150.
    EXPECT_EQ(node->position().x, 150);
    EXPECT_EQ(ends, 1);

    // The update comes at half way and ends both tweens of the node. The kill carries Y on to 100
    // instead of leaving it at 50.
    tweens.tweenFromTo(node, TweenProperty::Y, 0, 100, 1, 0)->onUpdate([&](float) { tweens.killTween(node, true); });
    processes.process(0.5f);
    EXPECT_EQ(node->position(), Vec2(200, 100));

    bool told = false;
    RefPtr<Node> mortal = Node::create();
    const RefPtr<varn::NodeTweener> tween = tweens.tweenFromTo(mortal, TweenProperty::X, 0, 100, 1, 0);
    tween->onComplete([&] { told = true; });
    // The tween does not keep its node alive. When the node is gone, the tween counts as complete
    // but does not call onComplete.
    mortal = nullptr;
    engine::drainAutoreleasePool();
    processes.process(2);
    EXPECT_TRUE(tween->isComplete() && !told);
}

TEST_F(TweenTest, ScriptsKeepWhatTheyHold)
{
    engine::ScriptEngine* scripts = engine::ScriptEngine::instance();
    engine::ScriptEngine::setCurrent(scripts);
    engine::registerScriptModule(scripts->state(), "varntween");
    scripts->stack()->pushObject(node.get());
    lua_setglobal(scripts->state(), "node");
    // The script passes properties as numbers: 3 moves x and 4 moves y. The second tweener is
    // created by the script itself and finished at once by stop(true).
    scripts->execute("ended = 0 "
                     "tween = varn.TweenManager:Instance():tweenFromTo(node, 3, 0, 10, 1, 0):onComplete(function() ended = ended + 1 end) "
                     "own = varn.NodeTweener:new(node) own:setName('own') own:tweenFromTo(4, 0, 8, 1, 0) own:stop(true)");
    processes.process(1);
    processes.process(1);
    // Both tweens are finished, but the globals still hold them, so they must survive the
    // collection and answer.
    scripts->execute("collectgarbage() collectgarbage() answer = tostring(tween:isComplete()) .. ended .. own:getName()");
    lua_getglobal(scripts->state(), "answer");
    EXPECT_STREQ(lua_tostring(scripts->state(), -1), "true1own");
    EXPECT_EQ(node->position(), Vec2(10, 8));
    lua_pop(scripts->state(), 1);
    // The script's references are dropped before the engine goes. Lua runs finalizers in one
    // collection and frees the memory in a later one, so it collects twice.
    scripts->execute("tween = nil own = nil collectgarbage() collectgarbage()");
    engine::ScriptEngine::destroy();
}
