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
static bool isBusy(const ResearchWorker& line) { return line.techId >= 1 && line.leftTime >= 1; }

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

// An agency or a dock that the player doesn't have holds nothing back.
TechRequirement requirementOf(const ConfTech& tech)
{
    const LangManager& texts = *LangManager::Instance();
    const ConfTech& next = nextLevelOf(tech);
    if (&next == &tech) return {TechRequirement::Highest, texts.getStr("full_level")};
    if (const auto missing = missingBuilding(next.barrackBuildingType, next.barrackLevel)) return {TechRequirement::Locked, *missing};
    const std::vector<ResearchWorker>* lines = city().getResearchWorkers();
    if (lines && std::ranges::any_of(*lines, [&](const ResearchWorker& line) { return isBusy(line) && line.techId == tech.sn; }))
        return {TechRequirement::Researching};
    const auto isBelow = [](int32_t type, int32_t level) { return city().levelOf(type) > 0 && city().levelOf(type) < level; };
    if (isBelow(BuildingType::Research, tech.laboratoryLevel))
        return {TechRequirement::Locked, texts.getFormatStr("tech_locked_tip", tech.laboratoryLevel)};
    if (isBelow(BuildingType::Dock, tech.seaDockLevel))
        return {TechRequirement::Locked, texts.getFormatStr("tech_locked_tip_sea", tech.seaDockLevel)};
    return {};
}

LineChoice chooseLine(const std::vector<ResearchWorker>& lines, const std::vector<int32_t>& wanted, int32_t seconds, int64_t now)
{
    for (const int32_t type : wanted) {
        const auto line = std::ranges::find(lines, type, &ResearchWorker::type);
        if (line == lines.end() || isBusy(*line)) continue;
        const bool lasts = !line->golden || line->permanent || (line->lifeEnd - now) / 1000 > seconds;
        return lasts ? LineChoice::Free : LineChoice::RentTooShort;
    }
    return lines.empty() ? LineChoice::Free : LineChoice::AllBusy;
}

bool offerGoldenLine()
{
    const auto* rent = rowOf<ConfResearch>(ResearchWorker::Golden);
    if (!rent) return false;
    const LangManager& texts = *LangManager::Instance();
    askSpend(texts.getStr("research_line_time_not_enough_title"), texts.getStr("research_line_time_not_enough"), rent->cost,
             [] { BuildingCSHelper::CSBuyResearchQueue(); });
    return true;
}

} // namespace varn
