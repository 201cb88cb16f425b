// Prices in diamonds: each priced kind has a table of points, and between two points the price runs straight.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/model/Types.h"

namespace varn {

class ConfBuilding;
class ConfTech;

class CurrencyModel : public Singleton<CurrencyModel> {
public:
    // Above the last point whole multiples of it are paid, and the remainder like an amount of its own.
    static int32_t calculation(int64_t amount, const std::vector<DiamondPair>& points);
    std::vector<DiamondPair> getPriceList(int32_t currency) const;
    int32_t convertDiamond(int32_t currency, int64_t amount) const;
    int32_t speedDiamond(int32_t seconds) const { return convertDiamond(CurrencyType::Time, seconds); }
    int32_t worldSpeedDiamond(int32_t seconds) const { return convertDiamond(CurrencyType::MarchTime, seconds); }
    int32_t completeBuildingDiamond(const ConfBuilding* level) const;
    int32_t completeTechDiamond(const ConfTech* level) const;
    int32_t buyResDiamond(const std::vector<ResPair>& pairs) const;
    // Finishing every production of the city that is shown; 1 without one.
    int32_t getAllActorSpeedUpCost() const;
    // Empty for a kind without an icon.
    std::string getCurrencyIcon(int32_t currency) const;
};

} // namespace varn
