/*
 * Runs a carrier and its planes as fight units. A plane joins its carrier when it is constructed;
 * when the carrier's weapon fires, the first planes of the wing are placed about it and allowed to
 * take off. Each plane then goes through its states, with clocks that process advances and most
 * changes of state clear, and flies paths made here of straight lines. A duration must therefore
 * be written after the change of state it belongs to.
 */
#include "game/battle/unit/Aircraft.h"

#include "game/battle/input/SkinUtils.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/map/Grid.h"
#include "game/config/ConfAircraftCarriers.h"
#include "game/config/ConfWeapon.h"

#include <algorithm>

namespace varn {

using engine::Vec2;

namespace {

// In cells from the carrier. Two planes share (1, -1).
constexpr Vec2 kWaveOffsets[] = {
    {0, 0}, {0, 1}, {1, 1},  {1, 0},  {1, -1}, {1, -1}, {0, -1},  {-1, -1}, {-1, 0},  {-1, 2}, {0, 2},  {1, 2}, {2, 2},
    {2, 1}, {2, 0}, {2, -1}, {2, -2}, {1, -2}, {0, -2}, {-1, -2}, {-2, -2}, {-2, -1}, {-2, 0}, {-2, 1}, {-2, 2}};

// What strengthens a carrier's attack strengthens that of its planes.
class FightUnitAircraftPlaneBuffData : public FightUnitBuffData {
public:
    explicit FightUnitAircraftPlaneBuffData(FightUnit& plane) : FightUnitBuffData(plane), m_carrier(plane.parent) {}

    // The carrier's value takes the place of the plane's own and is not added to it. Once the
    // carrier is gone, the plane's own counts again.
    double getEffectVal(TriggerEffectType type) const override
    {
        return isCarriers(type) ? m_carrier.get()->buffData->getEffectVal(type) : FightUnitBuffData::getEffectVal(type);
    }
    bool getEffectState(TriggerEffectType type) const override
    {
        return isCarriers(type) ? m_carrier.get()->buffData->getEffectState(type) : FightUnitBuffData::getEffectState(type);
    }

private:
    bool isCarriers(TriggerEffectType type) const
    {
        using enum TriggerEffectType;
        return (type == ATTACK || type == ATT_SPEED || type == ATT_ADDITION) && m_carrier.get();
    }

    UnitRef m_carrier;
};

Vec2 withinMap(Vec2 point)
{
    battleMap().revisePixPos(point);
    return point;
}

} // namespace

FightUnitAircraftCarriers::FightUnitAircraftCarriers(FightServer& battle, FightUnitData& record)
    : FightUnit(battle, record), m_wing(wingOf(record))
{}

const ConfAircraftCarriers* FightUnitAircraftCarriers::wingOf(const FightUnitData& carrier)
{
    return rowOf<ConfAircraftCarriers>(SkinUtils::GetAircraftCarriersInfoSn(carrier.sn, carrier.skinSn));
}

// Also true for a carrier that has no planes.
bool FightUnitAircraftCarriers::isPlaneFull() const
{
    return std::ranges::all_of(m_planes, [](const FightUnitAircraftPlane* plane) { return plane->getState() == PlaneState::Standby; });
}

void FightUnitAircraftCarriers::chgAttackSpeed()
{
    const float rate = attackSpeedRate();
    for (FightUnitAircraftPlane* plane : m_planes) plane->setWeaponRate(rate);
}

void FightUnitAircraftCarriers::processAttack()
{
    if (!m_wing || weapons.empty() || !weapons.front().fireAircraftCarriers(server.getTime())) return;
    // With batches {3, 5} and a last number of 4, the waves are 3, 5, 4, 4 and so on.
    const int32_t wave = m_waveIndex < m_wing->planBatchNum.size() ? m_wing->planBatchNum[m_waveIndex] : m_wing->lastPlanNum;
    ++m_waveIndex;
    // A negative number must become 0 before the cast, or it would turn into a huge count. A wave
    // of 30 is cut to the 25 offsets.
    const size_t count = std::min(static_cast<size_t>(std::max(wave, 0)), std::size(kWaveOffsets));
    // Who hears of a launch may end the battle, and with it the wing.
    for (size_t i = 0; i < count && i < m_planes.size(); ++i) m_planes[i]->launch(position() + kWaveOffsets[i] * kCellSize, attackTarget());
}

void FightUnitAircraftCarriers::doDie()
{
    cleanAircraftPlane();
    FightUnit::doDie();
}

// A plane without a weapon has one bullet, and each plane starts fully loaded.
FightUnitAircraftPlane::FightUnitAircraftPlane(FightServer& battle, FightUnitData& record)
    : FightUnit(battle, record), m_maxBullets(weapons.empty() ? 1 : weapons.front().conf().attackNumMax.getVal()), m_bullets(m_maxBullets)
{
    buffData = std::make_unique<FightUnitAircraftPlaneBuffData>(*this);
    if (auto* carrier = dynamic_cast<FightUnitAircraftCarriers*>(parent.get())) carrier->addAircraftPlane(*this);
}

FightUnitAircraftPlane::~FightUnitAircraftPlane() { groundWing(); }

void FightUnitAircraftPlane::groundWing() const
{
    if (auto* carrier = dynamic_cast<FightUnitAircraftCarriers*>(parent.get())) carrier->cleanAircraftPlane();
}

void FightUnitAircraftPlane::doDie()
{
    groundWing();
    FightUnit::doDie();
}

// Only puts the plane in place and allows the take-off. leaveDeck changes the state and uses the
// permission up, so one launch serves one take-off.
void FightUnitAircraftPlane::launch(const Vec2& from, const FightUnit* target)
{
    positionSynchro.addStop(from);
    placeAt(from);
    wait();
    setAttackTarget(target);
    m_takeOffAllowed = true;
}

void FightUnitAircraftPlane::process(float dt, float time)
{
    FightUnit::process(dt, time);
    switch (m_state) {
    case PlaneState::Loading:
        m_clocks.load += dt;
        // The count does not fall while loading. With a load time of 2, 5 seconds give 5 / 2 =
        // 2.5, cut to 2, unless the plane already holds more or m_maxBullets is lower.
        m_bullets = std::min(std::max(m_bullets, truncated(m_clocks.load / server.settings().planeLoadTime)), m_maxBullets);
        break;
    case PlaneState::TakingOff: m_clocks.takeOff += dt; break;
    case PlaneState::Landing: m_clocks.landing += dt; break;
    case PlaneState::AttackMove:
        m_clocks.attackMove += dt;
        if (m_clocks.attackMoveTime <= m_clocks.attackMove) setState(PlaneState::Attacking);
        break;
    default: break;
    }
}

void FightUnitAircraftPlane::setState(PlaneState state)
{
    // These three leave the clocks as they are; any other state, even the one already set, starts
    // them again.
    if (state != PlaneState::Standby && state != PlaneState::Returning && state != PlaneState::ReturnPath) m_clocks = {};
    m_state = state;
}

bool FightUnitAircraftPlane::isTakeOffOver() const { return m_clocks.takeOff >= server.settings().planeTakeOffTime; }

bool FightUnitAircraftPlane::isAllowLanding() const
{
    const FightUnit* carrier = parent.living();
    if (!carrier) return false;
    const Vec2 way = position() - carrier->position();
    // The larger axis counts, so the zone is a square: at a range of 100, a plane 90 off on both
    // axes may land though it is 127 away.
    return std::max(std::abs(way.x), std::abs(way.y)) <= server.settings().planeLandingRange;
}

void FightUnitAircraftPlane::leaveDeck(PlaneState state)
{
    setState(state);
    m_takeOffAllowed = false;
    server.doPlaneTakeOff(id(), position());
}

void FightUnitAircraftPlane::returnBack()
{
    setState(PlaneState::Returning);
    // Bullets left over are dropped, so loading counts up from none.
    m_bullets = 0;
    setUnitTarget(parent.get());
}

void FightUnitAircraftPlane::landing()
{
    setState(PlaneState::Landing);
    // Must follow setState, which clears the clocks.
    m_clocks.landingTime = secondsTo(pathDestination);
    server.doPlaneLanding(id(), m_clocks.landingTime);
}

float FightUnitAircraftPlane::secondsTo(const Vec2& point) const
{
    // Without speed the time is 0, so an attack move ends at the next process.
    return getRealSpeed() > 0 ? position().distance(point) / getRealSpeed() : 0;
}

void FightUnitAircraftPlane::doAttackEnd()
{
    --m_bullets;
    // The state goes first: it clears the clocks, and the path finding then writes attackMoveTime,
    // which process waits for.
    setState(PlaneState::AttackMove);
    planeAttackMovePathFinding();
}

// On a long way each plane takes a turn of its own, so that a wave spreads.
void FightUnitAircraftPlane::planeAttackPathFinding()
{
    if (!isPathFindingEnd()) return;
    const Vec2 from = position(), to = attackTargetPos;
    beginFindPathToAttackTarget();
    const float range = server.settings().planeTurnRange;
    if (from.distance(to) <= range) return endPathFinding({from, to});
    // The turn lies towards the target on both axes. From (0, 0) to (500, -300) with a range of
    // 100, x falls within 0 to 100 and y within -100 to 0.
    const float x = from.x + (to.x > from.x ? 1.0f : -1.0f) * CalculateUtil::Random(0, range);
    const float y = from.y + (to.y > from.y ? 1.0f : -1.0f) * CalculateUtil::Random(0, range);
    endPathFinding({from, withinMap({x, y}), to});
}

// Between two runs: to some point from which the target is in range.
void FightUnitAircraftPlane::planeAttackMovePathFinding()
{
    if (!isPathFindingEnd()) return;
    // Dividing by about the root of 2 keeps the square's corners in range: 100 gives 70.7, and a
    // corner at (70.7, 70.7) is about 100 away.
    const float reach = getMaxRange() / 1.414f;
    const float x = CalculateUtil::Random(-reach, reach);
    const float y = CalculateUtil::Random(-reach, reach);
    const Vec2 destination = withinMap(attackTargetPos + Vec2(x, y));
    beginFindPathToMassPosition();
    endPathFinding({position(), destination});
    m_clocks.attackMoveTime = secondsTo(destination);
}

void FightUnitAircraftPlane::planeReturnPathFinding()
{
    if (!isPathFindingEnd()) return;
    setState(PlaneState::ReturnPath);
    beginFindPathToUnit();
    // One straight line, without the turn that a long way out has.
    endPathFinding({position(), pathDestination});
}

} // namespace varn
