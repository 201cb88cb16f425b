/*
 * Fills one sideways list with the shop goods of the chosen tab and keeps its cells and the tabs'
 * counters up to date. Opening a tab runs updateView, which sorts the goods and sets the list
 * anew; later events run refreshCells, which only refreshes the cells that are there. Each frame
 * update decides whether the map's animations are held, and holdMap turns that into a pause or a
 * resume when the answer changes. Separately, a new price from the countdown is written into the
 * open trade dialog.
 */
#include "game/city/mainface/BuildingModule.h"

#include "engine/layout/Layout.h"
#include "engine/script/Binder.h"
#include "game/animation/ActorAction.h"
#include "game/city/CityEvents.h"
#include "game/city/mainface/BuildingActions.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfGuide.h"
#include "game/config/ConfShopItem.h"
#include "game/config/ConfShopType.h"
#include "game/config/ConfTech.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/StringUtil.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/ShopModel.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/dialogs/TipsPanelTradeModule.h"

namespace varn {

namespace {

// The shop's page of each tab.
constexpr int32_t kPages[] = {2, 3, 4, BuildingItem::kExtraPage};
// Tabs count from 1 and kPages from 0, so tab n shows kPages[n - 1]: tab 3 shows page 4, and tab 4
// shows kExtraPage.
constexpr int kTabs = std::ssize(kPages);

// A step that points into the menu has the target "2;tab;...". 0 for any other.
int tabOfTutorial()
{
    // "2;3;x" gives tab 3. "5;3" gives 0 because it points elsewhere, and a lone "2" gives 0
    // because it names no tab.
    constexpr int kIntoMenu = 2;
    const ConfGuide* step = Tutorial::step();
    const std::vector<std::string> target = step ? StringUtil::Split(step->target, ";") : std::vector<std::string>();
    return target.size() >= 2 && StringUtil::ParseInt(target[0]) == kIntoMenu ? StringUtil::ParseInt(target[1]) : 0;
}

// The last worker in the list whose techId has a row wins. Null when the building does no research
// or no worker has such a row.
const ConfTech* lastResearchOf(const BuildingData& building)
{
    const ConfTech* last = nullptr;
    if (const auto* agency = dynamic_cast<const ResearchData*>(&building))
        for (const ResearchWorker& line : agency->workers)
            if (const auto* tech = rowOf<ConfTech>(line.techId)) last = tech;
    return last;
}

} // namespace

PANEL(BuildingModule, "csd/mainface/main_menu.csb")
{
    // The layout runs before the scroll's x is read. The width is what remains to the right of
    // that x: a design width of 1280 and an x of 100 give 1180.
    ViewSizeManager::DoLayout(root.node());
    if (auto* scroll = root.find<engine::ScrollView>("scroll")) {
        scroll->setContentSize({ViewSizeManager::Instance()->designWidth - scroll->position().x, scroll->contentSize().height});
        m_list = makeStrip<BuildingItem::List>(scroll);
    }
    root.click("panel_close_self", &BuildingModule::goBack);
    listen(Event::CountdownPriceChanged, &BuildingModule::updateTradeDialog);
    for (const int event : std::initializer_list<int>{Event::BuildingWorkEnded, Event::ResearchSpeedAsked, Event::BuildMenuShown})
        listen(event);
    redrawOn(&BuildingModule::refreshCells, Event::BuildingChanged, Event::BuildingAdded, Event::BuildingRemoved, Event::BagChanged,
             Event::PlayerRecordChanged);
    joinBus();
    // Without this the engine would not call update, and the map would never be held.
    scheduleUpdate();
}

void BuildingModule::initTabs()
{
    TabsPanelModule::initTabs();
    // Only the button goes. kTabs still includes the tab, so the loops below go on setting its
    // name and count.
    if (ServerConfig::Instance()->getSwitchBool("disableGod", false)) root().visible("node_tab.tab4", false);
}

void BuildingModule::show()
{
    TabsPanelModule::show();
    DisplayUtil::PlayNodeAnimationByNameWithCallback(m_pCSBNode, "fade_in", false, [] {
        ResponderManager::dispatch(Event::BuildMenuShown);
    });
}

// Another view hides the overlay with all its children, and leaves the menu open.
void BuildingModule::update(float)
{
    // Asked every frame, since holdMap does nothing while the answer stays the same.
    holdMap(isShown() && ConstantsModel::Instance()->getConstantBool("ENABLE_BUILDING_SHOP_OPTIMIZATION", false));
}

void BuildingModule::onExit()
{
    // No update comes after the exit, so a pause still held here would leave the map standing
    // still.
    holdMap(false);
    TabsPanelModule::onExit();
}

void BuildingModule::holdMap(bool hold)
{
    ProcessManager* processes = ProcessManager::Instance();
    // The new state is stored and compared with the old one in one step, so true, true, false
    // leads to one pause and one resume.
    if (std::exchange(m_holdsMap, hold) == hold || !processes) return;
    if (hold) processes->pauseProcess(AnimationGroup::Map);
    else processes->resumeProcess(AnimationGroup::Map);
}

bool BuildingModule::goBack()
{
    // A step back first closes an open description and leaves the menu as it is; only when there
    // is none does the menu fade out.
    for (size_t i = 0; m_list && i < m_list->m_vItems.size(); ++i)
        if (m_list->item(i)->hideDescription()) return true;
    DisplayUtil::playThen(m_pCSBNode, "fade_out", [this] { setVisible(false); });
    return true;
}

// What can still be built comes first.
void BuildingModule::updateView()
{
    const int wanted = tabOfTutorial();
    // The comparison with m_nTabIndex lets the call through once the wanted tab is open; without
    // it the list below would not be filled while the step lasts. The 0 of a step that points
    // elsewhere falls out of the range.
    if (wanted >= 1 && wanted <= kTabs && wanted != m_nTabIndex) return showTab(wanted);
    // 0 means that no tab is chosen yet, and kPages would be read before its start below.
    if (m_nTabIndex == 0) return showTab(1);
    const ShopModel& shop = *ShopModel::Instance();
    std::vector<const ConfShopItem*> goods = shop.getShopItemsByIndex(kPages[m_nTabIndex - 1]);
    // Stable, so the shop's order holds within both halves: of 1, 2, 3, 4 with only 2 and 4
    // buildable comes 2, 4, 1, 3.
    std::ranges::stable_partition(goods, [&](const ConfShopItem* item) { return shop.isBuildItem(*item); });
    std::vector<int32_t> sns;
    for (const ConfShopItem* item : goods) sns.push_back(item->sn);
    if (m_list) m_list->setDatas(sns);
    if (auto* scroll = root().find<engine::ScrollView>("scroll")) scroll->jumpToPercentHorizontal(0);
    if (engine::Node* empty = root().optional("txt_empty")) empty->setVisible(sns.empty());
    for (int tab = 1; tab <= kTabs; ++tab)
        if (const auto* row = rowOf<ConfShopType>(kPages[tab - 1])) tabButton(tab).plain("txt_" + std::to_string(tab), row->name);
    countGoods();
}

void BuildingModule::countGoods()
{
    for (int tab = 1; tab <= kTabs; ++tab)
        showCount(tabButton(tab).part("icon_notice"), ShopModel::Instance()->getShopItemsBuy(kPages[tab - 1]));
}

// News move nothing under the player's finger: the order is that of the last time the page was opened.
void BuildingModule::refreshCells()
{
    if (!isVisible() || !m_list) return;
    for (size_t i = 0; i < m_list->m_vItems.size(); ++i) m_list->item(i)->refresh();
    countGoods();
}

BuildingItem* BuildingModule::getItemBySn(int32_t sn) const
{
    // The list holds the open tab's page alone, so the sn of goods on another page gives null.
    for (size_t i = 0; m_list && i < m_list->m_vItems.size(); ++i)
        if (m_list->item(i)->m_data == sn) return m_list->item(i);
    return nullptr;
}

bool BuildingModule::isAniOver() const
{
    const engine::Timeline* animations = m_pCSBNode ? engine::LayoutLoader::runningTimeline(m_pCSBNode) : nullptr;
    // A menu without a node or a running timeline counts as finished, so that nobody waits for it.
    return !animations || !animations->isPlaying();
}

void BuildingModule::updateTradeDialog(int64_t buildingId, FinishCostType work, int32_t price)
{
    const MainCityModel& city = *MainCityModel::Instance();
    TipsPanelTradeModule* dialog = ModuleManager::Instance()->getTipsPanelTradeModule();
    const BuildingData* building = city.getBuildingDataById(buildingId);
    // The price concerns the dialog only if it is open and the building is the one being sped up.
    if (!dialog || !building || buildingId != city.getSpeedUpBuildingId()) return;
    const LangManager& texts = *LangManager::Instance();
    const auto say = [&](const std::string& key, const auto&... values) {
        // Each text has a second key for its body: "tips_speedup" takes the body from
        // "tips_speedup_content", with the price as first value and the name after it.
        dialog->setContentText(texts.getStr(key), texts.getFormatStr(key + "_content", price, values...), std::to_string(price));
    };
    if (work == FinishTraining) say("tips_speedup_army");
    if (const auto* row = rowOf<ConfBuilding>(building->confid); row && work == FinishBuilding) say("tips_speedup", row->name);
    if (const ConfTech* tech = lastResearchOf(*building); tech && work == FinishResearch) say("tips_speedup_tech", tech->techName);
}

static const auto binding =
    engine::ScriptClass<BuildingModule>("varnmanual", "varn.BuildingModule")
        .base<BaseTabsUIModule>()
        .fn<&BuildingModule::getItemBySn>("getItemBySn");

} // namespace varn
