// A player who taps, drags and goes back without sense, over every panel that exists.
#include "engine/base/Director.h"
#include "engine/widget/Widget.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/layer/LayerManager.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/dialogs/TipsPanelAskModule.h"
#include "tests/support/GameTest.h"

#include <random>

namespace varn {

namespace {

using engine::Vec2;
using Phase = engine::EventDispatcher::Phase;

class RandomTest : public test::GameTest {
protected:
    int pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    Vec2 anywhere() { return {static_cast<float>(pick(1136)), static_cast<float>(pick(640))}; }
    static engine::EventDispatcher& events() { return engine::Director::instance().events(); }

    // The middle of something that can be touched, so that buttons are met often.
    Vec2 somewhere()
    {
        std::vector<Vec2> targets;
        collect(engine::Director::instance().runningScene(), targets);
        return targets.empty() || pick(3) == 0 ? anywhere() : targets[static_cast<size_t>(pick(static_cast<int>(targets.size())))];
    }
    static void collect(const engine::Node* node, std::vector<Vec2>& targets)
    {
        if (!node->isVisible()) return;
        const auto* widget = dynamic_cast<const engine::Widget*>(node);
        if (widget && widget->hasClick()) targets.push_back(node->toWorld({node->contentSize().width / 2, node->contentSize().height / 2}));
        for (const engine::Node* child : node->children()) collect(child, targets);
    }

    void open()
    {
        std::vector<ModuleType> types;
        for (const ModuleEntry& entry : ModuleFactory::entries())
            if (entry.kind == ModuleKind::Logic && ModuleFactory::has(entry.type)) types.push_back(entry.type);
        const ModuleType type = types[static_cast<size_t>(pick(static_cast<int>(types.size())))];
        manager->showModule(type);
        if (BaseUIModule* module = manager->getModule(type)) opened.emplace_back(module);
    }
    // Questions whose answers ask on, close others, or say something.
    void ask()
    {
        const std::function<void()> answers[] = {
            [this] { ask(); },
            [this] { manager->removeNormalModules(); },
            [this] { manager->showNotice("Well then", {255, 255, 255}); },
            [] { ResponderManager::dispatch(Event::CloseDialogs); },
        };
        manager->showTipAskModule("Really?", "Are you sure?", "", "Yes", "No", answers[pick(4)], answers[pick(4)]);
    }
    void back()
    {
        events().key(engine::Key::Back, true);
        events().key(engine::Key::Back, false);
    }
    void touch()
    {
        const Vec2 from = somewhere(), to = pick(2) ? from : anywhere();
        events().touch(Phase::Began, {{1, from}});
        if (pick(8) == 0) events().touch(Phase::Began, {{2, anywhere()}});
        for (int i = 1; to != from && i <= 4; ++i) {
            events().touch(Phase::Moved, {{1, from + (to - from) * (static_cast<float>(i) / 4)}});
            step();
        }
        events().touch(pick(10) ? Phase::Ended : Phase::Cancelled, {{1, to}});
        events().touch(Phase::Ended, {{2, to}});
    }
    // Saying yes there would end the run.
    bool asksToQuit() const
    {
        const auto* question = manager->get<TipsPanelAskModule>(801);
        return question && dynamic_cast<const engine::Label&>(*question->getContentNode("txt_tips")).text() == LangManager::Instance()->getStr("confirm_quit");
    }

    ModuleManager* manager = nullptr;
    std::mt19937 random{20240229};
    std::vector<engine::WeakPtr<BaseUIModule>> opened;
};

} // namespace

TEST_F(RandomTest, AThousandSenselessTouchesLeaveNothingBehind)
{
    ASSERT_TRUE(launch());
    ASSERT_TRUE(stepUntil([] { return ModuleManager::Instance() && ModuleManager::Instance()->getCurrentModule() != 0; }));
    manager = ModuleManager::Instance();
    engine::Layer* const layers[] = {LayerManager::PanelLayer(), LayerManager::ViewLayer(), LayerManager::TopLayer()};

    std::vector<size_t> before;
    for (const engine::Layer* layer : layers) before.push_back(layer->childCount());
    // Drawing all this would take minutes.
    engine::Director::instance().renderer().setContext(false);

    int questions = 0;
    for (int i = 0; i < 1000; ++i) {
        if (asksToQuit()) {
            ++questions;
            back();
        }
        if (pick(4) == 0) open();
        if (pick(12) == 0) ask();
        if (pick(6) == 0) back();
        else touch();
        step(1 + pick(3));
    }
    EXPECT_GT(opened.size(), 150u);
    EXPECT_GT(questions, 3);

    manager->removeAllModules();
    step(120);
    for (const auto& module : opened) EXPECT_FALSE(module) << "module " << module->getModuleType();
    for (size_t i = 0; i < std::size(layers); ++i) EXPECT_LE(layers[i]->childCount(), before[i]);
    EXPECT_FALSE(logged("script error"));
}

} // namespace varn
