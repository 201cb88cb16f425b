/*
 * Moves currencies in and out of a player's record and turns what is missing into diamonds. Two
 * tables steer it: one names the field of msg::DHuman that holds a currency, the other the content
 * table with the price curve of a kind. Payments all end in the pay() that checks every price
 * before it takes any. Each change is written to the record and to a message alike, and tell()
 * then sends that message. For the load the record holds what is used, while callers deal in what
 * is free.
 */
#include "server/Purse.h"

#include "server/City.h"

#include <session.pb.h>
#include <shop.pb.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace server {

namespace {

// Which field of a player holds a currency, and what he calls it.
struct Stock {
    int currency;
    // Looked up by reflection at run time, so it has to be the exact name of an int64 field. A
    // name that DHuman lacks reads as 0 and ignores what is set.
    const char* field;
    const char* name;
};
// clang-format off
constexpr Stock kStocks[] = {
    {Diamond,   "diamond",   "diamonds"},
    {Gold,      "gold",      "gold"},
    {Oil,       "oil",       "oil"},
    {Steel,     "steel",     "steel"},
    {Crystal,   "crystal",   "crystal"},
    {Power,     "power",     "power"},
    {Load,      "load",      "load"},
    {Challenge, "challenge", "arena coins"},
    {Zhanji,    "zhanji",    "merits"},
    {SeaGold,   "seaGold",   "gold at sea"},
    {SeaOil,    "seaOil",    "oil at sea"},
};
// clang-format on

const Stock* rowOf(int currency)
{
    const auto* found = std::ranges::find(kStocks, currency, &Stock::currency);
    return found == std::end(kStocks) ? nullptr : found;
}

const google::protobuf::FieldDescriptor* fieldOf(int currency)
{
    const Stock* stock = rowOf(currency);
    return stock ? msg::DHuman::descriptor()->FindFieldByName(stock->field) : nullptr;
}

// Points of a curve from an amount to diamonds.
struct PriceTable {
    int kind;
    const char* table;
    const char* amount;
};
// clang-format off
constexpr PriceTable kPriceTables[] = {
    {Gold, "ConfGoldPrice", "resource"},
    {Oil, "ConfOilPrice", "resource"},
    {Steel, "ConfSteels", "resource"},
    {Crystal, "ConfSparPrice", "resource"},
    {Power, "ConfPowerPrice", "resource"},
    {kSeconds, "ConfTimePrice", "time"},
    {kMarchSeconds, "ConfMarch", "time"},
    {kShiftSeconds, "ConfWorldResourceCD", "time"},
    {SeaGold, "ConfSeaGoldPrice", "resource"},
    {SeaOil, "ConfSeaOilPrice", "resource"},
};
// clang-format on

using Curve = std::vector<std::pair<int64_t, int64_t>>;

// The price of an amount on a curve whose points rise by amount. Below the first point its price
// is charged whole; between two points the price is interpolated and rounded up. With points (100,
// 10) and (200, 30), 50 costs 10, 150 costs 20 and 151 costs 21.
int64_t priceOn(const Curve& curve, int64_t amount)
{
    // An end point at 0 would make the division by the last amount fail.
    if (curve.empty() || curve.back().first <= 0 || amount <= 0) return 0;
    if (amount <= curve.front().first) return curve.front().second;
    const auto [last, lastPrice] = curve.back();
    // Beyond the end the whole curve is charged repeatedly and the remainder once more: on that
    // same curve 450 costs 2 * 30 + 10 = 70. The remainder is below the last point, so this goes
    // only one call deeper.
    if (amount > last) return amount / last * lastPrice + priceOn(curve, amount % last);
    for (size_t i = 1; i < curve.size(); ++i) {
        const auto [from, low] = curve[i - 1];
        const auto [to, high] = curve[i];
        if (amount <= to) return static_cast<int64_t>(std::ceil(double(low) + double((amount - from) * (high - low)) / double(to - from)));
    }
    return 0;
}

} // namespace

void tellGain(Client& client, const Price& gain)
{
    // Silent for a currency without a row in kStocks.
    if (const Stock* stock = rowOf(gain.currency)) client.notify("Received: " + std::to_string(gain.amount) + " " + stock->name);
}

int64_t stockOf(const msg::DHuman& human, int currency)
{
    const auto* field = fieldOf(currency);
    return field ? human.GetReflection()->GetInt64(human, field) : 0;
}

void setStock(msg::DHuman& human, int currency, int64_t amount)
{
    if (const auto* field = fieldOf(currency)) human.GetReflection()->SetInt64(&human, field, amount);
}

// The load is a space that buildings take up: what is free of it can be spent.
int64_t Purse::stock(int currency) const
{
    const int64_t held = stockOf(m_human, currency);
    return currency == Load ? m_human.loadmax() - held : held;
}

void Purse::change(int currency, int64_t difference, msg::DHuman& told)
{
    // Spending load raises what is used: of 100 with 70 used, paying 10 makes it 80, and the free
    // part falls from 30 to 20.
    const int64_t value = stockOf(m_human, currency) + (currency == Load ? -difference : difference);
    setStock(m_human, currency, value);
    // The game is told the new total, not the difference.
    setStock(told, currency, value);
    m_client.world.players.changed();
}

// All or nothing. Each price is held against the whole stock by itself, so a currency may appear
// only once in the list; addPrices() merges them.
bool Purse::pay(const std::vector<Price>& prices, int function, const std::vector<int64_t>& parameters)
{
    msg::SCAlertNotEnoughCurrencys alert;
    int64_t diamonds = 0;
    for (const Price& price : prices) {
        const int64_t missing = price.amount - stock(price.currency);
        if (missing <= 0) continue;
        auto* entry = alert.add_currencys();
        entry->set_key(price.currency);
        entry->set_value(missing);
        // Adds 0 for a currency that has no price curve, though its shortage is still listed.
        diamonds += diamondsFor(m_client.world.tables, price.currency, missing);
    }
    if (alert.currencys_size() > 0) {
        alert.set_diamond(diamonds);
        alert.set_type(function);
        alert.mutable_params()->Assign(parameters.begin(), parameters.end());
        m_client.send(alert);
        return false;
    }
    msg::SCHumanInfoChange told;
    for (const Price& price : prices) change(price.currency, -price.amount, *told.mutable_human());
    if (!prices.empty()) tell(told);
    return true;
}

bool Purse::pay(Paying paying, const std::vector<Price>& prices, int function, const std::vector<int64_t>& parameters)
{
    return paying == Paying::FromStock ? pay(prices, function, parameters) : payWithDiamonds(prices);
}

// Splits each price into what is held and diamonds for the rest, then pays both in one go. For 100
// gold with 60 held it asks for 60 gold and the diamonds that 40 gold cost.
bool Purse::payWithDiamonds(const std::vector<Price>& prices)
{
    std::vector<Price> rest;
    int64_t diamonds = 0;
    for (const Price& price : prices) {
        const int64_t held = std::min(price.amount, stock(price.currency));
        const int64_t forMissing = diamondsFor(m_client.world.tables, price.currency, price.amount - held);
        // What diamonds do not buy has to be there.
        const int64_t owed = forMissing > 0 ? held : price.amount;
        // Diamonds have no curve themselves, so a price in them is owed in full and joins the same
        // sum, keeping them a single entry.
        if (price.currency == Diamond) diamonds += owed;
        else if (owed > 0) rest.push_back({price.currency, owed});
        diamonds += forMissing;
    }
    // May be 0, which pay() lets through without taking anything.
    rest.push_back({Diamond, diamonds});
    return pay(rest, 0, {});
}

void Purse::add(int currency, int64_t amount)
{
    msg::SCHumanInfoChange told;
    change(currency, amount, *told.mutable_human());
    tell(told);
}

void Purse::refund(const std::vector<Price>& prices)
{
    // Halves are rounded down: 7 gold give back 3.
    for (const Price& price : prices) add(price.currency, price.currency == Load ? price.amount : price.amount / 2);
}

void Purse::tell(const msg::SCHumanInfoChange& change)
{
    m_client.send(change);
    // The player is dereferenced here and in room(), so a purse may be used only while its client
    // has one.
    sendStores(m_client, *m_client.player());
}

int64_t Purse::room(int currency) const
{
    // Relies on the numbers of Currency: Gold to Power are consecutive and are all kept in stores.
    const bool isStored = (currency >= Gold && currency <= Power) || currency == SeaGold || currency == SeaOil;
    if (!isStored) return std::numeric_limits<int64_t>::max();
    // Winnings may exceed the stores: 1200 held where 1000 fit leaves room for 0, not for -200.
    return std::max<int64_t>(0, capacityOf(m_client.world, *m_client.player(), currency) - stock(currency));
}

void addPrices(std::vector<Price>& sum, const std::vector<Price>& more)
{
    for (const Price& price : more) {
        const auto same = std::find_if(sum.begin(), sum.end(), [&](const Price& other) { return other.currency == price.currency; });
        if (same == sum.end()) sum.push_back(price);
        else same->amount += price.amount;
    }
}

std::vector<Price> pricesOf(Tables& tables, const char* table, int sn, const std::string& resource, const std::string& cost, int times)
{
    std::vector<Price> prices;
    // A pair without a cost is skipped, but those after it still count.
    for (int i = 1; i <= 4; ++i) {
        const std::string number = std::to_string(i);
        const int64_t amount = tables.number(table, sn, (cost + number).c_str());
        if (amount > 0) prices.push_back({static_cast<int>(tables.number(table, sn, (resource + number).c_str())), amount * times});
    }
    return prices;
}

// 0 also for a kind without a curve, which payWithDiamonds() takes as not to be had for diamonds.
int64_t diamondsFor(Tables& tables, int kind, int64_t amount)
{
    for (const PriceTable& price : kPriceTables) {
        if (price.kind != kind) continue;
        Curve curve;
        // The points keep the order of the table's rows, so these have to rise by amount for
        // priceOn().
        for (const auto& [sn, place] : tables.rows(price.table))
            curve.emplace_back(tables.number(price.table, sn, price.amount), tables.number(price.table, sn, "diamond"));
        return priceOn(curve, amount);
    }
    return 0;
}

} // namespace server
