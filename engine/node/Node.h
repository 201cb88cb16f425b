// The scene tree. Every node belongs to its parent; positions are in the parent's space, in design points.
//
// A frame draws parents before their children and lower local z first; children with a negative z come
// before the parent's own picture. Timers, actions and listeners end with their node.
#pragma once

#include "engine/base/Color.h"
#include "engine/base/Geometry.h"
#include "engine/base/Object.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class Action;
class Listener;
class ProgramState;
class Renderer;
struct NodeTasks;

// What a timer is known by on its node: a name, and the object behind it where several use one name.
struct TimerKey {
    TimerKey(const char* timerName) : name(timerName) {}
    TimerKey(std::string timerName) : name(std::move(timerName)) {}
    TimerKey(const void* timerOwner, std::string timerName) : owner(timerOwner), name(std::move(timerName)) {}
    bool operator==(const TimerKey&) const = default;

    const void* owner = nullptr;
    std::string name;
};

class Node : public Object {
public:
    static constexpr int kNoTag = -1;
    static constexpr unsigned kForever = ~0u;
    // What visit() and draw() are told: the place of an ancestor changed since the last frame.
    static constexpr uint32_t kTransformChanged = 1;

    ENGINE_CREATE(Node)
    Node();
    virtual bool init() { return true; }

    // ---- Tree. Adding a node that has a parent moves it.
    void addChild(Node* child) { addChild(child, child ? child->localZ() : 0); }
    virtual void addChild(Node* child, int localZ);
    void addChild(Node* child, int localZ, int tag);
    void addChild(Node* child, int localZ, const std::string& name);
    virtual void removeChild(Node* child, bool cleanUp = true);
    virtual void removeAllChildren(bool cleanUp = true);
    // Clean-up ends the actions, timelines and timers of the whole subtree; without it they pause.
    void removeFromParent(bool cleanUp = true);
    Node* parent() const { return m_parent; }
    // In drawing order. Take a copy before calling out: callbacks may change it.
    virtual const std::vector<Node*>& children() const;
    size_t childCount() const { return children().size(); }
    virtual Node* childByName(const std::string& name) const;
    virtual Node* childByTag(int tag) const;

    const std::string& name() const { return rare().name; }
    void setName(const std::string& name) { setRare(&Rare::name, name); }
    int tag() const { return m_tag; }
    void setTag(int tag) { m_tag = tag; }
    int localZ() const { return m_localZ; }
    virtual void setLocalZ(int z);
    // Order among children of the same local z; normally that of their arrival.
    void setArrivalOrder(uint32_t order);
    uint32_t arrivalOrder() const { return m_arrival; }
    float globalZ() const { return rare().globalZ; }
    void setGlobalZ(float z) { setRare(&Rare::globalZ, z); }

    // ---- Place and form
    const Vec2& position() const { return m_position; }
    void setPosition(const Vec2& position)
    {
        if (m_position == position) return;
        m_position = position;
        markTransformDirty();
    }
    void setPosition(float x, float y) { setPosition(Vec2(x, y)); }
    void setPositionX(float x) { setPosition(Vec2(x, m_position.y)); }
    void setPositionY(float y) { setPosition(Vec2(m_position.x, y)); }
    Vec3 position3D() const { return {m_position.x, m_position.y, rare().positionZ}; }
    virtual void setPosition3D(const Vec3& position);

    float scale() const { return m_scaleX; }
    float scaleX() const { return m_scaleX; }
    float scaleY() const { return m_scaleY; }
    float scaleZ() const { return rare().scaleZ; }
    virtual void setScale(float scale);
    virtual void setScale(float scaleX, float scaleY);
    void setScaleX(float scale);
    void setScaleY(float scale);
    void setScaleZ(float scale) { setRare(&Rare::scaleZ, scale); }

    // Degrees, clockwise.
    float rotation() const { return m_rotation; }
    void setRotation(float degrees)
    {
        if (m_rotation == degrees) return;
        m_rotation = degrees;
        markTransformDirty();
    }
    float skewX() const { return rare().skewX; }
    float skewY() const { return rare().skewY; }
    void setSkewX(float degrees);
    void setSkewY(float degrees);

    const Vec2& anchor() const { return m_anchor; }
    virtual void setAnchor(const Vec2& fraction);
    const Size& contentSize() const
    {
        if (m_sizeStale) measureNow();
        return m_contentSize;
    }
    virtual void setContentSize(const Size& size);
    // In the parent's space.
    Rect boundingBox() const;

    // From the present values, on stage or off.
    AffineTransform localTransform() const;
    AffineTransform worldTransform() const;
    Vec2 toWorld(const Vec2& point) const;
    Vec2 toNode(const Vec2& worldPoint) const;

    // ---- Look
    bool isVisible() const { return m_visible; }
    virtual void setVisible(bool visible);
    // Visible itself and below visible ancestors only.
    bool isShown() const;
    uint8_t opacity() const { return m_opacity; }
    virtual void setOpacity(uint8_t opacity);
    // After all ancestors that pass theirs on.
    uint8_t displayedOpacity() const { return m_displayedOpacity; }
    virtual void setPassOpacityOn(bool on);
    const Color3B& color() const { return m_color; }
    virtual void setColor(const Color3B& color);
    ProgramState* programState() const { return rare().programState; }
    virtual void setProgramState(ProgramState* state);

    // ---- Timers, in frame time. They begin when the node is on stage and run on hidden nodes too.
    virtual void update(float) {}
    void scheduleUpdate();
    void unscheduleUpdate();
    // Runs repeat + 1 times: first after the delay, or after one interval without a delay; at most once a
    // frame. The same key again replaces the pending call.
    void schedule(std::function<void(float)> callback, const TimerKey& key, float interval = 0, unsigned repeat = kForever,
                  float delay = 0);
    void scheduleOnce(std::function<void(float)> callback, float delay, const TimerKey& key);
    // Without a key only unscheduleAll() ends it.
    void schedule(std::function<void(float)> callback, float interval = 0, unsigned repeat = kForever, float delay = 0);
    bool isScheduled(const TimerKey& key) const;
    void unschedule(const TimerKey& key);
    void unscheduleAll();

    // ---- Actions
    Action* runAction(Action* action);
    void stopAction(Action* action);
    void stopActionByTag(int tag);
    void stopAllActions();
    Action* actionByTag(int tag) const;
    size_t runningActionCount() const;

    // ---- Listeners; see engine/base/Events.h
    Listener* addListener(Listener* listener);
    void removeListener(Listener* listener);
    void removeAllListeners();

    // ---- Stage
    bool isOnStage() const { return m_onStage; }
    virtual void onEnter();
    virtual void onExit();
    // Ends actions, timelines and timers of the whole subtree.
    virtual void cleanUp();

    // ---- Drawing
    virtual void visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags);
    virtual void draw(Renderer&, const AffineTransform&, uint32_t) {}

    // A copy with all children, for list items; listeners and running actions stay behind.
    virtual Node* clone() const;

protected:
    ~Node() override;
    virtual Node* newInstance() const { return new Node(); }
    virtual void copyFrom(const Node& other);
    // A part is drawn and lives like a child, but belongs to the node's own look: it is no child, always
    // follows the opacity, and lies below the children.
    void addPart(Node* part);
    void removePart(Node* part);
    // For copyFrom(): a copy of the other node's part takes the place of this node's own.
    template <class T>
    void copyPart(RefPtr<T>& own, const RefPtr<T>& other)
    {
        if (own) removePart(own);
        own = static_cast<T*>(other->clone());
        addPart(own);
    }
    // Layers stand on their lower-left corner whatever the anchor says.
    virtual bool ignoresAnchor() const { return false; }
    // Called when the colour or opacity that the node is drawn with has changed.
    virtual void onLookChanged() {}
    // A child was taken away, by whomever.
    virtual void onChildRemoved(Node*) {}
    // For nodes whose content decides their size: it is worked out when somebody asks or the node is drawn.
    virtual void measure() {}
    void markSizeStale() { m_sizeStale = m_drawDirty = true; }
    void markTransformDirty() { m_drawDirty = true; }
    void sortChildren() const;
    uint32_t updateDrawTransform(const AffineTransform& parentTransform, uint32_t parentFlags)
    {
        if (!m_drawDirty && !(parentFlags & kTransformChanged)) return parentFlags;
        placeAnew(parentTransform);
        return parentFlags | kTransformChanged;
    }

private:
    friend class Scheduler;
    friend class LayoutTree;
    NodeTasks& tasks();
    void addTimer(const TimerKey* key, std::function<void(float)> callback, float interval, unsigned repeat, float delay);
    void detachChild(Node* child, bool cleanUp);
    bool isPartOf(const Node* parent) const { return m_isPart && m_parent == parent; }
    uint8_t inheritedOpacity() const;
    void updateDisplayedOpacity(uint8_t parentOpacity);
    void measureNow() const;
    AffineTransform place() const;
    void placeAnew(const AffineTransform& parentTransform);

    // What few nodes have, kept apart: thousands of plain ones are drawn the faster the smaller they are.
    struct Rare {
        std::string name;
        std::vector<RefPtr<Node>> parts;
        std::vector<RefPtr<Listener>> listeners;
        RefPtr<ProgramState> programState;
        RefPtr<Object> layoutTree; // of a layout's root: what it remembers of its file
        float skewX = 0, skewY = 0;
        float positionZ = 0, scaleZ = 1, globalZ = 0;
    };
    const Rare& rare() const { return m_rare ? *m_rare : plain(); }
    static const Rare& plain();
    Rare& ownRare();
    template <class T>
    void setRare(T Rare::* member, const T& value)
    {
        if (rare().*member != value) ownRare().*member = value;
    }

    // What is read of a node that stands still lies at both ends: beside what every object has, and before what a
    // sprite adds.
    bool m_visible = true;
    bool m_drawDirty = true;
    mutable bool m_sizeStale = false;
    mutable bool m_orderDirty = false;
    bool m_passOpacity = false;
    bool m_onStage = false;
    bool m_isPart = false;
    uint8_t m_opacity = 255;
    uint8_t m_displayedOpacity = 255;
    Color3B m_color;
    int m_localZ = 0;
    Vec2 m_position;
    float m_rotation = 0;
    float m_scaleX = 1, m_scaleY = 1;
    Vec2 m_anchor;
    Size m_contentSize;
    AffineTransform m_drawTransform;
    Node* m_parent = nullptr;
    std::unique_ptr<NodeTasks> m_tasks;
    uint32_t m_arrival = 0;
    int m_tag = kNoTag;
    std::unique_ptr<Rare> m_rare;
    mutable std::vector<Node*> m_children;
};

} // namespace engine
