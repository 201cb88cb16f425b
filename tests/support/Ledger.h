// What a player pays, held against what the screen named when he agreed to it.
#pragma once

#include "server/Server.h"

#include <cstdint>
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
    // Before each touch: what he sees where he touches. While the map's camera is on its way that is nothing.
    void look(const std::string& words)
    {
        if (!words.empty()) m_seen = words;
    }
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
    void attacked(int32_t place, bool isSeen);

    server::Server& m_server;
    std::string m_seen;
    std::map<int32_t, std::string> m_enemies; // by place, as he has seen them when he asked for the attack
    Stocks m_before;
    Request m_request;
    std::vector<Request> m_paid;
    std::string m_faults;
};

} // namespace test
