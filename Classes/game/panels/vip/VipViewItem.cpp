/*
 * Fills one page from a level's row: init() loads the layout and wires its buttons, then setData()
 * writes the titles, the privilege lines and the gift into it. The privileges come from the row's
 * text with its marks filled in, split into lines for a grid of VipDescItem. The gift's bag row
 * becomes m_gifts and m_price, which the tap handlers read later. updateData() alone is enough
 * when only the player's level or purchases have changed.
 */
#include "game/panels/vip/VipViewItem.h"

#include "game/config/ConfItem.h"
#include "game/config/ConfPayVIPGiftBag.h"
#include "game/config/ConfPayVIPLevel.h"
#include "game/core/base/StringUtil.h"
#include "game/core/node/RichTextEx.h"
#include "game/model/PlayerModel.h"
#include "game/model/ShopmallModel.h"
#include "game/net/requests/PaymentCSHelper.h"
#include "game/panels/ItemUtil.h"
#include "game/panels/PanelEvents.h"
#include "game/panels/vip/VipDeeds.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <shared.pb.h>
#include <vip.fwd.h>

namespace varn {

namespace {

constexpr engine::Size kPage{768, 340};
constexpr size_t kSlots = 8;

std::string slotPath(size_t slot) { return engine::format("node_item.node_%d", slot + 1); }

// The values stand in the row as pairs of a privilege and its value; the text names them by their order.
std::vector<std::string> privilegesOf(const ConfPayVIPLevel& row)
{
    std::string text = row.desc;
    const auto fill = [&text](const std::string& mark, int32_t value) {
        text = StringUtil::Replace(text, mark, engine::format(" [-] %d[FFFF00] ", value));
    };
    fill("{grade}", row.grade);
    fill("{sn}", vipNumber(row.sn));
    // Pair n has its value at index 2n - 1: {effectValue1} takes vipValue[1], {effectValue2} takes
    // vipValue[3]. With five entries the loop ends after pair 2, so an entry without a partner is
    // left out.
    for (size_t pair = 1; 2 * pair <= row.vipValue.size(); ++pair)
        fill(engine::format("{effectValue%d}", pair), row.vipValue[2 * pair - 1]);
    return StringUtil::Split(text, "\n");
}

std::vector<ItemStruct> itemsOf(const ConfPayVIPGiftBag& bag)
{
    const std::pair<int32_t, int32_t> all[] = {
        {bag.itemID1, bag.Num1}, {bag.itemID2, bag.Num2}, {bag.itemID3, bag.Num3}, {bag.itemID4, bag.Num4},
        {bag.itemID5, bag.Num5}, {bag.itemID6, bag.Num6}, {bag.itemID7, bag.Num7}, {bag.itemID8, bag.Num8}};
    std::vector<ItemStruct> items;
    // Unset places close up: if only itemID1 and itemID3 are above zero, the list has two entries
    // and they fill slots 0 and 1.
    for (const auto& [sn, count] : all)
        if (sn > 0) items.push_back({.id = sn, .count = count});
    return items;
}

} // namespace

RichTextEx* placeRichText(engine::Node* label, const engine::Size& size, float indent)
{
    // The text is hung into the label's parent, so a label that has none gives null as well.
    if (!label || !label->parent()) return nullptr;
    RichTextEx* text = RichTextEx::create();
    text->setFitsContent(false);
    text->setContentSize(size);
    text->setPosition(label->position().x + label->contentSize().width / 2 + indent, label->position().y);
    label->parent()->addChild(text);
    label->setVisible(false);
    return text;
}

bool VipDescItem::init()
{
    constexpr float kBehindBullet = 20;
    if (!loadLayout("csd/vip/vip_privilege_item.csb")) return false;
    m_text = placeRichText(root().node("name"), {400, 20}, kBehindBullet);
    return true;
}

// What stands in the first brackets is yellow.
void VipDescItem::setData(const std::string& line)
{
    std::string marked = line;
    // The first ']' has to come after the first '['; otherwise the line goes on unchanged.
    if (const size_t open = line.find('['), close = line.find(']'); close != std::string::npos && open < close) {
        const std::string bracketed = line.substr(open, close - open + 1);
        marked = StringUtil::Replace(line, bracketed, "[-]" + bracketed + "[FFFF00]");
    }
    DisplayUtil::ParseRichText(m_text, marked, "defaultFont", 18);
}

VipViewItem* VipViewItem::create(const ConfPayVIPLevel& row)
{
    auto* page = engine::make<VipViewItem>();
    if (page) page->setData(row);
    return page;
}

bool VipViewItem::init()
{
    m_root = Panel::init() ? DisplayUtil::CsbnodeByName("csd/vip/vip_privilege_view.csb") : nullptr;
    if (!m_root) return false;
    addChild(m_root);
    setContentSize(kPage);
    const PanelPart page = root();
    // Touches on these areas are not swallowed, so a drag that begins there can still reach the
    // nodes around the page.
    for (const char* path : {"size", "scroll"}) DisplayUtil::setSwallowTouches(m_root, path, false);
    for (size_t slot = 0; slot < kSlots; ++slot) {
        DisplayUtil::setSwallowTouches(m_root, slotPath(slot) + ".size", false);
        // The handler keeps only the slot number and looks the item up at the tap, so it stays
        // right after setData() has brought other gifts.
        page.tap(slotPath(slot) + ".btn_tips", [this, slot] { onBtnTips(slot); });
    }
    page.tap("btn_buy", &VipViewItem::onBtnOpenGift, MsgId::CSBuyVipGift);
    if (auto* scroll = page.find<engine::ScrollView>("scroll")) {
        m_privileges = makeFlowGrid<DataGrid<VipDescItem, std::string>>(scroll);
        m_privileges->m_fDropRate = 0; // the layout of a line hangs below its origin
    }
    return true;
}

void VipViewItem::setData(const ConfPayVIPLevel& row)
{
    m_level = row.sn;
    root().format("title_1", isSuperVip(m_level) ? "svip_desc" : "vip_desc", vipNumber(m_level));
    root().format("title_2", isSuperVip(m_level) ? "svip_gift" : "vip_gift", vipNumber(m_level));
    if (m_privileges) m_privileges->setDatas(privilegesOf(row));
    // Has to come before updateData(), which looks at m_gifts to decide about the buy button.
    showGift(row.vipShopItemSn);
    updateData();
}

void VipViewItem::showGift(int32_t bagSn)
{
    const PanelPart page = root();
    const auto* bag = rowOf<ConfPayVIPGiftBag>(bagSn);
    // Without a bag row the list is emptied and the price is 0, so nothing of an earlier row
    // remains.
    m_gifts = bag ? itemsOf(*bag) : std::vector<ItemStruct>();
    m_price = bag ? bag->price : 0;
    // Goes through all eight slots to hide those beyond the list: three gifts show node_1 to
    // node_3 and hide node_4 to node_8.
    for (size_t slot = 0; slot < kSlots; ++slot) {
        page.visible(slotPath(slot), slot < m_gifts.size());
        if (slot >= m_gifts.size()) continue;
        if (const auto* item = rowOf<ConfItem>(m_gifts[slot].id)) page.image(slotPath(slot) + ".icon_item", ItemUtil::pictureOf(*item));
        page.plain(slotPath(slot) + ".txt_count", std::to_string(m_gifts[slot].count));
    }
    page.visible("node_buy", bag != nullptr);
    page.plain("node_buy.txt_original", std::to_string(bag ? bag->originalPrice : 0));
    page.plain("node_buy.txt_cost", std::to_string(m_price));
}

void VipViewItem::updateData()
{
    // The level has to match exactly: a player whose viplevel is 5 gets no button on the page of
    // level 4.
    const bool own = PlayerModel::Instance()->getHuman().viplevel() == m_level;
    root().visible("btn_buy", !m_gifts.empty() && own && ShopmallModel::Instance()->getBoughtVipGift() != m_level);
}

void VipViewItem::onBtnTips(size_t slot)
{
    if (slot >= m_gifts.size()) return;
    // The event carries the address of this local copy, which ends with the call. A listener that
    // keeps the item has to copy it.
    ItemStruct item = m_gifts[slot];
    ResponderManager::dispatch(Event::ItemTipAsked, &item);
}

void VipViewItem::onBtnOpenGift()
{
    const LangManager& texts = *LangManager::Instance();
    // Price and level are captured by value, so the answer to the dialog does not need the page to
    // be alive still.
    const auto buy = [price = m_price, level = m_level] { Vip::pay(price, [level] { PaymentCSHelper::CSBuyVipGift(level); }); };
    ModuleManager::Instance()->showTipsTradeModule(texts.getStr("gift"), texts.getStr("buy_gift"), std::to_string(m_price), buy, nullptr);
}

} // namespace varn
