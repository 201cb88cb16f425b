// The leagues that the neighbours hold, so that a player alone has some to find, to join and to meet.
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/league/Leagues.h"

#include <kept/leagues.pb.h>

namespace server {

namespace {

// Fills a world that has no league yet from the fixed table of plans. For each plan whose leader
// exists among the neighbours, he founds the league, the others listed join it in order of rank,
// and each is credited with points. A long absence of the leader and an advertisement come last,
// since they are written onto what founding and joining have made.
struct Plan {
    const char* name;
    const char* description;
    int joinRule, needMedal, needLevel, flag;
    // The highest place stands first: only that one is compared with the number of neighbours, so
    // a larger one further back could index past the end.
    std::vector<size_t> members; // places among the neighbours, the leader first
    const char* advertisement = nullptr;
    int leaderAwayDays = 0;
};

// clang-format off
const Plan kPlans[] = {
    {"Harbour Watch", "We keep the lights burning. New commanders are welcome: sign in daily and ask for help.",
     JoinRule::Open, 0, 1, 2, {22, 19, 16, 13, 10, 7, 5, 3, 1}, "Friendly crew, help at any hour. Come aboard!"},
    {"Ironclad Pact", "Discipline wins wars. Apply, and an officer will answer.",
     JoinRule::ByApplication, 0, 1, 3, {30, 27, 25, 21, 18, 15, 11, 8}},
    {"Northern Crown", "For veterans only. We fight every league battle.",
     JoinRule::ByApplication, 500, 15, 4, {35, 34, 33, 31, 29, 26}, "The strongest fleet of the north seeks veterans."},
    {"Driftwood Company", "Our captain sailed off and has not been seen since.",
     JoinRule::Open, 0, 1, 5, {14, 9, 4}, nullptr, 9},
};
// clang-format on

void found(World& world, const Plan& plan, const std::vector<saved::Player*>& all)
{
    msg::DLeague card;
    card.set_name(plan.name);
    card.set_description(plan.description);
    card.set_jointype(plan.joinRule);
    card.set_needmedal(plan.needMedal);
    card.set_needlevel(plan.needLevel);
    card.set_flag(plan.flag);
    saved::Player& leader = *all[plan.members.front()];
    msg::DLeague& league = foundLeague(world, leader, card);
    for (size_t rank = 0; rank < plan.members.size(); ++rank) {
        saved::Player& member = *all[plan.members[rank]];
        // The place in the list gives the role: rank 1 becomes Deputy (2), rank 5 Elite (6), and
        // from rank 6 on it stays at Member (7).
        if (rank > 0) joinLeague(world, member, league, std::min<int>(Role::Leader + static_cast<int>(rank), Role::Member));
        contribute(world, member, 35 * member.human().level() + member.human().medals());
        // Set after contribute, so this is the value that stands: 40 medals leave 6 after division
        // by 17, which makes 60.
        member.MutableExtension(saved::membership)->set_weekcontribution(10 * (member.human().medals() % 17));
    }
    if (plan.leaderAwayDays) leader.MutableExtension(saved::membership)->set_lastseen(world.now() - plan.leaderAwayDays * kDay);
    if (!plan.advertisement) return;
    saved::Advertisement& advertisement = *stateOf(world, league).mutable_advertisement();
    advertisement.set_content(plan.advertisement);
    // The id moves the start back by as many milliseconds, so leagues founded at the same moment
    // do not share one.
    advertisement.set_since(world.now() - league.id());
    advertisement.set_until(world.now() + 90 * kDay);
}

} // namespace

void foundNeighbourLeagues(World& world)
{
    // Leagues that were kept from an earlier run are left as they are.
    if (!world.players.world().leagues().empty()) return;
    const std::vector<saved::Player*> all = neighbours(world);
    for (const Plan& plan : kPlans)
        if (plan.members.front() < all.size()) found(world, plan, all);
}

} // namespace server
