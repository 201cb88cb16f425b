// The menus of the world map with long names and large numbers, and the panels that they open.
#include "game/config/ConfFortress.h"
#include "game/config/ModuleId.h"
#include "game/core/layer/LayerManager.h"
#include "game/model/ItemModel.h"
#include "game/ui/ModuleManager.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/menus/WorldCityMenuUi.h"
#include "game/world/menus/WorldConquerTips.h"
#include "game/world/menus/WorldResCityMenuUi.h"
#include "host/gallery/Exhibits.h"

#include <bag.pb.h>
#include <world.pb.h>

namespace gallery {

using namespace varn;

namespace {

// Opens the menus of the world map without the map, and two panels that go with them. A made-up
// fortress record is bound to a lone node, which stands in for the place on the map, and the menu
// is then shown for that node's view. Menus go straight onto the panel layer and use kNone as
// their type, while the march items and the bond tip open through the ModuleManager.
constexpr ModuleType kNone = BaseUIModule::kNoType;
constexpr int32_t kCity = 1001003, kLand = 1002003, kMost = 2'147'483'647;
const engine::Vec2 kSpot{400, 220};

// A place without its map.
class LonePlace : public engine::Node {
public:
    ENGINE_CREATE(LonePlace)
    WorldCityUi view;
};

// A record with long names and large times. Callers set only what makes their case, such as the
// relation, before they hand it on.
msg::DFortress crowded(int32_t id, int32_t type)
{
    msg::DFortress record;
    record.set_id(id);
    record.set_type(type);
    // The mutable_ calls create both sub-messages, so player and owner are present and name the
    // same commander.
    for (msg::DWorldPlayer* commander : {record.mutable_player(), record.mutable_owner()}) {
        commander->set_id(1);
        commander->set_name("Wilhelmina Moorwater");
        commander->set_level(120);
    }
    record.set_prestige(100);
    record.set_leftfortresstime(400'000'000);
    // Needs more than 32 bits, unlike the 400'000'000 above.
    record.set_collectlefttime(5'000'000'000);
    return record;
}

// Creates the menus and leaves them on the panel layer, which holds them after the return. The
// cloud menu uses this alone, since it needs no fortress record.
template <class Menus>
Menus& showMenus()
{
    Menus* menus = Menus::create();
    LayerManager::PanelLayer()->addChild(menus);
    return *menus;
}

template <class Menus>
Menus& showMenuOf(const msg::DFortress& record)
{
    // The view is a member of the node and lives as long as it does, so the node has to be on the
    // layer before the menu gets a pointer to the view.
    LonePlace* place = LonePlace::create();
    place->setPosition(kSpot);
    LayerManager::PanelLayer()->addChild(place);
    // The configuration row is found by the record's id, so the id must be one that the tables
    // know, like kCity or kLand.
    place->view.setNodeData(place, &record, &needed(fortressRow(record.id())));
    Menus& menus = showMenus<Menus>();
    // The same spot as the node's, so that the menu opens around the place.
    menus.showByType(&place->view, kSpot);
    return menus;
}

std::function<void()> city(int32_t relation)
{
    return [relation] {
        msg::DFortress record = crowded(kCity, FortressType::City);
        record.set_relation(relation);
        showMenuOf<WorldCityMenuUi>(record);
    };
}

void showInvaded()
{
    msg::DFortress record = crowded(kCity, FortressType::City);
    record.set_invadestatus(InvadeStatus::Outgoing);
    // The status is already in the record when the menu is first shown; the invasion menu is then
    // asked for on top of that.
    showMenuOf<WorldCityMenuUi>(record).showInvasionLordMenu();
}

void showMarchItems()
{
    // All three stacks go into one change, which is applied before the panel opens and reads the
    // bag.
    msg::SCItemChange change;
    for (const int32_t sn : {70001, 70002, 70003}) {
        msg::DItem& stack = *change.add_add();
        stack.set_itemid(900'000 + sn);
        stack.set_sn(sn);
        stack.set_num(99);
    }
    ItemModel::Instance()->itemChange(change);
    ModuleManager::Instance()->showModule(ModuleId::WorldSpeedUp);
}

void showBondTip()
{
    auto& tip = dynamic_cast<WorldConquerTips&>(*ModuleManager::Instance()->showModule(ModuleId::WorldConquerTips));
    // Only carries a position for the tip and is not added to a layer here.
    engine::Node* spot = engine::Node::create();
    spot->setPosition(680, 350);
    tip.setContentPos(spot);
}

// clang-format off
const Exhibits worldMenus{
    {"map_menu_stranger", kNone,                      city(FortressRelation::Stranger)},
    {"map_menu_subject",  kNone,                      city(FortressRelation::Held)},
    {"map_menu_lord",     kNone,                      city(FortressRelation::Lord)},
    {"map_menu_invaded",  kNone,                      showInvaded},
    {"map_menu_land",     kNone,                      [] { showMenuOf<WorldResCityMenuUi>(crowded(kLand, FortressType::ResourceLand)); }},
    {"map_menu_cloud",    kNone,                      [] { showMenus<WorldCityMenuUi>().showCloudMenu(0, kMost, kSpot); }},
    {"march_items",       ModuleId::WorldSpeedUp,     showMarchItems},
    {"bond_tip",          ModuleId::WorldConquerTips, showBondTip},
};
// clang-format on

} // namespace

} // namespace gallery
