// The player's journey from the world map to a battle, a scouted base or a replay, and back onto the map. It begins when he
// asks for it there; the view that it leads to closes onto the map. Scripts see its parts one by one, at the world's model.
#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Log.h"
#include "game/net/Views.h"

#include <cstdint>

namespace varn {

struct Journey {
    static constexpr int32_t kNowhere = -1;

    bool isUnderWay = false;
    int32_t place = kNowhere; // where the map's camera comes back to
    bool isConquest = false;
    bool isWon = false;
    engine::Vec2 victoryAt;          // on the screen
    int32_t nextFortress = kNowhere; // a contested one that is entered on the way home

    void begin()
    {
        isUnderWay = true;
        isWon = false;
    }
    void begin(int32_t from)
    {
        begin();
        setPlace(from);
        turnAway();
    }
    void setPlace(int32_t id)
    {
        engine::log("[ WorldModel::setLastBattleCityId] id = %d", id);
        place = id;
    }
    // What is asked for now ends where the player is.
    void callOff()
    {
        isUnderWay = false;
        turnAway();
    }
    // A victory elsewhere is not celebrated on the map.
    void end(bool won)
    {
        if (isUnderWay) isWon = won;
    }
    // The map has come back to its place, or is entered from the city.
    void forget()
    {
        setPlace(kNowhere);
        isWon = false;
        turnAway();
    }
};

} // namespace varn
