// The two tables that say how effect types get on with one another. Both have a row and a column for each type.
#include "game/battle/trigger/TriggerUtil.h"

#include "game/config/ConfTriggerEffect.h"
#include "game/config/ConfTriggerSMachineOff.h"
#include "game/config/ConfTriggerSMachineOn.h"

namespace varn {

namespace {

// Cells of the "on" table; any other refuses.
constexpr int32_t kAllows = 1;
constexpr int32_t kAllowsIncrease = 300;
constexpr int32_t kAllowsDecrease = 4000;
// Cells of the "off" table; any other ends nothing.
constexpr int32_t kEndsIncrease = 30;
constexpr int32_t kEndsDecrease = 4;
constexpr int32_t kEndsBoth = 1000;

// 0 where the row or the column is missing.
template <class Table>
int32_t ruleOf(TriggerEffectType rowType, TriggerEffectType columnType)
{
#define X(key) &Table::key,
    static constexpr FInt Table::* kColumns[] = {VARN_TRIGGER_EFFECT_TYPES(X)};
#undef X
    const Table* row = rowOf<Table>(static_cast<int32_t>(rowType));
    return row && isKnown(columnType) ? (row->*kColumns[slotOf(columnType)]).getVal() : 0;
}

} // namespace

bool TriggerUtil::SearchStateOn(TriggerEffectType active, const ConfTriggerEffect& effect)
{
    const int32_t cell = ruleOf<ConfTriggerSMachineOn>(active, effectTypeOf(effect));
    return cell == kAllows || cell == (effect.incOrDec == 1 ? kAllowsIncrease : kAllowsDecrease);
}

TriggerUtil::Cancelled TriggerUtil::SearchStateRemoveList(TriggerEffectType type, TriggerEffectType present)
{
    const int32_t cell = ruleOf<ConfTriggerSMachineOff>(type, present);
    return {.increase = cell == kEndsIncrease || cell == kEndsBoth, .decrease = cell == kEndsDecrease || cell == kEndsBoth};
}

} // namespace varn
