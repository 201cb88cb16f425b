// A look at anybody's base, the player's own too.
#include "server/City.h"
#include "server/Neighbours.h"
#include "server/PowerUps.h"

#include <account.pb.h>
#include <world.pb.h>

namespace server {

namespace {

constexpr int kHomeMap = 1;

// No more of him than a visitor is shown.
void introduce(const msg::DHuman& owner, msg::DHuman& shown)
{
    shown.set_id(owner.id());
    shown.set_name(owner.name());
    shown.set_level(owner.level());
    shown.set_imageid(owner.imageid());
    shown.set_medals(owner.medals());
    shown.set_unionid(owner.unionid());
    shown.set_unionname(owner.unionname());
}

void describe(World& world, const saved::Player& owner, const saved::Building& building, msg::DBuildingViewInfo& shown)
{
    *shown.mutable_buildinginfo() = building.common();
    *shown.mutable_soldiers() = building.actors();
    shown.set_hp(static_cast<int>(numberOf(world, building, "hp")));
    if (numberOf(world, building, "buildingClass") == Storage) {
        msg::DBuildingResourceView& content = *shown.add_resources();
        content.set_type(static_cast<int>(numberOf(world, building, "storedResourceType1")));
        content.set_count(building.stock());
    }
    const saved::PowerUp* powerUp = powerUpOfTower(world, owner, building.common().id());
    const std::string damage = powerUp ? "alt" + std::to_string(powerUp->option()) + "Damage" : "damage";
    shown.set_damage1(static_cast<float>(numberOf(world, building, damage.c_str())));
    if (!powerUp) return;
    shown.set_strengthenlevel(powerUp->option());
    shown.set_lefttime(powerUp->ends() - world.now());
}

void visit(Client& client, saved::Player& visitor, const msg::CSViewPlayer& request)
{
    const std::vector<saved::Player*> known = playersOn(client.world, visitor.serverid());
    const auto found = std::ranges::find(known, request.id(), [](const saved::Player* each) { return each->human().id(); });
    if (found == known.end()) return client.refuse("There is no such player.");
    const saved::Player& owner = withBase(client.world, **found);
    msg::SCViewFortress view;
    view.set_isplayer(true);
    view.set_isvisit(true);
    view.set_stageid(kHomeMap);
    view.set_crystalreward(0);
    introduce(owner.human(), *view.mutable_humaninfo());
    for (const saved::Building& building : owner.buildings())
        if (!building.atsea()) describe(client.world, owner, building, *view.add_buildings());
    client.send(view);
}

const Replies visits{&visit};

} // namespace

} // namespace server
