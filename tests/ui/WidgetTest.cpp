// The small displays that panels and maps share.
#include "game/config/ConfBuilding.h"
#include "game/config/ModuleId.h"
#include "game/core/event/Time.h"
#include "game/model/BufferModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/SettingModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/MsgManager.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/ui/CityOverlay.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/PanelPart.h"
#include "game/ui/popups/ResourceTipModule.h"
#include "game/ui/widgets/CountdownNode.h"
#include "game/ui/widgets/ElectricPowerNode.h"
#include "game/ui/widgets/ProgressBar.h"
#include "game/ui/widgets/ReceiveResEffectMgr.h"
#include "tests/support/Pictures.h"
#include "tests/ui/UiTest.h"

#include <city.pb.h>
#include <shop.fwd.h>

namespace varn {

namespace {

// Gives the shared displays known numbers and reads what they show from the labels, bars and
// buttons they were handed, or from the nodes they add. The tests run in the live game of UiTest,
// so they prepare its models first: buffs, the player's power and diamonds, the building table.
// What is animated needs frames before it is read, while a countdown shows its first values as
// soon as it is started. The last test looks at the requests that reach the server instead.
class WidgetTest : public test::UiTest {
protected:
    static void add(engine::Node* node) { LayerManager::TopLayer()->addChild(node); }
};

} // namespace

TEST_F(WidgetTest, ACountdownSpeaksInItsFormat)
{
    using Format = CountdownNode::ECountdownFormatType;
    struct {
        // Words names the two largest units and leaves out a zero one: 93784 s is 1 d 2 h 3 min 4
        // s and reads "1 d 2 h", while 7200 s is just "2 h".
        Format type;
        // With Words only %s is filled in; another sign such as %n stays in the text as it is.
        const char* format;
        int seconds;
        const char* text;
    } const cases[] = {
        {Format::HoursMinutesSeconds, "%02d:%02d:%02d", 3725, "01:02:05"},
        {Format::MinutesSeconds, "%d min %d s", 3725, "62 min 5 s"},
        {Format::Words, "%s left", 93784, "1 d 2 h left"},
        {Format::Words, "%s", 7200, "2 h"},
        {Format::Words, "%n%s", 59, "%n59 s"},
    };
    auto* label = engine::Label::create("", "font/default.ttf", 24.0f);
    auto* bar = engine::LoadingBar::create();
    auto* countdown = CountdownNode::create();
    for (engine::Node* node : std::initializer_list<engine::Node*>{label, bar, countdown}) add(node);
    const int now = Time::Instance()->getSeconds();
    for (const auto& [type, format, seconds, text] : cases) {
        // Begun as many seconds ago as are still left, so that half the time is over and the bar
        // stands at 50 in each case.
        countdown->start(label, bar, nullptr, 0, format, type, now - seconds, 2 * seconds);
        EXPECT_EQ(label->text(), text);
        EXPECT_EQ(bar->percent(), 50);
    }
    // No countdown reports -1, so the 0 below proves that the callback ran.
    float last = -1;
    countdown->setUpdataCallBack([&](float remaining, float) { last = remaining; });
    // One second is left of ten, and 120 frames go beyond it: the rest must stop at 0 and not turn
    // negative.
    countdown->start(label, bar, nullptr, 0, "%d:%d", Format::MinutesSeconds, now - 9, 10);
    step(120);
    EXPECT_EQ(last, 0);
    EXPECT_EQ(label->text(), "0:0");
    // A length of 0 must not be divided by; the bar is simply empty.
    countdown->start(label, bar, nullptr, 0, "%d:%d", Format::MinutesSeconds, now, 0);
    EXPECT_EQ(bar->percent(), 0);
}

TEST_F(WidgetTest, TheButtonComesWhenTheRestIsFree)
{
    msg::SCBuffInfo buffs;
    for (const auto& [effect, seconds] : {std::pair(22001, 300), {22002, 60}}) {
        msg::DBuffInfo* buff = buffs.add_buffs();
        buff->set_buffclass(2);
        buff->set_buffeffecttype(effect);
        // The seconds that are free: 300 for type 1, and 60 for types 4 and 128.
        buff->set_addvalue(seconds);
    }
    BufferModel::Instance()->saveBuffInfo(buffs);
    engine::Button* button = engine::Button::create();
    struct {
        // The limit itself is still free: 300 s shows the button and 301 s hides it. Type 2 has no
        // free time, so even 0 s left does not show it.
        int type, left;
        bool free;
    } const cases[] = {{1, 300, true}, {1, 301, false}, {4, 60, true}, {4, 61, false}, {128, 60, true}, {2, 0, false}};
    for (const auto& [type, left, free] : cases) {
        // All cases share one button, so each start has to set it both ways, whatever the case
        // before has left. Without a label, only the button can change.
        CountdownNode::create()->start(
            nullptr, button, type, "", CountdownNode::ECountdownFormatType::Words, Time::Instance()->getSeconds(), left);
        EXPECT_EQ(button->isVisible(), free) << type << ", " << left << " s";
    }
}

TEST_F(WidgetTest, ABarArrivesAndThenCallsBack)
{
    engine::LoadingBar* bar = engine::LoadingBar::create();
    ProgressBar progress(bar);
    progress.addCallback(note("there"));
    // 100 percent in 0.5 s makes 20 for each tick of 0.1 s.
    progress.tweenFromTo(0, 100, 0.5f, engine::Ease::Linear);
    for (int tick = 0; tick < 8; ++tick) {
        ProcessManager::Instance()->process(0.1f);
        said += std::to_string(std::lround(bar->percent())) + " ";
    }
    // The bar is full at the fifth tick, and the callback comes once, within the sixth, before
    // that tick's number is noted.
    EXPECT_EQ(said, "20 40 60 80 100 there 100 100 100 ");
}

TEST_F(WidgetTest, CollectedThingsFlyToTheirCounter)
{
    class Screen : public BaseUIModule {};
    struct Overlay : Screen, CityOverlay {
        void showBuildingBuildMenu() override {}
        void showBuildingInfoModule(bool) override {}
        BaseUIModule* getBuildingInfoModule() const override { return nullptr; }
        // One fixed target for all resources, against which the landing is checked below.
        engine::Vec2 getResNodePosition(int32_t, const std::string&) const override { return {900, 600}; }
        void playResNodeEffect(int32_t) override { ++pulses; }
        int pulses = 0;
    };
    // Puts the Overlay in the place of the main face, which is what makes the cast below valid.
    ModuleFactory::add("Overlay", &makeModule<Overlay>, {ModuleId::MainFace});
    auto* face = static_cast<Overlay*>(manager->createNORemoveModule(ModuleId::MainFace));
    LayerManager::FaceLayer()->addChild(face);
    ReceiveResEffectMgr::Instance()->show(3, 500, {200, 200});
    // 500 would bring icons in the city, but no city is the scene yet.
    EXPECT_EQ(face->childCount(), 0u) << "outside the city";
    manager->addSceneModule(BaseUIModule::create(ModuleId::MainCity), ModuleId::MainCity, LayerManager::SceneLayer());
    int& pulses = face->pulses;

    struct {
        // For currency 3 the numbers fit one icon per hundred, at least 1 and at most 20: 1250
        // gives 12, and 9000 gives 20 instead of 90.
        int currency, amount, icons;
    } const cases[] = {{3, 50, 1}, {3, 1250, 12}, {3, 9000, 20}, {1, 5, 5}, {2, 1'000'000, 100}};
    for (const auto& [currency, amount, icons] : cases) {
        pulses = 0;
        ReceiveResEffectMgr::Instance()->show(currency, amount, {200, 200});
        EXPECT_EQ(static_cast<int>(face->childCount()), icons) << amount << " of " << currency;
        EXPECT_EQ(face->children().front()->position(), engine::Vec2(200, 200));
        // The reference keeps the last icon alive after it has left the face, so its final place
        // can still be read.
        const engine::RefPtr<engine::Node> icon = face->children().back();
        step(75);
        EXPECT_LT(icon->position().distance({900, 600}), 1);
        EXPECT_EQ(face->childCount(), 0u);
        // Every icon pulses the counter once when it lands.
        EXPECT_EQ(pulses, icons);
    }
}

TEST_F(WidgetTest, ThePowerGaugeFollowsThePlayersPower)
{
    auto* gauge = ElectricPowerNode::create();
    ASSERT_NE(gauge, nullptr);
    gauge->setPosition(400, 300);
    add(gauge);
    const PanelPart content = PanelPart(*gauge, gauge->children().front()).part("node_content");
    // Sets the power, tells the listeners, and gives label and bar 90 frames to arrive before
    // reading them.
    const auto shownFor = [&](int64_t power) {
        PlayerModel::Instance()->getMutableHuman().set_power(power);
        ResponderManager::dispatch(Event::PlayerRecordChanged);
        step(90);
        EXPECT_EQ(content.find<engine::Label>("txt_value")->text(), std::to_string(power));
        return content.find<engine::LoadingBar>("electric_bar")->percent();
    };
    const int32_t capacity = MainCityModel::Instance()->getResMax(CurrencyType::Power);
    // A capacity of 0 would make the quarter below meaningless.
    ASSERT_GT(capacity, 0);
    // The quarter is cut to a whole number, so the bar may be slightly off 25.
    EXPECT_NEAR(shownFor(capacity / 4), 25, 0.5);
    // Without building rows the capacity is worked out anew as 0. The label must still say 60, and
    // the bar stays empty.
    ConfBuilding::m_rows.clear();
    MainCityModel::Instance()->updateResMaxValues();
    EXPECT_EQ(shownFor(60), 0) << "a new player has no storage";

    tap(middleOf(content.node("btn_tips")));
    EXPECT_EQ(gauge->childCount(), 2u) << "its tip";
    gauge->setBtnTipsEnabled(false);
    // A tap elsewhere closes the open tip first; otherwise the count below could not tell whether
    // the button opened one.
    tap({900, 100});
    tap(middleOf(content.node("btn_tips")));
    EXPECT_EQ(gauge->childCount(), 1u);
}

TEST_F(WidgetTest, PowerIsPaidForOnceHoweverSlowTheAnswer)
{
    ASSERT_TRUE(MsgManager::Instance()->connect("127.0.0.1", static_cast<unsigned>(server.port())));
    // Requests get no answer, so the first purchase is still open when the second is tried.
    server.behave({.silent = true});
    PlayerModel::Instance()->getMutableHuman().set_diamond(5000);
    // Otherwise a question would come between the tap and the request.
    SettingModel::Instance()->setConsumeConfirm(false);
    for (int time = 0; time < 2; ++time) {
        // Opened anew each time, so a button merely switched off in the first tip would not
        // prevent the second purchase.
        auto* tip = TouchPopup::open<ResourcePowerTipModule>(*LayerManager::TopLayer(), {400, 300});
        step();
        tap(middleOf(PanelPart(*tip, tip->children().front()).node("node_content.btn_buy")));
    }
    const auto bought = [this] { return std::ranges::count(requests, int{MsgId::CSExchangeResources}, &Request::id); };
    EXPECT_TRUE(stepUntil([&] { return bought() > 0; }));
    // Time for a second request to arrive, if one was sent.
    step(30);
    EXPECT_EQ(bought(), 1);
}

} // namespace varn
