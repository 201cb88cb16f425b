/*
 * Collects the battle's trigger rules from the scripts and answers, for a unit of one side, the
 * rule that holds for it. The group ids go to the scripts first; then six global tables are read
 * row by row into one map keyed by table and sn. Rows with the same key merge as they come in, and
 * the queries merge again, across actor and skin. Queries give an empty rule where nothing is
 * held.
 */
#include "game/battle/trigger/TriggerGroup.h"

#include "game/core/script/Cpp2LuaManager.h"
#include "game/core/script/ScriptManager.h"
#include "game/core/script/ScriptUtil.h"

#include <battle.pb.h>

namespace varn {

namespace {

// These numbers are half of the key in m_rules, so an actor and a building with the same sn, or
// the two sides, do not mix.
enum RuleTable : int32_t {
    ActorDefender = 100,
    ActorAttacker = 101,
    BuildingDefender = 200,
    BuildingAttacker = 201,
    SkinDefender = 300,
    SkinAttacker = 301,
};

// The scripts' global tables, in the order of reading.
constexpr std::pair<RuleTable, const char*> kScriptTables[] = {
    {ActorDefender, "TriggerActorDefenderLUT"},       {ActorAttacker, "TriggerActorAttackerLUT"},
    {BuildingDefender, "TriggerBuildingDefenderLUT"}, {BuildingAttacker, "TriggerBuildingAttackerLUT"},
    {SkinDefender, "TriggerSkinDefenderLUT"},         {SkinAttacker, "TriggerSkinAttackerLUT"},
};

} // namespace

void TriggerModifyData::init(lua_State* L)
{
    sn = ScriptUtil::getInt(L, "sn");
    isClean = ScriptUtil::getInt(L, "isClean") > 0;
    addIdList = ScriptUtil::getIntVector(L, "addIdList");
    removeTypeList = ScriptUtil::getIntVector(L, "removeTypeList");
}

void TriggerModifyData::merge(const TriggerModifyData& other)
{
    // Clean on either side wins, and the lists then no longer matter. Otherwise they are joined in
    // order, with duplicates kept.
    isClean = isClean || other.isClean;
    if (isClean) return;
    addIdList.insert(addIdList.end(), other.addIdList.begin(), other.addIdList.end());
    removeTypeList.insert(removeTypeList.end(), other.removeTypeList.begin(), other.removeTypeList.end());
}

void TriggerGroup::init(const msg::SCBattleInfo& info)
{
    if (info.triggergroups().empty()) return;
    std::map<std::string, std::string> groups;
    // Keys count from 1: groups 7 and 9 are sent as "1" = "7" and "2" = "9".
    for (int i = 0; i < info.triggergroups_size(); ++i) groups[std::to_string(i + 1)] = std::to_string(info.triggergroups(i));
    Cpp2LuaManager::Instance()->send2Lua(BattleTriggersStart, groups);

    // Without this, rules of the battle before would merge with the new ones.
    m_rules.clear();
    for (const auto& [table, name] : kScriptTables)
        ScriptManager::Instance()->readLuaTblData([this](lua_State* L, int type) { createByType(L, type); }, table, name);
}

void TriggerGroup::createByType(lua_State* L, int32_t table)
{
    TriggerModifyData rule;
    rule.init(L);
    addData(rule, table);
}

void TriggerGroup::addData(const TriggerModifyData& rule, int32_t table)
{
    // If the key is taken, try_emplace leaves the held rule as it is and it is merged instead: two
    // rows of one sn that add 11 and 12 end as one rule adding both.
    const auto [held, isNew] = m_rules.try_emplace({table, rule.sn}, rule);
    if (!isNew) held->second.merge(rule);
}

void TriggerGroup::mergeInto(TriggerModifyData& merged, int32_t table, int32_t sn) const
{
    if (const auto rule = m_rules.find({table, sn}); rule != m_rules.end()) merged.merge(rule->second);
}

TriggerModifyData TriggerGroup::getActorModifyData(int32_t actorSn, int32_t skinSn, bool attacker) const
{
    // The actor's rule goes in first, so its added triggers precede the skin's. If the actor's is
    // clean, the skin adds nothing.
    TriggerModifyData merged;
    mergeInto(merged, attacker ? ActorAttacker : ActorDefender, actorSn);
    mergeInto(merged, attacker ? SkinAttacker : SkinDefender, skinSn);
    return merged;
}

TriggerModifyData TriggerGroup::getBuildinngModifyData(int32_t buildingSn, bool attacker) const
{
    TriggerModifyData merged;
    mergeInto(merged, attacker ? BuildingAttacker : BuildingDefender, buildingSn);
    return merged;
}

} // namespace varn
