// From the connection to the player's data: login, roles and names.
#include "server/Bag.h"
#include "server/Builders.h"
#include "server/LoginText.h"
#include "server/league/Leagues.h"
#include "server/Texts.h"
#include "server/Neighbours.h"
#include "server/Profile.h"
#include "server/battle/Missions.h"
#include "server/world/Fights.h"

#include <account.pb.h>
#include <bag.pb.h>
#include <city.pb.h>
#include <kept/chats.pb.h>
#include <profile.pb.h>
#include <session.pb.h>

#include <openssl/crypto.h>
#include <openssl/hmac.h>

#include <algorithm>

namespace server {

namespace {

// Leads a connection from the password to a playing role. login sets client.account, which the
// requests about roles ask for through isLoggedIn, and isOwn limits them to the roles of that
// account on the client's server. enter brings the chosen role up to date, seats it and sends its
// data. The three ways to change a name all go through rename, which checks, saves and tells the
// change in one place. Signed tokens let a player who is sent to another server log in there
// without his password being checked again.
constexpr int kRoles = 4;
constexpr int kFirstImage = 1001;
constexpr int64_t kTokenLife = 60'000;

// HMAC-SHA256 of the text under the secret, as 64 hexadecimal digits. The digest of SHA-256 is 32
// bytes long, so the length that HMAC reports isn't needed.
std::string sign(const std::string& secret, const std::string& text)
{
    unsigned char digest[32];
    unsigned length = 0;
    HMAC(EVP_sha256(), secret.data(), static_cast<int>(secret.size()), reinterpret_cast<const unsigned char*>(text.data()), text.size(),
         digest, &length);
    std::string hex;
    for (const unsigned char byte : digest) {
        constexpr char kDigits[] = "0123456789abcdef";
        // The upper half comes first: byte 0xa7 becomes "a7".
        hex += kDigits[byte >> 4];
        hex += kDigits[byte & 15];
    }
    return hex;
}

// "<valid until>.<signature>": proof for another server that this one has seen the password.
std::string makeToken(const World& world, const std::string& account)
{
    // The account is signed but isn't written into the token. isToken puts the account named in
    // the login in its place, so a token fits only with that name, and only where the secret is
    // the same.
    const std::string until = std::to_string(world.now() + kTokenLife);
    return until + "." + sign(world.options.secret, until + account);
}

bool isToken(const World& world, const std::string& account, const std::string& token)
{
    const size_t dot = token.find('.');
    // Everything before the first dot must be digits, at most 15 of them, so that the number fits
    // into what std::stoll returns.
    if (dot == std::string::npos || dot > 15 || token.find_first_not_of("0123456789") != dot) return false;
    const std::string until = token.substr(0, dot);
    const std::string wanted = sign(world.options.secret, until + account);
    // The sizes are compared first because CRYPTO_memcmp reads wanted.size() bytes from both
    // sides; its time doesn't depend on where they differ. The end of validity is looked at only
    // once the signature fits, and a token is still good at that very moment.
    return token.size() == dot + 1 + wanted.size() && CRYPTO_memcmp(token.data() + dot + 1, wanted.data(), wanted.size()) == 0 &&
           std::stoll(until) >= world.now();
}

void login(Client& client, const msg::CSLogin& request)
{
    const World& world = client.world;
    const Behaviour& behaviour = world.options.behaviour;
    // With a queue set, every login ends here: the client learns its place and a wait of 5 for
    // each player, 60 for a queue of 12, and no account is set.
    if (behaviour.queue > 0) {
        msg::SCAccountLoginQueue queue;
        queue.set_num(behaviour.queue);
        queue.set_sec(behaviour.queue * 5);
        queue.set_full(true);
        return client.send(queue);
    }
    const LoginText text(request.loginstr());
    const std::string account = text["account"];
    // A valid token replaces the password and also prevents another redirect, so a server that
    // redirects doesn't send on a player who has just been sent to it.
    const bool wasSentOn = isToken(world, account, text["token"]);
    msg::SCLoginResult result;
    // Comes before the password check, so a configured refusal meets everyone.
    if (!behaviour.refusal.empty()) {
        result.set_resultcode(0);
        result.set_resultreason(behaviour.refusal);
    } else if (account.empty() || !(wasSentOn || world.players.isPassword(account, text["password"]))) {
        result.set_resultcode(0);
        result.set_resultreason("Wrong name or password.");
    } else if (!behaviour.redirect.empty() && !wasSentOn) {
        // Without a token the password has been found right by now. The redirect takes the place
        // of the login result, and client.account stays as it was, since the login is to be done
        // at the other address.
        msg::SCRedirect redirect;
        redirect.set_address(behaviour.redirect);
        redirect.set_id("0");
        redirect.set_token(makeToken(world, account));
        redirect.set_serverid(2);
        return client.send(redirect);
    } else {
        // A connection may log in a second time, so the seat is given up before the account
        // changes.
        client.unseat();
        client.account = account;
        result.set_resultcode(1);
    }
    client.send(result);
}

// An empty account means that nobody is logged in; login keeps this true by refusing empty names.
// The refusal is sent from here, so callers just return.
bool isLoggedIn(Client& client)
{
    if (client.account.empty()) client.refuse("Please log in first.");
    return !client.account.empty();
}

// Takes null as well, so that the result of a search by number can be passed on unchecked.
bool isOwn(const Client& client, const saved::Player* player)
{
    return player && player->account() == client.account && player->serverid() == client.serverId;
}

int rolesOf(Client& client)
{
    int count = 0;
    for (const saved::Player& player : client.world.players.world().players()) count += isOwn(client, &player);
    return count;
}

void queryCharacters(Client& client, const msg::CSQueryCharacters&)
{
    if (!isLoggedIn(client)) return;
    msg::SCQueryCharactersResult result;
    for (const saved::Player& player : client.world.players.world().players()) {
        if (!isOwn(client, &player)) continue;
        msg::DCharacter& character = *result.add_characters();
        character.set_id(player.human().id());
        character.set_name(player.human().name());
        character.set_level(player.human().level());
    }
    client.send(result);
}

// Empty for a name that he may have.
std::string obstacleTo(const Client& client, const std::string& name)
{
    constexpr size_t kLongestName = 16;
    if (std::string fault = faultOfName(name, kLongestName); !fault.empty()) return fault;
    const saved::Player* bearer = playerCalled(client.world, client.serverId, name);
    // The bearer may be the player himself. If his present name is another one, he is asking for a
    // name that he had before and may take it back; the name that he bears now is refused as
    // taken.
    const bool wasHis = bearer && bearer == client.player() && !isSameName(bearer->human().name(), name);
    return !bearer || wasHis ? "" : "This name is taken.";
}

// Has to run while the old name still stands, as it reads it from the player. The oldest is first:
// with 10 kept, that one goes and the new one is added at the end.
void rememberName(saved::Player& player)
{
    constexpr int kMost = 10;
    auto& names = *player.MutableRepeatedExtension(saved::formerNames);
    if (names.size() == kMost) names.erase(names.begin());
    *names.Add() = player.human().name();
}

// A refusal is told as a notice, since the answers to the requests have no room for a reason.
bool rename(Client& client, saved::Player& player, const std::string& typed, int imageId)
{
    const std::string name = tidyName(typed);
    if (const std::string fault = obstacleTo(client, name); !fault.empty()) {
        client.refuse(fault);
        return false;
    }
    // Holds only the fields that change. MergeFrom leaves the unset ones alone, so the same
    // message serves for the saved player and for the client.
    msg::SCHumanInfoChange told;
    told.mutable_human()->set_name(name);
    told.mutable_human()->set_imageid(imageId);
    told.mutable_human()->set_haschangedname(true);
    // The flag is still the old one here. It is false for a role created without a name, so its
    // first naming leaves no empty former name behind.
    if (player.human().haschangedname()) rememberName(player);
    player.mutable_human()->MergeFrom(told.human());
    client.world.players.changed();
    client.send(told);
    return true;
}

void createCharacter(Client& client, const msg::CSCharacterCreate& request)
{
    if (!isLoggedIn(client)) return;
    World& world = client.world;
    msg::SCCharacterCreateResult result;
    // A role may begin without a name.
    const std::string name = tidyName(request.name());
    // The limit comes first, then the name. Emptiness is judged by what was typed: a name of which
    // tidyName leaves nothing still has to pass obstacleTo.
    const std::string fault =
        rolesOf(client) >= kRoles ? "This account has all the commanders that it may have."
        : request.name().empty()  ? ""
                                  : obstacleTo(client, name);
    if (!fault.empty()) {
        result.set_resultcode(0);
        result.set_resultreason(fault);
        return client.send(result);
    }
    // Adds the role to the saved world, so it comes after all the refusals.
    saved::Player& player = world.players.add(client.account);
    msg::DHuman& human = *player.mutable_human();
    // isOwn compares this, so the role is listed and entered only on the server where it was
    // created.
    player.set_serverid(client.serverId);
    human.set_name(name);
    human.set_imageid(kFirstImage);
    human.set_haschangedname(!name.empty());
    human.set_account(client.account);
    human.set_createtime(world.now());
    human.set_level(1);
    human.set_expcur(0);
    human.set_diamond(500);
    human.set_gold(20000);
    human.set_oil(20000);
    human.set_steel(5000);
    human.set_crystal(500);
    human.set_power(500);
    human.set_seagold(0);
    human.set_seaoil(0);
    human.set_viplevel(0);
    human.set_unionid(0);
    human.set_itembagnumbase(50);
    human.set_itembagnummax(50);
    startCity(world, player);
    Replies::equip(world, player);
    result.set_resultcode(1);
    result.set_humanid(human.id());
    *result.mutable_human() = human;
    client.send(result);
}

void deleteCharacter(Client& client, const msg::CSCharacterDelete& request)
{
    if (!isLoggedIn(client)) return;
    saved::Player* player = client.world.players.find(request.id());
    msg::SCCharacterDeleteResult result;
    // The result code also decides whether anything is deleted; a number that doesn't exist and
    // somebody else's role get the same answer.
    result.set_resultcode(isOwn(client, player) ? 1 : 0);
    if (result.resultcode()) {
        // League and petitions are cleared while the player still exists; after remove the pointer
        // must not be used.
        leaveLeague(client.world, *player);
        dropPetitionsOf(client.world, *player);
        client.world.players.remove(request.id());
    }
    client.send(result);
}

void enter(Client& client, const msg::CSCharacterLogin& request)
{
    if (!isLoggedIn(client)) return;
    saved::Player* player = client.world.players.find(request.humanid());
    msg::SCCharacterLoginResult result;
    if (!isOwn(client, player)) {
        // In this answer 0 means success and -1 refusal, unlike the 1 and 0 of the other results
        // here.
        result.set_resultcode(-1);
        return client.send(result);
    }
    // What happened in his absence is settled before the data is put together, so the client gets
    // the state after it. The damage is kept and sent only after SCInitData.
    finishWorksUnseen(client.world, *player);
    const msg::SCDestoryedBuildings damaged = raidWhileAway(client.world, *player);
    client.seat(request.humanid());
    result.set_resultcode(0);
    client.send(result);

    welcomeVip(client.world, *player);
    updateCard(client.world, *player);
    client.timekeeper.tell();
    msg::SCInitData data;
    *data.mutable_human() = player->human();
    *data.mutable_itembag() = player->items();
    *data.mutable_battlereport() = player->reports();
    client.send(data);
    sendSkins(client, *player);
    client.send(damaged);
    sendCity(client, *player);
    // Comes last, so that what the other files tell at login, such as the achievements, reaches a
    // client that already has its player and city.
    for (const AtLogin::Function tell : AtLogin::all()) tell(client, *player);
}

void changeNameAndPhoto(Client& client, saved::Player& player, const msg::CSChangeNameAndPhoto& request)
{
    msg::SCChangeNameAndPhoto result;
    Tables& tables = client.world.tables;
    // An unknown picture is ruled out before its price is looked up; a "costType" of 0 or less
    // makes it free.
    const bool isFree = tables.has("ConfHeadImg", request.imageid()) && tables.number("ConfHeadImg", request.imageid(), "costType") <= 0;
    if (!isFree) client.refuse("This picture is not yours.");
    // rename isn't tried when the picture is refused, so name and picture change together or not
    // at all.
    result.set_result(isFree && rename(client, player, request.name(), request.imageid()));
    if (result.result()) result.set_name(player.human().name());
    client.send(result);
}

void changeName(Client& client, saved::Player& player, const msg::CSChangeName& request)
{
    msg::SCChangeNameResult result;
    // rename always writes a picture along with the name, so the present one is handed in to keep
    // it.
    result.set_result(rename(client, player, request.name(), player.human().imageid()));
    client.send(result);
}

void useRenameCard(Client& client, saved::Player& player, const msg::DItem& card, const msg::CSItemUse& request)
{
    msg::SCChangeNameResult result;
    result.set_result(rename(client, player, request.params(), player.human().imageid()));
    // Only a successful change uses up the card; a refused name costs nothing.
    if (result.result()) takeItems(client, player, card.sn(), 1);
    client.send(result);
}

const ItemUse renaming{ItemFunction::Rename, &useRenameCard};
const Replies account{&login, &queryCharacters, &createCharacter, &deleteCharacter, &enter, &changeNameAndPhoto, &changeName};

} // namespace

} // namespace server
