// League against league: the battle and its two sides, the maps of members, logs and reports; and the world
// craft, where leagues contest territories.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/RunningTime.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <league_battle.fwd.h>

#include <string>

namespace varn {

// One side of a league battle.
struct GuildBattle {
    int64_t leagueId = 0;
    std::string name;
    int32_t flag = 0;
    int32_t exploits = 0;
    std::vector<int32_t> completeTasks;
    RecordMap<int64_t, msg::DLeagueBattleParticipateMember> members;
};

// The map of one league's members.
struct GuildMapData {
    int32_t mapType = 0;
    int64_t leagueId = 0;
    int32_t honor = 0;
    int32_t successHonor = 0;
    int32_t failedHonor = 0;
    std::string name;
    int32_t flag = 0;
    RecordMap<int64_t, msg::DLeagueBattleMember> members;
    RecordMap<int32_t, msg::DLeagueDeco> decorations;
    int32_t exploit = 0;
};

class GuildWarModel : public Singleton<GuildWarModel> {
public:
    enum Side : int32_t { Attacker = 1, Defender = 2 };
    static constexpr int32_t kNoVersion = -1;

    GuildWarModel();
    ~GuildWarModel() override;
    // Before another login and when the player changes leagues. Logs, reports and world craft stay.
    void reset();

    // ---- The battle. State -1: none; above 0: it runs.
    void saveBattleState(int32_t state, int64_t leftTime);
    int32_t getBattleState() const { return m_state; }
    int64_t getStateLeftTime() const { return m_stateTime.shown(); }
    void saveLeagueBattle(const msg::SCLeagueBattle& message);
    void updateLeagueBattle(const msg::SCUpdateLeagueBattle& message);
    void updateLeagueBattle(const msg::SCLeagueBattleParticipateMembers& message);
    void updateLeagueBattle(const msg::SCLeagueBattleTasks& message);
    void updateLeftDareTimes(int32_t times);
    void leagueBattleEnd();
    // Null without a battle.
    msg::SCLeagueBattle* getLeagueBattle() const { return m_battle.get(); }
    int64_t getLeagueBattleLeftTime() const { return m_battleTime.shown(); }
    GuildBattle* getAttacker() const { return m_attacker.get(); }
    GuildBattle* getDefender() const { return m_defender.get(); }
    // 1 is the attacker, anything else the defender.
    std::vector<const msg::DLeagueBattleParticipateMember*> getGuildBattleMyMember(int32_t side) const;
    std::vector<const msg::DLeagueBattleLog*> getGuildBattleLog(int32_t side) const;
    std::vector<const msg::DLeagueBattleBattleReport*> getGuildBattleHistory() const;
    void saveLeagueLog(const msg::SCLeagueBattleLogs& message);
    void saveLeagueBattleReports(const msg::SCLeagueBattleBattleReports& message);
    void deleteLeagueBattleReports(const msg::SCLeagueBattleRemoveBattleReport& message);

    // ---- The maps: the own one, and that of the league that is looked at. Null without one.
    void saveMyMapBeforBattle(const msg::SCLeagueBattleMap* message) { saveMap(m_myMap, message); }
    void saveMyMapBattling(const msg::SCLeagueBattleMap* message) { saveMap(m_myMap, message); }
    void saveSearchOtherBeforBattle(const msg::SCLeagueBattleMap* message) { saveMap(m_otherMap, message); }
    void saveSearchOtherBattling(const msg::SCLeagueBattleMap* message) { saveMap(m_otherMap, message); }
    GuildMapData* getMyMap() const { return m_myMap.get(); }
    GuildMapData* getOtherMap() const { return m_otherMap.get(); }
    msg::DLeagueBattleMember* getMemberById(int64_t id) const;
    void openBox(int64_t memberId);
    void setAttacking(int64_t leagueId, int64_t memberId, bool attacked);
    void updateLeagueExplort(const msg::SCUpdateLeagueExploit& message);

    // ---- World craft
    void saveWorldCraft(const msg::SCWorldCraft& message);
    void saveWorldCraftRank(const msg::SCWorldCraftRank& message);
    void saveWorldOnceData(const msg::SCWorldTerritory& message);
    const msg::SCWorldCraft* getWorldCraft() const { return m_craft.get(); }
    const msg::SCWorldCraftRank* getWorldCraftRank() const { return m_craftRank.get(); }
    // What the player knows already, for the next request; -1 when it is nothing.
    int32_t getWorldCraftVersion() const;
    int32_t getWorldCraftRankVersion() const;
    const msg::SCWorldTerritory* getWorldOnceData(int32_t id) const { return recordOf(m_territories, id); }
    int32_t getWorldItemVision(int32_t id) const;
    void savePrivilegeTime(int32_t kind, int64_t leftTime);
    int64_t getPrivilegeTime(int32_t kind) const;
    // Until the player can collect crystal again.
    void saveStone(int64_t leftTime) { m_stoneTime = RunningTime(leftTime); }
    int64_t getStone() const { return m_stoneTime.shown(); }

    // ---- Set by message handlers
    PROPERTY(bool, NextMatchOpen, true)
    PROPERTY(RunningTime, NextMatchTime, {})
    PROPERTY(int32_t, CrystalState, 0)
    PROPERTY(RunningTime, CrystalTime, {})
    PROPERTY(int64_t, NotOpenedLeftTime, 0)
    PROPERTY(int32_t, Pattern, 0)
    PROPERTY(int32_t, ResType, 0)

private:
    void saveMap(std::shared_ptr<GuildMapData>& map, const msg::SCLeagueBattleMap* message);
    GuildBattle* sideOf(int64_t leagueId) const;

    std::shared_ptr<GuildMapData> m_myMap, m_otherMap;
    std::shared_ptr<GuildBattle> m_attacker, m_defender;
    std::shared_ptr<msg::SCLeagueBattle> m_battle;
    RecordMap<int64_t, msg::DLeagueBattleLog> m_logs;
    RecordMap<int64_t, msg::DLeagueBattleBattleReport> m_reports;
    std::shared_ptr<msg::SCWorldCraft> m_craft;
    std::shared_ptr<msg::SCWorldCraftRank> m_craftRank;
    RecordMap<int32_t, msg::SCWorldTerritory> m_territories;
    std::map<int32_t, RunningTime> m_privilegeTimes;
    RunningTime m_stateTime, m_battleTime, m_stoneTime;
    int32_t m_state = -1;
};

} // namespace varn
