// Calls for help in a league. A player asks once for each building and each research; every member who answers shortens it.
// A call ends with its work or with its last helper, and goes with who made it from league to league. Neighbours call too,
// and answer one by one.
#include "server/chat/Help.h"

#include "server/Builders.h"
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/league/Leagues.h"

#include <kept/chats.pb.h>
#include <league.pb.h>
#include <session.pb.h>

#include <algorithm>

namespace server {

namespace {

using saved::HelpCall;
using Calls = google::protobuf::RepeatedPtrField<HelpCall>;

enum CallType { ForBuilding = 1, ForResearch = 3 };
constexpr int kHelpsADay = 50;
// A help takes a twentieth off what is left, and at least some seconds.
constexpr int64_t kPartSaved = 20, kLeastSaved = 5 * kSecond;
// Neighbours answer at steps of four seconds. Their own calls stand for work that nobody does, so
// its length is made up here.
constexpr int64_t kNeighbourAnswersAfter = 4 * kSecond, kNeighbourWorks = kHour;

// One list for all leagues, so whoever reads it has to sort out the calls that concern him.
Calls& callsOf(World& world) { return *world.players.world().MutableRepeatedExtension(saved::helpCalls); }

int mostHelpers(World& world)
{
    constexpr int kRow = 94;
    // At least one, because with 0 no call would ever be open and each would end as soon as it was
    // made.
    return std::max(1, constantOf(world.tables, kRow));
}

// Hands the builder or the line that works for a call to `use`; not when it is idle, or on something else by now.
template <class Use>
void withWorker(World& world, const HelpCall& call, Use use)
{
    // The calls of neighbours have no worker, so `use` is not run for them.
    saved::Player* player = call.has_workerid() ? world.players.find(call.playerid()) : nullptr;
    if (!player) return;
    // Builders and research lines are different types, so `use` has to accept both, as a lambda
    // with an auto parameter does. The flag hasspeedup is set by ask and marks work that help was
    // asked for.
    const auto among = [&](auto& workers) {
        for (auto& worker : workers)
            if (worker.id() == call.workerid() && worker.hasspeedup()) use(worker);
    };
    among(*player->mutable_workers());
    among(*player->mutable_lines());
}

// Read from the caller each time and not stored in the call, which is why his calls move with him.
// 0 means that he is in no league or can't be found.
int64_t leagueOf(World& world, const HelpCall& call)
{
    const saved::Player* caller = world.players.find(call.playerid());
    return caller ? caller->human().unionid() : 0;
}

bool isFor(World& world, const HelpCall& call, const saved::Player& player)
{
    // Without the first test, two players outside of any league would match with 0 on both sides.
    return player.human().unionid() != 0 && leagueOf(world, call) == player.human().unionid();
}

// Work of a player ends when his worker says so, that of a neighbour at the time in the call. If
// the worker is no longer on it, the unset time of 0 remains, and the call counts as over.
int64_t endOf(World& world, const HelpCall& call)
{
    int64_t ends = call.ends();
    withWorker(world, call, [&](const auto& worker) { ends = worker.lefttimestamp(); });
    return ends;
}

// The moment is handed in, because letNeighboursAnswer asks about moments that have passed.
bool isOpen(World& world, const HelpCall& call, int64_t at) { return call.helpers_size() < mostHelpers(world) && endOf(world, call) > at; }

// Nobody helps himself, and nobody helps twice with the same call.
bool mayHelp(World& world, const saved::Player& player, const HelpCall& call, int64_t at)
{
    const int64_t id = player.human().id();
    return isFor(world, call, player) && call.playerid() != id && std::ranges::count(call.helpers(), id) == 0 && isOpen(world, call, at);
}

int helpsLeft(World& world, const saved::Player& player)
{
    const saved::HelpGiven& given = player.GetExtension(saved::helpGiven);
    // A count from another day is worth nothing, so it needs no reset at midnight. With 12 helps
    // given today, 38 are left.
    return kHelpsADay - (given.day() == dayOf(world) ? given.times() : 0);
}

// ---- Telling

msg::DLeagueEvent describe(World& world, const HelpCall& call)
{
    const saved::Player* caller = world.players.find(call.playerid());
    msg::DLeagueEvent event;
    event.set_id(call.id());
    event.set_type(call.type());
    event.set_humanid(call.playerid());
    event.set_humanname(caller ? caller->human().name() : "");
    event.set_createtime(call.madeat());
    event.set_remaintime(endOf(world, call) - world.now());
    event.set_buildingremaintime(event.remaintime());
    event.set_buildingname(call.subject());
    event.set_helpamount(call.helpers_size());
    *event.mutable_helppersonid() = call.helpers();
    return event;
}

// The button of the main screen that leads to the calls.
void prompt(Client& client, const saved::Player& player)
{
    constexpr int kCooperation = 9;
    World& world = client.world;
    // Counts what this player could answer himself, without his own calls and those he has helped
    // with.
    client.mark(kCooperation,
                std::ranges::count_if(callsOf(world), [&](const HelpCall& call) { return mayHelp(world, player, call, world.now()); }));
}

// Call it after the list has changed: it marks the data as changed, tells the members, and counts
// the calls anew for each of them in the game, as the number differs from one to the next.
void tell(World& world, int64_t leagueId, const msg::SCLeagueEventInfoChange& change)
{
    world.players.changed();
    tellMembers(world, leagueId, change);
    for (Client& client : world.clients)
        if (const saved::Player* player = client.player(); player && player->human().unionid() == leagueId) prompt(client, *player);
}

void sendCalls(Client& client, saved::Player& player)
{
    World& world = client.world;
    msg::SCGetLeagueEvent list;
    list.set_result(true);
    list.set_remainamount(helpsLeft(world, player));
    // His own calls are in the list too, so that he can see who has helped.
    for (const HelpCall& call : callsOf(world))
        if (isFor(world, call, player) && isOpen(world, call, world.now())) *list.add_events() = describe(world, call);
    client.send(list);
    prompt(client, player);
}

void listCalls(Client& client, saved::Player& player, const msg::CSGetLeagueEvent&) { sendCalls(client, player); }

template <class Ended>
void endCalls(World& world, Ended ended)
{
    Calls& calls = callsOf(world);
    // Backwards, so that removing a call does not shift those still to be looked at.
    for (int i = calls.size() - 1; i >= 0; --i) {
        if (!ended(calls[i])) continue;
        // League and id are read while the call exists. The members are told after it is gone, or
        // their prompts would still count it.
        const int64_t league = leagueOf(world, calls[i]);
        msg::SCLeagueEventInfoChange change;
        change.add_del(calls[i].id());
        calls.DeleteSubrange(i, 1);
        tell(world, league, change);
    }
}

// ---- Asking

HelpCall callOf(World& world, const saved::Player& player, CallType type, const std::string& subject)
{
    // Neither the worker nor the end is set here. The caller adds one of them before publish,
    // which needs it to work out the time left.
    HelpCall call;
    call.set_id(world.players.newId());
    call.set_playerid(player.human().id());
    call.set_type(type);
    call.set_madeat(world.now());
    call.set_subject(subject);
    return call;
}

void publish(World& world, const HelpCall& call)
{
    *callsOf(world).Add() = call;
    msg::SCLeagueEventInfoChange change;
    *change.add_add() = describe(world, call);
    tell(world, leagueOf(world, call), change);
}

// The two overloads let ask and help treat builders and research lines alike.
void tellWorker(Client& client, const msg::DBuildingWorker& worker) { sendWorker(client, worker); }
void tellWorker(Client& client, const msg::DResearchWorker& line) { sendLine(client, line); }

template <class Worker>
void ask(Client& client, saved::Player& player, Worker& worker, CallType type, const std::string& subject)
{
    // An old call of the same worker has to go first. The flag set next would make withWorker find
    // the worker for it again, and so bring it back to life.
    endCalls(client.world, [&](const HelpCall& old) { return old.playerid() == player.human().id() && old.workerid() == worker.id(); });
    // Before publish, because endOf takes the worker's time only with this flag set.
    worker.set_hasspeedup(true);
    tellWorker(client, worker);
    HelpCall call = callOf(client.world, player, type, subject);
    call.set_workerid(worker.id());
    publish(client.world, call);
}

void askForBuilding(Client& client, saved::Player& player, const msg::CSApplyBuildingHelp& request)
{
    if (!leagueAsMember(client)) return;
    msg::DBuildingWorker* worker = findWorker(player, request.buildingid());
    const saved::Building* building = findBuilding(player, request.buildingid());
    // The flag means that help was already asked for this work.
    if (!worker || !building || worker->hasspeedup()) return client.refuse("There is nothing here to ask help for.");
    const msg::DCommonBuilding& common = building->common();
    ask(client, player, *worker, ForBuilding, client.world.tables.text(tableOf(common.type()), common.confid(), "name"));
}

void askForResearch(Client& client, saved::Player& player, const msg::CSApplyTechHelp&)
{
    if (!leagueAsMember(client)) return;
    // One request asks for each busy line that has no call yet. If there is none, nothing happens.
    for (msg::DResearchWorker& line : *player.mutable_lines())
        if (line.techid() != 0 && !line.hasspeedup())
            ask(client, player, line, ForResearch, client.world.tables.text(kTechs, line.techid(), "techName"));
}

// ---- Helping

void help(World& world, const saved::Player& helper, HelpCall& call, int64_t at)
{
    // With ten minutes left a help saves 30 seconds. With one minute a twentieth would be 3
    // seconds, so it saves 5, and with 4 seconds left it saves those 4. It can't take off more
    // than is left, provided that the call is open at this moment, which mayHelp has checked.
    const int64_t left = endOf(world, call) - at, saving = std::min(left, std::max(left / kPartSaved, kLeastSaved));
    call.add_helpers(helper.human().id());
    // Just one of the two steps takes effect: a neighbour's call carries its own end, while a
    // player's work has it in the worker.
    if (call.has_ends()) call.set_ends(call.ends() - saving);
    withWorker(world, call, [&](auto& worker) {
        worker.set_lefttimestamp(worker.lefttimestamp() - saving);
        if (Client* owner = world.clientOf(call.playerid())) tellWorker(*owner, worker);
    });
    msg::SCLeagueEventInfoChange change;
    *change.add_mod() = describe(world, call);
    tell(world, leagueOf(world, call), change);
}

template <class Wanted>
void helpWith(Client& client, saved::Player& player, Wanted wanted)
{
    World& world = client.world;
    const int before = helpsLeft(world, player);
    if (before <= 0) return client.refuse("You have helped enough for today.");
    int left = before;
    // help changes calls but removes none, so the loop may go on. A call that is finished by this
    // stays in the list until passTime ends it.
    for (HelpCall& call : callsOf(world)) {
        if (left == 0 || !wanted(call) || !mayHelp(world, player, call, world.now())) continue;
        help(world, player, call, world.now());
        --left;
    }
    if (left == before) return client.refuse("Nobody waits for your help now.");
    saved::HelpGiven& given = *player.MutableExtension(saved::helpGiven);
    given.set_day(dayOf(world));
    // If 38 were left and he helps three times, 35 remain and 15 are noted. The league is credited
    // once with 3.
    given.set_times(kHelpsADay - left);
    contribute(world, player, before - left);
    msg::SCHelpSpeedUpRemainAmount told;
    told.set_remainamount(left);
    client.send(told);
}

void helpOne(Client& client, saved::Player& player, const msg::CSHelpSpeedUp& request)
{
    // An id that is unknown, or a call that he can't help with, ends in the same refusal as an
    // empty list.
    helpWith(client, player, [&](const HelpCall& call) { return call.id() == request.eventid(); });
}

// From the list of calls, or from the sign over the league's building.
template <class Request>
void helpAll(Client& client, saved::Player& player, const Request&)
{
    // The loop in helpWith stops at the daily limit, and the other calls stay open.
    helpWith(client, player, [](const HelpCall&) { return true; });
}

// ---- What happens by itself

// Each at his time, however long nobody has looked.
void letNeighboursAnswer(World& world, HelpCall& call)
{
    // Calls of neighbours are left to the players.
    if (!call.has_workerid()) return;
    for (const saved::Player* member : membersOf(world, leagueOf(world, call))) {
        // Each helper so far moves the next answer back by four seconds, also if he was a player:
        // the first is due after 4 seconds, the one after two helpers after 12.
        const int64_t at = call.madeat() + kNeighbourAnswersAfter * (call.helpers_size() + 1);
        // If this answer is not due, no later one can be.
        if (at > world.now()) return;
        // Counts with the time left at that past moment and not now, so the work gets shorter by
        // as much as if the answer had come on time.
        if (isNeighbour(*member) && mayHelp(world, *member, call, at)) help(world, *member, call, at);
    }
}

void letNeighboursCall(World& world, int64_t leagueId)
{
    struct Work {
        CallType type;
        const char* subject;
    };
    constexpr Work kWorks[] = {{ForBuilding, "Headquarters"}, {ForResearch, "Rifleman"}};
    // The end stored in a call marks it as a neighbour's. As long as one of them is in the list,
    // no new ones are made.
    if (std::ranges::any_of(callsOf(world), [&](const HelpCall& call) { return call.has_ends() && leagueOf(world, call) == leagueId; }))
        return;
    size_t made = 0;
    for (const saved::Player* member : membersOf(world, leagueId)) {
        // One call for each neighbour, until the works run out.
        if (!isNeighbour(*member) || made == std::size(kWorks)) continue;
        HelpCall call = callOf(world, *member, kWorks[made].type, kWorks[made].subject);
        // Raises the count for the next round as well: the first work takes one hour, the second
        // two.
        call.set_ends(world.now() + kNeighbourWorks * static_cast<int64_t>(++made));
        publish(world, call);
    }
}

void passTime(Client& client, saved::Player& player)
{
    World& world = client.world;
    if (player.human().unionid() == 0) return;
    // The order matters. Due answers come first, as they may bring a call to its end; then the
    // finished ones go; and only then can new calls of neighbours follow, because an old one would
    // hold them back.
    for (HelpCall& call : callsOf(world)) letNeighboursAnswer(world, call);
    endCalls(world, [&](const HelpCall& call) { return !isOpen(world, call, world.now()); });
    letNeighboursCall(world, player.human().unionid());
}

void followMembers(World& world, const LeagueNews& news)
{
    if (!news.hasCome() && !news.hasGone()) return;
    for (HelpCall& call : callsOf(world)) {
        if (call.playerid() != news.player.human().id()) continue;
        // The neighbours of the new league start counting from here. With the old time, their
        // answers could all be due at once.
        call.set_madeat(world.now());
        msg::SCLeagueEventInfoChange change;
        if (news.hasCome()) *change.add_add() = describe(world, call);
        else change.add_del(call.id());
        // Goes to the league in the news and not to leagueOf, because the league that he has left
        // has to strike his calls from its list.
        tell(world, news.leagueId, change);
    }
    // His own list changes as a whole, since he now sees the calls of other people.
    if (Client* client = world.clientOf(news.player.human().id())) sendCalls(*client, news.player);
}

const AtLogin calling{&sendCalls};
// The number of helps left is full again by then, and the game has to be told.
const AtMidnight helpingAgain{&sendCalls};
const AtLeagueNews following{&followMembers};
const Replies helping{
    &listCalls, &askForBuilding, &askForResearch, &helpOne, &helpAll<msg::CSHelpSpeedUpAll>, &helpAll<msg::CSHelpSpeedUpAllBuilding>,
    &passTime};

} // namespace

// Catches up on the answers that are due, so that the player's workers show their true end to
// whoever reads them next. The player is const here, but his saved workers do change, as
// withWorker looks them up by id. Finished calls stay until passTime.
void receiveHelp(World& world, const saved::Player& player)
{
    for (HelpCall& call : callsOf(world))
        if (call.playerid() == player.human().id()) letNeighboursAnswer(world, call);
}

} // namespace server
