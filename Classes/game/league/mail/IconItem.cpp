/*
 * Turns one mail bonus into a cell with icon, frame and amount. setData lets picturesOf choose the
 * pictures by the kind of bonus, and treats an empty name as no picture.
 */
#include "game/league/mail/IconItem.h"

#include "game/config/ConfGeneral.h"
#include "game/config/ConfItem.h"
#include "game/panels/ItemUtil.h"

#include <shared.pb.h>

namespace varn {

namespace {

enum BonusType { Currency = 1, Item = 2, General = 5 };

struct Pictures {
    std::string icon = {}, frame = {};
};

// amounttype is read according to type: as a currency, as a key of ConfGeneral or as a key of
// ConfItem. A general without a row gives two empty names, which hides the icon.
Pictures picturesOf(const msg::DBonus& bonus)
{
    if (bonus.type() == Currency) return {ItemUtil::getResIcon(bonus.amounttype())};
    if (bonus.type() == General) {
        const ConfGeneral* general = rowOf<ConfGeneral>(bonus.amounttype());
        return general ? Pictures{general->icon, general->iconBorder} : Pictures{};
    }
    // Kinds other than Item still get an item icon, but no row is looked up and so no frame.
    const ConfItem* item = bonus.type() == Item ? rowOf<ConfItem>(bonus.amounttype()) : nullptr;
    // An item of grade 3 gets icon_hero_3.png; grade 0 or a missing row gives no frame.
    return {ItemUtil::getItemIcon(bonus.amounttype()), item && item->grade > 0 ? engine::format("icon_hero_%d.png", item->grade) : ""};
}

} // namespace

bool IconItem::init()
{
    if (!loadLayout("csd/common/IconItem.csb", {"size", "btn_produce"})) return false;
    DisplayUtil::setWidgetTouchEnable(m_pCSBNode, "btn_tips", false);
    return true;
}

void IconItem::setData(const msg::DBonus* const& bonus)
{
    const auto [icon, frame] = picturesOf(*bonus);
    root().visible("icon_item", !icon.empty());
    if (!icon.empty()) root().image("icon_item", icon);
    if (!frame.empty()) root().image("icon_frame", frame);
    root().plain("txt_count", std::to_string(bonus->amount()));
}

} // namespace varn
