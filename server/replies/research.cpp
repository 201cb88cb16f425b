// Research: a line works on the level that the player has of a technology, and gives him the next one.
#include "server/Achievements.h"
#include "server/Bonuses.h"
#include "server/Builders.h"
#include "server/Exchange.h"
#include "server/Purse.h"
#include "server/Research.h"

#include <tech.pb.h>

#include <algorithm>

namespace server {

namespace {

constexpr int kGoldenLine = 2;

msg::DResearchWorker* lineOn(saved::Player& player, int tech)
{
    for (msg::DResearchWorker& line : *player.mutable_lines())
        if (line.techid() == tech) return &line;
    return nullptr;
}

// A rented line must last as long as the research does.
msg::DResearchWorker* freeLine(World& world, saved::Player& player, int tech)
{
    const int64_t end = world.now() + world.tables.number(kTechs, tech, "upgradeTime") * 1000;
    for (const int64_t type : world.tables.numbers(kTechs, tech, "workerTypes"))
        for (msg::DResearchWorker& line : *player.mutable_lines())
            if (line.type() == type && line.techid() == 0 && (line.lifetime() == 0 || line.leftlifetimestamp() >= end)) return &line;
    return nullptr;
}

// Why a technology cannot be raised now; empty when it can.
std::string obstacle(World& world, saved::Player& player, int tech)
{
    Tables& tables = world.tables;
    if (tech == 0 || researchedLevelOf(tables, player, tech) != tech) return "You don't have this technology.";
    const auto next = static_cast<int>(tables.number(kTechs, tech, "nextLevelSn"));
    if (!tables.has(kTechs, next)) return "This technology has its highest level.";
    if (lineOn(player, tech)) return "This is being researched already.";
    if (!isActivated(tables, player, tech)) return "These units are not activated yet.";
    if (player.human().viplevel() < tables.number(kTechs, tech, "needVipSn")) return "Your VIP level is too low for this.";
    if (levelOf(world, player, ResearchAgency) < tables.number(kTechs, tech, "laboratoryLevel"))
        return "The research agency's level is too low.";
    // Who has no dock is not held back by its level.
    const int64_t dock = levelOf(world, player, Dock);
    if (dock > 0 && dock < tables.number(kTechs, tech, "seaDockLevel")) return "The dock's level is too low.";
    const auto building = static_cast<int>(tables.number(kTechs, next, "barrackBuildingType"));
    if (levelOf(world, player, building) < tables.number(kTechs, next, "barrackLevel")) return "A building's level is too low for this.";
    return {};
}

// Starts on the level after that one.
void research(Client& client, saved::Player& player, const Parameters& asked, Paying paying)
{
    const auto tech = static_cast<int>(asked[0]);
    if (const std::string reason = obstacle(client.world, player, tech); !reason.empty()) return client.refuse(reason);
    if (!freeLine(client.world, player, tech)) return client.refuse("All lines of research are busy.");
    Tables& tables = client.world.tables;
    const std::vector<Price> prices = pricesOf(tables, kTechs, tech, "upgradeResource", "upgradeCost");
    if (!Purse(client).pay(paying, prices, Research, {tech, 0})) return;

    msg::DResearchWorker& line = *freeLine(client.world, player, tech);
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
    research(client, player, {request.techid()}, Paying::FromStock);
}

// Mines and units that are there, or on their way, have the new level too.
void promote(Client& client, saved::Player& player, int from, int to)
{
    for (saved::Building& building : *player.mutable_buildings()) {
        bool changed = building.common().confid() == from;
        if (changed) building.mutable_common()->set_confid(to);
        for (auto* units : {building.mutable_actors(), building.mutable_trainees()}) {
            changed |= std::count(units->begin(), units->end(), from) > 0;
            std::replace(units->begin(), units->end(), from, to);
        }
        if (changed) sendBuilding(client, building);
    }
}

void raise(Client& client, saved::Player& player, int tech)
{
    msg::SCUpgradeTechCompleteResult done;
    done.set_techid(tech);
    done.set_nexttechid(static_cast<int>(client.world.tables.number(kTechs, tech, "nextLevelSn")));
    if (const auto own = std::ranges::find(*player.mutable_techs(), tech); own != player.mutable_techs()->end()) *own = done.nexttechid();
    else player.add_techs(done.nexttechid());
    client.world.players.changed();
    client.send(done);
    promote(client, player, tech, done.nexttechid());
    sendProgress(client, player);
    countFeat(client, player, Feat::Researched, 1);
}

void sendResearched(Client& client, saved::Player& player)
{
    for (msg::DResearchWorker& line : *player.mutable_lines()) {
        const int tech = line.techid();
        if (tech == 0 || line.lefttimestamp() > client.world.now()) continue;
        line.set_techid(0);
        line.set_hasspeedup(false);
        line.clear_lefttimestamp();
        raise(client, player, tech);
    }
}

// Diamonds stand for resources and time, so it takes no line.
void completeAtOnce(Client& client, saved::Player& player, const msg::CSCompleteUpgradeTech& request)
{
    const int tech = request.techid();
    if (const std::string reason = obstacle(client.world, player, tech); !reason.empty()) return client.refuse(reason);
    Tables& tables = client.world.tables;
    int64_t diamonds = diamondsFor(tables, kSeconds, tables.number(kTechs, tech, "upgradeTime"));
    for (const Price& price : pricesOf(tables, kTechs, tech, "upgradeResource", "upgradeCost"))
        diamonds += diamondsFor(tables, price.currency, price.amount);
    if (Purse(client).payDiamonds(diamonds)) raise(client, player, tech);
}

void finishForFree(Client& client, saved::Player& player, const msg::CSFreeCompleteTechUpgrade& request)
{
    const int64_t now = client.world.now(), free = int64_t{bonusOf(player, Effect::FreeResearchSeconds)} * 1000;
    for (const int tech : request.techid())
        if (msg::DResearchWorker* line = tech != 0 ? lineOn(player, tech) : nullptr; line && line->lefttimestamp() - now < free + 1000)
            line->set_lefttimestamp(now);
    sendResearched(client, player);
}

// Who has the golden line keeps it longer.
void rentLine(Client& client, saved::Player& player, const msg::CSBuyResearchQueue&)
{
    World& world = client.world;
    const int64_t time = world.tables.number("ConfResearch", kGoldenLine, "time") * 1000;
    if (time <= 0 || levelOf(world, player, ResearchAgency) == 0) return client.refuse("There is no line to rent.");
    if (!Purse(client).payDiamonds(world.tables.number("ConfResearch", kGoldenLine, "cost"))) return;
    const auto held = std::ranges::find(*player.mutable_lines(), kGoldenLine, &msg::DResearchWorker::type);
    msg::DResearchWorker& line = held != player.mutable_lines()->end() ? *held : *player.add_lines();
    if (!line.has_id()) {
        line.set_id(world.players.newId());
        line.set_type(kGoldenLine);
        line.set_techid(0);
        line.set_hasspeedup(false);
    }
    line.set_lifetime(time);
    line.set_leftlifetimestamp(std::max(line.leftlifetimestamp(), world.now()) + time);
    line = onWire(world, line);
    world.players.changed();
    sendLine(client, line);
}

void endRent(Client& client, saved::Player& player)
{
    endContract<msg::SCRemoveResearchWorker, msg::DResearchWorker>(client, *player.mutable_lines(), [](const auto& line) {
        return line.techid() == 0;
    });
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

const Exchange researching{Research, 1, &research};
const Replies technologies{&upgrade, &completeAtOnce, &finishNow, &finishForFree, &rentLine, &sendResearched, &endRent};

} // namespace

int researchedLevelOf(Tables& tables, const saved::Player& player, int row)
{
    if (!tables.has(kTechs, row)) return 0;
    const auto isOfLine = [&tables, line = tables.number(kTechs, row, "maxLevelSn")](int tech) {
        return tables.number(kTechs, tech, "maxLevelSn") == line;
    };
    const auto own = std::ranges::find_if(player.techs(), isOfLine);
    if (own != player.techs().end()) return *own;
    const auto& lines = tables.rows("ConfTechIndex");
    const auto first = std::ranges::find_if(lines, [&](const auto& line) { return isOfLine(line.first); });
    return first == lines.end() ? 0 : first->first;
}

} // namespace server
