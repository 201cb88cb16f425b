/*
 * Gives the soldiers of both sides their troop's skin from the battle's input, for lookup by unit
 * id.
 */
#include "game/battle/input/SkinManager.h"

#include "game/config/ConfActor.h"

#include <battle.pb.h>

namespace varn {

void SkinManager::init(const msg::SCBattleInfo& battle)
{
    m_unitSkins.clear();
    for (const auto* troops : {&battle.atksoldiers(), &battle.defsoldiers()}) {
        // Of two troops with one id, the later one dresses both.
        std::unordered_map<std::string, int32_t> troopSkins;
        for (const msg::DBattleTroop& troop : *troops) troopSkins[troop.id()] = troop.battleskin().skinsn();
        // Needs a pass of its own, after the skins are complete. Soldiers without a ConfActor row
        // are left out, so getSkinSn gives 0 for them.
        for (const msg::DBattleTroop& troop : *troops)
            for (const msg::DBattleActor& soldier : troop.soldiers())
                if (rowOf<ConfActor>(soldier.sn())) m_unitSkins[soldier.id()] = troopSkins[troop.id()];
    }
}

int32_t SkinManager::getSkinSn(const std::string& unitId) const
{
    const auto found = m_unitSkins.find(unitId);
    return found == m_unitSkins.end() ? 0 : found->second;
}

} // namespace varn
