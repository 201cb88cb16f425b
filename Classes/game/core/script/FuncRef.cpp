/*
 * Wraps a native callback in an object that scripts can hold and run through "doFunc".
 */
#include "game/core/script/FuncRef.h"

#include "engine/script/Binder.h"

namespace varn {

FuncRef* FuncRef::create(std::function<void()> callback) { return engine::make<FuncRef>(std::move(callback)); }

engine::ScriptValue FuncRef::value(std::function<void()> callback)
{
    engine::ScriptValue value;
    // The type name must match the one in the binding below.
    value.data = engine::ScriptObjectValue{create(std::move(callback)), "varn.FuncRef", true};
    return value;
}

bool FuncRef::init(std::function<void()> callback)
{
    // Refuses a second callback while one is waiting; after doFunc the slot is free again.
    if (m_callback) return false;
    m_callback = std::move(callback);
    return true;
}

void FuncRef::doFunc()
{
    // Emptied before the call, so a callback that comes back here finds nothing to run.
    if (const auto callback = std::exchange(m_callback, nullptr)) callback();
}

static const auto refBinding = engine::ScriptClass<FuncRef>("varnui", "varn.FuncRef").fn<&FuncRef::doFunc>("doFunc");

} // namespace varn
