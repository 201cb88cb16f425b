/*
 * Draws one cell of the building shop and acts on a tap. The cell keeps the number of its
 * ConfShopItem row and looks the row up again when needed. setData fills in what is fixed and
 * calls refresh for what changes: allowanceOf counts built and allowed buildings and words the
 * reason for a lock, stateOf turns that into a look, and show applies it if it is new. A tap works
 * the allowance out afresh, then buys, explains or, for a statue, leads to the factory's panel.
 */
#include "game/city/mainface/BuildingItem.h"

#include "engine/script/Binder.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfShopItem.h"
#include "game/config/ConfVIPPrivilege.h"
#include "game/config/ModuleId.h"
#include "game/model/ItemModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/PanelPictures.h"

#include <shared.pb.h>

namespace varn {

namespace {

constexpr float kExtraScale = 0.4f;

const MainCityModel& city() { return *MainCityModel::Instance(); }
const LangManager& texts() { return *LangManager::Instance(); }

// True for a building limited by the dock while the player has no dock to set the limit.
bool awaitsDock(int32_t type) { return city().getBuildingLimitType(type) == MainCityModel::kLimitedByDock && !city().getBelongData(type); }

// The headquarters' or the dock's level that allows one more, in words.
std::string whyNoMore(const ConfBuilding& building, int32_t allowed)
{
    const int32_t type = building.buildingType1;
    const bool bySea = city().getBuildingLimitType(type) == MainCityModel::kLimitedByDock;
    const BuildingData* limiting = city().getBelongData(type);
    const auto* row = limiting ? rowOf<ConfBuilding>(limiting->confid) : nullptr;
    // A limiting building that is missing or still under construction counts as level 0, so the
    // search for the next level starts from the bottom.
    const int32_t level = row && limiting->status != BuildingStatus::UnderConstruction ? row->level : 0;
    const int32_t next = bySea ? city().getNextDockLevel(type, level) : city().getNextMainCityLevel(type, level);
    // Must come before the test of next: without a dock the hint is to get one, at level 1 at
    // least, and not that the maximum is reached.
    if (awaitsDock(type)) return texts().getFormatStr("building_unlock_sea_more_tip", std::max(next, 1));
    // No later level allows more. The words then depend on whether this building has a further
    // level of its own.
    if (next < 1) return texts().getStr(rowOf<ConfBuilding>(building.nextLevelSn) ? "building_num_max" : "building_no_more_tip");
    // With none allowed so far the text speaks of unlocking, otherwise of the level that raises
    // the limit.
    if (allowed == 0) return texts().getFormatStr(bySea ? "building_unlock_sea_more_tip" : "building_unlock_more_tip", next);
    return texts().getFormatStr(bySea ? "building_sea_max_tip" : "building_max_tip", next);
}

// Both axes get the same scale, so the picture keeps its proportions.
Placing smallAt(const engine::Vec2& offset)
{
    Placing placing;
    placing.offset = offset;
    placing.scale = {kExtraScale, kExtraScale};
    return placing;
}

bool isStatue(const ConfShopItem& goods) { return goods.buildingType == BuildingType::Decoration; }
bool lacksVip(const ConfShopItem& goods) { return PlayerModel::Instance()->getHuman().viplevel() < goods.needVIPLevel; }

// Pairs the two nodes of a price with its kind and amount, so fill and refresh can walk the same
// list.
struct PriceSlot {
    const char *text, *icon;
    ResPair price;
};
// A price in diamonds takes the first slot.
std::array<PriceSlot, 3> pricesOf(const ConfShopItem& goods)
{
    // If buyCost1 is above zero, buyCost2 is not listed at all: costs of 50 and 200 give a first
    // slot of 50.
    const bool inDiamonds = goods.buyCost1 > 0;
    return {{{"txt_res", "img_res", {inDiamonds ? goods.buyResource1 : goods.buyResource2, inDiamonds ? goods.buyCost1 : goods.buyCost2}},
             {"txt_res_steel", "img_res_steel", {goods.buyResource3, goods.buyCost3}},
             {"txt_power", "img_power_2", {goods.buyResource4, goods.buyCost4}}}};
}

} // namespace

const BuildingItem::Look BuildingItem::kLocked{.tint = {255, 219, 219}, .outline = {143, 55, 55, 255}};
const BuildingItem::Look BuildingItem::kOffered{.outline = {0, 152, 184, 255}};

bool BuildingItem::init()
{
    if (!loadLayout("csd/mainface/main_menu_item.csb", {"node_content.size"})) return false;
    // Remembers how the layout draws the notice before anything recolours it. stateOf goes back to
    // this look for locks that are neither final nor a matter of an extra.
    if (const auto* reason = content().find<engine::Label>("panel_hide.txt_notice"))
        m_ownLook = {reason->textColor(), reason->color(), reason->outlineColor(), reason->outlineWidth()};
    content().tap("size", &BuildingItem::onBtn);
    content().click("btn_info", [this] {
        constexpr int kAboveAll = 99;
        // The node is looked up at each click, and a second click closes the description again.
        // The raised depth puts it above its siblings.
        engine::Node* description = content().node("node_desc");
        if (!description) return;
        description->setLocalZ(kAboveAll);
        description->setVisible(!description->isVisible());
    });
    content().click("node_desc.panel_close_self", &BuildingItem::hideDescription);
    return true;
}

// The cells come up one after the other.
void BuildingItem::setData(const int32_t& sn)
{
    constexpr float kSecondsApart = 0.06f;
    m_data = sn;
    // Hidden until its turn comes, with any description left open by the previous goods closed.
    setVisible(false);
    hideDescription();
    if (const auto* goods = rowOf<ConfShopItem>(m_data)) fill(*goods);
    refresh();

    const auto appear = [this](float) {
        setVisible(true);
        DisplayUtil::PlayNodeAnimationByName(m_pCSBNode, "fade_in", false);
    };
    // The delay grows with the cell's index: index 0 waits no time, index 3 waits 0.18 seconds.
    scheduleOnce(appear, static_cast<float>(m_nIndex) * kSecondsApart, "playShowEffect");
}

void BuildingItem::fill(const ConfShopItem& goods)
{
    const PanelPart cell = content();
    // Emptied first, because refresh writes txt_num only when something is allowed and the old
    // count would remain.
    for (const char* empty : {"txt_desc", "txt_extraadd", "txt_num"}) cell.plain(empty, "");
    cell.fitted("txt_name", goods.name);
    cell.plain("txt_time", buildTimeText(goods.buildTime));
    for (const auto& [text, icon, price] : pricesOf(goods)) {
        cell.visible(text, price.amount > 0);
        cell.visible(icon, price.amount > 0);
        // An unused slot is hidden together with its icon and needs no text.
        if (price.amount <= 0) continue;
        cell.plain(text, std::to_string(price.amount));
        MainCityModel::setupResIcon(cell.node(), icon, price.type);
    }
    // buildingID points into one of two tables, depending on the goods, so at most one of these
    // two rows is found.
    const auto* statue = isStatue(goods) ? rowOf<ConfDeco>(goods.buildingID) : nullptr;
    const auto* building = isStatue(goods) ? nullptr : rowOf<ConfBuilding>(goods.buildingID);
    engine::Node* photo = cell.node("img_photo");
    if (statue) placeActor(photo, statue->buildingCsdImage, smallAt({0, -40}));
    else if (building) placeActor(photo, building->buildingCsdImage, goods.shopType == kExtraPage ? smallAt({}) : Placing(goods));
    else clearPlace(photo);
    if (statue || building) cell.plain("node_desc.txt_desc", statue ? goods.Info2 : building->infoDesc);
    // The new goods may have the same state as the old ones; forgetting makes refresh apply it to
    // the nodes just filled.
    m_state.forget();
}

// Amounts and covers. The rest may be the scripts' by now.
void BuildingItem::refresh()
{
    const auto* goods = rowOf<ConfShopItem>(m_data);
    if (!goods) return;
    // Runs on each refresh, since what the player can afford changes without the goods changing.
    for (const auto& [text, icon, price] : pricesOf(*goods))
        if (price.amount > 0) content().color(text, amountColor(PlayerModel::Instance()->isCurrencyEnough(price.type, price.amount)));
    const Allowance allowance = allowanceOf(*goods);
    if (allowance.allowed > 0) content().format("txt_num", "building_already_build_num", allowance.built, allowance.allowed);
    if (const State state = stateOf(*goods, allowance); m_state.becomes(state)) show(*goods, state);
}

BuildingItem::Allowance BuildingItem::allowanceOf(const ConfShopItem& goods)
{
    const auto* building = isStatue(goods) ? nullptr : rowOf<ConfBuilding>(goods.buildingID);
    if (!building) return {};
    const int32_t type = building->buildingType1, extras = city().getBuildingExtaNum(type);
    // Extras are allowed by items in the bag. One extra built and two items give 1 of 3; without
    // items it is 1 of 1 and locked, or 0 of 0 with the reason from the goods.
    if (goods.shopType == kExtraPage) {
        const int32_t permits = ItemModel::Instance()->getSeparItemnumBySnId(goods.needItemId);
        if (permits > 0) return {extras, extras + permits, {}};
        return {extras, extras, extras > 0 ? texts().getStr("building_num_max") : goods.Info1};
    }
    // The limit never falls below what stands already. With 3 built and 2 allowed it reads 3 of 3
    // and is locked; with 2 built, a limit of 2 and one extra it is 2 of 3 and open.
    const int32_t built = city().getBuildingNum(type), allowed = std::max(built, city().getBuildingMaxNum(type) + extras);
    if (built < allowed) return {built, allowed, {}};
    return {built, allowed, whyNoMore(*building, allowed)};
}

BuildingItem::State BuildingItem::stateOf(const ConfShopItem& goods, const Allowance& allowance) const
{
    const bool isExtra = goods.shopType == kExtraPage, isUsedUp = allowance.allowed > 0;
    // A statue carries a notice in both cases, and only its colours tell whether the VIP level is
    // missing.
    if (isStatue(goods) && rowOf<ConfDeco>(goods.buildingID))
        return {.look = lacksVip(goods) ? &kLocked : &kOffered, .reason = goods.Info1, .offered = false};
    if (!allowance.lock) return {.counted = allowance.allowed > 0};
    // A plain building with none allowed yet keeps the layout's look under a dark cover, and one
    // at its limit gets the locked look and its count. An extra without items or buildings is
    // locked in look but not dark.
    return {
        .look = isExtra || isUsedUp ? &kLocked : &m_ownLook,
        .reason = *allowance.lock,
        .counted = isUsedUp,
        .offered = !isExtra && awaitsDock(goods.buildingType),
        .dark = !isExtra || isUsedUp, // what the player has had no item for yet is on offer
    };
}

void BuildingItem::show(const ConfShopItem& goods, const State& state)
{
    const PanelPart cell = content();
    cell.visible("txt_num", state.counted);
    for (const char* time : {"img_time", "txt_time"}) cell.visible(time, state.offered);
    // A price in diamonds stays.
    for (const char* price : {"txt_res", "img_res"}) cell.visible(price, goods.buyCost1 > 0 || (state.offered && goods.buyCost2 > 0));
    cell.visible("bg_cover", state.dark);
    // Over the picture, whatever depths the layout uses.
    if (engine::Node* cover = cell.node("bg_cover")) cover->setLocalZ(static_cast<int>(cover->parent()->childCount()));
    cell.visible("panel_hide", state.look);
    auto* words = state.look ? cell.find<engine::Label>("panel_hide.txt_notice") : nullptr;
    // Without a look the notice is hidden and its old words and colours can stay. With one, all of
    // them are set, as the label may still have those of another state.
    if (!words) return;
    cell.plain("panel_hide.txt_notice", state.reason);
    words->setTextColor(state.look->letters);
    words->setColor(state.look->tint);
    words->enableOutline(state.look->outline, state.look->outlineWidth);
}

std::string BuildingItem::buildTimeText(int32_t seconds)
{
    constexpr int32_t kMinute = 60, kHour = 3600, kDay = 86400;
    if (seconds <= 0) return texts().getStr("tips_complete");
    if (seconds < kMinute) return texts().getFormatStr("time_format_second", seconds);
    // Each unit takes what the larger one leaves, units of zero are dropped, and seconds beyond
    // full minutes are not shown. 93784 seconds give 1 day, 2 hours and 3 minutes; 86460 give 1
    // day and 1 minute.
    const std::pair<const char*, int32_t> units[] = {
        {"time_format_day", seconds / kDay},
        {"time_format_hour", seconds % kDay / kHour},
        {"time_format_minute", seconds % kHour / kMinute}};
    std::string text;
    for (const auto& [key, count] : units)
        if (count > 0) text += texts().getFormatStr(key, count);
    return text;
}

void BuildingItem::onBtn()
{
    const auto* goods = rowOf<ConfShopItem>(m_data);
    if (!goods) return;
    DisplayUtil::PlayNodeAnimationByName(m_pCSBNode, "click", false);
    if (isStatue(*goods)) return chooseStatue(*goods);
    if (!rowOf<ConfBuilding>(goods->buildingID)) return;
    // Counted anew rather than taken from the last refresh, so the tap goes by the present
    // numbers. An extra with nothing allowed gets its own message, other locks the reason itself.
    const Allowance allowance = allowanceOf(*goods);
    if (!allowance.lock) city().buyBuilding(goods);
    else if (goods->shopType == kExtraPage && allowance.allowed == 0) notify("extra_noitem");
    else notifyPlain(*allowance.lock);
}

// Statues are cast in the titanium factory.
void BuildingItem::chooseStatue(const ConfShopItem& goods)
{
    // The VIP level is checked before the factory, so a player who lacks both hears of the level
    // first. If the level has no config row, the name is made up from the number, such as "VIP3".
    if (lacksVip(goods)) {
        const auto* vip = rowOf<ConfVIPPrivilege>(goods.needVIPLevel);
        return notify("extra_viplimit", vip ? vip->vipName : "VIP" + std::to_string(goods.needVIPLevel));
    }
    if (!dynamic_cast<TitaniumData*>(city().getBuildingDataByType(BuildingType::Titanium))) return notify("no_have_spar_refining_tips");
    // The building list is closed first, if the main face is there, and the statue panel opens
    // either way.
    if (MainFaceModule* face = MainFaceModule::shown()) face->showBuildingModule(false);
    ModuleManager::Instance()->showModule(ModuleId::StatueBuild);
}

// Scripts reach the class under this name, and the root of its layout through getCSBNode, so
// renaming either breaks them.
static const auto binding =
    engine::ScriptClass<BuildingItem>("varnmanual", "varn.BuildingItem")
        .base<engine::Layer>()
        .fn<[](BuildingItem& self) { return self.root().node(); }>("getCSBNode");

} // namespace varn
