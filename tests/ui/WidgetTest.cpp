// The small displays that panels and maps share.
#include "game/core/app/Upcalls.h"
#include "game/core/event/Time.h"
#include "game/core/layer/LayerManager.h"
#include "game/model/SettingModel.h"
#include "game/model/Types.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/widgets/CountdownNode.h"
#include "game/ui/widgets/ElectricPowerNode.h"
#include "game/ui/widgets/ProgressBar.h"
#include "game/ui/widgets/ReceiveResEffectMgr.h"
#include "tests/support/GameTest.h"
#include "tests/support/Pictures.h"

namespace varn {

namespace {

class WidgetTest : public test::GameTest {
protected:
    void SetUp() override
    {
        GameTest::SetUp();
        ASSERT_TRUE(launch());
        ASSERT_TRUE(stepUntil([] { return SettingModel::Instance() && LayerManager::TopLayer(); }));
        layer = LayerManager::TopLayer();
    }
    engine::Layer* layer = nullptr;
};

} // namespace

TEST_F(WidgetTest, ACountdownSpeaksInItsFormat)
{
    using Format = CountdownNode::ECountdownFormatType;
    struct { Format type; const char* format; int seconds; const char* text; } const cases[] = {
        {Format::HoursMinutesSeconds, "%02d:%02d:%02d", 3725, "01:02:05"},
        {Format::MinutesSeconds, "%d min %d s", 3725, "62 min 5 s"},
        {Format::Words, "%s left", 93784, "1 d 2 h left"},
        {Format::Words, "%s", 7200, "2 h"},
        {Format::Words, "%n%s", 59, "%n59 s"},
    };
    auto* label = engine::Label::create("", "font/default.ttf", 24.0f);
    auto* bar = engine::LoadingBar::create();
    auto* countdown = CountdownNode::create();
    for (engine::Node* node : std::initializer_list<engine::Node*>{label, bar, countdown}) layer->addChild(node);
    const int now = Time::Instance()->getMilliseconds() / 1000;
    for (const auto& [type, format, seconds, text] : cases) {
        countdown->start(label, bar, nullptr, 0, format, type, now - seconds, 2 * seconds);
        EXPECT_EQ(label->text(), text);
        EXPECT_EQ(bar->percent(), 50);
    }
    float last = -1;
    countdown->setUpdataCallBack([&](float remaining, float) { last = remaining; });
    countdown->start(label, bar, nullptr, 0, "%d:%d", Format::MinutesSeconds, now - 9, 10);
    step(120);
    EXPECT_EQ(last, 0);
    EXPECT_EQ(label->text(), "0:0");
    countdown->start(label, bar, nullptr, 0, "%d:%d", Format::MinutesSeconds, now, 0);
    EXPECT_EQ(bar->percent(), 0);

    int arrivals = 0;
    ProgressBar progress(bar);
    progress.addCallback([&] { ++arrivals; });
    progress.tweenFromTo(20, 70, 0.5f, engine::Ease::QuadOut);
    step(15);
    EXPECT_GT(bar->percent(), 45);
    step(30);
    EXPECT_EQ(bar->percent(), 70);
    EXPECT_EQ(arrivals, 1);
}

TEST_F(WidgetTest, CollectedThingsFlyToTheirCounter)
{
    class Screen : public BaseUIModule {};
    ModuleFactory::add(&makeModule<Screen>, {ModuleId::MainFace});
    ModuleManager* manager = ModuleManager::Instance();
    ASSERT_TRUE(stepUntil([&] { return manager->getCurrentModule() != 0; })) << "the first screen comes by itself";
    for (const ModuleType type : {ModuleId::MainCity, ModuleId::MainFace}) manager->pushModuleType(type, type == ModuleId::MainCity ? ModuleBelongType::Scene : ModuleBelongType::NotRemoved);
    manager->addSceneModule(BaseUIModule::create(ModuleId::MainCity), ModuleId::MainCity, LayerManager::SceneLayer());
    engine::Node* face = manager->createNORemoveModule(ModuleId::MainFace);
    LayerManager::FaceLayer()->addChild(face);
    int pulses = 0;
    Upcalls::cityScale = [] { return 1.f; };
    Upcalls::counterPosition = [](int, const std::string&) { return engine::Vec2(900, 600); };
    Upcalls::pulseCounter = [&](int) { ++pulses; };

    struct { int currency, amount, icons; } const cases[] = {{3, 50, 1}, {3, 1250, 12}, {3, 9000, 20}, {1, 5, 5}, {2, 1'000'000, 100}};
    for (const auto& [currency, amount, icons] : cases) {
        pulses = 0;
        ReceiveResEffectMgr::Instance()->show(currency, amount, {200, 200});
        EXPECT_EQ(static_cast<int>(face->childCount()), icons) << amount << " of " << currency;
        step(30);
        if (amount == 1250) test::saveToGallery("collect");
        step(45);
        EXPECT_EQ(face->childCount(), 0u);
        EXPECT_EQ(pulses, icons);
    }

    // What an obstacle leaves flies too, and its amount rises from it.
    engine::Node* city = manager->getModule(ModuleId::MainCity);
    auto* rock = engine::Node::create();
    rock->setPosition(300, 200);
    city->addChild(rock);
    Upcalls::nodeOfUnit = [&](BuildingUnit*) { return rock; };
    Upcalls::showLoot(nullptr, 3, 250);
    EXPECT_EQ(face->childCount(), 2u);
    step(24);
    const auto* amount = dynamic_cast<engine::Label*>(city->childByTag(800202));
    ASSERT_TRUE(amount);
    EXPECT_EQ(amount->text(), "+250");
    EXPECT_NEAR(amount->position().y, 240, 4);
    test::saveToGallery("loot");
    EXPECT_TRUE(stepUntil([&] { return !city->childByTag(800202); }, 0.5));
}

TEST_F(WidgetTest, ThePowerGaugeShowsThePlayersPower)
{
    auto* gauge = ElectricPowerNode::create();
    ASSERT_NE(gauge, nullptr);
    gauge->setPosition(400, 300);
    layer->addChild(gauge);
    bool asked = false;
    Upcalls::showPowerTip = [&](engine::Node* owner, engine::Vec2) { asked = owner == gauge; };
    gauge->onBtnPowerTips();
    EXPECT_TRUE(asked);
    step(70);
    test::saveToGallery("power");
}

} // namespace varn
