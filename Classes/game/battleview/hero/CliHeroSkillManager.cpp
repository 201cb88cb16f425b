/*
 * Keeps, for one battle, which hero commands which units and troops, and shows the effects and
 * buffs of their skills. init fills the tables from the battle's opening message: unit ids by
 * side, targets by hero, the heroes themselves, and at last one extra hero for each clique with an
 * effect. A message about skills then goes from the hero to his target lists, from there to the
 * actors on the screen, and changes the buff records of units and troops. Icons are drawn from
 * those records once all changes of the message are in.
 */
#include "game/battleview/hero/CliHeroSkillManager.h"

#include "game/battle/hero/HeroSkillUtils.h"
#include "game/battle/input/BattleUtils.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/actor/ActorManager.h"
#include "game/battleview/actor/FightActor.h"
#include "game/config/ConfGeneral.h"
#include "game/config/ConfGeneralCliqueEffect.h"
#include "game/config/ConstantsModel.h"
#include "game/model/Types.h"
#include "game/net/handlers/MessageEvents.h"

#include <battle.pb.h>
#include <battle_events.pb.h>

#include <algorithm>

namespace varn {

namespace {

using UnitIds = CliHeroSkillManager::UnitIds;

// The most that a BuffIconHolder takes; the overlays of the units get the same number.
constexpr size_t kBuffIcons = 4;

// Every cast looks for all whom it may reach. No battle comes near that many; of a forged one the rest is left out.
bool addId(UnitIds& ids, const std::string& id)
{
    constexpr size_t kMostUnits = 3000;
    if (ids.size() == kMostUnits) return false;
    ids.push_back(id);
    return true;
}

// Once the list is full, the remaining records are dropped without notice.
template <class Records>
void addIds(UnitIds& ids, const Records& records)
{
    for (const auto& record : records) addId(ids, record.id());
}

// By the building that they come from.
std::unordered_map<int64_t, UnitIds> unitsOfTroops(const msg::SCBattleInfo& info)
{
    std::unordered_map<int64_t, UnitIds> units;
    for (const auto& troop : info.atksoldiers()) addIds(units[troop.buildingid()], troop.soldiers());
    return units;
}

// A hero at either kind of rally flag commands all defending soldiers; any other commands every
// building of his type, which may be several.
UnitIds unitsOfDefenceHero(const msg::SCBattleInfo& info, int32_t buildingType)
{
    UnitIds ids;
    if (buildingType == BuildingType::RallyFlag || buildingType == BuildingType::SeaRallyFlag) {
        for (const auto& troop : info.defsoldiers()) addIds(ids, troop.soldiers());
        return ids;
    }
    for (const auto& building : info.buildings())
        if (building.type() == buildingType) addId(ids, building.id());
    return ids;
}

// The messages for heroes share these fields, so one template serves them. The last value, whether
// he leads a super weapon, follows from the message's type alone.
template <class Hero>
HeroPost postOf(const Hero& hero, HeroType type)
{
    return {hero.heroid(), hero.confid(), hero.level(), hero.star(), type, {}, std::is_same_v<Hero, msg::DBattleSuperWeaponHero>};
}

// 0 stands for no clique, also when the hero has no row; callers go on only above 0.
int32_t cliqueOf(int32_t confId)
{
    const auto* general = rowOf<ConfGeneral>(confId);
    return general ? static_cast<int32_t>(general->clique) : 0;
}

} // namespace

// ---- The start of a battle

void CliHeroSkillManager::init(const msg::SCBattleInfo& info)
{
    clean();
    // Taken off first, so that a second battle does not leave it registered twice.
    ResponderManager::remove(this);
    ResponderManager::add(this);
    initUnitIds(info);
    // The heroes must exist before initHeroUnits, which looks them up. Clique heroes come last:
    // their target lists are already there, but as they are not found yet, no unit is put down as
    // theirs.
    for (HeroPost& post : initHeroTargets(info)) m_heroes.try_emplace(post.heroId, *this, post);
    initHeroUnits(info);
    if (ConstantsModel::Instance()->getConstantBool("USE_CLIQUE_HERO_SKILL", true)) initCliqueHeroes();
}

// m_heroUnits points into m_heroes, so the two are emptied together. The icon holders go as well,
// and have to be entered again after an init.
void CliHeroSkillManager::clean()
{
    m_troops.clear();
    m_attackers.clear();
    m_defenders.clear();
    m_troopHeroes.clear();
    m_heroTargets.clear();
    m_heroUnits.clear();
    m_heroes.clear();
    m_troopBuffs.clear();
    m_unitBuffs.clear();
    m_troopItems.clear();
    m_superWeaponItem = {};
}

void CliHeroSkillManager::initUnitIds(const msg::SCBattleInfo& info)
{
    for (const auto& troop : info.atksoldiers()) {
        m_troops.push_back(troop.buildingid());
        addIds(m_attackers, troop.soldiers());
    }
    if (info.has_atksuperweapon()) addId(m_attackers, info.atksuperweapon().battleid());
    for (const auto& hero : info.herounits()) addIds(m_attackers, hero.actors());

    for (const auto& troop : info.defsoldiers()) addIds(m_defenders, troop.soldiers());
    // Other buildings can still be targets of a hero and play his effects, but they get no buff
    // record here.
    for (const auto& building : info.buildings())
        if (BuildingType::isDefence(building.type())) addId(m_defenders, building.id());
    if (info.has_defsuperweapon()) addId(m_defenders, info.defsuperweapon().battleid());
    // An empty record for every id; from here on, having one is what lets a unit carry buffs.
    for (const UnitIds* side : {&m_attackers, &m_defenders})
        for (const std::string& id : *side) m_unitBuffs.try_emplace(id);
}

std::vector<HeroPost> CliHeroSkillManager::initHeroTargets(const msg::SCBattleInfo& info)
{
    std::vector<HeroPost> posts;
    // The units go to m_heroTargets, while the posts are handed back for init to make the heroes
    // from.
    const auto add = [&](HeroPost post, UnitIds units) {
        command(post, std::move(units));
        posts.push_back(std::move(post));
    };
    const auto& attackers = info.attacker().battleherogarrison();
    std::unordered_map<int64_t, UnitIds> troops = unitsOfTroops(info);
    for (const auto& hero : attackers.troopheros()) {
        HeroPost post = postOf(hero, HeroType::Attacker);
        // A hero without a building leads no troop, so his list of troops stays empty.
        if (hero.buildingid() > 0) post.troopIds = {hero.buildingid()};
        add(std::move(post), troops[hero.buildingid()]);
        m_troopHeroes[hero.buildingid()] = hero.heroid();
        // Only troops with a hero get a record; changeBuff passes over the others.
        m_troopBuffs[hero.buildingid()] = {};
    }
    const auto addSuperWeaponHero = [&](const msg::DBattleHeroGarrison& garrison, HeroType type, const msg::DBattleSuperWeapon& weapon) {
        if (!garrison.has_superweaponhero()) return;
        // Without a weapon in the battle the hero is still posted, with nobody to reach.
        add(postOf(garrison.superweaponhero(), type), weapon.has_battleid() ? UnitIds{weapon.battleid()} : UnitIds());
    };
    addSuperWeaponHero(attackers, HeroType::Attacker, info.atksuperweapon());

    const auto& defenders = info.defencer().battleherogarrison();
    for (const auto& hero : defenders.defenseheros()) add(postOf(hero, HeroType::Defender), unitsOfDefenceHero(info, hero.buildingtype()));
    addSuperWeaponHero(defenders, HeroType::Defender, info.defsuperweapon());
    return posts;
}

// Files the units under the hero, and also under the clique's own id if he has one. Two attackers
// of one clique thus have a list each and a third, shared list with the units of both.
void CliHeroSkillManager::command(const HeroPost& post, UnitIds units)
{
    if (const int32_t clique = cliqueOf(post.confId); clique > 0) {
        UnitIds& shared = m_heroTargets[BattleUtils::GetCliqueHeroId(clique, post.type == HeroType::Attacker)];
        for (const std::string& id : units) addId(shared, id);
    }
    // Last, because the move empties the units that the shared list is copied from.
    m_heroTargets[post.heroId] = std::move(units);
}

// Notes which unit shows which hero, for heroes of sufficient quality only. The actors of a hero's
// own unit come first, and try_emplace keeps the first entry, so a defender who commands the same
// unit does not displace him.
void CliHeroSkillManager::initHeroUnits(const msg::SCBattleInfo& info)
{
    const int32_t leastQuality = ConstantsModel::Instance()->getConstantInt("RED_HERO_LV", 5);
    const auto isGreat = [&](const FightActorHero* hero) {
        const auto* general = hero ? rowOf<ConfGeneral>(hero->getConfId()) : nullptr;
        return general && general->quality >= leastQuality;
    };
    for (const auto& entry : info.herounits())
        if (const FightActorHero* hero = getFightActorHero(entry.heroid()); isGreat(hero))
            for (const auto& actor : entry.actors()) m_heroUnits.try_emplace(actor.id(), hero);

    // Turns off only the defenders' part; a message without the field counts as enabled.
    if (info.has_isredheroenabled() && !info.isredheroenabled()) return;
    for (const auto& [heroId, units] : m_heroTargets)
        if (const FightActorHero* hero = getFightActorHero(heroId); isGreat(hero) && hero->getHeroType() == HeroType::Defender)
            for (const std::string& id : units) m_heroUnits.try_emplace(id, hero);
}

// Adds one hero for each side and clique whose number of members has an effect. Three attackers of
// clique 2, for example, are looked up as (2, 3), and if there is a row, a hero with its id and
// star and with level 1 joins under the clique's id.
void CliHeroSkillManager::initCliqueHeroes()
{
    // Grouped completely before the first one is added: m_heroes does not change while it is
    // walked, and no clique hero is counted as a member.
    std::map<std::pair<HeroType, int32_t>, std::vector<const FightActorHero*>> cliques;
    for (const auto& [heroId, hero] : m_heroes)
        if (const int32_t clique = cliqueOf(hero.getConfId()); clique > 0) cliques[{hero.getHeroType(), clique}].push_back(&hero);

    for (const auto& [key, members] : cliques) {
        const auto* effect = HeroSkillUtils::getCliqueEffect(key.second, static_cast<int32_t>(members.size()));
        if (!effect) continue;
        const int64_t heroId = BattleUtils::GetCliqueHeroId(key.second, key.first == HeroType::Attacker);
        HeroPost post{heroId, effect->heroid, 1, effect->star, key.first, {}, false};
        // He takes over the troops of all members, so that his buffs can show on each of their
        // buttons.
        for (const FightActorHero* member : members)
            post.troopIds.insert(post.troopIds.end(), member->getTroopIds().begin(), member->getTroopIds().end());
        m_heroes.try_emplace(heroId, *this, std::move(post));
    }
}

// ---- Messages

void CliHeroSkillManager::listResponder() { m_ids = {Event::SCEnableHeroSkill, Event::SCDisableHeroSkillBuff}; }

void CliHeroSkillManager::handleResponder(int id, const EventArgs& args)
{
    // With this constant on, as it is by default, the events do nothing here.
    if (ConstantsModel::Instance()->getConstantBool("USE_ONLY_ONE_BATTLE_MSG_PROCESS", true)) return;
    if (id == Event::SCEnableHeroSkill) enableSkill(*args.get(Event::SCEnableHeroSkill));
    else disableSkill(*args.get(Event::SCDisableHeroSkillBuff));
}

// Many heroes may cast at once, each at a whole army: whom a skill reaches plays it once, for the last of its casts, since
// an effect takes the place of the one before it. Icons are drawn at the end.
void CliHeroSkillManager::enableSkill(const msg::SCEnableHeroSkill& message)
{
    Reached reached;
    // Later casts overwrite earlier ones. If two casts of skill 7 share a list, the entry ends up
    // pointing at the second, and the loop below plays nothing for the first. The key is the
    // list's address, not its contents.
    std::map<std::pair<int32_t, const UnitIds*>, const msg::DHeroSkillData*> last;
    for (const auto& cast : message.heroskill())
        if (const FightActorHero* hero = getFightActorHero(cast.heroid()))
            for (const UnitIds* ids : hero->getTargetLists(cast.skillid())) last[{cast.skillid(), ids}] = &cast;
    for (const auto& cast : message.heroskill()) {
        const FightActorHero* hero = getFightActorHero(cast.heroid());
        if (!hero) continue;
        for (const UnitIds* ids : hero->getTargetLists(cast.skillid()))
            if (last[{cast.skillid(), ids}] == &cast)
                for (const Fighter& fighter : reach(*ids, reached)) fighter.actor->effects().playHeroSkillEffect(cast.skillid());
        // Unlike the effect, buffs are entered for every cast, because the records tell the heroes
        // apart.
        for (const auto& [targetSn, buffId] : HeroSkillUtils::GetBuffList(cast.skillid()))
            changeBuff(*hero, cast.skillid(), buffId, &FightActorData::enableSkill, reached);
    }
    showIcons(reached);
    // A loop of its own, so that listeners find all buffs and icons of the message already up to
    // date.
    for (const auto& cast : message.heroskill()) {
        if (!getFightActorHero(cast.heroid())) continue;
        // Lives for this pass only; a listener must not keep the pointer.
        const HeroSkillEventData event{cast.heroid(), cast.skillid(), isAttackHero(cast.heroid())};
        ResponderManager::dispatch(Event::HeroCasts, &event);
    }
}

// The counterpart of enableSkill, without an effect. The message names each buff that ends, so the
// skill's own list of buffs is not consulted.
void CliHeroSkillManager::disableSkill(const msg::SCDisableHeroSkillBuff& message)
{
    Reached reached;
    for (const auto& ended : message.heroskillbuff())
        if (const FightActorHero* hero = getFightActorHero(ended.heroid()))
            changeBuff(*hero, ended.skillid(), ended.buffid(), &FightActorData::disableSkill, reached);
    showIcons(reached);
}

// Finds the actors of a list once for each message and gives the stored result to every later
// cast. The address of the list is the key, so lists must not change or move meanwhile, and the
// result, full of plain pointers, must not outlive the message.
const std::vector<CliHeroSkillManager::Fighter>& CliHeroSkillManager::reach(const UnitIds& ids, Reached& reached)
{
    const auto [found, isNew] = reached.units.try_emplace(&ids);
    const ActorManager* actors = ActorManager::Instance();
    if (!isNew || !actors) return found->second;
    for (const std::string& id : ids) {
        FightActor* actor = actors->getActor(id);
        // An id without an actor on the screen is left out.
        if (!actor) continue;
        const auto buffs = m_unitBuffs.find(id);
        found->second.push_back({actor, buffs == m_unitBuffs.end() ? nullptr : &buffs->second});
    }
    return found->second;
}

// Enters or ends one buff for the troops and for the units that it reaches. The method of the
// record is passed in, so that both directions take the same path and cannot drift apart.
void CliHeroSkillManager::changeBuff(const FightActorHero& hero, int32_t skillId, int32_t buffId, BuffChange change, Reached& reached)
{
    for (const int64_t troop : hero.getTargetTroopIds(skillId, buffId)) {
        const auto data = m_troopBuffs.find(troop);
        if (data == m_troopBuffs.end()) continue;
        (data->second.*change)(hero.getHeroId(), skillId, buffId);
        // Noted apart from the units, so a troop's button is redrawn even if none of its units has
        // an actor.
        reached.troops.insert(troop);
    }
    for (const Fighter& fighter : reach(hero.getTargetIds(skillId, buffId), reached))
        if (fighter.buffs) (fighter.buffs->*change)(hero.getHeroId(), skillId, buffId);
}

// Draws from the records as they are after the whole message, for every troop and every list that
// was reached.
void CliHeroSkillManager::showIcons(const Reached& reached)
{
    for (const int64_t troop : reached.troops)
        if (const auto item = m_troopItems.find(troop); item != m_troopItems.end())
            item->second.show(m_troopBuffs[troop].getBuffIconIdList(kBuffIcons));
    for (const auto& [ids, fighters] : reached.units)
        for (const auto& [actor, buffs] : fighters) {
            if (!buffs) continue;
            const auto icons = buffs->getBuffIconIdList(kBuffIcons);
            actor->overlays().updateBuffList(icons);
            // The attackers' super weapon has no troop, so its button copies the icons of its
            // actor.
            if (actor->isAtker() && actor->isSuperWeapon()) m_superWeaponItem.show(icons);
        }
}

void CliHeroSkillManager::Item::show(const std::vector<std::string>& icons) const
{
    // The holder may be gone before the battle is over, and is not touched then.
    if (alive) holder->updateBuffList(icons);
}

// Takes in units that join during the battle: first into the list and the buff records of their
// side, then into the lists of the heroes named.
void CliHeroSkillManager::insertUnit2Hero(const msg::SCInsertUnit2Hero& message)
{
    // If the side's list is full, the unit gets no buff record either.
    for (const std::string& id : message.ids())
        if (addId(message.isatker() ? m_attackers : m_defenders, id)) m_unitBuffs.try_emplace(id);
    const auto leads = [&](int64_t heroId) { return std::ranges::find(message.heroids(), heroId) != message.heroids().end(); };
    // Walks the lists that exist, so an unknown hero's id creates nothing. A clique's shared list
    // grows only if the message names the clique's id too.
    for (auto& [heroId, units] : m_heroTargets)
        if (leads(heroId))
            for (const std::string& id : message.ids()) addId(units, id);
}

// ---- Questions

const FightActorHero* CliHeroSkillManager::getFightActorHero(int64_t heroId) const
{
    const auto it = m_heroes.find(heroId);
    return it == m_heroes.end() ? nullptr : &it->second;
}

bool CliHeroSkillManager::isAttackHero(int64_t heroId) const
{
    const FightActorHero* hero = getFightActorHero(heroId);
    return hero && hero->getHeroType() == HeroType::Attacker;
}

const FightActorHero* CliHeroSkillManager::getAtkSuperWeaponHero() const
{
    for (const auto& [heroId, hero] : m_heroes)
        if (hero.isSuperWeaponHero() && hero.getHeroType() == HeroType::Attacker) return &hero;
    return nullptr;
}

// 0 if no hero leads the troop of that building.
int64_t CliHeroSkillManager::getTroopHeroTargetId(int64_t buildingId) const
{
    const auto it = m_troopHeroes.find(buildingId);
    return it == m_troopHeroes.end() ? 0 : it->second;
}

const UnitIds& CliHeroSkillManager::getHeroTargetIds(int64_t heroId) const
{
    // Gives the returned reference something lasting to point at for a hero without a list.
    static const UnitIds kNobody;
    const auto it = m_heroTargets.find(heroId);
    return it == m_heroTargets.end() ? kNobody : it->second;
}

// Null also for a unit whose hero is below the quality that initHeroUnits asks for.
const FightActorHero* CliHeroSkillManager::getHeroUnitHeroData(const std::string& unitId) const
{
    const auto it = m_heroUnits.find(unitId);
    return it == m_heroUnits.end() ? nullptr : it->second;
}

std::vector<int32_t> CliHeroSkillManager::getHeroSkillEffIds()
{
    std::vector<int32_t> ids;
    ConstantsModel::Instance()->getConstantVecInt("HERO_SKILL_EFFECT_IDS", ids);
    return ids;
}

} // namespace varn
