// The common dialogs as a player meets them: opened by the shortcuts, made by the scripts, answered by taps.
#include "engine/base/Director.h"
#include "engine/widget/Controls.h"
#include "game/config/ConfBoxConstant.h"
#include "game/config/ConfBoxType.h"
#include "game/config/ConfItem.h"
#include "game/core/app/Upcalls.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/layer/LayerManager.h"
#include "game/model/PlayerModel.h"
#include "game/model/SettingModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/dialogs/TipsNoticeModule.h"
#include "game/ui/dialogs/TipsPanelAskModule.h"
#include "game/ui/dialogs/TipsPanelInfoModule.h"
#include "game/ui/dialogs/TipsPanelTradeResModule.h"
#include "game/ui/dialogs/TipsPanelTradeWorldbox.h"
#include "game/ui/dialogs/TipsPopupNotice.h"
#include "tests/support/GameTest.h"
#include "tests/support/Pictures.h"

#include <monument_shop.pb.h>
#include <shared.pb.h>

namespace varn {

namespace {

class DialogTest : public test::GameTest {
protected:
    void SetUp() override
    {
        GameTest::SetUp();
        ASSERT_TRUE(launch());
        ASSERT_TRUE(stepUntil([] { return ModuleManager::Instance() && ModuleManager::Instance()->getSceneModule(); }));
        manager = ModuleManager::Instance();
        SettingModel::Instance()->setConsumeConfirm(true);
        PlayerModel::Instance()->getMutableHuman().set_diamond(100);
    }

    // A finger on the middle of a node.
    void tap(BaseUIModule* dialog, const std::string& path)
    {
        engine::Node* node = dialog->getContentNode(path);
        ASSERT_NE(node, nullptr) << path;
        const engine::Size size = node->contentSize();
        const engine::Vec2 middle = node->toWorld({size.width / 2, size.height / 2});
        engine::EventDispatcher& events = engine::Director::instance().events();
        events.touch(engine::EventDispatcher::Phase::Began, {{1, middle}});
        events.touch(engine::EventDispatcher::Phase::Ended, {{1, middle}});
        step();
    }
    std::function<void()> note(const std::string& what) { return [this, what] { said += what + " "; }; }
    std::string textOf(BaseUIModule* dialog, const std::string& path) { return dynamic_cast<engine::Label&>(*dialog->getContentNode(path)).text(); }

    ModuleManager* manager = nullptr;
    std::string said;
};

void addBoxes()
{
    ConfBoxType box;
    box.sn = 3;
    box.boxName = "Blue box";
    box.desc = "Fuel, steel and now and then a part for a general's workshop.";
    box.unlockItem = 7003;
    ConfBoxType::m_rows[2] = box;
    ConfItem key;
    key.sn = 7003;
    key.name = "Blue key";
    key.iconId = "world_box_key_2";
    ConfItem::m_rows[key.sn] = key;
    ConfBoxConstant price;
    price.sn = 7003;
    price.keyPrice = 120;
    ConfBoxConstant::m_rows[price.sn] = price;
}

} // namespace

TEST_F(DialogTest, Gallery)
{
    const auto picture = [this](const char* name, auto* dialog) {
        ASSERT_NE(dialog, nullptr) << name;
        step(2);
        test::saveToGallery(name);
        dialog->remove();
        step();
    };
    picture("ask", manager->showTipAskModule("Sell the stones?", "Five blue stones are worth 1,200 gold. What is sold does not come back.", "", "Sell", "Cancel", nullptr, nullptr));
    picture("info", manager->showTipInfoModule("Notice", "The battle has ended without you.", "OK", nullptr));
    std::string news;
    for (int i = 1; i <= 30; ++i) news += "Line " + std::to_string(i) + " of the news: the arena opens at noon, and the league war begins on Friday.\n";
    picture("notice_long", manager->showNoticeModule("", news, "", nullptr));
    picture("notice_short", manager->showNoticeModule("", "The arena opens at noon.", "", nullptr));
    picture("trade", manager->showTipsTradeModule("Speed up", "Finish the headquarters now for 120 diamonds?", "120", nullptr, nullptr));
    if (auto* trade = dynamic_cast<TipsPanelTradeModule2*>(manager->showModule(805))) {
        trade->setContentText("Shield", "Protect your city from attacks.", "300", "120", "24 hours", "8 hours");
        picture("trade2", trade);
    }
    picture("resources", manager->showTipsTradeResModule(std::vector<ResPair>{{3, 2500}, {4, 1200}, {5, 123456}}, nullptr, nullptr, false));
    picture("one_resource", manager->showTipsTradeResModule(std::vector<ResPair>{{6, 90}}, nullptr, nullptr, false));
    addBoxes();
    auto* statue = manager->showTipsTradeResModule(ModuleManager::ItemPairs{{7003, 2}}, nullptr, nullptr);
    step(60);
    picture("statue", statue);
    statue = manager->showTipsTradeResModule(ModuleManager::ItemPairs{{7003, 2}}, nullptr, nullptr);
    step(400);
    picture("statue_ready", statue);
    picture("items", manager->showTipsResModule({{7003, 2}, {7003, 14}}, "What you get back", nullptr, nullptr));
    if (auto* ask = dynamic_cast<TipsPanelResAskModule*>(manager->showModule(808))) {
        ask->setResData({{3, 2500}, {4, 1200}, {5, 123456}, {6, 7}});
        picture("escape", ask);
    }
    const auto box = std::make_shared<msg::DBox>();
    box->set_type(2);
    box->set_lefttime(754'000);
    picture("box", manager->showTipsTradeWorldBox(box, nullptr, note("open")));
    msg::DBoxStore store;
    store.set_type(2);
    picture("box_store", manager->showTipsWorldBoxBagOpen(store, nullptr, nullptr));
    for (const char* text : {"The first one", "Your builder is busy with the headquarters", "The server is being looked after; your city is safe, and the gates open again in about twenty minutes"}) {
        manager->showNotice(text, {255, 255, 255});
        step(8);
    }
    step(4);
    test::saveToGallery("notices");
}

TEST_F(DialogTest, EachAnswerRunsItsCallbackAndCloses)
{
    const auto ask = [&]() -> BaseUIModule* { return manager->showTipAskModule("", "", "", "", "", note("yes"), note("no")); };
    const auto ask2 = [&]() -> BaseUIModule* { return manager->showTipAskModule2("", "", "", "", "", note("yes"), note("no")); };
    const auto info = [&]() -> BaseUIModule* { return manager->showTipInfoModule("", "", "", note("read")); };
    const auto news = [&]() -> BaseUIModule* { return manager->showNoticeModule("", "", "", note("read")); };
    const auto trade = [&]() -> BaseUIModule* { return manager->showTipsTradeModule("", "", "", note("buy"), note("no")); };
    const auto resources = [&]() -> BaseUIModule* { return manager->showTipsTradeResModule(std::vector<ResPair>{{3, 50}}, note("buy"), note("no"), false); };
    const auto box = [&]() -> BaseUIModule* { return manager->showTipsTradeWorldBox(std::make_shared<msg::DBox>(), note("never"), note("open")); };
    struct { std::function<BaseUIModule*()> open; const char* button; const char* answer; const char* back; } const cases[] = {
        {ask, "btn_yes", "yes ", "no "},
        {ask, "btn_no", "no ", "no "},
        {ask2, "btn_yes", "yes ", "no "},
        {info, "btn_yes", "read ", "read "},
        {news, "node_bg.node_content.node_content.btn_use", "read ", "read "},
        {news, "node_bg.node_content.btn_close", "read ", "read "},
        {trade, "node_content.btn_yes", "buy ", "no "},
        {trade, "node_content.btn_close", "no ", "no "},
        {resources, "btn_yes", "buy ", "no "},
        {resources, "btn_close", "no ", "no "},
        {box, "node_content.btn_open", "open ", ""},
        {box, "node_content.btn_close", "", ""},
    };
    for (const auto& [open, button, answer, back] : cases) {
        said.clear();
        engine::WeakPtr<BaseUIModule> dialog = open();
        ASSERT_TRUE(dialog) << button;
        tap(dialog, button);
        EXPECT_EQ(said, answer) << button;
        EXPECT_FALSE(dialog) << button;

        said.clear();
        dialog = open();
        ResponderManager::dispatch(Event::CloseDialogs);
        ResponderManager::dispatch(Event::CloseDialogs);
        step();
        EXPECT_EQ(said, back) << "back key instead of " << button;
        EXPECT_FALSE(dialog) << button;
    }
}

TEST_F(DialogTest, AnAnswerMayAskTheNextQuestion)
{
    BaseUIModule* dialog = manager->showTipAskModule("", "Attack?", "", "", "",
        [&] { manager->showTipAskModule("", "Without a shield?", "", "", "", note("attacked"), nullptr); }, nullptr);
    tap(dialog, "btn_yes");
    ASSERT_EQ(manager->getModule(801), dialog);
    EXPECT_EQ(textOf(dialog, "txt_tips"), "Without a shield?");
    tap(dialog, "btn_yes");
    EXPECT_EQ(said, "attacked ");
    EXPECT_EQ(manager->getModule(801), nullptr);
}

TEST_F(DialogTest, TheBackKeyAnswersADialogOrAsksToQuit)
{
    const auto back = [&] {
        engine::EventDispatcher& events = engine::Director::instance().events();
        events.key(engine::Key::Back, true);
        events.key(engine::Key::Back, false);
        step();
    };
    manager->showTipAskModule("", "", "", "", "", note("yes"), note("no"));
    back();
    EXPECT_EQ(said, "no ");
    EXPECT_EQ(manager->getModule(801), nullptr);
    for (int i = 0; i < 2; ++i) {
        back();
        ASSERT_NE(manager->getModule(801), nullptr) << "it asks again after a no";
        EXPECT_EQ(textOf(manager->getModule(801), "txt_tips"), LangManager::Instance()->getStr("confirm_quit"));
        back();
        EXPECT_EQ(manager->getModule(801), nullptr);
    }
}

TEST_F(DialogTest, TheTickTurnsQuestionsOff)
{
    BaseUIModule* trade = manager->showTipsTradeModule("", "", "120", note("bought"), nullptr);
    MainCityModel::Instance()->setSpeedUpBuildingId(77);
    tap(trade, "node_content.btn_consume");
    EXPECT_TRUE(dynamic_cast<engine::CheckBox&>(*trade->getContentNode("node_content.checkbox_consume")).isSelected());
    tap(trade, "node_content.btn_close");
    EXPECT_EQ(manager->getTipsPanelTradeModule(), nullptr);
    EXPECT_EQ(MainCityModel::Instance()->getSpeedUpBuildingId(), 0) << "nobody follows its price any more";

    EXPECT_EQ(manager->showTipsTradeModule("", "", "120", note("bought"), nullptr), nullptr);
    EXPECT_EQ(manager->showTipsTradeResModule(std::vector<ResPair>{{3, 5}}, note("bought"), nullptr, false), nullptr);
    EXPECT_EQ(said, "bought bought ");
}

TEST_F(DialogTest, WithoutTheDiamondsTheChargePanelIsOffered)
{
    addBoxes();
    const auto box = std::make_shared<msg::DBox>();
    box->set_type(2);
    const auto offered = [&] {
        auto* question = manager->get<TipsPanelAskModule>(801);
        if (!question || textOf(question, "txt_tips") != LangManager::Instance()->getStr("goto_charge")) return false;
        tap(question, "btn_no");
        return true;
    };
    tap(manager->showTipsTradeResModule(std::vector<ResPair>{{3, 5}, {2, 101}}, note("bought"), nullptr, false), "btn_yes");
    EXPECT_TRUE(offered());
    tap(manager->showTipsTradeWorldBox(box, nullptr, note("opened")), "node_content.btn_open");
    EXPECT_TRUE(offered());
    EXPECT_EQ(said, "");

    PlayerModel::Instance()->getMutableHuman().set_diamond(120);
    tap(manager->showTipsTradeWorldBox(box, nullptr, note("opened")), "node_content.btn_open");
    EXPECT_EQ(said, "opened ");
}

TEST_F(DialogTest, AStatueIsNotTakenBackInHaste)
{
    BaseUIModule* dialog = manager->showTipsTradeResModule(ModuleManager::ItemPairs{{7003, 1}}, note("taken"), nullptr);
    step(300);
    tap(dialog, "btn_yes");
    EXPECT_EQ(said, "") << "5 seconds";
    step(30);
    tap(dialog, "btn_yes");
    EXPECT_EQ(said, "taken ");
}

TEST_F(DialogTest, AVanishingBoxClosesItsDialog)
{
    auto box = std::make_shared<msg::DBox>();
    box->set_lefttime(90'000);
    engine::WeakPtr<BaseUIModule> dialog = manager->showTipsTradeWorldBox(box, nullptr, nullptr);
    box->set_lefttime(61'000);
    step(70);
    ASSERT_TRUE(dialog);
    EXPECT_NE(textOf(dialog, "node_content.txt_time").find("00:01:01"), std::string::npos);
    box->set_lefttime(10);
    box.reset();
    step(70);
    EXPECT_FALSE(dialog);
}

TEST_F(DialogTest, TheDisconnectMessageOutlivesTheModules)
{
    engine::WeakPtr<engine::Node> message = Upcalls::showSpecialTipInfoModule("", "", "", note("read"));
    manager->removeAllModules();
    ResponderManager::dispatch(Event::CloseDialogs);
    step();
    ASSERT_TRUE(message);
    tap(dynamic_cast<BaseUIModule*>(message.get()), "btn_yes");
    EXPECT_EQ(said, "read ");
    EXPECT_FALSE(message);
}

TEST_F(DialogTest, ThreeNoticesAreShownAtMost)
{
    const auto shown = [] {
        std::vector<float> heights;
        for (engine::Node* child : LayerManager::TopLayer()->children())
            if (dynamic_cast<TipsPopupNotice*>(child)) heights.push_back(child->position().y);
        std::sort(heights.begin(), heights.end());
        return heights;
    };
    for (int i = 0; i < 4; ++i) {
        manager->showNotice("A notice", {255, 255, 255});
        step(3);
    }
    step(10);
    EXPECT_EQ(shown(), (std::vector<float>{0, 54, 108}));
    EXPECT_TRUE(stepUntil([&] { return shown().empty(); }, 3));

    manager->showNotice("A notice", {255, 255, 255});
    LayerManager::TopLayer()->removeAllChildren();
    step();
    manager->showNotice("Another one", {255, 255, 255});
    step();
    EXPECT_EQ(shown().size(), 1u);
}

} // namespace varn
