// Finding leagues and players, and the advertisements by which a league is found sooner.
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/Texts.h"
#include "server/league/OwnLeague.h"

#include <kept/leagues.pb.h>
#include <league.pb.h>

namespace server {

namespace {

constexpr int kListed = 50;
constexpr int64_t kAdvertisementRuns = kDay;

bool holds(std::string_view name, std::string_view typed)
{
    const std::string part = tidyName(typed);
    for (size_t start = 0; !part.empty() && start + part.size() <= name.size(); ++start)
        if (isSameName(name.substr(start, part.size()), part)) return true;
    return false;
}

saved::Advertisement* advertisementOf(World& world, const msg::DLeague& league)
{
    saved::LeagueState& state = stateOf(world, league);
    return state.advertisement().until() > world.now() ? state.mutable_advertisement() : nullptr;
}

void recommend(Client& client, saved::Player&, const msg::CSPushLeague&)
{
    World& world = client.world;
    msg::SCPushLeague list;
    for (const msg::DLeague* league : leaguesOn(world, client.serverId)) {
        if (list.leagueinfo_size() < kListed) *list.add_leagueinfo() = cardOf(world, *league);
        const saved::Advertisement* running = advertisementOf(world, *league);
        if (!running || list.advertises_size() >= kListed) continue;
        msg::DLeagueAdvetisement& shown = *list.add_advertises();
        *shown.mutable_league() = cardOf(world, *league);
        shown.set_content(running->content());
        shown.set_createtime(running->since());
        shown.set_remaintime(running->until() - world.now());
    }
    client.send(list);
}

void searchLeagues(Client& client, saved::Player&, const msg::CSSearchLeague& request)
{
    msg::SCSearchLeague found;
    for (const msg::DLeague* league : leaguesOn(client.world, client.serverId))
        if (found.leagues_size() < kListed && holds(league->name(), request.name())) *found.add_leagues() = cardOf(client.world, *league);
    client.send(found);
}

// Only what everybody may know of them.
void searchPlayers(Client& client, saved::Player& asker, const msg::CSSearchPlayer& request)
{
    msg::SCSearchPlayer found;
    for (const saved::Player* player : playersOn(client.world, client.serverId)) {
        const msg::DHuman& human = player->human();
        if (player == &asker || found.player_size() >= kListed || !holds(human.name(), request.name())) continue;
        msg::DHuman& shown = *found.add_player();
        shown.set_id(human.id());
        shown.set_name(human.name());
        shown.set_level(human.level());
        shown.set_medals(human.medals());
        shown.set_imageid(human.imageid());
        shown.set_localetype(human.localetype());
        shown.set_unionid(human.unionid());
        shown.set_unionname(human.unionname());
        shown.set_unionrole(human.unionrole());
    }
    client.send(found);
}

void showLeague(Client& client, saved::Player&, const msg::CSGetLeagueInfo& request)
{
    const msg::DLeague* league = leagueInReach(client, request.leagueid());
    if (!league) return;
    msg::SCGetLeagueInfo info;
    *info.mutable_leagueinfo() = cardOf(client.world, *league);
    for (const saved::Player* member : membersOf(client.world, league->id()))
        *info.add_leaguemembersinfo() = memberCardOf(client.world, *member);
    client.send(info);
}

// The league of an officer whose words will do; else he is refused.
const msg::DLeague* advertiser(Client& client, const std::string& words)
{
    const msg::DLeague* league = leagueAsOfficer(client);
    if (!league || (!isBlank(words) && fits(client.world, words, LeagueConstant::AdvertisementLength))) return league;
    client.refuse(isBlank(words) ? "Write your advertisement first." : "The advertisement is too long.");
    return nullptr;
}

template <class Answer>
void answerAndClose(Client& client, bool result)
{
    Answer answer;
    answer.set_result(result);
    answer.set_closeui(true);
    client.send(answer);
}

void advertise(Client& client, saved::Player&, const msg::CSAdvertiseLeague& request)
{
    World& world = client.world;
    const msg::DLeague* league = advertiser(client, request.content());
    if (!league) return;
    if (advertisementOf(world, *league)) return answerAndClose<msg::SCAdvertiseLeague>(client, false);
    if (!Purse(client).payDiamonds(constantOf(world, LeagueConstant::AdvertisementPrice))) return;
    saved::Advertisement& bought = *stateOf(world, *league).mutable_advertisement();
    bought.set_content(request.content());
    bought.set_since(world.now());
    bought.set_until(world.now() + kAdvertisementRuns);
    world.players.changed();
    answerAndClose<msg::SCAdvertiseLeague>(client, true);
}

void reword(Client& client, saved::Player& player, const msg::CSEditAdvertiseLeague& request)
{
    const msg::DLeague* league = advertiser(client, request.content());
    if (!league) return;
    saved::Advertisement* running = advertisementOf(client.world, *league);
    if (running) {
        running->set_content(request.content());
        client.world.players.changed();
    } else {
        client.refuse("The advertisement has run out.");
        recommend(client, player, {});
    }
    answerAndClose<msg::SCEditAdvertiseLeague>(client, running != nullptr);
}

const Replies finding{&recommend, &searchLeagues, &searchPlayers, &showLeague, &advertise, &reword};

} // namespace

} // namespace server
