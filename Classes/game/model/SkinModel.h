// Which skins the player owns for a unit type, and which one it wears. The scripts mirror every change.
//
// A worn skin is a row of ConfActorSkinDisplay; its row of ConfActorSkinLogicData tells what it does in battle.
#pragma once

#include "game/core/base/Singleton.h"

#include <army.fwd.h>

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace varn {

class ConfActorSkinDisplay;
class ConfActorSkinLogicData;

struct SkinInfo {
    int32_t skinId = 0;
    int32_t logicDataId = 0;
    int32_t status = 0;
    int64_t expireTime = 0;
};

struct ActorSkinInfo {
    ActorSkinInfo() = default;
    explicit ActorSkinInfo(const msg::DActorSkinInfo& message);

    int32_t actorType = 0;
    int32_t skinId = 0; // worn
    std::vector<SkinInfo> skins;
};

class SkinModel : public Singleton<SkinModel> {
public:
    void savedatas(const msg::SCActorSkinInit& message);
    void updatedata(const msg::DActorSkinInfo& info);
    void updatedatabatch(const msg::SCActorSkinBatchInfo& batch);
    // A trial has run out.
    void resetdata(int32_t actorType, const msg::DSkinInfo& expired, int32_t currSkinId, int32_t changed);
    void clear() { m_skinInfos.clear(); }

    // By unit type. All others by a row of ConfActor.
    const ActorSkinInfo* getSkinInfo(int32_t actorType) const;
    std::string getBattleImage(int32_t sn) const;
    std::string getBattleImageForSn(int32_t displaySn) const;
    // Of that skin, else of the worn one, else of the unit.
    int32_t getIcon(int32_t sn, int32_t logicDataId) const;
    int32_t getIconInSkin(int32_t sn, const ConfActorSkinLogicData* logic) const;
    std::string getIconImage(int32_t sn) const;
    std::string getIconImageForLogicId(int32_t logicDataId) const;
    int32_t getSkinSn(int32_t sn) const;
    // That of the same soldier in the city that is looked at: its owner's.
    int32_t getViewedSkinSn(int32_t sn) const;
    int32_t getSkinHp(int32_t sn) const;
    int32_t getSkinDamage(int32_t sn) const;
    int32_t getSkinNextHp(int32_t sn) const;
    int32_t getSkinNextDamage(int32_t sn) const;

private:
    const ConfActorSkinDisplay* wornSkin(int32_t sn) const;
    const ConfActorSkinLogicData* wornLogic(int32_t sn) const;
    const ConfActorSkinLogicData* nextLogic(int32_t sn) const;

    std::map<int32_t, ActorSkinInfo> m_skinInfos;
};

} // namespace varn
