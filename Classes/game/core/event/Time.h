// How long the game has been running.
#pragma once

#include "engine/base/Clock.h"
#include "game/core/base/Singleton.h"

namespace varn {

class Time : public Singleton<Time> {
public:
    Time() { reset(); }
    void reset() { m_start = engine::now(); }
    int64_t getMilliseconds() const { return engine::now() - m_start; }
    int32_t getSeconds() const { return static_cast<int32_t>(getMilliseconds() / 1000); }

private:
    int64_t m_start = 0;
};

} // namespace varn
