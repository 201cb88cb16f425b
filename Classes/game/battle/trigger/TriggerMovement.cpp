// Where the pushed, the pulled and the frightened go. None of them leaves the map, and on the ground none enters a
// blocked cell or one outside its areas.
#include "game/battle/trigger/TriggerUtil.h"

#include "game/battle/map/BattleMapManager.h"
#include "game/battle/server/FightDataManager.h"
#include "game/battle/server/FightServer.h"

#include <cmath>

namespace varn {

namespace {

using engine::Vec2;

constexpr int kMostFearSteps = 100;
constexpr BALocation kDirections[] = {{-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}, {-1, 0}};

bool IsPosDoubleEqual(double a, double b) { return std::fabs(a - b) <= 5; }

BALocation GetRdmDirection() { return kDirections[CalculateUtil::RandomInt(0, std::ssize(kDirections))]; }

bool isFree(int x, int y) { return FightServer::Instance()->getFightDataManager()->getPlaceData(x, y) == CellBit::Free; }

bool admits(int x, int y, uint8_t areaMask)
{
    return isFree(x, y) && BattleMapManager::Instance()->isAllowAreaValue(static_cast<float>(x), static_cast<float>(y), areaMask);
}

// The centre of the cell before the first that keeps the unit out.
template <class Admits>
std::optional<Vec2> lastAdmitted(const BattleMapManager::Cells& cells, Admits admits)
{
    std::optional<Vec2> end;
    for (const Vec2& cell : cells) {
        const int x = truncated(cell.x), y = truncated(cell.y);
        if (!admits(x, y)) break;
        end = BattleMapManager::getGridPosOfGrid(x, y);
    }
    return end;
}

Vec2 GetForcePushEndPosLand(const Vec2& origin, const Vec2& position, double distance, uint8_t areaMask)
{
    BattleMapManager::Cells ray;
    BattleMapManager::Instance()->getLineRayPoints(origin, position, static_cast<float>(distance), ray);
    return lastAdmitted(ray, [areaMask](int x, int y) { return admits(x, y, areaMask); }).value_or(position);
}

// Nearly along an axis is along it.
Vec2 GetForcePushEndPosPlane(const Vec2& origin, const Vec2& position, double distance)
{
    const double dx = position.x - origin.x, dy = position.y - origin.y;
    double x = origin.x, y = origin.y;
    if (IsPosDoubleEqual(position.x, origin.x)) {
        y = position.y + (dy > 0 ? distance : -distance);
    } else if (IsPosDoubleEqual(position.y, origin.y)) {
        x = position.x + (dx > 0 ? distance : -distance);
    } else {
        const double slope = dy / dx;
        const double run = std::copysign(std::sqrt(distance * distance / (1 + slope * slope)), dx);
        x = position.x + run;
        y = position.y + slope * run;
    }
    Vec2 end(static_cast<float>(x), static_cast<float>(y));
    BattleMapManager::Instance()->revisePixPos(end);
    return end;
}

} // namespace

Vec2 TriggerUtil::GetForcePushEndPos(const Vec2& origin, const Vec2& position, double distance, uint8_t areaMask, bool air)
{
    return air ? GetForcePushEndPosPlane(origin, position, distance) : GetForcePushEndPosLand(origin, position, distance, areaMask);
}

// Only over ground on which such a unit could be dropped.
std::optional<Vec2> TriggerUtil::GetForceMassEndPos(const Vec2& position, const Vec2& puller, double distance, uint8_t areaMask)
{
    BattleMapManager::Cells segment;
    BattleMapManager::Instance()->getLineSegmentPoints(position, puller, static_cast<float>(distance), segment);
    return lastAdmitted(segment, [areaMask](int x, int y) {
        return isFree(x, y) && (FightServer::Instance()->getCastArea(x, y) & areaMask);
    });
}

// The walk goes on over cells that keep the unit out; they are only left out of the path.
std::vector<Vec2> TriggerUtil::CalsFearPosList(const Vec2& start, int32_t count, uint8_t areaMask)
{
    const BattleMapManager& map = *BattleMapManager::Instance();
    int startX = 0, startY = 0;
    BattleMapManager::getIndexOfGridPos(start, startX, startY);

    std::vector<Vec2> path = {start};
    int x = startX, y = startY;
    for (int steps = 0; steps < kMostFearSteps && std::ssize(path) <= count; ++steps) {
        const BALocation step = GetRdmDirection();
        x = map.isGridXValid(x + step.x) ? x + step.x : startX;
        y = map.isGridYValid(y + step.y) ? y + step.y : startY;
        if (admits(x, y, areaMask)) path.push_back(BattleMapManager::getGridPosOfGrid(x, y));
    }
    if (path.size() < 2) path.push_back(start);
    return path;
}

} // namespace varn
