// Fills a BattleInfo from the server's message, or from that of somebody else's record. This is where the input is
// checked: an entry that cannot take part is logged and left out, and numbers are brought into what a battle can
// reckon with.
#pragma once

#include "game/battle/input/BattleInfo.h"
#include "game/model/Types.h"

#include <battle.fwd.h>

#include <unordered_set>

namespace varn {

class BattleInfoReader {
public:
    BattleInfoReader(const msg::SCBattleInfo& message, BattleInfo& info) : m_message(message), m_info(info) {}
    void read();

private:
    void readBase();
    void initAreaRectMap();
    BattleTroopInfo troopOf(const msg::DBattleTroop& troop);
    std::vector<BattleTroopUnitInfo> unitsOf(const RecordList<msg::DBattleActor>& actors);
    void addAtkTroopInfo(const msg::DBattleTroop& troop);
    void addDefTroopInfo(const msg::DBattleTroop& troop);
    void decorateAtkTroopInfo();
    void addBuildingInfo(const msg::DBattleBuilding& building);
    void addSceneObjInfo(const msg::DBattleBuilding& object);
    void addSkillInfo(int32_t sn);
    BattleSuperWeaponUnit superWeaponOf(const msg::DBattleSuperWeapon& weapon);
    void addNpcTroopInfo(const msg::DBattleNPCTroop& troop);
    void addBuffInfo(const msg::DBattleBuffInfo& buff);
    void initBossInfo(const msg::DBattleBossInfo& boss);
    void initHeroUnits(const msg::DBattleHeroActor& hero);

    void joinGroup(int32_t groupId, const std::string& id);
    // Each logs why it says no.
    bool claimId(const std::string& id);
    bool admitActor(const std::string& id, int32_t sn);
    bool isOnMap(const std::string& id, int32_t x, int32_t y) const;

    const msg::SCBattleInfo& m_message;
    BattleInfo& m_info;
    AreaRect m_grid;
    std::unordered_set<std::string> m_unitIds;
};

} // namespace varn
