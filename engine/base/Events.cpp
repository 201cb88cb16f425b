#include "engine/base/Events.h"

#include "engine/node/Node.h"
#include "engine/widget/EditBox.h"

#include <algorithm>

namespace engine {

namespace {

// Where a node is drawn, as a word: the words of nodes drawn later are greater. A letter for each step down
// from the root; the last one stands for the node's own picture, between its children below and above it.
using DrawingPlace = std::vector<uint64_t>;

uint64_t letter(int z, uint32_t arrival) { return (static_cast<uint64_t>(static_cast<uint32_t>(z) ^ 0x80000000u) << 32) | arrival; }

DrawingPlace drawingPlace(const Node* node)
{
    DrawingPlace place{letter(0, 0)};
    for (; node->parent(); node = node->parent()) place.push_back(letter(node->localZ(), node->arrivalOrder()));
    std::reverse(place.begin(), place.end());
    return place;
}

// So many milliseconds after a tap nobody has read what it has opened, or seen what it has uncovered.
constexpr int64_t kUnread = 500, kUnseen = 300;
constexpr float kFingertip = 30;

} // namespace

void EventDispatcher::reset()
{
    m_active.clear();
    m_lastTap = nullptr;
    m_taps.clear();
    m_pressedKeys.clear();
    m_touchEnabled = true;
}

void EventDispatcher::letGo()
{
    std::vector<Finger> down;
    for (const auto& active : m_active) down.push_back({active->finger, active->touch->location()});
    if (!down.empty()) touch(Phase::Cancelled, down);
    m_pressedKeys.clear();
}

void EventDispatcher::add(Node* node, Listener* listener)
{
    listener->m_node = node;
    listener->m_since = now();
    listener->m_place = m_listeners.size();
    m_listeners.push_back(listener);
}

void EventDispatcher::remove(Listener* listener)
{
    listener->m_node = nullptr;
    m_listeners[listener->m_place] = m_listeners.back();
    m_listeners[listener->m_place]->m_place = listener->m_place;
    m_listeners.pop_back();
}

template <class L>
std::vector<RefPtr<L>> EventDispatcher::listenersTopFirst() const
{
    constexpr bool kTouches = !std::is_same_v<L, KeyListener>;
    struct Found {
        DrawingPlace place;
        L* listener; // null = a cover
    };
    std::vector<Found> found;
    for (Listener* one : m_listeners) {
        auto* listener = dynamic_cast<L*>(one);
        if (!listener && !(kTouches && dynamic_cast<TouchCover*>(one))) continue;
        const Node* node = one->node();
        if (!node->isOnStage() || (kTouches && !node->isShown())) continue;
        found.push_back({drawingPlace(node), listener});
        if (!listener) found.back().place.pop_back(); // right below the node and all that it holds
    }
    std::stable_sort(found.begin(), found.end(), [](const Found& a, const Found& b) { return a.place > b.place; });
    std::vector<RefPtr<L>> sorted;
    sorted.reserve(found.size());
    for (auto one = found.begin(); one != found.end() && one->listener; ++one) sorted.emplace_back(one->listener);
    return sorted;
}

void EventDispatcher::touch(Phase phase, const std::vector<Finger>& fingers)
{
    if (!m_touchEnabled) {
        if (phase == Phase::Began) return;
        phase = Phase::Cancelled;
    }
    const auto event = RefPtr<Event>::adopt(new Event());
    std::vector<RefPtr<Touch>> open;
    for (const Finger& finger : fingers) {
        const auto known = std::find_if(m_active.begin(), m_active.end(), [&](const auto& a) { return a->finger == finger.id; });
        std::shared_ptr<Active> active;
        if (phase == Phase::Began) {
            if (known != m_active.end()) continue;
            int id = 0;
            while (std::any_of(m_active.begin(), m_active.end(), [&](const auto& a) { return a->touch->id() == id; })) ++id;
            active = std::make_shared<Active>(Active{finger.id, RefPtr<Touch>::adopt(new Touch(id, finger.location)), {}});
            m_active.push_back(active);
            begin(active, event);
        } else {
            if (known == m_active.end()) continue;
            active = *known;
            active->touch->moveTo(finger.location);
            if (phase == Phase::Ended && isHasty(*active)) {
                touch(Phase::Cancelled, {finger});
                continue;
            }
            if (phase != Phase::Moved) {
                active->touch->lift();
                m_active.erase(known);
            }
            if (phase == Phase::Ended && finger.location.distance(active->touch->startLocation()) < kFingertip) m_lastTap = active;
            goOn(*active, phase, event);
            active->ended = now();
        }
        if (!active->swallowed) open.push_back(active->touch);
    }
    if (open.empty()) return;

    const std::vector<Touch*> touches(open.begin(), open.end());
    for (const auto& listener : listenersTopFirst<MultiTouchListener>()) {
        const RefPtr<Node> node = listener->node();
        if (!node || !listener->isEnabled()) continue;
        const auto callback =
            phase == Phase::Began   ? listener->began
            : phase == Phase::Moved ? listener->moved
            : phase == Phase::Ended ? listener->ended
                                    : listener->cancelled;
        if (callback) callback(touches, event);
    }
}

void EventDispatcher::begin(const std::shared_ptr<Active>& active, Event* event)
{
    // What is out of sight now will be new to this finger.
    for (Listener* one : m_listeners)
        if (!one->node()->isOnStage() || !one->node()->isShown()) one->m_since = now();
    const bool isTyping = EditBox::inputOwner();
    EditBox::touchedAt(active->touch->location());
    if (isTyping && !EditBox::inputOwner()) active->touch->spend();
    for (const auto& listener : listenersTopFirst<TouchListener>()) {
        const RefPtr<Node> node = listener->node();
        if (!node || !listener->isEnabled()) continue;
        const auto began = listener->began;
        if (!began || !began(active->touch, event)) continue;
        active->claims.push_back(listener);
        if (!listener->swallow) continue;
        active->swallowed = true;
        return;
    }
}

bool EventDispatcher::isHasty(const Active& tap) const
{
    if (!m_lastTap || (tap.claims == m_lastTap->claims && !m_lastTap->touch->isSpent())) return false;
    const bool isNew = !tap.claims.empty() && tap.claims.front()->m_since >= m_lastTap->began;
    return tap.began - m_lastTap->ended < (isNew ? kUnread : kUnseen) &&
           tap.touch->location().distance(m_lastTap->touch->startLocation()) < kFingertip;
}

void EventDispatcher::goOn(const Active& active, Phase phase, Event* event)
{
    const auto claims = active.claims;
    for (const auto& listener : claims) {
        const RefPtr<Node> node = listener->node();
        if (!node || !node->isOnStage() || !listener->isEnabled()) continue;
        const auto callback = phase == Phase::Moved ? listener->moved : phase == Phase::Ended ? listener->ended : listener->cancelled;
        if (callback) callback(active.touch, event);
    }
}

void EventDispatcher::key(Key key, bool pressed)
{
    const auto known = std::find(m_pressedKeys.begin(), m_pressedKeys.end(), key);
    const bool commands = key == Key::LeftCtrl || std::ranges::count(m_pressedKeys, Key::LeftCtrl) > 0;
    if (pressed && known == m_pressedKeys.end() && EditBox::key(key, commands)) return;
    // Neither repeats nor the release of a key that was typed with.
    if (pressed == (known != m_pressedKeys.end())) return;
    if (pressed) m_pressedKeys.push_back(key);
    else m_pressedKeys.erase(known);

    const auto event = RefPtr<Event>::adopt(new Event());
    for (const auto& listener : listenersTopFirst<KeyListener>()) {
        const RefPtr<Node> node = listener->node();
        if (!node || !listener->isEnabled()) continue;
        const auto callback = pressed ? listener->pressed : listener->released;
        if (callback) callback(key, event);
    }
}

} // namespace engine
