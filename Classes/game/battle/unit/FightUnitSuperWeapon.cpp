/*
 * Folds the level, star, skin and extension rows into finished weapons once, in the constructor,
 * and from then on only exchanges two ready sets. The set in use lies in weapons, the other in
 * m_spareWeapons. skillStart swaps them, process counts the time down, and skillEnd swaps them
 * back; both go through changeWeapons, so the target masks and the attack speed always follow the
 * set in use. The state runs from Unused over Running to Ended and never back, which is what
 * limits the skill to one use.
 */
#include "game/battle/unit/FightUnitSuperWeapon.h"

#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/trigger/TriggerItem.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/battle/map/Grid.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfSuperWeapon.h"
#include "game/config/ConfSuperWeaponEx.h"
#include "game/config/ConfSuperWeaponExStar.h"
#include "game/config/ConfSuperWeaponSkinData.h"
#include "game/config/ConfSuperWeaponStar.h"
#include "game/config/ConfWeapon.h"

namespace varn {

namespace {

// Of the four slots the first two are the normal weapons, the others those of the skill.
template <class Row>
int32_t weaponIn(const Row& row, size_t slot)
{
    // The index is not checked, so slot must be 0 to 3; the four fields need one common type for
    // the array to be deduced.
    return std::array{row.weapon1, row.weapon2, row.weapon3, row.weapon4}[slot];
}
template <class Row>
double damageIn(const Row& row, size_t slot)
{
    return std::array{row.damagePH1, row.damagePH2, row.damagePH3, row.damagePH4}[slot];
}
template <class Row>
double rangeDamageIn(const Row& row, size_t slot)
{
    return std::array{row.rangeDamagePH1, row.rangeDamagePH2, row.rangeDamagePH3, row.rangeDamagePH4}[slot];
}

// Asks value for both the part row and the star row of each extension, so a field used here must
// exist in both. Without extensions the sum is 0.
template <class Value>
double sumOfParts(const FightUnitData& data, Value value)
{
    double sum = 0;
    for (const FightUnitData::ExPart& ex : data.superWeaponExList)
        sum += static_cast<double>(value(*ex.part)) + static_cast<double>(value(*ex.star));
    return sum;
}

// The skin's list replaces the star's as a whole; the two are not merged. The result refers to an
// argument, so pass no temporaries.
const std::vector<int32_t>& skinsOrStars(const std::vector<int32_t>& skins, const std::vector<int32_t>& stars)
{
    return skins.empty() ? stars : skins;
}

} // namespace

FightUnitSuperWeapon::FightUnitSuperWeapon(FightServer& battle, FightUnitData& record) : FightUnit(battle, record)
{
    for (size_t slot = 0; slot < 4; ++slot) addWeapon(slot, slot < 2 ? weapons : m_spareWeapons);
    // Reads weapons, so the slots must be filled first.
    takeTargetMasks();
    if (!isAtker()) data->sight += rangeBonus();
}

void FightUnitSuperWeapon::enterBattle()
{
    // damageCal adds both fields to a shot again; left standing, they would count twice.
    FightUnit::enterBattle();
    // They are inside the weapons, and with the triggers for whom those summon.
    data->damageAddPer = data->damageAdd = 0;
}

float FightUnitSuperWeapon::rangeBonus() const
{
    return static_cast<float>(
        data->superWeaponSkinDataConf->attackRange.getVal() + sumOfParts(*data, [](const auto& ex) { return ex.attackRange; }));
}

void FightUnitSuperWeapon::addWeapon(size_t slot, std::vector<FUWeapon>& set) const
{
    const ConfSuperWeapon& level = *data->superWeaponConf;
    const ConfSuperWeaponStar& star = *data->superWeaponStarConf;
    const ConfSuperWeaponSkinData& skin = *data->superWeaponSkinDataConf;
    // A skin value of 0 counts as a choice and leaves the slot empty; only a negative one, such as
    // -1, falls back to the actor's weapon.
    const int32_t sn = weaponIn(skin, slot) >= 0 ? weaponIn(skin, slot) : weaponIn(*data->actorConf, slot);
    const auto* row = sn > 0 ? rowOf<ConfWeapon>(sn) : nullptr;
    if (!row) return;

    // The record's percent is added to the star's factor, not multiplied with it: 1.5 and 20
    // percent give 1.7.
    const double byStar = shareOf(star.damageAddPer + kWhole), byAll = byStar + data->damageAddPer / 100.0;
    const double damage = static_cast<double>(row->damage) + level.damage1.getVal() + star.damageAdd.getVal() + skin.damage1.getVal() +
                          sumOfParts(*data, [](const auto& ex) { return ex.damage1; });
    const double hit = static_cast<double>(row->damagePH) + data->damageAdd + damageIn(level, slot) + damageIn(star, slot) +
                       damageIn(skin, slot) + sumOfParts(*data, [slot](const auto& ex) { return damageIn(ex, slot); });
    // The extensions add nothing to the splash.
    const double splash = static_cast<double>(row->rangeDamagePH) + data->damageAdd + rangeDamageIn(level, slot) +
                          rangeDamageIn(star, slot) + rangeDamageIn(skin, slot);
    const double radius =
        row->maxDamageRadius + skin.maxDamageRadius + sumOfParts(*data, [](const auto& ex) { return ex.maxDamageRadius; });

    FUWeapon& weapon = set.emplace_back(FUWeaponData(*row, 0), nullptr);
    // damage gets the star's factor alone, hit gets both, and dotDamage goes in unscaled.
    weapon.setDamages({static_cast<float>(damage * byStar), static_cast<float>(hit * byAll), row->dotDamage});
    weapon.setReach({static_cast<float>(splash * byAll), row->maxAttackRange + rangeBonus(), static_cast<float>(radius)});
}

void FightUnitSuperWeapon::takeTargetMasks()
{
    data->primaryTargetMask = data->targetMask = 0;
    for (const FUWeapon& weapon : weapons) {
        // The first mask that is not 0 becomes the primary one, while targetMask unites them: 1
        // and 4 give primary 1 and mask 5.
        if (data->primaryTargetMask == 0) data->primaryTargetMask = weapon.conf().targetType;
        data->targetMask |= weapon.conf().targetType.getVal();
    }
}

void FightUnitSuperWeapon::changeWeapons()
{
    // The old target goes first, since the new set may reach other kinds of targets and another
    // distance.
    setAttackTarget(nullptr);
    weapons.swap(m_spareWeapons);
    takeTargetMasks();
    chgAttackSpeed(); // it may have changed while these were spare
}

void FightUnitSuperWeapon::process(float dt, float time)
{
    FightUnit::process(dt, time);
    // The time only runs down while the skill does. The base class has already had its turn, so in
    // the last frame the unit still acts with the skill's weapons.
    if (m_skillState == SkillState::Running && (m_skillTimeLeft -= dt) < 0) skillEnd();
}

bool FightUnitSuperWeapon::skillStart()
{
    if (m_skillState != SkillState::Unused) return false;
    const ConfSuperWeaponStar& star = *data->superWeaponStarConf;
    const ConfSuperWeaponSkinData& skin = *data->superWeaponSkinDataConf;
    m_skillState = SkillState::Running;
    m_skillTimeLeft = static_cast<float>(secondsOf(skin.duration > 0 ? skin.duration : star.duration));
    TriggerManager::Instance()->insertTriggerItem(this, skinsOrStars(skin.skillAddTriggerList, star.skillAddTriggerList));
    changeWeapons();
    server.doSuperWeaponSkillStart(*this);
    return true;
}

void FightUnitSuperWeapon::skillEnd()
{
    const ConfSuperWeaponStar& star = *data->superWeaponStarConf;
    const ConfSuperWeaponSkinData& skin = *data->superWeaponSkinDataConf;
    m_skillState = SkillState::Ended;
    // The add lists are not consulted here; whatever should go after the skill has to be named in
    // these removal lists.
    TriggerManager::Instance()->removeTriggerItemIds(*this, skinsOrStars(skin.skillRemoveTriggerList, star.skillRemoveTriggerList));
    buffData->removeTriggerEffectIds(skinsOrStars(skin.skillRemoveTriggerEffectList, star.skillRemoveTriggerEffectList));
    changeWeapons();
    server.doSuperWeaponSkillEnd(*this);
}

float FightUnitSuperWeapon::getSight() const
{
    // A defender sees at least one cell further than its first weapon shoots, so its sight can
    // change with the weapon set.
    return isAtker() || weapons.empty() ? data->sight : std::max(data->sight, weapons.front().getMaxAttackRange() + kCellSize);
}

float FightUnitSuperWeapon::getMaxRange() const
{
    // The first weapon decides, even if the second reaches further.
    return ranged(weapons.empty() ? data->maxAttackRange : weapons.front().getMaxAttackRange());
}

void FightUnitSuperWeapon::createTriggerList(TriggerList& items)
{
    FightUnit::createTriggerList(items);
    const auto add = [&](const std::vector<int32_t>& sns) {
        for (const int32_t sn : sns) items.push_back(std::make_unique<TriggerItem>(*this, sn));
    };
    add(data->superWeaponConf->triggerIdList);
    add(data->superWeaponStarConf->addTriggerList);
    add(data->superWeaponSkinDataConf->triggerIdList);
    // Of an extension only the star row brings triggers. A number that stands in several lists
    // gets an item for each.
    for (const FightUnitData::ExPart& ex : data->superWeaponExList) add(ex.star->addTriggerList);
}

} // namespace varn
