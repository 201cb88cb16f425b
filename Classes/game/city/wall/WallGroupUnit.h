// A straight row of walls, handled as one building while it is selected: dragged, turned, and reported in one request
// when it is put down. It has no picture; its walls are its children for that time.
#pragma once

#include "game/city/wall/WallUnit.h"

namespace varn {

class WallGroupUnit : public BuildingUnit {
public:
    static constexpr int64_t kId = -2;

    ENGINE_CREATE(WallGroupUnit)
    bool init(BaseCity* city, const Walls& walls, WallLine line, WallsMoved moved);

    // By a quarter turn, round its middle.
    void rotate();
    // Whether the line goes on beyond one of its ends.
    bool hasMoreNeibour() const;
    // Puts this one down, and answers the whole line, through its junctions, for the city to select.
    WallGroupUnit* selectWalls();
    // From the lowest cell to the highest.
    Walls getWalls() const;
    std::vector<BuildingData*> getDatas() const;
    WallLine line() const { return m_curDir; }
    // Ends it without a word to the server: the walls return to where they stood.
    void disableWalls();

    int64_t getUUID() const override { return kId; }
    bool isNew() const override { return false; }
    // It has neither record nor picture to be made anew from.
    void updateData(BuildingData*) override {}
    bool updateData(int32_t, const Vec2&) override { return false; }
    bool isInRect(const Vec2& worldPoint) const override;
    bool isInBigRect(const Vec2&) const override { return false; }
    // Picks the walls up, and puts them down.
    void enableDrag() override;
    void disableDrag() override;
    void layDown() override;

protected:
    ~WallGroupUnit() override;
    std::optional<UnitConfig> initConfData(int32_t sn) const override;
    ActorAnimation* makeActor(const std::string&) const override { return nullptr; }
    void onPlaced() override { m_dir = m_curDir; }

private:
    void removeWalls(bool laid);
    void turn();
    void arrangeWalls();
    void reportMove();

    std::vector<engine::RefPtr<WallUnit>> m_walls;
    WallLine m_dir = WallLine::AlongX;    // as it was last laid
    WallLine m_curDir = WallLine::AlongX; // as it is shown
    WallsMoved m_moved;
    bool m_holdsWalls = false;
};

} // namespace varn
