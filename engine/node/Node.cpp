#include "engine/node/Node.h"

#include "engine/base/Director.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Actions.h"
#include "engine/render/Program.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

uint32_t nextArrival = 0;

} // namespace

Node::Node() = default;

Node::~Node()
{
    if (m_listeners) Director::instance().events().removeAll(this);
    for (const auto& part : m_parts) part->m_parent = nullptr;
    // Nobody walks this node any more: its children go one by one, each of them seeing no parent.
    while (!m_children.empty()) {
        Node* child = m_children.back();
        m_children.pop_back();
        child->m_parent = nullptr;
        child->release();
    }
}

// ---- Tree

void Node::addChild(Node* child, int localZ)
{
    if (!child || child == this) return;
    for (const Node* ancestor = this; ancestor; ancestor = ancestor->m_parent)
        if (ancestor == child) return;

    const RefPtr<Node> held = child;
    if (child->m_parent) child->removeFromParent(true);
    child->retain();
    child->m_parent = this;
    child->m_localZ = localZ;
    child->m_arrival = ++nextArrival;
    child->m_drawDirty = true;
    if (!m_children.empty() && m_children.back()->m_localZ > localZ) m_orderDirty = true;
    m_children.push_back(child);
    child->updateDisplayedOpacity(m_passOpacity ? m_displayedOpacity : 255);
    if (m_onStage) child->onEnter();
}

void Node::addChild(Node* child, int localZ, int tag)
{
    if (!child) return;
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
    const auto it = std::find(m_children.begin(), m_children.end(), child);
    if (it == m_children.end()) return;
    m_children.erase(it);
    child->m_parent = nullptr;
    if (child->m_onStage) child->onExit();
    if (cleanUp) child->cleanUp();
    // Callers up the stack may still use it in this frame.
    child->autorelease();
}

void Node::removeChild(Node* child, bool cleanUp)
{
    detachChild(child, cleanUp);
}

void Node::removeAllChildren(bool cleanUp)
{
    // Leaving the stage runs scripts and destructors that may change the list.
    while (!m_children.empty()) detachChild(m_children.back(), cleanUp);
}

void Node::removeChildrenWithTag(int tag, bool cleanUp)
{
    std::vector<RefPtr<Node>> found;
    for (Node* child : m_children)
        if (child->m_tag == tag) found.emplace_back(child);
    for (const auto& child : found)
        if (child->m_parent) child->removeFromParent(cleanUp);
}

void Node::removeFromParent(bool cleanUp)
{
    if (!m_parent) return;
    // A scroll view's container takes its own children back through the view.
    m_parent->detachChild(this, cleanUp);
}

void Node::addPart(Node* part)
{
    if (!part || part->m_parent == this) return;
    m_parts.emplace_back(part);
    part->m_parent = this;
    part->m_arrival = ++nextArrival;
    part->m_drawDirty = true;
    part->updateDisplayedOpacity(m_displayedOpacity);
    if (m_onStage) part->onEnter();
}

void Node::removePart(Node* part)
{
    const auto it = std::find(m_parts.begin(), m_parts.end(), part);
    if (it == m_parts.end()) return;
    const RefPtr<Node> held = std::move(*it);
    m_parts.erase(it);
    held->m_parent = nullptr;
    if (held->m_onStage) held->onExit();
    held->cleanUp();
}

const std::vector<Node*>& Node::children() const
{
    sortChildren();
    return m_children;
}

Node* Node::childByName(const std::string& name) const
{
    for (Node* child : children())
        if (child->m_name == name) return child;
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
    std::sort(m_children.begin(), m_children.end(), [](const Node* a, const Node* b) {
        return a->m_localZ != b->m_localZ ? a->m_localZ < b->m_localZ : a->m_arrival < b->m_arrival;
    });
}

// ---- Place and form

void Node::setPosition(const Vec2& position)
{
    if (m_position == position) return;
    m_position = position;
    markTransformDirty();
}

void Node::setPosition3D(const Vec3& position)
{
    m_positionZ = position.z;
    setPosition(Vec2(position.x, position.y));
}

void Node::setScale(float scale)
{
    setScale(scale, scale);
}

void Node::setScale(float scaleX, float scaleY)
{
    if (m_scaleX == scaleX && m_scaleY == scaleY) return;
    m_scaleX = scaleX;
    m_scaleY = scaleY;
    markTransformDirty();
}

void Node::setScaleX(float scale) { m_scaleX = scale; markTransformDirty(); }
void Node::setScaleY(float scale) { m_scaleY = scale; markTransformDirty(); }

void Node::setRotation(float degrees)
{
    if (m_rotationX == degrees && m_rotationY == degrees) return;
    m_rotationX = m_rotationY = degrees;
    markTransformDirty();
}

void Node::setRotationSkewX(float degrees) { m_rotationX = degrees; markTransformDirty(); }
void Node::setRotationSkewY(float degrees) { m_rotationY = degrees; markTransformDirty(); }
void Node::setSkewX(float degrees) { m_skewX = degrees; markTransformDirty(); }
void Node::setSkewY(float degrees) { m_skewY = degrees; markTransformDirty(); }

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

const AffineTransform& Node::localTransform() const
{
    if (!m_localDirty) return m_localTransform;
    m_localDirty = false;
    AffineTransform& t = m_localTransform;
    if (m_rotationX == 0 && m_rotationY == 0) {
        t = {m_scaleX, 0, 0, m_scaleY, 0, 0};
    } else {
        // Each axis turns by its own angle; clockwise.
        const float x = -toRadians(m_rotationX);
        const float y = m_rotationX == m_rotationY ? x : -toRadians(m_rotationY);
        const float sinX = std::sin(x), cosX = std::cos(x);
        const float sinY = x == y ? sinX : std::sin(y);
        const float cosY = x == y ? cosX : std::cos(y);
        t = {cosY * m_scaleX, sinY * m_scaleX, -sinX * m_scaleY, cosX * m_scaleY, 0, 0};
    }
    if (m_skewX != 0 || m_skewY != 0)
        t = t * AffineTransform{1, std::tan(toRadians(m_skewY)), std::tan(toRadians(m_skewX)), 1, 0, 0};
    const Vec2 anchor = ignoresAnchor() ? Vec2() : Vec2(m_anchor.x * m_contentSize.width, m_anchor.y * m_contentSize.height);
    t.tx = m_position.x - (t.a * anchor.x + t.c * anchor.y);
    t.ty = m_position.y - (t.b * anchor.x + t.d * anchor.y);
    return t;
}

Rect Node::boundingBox() const
{
    return localTransform().apply(Rect({}, m_contentSize));
}

AffineTransform Node::worldTransform() const
{
    AffineTransform t = localTransform();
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

void Node::markLookDirty()
{
    m_drawDirty = true;
    onLookChanged();
}

void Node::setOpacity(uint8_t opacity)
{
    m_opacity = opacity;
    const bool follows = m_parent && (m_parent->m_passOpacity || std::find(m_parent->m_parts.begin(), m_parent->m_parts.end(), this) != m_parent->m_parts.end());
    updateDisplayedOpacity(follows ? m_parent->m_displayedOpacity : 255);
}

void Node::setPassOpacityOn(bool on)
{
    if (m_passOpacity == on) return;
    m_passOpacity = on;
    for (Node* child : m_children) child->updateDisplayedOpacity(on ? m_displayedOpacity : 255);
}

void Node::updateDisplayedOpacity(uint8_t parentOpacity)
{
    const auto displayed = static_cast<uint8_t>(m_opacity * parentOpacity / 255);
    if (displayed == m_displayedOpacity) return;
    m_displayedOpacity = displayed;
    markLookDirty();
    for (const auto& part : m_parts) part->updateDisplayedOpacity(displayed);
    if (!m_passOpacity) return;
    for (Node* child : m_children) child->updateDisplayedOpacity(displayed);
}

void Node::setColor(const Color3B& color)
{
    m_color = color;
    markLookDirty();
}

ProgramState* Node::programState() const { return static_cast<ProgramState*>(m_programState.get()); }

void Node::setProgramState(ProgramState* state)
{
    m_programState = state;
    markLookDirty();
}

// ---- Timers

NodeTasks& Node::tasks()
{
    if (!m_tasks) m_tasks = std::make_unique<NodeTasks>();
    if (m_onStage) Director::instance().scheduler().wake(*this);
    return *m_tasks;
}

void Node::scheduleUpdate() { tasks().update = true; }

void Node::unscheduleUpdate()
{
    if (m_tasks) m_tasks->update = false;
}

void Node::schedule(std::function<void(float)> callback, const std::string& key, float interval, unsigned repeat, float delay)
{
    unschedule(key);
    auto timer = std::make_shared<NodeTimer>();
    timer->key = key;
    timer->keyed = true;
    timer->callback = std::move(callback);
    timer->interval = interval;
    timer->repeat = repeat;
    timer->delay = delay;
    tasks().timers.push_back(std::move(timer));
}

void Node::scheduleOnce(std::function<void(float)> callback, float delay, const std::string& key)
{
    schedule(std::move(callback), key, 0, 0, delay);
}

void Node::schedule(std::function<void(float)> callback, float interval, unsigned repeat, float delay)
{
    schedule(std::move(callback), std::string(), interval, repeat, delay);
    m_tasks->timers.back()->keyed = false;
}

bool Node::isScheduled(const std::string& key) const
{
    if (!m_tasks) return false;
    return std::any_of(m_tasks->timers.begin(), m_tasks->timers.end(),
                       [&](const auto& timer) { return timer->keyed && !timer->over && timer->key == key; });
}

void Node::unschedule(const std::string& key)
{
    if (!m_tasks) return;
    for (const auto& timer : m_tasks->timers)
        if (timer->keyed && timer->key == key) timer->over = true;
}

void Node::unscheduleAll()
{
    if (!m_tasks) return;
    m_tasks->update = false;
    for (const auto& timer : m_tasks->timers) timer->over = true;
}

// ---- Actions

Action* Node::runAction(Action* action)
{
    if (!action) return nullptr;
    NodeTasks& own = tasks();
    if (std::find(own.actions.begin(), own.actions.end(), action) == own.actions.end()) own.actions.emplace_back(action);
    action->start(this);
    return action;
}

void Node::stopAction(Action* action)
{
    if (!m_tasks || !action) return;
    for (auto& running : m_tasks->actions) {
        if (running != action) continue;
        const RefPtr<Action> held = std::move(running);
        running = nullptr;
        held->stop();
        return;
    }
}

void Node::stopActionByTag(int tag) { stopAction(actionByTag(tag)); }

void Node::stopAllActions()
{
    if (!m_tasks) return;
    const std::vector<RefPtr<Action>> running = m_tasks->actions;
    for (const auto& action : running) stopAction(action);
}

Action* Node::actionByTag(int tag) const
{
    if (!m_tasks) return nullptr;
    for (const auto& action : m_tasks->actions)
        if (action && action->tag() == tag) return action;
    return nullptr;
}

size_t Node::runningActionCount() const
{
    if (!m_tasks) return 0;
    return static_cast<size_t>(std::count_if(m_tasks->actions.begin(), m_tasks->actions.end(), [](const auto& a) { return a != nullptr; }));
}

// ---- Listeners

Listener* Node::addListener(Listener* listener)
{
    if (!listener) return nullptr;
    ++m_listeners;
    Director::instance().events().add(this, listener);
    return listener;
}

void Node::removeListener(Listener* listener)
{
    if (!listener || listener->node() != this) return;
    --m_listeners;
    Director::instance().events().remove(this, listener);
}

void Node::removeAllListeners()
{
    m_listeners = 0;
    Director::instance().events().removeAll(this);
}

// ---- Stage

void Node::onEnter()
{
    m_onStage = true;
    if (m_tasks && !m_tasks->empty()) Director::instance().scheduler().wake(*this);
    const std::vector<RefPtr<Node>> parts = m_parts;
    for (const auto& part : parts)
        if (part->m_parent == this && !part->m_onStage) part->onEnter();
    const std::vector<Node*> present = m_children;
    for (Node* child : present)
        if (std::find(m_children.begin(), m_children.end(), child) != m_children.end() && !child->m_onStage) child->onEnter();
}

void Node::onExit()
{
    m_onStage = false;
    const std::vector<RefPtr<Node>> parts = m_parts;
    for (const auto& part : parts)
        if (part->m_onStage) part->onExit();
    const std::vector<RefPtr<Node>> present(m_children.begin(), m_children.end());
    for (const auto& child : present)
        if (child->m_parent == this && child->m_onStage) child->onExit();
}

void Node::cleanUp()
{
    stopAllActions();
    unscheduleAll();
    const std::vector<RefPtr<Node>> parts = m_parts;
    for (const auto& part : parts) part->cleanUp();
    const std::vector<RefPtr<Node>> present(m_children.begin(), m_children.end());
    for (const auto& child : present) child->cleanUp();
}

// ---- Drawing

uint32_t Node::updateDrawTransform(const AffineTransform& parentTransform, uint32_t parentFlags)
{
    if (!m_drawDirty && !(parentFlags & kTransformChanged)) return parentFlags;
    m_drawDirty = false;
    m_drawTransform = parentTransform * localTransform();
    return parentFlags | kTransformChanged;
}

void Node::visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags)
{
    if (!m_visible) return;
    const uint32_t flags = updateDrawTransform(parentTransform, parentFlags);
    if (m_children.empty()) {
        draw(renderer, m_drawTransform, flags);
        for (const auto& part : m_parts) part->visit(renderer, m_drawTransform, flags);
        return;
    }
    sortChildren();
    size_t i = 0;
    for (; i < m_children.size() && m_children[i]->m_localZ < 0; ++i) m_children[i]->visit(renderer, m_drawTransform, flags);
    draw(renderer, m_drawTransform, flags);
    for (const auto& part : m_parts) part->visit(renderer, m_drawTransform, flags);
    for (; i < m_children.size(); ++i) m_children[i]->visit(renderer, m_drawTransform, flags);
}

Node* Node::clone() const
{
    Node* copy = newInstance();
    copy->init();
    copy->copyFrom(*this);
    copy->autorelease();
    for (const Node* child : children()) copy->addChild(child->clone(), child->m_localZ);
    return copy;
}

void Node::copyFrom(const Node& other)
{
    m_name = other.m_name;
    m_tag = other.m_tag;
    m_localZ = other.m_localZ;
    m_globalZ = other.m_globalZ;
    m_positionZ = other.m_positionZ;
    m_scaleZ = other.m_scaleZ;
    m_rotationX = other.m_rotationX;
    m_rotationY = other.m_rotationY;
    m_skewX = other.m_skewX;
    m_skewY = other.m_skewY;
    m_programState = other.m_programState;
    setPosition(other.m_position);
    setScale(other.m_scaleX, other.m_scaleY);
    setAnchor(other.m_anchor);
    setContentSize(other.m_contentSize);
    setPassOpacityOn(other.m_passOpacity);
    setColor(other.m_color);
    setOpacity(other.m_opacity);
    setVisible(other.m_visible);
    markTransformDirty();
}

} // namespace engine
