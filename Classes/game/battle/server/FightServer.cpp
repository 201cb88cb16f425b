/*
 * Carries one battle at a time from begin() to remove(). begin() checks the map, takes the
 * settings, makes the Battle and joins the ProcessManager, and setUp() then builds the parts and
 * starts the record. From there process() hands each frame, scaled by the game speed, to step(),
 * unless a pause holds it. end() only changes how the frames go on; remove() alone brings the
 * state back to Idle, so it must come before the next begin(). The getters reach into m_battle,
 * which exists just between those two calls.
 */
#include "game/battle/server/Battle.h"

#include "engine/base/Log.h"
#include "game/battle/ai/BattleDebugManager.h"
#include "game/battle/map/Grid.h"
#include "game/battle/server/BattleFactory.h"
#include "game/config/ConfConstants.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/StringUtil.h"

#include <battle.fwd.h>
#include <battle.pb.h>

namespace varn {

namespace {

FightServer* theServer = nullptr;

// Rows of ConfConstants.
namespace Constant {
enum : int32_t { RangeCheckTime = 163, TroopUnitsPerFrame = 289, PlaneOffsetX = 290, PlaneOffsetY = 291, MaxStep = 336 };
}

std::optional<float> constant(int32_t sn)
{
    // A missing row and a text that is no number look alike to the caller, who puts in a default.
    // A row that says 0 stays 0.
    const auto* row = rowOf<ConfConstants>(sn);
    if (!row || !StringUtil::BeginsWithNumber(row->value)) return std::nullopt;
    return StringUtil::ParseFloat(row->value);
}

FightServer::Settings currentSettings()
{
    const ServerConfig& switches = *ServerConfig::Instance();
    const auto offsetX = constant(Constant::PlaneOffsetX), offsetY = constant(Constant::PlaneOffsetY);
    // The plane offset is taken whole or not at all: with only one of its two rows readable it is
    // (-7, 7). At least one troop unit comes per frame, so a row of 0 still gives 1 and troops
    // cannot get stuck.
    return {.maxStep = constant(Constant::MaxStep).value_or(10),
            .rangeCheckTime = constant(Constant::RangeCheckTime).value_or(0),
            .planeOffset = offsetX && offsetY ? engine::Vec2(*offsetX, *offsetY) : engine::Vec2(-7, 7),
            .troopUnitsPerFrame = std::max(truncated(constant(Constant::TroopUnitsPerFrame).value_or(1)), 1),
            .planeTakeOffTime = switches.getSwitchFloat("SEA_AIRCRAFT_PLANE_TAKE_OFF_TIME", 1),
            .planeLoadTime = switches.getSwitchFloat("SEA_AIRCRAFT_PLANE_LOAD_TIME", 0.1f),
            .planeLandingRange = switches.getSwitchFloat("SEA_AIRCRAFT_PLANE_LANDING_RANGE", 160),
            .planeTurnRange = switches.getSwitchFloat("SEA_AIRCRAFT_PLANE_RDM_TAKE_OFF_RAGE", 240)};
}

} // namespace

FightServer::FightServer(BattleHost& host, BattleRecorder& recorder) : m_host(host), m_recorder(recorder) { theServer = this; }

FightServer::~FightServer()
{
    // A server made later has taken the place already and must keep it.
    if (theServer == this) theServer = nullptr;
}

// Asks for the battle and not for the state, so a battle that has ended is still found until it is
// removed.
FightServer* FightServer::Instance() { return theServer && theServer->m_battle ? theServer : nullptr; }
FightServer* FightServer::OriInstance() { return theServer; }

bool FightServer::begin(const BattleInfo& info, const msg::SCBattleInfo& message)
{
    // Ended is refused as well as Running.
    if (m_state != State::Idle) return false;
    if (!info.isPlayable() || battleMap().getGridXCount() <= 0) {
        engine::log("battle %lld cannot begin: its map or its boss is missing", info.base.battleId);
        return false;
    }
    // Set before any message goes out, so that a handler that calls begin() during the set-up is
    // turned away.
    m_state = State::Running;
    m_settings = currentSettings();
    m_time = 0;
    m_retreating = false;
    // The first frame works out the standing, and the first request for the path finder fills it.
    m_realTimeDirty = m_pathsStale = true;
    m_battle = std::make_shared<Battle>(*this, info, message);
    ProcessManager::add(this);
    run([&](Battle& battle) { setUp(battle, message); });
    return true;
}

void FightServer::setUp(Battle& battle, const msg::SCBattleInfo& message)
{
    battle.world = BattleFactory::createFightDataManager(battle.info.battleType, *this);
    battle.units = BattleFactory::createFightUnitManager(battle.info.battleType, *this);
    battle.pathFinder = BattleFactory::createBAPathFinding(battle.info.battleType);
    battle.skins.init(message);
    battle.heroSkills.init(message);
    battle.triggers.init(message);
    battle.triggerGroup.init(message); // asks the scripts
    // A script may have removed the battle. Leave before the recorder starts on a battle that is
    // gone.
    throwIfRemoved(&battle);

    m_recorder.start(battle.info.base.battleId);
    m_recorder.addMessage(0, MsgId::SCBattleInfo, message);
    doSCFightBegin(message);
    battle.spawner.addFixedUnits();
    battle.world->checkLockBeach(); // there may be no guard at all
}

void FightServer::remove()
{
    if (!m_battle) return;
    m_state = State::Idle;
    m_gradualDropFirstBattle = false;
    m_host.pause().end();
    ProcessManager::remove(this);
    // Gives up the server's own share only. From here on throwIfRemoved() sees a pointer that
    // differs from the old battle's.
    m_battle.reset();
}

void FightServer::throwIfRemoved(const Battle* battle) const
{
    // The pointer differs both when no battle is left and when a new one has begun. With no call
    // from outside under way there is nothing to unwind.
    if (m_battle.get() != battle && m_callsFromOutside > 0) throw Removed();
}

void FightServer::process(float dt)
{
    // Battle time stands still during a pause, which runs on unscaled time. Otherwise a frame of
    // 0.02 s at speed 2 is a step of 0.04 s.
    if (BattlePause& pause = m_host.pause()) pause.process(dt);
    else run([&](Battle& battle) { step(battle, dt * m_host.getSpeed()); });
}

void FightServer::step(Battle& battle, float dt)
{
    // Two clocks: with a maxStep of 10, a step of 12 s moves m_time by 12 and leaves the duration
    // alone. The time limit goes by m_time, the result reports the duration.
    if (dt < m_settings.maxStep) battle.duration += dt;
    m_time += dt;
    battle.units->process(dt, m_time);
    battle.triggers.process(dt);
    battle.skills.process(dt);
    battle.spawner.processTroopAdd();
    if (m_state != State::Ended && battle.info.battleType == BattleType::NpcAttack) battle.spawner.processDefenceAtt();
    battle.heroSkills.process(dt);
    // While nobody stands, the end comes as soon as no help does.
    const bool due = std::exchange(m_realTimeDirty, false) || isTimeUp() || battle.world->isAttackOver();
    // The dirty flag is used up in each step, even after the end. Once the time is up this holds
    // by itself, without the flag.
    if (due && m_state == State::Running) doRealTimeData(battle);
    if (BattleDebugManager* debug = BattleDebugManager::Instance()) debug->process(dt);
}

void FightServer::end(int32_t result)
{
    // A second call finds the state Ended and does nothing, so the first result stands.
    if (m_state == State::Running) run([&](Battle& battle) { finish(battle, result); });
}

bool FightServer::isTimeUp() const { return m_time > static_cast<float>(m_battle->info.base.duration); }
bool FightServer::isHelpComing() const { return m_battle->skills.isUnderWay() || m_battle->triggers.isSummoningAttackers(); }
BattleInfo& FightServer::getBattleInfo() const { return m_battle->info; }
FightDataManager* FightServer::getFightDataManager() const { return m_battle ? m_battle->world.get() : nullptr; }
FightUnitManager* FightServer::getFightUnitManager() const { return m_battle ? m_battle->units.get() : nullptr; }

BAPathFinding* FightServer::getBAPathFinding() const
{
    if (!m_battle) return nullptr;
    // Several changes between two searches cost one rebuild. The flag is mutable because this
    // happens inside a const getter.
    if (std::exchange(m_pathsStale, false))
        m_battle->pathFinder->init({battleMap().getGridXCount(), battleMap().getGridYCount(), m_battle->world->getPathFindingInfo().cells});
    return m_battle->pathFinder.get();
}

uint8_t FightServer::getCastArea(int32_t x, int32_t y) const
{
    return battleMap().isGridValid(x, y) ? m_battle->castArea.cells[static_cast<size_t>(battleMap().getIndexOfXY(x, y))] : 0;
}

const BattleCastAreaInfo& FightServer::getCastAreas() const { return m_battle->castArea; }

void FightServer::addCastArea(int32_t x, int32_t y, uint8_t bits)
{
    // Bits are only ever added here: a cell with 1 that gets 2 holds 3. Cells outside the map are
    // passed over.
    if (battleMap().isGridValid(x, y)) m_battle->castArea.cells[static_cast<size_t>(battleMap().getIndexOfXY(x, y))] |= bits;
}

void FightServer::createFightUnits(const std::vector<int32_t>& actorSns, const std::vector<int32_t>& skinSns, const BALocation& centreCell,
                                   const std::vector<BALocation>& cells, const TriggerUnitData* parent, bool hide, bool atOwnCells)
{
    // Lists of unequal length drop the whole summons, since no entry could be matched for certain.
    if (actorSns.size() != skinSns.size() || actorSns.size() != cells.size()) return;
    std::vector<UnitSpawner::Summoned> summoned;
    for (size_t i = 0; i < cells.size(); ++i) summoned.push_back({actorSns[i], skinSns[i], cells[i]});
    m_battle->spawner.summon(summoned, parent, hide, atOwnCells ? std::nullopt : std::optional(centreCell));
}

} // namespace varn
