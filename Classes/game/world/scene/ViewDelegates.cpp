/*
 * Holds a script's data for a view: m_data is what is read, while m_carried is set only when the
 * holder must also delete it.
 */
#include "game/world/scene/ViewDelegates.h"

#include "engine/script/Binder.h"

namespace varn {

void lua2CXXDataDelegate::carry(std::unique_ptr<engine::ScriptObject> view)
{
    // Taken before the move, which empties the pointer.
    m_data = view.get();
    m_carried = std::move(view);
}

void lua2CXXDataDelegate::setUserData(engine::ScriptObject* data)
{
    // Setting the same data twice must stop here: its box is no longer the owner, so the reset
    // below would delete the object still in use.
    if (data == m_data) return;
    engine::ScriptBox* box = data && !dynamic_cast<engine::Object*>(data) ? engine::ScriptBox::of(*data) : nullptr;
    // Ownership passes from the script's box to the holder, so that only one of them deletes the
    // object.
    const bool handedOver = box && std::exchange(box->owned, false);
    m_carried.reset(handedOver ? data : nullptr);
    m_data = data;
}

static const auto holderBinding =
    engine::ScriptClass<lua2CXXDataDelegate>("varnworld", "varn.lua2CXXDataDelegate")
        .fn<[] { return lua2CXXDataDelegate::create(); }>("new")
        .fn<&lua2CXXDataDelegate::setUserData>("setUserData")
        .fn<&lua2CXXDataDelegate::getUserData>("getUserData");

} // namespace varn
