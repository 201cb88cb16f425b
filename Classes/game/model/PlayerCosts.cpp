// What things cost and whether the player can pay: every question is asked of a list of costs, which each kind of
// row fills from its own fields.
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ConfShopItem.h"
#include "game/config/ConfTech.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"

#include <shared.pb.h>

#include <algorithm>

namespace varn {

namespace {

// Several times a price can exceed 32 bits.
struct Cost {
    // Compared with the CurrencyType values in getStock(); a kind unknown there counts as payable
    // in canPay().
    int32_t type;
    // May be zero or, after a refund in trainingCosts(), negative; isCurrencyEnough() passes both.
    int64_t amount;
};
using Costs = std::vector<Cost>;

// All four slots stay in the list whatever their amounts, in the order of the row. The order
// matters: missing() keeps it, and getNotEnoughResType() answers with the first entry.
Costs costsOf(const ConfBuilding& row)
{
    return {{row.upgradeResource1, row.upgradeCost1},
            {row.upgradeResource2, row.upgradeCost2},
            {row.upgradeResource3, row.upgradeCost3},
            {row.upgradeResource4, row.upgradeCost4}};
}

Costs costsOf(const ConfShopItem& row)
{
    return {{row.buyResource1, row.buyCost1},
            {row.buyResource2, row.buyCost2},
            {row.buyResource3, row.buyCost3},
            {row.buyResource4, row.buyCost4}};
}

Costs costsOf(const ConfTech& row)
{
    return {{row.upgradeResource1, row.upgradeCost1}, {row.upgradeResource2, row.upgradeCost2}, {row.upgradeResource3, row.upgradeCost3}};
}

// Every unit yields two entries, even when the second costs nothing; trainingCosts() pairs two
// such lists by index and needs them equally long.
Costs costsOf(const ConfActor& row) { return {{row.trainingResource, row.trainingCost}, {row.trainingResource2, row.trainingCost2}}; }
Costs costsOf(const ConfSceneObject& row) { return {{row.clearResource, row.clearCost}}; }

// Takes the list by value, so the caller's costs stay as they are. The product is formed in 64
// bits: 10,000 pieces at 300,000 make 3,000,000,000, which 32 bits signed cannot hold.
Costs times(Costs costs, int32_t count)
{
    for (Cost& cost : costs) cost.amount *= count;
    return costs;
}

// The price of the new units less that of the replaced ones, slot by slot. 10 units at 50 that
// replace 4 at 30 leave 500 - 120 = 380 in that slot. When the old units were worth more, the slot
// goes below zero and counts as payable. Without a replaced unit, replacedCount is ignored.
Costs trainingCosts(const ConfActor& unit, int32_t count, const ConfActor* replaced, int32_t replacedCount)
{
    Costs costs = times(costsOf(unit), count);
    if (!replaced) return costs;
    const Costs back = times(costsOf(*replaced), replacedCount);
    for (size_t i = 0; i < costs.size(); ++i) costs[i].amount -= back[i].amount;
    return costs;
}

bool canPay(const PlayerModel& player, const Costs& costs)
{
    return std::all_of(costs.begin(), costs.end(), [&](const Cost& cost) { return player.isCurrencyEnough(cost.type, cost.amount); });
}

// Keeps the order of the costs and leaves out what is covered, so an empty result means that
// canPay() would be true.
std::vector<ResPair> missing(const PlayerModel& player, const Costs& costs)
{
    std::vector<ResPair> pairs;
    for (const Cost& cost : costs)
        if (!player.isCurrencyEnough(cost.type, cost.amount)) pairs.push_back(player.getCurrencyLackAmount(cost.type, cost.amount));
    return pairs;
}

// For display: slots that cost nothing or give something back are dropped, and the stock plays no
// part.
std::vector<ResPair> listed(const Costs& costs)
{
    std::vector<ResPair> pairs;
    for (const Cost& cost : costs)
        if (cost.amount > 0) pairs.push_back({cost.type, saturated(cost.amount)});
    return pairs;
}

// Whether the stock covers what the costs ask of that one resource.
bool coversOne(const PlayerModel& player, const Costs& costs, int32_t currency)
{
    // Looks at the first slot with that currency; costs that don't ask for it are covered. The
    // stock comes from getResByType(), not getStock(), so Challenge counts as 0 here.
    const auto cost = std::find_if(costs.begin(), costs.end(), [&](const Cost& c) { return c.type == currency; });
    return cost == costs.end() || player.getResByType(currency) >= cost->amount;
}

// The range takes in whatever is numbered from Gold to Power, so a new currency placed between
// them becomes a stored one. The two sea resources are tested apart from it.
bool isStored(int32_t currency)
{
    return (currency >= CurrencyType::Gold && currency <= CurrencyType::Power) || currency == CurrencyType::SeaGold ||
           currency == CurrencyType::SeaOil;
}

} // namespace

// An empty result differs from 0: isCurrencyEnough() lets a kind without a stock pass, but refuses
// a positive amount when the stock is 0. Both diamond kinds read the same balance. For Load, a
// maximum of 100 with 30 used gives 70.
std::optional<int64_t> PlayerModel::getStock(int32_t currency) const
{
    switch (currency) {
    case CurrencyType::ChargedDiamond:
    case CurrencyType::Diamond: return m_human->diamond();
    case CurrencyType::Gold: return m_human->gold();
    case CurrencyType::Oil: return m_human->oil();
    case CurrencyType::Steel: return m_human->steel();
    case CurrencyType::Crystal: return m_human->crystal();
    case CurrencyType::Power: return m_human->power();
    case CurrencyType::Load: return m_human->loadmax() - m_human->load();
    case CurrencyType::Challenge: return m_human->challenge();
    case CurrencyType::LeagueCoin: return m_human->leaguecurrency();
    case CurrencyType::SeaGold: return m_human->seagold();
    case CurrencyType::SeaOil: return m_human->seaoil();
    default: return std::nullopt;
    }
}

int32_t PlayerModel::getResByType(int32_t currency) const
{
    return currency == CurrencyType::Challenge ? 0 : saturated(getStock(currency).value_or(0));
}

// With a stock of 500, an amount of 500 passes and 501 does not.
bool PlayerModel::isCurrencyEnough(int32_t currency, int64_t amount) const
{
    const std::optional<int64_t> stock = getStock(currency);
    return amount < 1 || !stock || *stock >= amount;
}

// Meant for amounts that isCurrencyEnough() has refused, as in missing(): 500 asked of a stock of
// 300 gives 200. The difference is not cut at zero, so a covered amount gives zero or less. A kind
// without a stock gives 0.
ResPair PlayerModel::getCurrencyLackAmount(int32_t currency, int64_t amount) const
{
    const std::optional<int64_t> stock = getStock(currency);
    return {currency, stock ? saturated(amount - *stock) : 0};
}

// Reports the whole amount as lacking, without looking at the stock.
ResPair PlayerModel::getCurrencyLackAmountAll(int32_t currency, int64_t amount) const { return {currency, saturated(amount)}; }

bool PlayerModel::checkBuildingResEnough(const ConfBuilding* row, int32_t currency) const
{
    return coversOne(*this, costsOf(*row), currency);
}
bool PlayerModel::checkShopResEnough(const ConfShopItem* row, int32_t currency) const { return coversOne(*this, costsOf(*row), currency); }

bool PlayerModel::isBuildingResourceEnough(const ConfBuilding* row) const { return canPay(*this, costsOf(*row)); }
bool PlayerModel::isTechResourceEnough(const ConfTech* row) const { return canPay(*this, costsOf(*row)); }
bool PlayerModel::isShopResourceEnough(const ConfShopItem* row) const { return canPay(*this, costsOf(*row)); }
bool PlayerModel::isRemoveResourceEnough(const ConfSceneObject* row) const { return canPay(*this, costsOf(*row)); }

bool PlayerModel::isBuildActorResEnough(const ConfActor* unit, int32_t count, const ConfActor* replaced, int32_t replacedCount) const
{
    return canPay(*this, trainingCosts(*unit, count, replaced, replacedCount));
}

int32_t PlayerModel::getNotEnoughResType(const ConfBuilding* row) const
{
    const std::vector<ResPair> pairs = missing(*this, costsOf(*row));
    return pairs.empty() ? -1 : pairs.front().type;
}

// The count is applied before the comparison, so the shortage is that of the whole order: 3 at 200
// against a stock of 500 lack 100.
std::vector<ResPair> PlayerModel::getNotEnoughRes(const ConfBuilding* row, int32_t count) const
{
    return missing(*this, times(costsOf(*row), count));
}
std::vector<ResPair> PlayerModel::getNotEnoughRes(const ConfTech* row) const { return missing(*this, costsOf(*row)); }
std::vector<ResPair> PlayerModel::getNotEnoughRes(const ConfShopItem* row) const { return missing(*this, costsOf(*row)); }
std::vector<ResPair> PlayerModel::getNotEnoughRes(const ConfSceneObject* row) const { return missing(*this, costsOf(*row)); }

std::vector<ResPair> PlayerModel::getNotEnoughRes(const ConfActor* unit, int32_t count, const ConfActor* replaced,
                                                  int32_t replacedCount) const
{
    return missing(*this, trainingCosts(*unit, count, replaced, replacedCount));
}

std::vector<ResPair> PlayerModel::getResPair(const ConfBuilding* row, int32_t count) const { return listed(times(costsOf(*row), count)); }
std::vector<ResPair> PlayerModel::getResPair(const ConfShopItem* row) const { return listed(costsOf(*row)); }
std::vector<ResPair> PlayerModel::getResPair(const ConfTech* row) const { return listed(costsOf(*row)); }
std::vector<ResPair> PlayerModel::getResPair(const ConfActor* row) const { return listed(costsOf(*row)); }

// Unlike the other overloads it doesn't go through listed(), so a payable object yields its one
// pair even at a cost of 0. An empty result means that it can't be paid.
std::vector<ResPair> PlayerModel::getResPair(const ConfSceneObject* row) const
{
    return isRemoveResourceEnough(row) ? std::vector<ResPair>{{row->clearResource, row->clearCost}} : std::vector<ResPair>();
}

// Each stored resource is judged by itself. With 900 in stock and a limit of 1000, a pair of 300
// adds 150 and overflows; a pair of 200 fills the storage exactly and does not. Other currencies
// have no limit here.
bool PlayerModel::isNotEnoughSpace(const std::vector<ResPair>& pairs) const
{
    return std::any_of(pairs.begin(), pairs.end(), [this](const ResPair& pair) {
        return isStored(pair.type) && getStock(pair.type).value_or(0) + pair.amount / 2 > MainCityModel::Instance()->getResMax(pair.type);
    });
}

// Pairs before the first stored resource are skipped and those after it are not looked at. The
// current stock is left out, and without a stored resource the answer is false.
bool PlayerModel::notEnoughSpace(const std::vector<ResPair>& pairs) const
{
    const auto pair = std::find_if(pairs.begin(), pairs.end(), [](const ResPair& p) { return isStored(p.type); });
    return pair != pairs.end() && pair->amount > MainCityModel::Instance()->getResMax(pair->type);
}

} // namespace varn
