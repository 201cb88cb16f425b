/*
 * Shows the menu of a resource site on the world map and carries out its buttons. showByType()
 * picks the kind from the city, makes and fills the layout, lets the scripts add to it, then sets
 * the price and the position. Buttons act on place(), the site set last, and close the panel
 * afterwards. A site that has been collected shares its layout with one still resting, so the
 * filling has to restore what the finished state changed.
 */
#include "game/world/menus/WorldResCityMenuUi.h"

#include "game/config/ConfConstants.h"
#include "game/config/ConfDropConfig.h"
#include "game/config/ConfFortress.h"
#include "game/config/ConfFortressResource.h"
#include "game/config/ConfItem.h"
#include "game/config/ConfMissionNpc.h"
#include "game/config/ConfPveReward.h"
#include "game/core/audio/AudioManager.h"
#include "game/model/CurrencyModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/panels/ItemUtil.h"
#include "game/panels/FightChecks.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/menus/PlaceDeeds.h"

#include <world.pb.h>

namespace varn {

namespace {

// By kind; the collected site has the menu of the resting one.
constexpr const char* kLayouts[] = {
    "csd/world/world_city_menu_res_detail.csb",
    "csd/world/world_city_menu_res_other.csb",
    "csd/world/world_city_menu_res_my.csb",
    "csd/world/world_city_menu_res_collect.csb",
    "csd/world/world_city_menu_res_collect_detail.csb",
    nullptr,
    "csd/world/world_city_menu_res_collect_hard.csb",
};

// Holds for the reward rows as well as the drop nodes, which are both numbered from 1 to 4.
constexpr int kSlots = 4;
// The row of ConfConstants with the price of new attempts.
constexpr int32_t kResetConstant = 123;

// menu() and getMenuByType() both go through this, so that one made menu is found under either
// kind. The table has no layout of its own for Collected.
ResMenuType layoutKindOf(ResMenuType kind) { return kind == ResMenuType::Collected ? ResMenuType::CollectDetail : kind; }

void showOutput(const PanelPart& content, const char* path)
{
    // Without a row for the headquarters level, the text stays as it is.
    if (const auto* row = rowOf<ConfFortressResource>(MainCityModel::Instance()->getHeadquartersLevel()))
        content.format(path, "world_res_per_hour", row->resourcePerHour);
}

// What it brings its holder is the scripts' to say.
void showHeldLand(const PanelPart& content, const WorldCityUi& city)
{
    if (const ConfFortress* row = city.getConfData()) MainCityModel::setupResIcon(content.node(), "node_res_1.img_res", row->resourceType);
    content.format("node_res_1.txt_res", "world_res_per_hour", 0);
}

// Reached when the rest runs out while the menu is open, or at once for a site that is already
// collected. fillCollectDetail() undoes the title and the button the next time.
void showCollected(const PanelPart& content)
{
    content.text("txt_title_1", "world_res_collected");
    content.text("txt_time", "world_res_finish");
    content.visible("btn_cd", false);
}

void showDrop(const PanelPart& content, int slot, const ConfItem* item, int32_t count)
{
    const std::string path = engine::format("node_item.node_%d", slot);
    content.visible(path, true);
    content.plain(path + ".txt_count", std::to_string(count));
    if (item) content.image(path + ".icon_item", ItemUtil::pictureOf(*item));
}

} // namespace

engine::Node* WorldResCityMenuUi::getMenuByType(int32_t kind) const
{
    // Takes the scripts' number and gives null for a menu that has not been made.
    return madeMenu(static_cast<int>(layoutKindOf(static_cast<ResMenuType>(kind))));
}

engine::Node* WorldResCityMenuUi::getMenu() const { return madeMenu(static_cast<int>(ResMenuType::Collect)); }

engine::Node* WorldResCityMenuUi::menu(ResMenuType kind)
{
    // The layout's number may differ from the kind, but the buttons are wired by the kind that was
    // asked for; wire() therefore treats Collected like CollectDetail.
    const auto number = static_cast<int>(layoutKindOf(kind));
    return makeMenu(number, kLayouts[number], [&](const PanelPart& content) { wire(kind, content); });
}

void WorldResCityMenuUi::wire(ResMenuType kind, const PanelPart& content)
{
    using Menus = WorldResCityMenuUi;
    switch (kind) {
    case ResMenuType::Collect:
        content.click("btn_spy", &Menus::onBtnSpy);
        // This kind goes through the super weapon check first, whereas the land kinds below call
        // collectEvent() directly.
        content.click("node_attack.btn_attack", &Menus::onBtnCollect, isFightPrepared);
        break;
    case ResMenuType::CollectDetail:
    case ResMenuType::Collected:
        content.click("btn_cd", &Menus::onBtnCollectCd, MsgId::CSFinishFortressTime, [this] { return placeId(); });
        // Saves the title that the layout came with, before showCollected() can overwrite it.
        DisplayUtil::getTextFieldText(content.node(), "txt_title_1", m_collectingTitle);
        break;
    case ResMenuType::OwnLand: content.click("btn_spy", &Menus::onBtnEnterMyRes); break;
    case ResMenuType::LimitedPoint:
        content.click("node_reset.btn_reset", &Menus::onBtnReset, MsgId::CSResetFortressRefreshCount, [this] { return placeId(); });
        // A limited point has the reset button and also the scout and attack buttons of the land
        // kinds.
        [[fallthrough]];
    case ResMenuType::LandDetail:
    case ResMenuType::OtherLand:
        content.click("btn_spy", &Menus::onBtnSpy);
        content.click("node_attack.btn_attack", &Menus::collectEvent, isFightPrepared);
        break;
    }
}

void WorldResCityMenuUi::sendLuaViewUpdate(int32_t kind)
{
    const std::string name = "sendLuaViewUpdate";
    if (const engine::ScriptFunction function = luaFunction(name)) function(name, std::to_string(kind));
}

// ---- Filling

void WorldResCityMenuUi::showByType(WorldCityUi* city, const engine::Vec2& position)
{
    if (!city) return;
    // The scripts are called below and may release the panel, so it is held until the end.
    const engine::RefPtr<Object> held = this;
    const ResMenuType kind = city->getResMenuType();
    const auto* garrison = rowOf<ConfMissionNpc>(city->getFortressData()->npcid());
    // The callback looks up the city when it runs, and the kind is worked out again, so a site
    // that has changed gets its new menu.
    setCity(city, [this, position] { showByType(this->city(), position); });
    hideAll();
    if (Node* layout = menu(kind)) fill(kind, layout, *city);
    // The scripts hear the true kind, Collected included, although its layout is that of
    // CollectDetail.
    sendLuaViewUpdate(static_cast<int32_t>(kind));
    if (Node* layout = getMenuByType(static_cast<int32_t>(kind))) {
        const PanelPart content = contentOf(layout);
        // Written after the scripts have run, so this price stands. It comes from the garrison's
        // row and is 0 without one; layouts without the attack block are skipped.
        if (content.optional("node_attack")) showCost(content, "node_attack.txt_res", garrison ? garrison->attackCost : 0);
        placeMenu(layout, position);
    }
    show();
}

void WorldResCityMenuUi::fill(ResMenuType kind, Node* menu, WorldCityUi& city)
{
    const PanelPart content = contentOf(menu);
    const msg::DWorldPlayer& holder = city.getFortressData()->player();
    switch (kind) {
    case ResMenuType::LandDetail:
        MainCityModel::setupResIcon(content.node(), "icon_res", CurrencyType::Oil);
        showOutput(content, "node_res_1.txt_res");
        break;
    case ResMenuType::OtherLand:
        content.fitted("txt_name", holder.name());
        content.format("txt_level", "common_lv_format", holder.level());
        showHeldLand(content, city);
        break;
    case ResMenuType::OwnLand: showHeldLand(content, city); break;
    case ResMenuType::Collect: fillCollect(menu, city); break;
    case ResMenuType::CollectDetail: fillCollectDetail(content, city.collectTimeLeft()); break;
    // A rest of 0 leads to the finished state through the same path as a countdown that ends.
    case ResMenuType::Collected: fillCollectDetail(content, 0); break;
    case ResMenuType::LimitedPoint: updateCollectHardView(&city, menu); break;
    }
}

void WorldResCityMenuUi::fillCollect(Node* menu, const WorldCityUi& city)
{
    constexpr std::pair<int32_t, int32_t ConfPveReward::*> kRewards[] = {
        {CurrencyType::Oil, &ConfPveReward::petroleumResource},
        {CurrencyType::Gold, &ConfPveReward::goldResource},
        {CurrencyType::Steel, &ConfPveReward::steelResource},
        {CurrencyType::Crystal, &ConfPveReward::crystalResource}};
    const PanelPart content = contentOf(menu);
    // The garrison's number also finds the reward row, so name and rewards belong to the same
    // opponent.
    const int32_t npc = city.getFortressData()->npcid();
    if (const auto* garrison = rowOf<ConfMissionNpc>(npc)) content.fitted("txt_player_name", garrison->name);
    else if (city.getConfData()) content.fitted("txt_player_name", city.getConfData()->name);

    // The slot moves on only for amounts above 0, which leaves no gaps. Oil 500, gold 0 and steel
    // 200 fill slots 1 and 2, and the loop at the end hides 3 and 4. Four currencies cannot outrun
    // the four slots; a fifth would need another node. Without a reward row, all four are hidden.
    int slot = 1;
    if (const auto* reward = rowOf<ConfPveReward>(npc))
        for (const auto& [currency, amount] : kRewards)
            if (reward->*amount > 0) updateResNode(menu, slot++, currency, reward->*amount);
    for (; slot <= kSlots; ++slot) content.visible(engine::format("node_res_%d", slot), false);
}

void WorldResCityMenuUi::fillCollectDetail(const PanelPart& content, int64_t restingFor)
{
    MainCityModel::setupResIcon(content.node(), "icon_res", CurrencyType::Oil);
    showOutput(content, "txt_product");
    // Title and button are put back before the countdown starts, since the shared layout may still
    // show the finished state.
    content.plain("txt_title_1", m_collectingTitle);
    content.visible("btn_cd", true);
    runCountdown(content.node("txt_time"), restingFor, {.over = [content] { showCollected(content); }});
}

void WorldResCityMenuUi::updateCollectHardView(WorldCityUi* city, Node* menu)
{
    if (!city || !menu || !city->isFortrssDataSet()) return;
    const PanelPart content = contentOf(menu);
    const msg::DFortress& record = *city->getFortressData();
    // Exactly one of the two blocks is visible: with a count of 0 the reset is offered, from 1 on
    // the attack.
    content.visible("node_reset", record.count() < 1);
    content.visible("node_attack", record.count() >= 1);
    if (const auto* price = rowOf<ConfConstants>(kResetConstant)) content.plain("node_reset.txt_res", price->value);
    // A negative number of resets is shown as 0.
    content.format("node_reset.txt_tips", "world_res_hard_reset_times", std::max(0, record.refreshcount()));
    // Slots are hidden first, because a menu that is used again may show more drops than this site
    // has.
    for (int slot = 1; slot <= kSlots; ++slot) content.visible(engine::format("node_item.node_%d", slot), false);

    const ConfFortress* row = city->getConfData();
    if (!row) return;
    content.fitted("txt_player_name", row->name);
    // The blueprint takes slot 1 with a count of 1. Rows whose type matches the site's dropId and
    // whose item exists then fill slots 2 to 4 in table order; after three of them, further
    // matches are passed over.
    int slot = 1;
    showDrop(content, slot, rowOf<ConfItem>(row->dropBlueprintId), 1);
    for (const auto& [sn, drop] : ConfDropConfig::m_rows) {
        const ConfItem* item = drop.dropType == row->dropId ? rowOf<ConfItem>(drop.itemId) : nullptr;
        if (item && slot < kSlots) showDrop(content, ++slot, item, drop.dropNumH);
    }
}

void WorldResCityMenuUi::updateResNode(Node* menu, int index, int32_t currency, int64_t amount)
{
    showResourceRow(menu, index, currency, std::to_string(amount));
}

// ---- Buttons

void WorldResCityMenuUi::onBtnSpy()
{
    // The place is used before remove(), as in the other buttons here.
    PlaceDeeds::scout(place(), SearchType::Plain);
    remove();
    AudioManager::playOnSpy();
}

void WorldResCityMenuUi::onBtnAttack(int32_t kind)
{
    // The attack type is set before the attack is started. The panel closes even when the army
    // check fails.
    if (checkArmy()) {
        WorldModel::Instance()->setAttackType(kind);
        PlaceDeeds::attack(place(), false);
    }
    remove();
}

void WorldResCityMenuUi::onBtnCollect()
{
    // The follow-up is collectEvent(), which the scripts can also call by name.
    confirmSuperWeapon(forThisPlace([this] { collectEvent(); }));
}

void WorldResCityMenuUi::collectEvent() { onBtnAttack(AttackType::Plain); }

void WorldResCityMenuUi::onBtnEnterMyRes()
{
    if (place()) {
        // The journey is begun before the request to enter, and neither happens without a place.
        WorldModel::Instance()->journey().begin();
        WorldModel::Instance()->enterFortress(place()->getFortressData()->id());
    }
    remove();
}

void WorldResCityMenuUi::onBtnReset()
{
    if (place()) WorldCSHelper::CSResetFortressRefreshCount(place()->getFortressData()->id());
    remove();
}

void WorldResCityMenuUi::onBtnCollectCd()
{
    // Keeps the panel alive through the calls that open the question, up to remove() at the end.
    const engine::RefPtr<Object> held = this;
    if (place())
        closeAfter(
            &WorldModel::Times::collect,
            askSpend("tips_speedup", "tips_speedup_world_res",
                     CurrencyModel::Instance()->convertDiamond(CurrencyType::WorldCooldown, begunSeconds(place()->collectTimeLeft())),
                     [id = place()->getFortressData()->id()] { WorldCSHelper::CSFinishFortressTime(id); }));
    remove();
}

// ---- Scripts

using Menus = WorldResCityMenuUi;

// Registers the class as a side effect of initialising this static. The names are what scripts
// call, so they have to stay stable; sendLuaViewUpdate() is offered too, which lets scripts ask
// for their own update.
static const auto binding =
    withLuaFunctions(engine::ScriptClass<Menus>("varnworld", "varn.WorldResCityMenuUi"))
        .base<BaseUIModule>()
        .constructor()
        .fn<[] { return Menus::create(); }>("create")
        .fn<&Menus::collectEvent>("collectEvent")
        .fn<&Menus::getMenu>("getMenu")
        .fn<&Menus::getMenuByType>("getMenuByType")
        .fn<[](Menus& self, std::optional<engine::Node*>, std::optional<int>) { self.onTouch(); }>("onTouch")
        .fn<&Menus::sendLuaViewUpdate>("sendLuaViewUpdate")
        .fn<&Menus::showByType>("showByType")
        .fn<&Menus::updateCollectHardView>("updateCollectHardView")
        .fn<&Menus::updateResNode>("updateResNode");

} // namespace varn
