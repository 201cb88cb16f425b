/*
 * Turns a record and a row into a layout under the place's node in the map, and taps on it into
 * requests for a menu. A feed by setData drops the old march, copies the record, writes its kind
 * into the row, loads the layout for that kind and then fills it, in this order, as each step uses
 * the one before. The own base comes in by setNodeSelf and setSelfData instead and has no row.
 * Marches are drawn between a place and the own base, which is found through the map. The
 * selection decides which events the view listens for.
 */
#include "game/world/city/WorldCityUi.h"

#include "engine/base/Format.h"
#include "game/config/ConfFortress.h"
#include "game/config/ConfWorldIcon.h"
#include "game/config/ModuleId.h"
#include "game/core/base/StringUtil.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelPart.h"
#include "game/ui/UiEvents.h"
#include "game/world/MapTap.h"
#include "game/world/WorldEvents.h"
#include "game/world/city/WorldPathNode.h"
#include "game/world/hud/WorldModuleUi.h"
#include "game/world/menus/CityUITipModule.h"
#include "game/world/scene/WorldMap.h"

#include <world.pb.h>

namespace varn {

namespace {

constexpr const char* CSDWorldCityUi = "csd/world/world_city_ui_%d.csb";

// This changes the shared row in the table, so whoever reads that row later sees the new type and
// icon. The icon is derived from the kind's own row and not from its last value, so repeated calls
// do not pile up suffixes. A kind without an icon row keeps the old icon.
void applyKind(ConfFortress& row, int32_t kind)
{
    row.type = kind;
    if (const auto* icon = rowOf<ConfWorldIcon>(kind)) row.icon = row.isWater ? WorldCityUi::getWaterIconName(icon->icon1) : icon->icon1;
}

} // namespace

// The pointer leads into the table itself, so changes through it last. A look-up by find adds no
// empty row for an unknown key.
ConfFortress* fortressRow(int32_t sn)
{
    const auto it = ConfFortress::m_rows.find(sn);
    return it == ConfFortress::m_rows.end() ? nullptr : &it->second;
}

// Both stand here and not in the header, where the messages are only declared: unique_ptr needs
// the full type to delete one.
WorldCityUi::WorldCityUi() : m_record(std::make_unique<msg::DFortress>()) {}
WorldCityUi::~WorldCityUi() = default;

// "tower.png" becomes "tower_red.png", and with the next function "tower_1.png".
std::string WorldCityUi::getRedIconName(const std::string& icon) { return StringUtil::Replace(icon, ".png", "_red.png"); }
std::string WorldCityUi::getWaterIconName(const std::string& icon) { return StringUtil::Replace(icon, ".png", "_1.png"); }

// It dereferences the layout, so callers check m_node first.
PanelPart WorldCityUi::view() const { return {*m_node, m_node}; }

// The plinth's position is relative to its parent, so the parent converts it. Without a layout or
// a plinth the result is the origin.
engine::Vec2 WorldCityUi::getCenterWorldPos() const
{
    const engine::Node* plinth = m_node ? view().node("img_bottom") : nullptr;
    return plinth ? plinth->parent()->toWorld(plinth->position()) : engine::Vec2();
}

// ---- Feeding; WorldCityLook.cpp fills the layout

void WorldCityUi::setNodeSelf(engine::Node* node)
{
    m_isSelf = true;
    // Named with its class, the call skips a delegate's override, so no script hears of it.
    WorldCityUi::clearPath();
    m_posNode = node;
    m_row = nullptr;
    if (!node) return;
    node->setVisible(true);
    // The own base has the layout of a city. Once there it is kept, whatever is fed later.
    if (!m_node) loadLayout(FortressType::City);
    if (m_node) {
        view().visible("txt_time", false);
        view().plain("txt_time", "");
        view().image("img_base", "world_base_myself.png");
    }
    ResponderManager::add(this);
}

void WorldCityUi::setNodeData(engine::Node* node, const msg::DFortress* record, ConfFortress* row)
{
    m_isSelf = false;
    // The node must be known before setData, which hangs the layout under it.
    m_posNode = node;
    if (node) node->setVisible(true);
    setData(record, row);
    ResponderManager::add(this);
}

void WorldCityUi::setData(const msg::DFortress* record, ConfFortress* row)
{
    m_isSelf = false;
    // This is asked before clearPath, which removes the plane together with its mark. If showKind
    // draws a new march, the new plane gets the mark back below.
    const bool planeSelected = m_path && m_path->isSelected();
    clearPath();
    const bool newTimer = store(record);
    // The kind goes into the row before loadLayout reads the type from there; the other way round
    // the layout would be that of the old kind.
    if (record && record->has_type() && row) applyKind(*row, record->type());
    m_row = row;
    if (row && m_posNode) loadLayout(row->type);
    if (!m_node) return;

    m_node->setVisible(isFortrssDataSet() && row);
    if (m_node->isVisible()) {
        showBasics();
        showKind();
        if (planeSelected && m_path) m_path->setSelected(true);
    }
    // The event comes last, so that listeners find the view already renewed.
    if (record && newTimer) ResponderManager::dispatch(Event::CityTimersChanged, m_record->id());
}

// The map gives every record again whenever one has changed.
bool WorldCityUi::store(const msg::DFortress* record)
{
    // Only the id and the two starting times are compared, not the record's content. The same
    // record told again with the same times gives false, and no event goes out.
    const auto told = [this] { return std::tuple(m_fortressId, m_times.left.toldAt(), m_times.collect.toldAt()); };
    const auto before = told();
    m_fortressId = record ? record->id() : 0;
    m_times = WorldModel::Instance()->timesAt(m_fortressId);
    if (record) *m_record = *record;
    return told() != before;
}

// The layout bears the name of its file.
void WorldCityUi::loadLayout(int32_t kind)
{
    const std::string path = engine::format(CSDWorldCityUi, kind);
    // A layout of the same kind is kept and merely refilled. Otherwise the old one goes, or,
    // before the first, whatever the map's layout holds under the node.
    if (m_node && m_node->name() == path) return;
    if (m_node) m_node->removeFromParent();
    else m_posNode->removeAllChildren();
    m_node = DisplayUtil::CsbnodeByName(path);
    if (!m_node) return;
    m_node->setPosition({});
    m_node->setVisible(true);
    m_posNode->addChild(m_node, -1, path); // below the blast of the battle that has changed it
    bindMapButton(view().node("btn_1"), *this, &WorldCityUi::onBtnShow);
    bindMapButton(view().optional("btn_time"), *this, &WorldCityUi::onBtnTimeShow);
}

void WorldCityUi::show()
{
    if (m_node) m_node->setVisible(true);
    ResponderManager::add(this);
}

void WorldCityUi::hide()
{
    if (m_node) m_node->setVisible(false);
}

// ---- The march

void WorldCityUi::showInvasionStatus()
{
    if (m_node) view().visible("node_invasion", true);
}

void WorldCityUi::clearPath()
{
    if (m_path) m_path->removeFromParent();
    m_path = nullptr;
}

void WorldCityUi::setupPath()
{
    const WorldMap* map = WorldMap::of(m_posNode);
    WorldCityUi* home = map ? map->getMyCityUi() : nullptr;
    if (!isFortrssDataSet() || !home) return;
    const bool outgoing = m_record->invadestatus() == InvadeStatus::Outgoing;
    // An incoming march is marked on the own base, as it is the one under attack.
    if (!outgoing) home->showInvasionStatus();

    WorldCityUi::clearPath();
    engine::Node* layer = map->getNodeCover();
    WorldPathNode* path = layer ? WorldPathNode::create() : nullptr;
    if (!path) return;
    m_path = path;
    layer->addChild(path);
    // The path lies in another layer than the place, so the place's origin goes through world
    // coordinates. This comes before setData, which converts both ends into the path's own space.
    path->setPosition(layer->toNode(m_posNode->toWorld({})));
    if (outgoing) path->setData(home, this);
    else path->setData(this, home);
}

// ---- Taps

void WorldCityUi::onBtnShow(engine::Node* sender)
{
    if (m_node && isMapTap(sender)) doBtnShow();
}

void WorldCityUi::doBtnShow()
{
    // First, for that takes every mark away.
    if (WorldModuleUi* overlay = WorldModuleUi::shown()) overlay->closeMenus();
    if (!m_posNode) return;
    const engine::Vec2 at = m_posNode->toWorld({});
    // The own base is not selected. Its second event makes planes that have landed abroad show
    // their lines again for a while.
    if (m_isSelf) {
        ResponderManager::dispatch(Event::CityMenuAsked, this, at.x, at.y);
        ResponderManager::dispatch(Event::CityViewTapped);
        return;
    }
    if (!isFortrssDataSet() || !m_row) return;
    // The mark is set after closeMenus, whose closing of the menus would otherwise take it away
    // again.
    setSelected(true);
    const bool hasResourceMenu = m_row->type == FortressType::Site || m_row->type == FortressType::ResourcePoint ||
                                 m_row->type == FortressType::ResourceLand || m_row->type == FortressType::LimitedPoint;
    ResponderManager::dispatch(hasResourceMenu ? Event::ResourceMenuAsked : Event::CityMenuAsked, this, at.x, at.y);
}

void WorldCityUi::onBtnTimeShow(engine::Node* sender)
{
    const engine::Node* time = m_node ? view().optional("txt_time") : nullptr;
    engine::Node* overlay = ModuleManager::Instance()->getModule(ModuleId::WorldUi);
    if (!time || !time->isVisible() || !overlay || !isMapTap(sender)) return;
    if (auto* tip = TouchPopup::open<CityUITipModule>(*overlay, m_node->toWorld({}))) tip->updateView(m_record->invadestatus());
}

void WorldCityUi::setSelected(bool selected)
{
    m_selected = selected;
    // For the own base this picture is a fixed plate and not a mark, so it is left alone.
    if (m_node && !m_isSelf) view().visible("img_bottom", selected);
    // The list of events depends on the mark, so the view is taken out, its list emptied, and then
    // entered anew.
    ResponderManager::remove(this);
    m_ids.clear();
    ResponderManager::add(this);
}

void WorldCityUi::listResponder()
{
    if (m_selected) listResponderSelected();
    else m_ids = {Event::WorldCloseAsked};
}

void WorldCityUi::listResponderSelected() { m_ids = {Event::WorldCloseAsked, Event::WorldMenusClosed}; }

void WorldCityUi::handleResponder(int id, const EventArgs&)
{
    if (id == Event::WorldMenusClosed) setSelected(false);
}

} // namespace varn
