/*
 * Tells whether a price is beyond the player's means, choosing by currency where the balance is
 * read.
 */
#include "game/ui/Prices.h"

#include "game/model/PlayerModel.h"
#include "game/model/Types.h"

#include <shared.pb.h>

namespace varn {

bool isDiamond(int32_t currency) { return currency == CurrencyType::ChargedDiamond || currency == CurrencyType::Diamond; }

bool isTooDear(int32_t currency, int64_t price)
{
    const PlayerModel& player = *PlayerModel::Instance();
    // Both kinds of diamond pay together: 30 and 20 cover a price of 50.
    if (isDiamond(currency)) return player.getHuman().diamond() + player.getHuman().chargediamond() < price;
    if (currency == CurrencyType::Load) return player.getHuman().load() < price;
    // League coins are never reported as too dear here.
    return currency != CurrencyType::LeagueCoin && !player.isCurrencyEnough(currency, price);
}

} // namespace varn
