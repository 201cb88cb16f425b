#include "tests/support/Ledger.h"

#include "engine/base/Clock.h"
#include "engine/base/Format.h"
#include "game/net/MsgSchema.h"
#include "server/Purse.h"
#include "server/world/Places.h"

#include <monument_shop.fwd.h>
#include <monument_shop.pb.h>
#include <world.fwd.h>

#include <algorithm>
#include <ranges>

namespace test {

using namespace varn;

namespace {

constexpr int kAttackPlace = 8; // among the functions that a player pays for

// "Spend 1,200 diamonds": a price for a time falls while the question is open.
bool names(const std::string& words, int64_t amount)
{
    constexpr int64_t kFalls = 2;
    int64_t number = -1;
    for (const char letter : words + "|") {
        if (letter >= '0' && letter <= '9') number = std::max<int64_t>(number, 0) * 10 + (letter - '0');
        else if (letter == ',') continue;
        else if (const int64_t named = std::exchange(number, -1); named >= amount && named <= amount + kFalls) return true;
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
    if (id == MsgId::CSAttackFortress) {
        msg::CSAttackFortress request;
        if (request.ParseFromString(body)) attacked(request.id(), true);
    } else if (id == MsgId::CSExchangeFunc) {
        msg::CSExchangeFunc request;
        if (request.ParseFromString(body) && request.functype() == kAttackPlace && !request.params().empty())
            attacked(static_cast<int32_t>(request.params(0)), false);
    }
}

// The question whether diamonds are to pay for it does not name him again.
void Ledger::attacked(int32_t place, bool isSeen)
{
    server::World& world = m_server.world();
    server::saved::Player* player = world.clients.front().player();
    const server::Place* enemy = player ? server::findPlace(world, *player, place) : nullptr;
    if (!enemy) return;
    const std::string& name = enemy->player().name();
    if (isSeen ? m_seen.find(name) == m_seen.npos : m_enemies[place] != name)
        m_faults += "an attack on " + name + ", who was not named by " + (isSeen ? m_seen : m_enemies[place]) + '\n';
    m_enemies[place] = name;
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
    if (diamonds > 0 && !names(m_seen, diamonds)) m_faults += request + ": not named by " + m_seen + '\n';
    m_request.answeredAt = world.now() + world.options.behaviour.delay;
    m_paid.push_back(m_request);
}

} // namespace test
