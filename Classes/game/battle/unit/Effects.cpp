// What acts on a unit for a while (fire, healing, stuns, speed-ups), its dome, and the triggers that it starts with.
#include "game/battle/unit/FightUnit.h"

#include "game/battle/hero/HeroSkillManager.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/TriggerGroup.h"
#include "game/battle/trigger/TriggerItem.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfBuildingCoreTraits.h"
#include "game/config/ConfHeroUnitStar.h"

namespace varn {

namespace {

// The time from the first call of openDome until the dome counts as open.
constexpr float kDomeOpeningSeconds = 0.75f;

// Empty slots stay in the list; createTriggerList drops numbers below 1.
template <class Row>
std::vector<int32_t> triggerSnsOf(const Row& row)
{
    return {row.triggerId1, row.triggerId2, row.triggerId3, row.triggerId4, row.triggerId5, row.triggerId6};
}

void append(std::vector<int32_t>& list, const std::vector<int32_t>& more) { list.insert(list.end(), more.begin(), more.end()); }

} // namespace

void FightUnit::addDotItem(int32_t damage, float interval, float duration)
{
    // A burning unit takes no second fire: the new one neither adds to the first nor prolongs it.
    if (dotItem.active) return;
    dotItem.reset(damage, interval, duration);
    server.doFlamed(id(), duration);
}

void FightUnit::addCureItem(const BattleSkillCureItem& item)
{
    // Begin is sent for the first cure only, and processCureItems sends the matching end when the
    // last one is gone, so overlapping cures show as one.
    if (cureItems.empty()) server.doSkillCureBegin(id());
    cureItems.push_back(item);
    if (!isWall()) reportSkill(item.effectSn);
}

// A new stun replaces the running one, even if it ends sooner.
void FightUnit::startImmobilize(float duration, DamageSource source, int32_t skillEffectSn)
{
    immobilized = attackedByEMP = true;
    immobilizeDuration = duration;
    immobilizeStart = server.getTime();
    if (source == DamageSource::Skill && !isWall()) reportSkill(skillEffectSn);
}

void FightUnit::addMoveSpeedUp(float duration, float value)
{
    moveSpeedUp = {.active = true, .value = value, .duration = duration};
    chgMoveSpeed();
}

// A second speed-up replaces the first instead of adding to it. The speed is reckoned anew at
// once, and again when the time is up.
void FightUnit::addAttackSpeedUp(float duration, float value)
{
    attackSpeedUp = {.active = true, .value = value, .duration = duration};
    chgAttackSpeed();
}

void FightUnit::reportSkill(int32_t skillEffectSn) const { report(TriggerConditionType::Skill, {.skillEffectSn = skillEffectSn}); }

bool FightUnit::SpeedUp::process(float dt)
{
    // True only in the step that ends the speed-up, after the reset, so the caller reckons the
    // speed without it. The time must be exceeded: with a duration of 1 and steps of 0.25 it ends
    // on the fifth.
    if (!active || !((elapsed += dt) > duration)) return false;
    *this = {};
    return true;
}

void FightUnit::processEffects(float dt)
{
    if (immobilized && now - immobilizeStart >= immobilizeDuration) {
        immobilized = false;
        server.doFightUnitStop(id(), position());
    }
    // Fire has no attacker, so nobody is struck back or marked as the last attacker, but the
    // defence still softens it.
    if (dotItem.active && dotItem.process(dt)) hurt(dotItem.value, DamageSource::OverTime, 0, {}, 0, false);
    if (moveSpeedUp.process(dt)) chgMoveSpeed();
    if (attackSpeedUp.process(dt)) chgAttackSpeed();
    if (!cureItems.empty()) processCureItems(dt);
    HeroSkillManager::Instance()->applyChanges(*this);
}

void FightUnit::processCureItems(float dt)
{
    for (BattleSkillCureItem& item : cureItems)
        if (item.process(dt)) hurt(item.amount, DamageSource::Skill, item.effectSn, {}, 0, false);
    // Dropped after the ticks, so a tick that falls in a cure's last step still counts.
    std::erase_if(cureItems, [](const BattleSkillCureItem& item) { return item.elapsed > item.duration; });
    if (cureItems.empty()) server.doSkillCureEnd(id());
}

// Meant to be called again and again. The first call notes the time and announces the opening;
// later calls only compare the clock, and the first one past the opening time sets domeOpened.
void FightUnit::openDome()
{
    if (domeOpened) return;
    if (std::exchange(domeOpening, true)) {
        domeOpened = now - domeOpenTime > kDomeOpeningSeconds;
        return;
    }
    domeOpenTime = now;
    server.doDomeOpen(id());
}

// Gathers the numbers from the unit's own row, then from its hero, then from the modifying rule,
// and makes one item for each valid number. Repeated numbers are kept and give several items.
void FightUnit::createTriggerList(TriggerList& items)
{
    items.clear();
    if (!data->actorConf && !data->buildingConf) return;
    const TriggerGroup& groups = *TriggerGroup::Instance();
    const TriggerModifyData rule = data->actorConf ? groups.getActorModifyData(data->sn, data->skinConf ? data->skinSn : 0, isAtker())
                                                   : groups.getBuildinngModifyData(data->buildingConf->sn, isAtker());
    // A clean rule leaves the unit without triggers, those of its hero and the rule's own
    // addIdList included.
    if (rule.isClean) return;

    std::vector<int32_t> sns = data->actorConf ? actorTriggerSns() : buildingTriggerSns();
    append(sns, heroTriggerSns());
    append(sns, rule.addIdList);
    for (const int32_t sn : sns) {
        if (sn < 1) continue;
        auto item = std::make_unique<TriggerItem>(*this, sn);
        // The rule's removals also apply to the triggers that it added itself.
        if (!item->removeTriggerEffectByType(rule.removeTypeList)) items.push_back(std::move(item));
    }
}

std::vector<int32_t> FightUnit::actorTriggerSns() const
{
    std::vector<int32_t> sns = triggerSnsOf(*data->actorConf);
    if (!data->skinConf) return sns;
    // This drops only the actor's own triggers; those of the skin follow below and stay.
    if (data->skinConf->isCloseActorTrigger > 0) sns.clear();
    append(sns, data->skinConf->triggerList);
    return sns;
}

// A tower's own cores count before what all towers of its type are given.
std::vector<int32_t> FightUnit::buildingTriggerSns() const
{
    std::vector<int32_t> sns = triggerSnsOf(*data->buildingConf);
    if (data->buildingConf->sn <= 0) return sns;
    const TriggerManager& triggers = *TriggerManager::Instance();
    if (const int32_t core = triggers.getTowerCoreTriggerSn(id()); core >= 1) sns.push_back(core);
    else if (const auto* gift = rowOf<ConfBuildingCoreTraits>(triggers.getTowerCoreTraitGiftSn(data->buildingType)))
        sns.push_back(gift->triggerId);
    return sns;
}

// An attacker gets the hero's list without conditions. A defender gets it only if his category or
// building type is on the hero's list of kinds, where an empty list admits them all.
std::vector<int32_t> FightUnit::heroTriggerSns() const
{
    const ConfHeroUnitStar* star = HeroSkillManager::Instance()->getConfHeroUnitStar(id());
    if (!star) return {};
    if (isAtker()) return star->atkTriggerList;
    const std::vector<int32_t>& kinds = data->actorConf ? star->defEnableActorTypeList : star->defEnableBuildingTypeList;
    const bool enabled = kinds.empty() || CalculateUtil::IsInVector(kinds, data->actorConf ? data->category : data->buildingType);
    return enabled ? star->defTriggerList : std::vector<int32_t>();
}

} // namespace varn
