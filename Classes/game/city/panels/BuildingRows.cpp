/*
 * Answers questions about buildings from the config tables, for the panels that show levels and
 * what they unlock. Most of it is plain lookup by row number; the lists of gains, actors and
 * skills are built by comparing two rows or by going through a whole table. It keeps no state of
 * its own, and the pointers it returns lead into the tables.
 */
#include "game/city/panels/BuildingRows.h"

#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfBuildingLimit.h"
#include "game/config/ConfBuildingType.h"
#include "game/config/ConfHardstandNum.h"
#include "game/config/ConfLandingShipNum.h"
#include "game/config/ConfNavalHardstandNum.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfSkillType.h"
#include "game/config/ConfTrain.h"
#include "game/core/config/LangManager.h"
#include "game/model/city/MainCityModel.h"

namespace varn {

namespace {

template <class Row>
std::string nameIn(int32_t sn)
{
    const Row* row = rowOf<Row>(sn);
    return row ? row->name : std::string();
}

template <class Row>
void addIfUnlocked(std::vector<const Row*>& rows, int32_t sn, const ConfBuilding& building)
{
    const Row* row = rowOf<Row>(sn);
    // The level must match exactly, so a row is reported at the one level that opens it and not
    // again at higher ones. Several trainings may name the same actor, which is why a row already
    // in the list is passed over.
    if (row && row->barrackBuildingType == building.buildingType1 && row->barrackLevel == building.level &&
        std::ranges::count(rows, row) == 0)
        rows.push_back(row);
}

} // namespace

// The first level of type 12 is row 12 * 10000 + 1001 = 121001. The product is worked out in 64
// bits, so a large type cannot overflow before saturated narrows it.
const ConfBuilding* firstLevelOf(int32_t buildingType) { return rowOf<ConfBuilding>(saturated(int64_t{buildingType} * 10000 + 1001)); }
const ConfBuilding* nextLevelOf(const ConfBuilding& row) { return row.nextLevelSn == 0 ? &row : rowOf<ConfBuilding>(row.nextLevelSn); }

std::string numberedNameOf(const BuildingData& building)
{
    const auto* row = rowOf<ConfBuilding>(building.confid);
    switch (row ? row->buildingType1 : 0) {
    case BuildingType::Troops: return nameIn<ConfHardstandNum>(building.serialNumber);
    case BuildingType::LandingShip: return nameIn<ConfLandingShipNum>(building.serialNumber);
    case BuildingType::SeaTroops: return nameIn<ConfNavalHardstandNum>(building.serialNumber);
    default: return {};
    }
}

std::optional<std::string> missingBuilding(int32_t buildingType, int32_t level)
{
    if (MainCityModel::Instance()->checkBuildingLevel(buildingType, level)) return std::nullopt;
    const auto* kind = rowOf<ConfBuildingType>(buildingType);
    return kind ? LangManager::Instance()->getFormatStr("building_locked_tip", level, kind->name) : std::string();
}

std::vector<LimitGain> limitGains(int32_t level, int32_t nextLevel)
{
    const auto *before = rowOf<ConfBuildingLimit>(level), *after = rowOf<ConfBuildingLimit>(nextLevel);
    std::vector<LimitGain> gains;
    for (size_t i = 0; before && after && i < after->buildingNum.size(); ++i) {
        // Entry i belongs to type i + 1, and a type that the lower level does not list counts from
        // 0. With {1, 2} before and {1, 4, 1} after, type 2 gains 2 and type 3 gains 1.
        const int32_t more = after->buildingNum[i] - (i < before->buildingNum.size() ? before->buildingNum[i] : 0);
        if (more > 0) gains.push_back({static_cast<int32_t>(i) + 1, more});
    }
    // What can be built for the first time comes first: not every panel has room for all.
    std::ranges::stable_partition(gains, [&](const LimitGain& gain) {
        // A gain equal to the whole new limit means that the limit was 0. In the example above
        // type 3 moves ahead of type 2; within both groups the order by type stays.
        return after->buildingNum[static_cast<size_t>(gain.buildingType) - 1] == gain.count;
    });
    return gains;
}

std::vector<const ConfActor*> actorsUnlockedBy(const ConfBuilding& row)
{
    std::vector<const ConfActor*> actors;
    for (const auto& [sn, training] : ConfTrain::m_rows) addIfUnlocked(actors, training.actorSn, row);
    return actors;
}

std::vector<const ConfSkill*> skillsUnlockedBy(const ConfBuilding& row)
{
    constexpr int32_t kOfWeaponCommand = 1;
    std::vector<const ConfSkill*> skills;
    for (const auto& [sn, kind] : ConfSkillType::m_rows)
        if (kind.type == kOfWeaponCommand) addIfUnlocked(skills, kind.skillSn, row);
    return skills;
}

} // namespace varn
