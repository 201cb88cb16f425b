// A track of key frames with two values each. It enters at most one key a tick, so a long frame makes it lag, not skip;
// after the last key it holds.
#pragma once

#include "engine/base/Easing.h"

#include <cstddef>
#include <vector>

namespace varn {

class TransportCalc {
public:
    // In ascending time; the easing shapes the way from this key to the next.
    void addParam(float time, float value1, float value2, engine::Ease easing = engine::Ease::Linear);
    void reset() { *this = {}; }
    void process(float dt);

    float getData1() const { return m_from.value1 + (m_to.value1 - m_from.value1) * progress(); }
    float getData2() const { return m_from.value2 + (m_to.value2 - m_from.value2) * progress(); }
    // The first value as a heading, which turns by the shorter way at a fixed rate.
    float getAngle() const;

private:
    struct Key {
        float time = 0, value1 = 0, value2 = 0;
        engine::Ease easing = engine::Ease::Linear;
    };
    float progress() const;

    std::vector<Key> m_keys;
    size_t m_index = 0; // of the next key to enter
    float m_total = 0;
    Key m_from, m_to;
    float m_elapsed = 0; // between these two
};

} // namespace varn
