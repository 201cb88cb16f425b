// The event bus of the client: models, handlers and the battle publish, screens receive.
//
// Receivers may add, remove, dispatch and clear while they are called. Events above 970099 also reach the
// scripts, once for every receiver that was called.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/EventId.h"

#include <memory>
#include <unordered_map>
#include <vector>

namespace varn {

class IResponder {
public:
    IResponder() = default;
    IResponder(const IResponder&) {}
    IResponder& operator=(const IResponder&) { return *this; }
    // Leaves the bus.
    virtual ~IResponder();
    // Puts the wanted ids into the list, which is empty then.
    virtual void listResponder() = 0;
    virtual void handleResponder(int id, const EventArgs& args) = 0;

    const std::vector<int>& responderIds() const { return m_ids; }

protected:
    std::vector<int> m_ids;
};

class ResponderManager : public Singleton<ResponderManager> {
public:
    static constexpr int kFirstScriptEvent = 970100;

    static void add(IResponder* responder);
    static void remove(IResponder* responder);
    void addResponder(IResponder* responder);
    void removeResponder(IResponder* responder);

    // Does nothing without a bus.
    template <class... Args>
    static void dispatch(const EventId<Args...>& event, const std::type_identity_t<Args>&... args)
    {
        if (Instance()) Instance()->dispatchResponder(event, args...);
    }
    template <class... Args>
    void dispatchResponder(const EventId<Args...>& event, const std::type_identity_t<Args>&... args)
    {
        const std::tuple<Args...> values(args...);
        const char* text = nullptr;
        if constexpr (sizeof...(Args) > 0)
            if constexpr (std::is_same_v<std::tuple_element_t<0, std::tuple<Args...>>, std::string>) text = std::get<0>(values).c_str();
        deliver(event, EventArgs(values), text);
    }
    // For scripts, which need not know the event's arguments: the value, if any, is fitted to them.
    static void dispatchInLua(int id, const engine::ScriptValue& value = {});

    void clear();
    void init() {}

private:
    void deliver(int id, const EventArgs& arguments, const char* text);

    struct Entry {
        IResponder* responder;
        bool alive;
    };
    struct Slot {
        std::vector<Entry> entries;
        int walks = 0;
        bool hasDead = false;
        // Once nobody walks the list.
        void dropDead();
    };
    std::unordered_map<int, std::shared_ptr<Slot>> m_slots;
};

} // namespace varn
