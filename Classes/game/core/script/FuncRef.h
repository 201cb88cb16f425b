// A callback that the scripts may run once, whenever it suits them.
#pragma once

#include "engine/script/ScriptValue.h"

#include <functional>

namespace varn {

class FuncRef : public engine::Object {
public:
    static FuncRef* create(std::function<void()> callback);
    // For an event's data: it lives until the scripts let go of it.
    static engine::ScriptValue value(std::function<void()> callback);

    virtual bool init(std::function<void()> callback);
    void doFunc();

private:
    std::function<void()> m_callback;
};

} // namespace varn
