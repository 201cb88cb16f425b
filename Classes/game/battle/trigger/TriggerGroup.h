// Rules of one battle that change which triggers its units start with. The battle's input names groups; the scripts turn
// them into rules by actor, skin and building, for each side.
#pragma once

#include "game/core/base/Singleton.h"

#include <map>
#include <vector>

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

struct lua_State;

namespace varn {

struct TriggerModifyData {
    // From the script row on top of the stack.
    void init(lua_State* L);
    // A clean rule takes nothing more in.
    void merge(const TriggerModifyData& other);

    int32_t sn = 0;
    bool isClean = false;                // the unit keeps no trigger at all
    std::vector<int32_t> addIdList;      // trigger sns
    std::vector<int32_t> removeTypeList; // effect types
};

class TriggerGroup : public Singleton<TriggerGroup> {
public:
    void init(const msg::SCBattleInfo& info);

    TriggerModifyData getActorModifyData(int32_t actorSn, int32_t skinSn, bool attacker) const;
    TriggerModifyData getBuildinngModifyData(int32_t buildingSn, bool attacker) const;

private:
    void createByType(lua_State* L, int32_t table);
    void addData(const TriggerModifyData& rule, int32_t table);
    void mergeInto(TriggerModifyData& merged, int32_t table, int32_t sn) const;

    std::map<std::pair<int32_t, int32_t>, TriggerModifyData> m_rules; // by table and sn
};

} // namespace varn
