// The tutorial runs in the game. The server keeps its progress, pays what its steps promise, and sees to it that there
// is something to collect.
#include "server/City.h"
#include "server/Purse.h"

#include <kept/tutorial.pb.h>
#include <session.pb.h>

#include <algorithm>

namespace server {

namespace {

constexpr const char* kSteps = "ConfGuide";

void fillGoldMine(World& world, saved::Player& player)
{
    constexpr int kGold = 400;
    if (!world.options.tutorial) return;
    for (saved::Building& building : *player.mutable_buildings())
        if (building.common().type() == GoldMine) building.set_stock(kGold);
}

// Once, however often the game says that the step is done.
void reward(Client& client, saved::Player& player, int step)
{
    const std::vector<Price> gifts = pricesOf(client.world.tables, kSteps, step, "getResourceType", "getResourceValue");
    if (gifts.empty() || std::ranges::count(player.GetRepeatedExtension(saved::rewardedSteps), step) > 0) return;
    player.AddExtension(saved::rewardedSteps, step);
    for (const auto& [currency, amount] : gifts) Purse(client).add(currency, amount);
}

// Who skips the rest of it gets what the end brings all the same.
void rewardEnd(Client& client, saved::Player& player, const std::string& progress)
{
    constexpr std::string_view kEnded = R"("tfgf":true)";
    if (progress.find(kEnded) == std::string::npos) return;
    for (const auto& [step, row] : client.world.tables.rows(kSteps))
        if (player.GetRepeatedExtension(saved::rewardedSteps).empty()) reward(client, player, step);
}

void keepProgress(Client& client, saved::Player& player, const msg::CSSetHumanGuide& request)
{
    player.set_guideids(request.guideids());
    if (client.world.options.tutorial) {
        reward(client, player, request.guidesn());
        rewardEnd(client, player, request.guideids());
    }
    client.world.players.changed();
}

const Replies tutorial{&fillGoldMine, &keepProgress};

} // namespace

} // namespace server
