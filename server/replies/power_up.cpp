// Power makes a skill or a tower stronger for a while, in one of up to three ways. Another way takes the place of the first.
#include "server/City.h"
#include "server/Exchange.h"
#include "server/PowerUps.h"
#include "server/Purse.h"
#include "server/Research.h"

#include <city.pb.h>
#include <shared.pb.h>
#include <tech.pb.h>

namespace server {

namespace {

constexpr const char *kSkills = "ConfSkill", *kOffers = "ConfTacticalUpgrade";
constexpr int kOptions = 3;

auto& powerUpsOf(saved::Player& player) { return *player.MutableRepeatedExtension(saved::powerUps); }

template <class Test>
const saved::PowerUp* running(const World& world, const saved::Player& player, Test test)
{
    for (const saved::PowerUp& each : player.GetRepeatedExtension(saved::powerUps))
        if (each.ends() > world.now() && test(each)) return &each;
    return nullptr;
}

const saved::PowerUp* powerUpOfSkill(World& world, const saved::Player& player, int skill)
{
    const auto lineOf = [&](int sn) { return world.tables.number(kSkills, sn, "maxLevelSn"); };
    return running(world, player, [&](const saved::PowerUp& each) { return each.has_skill() && lineOf(each.skill()) == lineOf(skill); });
}

int variantOf(Tables& tables, int skill, int option)
{
    return static_cast<int>(tables.number("ConfRelation", skill, ("skillSn" + std::to_string(option)).c_str()));
}

void describe(const World& world, const saved::PowerUp& powerUp, msg::DPowerStrengthenSkill& skill)
{
    const int64_t left = std::max<int64_t>(0, powerUp.ends() - world.now());
    skill.set_sn(powerUp.skill());
    skill.set_strengenlevel(left > 0 ? powerUp.option() : 0);
    skill.set_lefttime(left);
}

template <class TowerMessage>
void describeTower(const World& world, const saved::PowerUp& powerUp, TowerMessage& tower)
{
    const int64_t left = std::max<int64_t>(0, powerUp.ends() - world.now());
    tower.set_strengthenlevel(left > 0 ? powerUp.option() : 0);
    tower.set_lefttime(left);
}

void tell(Client& client, const saved::PowerUp& powerUp)
{
    if (powerUp.has_skill()) {
        msg::SCPowerStrengthenSkillChange change;
        describe(client.world, powerUp, *change.mutable_skill());
        return client.send(change);
    }
    msg::SCBuildingStrengthenUpdate update;
    update.set_id(powerUp.tower());
    describeTower(client.world, powerUp, update);
    client.send(update);
}

void start(Client& client, saved::Player& player, const saved::PowerUp* replaced, saved::PowerUp powerUp, int option, int64_t seconds)
{
    powerUp.set_option(option);
    powerUp.set_ends(client.world.now() + seconds * 1000);
    auto& all = powerUpsOf(player);
    const auto place = std::ranges::find(all, replaced, [](const saved::PowerUp& each) { return &each; });
    *(place == all.end() ? all.Add() : &*place) = powerUp;
    client.world.players.changed();
    tell(client, powerUp);
}

void endWhatIsOver(Client& client, saved::Player& player)
{
    auto& all = powerUpsOf(player);
    for (int i = all.size(); i-- > 0;) {
        if (all[i].ends() > client.world.now()) continue;
        tell(client, all[i]);
        all.DeleteSubrange(i, 1);
        client.world.players.changed();
    }
}

bool hasVipFor(World& world, const msg::DHuman& human, int option)
{
    constexpr int kRowOfFirst = 138;
    const int needed = constantOf(world.tables, kRowOfFirst + option - 1);
    return needed <= 0 || (human.viplevel() >= needed && human.timevipoverdue() > 0);
}

// A skill or a tower, and the way.
void strengthenSkill(Client& client, saved::Player& player, const Parameters& asked, Paying paying)
{
    World& world = client.world;
    const int skill = static_cast<int>(asked[0]), option = static_cast<int>(asked[1]), variant = variantOf(world.tables, skill, option);
    if (researchedLevelOf(world.tables, player, skill) != skill || asked[1] < 1 || asked[1] > kOptions)
        return client.refuse("You don't have this skill.");
    const auto offer = [&](const char* field) { return world.tables.number(kOffers, variant, field); };
    if (!world.tables.has(kOffers, variant)) return client.refuse("This skill can't be strengthened so.");
    if (levelOf(world, player, static_cast<int>(offer("barrackBuildingType"))) < offer("barrackLevel"))
        return client.refuse("The weapon command's level is too low.");
    if (!hasVipFor(world, player.human(), option)) return client.refuse("Your VIP level is too low.");
    const saved::PowerUp* now = powerUpOfSkill(world, player, skill);
    if (now && now->option() == option) return client.refuse("It is strengthened already.");
    if (!Purse(client).pay(paying, {{static_cast<int>(offer("resource1")), offer("cost1")}}, PowerUpSkill, asked)) return;
    saved::PowerUp powerUp;
    powerUp.set_skill(skill);
    start(client, player, now, powerUp, option, offer("duration"));
}

void strengthenTower(Client& client, saved::Player& player, const Parameters& asked, Paying paying)
{
    const int64_t id = asked[0], way = asked[1];
    const saved::Building* tower = findBuilding(player, id);
    const auto offer = [&](const char* field) { return numberOf(client.world, *tower, ("alt" + std::to_string(way) + field).c_str()); };
    if (!tower || offer("Weapon1") == 0) return client.refuse("This building can't be strengthened so.");
    const saved::PowerUp* now = powerUpOfTower(client.world, player, id);
    if (now && now->option() == way) return client.refuse("It is strengthened already.");
    if (!Purse(client).pay(paying, {{Power, offer("NeedPower")}}, PowerUpTower, asked)) return;
    saved::PowerUp powerUp;
    powerUp.set_tower(id);
    start(client, player, now, powerUp, static_cast<int>(way), offer("Duration"));
}

void skill(Client& client, saved::Player& player, const msg::CSPowerStrengthenSkill& request)
{
    strengthenSkill(client, player, {request.sn(), request.level()}, Paying::FromStock);
}
void tower(Client& client, saved::Player& player, const msg::CSBuildingPowerStrengthen& request)
{
    strengthenTower(client, player, {request.id(), request.level()}, Paying::FromStock);
}

const Exchange forSkills{PowerUpSkill, 2, &strengthenSkill}, forTowers{PowerUpTower, 2, &strengthenTower};
const Replies powerUps{&skill, &tower, &endWhatIsOver};

} // namespace

const saved::PowerUp* powerUpOfTower(const World& world, const saved::Player& player, int64_t tower)
{
    return running(world, player, [tower](const saved::PowerUp& each) { return each.has_tower() && each.tower() == tower; });
}

int poweredSkill(World& world, const saved::Player& player, int skill)
{
    const saved::PowerUp* powerUp = powerUpOfSkill(world, player, skill);
    const int variant = powerUp ? variantOf(world.tables, skill, powerUp->option()) : 0;
    return world.tables.has(kSkills, variant) ? variant : skill;
}

void describePowerUps(const World& world, const saved::Player& player, msg::SCBuildingWeaponCommand& command)
{
    for (const saved::PowerUp& each : player.GetRepeatedExtension(saved::powerUps))
        if (each.has_skill() && each.ends() > world.now()) describe(world, each, *command.add_skills());
}

void describePowerUp(const World& world, const saved::Player& player, msg::SCBuildingCommonDefence& tower)
{
    if (const saved::PowerUp* powerUp = powerUpOfTower(world, player, tower.building().id())) describeTower(world, *powerUp, tower);
}

} // namespace server
