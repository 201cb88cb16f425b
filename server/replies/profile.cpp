// What a player's card says of him: his head image, his title and his combat power. And the gift codes.
#include "server/Profile.h"

#include "server/Bag.h"
#include "server/City.h"
#include "server/Exchange.h"
#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/Statues.h"

#include <gifts.pb.h>
#include <kept/player.pb.h>
#include <profile.pb.h>
#include <session.pb.h>

namespace server {

namespace {

const saved::Profile& profileOf(const saved::Player& player) { return player.GetExtension(saved::profile); }

// ---- Head images

void sendHeads(Client& client, saved::Player& player)
{
    msg::SCHumanRecord record;
    *record.mutable_imageids() = profileOf(player).heads();
    client.send(record);
}

void wearHead(Client& client, saved::Player& player, const Parameters& asked, Paying paying)
{
    const auto image = static_cast<int>(asked[0]);
    constexpr const char* kHeads = "ConfHeadImg";
    Tables& tables = client.world.tables;
    if (!tables.has(kHeads, image)) return client.refuse("There is no such picture.");
    const Price price{field(tables, kHeads, image, "costType"), tables.number(kHeads, image, "useCost")};
    if (price.currency > 0 && std::ranges::count(profileOf(player).heads(), image) == 0) {
        if (!Purse(client).pay(paying, {price}, BuyHeadImage, {image})) return;
        player.MutableExtension(saved::profile)->add_heads(image);
        sendHeads(client, player);
    }
    player.mutable_human()->set_imageid(image);
    client.world.players.changed();
    msg::SCHumanInfoChange told;
    told.mutable_human()->set_imageid(image);
    client.send(told);
}

void changeHead(Client& client, saved::Player& player, const msg::CSChangeImageId& request)
{
    wearHead(client, player, {request.imageid()}, Paying::FromStock);
}

// ---- Titles

// By their rows of ConfPlayerTitle, from 1 on; a player bears the last one that he has earned.
using Deed = bool (*)(const saved::Player&);
constexpr Deed kTitles[] = {
    [](const saved::Player& player) { return player.GetExtension(saved::statues).standing_size() >= 3; },
    [](const saved::Player& player) { return player.human().attackwinamount() >= 40; },
    [](const saved::Player& player) { return player.human().viplevel() >= 5; },
    [](const saved::Player& player) { return player.human().maxmedal() >= 800; },
};

// True when he has a new one.
bool entitle(World& world, saved::Player& player)
{
    for (int sn = std::ssize(kTitles); sn > player.human().titlesn(); --sn) {
        if (!kTitles[sn - 1](player)) continue;
        player.mutable_human()->set_titlesn(sn);
        world.players.changed();
        return true;
    }
    return false;
}

void entitleNeighbours(World& world)
{
    for (saved::Player* neighbour : neighbours(world)) entitle(world, *neighbour);
}

void tellNewTitle(Client& client, saved::Player& player)
{
    if (!entitle(client.world, player)) return;
    msg::SCHumanInfoChange told;
    told.mutable_human()->set_titlesn(player.human().titlesn());
    client.send(told);
    client.notify("You have earned a title: " + client.world.tables.text("ConfPlayerTitle", player.human().titlesn(), "title") + ".");
}

// ---- Gift codes

struct GiftCode {
    std::string_view code;
    int diamonds;
    int item, count;
};
constexpr int kVipDayCard = 50021;
// clang-format off
constexpr GiftCode kCodes[] = {
    {"WELCOME",  100, kVipDayCard,        1},
    {"SCULPTOR", 0,   StatueItem::Bronze, 8},
};
// clang-format on

void redeem(Client& client, saved::Player& player, const msg::CSGift& request)
{
    std::string code = request.code();
    std::ranges::transform(code, code.begin(), [](unsigned char letter) { return std::toupper(letter); });
    const auto gift = std::ranges::find(kCodes, code, &GiftCode::code);
    if (gift == std::end(kCodes)) return client.refuse("This code is not valid.");
    if (std::ranges::count(profileOf(player).codes(), code) > 0) return client.refuse("You have redeemed this code already.");
    player.MutableExtension(saved::profile)->add_codes(code);
    Purse(client).add(Diamond, gift->diamonds);
    giveItems(client, player, gift->item, gift->count);
    tellItems(client, gift->item, gift->count, gift->diamonds);
}

const Exchange buyingHeads{BuyHeadImage, 1, &wearHead};
const AtLogin heads{&sendHeads};
const AtStart titles{&entitleNeighbours};
const Replies profile{&changeHead, &redeem, &tellNewTitle};

} // namespace

void updateCard(World& world, saved::Player& player)
{
    msg::DHuman& human = *player.mutable_human();
    human.set_combatpower(combatPowerOf(world, player));
    human.set_maxmedal(std::max(human.maxmedal(), human.medals()));
    human.set_medalrank(medalRankOf(world, player));
}

int combatPowerOf(World& world, const saved::Player& player)
{
    constexpr int kForALevel = 40, kForALevelOfWall = 2;
    int power = 0;
    for (const saved::Building& building : player.buildings())
        if (const int type = building.common().type(); type != SceneObject && building.common().status() != UnderConstruction)
            power += static_cast<int>(numberOf(world, building, "level")) * (type == Wall ? kForALevelOfWall : kForALevel);
    return std::max(power, player.human().combatpower());
}

// Of two equals the older player comes first.
int medalRankOf(World& world, const saved::Player& player)
{
    const auto standing = [](const saved::Player& each) { return std::pair(each.human().medals(), -each.human().id()); };
    const auto isAhead = [&](const saved::Player* other) { return standing(*other) > standing(player); };
    return static_cast<int>(std::ranges::count_if(playersOn(world, player.serverid()), isAhead)) + 1;
}

} // namespace server
