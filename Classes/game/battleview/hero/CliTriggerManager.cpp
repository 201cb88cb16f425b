/*
 * Sends each trigger result to one of three places: the unit's actor, the spot recorded at its
 * death, or the actor manager's pool when neither is known. Messages reach doTrigger() by a direct
 * call, or over the event bus when a constant switches that on. Apart from this, init() fills two
 * tables about defence buildings, which the getters read and which answer 0 for what is not
 * listed.
 */
#include "game/battleview/hero/CliTriggerManager.h"

#include "game/battle/trigger/TriggerManager.h"
#include "game/battleview/actor/ActorManager.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/effect/EffectLayout.h"
#include "game/config/ConfBuildingCoreTraits.h"
#include "game/config/ConfResCsb.h"
#include "game/config/ConfTrigger.h"
#include "game/config/ConfTriggerEffect.h"
#include "game/config/ConstantsModel.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundNames.h"
#include "game/model/Types.h"
#include "game/net/handlers/MessageEvents.h"

#include <battle.pb.h>
#include <battle_events.pb.h>

namespace varn {

namespace {

ActorEffects::Ids idsOf(const NumberList<int32_t>& list) { return {list.data(), static_cast<size_t>(list.size())}; }

void showOn(ActorEffects& effects, const msg::DTriggerInfo& info)
{
    effects.playAniTrigger(idsOf(info.triggerids()));
    effects.playAniFailEffect(idsOf(info.faileffectids()));
    effects.playAniSuccEffect(idsOf(info.succeffectids()));
    effects.playAniDisableEffect(idsOf(info.disableeffectids()));
    // A count of 0 leaves the actor's present count as it is.
    if (info.attmulcount() > 0) effects.setAttMulCount(info.attmulcount());
    // Three cases: below 0 the shield is not touched, 0 passes false, and anything above passes
    // true.
    if (info.updateshield() >= 0) effects.updateShield(info.updateshield() > 0);
}

// With no actor left, just the triggers and the succeeded effects are shown; failed and disabled
// effects, the count and the shield are passed over.
void showAfterDeath(const FightActorDeathInfo& where, const msg::DTriggerInfo& info)
{
    const auto play = [&](const std::vector<int32_t>& bottom, const std::vector<int32_t>& top, int32_t sound) {
        CliTriggerManager::playAniInBattleByCfgIds(bottom, where);
        CliTriggerManager::playAniInBattleByCfgIds(top, where);
        // The sound does not depend on the pictures: it is asked for even when none of the rows
        // may play after death.
        AudioManager::playBattleSound(soundOfFile(sound), false, false);
    };
    for (const int32_t id : info.triggerids())
        if (const auto* row = rowOf<ConfTrigger>(id)) play(row->aniBottom, row->aniTop, row->audio);
    for (const int32_t id : info.succeffectids())
        if (const auto* row = rowOf<ConfTriggerEffect>(id)) play(row->aniOnBottom, row->aniOnTop, row->audioOn);
}

// The four lists are stored under the same unit id and told apart by their MsgPoolType.
void park(ActorManager& actors, const msg::DTriggerInfo& info)
{
    actors.insertMsg2Pool(info.id(), MsgPoolType::Trigger, idsOf(info.triggerids()));
    actors.insertMsg2Pool(info.id(), MsgPoolType::FailEffect, idsOf(info.faileffectids()));
    actors.insertMsg2Pool(info.id(), MsgPoolType::SuccEffect, idsOf(info.succeffectids()));
    actors.insertMsg2Pool(info.id(), MsgPoolType::DisableEffect, idsOf(info.disableeffectids()));
}

} // namespace

CliTriggerManager::CliTriggerManager() { ResponderManager::add(this); }

void CliTriggerManager::init(const msg::SCBattleInfo& info)
{
    // A disconnect empties the bus.
    ResponderManager::remove(this);
    // The registration from the constructor may still stand, which is why remove() comes first:
    // this one replaces it and is not put on top of it.
    ResponderManager::add(this);
    m_coreTraits.clear();
    m_triggerGifts.clear();
    // The first entry for a building id wins. A building without a trait gets no entry, so its
    // getter answers 0.
    for (const auto& building : info.defensebuildingequips())
        if (const auto* trait = TriggerManager::traitOf(building)) m_coreTraits.try_emplace(building.buildingid(), trait->sn);
    for (const auto& gift : info.defensebuildingtraits()) m_triggerGifts.try_emplace(gift.buildingtype(), gift.confid());
}

void CliTriggerManager::listResponder() { m_ids = {Event::SCTriggerInfo}; }

void CliTriggerManager::handleResponder(int, const EventArgs& args)
{
    // The constant is true by default, and the event is then ignored here. Acting on it as well as
    // on the direct call would play the same triggers twice.
    if (!ConstantsModel::Instance()->getConstantBool("USE_ONLY_ONE_BATTLE_MSG_PROCESS", true)) doTrigger(*args.get(Event::SCTriggerInfo));
}

void CliTriggerManager::doTrigger(const msg::SCTriggerInfo& message)
{
    for (const auto& info : message.triggerinfo()) {
        ActorManager* actors = ActorManager::Instance();
        if (!actors) return;
        // The order matters: a unit that has an actor plays on it even if a death record exists
        // for the same id.
        if (FightActor* actor = actors->getActor(info.id())) showOn(actor->effects(), info);
        else if (const FightActorDeathInfo* where = actors->getActorDeathInfo(info.id())) showAfterDeath(*where, info);
        else park(*actors, info);
    }
}

void CliTriggerManager::playAniInBattleByCfgIds(const std::vector<int32_t>& csbIds, const FightActorDeathInfo& where)
{
    for (const int32_t id : csbIds) {
        const auto* row = rowOf<ConfResCsb>(id);
        // An effect must be marked for play after death, must not loop and must be a layout; other
        // rows are skipped without stopping the rest.
        if (!row || !row->playAfterDeath || row->isLoop || row->type != ResCsbType::Layout) continue;
        // Every location other than Bottom uses the top anchor.
        const FightActorDeathInfo::Anchor& anchor = row->location == ResCsbLocation::Bottom ? where.bottom : where.top;
        if (engine::Node* node = EffectLayout::lendToScreen(*row, anchor.worldPosition, anchor.scaleX, anchor.scaleY))
            EffectLayout::playForDuration(*node, *row, true);
    }
}

int32_t CliTriggerManager::getTowerCoreTraitSn(const std::string& buildingId) const
{
    const auto it = m_coreTraits.find(buildingId);
    return it == m_coreTraits.end() ? 0 : it->second;
}

int32_t CliTriggerManager::getTowerCoreTriggerGiftSn(int32_t buildingType) const
{
    const auto it = m_triggerGifts.find(buildingType);
    return it == m_triggerGifts.end() ? 0 : it->second;
}

} // namespace varn
