#include "game/model/CurrencyModel.h"

namespace varn {

int32_t CurrencyModel::calculation(int64_t, const std::vector<DiamondPair>&) { return {}; }
std::vector<DiamondPair> CurrencyModel::getPriceList(int32_t) const { return {}; }
int32_t CurrencyModel::convertDiamond(int32_t, int64_t) const { return {}; }
int32_t CurrencyModel::completeBuildingDiamond(const ConfBuilding*) const { return {}; }
int32_t CurrencyModel::completeTechDiamond(const ConfTech*) const { return {}; }
int32_t CurrencyModel::buyResDiamond(const std::vector<ResPair>&) const { return {}; }
int32_t CurrencyModel::getAllActorSpeedUpCost() const { return {}; }
std::string CurrencyModel::getCurrencyIcon(int32_t) const { return {}; }

} // namespace varn
