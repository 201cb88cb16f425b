#include "game/panels/SpeedUpRow.h"

#include "game/config/ConfItem.h"
#include "game/model/ItemModel.h"

#include <shared.pb.h>

namespace varn {

std::vector<int64_t> inListOrder(ItemUtil::Items stacks)
{
    std::ranges::stable_sort(stacks, {}, ItemUtil::placeInList);
    std::vector<int64_t> ids;
    for (const msg::DItem& stack : stacks) ids.push_back(stack.itemid());
    return ids;
}

void showSpeedUpItem(const PanelPart& row, int64_t id)
{
    const msg::DItem* stack = ItemModel::Instance()->getItem(id);
    const auto* item = stack ? rowOf<ConfItem>(stack->sn()) : nullptr;
    if (!item) return;
    row.image("node_IconItem.icon_item", ItemUtil::pictureOf(*item));
    row.plain("node_IconItem.txt_count", std::to_string(stack->num()));
    row.plain("txt_name", item->name);
    row.plain("txt_desc", item->itemDesc);
}

int64_t kindOf(int64_t id)
{
    const msg::DItem* stack = ItemModel::Instance()->getItem(id);
    return stack ? stack->sn() : 0;
}

} // namespace varn
