// What opens over the map. Places, clouds and marches ask for their menus by events, and so do the rows of the reports.
#include "engine/base/Log.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/WorldModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/world/WorldEvents.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/hud/WorldModuleUi.h"
#include "game/world/hud/WorldQueueTipModule.h"
#include "game/world/menus/WorldCityMenuUi.h"
#include "game/world/menus/WorldResCityMenuUi.h"
#include "game/world/reports/WorldReportMenuUi.h"
#include "game/world/reports/WorldReportUi.h"
#include "game/world/scene/WorldMap.h"
#include "game/world/scene/WorldModule.h"

#include <shared.pb.h>
#include <world.pb.h>

namespace varn {

namespace {

// Null passes straight through, so a caller can hand in the result of a failed create() or cast
// and test just the pointer that comes back.
template <class Child>
Child* addHidden(engine::Node* parent, Child* child, const char* name)
{
    if (!child) return nullptr;
    child->setName(name);
    child->setVisible(false);
    DisplayUtil::AddChild(parent, child);
    return child;
}

// The scripts answer the event with a node. An answer of another type fails the dynamic_cast and
// becomes null, so it is logged and returned like a missing one.
template <class Menu>
Menu* addScriptsMenu(engine::Node* parent, const char* name)
{
    auto* answer = ScriptEventManager::Instance()->dispatchEventCallback("LUA_CREATE_NODE", {{"nodeName", std::string(name)}});
    Menu* menu = addHidden(parent, dynamic_cast<Menu*>(answer), name);
    if (!menu) engine::log("[WorldModuleUi] create %s node of  failed!!!", name);
    return menu;
}

// Low on the screen and beside the list of reports, so that a menu has room above it.
void bringIntoView(WorldMap& map, const WorldCityUi& city, std::function<void()> arrived)
{
    constexpr engine::Vec2 kOffset{-120, 250};
    map.clearCenterOffset();
    map.setPosTo(city.getPosNode(), kOffset, true, std::move(arrived));
}

// Players move: the report of a fight with one is shown where he lives now.
WorldCityUi* placeOf(const WorldMap& map, const msg::DBattleReport& report)
{
    WorldCityUi* place = map.getCityUiById(report.fortressid());
    if (!place || !ReportSubType::isWithPlayer(report.subtype())) return place;
    const WorldModel& world = *WorldModel::Instance();
    int32_t home = 0;
    // The opponent is looked up by name, because the report's fortress id says where the fight
    // was. An id of 0 means that no fortress bears the name.
    for (const auto& [id, fortress] : world.getFortresses())
        if (fortress->has_player() && fortress->player().name() == world.getReportTargetName()) home = id;
    // Falls back to the place of the fight when he is not found or his home has no view on the
    // map.
    return home > 0 && map.getCityUiById(home) ? map.getCityUiById(home) : place;
}

} // namespace

WorldCityMenuUi* WorldModuleUi::getCityMenu() const { return m_cityMenu; }
WorldResCityMenuUi* WorldModuleUi::getResCityMenu() const { return m_resourceMenu; }

// Stops at the first menu that can't be made. The members after it stay unset, so the other
// methods test these pointers before use.
bool WorldModuleUi::addMenus()
{
    m_cityMenu = addScriptsMenu<WorldCityMenuUi>(this, "WorldCityMenuUi");
    if (!m_cityMenu) return false;
    // This panel hangs from the top layer and not from this node, so hiding this node does not
    // hide it; setVisible() closes it through closeMenus().
    m_resourceMenu = addScriptsMenu<WorldResCityMenuUi>(LayerManager::TopLayer(), "WorldResCityMenuUi");
    if (!m_resourceMenu) return false;
    m_queueTip = addHidden(this, WorldQueueTipModule::create(), "WorldQueueTipModule");
    if (!m_queueTip) engine::log("[WorldModuleUi] create m_pQueueTip node of failed!!!");
    return m_queueTip != nullptr;
}

// Made at the first call and kept. If creation fails, the pointer stays null and the next call
// tries again.
void WorldModuleUi::initReportUi()
{
    constexpr float kNotch = 50;
    if (m_reportList) return;
    m_reportList = addHidden(this, WorldReportUi::create(), "WorldReportUi");
    if (m_reportList) m_reportList->setPositionX(ViewSizeManager::Instance()->isSpecialScreen() ? kNotch : 0);
}

void WorldModuleUi::initReportMenu()
{
    if (!m_reportMenu) m_reportMenu = addHidden(this, WorldReportMenuUi::create(), "WorldReportMenuUi");
}

void WorldModuleUi::listenToMap()
{
    listen(Event::CityMenuAsked, [this](WorldCityUi* city, float x, float y) {
        if (WorldCityMenuUi* menu = turnToCityMenu()) menu->showByType(city, {x, y});
    });
    listen(Event::ResourceMenuAsked, [this](WorldCityUi* city, float x, float y) {
        // The same guard and the same closing as in turnToCityMenu(), written out because that one
        // hands back the other panel.
        if (!m_resourceMenu || !isVisible()) return;
        closeMenus();
        m_resourceMenu->showByType(city, {x, y});
    });
    listen(Event::CloudUnlockAsked, [this](int32_t cloud, int32_t cost, float x, float y) {
        if (WorldCityMenuUi* menu = turnToCityMenu()) menu->showCloudMenu(cloud, cost, {x, y});
    });
    listen(Event::CloudTipAsked, [this](int32_t cloud, int32_t level, float x, float y) {
        if (WorldCityMenuUi* menu = turnToCityMenu()) menu->showCloudTipMenu(cloud, level, {x, y});
    });
    listen(Event::MarchMenuAsked, [this](WorldCityUi* city, PlaneActorAnimation*, float x, float y) {
        if (WorldCityMenuUi* menu = turnToCityMenu()) menu->showSpeedUpMenu(city, nullptr, {x, y});
    });
    listen(Event::ReportOnMapAsked, &WorldModuleUi::showReportOnMap);
    listen(Event::FortressFocused, &WorldModuleUi::focusCity);
}

// Panels that are already hidden are passed over, since MapMenuPanel::remove() would announce
// WorldMenusClosed for them once more.
void WorldModuleUi::closeMenus()
{
    if (m_cityMenu && m_cityMenu->isVisible()) m_cityMenu->onTouch();
    if (m_resourceMenu && m_resourceMenu->isVisible()) m_resourceMenu->onTouch();
    if (m_reportMenu) m_reportMenu->remove();
}

// Null means that the request is dropped: the menu was not made or this module is hidden.
// Otherwise the open menus are closed first, so the caller starts from a closed panel.
WorldCityMenuUi* WorldModuleUi::turnToCityMenu()
{
    if (!m_cityMenu || !isVisible()) return nullptr;
    closeMenus();
    return m_cityMenu;
}

bool WorldModuleUi::leavesRoomForChat() const
{
    const auto covers = [](const MapMenuPanel* menus) { return menus && menus->reachesLowerEdge(); };
    return !m_chatHidden && !covers(m_cityMenu) && !covers(m_resourceMenu);
}

void WorldModuleUi::setVisible(bool visible)
{
    PanelModule::setVisible(visible);
    // exchange() stores the new value and yields the old one, so the rest runs on a change from
    // shown to hidden. A second setVisible(false) in a row ends here.
    if (!std::exchange(m_following, visible) || visible) return;
    closeMenus();
    if (m_queueTip) m_queueTip->remove();
    // Sent even when no menu was open, a case in which closeMenus() may announce nothing.
    ResponderManager::dispatch(Event::WorldMenusClosed);
}

void WorldModuleUi::showReportOnMap(int64_t reportId)
{
    closeMenus();
    const msg::DBattleReport* report = WorldModel::Instance()->getBattleReport(reportId);
    WorldMap* map = WorldModule::map();
    const WorldCityUi* place = report && map ? placeOf(*map, *report) : nullptr;
    if (!place) return;
    initReportMenu();
    if (!m_reportMenu) return;
    // Filled before the camera moves and shown on arrival, so the menu does not appear while the
    // map is still sliding.
    m_reportMenu->setData(BattleReportData(report), place->getPosNode());
    bringIntoView(*map, *place, [menu = m_reportMenu] {
        if (menu) menu->show();
    });
}

void WorldModuleUi::focusCity(int32_t cityId)
{
    closeMenus();
    WorldMap* map = WorldModule::map();
    // Held weakly, as the city's view may be gone by the time the camera arrives.
    const engine::WeakPtr<WorldCityUi> city = map ? map->getCityUiById(cityId) : nullptr;
    if (!city) return;
    bringIntoView(*map, *city, [city] {
        const engine::Node* place = city ? city->getPosNode() : nullptr;
        if (!place || !place->parent()) return;
        // Worked out on arrival, because the move changes where the place stands on the screen.
        // The event then takes the same way as any other CityMenuAsked, through listenToMap().
        const engine::Vec2 point = place->parent()->toWorld(place->position());
        ResponderManager::dispatch(Event::CityMenuAsked, city.get(), point.x, point.y);
    });
}

} // namespace varn
