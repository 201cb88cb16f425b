// The buffs that take a unit out of its own hands. Once a second the strongest of them says where it goes.
#include "game/battle/trigger/FightUnitBuffData.h"

#include "game/battle/map/BattleMapManager.h"
#include "game/battle/server/FightDataManager.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/TriggerUtil.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfTriggerEffect.h"

namespace varn {

namespace {

// A frightened unit gets a path for so many seconds.
constexpr double kFearSeconds = 2;
// Upper bound for the length of one fear path, however fast the unit runs.
constexpr int32_t kMostFearCells = 300;

} // namespace

// The chain stops at the first step that answers true, so its order is the ranking: retreat, mind
// control, pull, fear, and taunt last.
void FightUnitBuffData::processControl()
{
    if (processRetreat() || processMindControl() || processForceMass() || processFear()) return;
    processTaunt();
}

// Gives no path itself. Answering true only keeps the weaker controls from steering a unit that is
// retreating, and the same goes for mind control.
bool FightUnitBuffData::processRetreat() const { return m_unit.server.isRetreating() && m_unit.isMover(); }

bool FightUnitBuffData::processMindControl() const { return getCommonEffectState(Type::MIND_CONTROL); }

// When the other unit has died, the link's effect ends.
const FightUnit* FightUnitBuffData::livingEndOf(Link& link, Type type)
{
    if (link.unitId.empty()) return nullptr;
    if (const FightUnit* other = m_unit.units().getFightUnitById(link.unitId, true)) return other;
    // The id is cleared so that the end is set off once. The entries are only dated back, so the
    // type's bit in m_active still holds fear or taunt off during this round.
    link.unitId.clear();
    expireEarly(type);
    return nullptr;
}

bool FightUnitBuffData::processForceMass()
{
    const FightUnit* puller = livingEndOf(m_forceMass, Type::FORCE_MASS);
    if (!puller) return false;
    // Time multiplied by speed: two seconds at a value of 150 pull the unit over a distance of
    // 300.
    const double distance = secondsOf(m_forceMass.effect->duration) * m_forceMass.effect->value.getVal();
    const auto end = TriggerUtil::GetForceMassEndPos(m_unit.position(), puller->position(), distance, m_unit.data->areaValue);
    if (end) m_unit.forcePath({m_unit.position(), *end});
    return end.has_value();
}

bool FightUnitBuffData::processFear()
{
    if (!getEffectState(Type::FEAR) || m_active & bitsOf(Type::FORCE_MASS, Type::FORCE_PUSH)) return false;
    // At a speed of 100 and cells of 20, two seconds give 10 cells, and 11 are asked for below.
    // Capping before the 1 is added keeps the sum from overflowing and the total at 300.
    const int32_t cells = truncated(kFearSeconds * m_unit.getRealSpeed() / BattleMapManager::getGridSize());
    m_unit.forcePath(TriggerUtil::CalsFearPosList(m_unit.position(), std::min(cells, kMostFearCells - 1) + 1, m_unit.data->areaValue));
    return true;
}

bool FightUnitBuffData::processTaunt()
{
    if (m_active & bitsOf(Type::FORCE_MASS, Type::FORCE_PUSH)) return false;
    const FightUnit* taunter = livingEndOf(m_taunt, Type::TAUNT);
    if (!taunter) return false;
    // The taunt is given as a mass order for this one unit. It is built anew each round, so it
    // follows a taunter that moves.
    const BattleMassInfo order{
        .startTime = m_unit.server.getTime(),
        .duration = static_cast<float>(secondsOf(m_taunt.effect->duration)),
        .toUnit = true,
        .target = taunter,
        .position = taunter->position(),
        .kind = BattleMassInfo::Kind::Taunt,
        .gridX = taunter->data->xgrid,
        .gridY = taunter->data->ygrid};
    const int32_t area = m_unit.server.getFightDataManager()->getAreaOfGrid(order.gridX, order.gridY);
    m_unit.units().checkMassForAttackers(order, m_unit, order.gridX, order.gridY, area);
    return true;
}

// After a fright or a push the unit looks around anew.
void FightUnitBuffData::comeToSenses()
{
    // Order, target and remembered target all go, so nothing from before the fright is resumed.
    m_unit.stopMass();
    m_unit.setAttackTarget(nullptr);
    m_unit.setPreAttackTargetId({});
}

} // namespace varn
