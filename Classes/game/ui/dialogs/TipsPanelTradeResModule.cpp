/*
 * Lists resources or items in up to four slots and decides what the yes button leads to. The
 * setters fill the slots and, in the priced dialog, set the price line and the state of the
 * button. A yes click first checks the diamonds: if they fall short, it offers the charge panel
 * and closes without the callback. Otherwise it goes on to the shared answer of DialogModule. The
 * second dialog has no price and looks only for diamonds on its list.
 */
#include "game/ui/dialogs/TipsPanelTradeResModule.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "game/model/CurrencyModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

namespace varn {

MODULE(TipsPanelTradeResModule, ModuleId::TradeResDialog)
MODULE(TipsPanelResAskModule, ModuleId::ResAskDialog)

namespace {

constexpr int kSlots = 4;

struct Slot {
    std::string amount, icon;
};

// Turns resources into ready texts and picture names, so that fillSlots can serve resources and
// items alike.
std::vector<Slot> slotsOf(const std::vector<ResPair>& pairs)
{
    std::vector<Slot> slots;
    for (const ResPair& pair : pairs)
        slots.push_back({MainCityModel::getKNumStr(pair.amount), TipsPanelTradeResModule::getResIcon(pair.type)});
    return slots;
}

// Side by side around the middle, `width` points each. False when the layout lacks one.
bool fillSlots(const PanelPart& root, const std::vector<Slot>& slots, float width, const char* dialog)
{
    // Entries after the fourth are not drawn, though onYesClick still goes through the whole list.
    const int shown = std::min<int>(kSlots, static_cast<int>(slots.size()));
    for (int i = 0; i < kSlots; ++i) {
        const std::string path = engine::format("node_res_%d", i + 1);
        const PanelPart slot = root.part(path);
        if (!slot.node()) {
            engine::log("[%s] %s not found", dialog, path);
            return false;
        }
        slot.node()->setVisible(i < shown);
        // Each x is the left edge of a slot, and the row is centred on 550. Three slots of 120
        // stand at 370, 490 and 610 and end at 730.
        slot.node()->setPositionX(550 - width / 2 * static_cast<float>(shown) + width * static_cast<float>(i));
        // Hidden slots may have no entry in the list, so nothing may be read for them.
        if (i >= shown) continue;
        slot.plain("txt_res", slots[i].amount);
        slot.image("img_res", slots[i].icon);
    }
    return true;
}

} // namespace

// ---- With a price

PANEL(TipsPanelTradeResModule, "csd/common/TipsPanelTradeRes.csb")
{
    root.text("txt_title", "tip_title");
    root.click("btn_yes", &DialogModule::onYesClick);
    root.click("btn_close", &DialogModule::onNoClick);
    bindConsume();
}

std::string TipsPanelTradeResModule::getResIcon(int32_t currency) { return currencyIcon(currency); }
std::string TipsPanelTradeResModule::getItemIcon(int32_t item) { return itemIcon(item); }

void TipsPanelTradeResModule::setResData(ResPairs pairs)
{
    m_pairs = std::move(pairs);
    if (!fillSlots(root(), slotsOf(m_pairs), 120, "TipsPanelTradeResModule")) return;
    m_price = CurrencyModel::Instance()->buyResDiamond(m_pairs);
    showPrice(engine::format("%d", m_price), true, true);
}

bool TipsPanelTradeResModule::setItemPairs(const ItemPairs& items)
{
    // Items have no price in diamonds. With the price at 0 and no resource pairs left from an
    // earlier use, onYesClick goes straight to the answer.
    m_price = 0;
    m_pairs.clear();
    std::vector<Slot> slots;
    for (const ItemPair& item : items) slots.push_back({engine::format("%d", item.count), getItemIcon(item.sn)});
    return fillSlots(root(), slots, 120, "TipsPanelTradeResModule");
}

void TipsPanelTradeResModule::setTitle(Text title) { root().fitted("txt_tip", title); }
void TipsPanelTradeResModule::setYesLabel(Text label) { root().plainTitle("btn_yes", label); }

void TipsPanelTradeResModule::setTitleAndItems(Text title, const ItemPairs& items)
{
    setTitle(title);
    if (setItemPairs(items)) showPrice({}, false, true);
}

void TipsPanelTradeResModule::setItemData(const ItemPairs& items)
{
    setTitle(LangManager::Instance()->getStr("statue_retrieve_tip"));
    if (!setItemPairs(items)) return;
    showPrice({}, false, false);
    // Has to come after showPrice, which stops all timers and disables the button.
    startCountdown();
}

void TipsPanelTradeResModule::showPrice(Text price, bool picture, bool enabled)
{
    // A countdown left from setItemData would write over the new price and enable the button in
    // its own time.
    unscheduleAll();
    root().plain("txt_res", price);
    root().visible("img_res", picture);
    root().enabled("btn_yes", enabled);
}

// 3, 2, 1, 0, and then what the button does.
void TipsPanelTradeResModule::startCountdown()
{
    constexpr int kFrom = 3;
    // The count lives in the closure, so each start begins again at 3.
    const auto tick = [this, left = kFrom](float) mutable {
        const bool over = left < 0;
        root().plain("txt_res", over ? LangManager::Instance()->getStr("statue_retrieve") : engine::format("  %d", left));
        if (engine::Node* text = getContentNode("txt_res")) text->setPositionX(over ? 570 : 560);
        if (over) root().enabled("btn_yes", true);
        --left;
    };
    // The button is enabled on the fifth run, when the count has gone 3, 2, 1, 0, -1. The repeat
    // argument of 4 stands for the runs after the first.
    schedule(tick, "yesBtn", 1.2f, kFrom + 1, 0.5f);
}

void TipsPanelTradeResModule::onYesClick(engine::Widget* button)
{
    const PlayerModel& player = *PlayerModel::Instance();
    // Diamonds can be on the list themselves, as something to be paid. These are checked one entry
    // at a time, apart from the price of the missing resources.
    for (const ResPair& pair : m_pairs)
        if (pair.type == CurrencyType::Diamond && !player.isCurrencyEnough(pair.type, pair.amount)) {
            offerCharge();
            remove();
            return;
        }
    // With a price of 50 and 30 diamonds, the charge panel is offered and nothing is exchanged.
    if (m_price > 0 && player.getResByType(CurrencyType::Diamond) < m_price) {
        offerCharge([] {
            const BaseUIModule* face = ModuleManager::Instance()->getModule(ModuleId::MainFace);
            if (face && face->isVisible()) leaveOnlyCharge();
        });
        remove();
        return;
    }
    // One request goes out for each resource, before the callback runs, so that the purchase is
    // sent ahead of whatever the callback sends.
    if (m_exchange)
        for (const ResPair& pair : m_pairs) BuildingCSHelper::CSExchangeResources(pair.type, pair.amount, 0);
    TipsPanelTradeModule::onYesClick(button);
}

// ---- Without one

PANEL(TipsPanelResAskModule, "csd/common/TipsPanelTradeResRunaway.csb")
{
    content.text("txt_title_1", "tip_title");
    content.text("txt_title", "escape_condition");
    root.click("btn_yes", &DialogModule::onYesClick);
    root.click("btn_no", &DialogModule::onNoClick);
    content.click("btn_close", &DialogModule::onNoClick);
}

void TipsPanelResAskModule::setResData(const std::vector<ResPair>& pairs)
{
    m_pairs = pairs;
    // Two slots of 160 stand at 390 and 550.
    fillSlots(root(), slotsOf(pairs), 160, "TipsPanelResAskModule");
}

void TipsPanelResAskModule::onYesClick(engine::Widget* button)
{
    const auto diamonds = [](const ResPair& pair) { return pair.type == CurrencyType::Diamond; };
    // Without diamonds on the list this is an ordinary yes. With them the callback doesn't run,
    // however many the player owns.
    if (std::none_of(m_pairs.begin(), m_pairs.end(), diamonds)) return TipsPanelTradeModule::onYesClick(button);
    offerCharge();
    remove();
}

} // namespace varn
