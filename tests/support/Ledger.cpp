#include "tests/support/Ledger.h"

#include "engine/base/Clock.h"
#include "engine/base/Format.h"
#include "game/net/MsgSchema.h"
#include "server/Purse.h"
#include "server/world/Places.h"
#include "server/world/Reports.h"

#include <arena.fwd.h>
#include <arena.pb.h>
#include <battle_report.fwd.h>
#include <battle_report.pb.h>
#include <kept/reports.pb.h>
#include <shop.fwd.h>
#include <shop.pb.h>
#include <world.fwd.h>

#include <algorithm>
#include <ranges>

namespace test {

using namespace varn;

namespace {

enum PaidFunction { Attack = 8, Revenge = 9, Invade = 17 };

// Several invasions may be under way at once, but one fight.
struct Blow {
    int function = 0; // by which it is repeated when diamonds pay for it
    int64_t invaded = 0;
    std::string enemy{}; // empty for nobody with a name
};

template <class M>
M read(const std::string& body)
{
    M message;
    message.ParsePartialFromString(body);
    return message;
}

// Whom it hits as things are now.
Blow blowOf(server::World& world, server::saved::Player& player, int request, const std::string& body)
{
    // Who conquers a city fights its lord, if it has one.
    const auto at = [&](int function, int64_t id, bool isConquest = false) -> Blow {
        const server::Place* place = server::findPlace(world, player, static_cast<int>(id));
        const bool isHeld = place && isConquest && place->has_owner();
        return {function, function == Invade ? id : 0, !place ? "" : isHeld ? place->owner().name() : place->player().name()};
    };
    const auto onRaider = [&](int64_t id) -> Blow {
        const msg::DBattleReport* raid = server::findReport(player, id);
        return {Revenge, 0, raid ? raid->targetname() : ""};
    };
    switch (request) {
    case MsgId::CSAttackFortress: {
        const auto attack = read<msg::CSAttackFortress>(body);
        return at(Attack, attack.id(), attack.isconquer());
    }
    case MsgId::CSAbandonFortress: return at(Attack, read<msg::CSAbandonFortress>(body).id());
    case MsgId::CSInvadeFortress: return at(Invade, read<msg::CSInvadeFortress>(body).fortressid());
    case MsgId::CSBattleReportRevenge: return onRaider(read<msg::CSBattleReportRevenge>(body).id());
    case MsgId::CSNArenaChallenge: {
        const auto* rival = world.players.find(read<msg::CSNArenaChallenge>(body).targetid());
        return {.enemy = rival ? rival->human().name() : ""};
    }
    case MsgId::CSExchangeFunc: {
        const auto repeated = read<msg::CSExchangeFunc>(body);
        if (repeated.functype() == Revenge) return onRaider(player.GetExtension(server::saved::wantedRevenge));
        const bool isAtPlace = repeated.functype() == Attack || repeated.functype() == Invade;
        if (!isAtPlace || repeated.params().empty()) return {};
        return at(repeated.functype(), repeated.params(0), repeated.params_size() > 1 && repeated.params(1) != 0);
    }
    default: return {};
    }
}

// "Spend 1,200 diamonds", or up to so many less.
bool names(const std::string& words, int64_t amount, int64_t less)
{
    int64_t number = -1;
    for (const char letter : words + "|") {
        if (letter >= '0' && letter <= '9') number = std::max<int64_t>(number, 0) * 10 + (letter - '0');
        else if (letter == ',') continue;
        else if (const int64_t named = std::exchange(number, -1); named >= amount && named <= amount + less) return true;
    }
    return false;
}

} // namespace

Ledger::Ledger(server::Server& server) : m_server(server)
{
    server::Options& options = server.world().options;
    options.onRequest = [this, before = options.onRequest](int id, const std::string& body) {
        before(id, body);
        asked(id, body);
    };
    options.onAnswered = [this] { answered(); };
}

void Ledger::look(const std::string& words, bool isQuestion)
{
    if (words.empty()) return;
    if (m_seen.empty() || m_seen.back().words != words) m_seen.push_back({words, engine::now()});
    constexpr int64_t kLongestHalt = 600; // of a server that takes nothing meanwhile
    while (m_seen.size() > 1 && engine::now() - m_seen[1].since > kLongestHalt) m_seen.pop_front();
    if (!isQuestion) m_named = words;
}

Ledger::Stocks Ledger::stocks() const
{
    Stocks stocks;
    const server::saved::Player* player = m_server.clients() ? m_server.world().clients.front().player() : nullptr;
    for (const int currency : {server::Diamond, server::Gold, server::Oil, server::Steel, server::Crystal, server::Power})
        if (player) stocks[currency] = server::stockOf(player->human(), currency);
    return stocks;
}

std::string Ledger::differencesTo(const msg::DHuman& shown) const
{
    std::string differences;
    for (const auto& [currency, held] : stocks())
        if (const int64_t known = server::stockOf(shown, currency); known != held)
            differences += engine::format(" %d and not %d of %d", held, known, currency);
    return differences;
}

void Ledger::asked(int id, const std::string& body)
{
    m_request = {id, body};
    m_before = stocks();
    strike(id, body);
}

// It hits who was named when he agreed to it. The question whether diamonds are to pay for it comes later, and names nobody.
void Ledger::strike(int id, const std::string& body)
{
    server::World& world = m_server.world();
    server::saved::Player* player = world.clients.front().player();
    const Blow blow = player ? blowOf(world, *player, id, body) : Blow{};
    if (blow.enemy.empty()) return;
    std::string& meant = m_enemies[{blow.function, blow.invaded}];
    const bool isRepeated = id == MsgId::CSExchangeFunc;
    if (isRepeated ? meant != blow.enemy : m_named.find(blow.enemy) == m_named.npos)
        m_faults += messageOfId(id)->GetDescriptor()->name() + " hits " + blow.enemy + ", who was not named by " +
                    (isRepeated ? meant : m_named) + '\n';
    meant = blow.enemy;
}

void Ledger::answered()
{
    const server::World& world = m_server.world();
    std::string price;
    Stocks now = stocks();
    for (const auto& [currency, held] : m_before)
        if (now[currency] < held) price += engine::format(" %d of %d", held - now[currency], currency);
    if (price.empty()) return;
    const std::string request = messageOfId(m_request.id)->GetDescriptor()->name() + price;
    const auto isSame = [&](const Request& paid) {
        return paid.id == m_request.id && paid.body == m_request.body && paid.answeredAt >= world.now();
    };
    if (std::ranges::any_of(m_paid, isSame)) m_faults += request + ": twice\n";
    const int64_t diamonds = m_before[server::Diamond] - now[server::Diamond];
    // A price for a time falls while its question is open.
    constexpr int64_t kFall = 2, kFallsEvery = 10'000;
    const auto isNamed = [&](const Seen& seen) { return names(seen.words, diamonds, kFall + (engine::now() - seen.since) / kFallsEvery); };
    if (diamonds > 0 && std::ranges::none_of(m_seen, isNamed)) m_faults += request + ": not named by " + m_seen.back().words + '\n';
    m_request.answeredAt = world.now() + world.options.behaviour.delay;
    m_paid.push_back(m_request);
}

} // namespace test
