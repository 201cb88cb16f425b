// Which skin each troop and each moving unit of the battle wears, and the pictures that follow from it.
#pragma once

#include "game/core/base/Singleton.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace varn::msg {
class SCBattleInfo;
class SCFightUnitAdd;
} // namespace varn::msg

namespace varn {

class ConfActorSkinLogicData;

class CliSkinManager : public Singleton<CliSkinManager> {
public:
    struct UnitSkin {
        bool isAtker;
        int32_t skinSn; // row of ConfActorSkinLogicData
        int32_t sn;     // row of ConfActor
    };

    void init(const msg::SCBattleInfo& info);
    void clean();
    // Before the units' actors are made.
    void doFightUnitAdd(const msg::SCFightUnitAdd& message);

    const UnitSkin* getSkinData(const std::string& unitId) const;
    const ConfActorSkinLogicData* getSkinCfg(const std::string& unitId) const;
    // What the skin leaves empty comes from the unit's own row. False when neither is known.
    bool getAllSkinBattleImages(const std::string& unitId, std::string& battleImage, std::string& otherImage) const;
    bool getSkinBattleImage(const std::string& unitId, std::string& battleImage) const;
    // The number of the head picture on a troop's button; the two sns are rows of ConfActor.
    int32_t getSkinIcon(const std::string& troopId, int32_t actorSn, int32_t fallbackSn) const;

private:
    std::unordered_map<std::string, int32_t> m_atkTroopSkins, m_defTroopSkins;
    std::unordered_map<std::string, UnitSkin> m_unitSkins;
};

} // namespace varn
