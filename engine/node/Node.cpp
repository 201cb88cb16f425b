/*
 * Keeps the tree of nodes and draws it: visit goes down from the root, places each visible node
 * and draws it between its lower and its higher children. Children and parts share the parent
 * pointer but stand in separate lists, and the node owns a reference to each. Setters mostly store
 * a value and mark something dirty; sorting and placing wait until the result is needed. Entering,
 * leaving and cleaning up run callbacks that may change the tree, so nodes are held meanwhile, and
 * their parent and stage are looked at again before the work goes on.
 */
#include "engine/node/Node.h"

#include "engine/base/Director.h"
#include "engine/base/Prefetch.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Actions.h"
#include "engine/render/Program.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// Parts of a node have the lower numbers, and so do orders that are set by hand.
uint32_t nextArrival = 1 << 16;

// A timer may have been the node's last holder.
void dropEndedTimers(Node& node, NodeTasks& tasks)
{
    if (std::none_of(tasks.timers.begin(), tasks.timers.end(), [](const auto& timer) { return timer->over; })) return;
    node.keepForFrame();
    tasks.dropEndedTimers();
}

} // namespace

Node::Node() = default;

const Node::Rare& Node::plain()
{
    // Never destroyed, so it can still be read while other static objects are taken down at exit.
    static const auto* none = new Rare();
    return *none;
}

Node::Rare& Node::ownRare()
{
    // Made at the first need. A node without one can take the short way in visit.
    if (!m_rare) m_rare = std::make_unique<Rare>();
    return *m_rare;
}

Node::~Node()
{
    removeAllListeners();
    if (m_tasks) Director::instance().scheduler().forget(*this);
    for (const auto& part : rare().parts) {
        // A part may outlive the node through somebody else's reference and must not point back to
        // it.
        part->m_parent = nullptr;
        part->m_isPart = false;
    }
    // Nobody walks this node any more: its children go one by one, each of them seeing no parent.
    while (!m_children.empty()) {
        Node* child = m_children.back();
        // Off the list before its release, since the release may destroy the child and run code
        // that looks at this node. The release answers the retain in addChild.
        m_children.pop_back();
        child->m_parent = nullptr;
        child->release();
    }
}

// ---- Tree

void Node::addChild(Node* child, int localZ)
{
    if (!child || child == this) return;
    // A node cannot go below itself: the ring would never end in the walks up and down the tree.
    for (const Node* ancestor = this; ancestor; ancestor = ancestor->m_parent)
        if (ancestor == child) return;

    // Leaving the old parent may give up the last reference.
    const RefPtr<Node> held = child;
    child->removeFromParent(true);
    if (child->m_parent) return; // somebody took it as it left
    // The list holds bare pointers, so this reference is counted by hand; detachChild or the
    // destructor gives it back.
    child->retain();
    child->m_parent = this;
    child->m_localZ = localZ;
    child->m_arrival = ++nextArrival;
    child->m_drawDirty = true;
    // The newest arrival belongs behind its equals, so the list stays sorted unless the last child
    // is higher. After 0, 0, 5 a new 5 needs no sorting, a 3 does.
    if (!m_children.empty() && m_children.back()->m_localZ > localZ) m_orderDirty = true;
    m_children.push_back(child);
    child->updateDisplayedOpacity(child->inheritedOpacity());
    // Comes last because it runs callbacks: by now the child has its parent, order and opacity.
    if (m_onStage) child->onEnter();
}

void Node::addChild(Node* child, int localZ, int tag)
{
    if (!child) return;
    // Set before the child is added, so that onEnter already finds it.
    child->setTag(tag);
    addChild(child, localZ);
}

void Node::addChild(Node* child, int localZ, const std::string& name)
{
    if (!child) return;
    child->setName(name);
    addChild(child, localZ);
}

void Node::detachChild(Node* child, bool cleanUp)
{
    // Parts have a list of their own and are always cleaned up, whatever cleanUp says.
    if (child->isPartOf(this)) {
        removePart(child);
        return;
    }
    // Trees are mostly taken down from the end.
    const auto it = std::find(m_children.rbegin(), m_children.rend(), child);
    if (it == m_children.rend()) return;
    // base() of a reverse iterator points one behind its element, so the next one's base is the
    // element itself. Erasing keeps the order of the rest, and no sorting is needed.
    m_children.erase(std::next(it).base());
    child->m_parent = nullptr;
    // Callers up the stack may still use it in this frame.
    child->autorelease();
    // The child sees no parent any more while it leaves the stage.
    if (child->m_onStage) child->onExit();
    if (cleanUp) child->cleanUp();
    // A callback may have given it a new parent, whose opacity then counts.
    if (!child->m_parent) child->updateDisplayedOpacity(255);
    onChildRemoved(child);
}

void Node::removeChild(Node* child, bool cleanUp)
{
    if (child && child->m_parent == this) detachChild(child, cleanUp);
}

// Leaving the stage runs scripts that may change the list; what they add stays.
void Node::removeAllChildren(bool cleanUp)
{
    // The copy holds the children and keeps the walk steady. removeChild looks at the parent again
    // and so passes over those that a callback has moved elsewhere.
    const std::vector<RefPtr<Node>> present(m_children.begin(), m_children.end());
    for (auto child = present.rbegin(); child != present.rend(); ++child) removeChild(*child, cleanUp);
}

void Node::removeFromParent(bool cleanUp)
{
    if (m_parent) m_parent->detachChild(this, cleanUp);
}

void Node::addPart(Node* part)
{
    if (!part || part->isPartOf(this)) return;
    const RefPtr<Node> held = part;
    part->removeFromParent(true);
    // Unlike a child, a part is held by a RefPtr in the list, so no reference is counted by hand.
    ownRare().parts.push_back(held);
    part->m_parent = this;
    part->m_isPart = true;
    // Counts from 1, far below the numbers that children get.
    part->m_arrival = static_cast<uint32_t>(rare().parts.size());
    part->m_drawDirty = true;
    // A part takes the node's opacity even where children do not.
    part->updateDisplayedOpacity(m_displayedOpacity);
    if (m_onStage) part->onEnter();
}

void Node::removePart(Node* part)
{
    auto& parts = ownRare().parts;
    const auto it = std::find(parts.begin(), parts.end(), part);
    if (it == parts.end()) return;
    // Taken out of the list but still held, so that it lives through the callbacks below.
    const RefPtr<Node> held = std::move(*it);
    parts.erase(it);
    held->m_parent = nullptr;
    held->m_isPart = false;
    held->keepForFrame();
    if (held->m_onStage) held->onExit();
    held->cleanUp();
}

const std::vector<Node*>& Node::children() const
{
    // What is returned is the living list: a caller that adds or removes children while walking it
    // needs a copy.
    sortChildren();
    return m_children;
}

Node* Node::childByName(const std::string& name) const
{
    // Of several children with the same name, the first in drawing order is found.
    for (Node* child : children())
        if (child->name() == name) return child;
    return nullptr;
}

Node* Node::childByTag(int tag) const
{
    for (Node* child : children())
        if (child->m_tag == tag) return child;
    return nullptr;
}

void Node::setLocalZ(int z)
{
    if (m_localZ == z) return;
    m_localZ = z;
    // Only marks the list, so many changes in one frame cost a single sort.
    if (m_parent) m_parent->m_orderDirty = true;
}

void Node::setArrivalOrder(uint32_t order)
{
    m_arrival = order;
    if (m_parent) m_parent->m_orderDirty = true;
}

void Node::sortChildren() const
{
    if (!m_orderDirty) return;
    m_orderDirty = false;
    std::stable_sort(m_children.begin(), m_children.end(), [](const Node* a, const Node* b) {
        // Lower z first, then the earlier arrival: (0, 7), (-1, 9), (0, 3) become (-1, 9), (0, 3),
        // (0, 7). Equal pairs stay as they were.
        return a->m_localZ != b->m_localZ ? a->m_localZ < b->m_localZ : a->m_arrival < b->m_arrival;
    });
}

// ---- Place and form

void Node::setPosition3D(const Vec3& position)
{
    setRare(&Rare::positionZ, position.z);
    setPosition(Vec2(position.x, position.y));
}

void Node::setScale(float scale) { setScale(scale, scale); }

void Node::setScale(float scaleX, float scaleY)
{
    if (m_scaleX == scaleX && m_scaleY == scaleY) return;
    m_scaleX = scaleX;
    m_scaleY = scaleY;
    markTransformDirty();
}

void Node::setScaleX(float scale)
{
    m_scaleX = scale;
    markTransformDirty();
}
void Node::setScaleY(float scale)
{
    m_scaleY = scale;
    markTransformDirty();
}

void Node::setSkewX(float degrees)
{
    setRare(&Rare::skewX, degrees);
    markTransformDirty();
}
void Node::setSkewY(float degrees)
{
    setRare(&Rare::skewY, degrees);
    markTransformDirty();
}

void Node::setAnchor(const Vec2& fraction)
{
    if (m_anchor == fraction) return;
    m_anchor = fraction;
    markTransformDirty();
}

void Node::setContentSize(const Size& size)
{
    if (m_contentSize == size) return;
    m_contentSize = size;
    markTransformDirty();
}

void Node::measureNow() const
{
    // Cleared before measuring and not after it, so a mark that is set meanwhile is kept.
    m_sizeStale = false;
    const_cast<Node*>(this)->measure();
}

// Gives the way from the node's own space to its parent's. A point is first skewed, then scaled,
// rotated and moved.
[[gnu::always_inline]] inline AffineTransform Node::place() const
{
    AffineTransform t;
    // The common case does without sine and cosine.
    if (m_rotation == 0) {
        t = {m_scaleX, 0, 0, m_scaleY, 0, 0};
    } else {
        float sine, cosine;
        // The sign is turned, so that positive degrees go clockwise where y points up.
        sincosf(-toRadians(m_rotation), &sine, &cosine);
        t = {cosine * m_scaleX, sine * m_scaleX, -sine * m_scaleY, cosine * m_scaleY, 0, 0};
    }
    if (m_rare && (m_rare->skewX != 0 || m_rare->skewY != 0))
        t = t * AffineTransform{1, std::tan(toRadians(skewY())), std::tan(toRadians(skewX())), 1, 0, 0};
    const Size& size = contentSize();
    const Vec2 anchor = ignoresAnchor() ? Vec2() : Vec2(m_anchor.x * size.width, m_anchor.y * size.height);
    // Moves the node so that its anchor falls on its position. With size 100 by 50, anchor 0.5,
    // scale 2 and position (300, 200), the corner lands at (200, 150).
    t.tx = m_position.x - (t.a * anchor.x + t.c * anchor.y);
    t.ty = m_position.y - (t.b * anchor.x + t.d * anchor.y);
    return t;
}

AffineTransform Node::localTransform() const { return place(); }

Rect Node::boundingBox() const { return localTransform().apply(Rect({}, contentSize())); }

AffineTransform Node::worldTransform() const
{
    AffineTransform t = localTransform();
    // Reckoned from the present values up to the root and not from m_drawTransform, so it is right
    // before the next drawing too.
    for (const Node* node = m_parent; node; node = node->m_parent) t = node->localTransform() * t;
    return t;
}

Vec2 Node::toWorld(const Vec2& point) const { return worldTransform().apply(point); }
Vec2 Node::toNode(const Vec2& worldPoint) const { return worldTransform().inverted().apply(worldPoint); }

// ---- Look

void Node::setVisible(bool visible)
{
    m_visible = visible;
    // What moved while nobody looked is placed again.
    if (visible) m_drawDirty = true;
}

bool Node::isShown() const
{
    for (const Node* node = this; node; node = node->m_parent)
        if (!node->m_visible) return false;
    return true;
}

// Nodes without a parent, and children of a node that does not pass its opacity on, count as under
// full opacity.
uint8_t Node::inheritedOpacity() const { return m_parent && (m_isPart || m_parent->m_passOpacity) ? m_parent->m_displayedOpacity : 255; }

void Node::setOpacity(uint8_t opacity)
{
    m_opacity = opacity;
    updateDisplayedOpacity(inheritedOpacity());
}

void Node::setPassOpacityOn(bool on)
{
    if (m_passOpacity == on) return;
    m_passOpacity = on;
    // Parts are left out: they follow the node in either case.
    for (Node* child : m_children) child->updateDisplayedOpacity(on ? m_displayedOpacity : 255);
}

void Node::updateDisplayedOpacity(uint8_t parentOpacity)
{
    // Rounds down: 128 under 128 gives 64. Under 255 a node keeps its own value.
    const auto displayed = static_cast<uint8_t>(m_opacity * parentOpacity / 255);
    // Whatever lies below depends on this value alone, so the walk can end here when it stays the
    // same.
    if (displayed == m_displayedOpacity) return;
    m_displayedOpacity = displayed;
    onLookChanged();
    for (const auto& part : rare().parts) part->updateDisplayedOpacity(displayed);
    if (!m_passOpacity) return;
    for (Node* child : m_children) child->updateDisplayedOpacity(displayed);
}

void Node::setColor(const Color3B& color)
{
    m_color = color;
    onLookChanged();
}

void Node::setProgramState(ProgramState* state)
{
    setRare(&Rare::programState, RefPtr<ProgramState>(state));
    onLookChanged();
}

// ---- Timers

NodeTasks& Node::tasks()
{
    if (!m_tasks) m_tasks = std::make_unique<NodeTasks>();
    // Callers are about to add work, so the scheduler must know the node. Off the stage the work
    // waits until onEnter wakes it.
    if (m_onStage) Director::instance().scheduler().wake(*this);
    return *m_tasks;
}

void Node::scheduleUpdate() { tasks().update = true; }

void Node::unscheduleUpdate()
{
    if (m_tasks) m_tasks->update = false;
}

void Node::addTimer(const TimerKey* key, std::function<void(float)> callback, float interval, unsigned repeat, float delay)
{
    if (!callback) return;
    const uint32_t born = Director::instance().scheduler().runningFrame();
    // A timer without a key is marked as such: unschedule and isScheduled pass it over, while
    // unscheduleAll ends it too.
    tasks().timers.push_back(std::make_shared<NodeTimer>(
        NodeTimer{key ? *key : TimerKey(""), key != nullptr, std::move(callback), interval, repeat, delay, born}));
}

void Node::schedule(std::function<void(float)> callback, const TimerKey& key, float interval, unsigned repeat, float delay)
{
    // One key stands for one timer; the new one takes the place of the old.
    unschedule(key);
    addTimer(&key, std::move(callback), interval, repeat, delay);
}

void Node::scheduleOnce(std::function<void(float)> callback, float delay, const TimerKey& key)
{
    schedule(std::move(callback), key, 0, 0, delay);
}

void Node::schedule(std::function<void(float)> callback, float interval, unsigned repeat, float delay)
{
    addTimer(nullptr, std::move(callback), interval, repeat, delay);
}

bool Node::isScheduled(const TimerKey& key) const
{
    return m_tasks && std::any_of(m_tasks->timers.begin(), m_tasks->timers.end(), [&](const auto& timer) {
               // An ended timer can stay in the list for a while, but no longer counts.
               return timer->keyed && !timer->over && timer->key == key;
           });
}

void Node::unschedule(const TimerKey& key)
{
    if (!m_tasks) return;
    // Marks first and drops afterwards, so the walk does not change the list under itself.
    for (const auto& timer : m_tasks->timers)
        if (timer->keyed && timer->key == key) timer->over = true;
    dropEndedTimers(*this, *m_tasks);
}

void Node::unscheduleAll()
{
    if (!m_tasks) return;
    m_tasks->update = false;
    for (const auto& timer : m_tasks->timers) timer->over = true;
    dropEndedTimers(*this, *m_tasks);
}

// ---- Actions

Action* Node::runAction(Action* action)
{
    if (!action) return nullptr;
    const RefPtr<Action> held = action;
    // An action has a single target, so it leaves its former node first. If that is this node, it
    // simply starts again. The reference above keeps it alive in between.
    if (action->target()) action->target()->stopAction(action);
    // Entered before it starts, so that a stop from inside start can find it.
    tasks().actions.push_back({action});
    action->start(this);
    return action;
}

void Node::stopAction(Action* action)
{
    if (!m_tasks || !action) return;
    const std::vector<NodeAction>& actions = m_tasks->actions;
    const auto running = std::find_if(actions.begin(), actions.end(), [action](const NodeAction& one) { return one.action == action; });
    if (running != actions.end()) m_tasks->stopAction(static_cast<size_t>(running - actions.begin()));
}

void Node::stopActionByTag(int tag) { stopAction(actionByTag(tag)); }

void Node::stopAllActions()
{
    if (!m_tasks) return;
    // The old value is put back at the end, because the call can come from within an action's
    // step, as when a node removes itself.
    const bool runs = std::exchange(m_tasks->actionsRun, true);
    // The count is taken beforehand: actions that are added to the end while others stop go on
    // running.
    for (size_t i = 0, count = m_tasks->actions.size(); i < count; ++i) m_tasks->stopAction(i);
    m_tasks->actionsRun = runs;
    m_tasks->dropEndedActions();
}

Action* Node::actionByTag(int tag) const
{
    if (!m_tasks) return nullptr;
    for (const NodeAction& one : m_tasks->actions)
        if (one.action && one.action->hasTag(tag)) return one.action;
    return nullptr;
}

size_t Node::runningActionCount() const
{
    if (!m_tasks) return 0;
    return static_cast<size_t>(
        std::count_if(m_tasks->actions.begin(), m_tasks->actions.end(), [](const NodeAction& one) { return one.action != nullptr; }));
}

// ---- Listeners

Listener* Node::addListener(Listener* listener)
{
    if (!listener || listener->node() == this) return listener;
    const RefPtr<Listener> held = listener;
    // A listener belongs to one node at a time.
    if (listener->node()) listener->node()->removeListener(listener);
    ownRare().listeners.push_back(held);
    Director::instance().events().add(this, listener);
    return listener;
}

void Node::removeListener(Listener* listener)
{
    auto& listeners = ownRare().listeners;
    const auto it = std::find(listeners.begin(), listeners.end(), listener);
    if (it == listeners.end()) return;
    // Held until the dispatcher has let go of it, as the list may have had the last reference.
    const RefPtr<Listener> held = std::move(*it);
    listeners.erase(it);
    Director::instance().events().remove(listener);
}

void Node::removeAllListeners()
{
    while (!rare().listeners.empty()) removeListener(rare().listeners.back());
}

// ---- Stage

namespace {

// Callbacks change the tree: each node is held, and asked for only while it is still where it was.
template <class Call>
void forEachBelow(const Node* self, const std::vector<RefPtr<Node>>& parts, const std::vector<Node*>& children, Call call)
{
    // Spares the many leaves the copy of the lists.
    if (parts.empty() && children.empty()) return;
    std::vector<RefPtr<Node>> present(parts);
    present.insert(present.end(), children.begin(), children.end());
    for (const auto& node : present)
        if (node->parent() == self) call(*node);
}

} // namespace

void Node::onEnter()
{
    // Set before the callbacks: a child added by one of them enters through addChild, and the test
    // below keeps it from entering twice.
    m_onStage = true;
    if (m_tasks && !m_tasks->idle()) Director::instance().scheduler().wake(*this);
    forEachBelow(this, rare().parts, m_children, [this](Node& node) {
        // If a callback takes this node off the stage again, the remaining ones must not enter.
        if (m_onStage && !node.m_onStage) node.onEnter();
    });
}

void Node::onExit()
{
    m_onStage = false;
    forEachBelow(this, rare().parts, m_children, [this](Node& node) {
        // The mirror of onEnter: stops when a callback has brought the node back, and skips those
        // that have left already.
        if (!m_onStage && node.m_onStage) node.onExit();
    });
}

void Node::cleanUp()
{
    // Ends actions and timers in the whole tree below as well; listeners stay.
    stopAllActions();
    unscheduleAll();
    forEachBelow(this, rare().parts, m_children, [](Node& node) { node.cleanUp(); });
}

// ---- Drawing

void Node::placeAnew(const AffineTransform& parentTransform)
{
    m_drawDirty = false;
    // The right side acts first: a point goes through the node's own place and then through the
    // parent's.
    m_drawTransform = parentTransform * place();
}

// A crowd of small trees, such as actors, is drawn as fast as its memory comes. Each step down is asked for once the
// one above it has had time to arrive.
static void prefetchAfter(size_t child, const std::vector<Node*>& siblings, std::vector<Node*> Node::* children)
{
    constexpr size_t kStep = 2, kDrawnBytes = 256, kFewChildren = 4;
    // At child 10 this asks for sibling 16 itself, for the child list of 14 and for the first
    // children of 12. When the walk is at 14, all three have been fetched. Near the end of the
    // list there is nothing left to ask for.
    if (child + 3 * kStep >= siblings.size()) return;
    prefetch(siblings[child + 3 * kStep], sizeof(Node));
    prefetch((siblings[child + 2 * kStep]->*children).data(), sizeof(Node*));
    const std::vector<Node*>& below = siblings[child + kStep]->*children;
    for (size_t i = 0; i < std::min(below.size(), kFewChildren); ++i) prefetch(below[i], kDrawnBytes);
}

void Node::visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags)
{
    // Hides the whole tree below; m_drawDirty stays as it is.
    if (!m_visible) return;
    const uint32_t flags = updateDrawTransform(parentTransform, parentFlags);
    if (m_children.empty() && !m_rare) return draw(renderer, m_drawTransform, flags); // as most do
    sortChildren();
    size_t i = 0;
    // Children below 0 lie behind the node. With children at -1, 0 and 3 the order is -1, the
    // node, its parts, 0, 3; i carries on where this loop stopped.
    for (; i < m_children.size() && m_children[i]->m_localZ < 0; ++i) m_children[i]->visit(renderer, m_drawTransform, flags);
    draw(renderer, m_drawTransform, flags);
    if (m_rare)
        for (const auto& part : m_rare->parts) part->visit(renderer, m_drawTransform, flags);
    for (; i < m_children.size(); ++i) {
        // Pays only where children have children of their own.
        if (!m_children[i]->m_children.empty()) prefetchAfter(i, m_children, &Node::m_children);
        m_children[i]->visit(renderer, m_drawTransform, flags);
    }
}

Node* Node::clone() const
{
    Node* copy = newInstance();
    // Comes before copyFrom, so that the copied values win over those that init sets.
    copy->init();
    copy->copyFrom(*this);
    copy->autorelease();
    // Children are cloned with all that is below them. Parts, timers, actions and listeners are
    // not copied here.
    for (const Node* child : children()) copy->addChild(child->clone(), child->m_localZ);
    return copy;
}

void Node::copyFrom(const Node& other)
{
    setName(other.name());
    m_tag = other.m_tag;
    m_localZ = other.m_localZ;
    setGlobalZ(other.globalZ());
    setRare(&Rare::positionZ, other.rare().positionZ);
    setScaleZ(other.scaleZ());
    m_rotation = other.m_rotation;
    setSkewX(other.skewX());
    setSkewY(other.skewY());
    setRare(&Rare::programState, other.rare().programState);
    setPosition(other.m_position);
    setScale(other.m_scaleX, other.m_scaleY);
    setAnchor(other.m_anchor);
    setContentSize(other.contentSize());
    setPassOpacityOn(other.m_passOpacity);
    setColor(other.m_color);
    setOpacity(other.m_opacity);
    setVisible(other.m_visible);
    // m_rotation was written past its setter, so the mark is set here by hand.
    markTransformDirty();
}

} // namespace engine
