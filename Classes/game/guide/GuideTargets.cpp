/*
 * Gives for each kind of step the function that searches the screens for the node to point at.
 * targetFinders() builds the table from plain functions and from small factories whose results can
 * be wrapped in one another; GuideManager::setupGuide() picks the entry and calls it with the
 * overlay. An empty FoundTarget means that the target is not there yet, nothingNeeded() that the
 * step can do without one. Finders keep no state and look everything up anew at each call, but
 * some also act: they open or close panels, stop dragging, move the view or start another step.
 */
#include "game/guide/GuideTargets.h"

#include "game/battleview/hud/BattleFaceItem.h"
#include "game/battleview/hud/BattleSkillItem.h"
#include "game/battleview/hud/BattleTroopItem.h"
#include "game/battleview/screen/BattleModule.h"
#include "game/city/building/BuildingUI.h"
#include "game/city/mainface/BuildingModule.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/panels/BuildingUnlockModule.h"
#include "game/city/panels/army/ArmyItem.h"
#include "game/city/panels/army/ArmyProduceModules.h"
#include "game/city/scene/City.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ModuleId.h"
#include "game/core/script/LuaFuncList.h"
#include "game/guide/NGuideModule.h"
#include "game/guide/PlotModule.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/dialogs/TipsPanelTradeModule.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/hud/WorldModuleUi.h"
#include "game/world/menus/WorldCityMenuUi.h"
#include "game/world/menus/WorldResCityMenuUi.h"
#include "game/world/scene/WorldCloudUi.h"
#include "game/world/scene/WorldMap.h"
#include "game/world/scene/WorldModule.h"

namespace varn {

namespace {

using engine::Node;
using Overlay = NGuideModule;

ModuleManager& modules() { return *ModuleManager::Instance(); }
MainCityModel& cityModel() { return *MainCityModel::Instance(); }
Node* below(Node* root, const std::string& path) { return DisplayUtil::GetChildByName(root, path); }

// ---- Panels

Node* inLayout(ModuleType type, const std::string& path)
{
    const BaseUIModule* module = modules().getModule(type);
    return module ? module->getContentNode(path) : nullptr;
}

// The standard frame takes the content into its holder.
Node* inContent(const BaseUIModule* panel, const std::string& path)
{
    if (!panel) return nullptr;
    // With the standard frame a path such as "btn_yes" is sought below the frame's inner
    // node_content, without it below the panel's own. The frame may be absent, hence the optional
    // search.
    Node* framed = DisplayUtil::findOptional(panel->getCSBNode(), "node_bg.node_content.node_content");
    return below(framed ? framed : panel->getContentNode("node_content"), path);
}

TargetFinder layoutNode(ModuleType type, const char* path)
{
    // The closure copies the pointer and not the text, so `path` has to outlive the table, as the
    // string literals there do. The same holds for the other factories that take a path or a name.
    return [=](Overlay&) { return inLayout(type, path); };
}

// For a node that layouts have at one of two places.
TargetFinder layoutNode(ModuleType type, const char* path, const char* otherPath)
{
    return [=](Overlay&) {
        // The first place is tried with the optional search because its absence is normal; only
        // then does inLayout() look at the second.
        const BaseUIModule* module = modules().getModule(type);
        Node* node = module ? DisplayUtil::findOptional(module->getCSBNode(), path) : nullptr;
        return node ? node : inLayout(type, otherPath);
    };
}

// The path is a format for the step's first argument.
TargetFinder panelNode(ModuleType type, const char* path)
{
    // With "node_%d.btn_1" and a first argument of 2 this looks for "node_2.btn_1". Paths without
    // a placeholder ignore the argument.
    return [=](Overlay& overlay) { return inContent(modules().getModule(type), engine::format(path, overlay.about().number(1))); };
}

TargetFinder opens(ModuleType type)
{
    // Opening the panel is all such a step does, so there is nothing to wait for or point at.
    return [=](Overlay&) {
        modules().showModule(type);
        return FoundTarget::nothingNeeded();
    };
}

FoundTarget spendingOk(Overlay&) { return inContent(modules().getTipsPanelTradeModule(), "btn_yes"); }

FoundTarget unlockedOk(Overlay&)
{
    const auto* panel = modules().get<BuildingUnlockModule>(ModuleId::BuildingUnlock);
    const auto* building = panel ? rowOf<ConfBuilding>(panel->getConfId()) : nullptr;
    // The panel may be announcing some other building; only the one for the headquarters belongs
    // to the step.
    return building && building->buildingType1 == BuildingType::Headquarters ? inContent(panel, "btn_yes") : nullptr;
}

FoundTarget whatNextOk(Overlay&)
{
    const BaseUIModule* panel = modules().getModule(ModuleId::GuideNextStep);
    return panel && panel->isVisible() ? inContent(panel, "btn_yes") : nullptr;
}

FoundTarget firstSoldier(Overlay&)
{
    const auto* panel = modules().get<ArmyProduceChangeModule>(ModuleId::SoldierChange);
    // The card is the one with sn 1, whatever its place in the list.
    ArmyItem* card = panel ? panel->getItemBySn(1) : nullptr;
    return card ? card->root().node("btn_produce") : nullptr;
}

FoundTarget mailTab(Overlay&)
{
    auto* panel = modules().get<BaseTabsUIModule>(ModuleId::MailView);
    return panel ? panel->getTabView(0) : nullptr;
}

// ---- The main screen

MainFaceModule* restingFace()
{
    MainFaceModule* face = MainFaceModule::shown();
    return face && face->isUiReady() ? face : nullptr;
}

TargetFinder faceButton(const char* path)
{
    // The readiness of the main screen is asked at each search and not when the table is built.
    return [=](Overlay&) { return restingFace() ? inLayout(ModuleId::MainFace, path) : nullptr; };
}

// Who has the building of the step's exception already goes on with its step.
TargetFinder unlessBuilt(TargetFinder find)
{
    return [=](Overlay& overlay) {
        // The exception holds a building's config id and a step. With 301 and 40, step 40 starts
        // as soon as a building of the same type as 301 is found, even if its own id differs. If
        // 301 has no row or the step is 0, the normal search runs.
        const auto [confId, instead] = twoNumbersOf(overlay.step()->exception);
        const auto* building = rowOf<ConfBuilding>(confId);
        if (!building || instead == 0 || !cityModel().getBuildingDataByType(building->buildingType1)) return find(overlay);
        // This moves the overlay to another step, so the old step must not be used afterwards.
        // setupGuide() notices the change by the turn and drops the empty result.
        Tutorial::start(instead);
        return FoundTarget();
    };
}

// ---- The selected building

const BuildingUnit* selected() { return cityModel().getCurrentSelectBuilding(); }

TargetFinder buildingButton(const char* name)
{
    // The buttons belong to the selected building, so without a selection there is nothing to
    // find.
    return [=](Overlay&) {
        const MainFaceModule* face = selected() ? MainFaceModule::shown() : nullptr;
        const BaseUIModule* buttons = face ? face->getBuildingInfoModule() : nullptr;
        return buttons ? below(buttons->getContentNode("btn_node"), name) : nullptr;
    };
}

// Only while the building of the step's first argument is selected.
TargetFinder ofNamedBuilding(TargetFinder find)
{
    // Compares the building's serial number, so another building of the same type does not do. It
    // also wraps finders for panels, whose buttons then count only while that building stays
    // selected.
    return [=](Overlay& overlay) { return selected() && selected()->getSn() == overlay.about().number(1) ? find(overlay) : FoundTarget(); };
}

FoundTarget trainButton(Overlay& overlay)
{
    if (!restingFace() || !selected() || selected()->type() != BuildingType::Troops) return {};
    // Ready even if the button is not found: a selected yard on a resting main screen is enough.
    return {buildingButton("btn_add_army")(overlay).node, true};
}

FoundTarget confirmPlace(Overlay&)
{
    using namespace BuildingType;
    constexpr int32_t kTaught[] = {Troops, GunTower, GoldStore, OilStore, Radar};
    const City* city = City::shown();
    // The button counts only for the building types listed above, and only while the city is on
    // show and not locked. Until then the step waits.
    if (!selected() || std::ranges::count(kTaught, selected()->type()) == 0 || !city || !city->isShown() || city->isLocked()) return {};
    return city->getBuildingBuildUI()->getYesBtnNode();
}

// ---- The build menu

constexpr int kDefenceTab = 3;

// Null while the main screen is out of sight.
BuildingModule* buildMenu()
{
    const MainFaceModule* face = MainFaceModule::shown();
    return face && face->isVisible() ? face->getBuildingModule() : nullptr;
}

FoundTarget menuItem(int32_t shopItem, int tab)
{
    const BuildingModule* menu = buildMenu();
    BuildingItem* item = menu ? menu->getItemBySn(shopItem) : nullptr;
    Node* card = item ? item->root().node("node_content.size") : nullptr;
    // The card is returned even while another tab is open, but not as ready. A card that is not
    // null implies a menu, so getTabIndex() is reached only with one.
    return {card, card && card->isVisible() && menu->getTabIndex() == tab};
}

// The second argument is the shop item and the third its tab; defenceItem() fixes the tab at 3 and
// reads no third one.
FoundTarget itemOfTab(Overlay& overlay) { return menuItem(overlay.about().number(2), overlay.about().number(3)); }
FoundTarget defenceItem(Overlay& overlay) { return menuItem(overlay.about().number(2), kDefenceTab); }

// A battle counts as a panel too: a guide that begins meanwhile waits for its end.
TargetFinder withoutPanels(TargetFinder find)
{
    return [=](Overlay& overlay) {
        // Asked before any panel is closed, so that a search which has to wait leaves the screen
        // as it is.
        if (overlay.isBelowDialog()) return FoundTarget();
        // Panels are closed only if the main screen with its build menu is in sight behind them.
        if (buildMenu()) modules().removeNormalModules();
        return find(overlay);
    };
}

FoundTarget scrolledItem(Overlay& overlay)
{
    BuildingModule* menu = buildMenu();
    // The menu's own animation must be over before the list is scrolled to the item.
    if (!menu || !menu->isVisible() || !menu->isAniOver() || overlay.isBelowDialog()) return {};
    modules().removeNormalModules();
    const int32_t shopItem = overlay.about().number(1);
    // Passing the open tab makes the tab test in menuItem() hold by itself, so only the card's
    // visibility decides.
    const FoundTarget found = menuItem(shopItem, menu->getTabIndex());
    // A ready result implies that the item exists, so it can be fetched again without a test. Only
    // x matters, as the list is scrolled sideways.
    if (found.ready) DisplayUtil::SetScrollViewPos(menu->getCSBNode(), "scroll", {menu->getItemBySn(shopItem)->position().x, 0}, true);
    return found;
}

// ---- Buildings on the map

BuildingUnit* heldStill(BuildingUnit* unit)
{
    // A target that the player could drag would move away from the step. Null passes through, so
    // callers can hand over a failed search as it is.
    if (unit) unit->disableDrag();
    return unit;
}

FoundTarget building(Overlay& overlay)
{
    return City::shown() ? heldStill(City::shown()->getBuildingByConfId(overlay.about().number(1))) : nullptr;
}

// Ready also without one: then the overlay ends the guide.
FoundTarget idleBuilding(Overlay& overlay)
{
    City* city = City::shown();
    if (!city) return {};
    BuildingUnit* unit = heldStill(city->getBuildingByType(overlay.about().number(1), true));
    // Brings the building into view, since it may stand anywhere in the city.
    if (unit) city->moveToPos(unit->position());
    return {unit, true};
}

FoundTarget yard(Overlay& overlay)
{
    if (!City::shown()) return {};
    // The argument is a serial number, but the city finds its units by the id that is the key of
    // this list, so the record has to be found first. The cast leaves out records that are no
    // yards.
    for (const auto& [id, record] : cityModel().getBuildingList())
        if (dynamic_cast<const TroopData*>(record.get()) && record->serialNumber == overlay.about().number(1))
            return heldStill(City::shown()->getBuildingUnitByID(id));
    return {};
}

// ---- The world

// Null while it is not what the player looks at, and while its camera moves: then it would not answer a tap.
const WorldMap* restingMap()
{
    const WorldMap* map = WorldModule::map();
    const bool isSeen = map && map->isShown() && WorldModuleUi::shown() && WorldModuleUi::shown()->isVisible();
    // isSeen comes first, so the map is asked about its animations only once it is known to exist.
    // A panel over the main screen also makes the map count as not at rest.
    return isSeen && !map->isInAnyAni() && !modules().isHaveModuleShowOnMainFace() ? map : nullptr;
}

FoundTarget worldCity(Overlay& overlay)
{
    const WorldCityUi* city = restingMap() ? restingMap()->getCityUiById(overlay.about().number(1)) : nullptr;
    return city ? below(city->getNode(), "btn_1") : nullptr;
}

FoundTarget cloud(Overlay& overlay)
{
    const WorldCloudUi* view = restingMap() ? restingMap()->getCloudUiById(overlay.about().number(1)) : nullptr;
    return view ? below(view->getNode(), "node_content.node_unlock.btn_unlock_1") : nullptr;
}

FoundTarget worldHelp(Overlay& overlay)
{
    // The factory's finder is made and called on the spot, to add the test for a resting map to
    // the search in two places.
    return restingMap() ? layoutNode(ModuleId::WorldUi, "btn_help", "right_top.btn_help")(overlay) : FoundTarget();
}

FoundTarget collectButton(Overlay&)
{
    const WorldResCityMenuUi* menus = WorldModuleUi::shown() ? WorldModuleUi::shown()->getResCityMenu() : nullptr;
    return menus ? below(menus->getMenu(), "node_content.node_attack.btn_attack") : nullptr;
}

FoundTarget openCloudButton(Overlay&)
{
    const WorldCityMenuUi* menus = WorldModuleUi::shown() ? WorldModuleUi::shown()->getCityMenu() : nullptr;
    return menus ? below(menus->getCloudMenu(), "node_content.node_attack.btn_unlock") : nullptr;
}

// ---- The battle

BattleFaceItem* battleFace()
{
    const auto* battle = modules().get<BattleModule>(ModuleId::Battle);
    return battle ? battle->getFaceItem() : nullptr;
}

// Passes null on, so a skill or troop that the battle screen does not have yet makes the step
// wait.
Node* buttonOf(BattleButton* item) { return item ? item->root().node("btn_1") : nullptr; }

TargetFinder skill(int32_t type)
{
    return [=](Overlay&) { return battleFace() ? buttonOf(battleFace()->getSkillItem(type)) : nullptr; };
}

FoundTarget firstTroop(Overlay&) { return battleFace() ? buttonOf(battleFace()->getFirstBattleTroopItem()) : nullptr; }
FoundTarget group(Overlay& overlay) { return battleFace() ? below(battleFace()->getGroupNode(overlay.about().number(1)), "btn") : nullptr; }

// ---- What the scripts make

FoundTarget ofScripts(Overlay& overlay)
{
    // The scripts get the step's smallTarget and may return an object of any kind; one that is no
    // node becomes null through the cast.
    return dynamic_cast<Node*>(LuaFuncList::getGuideTarget(std::string(overlay.step()->smallTarget)));
}

FoundTarget story(Overlay& overlay)
{
    // A copy, so that the values read after the call into the scripts do not depend on the overlay
    // still being at this step.
    const ConfGuide step = *overlay.step();
    const std::vector<const ConfPlot*> lines = GuideModel::Instance()->getPlotGuides(step.front);
    auto* dialog = lines.empty() ? nullptr : dynamic_cast<PlotModule*>(LuaFuncList::sendShowModuleHOOK(ModuleId::Plot));
    // Without lines or without a dialog the step counts as needing nothing, or the guide would
    // wait for a story that cannot come.
    if (!dialog) return FoundTarget::nothingNeeded();
    // As a child of the overlay the dialog also leaves the stage with it.
    overlay.addChild(dialog);
    // Time and lines are handed over before doPlot() sets the dialog going. A step without autoRun
    // passes 0, whatever its autoRunTime says.
    dialog->setAutoRunTime(step.autoRun ? step.autoRunTime : 0);
    dialog->setData(lines);
    dialog->doPlot();
    return dialog;
}

} // namespace

// A kind without an entry counts in setupGuide() as needing no target, so a new kind that has to
// point at something must be added here. Never is the opposite case: its finder is never ready.
TargetFinders targetFinders()
{
    using enum StepKind;
    // One finder serves three kinds of step that point at the same button.
    const TargetFinder home = layoutNode(ModuleId::WorldUi, "right_down.btn_home");
    // clang-format off
    return {
        {Never,            [](Overlay&) { return FoundTarget(); }},
        {Rectangle,        [](Overlay&) { return FoundTarget::nothingNeeded(); }},
        {OfScripts,        ofScripts},
        {Story,            story},

        {BuildButton,      unlessBuilt(faceButton("node_left_down.btn_shop"))},
        {MailButton,       unlessBuilt(faceButton("node_left.node_btns.node_mail.btn_mail"))},
        {WorldButton,      faceButton("node_right_down.btn_attack")},
        {MainGift,         faceButton("node_right_down.btn_maingift")},
        {PowerGauge,       layoutNode(ModuleId::MainFace, "node_right_top.node_main_power.btn_power_0",
                                                          "node_left_down.node_main_power.btn_power_0")},

        {MenuItem,         withoutPanels(itemOfTab)},
        {DefenceItem,      defenceItem},
        {DefenceItemAlone, withoutPanels(defenceItem)},
        {ScrolledMenuItem, scrolledItem},
        {ConfirmPlace,     confirmPlace},

        {Building,         building},
        {IdleBuilding,     idleBuilding},
        {Yard,             yard},
        {TrainButton,      trainButton},
        {SquadButton,      buildingButton("btn_change_team")},
        {WeaponButton,     buildingButton("btn_weapon")},
        {PowerUpButton,    buildingButton("btn_powerup")},
        {UpgradeButton,    ofNamedBuilding(buildingButton("btn_update"))},
        {HeroesButton,     ofNamedBuilding(buildingButton("btn_build_hero"))},
        {DefendersButton,  ofNamedBuilding(buildingButton("btn_build_defend"))},

        {UpgradeWithTime,  ofNamedBuilding(panelNode(ModuleId::BuildingUpgrade, "node_BuildingUpgradeBtn.btn_no"))},
        {UpgradeAtOnce,    ofNamedBuilding(panelNode(ModuleId::BuildingUpgrade, "node_BuildingUpgradeBtn.btn_yes"))},
        {ConfirmSpending,  ofNamedBuilding(spendingOk)},
        {UnlockedOk,       unlockedOk},
        {FirstSoldier,     firstSoldier},
        {SecondWeapon,     panelNode(ModuleId::WeaponSwitch, "node_2.btn_1")},
        {ThirdWeapon,      panelNode(ModuleId::WeaponSwitch, "node_3.btn_1")},
        {Squad,            panelNode(ModuleId::ChangeTeam, "node_%d.btn_1")},
        {SquadOk,          panelNode(ModuleId::ChangeTeam, "btn_yes")},
        {MailTab,          mailTab},
        {MailAttachment,   panelNode(ModuleId::MailContent, "node_attachment.btn_get")},
        {Naming,           opens(ModuleId::CreateRole)},
        {OpenWhatNext,     opens(ModuleId::GuideNextStep)},
        {WhatNextOk,       whatNextOk},

        {HomeButton,       home},
        {Replay,           home},
        {LastHomeButton,   home},
        {WorldHelp,        worldHelp},
        {WorldCity,        worldCity},
        {Cloud,            cloud},
        {CollectPoint,     collectButton},
        {OpenCloud,        openCloudButton},

        {FirstSkill,       skill(1)},
        {SecondSkill,      skill(2)},
        {FirstTroop,       firstTroop},
        {BattleGroup,      group},
    };
    // clang-format on
}

} // namespace varn
