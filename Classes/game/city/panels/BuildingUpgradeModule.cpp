/*
 * Offers the upgrade of one building, or of a row of walls at once, and shows its price, its
 * properties and what the next level unlocks. The choice is kept as an Order of ids and the row
 * they share; setOrder draws everything from it, and news from the model leads back there. What
 * stands in the way is worked out as an Offer, which decides whether the buttons show. A button
 * copies the order into its callback, since dialogs may outlive the panel, and the order is
 * checked against the city again before a request goes out.
 */
#include "game/city/panels/BuildingUpgradeModule.h"

#include "engine/script/Binder.h"
#include "game/animation/ActorAnimation.h"
#include "game/city/CityEvents.h"
#include "game/city/panels/UnlockView.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSkill.h"
#include "game/config/ModuleId.h"
#include "game/core/audio/AudioManager.h"
#include "game/model/CurrencyModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/ToBuy.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelPictures.h"

#include <city.pb.h>

namespace varn {

namespace {

using Order = BuildingUpgradeModule::Order;

constexpr const char* kProperties = "panel.scroll.node_BuildingProperty";
constexpr const char* kUnlocksTitle = "node_BuildingUnlockList.txt_title";

MainCityModel& city() { return *MainCityModel::Instance(); }
const PlayerModel& player() { return *PlayerModel::Instance(); }

int64_t diamondsFor(const Order& order, const ConfBuilding& row)
{
    // The price is for one building and is multiplied in 64 bits, so a long row of walls cannot
    // overflow it: 20 walls at 300 cost 6000.
    return int64_t{CurrencyModel::Instance()->completeBuildingDiamond(&row)} * order.count();
}

// The tutorial wants the player's name before the radar's first upgrade.
bool waitsForName(const ConfBuilding& row)
{
    return row.buildingType1 == BuildingType::Radar && row.level == 1 && !player().getHuman().haschangedname() && Tutorial::hasStarted() &&
           !GuideModel::Instance()->isFinished(GuideModel::StepOfRoleName);
}

// What adds to the grid may always be raised. Else the player is told.
bool gridBears(const ConfBuilding& row)
{
    constexpr int32_t kGenerator = 34, kGreatGenerator = 35;
    if (row.buildingType1 == kGenerator || row.buildingType1 == kGreatGenerator ||
        player().checkBuildingResEnough(&row, CurrencyType::Load))
        return true;
    notify("tips_power_not_enough");
    return false;
}

// While a dialog waited, the server may have raised or removed one of them: then the price was that of another level.
bool stillHolds(const Order& order)
{
    // One changed member is enough to drop the whole order, as its price was reckoned for the same
    // row throughout.
    return std::ranges::all_of(order.ids, [&](int64_t id) {
        const BuildingData* building = city().getBuildingDataById(id);
        return building && building->confid == order.sn;
    });
}

void send(const Order& order)
{
    const auto* row = rowOf<ConfBuilding>(order.sn);
    if (!row || !stillHolds(order)) return;
    const std::vector<ResPair> missing = toBuy(player().getNotEnoughRes(row, order.count()));
    // With nothing missing the request goes out directly. Otherwise the player is first offered to
    // buy what is short, and the exchange request carries the upgrade with it.
    if (missing.empty())
        return order.walls ? BuildingCSHelper::CSUpgradeWalls(order.ids, 0) : BuildingCSHelper::CSUpgradeBuilding(order.ids[0], 0);
    const auto exchange = [order] {
        // The offer to buy is another wait, so the check made at the top of send has to be
        // repeated.
        if (!stillHolds(order)) return;
        if (order.walls) ResourceCSHelper::CSExchangeFunc(PaidFunction::UpgradeWalls, order.ids);
        else ResourceCSHelper::CSExchangeFunc(PaidFunction::UpgradeBuilding, {order.ids[0], 0});
    };
    ModuleManager::Instance()->showTipsTradeResModule(missing, exchange, nullptr, false);
}

void sendAtOnce(const Order& order)
{
    // No resources are compared here, unlike in send: this way is paid for in diamonds, to which
    // the player has agreed in the dialog.
    if (!stillHolds(order)) return;
    if (order.walls) BuildingCSHelper::CSCompleteUpgradeWalls(order.ids, 0);
    else BuildingCSHelper::CSCompleteUpgradeBuilding(order.ids[0], 0);
}

bool needsDock(const ConfBuilding& row) { return city().getBuildingLimitType(row.buildingType1) == MainCityModel::kLimitedByDock; }
// The level needed comes from a different column for what the dock limits. offerOf compares with
// it and showOffer prints it, so both must take it from here.
int32_t neededLevel(const ConfBuilding& row) { return needsDock(row) ? row.seaDockLevel : row.townHallLevel; }

bool hasBuilderAt(int64_t id)
{
    return std::ranges::any_of(city().getWorkerQueue(), [id](const auto& entry) {
        // A worker may keep the id of its last building when idle, so the id alone does not show
        // that work is going on.
        return entry.second->buildingid() == id && entry.second->status() != BuildingStatus::Idle;
    });
}

} // namespace

bool BuildingUnlockItem::init()
{
    m_fHeight = 120; // of a layout that does not say
    if (!loadLayout("csd/common/BuildingUnlockItem.csb", {"bg"})) return false;
    root().visible("img_selected", false);
    // The frame lies in the item as a mark only and has to let touches through.
    DisplayUtil::setSwallowTouches(m_pCSBNode, "img_selected", false);
    // The panel is looked up at the tap, so the item needs no pointer to it and does nothing once
    // it has gone.
    root().tap("btn_1", [this] {
        if (auto* panel = ModuleManager::Instance()->get<BuildingUpgradeModule>(ModuleId::BuildingUpgrade))
            panel->showUnlockedBuilding(m_data.buildingType);
    });
    return true;
}

void BuildingUnlockItem::setData(const LimitGain& gain)
{
    m_data = gain;
    if (const ConfBuilding* row = firstLevelOf(gain.buildingType))
        root().image("img_icon", "building_icon_" + row->buildingCsdImage + ".png");
    root().plain("txt_num", std::to_string(gain.count));
}

MODULE(BuildingUpgradeModule, ModuleId::BuildingUpgrade)
PANEL(BuildingUpgradeModule, "csd/panel/building_upgrade.csb")
{
    constexpr int kGainsARow = 20;
    bindCloseButtons();
    bg.click("node_content.btn_back", [] { AudioManager::playConfirmBtn(); });
    // Both buttons share this test, which holds while a request for one of the ordered buildings
    // is still under way, so that a second tap does not order twice.
    const auto isOrdered = [this] {
        return std::ranges::any_of(m_order.ids, [](int64_t id) { return isUnderWay(MsgId::CSUpgradeBuilding, id); });
    };
    // The names mislead: btn_no starts the upgrade that takes time, and btn_yes completes it at
    // once for diamonds.
    content.click("node_BuildingUpgradeBtn.btn_no", &BuildingUpgradeModule::onBtnUpdate, isOrdered);
    content.click("node_BuildingUpgradeBtn.btn_yes", &BuildingUpgradeModule::onBtnComplete, isOrdered);
    content.click("node_BuildingUnlockView.panel_close_self", [this] { showOwnPicture(true); });
    content.text("node_BuildingUpgradeBtn.txt_upgrade", "building_upgrade");
    // The layout's own title is kept, because updateUnlockLIst may write a VIP level over it and
    // has to put it back for the next building.
    if (const auto* title = content.find<engine::Label>(kUnlocksTitle)) m_unlocksTitle = title->text();
    auto* gains = content.find<engine::ScrollView>("scroll_BuildingUnlockItem");
    m_gains = makeFlowGrid<DataGrid<BuildingUnlockItem, LimitGain>>(gains, kGainsARow);
    for (const auto& [arrow, step] : {std::pair("node_arrow_page_left", -1.0f), std::pair("node_arrow_page_right", 1.0f)})
        content.click(arrow, [gains = engine::WeakPtr(gains), step] {
            if (!gains) return;
            // The inner node moves left as the list scrolls, hence the minus. With a page of 500
            // and the inner node at -480, the page is round(0.96) = 1, and the right arrow goes to
            // 2 * 500 = 1000.
            const float page = gains->contentSize().width, next = std::round(-gains->innerPosition().x / page) + step;
            DisplayUtil::ScrollToPos(gains->parent(), gains->name(), {next * page, 0}, 0.3f, true);
        });

    listen(Event::BuildingChanged, &BuildingUpgradeModule::onBuildingChanged);
    redrawOn(&BuildingUpgradeModule::followNews, Event::WorkerChanged, Event::PlayerRecordChanged);
    // An order with a missing member could not be sent, so the loss of one wall closes the panel
    // for the whole row.
    listen(Event::BuildingRemoved, [this](int64_t id) {
        if (std::ranges::count(m_order.ids, id) > 0) remove();
    });
    for (const int event : std::initializer_list<int>{
             Event::BuildingUpgradeSetting, Event::BuildingUpgradeSet, Event::BuildingUpgradeUpdating, Event::BuildingUpgradeUpdated})
        listen(event);
    joinBus();
}

ActorAnimation* BuildingUpgradeModule::getIconImage() const { return m_model; }

void BuildingUpgradeModule::setData(const BuildingData& building) { setOrder({{building.id}, building.confid, false}); }

void BuildingUpgradeModule::setDatas(const std::vector<BuildingData*>& walls)
{
    // An order needs at least one id, since ids[0] is read for the stars, for the builder and for
    // single requests.
    if (walls.empty()) return;
    // The first wall's row stands for the others, so the walls must share one level. With a mixed
    // row stillHolds would fail and nothing would be sent.
    Order order{{}, walls.front()->confid, true};
    for (const BuildingData* wall : walls) order.ids.push_back(wall->id);
    setOrder(std::move(order));
}

void BuildingUpgradeModule::setOrder(Order order)
{
    std::string ids;
    for (const int64_t id : order.ids) ids += (ids.empty() ? "" : ",") + std::to_string(id);
    ResponderManager::dispatch(Event::BuildingUpgradeSetting, ids);
    // A different choice closes the view of an unlocked building. A redraw of the same order
    // leaves it open, so the comparison has to come before m_order is replaced.
    if (order != m_order) showOwnPicture(true);
    m_order = std::move(order);
    const auto* row = rowOf<ConfBuilding>(m_order.sn);
    const ConfBuilding* next = row ? nextLevelOf(*row) : nullptr;
    // At the highest level next is the row itself, so this stops only when a row is missing from
    // the table.
    if (!next) return;
    content().visible("txt_wallnum", m_order.walls);
    content().format("txt_wallnum", "common_x_num", m_order.count());
    content().plain("building_desc", m_order.walls ? "" : row->specialDesc);
    updateView(*row);
    updateUnlockLIst(*row, *next);
    ResponderManager::dispatch(Event::BuildingUpgradeSet, ids);
}

// A row of walls of which one has changed is no longer what the player chose.
void BuildingUpgradeModule::onBuildingChanged(BuildingData* building)
{
    if (!building || std::ranges::count(m_order.ids, building->id) == 0) return;
    // A single building that changed is simply shown at its new level, as a new order with its
    // present confid.
    if (!m_order.walls) setData(*building);
    else if (building->confid != m_order.sn) remove();
}

void BuildingUpgradeModule::updateView(const ConfBuilding& row)
{
    ResponderManager::dispatch(Event::BuildingUpgradeUpdating);
    const PanelPart panel = content();
    setTitle(LangManager::Instance()->getFormatStr("building_upgrade_title", row.level + 1));
    panel.plain("bg.txt_name", row.name);
    city().setupBuildingPropertyNode(panel.node(), kProperties, &row, true, true, city().getDefenceBuildingStarLevel(m_order.ids[0]));
    fitRows(panel.node(kProperties));
    m_model = placeActor(panel.node("node_BuildingPhoto.node_building"), row.buildingCsdImage);
    showOffer(row);
    // showOffer has to run first, as it fills m_offer. Listeners do not get this event while the
    // headquarters or the dock is too low.
    if (m_offer->lock != Offer::BaseTooLow) ResponderManager::dispatch(Event::BuildingUpgradeUpdated);
}

BuildingUpgradeModule::Offer BuildingUpgradeModule::offerOf(const ConfBuilding& row) const
{
    const BuildingData* limiting = city().getBelongData(row.buildingType1);
    const auto* limit = limiting ? rowOf<ConfBuilding>(limiting->confid) : nullptr;
    Offer offer;
    // The first obstacle found is the one shown: the player's level, then that of the limiting
    // building, then a builder already at work. A type without a limiting building skips the
    // second.
    if (player().getHuman().level() < row.humanLevel) offer.lock = Offer::PlayerTooLow;
    else if (limit && limit->level < neededLevel(row)) offer.lock = Offer::BaseTooLow;
    else if (hasBuilderAt(m_order.ids[0])) offer.lock = Offer::AtWork;
    // Kinds are kept and not amounts. A balance that changes without making another kind short or
    // sufficient gives the same offer, and followNews then leaves the panel alone.
    for (const ResPair& missing : player().getNotEnoughRes(&row, m_order.count())) offer.lacking.push_back(missing.type);
    return offer;
}

void BuildingUpgradeModule::showOffer(const ConfBuilding& row)
{
    m_offer = offerOf(row);
    const bool playerTooLow = m_offer->lock == Offer::PlayerTooLow, baseTooLow = m_offer->lock == Offer::BaseTooLow;
    const PanelPart panel = content(), lock = panel.part("node_BuildingUpgradeUnlock");
    panel.visible("node_BuildingUpgradeUnlock", playerTooLow || baseTooLow);
    lock.visible("txt_desc", playerTooLow);
    if (playerTooLow) lock.format("Text_1", "building_upgrade_unlock", row.humanLevel);
    if (baseTooLow) lock.format("Text_1", needsDock(row) ? "building_upgrade_unlock_2" : "building_upgrade_unlock_1", neededLevel(row));

    // Price and buttons appear only without a lock. Lacking resources are no lock, because send
    // can offer to buy them.
    panel.visible("node_BuildingCost", m_offer->lock == Offer::None);
    panel.visible("node_BuildingUpgradeBtn", m_offer->lock == Offer::None);
    panel.enabled("node_BuildingUpgradeBtn.btn_no", true);
    // The note is looked up as optional, so a layout may do without it.
    if (engine::Node* note = panel.optional("txt_at_work")) note->setVisible(m_offer->lock == Offer::AtWork);
    MainCityModel::setupBuildingCostNode(panel.node(), "node_BuildingCost", &row, m_order.count());
    panel.plain("node_BuildingUpgradeBtn.txt_upgrade_cost", std::to_string(diamondsFor(m_order, row)));
    // The factor is applied in 64 bits, as 32 would overflow from an upgradeTime of 2147484 on.
    panel.plain("node_BuildingUpgradeBtn.txt_upgrade_num", clockTime(int64_t{row.upgradeTime} * 1000));
}

// Only those that change the offer, and then with a word to the scripts, as when it opened.
void BuildingUpgradeModule::followNews()
{
    const auto* row = rowOf<ConfBuilding>(m_order.sn);
    // The order passed is equal to the one held, so setOrder redraws without closing an open view
    // of an unlocked building.
    if (row && m_offer.becomes(offerOf(*row))) setOrder(m_order);
}

// ---- What the next level unlocks

void BuildingUpgradeModule::updateUnlockLIst(const ConfBuilding& row, const ConfBuilding& next)
{
    constexpr size_t kGainsInSight = 5;
    // nextLevelOf gives back its own argument at the highest level, so equal addresses mean that
    // there is no next level and nothing to unlock.
    const bool rises = &next != &row;
    const std::vector<LimitGain> gains =
        rises && row.buildingType1 == BuildingType::Headquarters ? limitGains(row.level, next.level) : std::vector<LimitGain>();
    const std::vector<const ConfActor*> actors = rises ? actorsUnlockedBy(next) : std::vector<const ConfActor*>();
    const std::vector<const ConfSkill*> skills = rises ? skillsUnlockedBy(next) : std::vector<const ConfSkill*>();

    const PanelPart panel = content();
    if (m_gains) m_gains->setDatas(gains);
    panel.visible("scroll_BuildingUnlockItem", !gains.empty());
    // Up to five gains are in sight together; from the sixth on the arrows are needed.
    for (const char* arrow : {"node_arrow_page_left", "node_arrow_page_right"}) panel.visible(arrow, gains.size() > kGainsInSight);
    const bool fillsSlots = !actors.empty() || !skills.empty();
    panel.visible("node_BuildingUnlockList", !gains.empty() || fillsSlots);
    // Actors and skills share the same slots. When a level brings both, the skills take them.
    if (skills.empty()) fillSlots(actors, "army_head_%d.png");
    else fillSlots(skills, "skill_%d.png");
    for (const char* title : {"node_BuildingUnlockList.common_title1_1", kUnlocksTitle}) panel.visible(title, fillsSlots);
    // One skill that needs a VIP level turns the title into that condition. In other cases the
    // kept title is written back, or the condition would linger from an earlier order.
    if (skills.size() == 1 && skills[0]->needVipSn > 0) panel.format(kUnlocksTitle, "vip_level_open2", skills[0]->needVipSn);
    else panel.plain(kUnlocksTitle, m_unlocksTitle);
    // A level that unlocks nothing would leave this place bare, so a layout that has the node
    // shows the building's description instead.
    if (engine::Node* about = panel.optional("node_about")) {
        about->setVisible(gains.empty() && !fillsSlots);
        panel.plain("node_about.txt", row.infoDesc);
    }
}

template <class Row>
void BuildingUpgradeModule::fillSlots(const std::vector<const Row*>& rows, const char* iconFormat)
{
    const UnlockView view(content());
    // This gets the full count even when it is 0, so slots filled for an earlier order do not stay
    // behind.
    view.showSlots(rows.size());
    for (int number = 1; number <= std::min<int64_t>(std::ssize(rows), UnlockView::kSlots); ++number) {
        const Row& unlocked = *rows[static_cast<size_t>(number) - 1];
        const PanelPart slot = view.slot(number);
        placePicture(slot.node("node_content_0"), engine::format(iconFormat, unlocked.icon));
        slot.plain("txt_num", " ");
        // The handler keeps the number of the row and looks it up when tapped, so it holds no
        // pointer into the table.
        slot.click("btn_1", [this, number, sn = int32_t{unlocked.sn}] {
            const Row* row = rowOf<Row>(sn);
            if (!row) return;
            // The panel's own picture has to make way first, as the unlocked one takes its place.
            // The mark then tells which slot it belongs to.
            showOwnPicture(false);
            UnlockView(content()).show(*row);
            UnlockView(content()).mark(number);
        });
    }
}

void BuildingUpgradeModule::showUnlockedBuilding(int32_t buildingType)
{
    const ConfBuilding* row = firstLevelOf(buildingType);
    if (!row) return;
    // The gains are items of a scrolling list and not numbered slots, so no slot is marked here.
    showOwnPicture(false);
    UnlockView(content()).show(*row);
}

bool BuildingUpgradeModule::goBack()
{
    // The first step back closes the view of an unlocked building if one is open and brings back
    // the panel's own picture; the next one leaves the panel.
    if (!hide(content().optional("node_BuildingUnlockView"))) return PanelModule::goBack();
    showOwnPicture(true);
    return true;
}

void BuildingUpgradeModule::showOwnPicture(bool shown)
{
    for (const char* path :
         {"node_BuildingPhoto", kProperties, "node_PanelTemplateCover.line_circle_1", "node_PanelTemplateCover.line_circle_1_0"})
        content().visible(path, shown);
    // Bringing back the own picture also ends the other view. Slots count from 1, so marking 0
    // leaves none of them chosen.
    if (!shown) return;
    UnlockView(content()).hide();
    UnlockView(content()).mark(0);
}

// ---- The two buttons

void BuildingUpgradeModule::onBtnUpdate()
{
    const auto* row = rowOf<ConfBuilding>(m_order.sn);
    // gridBears stands last because it speaks to the player, who should not hear of power when
    // another reason already stops the upgrade.
    if (!row || waitsForName(*row) || !gridBears(*row)) return;
    // The callback may run after a dialog about workers. It therefore owns a copy of the order and
    // watches the panel weakly, closing it only if it is still there and not already leaving.
    city().checkWorker([order = m_order, panel = engine::WeakPtr<BaseUIModule>(this)] {
        send(order);
        if (panel && !panel->hasLeft()) panel->remove();
    });
}

void BuildingUpgradeModule::onBtnComplete()
{
    const auto* row = rowOf<ConfBuilding>(m_order.sn);
    if (!row) return;
    if (waitsForName(*row)) return void(ModuleManager::Instance()->showModule(ModuleId::CreateRole));
    if (!gridBears(*row)) return;
    // The panel closes as soon as the question is asked. The answer works on the copied order, and
    // sendAtOnce drops it if a level has changed meanwhile, since the diamonds named were for the
    // old one.
    askSpend("tips_complete", "tips_speedup_content", diamondsFor(m_order, *row), [order = m_order] { sendAtOnce(order); }, row->name);
    remove();
}

// A static object, so the class is registered for scripts while the program starts, without a call
// from elsewhere in this code.
static const auto binding =
    engine::ScriptClass<BuildingUpgradeModule>("varnmanual", "varn.BuildingUpgradeModule")
        .base<BaseUIModule>()
        .fn<&BuildingUpgradeModule::getIconImage>("getIconImage");

} // namespace varn
