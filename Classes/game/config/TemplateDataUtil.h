// Questions that more than one table answers, or that look for something else than a key. Of several rows that
// fit, the one with the smallest key counts.
#pragma once

#include <cstdint>
#include <string>

namespace varn {

class ConfActor;
class ConfActorAudio;
class ConfActorType;
class ConfBuildingAudio;
class ConfDecoStaticLocation;
class ConfStaticLocation;

class TemplateDataUtil {
public:
    // Size and type of a building or decoration. Leaves them alone when there is no such row.
    static void getMapUnitInfoById(int32_t sn, int32_t& width, int32_t& height, int32_t& type);
    static std::string getHitEffectOfWeapon(int32_t weaponSn);
    // The frames of an effect in the direction of that angle, in degrees.
    static std::string getBattleEffect(const std::string& name, float angle);
    static std::string getResourceIcon(int32_t currency);

    static std::string getActorIcon(int32_t actorSn, int32_t skinLogicId);
    static bool isAirActor(int32_t actorSn);
    // How troops join a battle: 1 on land, 2 by air, 3 amphibious, 4 as land troops at sea; 0 = not at all.
    static int32_t getTroopAddType(int32_t actorSn, bool air, bool seaBattle);
    static const ConfActorType* getConfActorType(int32_t actorSn);
    // The row of the same chain at that level, below 1 at the first.
    static const ConfActor* getActorConfByBuildingType(const ConfActor& row, int32_t level);

    static const ConfActorAudio* getActorAudio(int32_t category, int32_t type);
    static const ConfBuildingAudio* getBuildingAudio(int32_t buildingType1, int32_t buildingType2);
    static const ConfStaticLocation* getStaticLocation(int32_t buildingType, int32_t building);
    static const ConfDecoStaticLocation* getStaticLocation(int32_t buildingType1, int32_t buildingType2, int32_t building);
};

} // namespace varn
