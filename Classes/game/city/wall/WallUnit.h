// A wall covers one cell and joins the walls on the four cells beside it; which of them there are decides its shape.
#pragma once

#include "game/city/building/BuildingUnit.h"

#include <array>

namespace varn::msg {
class DBuildingMove;
} // namespace varn::msg

namespace varn {

class WallGroupUnit;
class WallUnit;

// The cells beside a wall. Opposite ones differ in the lowest bit.
namespace WallSide {
enum : int { None = -1, PlusY = 0, MinusY = 1, MinusX = 2, PlusX = 3, Count = 4 };
constexpr int opposite(int side) { return side ^ 1; }
} // namespace WallSide

enum class WallLine : int32_t { AlongX = 0, AlongY = 1 };
using Walls = std::vector<WallUnit*>;
// Takes the new cells of a row of walls, in place of the request to the server.
using WallsMoved = std::function<void(std::vector<msg::DBuildingMove>&)>;

class WallUnit : public BuildingUnit {
public:
    // Null, and the server is told, when another wall stands on the record's cell.
    static WallUnit* create(BaseCity* city, BuildingData* data);
    static WallUnit* create(BaseCity* city, int32_t sn, const Vec2& cell);

    // ---- Neighbours
    // On which of its sides the other stands.
    int getNeighbourType(const WallUnit* other) const;
    int getNeibourCount() const;
    Vec2 getNeibourPosByDir(int side) const;
    // 1 to 7: its animation shows each as a direction of its own.
    int getWallType() const;
    // Joins the city's walls, or those of a list, and they join it.
    void updateWall();
    void refreshByWallList(const Walls& walls);
    void resetNeighbours();

    // ---- Building on: the side on which the line goes on, and the next wall's cell, (-1, -1) when all are taken
    int getBuildingDir() const;
    Vec2 getFreeNeighbourPos(int& side) const;

    // ---- Rows
    // Appends the walls towards that side: all, or up to a junction.
    void travellNeighbourAll(int side, Walls& walls) const;
    void travellNeighbour(int side, Walls& walls) const;
    // The longer of the lines through it, itself first.
    Walls getNeighbourWalls(WallLine& line);
    // That line as one building, for the city to select.
    WallGroupUnit* selectWalls(WallsMoved moved = nullptr);

    using BuildingUnit::getGridPos;
    using BuildingUnit::updateData;
    void updateData(BuildingData* data) override;
    void onRemoved() override;
    void liftUp() override;
    void layDown() override;
    void setGridPos(const Vec2& cell) override;
    Vec2 getGridPos() const override;
    bool isInRect(const Vec2& worldPoint) const override { return !m_group && BuildingUnit::isInRect(worldPoint); }
    bool isInBigRect(const Vec2& worldPoint) const override { return !m_group && BuildingUnit::isInBigRect(worldPoint); }

protected:
    ~WallUnit() override;
    bool initKind() override;
    void onPlaced() override { updateWall(); }

private:
    friend class WallGroupUnit;
    WallUnit* builtNeighbour(int side) const;
    bool isFreeOn(int side) const;
    void setNeighbour(int side, WallUnit* wall);
    void updateWallType();

    std::array<engine::WeakPtr<WallUnit>, WallSide::Count> m_neighbours;
    engine::WeakPtr<WallGroupUnit> m_group; // whose child it is while its row is selected
};

} // namespace varn
