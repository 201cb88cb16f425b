// The world map as the player knows it: fortresses, collectors, reports, clouds, missions; and what the screens
// of the world keep for one another.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/RunningTime.h"
#include "game/model/Journey.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <missions.fwd.h>
#include <shared.fwd.h>
#include <world.fwd.h>

#include <string>

namespace varn {

class WorldModel : public Singleton<WorldModel> {
public:
    static constexpr int32_t kNone = -1;
    static constexpr int32_t kNoCloud = 999;

    WorldModel();
    ~WorldModel() override;
    // Before another login. Missions, sweeps and some of what the screens keep stay.
    void reset();

    // ---- Fortresses. Relation 2 is a lead city, by its player's id; relation 3 the player's lord.
    void saveFortressList(const RecordList<msg::DFortress>& list);
    const RecordMap<int32_t, msg::DFortress>& getFortresses() const { return m_fortresses; }
    msg::DFortress* getFortressById(int32_t id) const { return recordOf(m_fortresses, id); }
    void addLeadCity(msg::DFortress* fortress);
    void removeLeadCity(int64_t playerId);
    msg::DFortress* getLeadCityById(int64_t playerId) const;
    const std::map<int64_t, msg::DFortress*>& getLeadCitys() const { return m_leadCities; }
    msg::DFortress* getLordCity() const { return m_lordCity; }
    // Whether the player holds as many as the headquarters allows.
    bool isFullFortress() const;
    // Whether the server has told of the whole map, not only of places that have changed.
    bool isEnterWorld() const { return m_isMapTold; }
    // Whom an attack on a place means: the player who lives there; or his lord, if he has one. 0 for a garrison.
    int64_t defenderAt(int32_t id, bool lord) const;
    // Right before an attack is sent: whether it still means that player. If not, it is called off with a word.
    bool checkDefender(int64_t player, int32_t id, bool lord) const;
    struct Times {
        RunningTime left, collect; // the record's "leftFortressTime" and "collectLeftTime"
    };
    Times timesAt(int32_t id) const;

    // ---- The own base, fortresses that are looked at or entered
    // Null: there is none any more.
    void saveBaseFortress(const msg::SCBaseFortress* message);
    const msg::SCBaseFortress* getMyFortress() const { return m_baseSaved ? m_baseFortress.get() : nullptr; }
    void viewFortress(int32_t id, bool owner, int32_t npcId);
    void enterFortress(int32_t id);
    void enterContestedFortress(int32_t id);
    // The one on the way home; false without one.
    bool enterNextFortress();
    void saveViewFortress(const msg::SCViewFortress& message);
    void saveContestedFortress(const msg::SCEnterContestedFortress& message);
    msg::SCViewFortress* getViewFortress() const { return m_viewFortress.get(); }
    msg::SCEnterContestedFortress* getContestFortreeInfo() const { return m_contestedFortress.get(); }
    // The last that was asked for; what is seen may be another's.
    int32_t getCityInfoID() const { return m_cityInfoId; }
    PROPERTY(int32_t, ViewedId, 0)
    int32_t getNpcId() const { return m_npcId; }

    // ---- Battle reports, newest first
    void saveBattleReports(const RecordList<msg::DBattleReport>& list);
    void updateBattleReports(const RecordList<msg::DBattleReport>& added, const RecordList<msg::DBattleReport>& changed,
                             const NumberList<int64_t>& removed);
    msg::DBattleReport* getBattleReport(int64_t id) const { return recordOf(m_reports, id); }
    void readBattleReport(int64_t id);
    std::vector<msg::DBattleReport*> getBattleReportList(int32_t reportClass) const;
    std::vector<msg::DBattleReport*> getNoReadPlayerBattleReportList(int32_t reportClass) const;
    bool hasNoReadPlayerBattleReports() const;
    static bool battleReportCompairFunc(const msg::DBattleReport* a, const msg::DBattleReport* b);

    // ---- Resource collectors, clouds
    void saveWorldResCollectorList(const RecordList<msg::DWorldResourceCollector>& list);
    void removeWorldResCollectors(const NumberList<int32_t>& ids);
    void removeWorldResCollector(const msg::SCRemoveWorldResourceCollector& message);
    const RecordMap<int32_t, msg::DWorldResourceCollector>& getWorldResCollectors() const { return m_collectors; }
    void saveCloudList(const NumberList<int32_t>& clouds);
    const std::vector<int32_t>& getOpenedClouds() const { return m_clouds; }

    // ---- Repeats what resources were missing for, after the world map has moved there
    void doResExAttackFortress(int32_t cityId, bool isConquer);
    void doResExRevenge();
    void doResExInvasionFortress(int32_t id);

    // ---- Elite missions
    void saveSCEliteChapter(const msg::SCEliteChapter& message);
    void updateOneMission(const msg::SCEliteMission& message);
    void saveSCSweepResult(const msg::SCSweepResult& message);
    const RecordMap<int32_t, msg::DEliteMission>& getEliteMission() const { return m_missions; }
    const std::map<int32_t, int32_t>& getResiveMissionItems() const { return m_missionItems; }
    const msg::SCEliteChapter* getSCEliteChapterInfo() const { return m_chapter.get(); }
    const msg::SCSweepResult* getSCSweepInfo() const { return m_sweep.get(); }

    // ---- Queues
    void saveCollectQueueInfo(int32_t count, int32_t total)
    {
        m_queueCount = count;
        m_queueTotalCount = total;
    }
    int32_t getQueueCount() const { return m_queueCount; }
    int32_t getQueueTotalCount() const { return m_queueTotalCount; }
    void saveConquerQueueInfo(int32_t count, int32_t total)
    {
        m_conquerCount = count;
        m_conquerTotalCount = total;
    }
    int32_t getConquerCount() const { return m_conquerCount; }
    int32_t getConquerTotalCount() const { return m_conquerTotalCount; }
    bool isConquerFull() const { return m_conquerTotalCount < 1 || m_conquerCount >= m_conquerTotalCount; }
    void deleteOneConquer()
    {
        if (m_conquerCount > 0) --m_conquerCount;
    }

    // ---- What the screens keep for one another
    Journey& journey() { return m_journey; }
    // A fortress of the player's became an oil point.
    PROPERTY(bool, LastFortressCleared, false)
    PROPERTY(int32_t, LastClickCityId, kNone)
    PROPERTY(int32_t, LastCloudId, kNone)
    PROPERTY(int32_t, GoSelectCityId, kNone)
    PROPERTY(int32_t, FirstClosedCloudLevel, kNoCloud)
    PROPERTY(int32_t, OilPointCount, 0)
    PROPERTY(int32_t, SearchType, 0) // 0 scout, 1 before an invasion, 2 before a conquest
    PROPERTY(int32_t, AttackType, 1)
    PROPERTY(int32_t, CurMissionSn, 0)
    PROPERTY(int32_t, SweepNum, 0)
    FLAG_PROPERTY(OpenFightReport, false)
    // Of the last report that was opened.
    PROPERTY(std::string, ReportTargetName, {})

    // The next place round the base for the marker of an invasion.
    engine::Vec2 getMyInvasionPlace();
    void resetMyInvasionPlace() { m_invasionPlaces = 0; }
    void doLuaDispatchEvent(int32_t id) const;

private:
    // Whether another fortress is a lead city or the lord's now.
    bool saveFortress(const msg::DFortress& fortress);

    RecordMap<int32_t, msg::DFortress> m_fortresses;
    std::map<int32_t, Times> m_times;
    bool m_isMapTold = false;
    std::map<int64_t, msg::DFortress*> m_leadCities; // records of m_fortresses
    msg::DFortress* m_lordCity = nullptr;
    RecordMap<int64_t, msg::DBattleReport> m_reports;
    RecordMap<int32_t, msg::DWorldResourceCollector> m_collectors;
    std::vector<int32_t> m_clouds;
    std::shared_ptr<msg::SCBaseFortress> m_baseFortress;
    std::shared_ptr<msg::SCViewFortress> m_viewFortress;
    std::shared_ptr<msg::SCEnterContestedFortress> m_contestedFortress;
    RecordMap<int32_t, msg::DEliteMission> m_missions;
    std::map<int32_t, int32_t> m_missionItems;
    std::shared_ptr<msg::SCEliteChapter> m_chapter;
    std::shared_ptr<msg::SCSweepResult> m_sweep;
    bool m_baseSaved = false;
    Journey m_journey;
    int32_t m_cityInfoId = 0;
    int32_t m_npcId = 0;
    int32_t m_queueCount = 0, m_queueTotalCount = 0;
    int32_t m_conquerCount = 0, m_conquerTotalCount = 0;
    int32_t m_invasionPlaces = 0;
};

} // namespace varn
