// Modules of every kind are shown through the scripts, layered, hidden behind full-screen views, restored and removed.
#include "engine/widget/EditBox.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfTech.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/event/CoreEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/MsgManager.h"
#include "game/net/MsgSchema.h"
#include "game/panels/PanelEvents.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/UiEvents.h"
#include "game/ui/WaitUIModule.h"
#include "game/ui/dialogs/TipsPanelAskModule.h"
#include "tests/support/ModelTest.h"
#include "tests/ui/UiTest.h"

namespace varn {

namespace {

class Panel : public BaseUIModule {
public:
    void show() override
    {
        ++shown;
        // Emptied before it runs, so the hook serves one panel, even if it opens another itself.
        if (const auto hook = std::exchange(onShow, nullptr)) hook();
    }
    void remove() override
    {
        ++removed;
        if (onRemove) onRemove();
        removeFromParent();
    }
    void listResponder() override { m_ids = {Event::CloseDialogs}; }
    void handleResponder(int, const EventArgs&) override { ++events; }

    int shown = 0, removed = 0;
    std::function<void()> onRemove;
    // Static because the panel that it is for doesn't exist yet when a test sets it.
    static inline std::function<void()> onShow; // of the next one
    static inline int events = 0;
};

// Asks for its overlay.
class City : public Panel {
public:
    void show() override
    {
        Panel::show();
        ModuleManager::Instance()->showModule(ModuleId::MainFace);
    }
};

// Stays when it is removed, unseen.
class Lasting : public BaseUIModule {
public:
    void show() override { setVisible(true); }
    void remove() override { setVisible(false); }
};

// Puts itself on stage and asks for its overlay.
class World : public Lasting {
public:
    bool init() override
    {
        LayerManager::SceneLayer()->addChild(this);
        return true;
    }
    void show() override
    {
        Lasting::show();
        ModuleManager::Instance()->showModule(ModuleId::WorldUi);
    }
};

class ModuleManagerTest : public test::UiTest {
protected:
    void SetUp() override
    {
        // A failed ASSERT in the base class leaves just that function; this wrapper ends this one
        // too.
        ASSERT_NO_FATAL_FAILURE(UiTest::SetUp());
        // Light panels take the place of the real ones for these types, and open() relies on it.
        // The ask dialog and the wait overlay aren't listed, because tests use their own buttons
        // and methods.
        ModuleFactory::add(
            "Panel", &makeModule<Panel>,
            {ModuleId::MainFace, ModuleId::ScoutedCity, ModuleId::BattleReport, ModuleId::BuildingDetail, ModuleId::BuildingUnlock,
             ModuleId::PlayerInfo, ModuleId::Bag, ModuleId::MailView, ModuleId::Achievement, ModuleId::BattleResult, ModuleId::WorldUi});
        ModuleFactory::add("City", &makeModule<City>, {ModuleId::MainCity});
        ModuleFactory::add("Lasting", &makeModule<Lasting>, {ModuleId::ChatDialog});
        ModuleFactory::add("World", &makeModule<World>, {ModuleId::World});
        manager->pushModuleType(ModuleId::Achievement, ModuleBelongType::Kept);
        // Takes the first scene away and puts the diary in place of the scripts' own listeners.
        // Each event adds a word with the type, if there is one, and a blank: removing type 113
        // gives "gone113 ", the start of a view "view ".
        ASSERT_EQ(script(R"(
            manager:getSceneModule():removeFromParent()
            diary = ""
            local events = varn.ScriptEventManager:Instance()
            for name, word in pairs({ REMOVE_BASE_UI_MODULE = "gone", VIEWMODULE_SHOW = "view", VIEWMODULE_REMOVE = "back" }) do
                events:removeEventName(name)
                events:setEventName(name, function(data) diary = diary .. word .. (data and data.type or "") .. " " end)
            end)"),
                  "");
        step();
        diary();
    }

    Panel* open(ModuleType type) { return dynamic_cast<Panel*>(manager->showModule(type)); }
    // Reading empties it, so each check sees what has happened since the last one.
    static std::string diary() { return script("local text = diary diary = '' return text"); }
    // Those of the types that a player sees.
    std::vector<ModuleType> seen(std::initializer_list<ModuleType> types = {
                                     ModuleId::MainCity, ModuleId::World, ModuleId::MainFace, ModuleId::WorldUi}) const
    {
        // A type needs all three: to be registered, on stage and shown. The result keeps the order
        // of the types asked for and says nothing about which lies on top.
        std::vector<ModuleType> visible;
        for (const ModuleType type : types)
            if (const BaseUIModule* module = manager->getModule(type); module && module->isOnStage() && module->isShown())
                visible.push_back(type);
        return visible;
    }
};

using Types = std::vector<ModuleType>;

} // namespace

TEST_F(ModuleManagerTest, AViewHidesWhatIsBehindItAndGivesItBack)
{
    const auto all = [this] {
        return seen({ModuleId::MainCity, ModuleId::MainFace, ModuleId::BuildingDetail, ModuleId::MailView, ModuleId::ChatDialog,
                     ModuleId::AskDialog, ModuleId::BattleReport, ModuleId::ScoutedCity, ModuleId::PlayerInfo});
    };
    ASSERT_EQ(script("for _, type in ipairs({ 2, 100, 116, 160, 801 }) do manager:showModule(type) end"), "");
    // Hidden by hand before the view opens, so the end of the view must not bring it back.
    manager->getModule(ModuleId::MailView)->setVisible(false);
    EXPECT_EQ(all(), (Types{ModuleId::MainCity, ModuleId::MainFace, ModuleId::BuildingDetail, ModuleId::ChatDialog, ModuleId::AskDialog}));

    script("manager:showModule(50)");
    EXPECT_EQ(all(), Types{ModuleId::BattleReport});
    EXPECT_FALSE(manager->getModule(ModuleId::BuildingDetail)->isEventEnabled());
    // A panel opened during a view goes to the view's layer; the same type goes to the panel layer
    // once the view is closed, as seen below.
    EXPECT_EQ(open(ModuleId::PlayerInfo)->parent(), LayerManager::ViewLayer()) << "the player's card lies over a view";
    EXPECT_EQ(open(ModuleId::BattleResult)->parent(), LayerManager::ViewLayer());
    // The reference keeps the panel alive after its removal, so that removed can still be read.
    const engine::RefPtr<Panel> scout = open(ModuleId::ScoutedCity);
    // Opening a second view ends the first, yet what the first had hidden isn't restored until the
    // second closes.
    EXPECT_EQ(all(), Types{ModuleId::ScoutedCity}) << "one view at a time";
    diary();

    // Removes its own type from within its removal. That must not start a second round.
    scout->onRemove = [this] { manager->removeModule(ModuleId::ScoutedCity); };
    script("manager:removeModule(6)");
    EXPECT_EQ(scout->removed, 1);
    EXPECT_EQ(all(), (Types{ModuleId::MainCity, ModuleId::MainFace, ModuleId::BuildingDetail, ModuleId::AskDialog}))
        << "what was hidden before stays hidden, and so does the chat";
    EXPECT_TRUE(manager->getModule(ModuleId::BuildingDetail)->isEventEnabled());
    EXPECT_EQ(open(ModuleId::PlayerInfo)->parent(), LayerManager::PanelLayer());

    test::EventLog bus({Event::BattleViewClosed});
    diary();
    open(ModuleId::BattleReport);
    manager->removeModule(ModuleId::BattleReport);
    step();
    EXPECT_EQ(diary(), "view back gone50 ");
    EXPECT_EQ(bus.take().size(), 1u);
}

TEST_F(ModuleManagerTest, WhatAViewHasHiddenComesWhenItIsAskedForAgain)
{
    const auto ask = [this] {
        manager->showTipAskModule("", "", "", "", "", note("yes"), nullptr);
        open(ModuleId::PlayerInfo);
    };
    ask();
    open(ModuleId::BattleReport);
    // The same two again, now hidden behind the view: they have to be brought forward, and the
    // player's card moves to the view's layer.
    ask();
    EXPECT_EQ(seen({ModuleId::AskDialog, ModuleId::PlayerInfo}), (Types{ModuleId::AskDialog, ModuleId::PlayerInfo}));
    EXPECT_EQ(manager->getModule(ModuleId::PlayerInfo)->parent(), LayerManager::ViewLayer());
    tap(manager->getModule(ModuleId::AskDialog), "btn_yes");
    EXPECT_EQ(heard(), "yes ");
}

TEST_F(ModuleManagerTest, ADisconnectInAViewLeavesNoViewBehind)
{
    open(ModuleId::BattleReport);
    // Clears the view without removing it by its type. If the manager still took it for open, the
    // next panel would land on the view layer.
    manager->removeAllModules();
    EXPECT_EQ(open(ModuleId::PlayerInfo)->parent(), LayerManager::PanelLayer());
    open(ModuleId::BattleReport);
    EXPECT_EQ(seen({ModuleId::PlayerInfo, ModuleId::BattleReport}), Types{ModuleId::BattleReport});
}

TEST_F(ModuleManagerTest, CityAndWorldTakeTurns)
{
    test::EventLog bus({Event::WorldCloseAsked, Event::MainFaceShown});
    manager->enterScene();
    EXPECT_EQ(seen(), (Types{ModuleId::MainCity, ModuleId::MainFace}));
    EXPECT_EQ(bus.take(), (std::vector<int>{Event::WorldCloseAsked, Event::MainFaceShown}));
    // Marks the entrance as done, so a later return to the city sends no MainFaceShown.
    MainCityModel::Instance()->setIsFacein(true);

    const engine::WeakPtr<BaseUIModule> world = manager->showModule(ModuleId::World);
    EXPECT_EQ(seen(), (Types{ModuleId::World, ModuleId::WorldUi}));
    EXPECT_EQ(manager->getFaceName(), ModuleManager::WorldFace);
    open(ModuleId::ScoutedCity);
    EXPECT_EQ(seen(), Types{});
    manager->removeModule(ModuleId::ScoutedCity);
    EXPECT_EQ(seen(), (Types{ModuleId::World, ModuleId::WorldUi}));

    // Hides itself first and is then removed by type as well; the city has to come back all the
    // same.
    world->remove();
    manager->removeModule(ModuleId::World);
    EXPECT_EQ(seen(), (Types{ModuleId::MainCity, ModuleId::MainFace}));
    EXPECT_EQ(bus.take(), std::vector<int>{}) << "the overlay has made its entrance";
    EXPECT_EQ(manager->createNORemoveModule(ModuleId::World), world);

    ServerConfig::Instance()->setSwitch("start_to_world", "true");
    manager->enterScene();
    step();
    EXPECT_FALSE(world) << "a new login has a new world";
    EXPECT_EQ(seen(), (Types{ModuleId::World, ModuleId::WorldUi}));
}

TEST_F(ModuleManagerTest, ABattleThatBeganInTheWorldEndsThere)
{
    ASSERT_TRUE(MsgManager::Instance()->connect("127.0.0.1", static_cast<unsigned>(server.port())));
    Journey& journey = WorldModel::Instance()->journey();
    manager->enterScene();
    open(ModuleId::BattleReport);
    // Marks the battle as begun on a journey, so closing its view leads to the world instead of
    // the city. The mark is used up by that.
    journey.begin();
    manager->removeModule(ModuleId::BattleReport);
    EXPECT_EQ(seen(), (Types{ModuleId::World, ModuleId::WorldUi}));
    EXPECT_FALSE(journey.isUnderWay);
    journey.begin();
    // Leaving the world ends the journey as well, so the next battle has nothing to return to.
    manager->removeModule(ModuleId::World);
    open(ModuleId::BattleReport);
    manager->removeModule(ModuleId::BattleReport);
    EXPECT_EQ(seen(), (Types{ModuleId::MainCity, ModuleId::MainFace})) << "who has gone home stays there";

    open(ModuleId::BattleReport);
    journey.begin();
    // With a fortress ahead, closing the report sends the request to enter it. This happens for
    // one battle; the next closing leads to the world.
    journey.nextFortress = 17;
    manager->removeModule(ModuleId::BattleReport);
    const auto entered = [](const Request& request) { return request.id == MsgId::CSEnterContestedFortress; };
    EXPECT_TRUE(stepUntil([&] { return std::any_of(requests.begin(), requests.end(), entered); }));
    open(ModuleId::BattleReport);
    manager->removeModule(ModuleId::BattleReport);
    EXPECT_EQ(seen(), (Types{ModuleId::World, ModuleId::WorldUi})) << "the way home leads over the fortress once";
}

TEST_F(ModuleManagerTest, WhatOpensLiesOverWhatIsTyped)
{
    auto* box = engine::EditBox::create(engine::Size(200, 40));
    open(ModuleId::MailView)->addChild(box);
    box->open();
    engine::EditBox::type("Dear all");
    open(ModuleId::BuildingUnlock);
    EXPECT_FALSE(box->isOpen());
    EXPECT_EQ(box->text(), "Dear all");
}

TEST_F(ModuleManagerTest, TheRegistryHoldsOnlyTheLiving)
{
    Panel* first = open(ModuleId::Bag);
    // Made without showModule(), which would hand out the first one again.
    BaseUIModule* second = manager->creatLogicModule(ModuleId::Bag);
    manager->addLogicModule(second, ModuleId::Bag, LayerManager::PanelLayer());
    EXPECT_EQ(manager->getModule(ModuleId::Bag), first);
    // Both have the same type, so its end must not clear the entry of the first.
    second->removeFromParent();
    step();
    EXPECT_EQ(manager->getModule(ModuleId::Bag), first) << "a second one does not take the first one along";

    ResponderManager::add(first);
    for (const ModuleType type : {ModuleId::MainCity, ModuleId::ChatDialog}) manager->showModule(type);
    // Empties the layers behind the manager's back: no module is removed by type, yet each entry
    // has to go.
    LayerManager::Instance()->clearAllLayers();
    step();
    for (const ModuleType type : {ModuleId::MainCity, ModuleId::MainFace, ModuleId::ChatDialog, ModuleId::Bag})
        EXPECT_EQ(manager->getModule(type), nullptr) << type;
    // The bag was put on the bus by hand. Had it stayed there after its end, this would call a
    // dead panel.
    ResponderManager::dispatch(Event::CloseDialogs);
    EXPECT_EQ(Panel::events, 0) << "it never left the bus by itself";

    diary();
    open(ModuleId::Bag);
    manager->exitGame();
    manager->removeModule(ModuleId::Bag);
    step();
    EXPECT_EQ(diary(), "") << "the scripts hear nothing of the end of the game";
}

TEST_F(ModuleManagerTest, ATypeMayCloseAndOpenInOneFrame)
{
    const std::function<void()> closings[] = {[&] { manager->removeModule(ModuleId::Bag); }, [&] { manager->removeNormalModules(); },
                                              [&] { manager->getModule(ModuleId::Bag)->onBtnClose(nullptr); }};
    for (const auto& close : closings) {
        const engine::WeakPtr<Panel> old = open(ModuleId::Bag);
        close();
        EXPECT_FALSE(manager->isModuleShow(ModuleId::Bag));
        EXPECT_FALSE(manager->isHaveModuleShowOnMainFace());
        // No step lies between closing and opening. The new panel must be another object, and the
        // end of the old one is told here at the latest and not again after the step.
        open(ModuleId::Bag);
        EXPECT_EQ(diary(), "gone113 ") << "before the scripts make the next one";
        step();
        EXPECT_FALSE(old);
        EXPECT_EQ(seen({ModuleId::Bag}), Types{ModuleId::Bag});
        EXPECT_EQ(diary(), "");
    }

    Panel* moved = open(ModuleId::Bag);
    // Changing the parent takes the panel off one layer and onto another, which must not count as
    // its end.
    LayerManager::TopLayer()->addChild(moved);
    EXPECT_EQ(open(ModuleId::Bag), moved) << "moving to another layer is no end";
    EXPECT_EQ(diary(), "");
}

TEST_F(ModuleManagerTest, OneThatIsClosedWhileItOpensIsNotSeen)
{
    const std::function<void()> closings[] = {[&] { manager->removeNormalModules(); }, [&] { manager->removeAllModules(); }};
    for (const auto& close : closings) {
        Panel::onShow = close;
        const engine::WeakPtr<BaseUIModule> bag = manager->showModule(ModuleId::Bag);
        // The caller still gets the object, but off stage, and the next step destroys it.
        EXPECT_FALSE(bag->isOnStage());
        step();
        EXPECT_FALSE(bag);
        EXPECT_EQ(diary(), "gone113 ");
    }
}

TEST_F(ModuleManagerTest, ClosingThePanelsLeavesTheViewThatThePlayerIsIn)
{
    const auto all = [this] { return seen({ModuleId::ScoutedCity, ModuleId::BattleResult, ModuleId::Bag, ModuleId::PlayerInfo}); };
    manager->showModule(ModuleId::MainCity);
    open(ModuleId::Bag);
    for (const ModuleType type : {ModuleId::ScoutedCity, ModuleId::BattleResult, ModuleId::PlayerInfo}) open(type);
    // Takes the bag behind the view and the card over it. The view and the battle result lying in
    // it stay.
    script("manager:removeNormalModules()");
    EXPECT_EQ(all(), (Types{ModuleId::ScoutedCity, ModuleId::BattleResult}));

    // A new city from the scripts replaces the scene, and the view goes with what lies over it.
    // The bag after it is an ordinary panel again, and the next view hides it.
    EXPECT_EQ(script("require('modules').setScene(manager:createSceneModule(2), 2)"), "");
    EXPECT_EQ(all(), Types{}) << "nothing of it lies over another city";
    open(ModuleId::Bag);
    open(ModuleId::ScoutedCity);
    EXPECT_EQ(all(), Types{ModuleId::ScoutedCity}) << "the next one covers what is behind it";
}

TEST_F(ModuleManagerTest, EachKindIsRemovedInItsOwnWay)
{
    manager->pushModuleType(170, ModuleBelongType::Normal);
    EXPECT_TRUE(logged("Not support belongtype!"));
    manager->pushModuleType(ModuleId::BattleReport, ModuleBelongType::NotRemoved);
    EXPECT_EQ(manager->getModuleTypeBelong(ModuleId::BattleReport), ModuleBelongType::View);

    manager->showModule(ModuleId::ChatDialog);
    open(ModuleId::BuildingUnlock);
    EXPECT_FALSE(manager->isHaveModuleShowOnMainFace()) << "neither covers the overlay";
    Panel* bag = open(ModuleId::Bag);
    EXPECT_TRUE(manager->isHaveModuleShowOnMainFace());
    Panel* kept = open(ModuleId::Achievement);
    // Each opening puts a module on top, even one that is open already: the bag starts below and
    // comes above when asked for again.
    EXPECT_GT(kept->localZ(), bag->localZ());
    EXPECT_EQ(open(ModuleId::Bag), bag);
    EXPECT_GT(bag->localZ(), kept->localZ());
    EXPECT_EQ(bag->shown, 2);
    // The order was bag, achievement, bag, so the one before the latest is the achievement.
    EXPECT_EQ(manager->getPreModule(), ModuleId::Achievement);

    const auto all = [this] { return seen({ModuleId::BuildingUnlock, ModuleId::Bag, ModuleId::Achievement, ModuleId::ChatDialog}); };
    // Has no effect on the chat, which stays in sight; it takes removeNormalModules() to hide it
    // and removeAllModules() to end it.
    manager->removeModule(ModuleId::ChatDialog);
    manager->removeModule(ModuleId::BuildingUnlock);
    EXPECT_EQ(all(), (Types{ModuleId::Bag, ModuleId::Achievement, ModuleId::ChatDialog}));
    manager->removeNormalModules();
    EXPECT_EQ(all(), Types{ModuleId::Achievement});
    // The bag is taken away without a call of remove(). No step() may come before this line, for
    // it could destroy the bag, which is held by a plain pointer.
    EXPECT_EQ(bag->removed, 0) << "without a farewell";
    EXPECT_NE(manager->getModule(ModuleId::ChatDialog), nullptr);
    manager->removeAllModules();
    EXPECT_EQ(manager->getModule(ModuleId::ChatDialog), nullptr);
    EXPECT_EQ(all(), Types{});

    // Occupies the type with a plain BaseUIModule, so the dialog can't be filled and null comes
    // back.
    manager->addLogicModule(BaseUIModule::create(ModuleId::AskDialog), ModuleId::AskDialog, LayerManager::TopLayer());
    EXPECT_EQ(manager->showTipAskModule("", "", "", "", "", nullptr, nullptr), nullptr) << "of another class";
}

TEST_F(ModuleManagerTest, WhatScriptsBuildIsTreatedLikeTheCoresOwn)
{
    constexpr ModuleType kMap = 900, kPanel = 901, kWithAnswer = 902;
    const auto all = [this] { return seen({ModuleId::MainCity, kMap, kPanel, kWithAnswer}); };
    // 900 acts as a view, which hides the city. 901 is made without its type and gets it from
    // addLogicModule(); it is also closed once and built again. 902 answers back itself.
    EXPECT_EQ(script(R"(
        manager:pushModuleType(900, 4)
        for type = 900, 902 do
            require("modules").make[type] = function()
                local module = varn.BaseUIModule:create(type ~= 901 and type or nil)
                if type == 902 then module:onBack(function() diary = diary .. "no " module:removeFromParent() end) end
                manager:addLogicModule(module, type, type ~= 900 and varn.LayerManager:Instance():getPanelLayer() or nil)
                return module
            end
        end
        for _, type in ipairs { 2, 901 } do manager:showModule(type) end
        manager:removeModule(901)
        for _, type in ipairs { 900, 901, 902 } do manager:showModule(type) end)"),
              "");
    EXPECT_EQ(all(), (Types{kMap, kPanel, kWithAnswer})) << "they lie over the view";
    EXPECT_EQ(manager->getModule(kPanel)->parent(), LayerManager::ViewLayer());
    step();
    diary();

    // Each back closes what lies on top: 902 through its own answer, then 901, then the view 900,
    // which gives the city back.
    for (const Types& left : {Types{kMap, kPanel}, Types{kMap}, Types{ModuleId::MainCity}}) {
        back();
        EXPECT_EQ(all(), left);
    }
    EXPECT_EQ(diary(), "no gone902 gone901 back gone900 ");
}

TEST_F(ModuleManagerTest, AListenerThatFailsSilencesNobody)
{
    EXPECT_EQ(script(R"(local modules = require "modules"
                        modules.onMade(113, function() error "a typo" end)
                        modules.onMade(113, function(bag) diary = diary .. bag:getModuleType() end))"),
              "");
    EXPECT_TRUE(open(ModuleId::Bag));
    EXPECT_EQ(diary(), "113");
    EXPECT_TRUE(logged("a typo"));
}

TEST_F(ModuleManagerTest, WaitingEndsWithTheEventOrWithTime)
{
    const auto dimmed = [this] { return manager->getModule(ModuleId::Wait)->getContentNode("bg")->opacity(); };
    BaseUIModule* question = manager->showTipAskModule("", "", "", "", "", note("yes"), nullptr);
    // Dims after 0.5 seconds and gives up after 2. Until it dims it is transparent but already
    // catches the tap meant for the question.
    manager->showWaitModule(Event::AccountCardClosed, note("came"), 0.5f, 2);
    tap(question, "btn_yes");
    EXPECT_EQ(dimmed(), 0);
    EXPECT_EQ(heard(), "") << "unseen, it takes the touches";
    step(35);
    EXPECT_EQ(dimmed(), 168);
    for (int i = 0; i < 2; ++i) ResponderManager::dispatch(Event::AccountCardClosed);
    EXPECT_EQ(heard(), "came ");
    EXPECT_FALSE(manager->isModuleShow(ModuleId::Wait));

    // This one waits for no event and has 1 second. The next replaces it before that and gets 2
    // seconds of its own, so 30 + 60 steps don't end it, though 65 outlast a wait of 1 second
    // below.
    manager->showWaitModule(0, note("never"), 0, 1);
    step(30);
    manager->showWaitModule(
        Event::AccountCardClosed, [&] { manager->showWaitModule(Event::AccountSwitchAsked, note("second"), 0, 1); }, 0, 2);
    step(60);
    ASSERT_TRUE(manager->isModuleShow(ModuleId::Wait)) << "a new wait has its own time";
    // The first event runs the callback, which starts another wait; the second finds that wait
    // listening for something else.
    for (int i = 0; i < 2; ++i) ResponderManager::dispatch(Event::AccountCardClosed);
    ASSERT_TRUE(manager->isModuleShow(ModuleId::Wait)) << "an answer may lead to the next wait";
    step(65);
    EXPECT_FALSE(manager->isModuleShow(ModuleId::Wait));
    ResponderManager::dispatch(Event::AccountSwitchAsked);
    EXPECT_EQ(heard(), "");

    // This wait would end at once, since its condition is false. The next one takes over the
    // overlay before a step passes and must not inherit that condition.
    dynamic_cast<WaitUIModule&>(*manager->showModule(ModuleId::Wait)).waitWhile([] { return false; }, 0, 1);
    manager->showWaitModule(Event::AccountCardClosed, note("came"), 0, 1);
    EXPECT_EQ(script("manager:getModule(11):listResponder()"), "");
    step(2);
    ResponderManager::dispatch(Event::AccountCardClosed);
    EXPECT_EQ(heard(), "came ") << "it outlives what the overlay stood for before";
}

TEST_F(ModuleManagerTest, ScriptsOpenAPanelWhenItsDataHasCome)
{
    // Type, request, event to wait for, delay before dimming and time limit. The request goes out
    // at once; the panel opens when the event arrives within the second.
    const std::string ask = "return manager:showModule(113, function() diary = 'sent' end, 990001, 0.5, 1)";
    EXPECT_EQ(script(ask), "");
    EXPECT_EQ(diary(), "sent");
    step(100);
    ResponderManager::dispatch(Event::AccountCardClosed);
    EXPECT_EQ(seen({ModuleId::Wait, ModuleId::Bag}), Types{}) << "too late";
    script(ask);
    ResponderManager::dispatch(Event::AccountCardClosed);
    EXPECT_EQ(seen({ModuleId::Wait, ModuleId::Bag}), Types{ModuleId::Bag});

    manager->showWaitModuleByNetFunc(nullptr, 1, 0, 1);
    EXPECT_FALSE(manager->isModuleShow(ModuleId::Wait));
    // Calls with fewer or other arguments. No event is sent here, so time alone has to end each
    // wait.
    for (const char* call : {"showWaitModule(990001)", "showWaitModule(990001, function() end)", "showWaitModuleByNetFunc(function() end)",
                             "showWaitModuleByNetFunc(function() end, 990001, 0, 2, false)", "showModule(116, function() end)"}) {
        EXPECT_EQ(script(std::string("manager:") + call), "");
        EXPECT_TRUE(manager->isModuleShow(ModuleId::Wait)) << call;
        EXPECT_TRUE(stepUntil([this] { return !manager->isModuleShow(ModuleId::Wait); }, 6, 0.1)) << call;
    }
}

TEST_F(ModuleManagerTest, TheLoadingScreenCallsBackOnceWheneverItLikes)
{
    // Takes the loading screen's place: it runs the front callback at once and keeps the rest in a
    // global for later.
    script(R"(local events = varn.ScriptEventManager:Instance()
              events:removeEventName("showDeepReleaseLoading")
              events:setEventName("showDeepReleaseLoading", function(given) journey = given journey.frontFuncRef:doFunc() end))");
    const auto captured = std::make_shared<int>();
    manager->showDeepReleaseLoading(note("front"), [this, captured] { said += "tail "; }, ModuleId::MainCity, ModuleId::World);
    EXPECT_EQ(heard(), "front ");
    step(3);
    // Both callbacks are called twice, but the front one has had its turn and the tail one gets a
    // single one. 23 is type 2 followed by type 3.
    EXPECT_EQ(
        script(
            "collectgarbage() for i = 1, 2 do journey.frontFuncRef:doFunc() journey.tailFuncRef:doFunc() end return journey.fromType .. journey.toType"),
        "23");
    EXPECT_EQ(heard(), "tail ");

    manager->showDeepReleaseLoading(nullptr, [captured] {}, ModuleId::MainCity, ModuleId::World);
    script("journey = nil collectgarbage() collectgarbage()");
    step();
    // 1 means that just this variable is left, so both captured copies are gone, the called one
    // and the uncalled one.
    EXPECT_EQ(captured.use_count(), 1) << "one that is never called is let go";
}

TEST_F(ModuleManagerTest, LoggingOutLeadsToTheFirstScreen)
{
    manager->enterScene();
    open(ModuleId::Bag);
    PlayerModel::Instance()->setGameDatas(ModuleId::Bag, 1, 5);
    // Scene, overlay and panels go, and so does the player's data. The wait overlay covers the
    // change until type 151 is there.
    script("varn.ModuleManager:cleanDatas()");
    EXPECT_TRUE(manager->isModuleShow(ModuleId::Wait));
    step(2);
    EXPECT_EQ(seen({ModuleId::MainCity, ModuleId::MainFace, ModuleId::Bag, ModuleId::Wait, 151}), Types{151});
    EXPECT_EQ(PlayerModel::Instance()->getGameDatas(ModuleId::Bag), nullptr);
}

} // namespace varn
