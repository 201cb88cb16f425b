/*
 * Shows the name and the buttons of the building that is selected in MainCityModel, and keeps them
 * up to date. A refresh takes BuildingFacts, shows what buttonsOf allows, then labels the buttons,
 * adds the one for items, tells the scripts and spaces out what is visible. Between refreshes
 * process() follows only the price, the collector and the time of the buff. A press looks the
 * selection up again and hands it to the action in kButtons, the table that ties each button to
 * its node, label and action. What was last written is remembered, and a refresh forgets it.
 */
#include "game/city/mainface/BuildingInfoModule.h"

#include "engine/script/Binder.h"
#include "game/city/CityEvents.h"
#include "game/city/building/ResourceUnits.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/mainface/BuildingActions.h"
#include "game/city/panels/BuildingRows.h"
#include "game/config/ConfBuff.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ModuleId.h"
#include "game/core/script/Cpp2LuaManager.h"
#include "game/model/BufferModel.h"
#include "game/model/CurrencyModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/panels/ItemUtil.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <monument.fwd.h>
#include <shared.pb.h>

namespace varn {

namespace {

using Button = BuildingButton;
using namespace BuildingActions;

// Turns a module id into a function of the type that kButtons stores. The unit is ignored, so the
// panel must find the selection by itself.
template <ModuleType Type>
void opens(BuildingUnit&)
{
    ModuleManager::Instance()->showModule(Type);
}

// For the scripts, whose panels these are.
template <const EventId<>& Asked>
void raises(BuildingUnit&)
{
    ResponderManager::dispatch(Asked);
}

const BuildingBuff* runningBuffOf(const BuildingUnit& unit) { return BufferModel::Instance()->runningBuffOf(unit.getUUID()); }

// While a buff runs the button shows its time, unless more items would speed a work up further.
bool offersItems(const BuildingUnit& unit)
{
    // Without a record, or with nothing in the bag that fits the type and the running countdowns,
    // there is nothing to offer.
    ItemUtil::Items usable;
    if (!unit.getData() || !ItemUtil::getCanUseItems(unit.type(), unit.getCDType(), usable) || usable.empty()) return false;
    const BuildingBuff* buff = runningBuffOf(unit);
    const auto* row = buff ? rowOf<ConfBuff>(buff->buffId) : nullptr;
    // A running buff leaves room for more items only if it is one of pace and builders are at
    // work; any other buff takes the button over for its time.
    return !buff || (row && BuffType::isOfPace(row->buffType) && unit.isCounting(CountdownType::Build));
}

// The counterpart of offersItems: while items are on offer the buff is kept back, so the button
// never has to show both.
const BuildingBuff* shownBuffOf(const BuildingUnit& unit) { return offersItems(unit) ? nullptr : runningBuffOf(unit); }

// Checked again at the press, because the same button may be showing just the time of a buff.
void onBtnBuildingSpeed(BuildingUnit& unit)
{
    if (offersItems(unit)) ModuleManager::Instance()->showModule(ModuleId::BuildingSpeed);
}

// Whatever it is: the next price is that of another state.
bool isPaidFor(const BuildingUnit& unit)
{
    // Requests are matched by the building's id, so a payment for one building does not count for
    // another.
    const auto isAsked = [&](int request) { return isUnderWay(request, unit.getUUID()); };
    if (dynamic_cast<const BaseTroopUnit*>(&unit) && (isAsked(MsgId::CSBuildActors) || isAsked(MsgId::CSCompleteBuildingActors)))
        return true;
    // This request is looked up without an id, so it counts for whichever titanium factory is
    // selected.
    if (unit.type() == BuildingType::Titanium && isUnderWay(MsgId::CSBuyMonument)) return true;
    return isAsked(MsgId::CSUpgradeBuilding) || isAsked(MsgId::CSStrengthenMonument);
}

// One row of kButtons. The label may be null, for buttons whose words are set elsewhere; pays
// marks those whose click is tied to isPaidFor.
struct ButtonEntry {
    Button button;
    const char* node;
    const char* label; // of its "txt_1"
    void (*action)(BuildingUnit&);
    bool pays = false;
};
// clang-format off
constexpr ButtonEntry kButtons[] = {
    {Button::Info,             "btn_info",           "building_info_xinxi",           onBtnInfo},
    {Button::Upgrade,          "btn_update",         "building_info_shengji",         onBtnUpdate},
    {Button::UpgradeSpeed,     "btn_update_speed",   "building_info_jiasujianzao",    onBtnSpeed, true},
    {Button::Train,            "btn_add_army",       "building_info_xunlian",         onBtnAddArmy, true},
    {Button::TrainSpeed,       "btn_add_army_speed", "building_info_jiasuxunlian",    onBtnAddArmySpeed, true},
    {Button::Collect,          "btn_collect_res",    "building_info_shouji",          onBtnCollectRes},
    {Button::Squad,            "btn_change_team",    "building_info_qiehuanbiandui",  opens<ModuleId::ChangeTeam>},
    {Button::StrengthenStatue, "btn_buff",           "building_info_qianhua",         onBtnStatueStrength, true},
    {Button::Remove,           "btn_remove",         "building_info_chachu",          onBtnRemove, true},
    {Button::Research,         "btn_tech",           "building_info_yanfa",           opens<ModuleId::Technology>},
    {Button::SelectRow,        "btn_wall_row",       "building_info_zhenghang",       onBtnWallSelect},
    {Button::Rotate,           "btn_wall_turn",      "building_info_xuanzhuan",       onBtnWallRotate},
    {Button::ResearchSpeed,    "btn_tech_speed",     "building_info_jiasuyanfa",      raises<Event::ResearchSpeedAsked>},
    {Button::RemoveSpeed,      "btn_remove_speed",   "building_info_jiasuchachu",     onBtnRemoveSpeed, true},
    {Button::Patrol,           "btn_patrol",         "building_info_xunluo",          onBtnPatrol},
    {Button::Station,          "btn_station",        "building_info_zhushou",         onBtnPatrol},
    {Button::UseItem,          "btn_building_speed", nullptr,                         onBtnBuildingSpeed},
    {Button::Weapon,           "btn_weapon",         "building_info_qiehuanwuqi",     opens<ModuleId::WeaponSwitch>},
    {Button::PowerUp,          "btn_powerup",        "building_info_zhanshuqianghua", onBtnPowerUp},
    {Button::Statue,           "btn_statue",         "building_info_jianzaoshenji",   onBtnStatue},
    {Button::Refine,           "btn_refine",         "building_info_jingshitilian",   opens<ModuleId::Refine>},
    {Button::CancelStatue,     "btn_cancel_statue",  "building_info_quxiaochuansong", onBtnCancelStatue},
    {Button::FinishStatue,     "btn_speed_statue",   "building_info_jiasuchuansong",  onBtnSpeedStatue, true},
    {Button::Deploy,           "btn_deploy",         "building_info_bushumoshi",      opens<ModuleId::ChangeDeploy>},
    {Button::Orders,           "btn_order",          "building_info_fabumingling",    opens<ModuleId::Command>},
    {Button::LeagueHelp,       "btn_guild_help",     "building_info_xiuzhujianzao",   onBtnBuildHelp},
    {Button::FinishNow,        "btn_finishnow",      nullptr,                         onBtnFinishNow, true},
    {Button::NextLevel,        "btn_build_update",   "building_info_jinjie",          onBtnBuildUpdate},
    {Button::ImproveStatue,    "btn_build_qianghua", "building_info_shengjie",        raises<Event::StatueImproveAsked>},
    {Button::RecastStatue,     "btn_build_xilian",   "building_info_xilian",          raises<Event::StatueRecastAsked>},
    {Button::Heroes,           "btn_build_hero",     "building_info_jiangjun",        raises<Event::HeroesAsked>},
    {Button::Defenders,        "btn_build_defend",   "building_info_zhushou",         raises<Event::DefendersAsked>},
    {Button::FinishResearch,   "btn_tech_quick",     "building_info_jiasuyanfa",      opens<ModuleId::ResearchSpeedUp>},
};
// Of the button for items, and of buttons that only scripts show.
constexpr std::pair<const char*, const char*> kOtherLabels[] = {
    {"btn_building_speed.txt_time", "building_info_shiyongdaoju"},
    {"btn_tech_cancle.txt_1",       "building_info_quxiaoyanfa"},
    {"btn_power_up.txt_1",          "building_info_qianhua"},
    {"btn_exercise.txt_1",          "building_info_yanxi"},
};
// clang-format on

std::string titleOf(const BuildingUnit& unit)
{
    // The order decides. A row of walls has a fixed title, obstacles and wall rows by class show
    // the name without a level, and a building with a numbered name shows that. The last form is
    // the fallback, such as "Name(lv3)" at level 3.
    const UnitConfig& conf = *unit.getConf();
    if (unit.type() == BuildingType::WallGroup) return LangManager::Instance()->getFormatStr("wallgroup_detail_title");
    if (conf.buildingClass == BuildingClass::Obstacle || conf.buildingClass == BuildingClass::WallGroup) return conf.name;
    const std::string numbered = unit.getData() ? numberedNameOf(*unit.getData()) : "";
    if (!numbered.empty()) return LangManager::Instance()->getFormatStr("building_detail_title", numbered, conf.level);
    return engine::format("%s(lv%d)", conf.name, conf.level);
}

void relabel(const PanelPart& button, const char* icon, const char* key)
{
    button.image("icon", icon);
    button.text("txt_1", key);
}

} // namespace

PANEL(BuildingInfoModule, "csd/mainface/main_building_info.csb")
{
    const PanelPart row = root.part("btn_node");
    // All start hidden. Children without a row in kButtons are not touched by updateButtonLayout,
    // so they stay hidden until something else shows them.
    DisplayUtil::SetAllChildrenVisible(row.node(), false);
    for (const ButtonEntry& entry : kButtons) {
        // The action is copied into the closure, but the building is not: press() asks for the
        // selection at the time of the click.
        const auto act = [this, action = entry.action] { press(action); };
        row.click(entry.node, act, [pays = entry.pays] { return pays && selected() && isPaidFor(*selected()); });
        if (entry.label) row.part(entry.node).text("txt_1", entry.label);
    }
    for (const auto& [path, key] : kOtherLabels) row.text(path, key);
    button(Button::FinishNow).text("txt_now", "tips_complete");

    // The bag matters in two places: the button for items and the one for strengthening a statue.
    listen(Event::BagChanged, &BuildingInfoModule::updateButtonLayout);
    listen(Event::BuildingBuffsChanged, &BuildingInfoModule::updateButtonLayout);
    for (const int event : {Event::StatueInfoAsked, Event::StatueImproveAsked, Event::StatueRecastAsked, Event::HeroesAsked,
                            Event::DefendersAsked, Event::BuildingButtonsIn, Event::BuildingButtonsOut})
        listen(event);
    joinBus();
    leave(); // until a building is selected
    ProcessManager::add(this);
}

BuildingUnit* BuildingInfoModule::selected() { return MainCityModel::Instance()->getCurrentSelectBuilding(); }

// Each button needs its row in kButtons, since the result of the search is used without a check. A
// new value in the enum therefore needs a new row here.
PanelPart BuildingInfoModule::button(BuildingButton which)
{
    return root().part(std::string("btn_node.") + std::ranges::find(kButtons, which, &ButtonEntry::button)->node);
}

// The reference held here keeps the unit alive until the action returns, even if the action takes
// the building out of the city.
void BuildingInfoModule::press(void (*action)(BuildingUnit&))
{
    if (const engine::RefPtr<BuildingUnit> unit = selected()) action(*unit);
}

// The refresh comes before appear(), so it happens on each call with a visible selection. The fade
// and its event follow only when appear() says yes.
void BuildingInfoModule::show()
{
    const BuildingUnit* unit = selected();
    if (!unit || !unit->isVisible()) return;
    setVisible(true);
    updateView();
    if (!appear()) return;
    fade("fade_in", Event::BuildingButtonsIn);
}

void BuildingInfoModule::remove()
{
    if (!leave()) return;
    setVisible(false);
    fade("fade_out", Event::BuildingButtonsOut);
}

// The callback carries only the event's id and nothing of the panel, so it does not depend on the
// panel when the animation ends.
void BuildingInfoModule::fade(const char* animation, EventId<> done)
{
    DisplayUtil::PlayNodeAnimationByNameWithCallback(m_pCSBNode, animation, false, [done] { ResponderManager::dispatch(done); });
}

void BuildingInfoModule::updateView()
{
    if (const BuildingUnit* unit = selected()) root().plain("txt_name", titleOf(*unit));
    updateButtonLayout();
}

// Does nothing without a selection. The counted reference keeps the unit alive throughout,
// although events and a message to the scripts go out on the way.
void BuildingInfoModule::updateButtonLayout()
{
    const engine::RefPtr<BuildingUnit> unit = selected();
    if (!unit) return;
    const BuildingFacts facts = BuildingFacts::of(*unit);
    const std::set<Button> shown = buttonsOf(facts);
    const PanelPart row = root().part("btn_node");
    // This also hides what no longer applies. buttonsOf never names UseItem, so it goes dark here
    // and showBuffBtn must come later to bring it back.
    for (const ButtonEntry& entry : kButtons) row.visible(entry.node, shown.contains(entry.button));
    labelButtons(*unit, facts);
    showBuffBtn(*unit);
    // Another building may have the same price or the same collector state as the last one.
    // Without forgetting, the two calls below would take that for no change and write nothing.
    m_price.forget();
    m_canCollect.forget();
    followPrice();
    followCollector();

    // Sent on each refresh of a building without builders, not just when work ends, so listeners
    // must bear repeats. The same holds for training below, which also waits until no builders are
    // there.
    if (!facts.isBusy()) ResponderManager::dispatch(Event::BuildingWorkEnded, FinishBuilding);
    if (facts.holdsTroops() && !facts.isBusy() && !facts.isTraining()) ResponderManager::dispatch(Event::BuildingWorkEnded, FinishTraining);
    Cpp2LuaManager::Instance()->send2Lua(Cpp2LuaType::BuildingButtons, {{"buildingId", std::to_string(unit->getUUID())}});
    // Comes last, so that it counts all buttons visible by now, whoever showed them.
    sortBtns();
}

void BuildingInfoModule::labelButtons(const BuildingUnit& unit, const BuildingFacts& facts)
{
    // One button serves both ways: while builders work it cancels, otherwise it starts the
    // upgrade. Icon and words are set in both cases because the last building may have left the
    // other pair.
    if (facts.isBusy()) relabel(button(Button::Upgrade), "mainui_x_quxiao.png", "cancel");
    else relabel(button(Button::Upgrade), "mainui_x_upgrade.png", "building_upgrade");

    const PanelPart speed = button(Button::UpgradeSpeed);
    if (facts.isBusy()) speed.text("txt_1", "tips_speedup_build");
    else speed.plain("txt_1", "");

    // Three states: cancel while units train, train while there is room, otherwise change what is
    // stationed. Training is asked first, so a building with room left still offers to cancel.
    if (facts.isTraining()) relabel(button(Button::Train), "mainui_x_quxiao.png", "cancel");
    else if (facts.takesUnits) relabel(button(Button::Train), "mainui_x_xunlian.png", "army_train");
    else relabel(button(Button::Train), "mainui_x_genggai.png", "army_change");

    button(Button::Remove).text("txt_1", facts.type == BuildingType::Decoration ? "statue_retrieve" : "remove");
    // A running countdown wins over hasStatue, which is true for a statue that is not finished as
    // well.
    button(Button::Statue)
        .text("txt_1", unit.isCounting(CountdownType::StatueMaking) ? "statue_building"
                       : facts.hasStatue                            ? "statue_place"
                                                                    : "statue_build");
    // Groups count from 0 and pictures from 1, so group 0 gets mainui_x_team_1.png. Widening
    // before the addition keeps the largest group number from overflowing.
    if (const auto* troops = dynamic_cast<BaseTroopData*>(unit.getData()))
        button(Button::Squad).image("icon", engine::format("mainui_x_team_%d.png", int64_t{troops->controlGroup} + 1));
    if (const auto* row = rowOf<ConfBuilding>(unit.getSn()); row && facts.buildingClass == BuildingClass::Producer)
        button(Button::Collect).image("icon", CurrencyModel::Instance()->getCurrencyIcon(row->producesResource));
}

void BuildingInfoModule::showBuffBtn(const BuildingUnit& unit)
{
    // An idle research agency has a button of its own for what speeds it up.
    if (unit.type() == BuildingType::Research && !unit.isCounting(CountdownType::Build)) return;
    // Past this point the button is shown for a buff or for items, and hidden if there is neither.
    const PanelPart item = button(Button::UseItem);
    const BuildingBuff* buff = shownBuffOf(unit);
    const auto* row = buff ? rowOf<ConfBuff>(buff->buffId) : nullptr;
    root().visible("btn_node.btn_building_speed", buff || offersItems(unit));
    item.visible("txt_time_0", buff != nullptr);
    // Only a buff in percent gets a number: a parameter of 25 reads "+25%". For others the text is
    // cleared, so nothing of the last building remains.
    item.plain("txt_time_0", row && BuffType::isInPercent(row->buffType) ? engine::format("+%d%%", row->parameter1) : "");
    // The words for using an item are written first; showBuffTime then replaces them with the
    // clock if a buff is to be shown.
    item.text("txt_time", "speed_up_use_item");
    showBuffTime(unit);
}

void BuildingInfoModule::showBuffTime(const BuildingUnit& unit)
{
    if (const BuildingBuff* buff = shownBuffOf(unit)) button(Button::UseItem).plain("txt_time", clockTime(buff->time.shown()));
}

// Round the middle, in the order of the layout.
void BuildingInfoModule::sortBtns()
{
    // Positions spread evenly round 0. Three buttons land at -70, 0 and 70, four at -105, -35, 35
    // and 105. The index becomes a float before the subtraction, since an unsigned one could not
    // go below zero.
    constexpr float kSpacing = 70;
    const engine::Node* row = root().node("btn_node");
    if (!row) return;
    std::vector<engine::Node*> shown;
    for (engine::Node* child : row->children())
        if (child->isVisible()) shown.push_back(child);
    for (size_t i = 0; i < shown.size(); ++i)
        shown[i]->setPositionX((static_cast<float>(i) - static_cast<float>(shown.size() - 1) / 2) * kSpacing);
}

void BuildingInfoModule::process(float)
{
    if (!isShowing()) return;
    // The price is compared on every call while the panel shows; the collector and the buff wait
    // until m_passed has counted some time.
    followPrice();
    if (m_passed.take() == 0) return;
    followCollector();
    if (const BuildingUnit* unit = selected()) showBuffTime(*unit);
}

void BuildingInfoModule::followPrice()
{
    const BuildingUnit* unit = selected();
    if (!unit || !unit->isCounting(CountdownType::Build | CountdownType::Training)) return;
    // If builders and training run together, the builders' work is the one priced, in keeping with
    // the order onBtnFinishNow is declared to follow.
    const FinishCostType work = unit->isCounting(CountdownType::Build) ? FinishBuilding : FinishTraining;
    const int32_t price = priceToFinish(*unit, work);
    // Only a new price gets through, which spares the label and the listeners a message each
    // frame.
    if (!m_price.becomes(price)) return;
    button(Button::FinishNow).plain("txt_cost", std::to_string(price));
    ResponderManager::dispatch(Event::CountdownPriceChanged, unit->getUUID(), work, price);
}

void BuildingInfoModule::followCollector()
{
    const auto* collector = dynamic_cast<ResourceBuildingUnit*>(selected());
    // Anything but a resource building counts as ready, so the button is not left disabled by the
    // building selected before.
    const bool ready = !collector || collector->canCollect();
    if (m_canCollect.becomes(ready)) root().enabled("btn_node.btn_collect_res", ready);
}

static const auto binding = engine::ScriptClass<BuildingInfoModule>("varnmanual", "varn.BuildingInfoModule").base<BaseUIModule>();

} // namespace varn
