/*
 * Carries out what the buttons of a selected building ask for. Each handler checks the unit and
 * its state, and then opens a panel, asks a question or sends a request straight away. An answer
 * may come much later, so the callbacks hold ids instead of the unit, and those that pay to finish
 * building or training look the unit up again and work out the price anew. What cannot be done
 * mostly ends quietly, with a notice only where the top level is reached.
 */
#include "game/city/mainface/BuildingActions.h"

#include "game/city/CityEvents.h"
#include "game/city/building/ResourceUnits.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/panels/BuildingDetailModule.h"
#include "game/city/panels/BuildingUpgradeModule.h"
#include "game/city/scene/City.h"
#include "game/city/wall/WallGroupUnit.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuildStarLevel.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfBuyDeco.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfItem.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ConfShopItem.h"
#include "game/config/ConfSparStrengthen.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/model/BufferModel.h"
#include "game/model/CurrencyModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/ToBuy.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/MonumentCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/dialogs/TipsPanelTradeModule.h"
#include "game/ui/PanelKit.h"

#include <city.pb.h>
#include <monument.pb.h>

namespace varn::BuildingActions {

namespace {

MainCityModel& city() { return *MainCityModel::Instance(); }
const PlayerModel& player() { return *PlayerModel::Instance(); }
const LangManager& texts() { return *LangManager::Instance(); }
ModuleManager& modules() { return *ModuleManager::Instance(); }
int32_t diamondsFor(int32_t seconds) { return CurrencyModel::Instance()->speedDiamond(seconds); }

// Null when it is gone, or that countdown has ended.
const BuildingUnit* stillCounting(int64_t id, int32_t countdown)
{
    const BuildingUnit* unit = City::shown() ? City::shown()->getBuildingUnitByID(id) : nullptr;
    return unit && unit->isCounting(countdown) ? unit : nullptr;
}

// ---- Upgrading

std::vector<ResPair> paidForWorkAt(const BuildingUnit& unit)
{
    // A standing building was paid for by its own ConfBuilding row; one still under construction
    // was bought in the shop, so its price is looked up there below.
    if (!unit.getData() || unit.getData()->status != BuildingStatus::UnderConstruction) {
        const auto* row = rowOf<ConfBuilding>(unit.getSn());
        return row ? player().getResPair(row) : std::vector<ResPair>();
    }
    std::vector<ResPair> price; // one made from a permit has a row of its own
    // A building can have two shop rows, one that needs an item and one that does not; the
    // record's "extra" tells which was used. With no match the price stays empty.
    for (const auto& [sn, goods] : ConfShopItem::m_rows)
        if (goods.buildingID == unit.getSn() && (goods.needItemId != 0) == unit.getData()->extra) price = player().getResPair(&goods);
    return price;
}

void askToCancelWork(const BuildingUnit& unit)
{
    // Cancelling is weighed against what the work cost: if the stores have no room for it, the
    // question warns of that instead of asking plainly.
    const bool overflows = player().isNotEnoughSpace(paidForWorkAt(unit));
    askYesNo(texts().getStr(overflows ? "tips_res_full_title" : "tips_upgrade_cancel"),
             texts().getFormatStr(overflows ? "tips_res_full_content" : "tips_upgrade_cancel_content", unit.getConf()->name),
             [id = unit.getUUID()] { BuildingCSHelper::CSCancelBuilding(id); });
}

bool hasNextStar(int64_t id)
{
    // Only defence buildings have stars. The next one is the row of the same class and type with a
    // star level one higher: from star 2, the row of star 3.
    const ConfBuildStarLevel* star = city().getDefenceBuilding(id) ? city().getDefenceBuildingStarLevel(id) : nullptr;
    return star && firstRow<ConfBuildStarLevel>([&](const ConfBuildStarLevel& next) {
               return next.buildingClass == star->buildingClass && next.buildingType1 == star->buildingType1 &&
                      next.starLevel == star->starLevel + 1;
           });
}

bool canRise(const BuildingData& building)
{
    // Either is enough: a building at its last level can still rise by a star.
    const auto* row = rowOf<ConfBuilding>(building.confid);
    return row && (row->nextLevelSn != 0 || hasNextStar(building.id));
}

// A row is raised from its lowest walls on.
std::vector<BuildingData*> lowestOf(std::vector<BuildingData*> walls)
{
    // Walls that are missing or cannot rise go first. canRise() also proves that the row exists,
    // which levelOf reads without a check.
    std::erase_if(walls, [](const BuildingData* wall) { return !wall || !canRise(*wall); });
    const auto levelOf = [](const BuildingData* wall) { return rowOf<ConfBuilding>(wall->confid)->level; };
    // The minimum of an empty range is undefined, so this must come before it.
    if (walls.empty()) return walls;
    // Walls of levels 3, 5, 3 and 4 leave the two of level 3.
    const int32_t lowest = levelOf(std::ranges::min(walls, {}, levelOf));
    std::erase_if(walls, [&](const BuildingData* wall) { return levelOf(wall) != lowest; });
    return walls;
}

BuildingUpgradeModule* openUpgrade() { return dynamic_cast<BuildingUpgradeModule*>(modules().showModule(ModuleId::BuildingUpgrade)); }

// The price is that of now: the dialog may have been open for a while.
void finishWork(int64_t id)
{
    // The work may have ended while the question was open; then nothing is sent or paid.
    const BuildingUnit* unit = stillCounting(id, CountdownType::Build);
    if (!unit) return;
    const int32_t price = priceToFinish(*unit, FinishBuilding);
    // Free finishing has a request of its own, and a switch that counts as on when it is not set.
    // With the switch off, even a price of 0 goes through payDiamonds().
    if (price <= 0 && ServerConfig::Instance()->getSwitchBool("check_free_complete_building", true))
        return BuildingCSHelper::CSFreeCompleteBuilding(id);
    payDiamonds(price, [id] { BuildingCSHelper::CSCompleteBuildingWorker(id, 0); });
}

// Looks the unit up again like finishWork(), but training has no free request: its price goes to
// payDiamonds() whatever it is.
void finishTraining(int64_t id)
{
    if (const BuildingUnit* unit = stillCounting(id, CountdownType::Training))
        payDiamonds(priceToFinish(*unit, FinishTraining), [id] { BuildingCSHelper::CSCompleteBuildingActors(id); });
}

// The question closes when the work has ended.
void closeAfter(int32_t countdown, int64_t id, BaseUIModule* question)
{
    askOnlyWhile([id, countdown] { return stillCounting(id, countdown) != nullptr; }, question);
}

// While the dialog is open its price follows the building's countdown, down to nothing.
void askToFinish(int64_t id, const char* titleKey, const std::string& text, int32_t price, FinishCostType work)
{
    const bool trains = work == FinishTraining;
    // The price given here is only text for the dialog. Its answer carries the id and the sort of
    // work, and the amount to pay is worked out again on confirming.
    TipsPanelTradeModule* dialog = modules().showTipsTradeModule(
        texts().getStr(titleKey), text, std::to_string(price), [id, trains] { trains ? finishTraining(id) : finishWork(id); }, nullptr);
    if (!dialog) return;
    city().setSpeedUpBuildingId(id);
    closeAfter(trains ? CountdownType::Training : CountdownType::Build, id, dialog);
}

// ---- Clearing

void clearObstacle(int64_t id, int32_t sn)
{
    const auto* row = rowOf<ConfSceneObject>(sn);
    // This runs as the callback of the worker check, so the obstacle may be gone by now.
    if (!row || !city().getBuildingDataById(id)) return;
    // When resources are missing, the purchase is sent with the id of the obstacle, and neither
    // the question nor the removal below follows.
    if (const std::vector<ResPair> missing = toBuy(player().getNotEnoughRes(row)); !missing.empty())
        return sendMissing(PaidFunction::ClearObstacle, missing, {id, 0});
    const auto remove = [id] { BuildingCSHelper::CSRemoveBuilding(id, 0); };
    // Clearing without a cost needs no question.
    if (row->clearCost <= 0) return remove();
    askYesNo(texts().getStr("remove"),
             texts().getFormatStr("tips_remove_content", row->clearCost, MainCityModel::getResName(row->clearResource), row->name), remove);
}

std::string strengthenQuestion(const DecoData& statue, const ConfSparStrengthen& means, const std::string& item)
{
    // Whole hours only: 5400 seconds give 1.
    const int32_t hours = means.durationTime / 3600;
    // A statue that is strengthened already gets a text without the coefficient.
    if (statue.strengthenId != 0) return texts().getFormatStr("statue_strength_info2", means.strengthenItemNum, item, hours);
    // A fraction such as 1.5 is passed as a number, while a whole value such as 2 goes to another
    // text as the string "2", without decimals.
    if (means.coefficient != std::trunc(means.coefficient))
        return texts().getFormatStr("statue_strength_info", means.strengthenItemNum, item, static_cast<double>(means.coefficient), hours);
    return texts().getFormatStr(
        "statue_strength_info_string", means.strengthenItemNum, item, engine::format("%.0f", means.coefficient), hours);
}

} // namespace

int32_t priceToFinish(const BuildingUnit& unit, FinishCostType work)
{
    // Training is priced by its time left alone; the free seconds count only for building.
    if (work == FinishTraining) return diamondsFor(unit.getGoldenResearchLeftTime());
    const int32_t free = BufferModel::Instance()->getBuffInfoByType(BuffClass::Player, BuffEffect::FreeBuildingSeconds).addvalue();
    // The free seconds are a threshold, not a discount. With 300 free, 240 seconds left cost
    // nothing, but 301 are priced as the full 301. Without the buff no time is free by this rule.
    return free > 0 && free >= unit.getUpgradeLeftTime() ? 0 : diamondsFor(unit.getUpgradeLeftTime());
}

void onBtnInfo(BuildingUnit& unit)
{
    // Statues have no detail panel here; whoever listens to the event answers.
    if (unit.type() == BuildingType::Decoration) return ResponderManager::dispatch(Event::StatueInfoAsked);
    // The counted reference keeps the record alive while the panel opens, even if the unit lets go
    // of it.
    const engine::RefPtr<BuildingData> record = unit.getData();
    if (!record) return;
    if (auto* panel = dynamic_cast<BuildingDetailModule*>(modules().showModule(ModuleId::BuildingDetail)))
        panel->setData(record->confid, record->id);
}

void onBtnUpdate(BuildingUnit& unit)
{
    // While work is under way the same button cancels it, for a row of walls too.
    if (unit.isCounting(CountdownType::Build)) return askToCancelWork(unit);
    const auto* row = dynamic_cast<WallGroupUnit*>(&unit);
    if (!row) return onBtnBuildUpdate(unit);
    // Only the lowest walls of the row that can still rise reach the panel, so a mixed row evens
    // out step by step. An empty list means that every wall is at its top.
    const std::vector<BuildingData*> walls = lowestOf(row->getDatas());
    if (walls.empty()) return notify("building_upgrade_top");
    if (BuildingUpgradeModule* panel = openUpgrade()) panel->setDatas(walls);
}

void onBtnBuildUpdate(BuildingUnit& unit)
{
    const engine::RefPtr<BuildingData> record = unit.getData();
    if (!record) return;
    if (!canRise(*record)) return notify("building_upgrade_top");
    if (BuildingUpgradeModule* panel = openUpgrade()) panel->setData(*record);
}

// A building countdown goes first; anything else is taken for training.
void onBtnFinishNow(BuildingUnit& unit) { unit.isCounting(CountdownType::Build) ? onBtnSpeed(unit) : onBtnAddArmySpeed(unit); }

void onBtnSpeed(BuildingUnit& unit)
{
    const int32_t price = priceToFinish(unit, FinishBuilding);
    // Free work is finished at once, without a dialog.
    if (price < 1) return BuildingCSHelper::CSFreeCompleteBuilding(unit.getUUID());
    askToFinish(unit.getUUID(), "tips_speedup", texts().getFormatStr("tips_speedup_content", price, unit.getConf()->name), price,
                FinishBuilding);
}

void onBtnAddArmy(BuildingUnit& unit)
{
    const auto* yard = dynamic_cast<BaseTroopUnit*>(&unit);
    if (!yard) return;
    const int64_t id = unit.getUUID();
    // An idle yard opens a panel at once: the plain one for a refill, otherwise the one for
    // changing, which is told whether the yard is full. A yard that is producing falls through to
    // the question about cancelling.
    if (!yard->isProducing()) {
        const ProduceChange change = yard->isShowProduceChange();
        if (change == ProduceChange::Refill) return modules().showArmyProduce(id);
        return modules().showArmyProduceChange(id, change == ProduceChange::Full);
    }
    const ConfActor* trained = yard->getActorConf();
    // Without a row for the trained actor this is false, so the texts below read its name only
    // when there is one.
    const bool overflows = trained && player().isNotEnoughSpace(player().getResPair(trained));
    askYesNo(texts().getStr(overflows ? "tips_res_full_title" : "tips_speedup_army_cancel"),
             overflows ? texts().getFormatStr("tips_res_full_content_army", trained->name)
                       : texts().getFormatStr("tips_speedup_army_cancel_content", unit.getConf()->name),
             [id] { BuildingCSHelper::CSCancelBuildActors(id); });
}

void onBtnAddArmySpeed(BuildingUnit& unit)
{
    const int32_t price = priceToFinish(unit, FinishTraining);
    askToFinish(unit.getUUID(), "tips_speedup_army", texts().getFormatStr("tips_speedup_army_content", price), price, FinishTraining);
}

void onBtnCollectRes(BuildingUnit& unit) { BuildingCSHelper::CSCollectBuilding(unit.getUUID()); }

void onBtnRemove(BuildingUnit& unit)
{
    const int64_t id = unit.getUUID();
    const auto* statue = rowOf<ConfDeco>(unit.getSn());
    // What has no ConfDeco row is treated as an obstacle, and that needs a worker. A statue needs
    // none and gives an item back.
    if (!statue) return city().checkWorker([id, sn = unit.getSn()] { clearObstacle(id, sn); });
    // The statue is about to go, so the city is asked to drop its selection as well.
    const auto retrieve = [id] {
        BuildingCSHelper::CSRemoveBuilding(id, 0);
        ResponderManager::dispatch(Event::CityDeselectAsked);
    };
    modules().showTipsTradeResModule(ModuleManager::ItemPairs{{statue->removeGetID, statue->removeGetNum}}, retrieve, nullptr);
}

void onBtnRemoveSpeed(BuildingUnit& unit)
{
    // The free seconds of priceToFinish() do not count here: the whole time left is priced, and a
    // price of 0 does nothing.
    const int32_t price = diamondsFor(unit.getUpgradeLeftTime());
    if (price <= 0) return;
    const int64_t id = unit.getUUID();
    // The question closes by itself when the countdown ends. The answer still checks that the
    // obstacle exists before sending.
    closeAfter(CountdownType::Build, id, askSpend("tips_speedup_remove", "tips_speedup_remove_content", price, [id] {
                   if (city().getBuildingDataById(id)) BuildingCSHelper::CSCompleteBuildingWorker(id, 0);
               }));
}

void onBtnWallSelect(BuildingUnit& unit)
{
    City* shown = City::shown();
    if (!shown) return;
    // A single wall for which isLayDown() holds hands over its selection here and goes no further;
    // the rest is for a row.
    if (auto* wall = dynamic_cast<WallUnit*>(&unit); wall && wall->isLayDown()) return shown->touchUnit(wall->selectWalls());
    auto* row = dynamic_cast<WallGroupUnit*>(&unit);
    if (!row) return;
    // The new row is held by a counted reference while the old selection is cleared, which has to
    // happen before the new one is touched.
    const engine::RefPtr<WallGroupUnit> whole = row->selectWalls();
    city().setCurrentSelectBuilding(nullptr);
    shown->touchUnit(whole);
    shown->updateWalls();
}

void onBtnWallRotate(BuildingUnit& unit)
{
    if (auto* row = dynamic_cast<WallGroupUnit*>(&unit)) row->rotate();
}

void onBtnPatrol(BuildingUnit& unit)
{
    if (auto* flag = dynamic_cast<RallyUnit*>(&unit)) flag->switchActorState();
}

void onBtnPowerUp(BuildingUnit& unit)
{
    // The cast drops the module that showModule() returns, as this handler returns nothing.
    if (unit.type() == BuildingType::WeaponCommand) return void(modules().showModule(ModuleId::PowerUp));
    // The event goes out only after the panel has opened, so the panel is there when it is sent.
    // The last argument is null when the unit's data is not that of a defence.
    if (modules().showModule(ModuleId::PowerUpDefenceSelect))
        ResponderManager::dispatch(Event::DefencePowerUpAsked, unit.getSn(), dynamic_cast<DefenceData*>(unit.getData()));
}

// A member has asked now. Others are offered a league, and may ask again.
void onBtnBuildHelp(BuildingUnit& unit)
{
    unit.onBtnLeagueHelp();
    const BaseUIModule* strip = modules().getBuildingInfoModule();
    if (strip && player().getHuman().unionid() > 0) DisplayUtil::SetNodeVisible(strip->getCSBNode(), "btn_node.btn_guild_help", false);
}

// ---- Statues

void onBtnStatue(BuildingUnit& unit)
{
    const auto* factory = dynamic_cast<TitaniumData*>(unit.getData());
    if (!factory) return;
    const bool making = unit.isCounting(CountdownType::StatueMaking);
    // The countdown is asked first, because monumentId also names the order while the statue is
    // being made, as onBtnCancelStatue() shows. With no countdown, an id means a statue to place,
    // and 0 means that one can be ordered.
    modules().showModule(making ? ModuleId::StatueWait : factory->monumentId != 0 ? ModuleId::StatuePlace : ModuleId::StatueBuild);
}

void onBtnStatueStrength(BuildingUnit& unit)
{
    const auto* statue = dynamic_cast<DecoData*>(unit.getData());
    const auto* means = rowOf<ConfSparStrengthen>(unit.getConf()->gradeID);
    const auto* item = means ? rowOf<ConfItem>(means->strengthenItemId) : nullptr;
    // The item is found only by way of the strengthening row, so this check covers both, and
    // *means can be read below.
    if (!statue || !item) return;
    askYesNo(
        texts().getStr("statue_strength_title"), strengthenQuestion(*statue, *means, item->name),
        [id = statue->id] { MonumentCSHelper::CSStrengthenMonument(id); }, "strengthen");
}

void onBtnCancelStatue(BuildingUnit& unit)
{
    const auto* factory = dynamic_cast<TitaniumData*>(unit.getData());
    // With no factory, or no row for its order, nothing is shown. The dialog lists the item and
    // number which that row sets for cancelling.
    if (const auto* order = factory ? rowOf<ConfBuyDeco>(factory->monumentId) : nullptr)
        modules().showTipsResModule(
            {{order->cancelBuyItemID, order->cancelBuyItemNum}}, texts().getStr("tips_cancel_buy_title"),
            [] { MonumentCSHelper::CSCancelMonument(); }, nullptr);
}

void onBtnSpeedStatue(BuildingUnit& unit)
{
    // The price is that of the click. The request names no building, so only the closing of the
    // question depends on this unit's countdown.
    if (const auto* factory = dynamic_cast<TitaniumUnit*>(&unit))
        closeAfter(CountdownType::StatueMaking, unit.getUUID(),
                   askSpend("tips_speedup", "tips_speedup_statue_content", diamondsFor(factory->getProduceLeftTime()),
                            [] { MonumentCSHelper::CSCompleteMonument(); }));
}

} // namespace varn::BuildingActions
