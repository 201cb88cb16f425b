// What simulation and screen both work out from a battle's input and the tables.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

namespace varn {

class ConfNpcMap;

class BattleUtils {
public:
    // Cell indexes, ascending.
    using Cells = std::vector<int32_t>;
    // By AreaBit.
    using CastAreas = std::map<uint8_t, Cells>;

    // Where troops may be dropped. Without a map, `areas` is left alone.
    static void CalcCastAreaInfo(const msg::SCBattleInfo& battle, CastAreas& areas);
    // The ground that lies more than one cell from every blocking building.
    static void calcCastAreaGround(const ConfNpcMap& map, const msg::SCBattleInfo& battle, Cells& cells);
    static void calcCastAreaShip(const ConfNpcMap& map, Cells& cells);
    static void calcCastAreaSeaArea(const ConfNpcMap& map, Cells& cells);
    static void calcCastAreaSeaBeach(const ConfNpcMap& map, Cells& cells);

    static bool IsSeaFightType(int32_t battleType);
    static constexpr int64_t GetCliqueHeroId(int32_t heroId, bool attacker) { return int64_t{heroId} + (attacker ? 100000 : 200000); }

    static void InitMapSkinWeapon();
    // A group below 0 keeps the weapon, group 0 takes it away, another replaces it when it has one for that actor.
    static void GetWeaponBySkinGroup(int32_t group, int32_t actorSn, int32_t& weaponSn);
    // The weapons of an actor in a skin; nothing is written for an unknown actor.
    static void GetSkinWeapon(int32_t actorSn, int32_t skinSn, int32_t& weapon1, int32_t& weapon2, int32_t& deathWeapon);
};

} // namespace varn
