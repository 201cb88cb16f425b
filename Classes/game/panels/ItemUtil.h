// Icons of currencies and items, and which of the items in the bag can be used where.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace varn::msg {
class DItem;
} // namespace varn::msg

namespace varn {

class ConfItem;

class ItemUtil {
public:
    using Items = std::vector<msg::DItem>;

    // Empty without one.
    static std::string getResIcon(int32_t currency);
    static std::string getItemIcon(int32_t sn);
    // Its photo where it has one, else its icon.
    static std::string pictureOf(const ConfItem& item);
    // Rows of items and rewards have numbers of their own for the sea's two currencies.
    static int32_t currencyOf(int32_t resourceKind);
    // Lists of stacks are sorted by it.
    static std::pair<int32_t, int32_t> placeInList(const msg::DItem& stack);

    // The stacks for a building of that type with those countdowns, or for the selected one. False when no item is made
    // for that, whether the player has it or not.
    static bool getCanUseItems(int32_t buildingType, int32_t countdowns, Items& out);
    static bool getCanUseItems(Items& out);
    static bool getWorldSpeedUpItems(Items& out);
    static void useItem(int32_t id); // one of that stack
};

} // namespace varn
