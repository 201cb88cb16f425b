// The triggers of one battle: who has which, their clock, the groups that share damage, and the frame's report.
//
// A frame first advances all items and only then fires those that are due, so what a firing sets off counts for the
// next frame. Whatever triggers and buffs changed goes out once a frame, as SCTriggerInfo and SCTriggerLineInfo.
#pragma once

#include "game/battle/trigger/TriggerTypes.h"
#include "game/core/base/Singleton.h"

#include <map>
#include <set>
#include <string>

namespace varn::msg {
class DBattleDefenseBuildingEquipInfo;
class SCBattleInfo;
} // namespace varn::msg

namespace varn {

class ConfBuildingCoreTraits;
class ConfTrigger;
class ConfTriggerEffect;
class ConfTriggerSummoningEx;
class TriggerSummExData;

// What happened at one unit in this frame.
struct TriggerNetData {
    static constexpr int32_t kUnchanged = -1;
    using Cells = std::map<std::string, std::pair<int32_t, int32_t>>; // by unit id

    std::set<int32_t> triggerIds;
    std::set<int32_t> failEffectIds;
    std::set<int32_t> succEffectIds;
    std::set<int32_t> disableEffectIds;
    int32_t attMulCount = kUnchanged;
    int32_t shield = kUnchanged;
    std::map<int32_t, Cells> lineTargets; // by the line's sn
};

class TriggerManager : public Singleton<TriggerManager> {
public:
    TriggerManager();
    ~TriggerManager() override;

    // The trait of a full set of equal cores, at the star of the weakest; or null.
    static const ConfBuildingCoreTraits* traitOf(const msg::DBattleDefenseBuildingEquipInfo& building);

    void init(const msg::SCBattleInfo& info);
    // After the units.
    void process(float dt);

    // Replaces the unit's triggers by its createTriggerList().
    void addTriggerItemByFightUnit(FightUnit& unit);
    // Null and dead units get nothing; sns without a row are skipped.
    void insertTriggerItem(FightUnit* unit, const std::vector<int32_t>& triggerSns);
    void insertTriggerItem(const std::vector<FightUnit*>& units, const std::vector<int32_t>& triggerSns);
    const TriggerList& getTriggerList(const std::string& unitId);
    // Takes effects of these types out of the unit's triggers; triggers without effects go.
    void removeTriggerItem(const FightUnit& unit, const std::vector<int32_t>& effectTypes);
    // One trigger for each sn.
    void removeTriggerItemIds(const FightUnit& unit, const std::vector<int32_t>& triggerSns);
    // The unit has left the battle, or one of its delayed summonings has fired.
    void fightUnitDie(const std::string& unitId, bool afterDelayedAction);

    void triggerConditon(const std::string& unitId, TriggerConditionType type, const TriggerReport& report = {});

    void setNetTriggerId(const std::string& unitId, const ConfTrigger& trigger, const TriggerTargets& targets);
    void setNetSuccEffectId(const std::string& unitId, const ConfTriggerEffect& effect, const TriggerTargets& targets);
    void setNetSuccEffectId(const std::string& unitId, int32_t effectSn) { m_reports[unitId].succEffectIds.insert(effectSn); }
    void setNetFailEffectId(const std::string& unitId, int32_t effectSn) { m_reports[unitId].failEffectIds.insert(effectSn); }
    void setNetDisableEffectId(const std::string& unitId, int32_t effectSn) { m_reports[unitId].disableEffectIds.insert(effectSn); }
    void setNetAttMulCount(const std::string& unitId, int32_t count) { m_reports[unitId].attMulCount = count; }
    void setNetShield(const std::string& unitId, int32_t shield) { m_reports[unitId].shield = shield; }

    // A group is named by the sn of the effect that made it; each side has its own.
    void insertUnit2SpirtLinkMap(const FightUnit& unit, int32_t groupSn);
    void insertUnit2FatalBondsMap(const FightUnit& unit, int32_t groupSn);
    // Hurts the unit's linked comrades with their share, and answers what is left for itself.
    int32_t doSpirtLinkHurt(FightUnit& unit, int32_t damage);
    // Hurts those bound to the unit on top of its own damage.
    void doFatalBondsHurt(FightUnit& unit, int32_t damage);

    // 0 when there is none.
    int32_t getTowerCoreTriggerSn(const std::string& buildingId) const;
    int32_t getTowerCoreTraitGiftSn(int32_t buildingType) const;

    // Also for attackers who have just died.
    bool isSummoningAttackers() const;

    void pushSummExData(const ConfTriggerSummoningEx& row, const FightUnit& parent, const TriggerTargets& targets);

private:
    using LinkGroups = std::map<std::pair<bool, int32_t>, std::set<std::string>>; // by attacking side and sn

    void initTowerCoreTriggerMap(const msg::SCBattleInfo& info);
    void initTowerCoreTraitGiftMap(const msg::SCBattleInfo& info);
    void fireDueTriggers(float dt);
    void processSummonings(float dt);
    void setNetTirggerLineInfo(const std::string& unitId, int32_t lineSn, const TriggerTargets& targets);
    void sendSCTriggerInfo();
    // Forgets the others.
    static std::vector<FightUnit*> livingMembers(LinkGroups& groups, const FightUnit& unit, int32_t groupSn);

    std::map<std::string, int32_t> m_towerCoreTriggers;
    std::map<int32_t, int32_t> m_traitGifts;
    LinkGroups m_spiritLinks;
    LinkGroups m_fatalBonds;
    std::map<std::string, TriggerList> m_triggers;
    std::vector<std::unique_ptr<TriggerSummExData>> m_summonings;
    std::map<std::string, TriggerNetData> m_reports;
};

} // namespace varn
