// The research screen, a technology in its states, stars and activation.
#include "game/city/panels/army/ArmyInfoModule.h"
#include "game/city/panels/tech/ItemDropModule.h"
#include "game/city/panels/tech/SkillInfoModule.h"
#include "game/city/panels/tech/StarModules.h"
#include "game/city/panels/tech/TechModule.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/ConfTech.h"
#include "game/config/ModuleId.h"
#include "game/model/PlayerModel.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"

#include <shared.pb.h>

namespace gallery {

using namespace varn;

namespace {

// Opens the research screen and the panels around it in chosen states, through a table of named
// functions. Opening comes first here: a panel is shown, cast to its own class and only then given
// its tab or data. The functions are built in advance and run later, so they capture plain numbers
// and look up modules and rows when they are shown. One of them wraps another, to run it while
// long names stand in the shared configuration tables.
template <class Panel>
Panel& panel(ModuleType type)
{
    // The cast to a reference throws std::bad_cast if the module is not a Panel, so callers need
    // no null check.
    return dynamic_cast<Panel&>(*ModuleManager::Instance()->showModule(type));
}

// Used with tabs 1 to 3 and kMilitaryTab; the tab is switched once the module is open.
std::function<void()> page(int tab)
{
    return [=] { panel<TechModule>(ModuleId::Technology).showTab(tab); };
}

std::function<void()> technology(int32_t sn)
{
    // The manager opens the upgrade panel and passes the technology on, so no cast is needed here.
    return [=] { ModuleManager::Instance()->showTechUpgradeModule(sn); };
}

// Returns the table's own row and not a copy: what a caller writes into it is seen by everything
// that reads the table afterwards.
template <class Row>
Row& row(int32_t sn)
{
    // Looks up with find, because an unknown sn must not add an empty row to the table; it becomes
    // a null pointer for needed.
    const auto found = Row::m_rows.find(sn);
    return needed(found == Row::m_rows.end() ? nullptr : &found->second);
}

// The tank has a long name, and the player more merits than 32 bits hold, while it is shown.
std::function<void()> overgrown(std::function<void()> show)
{
    // Wraps any exhibit, such as page(1) or technology(1003). show is captured by value, since the
    // function runs long after overgrown has returned.
    return [=] {
        std::string &unit = row<ConfActor>(1003).name, &tech = row<ConfTech>(1003).techName;
        // Has to be a copy, because unit refers to the row that the next line overwrites.
        const std::string name = unit;
        unit = tech = "Heavy breakthrough tank of the guards";
        PlayerModel::Instance()->getMutableHuman().set_zhanji(9'876'543'210);
        // Must run between the two assignments: the panel finds the long name only in what it
        // reads during this call.
        show();
        unit = tech = name;
    };
}

// clang-format off
const Exhibits research{
    {"research_army",      ModuleId::Technology,       page(1)},
    {"research_skills",    ModuleId::Technology,       page(2)},
    {"research_fleet",     ModuleId::Technology,       page(3)},
    {"research_military",  ModuleId::Technology,       page(TechModule::kMilitaryTab)},
    {"research_soldier",   ModuleId::TechUpgrade,      technology(1003)},
    {"research_skill",     ModuleId::TechUpgrade,      technology(20101)},
    {"research_locked",    ModuleId::TechUpgrade,      technology(1014)},
    {"research_highest",   ModuleId::TechUpgrade,      technology(1402)},
    {"research_inactive",  ModuleId::TechUpgrade,      technology(1010)},
    {"research_long_list", ModuleId::Technology,       overgrown(page(1))},
    {"research_long_name", ModuleId::TechUpgrade,      overgrown(technology(1003))},
    {"research_long_info", ModuleId::ArmyInfo,         overgrown([] { ArmyInfoModule::open(3, 1003, false); })},
    {"research_rich",      ModuleId::Technology,       overgrown(page(TechModule::kMilitaryTab))},
    {"research_vip",       ModuleId::TechUpgrade,      technology(1312)},
    {"research_vip_locked", ModuleId::TechUpgrade,     technology(1314)},
    {"research_mine",      ModuleId::TechUpgrade,      technology(121001)},
    {"research_mine_star", ModuleId::StarResult,       [] { panel<UpgrageStarResultModule>(ModuleId::StarResult).setData(BuildingType::GroundMine, 122); }},
    {"research_skill_info", ModuleId::SkillInfo,       [] { panel<SkillInfoModule>(ModuleId::SkillInfo).setData(20401); }},
    {"research_star",      ModuleId::StarResult,       [] { panel<UpgrageStarResultModule>(ModuleId::StarResult).setData(rowOf<ConfStarLevel>(32), 1003); }},
    {"research_activated", ModuleId::SoldierActivated, [] { panel<ActiveSoldierModule>(ModuleId::SoldierActivated).setData(10, 0); }},
    {"research_sources",   ModuleId::ItemDrop,         [] { panel<ItemDropModule>(ModuleId::ItemDrop).setData(40001); }},
};
// clang-format on

} // namespace

} // namespace gallery
