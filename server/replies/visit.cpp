// A look at anybody's base, the player's own too.
#include "server/Neighbours.h"
#include "server/Views.h"

#include <world.pb.h>

namespace server {

namespace {

// Looks for the asked id among the players on the visitor's own server and sends the base of the
// one it finds; an id that is not among them is refused.
void visit(Client& client, saved::Player& visitor, const msg::CSViewPlayer& request)
{
    const std::vector<saved::Player*> known = playersOn(client.world, visitor.serverid());
    const auto found = std::ranges::find(known, request.id(), [](const saved::Player* each) { return each->human().id(); });
    if (found == known.end()) return client.refuse("There is no such player.");
    client.send(visitOf(client.world, withBase(client.world, **found)));
}

const Replies visits{&visit};

} // namespace

} // namespace server
