/*
 * Decides by a feature's config row whether the headquarters level is high enough, so the opening
 * levels are changed in the table.
 */
#include "game/model/GameFunction.h"

#include "game/config/ConfGameFunc.h"
#include "game/model/city/MainCityModel.h"

namespace varn {

bool GameFunction::isOpen(int32_t function)
{
    const auto* row = rowOf<ConfGameFunc>(function);
    return row && MainCityModel::Instance()->getHeadquartersLevel() >= row->level;
}

int32_t GameFunction::levelOf(int32_t function)
{
    const auto* row = rowOf<ConfGameFunc>(function);
    return row ? row->level : 0;
}

} // namespace varn
