// What can be touched: the base of buttons, pictures, bars and lists, and itself an empty touch area.
//
// A widget hears touches that begin inside it while it and all its ancestors are visible and no clipping
// panel cuts it off there; how opaque they are does not matter. It swallows them unless told otherwise.
#pragma once

#include "engine/base/Events.h"
#include "engine/node/Node.h"

#include <functional>
#include <string>

namespace engine {

enum class TouchPhase { Began, Moved, Ended, Cancelled };

class Widget : public Node {
public:
    using ClickCallback = std::function<void(Widget*)>;
    using TouchCallback = std::function<void(Widget*, TouchPhase)>;

    ENGINE_CREATE(Widget)
    Widget();

    bool isTouchEnabled() const { return m_touch != nullptr; }
    virtual void setTouchEnabled(bool enabled);
    void setSwallowTouches(bool swallow);

    // Binding again replaces the earlier callback.
    void onClick(ClickCallback callback) { m_click = std::move(callback); }
    void onTouch(TouchCallback callback) { m_touchCallback = std::move(callback); }
    bool hasClick() const { return m_click != nullptr; }

    // Of the last touch, in design points.
    const Vec2& touchBeganPosition() const { return m_beganAt; }
    const Vec2& touchEndedPosition() const { return m_endedAt; }
    bool isTouchSpent() const { return m_spent; }

    virtual bool hitTest(const Vec2& worldPoint) const;
    bool isHighlighted() const { return m_highlighted; }
    virtual void setHighlighted(bool highlighted);
    // Off: it still stops touches, but calls nobody.
    bool isEnabled() const { return m_enabled; }
    virtual void setEnabled(bool enabled) { m_enabled = enabled; }
    // As if disabled, and a button half transparent, while the condition holds; whatever is enabled or shown meanwhile.
    void restWhile(std::function<bool()> condition) { m_rests = std::move(condition); }
    // What a click spends or decides, by any number; 0 for nothing. A tap is for what was there when the finger began to tap:
    // over anything else the widget rests until the finger has paused.
    void setPurpose(std::function<int64_t()> purpose) { m_purpose = std::move(purpose); }
    bool isResting() const;
    // For the moment a click would do nothing: it rests, or what it lies on ignores touches, or did when the finger came.
    bool isHeldBack() const;
    // The look only, at rest: it ends a highlight.
    bool isBright() const { return m_bright; }
    virtual void setBright(bool bright)
    {
        m_bright = bright;
        setHighlighted(false);
    }

    // Callable from outside with a real touch: began answers whether the widget takes it, ended clicks.
    virtual bool onTouchBegan(Touch* touch, Event* event);
    virtual void onTouchMoved(Touch* touch, Event* event);
    virtual void onTouchEnded(Touch* touch, Event* event);
    virtual void onTouchCancelled(Touch* touch, Event* event);

    void onExit() override;

protected:
    Node* newInstance() const override { return new Widget(); }
    void copyFrom(const Node& other) override;
    // Inside all clipping ancestors.
    bool isInSight(const Vec2& worldPoint) const;
    virtual void click();
    // Scroll views follow the touches that their children keep from them.
    virtual void onChildTouch(TouchPhase, Widget*, Touch*) {}

private:
    bool isAwake() const { return m_enabled && !m_ignored && !isResting(); }
    // The present one, unless a finger has begun here with another.
    int64_t meantPurpose(int64_t present) const;
    void letGo();
    void tell(TouchPhase phase);
    void tellParents(TouchPhase phase, Touch* touch);
    RefPtr<TouchListener> m_touch;
    ClickCallback m_click;
    TouchCallback m_touchCallback;
    std::function<bool()> m_rests;
    std::function<int64_t()> m_purpose;
    Vec2 m_beganAt, m_endedAt;
    bool m_pressed = false;
    bool m_ignored = false, m_spent = false; // the last touch, as it began
    bool m_swallow = true;
    bool m_highlighted = false;
    bool m_enabled = true;
    bool m_bright = true;
};

// A rectangle that can limit what its children show and where they can be touched.
class Panel : public Widget {
public:
    ENGINE_CREATE(Panel)
    bool isClipping() const { return m_clipping; }
    void setClipping(bool clipping) { m_clipping = clipping; }
    void visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags) override;

protected:
    Node* newInstance() const override { return new Panel(); }
    void copyFrom(const Node& other) override;

private:
    bool m_clipping = false;
};

} // namespace engine
