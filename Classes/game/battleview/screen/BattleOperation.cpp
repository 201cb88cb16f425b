/*
 * Keeps the one operation chosen at a time and tells its button by an event when it is left. enter
 * always passes through exitOperation, so the old choice is reported before the new one is stored.
 */
#include "game/battleview/screen/BattleOperation.h"

#include "game/battle/input/BattleTypes.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/config/ConfSkill.h"
#include "game/core/event/ResponderManager.h"

namespace varn {

// The id comes by value: it may be a copy of m_id, which exitOperation empties.
void BattleOperation::enter(EBattleOperation kind, int32_t number, std::string id)
{
    exitOperation();
    m_kind = kind;
    m_number = number;
    m_id = std::move(id);
}

// Choosing the same group again changes nothing and sends no cancel event.
void BattleOperation::enterGroupOperation(int32_t group)
{
    if (m_kind != EBattleOperation::Group || m_number != group) enter(EBattleOperation::Group, group, {});
}

void BattleOperation::exitOperation()
{
    switch (m_kind) {
    case EBattleOperation::None: break;
    case EBattleOperation::AddTroop: ResponderManager::dispatch(Event::TroopDeselected, m_id); break;
    case EBattleOperation::AddSkill: ResponderManager::dispatch(Event::SkillCancelled, m_number); break;
    case EBattleOperation::Group: ResponderManager::dispatch(Event::GroupCancelled, m_number); break;
    case EBattleOperation::SuperWeapon: ResponderManager::dispatch(Event::SuperWeaponDeselected, 0); break;
    }
    // Cleared only after the events, which still read m_id and m_number.
    clearOperation();
}

bool BattleOperation::isSkillMass() const
{
    const ConfSkill* skill = m_kind == EBattleOperation::AddSkill ? rowOf<ConfSkill>(m_number) : nullptr;
    return skill && skill->skillType == SkillType::Mass;
}

} // namespace varn
