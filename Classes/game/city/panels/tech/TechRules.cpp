/*
 * Answers from the config rows and the player's model what a technology still needs and which line
 * of research could take it. It keeps no state, so each call sees the model as it is now. A panel
 * asks requirementOf while it draws and chooseLine when the player presses, and goes on to
 * offerGoldenLine where the rent is too short.
 */
#include "game/city/panels/tech/TechRules.h"

#include "game/city/panels/BuildingRows.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfBuildingType.h"
#include "game/config/ConfResearch.h"
#include "game/config/ConfTech.h"
#include "game/model/ItemModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/PanelKit.h"

#include <algorithm>

namespace varn {

static const MainCityModel& city() { return *MainCityModel::Instance(); }
static bool isBusy(const ResearchWorker& line) { return line.techId >= 1 && line.researchTime.told() >= 1; }

const ConfTech& nextLevelOf(const ConfTech& tech)
{
    const auto* next = rowOf<ConfTech>(tech.nextLevelSn);
    return next ? *next : tech;
}

int32_t heldItems(int32_t itemSn) { return ItemModel::Instance()->getItemNumBySnId(itemSn, true); }
bool needsActivation(const ConfActor& unit) { return unit.unlockItemNum != 0 && !city().isSoldierActive(unit.category); }

int32_t shownFormOf(const ConfTech& tech)
{
    const auto* unit = tech.techType == TechType::Actor ? rowOf<ConfActor>(tech.sn) : nullptr;
    const bool golden = unit && city().getRealActivedTypeSn(unit->category, tech.sn) == tech.upgradeGold;
    return golden ? int32_t{tech.upgradeGold} : int32_t{tech.sn};
}

std::string buildingNameOf(int32_t buildingType)
{
    const BuildingData* own = city().getBuildingDataByType(buildingType);
    if (const auto* level = own ? rowOf<ConfBuilding>(own->confid) : nullptr) return level->name;
    const auto* kind = rowOf<ConfBuildingType>(buildingType);
    return kind ? kind->name : std::string();
}

TechRequirement requirementOf(const ConfTech& tech)
{
    const LangManager& texts = *LangManager::Instance();
    // Buildings are asked of the next level, since that is the one to be reached. At the highest
    // level this is the row itself.
    const ConfTech& next = nextLevelOf(tech);
    switch (city().holdOn(tech)) {
    case TechHold::None: break;
    case TechHold::Highest: return {TechRequirement::Highest, texts.getStr("full_level")};
    case TechHold::Building:
        return {TechRequirement::Locked, missingBuilding(next.barrackBuildingType, next.barrackLevel).value_or(std::string())};
    case TechHold::Researching: return {TechRequirement::Researching};
    case TechHold::Agency: return {TechRequirement::Locked, texts.getFormatStr("tech_locked_tip", tech.laboratoryLevel)};
    case TechHold::Dock: return {TechRequirement::Locked, texts.getFormatStr("tech_locked_tip_sea", tech.seaDockLevel)};
    }
    return {};
}

// The order of the wanted types counts: the first idle line settles the answer, even if a later
// one would last longer.
LineChoice chooseLine(const std::vector<ResearchWorker>& lines, const std::vector<int32_t>& wanted, int32_t seconds)
{
    for (const int32_t type : wanted) {
        const auto line = std::ranges::find(lines, type, &ResearchWorker::type);
        if (line == lines.end() || isBusy(*line)) continue;
        // Whole seconds, and strictly more than the work takes: for 3600 seconds a rent of 3600500
        // ms gives 3600 and is too short, one of 3601000 ms is enough.
        const bool lasts = !line->golden || line->permanent || line->rentTime.left() / 1000 > seconds;
        return lasts ? LineChoice::Free : LineChoice::RentTooShort;
    }
    return lines.empty() ? LineChoice::Free : LineChoice::AllBusy;
}

bool offerGoldenLine()
{
    const auto* rent = rowOf<ConfResearch>(ResearchWorker::Golden);
    // The false lets the caller go on with another offer, as no dialog was opened.
    if (!rent) return false;
    const LangManager& texts = *LangManager::Instance();
    askSpend(texts.getStr("research_line_time_not_enough_title"), texts.getStr("research_line_time_not_enough"), rent->cost,
             [] { BuildingCSHelper::CSBuyResearchQueue(); });
    return true;
}

} // namespace varn
