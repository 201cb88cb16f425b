#include "game/city/panels/bag/BagModule.h"

#include "engine/widget/Controls.h"
#include "game/city/CityEvents.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/panels/bag/BagDeeds.h"
#include "game/city/panels/bag/BagUseModule.h"
#include "game/config/ConfItem.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ModuleId.h"
#include "game/model/ItemModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/panels/ItemUtil.h"
#include "game/ui/PanelKit.h"

#include <bag.fwd.h>
#include <shared.pb.h>

#include <algorithm>

namespace varn {

namespace {

constexpr const char* kTabTexts[] = {"resource", "bag_material_tab", "bag_buff_tab", "bag_other_tab"};
constexpr int kOtherTab = 4;
constexpr int32_t kUsable = 1, kMaterial = 2, kForBuildings = 3; // "type" of an item's row
constexpr int32_t kNeverInBatches = 12;                          // its "func"
constexpr int64_t kNothingPicked = 1;                            // in place of an sn

ItemModel& bag() { return *ItemModel::Instance(); }

const ConfItem* itemIn(int64_t stack)
{
    const msg::DItem* held = bag().getItem(stack);
    return held ? rowOf<ConfItem>(held->sn()) : nullptr;
}

void describe(const PanelPart& place, const ConfItem& item)
{
    place.image("node_IconItem.icon_item", ItemUtil::pictureOf(item));
    place.fitted("txt_name", item.name);
    place.fitted("txt_desc", item.itemDesc);
}

bool asksHowMany(int64_t stack)
{
    const ConfItem* item = itemIn(stack);
    return item && item->func != kNeverInBatches && item->isoverlapUse &&
           bag().getItem(stack)->num() > ConstantsModel::Instance()->getConstantInt("BATCH_USE_ITEM_VALUE", 1);
}

bool holdsUsableMoraleItem()
{
    const int32_t level = MainCityModel::Instance()->getHeadquartersLevel();
    return level > 0 && std::ranges::any_of(bag().getHeartencItems(), [level](const msg::DItem* stack) {
               return rowOf<ConfItem>(stack->sn())->needLevel <= level;
           });
}

} // namespace

bool BagItem::init()
{
    if (!loadLayout("csd/panel/bag_item.csb", {"size", "btn_produce"})) return false;
    const auto rests = [this] { return m_pGrid->m_taps.holds() || isUnderWay(MsgId::CSItemUse, m_data); };
    root().tapAlone("node_item.node_1.btn_use", &BagItem::onUse, rests);
    root().tapAlone("node_item.node_2.btn_use", &BagItem::onUse, rests);
    root().tapAlone("node_item.node_2.btn_sell", &BagItem::onSell, rests);
    const auto kind = [this] { return itemIn(m_data) ? itemIn(m_data)->sn : 0; };
    const auto usedKind = [this, kind] { return kind() == kRenameCard || asksHowMany(m_data) ? 0 : kind(); };
    root().purpose("node_item.node_1.btn_use", usedKind);
    root().purpose("node_item.node_2.btn_use", usedKind);
    root().purpose("node_item.node_2.btn_sell", kind);
    root().tap("btn_select", &BagItem::onBtn);
    DisplayUtil::setSwallowTouches(m_pCSBNode, "node_IconItem.size", false);
    DisplayUtil::setWidgetTouchEnable(m_pCSBNode, "node_IconItem.btn_tips", false); // a tap there picks the row
    if (const auto* frame = root().find<engine::ImageView>("node_IconItem.icon_frame")) m_plainFrame = frame->textureName();
    root().visible("node_buy", false);
    root().visible("node_item", true);
    return true;
}

void BagItem::setData(const int64_t& stack)
{
    m_data = stack;
    const ConfItem* item = itemIn(stack);
    if (!item) return;
    describe(root(), *item);
    root().image("node_IconItem.icon_frame", item->grade > 0 ? engine::format("icon_hero_%d.png", item->grade) : m_plainFrame);
    root().plain("node_IconItem.txt_count", std::to_string(bag().getItem(stack)->num()));
    root().visible("img_selected", false);
    root().visible("node_item.node_1", item->type == kUsable && !item->sell);
    root().visible("node_item.node_2", item->type == kUsable && item->sell);
    if (bag().getSelectedSn() == item->sn) onBtn();
}

void BagItem::onBtn()
{
    if (const msg::DItem* stack = bag().getItem(m_data))
        ResponderManager::dispatch(Event::BagItemPicked, stack->sn(), m_nIndex, stack->num(), m_data);
}

void BagItem::onUse()
{
    const ConfItem* item = itemIn(m_data);
    if (!item) return;
    ModuleManager& modules = *ModuleManager::Instance();
    if (item->sn == kRenameCard) {
        modules.showModule(ModuleId::ChangeRoleName);
    } else if (asksHowMany(m_data)) {
        if (auto* dialog = dynamic_cast<BagUseModule*>(modules.showModule(ModuleId::BagUse)))
            dialog->updateView(item->sn, m_data, bag().getItem(m_data)->num());
    } else {
        useFromBag(m_data, item->sn, 1);
    }
}

void BagItem::onSell()
{
    if (const ConfItem* item = itemIn(m_data)) sellFromBag(m_data, item->sn);
}

MODULE(BagModule, ModuleId::Bag)
PANEL(BagModule, "csd/panel/building_bag.csb")
{
    bindCloseButtons();
    setTitle(LangManager::Instance()->getStr("bag_title"));
    if (bg.optional("node_content.txt_title")) bg.text("node_content.txt_title", "bag_title");
    for (int tab = m_nFirstTab; tab <= m_nLastTab; ++tab) tabButton(tab).text("txt", kTabTexts[tab - 1]);
    m_list = makeRecycleGrid<DataGridSuper<BagItem, int64_t>>(content.find<engine::ScrollView>("scroll_bag"), {545, 200}, 2);
    DisplayUtil::setWidgetTouchEnable(content.node(), "node_item.node_IconItem.btn_tips", false);
    showItemInfo(false);
    listen(Event::BagItemPicked, &BagModule::onPicked);
    listen(Event::BagChanged, &BagModule::onBagChanged);
}

void BagModule::show()
{
    bag().setSelectedSn(kNothingPicked);
    TabsPanelModule::show();
}

void BagModule::remove()
{
    bag().clearNewItemByType(getTabIndex(), true);
    TabsPanelModule::remove();
}

bool BagModule::isCovered()
{
    const engine::Node* list = content().optional("scroll_bag");
    return list && !list->isVisible();
}

// The tab on which the bag opens keeps its marks until the bag is closed.
void BagModule::showTab(int tab)
{
    const bool opening = getTabIndex() == 0;
    if (!opening && isCovered()) {
        m_nTabIndex = std::clamp<int>(tab, m_nFirstTab, m_nLastTab);
        return;
    }
    TabsPanelModule::showTab(tab);
    if (opening) return;
    for (int each = m_nFirstTab; each <= m_nLastTab; ++each) setTabSelected(each, each == getTabIndex());
    bag().clearNewItemByType(tab, true);
}

void BagModule::updateView()
{
    if (!isCovered()) updateRedPoint();
    if (MainFaceModule* face = MainFaceModule::shown()) face->updateBagNewItem();
    ItemModel::Items stacks = bag().getByItemType(getTabIndex());
    std::ranges::stable_sort(stacks, {}, [](const msg::DItem* stack) { return ItemUtil::placeInList(*stack); });
    std::vector<int64_t> ids;
    for (const msg::DItem* stack : stacks) ids.push_back(stack->itemid());
    if (engine::Node* word = content().optional("txt_nothing")) word->setVisible(ids.empty());
    if (m_list) m_list->setDatas(std::move(ids));
    if (std::ranges::none_of(stacks, [](const msg::DItem* stack) { return stack->sn() == bag().getSelectedSn(); })) showItemInfo(false);
}

void BagModule::onBagChanged()
{
    const std::vector<int64_t> before = m_list ? m_list->m_vDatas : std::vector<int64_t>();
    updateView();
    if (m_list && m_list->m_vDatas != before) m_list->m_taps.hold(TapGuard::Seen);
}

void BagModule::updateRedPoint()
{
    bool anyNew = false;
    for (int tab = m_nFirstTab; tab <= m_nLastTab; ++tab) {
        const int32_t count = bag().getNewItemNumByType(tab);
        anyNew |= count > 0;
        showCount(tabButton(tab).part("icon_notice"), count);
        if (count == 0) tabButton(tab).plain("icon_notice.txt", "");
        tabButton(tab).visible("icon_notice", count > 0 || (tab == kOtherTab && holdsUsableMoraleItem()));
    }
    if (engine::Node* mark = content().optional("btn_bag.icon_notice")) mark->setVisible(anyNew);
}

void BagModule::showItemInfo(bool shown)
{
    content().visible("node_item", shown);
    content().visible("node_empty", !shown);
}

void BagModule::onPicked(int32_t sn, int32_t index, int32_t, int64_t stack)
{
    for (size_t i = 0; m_list && i < m_list->m_vItems.size(); ++i) m_list->item(i)->markIfAt(index);
    bag().setSelectedSn(sn);
    showItemInfo(true);
    const ConfItem* item = itemIn(stack);
    if (!item) return;
    const PanelPart pane = content().part("node_item");
    describe(pane, *item);
    for (const char* path : {"txt_num", "node_IconItem.txt_count"}) pane.visible(path, false);
    const bool hasButtons = item->type != kMaterial && item->type != kForBuildings;
    pane.visible("node_1", hasButtons && !item->sell);
    pane.visible("node_2", hasButtons && item->sell);
    for (const char* path : {"txt_prize_title", "icon_res", "txt_prize"}) pane.visible(path, item->sell);
    if (!item->sell) return;
    pane.image("icon_res", ItemUtil::getResIcon(ItemUtil::currencyOf(item->resourceType)));
    pane.plain("txt_prize", std::to_string(item->amount));
}

} // namespace varn
