// Which rows of ConfResCsb an actor brings along, by ConfUnitCsb: those of all, of its own row, and of its skin.
#pragma once

#include <cstdint>
#include <vector>

namespace varn {

class ActorCsbUtil {
public:
    // "ownerType" of the table.
    enum class Owner { All = 0, Actor = 1, Building = 2, Skin = 3 };

    // Once, when the tables are loaded.
    static void InitCommonList();
    static void InitSpecialMap();
    static std::vector<int32_t> GetCsbList(Owner owner, int32_t ownerSn, int32_t skinSn);
};

} // namespace varn
