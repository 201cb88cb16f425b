// A player who taps, drags and goes back without sense, over every screen that exists.
#include "game/config/ModuleId.h"
#include "game/core/event/CoreEvents.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/dialogs/TipsPanelInfoModule.h"
#include "tests/support/Senseless.h"
#include "tests/ui/UiTest.h"

#include <map>

namespace varn {

namespace {

class RandomTest : public test::UiTest, public testing::WithParamInterface<unsigned> {
protected:
    using UiTest::UiTest;

    int pick(size_t count) { return finger.pick(count); }

    // The exhibits, and the scenes, which are none. There is no base here, so the panels of a base come unfilled.
    std::vector<gallery::Exhibit> screens()
    {
        std::vector<gallery::Exhibit> all = gallery::exhibits();
        // A story is only made by the manager; its exhibits put it on the stage.
        for (gallery::Exhibit& exhibit : all)
            if (exhibit.needsBase && exhibit.type != ModuleId::Plot)
                exhibit.show = [this, type = exhibit.type] { manager->showModule(type); };
        for (const ModuleEntry& entry : ModuleFactory::entries())
            if (!entry.isFree()) all.push_back({entry.className, entry.type, [this, type = entry.type] { manager->showModule(type); }});
        return all;
    }
    // Questions whose answers ask on, close others, or say something.
    void ask()
    {
        const std::function<void()> answers[] = {
            [this] { ask(); },
            [this] { manager->removeNormalModules(); },
            [this] { manager->showWaitModule(0, nullptr, 0, 0.1f); },
            [] { ResponderManager::dispatch(Event::CloseDialogs); },
        };
        manager->showTipAskModule("Really?", "Are you sure?", "", "Yes", "No", answers[pick(4)], answers[pick(4)]);
    }
    void gesture(const engine::Node* within)
    {
        if (pick(6) == 0) back();
        else
            finger.touch(within, [this] {
                if (pick(30) == 0) manager->removeNormalModules();
            });
        // Saying yes there would end the run.
        if (textOf(manager->getModule(ModuleId::AskDialog), "txt_tips") == LangManager::Instance()->getStr("confirm_quit")) back();
        step(1 + pick(3));
        noteModules(engine::Director::instance().runningScene());
    }
    void noteModules(engine::Node* node)
    {
        if (auto* module = dynamic_cast<BaseUIModule*>(node); module && std::find(opened.begin(), opened.end(), module) == opened.end())
            opened.emplace_back(module);
        for (engine::Node* child : node->children()) noteModules(child);
    }

    test::Senseless finger{*this, GetParam()};
    std::vector<engine::WeakPtr<BaseUIModule>> opened;
};

class RandomBaseTest : public RandomTest {
protected:
    RandomBaseTest() : RandomTest(gallery::grownBase()) {}
    void SetUp() override
    {
        GameTest::SetUp();
        ASSERT_TRUE(gallery::settle(*this));
        draw(false);
        manager = ModuleManager::Instance();
    }
};

} // namespace

TEST_P(RandomTest, AThousandSenselessTouchesLeaveNothingBehind)
{
    constexpr int kGestures = 1000, kMostGestures = 8000, kEach = 4;
    noteModules(engine::Director::instance().runningScene());
    std::vector<gallery::Exhibit> all = screens();
    std::map<ModuleType, int> met; // gestures while a module of the type was there
    const auto isMetEnough = [&](const ModuleEntry& entry) { return gallery::needsServer(entry.type) || met[entry.type] >= 8; };
    for (int made = 0; made < kGestures || (made < kMostGestures && !std::ranges::all_of(ModuleFactory::entries(), isMetEnough));) {
        std::shuffle(all.begin(), all.end(), finger.random);
        for (const gallery::Exhibit& screen : all) {
            // Every other time it comes on top of whatever the last ones left.
            if (pick(2)) gallery::clear();
            screen.show();
            if (pick(8) == 0) ask();
            for (int i = 0; i < kEach; ++i, ++made) {
                const BaseUIModule* module = manager->getModule(screen.type);
                if (module) ++met[screen.type];
                gesture(module);
            }
        }
    }
    for (const ModuleEntry& entry : ModuleFactory::entries())
        EXPECT_TRUE(isMetEnough(entry)) << entry.className << " was met " << met[entry.type] << " times";

    // All that is left goes with the panels, but for messages, which want to be read.
    manager->removeNormalModules();
    step(120);
    for (const engine::Layer* layer : {LayerManager::PanelLayer(), LayerManager::ViewLayer(), LayerManager::TopLayer()})
        for (engine::Node* child : layer->children()) {
            const auto* module = dynamic_cast<const BaseUIModule*>(child);
            EXPECT_TRUE(!module || dynamic_cast<const TipsPanelInfoModule*>(module))
                << "module " << module->getModuleType() << " is unknown to the manager";
        }
    gallery::clear();
    LayerManager::SceneLayer()->removeAllChildren();
    step();
    for (const auto& module : opened) EXPECT_FALSE(module) << "module " << module->getModuleType() << " lives on";
    EXPECT_FALSE(logged("script error"));
}

TEST_P(RandomBaseTest, TheFilledPanelsOfABaseBearSenselessTouches)
{
    constexpr int kEach = 8;
    for (const gallery::Exhibit& exhibit : gallery::exhibits()) {
        if (!exhibit.needsBase || exhibit.type == ModuleId::MainFace) continue;
        gallery::clear();
        exhibit.show();
        step(static_cast<int>(exhibit.seconds * 10) + 1, 0.1);
        for (int i = 0; i < kEach && manager->getModule(exhibit.type); ++i) gesture(manager->getModule(exhibit.type));
    }
    EXPECT_FALSE(logged("script error"));
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomTest, testing::Values(1u, 2u, 3u));
INSTANTIATE_TEST_SUITE_P(Seeds, RandomBaseTest, testing::Values(1u, 2u));

} // namespace varn
