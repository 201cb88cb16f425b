// What decides whether the widgets that lie on it may be used.
#pragma once

namespace engine {

class TouchGate {
public:
    // Touches still end at the widgets, and do nothing.
    virtual bool ignoresTouches() const = 0;

protected:
    ~TouchGate() = default;
};

} // namespace engine
