/*
 * Gathers all exhibits into one list and prepares the game for them. There are two ways to
 * prepare: setUp() fills the models by hand and needs no server, while settle() logs in to a local
 * one; both add the same invented boxes, keys and roles. exhibits() joins the dialogs written
 * here, those the other tables have registered, and a plain opening of panels that nobody has
 * filled. Between two exhibits, clear() takes away what the last one left, and after a login it
 * spares the city and what belongs to it.
 */
#include "host/gallery/Exhibits.h"

#include "engine/base/Format.h"
#include "engine/node/Sprite.h"
#include "game/city/building/BuildingUnit.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/mainface/RollingNotice.h"
#include "game/city/scene/City.h"
#include "game/config/ConfBoxConstant.h"
#include "game/config/ConfBoxType.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfItem.h"
#include "game/config/ModuleId.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/TexturedRing.h"
#include "game/core/node/WaterEffectSprite.h"
#include "game/model/ItemModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/SettingModel.h"
#include "game/model/WorldBoxModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/dialogs/TipsPanelInfoModule.h"
#include "game/ui/dialogs/TipsPanelTradeResModule.h"
#include "game/ui/dialogs/UnreadMessages.h"
#include "game/ui/touch/DragNode.h"
#include "game/ui/touch/InteractLayer.h"
#include "game/ui/popups/TouchPopup.h"
#include "host/gallery/KitPanel.h"
#include "host/visit/Visitor.h"
#include "tests/support/Bases.h"

#include <account.pb.h>
#include <bag.pb.h>
#include <city.pb.h>
#include <shared.pb.h>
#include <world.pb.h>

#include <algorithm>

namespace gallery {

using namespace varn;

namespace {

// Marks exhibits that have no module type of their own, such as the notices and the map.
constexpr ModuleType kNone = BaseUIModule::kNoType;
// The numbers under which addThings() and addPlayer() write their own rows into the configuration.
constexpr int32_t kGreenBox = 2, kBlueBox = 3, kGreenKey = 7002, kBlueKey = 7003, kBlueprint = 7031, kBattery = 7050;

ModuleManager& modules() { return *ModuleManager::Instance(); }
void say(const std::string& text) { modules().showNotice(text, {255, 255, 255}); }
// Keeps the pointer and not a copy of the text, so it is meant for string literals. The notice
// appears when the dialog calls back, which shows that the button has worked.
std::function<void()> saying(const char* text)
{
    return [text] { say(text); };
}

void addItem(int32_t sn, const char* name, const char* icon)
{
    // Writes into the row in place, so doing it twice does no harm, and fields not named here keep
    // their values.
    ConfItem& item = ConfItem::m_rows[sn];
    item.sn = sn;
    item.name = name;
    item.iconId = icon;
}

void addBox(int32_t sn, const char* name, const char* description, int32_t key, int32_t keyPrice)
{
    ConfBoxType& box = ConfBoxType::m_rows[sn];
    box.sn = sn;
    box.boxName = name;
    box.desc = description;
    box.unlockItem = key;
    // The price belongs to the key and not to the box, so it goes into another table under the
    // key's number: 40 for 7002, and 120 for 7003.
    ConfBoxConstant::m_rows[key].sn = key;
    ConfBoxConstant::m_rows[key].keyPrice = keyPrice;
}

// He has green keys, and too few diamonds for a blue one.
void addThings()
{
    addItem(kGreenKey, "Green key", "world_box_key_1");
    addItem(kBlueKey, "Blue key", "world_box_key_2");
    addItem(kBlueprint, "Blueprint", "icon_prop_31");
    addBox(kGreenBox, "green box", "Gold and oil for a day of building.", kGreenKey, 40);
    // The price of 120 must stay above the 100 diamonds that both addPlayer() and grownBase()
    // give, or the box would no longer be too dear.
    addBox(kBlueBox, "blue box", "Fuel, steel and now and then a part for a general's workshop.", kBlueKey, 120);

    msg::SCItemChange bag;
    msg::DItem* keys = bag.add_add();
    keys->set_itemid(1);
    keys->set_sn(kGreenKey);
    keys->set_num(3);
    ItemModel::Instance()->itemChange(bag);

    msg::SCQueryCharactersResult roles;
    for (const auto& [name, level] : {std::pair("Ada Stormwall", 24), {"Old Harbour", 9}, {"Newcomer", 1}}) {
        msg::DCharacter* role = roles.add_characters();
        // The level serves as the id too, which works as long as the three levels, 24, 9 and 1,
        // differ.
        role->set_id(level);
        role->set_name(name);
        role->set_level(level);
    }
    PlayerModel::Instance()->saveRoleList(roles);
}

void addPlayer()
{
    msg::DHuman& human = PlayerModel::Instance()->getMutableHuman();
    human.set_name("Ada Stormwall");
    human.set_level(24);
    human.set_diamond(100);
    human.set_power(140);

    // A building made up for its storage: it holds up to 200 power, against the 140 the player was
    // given above. The row must be there before the stockpile message names it.
    ConfBuilding& row = ConfBuilding::m_rows[kBattery];
    row.sn = kBattery;
    row.storedResourceType1 = CurrencyType::Power;
    row.maxStoredResource1 = 200;
    msg::SCBuildingStockpile battery;
    battery.mutable_building()->set_id(1);
    battery.mutable_building()->set_confid(kBattery);
    MainCityModel::Instance()->processStockBuildingData(battery);
}

std::string help()
{
    // The pieces join into a single paragraph without line breaks, so the dialog has to wrap it by
    // itself.
    return "Every commander has five fights a day. Who beats one of a higher rank takes his place. The ranks pay at midnight: "
           "gold for all, and league coins for the first hundred. A lost fight costs no soldiers and no resources. More fights "
           "can be bought with diamonds, each a little dearer than the last. The season ends on the last day of the month, "
           "and all begin again at the bottom.";
}

std::string news()
{
    std::string text = "Commanders!\n\nThe arena opens its gates at noon. The first hundred to win a fight there get a blue key.\n\n";
    // Adds fourteen lines, from 3 fortresses on the first day to 42 on the last, to make the text
    // long.
    for (int day = 1; day <= 14; ++day)
        text += engine::format("Day %d of the league war: %d fortresses are open to attack.\n", day, 3 * day);
    return text;
}

void showBox(int32_t type)
{
    // The box is held by a shared pointer, so the dialog can keep it after this function has
    // returned.
    const auto box = std::make_shared<WorldBox>(WorldBox{type, 0, RunningTime(754'000)});
    modules().showTipsTradeWorldBox(box, nullptr, saying("The box is open"));
}

void showStoredBox(int32_t type)
{
    // Nothing but the type is set; unlike the box in showBox(), this one has no running time.
    msg::DBoxStore store;
    store.set_type(type);
    modules().showTipsWorldBoxBagOpen(store, nullptr, saying("The box is open"));
}

void showResources(const std::vector<ResPair>& missing) { modules().showTipsTradeResModule(missing, saying("Bought"), nullptr, false); }
void showStatue()
{
    // Naming ItemPairs chooses the form of the call that takes items, where showResources() uses
    // the one for resources. Two exhibits share this function and differ just in the number that
    // follows it in the list.
    modules().showTipsTradeResModule(ModuleManager::ItemPairs{{kBlueprint, 2}}, saying("The statue is back in the store"), nullptr);
}

void showTwoPrices()
{
    // The cast gives null if the dialog did not open or is of another class, and the exhibit is
    // then left without it. showRansom() does the same.
    auto* dialog = dynamic_cast<TipsPanelTradeModule2*>(modules().showModule(ModuleId::TwoPricesDialog));
    if (!dialog) return;
    dialog->setContentText("Shield", "Nobody can attack your city while its shield is up.", "300", "120", "8 hours", "24 hours");
    dialog->setCallbacks(saying("Safe for 24 hours"), saying("Safe for 8 hours"));
}

void showRansom()
{
    auto* dialog = dynamic_cast<TipsPanelResAskModule*>(modules().showModule(ModuleId::ResAskDialog));
    if (!dialog) return;
    // The amounts run from one digit to six, so the columns can be seen with short and long
    // numbers together.
    dialog->setResData({{3, 2500}, {4, 1200}, {5, 123456}, {6, 7}});
    dialog->setCallbacks(saying("You are free"), nullptr);
}

void showNotices()
{
    // Three notices at once: a short one, one in another colour, and one that is longer than the
    // others, to show how they make room for each other.
    say("The first one");
    modules().showNotice("Your builder is busy with the headquarters", {247, 205, 116});
    say("The server is being looked after; your city is safe, and the gates open again in about twenty minutes");
}

void showKit(int tab)
{
    KitPanel* panel = KitPanel::create();
    // The panel is created here and handed over with its type and layer, instead of being opened
    // by showModule(). Its tab is chosen once it has been added.
    modules().addLogicModule(panel, KitPanel::kType, LayerManager::PanelLayer());
    if (panel) panel->showTab(tab);
}

engine::Node* picture(const char* frame, const engine::Vec2& at)
{
    // The sprite comes back without a parent, so the caller has to add it somewhere.
    engine::Sprite* sprite = engine::Sprite::create();
    DisplayUtil::SetSpriteImg(sprite, frame);
    sprite->setPosition(at);
    return sprite;
}

// To drag, fling and pinch. The ship with the rings moves by itself.
void showMap()
{
    constexpr float kWidth = 2560, kHeight = 2048;
    InteractLayer* map = InteractLayer::create();
    LayerManager::PanelLayer()->addChild(map);
    // The sea is left out if its picture cannot be loaded, and the rest of the map works without
    // it.
    if (WaterEffectSprite* sea = WaterEffectSprite::create("map/sea_wave_back.png")) {
        sea->setAnchor({0, 0});
        // Stretches the picture to the whole map, whatever its own size: one 256 wide would be
        // scaled by 10 across. With its anchor in the corner it then covers the map from 0, 0.
        sea->setScale(kWidth / sea->contentSize().width, kHeight / sea->contentSize().height);
        map->addChild(sea);
    }
    // Puts a rock into the middle of each field of 320 by 256, at 160, 480 and so on to 2400
    // across and from 128 to 1920 upwards, 64 in all.
    for (float x = 160; x < kWidth; x += 320)
        for (float y = 128; y < kHeight; y += 256) map->addChild(picture("building_icon_rock_3.png", {x, y}));

    DragNode* tower = DragNode::create();
    tower->setPosition(kWidth / 2, kHeight / 2);
    tower->addChild(TexturedRing::create(150.0f, 50u, "common/red_128.png"));
    tower->addChild(TexturedRing::create(80.0f, 50u, "common/white_128.png"));
    tower->addChild(picture("building_icon_sail_ship.png", {}));
    // The ship may be dragged over the whole map. Its rings are its children, so they go with it.
    tower->startDrag({0, 0, kWidth, kHeight}, {96, 96});
    map->addChild(tower);

    const engine::Size view = ViewSizeManager::Instance()->getDesignSize();
    map->setScaleRange({0.6f, 1.6f});
    map->setDragData(kWidth, kHeight, 0, 0, 1);
    // Starts with the middle of the map in the middle of the screen. With a view 960 wide this
    // gives (960 - 2560) / 2 = -800, negative because the map is the larger of the two.
    map->setDragPosition({(view.width - kWidth) / 2, (view.height - kHeight) / 2});
    map->setDragWithInertance(true);
    // The fallbacks make taps visible as notices, so they can be told from a drag.
    map->m_touchedFallbackFunc = [](engine::Touch*, engine::Event*) { say("A tap"); };
    map->m_longTapFallbackFunc = [](engine::Touch*, engine::Event*) { say("A long tap"); };
}

std::vector<Exhibit>& registered()
{
    // Created at the first call and not as a global, because the tables in the other files
    // register themselves from constructors of globals, and the order of those between files is
    // not fixed.
    static std::vector<Exhibit> all;
    return all;
}

void backToCity(MainFaceModule& face)
{
    // Goes through the known types and not through the open modules, so a removal cannot disturb
    // the loop.
    for (const ModuleEntry& entry : ModuleFactory::entries())
        if (modules().getModuleTypeBelong(entry.type) == ModuleBelongType::View && modules().getModule(entry.type))
            modules().removeModule(entry.type);
    modules().removeNormalModules();
    if (!face.isVisible()) modules().showModule(ModuleId::MainFace);
    // Closes the build menu, and the next line lets go of the selected building, so that its
    // buttons go as well.
    face.showBuildingModule(false);
    City::shown()->touchUnit(nullptr);
    // Works on a copy of the children, because removing one changes the list being walked.
    for (engine::Node* child : std::vector<engine::Node*>(face.children().begin(), face.children().end()))
        if (dynamic_cast<TouchPopup*>(child)) child->removeFromParent();
}

// What lives as long as the login.
bool isKept(const engine::Node& node)
{
    // A panel is kept only if the manager still holds this very node under its type; a leftover of
    // the same type is not enough. The rolling notice is no module and is known by its class.
    const auto* module = dynamic_cast<const BaseUIModule*>(&node);
    return module ? modules().getModule(module->getModuleType()) == module : dynamic_cast<const RollingNotice*>(&node) != nullptr;
}

} // namespace

Exhibits::Exhibits(std::initializer_list<Exhibit> more)
{
    // The exhibits of the other files all pass through here, and so all of them are marked as
    // needing a base. Those written in exhibits() are not.
    for (const Exhibit& exhibit : more) registered().emplace_back(exhibit).needsBase = true;
}

bool needsServer(ModuleType type)
{
    // The views, and four more modules named here, do not get an automatic exhibit from
    // exhibits().
    return modules().getModuleTypeBelong(type) == ModuleBelongType::View || type == ModuleId::BattleResult || type == ModuleId::VisitUi ||
           type == ModuleId::ScoutUi || type == ModuleId::ResourceCityUi;
}

server::Options grownBase()
{
    test::Base base = test::grownBase();
    base.human = "level: 24 expCur: 7300 diamond: 100 gold: 180000 oil: 150000 steel: 60000 crystal: 4000 power: 900 load: 70 loadMax: 420 "
                 "medals: 1260 combatPower: 48210 medalRank: 17 vipLevel: 2 hasChangedName: true itemBagNumMax: 50";
    // The number is raised before it is used, so the seven stacks get the ids 8001 to 8007, with
    // three items in each.
    int id = 8000;
    for (const int item : {10001, 10002, 10003, 20001, 20002, 20011, 20021})
        base.more += engine::format("items { itemId: %d sn: %d num: 3 } ", ++id, item);
    return {.folder = base.saved()};
}

bool settle(visit::LocalGame& game, const engine::Size& screen)
{
    visit::Visitor visitor(game);
    // The account has to exist before the game starts, or the login below would find nobody.
    game.server.addAccount("anna", "secret");
    if (!game.launchOnline(screen)) return false;
    game.draw(false);
    // The steps run in this order and stop at the first that fails: the start screen, the login,
    // and then the attack button as a sign that the city is there. The caller gets false and must
    // not go on to the exhibits.
    if (!visitor.sees("Start") || !visitor.logInAs("anna", "secret") || !visitor.sees("btn_attack")) return false;
    visitor.wait(3);
    game.draw(true);
    // Comes after the login, on top of what the server has sent.
    addThings();
    return true;
}

// Works only while a city is shown, so after settle() and not after setUp().
void select(int32_t buildingType) { City::shown()->touchUnit(City::shown()->getBuildingByType(buildingType)); }

void setUp()
{
    addThings();
    addPlayer();
    BaseUIModule* backdrop = BaseUIModule::create();
    // Without the picture the backdrop is still added, just empty.
    if (engine::Sprite* view = engine::Sprite::create("map/init_bg.jpg")) {
        const engine::Size screen = ViewSizeManager::Instance()->getDesignSize();
        view->setPosition(screen.width / 2, screen.height / 2);
        backdrop->addChild(view);
    }
    // The backdrop lies on the scene layer, which is not among the three layers that clear()
    // empties child by child.
    modules().addSceneModule(backdrop, kNone, LayerManager::SceneLayer());
    clear();
}

std::vector<Exhibit> exhibits()
{
    std::vector<Exhibit> all = {
        {"ask", ModuleId::AskDialog,
         [] {
             modules().showTipAskModule("Sell the stones?", "Five blue stones are worth 1,200 gold. What is sold does not come back.", {},
                                        "Sell", "Cancel", saying("Sold"), nullptr);
         }},
        {"ask_second", ModuleId::SecondAskDialog,
         [] {
             modules().showTipAskModule2(
                 "Attack", "Your shield ends when you attack another commander.", {}, "Attack", "Cancel", saying("To arms"), nullptr);
         }},
        {"charge", ModuleId::AskDialog, [] { offerCharge(); }},
        {"info", ModuleId::InfoDialog, [] { modules().showTipInfoModule("Notice", "The battle has ended without you.", "OK", nullptr); }},
        {"help", ModuleId::InfoDialog, [] { modules().showTipInfoModule("The arena", help(), "OK", nullptr); }},
        {"disconnect", kNone,
         [] { modules().showSpecialTipInfoModule("Notice", LangManager::Instance()->getStr("net_disconnet"), "OK", nullptr); }},
        {"news_long", ModuleId::NoticeDialog, [] { modules().showNoticeModule({}, news(), {}, nullptr); }},
        {"news_short", ModuleId::NoticeDialog, [] { modules().showNoticeModule({}, "The arena opens at noon.", {}, nullptr); }},
        {"trade", ModuleId::TradeDialog,
         [] { askSpend("Speed up", "Finish the headquarters now for 120 diamonds?", 120, saying("Finished")); }},
        {"trade_two_prices", ModuleId::TwoPricesDialog, showTwoPrices},
        {"resources", ModuleId::TradeResDialog, [] { showResources({{3, 2500}, {4, 1200}, {5, 123456}, {6, 90}}); }},
        {"one_resource", ModuleId::TradeResDialog, [] { showResources({{3, 2500}}); }},
        {"items", ModuleId::TradeResDialog,
         [] { modules().showTipsResModule({{kBlueKey, 2}, {kBlueprint, 14}}, "This is what you get back", nullptr, nullptr); }},
        {"statue_waiting", ModuleId::TradeResDialog, showStatue, 1},
        {"statue_ready", ModuleId::TradeResDialog, showStatue, 5.5f},
        {"ransom", ModuleId::ResAskDialog, showRansom},
        {"box_with_key", ModuleId::WorldBoxDialog, [] { showBox(kGreenBox); }},
        {"box_too_dear", ModuleId::WorldBoxDialog, [] { showBox(kBlueBox); }},
        {"stored_box_with_key", ModuleId::StoredBoxDialog, [] { showStoredBox(kGreenBox); }},
        {"stored_box_too_dear", ModuleId::StoredBoxDialog, [] { showStoredBox(kBlueBox); }},
        {"notices", kNone, showNotices, 0.3f},
        {"waiting", ModuleId::Wait, [] { modules().showWaitModule(0, nullptr, 0.1f, 3); }, 0.3f},
        {"kit_long_list", KitPanel::kType, [] { showKit(1); }},
        {"kit_short_list", KitPanel::kType, [] { showKit(2); }},
        {"kit_widgets", KitPanel::kType, [] { showKit(3); }, 1.1f},
        {"map", kNone, showMap},
    };
    // Must come before the loop below, which looks through this list to see which types have
    // already been filled.
    all.insert(all.end(), registered().begin(), registered().end());
    for (const ModuleEntry& entry : ModuleFactory::entries()) {
        // The list grows as the loop runs, so a type that is entered twice still gets a single
        // automatic exhibit.
        const bool filled = std::any_of(all.begin(), all.end(), [&](const Exhibit& exhibit) { return exhibit.type == entry.type; });
        // The automatic exhibit opens the module without any data, so it is meant for types that
        // nobody has filled and that can do without a server. The type is copied into the lambda,
        // which outlives the loop.
        if (!filled && !needsServer(entry.type) && entry.isFree())
            all.push_back({entry.className, entry.type, [type = entry.type] { modules().showModule(type); }});
    }
    return all;
}

// Unread messages and open info dialogs go first, while the modules are still there. The dialogs
// are closed by their own button, and the loop goes on until the manager has none left, so a click
// has to remove its dialog.
void clear()
{
    // What nobody has read would come back.
    UnreadMessages::Instance()->process(0);
    while (auto* message = modules().get<TipsPanelInfoModule>(ModuleId::InfoDialog)) message->onYesClick(nullptr);
    // Tells the two ways of preparing apart: with a main face there is a login to go back to, and
    // without one all modules can go.
    MainFaceModule* face = MainFaceModule::shown();
    if (face) backToCity(*face);
    else modules().removeAllModules();
    // Takes away what the manager does not know of, such as the map, which showMap() adds straight
    // to the panel layer. The children are copied first, since each removal changes the layer's
    // list. Without a main face nothing is spared.
    for (engine::Layer* layer : {LayerManager::PanelLayer(), LayerManager::ViewLayer(), LayerManager::TopLayer()})
        for (engine::Node* child : std::vector<engine::Node*>(layer->children().begin(), layer->children().end()))
            if (!face || !isKept(*child)) child->removeFromParent();
    // Turned on again for the next exhibit, whatever the last one has done to it.
    SettingModel::Instance()->setConsumeConfirm(true);
}

} // namespace gallery
