/*
 * Keeps which skins each type of unit has and which one it wears, and derives images, icons and
 * bonus values from that. Server messages go into m_skinInfos, and each change is told twice: to
 * native listeners by ResponderManager and to scripts as tables. Queries start from a unit's sn,
 * take its category from ConfActor and look that up in m_skinInfos. From there the worn skin leads
 * to a display row for images, or through its logicDataId to a logic row for values.
 */
#include "game/model/SkinModel.h"

#include "engine/base/Format.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinDisplay.h"
#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ActorIcon.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"

#include <army.pb.h>
#include <world.pb.h>

#include <algorithm>

namespace varn {

namespace {

constexpr const char* kIconImage = "army_head_%d.png";

SkinInfo skinOf(const msg::DSkinInfo& skin) { return {skin.skinid(), skin.logicdataid(), skin.status(), skin.expiretime()}; }

// A template so that the same search gives a writable iterator in resetdata and a const one in
// wornLogic.
template <class Skins>
auto findSkin(Skins& skins, int32_t skinId)
{
    return std::find_if(skins.begin(), skins.end(), [&](const SkinInfo& skin) { return skin.skinId == skinId; });
}

// ---- What the scripts get

engine::ScriptDict tableOf(const SkinInfo& skin)
{
    // The expiry goes over as text, so a 64-bit value does not lose digits in a Lua number.
    return {{"skinId", skin.skinId},
            {"logicDataId", skin.logicDataId},
            {"status", skin.status},
            {"expireTime", std::to_string(skin.expireTime)}};
}

engine::ScriptDict tableOf(const ActorSkinInfo& info)
{
    engine::ScriptArray skins;
    skins.reserve(info.skins.size());
    for (const SkinInfo& skin : info.skins) skins.emplace_back(tableOf(skin));
    engine::ScriptDict table{{"actorType", info.actorType}, {"skinId", info.skinId}};
    table["skins"] = std::move(skins); // there may be many
    return table;
}

void tellScripts(const char* event, const engine::ScriptDict& payload) { ScriptEventManager::Instance()->dispatchEvent(event, payload); }

void announceWorn(int32_t actorType, int32_t skinId)
{
    // Listeners of this event get both numbers as texts.
    ResponderManager::dispatch(Event::SkinWorn, std::to_string(actorType), std::to_string(skinId));
}

} // namespace

ActorSkinInfo::ActorSkinInfo(const msg::DActorSkinInfo& message) : actorType(message.actortype()), skinId(message.skinid())
{
    for (const msg::DSkinInfo& skin : message.skins()) skins.push_back(skinOf(skin));
}

// The full state: what was kept goes first, so units missing from the message disappear.
void SkinModel::savedatas(const msg::SCActorSkinInit& message)
{
    clear();
    engine::ScriptDict units;
    // When a type comes twice, try_emplace keeps the first. The script tables are built from the
    // map afterwards, so both sides agree on it.
    for (const msg::DActorSkinInfo& info : message.skininfos()) m_skinInfos.try_emplace(info.actortype(), info);
    for (const auto& [actorType, info] : m_skinInfos) units[std::to_string(actorType)] = tableOf(info);
    ResponderManager::dispatch(Event::SkinsReceived);
    tellScripts("SkinModel_init", units);
}

void SkinModel::updatedata(const msg::DActorSkinInfo& info)
{
    // Replaces the whole record of the type, its list of skins included, or adds it when it is
    // new.
    m_skinInfos[info.actortype()] = ActorSkinInfo(info);
    tellScripts("SkinModel_update", tableOf(ActorSkinInfo(info)));
    ResponderManager::dispatch(Event::SkinsChanged);
    // Sent with every update, also when the worn skin is the same as before.
    announceWorn(info.actortype(), info.skinid());
}

void SkinModel::updatedatabatch(const msg::SCActorSkinBatchInfo& batch)
{
    engine::ScriptDict units;
    for (const msg::DActorSkinInfo& info : batch.skininfos()) {
        m_skinInfos[info.actortype()] = ActorSkinInfo(info);
        // Keyed by position, "0", "1", "2", unlike savedatas, which uses the type as key. The type
        // is inside each table.
        units[std::to_string(units.size())] = tableOf(ActorSkinInfo(info));
    }
    tellScripts("SkinModel_batchUpdate", units);
    ResponderManager::dispatch(Event::SkinsChanged);
    // Listeners get a pointer to the caller's batch, so they may read it only during the dispatch.
    ResponderManager::dispatch(Event::SkinsChangedTogether, &batch);
}

void SkinModel::resetdata(int32_t actorType, const msg::DSkinInfo& expired, int32_t currSkinId, int32_t changed)
{
    if (const auto it = m_skinInfos.find(actorType); it != m_skinInfos.end()) {
        const auto skin = findSkin(it->second.skins, expired.skinid());
        // The expired skin stays in the list with its new status and expiry; a skin that is not in
        // the list is not added.
        if (skin != it->second.skins.end()) *skin = skinOf(expired);
        // The worn skin is set even when the expired one was not found.
        it->second.skinId = currSkinId;
    }
    // Only a change of 1 is announced natively, while the scripts are told in every case and get
    // the value.
    if (changed == 1) announceWorn(actorType, currSkinId);
    tellScripts(
        "SkinModel_reset",
        {{"actorType", actorType}, {"expiredActorSkinInfo", tableOf(skinOf(expired))}, {"currSkinId", currSkinId}, {"change", changed}});
}

const ActorSkinInfo* SkinModel::getSkinInfo(int32_t actorType) const
{
    const auto it = m_skinInfos.find(actorType);
    // Null when the server named no skins for this type. The pointer leads into the map and should
    // not be kept past the next message.
    return it == m_skinInfos.end() ? nullptr : &it->second;
}

// ---- The worn skin

const ConfActorSkinDisplay* SkinModel::wornSkin(int32_t sn) const
{
    const auto* unit = rowOf<ConfActor>(sn);
    // Skins belong to the category, so all units of one category share the worn skin.
    const ActorSkinInfo* info = unit ? getSkinInfo(unit->category) : nullptr;
    return info ? rowOf<ConfActorSkinDisplay>(info->skinId) : nullptr;
}

const ConfActorSkinLogicData* SkinModel::wornLogic(int32_t sn) const
{
    const auto* unit = rowOf<ConfActor>(sn);
    const ActorSkinInfo* info = unit ? getSkinInfo(unit->category) : nullptr;
    if (!info) return nullptr;
    const auto skin = findSkin(info->skins, info->skinId);
    // The worn skin has to be in the type's own list, since only the entry there knows its logic
    // row. Otherwise there is no row, and the values come out as 0.
    return skin == info->skins.end() ? nullptr : rowOf<ConfActorSkinLogicData>(skin->logicDataId);
}

const ConfActorSkinLogicData* SkinModel::nextLogic(int32_t sn) const
{
    const ConfActorSkinLogicData* worn = wornLogic(sn);
    // At the last level nextLevelSn is not positive, so getSkinNextHp and getSkinNextDamage give
    // 0.
    return worn && worn->nextLevelSn > 0 ? rowOf<ConfActorSkinLogicData>(worn->nextLevelSn) : nullptr;
}

int32_t SkinModel::getSkinSn(int32_t sn) const
{
    const auto* skin = wornSkin(sn);
    return skin ? skin->sn : 0;
}

int32_t SkinModel::getViewedSkinSn(int32_t sn) const
{
    const auto* unit = rowOf<ConfActor>(sn);
    // The units of the fortress being viewed, and not the player's own, so m_skinInfos is of no
    // use here.
    const msg::SCViewFortress* view = WorldModel::Instance()->getViewFortress();
    if (!unit || !view) return 0;
    const auto worn = std::ranges::find(view->targetskininfos(), unit->category, &msg::DBattleSkin::actortype);
    // Here skinsn is the sn of a logic row. The step through that row turns it into a skin id, the
    // kind of number that looks up a display row.
    const auto* logic = worn != view->targetskininfos().end() ? rowOf<ConfActorSkinLogicData>(worn->skinsn()) : nullptr;
    return logic ? logic->skinId : 0;
}

// The member pointer picks the value, so the four getters below share one null check.
static int32_t valueOf(const ConfActorSkinLogicData* logic, FInt ConfActorSkinLogicData::* value)
{
    return logic ? (logic->*value).getVal() : 0;
}

int32_t SkinModel::getSkinHp(int32_t sn) const { return valueOf(wornLogic(sn), &ConfActorSkinLogicData::hp); }
int32_t SkinModel::getSkinDamage(int32_t sn) const { return valueOf(wornLogic(sn), &ConfActorSkinLogicData::damage); }
int32_t SkinModel::getSkinNextHp(int32_t sn) const { return valueOf(nextLogic(sn), &ConfActorSkinLogicData::hp); }
int32_t SkinModel::getSkinNextDamage(int32_t sn) const { return valueOf(nextLogic(sn), &ConfActorSkinLogicData::damage); }

// ---- Images

std::string SkinModel::getBattleImage(int32_t sn) const
{
    const auto* unit = rowOf<ConfActor>(sn);
    if (!unit) return {};
    const auto* skin = wornSkin(sn);
    // A skin without a battle image of its own falls back to the unit's.
    return skin && !skin->battleImage.empty() ? skin->battleImage : unit->battleImage;
}

std::string SkinModel::getBattleImageForSn(int32_t displaySn) const
{
    const auto* skin = rowOf<ConfActorSkinDisplay>(displaySn);
    // There is no unit here to fall back to, so an unknown skin gives an empty text.
    return skin ? skin->battleImage : std::string();
}

int32_t SkinModel::getIcon(int32_t sn, int32_t logicDataId) const
{
    return getIconInSkin(sn, logicDataId > 0 ? rowOf<ConfActorSkinLogicData>(logicDataId) : nullptr);
}

int32_t SkinModel::getIconInSkin(int32_t sn, const ConfActorSkinLogicData* logic) const
{
    constexpr int32_t kUnitForUnknown = 285;
    const auto* unit = rowOf<ConfActor>(sn);
    // A unit missing from the table is replaced by the one that the constant names; 0 comes back
    // only when that is missing too, or when the icon found is itself 0.
    if (!unit) unit = rowOf<ConfActor>(constantOf(kUnitForUnknown));
    if (!unit) return 0;

    const auto* asked = logic ? rowOf<ConfActorSkinDisplay>(logic->skinId) : nullptr;
    // The order is the asked skin, then the worn one, then the unit's own icon. If the asked skin
    // has icon 0, the worn one has 12 and the unit has 5, the result is 12.
    if (asked && asked->icon > 0) return asked->icon;
    // Uses unit->sn and not sn, because the unit may have been replaced above.
    const auto* worn = wornSkin(unit->sn);
    return worn && worn->icon > 0 ? worn->icon : unit->icon;
}

std::string SkinModel::getIconImage(int32_t sn) const
{
    // A logic id of 0 asks for no particular skin, so the worn one decides. Icon 12 gives
    // "army_head_12.png".
    const int32_t icon = getIcon(sn, 0);
    return icon > 0 ? engine::format(kIconImage, icon) : std::string();
}

std::string SkinModel::getIconImageForLogicId(int32_t logicDataId) const
{
    const auto* logic = rowOf<ConfActorSkinLogicData>(logicDataId);
    // Goes from the logic row to its display row without looking at units or at what is worn; a
    // gap on the way gives an empty text.
    const auto* skin = logic ? rowOf<ConfActorSkinDisplay>(logic->skinId) : nullptr;
    return skin ? engine::format(kIconImage, skin->icon) : std::string();
}

// The same lookup as a free function, for callers that do not hold the model.
int32_t iconOfActor(int32_t actorSn, int32_t skinLogicId) { return SkinModel::Instance()->getIcon(actorSn, skinLogicId); }

} // namespace varn
