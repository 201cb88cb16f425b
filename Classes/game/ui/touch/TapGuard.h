// Something else may come to where a finger is on its way. For a moment nobody has seen it, or read it, and no tap counts.
#pragma once

#include "engine/base/Clock.h"

namespace varn {

class TapGuard {
public:
    enum Until : int64_t { Seen = 300, Read = 500 }; // milliseconds
    void hold(Until until) { m_until = engine::now() + until; }
    bool holds() const { return engine::now() < m_until; }

private:
    int64_t m_until = 0;
};

} // namespace varn
