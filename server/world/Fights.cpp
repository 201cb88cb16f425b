/*
 * Wraps a battle in its lasting effects: beginFight() hands beginBattle() a function that settles
 * losses, loot, spoils and reports once there is an outcome. Prices and the check for troops serve
 * callers before that.
 */
#include "server/world/Fights.h"

namespace server {

bool beginFight(Client& client, const msg::SCBattleInfo& battle, Fight fight)
{
    const auto settle =
        [battle, fight = std::move(fight)](Client& owner, saved::Player& attacker, const Outcome& outcome, msg::SCBattleResult& result) {
            World& world = owner.world;
            takeLosses(owner, attacker, outcome);
            payLoot(owner, outcome, result);
            // Runs before reportAttack(), which gets the same result and so finds the spoils in
            // it.
            if (outcome.won && fight.spoils) fight.spoils(owner, attacker, outcome, result);

            const Chronicle chronicle{battle, outcome, fight.occasion, fight.place, world.now(), true};
            result.set_medalchange(reportAttack(world, attacker, chronicle, result));
            // A defender who is not among the players has no stores to plunder and gets no report,
            // so the settling ends here.
            saved::Player* defender = world.players.find(battle.defencer().id());
            if (!defender) return;
            plunder(world, *defender, outcome);
            reportDefence(world, *defender, chronicle);
        };
    return beginBattle(client, battle, settle);
}

Price priceOf(World& world, const saved::Player& attacker, Fare fare)
{
    constexpr std::pair<const char*, const char*> kColumns[] = {
        {"attResType", "attackCost"}, {"intrusionAttResType", "intrusionAttCost"}, {"intrusionConquerResType", "intrusionConquerCost"}};
    // The pairs stand in the order of Fare: AfterMarch is 1 and reads the two intrusionAtt
    // columns. Keep both in step.
    const auto [currency, amount] = kColumns[static_cast<int>(fare)];
    const auto row = static_cast<int>(levelOf(world, attacker, Headquarters));
    return {field(world.tables, "ConfAttackCost", row, currency), world.tables.number("ConfAttackCost", row, amount)};
}

bool hasTroops(Client& client, const saved::Player& player)
{
    const auto isManned = [](const saved::Building& yard) { return yard.common().type() == TroopBuilding && !yard.actors().empty(); };
    if (std::ranges::any_of(player.buildings(), isManned)) return true;
    client.refuse(kNoTroops);
    return false;
}

} // namespace server
