// The elite arena: a ladder of all who have entered it, on which the neighbours stand from the start. A player may
// challenge a few of those above him, and changes places with whom he beats. Every day he may claim a reward for his rank.
#include "server/Achievements.h"
#include "server/Calendar.h"
#include "server/Functions.h"
#include "server/Purse.h"
#include "server/Views.h"
#include "server/arena/Bouts.h"

#include <arena.pb.h>

#include <climits>
#include <set>

namespace server {

namespace {

constexpr int kFreeTries = 5;
constexpr int kListed = 100;
constexpr int kReach[] = {1, 2, 4, 7, 11}; // how many places above him those stand whom he may challenge
constexpr int kCoinsOfFight = 10, kCoinsPerStar = 10, kDiamondsPerPlace = 3;

struct RankReward {
    int lastRank, coins, merits;
};
// clang-format off
constexpr RankReward kRankRewards[] = {
    // down to, coins, merits
    {1,         500,   300},
    {3,         400,   240},
    {10,        300,   180},
    {20,        220,   120},
    {35,        160,   80},
    {INT_MAX,   120,   50},
};
// clang-format on

const RankReward& rewardOf(int rank) { return *std::ranges::lower_bound(kRankRewards, rank, {}, &RankReward::lastRank); }

// ---- The ladder

using Rungs = google::protobuf::RepeatedField<int64_t>;

Rungs& ladderOf(World& world, int serverId)
{
    auto& ladders = *world.players.world().MutableRepeatedExtension(saved::ladders);
    const auto found = std::ranges::find(ladders, serverId, &saved::Ladder::serverid);
    if (found != ladders.end()) return *found->mutable_players();
    saved::Ladder& ladder = *ladders.Add();
    ladder.set_serverid(serverId);
    const std::vector<saved::Player*> founders = neighbours(world);
    for (auto founder = founders.rbegin(); founder != founders.rend(); ++founder) ladder.add_players((*founder)->human().id());
    return *ladder.mutable_players();
}

int rankOn(const Rungs& rungs, const saved::Player& player)
{
    return static_cast<int>(std::ranges::find(rungs, player.human().id()) - rungs.begin()) + 1;
}

// A newcomer gets the lowest rung, and who has left the game gives his up.
Rungs& rungsWith(World& world, saved::Player& player)
{
    Rungs& rungs = ladderOf(world, player.serverid());
    rungs.erase(std::remove_if(rungs.begin(), rungs.end(), [&](int64_t id) { return !world.players.find(id); }), rungs.end());
    if (rankOn(rungs, player) <= rungs.size()) return rungs;
    rungs.Add(player.human().id());
    player.MutableExtension(saved::climber)->set_bestrank(rungs.size());
    world.players.changed();
    return rungs;
}

// From the top. Near it there are too few above him: he is shown among them, with those next to him.
std::set<int> ranksOffered(const Rungs& rungs, int own)
{
    std::set<int> ranks;
    for (const int reach : kReach)
        if (own > reach) ranks.insert(own - reach);
    for (int rank = 1; rank <= rungs.size() && ranks.size() < std::size(kReach); ++rank) ranks.insert(rank);
    return ranks;
}

saved::Tries& triesOf(World& world, saved::Player& player)
{
    return ofToday(world, *player.MutableExtension(saved::climber)->mutable_tries());
}

void describe(World& world, const Rungs& rungs, int rank, msg::NArenaPlayer& line)
{
    const msg::DHuman& human = world.players.find(rungs[rank - 1])->human();
    line.set_index(rank);
    line.set_humanid(human.id());
    line.set_name(human.name());
    line.set_level(human.level());
    line.set_icon(human.imageid());
    line.set_locale(human.localetype());
    line.set_viplevel(human.viplevel());
    line.set_leaguename(human.unionname());
    line.set_titlesn(human.titlesn());
}

// ---- The panel

void sendMatches(Client& client, saved::Player& player)
{
    constexpr int kMeritsItem = 9; // as the panel knows them
    const Rungs& rungs = rungsWith(client.world, player);
    msg::SCUpdateNArenaMatches told;
    told.set_rankindex(rankOn(rungs, player));
    told.set_hasreward(player.GetExtension(saved::climber).rewardday() != dayOf(client.world));
    for (const int rank : ranksOffered(rungs, told.rankindex())) describe(client.world, rungs, rank, *told.add_matches());
    const RankReward& reward = rewardOf(told.rankindex());
    for (const Price& part : {Price{Challenge, reward.coins}, Price{kMeritsItem, reward.merits}}) {
        msg::NArenaItem& item = *told.add_rankitems();
        item.set_type(part.currency);
        item.set_amount(static_cast<int>(part.amount));
    }
    client.send(told);
}

void sendTries(Client& client, const saved::Tries& tries)
{
    msg::SCUpdateNArenaChallenge told;
    told.set_challengecount(triesLeft(tries, kFreeTries));
    told.set_maxchallengecount(kFreeTries);
    told.set_refreshcount(tries.bought());
    client.send(told);
}

void enter(Client& client, saved::Player& player, const msg::CSEnterNArena&)
{
    if (!mayUse(client, GameFunction::Ladder)) return;
    sendMatches(client, player);
    sendTries(client, triesOf(client.world, player));
}

// For a panel that stays open.
void beginDay(Client& client, saved::Player& player)
{
    if (!player.GetExtension(saved::climber).has_tries()) return;
    sendMatches(client, player);
    sendTries(client, triesOf(client.world, player));
}

void claim(Client& client, saved::Player& player, const msg::CSReceiveDaliyRankReward&)
{
    if (!mayUse(client, GameFunction::Ladder)) return;
    const RankReward& reward = rewardOf(rankOn(rungsWith(client.world, player), player));
    saved::Climber& climber = *player.MutableExtension(saved::climber);
    if (climber.rewardday() == dayOf(client.world)) return client.refuse("You have had today's reward.");
    climber.set_rewardday(dayOf(client.world));
    for (const Price& gain : {Price{Zhanji, reward.merits}, Price{Challenge, reward.coins}}) {
        Purse(client).add(gain.currency, gain.amount);
        tellGain(client, gain);
    }
    sendMatches(client, player);
}

void buyTry(Client& client, saved::Player& player, const msg::CSBuyNArenaChallenge&)
{
    if (!mayUse(client, GameFunction::Ladder)) return;
    saved::Tries& tries = triesOf(client.world, player);
    if (!Purse(client).payDiamonds(priceOfTry(client.world, tries))) return;
    tries.set_bought(tries.bought() + 1);
    sendTries(client, tries);
}

// ---- Fights

// Null, and he is told, unless that one is offered to him and he may fight now.
saved::Player* challenged(Client& client, saved::Player& player, int64_t id)
{
    if (!mayUse(client, GameFunction::Ladder) || !mayChallenge(client, triesOf(client.world, player), kFreeTries)) return nullptr;
    const Rungs& rungs = rungsWith(client.world, player);
    saved::Player* target = client.world.players.find(id);
    if (target && target != &player && ranksOffered(rungs, rankOn(rungs, player)).contains(rankOn(rungs, *target))) return target;
    client.refuse("This commander is out of your reach now.");
    sendMatches(client, player);
    return nullptr;
}

void scout(Client& client, saved::Player& player, const msg::CSViewNArenaChallengeHuman& request)
{
    saved::Player* target = challenged(client, player, request.targetid());
    if (!target) return;
    client.send(scoutingOf(client.world, player, withBase(client.world, *target), Spoils::None));
}

void honourBestRank(Client& client, saved::Climber& climber, int rank)
{
    if (rank >= climber.bestrank()) return;
    msg::SCNArenaTopRankReward notice;
    notice.set_historytoprank(climber.bestrank());
    notice.set_nowrank(rank);
    notice.set_rewardtype(Diamond);
    notice.set_rewardamount(kDiamondsPerPlace * (climber.bestrank() - rank));
    climber.set_bestrank(rank);
    Purse(client).add(Diamond, notice.rewardamount());
    client.send(notice);
}

// By the places of now: both may have moved during the battle.
void settle(Client& client, saved::Player& attacker, saved::Player& defender, saved::Bout bout, msg::SCBattleResult& result)
{
    Rungs& rungs = rungsWith(client.world, attacker);
    const int own = rankOn(rungs, attacker), other = rankOn(rungs, defender);
    bout.set_gain(bout.won() ? std::max(0, own - other) : 0);
    if (bout.gain() > 0) rungs.SwapElements(own - 1, other - 1);
    saved::Climber& climber = *attacker.MutableExtension(saved::climber);
    remember(*climber.mutable_bouts(), bout);
    if (!isNeighbour(defender))
        remember(*defender.MutableExtension(saved::climber)->mutable_bouts(), asDefended(bout, attacker.human().id(), -bout.gain()));

    payReward(client, Challenge, kCoinsOfFight + kCoinsPerStar * bout.stars(), result);
    countFeat(client, attacker, Feat::LadderFights, 1);
    honourBestRank(client, climber, own - bout.gain());
    sendMatches(client, attacker);
    if (Client* owner = client.world.clientOf(defender.human().id())) sendMatches(*owner, defender);
}

void challenge(Client& client, saved::Player& player, const msg::CSNArenaChallenge& request)
{
    saved::Player* target = challenged(client, player, request.targetid());
    if (!target || !beginBout(client, *target, &settle)) return;
    saved::Tries& tries = triesOf(client.world, player);
    tries.set_used(tries.used() + 1);
    sendTries(client, tries);
}

// ---- Lists

void sendRanking(Client& client, saved::Player& player, const msg::CSNArenaRank&)
{
    if (!mayUse(client, GameFunction::Ladder)) return;
    const Rungs& rungs = rungsWith(client.world, player);
    msg::SCNArenaRank list;
    for (int rank = 1; rank <= std::min(rungs.size(), kListed); ++rank) describe(client.world, rungs, rank, *list.add_players());
    client.send(list);
}

void sendReports(Client& client, saved::Player& player, const msg::CSNArenaReport&)
{
    msg::SCNArenaReport list;
    report(client.world, player.GetExtension(saved::climber).bouts(), *list.mutable_reports());
    client.send(list);
}

const AtMidnight nextDay{&beginDay};
const Replies ladder{&enter, &claim, &buyTry, &scout, &challenge, &sendRanking, &sendReports};

} // namespace

} // namespace server
