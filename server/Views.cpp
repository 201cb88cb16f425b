/*
 * Builds what a player is shown of a base. visitOf describes the owner, the buildings that are not
 * at sea, the research stars and the skins. scoutingOf starts from that view and changes it for an
 * attack: it sets up a battle to read the loot from, then adds the scout's squads and the cells
 * where troops may land. showLoot looks up the view's buildings in the battle, so the view must be
 * filled before it runs.
 */
#include "server/Views.h"

#include "server/Neighbours.h"
#include "server/PowerUps.h"
#include "server/Profile.h"
#include "server/Purse.h"
#include "server/Research.h"
#include "server/Statues.h"

#include <kept/research.pb.h>

namespace server {

namespace {

constexpr int kHomeMap = 1, kOutpostMap = 11;

// No more of him than a visitor is shown.
void introduce(const msg::DHuman& owner, msg::DHuman& shown)
{
    // Copied field by field, so that a field of DHuman that is not named here stays hidden from
    // the visitor.
    shown.set_id(owner.id());
    shown.set_name(owner.name());
    shown.set_level(owner.level());
    shown.set_imageid(owner.imageid());
    shown.set_medals(owner.medals());
    shown.set_unionid(owner.unionid());
    shown.set_unionname(owner.unionname());
    shown.set_expcur(owner.expcur());
    shown.set_viplevel(owner.viplevel());
    shown.set_titlesn(owner.titlesn());
    shown.set_localetype(owner.localetype());
    shown.set_combatpower(owner.combatpower());
    shown.set_attackwinamount(owner.attackwinamount());
    shown.set_defencewinamount(owner.defencewinamount());
    shown.set_conqueredamount(owner.conqueredamount());
    shown.set_threestaramount(owner.threestaramount());
    shown.set_maxmedal(owner.maxmedal());
}

void describe(World& world, const saved::Player& owner, const saved::Building& building, msg::DBuildingViewInfo& shown)
{
    *shown.mutable_buildinginfo() = building.common();
    *shown.mutable_soldiers() = unitsIn(world, building);
    shown.set_hp(static_cast<int>(numberOf(world, building, "hp")));
    if (numberOf(world, building, "buildingClass") == Storage) {
        msg::DBuildingResourceView& content = *shown.add_resources();
        content.set_type(static_cast<int>(numberOf(world, building, "storedResourceType1")));
        // In a visit count is the stored amount; for scouting showLoot moves it to factcount.
        content.set_count(storedIn(world, owner, building));
    }
    if (building.common().type() == Decoration) describeStatue(world, owner, shown);
    shown.set_starlevelid(towerStarsOf(world.tables, building.common().confid()));
    const saved::PowerUp* powerUp = powerUpOfTower(world, owner, building.common().id());
    // With option 2 the tower's damage is read from alt2Damage, without a power-up from damage.
    const std::string damage = powerUp ? "alt" + std::to_string(powerUp->option()) + "Damage" : "damage";
    shown.set_damage1(static_cast<float>(numberOf(world, building, damage.c_str())));
    if (!powerUp) return;
    shown.set_strengthenlevel(powerUp->option());
    shown.set_lefttime(powerUp->ends() - world.now());
}

// The loot is read off the battle that would be fought, so that the two never differ.
void showLoot(const msg::SCBattleInfo& battle, msg::SCViewFortress& view)
{
    view.set_crystalreward(battle.crystalreward());
    for (msg::DBuildingViewInfo& shown : *view.mutable_buildings()) {
        for (msg::DBuildingResourceView& content : *shown.mutable_resources()) {
            // count comes in as the stored amount and ends as the loot: with 5000 stored and 1200
            // to be won, factcount becomes 5000 and count 1200.
            content.set_factcount(content.count()); // as full as it is drawn
            content.set_count(0);
        }
        // The battle's ids are texts, the view's are numbers. A building that is not in the battle
        // keeps the zero set above.
        const auto fought = std::ranges::find(battle.buildings(), std::to_string(shown.buildinginfo().id()), &msg::DBattleBuilding::id);
        if (fought == battle.buildings().end()) continue;
        for (const msg::DBattleBuildingResource& loot : fought->resources()) {
            auto& contents = *shown.mutable_resources();
            const auto held = std::ranges::find(contents, loot.type(), &msg::DBuildingResourceView::type);
            // Loot of a type that the building was not shown with gets an entry of its own, with
            // factcount left unset.
            msg::DBuildingResourceView& content = held == contents.end() ? *contents.Add() : *held;
            content.set_type(loot.type());
            content.set_count(loot.count());
        }
    }
}

// Troops land anywhere but on and next to what blocks, as a battle has it.
void showLandingGround(World& world, const saved::Player& target, msg::SCViewFortress& view)
{
    std::vector<bool> barred(kBattleSide * kBattleSide);
    for (const saved::Building& building : target.buildings()) {
        const auto of = [&](const char* name) { return static_cast<int>(numberOf(world, building, name)); };
        // What lies at sea or has a class that does not block leaves its cells free.
        if (building.atsea() || !world.tables.flag("ConfBuildingClass", of("buildingClass"), "block")) continue;
        const Cell corner{building.common().x(), building.common().y()};
        // Corner plus width is already the cell beyond the building: at x 10 with a width of 3 it
        // covers 10 to 12, and 9 to 13 are barred. Both ends are held within the field, as an
        // index outside it would hit a wrong cell or none.
        const Cell last{std::min(corner.x + of("width"), kBattleSide - 1), std::min(corner.y + of("height"), kBattleSide - 1)};
        for (int x = std::max(corner.x - 1, 0); x <= last.x; ++x)
            for (int y = std::max(corner.y - 1, 0); y <= last.y; ++y) barred[static_cast<size_t>(y + x * kBattleSide)] = true;
    }
    // The free cells are listed in ascending order as y + x * kBattleSide, the same numbering by
    // which they were barred.
    for (size_t cell = 0; cell < barred.size(); ++cell)
        if (!barred[cell]) view.add_groundarea(static_cast<int>(cell));
}

// A yard that has never been filled has nothing to show.
void showSquads(World& world, const saved::Player& scout, msg::SCViewFortress& view)
{
    for (const saved::Building& yard : scout.buildings()) {
        // A yard with no unit present is shown by the last one it had.
        const int present = unitOf(yard), actor = present != 0 ? present : yard.lastactor();
        if (yard.common().type() != TroopBuilding || actor == 0) continue;
        msg::DBattleTroopViewInfo& squad = *view.add_soldiers();
        squad.set_sn(actor);
        squad.set_amount(yard.actors_size());
        squad.set_needremaintime(!yard.trainees().empty());
        // Once the time of training has passed, the rest is 0 and not negative.
        squad.set_remaintime(yard.trainees().empty() ? 0 : std::max<int64_t>(0, yard.trainedat() - world.now()));
        squad.set_serialnumber(yard.place());
    }
}

} // namespace

msg::SCViewFortress visitOf(World& world, const saved::Player& owner)
{
    msg::SCViewFortress view;
    // Set first, because the choice of the stage and the medal rank below read it back from the
    // view.
    view.set_isplayer(world.players.find(owner.human().id()) != nullptr);
    view.set_isvisit(true);
    // A base that the server has built stands in the middle of its ground, and has no coast.
    view.set_stageid(view.isplayer() && !isNeighbour(owner) ? kHomeMap : kOutpostMap);
    view.set_crystalreward(0);
    introduce(owner.human(), *view.mutable_humaninfo());
    for (const saved::Building& building : owner.buildings())
        if (!building.atsea()) describe(world, owner, building, *view.add_buildings());
    if (view.isplayer()) view.mutable_humaninfo()->set_medalrank(medalRankOf(world, owner));
    for (const auto& [category, level] : owner.GetExtension(saved::research).stars()) {
        msg::DSoldierStar& stars = *view.add_targetsoldierstars();
        stars.set_actortype(category);
        stars.set_level(level);
    }
    for (const msg::DBattleSkin& skin : wornSkins(owner)) *view.add_targetskininfos() = skin;
    return view;
}

msg::SCViewFortress scoutingOf(World& world, const saved::Player& scout, const saved::Player& target, Spoils spoils)
{
    // This battle serves as a calculation: the loot is read from it, and it is gone when the
    // function returns.
    msg::SCBattleInfo battle;
    addAttacker(world, battle, scout);
    addDefender(world, battle, target, spoils);

    msg::SCViewFortress view = visitOf(world, target);
    view.set_isvisit(false);
    for (msg::DBuildingViewInfo& shown : *view.mutable_buildings()) // whoever waits in a yard doesn't defend it
        if (shown.buildinginfo().type() == TroopBuilding) shown.clear_soldiers();
    showLoot(battle, view);
    showSquads(world, scout, view);
    // visitOf has already put the target's skins into a list of their own; these are the scout's.
    for (const msg::DBattleSkin& skin : wornSkins(scout)) *view.add_selfskininfos() = skin;
    showLandingGround(world, target, view);
    return view;
}

} // namespace server
