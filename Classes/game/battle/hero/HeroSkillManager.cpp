/*
 * Builds the net of units, heroes and skills from the battle's data and keeps it running. Events
 * go from a unit's id to its data and on to the skills; the skills answer through
 * setFightUnitSkillDataModify, and what they change waits until applyChanges is called for the
 * unit. Casts and ended buffs are gathered during a step and sent at its end. Units, heroes and
 * skills refer to each other by id or pointer, so init has to create them in that order.
 */
#include "game/battle/hero/HeroSkillManager.h"

#include "engine/base/Log.h"
#include "game/battle/hero/HeroSkill.h"
#include "game/battle/input/BattleUtils.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/battle/unit/FightUnit.h"
#include "game/config/ConfGeneral.h"
#include "game/config/ConfGeneralCliqueEffect.h"
#include "game/config/ConfSkillTarget.h"
#include "game/config/ConstantsModel.h"
#include "game/model/Types.h"

#include <battle.pb.h>
#include <battle_events.pb.h>

#include <algorithm>

namespace varn {

namespace {

using UnitIds = HeroSkillManager::UnitIds;

void append(UnitIds& ids, const UnitIds& more) { ids.insert(ids.end(), more.begin(), more.end()); }

// The ids of those soldiers or buildings that fit.
template <class Records, class Fits>
UnitIds idsOf(const Records& records, Fits&& fits)
{
    UnitIds ids;
    for (const auto& record : records)
        if (fits(record)) ids.push_back(record.id());
    return ids;
}

constexpr auto kAll = [](const auto&) { return true; };

// Fits chooses whole troops; all soldiers of a chosen troop are taken.
template <class Troops, class Fits>
UnitIds soldiersOf(const Troops& troops, Fits&& fits)
{
    UnitIds ids;
    for (const msg::DBattleTroop& troop : troops)
        if (fits(troop)) append(ids, idsOf(troop.soldiers(), kAll));
    return ids;
}

// Works for any hero record with these four getters; the side is not read from the record, so the
// caller has to give it.
template <class Record>
HeroData heroOf(const Record& hero, bool attacker)
{
    return {hero.heroid(), hero.confid(), hero.level(), hero.star(), attacker};
}

// Null for a hero who is not red.
const ConfHeroUnitStar* redStarOf(const HeroData& hero)
{
    const ConfGeneral* general = rowOf<ConfGeneral>(hero.confId);
    // Red begins at the quality in the constant, or at 5 if it is not set.
    if (!general || general->quality < ConstantsModel::Instance()->getConstantInt("RED_HERO_LV", 5)) return nullptr;
    return HeroSkillUtils::getConfHeroUnitStar(hero.confId, hero.star);
}

} // namespace

HeroSkillManager::HeroSkillManager() = default;

// Stands where HeroSkill is a complete type, which std::unique_ptr needs to delete one.
HeroSkillManager::~HeroSkillManager() = default;

// Red heroes are marked before the clique heroes join m_heroes, so those are not looked at for a
// star. The skills come last, because their constructors already ask for targets, and because
// clique heroes have skills too.
void HeroSkillManager::init(const msg::SCBattleInfo& info)
{
    initUnits(info);
    initAttackHeroes(info);
    initDefendHeroes(info);
    initRedHeroUnits(info);
    if (ConstantsModel::Instance()->getConstantBool("USE_CLIQUE_HERO_SKILL", true)) initCliqueHeroes();
    initSkills();
}

// The order in which units are added matters: a target row with a limited number takes the first
// ones of a side, so soldiers come before the super weapon and, for the attacker, before the hero
// units.
void HeroSkillManager::initUnits(const msg::SCBattleInfo& info)
{
    UnitIds attackers = soldiersOf(info.atksoldiers(), kAll);
    if (info.has_atksuperweapon()) attackers.push_back(info.atksuperweapon().battleid());
    for (const msg::DBattleHeroActor& hero : info.herounits()) append(attackers, idsOf(hero.actors(), kAll));
    for (const std::string& id : attackers) addUnit(id, true);

    UnitIds defenders = soldiersOf(info.defsoldiers(), kAll);
    // Other buildings get no skill data, so buffs and triggers pass them by.
    append(defenders, idsOf(info.buildings(), [](const auto& building) { return BuildingType::isDefence(building.type()); }));
    if (info.has_defsuperweapon()) defenders.push_back(info.defsuperweapon().battleid());
    for (const std::string& id : defenders) addUnit(id, false);
}

void HeroSkillManager::addUnit(const std::string& unitId, bool attacker)
{
    (attacker ? m_attackUnits : m_defendUnits).push_back(unitId);
    // A unit that is known already keeps its data and is not processed twice. The ordered list
    // points into m_skillData, so that container must not move its values.
    if (const auto [data, isNew] = m_skillData.try_emplace(unitId); isNew) m_skillDataInOrder.push_back(&data->second);
}

void HeroSkillManager::addHero(const HeroData& data, const UnitIds& units)
{
    // The entry has to exist before its units are added, as insertMapUnitHero looks it up with
    // at().
    m_heroes[data.heroId] = {data, {}};
    for (const std::string& id : units) insertMapUnitHero(id, data.heroId);
}

// Keeps both directions in step, from hero to units and from unit to heroes. The first hero
// entered for a unit is the one that getHeroData returns and whose side its summoned units take.
void HeroSkillManager::insertMapUnitHero(const std::string& unitId, int64_t heroId)
{
    m_heroes.at(heroId).units.push_back(unitId);
    m_unitHeroes[unitId].push_back(heroId);
}

// A troop's hero leads the soldiers of the troops that name his building.
void HeroSkillManager::initAttackHeroes(const msg::SCBattleInfo& info)
{
    const msg::DBattleHeroGarrison& garrison = info.attacker().battleherogarrison();
    for (const msg::DBattleTroopHero& hero : garrison.troopheros())
        addHero(heroOf(hero, true),
                soldiersOf(info.atksoldiers(), [&](const auto& troop) { return troop.buildingid() == hero.buildingid(); }));
    // Without a super weapon its hero still joins, with no units, and so still counts towards his
    // clique.
    if (garrison.has_superweaponhero())
        addHero(heroOf(garrison.superweaponhero(), true),
                info.has_atksuperweapon() ? UnitIds{info.atksuperweapon().battleid()} : UnitIds{});
    for (const msg::DBattleHeroActor& hero : info.herounits())
        if (m_heroes.contains(hero.heroid()))
            for (const msg::DBattleActor& actor : hero.actors()) insertMapUnitHero(actor.id(), hero.heroid());
}

// A hero at a rally flag leads all soldiers, any other the buildings of his type.
void HeroSkillManager::initDefendHeroes(const msg::SCBattleInfo& info)
{
    const msg::DBattleHeroGarrison& garrison = info.defencer().battleherogarrison();
    for (const msg::DBattleDefenseHero& hero : garrison.defenseheros()) {
        const int32_t post = hero.buildingtype();
        // Heroes at both kinds of flag lead the same soldiers, so a soldier can have several
        // heroes; the one listed first in the garrison comes first.
        if (post == BuildingType::RallyFlag || post == BuildingType::SeaRallyFlag)
            addHero(heroOf(hero, false), soldiersOf(info.defsoldiers(), kAll));
        else addHero(heroOf(hero, false), idsOf(info.buildings(), [post](const auto& building) { return building.type() == post; }));
    }
    if (garrison.has_superweaponhero())
        addHero(heroOf(garrison.superweaponhero(), false),
                info.has_defsuperweapon() ? UnitIds{info.defsuperweapon().battleid()} : UnitIds{});
}

// The attacker's red heroes come as units of their own; the defender's lend their star to all that they lead.
void HeroSkillManager::initRedHeroUnits(const msg::SCBattleInfo& info)
{
    // A unit keeps the first star that it is given, even if a second red hero leads it too.
    const auto mark = [this](const HeroData& hero, const UnitIds& units) {
        if (const ConfHeroUnitStar* star = redStarOf(hero))
            for (const std::string& id : units) m_redHeroUnits.try_emplace(id, star);
    };
    for (const msg::DBattleHeroActor& entry : info.herounits())
        if (const auto hero = m_heroes.find(entry.heroid()); hero != m_heroes.end()) mark(hero->second.data, idsOf(entry.actors(), kAll));
    // Switches off the defender's part only; if the field is absent, red heroes count as enabled.
    if (info.has_isredheroenabled() && !info.isredheroenabled()) return;
    for (const auto& [id, hero] : m_heroes)
        if (!hero.data.attacker) mark(hero.data, hero.units);
}

// Heroes of one clique on one side are counted, and the count chooses an effect that joins as a
// hero of its own, leading all their units. Three attackers of clique 2 ask for getCliqueEffect(2,
// 3); if there is none, no hero is added.
void HeroSkillManager::initCliqueHeroes()
{
    struct Clique {
        int32_t heroes = 0;
        UnitIds units;
    };
    // Gathered first and added in a second pass, because addHero inserts into m_heroes, which the
    // first loop walks.
    std::map<std::pair<bool, int32_t>, Clique> cliques; // by side and number
    for (const auto& [id, hero] : m_heroes) {
        const ConfGeneral* general = rowOf<ConfGeneral>(hero.data.confId);
        if (!general || general->clique <= 0) continue;
        Clique& clique = cliques[{hero.data.attacker, general->clique}];
        ++clique.heroes;
        append(clique.units, hero.units);
    }
    for (const auto& [key, clique] : cliques) {
        const auto [attacker, number] = key;
        if (const ConfGeneralCliqueEffect* effect = HeroSkillUtils::getCliqueEffect(number, clique.heroes))
            addHero({BattleUtils::GetCliqueHeroId(number, attacker), effect->heroid, 1, effect->star, attacker}, clique.units);
    }
}

void HeroSkillManager::initSkills()
{
    for (const auto& [id, hero] : m_heroes)
        for (const int32_t sn : HeroSkillUtils::getSkills(hero.data.confId, hero.data.star)) {
            // An incomplete skill costs only itself: the hero keeps his others.
            if (HeroSkill::isComplete(sn)) m_skills.push_back(std::make_unique<HeroSkill>(*this, id, hero.data.attacker, sn));
            else engine::log("hero skill %d is left out: a row that it names is missing", sn);
        }
}

// The units go first, so a delayed trigger that falls due now can still lead to a cast in the same
// step. Ends are sent before casts: if a skill's last instance ends and it is cast again in one
// step, a receiver that works in order is left with the skill running.
void HeroSkillManager::process(float dt)
{
    if (m_skills.empty()) return;
    for (FightUnitSkillData* unit : m_skillDataInOrder) unit->process(dt);
    for (const auto& skill : m_skills) skill->process(dt);
    sendDisableHeroSkillBuff();
    sendEnableHeroSkill();
}

void HeroSkillManager::sendEnableHeroSkill()
{
    if (m_enabled.empty()) return;
    msg::SCEnableHeroSkill message;
    // The list is emptied as it is taken, so each cast is reported once.
    for (const Announcement& cast : std::exchange(m_enabled, {})) {
        msg::DHeroSkillData& entry = *message.add_heroskill();
        entry.set_heroid(cast.heroId);
        entry.set_skillid(cast.skillSn);
    }
    FightServer::Instance()->SCEnableHeroSkill(message);
}

// Names the buff as well, since the buffs of one skill can end at different times.
void HeroSkillManager::sendDisableHeroSkillBuff()
{
    if (m_disabled.empty()) return;
    msg::SCDisableHeroSkillBuff message;
    for (const Announcement& end : std::exchange(m_disabled, {})) {
        msg::DHeroSkillData& entry = *message.add_heroskillbuff();
        entry.set_heroid(end.heroId);
        entry.set_skillid(end.skillSn);
        entry.set_buffid(end.buffId);
    }
    FightServer::Instance()->SCDisableHeroSkillBuff(message);
}

// Null is an ordinary answer, for instance for a building that is no defence, so callers have to
// test it.
FightUnitSkillData* HeroSkillManager::getFightUnitSkillData(const std::string& unitId)
{
    const auto data = m_skillData.find(unitId);
    return data == m_skillData.end() ? nullptr : &data->second;
}

void HeroSkillManager::triggerSkill(const std::string& unitId, TriggerType type)
{
    if (FightUnitSkillData* unit = getFightUnitSkillData(unitId)) unit->triggerSkill(type);
}

// A unit without data of its own borrows its parent's factor, but only for damage and attack
// speed; for other kinds it gets 1.0. A factor of 12500 comes back as 1.25.
double HeroSkillManager::getSkillVal(const std::string& unitId, BuffPerType kind, const std::string& parentId)
{
    FightUnitSkillData* unit = getFightUnitSkillData(unitId);
    if (!unit && !parentId.empty() && (kind == BuffPerType::Damage || kind == BuffPerType::AttackSpeed))
        unit = getFightUnitSkillData(parentId);
    return unit ? shareOf(unit->getSkillVal(kind)) : 1.0;
}

void HeroSkillManager::setFightUnitSkillDataModify(const std::string& unitId, int32_t buffId, int64_t heroId, bool starts)
{
    FightUnitSkillData* unit = getFightUnitSkillData(unitId);
    if (!unit) return;
    const bool waited = unit->hasChanges();
    unit->setSkillDataModify(buffId, starts);
    // Counts units and not changes: a second buff before the unit's next step adds nothing, and a
    // pure factor such as damage does not count at all.
    if (!waited && unit->hasChanges()) ++m_unitsWithChanges;
    // Raised for factors too, and after the data has been changed.
    TriggerManager::Instance()->triggerConditon(unitId, TriggerConditionType::HeroSkill, {.attackerHero = isAttackHero(heroId)});
}

// While the count is 0 no unit waits, which saves the lookup. Each unit that was counted when its
// first change came in is taken off here once.
void HeroSkillManager::applyChanges(FightUnit& unit)
{
    FightUnitSkillData* data = m_unitsWithChanges > 0 ? getFightUnitSkillData(unit.id()) : nullptr;
    if (!data || !data->hasChanges()) return;
    --m_unitsWithChanges;
    data->applyChanges(unit);
}

// Lets summoned units inherit the heroes of their source. If the source has no hero, nothing is
// entered and the new units stay without skill data.
std::vector<int64_t> HeroSkillManager::insertUnits(const std::string& sourceId, const UnitIds& newIds)
{
    const auto source = m_unitHeroes.find(sourceId);
    if (source == m_unitHeroes.end()) return {};
    // A copy, because insertMapUnitHero adds to m_unitHeroes while the list is in use.
    const std::vector<int64_t> heroIds = source->second;
    // front() is allowed here, as a unit's entry is only made when a hero is put into it.
    const bool attacker = isAttackHero(heroIds.front());
    for (const std::string& id : newIds) {
        addUnit(id, attacker);
        for (const int64_t heroId : heroIds) insertMapUnitHero(id, heroId);
    }
    // Comes after addUnit, since a skill looks up the data made there to enter itself. Skills of
    // both sides are asked, because some reach the other side.
    for (const auto& skill : m_skills) skill->offerUnits(newIds, attacker, std::ranges::count(heroIds, skill->getHeroId()));
    return heroIds;
}

const HeroData* HeroSkillManager::getHeroData(const std::string& unitId) const
{
    const auto heroes = m_unitHeroes.find(unitId);
    return heroes == m_unitHeroes.end() ? nullptr : &m_heroes.at(heroes->second.front()).data;
}

// A hero who is not known counts as a defender.
bool HeroSkillManager::isAttackHero(int64_t heroId) const
{
    const auto hero = m_heroes.find(heroId);
    return hero != m_heroes.end() && hero->second.data.attacker;
}

UnitIds HeroSkillManager::getHeroTargetIds(int64_t heroId) const
{
    const auto hero = m_heroes.find(heroId);
    return hero == m_heroes.end() ? UnitIds{} : hero->second.units;
}

// No ids come back if the row is missing or the skill is not enabled on the hero's side.
UnitIds HeroSkillManager::getTargetIds(int64_t heroId, int32_t targetSn, EnableSideType side) const
{
    const bool attacker = isAttackHero(heroId);
    const ConfSkillTarget* row = rowOf<ConfSkillTarget>(targetSn);
    if (!row || (side != EnableSideType::Any && side != (attacker ? EnableSideType::Attacker : EnableSideType::Defender))) return {};

    UnitIds ids;
    switch (static_cast<SkillTargetType>(row->type.getVal())) {
    case SkillTargetType::OwnSide: ids = attacker ? m_attackUnits : m_defendUnits; break;
    case SkillTargetType::OtherSide: ids = attacker ? m_defendUnits : m_attackUnits; break;
    case SkillTargetType::Led: ids = getHeroTargetIds(heroId); break;
    default: break;
    }
    // A number of 3 keeps the first three of ten ids; 0 sets no limit. The size is tested first
    // because resize would otherwise fill up with empty ids.
    if (row->num > 0 && row->num < std::ssize(ids)) ids.resize(static_cast<size_t>(row->num.getVal()));
    return ids;
}

// Null for a unit to which no red hero has given a star.
const ConfHeroUnitStar* HeroSkillManager::getConfHeroUnitStar(const std::string& unitId) const
{
    const auto unit = m_redHeroUnits.find(unitId);
    return unit == m_redHeroUnits.end() ? nullptr : unit->second;
}

} // namespace varn
