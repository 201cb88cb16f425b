// A layer that a finger drags within a range. It may glide on after a quick release.
#pragma once

#include "game/core/event/ProcessManager.h"
#include "game/ui/touch/DragRange.h"
#include "game/ui/touch/GameLayer.h"

namespace varn {

class DragLayer : public GameLayer, public IProcess {
public:
    ENGINE_CREATE(DragLayer)

    // Where a drag may begin, in the layer's own space, and where the layer may stand.
    void setDragRect(const engine::Rect& rect) { m_dragRect = rect; }
    void setDragSize(const engine::Size& size) { m_dragRect = {0, 0, size.width, size.height}; }
    void setDragRange(const engine::Rect& range);
    void setDragData(const engine::Rect& range, const engine::Rect& rect);
    void setDragData(const engine::Rect& range, const engine::Size& size)
    {
        setDragData(range, engine::Rect(0, 0, size.width, size.height));
    }
    const engine::Rect& getDragRange() const { return m_dragRange; }

    void setDragPosition(const engine::Vec2& point) { setPosition(revisionPosition(point)); }
    engine::Vec2 revisionPosition(const engine::Vec2& point) const { return placeInto(m_dragRange, point); }
    void validDragPosition(engine::Vec2& point) const { point = clampInto(m_dragRange, point); }
    virtual bool isInRect(const engine::Vec2& worldPoint) const { return m_dragRect.contains(toNode(worldPoint)); }

    // So that a drag goes on from elsewhere.
    void setDragBeginData(const engine::Vec2& touchPoint, const engine::Vec2& layerPosition);
    // How far the layer moves for each point of the finger.
    void setMoveRate(float rate) { m_moveRate = rate; }

    void setDragWithInertance(bool on);
    void clearDragInertance();
    // Points a frame from which it glides, what they are multiplied with, how long after the last move a release
    // still counts, and what is left of the speed after each frame.
    void setInertance(float startSpeed, float speedFactor, int releaseDelayMs, float damping);
    void process(float dt) override;

    virtual bool onDragBegan(engine::Touch* touch, engine::Event* event);
    virtual void onDragMove(engine::Touch* touch, engine::Event* event);
    virtual void onDragEnd(engine::Touch* touch, engine::Event* event);
    virtual void onDragCancel(engine::Touch* touch, engine::Event* event);

protected:
    bool doETouchBegan(engine::Touch* touch, engine::Event* event) override { return onDragBegan(touch, event); }
    void doETouchMoved(engine::Touch* touch, engine::Event* event) override { onDragMove(touch, event); }
    void doETouchEnded(engine::Touch* touch, engine::Event* event) override { onDragEnd(touch, event); }
    void doETouchCancelled(engine::Touch* touch, engine::Event* event) override { onDragCancel(touch, event); }

    bool m_dragging = false;
    engine::Vec2 m_beginTouch;

private:
    void track(const engine::Touch& touch);
    void glide();
    void stopGliding();

    engine::Rect m_dragRange, m_dragRect;
    engine::Vec2 m_beginPosition;
    float m_moveRate = 1;

    bool m_inertia = false;
    bool m_gliding = false;
    engine::WeakPtr<engine::Touch> m_inertiaTouch;
    engine::Vec2 m_previousPoint, m_lastPoint; // of that touch, with the layer's own movement in them
    engine::Vec2 m_velocity;                   // points a frame
    int64_t m_lastMove = 0;
    float m_startSpeed = 0.8f;
    float m_speedFactor = 1.4f;
    int m_releaseDelay = 250;
    float m_damping = 0.85f;
};

} // namespace varn
