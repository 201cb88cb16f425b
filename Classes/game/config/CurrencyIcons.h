// Icons of resources and prices. Screens differ in what they have an icon for.
#pragma once

#include <cstdint>
#include <string>

namespace varn {

enum class IconUse : uint8_t {
    Battle = 1, // gains and losses of battles
    Cost = 2,   // costs in the building panels
    Price = 4,  // shops and trades
    Dialog = 8, // the dialogs that ask for resources
};

// Empty without an icon.
inline std::string currencyIcon(int32_t currency, IconUse use)
{
    struct Icon {
        int32_t currency;
        const char* image;
        uint8_t uses;
    };
    // clang-format off
    static constexpr Icon kIcons[] = {
        {1, "icon_res_diamond.png", 15},
        {2, "icon_res_diamond.png", 15},
        {3, "icon_res_gold.png", 15},
        {4, "icon_res_oil.png", 15},
        {5, "icon_res_steel.png", 15},
        {6, "icon_res_crystal.png", 15},
        {7, "icon_res_power.png", 15},
        {8, "icon_res_power2.png", 14},
        {12, "icon_res_league_coin.png", 6},
        {103, "icon_res_feats.png", 9},
        {113, "guild_power.png", 4},
        {118, "icon_res_ore.png", 1},
        {1001, "icon_res_steel_2.png", 15},
        {1002, "icon_res_oil_2.png", 15},
    };
    // clang-format on
    for (const Icon& icon : kIcons)
        if (icon.currency == currency && (icon.uses & static_cast<uint8_t>(use)) != 0) return icon.image;
    return {};
}

} // namespace varn
