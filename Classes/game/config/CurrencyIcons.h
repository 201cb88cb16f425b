// Icons and colours of resources and prices. Screens differ in what they have an icon for.
#pragma once

#include "engine/base/Color.h"

#include <cstdint>
#include <string>

namespace varn {

enum class IconUse : uint8_t {
    Battle = 1, // gains and losses of battles
    Cost = 2,   // costs in the building panels
    Price = 4,  // shops and trades
    Dialog = 8, // the dialogs that ask for resources
    Item = 16,  // what lies in the bag, or is given like it
};

// Of an amount that the player has, or has not.
constexpr engine::Color3B amountColor(bool enough) { return enough ? engine::Color3B(255, 255, 255) : engine::Color3B(255, 88, 72); }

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
        {1, "icon_res_diamond.png", 31},
        {2, "icon_res_diamond.png", 31},
        {3, "icon_res_gold.png", 31},
        {4, "icon_res_oil.png", 31},
        {5, "icon_res_steel.png", 31},
        {6, "icon_res_crystal.png", 31},
        {7, "icon_res_power.png", 31},
        {8, "icon_res_power2.png", 30},
        {9, "icon_res_tech.png", 16},
        {10, "icon_res_battlearena.png", 16},
        {12, "icon_res_league_coin.png", 22},
        {100, "icon_res_merit.png", 16},
        {101, "icon_res_guild_honor.png", 16},
        {103, "icon_res_feats.png", 25},
        {108, "icon_res_yuri.png", 16},
        {109, "icon_res_league_glory.png", 16},
        {113, "guild_power.png", 20},
        {118, "icon_res_ore.png", 1},
        {1001, "icon_res_steel_2.png", 31},
        {1002, "icon_res_oil_2.png", 31},
    };
    // clang-format on
    for (const Icon& icon : kIcons)
        if (icon.currency == currency && (icon.uses & static_cast<uint8_t>(use)) != 0) return icon.image;
    return {};
}

} // namespace varn
