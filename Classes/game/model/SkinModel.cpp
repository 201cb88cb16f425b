#include "game/model/SkinModel.h"

#include "game/core/app/Upcalls.h"

#include <skins.pb.h>

namespace varn {

void SkinModel::savedatas(const msg::SCActorSkinInit&) {}
void SkinModel::updatedata(const msg::DActorSkinInfo&) {}
void SkinModel::updatedatabatch(const msg::SCActorSkinBatchInfo&) {}
void SkinModel::resetdata(int32_t, const msg::DSkinInfo&, int32_t, int32_t) {}
const ActorSkinInfo* SkinModel::getSkinInfo(int32_t) const { return nullptr; }
std::string SkinModel::getBattleImage(int32_t) const { return {}; }
std::string SkinModel::getBattleImageForSn(int32_t) const { return {}; }
int32_t SkinModel::getIcon(int32_t, int32_t) const { return {}; }
std::string SkinModel::getIconImage(int32_t) const { return {}; }
std::string SkinModel::getIconImageForLogicId(int32_t) const { return {}; }
int32_t SkinModel::getSkinSn(int32_t) const { return {}; }
int32_t SkinModel::getSkinHp(int32_t) const { return {}; }
int32_t SkinModel::getSkinDamage(int32_t) const { return {}; }
int32_t SkinModel::getSkinNextHp(int32_t) const { return {}; }
int32_t SkinModel::getSkinNextDamage(int32_t) const { return {}; }
const ConfActorSkinDisplay* SkinModel::wornSkin(int32_t) const { return nullptr; }
const ConfActorSkinLogicData* SkinModel::wornLogic(int32_t) const { return nullptr; }
const ConfActorSkinLogicData* SkinModel::nextLogic(int32_t) const { return nullptr; }

static const bool set = (Upcalls::iconOfActor = [](int actor, int skinLogicId) { return SkinModel::Instance()->getIcon(actor, skinLogicId); }, true);

} // namespace varn
