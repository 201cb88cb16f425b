// A cell of the build menu: a building with its price and time, and how many of it there are and may be. When no more can
// be built, a cover says why. Its record is the sn of a row of ConfShopItem.
#pragma once

#include "game/ui/PanelKit.h"
#include "game/ui/Shown.h"
#include "game/ui/list/DataGrid.h"

#include <optional>

namespace varn {

class ConfShopItem;

class BuildingItem : public IGridItem<DataGrid<BuildingItem, int32_t>, int32_t> {
public:
    using GridItem::root; // for the tutorial
    using List = DataGrid<BuildingItem, int32_t>;
    // Of the shop: statues, and buildings that are made from items.
    static constexpr int32_t kExtraPage = 8;

    using IGridItem::IGridItem;
    bool init() override;
    void setData(const int32_t& sn) override;
    // Follows what the player has by now, in the amounts and the cover.
    void refresh();
    void onBtn();
    // False when it isn't shown.
    bool hideDescription() { return hide(content().node("node_desc")); }

    // In days, hours and minutes, or in seconds.
    static std::string buildTimeText(int32_t seconds);

private:
    // How many there are and may be, and why there can be no more; nothing while there can.
    struct Allowance {
        int32_t built = 0, allowed = 0;
        std::optional<std::string> lock;
    };
    static Allowance allowanceOf(const ConfShopItem& goods);
    // Of the words on the cover.
    struct Look {
        engine::Color4B letters{};
        engine::Color3B tint{};
        engine::Color4B outline{};
        int outlineWidth = 1;
    };
    static const Look kLocked, kOffered;
    // What the allowance makes of the cell.
    struct State {
        const Look* look = nullptr; // of the reason, if there is one
        std::string reason = {};
        bool counted = false; // how many there are
        bool offered = true;  // time and price
        bool dark = false;    // the picture
        bool operator==(const State&) const = default;
    };
    State stateOf(const ConfShopItem& goods, const Allowance& allowance) const;

    PanelPart content() { return root().part("node_content"); }
    void fill(const ConfShopItem& goods);
    void show(const ConfShopItem& goods, const State& state);
    void chooseStatue(const ConfShopItem& goods);

    Look m_ownLook; // the layout's, for what is still to come
    Shown<State> m_state;
};

} // namespace varn
