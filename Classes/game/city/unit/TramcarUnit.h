// The truck of a mine, on its endless round: it waits, drives out of the base to the gold points of the ground's layout,
// digs at some of them, comes back and unloads.
#pragma once

#include "game/city/unit/ActorUnit.h"

namespace varn {

class TramcarUnit : public ActorUnit {
public:
    enum class State { Idle, Waiting, DrivingOut, Collecting, DrivingBack, Unloading };

    ENGINE_CREATE(TramcarUnit)

    // On a ground without its road it stays where it is.
    void startWork();
    // Its mine was moved.
    void updateTarget();
    State state() const { return m_state; }

    void moveComplete() override;
    void unload() override;

protected:
    void actionComplete(int action) override;

private:
    bool findRoad();
    engine::Node* findGoldPoint(int number);
    void selectTarget();
    void countWait(float dt);
    void moveOut();
    void moveToCollect();
    void collect();
    // From that cell of the road back on; beyond its last, from where it is.
    void moveBack(size_t firstOfRoad);
    CityLocation entryCell() const;

    State m_state = State::Idle;
    std::vector<CityLocation> m_roadOut, m_roadBack, m_goldCells;
    int m_goldIndex = 0;
    int m_stopsLeft = 0;    // gold points after this one
    int m_collectsLeft = 0; // at this one
    int m_waitTimer = 0;
};

} // namespace varn
