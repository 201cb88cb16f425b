/*
 * Turns a player's statues, VIP level and research into a list of effects that is kept with him,
 * and sums that list for whoever needs a bonus. reckonBonuses() sets the old list aside, builds a
 * new one from nothing, and credits the collectors whose rate has changed with what they earned
 * under the old one. The list doesn't follow its sources by itself, so whoever changes one of them
 * has to reckon again.
 */
#include "server/Bonuses.h"

#include "server/City.h"
#include "server/Purse.h"
#include "server/Research.h"
#include "server/Statues.h"

#include <kept/player.pb.h>

namespace server {

namespace {

void grant(saved::Player& player, int buffClass, int effect, int amount)
{
    using namespace Effect;
    // An amount goes into just one of the two fields and the other is set to 0, which is why
    // bonusOf() may add both without knowing the kind of effect.
    const bool plain = effect == CommandPoints || effect == MoreStatues || effect == FreeBuildingSeconds || effect == FreeResearchSeconds;
    msg::DBuffInfo& bonus = *player.AddExtension(saved::granted);
    bonus.set_buffclass(buffClass);
    bonus.set_buffeffecttype(effect);
    bonus.set_addvalue(plain ? amount : 0);
    bonus.set_addpercentage(plain ? 0 : amount);
}

void grantForStatues(Tables& tables, saved::Player& player)
{
    constexpr const char* kAttributes = "ConfSparAttribute";
    for (const auto& [id, statue] : player.GetExtension(saved::statues).standing()) {
        // A statue that was never strengthened counts with factor 1. The product loses its
        // fraction in the cast: 7 at a coefficient of 1.5 is granted as 10.
        const double factor = statue.has_strengthening() ? tables.real("ConfSparStrengthen", statue.strengthening(), "coefficient") : 1;
        const double amount = field(tables, kAttributes, statue.attribute(), "effectNum") * factor;
        if (amount > 0)
            grant(player, kStatueBonus, field(tables, kAttributes, statue.attribute(), "effectTypeId"), static_cast<int>(amount));
    }
}

// The game counts a level's output also when its time has run out; all else needs that time, and so does its power.
void grantForVip(Tables& tables, saved::Player& player)
{
    // A flat list of effect and value in turn; a last number without a partner is ignored. With
    // time left, {1001, 10, 4001, 20} grants 10 for gold, 20 for all output and 20 for power.
    const std::vector<int64_t> pairs = tables.numbers("ConfVIPPrivilege", player.human().viplevel(), "vipValue");
    const bool hasTime = player.human().timevipoverdue() > 0;
    for (size_t i = 0; i + 1 < pairs.size(); i += 2) {
        const auto effect = static_cast<int>(pairs[i]), value = static_cast<int>(pairs[i + 1]);
        // The comparison relies on the numbering in Effect: the output effects that outlast the
        // time are those up to AllOutput. A new effect with a lower number would outlast it too.
        if (value > 0 && (effect <= Effect::AllOutput || hasTime)) grant(player, kPlayerBonus, effect, value);
        if (value > 0 && effect == Effect::AllOutput && hasTime) grant(player, kPlayerBonus, Effect::PowerOutput, value);
    }
}

void grantForResearch(Tables& tables, saved::Player& player)
{
    for (const auto& [type, effect] : {std::pair{Military::GoldOutput, Effect::GoldOutput}, {Military::SteelOutput, Effect::SteelOutput}})
        if (const int percent = militaryPercent(tables, player, type); percent > 0) grant(player, kResearchBonus, effect, percent);
}

} // namespace

int bonusOf(const saved::Player& player, int effect)
{
    int sum = 0;
    for (const auto* bonuses : {&player.bonuses(), &player.GetRepeatedExtension(saved::granted)})
        for (const msg::DBuffInfo& bonus : *bonuses)
            if (bonus.buffeffecttype() == effect) sum += bonus.addvalue() + bonus.addpercentage();
    return sum;
}

int outputBonusOf(const saved::Player& player, int currency)
{
    const int common = bonusOf(player, Effect::AllOutput);
    switch (currency) {
    case Gold: return common + bonusOf(player, Effect::GoldOutput);
    case Oil: return common + bonusOf(player, Effect::OilOutput);
    case Steel: return common + bonusOf(player, Effect::SteelOutput);
    case Power: return bonusOf(player, Effect::PowerOutput);
    default: return common;
    }
}

// What the collectors have brought in until then, they have under the old bonuses.
void reckonBonuses(World& world, saved::Player& player, int64_t since)
{
    saved::Player before;
    // The swap also leaves the player's own list empty. Without that, the three grants below would
    // be added to the old ones at every reckoning.
    before.MutableRepeatedExtension(saved::granted)->Swap(player.MutableRepeatedExtension(saved::granted));
    *before.mutable_bonuses() = player.bonuses();
    grantForStatues(world.tables, player);
    grantForVip(world.tables, player);
    grantForResearch(world.tables, player);
    for (saved::Building& building : *player.mutable_buildings()) {
        const auto currency = static_cast<int>(numberOf(world, building, "producesResource"));
        // The old player is passed as the owner, so the time up to then is counted at the old
        // percentage. Where the percentage is the same, the time can stay unsettled.
        if (outputBonusOf(before, currency) != outputBonusOf(player, currency)) settleOutput(world, before, building, since);
    }
    world.players.changed();
}

void renewBonuses(Client& client, saved::Player& player)
{
    reckonBonuses(client.world, player);
    sendBonuses(client, player);
    sendCasting(client, player);
}

void sendBonuses(Client& client, const saved::Player& player)
{
    msg::SCBuffInfo message;
    *message.mutable_buffs() = player.bonuses();
    message.mutable_buffs()->MergeFrom(player.GetRepeatedExtension(saved::granted));
    client.send(message);
}

} // namespace server
