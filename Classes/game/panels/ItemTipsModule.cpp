#include "game/panels/ItemTipsModule.h"

#include "game/config/ConfItem.h"
#include "game/panels/ItemUtil.h"

namespace varn {

PANEL(ItemTipsModule, "csd/common/IconItemTips.csb")
{
    root.click("panel_close_self", &ItemTipsModule::goBack);
    DisplayUtil::setWidgetTouchEnable(root.node(), "node_content.node_IconItem.btn_tips", false);
}

void ItemTipsModule::setData(const ItemStruct& entry)
{
    const PanelPart tip = root().part("node_content");
    const auto tell = [&](const std::string& icon, const std::string& name, const std::string& description) {
        tip.image("node_IconItem.icon_item", icon);
        tip.plain("node_IconItem.txt_count", std::to_string(entry.count));
        tip.fitted("txt_name", name);
        tip.fitted("txt_desc", description);
    };
    if (entry.kind == ItemStruct::kCurrency) {
        const std::string name = LangManager::Instance()->getStr("currency_" + std::to_string(entry.id));
        tell(ItemUtil::getResIcon(ItemUtil::currencyOf(entry.id)), name, name + "x" + std::to_string(entry.count));
    } else if (const auto* item = rowOf<ConfItem>(entry.id)) {
        tell(ItemUtil::getItemIcon(entry.id), item->name, item->itemDesc);
    } else {
        setVisible(false); // it would still tell of the last one
    }
}

} // namespace varn
