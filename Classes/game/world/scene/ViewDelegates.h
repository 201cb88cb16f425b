// What lets the scripts stand in for a view of the world map: the holder in which they hand one to the map, and the way in
// which such a view passes its operations on to them.
#pragma once

#include "engine/script/ScriptTypes.h"

#include <memory>
#include <optional>

namespace varn {

// Carries a view from who has made it to the map. One that nobody takes ends with its holder.
class lua2CXXDataDelegate : public engine::Object {
public:
    ENGINE_CREATE(lua2CXXDataDelegate)
    bool init() { return true; }

    void carry(std::unique_ptr<engine::ScriptObject> view);
    // A view that the scripts own is theirs no longer. Anything else is only pointed at, and cannot be taken.
    void setUserData(engine::ScriptObject* data);
    engine::ScriptObject* getUserData() const { return m_data; }

    // Null when it carries none of that class.
    template <class View>
    std::unique_ptr<View> take()
    {
        if (!dynamic_cast<View*>(m_carried.get())) return nullptr;
        return std::unique_ptr<View>(static_cast<View*>(m_carried.release()));
    }

private:
    std::unique_ptr<engine::ScriptObject> m_carried;
    engine::WeakPtr<engine::ScriptObject> m_data;
};

// A view whose operations go to a script function, while it has one: as a table of their arguments and "funcName".
template <class View>
class Delegating : public View {
public:
    explicit Delegating(engine::ScriptFunction handler = {}) : m_handler(std::move(handler)) {}
    void setLuaHandler(engine::ScriptFunction handler) { m_handler = std::move(handler); }

protected:
    bool isDelegated() const { return static_cast<bool>(m_handler); }
    // False without a handler: then the view's own behaviour is due.
    bool forward(const char* operation, engine::ScriptDict arguments = {}) const
    {
        if (!m_handler) return false;
        arguments["funcName"] = operation;
        m_handler(engine::ScriptValue(std::move(arguments)));
        return true;
    }

private:
    engine::ScriptFunction m_handler;
};

// The scripts' `new`, with a handler or without.
template <class Delegate>
std::unique_ptr<Delegate> newDelegate(std::optional<engine::ScriptFunction> handler)
{
    return std::make_unique<Delegate>(handler.value_or(engine::ScriptFunction()));
}

} // namespace varn
