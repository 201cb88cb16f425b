// What a panel shows of something, so that it draws only what has changed: the rest may be the scripts' by now.
#pragma once

#include <optional>
#include <utility>

namespace varn {

template <class Value>
class Shown {
public:
    Shown() = default;
    Shown(Value value) : m_value(std::move(value)) {}
    // True when that is something else, and has to be drawn.
    bool becomes(Value value)
    {
        if (m_value == value) return false;
        m_value = std::move(value);
        return true;
    }
    // Whatever comes next is drawn.
    void forget() { m_value.reset(); }
    const Value* operator->() const { return &*m_value; }

private:
    std::optional<Value> m_value;
};

} // namespace varn
