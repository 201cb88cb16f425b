// What a player pays, held against what the screen named when he agreed to it.
#pragma once

#include "server/Server.h"

#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace varn::msg {
class DHuman;
} // namespace varn::msg

namespace test {

class Ledger {
public:
    // From now on it hears every request, until its end.
    explicit Ledger(server::Server& server);
    // Before each touch: what he sees where he touches. While the map's camera is on its way that is nothing. A question does
    // not name again who was named where it was raised.
    void look(const std::string& words, bool isQuestion);
    // A line for each payment that was not named, made twice, or made for another one.
    std::string takeFaults() { return std::exchange(m_faults, {}); }
    // What the server holds of each currency, where the game takes it for another amount.
    std::string differencesTo(const varn::msg::DHuman& shown) const;

private:
    using Stocks = std::map<int, int64_t>; // by currency
    struct Request {
        int id = 0;
        std::string body;
        int64_t answeredAt = 0;
    };
    Stocks stocks() const;
    void asked(int id, const std::string& body);
    void answered();
    void strike(int id, const std::string& body);

    server::Server& m_server;
    struct Seen {
        std::string words;
        int64_t since = 0;
    };
    std::deque<Seen> m_seen;
    std::string m_named;
    // Whom he has asked to fight, by the function that diamonds pay for, and the invaded place.
    std::map<std::pair<int, int64_t>, std::string> m_enemies;
    Stocks m_before;
    Request m_request;
    std::vector<Request> m_paid;
    std::string m_faults;
};

} // namespace test
