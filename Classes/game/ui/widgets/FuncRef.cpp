/*
 * Wraps a callback in an object that holds a reference to itself from init() until the first
 * doFunc(), which runs the callback and gives that reference up.
 */
#include "game/ui/widgets/FuncRef.h"

#include "engine/script/Binder.h"

namespace varn {

FuncRef* FuncRef::create(std::function<void()> callback) { return engine::make<FuncRef>(std::move(callback)); }

bool FuncRef::init(std::function<void()> callback)
{
    m_callback = std::move(callback);
    m_kept = true;
    retain();
    return true;
}

void FuncRef::doFunc()
{
    // Cleared before the callback runs, so a second call, even from inside it, does nothing and
    // the reference is given up once.
    if (!std::exchange(m_kept, false)) return;
    const auto callback = std::exchange(m_callback, nullptr);
    if (callback) callback();
    autorelease();
}

static const auto refBinding = engine::ScriptClass<FuncRef>("varnui", "varn.FuncRef").base<engine::Object>()
    .fn<&FuncRef::doFunc>("doFunc");

} // namespace varn
