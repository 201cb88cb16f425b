/*
 * Turns the skills that were paid for into calls on the FightUnitManager. add() puts a use into
 * m_pending, where it waits for its delay or for points from aim(); process() then lets its
 * effects loose through doSkillUse() and doSkillEffect(). Most effects are handed over at once,
 * but damage over time goes into m_dots and immobilizing into m_stuns. process() goes through the
 * three lists in that order, so what a skill adds to the later two is already dealt with in the
 * same frame. The rows of skills and effects are held by pointer and must outlive the items.
 */
#include "game/battle/server/PlayerSkills.h"

#include "game/battle/input/BattleTypes.h"
#include "game/battle/map/Grid.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/TriggerUtil.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfSkillEffect.h"

namespace varn {

using engine::Vec2;

namespace {

// "effectClass" of an effect's row.
namespace EffectClass {
enum : int32_t { RangeDamage = 1, Mass = 2, RangeCure = 3, Immobilize = 5, Strengthen = 6, DamageOverTime = 7, Common = 10 };
}

// Seconds: as long as the screen takes to show the skill coming.
float delayOf(const ConfSkill& skill)
{
    // An air bomb gets 0 from the default, which does not matter, as it waits for its aim. The
    // particle cannon does not wait for its 0.5 s either; they only push back its end time.
    switch (skill.skillType) {
    case SkillType::Bomb: return 1.5f;
    case SkillType::Mass: return 0.75f;
    case SkillType::Strengthen: return 1;
    case SkillType::Emp:
    case SkillType::Particle: return 0.5f;
    case SkillType::Nuke: return 3.75f;
    // The row is in milliseconds: 1500 gives 1.5.
    case SkillType::Common: return static_cast<float>(skill.delayTime) / 1000;
    default: return 0;
    }
}

RangeArea damageAreaOf(const ConfSkillEffect& effect, const Vec2& position)
{
    return {position, effect.maxDamageRadius, effect.targetType};
}

// The kind of area is a parameter because a single blow takes it from the row, while the ticks of
// lasting damage use Whole.
RangeDamage damageOf(const ConfSkillEffect& effect, const Vec2& position, int32_t aoeType)
{
    return {.damage = effect.damagePH,
            .fromAtker = true,
            .area = damageAreaOf(effect, position),
            .aoeType = aoeType,
            .source = DamageSource::Skill,
            .param = effect.sn};
}

void reportTo(const FightUnitManager::Units& units, const ConfSkillEffect& effect)
{
    for (const FightUnit* unit : units) unit->reportSkill(effect.sn);
}

} // namespace

bool PlayerSkills::needsAim(const ConfSkill& skill)
{
    return skill.skillType == SkillType::AirBomb || skill.skillType == SkillType::Particle;
}

void PlayerSkills::add(const BattleSkillUseInfo& use)
{
    BattleSkillUseItem& item = m_pending.emplace_back(BattleSkillUseItem{.use = use, .delay = delayOf(*use.skill)});
    const auto* effect = rowOf<ConfSkillEffect>(use.skill->skillEffect1);
    // Without a row for its first effect a particle cannon keeps the defaults, one shot and an end
    // time of 0. An air bomb always has its one shot.
    if (use.skill->skillType != SkillType::Particle || !effect) return;
    item.shotsLeft = effect->damageNum;
    // With a persist of 4 the cannon is given up after 4.5 s, counted from its use and not from
    // its first shot.
    item.endTime = item.delay + effect->persist;
}

bool PlayerSkills::aim(const std::string& useId, const Vec2& point)
{
    const auto item = std::ranges::find_if(m_pending, [&](const BattleSkillUseItem& pending) { return pending.use.id == useId; });
    if (item == m_pending.end()) return false;
    // Only queued here; the next process() fires it. The aims of a skill that needs none are never
    // read.
    item->aims.push_back(point);
    return true;
}

void PlayerSkills::process(float dt)
{
    // The items sit in lists, so erasing one leaves the others where they are, and erase() gives
    // the next to go on with.
    for (auto item = m_pending.begin(); item != m_pending.end();) item = processSkill(*item, dt) ? m_pending.erase(item) : std::next(item);
    for (auto item = m_dots.begin(); item != m_dots.end();) item = processSkillDot(*item, dt) ? m_dots.erase(item) : std::next(item);
    // The list is emptied before the loop, so each stun works once and a new one could not disturb
    // the walk.
    for (const AreaItem& item : std::exchange(m_stuns, {})) processSkillImmobolize(item, dt);
}

// For a particle cannon the end is tested with the time before this frame, so aims that arrive in
// the frame where its time runs out are still fired.
bool PlayerSkills::processSkill(BattleSkillUseItem& item, float dt)
{
    item.elapsed += dt;
    if (!needsAim(*item.use.skill)) {
        // The delay must be passed, not just reached: with 1.5 s and frames of 0.5 s the skill
        // goes off in the fourth frame. The same test then reports the item done, so it fires
        // exactly once.
        if (item.elapsed > item.delay) doSkillUse(item.use);
        return item.elapsed > item.delay;
    }
    // A slow frame brings the aims of several shots at once, the last of them when the time has run out in it.
    const std::vector<Vec2> aims = std::exchange(item.aims, {});
    for (const Vec2& aim : aims) {
        // Aims beyond the last shot are dropped: with two shots left and three aims, two fire and
        // the third ends the loop.
        if (item.shotsLeft-- <= 0) break;
        item.use.position = aim;
        doSkillUse(item.use);
    }
    // An air bomb waits for its aim however long that takes.
    return (!aims.empty() && item.shotsLeft <= 0) || (item.use.skill->skillType == SkillType::Particle && item.elapsed - dt > item.endTime);
}

bool PlayerSkills::processSkillDot(AreaItem& item, float dt)
{
    item.elapsed += dt;
    item.sinceTick += dt;
    if (item.sinceTick > item.effect->attackInterval) {
        // The overshoot is not carried over, so there is at most one tick per frame. With an
        // interval of 0.5 s and frames of 0.2 s, damage falls every 0.6 s, and none at the very
        // start.
        item.sinceTick = 0;
        m_server.getFightUnitManager()->doRangeDamage(damageOf(*item.effect, item.position, AoeType::Whole));
    }
    return item.elapsed > item.effect->persist;
}

void PlayerSkills::processSkillImmobolize(const AreaItem& item, float dt)
{
    constexpr float kWorthwhile = 0.1f;
    const ConfSkillEffect& effect = *item.effect;
    // This frame counts as spent: 3 s with a frame of 0.05 s immobilizes for 2.95 s. If 0.1 s or
    // less remains, nothing happens.
    const float left = effect.persist - dt;
    if (!(left > kWorthwhile)) return;
    const RangeArea area{item.position, effect.effectRange, effect.specEffectTargetType};
    m_server.getFightUnitManager()->doRangeImmobilize(true, area, left, DamageSource::Skill, effect.sn);
}

void PlayerSkills::doSkillUse(const BattleSkillUseInfo& use)
{
    // An sn of 0 is an empty slot, and an sn without a row is skipped too; the other effects still
    // work.
    for (const int32_t sn : {use.skill->skillEffect1, use.skill->skillEffect2, use.skill->skillEffect3, use.skill->skillEffect4})
        if (const auto* effect = sn != 0 ? rowOf<ConfSkillEffect>(sn) : nullptr) doSkillEffect(use, *effect);
}

void PlayerSkills::doSkillEffect(const BattleSkillUseInfo& use, const ConfSkillEffect& effect)
{
    // An effect of any other class does nothing.
    switch (effect.effectClass.getVal()) {
    case EffectClass::RangeDamage: doSkillRangeDamage(use.position, effect); break;
    case EffectClass::Mass: doSkillMass(use, effect); break;
    // The interval and the length go along with the call, so the cure is not kept here and
    // isUnderWay() does not count it.
    case EffectClass::RangeCure:
        m_server.getFightUnitManager()->doRangeCure(
            {effect.sn, effect.damagePH, effect.attackInterval, effect.persist}, damageAreaOf(effect, use.position));
        break;
    case EffectClass::Immobilize: m_stuns.push_back({&effect, use.position}); break;
    case EffectClass::Strengthen: doSkillRangeStrengthen(use.position, effect); break;
    case EffectClass::DamageOverTime: m_dots.push_back({&effect, use.position}); break;
    case EffectClass::Common: doSkillCommon(use.position, effect); break;
    }
}

void PlayerSkills::doSkillRangeDamage(const Vec2& position, const ConfSkillEffect& effect)
{
    FightUnitManager& units = *m_server.getFightUnitManager();
    units.doRangeDamage(damageOf(effect, position, effect.aoeType));
    if (effect.attackMine != 0) units.doMineBombed(position, effect.maxDamageRadius);
}

void PlayerSkills::doSkillMass(const BattleSkillUseInfo& use, const ConfSkillEffect& effect)
{
    BattleMassInfo order{
        .sourceId = use.skill->sn,
        .startTime = m_server.getTime(),
        .duration = effect.persist,
        .toUnit = use.forTarget,
        .target = use.target,
        .position = use.position};
    // Must come before init(), so that the order is set up with the revised position.
    battleMap().revisePixPos(order.position);
    order.init();
    FightUnitManager& units = *m_server.getFightUnitManager();
    // The report carries the sn of the effect, while the order itself carries that of the skill.
    reportTo(units.getFighters(true), effect);
    units.addMassInfo(order);
}

void PlayerSkills::doSkillRangeStrengthen(const Vec2& position, const ConfSkillEffect& effect)
{
    FightUnitManager& units = *m_server.getFightUnitManager();
    // A row has two slots that share range and time but have their own kind, targets and
    // percentage. A kind other than the two speeds has no effect.
    const auto strengthen = [&](int32_t kind, int32_t targetMask, int32_t percent) {
        const RangeArea area{position, effect.effectRange, targetMask};
        if (kind == SpecialEffect::MoveSpeed) units.doRangeMoveSpeedUp(effect.sn, area, effect.persist, percent);
        if (kind == SpecialEffect::AttackSpeed) units.doRangeAttackSpeedUp(effect.sn, area, effect.persist, percent);
    };
    strengthen(effect.specEffectType, effect.specEffectTargetType, effect.specEffectParam);
    strengthen(effect.specEffectType2, effect.specEffectTargetType2, effect.specEffectParam2);
}

void PlayerSkills::doSkillCommon(const Vec2& position, const ConfSkillEffect& effect)
{
    FightUnitManager& units = *m_server.getFightUnitManager();
    const RangeArea area{position, effect.effectRange, effect.targetType};
    // Only the units that the call returns are told of the skill. One that both lists reach is
    // told twice.
    if (!effect.triggerIds.empty()) reportTo(units.doRangeAddTrigger(effect.enableType, area, effect.triggerIds), effect);
    if (!effect.rdmTriggerIds.empty()) reportTo(units.doRangeAddRdmTrigger(effect.enableType, area, effect.rdmTriggerIds), effect);
    // Triggers and summons are independent: a row may have either or both.
    if (effect.triggerSummoningSn <= 0) return;
    TriggerUtil::DoSummoning(effect.triggerSummoningSn, cellOf(position), effect.summoningRange, effect.summoningNum, effect.summoningForce,
                             nullptr, nullptr, true);
}

} // namespace varn
