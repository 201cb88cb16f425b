// The common dialogs as a player meets them: opened by the shortcuts, made by the scripts, answered by taps.
#include "engine/audio/Audio.h"
#include "engine/widget/Controls.h"
#include "game/config/ModuleId.h"
#include "game/core/layer/Screens.h"
#include "game/core/event/CoreEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/WorldBoxModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/MsgManager.h"
#include "game/net/MsgSchema.h"
#include "game/ui/dialogs/TipsNoticeModule.h"
#include "game/ui/dialogs/TipsPanelAskModule.h"
#include "game/ui/dialogs/TipsPanelInfoModule.h"
#include "game/ui/dialogs/TipsPanelTradeModule.h"
#include "game/ui/dialogs/TipsPanelTradeResModule.h"
#include "game/ui/dialogs/TipsPanelTradeWorldbox.h"
#include "game/ui/dialogs/TipsPopupNotice.h"
#include "game/ui/dialogs/UnreadMessages.h"
#include "tests/ui/UiTest.h"

#include <shop.fwd.h>
#include <shop.pb.h>
#include <world.pb.h>

namespace varn {

namespace {

using Resources = std::vector<ResPair>;

// The gallery's player has 100 diamonds and a key for the green box; that of the blue one costs 120.
constexpr int32_t kGreenBox = 2, kBlueBox = 3;

// Opens the common dialogs, answers them by tap or by the close event, and compares which
// callbacks ran. note(x) makes a callback that adds x and a space to said, so the text shows both
// the callbacks and their order; heard() returns that text and empties it. The fixture keeps the
// world box so that a test can change or drop it under an open dialog. A question that follows
// another takes no tap for about 30 frames, which is why many tests step before they answer.
class DialogTest : public test::UiTest {
protected:
    // For dialogs opened by number. The type must be one that the manager makes as a Dialog,
    // because the cast's result is used at once.
    template <class Dialog>
    Dialog* openByType(ModuleType type, const std::string& yes, const std::string& no)
    {
        auto* dialog = dynamic_cast<Dialog*>(manager->showModule(type));
        dialog->setCallbacks(note(yes), note(no));
        return dialog;
    }
    // The first callback notes "never", which no test expects, so it would spoil the comparison if
    // it ran. leftTime is in milliseconds.
    BaseUIModule* openBox(int32_t type, int64_t leftTime = 0)
    {
        box = std::make_shared<WorldBox>(WorldBox{type, 0, RunningTime(leftTime)});
        return manager->showTipsTradeWorldBox(box, note("never"), note("open"));
    }
    BaseUIModule* openStoredBox(int32_t type)
    {
        msg::DBoxStore store;
        store.set_type(type);
        return manager->showTipsWorldBoxBagOpen(store, note("never"), note("open"));
    }

    std::shared_ptr<WorldBox> box;
};

} // namespace

TEST_F(DialogTest, EachAnswerRunsItsCallbackAndCloses)
{
    const auto ask = [&]() -> BaseUIModule* { return manager->showTipAskModule("", "", "", "", "", note("yes"), note("no")); };
    const auto ask2 = [&]() -> BaseUIModule* { return manager->showTipAskModule2("", "", "", "", "", note("yes"), note("no")); };
    const auto info = [&]() -> BaseUIModule* { return manager->showTipInfoModule("", "", "", note("read")); };
    const auto news = [&]() -> BaseUIModule* { return manager->showNoticeModule("", "", "", note("read")); };
    const auto trade = [&]() -> BaseUIModule* { return manager->showTipsTradeModule("", "", "", note("buy"), note("no")); };
    const auto resources = [&]() -> BaseUIModule* {
        return manager->showTipsTradeResModule(Resources{{3, 50}}, note("buy"), note("no"), false);
    };
    const auto twoPrices = [&] { return openByType<TipsPanelTradeModule2>(805, "first", "second"); };
    const auto retreat = [&] { return openByType<TipsPanelResAskModule>(808, "yes", "no"); };
    const auto onMap = [&] { return openBox(kGreenBox); };
    const auto stored = [&] { return openStoredBox(kGreenBox); };
    // onBack is what the close event leaves in said. It is empty for the dialogs whose close
    // button is silent too: the one with two prices and both kinds of box. The message dialogs
    // have a single callback, so closing them counts as reading.
    struct {
        std::function<BaseUIModule*()> open;
        const char* button;
        const char* cue;
        const char* answer;
        const char* onBack;
    } const cases[] = {
        {ask, "btn_yes", "sys_qran", "yes ", "no "},
        {ask, "btn_no", "sys_fhan", "no ", "no "},
        {ask2, "btn_yes", "sys_qran", "yes ", "no "},
        {info, "btn_yes", "sys_qran", "read ", "read "},
        {news, "node_bg.node_content.node_content.btn_use", "sys_qran", "read ", "read "},
        {news, "node_bg.node_content.btn_close", "sys_qran", "read ", "read "},
        {trade, "node_content.btn_yes", "sys_qran", "buy ", "no "},
        {trade, "node_content.btn_close", "sys_fhan", "no ", "no "},
        {twoPrices, "node_content.btn_yes", "sys_qran", "first ", ""},
        {twoPrices, "node_content.btn_yes_0", "sys_fhan", "second ", ""},
        {twoPrices, "node_content.btn_close", "sys_fhan", "", ""},
        {resources, "btn_yes", "sys_qran", "buy ", "no "},
        {resources, "btn_close", "sys_fhan", "no ", "no "},
        {retreat, "btn_yes", "sys_qran", "yes ", "no "},
        {retreat, "btn_no", "sys_fhan", "no ", "no "},
        {retreat, "node_content.btn_close", "sys_fhan", "no ", "no "},
        {onMap, "node_content.btn_open", "sys_fhan", "open ", ""},
        {onMap, "node_content.btn_close", "sys_fhan", "", ""},
        {stored, "node_content.btn_open", "sys_fhan", "open ", ""},
        {stored, "node_content.btn_close", "sys_fhan", "", ""},
    };
    for (const auto& [open, button, cue, answer, onBack] : cases) {
        said.clear();
        // The weak pointer turns null when the dialog is destroyed, so the checks below prove that
        // it is gone and not merely hidden.
        engine::WeakPtr<BaseUIModule> dialog = open();
        ASSERT_TRUE(dialog) << button;
        tap(dialog, button);
        EXPECT_EQ(said, answer) << button;
        EXPECT_EQ(engine::audio::played().back().path, std::string("sounds/") + cue + ".ogg") << button;
        EXPECT_FALSE(dialog) << button;

        said.clear();
        dialog = open();
        ResponderManager::dispatch(Event::CloseDialogs);
        // The second event comes before a frame has passed and must find nothing left to answer;
        // "no no " would mean a callback ran twice.
        ResponderManager::dispatch(Event::CloseDialogs);
        step();
        EXPECT_EQ(said, onBack) << "back key instead of " << button;
        EXPECT_FALSE(dialog) << button;
    }
}

TEST_F(DialogTest, AnAnswerMayAskTheNextQuestion)
{
    // The yes callback opens a question of the same kind while the first is still being answered.
    // The dialog is used again, as the equal pointer below shows, so closing after the callback
    // would take the new question away.
    BaseUIModule* dialog = manager->showTipAskModule(
        "", "Attack?", "", "", "", [&] { manager->showTipAskModule("", "Without a shield?", "", "", "", note("attacked"), nullptr); },
        nullptr);
    tap(dialog, "btn_yes");
    ASSERT_EQ(manager->getModule(ModuleId::AskDialog), dialog);
    EXPECT_EQ(textOf(dialog, "txt_tips"), "Without a shield?");
    tap(dialog, "btn_yes");
    EXPECT_EQ(said, "") << "the second of two quick taps was for the first question";
    step(30);
    tap(dialog, "btn_yes");
    EXPECT_EQ(said, "attacked ");
    EXPECT_EQ(manager->getModule(ModuleId::AskDialog), nullptr);

    // Here the answer opens a dialog of another kind. The close event needs no wait, unlike a tap,
    // so the message is read at once and said grows to "attacked read ".
    tap(manager->showTipAskModule("", "", "", "", "", [&] { manager->showTipInfoModule("", "", "", note("read")); }, nullptr), "btn_yes");
    ResponderManager::dispatch(Event::CloseDialogs);
    EXPECT_EQ(said, "attacked read ") << "scripts close also what has just come";
}

// Two ways of answering by mistake are tried on each question: lifting a finger that was put down
// on the question before, and tapping the moment the new one appears. Neither may run a callback,
// and a tap after the wait must.
TEST_F(DialogTest, AQuestionThatComesByItselfIsNotAnsweredUnread)
{
    const auto fill = [&] { return manager->showTipAskModule("", "Fill all yards?", "", "", "", note("filled"), note("not filled")); };
    const auto buy = [&] { return manager->showTipsTradeModule("", "Buy?", "5", note("bought"), note("not bought")); };
    const struct {
        std::function<BaseUIModule*()> come;
        const char* button;
        const char* answer;
    } cases[] = {{fill, "btn_yes", "filled "}, {fill, "btn_no", "not filled "}, {buy, "node_content.btn_yes", "bought "}};
    for (const auto& [come, button, answer] : cases) {
        const BaseUIModule* open = manager->showTipAskModule("", "Stop the work?", "", "", "", note("stopped"), nullptr);
        const engine::Vec2 yes = middleOf(open->getContentNode("btn_yes"));
        events().touch(Phase::Began, {{1, yes}});
        const BaseUIModule* next = come();
        // Longer than the wait for a new question, so what stops the answer here is where the
        // press began and not how soon it ended.
        step(40);
        events().touch(Phase::Ended, {{1, yes}});
        EXPECT_EQ(heard(), "") << "the finger came down on the other question: " << answer;
        // The question is asked again to start its wait afresh, as the 40 frames have used up the
        // first one.
        next = come();
        tap(middleOf(next->getContentNode(button)));
        EXPECT_EQ(heard(), "") << answer;
        step(30);
        tap(next, button);
        EXPECT_EQ(heard(), answer);
        // The trade question lies over the first one, which is still open; both must be gone
        // before the next case.
        ResponderManager::dispatch(Event::CloseDialogs);
        step();
        heard();
    }
}

TEST_F(DialogTest, TheBackKeyAnswersADialogOrAsksToQuit)
{
    manager->showTipAskModule("", "", "", "", "", note("yes"), note("no"));
    back();
    EXPECT_EQ(said, "no ");
    EXPECT_EQ(manager->getModule(ModuleId::AskDialog), nullptr);
    // The first press opens the question whether to quit and the second answers no. The round is
    // run twice to show that a no does not switch the question off.
    for (int i = 0; i < 2; ++i) {
        back();
        ASSERT_NE(manager->getModule(ModuleId::AskDialog), nullptr) << "it asks again after a no";
        EXPECT_EQ(textOf(manager->getModule(ModuleId::AskDialog), "txt_tips"), LangManager::Instance()->getStr("confirm_quit"));
        back();
        EXPECT_EQ(manager->getModule(ModuleId::AskDialog), nullptr);
    }
}

TEST_F(DialogTest, TheTickTurnsQuestionsOff)
{
    BaseUIModule* trade = manager->showTipsTradeModule("", "", "120", note("bought"), nullptr);
    // Set to see it cleared: closing the trade dialog has to put the id back to 0.
    MainCityModel::Instance()->setSpeedUpBuildingId(77);
    tap(trade, "node_content.btn_consume");
    EXPECT_TRUE(dynamic_cast<engine::CheckBox&>(*trade->getContentNode("node_content.checkbox_consume")).isSelected());
    tap(trade, "node_content.btn_close");
    EXPECT_EQ(manager->getTipsPanelTradeModule(), nullptr);
    EXPECT_EQ(MainCityModel::Instance()->getSpeedUpBuildingId(), 0) << "nobody follows its price any more";

    // With the tick set, the call opens nothing, returns null and runs the confirm callback
    // straight away. The resource dialog heeds the same tick, so said holds one "bought" from each
    // call.
    EXPECT_EQ(manager->showTipsTradeModule("", "", "120", note("bought"), nullptr), nullptr);
    EXPECT_EQ(manager->showTipsTradeResModule(Resources{{3, 5}}, note("bought"), nullptr, false), nullptr);
    EXPECT_EQ(said, "bought bought ");
}

TEST_F(DialogTest, ResourcesArePricedAndBought)
{
    ASSERT_TRUE(MsgManager::Instance()->connect("127.0.0.1", static_cast<unsigned>(server.port())));
    // Writes each visible slot as its text, an @ and its x position. Hidden slots are left out, so
    // the result shows the count, the order and the layout together.
    const auto slots = [&](const BaseUIModule* dialog) {
        std::string text;
        for (const std::string slot : {"node_res_1", "node_res_2", "node_res_3", "node_res_4"})
            if (const engine::Node* node = dialog->getContentNode(slot); node->isVisible())
                text += textOf(dialog, slot + ".txt_res") + "@" + std::to_string(static_cast<int>(node->position().x)) + " ";
        return text;
    };
    // 1,000 gold or oil cost 10 diamonds, 10,000 cost 80, 100,000 cost 600.
    struct {
        Resources missing;
        const char* slots;
        const char* price;
    } const cases[] = {
        {{{3, 5500}}, "5500@490 ", "45"},
        {{{3, 100'000}, {2, 30}}, "100k@430 30@550 ", "600"},
        {{{3, 1000}, {4, 1000}, {3, 1000}, {4, 1000}, {3, 10'000}}, "1000@310 1000@430 1000@550 1000@670 ", "120"},
    };
    for (const auto& [missing, shown, price] : cases) {
        const BaseUIModule* dialog = manager->showTipsTradeResModule(missing, nullptr, nullptr, false);
        EXPECT_EQ(slots(dialog), shown);
        EXPECT_EQ(textOf(dialog, "txt_res"), price);
    }
    auto* retreat = openByType<TipsPanelResAskModule>(808, "", "");
    // This dialog centres its slots on 470, not on 490.
    retreat->setResData({{3, 5}});
    EXPECT_EQ(slots(retreat), "5@470 ");
    manager->removeNormalModules();

    // With the last argument false the callback runs and no exchange is sent; the final check
    // lists only the two exchanges of the last purchase.
    tap(manager->showTipsTradeResModule(Resources{{5, 7}}, note("own"), nullptr, false), "btn_yes");
    // Just over 10,000 of each costs about 160, more than the 100 diamonds at hand, so neither the
    // callback nor an exchange may follow. The purchase below costs 80 and about 18, which fits.
    tap(manager->showTipsTradeResModule(Resources{{3, 10'001}, {4, 10'001}}, note("too dear"), nullptr, true), "btn_yes");
    // Dismisses the question that came up for want of diamonds, so that it does not lie over the
    // next dialog.
    back();
    tap(manager->showTipsTradeResModule(Resources{{3, 10'000}, {4, 2000}}, note("exchanged"), nullptr, true), "btn_yes");
    EXPECT_EQ(heard(), "own exchanged ");
    std::string exchanges;
    // The requests travel over a real connection and need some frames to arrive. Taking the list
    // with std::exchange counts each request once, and the one for 4 is awaited because it is sent
    // last.
    ASSERT_TRUE(stepUntil([&] {
        for (const Request& request : std::exchange(requests, {}))
            if (msg::CSExchangeResources exchange; request.id == MsgId::CSExchangeResources && exchange.ParseFromString(request.body))
                exchanges += std::to_string(exchange.value()) + " of " + std::to_string(exchange.id()) + " ";
        return exchanges.ends_with("of 4 ");
    }));
    EXPECT_EQ(exchanges, "10000 of 3 2000 of 4 ");
}

TEST_F(DialogTest, WithoutTheDiamondsTheChargePanelIsOffered)
{
    // Replaces the maker of module 142 with one that opens nothing and leaves a mark in a global,
    // which is enough to tell that the panel was asked for.
    script("require('modules').make[142] = function() charged = true end");
    const auto resources = [&](Resources missing) {
        // Captured by value, since the parameter is gone by the time the table runs the lambda.
        return [=, this] { return manager->showTipsTradeResModule(missing, note("bought"), nullptr, false); };
    };
    const auto retreat = [&] {
        auto* dialog = openByType<TipsPanelResAskModule>(808, "bought", "no");
        dialog->setResData({{2, 1}});
        return dialog;
    };
    // An empty answer means that the question about charging must come instead of the callback.
    // The pairs sit on either side of a limit: 10,000 of type 3 cost 80, so 79 fails and 80
    // passes, and the blue box does the same at 119 and 120. An amount of type 2 is held against
    // the diamonds directly, 101 failing and 100 passing. The green box opens with no diamonds,
    // because there is a key.
    struct {
        std::function<BaseUIModule*()> open;
        const char* button;
        int diamonds;
        const char* answer;
    } const cases[] = {
        {resources({{3, 5}, {2, 101}}), "btn_yes", 100, ""},
        {resources({{3, 5}, {2, 100}}), "btn_yes", 100, "bought "},
        {resources({{3, 10'000}}), "btn_yes", 79, ""},
        {resources({{3, 10'000}}), "btn_yes", 80, "bought "},
        {retreat, "btn_yes", 5000, ""},
        {[&] { return openBox(kBlueBox); }, "node_content.btn_open", 119, ""},
        {[&] { return openBox(kBlueBox); }, "node_content.btn_open", 120, "open "},
        {[&] { return openBox(kGreenBox); }, "node_content.btn_open", 0, "open "},
        {[&] { return openStoredBox(kBlueBox); }, "node_content.btn_open", 119, ""},
        {[&] { return openStoredBox(kGreenBox); }, "node_content.btn_open", 0, "open "},
    };
    for (const auto& [open, button, diamonds, answer] : cases) {
        PlayerModel::Instance()->getMutableHuman().set_diamond(diamonds);
        const engine::WeakPtr<BaseUIModule> dialog = open();
        // Built before the tap, because the dialog it reads is destroyed by it.
        SCOPED_TRACE(testing::Message() << "dialog " << dialog->getModuleType() << ", " << diamonds << " diamonds");
        tap(dialog, button);
        EXPECT_FALSE(dialog);
        EXPECT_EQ(heard(), answer);
        ASSERT_EQ(manager->isModuleShow(ModuleId::AskDialog), !*answer);
        if (*answer) continue;
        step(30);
        tap(manager->getModule(ModuleId::AskDialog), "btn_yes");
        // Reads the mark and clears it in one go, so a later case cannot pass on an earlier one's
        // charge.
        EXPECT_EQ(script("local was = charged charged = nil return was"), "true");
    }
}

TEST_F(DialogTest, PanelsMakeWayForTheChargePanel)
{
    class Panel : public BaseUIModule {
        void remove() override { removeFromParent(); }
    };
    // Both module types are given this simple panel, whose remove() takes it out of its parent, so
    // the test can watch them come and go without their real contents.
    ModuleFactory::add("Panel", &makeModule<Panel>, {ModuleId::WorldBoxStore, ModuleId::MainFace});
    // This time module 142 becomes a real panel under its own type, because what is tested is
    // which panels leave when it arrives.
    script(R"(
        require('modules').make[142] = function(type)
            varn.ModuleManager:Instance():addLogicModule(varn.BaseUIModule:create(type), type)
        end)");
    // Tells whether the store is still open after the player has agreed to charge. The dialog is
    // an argument, so it is already open when the store is shown.
    const auto storeStays = [&](BaseUIModule* dialog, const char* button) {
        manager->showModule(ModuleId::WorldBoxStore);
        tap(dialog, button);
        step(30);
        tap(manager->getModule(ModuleId::AskDialog), "btn_yes");
        return manager->isModuleShow(ModuleId::WorldBoxStore);
    };
    const auto tooDear = [&] { return manager->showTipsTradeResModule(Resources{{3, 100'000}}, nullptr, nullptr, false); };
    EXPECT_FALSE(storeStays(openStoredBox(kBlueBox), "node_content.btn_open"));
    // The same dialog leaves the store open while MainFace is not shown and closes it once
    // MainFace is there. The box dialog above closes it even without MainFace.
    EXPECT_TRUE(storeStays(tooDear(), "btn_yes")) << "outside the city";
    manager->showModule(ModuleId::MainFace);
    EXPECT_FALSE(storeStays(tooDear(), "btn_yes"));
}

TEST_F(DialogTest, ABoxSaysWhatOpensIt)
{
    const auto color = [](const BaseUIModule* dialog) {
        return dynamic_cast<const engine::Label&>(*dialog->getContentNode("node_content.node_cost.txt_res")).textColor();
    };
    EXPECT_EQ(color(openStoredBox(kGreenBox)), color(openBox(kGreenBox))) << "a key has the layout's colour";

    const auto offer = [](const BaseUIModule* dialog) {
        return textOf(dialog, "node_content.node_cost.txt_res") + ": " + textOf(dialog, "node_content.txt_tips");
    };
    // With a key the cost reads 1 for the one key spent; without it the cost is the 120 diamonds.
    // The box on the map and the stored one word the key differently.
    EXPECT_EQ(offer(openBox(kGreenBox)), "1: You have a key for it.");
    EXPECT_EQ(offer(openBox(kBlueBox)), "120: Spend 120 of your diamonds to open this blue box");
    EXPECT_EQ(offer(openStoredBox(kGreenBox)), "1: Spend 1 Green key to open this green box");
    // A box of an unlisted type still opens its dialog, and its time stays hidden although a
    // second is left.
    EXPECT_FALSE(openBox(77, 1000)->getContentNode("node_content.txt_time")->isVisible());
}

TEST_F(DialogTest, ALongMessageIsSeenWhole)
{
    const auto* label = dynamic_cast<engine::Label*>(manager->showTipInfoModule("", "Short", "", nullptr)->getContentNode("txt_tips"));
    const engine::Rect area = label->boundingBox();
    // The new message waits behind the one on show, and the close event brings it up in the same
    // dialog. That is why label stays valid throughout the test.
    const auto sayNext = [&](const std::string& text) {
        manager->showTipInfoModule("", text, "", nullptr);
        ResponderManager::dispatch(Event::CloseDialogs);
    };
    sayNext("1\n2\n3\n4\n5\n6\n7\n8\n9\n10");
    // Ten lines are made to fit by smaller letters, while the label keeps the width it had for the
    // short text.
    EXPECT_LE(10 * label->letterSize(), area.height);
    EXPECT_NEAR(label->boundingBox().width, area.width, 1);
    std::string lines;
    for (int line = 1; line <= 40; ++line) lines += std::to_string(line) + "\n";
    sayNext(lines);
    // Forty lines are too many to shrink. The label gets one child of its own size, and inside it
    // a copy with the whole text at full letter size.
    ASSERT_EQ(label->children().size(), 1u);
    const engine::Node* view = label->children().front();
    EXPECT_EQ(view->contentSize(), label->contentSize());
    const auto* copy = dynamic_cast<const engine::Label*>(view->children().front());
    EXPECT_TRUE(copy->text() == lines && copy->letterSize() == copy->fontSize()) << "it scrolls, in readable letters";
    sayNext("Short");
    // The scrolling view must go again with the next short message, or the old text would cover
    // it.
    EXPECT_TRUE(label->children().empty());

    std::string words;
    while (words.size() < 300) words += "The server says much. ";
    manager->showNotice(words, {255, 255, 255});
    const engine::Node* notice = LayerManager::TopLayer()->children().back()->children().front();
    const auto* text = DisplayUtil::find<engine::Label>(const_cast<engine::Node*>(notice), "txt_1");
    // 54 is also the distance between stacked notices, so a taller text would run into its
    // neighbour.
    EXPECT_LE(static_cast<float>(text->lineCount()) * text->letterSize(), 54);
    // The shrinking for the ten lines has not stuck: the short message is back at full size.
    EXPECT_EQ(label->letterSize(), label->fontSize());
}

TEST_F(DialogTest, SeveralMessagesAreReadOneAfterTheOther)
{
    const auto say = [&](const std::string& text) { return manager->showTipInfoModule("", text, "", note(text)); };
    say("Maintenance");
    // The same message again, while the first is unread, is not added: the loop below finds it
    // once and then goes straight on to the next.
    say("Maintenance");
    BaseUIModule* dialog = say("New season");
    for (const char* text : {"Maintenance", "New season"}) {
        EXPECT_EQ(textOf(dialog, "txt_tips"), text);
        step(31);
        tap(dialog, "btn_yes");
        EXPECT_EQ(heard(), std::string(text) + " ");
    }
    EXPECT_FALSE(manager->isModuleShow(ModuleId::InfoDialog));
}

TEST_F(DialogTest, NoMessageIsLostUnread)
{
    const auto say = [&](const std::string& text) { manager->showTipInfoModule("", text, "", note(text)); };
    // The battle screen arrives on top of the unread messages, and then one of them is sent again.
    // It must be neither lost nor shown twice.
    const auto beginBattle = [&] {
        ModuleFactory::add("Battle", &makeModule<BaseUIModule>, {ModuleId::BattleReport});
        manager->showModule(ModuleId::BattleReport);
        say("New season");
    };
    const std::pair<const char*, std::function<void()>> takers[] = {
        {"a script", [&] { manager->removeNormalModules(); }},
        {"a lost line", [&] { manager->removeAllModules(); }},
        {"a battle", beginBattle},
    };
    for (const auto& [who, takeAway] : takers) {
        bool isOver = false;
        say("Maintenance");
        // The last member is a condition for the message to stand. It turns false when isOver is
        // set, so this message is dropped and the two around it follow each other. It holds a
        // reference to isOver, which is local to this turn, so it must be gone before the turn
        // ends.
        UnreadMessages::Instance()->add({"", "Wait for the result", "", nullptr, [&] { return !isOver; }});
        say("New season");
        takeAway();
        // Nothing reopens the dialog here; the unread messages have to come back by themselves
        // within these frames.
        step(31);
        isOver = true;
        for (const char* text : {"Maintenance", "New season"}) {
            EXPECT_EQ(textOf(manager->getModule(ModuleId::InfoDialog), "txt_tips"), text) << who;
            tap(manager->getModule(ModuleId::InfoDialog), "btn_yes");
            EXPECT_EQ(heard(), std::string(text) + " ") << who;
            step(31);
        }
        EXPECT_FALSE(manager->isModuleShow(ModuleId::InfoDialog)) << who;
    }
}

TEST_F(DialogTest, AQuestionClosesWhenNothingIsLeftToAskAbout)
{
    bool works = true;
    const auto ask = [&] { return manager->showTipsTradeModule("", "Finish now?", "5", note("paid"), note("not paid")); };
    // The condition is looked at as frames pass. When it fails the dialog closes without running
    // either callback, which the empty heard() at the end confirms.
    ask()->standWhile([&] { return works; });
    step(3);
    EXPECT_TRUE(manager->isModuleShow(ModuleId::TradeDialog));
    works = false;
    step(2);
    EXPECT_FALSE(manager->isModuleShow(ModuleId::TradeDialog));

    works = true;
    ask()->standWhile([&] { return works; });
    // A new question in the same dialog drops the condition of the one before, so works turning
    // false no longer closes it.
    ask();
    works = false;
    step(3);
    EXPECT_TRUE(manager->isModuleShow(ModuleId::TradeDialog)) << "the next question has nothing to do with it";
    EXPECT_EQ(heard(), "");
}

TEST_F(DialogTest, APressThatBeganUnreadAnswersNothing)
{
    // A question is already open, so the trade dialog comes as a follower and is under the wait;
    // one that opens by itself can be tapped at once.
    manager->showTipAskModule("", "Stop the work?", "", "", "", note("stopped"), nullptr);
    const BaseUIModule* dialog = manager->showTipsTradeModule("", "Finish now?", "5", note("paid"), nullptr);
    const engine::Vec2 yes = middleOf(dialog->getContentNode("node_content.btn_yes"));
    events().touch(Phase::Began, {{1, yes}});
    // One long frame of a second takes the wait past its end while the finger is down. The press
    // still counts for nothing, because it began too early; the fresh tap after it needs no
    // further wait.
    step(1, 1);
    events().touch(Phase::Ended, {{1, yes}});
    EXPECT_EQ(heard(), "") << "however long it lasts";
    tap(dialog, "node_content.btn_yes");
    EXPECT_EQ(heard(), "paid ");
}

TEST_F(DialogTest, AStatueIsNotTakenBackInHaste)
{
    BaseUIModule* dialog = manager->showTipsTradeResModule(ModuleManager::ItemPairs{{7003, 1}}, note("taken"), nullptr);
    std::vector<std::string> shown;
    for (int frame = 0; frame < 330; ++frame) {
        // Notes the label only when it changes, so the countdown comes out as a short list however
        // many frames each number lasts.
        if (shown.empty() || shown.back() != textOf(dialog, "txt_res")) shown.push_back(textOf(dialog, "txt_res"));
        // Taps keep coming through the countdown and none may answer. The last 20 turns merely
        // step, so the tap that finally counts stands alone.
        if (frame < 310) tap(middleOf(dialog->getContentNode("btn_yes")));
        else step();
        ASSERT_EQ(said, "") << "frame " << frame;
    }
    EXPECT_EQ(shown, (std::vector<std::string>{"", "  3", "  2", "  1", "  0", "Melt down"}));
    tap(dialog, "btn_yes");
    EXPECT_EQ(said, "taken ");
}

TEST_F(DialogTest, AVanishingBoxClosesItsDialog)
{
    const engine::WeakPtr<BaseUIModule> dialog = openBox(kGreenBox, 90'000);
    // 29 frames of a second each take 90 seconds down to 61, shown as 00:01:01.
    step(29, 1);
    ASSERT_TRUE(dialog);
    EXPECT_NE(textOf(dialog, "node_content.txt_time").find("00:01:01"), std::string::npos);
    box->time = {}; // the server no longer lists it
    // The fixture gives up its share of the box as well, so from here on it does not keep the box
    // alive for the dialog.
    box.reset();
    step(70);
    EXPECT_FALSE(dialog);
}

TEST_F(DialogTest, TheDisconnectMessageOutlivesTheModules)
{
    // Opened through Screens and not through the manager, this message is meant to survive both
    // the removal of all modules and the close event. A tap on its button is what ends it.
    engine::WeakPtr<engine::Node> message = Screens::get().showSpecialTipInfoModule("", "", "", note("read"));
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
        // Sorted because the order of the children need not follow their height.
        std::sort(heights.begin(), heights.end());
        return heights;
    };
    // The fourth notice comes while the first three are still up, so one has to give way. The rest
    // settle at 0, 54 and 108.
    for (int i = 0; i < 4; ++i) {
        manager->showNotice("A notice", {255, 255, 255});
        step(3);
    }
    step(10);
    EXPECT_EQ(shown(), (std::vector<float>{0, 54, 108}));
    EXPECT_TRUE(stepUntil([&] { return shown().empty(); }, 3));

    manager->showNotice("A notice", {255, 255, 255});
    // The notice is taken away without being told. The next one must neither reach for it nor
    // leave room for it, so exactly one is counted.
    LayerManager::TopLayer()->removeAllChildren();
    step();
    manager->showNotice("Another one", {255, 255, 255});
    step();
    EXPECT_EQ(shown().size(), 1u);
}

} // namespace varn
