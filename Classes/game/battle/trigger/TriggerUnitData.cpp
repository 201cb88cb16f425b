/*
 * Copies what triggers need from a unit into a record that can outlast it.
 */
#include "game/battle/trigger/TriggerUnitData.h"

#include "game/battle/unit/FightUnit.h"

namespace varn {

void TriggerUnitData::update(const FightUnit* unit, bool identity, bool withPosition)
{
    if (!unit) return;
    const FightUnitData& record = *unit->data;
    // Followers pass false here: they look the unit up by the id already held, so only its side,
    // bonuses and position are read again.
    if (identity) {
        id = record.id;
        sn = record.sn;
        skinLogicSn = record.skinSn;
        width = record.width;
        height = record.height;
        groupId = record.groupId;
        troopId = record.troopId;
        unitType = record.type;
        category = record.category;
        buildingType = record.buildingType;
        isAir = isAirType(record.type);
    }
    hpAdd = unit->getHpAdd();
    atkAdd = record.damageAddPer;
    atkValueAdd = record.damageAdd;
    isAtker = unit->isAtker();
    if (withPosition) position = record.position();
}

} // namespace varn
