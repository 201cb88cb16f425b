// The layout files behind the rows of the two tables of battle animations. Empty without the row.
#pragma once

#include "game/battleview/effect/EffectLayout.h"
#include "game/config/ConfResCsb.h"
#include "game/config/ConfSuperWeaponCsb.h"

#include <string>

namespace varn {

inline std::string effectLayout(const std::string& name) { return name.empty() ? name : EffectLayout::fileOf(name); }

inline std::string effectLayout(int32_t sn)
{
    const ConfResCsb* row = rowOf<ConfResCsb>(sn);
    return row ? effectLayout(row->aniName) : std::string();
}

inline std::string superWeaponLayout(int32_t sn)
{
    const ConfSuperWeaponCsb* row = rowOf<ConfSuperWeaponCsb>(sn);
    return row ? "csd/battle/superweapon/" + row->aniName + ".csb" : std::string();
}

} // namespace varn
