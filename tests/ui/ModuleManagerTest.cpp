// Modules of every kind are shown, layered, hidden behind full-screen views, restored and removed.
#include "engine/node/Actions.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/layer/LayerManager.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/WaitUIModule.h"
#include "game/core/script/FuncRef.h"
#include "tests/support/GameTest.h"

#include <set>

namespace varn {

namespace {

constexpr ModuleType kBag = 113, kMail = 116, kCard = 110, kReplay = 50, kScout = 6, kChat = 160, kAchievements = 121;

class Panel : public BaseUIModule {
public:
    explicit Panel(ModuleType type) : BaseUIModule(type) {}
    void show() override { ++shown; }
    void remove() override
    {
        ++removed;
        removeFromParent();
    }
    int shown = 0, removed = 0;
};

class ModuleManagerTest : public test::GameTest {
protected:
    void SetUp() override
    {
        GameTest::SetUp();
        ASSERT_TRUE(launch());
        ASSERT_TRUE(stepUntil([] { return ModuleManager::Instance() && ModuleManager::Instance()->getSceneModule(); }));
        manager = ModuleManager::Instance();
        for (const ModuleType view : {kReplay, kScout}) manager->pushModuleType(view, ModuleBelongType::View);
        manager->pushModuleType(kChat, ModuleBelongType::Special);
        manager->pushModuleType(kAchievements, ModuleBelongType::Kept);
    }

    Panel* open(ModuleType type)
    {
        auto* panel = new Panel(type);
        panel->autorelease();
        const bool view = manager->getModuleTypeBelong(type) == ModuleBelongType::View;
        manager->addLogicModule(panel, type, view ? LayerManager::ViewLayer() : LayerManager::PanelLayer());
        return panel;
    }
    // As the scripts do it: the old view goes before the new one is made.
    Panel* openView(ModuleType type)
    {
        manager->showModule(type);
        return open(type);
    }

    ModuleManager* manager = nullptr;
};

} // namespace

TEST_F(ModuleManagerTest, AViewHidesWhatIsBehindItAndGivesItBack)
{
    Panel* bag = open(kBag);
    Panel* mail = open(kMail);
    mail->setVisible(false);

    openView(kReplay);
    EXPECT_FALSE(bag->isVisible());
    Panel* card = open(kCard);
    EXPECT_EQ(card->parent(), LayerManager::ViewLayer()) << "the player's card lies over a view";
    openView(kScout);
    EXPECT_FALSE(manager->isModuleShow(kReplay)) << "one view at a time";

    const engine::RefPtr<Panel> view = manager->get<Panel>(kScout);
    manager->removeModule(kScout);
    EXPECT_EQ(view->removed, 1);
    EXPECT_TRUE(bag->isVisible());
    EXPECT_FALSE(mail->isVisible()) << "what was hidden before stays hidden";
}

TEST_F(ModuleManagerTest, TheRegistryHoldsOnlyTheLiving)
{
    Panel* first = open(kBag);
    Panel* second = open(kBag);
    EXPECT_EQ(manager->getModule(kBag), first);
    second->removeFromParent();
    step();
    EXPECT_EQ(manager->getModule(kBag), first) << "a second one does not take the first one along";

    Panel* chat = open(kChat);
    chat->removeFromParent();
    step();
    EXPECT_EQ(manager->getModule(kChat), nullptr);

    Panel* kept = open(kAchievements);
    manager->removeNormalModules();
    EXPECT_EQ(manager->getModule(kBag), nullptr);
    EXPECT_EQ(manager->getModule(kAchievements), kept);

    openView(kReplay);
    manager->removeAllModules();
    Panel* card = open(kCard);
    EXPECT_EQ(card->parent(), LayerManager::PanelLayer()) << "no view is up any more";
}

TEST_F(ModuleManagerTest, WaitingEndsWithTheEventOrWithTime)
{
    int answers = 0;
    const auto arm = [&](float delay, float timeout) {
        auto* wait = WaitUIModule::create();
        if (!wait) ADD_FAILURE() << "the layout is missing";
        manager->addLogicModule(wait, WaitUIModule::kType, LayerManager::TopLayer());
        wait->setParam(Event::CloseDialogs, [&] { ++answers; }, delay, timeout);
        return engine::WeakPtr<WaitUIModule>(wait);
    };
    auto wait = arm(0.5f, 2);
    step(10);
    ASSERT_TRUE(wait);
    EXPECT_EQ(wait->getContentNode("bg")->opacity(), 0);
    step(30);
    EXPECT_GT(wait->getContentNode("bg")->opacity(), 0);
    ResponderManager::dispatch(Event::CloseDialogs);
    step();
    EXPECT_EQ(answers, 1);
    EXPECT_FALSE(wait);

    wait = arm(0, 1);
    step(30);
    wait->setParam(0, nullptr, 0, 2);
    step(60);
    EXPECT_TRUE(wait) << "a new wait has its own time";
    EXPECT_TRUE(stepUntil([&] { return !wait; }, 2));
    EXPECT_EQ(answers, 1);
}

TEST_F(ModuleManagerTest, ACallbackForTheScriptsRunsOnce)
{
    int runs = 0;
    const engine::RefPtr<FuncRef> callback = FuncRef::create([&] { ++runs; });
    step(3);
    callback->doFunc();
    callback->doFunc();
    step();
    EXPECT_EQ(runs, 1);
}

TEST(ModuleFactoryTest, KnowsEveryScreen)
{
    std::set<std::string> classes;
    int logic = 0;
    for (const ModuleEntry& entry : ModuleFactory::entries()) {
        if (entry.kind != ModuleKind::Logic) continue;
        ++logic;
        classes.insert(entry.className);
    }
    EXPECT_EQ(logic, 101);
    EXPECT_EQ(classes.size(), 98u);
    EXPECT_EQ(ModuleFactory::create(130, ModuleKind::Logic), nullptr) << "the scripts make this one";
}

} // namespace varn
