// Research, skills and upgrades: what the player holds, what can be researched now, and how many levels the
// buildings already allow.
#include "game/config/ConfActor.h"
#include "game/config/ConfActorAttributeInfo.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfTech.h"
#include "game/config/ConfTechIndex.h"
#include "game/config/ConfTrain.h"
#include "game/core/base/StringUtil.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/city/MainCityModel.h"

#include "engine/base/Json.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

namespace varn {

namespace {

// The player's own level of a line, or null.
template <class Row>
const Row* heldOf(const std::vector<const Row*>& held, int32_t maxLevelSn)
{
    // All levels of one line share the same maxLevelSn, which makes it the key of the line. If
    // several levels were held, the first in the list would count.
    const auto it = std::find_if(held.begin(), held.end(), [&](const Row* row) { return row->maxLevelSn == maxLevelSn; });
    return it == held.end() ? nullptr : *it;
}

template <class Row>
const Row* heldOr(const std::vector<const Row*>& held, const Row* row)
{
    // Falls back on the given row, so with a valid row the result is never null.
    const Row* own = heldOf(held, row->maxLevelSn);
    return own ? own : row;
}

// Bonuses come as hundredths of a percent in a JSON object by their names; nothing without the name.
std::optional<float> bonusOf(const std::string& text, const std::string& name)
{
    rapidjson::Document document = engine::parseJson(text);
    if (document.HasParseError() || !document.IsObject()) return std::nullopt;
    const auto member = document.FindMember(name.c_str());
    // A missing name and a value that is no number both give nothing, which callers can tell apart
    // from a bonus of 0.
    if (member == document.MemberEnd() || !member->value.IsNumber()) return std::nullopt;
    // The fraction is cut before the division and the result rounded up: 1250 gives 12.5 and so
    // 13, while 1200.9 becomes 1200 and gives 12. Without the cut it would give 13.
    return std::ceil(std::trunc(static_cast<float>(member->value.GetDouble())) / 100);
}

} // namespace

// ---- Lists

std::vector<const ConfTech*> MainCityModel::getCurTechList() const
{
    std::vector<const ConfTech*> held;
    // Without a research building the list is empty, and ids that have no row are skipped. The
    // pointers lead into the config table, not into the record.
    if (const ResearchData* research = getResearchData())
        for (const int32_t sn : research->techIds)
            if (const auto* tech = rowOf<ConfTech>(sn)) held.push_back(tech);
    return held;
}

std::vector<const ConfSkill*> MainCityModel::getCurSkillList() const
{
    std::vector<const ConfSkill*> held;
    // A skill has the same sn in the tech table and the skill table, so the held tech leads
    // straight to its ConfSkill row.
    for (const ConfTech* tech : getCurTechList())
        if (const auto* skill = tech->techType == TechType::Skill ? rowOf<ConfSkill>(tech->sn) : nullptr) held.push_back(skill);
    return held;
}

std::vector<const ConfSkill*> MainCityModel::getAllSkillList(bool onlyShown) const
{
    const std::vector<const ConfSkill*> held = getCurSkillList();
    std::vector<const ConfSkill*> list;
    for (const auto& [sn, index] : ConfTechIndex::m_rows) {
        if (index.techType != TechType::Skill || (onlyShown && !index.showSkill)) continue;
        // The index names one row for a line, and heldOr swaps it for the level the player has.
        // With 2001 in the index and 2004 held in the same line, 2004 is listed.
        if (const auto* skill = rowOf<ConfSkill>(sn)) list.push_back(heldOr(held, skill));
    }
    return list;
}

std::vector<const ConfTech*> MainCityModel::getTechList(const std::string& sign, const std::vector<const ConfTech*>& held) const
{
    std::vector<const ConfTech*> list;
    for (const auto& [sn, index] : ConfTechIndex::m_rows) {
        const auto* tech = rowOf<ConfTech>(sn);
        // The sign may stand anywhere in pageSign, so one tech can appear under several signs.
        // Techs the player does not hold are listed with the row from the index.
        if (tech && tech->pageSign.find(sign) != std::string::npos) list.push_back(heldOr(held, tech));
    }
    return list;
}

std::vector<const ConfTrain*> MainCityModel::getArmyList(int32_t buildingType) const
{
    std::vector<const ConfTrain*> list;
    for (const auto& [sn, row] : ConfTrain::m_rows)
        if (row.showTraining && (buildingType == 0 || row.buildingType == buildingType)) list.push_back(&row);
    return list;
}

// A unit's levels lie 100 apart; each stands at the level of the barracks that unlocks it.
std::vector<const ConfActor*> MainCityModel::getUnlockActorByBarracksBuilding(int32_t category, int32_t barracksLevel) const
{
    constexpr int32_t kNextLevel = 100;
    std::vector<const ConfActor*> unlocked;
    std::set<int32_t> seen;
    for (const auto& [sn, train] : ConfTrain::m_rows) {
        const auto* actor = rowOf<ConfActor>(train.actorSn);
        if (!actor || seen.contains(train.actorSn) || actor->barrackBuildingType != BuildingType::Barracks || actor->category != category)
            continue;
        // Climbs from the trained unit through its levels until no row follows. If 5001, 5101 and
        // 5201 need barracks of level 1, 3 and 5, asking for 3 yields 5101. The climb goes on
        // after a hit, so two levels unlocked together are both listed.
        for (; actor; actor = rowOf<ConfActor>(actor->sn + kNextLevel)) {
            if (actor->barrackLevel == barracksLevel) {
                unlocked.push_back(actor);
                // Marks the trained unit, not the level that was found, so that a second training
                // row for the same unit does not list its levels again.
                seen.insert(train.actorSn);
            } else if (actor->category != category) {
                break;
            }
        }
    }
    return unlocked;
}

// ---- What can be researched now

// The research building works on three lines at most.
std::span<ResearchWorker> MainCityModel::workingLines() const
{
    ResearchData* research = getResearchData();
    if (!research) return {};
    // The span looks into the record's own workers, so writing through it changes the record, as
    // onUpgradeTechResult does. It must not be kept once the workers may change. The minimum is
    // needed because first() may not ask for more than there are: 2 workers give 2 lines, 5 give
    // 3.
    return std::span(research->workers).first(std::min<size_t>(research->workers.size(), 3));
}

bool MainCityModel::isBusy(const ConfTech& tech) const
{
    const std::span<ResearchWorker> lines = workingLines();
    // Both conditions count: a line that still carries the tech but whose told time is below 1
    // does not make it busy.
    return std::any_of(lines.begin(), lines.end(),
                       [&](const ResearchWorker& line) { return line.researchTime.told() >= 1 && line.techId == tech.sn; });
}

// An agency or a dock that the player does not own holds nothing back.
TechHold MainCityModel::holdOn(const ConfTech& tech) const
{
    // The ownership check comes first, so a building the player lacks is never counted as too low.
    const auto isBelow = [this](int32_t type, int32_t level) { return getBuildingDataByType(type) && levelOf(type) < level; };
    const auto* next = rowOf<ConfTech>(tech.nextLevelSn);
    // The last level has either no next row or one that points to itself.
    if (!next || next->sn == tech.sn) return TechHold::Highest;
    // The checks stop at the first obstacle, so their order decides which reason is reported. The
    // building requirement is read from the next level, those for agency and dock from the given
    // one.
    if (!checkBuildingLevel(next->barrackBuildingType, next->barrackLevel)) return TechHold::Building;
    if (isBusy(tech)) return TechHold::Researching;
    if (isBelow(BuildingType::Research, tech.laboratoryLevel)) return TechHold::Agency;
    return isBelow(BuildingType::Dock, tech.seaDockLevel) ? TechHold::Dock : TechHold::None;
}

bool MainCityModel::canResearchTech(int32_t kind) const
{
    enum Kind { Land = 1, Sea = 2 };
    const std::vector<const ConfTech*> held = getCurTechList();
    for (const auto& [sn, index] : ConfTechIndex::m_rows) {
        const auto* tech = index.showTech ? rowOf<ConfTech>(sn) : nullptr;
        if (!tech) continue;
        const bool sea = checkTechIsSea(sn);
        // Any kind other than 1 and 2 passes both conditions and searches land and sea alike.
        if ((kind == Land && sea) || (kind == Sea && !sea)) continue;
        // A player without an agency learns that he could use one, whatever his dock.
        const TechHold hold = holdOn(*heldOr(held, tech));
        // One tech is enough to end the search. Without an agency holdOn cannot answer Agency, so
        // a tech stopped only by the dock is let through here.
        if (hold == TechHold::None || (hold == TechHold::Dock && !getBuildingDataByType(BuildingType::Research))) return true;
    }
    return false;
}

TechPages MainCityModel::getAllTechList(const std::vector<const ConfTech*>& held) const
{
    TechPages pages;
    for (const auto& [sn, index] : ConfTechIndex::m_rows) {
        const auto* tech = index.showTech ? rowOf<ConfTech>(sn) : nullptr;
        if (!tech) continue;
        // The player's level is looked for in the tech's own line first, then in that of the
        // counterpart, and if neither is held the row from the index is shown.
        const ConfTech* own = heldOf(held, tech->maxLevelSn);
        if (!own) {
            // An activated unit is researched in the line of its counterpart.
            const auto* actor = rowOf<ConfActor>(sn);
            const auto* real = actor ? rowOf<ConfTech>(getRealActivedTypeSn(actor->category, sn)) : nullptr;
            own = real ? heldOf(held, real->maxLevelSn) : nullptr;
        }
        if (!own) own = tech;
        // Worked out once per tech for the level that is shown, then counted on every page that
        // lists it.
        const bool researchable = holdOn(*own) == TechHold::None;
        for (size_t page = 0; page < pages.techs.size(); ++page) {
            // Pages are numbered from 1 in the signs and from 0 in the arrays. A tech with the
            // signs 1 and 3 goes into techs[0] and techs[2], and if it can be researched both
            // counters rise by one.
            if (!checkTechPageSign(sn, std::to_string(page + 1))) continue;
            pages.techs[page].push_back(own);
            pages.researchable[page] += researchable;
        }
    }
    return pages;
}

// ---- How many levels the buildings allow beyond the given one. Below 0 when they allow less.

template <class Row, class SameKind>
int32_t MainCityModel::upgradesOf(const Row& given, SameKind sameKind) const
{
    std::map<int32_t, int32_t> levels; // by building type, asked for once
    const auto level = [&](int32_t type) {
        const auto [it, fresh] = levels.try_emplace(type, 0);
        // A building the player does not own is stored as -1, which keeps it apart from an owned
        // one at level 0.
        if (fresh) it->second = getBuildingDataByType(type) ? levelOf(type) : -1;
        return it->second;
    };
    // A missing agency or dock counts as level 0 here, so rows that ask nothing of them still
    // pass.
    const int32_t research = std::max(level(BuildingType::Research), 0);
    const int32_t dock = std::max(level(BuildingType::Dock), 0);
    int32_t allowed = 0;
    for (const auto& [sn, row] : Row::m_rows) {
        const auto* tech = sameKind(row) ? rowOf<ConfTech>(sn) : nullptr;
        // Rows whose own barracks building is missing are left out, as are those beyond the end of
        // their line.
        if (!tech || level(row.barrackBuildingType) < 0 || tech->sn > tech->maxLevelSn) continue;
        // The last fitting row wins, not the highest, so this relies on the rows of a kind coming
        // in rising level.
        if (level(row.barrackBuildingType) >= tech->barrackLevel && research >= tech->laboratoryLevel && dock >= tech->seaDockLevel)
            allowed = row.level;
    }
    // With level 5 allowed, a given level 3 yields 5 + 1 - 3 = 3, level 6 yields 0 and level 7
    // yields -1. If no row fits, the answer is 0 whatever the given level.
    return allowed > 0 ? allowed + 1 - given.level : 0;
}

int32_t MainCityModel::getSkillUpgradeNum(const ConfSkill* skill) const
{
    return upgradesOf(*skill, [&](const ConfSkill& row) { return row.skillType == skill->skillType; });
}

int32_t MainCityModel::getActorUpgradeNum(const ConfActor* unit) const
{
    return upgradesOf(*unit, [&](const ConfActor& row) { return row.category == unit->category; });
}

int32_t MainCityModel::getBuildingUpgradeNum(const ConfBuilding* level) const
{
    // Without a headquarters nothing can be upgraded, so the table is not searched at all.
    if (!getBuildingDataByType(BuildingType::Headquarters)) return 0;
    const int32_t headquarters = getHeadquartersLevel();
    const int32_t dock = levelOf(BuildingType::Dock);
    const int32_t research = levelOf(BuildingType::Research);
    int32_t allowed = 0;
    for (const auto& [sn, row] : ConfBuilding::m_rows) {
        if (row.buildingType1 != level->buildingType1 || sn > row.maxLevelSn || row.townHallLevel > headquarters || row.seaDockLevel > dock)
            continue;
        const auto* tech = rowOf<ConfTech>(sn);
        // When the row also exists as a tech whose agency and dock demands are met, the tech's
        // level counts, otherwise the row's own. As in upgradesOf, the last fitting row decides.
        allowed = tech && tech->laboratoryLevel <= research && tech->seaDockLevel <= dock ? tech->level : row.level;
    }
    // Unlike upgradesOf this never falls below 0: with level 4 allowed, a building at 4 gets 1,
    // and one at 6 would get -1 and gets 0.
    return std::max((allowed > 0 ? allowed + 1 : 0) - level->level, 0);
}

// True when the line of this attribute stays free for the next one. 15 is experience, 45 the levels that are allowed.
bool MainCityModel::actorPropertyCanShow(const ConfActor* unit, const ConfActorAttributeInfo* attribute) const
{
    const int32_t upgrades = getActorUpgradeNum(unit);
    const auto* next = rowOf<ConfActor>(unit->nextLevelSn);
    // With a next row, the line is free for the allowed levels once no upgrade is left, and for
    // every attribute when the next row is the unit itself.
    if (next) return (upgrades <= 0 && attribute->sn == 45) || next->sn == unit->sn;
    if (unit->maxLevelSn == unit->sn && attribute->sn == 15) return true;
    return upgrades <= 0 && attribute->sn == 45;
}

// ---- Bonuses of the selected building

float MainCityModel::getHeroMemberValue(const std::string& name) const
{
    const int64_t id = getCurrentSelectBuildingId();
    const BuildingData* record = id > 0 ? getBuildingDataById(id) : nullptr;
    if (!record) return 0;
    const auto* row = rowOf<ConfBuilding>(record->confid);
    for (const auto& [key, text] : m_heroBonuses) {
        // A key may be the id of one building or a building type, so both are compared. Without a
        // ConfBuilding row only the id can match.
        const int64_t number = StringUtil::ParseI64(key);
        if (number != id && !(row && number == row->buildingType1)) continue;
        // A matching entry that lacks the name does not end the search, so a later one can still
        // supply the bonus. The first that has it wins; values are not added up.
        if (const auto bonus = bonusOf(text, name)) return *bonus;
    }
    return 0;
}

float MainCityModel::getBuildingTraitValue(const std::string& name) const
{
    const int64_t id = getCurrentSelectBuildingId();
    if (id <= 0 || !getBuildingDataById(id)) return 0;
    // The value comes from the scripts, which are asked by event with the building id as text. An
    // answer that is missing or no string makes the cast null, and the result is then 0.
    const auto* answer = dynamic_cast<engine::StringObject*>(
        ScriptEventManager::Instance()->dispatchEventCallback("BUILDING_TRAIT_INFO", {{"buildingId", std::to_string(id)}}));
    return answer ? bonusOf(answer->text(), name).value_or(0) : 0;
}

} // namespace varn
