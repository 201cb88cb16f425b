// Research: a line works on the level that the player has of a technology, and gives him the next one.
#include "server/City.h"
#include "server/Exchange.h"
#include "server/Purse.h"

#include <city.pb.h>

#include <algorithm>

namespace server {

namespace {

// With 0 a line that is free.
msg::DResearchWorker* lineOn(saved::Player& player, int tech)
{
    for (msg::DResearchWorker& line : *player.mutable_lines())
        if (line.techid() == tech) return &line;
    return nullptr;
}

// Why a technology cannot be raised now; empty when it can.
std::string obstacle(World& world, saved::Player& player, int tech)
{
    Tables& tables = world.tables;
    if (std::count(player.techs().begin(), player.techs().end(), tech) == 0) return "You don't have this technology.";
    const auto next = static_cast<int>(tables.number(kTechs, tech, "nextLevelSn"));
    if (!tables.has(kTechs, next)) return "This technology has its highest level.";
    if (lineOn(player, tech)) return "This is being researched already.";
    if (!lineOn(player, 0)) return "All lines of research are busy.";
    if (levelOf(world, player, ResearchAgency) < tables.number(kTechs, tech, "laboratoryLevel"))
        return "The research agency's level is too low.";
    const auto building = static_cast<int>(tables.number(kTechs, next, "barrackBuildingType"));
    if (levelOf(world, player, building) < tables.number(kTechs, next, "barrackLevel")) return "A building's level is too low for this.";
    return {};
}

// Starts on the level after that one.
void research(Client& client, saved::Player& player, int tech, Paying paying)
{
    if (const std::string reason = obstacle(client.world, player, tech); !reason.empty()) return client.refuse(reason);
    Tables& tables = client.world.tables;
    const std::vector<Price> prices = pricesOf(tables, kTechs, tech, "upgradeResource", "upgradeCost");
    if (!Purse(client).pay(paying, prices, Research, {tech, 0})) return;

    msg::DResearchWorker& line = *lineOn(player, 0);
    msg::SCUpgradeTechResult started;
    started.set_techid(tech);
    started.set_lefttime(tables.number(kTechs, tech, "upgradeTime") * 1000);
    started.set_workerid(line.id());
    line.set_techid(tech);
    line.set_lefttimestamp(client.world.now() + started.lefttime());
    client.world.players.changed();
    client.send(started);
}

void upgrade(Client& client, saved::Player& player, const msg::CSUpgradeTech& request)
{
    research(client, player, request.techid(), Paying::FromStock);
}

// Units that are there, or on their way, have the new level too.
void promote(Client& client, saved::Player& player, int from, int to)
{
    for (saved::Building& building : *player.mutable_buildings()) {
        bool changed = false;
        for (auto* units : {building.mutable_actors(), building.mutable_trainees()}) {
            changed |= std::count(units->begin(), units->end(), from) > 0;
            std::replace(units->begin(), units->end(), from, to);
        }
        if (changed) sendBuilding(client, building);
    }
}

void sendResearched(Client& client, saved::Player& player)
{
    World& world = client.world;
    for (msg::DResearchWorker& line : *player.mutable_lines()) {
        if (line.techid() == 0 || line.lefttimestamp() > world.now()) continue;
        msg::SCUpgradeTechCompleteResult done;
        done.set_techid(line.techid());
        done.set_nexttechid(static_cast<int>(world.tables.number(kTechs, line.techid(), "nextLevelSn")));
        std::replace(player.mutable_techs()->begin(), player.mutable_techs()->end(), done.techid(), done.nexttechid());
        line.set_techid(0);
        line.clear_lefttimestamp();
        world.players.changed();
        sendLine(client, line);
        client.send(done);
        promote(client, player, done.techid(), done.nexttechid());
    }
}

void finishNow(Client& client, saved::Player& player, const msg::CSFinishUpgradeTech& request)
{
    msg::DResearchWorker* line = request.techid() != 0 ? lineOn(player, request.techid()) : nullptr;
    if (!line) return client.refuse("This is not being researched.");
    const int64_t seconds = (line->lefttimestamp() - client.world.now()) / 1000;
    if (!Purse(client).pay({{Diamond, diamondsFor(client.world.tables, kSeconds, seconds)}}, 0, {})) return;
    line->set_lefttimestamp(client.world.now());
    sendResearched(client, player);
}

void researchWithDiamonds(Client& client, saved::Player& player, const Parameters& tech)
{
    research(client, player, static_cast<int>(tech[0]), Paying::RestInDiamonds);
}

const Exchange researching{Research, 1, &researchWithDiamonds};
const Replies technologies{&upgrade, &finishNow, &sendResearched};

} // namespace

} // namespace server
