/*
 * Builds, places, refreshes and closes the menus that point at a place on the world map.
 * makeMenu() loads and wires a layout once, placeMenu() puts it at the tapped point, and setCity()
 * records the place with a snapshot of its state. News of the place reaches handleResponder(),
 * which schedules followCity(); that compares the snapshot with the present state and either
 * closes the panel or fills the menu anew. forThisPlace() uses the same comparison for deeds that
 * wait for an answer to a question.
 */
#include "game/world/menus/MapMenuPanel.h"

#include "engine/base/Log.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/ui/UiEvents.h"
#include "game/world/WorldEvents.h"
#include "game/world/city/WorldCityUi.h"

#include <world.pb.h>

namespace varn {

namespace {

constexpr const char* kFollow = "followCity";

// What decides which menu a place has, and whom its buttons mean.
std::vector<int64_t> stateOf(const WorldCityUi* city)
{
    // An empty list differs from the seven values of a real place, so a view that has vanished
    // counts as a change.
    if (!city) return {};
    // A record without a player or an owner reads as id 0 there, protobuf's default, so gaining or
    // losing one changes the list.
    const msg::DFortress& record = *city->getFortressData();
    return {record.id(),
            record.type(),
            record.invadestatus(),
            record.player().id(),
            record.owner().id(),
            static_cast<int64_t>(city->getCityMenuType()),
            static_cast<int64_t>(city->getResMenuType())};
}

// The pointer moves the other way, and so stays at the place as far as the menu reaches.
void keepBetweenSides(engine::Node& content, engine::Node* pointer, float width)
{
    constexpr float kCorner = 24;
    const float half = width / 2, window = ViewSizeManager::Instance()->designWidth;
    const float wanted = content.position().x;
    // In a window 1000 wide, a menu 400 wide has its centre kept from 200 to 800. A wanted x of
    // 100 becomes 200.
    const float x = wanted < half ? half : std::min(wanted, window - half);
    content.setPositionX(x);
    if (!pointer) return;
    const float pointed = MapMenuPanel::defaultArrowX + wanted - x;
    // The pointer is shifted by what the menu was moved: wanted 100 and x 200 give 100 to the left
    // of its default. It stops 24 short of the menu's edge, so with a default of 0 and a half
    // width of 200 it goes no further than -176.
    pointer->setPositionX(wanted < x ? std::max(pointed, kCorner - half) : wanted > x ? std::min(pointed, half - kCorner) : pointed);
}

} // namespace

bool MapMenuPanel::init()
{
    if (!BaseUIModule::init()) return false;
    addOneTouchEvent();
    return true;
}

void MapMenuPanel::show()
{
    setVisible(true);
    ResponderManager::add(this);
}

void MapMenuPanel::remove()
{
    hideAll();
    setVisible(false);
    ResponderManager::dispatch(Event::WorldMenusClosed);
}

// The menus stay in m_menus, merely hidden, so makeMenu() finds them again with their buttons
// bound.
void MapMenuPanel::hideAll()
{
    stopCountdowns();
    unschedule(kFollow);
    for (const auto& [kind, menu] : m_menus)
        if (menu) menu->setVisible(false);
}

// ---- Events

void MapMenuPanel::listResponder()
{
    m_ids = {Event::WorldCloseAsked, Event::BattleOrWorldLeft, Event::FortressChanged, Event::BaseFortressChanged};
}

void MapMenuPanel::handleResponder(int id, const EventArgs& args)
{
    // The place's view hears the news after this panel may.
    const auto followSoon = [this] { scheduleOnce([this](float) { followCity(); }, 0, kFollow); };
    switch (id) {
    case Event::WorldCloseAsked:
    case Event::BattleOrWorldLeft: // also when the world makes room for a view
        // A hidden panel has nothing to close, and onTouch() would announce a closing that did not
        // happen; its countdowns are still stopped.
        isVisible() ? onTouch() : stopCountdowns();
        break;
    case Event::FortressChanged:
        if (const msg::DFortress* news = args.get(Event::FortressChanged); news && m_city && news->id() == m_city->getFortressData()->id())
            followSoon();
        break;
    case Event::BaseFortressChanged:
        // This news is not compared by id: it concerns the menu just when the place is the
        // player's own.
        if (m_city && m_city->isMySelf()) followSoon();
        break;
    }
}

void MapMenuPanel::followCity()
{
    if (!isVisible()) return;
    if (!m_city || stateOf(m_city) != m_cityState) return remove();
    // Called through a copy, because the function may call setCity(), which replaces m_again while
    // it is still running.
    if (const auto again = m_again) again();
}

// ---- Menus

engine::Node* MapMenuPanel::madeMenu(int kind) const
{
    const auto found = m_menus.find(kind);
    return found == m_menus.end() ? nullptr : found->second.get();
}

// An existing menu is returned before `wire` is reached, so its buttons are bound once. Handlers
// must therefore look up the place when they run and not keep the one of the first opening.
engine::Node* MapMenuPanel::makeMenu(int kind, const char* layout, const Wiring& wire)
{
    if (engine::Node* menu = madeMenu(kind)) return menu;
    engine::Node* menu = DisplayUtil::CsbnodeByName(layout);
    if (!menu) {
        engine::log("[%s] create %s node of failed!!!", m_name, layout);
        return nullptr;
    }
    // The map holds the menu weakly; it lives as a child of this panel. If it is gone, madeMenu()
    // gives null and the layout is loaded again.
    m_menus[kind] = menu;
    menu->setVisible(false);
    addChild(menu);
    DisplayUtil::setSwallowTouches(menu, "panel_close_self", false);
    if (wire) wire(contentOf(menu));
    return menu;
}

void MapMenuPanel::placeMenu(engine::Node* menu, const engine::Vec2& worldPoint)
{
    if (!menu) return;
    adjustPosition(menu, worldPoint);
    menu->setVisible(true);
}

bool MapMenuPanel::reachesLowerEdge() const
{
    constexpr float kChatBarTop = 90;
    return std::ranges::any_of(m_menus, [](const auto& entry) {
        engine::Node* menu = entry.second;
        // A menu counts when it is visible and has both "node_content" and "size"; without them
        // its lower edge can't be told.
        const engine::Node *content = menu && menu->isVisible() ? DisplayUtil::findOptional(menu, "node_content") : nullptr,
                           *size = content ? DisplayUtil::findOptional(menu, "size") : nullptr;
        return size && content->toWorld(size->position()).y < kChatBarTop;
    });
}

void MapMenuPanel::adjustPosition(engine::Node* menu, const engine::Vec2& worldPoint)
{
    constexpr float kOverhang = 20, kGapBelow = 33;
    engine::Node* content = DisplayUtil::findOptional(menu, "node_content");
    if (!content) return;
    engine::Vec2 at = content->parent()->toNode(worldPoint);
    const engine::Node* size = DisplayUtil::GetChildByName(menu, "size");
    // How far the menu's top lies above the origin of its content. Without a "size" node the menu
    // stays above the point and is not kept between the sides.
    const float reach = size ? size->position().y + size->contentSize().height : 0;
    // With "size" at y 30 and 300 high, reach is 330. For a point at 500 in a window 750 high, 500
    // + 330 - 20 = 810 is too much, so the menu goes to 500 - 363 = 137 and its top ends at 467,
    // 33 under the point.
    const bool below = size && at.y + reach - kOverhang > ViewSizeManager::Instance()->designHeight;
    if (below) at.y -= kGapBelow + reach;
    content->setPosition(at);
    DisplayUtil::SetNodeVisible(content, "world_dialog_line", !below);
    DisplayUtil::SetNodeVisible(content, "world_dialog_line_up", below);
    engine::Node* pointer = DisplayUtil::GetChildByName(content, below ? "world_dialog_line_up" : "world_dialog_line");
    if (size) keepBetweenSides(*content, pointer, size->contentSize().width);
}

// ---- The place

void MapMenuPanel::setCity(WorldCityUi* city, std::function<void()> again)
{
    m_city = city;
    // The snapshot is taken here, so setCity() has to be called again whenever the menu is filled
    // for a changed place, or the next news closes it.
    m_cityState = stateOf(city);
    m_again = std::move(again);
}

WorldCityUi* MapMenuPanel::city() const { return m_city; }
WorldCityUi* MapMenuPanel::place() const { return m_city && m_city->getConfData() && m_city->isFortrssDataSet() ? city() : nullptr; }

std::function<void()> MapMenuPanel::forThisPlace(std::function<void()> deed)
{
    // The state is captured when the question is asked and compared when it is answered. A null
    // place passes both tests, so a deed that dereferences place() needs its caller to check for
    // one first.
    return [menus = engine::WeakPtr(this), city = m_city, state = stateOf(m_city), deed = std::move(deed)] {
        if (!menus) return;
        if (stateOf(city) != state) return notify("world_change_player_title");
        // The panel has moved on to another place: it is closed and turned back, because the deed
        // reads place() and placeId().
        if (menus->m_city != city) {
            menus->remove();
            menus->setCity(city);
        }
        deed();
    };
}

int64_t MapMenuPanel::placeId() const { return place() ? place()->getFortressData()->id() : 0; }

void MapMenuPanel::closeAfter(RunningTime WorldModel::Times::* wait, BaseUIModule* question) const
{
    const auto left = [id = static_cast<int32_t>(placeId()), wait] { return (WorldModel::Instance()->timesAt(id).*wait).left(); };
    // Fails when the wait is over and also when it has grown, which means a new one. Asked at
    // 60000, it holds at 40000 but not at 0 or at 90000.
    askOnlyWhile([left, asked = left()] { return left() > 0 && left() <= asked; }, question);
}

// ---- Filling

void MapMenuPanel::runCountdown(engine::Node* text, int64_t milliseconds, CountdownStyle style)
{
    if (!text) return;
    text->setVisible(true);
    m_countdowns.emplace_back(text);
    countDown(text, milliseconds, std::move(style));
}

void MapMenuPanel::stopCountdowns()
{
    // The list is emptied as the loop takes it over, so a later call does not stop the same texts
    // again.
    for (const auto& text : std::exchange(m_countdowns, {})) stopCountDown(text);
}

void MapMenuPanel::showCost(const PanelPart& content, const std::string& path, int64_t cost, int32_t currency)
{
    content.plain(path, std::to_string(cost));
    content.color(path, amountColor(PlayerModel::Instance()->isCurrencyEnough(currency, cost)));
}

void MapMenuPanel::showResourceRow(engine::Node* menu, int index, int32_t currency, const std::string& words)
{
    const PanelPart content = contentOf(menu);
    const std::string row = engine::format("node_res_%d", index);
    content.visible(row, true);
    MainCityModel::setupResIcon(content.node(), row + ".img_res", currency);
    content.plain(row + ".txt_res", words);
}

} // namespace varn
