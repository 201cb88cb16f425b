// The running game with the gallery's player, on an empty screen, and a finger to use it with.
#pragma once

#include "engine/base/Director.h"
#include "engine/script/Binder.h"
#include "engine/text/Label.h"
#include "game/core/layer/LayerManager.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"
#include "tests/support/GameTest.h"

namespace test {

class UiTest : public GameTest {
protected:
    using GameTest::GameTest;
    using Phase = engine::EventDispatcher::Phase;

    void SetUp() override
    {
        GameTest::SetUp();
        ASSERT_TRUE(launch());
        draw(false);
        // The preloader's time is not the game's: frames without drawing are far ahead of it.
        constexpr double kPatience = 36'000;
        ASSERT_TRUE(
            stepUntil([] { return varn::ModuleManager::Instance() && varn::ModuleManager::Instance()->getSceneModule(); }, kPatience));
        manager = varn::ModuleManager::Instance();
        gallery::setUp();
        step();
    }

    static engine::EventDispatcher& events() { return engine::Director::instance().events(); }
    static engine::Vec2 middleOf(const engine::Node* node)
    {
        return node->toWorld({node->contentSize().width / 2, node->contentSize().height / 2});
    }

    void tap(const engine::Vec2& point)
    {
        events().touch(Phase::Began, {{1, point}});
        events().touch(Phase::Ended, {{1, point}});
        step();
    }
    void tap(const varn::BaseUIModule* module, const std::string& path)
    {
        ASSERT_NE(module, nullptr) << path;
        engine::Node* node = module->getContentNode(path);
        ASSERT_NE(node, nullptr) << path;
        // What has come to where she has just tapped she must see first.
        if (node != tapped.get()) step(1, 0.5);
        tapped = node;
        tap(middleOf(node));
    }
    void back()
    {
        events().key(engine::Key::Back, true);
        events().key(engine::Key::Back, false);
        step();
    }
    static std::string textOf(const varn::BaseUIModule* module, const std::string& path)
    {
        const auto* label = module ? dynamic_cast<const engine::Label*>(module->getContentNode(path)) : nullptr;
        return label ? label->text() : "no " + path;
    }

    // What the chunk returns, as text, or its error. It knows the module manager as "manager".
    static std::string script(const std::string& chunk)
    {
        engine::ScriptEngine* scripts = engine::ScriptEngine::current();
        scripts->execute("answer = 'does not compile'");
        scripts->execute(
            "answer = tostring((select(2, pcall(function() local manager = varn.ModuleManager:Instance() " + chunk + " end)) or ''))");
        const engine::StackGuard guard(scripts->state());
        lua_getglobal(scripts->state(), "answer");
        return lua_tostring(scripts->state(), -1);
    }

    std::function<void()> note(const std::string& what)
    {
        return [this, what] { said += what + " "; };
    }
    // What was noted since the last call.
    std::string heard() { return std::exchange(said, {}); }

    varn::ModuleManager* manager = nullptr;
    std::string said;
    engine::WeakPtr<engine::Node> tapped;
};

} // namespace test
