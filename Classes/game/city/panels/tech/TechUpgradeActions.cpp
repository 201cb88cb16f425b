// The buttons of a technology's panel. Dialogs answer later, so they hold numbers and nothing of the panel.
#include "game/city/CityEvents.h"
#include "game/city/panels/tech/ItemDropModule.h"
#include "game/city/panels/tech/TechRules.h"
#include "game/city/panels/tech/TechUpgradeModule.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfItem.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/ConfTech.h"
#include "game/config/ModuleId.h"
#include "game/core/script/Cpp2LuaManager.h"
#include "game/model/CurrencyModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/ToBuy.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <shared.pb.h>
#include <tech.fwd.h>

namespace varn {

static ModuleManager& modules() { return *ModuleManager::Instance(); }
static const LangManager& texts() { return *LangManager::Instance(); }

void TechUpgradeModule::initTab1()
{
    const PanelPart tab = page();
    // Asked at the click and not now: the buttons are bound while the panel is built, before
    // setData has given it a technology. Until then the number is 0.
    const auto tech = [this] { return m_pTechConf ? int64_t{m_pTechConf->sn} : 0; };
    const auto unit = [this] { return m_pStarLevel ? int64_t{m_pStarLevel->category} : 0; };
    tab.click("node_BuildingUpgradeBtn.btn_no", &TechUpgradeModule::onBtnUpgrade, MsgId::CSUpgradeTech, tech);
    tab.click("node_BuildingUpgradeBtn.btn_yes", &TechUpgradeModule::onBtnComplete, MsgId::CSUpgradeTech, tech);
    tab.click("node_BuildingUpgradeBtn_0.btn_advanced", &TechUpgradeModule::onBtnAdvanced, MsgId::CSSoldierStarUpgrade, unit);
    tab.click("node_BuildingUpgradeBtn_0.btn_tips", &TechUpgradeModule::onBtnDrawing);
    tab.click("node_BuildingCost_unlock.btn_unlock", &TechUpgradeModule::onBtnunlockSoldier, MsgId::CSSoldierActive);
    tab.click("node_BuildingCost_unlock.node_item.btn_tips", &TechUpgradeModule::onBtnunlockSoldierTip);
    // Both blocks have this button, because showOffer shows either the one or the other.
    for (const char* block : {"node_BuildingUpgradeUnlock", "node_BuildingCost"})
        tab.part(block).click("node_vip_unlock.btn_grow", [] { modules().showModule(ModuleId::VipGrowth); });
}

// Static, because the dialog's answer in onBtnComplete calls it without a panel. The screen may be
// closed already, so it is looked up by its id.
void TechUpgradeModule::closeResearchScreen()
{
    MainCityModel::Instance()->closeTechModuleToLua();
    if (BaseUIModule* screen = modules().getModule(ModuleId::Technology)) screen->remove();
}

// Reads the row without a check, so callers test m_pTechConf first. It tells the player itself
// when the level is too low, and the caller only has to return.
bool TechUpgradeModule::vipAllows() const
{
    if (PlayerModel::Instance()->getHuman().viplevel() >= m_pTechConf->needVipSn) return true;
    notify("vip_not_use3");
    return false;
}

void TechUpgradeModule::onBtnUpgrade()
{
    const std::vector<ResearchWorker>* lines = MainCityModel::Instance()->getResearchWorkers();
    if (!m_pTechConf || !vipAllows() || !lines) return;
    const ConfTech& tech = *m_pTechConf;
    // Chosen before the panel closes. After remove() nothing of the panel's own data is read, only
    // this value and the config row that `tech` refers to.
    const LineChoice line = chooseLine(*lines, tech.workerTypes, tech.upgradeTime);
    remove();
    // If there is no price for the golden line the offer fails, and the next branch takes over as
    // if all lines were busy.
    if (line == LineChoice::RentTooShort && offerGoldenLine()) return;
    if (line != LineChoice::Free)
        return Cpp2LuaManager::Instance()->send2Lua(
            Cpp2LuaType::ResourceOffer, {{"enterType", "2"}, {"currentBuildingId", "0"}, {"techId", std::to_string(int32_t{tech.sn})}});
    // Resources come after the line, so a player without a free line is never asked to buy them
    // first.
    if (const std::vector<ResPair> missing = toBuy(PlayerModel::Instance()->getNotEnoughRes(&tech)); !missing.empty())
        return sendMissing(PaidFunction::Research, missing, {int32_t{tech.sn}, 0});
    BuildingCSHelper::CSUpgradeTech(tech.sn, 0);
    closeResearchScreen();
}

// Finishes at once for diamonds, so neither the lines nor the resources are checked here.
void TechUpgradeModule::onBtnComplete()
{
    if (!m_pTechConf || !vipAllows()) return;
    // Holds the number by value and finds the panel by its id, since the panel may be closed or
    // show something else when the player agrees.
    const auto send = [sn = int32_t{m_pTechConf->sn}] {
        BuildingCSHelper::CSCompleteUpgradeTech(sn, 0);
        closeResearchScreen();
        if (BaseUIModule* panel = modules().getModule(ModuleId::TechUpgrade)) panel->remove();
    };
    askSpend("tips_complete_tech", "tips_complete_tech_content", CurrencyModel::Instance()->completeTechDiamond(m_pTechConf), send,
             m_pTechConf->techName);
}

void TechUpgradeModule::onBtnAdvanced()
{
    // Only showSoldier sets this, for a technology that is already there, so m_pTechConf needs no
    // check of its own below.
    if (!m_pStarLevel) return;
    // Holding exactly the quantity is enough: with 30 needed, 29 bring the notice and 30 the
    // question.
    if (heldItems(m_pStarLevel->blueprintId) < m_pStarLevel->quantity)
        return modules().showNotice(texts().getStr("upStarLevelLimit"), engine::Color3B(255, 0, 0));
    askYesNo(texts().getStr("tips_complete_tech"),
             texts().getFormatStr("tips_complete_tech_star_content", m_pStarLevel->quantity, m_pTechConf->techName),
             [sn = int32_t{m_pStarLevel->sn}] {
                 // An earlier request may have been answered meanwhile: the next star has another price.
                 const auto* star = rowOf<ConfStarLevel>(sn);
                 // Compares addresses and not contents: the model must still name this very row as
                 // the soldier's present star.
                 if (star && MainCityModel::Instance()->getStarLevelData(star->category) == star)
                     BuildingCSHelper::CSSoldierStarUpgrade(star->category);
             });
}

void TechUpgradeModule::onBtnDrawing()
{
    if (!m_pStarLevel) return;
    // Copied before the other panel opens, so that nothing of this one is needed afterwards.
    const int32_t item = m_pStarLevel->blueprintId;
    if (auto* panel = dynamic_cast<ItemDropModule*>(modules().showModule(ModuleId::ItemDrop))) panel->setData(item);
}

void TechUpgradeModule::onBtnunlockSoldier()
{
    // A unit's row has the same number as its technology. Buildings and skills find none here, and
    // the button does nothing.
    const auto* unit = m_pTechConf ? rowOf<ConfActor>(m_pTechConf->sn) : nullptr;
    const auto* item = unit ? rowOf<ConfItem>(unit->unlockItemId) : nullptr;
    if (!item) return;
    // The items are checked before the building, so a player who lacks both hears of the items
    // first.
    if (heldItems(unit->unlockItemId) < unit->unlockItemNum) return notify("soldier_unlock_not");
    if (MainCityModel::Instance()->levelOf(m_pTechConf->barrackBuildingType) < m_pTechConf->barrackLevel)
        return notify("soldier_unlock_not2", m_pTechConf->barrackLevel, buildingNameOf(m_pTechConf->barrackBuildingType));
    // The dialog gets the category as a number, as the panel may show another soldier by the time
    // it is answered.
    askYesNo(texts().getStr("tip_title"), texts().getFormatStr("soldier_unlock_open", unit->unlockItemNum, item->name),
             [category = int32_t{unit->category}] { BuildingCSHelper::CSSoldierActive(category); });
}

void TechUpgradeModule::onBtnunlockSoldierTip()
{
    constexpr int32_t kOfTheSea = 1;
    if (m_pTechConf && m_pTechConf->unlockType == kOfTheSea)
        modules().showTipInfoModule(
            texts().getStr("seaarmy_unlock_name"), texts().getStr("seaarmy_unlock_txt"), texts().getStr("ok"), nullptr);
    else modules().showModule(ModuleId::SoldierActivationHelp);
}

void TechUpgradeModule::onBtnTab(int tab)
{
    if (!m_pTechConf) return;
    const int32_t sn = m_pTechConf->sn;
    // The rifleman's panel stays on the tab it shows; the player only gets a message.
    if (const auto* unit = rowOf<ConfActor>(sn); unit && unit->category == ActorCategory::Rifleman) return notify("tech_module_tips");
    showTab(tab);
    // The first tab is filled by showTechnology, which leaves the others alone. For those the
    // event carries the technology's number, so that a listener knows what to fill them with.
    if (tab == 1) ResponderManager::dispatch(Event::TechUpgradeTab);
    else ResponderManager::dispatch(Event::TechSpecialTab, std::to_string(sn));
}

} // namespace varn
