// The battle server on the device. It takes a battle's input and the player's commands, runs the battle frame by
// frame, and tells what happens in the messages that a remote server would send: each goes to its handler and into
// the record.
//
// A frame: units, bullets and paths; triggers; the player's skills; troops that come; hero skills; the end test.
//
// A handler may remove the battle, and begin the next one, in the middle of anything. Then the emitter does not
// return: the call that came from outside is unwound, and nothing of the old battle runs on.
//
// The bodies: FightServer.cpp (life, frame), Commands.cpp, Events.cpp, Result.cpp.
#pragma once

#include "game/battle/server/BattleHost.h"
#include "game/battle/unit/FightUnitData.h"
#include "game/core/event/ProcessManager.h"

#include <battle.fwd.h>
#include <battle_events.fwd.h>

#include <span>

namespace varn {

class BAPathFinding;
class BattleInfo;
class FightDataManager;
class FightUnitManager;
struct BALocation;
struct BattleBuildingInfo;
struct BattleCastAreaInfo;
struct SBulletData;
struct TriggerUnitData;

class FightServer : public IProcess {
public:
    enum class State { Idle, Running, Ended };

    // Numbers that a battle reads often: from the constants and switches as they were when it began.
    struct Settings {
        float maxStep = 10;       // a longer frame does not count for the duration
        float rangeCheckTime = 0; // between two looks of a unit under way
        engine::Vec2 planeOffset; // cells from an aircraft to the ground that it is seen above
        int32_t troopUnitsPerFrame = 1;
        float planeTakeOffTime = 0, planeLoadTime = 0, planeLandingRange = 0, planeTurnRange = 0;
    };

    FightServer(BattleHost& host, BattleRecorder& recorder);
    ~FightServer() override;
    // From begin() to remove(), else null.
    static FightServer* Instance();
    static FightServer* OriInstance();

    // The map must be set up. False while a battle runs, and without a map.
    bool begin(const BattleInfo& info, const msg::SCBattleInfo& message);
    void process(float dt) override;
    // The frames go on until the battle is removed; the result is sent only when the end has been shown.
    void end(int32_t result);
    void sendBattleEndMesage(int32_t result) const;
    void remove();

    // The player's commands. Cells are whole numbers, positions are in grid space.
    void CSTroopAdd(const std::string& troopId, int32_t x, int32_t y);
    void CSSuperWeaponAdd(int32_t x, int32_t y);
    void CSSuperWeaponSkillStart(const std::string& unitId);
    void CSBattleSkillUse(int32_t sn, bool forTarget, int32_t cellX, int32_t cellY, float x, float y, const std::string& targetId);
    // Aims a skill that waits for it.
    void CSBattleSkillUseRequest(const std::string& skillUseId, float x, float y);
    void CSBattleGroupOperation(int32_t groupId, bool forTarget, float x, float y, const std::string& targetId);
    void CSBattlePause(float seconds)
    {
        if (m_battle) m_host.pause().holdFor(seconds);
    }
    void CSFightRetreat();
    void CSFightEnd() { end(0); }

    State getState() const { return m_state; }
    // Battle time, in seconds.
    float getTime() const { return m_time; }
    bool isRetreating() const { return m_retreating; }
    // Whoever hears a message meanwhile has it from here.
    bool isSpeaking() const { return m_callsFromOutside > 0; }
    const Settings& settings() const { return m_settings; }
    // These only while a battle runs.
    bool isTimeUp() const;
    // A skill, or those whom a fallen attacker leaves behind.
    bool isHelpComing() const;
    BattleInfo& getBattleInfo() const;
    FightDataManager* getFightDataManager() const;
    FightUnitManager* getFightUnitManager() const;
    BAPathFinding* getBAPathFinding() const;
    // AreaBit: what may be dropped on a cell; 0 outside the map.
    uint8_t getCastArea(int32_t x, int32_t y) const;
    const BattleCastAreaInfo& getCastAreas() const;
    void addCastArea(int32_t x, int32_t y, uint8_t bits);
    // The path finder learns what stands on the cells before its next search.
    void updatePathFinding() { m_pathsStale = true; }

    // Summons. The three lists run side by side; without a parent the units are the attacker's.
    void createFightUnits(const std::vector<int32_t>& actorSns, const std::vector<int32_t>& skinSns, const BALocation& centreCell,
                          const std::vector<BALocation>& cells, const TriggerUnitData* parent, bool hide, bool atOwnCells);
    void doSkillCommandChange(const std::string& buildingId, int32_t skill, int32_t useCount, int32_t change);
    void doTriggerEffectCommandChange(const std::string& unitId, int32_t triggerSn, int32_t effectSn, int32_t change, bool allowNegative);

    // Each stamps its message with the battle time, where it has a field for that.
#define EMITTED(Name) void Name(msg::Name& message);
#include "game/battle/server/emitted.def"

#undef EMITTED

    void doFightUnitAdd(std::span<FightUnitData* const> units);
    void doBossAdd(const FightUnitData& body, std::span<FightUnitData* const> weapons);
    void doFightUnitMove(const std::string& id, const std::vector<engine::Vec2>& path);
    void doFightUnitStop(const std::string& id, const engine::Vec2& position);
    void doFightUnitAttack(const SBulletData& bullet);
    void doFightUnitActive(const std::string& id);
    // Tells the hit points that the unit has now. `recovered`: some of the loss came back at once.
    void doFightUnitHpChange(const FightUnitData& unit, const std::string& attackerId = {}, int32_t weaponSn = 0, bool recovered = false,
                             DamageSource source = DamageSource::OverTime, int32_t param = 0);
    void doFightUnitHurtRecover(const std::string& id, int32_t hp);
    void doFightUnitMoveSpeedChange(const std::string& id, float speed, float addRate);
    void doFightUnitImmobilize(const std::string& id);
    void doFightUnitRetreated(const std::string& id);
    void doFightUnitDie(const std::string& id);
    void doFightUnitKillone(const std::string& id, int32_t count);
    void doFightUnitRemove(const FightUnit& unit);
    void doSkillCureBegin(const std::string& id);
    void doSkillCureEnd(const std::string& id);
    void doTargetChanged(const std::string& id, const std::string& targetId, TargetKind kind);
    void doDomeOpen(const std::string& id);
    void doFlameBegin(const std::string& id, int32_t weaponSn);
    void doFlameEnd(const std::string& id);
    void doFlamed(const std::string& id, float seconds);
    void doUnlockBeach();
    void doPlaneTakeOff(const std::string& id, const engine::Vec2& position);
    void doPlaneLanding(const std::string& id, float timeLeft);
    void doUnitTransformOver(const std::string& id, EFightUnitActionStatus status);
    void doSuperWeaponSkillStart(const FightUnit& unit);
    void doSuperWeaponSkillEnd(const FightUnit& unit);

private:
    // All that lives for one battle.
    struct Battle;
    struct Removed {};

    // Every call from outside goes through here.
    template <class Work>
    void run(Work&& work);
    void throwIfRemoved(const Battle* battle) const;
    template <class Message>
    void emit(Message& message, int id, void (*handler)(google::protobuf::Message*));

    void setUp(Battle& battle, const msg::SCBattleInfo& message);
    void step(Battle& battle, float dt);
    void doRealTimeData(Battle& battle);
    void finish(Battle& battle, int32_t result);
    void sendUnitCheckData(const FightDataManager& world);
    void doSCFightBegin(const msg::SCBattleInfo& info);
    void doLoot(const BattleBuildingInfo& building);
    int32_t changeCommandPoints(int32_t change, bool allowNegative);
    void reportCommandPoints(int32_t change, const std::string& buildingId);

    BattleHost& m_host;
    BattleRecorder& m_recorder;
    std::shared_ptr<Battle> m_battle;
    State m_state = State::Idle;
    Settings m_settings;
    float m_time = 0;
    bool m_retreating = false;
    bool m_realTimeDirty = false;
    mutable bool m_pathsStale = false;
    bool m_gradualDropFirstBattle = true;
    int m_callsFromOutside = 0;
};

} // namespace varn
