/*
 * Builds, fills and places the menus over a city, march or cloud on the world map, one layout per
 * kind. A show method takes the place or cloud, hides what was open, fills its menu, tells the
 * scripts through sendLuaViewUpdate() and then shows the panel. For a city, setCity() also gets a
 * callback that runs the same showing again. The city or the cloud id set last is shared state:
 * the event handlers compare it with the news they get to refresh or close the panel. Script calls
 * may drop the panel, so methods that go on afterwards hold a reference to it.
 */
#include "game/world/menus/WorldCityMenuUi.h"

#include "game/config/ConfAttackCost.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ConfFortress.h"
#include "game/config/ConfMissionNpc.h"
#include "game/config/ModuleId.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/CurrencyModel.h"
#include "game/model/ItemModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/panels/ItemUtil.h"
#include "game/ui/ModuleManager.h"
#include "game/world/WorldEvents.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/menus/WorldConquerTips.h"

#include <world.pb.h>

namespace varn {

namespace {

using Kind = CityMenuToLuaType;

// By kind.
constexpr const char* kLayouts[] = {
    "csd/world/world_city_menu.csb",
    "csd/world/world_city_menu_conquer_my.csb",
    "csd/world/world_city_menu_home.csb",
    "csd/world/world_city_menu_conquer_home.csb",
    "csd/world/world_city_menu_conquer_other.csb",
    "csd/world/world_city_menu_invasion_start.csb",
    "csd/world/world_city_unlock.csb",
    "csd/world/world_city_unlock_tip.csb",
    "csd/world/world_city_ui_airplane_speedup.csb",
    "csd/world/world_city_ui_airplane_view.csb",
    "csd/world/world_city_menu_invasion_lord.csb",
    "csd/panel/report_view_invasion.csb",
};

// The row of ConfConstants that names the item for which another opponent is found at once.
constexpr int32_t kChangeItemConstant = 199;

// Scripts may give a city any number.
std::optional<Kind> kindOf(CityMenuType type)
{
    // There is no default branch, so a number that names none of these cases leaves the switch and
    // gives nullopt. showByType() then fills and places no menu.
    switch (type) {
    case CityMenuType::Attack: return Kind::Attack;
    case CityMenuType::ConquerHome: return Kind::ConquerHome;
    case CityMenuType::ConquerMy: return Kind::ConquerMy;
    case CityMenuType::Home: return Kind::Home;
    case CityMenuType::InvasionDetail: return Kind::InvasionDetail;
    case CityMenuType::InvasionStart: return Kind::InvasionStart;
    }
    return std::nullopt;
}

// The argument is a pointer to a member, so one function reads whichever price column the caller
// names. The row is that of the present headquarters level; without such a row the price is 0.
int32_t costOf(int32_t ConfAttackCost::* deed)
{
    const auto* row = rowOf<ConfAttackCost>(MainCityModel::Instance()->getHeadquartersLevel());
    return row ? row->*deed : 0;
}

// Its player, else its garrison.
std::string nameOf(const WorldCityUi& city)
{
    // The first source that exists wins: the player in the record, then the garrison's row by
    // npcid, then the city's own row. With none of them the name is empty.
    const msg::DFortress& record = *city.getFortressData();
    if (record.has_player()) return record.player().name();
    if (const auto* garrison = rowOf<ConfMissionNpc>(record.npcid())) return garrison->name;
    return city.getConfData() ? city.getConfData()->name : std::string();
}

// Free when the city's time is over, else for an item.
void showChangePrice(const PanelPart& deed, bool free)
{
    // The item is counted only when it is needed, so a free change has held = 0, which hides icon
    // and count and ends the function early. With 3 items and no free change, the label reads "X3"
    // and the button works; with 0 items and no free change, the button is disabled.
    const int32_t item = constantOf(kChangeItemConstant);
    const int32_t held = free ? 0 : ItemModel::Instance()->getItemNumBySnId(item, true);
    deed.visible("lab_free", free);
    deed.text("lab_free", "free");
    deed.visible("img_item", held > 0);
    deed.visible("lab_item", held > 0);
    deed.enabled("btn_change", free || held > 0);
    if (held <= 0) return;
    deed.image("img_item", ItemUtil::getItemIcon(item));
    deed.plain("lab_item", engine::format("X%d", held));
}

} // namespace

// The attack menu is made at once, since the arrow's resting x is read from its layout. If that
// layout cannot be made, the whole panel fails to start; if just the arrow is absent,
// defaultArrowX keeps its value.
bool WorldCityMenuUi::init()
{
    if (!MapMenuPanel::init() || !menu(Kind::Attack)) return false;
    if (const Node* pointer = contentOf(getMenu()).node("world_dialog_line")) defaultArrowX = pointer->position().x;
    return true;
}

void WorldCityMenuUi::listResponder()
{
    MapMenuPanel::listResponder();
    // These are added to the ids that the base class has put in, so its call must come first and
    // the list must not be replaced.
    m_ids.insert(m_ids.end(), {Event::CityTimersChanged, Event::CloudsOpened, Event::WorldMenuClosedByScripts});
}

void WorldCityMenuUi::handleResponder(int id, const EventArgs& args)
{
    switch (id) {
    case Event::CityTimersChanged:
        // The event carries the id of the city whose timers changed. Other cities are ignored, and
        // so is news that comes while no place is set.
        if (!place() || place()->getFortressData()->id() != args.get(Event::CityTimersChanged)) break;
        // The countdown is started afresh with the new time left. If that time is 0 by now,
        // updateSpeedUpView() removes the panel.
        if (isOpen(Kind::SpeedUp)) updateSpeedUpView(made(Kind::SpeedUp), place());
        else if (isOpen(Kind::PlaneView)) updateSpeedUpView(made(Kind::PlaneView), place());
        break;
    case Event::CloudsOpened:
        // The cloud menu closes when its own cloud is among the opened ones. onTouch() is used
        // here because it also sends CloudMenuClosed.
        if (isOpen(Kind::Cloud) && std::ranges::count(WorldModel::Instance()->getOpenedClouds(), m_cloudId)) onTouch();
        break;
    case Event::WorldMenuClosedByScripts:
        // Sent whatever menu is open, unlike in onTouch(), which sends it for the cloud menu
        // alone.
        ResponderManager::dispatch(Event::CloudMenuClosed);
        remove();
        break;
    default: MapMenuPanel::handleResponder(id, args);
    }
}

void WorldCityMenuUi::onTouch()
{
    // The check must come before remove(), while the cloud menu still counts as open.
    if (isOpen(Kind::Cloud)) ResponderManager::dispatch(Event::CloudMenuClosed);
    remove();
}

engine::Node* WorldCityMenuUi::getMenuByType(int32_t kind) const
{
    // The report menu is held back from the scripts, which are not told of it either. For other
    // kinds the result is null until the menu has been made.
    return kind == static_cast<int32_t>(Kind::InvasionReport) ? nullptr : madeMenu(kind);
}

engine::Node* WorldCityMenuUi::menu(Kind kind)
{
    // The number of the kind is both the index into kLayouts and the key under which the menu is
    // kept. The table must therefore follow the order of the enum: SpeedUp is 8 and takes the
    // ninth entry, the airplane speed-up layout. A new kind needs an entry at its own index.
    const auto number = static_cast<int>(kind);
    return makeMenu(number, kLayouts[number], [&](const PanelPart& content) { wire(kind, content); });
}

void WorldCityMenuUi::sendLuaViewUpdate(Kind kind, const std::string& text)
{
    // The function gets its own name as first argument, then the kind as decimal text, for example
    // "8" for SpeedUp, then the extra text, which is empty unless the caller gives one. Nothing
    // happens when the scripts have set no such function.
    const std::string name = "sendLuaViewUpdate";
    if (const engine::ScriptFunction function = luaFunction(name)) function(name, std::to_string(static_cast<int>(kind)), text);
}

// ---- Cities and the own base

void WorldCityMenuUi::showByType(WorldCityUi* city, const Vec2& position)
{
    if (!city) return;
    // Keeps the panel alive to the end of the method, even if the scripts called below let go of
    // it.
    const engine::RefPtr<Object> held = this;
    // The callback asks for the city when it runs instead of keeping this pointer. Whether the
    // lord's menu is open has to be noted first, because showByType() hides it; it is then put
    // back beside the new menu.
    setCity(city, [this, position] {
        const bool withLord = isOpen(Kind::InvasionLord);
        showByType(this->city(), position);
        if (withLord) showInvasionLordMenu();
    });
    hideAll();
    // The order matters: the layout is filled first, so that the scripts can change what was
    // written, and placed after they have run. A city type without a menu skips this, but the
    // panel is still shown.
    if (const std::optional<Kind> kind = kindOf(city->getCityMenuType())) {
        if (Node* layout = menu(*kind)) fill(*kind, layout, *city);
        sendLuaViewUpdate(*kind);
        placeMenu(made(*kind), position);
    }
    show();
}

void WorldCityMenuUi::fill(Kind kind, Node* menu, WorldCityUi& city)
{
    const PanelPart content = contentOf(menu);
    // The name is written for every kind handled here, but not before the city's record has
    // arrived.
    if (city.isFortrssDataSet()) content.fitted("txt_player_name", nameOf(city));
    switch (kind) {
    case Kind::Attack: fillAttack(content, city); break;
    case Kind::ConquerHome: fillConquerHome(content, city); break;
    case Kind::InvasionDetail: fillInvasionDetail(content, city); break;
    case Kind::ConquerMy:
        updateMenuConquerMyView(menu, &city);
        showCost(content, "node_attack.txt_res", costOf(&ConfAttackCost::attackCost));
        break;
    case Kind::InvasionStart:
        // This menu offers two deeds with separate prices, one for attacking and one for
        // conquering, while ConquerMy above has just the attack price.
        updateMenuInvasionStartView(menu, &city);
        showCost(content, "node_attack.txt_res_0", costOf(&ConfAttackCost::intrusionAttCost));
        showCost(content, "node_conquer.txt_res", costOf(&ConfAttackCost::intrusionConquerCost));
        break;
    default: break;
    }
}

// The button is the scripts' to enable, unless an invader's march locks it: then the march's end does.
void WorldCityMenuUi::fillAttack(const PanelPart& content, const WorldCityUi& city)
{
    // Swaps two sets of parts: the lock's texts, or the price with its icon. The lambda holds a
    // copy of content because the countdown calls it after this method has returned.
    const auto showLock = [content](bool locked) {
        for (const char* path : {"txt_noattack", "node_attack.txt_1"}) content.visible(path, locked);
        for (const char* path : {"node_attack.img_res", "node_attack.txt_res"}) content.visible(path, !locked);
    };
    const bool invades = city.getFortressData()->invadestatus() == InvadeStatus::Incoming;
    // The clock doubles as the flag for the lock. It is null when nobody is marching in, and then
    // the price stays visible and no countdown starts.
    Node* clock = invades ? content.node("node_attack.txt_1") : nullptr;
    showCost(content, "node_attack.txt_res", costOf(&ConfAttackCost::attackCost));
    content.enabled("node_attack.btn_attack", false);
    content.text("node_attack.txt_attack", invades ? "world_menu_revenge" : "world_menu_attack");
    showLock(clock);
    if (!clock) return;
    content.text("txt_noattack", "world_menu_timeattack");
    // When the time is over, the price replaces the clock and the button is enabled here, without
    // the scripts.
    runCountdown(clock, city.fortressTimeLeft(), {.over = [content, showLock] {
                     showLock(false);
                     content.enabled("node_attack.btn_attack", true);
                 }});
}

void WorldCityMenuUi::fillConquerHome(const PanelPart& content, const WorldCityUi& city)
{
    const msg::SCBaseFortress* base = city.getMyData();
    // The base data may not be there yet; then the name, level and tribute clock keep what they
    // had.
    if (!base) return;
    content.fitted("txt_name", LangManager::Instance()->getFormatStr("world_lord_name", base->owner().name()));
    content.format("txt_level", "common_lv_format", base->owner().level());
    showTribute(content, "world_conquer_countdown", city);
}

void WorldCityMenuUi::fillInvasionDetail(const PanelPart& content, const WorldCityUi& city)
{
    const msg::DWorldPlayer& owner = city.getFortressData()->owner();
    // An owner id of 0 means that the city has no lord, so the block with his details is hidden.
    content.visible("incasion_details", owner.id() != 0);
    content.fitted("incasion_details.txt_name", owner.name());
    // The change of opponent becomes free once the fortress time has run down to 0. Before that it
    // needs the item.
    showChangePrice(content.part("node_attack"), city.fortressTimeLeft() == 0);
    showCost(content, "node_attack.txt_res", costOf(&ConfAttackCost::attackCost));
    // This price is in power, as the last argument says; the attack price above leaves the
    // currency to showCost().
    showCost(content, "node_conquer.txt_res", costOf(&ConfAttackCost::intrusionCost), CurrencyType::Power);
}

// The text takes hours, minutes and seconds.
void WorldCityMenuUi::showTribute(const PanelPart& content, const char* key, const WorldCityUi& city)
{
    Node* text = content.node("txt_title_3");
    // The key chooses the words around the time, so two menus can share this method. At the end
    // the line is hidden.
    runCountdown(text, city.collectTimeLeft(), {countdownIn(key), [text] { text->setVisible(false); }});
}

// The button waits for the clock, which then says that it is ready, or goes.
void WorldCityMenuUi::lockFor(const PanelPart& deed, const char* button, const char* clock, int64_t milliseconds, const char* readyKey)
{
    // The strings are kept as bare pointers until the countdown ends, so callers must pass
    // literals or other text that lives as long.
    const auto unlock = [deed, button, clock, readyKey] {
        deed.enabled(button, true);
        readyKey ? deed.text(clock, readyKey) : deed.visible(clock, false);
    };
    Node* text = deed.node(clock);
    // The button is locked only if there is a clock to run; a layout without that text leaves the
    // button as it was.
    if (text) deed.enabled(button, false);
    runCountdown(text, milliseconds, {.over = unlock});
}

void WorldCityMenuUi::updateMenuConquerMyView(Node* menu, WorldCityUi* city)
{
    const PanelPart content = contentOf(menu);
    // Both deeds are locked before the record is checked, so without data neither can be pressed.
    // Further down, the one that fits the relation gets its countdown.
    for (const char* deed : {"node_destory", "node_run"}) {
        content.part(deed).enabled("btn_1", false);
        content.part(deed).visible("txt_time", false);
    }
    if (!city || !city->isFortrssDataSet()) return;
    const msg::DFortress& record = *city->getFortressData();
    const bool held = record.relation() == FortressRelation::Held, ofLord = record.relation() == FortressRelation::Lord;
    // Both sums are made in 64 bits, so that large values from the record cannot overflow.
    const bool shared = int64_t{record.prestige()} + record.contribute() > 0;
    // The bar is seen from the player's side. As holder he gets the prestige itself, so 70 gives
    // 70; towards his lord he gets what the contribution leaves, so 30 gives 100 - 30 = 70. If
    // prestige and contribution add up to 0 or less, the bar is set to 0.
    const int32_t percent = held ? record.prestige() : ofLord ? saturated(100 - int64_t{record.contribute()}) : 0;
    content.fitted("txt_name", record.owner().name());
    content.format("txt_level", "common_lv_format", record.owner().level());
    DisplayUtil::SetSliderValue(content.node(), "node_bar.bar", shared ? percent : 0);
    content.plain("node_bar.txt_1", std::to_string(record.prestige()));
    content.plain("node_bar.txt_2", std::to_string(record.contribute()));
    showTribute(content, "world_conquer_countdown_1", *city);
    content.visible("btn_cancle", held);
    content.visible("btn_attack", !held);
    if (!held && !ofLord) return;

    content.text("txt_title_1", held ? "world_my_sub_base_title" : "world_my_lord_title");
    content.text("btn_cancle.txt_attack", "world_menu_giveup");
    content.visible("node_destory", held);
    content.visible("node_run", ofLord);
    // No ready text is passed, so the clock disappears when the button is unlocked.
    lockFor(content.part(held ? "node_destory" : "node_run"), "btn_1", "txt_time", city->fortressTimeLeft());
}

void WorldCityMenuUi::updateMenuInvasionStartView(Node* menu, WorldCityUi* city)
{
    if (!city || !city->isFortrssDataSet()) return;
    const PanelPart content = contentOf(menu);
    const msg::DFortress& record = *city->getFortressData();
    // The name is cleared when there is no owner, since a menu that is used again would otherwise
    // keep the last lord's name.
    content.fitted("txt_name", record.owner().id() ? LangManager::Instance()->getFormatStr("world_lord_name", record.owner().name()) : "");
    // The locks belong to a march that is under way from here; in another state the buttons are
    // left alone.
    if (record.invadestatus() != InvadeStatus::Outgoing) return;
    // Both deeds wait for the same time, but end with different words in place of the clock.
    lockFor(content.part("node_attack"), "btn_attack", "txt_1", city->fortressTimeLeft(), "world_invasion_btn_tip_1");
    lockFor(content.part("node_conquer"), "btn_conquer", "txt_1", city->fortressTimeLeft(), "world_invasion_btn_tip_2");
}

void WorldCityMenuUi::updateConquerResNode(Node* menu, int index, int32_t currency, int64_t perHour)
{
    showResourceRow(menu, index, currency, LangManager::Instance()->getFormatStr("world_res_per_hour", perHour));
}

void WorldCityMenuUi::showInvasionLordMenu()
{
    // There is no hideAll() here: the menu of the invaded city has to stay open, because
    // placeLordMenu() measures from it.
    Node* lord = menu(Kind::InvasionLord);
    if (!lord) return;
    lord->setVisible(true);
    const PanelPart content = contentOf(lord);
    if (const msg::DFortress* record = place() ? place()->getFortressData() : nullptr; record && record->owner().id() != 0) {
        content.fitted("txt_title_2", record->player().name());
        content.fitted("txt_name", record->owner().name());
    }
    placeLordMenu();
    showCost(content, "node_attack.txt_res", costOf(&ConfAttackCost::intrusionConquerCost));
    sendLuaViewUpdate(Kind::InvasionLord);
}

// On the side that has more room.
void WorldCityMenuUi::placeLordMenu()
{
    Node *start = made(Kind::InvasionStart), *lord = made(Kind::InvasionLord);
    const Node *startSize = DisplayUtil::findOptional(start, "size"), *lordSize = DisplayUtil::findOptional(lord, "size");
    Node *startContent = DisplayUtil::findOptional(start, "node_content"), *lordContent = DisplayUtil::findOptional(lord, "node_content");
    if (!startSize || !lordSize || !startContent || !lordContent) return;
    // Half of both widths is the distance at which two centred menus touch. Widths of 300 and 200
    // give 250: a city menu left of or at the middle of the design width gets the lord's menu 250
    // to its right, otherwise 250 to its left. If one of the four parts is not found, nothing is
    // moved.
    const float apart = (startSize->contentSize().width + lordSize->contentSize().width) / 2;
    Vec2 at = startContent->position();
    at.x += at.x <= ViewSizeManager::Instance()->halfDesignWidth ? apart : -apart;
    // The point is in the city menu's coordinates and has to go through world coordinates to fit
    // the lord's menu.
    lordContent->setPosition(lord->toNode(start->toWorld(at)));
}

void WorldCityMenuUi::showWorldConquerTips(Node* at)
{
    if (!at) return;
    // The cast gives null when no module was opened or it is of another type, and then nothing is
    // placed.
    if (auto* tips = dynamic_cast<WorldConquerTips*>(ModuleManager::Instance()->showModule(ModuleId::WorldConquerTips)))
        tips->setContentPos(at);
}

// ---- Marches

void WorldCityMenuUi::showSpeedUpMenu(WorldCityUi* city, Node*, const Vec2& position)
{
    if (!city) return;
    const engine::RefPtr<Object> held = this;
    setCity(city);
    hideAll();
    // A march whose time is over has nothing to speed up or watch, so the panel goes before a menu
    // is made.
    if (city->isFortrssDataSet() && city->fortressTimeLeft() == 0) return remove();
    // The player's own outgoing march can be sped up; other marches can just be viewed.
    const Kind kind = city->getFortressData()->invadestatus() == InvadeStatus::Outgoing ? Kind::SpeedUp : Kind::PlaneView;
    if (Node* layout = menu(kind); layout && kind == Kind::SpeedUp) {
        ItemUtil::Items items;
        // With speed-up items in hand, the block node_2 takes the place of the single button.
        const bool hasItems = ItemUtil::getWorldSpeedUpItems(items) && !items.empty();
        contentOf(layout).visible("node_2", hasItems);
        contentOf(layout).visible("btn_speed", !hasItems);
    }
    updateSpeedUpView(made(kind), city);
    placeMenu(made(kind), position);
    // updateSpeedUpView() has reported already, but before the menu was placed; this report
    // follows the placing.
    reportMarchMenus();
    show();
}

void WorldCityMenuUi::updateSpeedUpView(Node* menu, WorldCityUi* city)
{
    // The scripts get their report even when there is nothing to fill.
    if (!menu || !city || !city->isFortrssDataSet()) return reportMarchMenus();
    if (city->fortressTimeLeft() == 0) return remove();
    const PanelPart content = contentOf(menu);
    // Runs for the countdown's text and brings the price down along with the time. 125000 ms are
    // 125 s, shown as "02:05" and priced for 125 s. Minutes do not turn into hours: 3725 s give
    // "62:05". Price texts are looked up as optional, so a layout may have one, both or neither.
    const auto words = [content](int64_t milliseconds) {
        const int32_t seconds = saturated(milliseconds / 1000);
        const std::string price = std::to_string(CurrencyModel::Instance()->worldSpeedDiamond(seconds));
        for (const char* path : {"btn_speed.txt_dimon", "node_2.btn_speed_1.txt_dimon"})
            if (Node* text = content.optional(path)) DisplayUtil::SetTextString(text, price);
        return engine::format("%02d:%02d", seconds / 60, seconds % 60);
    };
    runCountdown(content.node("txt_1.txt_time"), city->fortressTimeLeft(), {words, [this] { remove(); }});
    reportMarchMenus();
}

void WorldCityMenuUi::reportMarchMenus()
{
    // Two script calls follow each other, and the first may release the panel.
    const engine::RefPtr<Object> held = this;
    sendLuaViewUpdate(Kind::SpeedUp);
    sendLuaViewUpdate(Kind::PlaneView);
}

void WorldCityMenuUi::showInvasionReportMenu(int32_t, const Vec2& position)
{
    setCity(city()); // news of the march may close it, but bring no other menu back
    hideAll();
    placeMenu(menu(Kind::InvasionReport), position);
    show();
}

// ---- Clouds

void WorldCityMenuUi::showCloudMenu(int32_t cloudId, int32_t cost, const Vec2& position)
{
    constexpr int32_t kLongestCost = 99999;
    const engine::RefPtr<Object> held = this;
    // Kept so that CloudsOpened can be matched against this menu.
    m_cloudId = cloudId;
    // A cloud belongs to no city, so the former place is dropped and its news no longer touches
    // this panel.
    setCity(nullptr);
    hideAll();
    if (Node* layout = menu(Kind::Cloud)) {
        showCost(contentOf(layout), "node_attack.txt_res", cost);
        // Long prices are cut to whole thousands: 99999 stays as it is, 123456 becomes "123k".
        // This must follow showCost(), whose text it replaces.
        if (cost > kLongestCost) contentOf(layout).plain("node_attack.txt_res", engine::format("%dk", cost / 1000));
        placeMenu(layout, position);
    }
    // The scripts get the full price, not the shortened one: cloud 12 at 123456 is sent as
    // "12|123456".
    sendLuaViewUpdate(Kind::Cloud, engine::format("%d|%d", cloudId, cost));
    show();
}

void WorldCityMenuUi::showCloudTipMenu(int32_t cloudId, int32_t radarLevel, const Vec2& position)
{
    const engine::RefPtr<Object> held = this;
    m_cloudId = cloudId;
    // As with the cloud menu, no city is left set. This tip does not react to CloudsOpened, which
    // looks for Kind::Cloud.
    setCity(nullptr);
    hideAll();
    if (Node* layout = menu(Kind::CloudTip)) {
        contentOf(layout).format("txt_res", "world_tips_open_cloud_level_limit", radarLevel);
        placeMenu(layout, position);
    }
    sendLuaViewUpdate(Kind::CloudTip);
    show();
}

// ---- Scripts

using Menus = WorldCityMenuUi;

// Registration happens while this static is initialised, so nothing has to call it. The lambdas
// with optional parameters accept the sender or touch kind that a script may pass and drop it.
// Renaming a string here breaks the scripts that use it.
static const auto binding =
    withLuaFunctions(engine::ScriptClass<Menus>("varnworld", "varn.WorldCityMenuUi"))
        .base<BaseUIModule>()
        .constructor()
        .fn<[] { return Menus::create(); }>("create")
        .fn<&Menus::adjustPosition>("adjustPosition")
        .fn<&Menus::attackEvent>("attackEvent")
        .fn<&Menus::conquerEvent>("conquerEvent")
        .fn<&Menus::revoltEvent>("revoltEvent")
        .fn<&Menus::getCloudMenu>("getCloudMenu")
        .fn<&Menus::getMenu>("getMenu")
        .fn<&Menus::getMenuByType>("getMenuByType")
        .fn<[](Menus& self) { self.hideAll(); }>("hideAll")
        .fn<[](Menus& self, std::optional<engine::Node*>, std::optional<int>) { self.onTouch(); }>("onTouch")
        .fn<[](Menus& self, std::optional<engine::Node*>) { self.onBtnSpeedUp(); }>("onBtnSpeedUp")
        .fn<[](Menus& self, std::optional<engine::Node*>) { self.onBtnItemSpeedUp(); }>("onBtnItemSpeedUp")
        .fn<[](Menus& self, engine::Widget& sender) { self.onBtnCloud(&sender); }>("onBtnCloud")
        .fn<&Menus::showByType>("showByType")
        .fn<&Menus::showCloudMenu>("showCloudMenu")
        .fn<&Menus::showCloudTipMenu>("showCloudTipMenu")
        .fn<&Menus::showInvasionLordMenu>("showInvasionLordMenu")
        .fn<&Menus::showInvasionReportMenu>("showInvasionReportMenu")
        .fn<&Menus::showSpeedUpMenu>("showSpeedUpMenu")
        .fn<&Menus::showWorldConquerTips>("showWorldConquerTips")
        .fn<&Menus::updateConquerResNode>("updateConquerResNode")
        .fn<&Menus::updateMenuConquerMyView>("updateMenuConquerMyView")
        .fn<&Menus::updateMenuInvasionStartView>("updateMenuInvasionStartView")
        .fn<&Menus::updateSpeedUpView>("updateSpeedUpView");

} // namespace varn
