// The three ways to summon. Plain: into a square about one cell, from which all set out. Multi: into a ring about the
// target. Extended: into a ring about each of some chosen units, perhaps after a delay.
#include "game/battle/trigger/TriggerUtil.h"

#include "game/battle/map/BAPathFinding.h"
#include "game/battle/map/Grid.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/TriggerItem.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/battle/trigger/TriggerSummExData.h"
#include "game/battle/trigger/TriggerTargeting.h"
#include "game/battle/unit/FightUnit.h"
#include "game/config/ConfTriggerEffect.h"
#include "game/config/ConfTriggerSummoning.h"
#include "game/config/ConfTriggerSummoningEx.h"
#include "game/config/ConfTriggerSummoningMore.h"

namespace varn {

namespace {

using engine::Size;
using Use = TriggerUtil::Application;

// "incOrDec" of a SUMMONING effect that names a ConfTriggerSummoningMore.
constexpr int32_t kMultiSummoning = 100;
// A fixed cell is written as x * 1000 + y, both counted from 1.
constexpr int32_t kCellBase = 1000;

Size sizeOf(int32_t width, int32_t height) { return {static_cast<float>(width), static_cast<float>(height)}; }
Size footprintOf(const FightUnit* unit) { return unit ? sizeOf(unit->data->width, unit->data->height) : Size(1, 1); }

// Null also for a row whose lists do not go together.
const ConfTriggerSummoning* summoningRow(int32_t sn)
{
    const ConfTriggerSummoning* row = rowOf<ConfTriggerSummoning>(sn);
    if (!row || row->snList.empty()) return nullptr;
    // One drawn index reads all three lists, so a row with lists of unequal length is refused here
    // rather than read past an end later.
    return row->skinSnList.size() == row->snList.size() && row->weightList.size() == row->snList.size() ? row : nullptr;
}

// One unit for each cell, each drawn by itself.
void createUnits(const ConfTriggerSummoning& row, const BALocation& centre, const BAPathFinding::Cells& cells,
                 const TriggerUnitData* parent, bool hide, bool atOwnCells)
{
    // The two lists and the cells go together by index: the loop ends with one actor and one skin
    // for each cell. Draws are independent, so the same entry may come up again.
    std::vector<int32_t> actorSns, skinSns;
    while (actorSns.size() < cells.size()) {
        // A negative draw becomes 0, the first entry, which exists because summoningRow turns
        // empty lists away.
        const auto drawn = static_cast<size_t>(std::max(0, CalculateUtil::RandowWeight(row.weightList)));
        actorSns.push_back(row.snList[drawn]);
        skinSns.push_back(row.skinSnList[drawn]);
    }
    FightServer::Instance()->createFightUnits(actorSns, skinSns, centre, cells, parent, hide, atOwnCells);
}

// `Ring` is the row of a multi or of an extended summoning.
template <class Ring>
bool DoSummoningMore(const Ring& ring, const BALocation& centre, const Size& footprint, const TriggerUnitData& parent)
{
    const ConfTriggerSummoning* row = summoningRow(ring.summSn);
    BAPathFinding::Cells cells;
    // All cells are found before a unit is made, so a failed search summons nobody.
    if (!row || !FightServer::Instance()->getBAPathFinding()->rdmPositions(
                    cells, centre, footprint, ring.sizeMin, ring.sizeMax, sizeOf(ring.summSizeW, ring.summSizeH), ring.isForce,
                    ring.rdmType, ring.num))
        return false;
    createUnits(*row, centre, cells, &parent, ring.showType == 0, true);
    return true;
}

// The centre is the fixed cell if param4 gives one, else the target's cell, else the cell where
// the trigger's own unit was last seen.
bool TriggerEffectSummoning0(const Use& use)
{
    const ConfTriggerEffect& effect = use.effect;
    const TriggerUnitData& self = use.item.getSelfUnitData();
    const int32_t fixedCell = effect.param4;
    BALocation centre = cellOf(self.position);
    // For example 12007 gives 12007 / 1000 - 1 = 11 and 12007 % 1000 - 1 = 6, the cell (11, 6)
    // counted from 0.
    if (fixedCell > 0) centre = {fixedCell / kCellBase - 1, fixedCell % kCellBase - 1};
    else if (use.unit) centre = {use.unit->data->xgrid, use.unit->data->ygrid};
    return TriggerUtil::DoSummoning(
        effect.param1, centre, effect.param2, effect.param3, effect.param6 > 0, use.unit, &self, effect.param5 == 0);
}

// Without a target the ring lies about the last position of the trigger's own unit, with a
// footprint of one cell. A missing row fails before any search.
bool TriggerEffectSummoning1(const Use& use)
{
    const TriggerUnitData& self = use.item.getSelfUnitData();
    const auto* ring = rowOf<ConfTriggerSummoningMore>(use.effect.param1.getVal());
    return ring && DoSummoningMore(*ring, cellOf(use.unit ? use.unit->position() : self.position), footprintOf(use.unit), self);
}

// Sides are seen from the unit, and walls take part when the side asked for is the defenders'. The
// lists of exceptions stay empty, so a row can only name the kinds it wants.
TriggerTargets chooseTargets(const ConfTriggerSummoningEx& row, const FightUnit& unit)
{
    const auto side = static_cast<TriggerSide>(row.targetUnitType.getVal());
    const TargetPick pick{.centre = unit.position(),
                          .radius = row.targetRadius,
                          .inside = row.targetInOrOut,
                          .order = static_cast<TargetDisType>(row.targetDisType.getVal()),
                          .num = row.targetNum};
    return TriggerTargeting::getTargetsFilterFull(TriggerTargeting::unitsOfSide(unit.units(), side, unit.isAtker(), true),
                                                  {row.targetActorTypes, {}, row.targetBuildingTypes, {}}, pick, row.isFuzzy);
}

} // namespace

// param1 names a row of a different table on each way: ConfTriggerSummoningMore for the multi one,
// ConfTriggerSummoning for the plain one.
bool TriggerUtil::TriggerEffectSummoning(const Application& use)
{
    return use.effect.incOrDec == kMultiSummoning ? TriggerEffectSummoning1(use) : TriggerEffectSummoning0(use);
}

bool TriggerUtil::DoSummoning(int32_t summoningSn, const BALocation& cell, int32_t radius, int32_t count, bool anyValid,
                              const FightUnit* unit, const TriggerUnitData* parent, bool hide)
{
    const ConfTriggerSummoning* row = summoningRow(summoningSn);
    BAPathFinding::Cells cells;
    if (!row || !FightServer::Instance()->getBAPathFinding()->rdmPositions(cell, footprintOf(unit), radius, count, cells, anyValid))
        return false;
    createUnits(*row, cell, cells, parent, hide, false);
    return true;
}

// A success also when it finds nobody. One whose effects lead back to it fails there.
bool TriggerUtil::TriggerEffectSummoningEx(const Application& use)
{
    const auto* row = rowOf<ConfTriggerSummoningEx>(use.effect.param1.getVal());
    if (!row) return false;
    // Each nested use points to the one that brought it along. If effect A extends to B and B back
    // to A, the second A finds the first by its address and fails, which ends the recursion.
    for (const Application* outer = use.cause; outer; outer = outer->cause)
        if (&outer->effect == &use.effect) return false;
    // Targets are chosen now, even for a delayed summoning; during the delay they are only
    // followed.
    const TriggerTargets targets = chooseTargets(*row, *use.unit);
    if (row->delayTime > 0) TriggerManager::Instance()->pushSummExData(*row, *use.unit, targets);
    else DoSummoningEx(TriggerSummExData(*row, *use.unit, targets));
    // These effects are applied to the targets at once, delay or not, and numbers without a row
    // are skipped. &use becomes their cause, which the check above walks.
    for (FightUnit* target : targets)
        for (const int32_t sn : row->extendEffects)
            if (const auto* effect = rowOf<ConfTriggerEffect>(sn)) TriggerEffectOnce({use.item, target, *effect, use.now, &use});
    TriggerManager::Instance()->setNetSuccEffectId(use.unit->id(), use.effect, targets);
    return true;
}

void TriggerUtil::DoSummoningEx(const TriggerSummExData& summoning)
{
    // Each target gets a ring of its own, drawn afresh, and all the summoned units share the one
    // parent.
    for (const TriggerUnitData& target : summoning.getVecTargetDatas())
        DoSummoningMore(summoning.getConf(), cellOf(target.position), sizeOf(target.width, target.height), summoning.getParentData());
}

} // namespace varn
