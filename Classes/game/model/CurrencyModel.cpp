/*
 * Turns amounts of resources or seconds into diamonds. A kind selects its config table, the
 * table's rows become a list of points, and calculation reads the price from them. The building,
 * technology and training prices are sums built on convertDiamond, and totals are saturated to fit
 * the 32-bit result.
 */
#include "game/model/CurrencyModel.h"

#include "engine/script/Binder.h"
#include "game/config/ConfBattleGroup.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfGoldPrice.h"
#include "game/config/ConfMarch.h"
#include "game/config/ConfOilPrice.h"
#include "game/config/ConfPowerPrice.h"
#include "game/config/ConfSeaGoldPrice.h"
#include "game/config/ConfSeaOilPrice.h"
#include "game/config/ConfSparPrice.h"
#include "game/config/ConfSteels.h"
#include "game/config/ConfTech.h"
#include "game/config/ConfTimePrice.h"
#include "game/config/ConfWorldResourceCD.h"
#include "game/config/CurrencyIcons.h"
#include "game/config/ModuleId.h"
#include "game/core/layer/Screens.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/model/city/CityView.h"

#include <cmath>

namespace varn {

namespace {

// Points follow the order of the row keys. Calculation takes the first point as the smallest and
// the last as the largest, so amounts must rise with the keys.
template <class Row, int32_t Row::* Amount>
std::vector<DiamondPair> pointsOf()
{
    std::vector<DiamondPair> points;
    for (const auto& [sn, row] : Row::m_rows) points.push_back({row.*Amount, row.diamond});
    return points;
}

template <class Row>
constexpr auto byResource = &pointsOf<Row, &Row::resource>;
template <class Row>
constexpr auto byTime = &pointsOf<Row, &Row::time>;

// Holds a function instead of the points, so the rows are read anew at each request and not during
// static initialisation.
struct PriceTable {
    int32_t currency;
    std::vector<DiamondPair> (*points)();
};
// clang-format off
constexpr PriceTable kPriceTables[] = {
    {CurrencyType::Gold, byResource<ConfGoldPrice>},
    {CurrencyType::Oil, byResource<ConfOilPrice>},
    {CurrencyType::Steel, byResource<ConfSteels>},
    {CurrencyType::Crystal, byResource<ConfSparPrice>},
    {CurrencyType::Power, byResource<ConfPowerPrice>},
    {CurrencyType::MarchTime, byTime<ConfMarch>},
    {CurrencyType::Time, byTime<ConfTimePrice>},
    {CurrencyType::WorldCooldown, byTime<ConfWorldResourceCD>},
    {CurrencyType::BattleGroup, byTime<ConfBattleGroup>},
    {CurrencyType::SeaGold, byResource<ConfSeaGoldPrice>},
    {CurrencyType::SeaOil, byResource<ConfSeaOilPrice>},
};
// clang-format on

// Raised to the next whole diamond.
int32_t priceBetween(const DiamondPair& from, const DiamondPair& to, int64_t amount)
{
    // Doubles keep the fraction until the final ceil. From 100 for 5 diamonds to 200 for 8, an
    // amount of 150 costs 5 + 50 * 3 / 100 = 6.5, raised to 7.
    const double rise = static_cast<double>(to.diamonds) - from.diamonds;
    const double run = static_cast<double>(to.amount) - from.amount;
    return static_cast<int32_t>(std::ceil(from.diamonds + static_cast<double>(amount - from.amount) * rise / run));
}

int64_t trainingSeconds(int32_t buildingType)
{
    int64_t seconds = 0;
    for (const ShownBuilding& building : CityView::buildings(buildingType))
        if (building.producing) seconds += building.secondSeconds;
    return seconds;
}

} // namespace

int32_t CurrencyModel::calculation(int64_t amount, const std::vector<DiamondPair>& points)
{
    if (points.empty() || amount <= 0) return 0;
    // The first price is a minimum: if 100 cost 5 diamonds, 1 costs 5 too.
    if (amount <= points.front().amount) return points.front().diamonds;
    const DiamondPair& last = points.back();
    // Keeps the division and the remainder below from a zero divisor.
    if (last.amount <= 0) return 0;
    // With points 100 for 5 and 1000 for 40, an amount of 2500 costs 2 * 40 plus the price of 500,
    // which is 20.56 raised to 21, so 101. A remainder of 0 adds nothing. The remainder is below
    // the last amount, so the recursion goes one level deep.
    if (amount > last.amount)
        return saturated(int64_t{last.diamonds} * saturated(amount / last.amount) + calculation(amount % last.amount, points));
    // The amount lies above the first point and not above the last, so a match exists and has a
    // predecessor. That predecessor's amount is smaller, which keeps the run in priceBetween above
    // zero.
    const auto to = std::find_if(points.begin(), points.end(), [&](const DiamondPair& point) { return amount <= point.amount; });
    return priceBetween(*(to - 1), *to, amount);
}

std::vector<DiamondPair> CurrencyModel::getPriceList(int32_t currency) const
{
    for (const PriceTable& table : kPriceTables)
        if (table.currency == currency) return table.points();
    // An unknown kind has no points, so convertDiamond prices it at 0.
    return {};
}

int32_t CurrencyModel::convertDiamond(int32_t currency, int64_t amount) const { return calculation(amount, getPriceList(currency)); }

// Resources and time are priced apart and added in 64 bits before saturating. The level must not
// be null.
int32_t CurrencyModel::completeBuildingDiamond(const ConfBuilding* level) const
{
    return saturated(int64_t{buyResDiamond(PlayerModel::Instance()->getResPair(level))} + speedDiamond(level->upgradeTime));
}

int32_t CurrencyModel::completeTechDiamond(const ConfTech* level) const
{
    return saturated(int64_t{buyResDiamond(PlayerModel::Instance()->getResPair(level))} + speedDiamond(level->upgradeTime));
}

int32_t CurrencyModel::buyResDiamond(const std::vector<ResPair>& pairs) const
{
    int64_t diamonds = 0;
    // Each pair is rounded up by itself, so two prices of 6.5 add up to 14, not 13.
    for (const ResPair& pair : pairs) diamonds += convertDiamond(pair.type, pair.amount);
    return saturated(diamonds);
}

int32_t CurrencyModel::getAllActorSpeedUpCost() const
{
    if (!Screens::get().isModuleShown(ModuleId::MainCity) || !MainCityModel::Instance()->getCity()) return 1;
    // Seconds of both building types are summed before pricing, so rounding and the minimum price
    // apply once. With nothing in production the result is 0.
    return convertDiamond(CurrencyType::Time, trainingSeconds(BuildingType::Troops) + trainingSeconds(BuildingType::RallyFlag));
}

std::string CurrencyModel::getCurrencyIcon(int32_t currency) const { return currencyIcon(currency); }

static const auto binding =
    engine::ScriptClass<CurrencyModel>("varncurrencymodel", "varn.CurrencyModel")
        .fn<&CurrencyModel::Instance>("Instance")
        .fn<&CurrencyModel::convertDiamond>("convertDiamond")
        .fn<&CurrencyModel::speedDiamond>("speedDiamond")
        .fn<&CurrencyModel::worldSpeedDiamond>("worldSpeedDiamond")
        .fn<&CurrencyModel::getAllActorSpeedUpCost>("getAllActorSpeedUpCost")
        .fn<&CurrencyModel::getCurrencyIcon>("getCurrencyIcon");

} // namespace varn
