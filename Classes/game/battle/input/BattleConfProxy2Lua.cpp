/*
 * Collects skin logic rows that scripts supply for one battle and answers look-ups from them
 * before the configuration table. init drops the previous battle's rows, then sends both sides as
 * JSON in an event, and readRows stores what comes back. The rows belong to m_scriptRows, so a
 * pointer from get must not be kept beyond the next init or clear.
 */
#include "game/battle/input/BattleConfProxy2Lua.h"

#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConstantsModel.h"
#include "game/core/base/PbJson.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/core/script/ScriptUtil.h"
#include "game/model/SkinModel.h"
#include "game/model/Types.h"

#include <battle.pb.h>

#include <lua.hpp>

namespace varn {

namespace {

std::string jsonOf(const google::protobuf::Message& record)
{
    std::string json;
    pbjson::pb2json(&record, json);
    return json;
}

engine::ScriptArray jsonOfEach(const RecordList<msg::DBattleTroop>& troops)
{
    engine::ScriptArray texts;
    for (const msg::DBattleTroop& troop : troops) texts.emplace_back(jsonOf(troop));
    return texts;
}

} // namespace

BattleConfProxy2Lua::BattleConfProxy2Lua() = default;
BattleConfProxy2Lua::~BattleConfProxy2Lua() = default;

void BattleConfProxy2Lua::clear() { m_scriptRows.clear(); }

void BattleConfProxy2Lua::init(EBattleType kind, const msg::SCBattleInfo* battle)
{
    clear();
    m_offset = ConstantsModel::Instance()->getConstantInt("OFFSET_SKIN_LOGIC_SN", kDefaultOffset);
    // get divides by the offset, so zero or less must not get through.
    if (m_offset <= 0) m_offset = kDefaultOffset;
    // A replay asks no script; get then finds only the table's rows.
    if (kind == EBattleType::Replay || !battle) return;

    const engine::ScriptDict sides = {
        {"atkSoldiers", jsonOfEach(battle->atksoldiers())},
        {"defSoldiers", jsonOfEach(battle->defsoldiers())},
        {"attacker", jsonOf(battle->attacker())},
        {"defencer", jsonOf(battle->defencer())}};
    ScriptEventManager::Instance()->dispatchEventFunc("BATTLE_CONF_PROXY_TO_LUA", sides, [this](lua_State* L, int) { readRows(L); }, 1);
}

// From the answer on top of the stack: {size = n, row, row, ...}.
void BattleConfProxy2Lua::readRows(lua_State* L)
{
    if (!lua_istable(L, -1)) return;
    const int size = ScriptUtil::getInt(L, "size");
    for (int index = 1; index <= size; ++index) {
        // Made before the row is pushed: each round needs the answer table back on top, also after
        // the continue below, or the next lua_rawgeti would index the row.
        const ScriptUtil::LuaStatePtr guard(L);
        lua_rawgeti(L, -1, index);
        if (!lua_istable(L, -1)) continue;
        auto row = std::make_unique<ConfActorSkinLogicData>();
        row->initFromLua(L);
        const int32_t sn = row->sn;
        // Of two rows with the same sn the later one stays.
        m_scriptRows[sn] = std::move(row);
    }
}

const ConfActorSkinLogicData* BattleConfProxy2Lua::get(int32_t skinSn) const
{
    if (const auto made = m_scriptRows.find(skinSn); made != m_scriptRows.end()) return made->second.get();
    const auto* row = rowOf<ConfActorSkinLogicData>(skinSn);
    // With an offset of 100000000, skin 300000123 falls back to row 123. An sn that the remainder
    // leaves unchanged has no other row to try, and null is returned.
    return row || skinSn % m_offset == skinSn ? row : rowOf<ConfActorSkinLogicData>(skinSn % m_offset);
}

int32_t BattleConfProxy2Lua::getSkinIcon(int32_t actorSn, int32_t skinSn) const
{
    return SkinModel::Instance()->getIconInSkin(actorSn, skinSn > 0 ? get(skinSn) : nullptr);
}

} // namespace varn
