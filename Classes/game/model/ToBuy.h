// What the player lacks for a deed, to be bought with diamonds first.
//
// While something else is being paid for, the stocks are not what will be left. Then nothing is bought here: the plain request
// goes out, the server judges it after the other one, and its alert names exactly what is missing.
#pragma once

#include "game/model/Types.h"
#include "game/net/MsgManager.h"

#include <vector>

namespace varn {

inline std::vector<ResPair> toBuy(std::vector<ResPair> missing)
{
    if (MsgManager::Instance()->deeds().isPaying()) missing.clear();
    return missing;
}

} // namespace varn
