// A panel that is written on the kit: its frame, its tabs, its lists under a finger, and paying.
#include "engine/audio/Audio.h"
#include "engine/widget/ScrollView.h"
#include "game/config/ModuleId.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/login/LoginEvents.h"
#include "game/model/SettingModel.h"
#include "game/panels/PanelEvents.h"
#include "game/ui/PanelKit.h"
#include "game/ui/popups/ResourceTipModule.h"
#include "host/gallery/KitPanel.h"
#include "tests/ui/UiTest.h"

namespace varn {

namespace {

using gallery::KitPanel;

// Names of nested nodes, joined by dots; the last dot is there so that a page's own path can be
// appended.
constexpr const char* kContent = "node_bg.node_content.node_content.";

class PanelTest : public test::UiTest {
protected:
    // The pointer is only borrowed: a panel that closes is destroyed, so tests that close it hold
    // a WeakPtr instead.
    KitPanel* open()
    {
        KitPanel* panel = KitPanel::create();
        manager->addLogicModule(panel, KitPanel::kType, LayerManager::PanelLayer());
        return panel;
    }
};

// Adds up the ids it hears instead of keeping the last one, so that an event heard too early, too
// late or twice changes the sum.
class Listener : public PanelModule {
    PANEL_CLASS
public:
    ENGINE_CREATE(Listener)
    using PanelModule::swapImage;
    int64_t picked = 0;

private:
    void onPicked(int64_t id) { picked += id; }
};

PANEL(Listener, "csd/gallery/kit.csb")
{
    listen(Event::RolePicked, &Listener::onPicked);
    // The panel takes itself away from within its own event, while the dispatch is still running.
    listen(Event::AccountCardClosed, &Listener::remove);
}

// Its layout does not exist, which makes create() return null and log the class name with the
// path.
class Lost : public PanelModule {
    PANEL_CLASS
public:
    ENGINE_CREATE(Lost)
};

PANEL(Lost, "csd/nowhere.csb") {}

} // namespace

TEST_F(PanelTest, APanelHearsItsEventsWhileItIsShown)
{
    Listener* panel = Listener::create();
    // The ids 1, 20 and 300 tell by the sum which events arrived. The first comes before the panel
    // is added and the last after it has closed, so only 20 may count.
    ResponderManager::dispatch(Event::RolePicked, 1);
    manager->addLogicModule(panel, 900, LayerManager::PanelLayer());
    ResponderManager::dispatch(Event::RolePicked, 20);
    ResponderManager::dispatch(Event::AccountCardClosed);
    ResponderManager::dispatch(Event::RolePicked, 300);
    // Nothing here holds the removed panel, so it is read before the next step().
    EXPECT_EQ(panel->picked, 20);
    EXPECT_EQ(panel->parent(), nullptr);

    EXPECT_EQ(Lost::create(), nullptr);
    EXPECT_TRUE(logged("[Lost] create csd node of csd/nowhere.csb failed!!!"));
}

TEST_F(PanelTest, ASwappedPictureComesBackAlsoFromAFileOfItsOwn)
{
    constexpr const char* kFile = "common/red_128.png";
    Listener* panel = Listener::create();
    auto* image = engine::ImageView::create(kFile);
    auto* sprite = engine::Sprite::createWithFrame(kFile);
    // An ImageView keeps its picture in an inner sprite, while a Sprite is the picture itself;
    // swapImage must find the right one from the node's name in both cases.
    for (const auto& [node, picture] : {std::pair<engine::Node*, engine::Sprite*>(image, image->sprite()), {sprite, sprite}}) {
        node->setName("picture");
        panel->getContentNode("node_bg.node_content.node_content")->addChild(node);
        // Textures are compared by address: going back must bring the very same texture, not just
        // one that looks alike.
        const engine::Texture* own = picture->texture();
        panel->swapImage("picture", true, "icon_res_gold.png");
        EXPECT_NE(picture->texture(), own);
        panel->swapImage("picture", false, "icon_res_gold.png");
        EXPECT_EQ(picture->texture(), own);
        // Both nodes bear the name "picture", so the first has to go before the second is looked
        // up.
        node->removeFromParent();
    }
}

TEST_F(PanelTest, ButtonsDoNothingOnceThePanelLeaves)
{
    KitPanel* panel = open();
    panel->showTab(3);
    const PanelPart page(*panel, panel->getTabView(3));
    page.click("btn_finish", note("upgraded"));
    const engine::Vec2 button = middleOf(page.node("btn_finish"));
    tap(button);
    // This finger goes down while the button still works and is lifted after leave(), so the check
    // has to hold at the end of a touch as well as at its start.
    events().touch(Phase::Began, {{1, button}});
    panel->leave();
    events().touch(Phase::Ended, {{1, button}});
    tap(button);
    // heard() also empties what was noted, so the "upgraded " further down is a new one.
    EXPECT_EQ(heard(), "upgraded ") << "neither for the finger that was down nor for the next one";
    EXPECT_FALSE(panel->leave()) << "it leaves once";
    panel->onFadeInOver();
    tap(button);
    EXPECT_EQ(heard(), "upgraded ") << "it has come back";
}

TEST_F(PanelTest, APanelThatIsClosedWhileItOpensIsGone)
{
    // The handler is replaced by one that closes module 107 as soon as the message arrives. It has
    // to arrive inside showModule() for the panel to be closed before that call returns.
    script(R"(local events = varn.ScriptEventManager:Instance()
              events:removeEventName("normalMsg")
              events:setEventName("normalMsg", function(given) if given.msgid == 996001 then manager:removeModule(107) end end))");
    // What showModule() returns may already be on its way out, hence the weak pointer; after one
    // step it must be empty.
    const engine::WeakPtr<BaseUIModule> research = manager->showModule(ModuleId::Technology);
    EXPECT_FALSE(manager->isModuleShow(ModuleId::Technology));
    step();
    EXPECT_FALSE(research);
}

TEST_F(PanelTest, TheFrameGrowsWithAHigherScreen)
{
    const char* paths[] = {"node_bg.node_content.node_title", "node_bg.node_content.node_content", "node_bg.node_tail"};
    const KitPanel* usual = KitPanel::create();
    // The height is read while a panel is built, so the usual panel has to be made before this
    // line and the higher one after it.
    ViewSizeManager::Instance()->designHeight = 800;
    const KitPanel* higher = KitPanel::create();
    std::vector<float> moved;
    for (const char* path : paths)
        moved.push_back(higher->getContentNode(path)->toWorld({}).y - usual->getContentNode(path)->toWorld({}).y);
    // The title keeps to the top and moves by the full 160, the content stays in the middle and
    // moves by half of it, and the tail stays at the bottom.
    EXPECT_EQ(moved, (std::vector<float>{160, 80, 0}));
}

TEST_F(PanelTest, TabsShowOnePageAndTheFrameCloses)
{
    const engine::WeakPtr<KitPanel> panel = open();
    // Tells for each tab whether its page is visible and whether its button can be pressed. The
    // button of the open page is disabled, so "page" and "taken" belong together.
    const auto state = [&] {
        std::string text;
        for (int tab = 1; tab <= 3; ++tab) {
            const auto* button = dynamic_cast<engine::Button*>(panel->getContentNode("node_bg.node_content.tab" + std::to_string(tab)));
            text += (panel->getTabView(tab)->isVisible() ? "page " : "") + std::string(button->isEnabled() ? "free, " : "taken, ");
        }
        return text;
    };
    EXPECT_EQ(state(), "page taken, free, free, ");
    tap(panel, "node_bg.node_content.tab3");
    EXPECT_EQ(state(), "free, free, page taken, ");
    // There are three tabs; 0 and 4 lie just outside and are ignored, so the index stays at 2.
    EXPECT_EQ(script("local panel = manager:getModule(900) panel:showTab(2) panel:showTab(0) panel:showTab(4) return panel:getTabIndex()"),
              "2");
    EXPECT_EQ(state(), "free, page taken, free, ");

    panel->playNormaPanelFadeOutAni(false);
    tap(middleOf(panel->getContentNode("node_bg.node_content.node_title.btn_close")));
    ASSERT_TRUE(panel) << "nothing can be touched while it fades";
    // The end of a fade-in makes the panel touchable again, and the same button now closes it.
    panel->onFadeInOver();
    tap(panel, "node_bg.node_content.node_title.btn_close");
    EXPECT_FALSE(panel);
}

TEST_F(PanelTest, ATouchBesideItThatEndsATextOrATipLeavesAPanelOpen)
{
    KitPanel* panel = open();
    panel->showTab(3);
    PanelPart(*panel, panel->getContentNode("node_bg")).click("panel_close_self", note("closed"));
    // The half second before the tap matters: a tap that follows another too closely is ignored,
    // as the bare one further down shows.
    const auto tapBeside = [this] {
        step(1, 0.5);
        tap({5, 5});
        return heard();
    };
    placeInput(panel->getTabView(3), {})->open();
    // A touch outside ends one thing at a time: first the text input, then the tip, and only when
    // neither is left the panel itself.
    EXPECT_EQ(tapBeside(), "");
    EXPECT_FALSE(engine::EditBox::inputOwner());
    tap({5, 5});
    EXPECT_EQ(heard(), "") << "a hasty finger";
    const engine::WeakPtr tip = TouchPopup::open<ResourcePowerTipModule>(*panel, {400, 300});
    EXPECT_EQ(tapBeside(), "");
    EXPECT_FALSE(tip);
    EXPECT_EQ(tapBeside(), "closed ");
}

TEST_F(PanelTest, EveryButtonIsHeardOnce)
{
    KitPanel* panel = open();
    panel->showTab(3);
    const PanelPart page(*panel, panel->getTabView(3));
    engine::Node* button = page.node("btn_finish");
    struct {
        // The name picks the sound of a press and the deed may change it: a notice sounds in
        // addition and comes first, playGetItem() takes the place of the usual sound, and a deed
        // that plays the back sound itself does not make it play twice.
        const char* name;
        std::function<void()> deed;
        const char* heard;
    } const cases[] = {
        {"btn_upgrade", [] {}, "sys_qran "},
        {"btn_upgrade", [] { notify("gallery_title"); }, "sys_tcmb sys_qran "},
        {"btn_upgrade", [] { AudioManager::playGetItem(); }, "rewards_get "},
        {"btn_close", [] {}, "sys_fhan "},
        {"btn_back", [] { AudioManager::playBackBtn(); }, "sys_fhan "},
        {"panel_stop", [] {}, ""},
    };
    for (const auto& [name, deed, heard] : cases) {
        // One button plays all the parts. It is renamed before click(), which looks it up by name,
        // and each click() replaces the deed of the case before.
        button->setName(name);
        page.click(name, deed);
        // The record of played sounds keeps growing, so only those added after this count belong
        // to the tap.
        const size_t before = engine::audio::played().size();
        tap(middleOf(button));
        std::string sounds;
        for (size_t i = before; i < engine::audio::played().size(); ++i)
            sounds += std::filesystem::path(engine::audio::played()[i].path).stem().string() + " ";
        EXPECT_EQ(sounds, heard) << name;
    }
}

TEST_F(PanelTest, AFlungListShowsNoGapInAnyFrame)
{
    auto* scroll = dynamic_cast<engine::ScrollView*>(open()->getContentNode(std::string(kContent) + "page_1.scroll"));
    const auto* list = dynamic_cast<const RecyclingGrid*>(scroll->children().front());
    // The edges of the view are brought into the list's space. The first item must reach the upper
    // edge and the last one the lower; an item's position is its bottom, so its top is one cell
    // height above.
    const auto covered = [&] {
        const float top = list->toNode(scroll->toWorld({0, scroll->contentSize().height})).y, bottom = list->toNode(scroll->toWorld({})).y;
        return list->m_vItems.front()->position().y + list->m_fCellHeight >= top && list->m_vItems.back()->position().y <= bottom;
    };
    int furthest = 0;
    // Two flings towards later rows and one back. Each moves the finger 150 in four frames, 600 in
    // all, lifts it in the fifth, and leaves 55 more for the glide.
    for (const float stride : {150.f, 150.f, -150.f}) {
        engine::Vec2 finger = middleOf(scroll);
        events().touch(Phase::Began, {{1, finger}});
        for (int frame = 0; frame < 60; ++frame) {
            if (frame < 4) events().touch(Phase::Moved, {{1, finger += engine::Vec2(0, stride)}});
            if (frame == 4) events().touch(Phase::Ended, {{1, finger}});
            step();
            ASSERT_TRUE(covered()) << "frame " << frame << " of " << stride;
        }
        furthest = std::max(furthest, list->m_nFirstIndex);
    }
    EXPECT_GT(furthest, 30) << "it glides on: the finger passed 19 rows";
    EXPECT_LT(list->m_nFirstIndex, furthest);
    // Rows are reused: nine nodes serve the list however far it has moved.
    EXPECT_EQ(list->childCount(), 9u);
    EXPECT_FALSE(logged("ShowNotice")) << "dragging over a row is no tap on it";
}

TEST_F(PanelTest, SpendingAsksThenPaysOrOffersMore)
{
    // Takes the place of what would open module 142 and counts the calls. The counter is global so
    // that a later chunk can read it.
    script("require('modules').make[142] = function() charged = (charged or 0) + 1 end");
    struct {
        int price;
        bool asks;
        const char* sent;
        bool offered;
    } const cases[] = {
        {100, true, "sent ", false},
        {101, true, "", true},
        {100, false, "sent ", false},
        {101, false, "", true},
    };
    for (const auto& [price, asks, sent, offered] : cases) {
        SettingModel::Instance()->setConsumeConfirm(asks);
        askSpend("trade_title", "gallery_finish_ask", price, note("sent"));
        ASSERT_EQ(manager->isModuleShow(ModuleId::TradeDialog), asks);
        if (asks) {
            EXPECT_EQ(textOf(manager->getModule(ModuleId::TradeDialog), "node_content.txt_tips"),
                      "Finish the headquarters now for " + std::to_string(price) + " diamonds?");
            tap(manager->getModule(ModuleId::TradeDialog), "node_content.btn_yes");
        }
        EXPECT_EQ(heard(), sent) << price;
        ASSERT_EQ(manager->isModuleShow(ModuleId::AskDialog), offered) << price;
        if (!offered) continue;
        step(30);
        tap(manager->getModule(ModuleId::AskDialog), "btn_yes");
    }
    // Two of the four cases end in the offer, and each yes there opens module 142 once.
    EXPECT_EQ(script("return charged"), "2");

    script(
        "local events = varn.ScriptEventManager:Instance() events:removeEventName('CPP_2_LUA') events:setEventName('CPP_2_LUA', function(given) offer = given.data end)");
    // Pairs are joined by a comma and separated by a bar. The 5000000000 does not fit into 32
    // bits, so it would come out changed if it were narrowed on its way to the script.
    sendMissing(12, {{3, 50}, {4, 7}}, {5'000'000'000, 1});
    EXPECT_EQ(script("return table.concat({ offer.funcType, offer.currencys, offer.params }, ' ')"), "12 3,50|4,7 5000000000,1");
}

} // namespace varn
