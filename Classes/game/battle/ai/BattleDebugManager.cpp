/*
 * Logs a watched unit's behaviour tree when its evaluation marks differ from those seen last, and
 * keeps the list of units to choose from. printIfChanged leads the way: checkPrint filters,
 * checkChangeBT compares and tags, printBT writes the nodes from the root down, and clearNodeVal
 * wipes the marks. Marks and tags stand in the tree's own states, so the comparison has to come
 * before the print and the wipe after it.
 */
#include "game/battle/ai/BattleDebugManager.h"

#include "engine/base/Log.h"
#include "engine/net/DebugConsole.h"
#include "game/battle/ai/BehaviorTree.h"
#include "game/battle/ai/DebugEvents.h"
#include "game/battle/unit/FightUnit.h"
#include "game/config/ConfBuilding.h"
#include "game/core/app/Managers.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/Types.h"

#include <battle.pb.h>

#include <algorithm>

namespace varn {

MANAGER(BattleDebugManager)

namespace {

constexpr const char* kCommand = "fdebug";
constexpr std::string_view kWordsForOn[] = {"on", "ON", "On", "true", "True"};
// 2,592,000 frames at sixty a second; after that the frame number in the log starts at 0 again.
constexpr int32_t kFramesCounted = 12 * 60 * 60 * 60; // twelve hours
constexpr int32_t kListedBuildingTypes[] = {
    BuildingType::GunTower, BuildingType::Dome, BuildingType::RallyFlag, BuildingType::Tower,
    BuildingType::Cannon,   BuildingType::Flak, BuildingType::Mortar,    BuildingType::FlameThrower};

constexpr const char* BT_TYPE_STR[] = {"NIL", "MOVE_ATKER", "MOVE_DEFER", "DOCTOR", "TOWER", "WALL", "MINE", "ATK_PLANE", "DEF_PLANE"};
constexpr const char* BT_TICK_STR[] = {"T_NIL", "T_RUNNING", "T_END", ""};
constexpr const char* EVALUATE_VAL_STR[] = {" X  ", " >> ", " // "};

// A type past the end of the table gets an empty name.
const char* nameOfTree(int32_t treeType) { return treeType < std::ssize(BT_TYPE_STR) ? BT_TYPE_STR[treeType] : ""; }

// Depth 1 gives "  |-" and depth 3 gives "  | | |-", so a child's hook stands one step to the
// right of its parent's.
std::string branchLines(int depth)
{
    if (depth == 0) return "";
    std::string lines = "  ";
    for (int level = 1; level < depth; ++level) lines += "| ";
    return lines + "|-";
}

// Goes by the type in the configuration row; a building without a row is left out.
bool isListed(const msg::DBattleBuilding& building)
{
    const ConfBuilding* row = rowOf<ConfBuilding>(building.sn());
    return row && std::ranges::count(kListedBuildingTypes, static_cast<int32_t>(row->buildingType1));
}

} // namespace

BattleDebugManager::BattleDebugManager() { initCommands(); }

// The command's function holds a pointer to this manager, so it has to leave the console with it.
BattleDebugManager::~BattleDebugManager() { engine::DebugConsole::instance().remove(kCommand); }

void BattleDebugManager::initCommands()
{
    engine::DebugConsole::instance().add(kCommand, "fight debug on / off", [this](const std::string& arguments) {
        const std::vector<std::string> words = StringUtil::Split(arguments, " ");
        // Only the first word counts, and one that is not in kWordsForOn switches off.
        if (!words.empty()) setIsDebug(std::ranges::count(kWordsForOn, words.front()));
    });
}

void BattleDebugManager::process(float) { m_frame = (m_frame + 1) % kFramesCounted; }

void BattleDebugManager::insertId(const std::string& id)
{
    m_debuggedIds.insert(id);
    ResponderManager::dispatch(Event::BattleUnitWatched, id, true);
}

void BattleDebugManager::deleteId(const std::string& id)
{
    m_debuggedIds.erase(id);
    ResponderManager::dispatch(Event::BattleUnitWatched, id, false);
}

void BattleDebugManager::setAllUnits(const msg::SCBattleInfo& info)
{
    m_units.clear();
    for (const auto* troops : {&info.atksoldiers(), &info.defsoldiers()})
        for (const msg::DBattleTroop& troop : *troops)
            for (const msg::DBattleActor& soldier : troop.soldiers()) m_units.emplace_back(soldier.sn(), soldier.id());
    for (const msg::DBattleBuilding& building : info.buildings())
        if (isListed(building)) m_units.emplace_back(building.sn(), building.id());
    // Stable, so units with the same sn keep the order attackers, defenders, buildings.
    std::ranges::stable_sort(m_units, {}, &UnitList::value_type::first);
}

// printIfChanged dereferences the tree relying on this check.
bool BattleDebugManager::checkPrint(const FightUnit& unit) const { return m_isDebug && unit.behaviorTree && isDebugging(unit.id()); }

void BattleDebugManager::printIfChanged(FightUnit& unit)
{
    if (!checkPrint(unit)) return;
    ai::BehaviorTree& tree = *unit.behaviorTree;
    if (!checkChangeBT(unit.id(), tree)) return;
    engine::log("===================================BattleDebug Frame:%d", m_frame);
    engine::log("TreeNode: %s %s %d", nameOfTree(tree.treeType()), unit.id(), unit.data->sn);
    printBT(tree, tree.root(), 0);
    clearNodeVal(tree);
}

std::vector<ai::EBEvaluateVal> BattleDebugManager::walkBT(ai::BehaviorTree& tree)
{
    std::vector<ai::EBEvaluateVal> marks;
    for (const ai::BTNodeState& state : tree.states()) marks.push_back(state.m_evaluateVal);
    return marks;
}

// The first look at a unit finds an empty walk, so its tree is printed whole and without tags.
// Later walks are compared place by place: if only the fourth mark differs, only the fourth state
// is tagged. The new walk is stored in either case, and it outlasts deleteId.
bool BattleDebugManager::checkChangeBT(const std::string& id, ai::BehaviorTree& tree)
{
    const std::vector<ai::EBEvaluateVal> walk = walkBT(tree);
    const std::vector<ai::EBEvaluateVal> last = std::exchange(m_lastWalks[id], walk);
    if (last.size() == walk.size())
        for (size_t i = 0; i < walk.size(); ++i)
            if (walk[i] != last[i]) tree.states()[i].m_chgTag = true;
    return walk != last;
}

void BattleDebugManager::printBT(ai::BehaviorTree& tree, const ai::BTNode& node, int depth)
{
    // The nodes are shared between units, so the marks are found by the node's number in this
    // unit's states.
    const ai::BTNodeState& state = tree.states()[node.number()];
    engine::log("%s%s%s %s %s %s", branchLines(depth), EVALUATE_VAL_STR[static_cast<size_t>(state.m_evaluateVal)], node.className(),
                LangManager::Instance()->getDebugStr(node.debugName()), state.m_chgTag ? "!!!" : "", BT_TICK_STR[state.m_tickVal]);
    for (const auto& child : node.getChildren()) printBT(tree, *child, depth + 1);
}

void BattleDebugManager::clearNodeVal(ai::BehaviorTree& tree)
{
    for (ai::BTNodeState& state : tree.states()) {
        state.clearEvaluateVal();
        state.clearTickVal();
        state.clearChgTag();
    }
}

} // namespace varn
