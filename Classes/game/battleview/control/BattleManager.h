// The spine of a battle on the screen. It starts a live battle or a replay, owns what lives for one battle, keeps
// the battle's clock, and plays each message of the battle to the screen when the clock has reached it.
//
// It exists whether or not a battle runs. Whatever it calls may remove the battle or start the next one.
// The queue and what each message does are in BattleMessages.cpp.
#pragma once

#include "game/battle/input/BattleTypes.h"
#include "game/battleview/control/BattleSounds.h"
#include "game/battleview/record/FightReporter.h"
#include "game/core/app/BattleStage.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/event/ResponderManager.h"

#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace varn::msg {
class SCBattleInfo;
class SCFightBegin;
} // namespace varn::msg

namespace varn {

class BattleInfo;
class BattleMgrItem;
class BattleSuperWeaponUnit;
class FightModuleInterface;
struct BattleBuildingResourceInfo;
struct BattleSkillInfo;
struct BattleTroopInfo;

enum class BattleState { Idle = 0, Running = 1, Ended = 2 };

struct BattleMsgQueueItem {
    int id;
    float time;
    std::unique_ptr<google::protobuf::Message> message;
    size_t weight = 0; // of a server's message: what it counts in its tick
};

class BattleManager
    : public Singleton<BattleManager>,
      public IProcess,
      public IResponder,
      public BattleStage,
      public ReplayHost,
      public BattleSounds {
public:
    BattleManager();
    ~BattleManager() override;

    // A record makes a replay, else `info` a live battle. `guide` is 1 for a battle of the tutorial. What cannot be shown ends at
    // once, with a notice.
    void start(ByteArray* record, const msg::SCBattleInfo* info, int guide);
    void fight(const msg::SCBattleInfo& info) override;
    void playServerReport(ByteArray& record) override;
    void playLocalReport(const std::string& path, int guide = 0);
    void playCacheReport();
    // Builds the battle's input, grid and client managers. The record player calls it for a replay.
    void initBattleInfo(const msg::SCBattleInfo& info) override;

    void endBattle(int retTag);
    void removeBattle() override;
    // What has waited for the battle's end begins.
    void leaveBattle();
    void retreatBattle() { m_retreated = true; }
    void resetBattle();

    EBattleType getType() const { return m_type; }
    bool isReplay() const { return m_type == EBattleType::Replay; }
    BattleState getState() const { return m_state; }
    bool inBattle() const { return m_state == BattleState::Running; }
    // Battle seconds.
    float getTime() const { return m_time; }
    float getTotalTime() const { return m_totalTime; }
    float getPlaySpeed() const { return m_speed; }
    void setPlaySpeed(float speed) { m_speed = speed; }
    float getSpeed() const override { return m_speed; }
    BattlePause& pause() override { return m_pause; }
    bool isBattlePause() const { return static_cast<bool>(m_pause); }
    // For scripts: what they clear is over, whoever has asked for it.
    void setBattlePause(bool paused);
    bool isInRetreat() const { return m_retreated; }
    bool isDefender() const { return m_defender; }
    bool isForGuide() const { return m_guide == 1; }

    // The input of the running or the last battle; null before the first.
    BattleInfo* getBaseInfo() const { return m_info.get(); }
    // Null while no battle is on the screen.
    FightModuleInterface* getBattleModule() const;
    BattleTroopInfo* getAtkTroopInfo(const std::string& troopId) const;
    BattleSkillInfo* getAtkSkillInfo(int sn) const;
    const BattleSuperWeaponUnit* getAtkSuperWeapon() const;
    int getSkillCommand() const;
    void setSkillCommond(int points);
    // `out` stays as it is for an unknown building.
    void getBuildingResourcesInfo(const std::string& buildingId, std::vector<BattleBuildingResourceInfo>& out) const;
    // Whether a cell lies in one of the cast areas of the mask: as the battle stands, in a replay as it began.
    bool isPassableForAreaValue(int x, int y, int mask) const;

    BattleTroopInfo* getAvailableTroopInfo() const;
    BattleTroopInfo* getNextCastTroopInfo(const std::string& troopId, bool sameAir) const;
    void setTroopCasted(const std::string& troopId);

    void process(float dt) override;
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

private:
    struct Crew;
    struct Play;

    void beginBattle(const msg::SCFightBegin& message);
    void processMsg();

    std::unique_ptr<Crew> m_crew;
    // Shared with the calls that are under way in it.
    std::shared_ptr<BattleMgrItem> m_item;
    std::deque<BattleMsgQueueItem> m_queue;
    EBattleType m_type = EBattleType::None;
    BattleState m_state = BattleState::Idle;
    int m_guide = 0;
    float m_time = 0;
    float m_totalTime = 0;
    float m_speed = 1;
    bool m_retreated = false;
    bool m_defender = false;
    BattlePause m_pause;
    std::unique_ptr<BattleInfo> m_info;
    std::unique_ptr<msg::SCBattleInfo> m_next; // waits until the player has left this one
};

} // namespace varn
