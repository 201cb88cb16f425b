// Icons and colours of resources and prices.
#pragma once

#include "engine/base/Color.h"

#include <cstdint>
#include <string>
#include <utility>

namespace varn {

// Of an amount that the player has, or has not.
constexpr engine::Color3B amountColor(bool enough) { return enough ? engine::Color3B(255, 255, 255) : engine::Color3B(255, 88, 72); }

// Empty for an unknown one.
inline std::string currencyIcon(int32_t currency)
{
    static constexpr std::pair<int32_t, const char*> kIcons[] = {
        {1, "icon_res_diamond.png"},       {2, "icon_res_diamond.png"},
        {3, "icon_res_gold.png"},          {4, "icon_res_oil.png"},
        {5, "icon_res_steel.png"},         {6, "icon_res_crystal.png"},
        {7, "icon_res_power.png"},         {8, "icon_res_power2.png"},
        {9, "icon_res_tech.png"},          {10, "icon_res_battlearena.png"},
        {12, "icon_res_league_coin.png"},  {100, "icon_res_merit.png"},
        {101, "icon_res_guild_honor.png"}, {103, "icon_res_feats.png"},
        {108, "icon_res_yuri.png"},        {109, "icon_res_league_glory.png"},
        {113, "guild_power.png"},          {118, "icon_res_ore.png"},
        {1001, "icon_res_steel_2.png"},    {1002, "icon_res_oil_2.png"},
    };
    for (const auto& [number, image] : kIcons)
        if (number == currency) return image;
    return {};
}

} // namespace varn
