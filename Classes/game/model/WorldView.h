// What the world's model asks of the map on the screen.
#pragma once

#include <cstdint>
#include <functional>

namespace varn {

class WorldView {
public:
    // The one that was made last; null while there is none.
    static WorldView* shown() { return s_shown; }

    // Closes in on a place before a battle, and calls back when it is there. False, and no call, when the place is not on the
    // map.
    virtual bool moveTo(int32_t cityId, std::function<void()> arrived) = 0;

protected:
    WorldView() { s_shown = this; }
    virtual ~WorldView()
    {
        if (s_shown == this) s_shown = nullptr;
    }

private:
    inline static WorldView* s_shown = nullptr;
};

} // namespace varn
