// The skin logic rows of a battle. Before a live battle the scripts see both sides and may answer with rows of
// their own; these go before the table's until the next battle.
#pragma once

#include "game/battle/input/BattleTypes.h"
#include "game/core/base/Singleton.h"

#include <map>
#include <memory>

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

struct lua_State;

namespace varn {

class ConfActorSkinLogicData;

class BattleConfProxy2Lua : public Singleton<BattleConfProxy2Lua> {
public:
    BattleConfProxy2Lua();
    ~BattleConfProxy2Lua() override;

    void init(EBattleType kind, const msg::SCBattleInfo* battle);
    void clear();
    // The scripts' row, else the table's, else the one that a made-up sn stems from; or null.
    const ConfActorSkinLogicData* get(int32_t skinSn) const;
    // The number of a unit's head image.
    int32_t getSkinIcon(int32_t actorSn, int32_t skinSn) const;

private:
    static constexpr int32_t kDefaultOffset = 100000000;

    void readRows(lua_State* L);

    std::map<int32_t, std::unique_ptr<ConfActorSkinLogicData>> m_scriptRows;
    int32_t m_offset = kDefaultOffset; // made-up sns are a row's sn plus multiples of this
};

} // namespace varn
