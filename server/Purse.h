// What a player owns and what things cost him.
#pragma once

#include "server/Reply.h"

#include <utility>
#include <vector>

namespace varn::msg {
class DHuman;
class SCHumanInfoChange;
} // namespace varn::msg

namespace server {

enum Currency {
    Diamond = 2,
    Gold = 3,
    Oil = 4,
    Steel = 5,
    Crystal = 6,
    Power = 7,
    Load = 8,
    Challenge = 10,
    Zhanji = 103,
    SeaGold = 1001,
    SeaOil = 1002
};

struct Price {
    int currency;
    int64_t amount;
};

enum class Paying { FromStock, RestInDiamonds };

class Purse {
public:
    explicit Purse(Client& owner) : m_client(owner), m_human(*owner.player()->mutable_human()) {}

    int64_t stock(int currency) const;
    // Takes all of it, or tells the game what is missing: `function` and its parameters name what the player wanted.
    bool pay(const std::vector<Price>& prices, int function, const std::vector<int64_t>& parameters);
    bool pay(Paying paying, const std::vector<Price>& prices, int function, const std::vector<int64_t>& parameters);
    // Diamonds alone, for which no function is repeated.
    bool payDiamonds(int64_t amount) { return pay({{Diamond, amount}}, 0, {}); }
    // How much more of it the city's stores take. Only what is collected or bought waits for that: what is won, earned or given
    // back comes in full.
    int64_t room(int currency) const;
    // Tells the game what it has now.
    void add(int currency, int64_t amount);
    // Of what is cancelled half of the price comes back, and all of the load.
    void refund(const std::vector<Price>& prices);

private:
    // Takes what is there and diamonds for the rest.
    bool payWithDiamonds(const std::vector<Price>& prices);
    void change(int currency, int64_t difference, msg::DHuman& told);
    void tell(const msg::SCHumanInfoChange& change);

    Client& m_client;
    msg::DHuman& m_human;
};

// A notice of what he has just got, where no panel shows it.
void tellGain(Client& client, const Price& gain);

// Of anybody, also when he is away; no game is told.
int64_t stockOf(const msg::DHuman& human, int currency);
void setStock(msg::DHuman& human, int currency, int64_t amount);

// The price pairs of a row: "upgradeResource1" with "upgradeCost1" and so on, as many as there are.
std::vector<Price> pricesOf(Tables& tables, const char* table, int sn, const std::string& resource, const std::string& cost, int times = 1);
// What so much of something costs in diamonds; these kinds are seconds of work, of a march and of a site's shift.
constexpr int kSeconds = 50, kMarchSeconds = 11, kShiftSeconds = 51;
int64_t diamondsFor(Tables& tables, int kind, int64_t amount);
// Prices of the same currency become one.
void addPrices(std::vector<Price>& sum, const std::vector<Price>& more);

} // namespace server
