// Milliseconds since the game began to count.
#pragma once

#include "engine/base/Clock.h"
#include "game/core/base/Singleton.h"

namespace varn {

class Time : public Singleton<Time> {
public:
    Time() { reset(); }
    void reset() { m_start = engine::now(); }
    int32_t getMilliseconds() const { return static_cast<int32_t>(engine::now() - m_start); }

private:
    int64_t m_start = 0;
};

} // namespace varn
