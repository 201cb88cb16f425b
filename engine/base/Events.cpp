#include "engine/base/Events.h"

#include "engine/node/Node.h"

#include <algorithm>

namespace engine {

namespace {

// Whether `a` is drawn after `b`, by the tree as it is now.
bool isAbove(Node* a, Node* b)
{
    if (a == b) return false;
    std::vector<Node*> pathA, pathB;
    for (Node* n = a; n; n = n->parent()) pathA.push_back(n);
    for (Node* n = b; n; n = n->parent()) pathB.push_back(n);
    size_t i = pathA.size(), j = pathB.size();
    while (i > 0 && j > 0 && pathA[i - 1] == pathB[j - 1]) { --i; --j; }
    // One of them is an ancestor of the other: children with a negative z lie below it.
    if (i == 0) return pathB[j - 1]->localZ() < 0;
    if (j == 0) return pathA[i - 1]->localZ() >= 0;
    const Node* x = pathA[i - 1];
    const Node* y = pathB[j - 1];
    return x->localZ() != y->localZ() ? x->localZ() > y->localZ() : x->arrivalOrder() > y->arrivalOrder();
}

} // namespace

void EventDispatcher::add(Node* node, Listener* listener)
{
    listener->m_node = node;
    m_entries.push_back({node, listener});
}

void EventDispatcher::remove(Node* node, Listener* listener)
{
    const RefPtr<Listener> held = listener;
    listener->m_node = nullptr;
    std::erase_if(m_entries, [&](const Entry& e) { return e.node == node && e.listener == listener; });
}

void EventDispatcher::removeAll(Node* node)
{
    std::vector<RefPtr<Listener>> held;
    std::erase_if(m_entries, [&](const Entry& e) {
        if (e.node != node) return false;
        e.listener->m_node = nullptr;
        held.push_back(e.listener);
        return true;
    });
}

template <class L>
std::vector<RefPtr<L>> EventDispatcher::listenersTopFirst() const
{
    std::vector<RefPtr<L>> found;
    for (const Entry& entry : m_entries) {
        if (!entry.node->isOnStage()) continue;
        if (auto* listener = dynamic_cast<L*>(entry.listener.get())) found.emplace_back(listener);
    }
    std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return isAbove(a->node(), b->node()); });
    return found;
}

EventDispatcher::Active* EventDispatcher::active(int finger)
{
    for (const auto& entry : m_active)
        if (entry->finger == finger) return entry.get();
    return nullptr;
}

void EventDispatcher::touch(Phase phase, const std::vector<Finger>& fingers)
{
    const auto event = RefPtr<Event>::adopt(new Event());
    std::vector<Touch*> unclaimed;
    std::vector<std::unique_ptr<Active>> over;

    for (const Finger& finger : fingers) {
        Active* state = active(finger.id);
        if (phase == Phase::Began) {
            if (state || !m_touchEnabled) continue;
            int id = 0;
            while (std::any_of(m_active.begin(), m_active.end(), [&](const auto& a) { return a->touch->id() == id; })) ++id;
            auto fresh = std::make_unique<Active>();
            fresh->finger = finger.id;
            fresh->touch = RefPtr<Touch>::adopt(new Touch(id, finger.location));
            state = fresh.get();
            m_active.push_back(std::move(fresh));
            for (const auto& listener : listenersTopFirst<TouchListener>()) {
                if (!listener->node() || !listener->isEnabled() || !listener->began) continue;
                const RefPtr<Node> node = listener->node();
                const auto began = listener->began;
                const bool claimed = began(state->touch, event);
                if (!claimed) continue;
                state->claims.push_back({listener});
                if (!listener->swallow) continue;
                state->swallowed = true;
                break;
            }
        } else {
            if (!state) continue;
            state->touch->moveTo(finger.location);
            const RefPtr<Touch> touch = state->touch;
            const std::vector<Claim> claims = state->claims;
            for (const Claim& claim : claims) {
                TouchListener& listener = *claim.listener;
                if (!listener.node() || (phase == Phase::Moved && (!m_touchEnabled || !listener.isEnabled()))) continue;
                const RefPtr<Node> node = listener.node();
                const auto callback = phase == Phase::Moved ? listener.moved : phase == Phase::Ended ? listener.ended : listener.cancelled;
                if (callback) callback(touch, event);
            }
        }
        if (!state->swallowed) unclaimed.push_back(state->touch);
        if (phase == Phase::Began || phase == Phase::Moved) continue;
        const auto it = std::find_if(m_active.begin(), m_active.end(), [&](const auto& a) { return a->finger == finger.id; });
        if (it == m_active.end()) continue;
        over.push_back(std::move(*it));
        m_active.erase(it);
    }

    if (unclaimed.empty() || !m_touchEnabled) return;
    for (const auto& listener : listenersTopFirst<MultiTouchListener>()) {
        if (!listener->node() || !listener->isEnabled()) continue;
        const RefPtr<Node> node = listener->node();
        const auto callback = phase == Phase::Began ? listener->began : phase == Phase::Moved ? listener->moved
                            : phase == Phase::Ended ? listener->ended : listener->cancelled;
        if (callback) callback(unclaimed, event);
    }
}

void EventDispatcher::key(Key key, bool pressed)
{
    const auto event = RefPtr<Event>::adopt(new Event());
    for (const auto& listener : listenersTopFirst<KeyListener>()) {
        if (!listener->node() || !listener->isEnabled()) continue;
        const RefPtr<Node> node = listener->node();
        const auto callback = pressed ? listener->pressed : listener->released;
        if (callback) callback(key, event);
    }
}

void EventDispatcher::raise(const std::string& name, void* data)
{
    const auto event = RefPtr<Event>::adopt(new Event(name, data));
    std::vector<RefPtr<NamedListener>> found;
    for (const Entry& entry : m_entries)
        if (auto* listener = dynamic_cast<NamedListener*>(entry.listener.get()); listener && listener->name == name) found.emplace_back(listener);
    for (const auto& listener : found) {
        if (!listener->node() || !listener->isEnabled()) continue;
        const RefPtr<Node> node = listener->node();
        const auto callback = listener->callback;
        if (callback) callback(event);
    }
}

} // namespace engine
