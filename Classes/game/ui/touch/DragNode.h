// A node that a finger drags within a range; what it takes reaches nobody below it.
#pragma once

#include "engine/base/Events.h"
#include "engine/node/Node.h"
#include "game/ui/touch/DragRange.h"

namespace varn {

class DragNode : public engine::Node {
public:
    ENGINE_CREATE(DragNode)

    void startDrag(const engine::Rect& range, const engine::Size& size);
    void stopDrag() { removeDragEvents(); }
    void setDragData(const engine::Rect& range, const engine::Size& size);
    void setDragRange(const engine::Rect& range);
    const engine::Rect& getDragRange() const { return m_dragRange; }
    // Of the area around the node's origin that can be touched.
    void setDragSize(const engine::Size& size) { m_dragSize = size; }
    void validDragPosition(engine::Vec2& point) const { point = clampInto(m_dragRange, point); }

    virtual void setDragPosition(const engine::Vec2& point) { setPosition(placeInto(m_dragRange, point)); }
    virtual bool onDragBegan(engine::Touch* touch, engine::Event* event);
    virtual void onDragMove(engine::Touch* touch, engine::Event* event);
    virtual void onDragEnd(engine::Touch*, engine::Event*) { m_dragging = false; }
    virtual void onDragCancel(engine::Touch*, engine::Event*) { m_dragging = false; }
    virtual bool isInRect(const engine::Vec2& worldPoint) const;
    // For those that have a larger area as well.
    virtual bool isInBigRect(const engine::Vec2&) const { return false; }
    virtual void addDragEvents();
    virtual void removeDragEvents();

protected:
    bool m_dragging = false;
    engine::Vec2 m_beginPosition, m_beginTouch;

private:
    engine::Rect m_dragRange;
    engine::Size m_dragSize;
    engine::RefPtr<engine::TouchListener> m_listener;
};

} // namespace varn
