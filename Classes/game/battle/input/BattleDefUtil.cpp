/*
 * Hands out unit ids from a process-wide counter, maps building subtypes to unit types, and draws
 * random texts and wave cells.
 */
#include "game/battle/input/BattleDefUtil.h"

#include "engine/base/Format.h"
#include "game/battle/input/BattleTypes.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/core/base/CalculateUtil.h"

#include <algorithm>

namespace varn {

namespace {

constexpr uint32_t kFirstId = 10100101;
uint32_t lastId = kFirstId;

// The first of three cells that run diagonally, by direction.
constexpr engine::Vec2 kWaveCells[] = {{0, 0}, {0, 28}, {0, 54}, {28, 54}, {54, 54}, {54, 28}, {54, 0}, {28, 0}};

} // namespace

// Counts up before formatting, so the first id after a reset is 10100102 in hexadecimal, "9a1d86".
std::string BattleDefUtil::getStringID() { return engine::format("%x", ++lastId); }
void BattleDefUtil::resetStringID() { lastId = kFirstId; }

int32_t BattleDefUtil::getFightTypeByBuildingSubType(int32_t subtype)
{
    if (subtype == BuildingSubtype::Decoration) return UnitType::Decoration;
    return subtype == BuildingSubtype::SceneObject ? UnitType::SceneObject : UnitType::BuildingRequest;
}

std::string BattleDefUtil::randomFromArray(const std::vector<std::string>& texts)
{
    // With one text or none there is nothing to draw, and no random number is used up.
    if (texts.size() < 2) return texts.empty() ? std::string() : texts.front();
    return texts[static_cast<size_t>(CalculateUtil::RandomInt(0, static_cast<int32_t>(texts.size())))];
}

engine::Vec2 BattleDefUtil::getDirectionRanpos(int32_t direction)
{
    const auto along = static_cast<float>(CalculateUtil::RandomInt(0, 3));
    // A direction out of range takes the nearest valid one. Direction 3 with a draw of 2 gives {0,
    // 54} + {2, 2}, the cell {2, 56}.
    return kWaveCells[std::clamp(direction, 1, 8) - 1] + engine::Vec2(along, along);
}

} // namespace varn
