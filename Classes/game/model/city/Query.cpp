// Questions about the city: what stands there, what may still be built, and the small texts and icons of costs.
#include "engine/base/Format.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorAttributeInfo.h"
#include "game/config/ConfBaptizeEffect.h"
#include "game/config/ConfBattleBuff.h"
#include "game/config/ConfBuildAttributeInfo.h"
#include "game/config/ConfBuildStarLevel.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfBuildingLimit.h"
#include "game/config/ConfBuildingSeaLimit.h"
#include "game/config/ConfBuildingType.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfDecoStaticLocation.h"
#include "game/config/ConfSecondAttribute.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfSkillAttributeInfo.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/ConfStarLevelIcon.h"
#include "game/config/ConfStaticLocation.h"
#include "game/config/ConfTech.h"
#include "game/config/CurrencyIcons.h"
#include "game/config/ModuleId.h"
#include "game/config/TemplateDataUtil.h"
#include "game/core/layer/Screens.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/LangManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/PlayerModel.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/Breakdown.h"
#include "game/model/city/MainCityModel.h"
#include "game/model/city/CityView.h"

#include <algorithm>

namespace varn {

using engine::Vec2;

namespace {

// Both a null record and a confid that ConfBuilding lacks end as null, so one check at the caller
// covers the two cases.
const ConfBuilding* rowOfRecord(const BuildingData* record) { return record ? rowOf<ConfBuilding>(record->confid) : nullptr; }

// A record whose confid has no ConfBuilding row matches no type at all. The lookups by type below
// rest on this and can count on a row for whatever they return.
bool isOfType(const BuildingData& record, int32_t type)
{
    const auto* row = rowOfRecord(&record);
    return row && row->buildingType1 == type;
}

// How many of a type a row allows; the lists count types from 1.
int32_t allowedBy(const ConfBuildingLimit& row, int32_t type)
{
    // Type 1 reads index 0. With ten entries type 10 reads index 9, while type 11, or a type below
    // 1, falls back to 1.
    return type >= 1 && static_cast<size_t>(type) <= row.buildingNum.size() ? row.buildingNum[static_cast<size_t>(type) - 1] : 1;
}

int32_t allowedBy(const ConfBuildingSeaLimit& row, int32_t type)
{
    // The two lists are parallel: the position of the type in one is the position of its number in
    // the other. Types {5, 8} with numbers {2, 4} give 4 for type 8. A type that is not listed, or
    // a list of numbers that is too short, gives 0.
    const auto at =
        static_cast<size_t>(std::find(row.landBuildingTypes.begin(), row.landBuildingTypes.end(), type) - row.landBuildingTypes.begin());
    return at < row.landBuildingTypes.size() && at < row.landBuildingNum.size() ? row.landBuildingNum[at] : 0;
}

// Without a limit one building may stand on land, and none that the dock limits.
int32_t allowedAt(int32_t type, bool byDock, const ConfBuilding* level)
{
    if (byDock) {
        // Both limit tables are looked up by the level of the building, not by its own sn.
        const auto* row = level ? rowOf<ConfBuildingSeaLimit>(level->level) : nullptr;
        return row ? allowedBy(*row, type) : 0;
    }
    const auto* row = level ? rowOf<ConfBuildingLimit>(level->level) : nullptr;
    return row ? allowedBy(*row, type) : 1;
}

// Serves the land and decoration tables alike, as it needs only gridX and gridY. A missing row
// gives a default Vec2, which a caller cannot tell from a real place with the same coordinates.
template <class Row>
Vec2 placeOf(const Row* row)
{
    return row ? Vec2(static_cast<float>(row->gridX), static_cast<float>(row->gridY)) : Vec2();
}

bool lists(const std::vector<int32_t>& numbers, int32_t number)
{
    return std::find(numbers.begin(), numbers.end(), number) != numbers.end();
}

} // namespace

// ---- Records

BuildingData* MainCityModel::getBuildingDataById(int64_t id) const
{
    // Uses find, so asking for an unknown id adds no empty entry. The map keeps ownership of the
    // record behind the returned pointer.
    const auto it = m_buildings.find(id);
    return it == m_buildings.end() ? nullptr : it->second.get();
}

// With several buildings of the type this returns whichever comes first in m_buildings. Use the
// list below where each of them matters.
BuildingData* MainCityModel::getBuildingDataByType(int32_t type) const
{
    const auto it = std::find_if(m_buildings.begin(), m_buildings.end(), [&](const auto& entry) { return isOfType(*entry.second, type); });
    return it == m_buildings.end() ? nullptr : it->second.get();
}

// The list is a snapshot of plain pointers and holds no references, so it should not be kept
// across changes to m_buildings.
std::vector<BuildingData*> MainCityModel::getBuildingDataListByType(int32_t type) const
{
    std::vector<BuildingData*> list;
    for (const auto& [id, record] : m_buildings)
        if (isOfType(*record, type)) list.push_back(record);
    return list;
}

std::vector<BaseTroopData*> MainCityModel::getTroopData() const
{
    std::vector<BaseTroopData*> list;
    // An id whose record is missing, is not a troop record or is a flag gets null from
    // getTroopDataById and is left out, so the list can be shorter than m_troopIds.
    for (const int64_t id : m_troopIds)
        if (BaseTroopData* troops = getTroopDataById(id)) list.push_back(troops);
    return list;
}

BaseTroopData* MainCityModel::getTroopDataById(int64_t id) const
{
    // The id must be in m_troopIds as well, so a troop record known only to m_buildings is not
    // found here.
    auto* troops = m_troopIds.contains(id) ? buildingAs<BaseTroopData>(id) : nullptr;
    // Flags can pass the cast to BaseTroopData but are not wanted as troops. The cast of a null
    // pointer is null, so a failed lookup also ends as null.
    return dynamic_cast<FlagData*>(troops) ? nullptr : troops;
}

SeaFlagData* MainCityModel::getSeaFlagDataById(int64_t id) const
{
    const auto it = m_seaFlags.find(id);
    return it == m_seaFlags.end() ? nullptr : it->second.get();
}

std::vector<DefenceData*> MainCityModel::getDefenceBuildingList() const
{
    std::vector<DefenceData*> list;
    for (const auto& [id, record] : m_buildings)
        if (auto* defence = dynamic_cast<DefenceData*>(record.get())) list.push_back(defence);
    return list;
}

DefenceData* MainCityModel::getDefenceBuilding(int64_t id) const { return buildingAs<DefenceData>(id); }
// An id of 0 or less stands for the building that is selected now.
DefenceData* MainCityModel::getDefenceBuildingData(int64_t id) const
{
    return getDefenceBuilding(id > 0 ? id : getCurrentSelectBuildingId());
}

const ConfBuildStarLevel* MainCityModel::getDefenceBuildingStarLevel(int64_t id) const
{
    const DefenceData* defence = getDefenceBuildingData(id);
    // A starLevelId of 0 or less means no star yet and is answered with null before the table is
    // asked.
    return defence && defence->starLevelId > 0 ? rowOf<ConfBuildStarLevel>(defence->starLevelId) : nullptr;
}

// Null when no research building stands, or when its record is of another class. The methods for
// research below have to check for it.
ResearchData* MainCityModel::getResearchData() const { return dynamic_cast<ResearchData*>(getBuildingDataByType(BuildingType::Research)); }

const std::vector<ResearchWorker>* MainCityModel::getResearchWorkers() const
{
    const ResearchData* research = getResearchData();
    // Points into the research record itself, so it lasts no longer than that record does.
    return research ? &research->workers : nullptr;
}

int64_t MainCityModel::getCurrentSelectBuildingId() const
{
    const BuildingData* record = CityView::building(m_selected).record;
    // 0 means that nothing with a record is selected.
    return record ? record->id : 0;
}

engine::ScriptObject* MainCityModel::getFunctionUnitByStrID(const std::string& id) const
{
    // The id arrives as text and is parsed first. Without a shown city there is no unit to give,
    // hence null.
    return CityView::shown() ? CityView::shown()->functionUnit(StringUtil::ParseI64(id)) : nullptr;
}

// ---- Counts and limits

int32_t MainCityModel::getBuildingNum(int32_t type) const { return static_cast<int32_t>(getBuildingDataListByType(type).size()); }

int32_t MainCityModel::getBuildingExtaNum(int32_t type) const
{
    const auto list = getBuildingDataListByType(type);
    return static_cast<int32_t>(std::count_if(list.begin(), list.end(), [](const BuildingData* record) { return record->extra; }));
}

int32_t MainCityModel::getDecoNum() const
{
    return static_cast<int32_t>(std::count_if(m_buildings.begin(), m_buildings.end(), [](const auto& entry) {
        // Decorations have their rows in ConfDeco, so isOfType, which reads ConfBuilding, cannot
        // be used for this count.
        const auto* row = rowOf<ConfDeco>(entry.second->confid);
        return row && row->buildingType1 == BuildingType::Decoration;
    }));
}

int32_t MainCityModel::getBuildingLimitType(int32_t type) const
{
    const auto* row = rowOf<ConfBuildingType>(type);
    return row ? row->buildingLimitType : 0;
}

// Picks the building whose level limits the number of this type: the dock for types limited by it,
// the headquarters for the rest. Null if that building does not stand.
BuildingData* MainCityModel::getBelongData(int32_t type) const
{
    return getBuildingDataByType(getBuildingLimitType(type) == kLimitedByDock ? BuildingType::Dock : BuildingType::Headquarters);
}

// 0 stands for a missing building as well as for a missing row, so comparisons with a required
// level fail unless that level is 0 too.
int32_t MainCityModel::levelOf(int32_t buildingType) const
{
    const auto* row = rowOfRecord(getBuildingDataByType(buildingType));
    return row ? row->level : 0;
}

int32_t MainCityModel::getHeadquartersLevel() const { return levelOf(BuildingType::Headquarters); }

// Answers for the level of any given row, so a panel can ask what a level not yet reached would
// allow. An unknown confSn gives 1 for every type.
int32_t MainCityModel::getBuildingMaxNum(int32_t type, int32_t confSn) const
{
    const auto* row = rowOf<ConfBuilding>(confSn);
    return row ? allowedAt(type, getBuildingLimitType(type) == kLimitedByDock, row) : 1;
}

int32_t MainCityModel::getBuildingMaxNum(int32_t type) const
{
    // Without headquarters the row is null and allowedAt falls back to 1.
    if (getBuildingLimitType(type) != kLimitedByDock)
        return allowedAt(type, false, rowOfRecord(getBuildingDataByType(BuildingType::Headquarters)));
    // A dock under construction allows nothing yet. The first finished one decides and the numbers
    // of several docks are not added up; with none finished the answer is 0.
    for (const BuildingData* dock : getBuildingDataListByType(BuildingType::Dock))
        if (dock->status != BuildingStatus::UnderConstruction) return allowedAt(type, true, rowOfRecord(dock));
    return 0;
}

// Finds the level at which one more building of the type is allowed, or 0 if no later row raises
// the number. With 2 allowed now, and rows 4 and 5 allowing 2 and 3, a call with level 3 returns
// 5.
int32_t MainCityModel::getNextMainCityLevel(int32_t type, int32_t level) const
{
    const int32_t now = getBuildingMaxNum(type);
    const auto* row = firstRow<ConfBuildingLimit>([&](const ConfBuildingLimit& r) {
        // The size check drops rows too short to list the type. Without it allowedBy would answer
        // 1 for them, which looks like a rise when 0 are allowed now.
        return r.sn > level && static_cast<size_t>(type) <= r.buildingNum.size() && allowedBy(r, type) > now;
    });
    return row ? row->sn : 0;
}

int32_t MainCityModel::getNextDockLevel(int32_t type, int32_t level) const
{
    // Every row lists the types in the order of the first one.
    if (ConfBuildingSeaLimit::m_rows.empty()) return 0;
    const std::vector<int32_t>& types = ConfBuildingSeaLimit::m_rows.begin()->second.landBuildingTypes;
    // The position is searched once in the first row and then used for every row. A row with the
    // types in another order would be read at the wrong place.
    const auto at = static_cast<size_t>(std::find(types.begin(), types.end(), type) - types.begin());
    // A type that is not listed is not limited by these rows, so no level can raise its number.
    if (at == types.size()) return 0;
    const int32_t now = getBuildingMaxNum(type);
    const auto* row = firstRow<ConfBuildingSeaLimit>([&](const ConfBuildingSeaLimit& r) {
        return r.sn > level && at < r.landBuildingNum.size() && r.landBuildingNum[at] > now;
    });
    return row ? row->sn : 0;
}

// The row must not be null. Walls are refused here whatever the levels are, and so is everything
// else while no headquarters with a row stands.
bool MainCityModel::isBuildingCanUpdate(const ConfBuilding* row) const
{
    if (row->buildingType1 == BuildingType::Wall || !rowOfRecord(getBuildingDataByType(BuildingType::Headquarters))) return false;
    // A city without a dock has dock level 0, which still passes for rows whose seaDockLevel is 0.
    return levelOf(BuildingType::Dock) >= row->seaDockLevel && getHeadquartersLevel() >= row->townHallLevel;
}

bool MainCityModel::checkBuildingLevel(int32_t type, int32_t level) const
{
    const auto list = getBuildingDataListByType(type);
    return std::any_of(list.begin(), list.end(), [&](const BuildingData* record) {
        // A first level that is still being built has not been reached. For higher levels the
        // status is not asked, and the level of the row alone decides.
        if (level == 1 && record->status == BuildingStatus::UnderConstruction) return false;
        // No null check is needed: the list holds only records that isOfType matched, and that
        // takes a row.
        return rowOfRecord(record)->level >= level;
    });
}

int32_t MainCityModel::getResourcePerHour(int32_t currency) const
{
    int64_t sum = 0;
    for (const auto& [id, record] : m_buildings) {
        const auto* row = rowOfRecord(record);
        // A building under construction yields nothing, and rows for another currency are skipped.
        // The sum is kept in 64 bits and narrowed once at the end.
        if (row && row->producesResource == currency && record->status != BuildingStatus::UnderConstruction) sum += row->resourcePerHour;
    }
    return saturated(sum);
}

int32_t MainCityModel::getStorageValueById(const ConfBuilding* row, int32_t currency) const
{
    if (!row) return 0;
    const std::pair<int32_t, int32_t> stores[] = {
        {row->storedResourceType1, row->maxStoredResource1},
        {row->storedResourceType2, row->maxStoredResource2},
        {row->storedResourceType3, row->maxStoredResource3},
        {row->storedResourceType4, row->maxStoredResource4}};
    // The first slot with the currency wins. If a row named one currency in two slots, only the
    // first amount would count.
    for (const auto& [type, amount] : stores)
        if (type == currency) return amount;
    return 0;
}

// ---- Research

static ShownBuilding shownAgency()
{
    // The countdowns come from the buildings on the map, not from m_buildings. With no research
    // building shown, a default ShownBuilding is returned.
    const std::vector<ShownBuilding> agencies = CityView::buildings(BuildingType::Research);
    return agencies.empty() ? ShownBuilding() : agencies.front();
}

// -1 says that there is no countdown, which keeps it apart from 0, a countdown that has run out.
int32_t MainCityModel::getTechCountTime1() { return shownAgency().hasCountdowns ? shownAgency().firstSeconds : -1; }
int32_t MainCityModel::getTechCountTime2() { return shownAgency().hasCountdowns ? shownAgency().secondSeconds : -1; }

int32_t MainCityModel::getTechCountTime3()
{
    // Unlike the first two, the third time is read from the research record behind the shown
    // building. A missing record gives -1 as well.
    const auto* research = dynamic_cast<const ResearchData*>(shownAgency().record);
    return research ? research->getCountTime3() : -1;
}

bool MainCityModel::isCanResearch() const
{
    const ResearchData* research = getResearchData();
    if (!research) return false;
    const ResearchWorker* normal = research->getNormalWorker();
    const ResearchWorker* golden = research->getGolderWorker();
    // A missing worker counts as busy, so the test below needs no check of its own.
    const auto isIdle = [](const ResearchWorker* line) { return line && line->researchTime.left() == 0; };
    // The normal worker only has to be idle. The golden one must also be permanent or have rent
    // time left. The order matters, since isIdle rules out null before golden is dereferenced.
    return isIdle(normal) || (isIdle(golden) && (golden->permanent || golden->rentTime.left() > 0));
}

bool MainCityModel::checkTechPageSign(int32_t techSn, const std::string& sign) const
{
    const auto* row = rowOf<ConfTech>(techSn);
    if (!row) return false;
    // The text is split and whole entries are compared. A search within the text would find page
    // "1" in "11;12", where it is not listed.
    const std::vector<std::string> pages = StringUtil::Split(row->pageSign, ";");
    return std::find(pages.begin(), pages.end(), sign) != pages.end();
}

bool MainCityModel::checkTechIsSea(int32_t techSn) const { return checkTechPageSign(techSn, "11") || checkTechPageSign(techSn, "12"); }

// The technology that the player holds of a line, or null.
const ConfTech* MainCityModel::heldTech(int32_t techType, int32_t maxLevelSn) const
{
    // A line is known by techType and maxLevelSn together; maxLevelSn alone could match
    // technologies of another kind. The first hit in techIds is returned.
    if (const ResearchData* research = getResearchData())
        for (const int32_t sn : research->techIds)
            if (const auto* tech = rowOf<ConfTech>(sn); tech && tech->techType == techType && tech->maxLevelSn == maxLevelSn) return tech;
    return nullptr;
}

// Gives the row of the level researched so far, or the given row if nothing of its line is held.
// In that case the result points at the argument, so the caller's row must outlive it.
const ConfBuilding* MainCityModel::getCurrentTechBuildingConf(const ConfBuilding& row) const
{
    const ConfTech* tech = heldTech(TechType::Building, row.maxLevelSn);
    // The sn of the technology is also the sn of the building row. If ConfBuilding has no such row
    // the result is null, even though the argument was valid.
    return tech ? rowOf<ConfBuilding>(tech->sn) : &row;
}

// Works as for buildings, with ConfSkill rows and technologies of the skill kind.
const ConfSkill* MainCityModel::getCurrentTechSkillConf(const ConfSkill& row) const
{
    const ConfTech* tech = heldTech(TechType::Skill, row.maxLevelSn);
    return tech ? rowOf<ConfSkill>(tech->sn) : &row;
}

const ConfActor* MainCityModel::getCurrentTechActorConf(const ConfActor& row) const
{
    const ConfTech* tech = heldTech(TechType::Actor, row.maxLevelSn);
    // Soldiers take one step more: the researched sn may be exchanged for its gold form before the
    // row is looked up.
    return tech ? rowOf<ConfActor>(getRealActivedTypeSn(row.category, tech->sn)) : &row;
}

// Returns sn unchanged unless the active soldier of the category is a gold one and the row of sn
// is not.
int32_t MainCityModel::getRealActivedTypeSn(int32_t category, int32_t sn) const
{
    const auto active = m_activeSoldiers.find(category);
    const auto* activated = active == m_activeSoldiers.end() ? nullptr : rowOf<ConfActor>(active->second);
    if (!activated || activated->isGoldArms == 0) return sn;
    const auto* row = rowOf<ConfActor>(sn);
    // If row 101 is not gold and its upgradeGold is 205, then 205 is returned. A row that is gold
    // already, or an unknown sn, stays as it is.
    return row && row->isGoldArms == 0 ? row->upgradeGold : sn;
}

const PowerUpSkill* MainCityModel::getSkillPowerUp(int32_t maxLevelSn) const
{
    const auto* command = dynamic_cast<const WeaponCommandData*>(getBuildingDataByType(BuildingType::WeaponCommand));
    if (!command) return nullptr;
    // Skills are matched by maxLevelSn, so any level of a skill finds the same entry. The result
    // points into the building's record and must not outlive it.
    for (const PowerUpSkill& skill : command->skills)
        if (const auto* row = rowOf<ConfSkill>(skill.sn); row && row->maxLevelSn == maxLevelSn) return &skill;
    return nullptr;
}

// ---- Stars

const ConfStarLevel* MainCityModel::getStarLevelData(int32_t category) const
{
    const auto star = m_soldierStars.find(category);
    // A category for which no star has been received counts as having one star.
    const int32_t level = star == m_soldierStars.end() ? 1 : star->second;
    const ConfStarLevel* last = nullptr;
    for (const auto& [sn, row] : ConfStarLevel::m_rows)
        if (row.category == category && row.starLevel == level) last = &row;
    return last;
}

const ConfStarLevel* MainCityModel::getMaxStarLevelData(int32_t category) const
{
    const ConfStarLevel* best = nullptr;
    // The strict comparison keeps the first of equal rows. Null means that the category has no
    // rows.
    for (const auto& [sn, row] : ConfStarLevel::m_rows)
        if (row.category == category && (!best || row.starLevel > best->starLevel)) best = &row;
    return best;
}

const ConfBuildStarLevel* MainCityModel::getTbStarCur(int32_t buildingType) const
{
    const auto star = m_buildingStars.find(buildingType);
    // The map holds the sn of a star row, not a number of stars. 0 or less means no star.
    return star != m_buildingStars.end() && star->second > 0 ? rowOf<ConfBuildStarLevel>(star->second) : nullptr;
}

const ConfBuildStarLevel* MainCityModel::getTbStarNext(int32_t buildingType) const
{
    const auto star = m_buildingStars.find(buildingType);
    const auto* next = rowOf<ConfBuildStarLevel>(star == m_buildingStars.end() ? 1 : star->second + 1);
    // The next star is the row with the following sn, and the type must still agree. If 7 is held
    // and row 8 belongs to another type, the last star is reached and the result is null.
    return next && next->buildingType1 == buildingType ? next : nullptr;
}

// ---- Fixed places, decorations

Vec2 MainCityModel::getStaticGridPos(int32_t buildingType, int32_t building) const
{
    return placeOf(TemplateDataUtil::getStaticLocation(buildingType, building));
}

Vec2 MainCityModel::getDecoStaticGridPos(int32_t type1, int32_t type2, int32_t building) const
{
    return placeOf(TemplateDataUtil::getStaticLocation(type1, type2, building));
}

// Gives the free place with the lowest building number. With places 1, 2 and 3, and decorations of
// both types standing on 1 and 3, the result is place 2.
Vec2 MainCityModel::getDecoBuildGridPosByType(int32_t type1, int32_t type2) const
{
    std::vector<const ConfDecoStaticLocation*> places;
    for (const auto& [sn, row] : ConfDecoStaticLocation::m_rows)
        if (row.buildingType1 == type1 && row.buildingType2 == type2) places.push_back(&row);
    // Sorting comes before the places are struck out, so the front of the list is the lowest free
    // one. Equal numbers keep the order of the table.
    std::stable_sort(places.begin(), places.end(), [](const auto* a, const auto* b) { return a->building < b->building; });

    for (const auto& [id, record] : m_buildings) {
        const auto* deco = dynamic_cast<const DecoData*>(record.get());
        const auto* row = deco ? rowOf<ConfDeco>(deco->confid) : nullptr;
        if (!row || row->buildingType1 != type1 || row->buildingType2 != type2) continue;
        const auto taken =
            std::find_if(places.begin(), places.end(), [&](const auto* place) { return place->building == deco->statuePos; });
        // The check is needed because erasing end() is undefined. A decoration whose statuePos is
        // not in the table simply frees nothing and takes nothing.
        if (taken != places.end()) places.erase(taken);
    }
    // With no place left, or none in the table, the caller gets a default Vec2.
    return places.empty() ? Vec2() : placeOf(places.front());
}

std::vector<DecoSecondAttribute> MainCityModel::getDecoSecondAttributeList(const DecoData* deco) const
{
    std::vector<DecoSecondAttribute> list;
    if (!deco) return list;
    for (const auto& attribute : deco->secondAttributes) list.push_back({attribute.id, attribute.value});

    // Only the first three are compared.
    const auto idAt = [&](size_t i) { return i < deco->secondAttributes.size() ? deco->secondAttributes[i].id : 0; };
    const int32_t a = idAt(0), b = idAt(1), c = idAt(2);
    // Two attributes are the least that can be equal. This also keeps the 0 of a missing slot from
    // pairing with another 0; a missing third one can match neither a nor b.
    if (a <= 0 || b <= 0) return list;
    // Ids 7, 7, 7 give 3; ids 7, 7, 9 or 5, 7, 7 give 2; three different ids give 0.
    const int32_t equal = a == b && a == c ? 3 : a == b || a == c || b == c ? 2 : 0;
    if (equal == 0) return list;
    const auto* bonus = firstRow<ConfBaptizeEffect>([&](const ConfBaptizeEffect& row) { return row.attributeSameNum == equal; });
    // The bonus goes to the repeated id. For 5, 7, 7 neither pair with a holds, so b, which is 7,
    // is taken. It is added as an entry of its own, with value 0 if no row fits.
    list.push_back({a == b || a == c ? a : b, bonus ? bonus->extraAddattribute : 0});
    return list;
}

std::map<int32_t, DecoSecondAttribute> MainCityModel::getAllDecoSecondAttribute() const
{
    std::map<int32_t, DecoSecondAttribute> sums;
    for (const auto& [id, record] : m_buildings) {
        // The cast gives null for other buildings, and a null decoration has an empty list, so no
        // further test is needed.
        for (const DecoSecondAttribute& attribute : getDecoSecondAttributeList(dynamic_cast<const DecoData*>(record.get()))) {
            // try_emplace starts a new id at 0 and leaves a known one alone, so the reference is
            // the running sum either way.
            int32_t& sum = sums.try_emplace(attribute.id, DecoSecondAttribute{attribute.id, 0}).first->second.value;
            sum = saturated(int64_t{sum} + attribute.value);
        }
    }
    return sums;
}

int32_t MainCityModel::getDecoAddPercent(int32_t confSn, int32_t effect) const
{
    const auto* building = rowOf<ConfBuilding>(confSn);
    if (!building) return 0;
    // Only the first attribute whose buff lists both the effect and the type of the building is
    // used. Further matches are not added.
    const auto* attribute = firstRow<ConfSecondAttribute>([&](const ConfSecondAttribute& row) {
        const auto* buff = rowOf<ConfBattleBuff>(row.secondAttributeID);
        return buff && buff->sn > 0 && lists(buff->effectType, effect) && lists(buff->buildingTypeID, building->buildingType1);
    });
    if (!attribute) return 0;
    const auto sums = getAllDecoSecondAttribute();
    // The id of the attribute serves as the key of the buff and as the key of the sums. If no
    // decoration carries it, the answer is 0.
    const auto sum = sums.find(attribute->secondAttributeID);
    return sum == sums.end() ? 0 : sum->second.value;
}

// ---- Texts

std::string MainCityModel::getResName(int32_t currency)
{
    if (currency > CurrencyType::Power && currency < CurrencyType::SeaGold) return {}; // these keys name other things
    const std::string key = "currency_" + std::to_string(currency), name = LangManager::Instance()->getStr(key);
    // A text equal to its key is taken to mean that there is no name, so callers get an empty
    // string and never the raw key.
    return name == key ? std::string() : name;
}

std::string MainCityModel::getKNumStr(int32_t number)
{
    // 99999 is written in full, 100000 becomes "100k" and 123999 becomes "123k", as the rest is
    // cut and not rounded.
    return number > 99999 ? std::to_string(number / 1000) + "k" : std::to_string(number);
}

// The two largest units, the second one only when it is not 0.
std::string MainCityModel::getProduceTimeFormatStr(int32_t seconds, int32_t variant)
{
    struct Unit {
        const char* key;
        int32_t value;
    };
    // The units are ordered from large to small, which the search below needs. 93784 seconds split
    // into 1 day, 2 hours, 3 minutes and 4 seconds, and the first two are shown.
    const Unit units[] = {{"time_day", seconds / 86400},
                          {"time_hour", seconds / 3600 % 24},
                          {"time_minutes", seconds % 3600 / 60},
                          {"time_second", seconds % 60}};
    const auto text = [&](const Unit& unit) {
        // A variant above 0 picks another wording: variant 2 turns time_day into time_day_2.
        const std::string key = variant > 0 ? engine::format("%s_%d", unit.key, variant) : unit.key;
        return LangManager::Instance()->getFormatStr(key, unit.value);
    };
    // The search stops at the seconds even if they are 0, so a time of 0 still gives a text.
    size_t first = 0;
    while (first < 3 && units[first].value <= 0) ++first;
    // Testing first < 3 first keeps the index within the array. Only the neighbouring unit is
    // asked: 86700 seconds are 1 day, 0 hours and 5 minutes, and show the day alone.
    const bool two = first < 3 && units[first + 1].value > 0;
    return text(units[first]) + (two ? text(units[first + 1]) : std::string());
}

std::string MainCityModel::getShowAddPropertyStr(int32_t attributeSn, float value, float delta, bool showDelta, bool)
{
    const bool percent = attributeSn == 17 || attributeSn == 25 || attributeSn == 46;
    const char* unit = percent ? "%" : "";
    const int32_t whole = truncated(value);
    // A loss of less than 1 has no sign, and its 0 would read as one more digit of the value.
    if (!showDelta || (delta <= 0 && delta > -1)) return engine::format("%d%s", whole, unit);
    // A gain needs its plus sign added, while a loss brings its own minus. Value 120 gives "120+5"
    // for delta 5 and "120-3" for delta -3; a percentage repeats the unit, as in "120%+5%".
    return engine::format("%d%s%s%d%s", whole, unit, delta > 0 ? "+" : "", truncated(delta), unit);
}

// ---- Costs, icons, descriptions in a layout

static void showCostSlot(engine::Node* node, const std::string& path, int slot, int32_t currency, int32_t amount)
{
    MainCityModel::setupBuildingCostValue(node, engine::format("%s.node_%d", path, slot), currency, amount);
}

static void hideCostSlots(engine::Node* node, const std::string& path)
{
    // The slots are cleared first because the same node is filled again for other rows, and a row
    // with fewer costs would leave old ones visible.
    for (int slot = 1; slot <= 5; ++slot) DisplayUtil::SetNodeVisible(node, engine::format("%s.node_%d", path, slot), false);
}

void MainCityModel::setupResIcon(Node* node, Path path, int32_t currency) { DisplayUtil::SetImg(node, path, currencyIcon(currency)); }

void MainCityModel::setupBuildingCostValue(Node* node, Path path, int32_t currency, int32_t amount)
{
    // An amount of 0 hides the slot, and the children are then left untouched.
    DisplayUtil::SetNodeVisible(node, path, amount != 0);
    if (amount == 0) return;
    setupResIcon(node, path + ".icon_prop", currency);
    DisplayUtil::SetTextString(node, path + ".txt_num", std::to_string(amount));
    // The colour depends on what the player holds at this moment, so the slot must be filled again
    // after the stock changes.
    DisplayUtil::SetTextColor(node, path + ".txt_num", amountColor(PlayerModel::Instance()->isCurrencyEnough(currency, amount)));
}

void MainCityModel::setupBuildingCostNode(Node* node, Path path, const ConfBuilding* row, int32_t multiplier)
{
    hideCostSlots(node, path);
    if (!row) return;
    const ResPair costs[] = {{row->upgradeResource1, row->upgradeCost1},
                             {row->upgradeResource2, row->upgradeCost2},
                             {row->upgradeResource3, row->upgradeCost3},
                             {row->upgradeResource4, row->upgradeCost4}};
    int slot = 0;
    // Costs close up, with no gap for a 0. Amounts 100, 0 and 50 with multiplier 3 show 300 in
    // slot 1 and 150 in slot 2. The product is formed in 64 bits, as it may pass the range of an
    // int32_t.
    for (const ResPair& cost : costs)
        if (cost.amount > 0) showCostSlot(node, path, ++slot, cost.type, saturated(int64_t{cost.amount} * multiplier));
}

void MainCityModel::setupTechCostNode(Node* node, Path path, const ConfTech* row)
{
    hideCostSlots(node, path);
    if (!row) return;
    // Here each cost keeps its own slot. A cost of 0 hides that slot and leaves a gap, unlike the
    // costs of buildings.
    showCostSlot(node, path, 1, row->upgradeResource1, row->upgradeCost1);
    showCostSlot(node, path, 2, row->upgradeResource2, row->upgradeCost2);
    showCostSlot(node, path, 3, row->upgradeResource3, row->upgradeCost3);
}

void MainCityModel::setupActorCostNode(Node* node, Path path, const ConfActor* row)
{
    hideCostSlots(node, path);
    if (!row) return;
    showCostSlot(node, path, 1, row->upgradeResource, row->upgradeCost);
    showCostSlot(node, path, 2, row->upgradeResource2, row->upgradeCost2);
}

void MainCityModel::updateStarLevel(Node* node, Path path, int32_t sn)
{
    const auto* row = rowOf<ConfStarLevelIcon>(sn);
    // An unknown sn leaves the stars as they were, so a node used before may still show its old
    // ones.
    if (!row) return;
    for (int star = 1; star <= 5; ++star) {
        const std::string icon = engine::format("%s.icon_star_small_%d", path, star);
        // With a starLevel of 3, stars 1 to 3 are shown and 4 and 5 are hidden. Hiding is needed
        // for nodes that showed more before.
        DisplayUtil::SetNodeVisible(node, icon, star <= row->starLevel);
        if (star <= row->starLevel) DisplayUtil::SetImg(node, icon, row->starIcon + ".png");
    }
}

void setWeaponOrSpecialDesc(engine::Node* node, const std::string& path, const std::string& text, bool special)
{
    DisplayUtil::SetNodeVisible(node, path, true);
    // The node has the layout of a cost slot, but there is no amount to show here, so its number
    // is hidden and the text goes into the name.
    DisplayUtil::SetNodeVisible(node, path + ".txt_num", false);
    DisplayUtil::SetTextString(node, path + ".txt_name", text);
    DisplayUtil::SetImg(node, path + ".icon_prop", special ? "icon_prop_32.png" : "icon_prop_31.png");
}

void setArmyWeaponOrSpecialDesc(engine::Node* node, const std::string& path, const std::string& text, bool special)
{
    setWeaponOrSpecialDesc(node, path, text, special);
}

// Experience, and an item that an upgrade gives, are shown by panels of upgrades only.
const ConfBuildAttributeInfo* MainCityModel::getConfBuildAttributeInfo(int32_t sn, bool withExtra)
{
    // Null may mean a withheld attribute or an unknown sn. Callers have to skip the entry in both
    // cases.
    return (sn == 15 || sn == 44) && !withExtra ? nullptr : rowOf<ConfBuildAttributeInfo>(sn);
}

const ConfActorAttributeInfo* MainCityModel::getConfActorAttributeInfo(int32_t sn, bool withExtra)
{
    // For soldiers and skills only 15 is held back; 44 is looked up like any other sn.
    return sn == 15 && !withExtra ? nullptr : rowOf<ConfActorAttributeInfo>(sn);
}

const ConfSkillAttributeInfo* MainCityModel::getConfSkillAttributeInfo(int32_t sn, bool withExtra)
{
    return sn == 15 && !withExtra ? nullptr : rowOf<ConfSkillAttributeInfo>(sn);
}

void MainCityModel::onPropertyTip(engine::ScriptObject*, int32_t attribute, int32_t sn, int32_t kind, int32_t starPercent,
                                  int32_t starValue, bool plain)
{
    const PropertyQuestion question{attribute, sn, kind, starPercent, starValue, plain};
    // The module is opened before the question is sent, so that it can already listen when the
    // event arrives.
    Screens::get().showModule(ModuleId::ArmyProperty);
    // The question lives on this stack frame. A listener must copy what it needs and not keep the
    // pointer.
    ResponderManager::dispatch(Event::PropertyAsked, &question);
}

} // namespace varn
