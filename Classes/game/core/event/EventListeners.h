// A receiver made of functions, for a class that has one as a member:
//
//     m_events.listen(Event::TroopAdded, [this](const std::string& id) { ... });   // with the event's arguments, or none
//     m_events.listen(Event::TroopDestroyed, this, &Face::troopUnitDie);
//     m_events.join();
#pragma once

#include "game/core/event/ResponderManager.h"

#include <functional>
#include <map>

namespace varn {

// Calls the handler with the event's arguments, or with none when it takes none.
template <class... Args, class Handler>
std::function<void(const EventArgs&)> listenerFor(const EventId<Args...>& event, Handler handler)
{
    return [=]([[maybe_unused]] const EventArgs& args) {
        if constexpr (std::is_invocable_v<Handler>) handler();
        else if constexpr (sizeof...(Args) == 1) handler(args.get(event));
        else std::apply(handler, args.get(event));
    };
}

class EventListeners : public IResponder {
public:
    template <class... Args, class Handler>
    void listen(const EventId<Args...>& event, Handler handler)
    {
        m_handlers[event] = listenerFor(event, handler);
    }
    template <class... Args, class Owner, class Class, class... Taken>
    void listen(const EventId<Args...>& event, Owner* owner, void (Class::*handler)(Taken...))
    {
        listen(event, [owner, handler](Taken... values) { (owner->*handler)(values...); });
    }

    // After the last listen().
    void join() { ResponderManager::add(this); }
    void leave() { ResponderManager::remove(this); }

    void listResponder() override
    {
        for (const auto& [id, handler] : m_handlers) m_ids.push_back(id);
    }
    void handleResponder(int id, const EventArgs& args) override { m_handlers.at(id)(args); }

private:
    std::map<int, std::function<void(const EventArgs&)>> m_handlers;
};

// A node that hears its events while it is on the stage, and before its children hear theirs.
template <class Base>
class Listening : public Base {
public:
    using Base::Base;
    void onEnter() override
    {
        m_events.join();
        Base::onEnter();
    }
    void onExit() override
    {
        m_events.leave();
        Base::onExit();
    }

protected:
    EventListeners m_events;
};

} // namespace varn
