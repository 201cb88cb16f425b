#include "game/ui/touch/DragNode.h"

#include "engine/script/Binder.h"

namespace varn {

void DragNode::startDrag(const engine::Rect& range, const engine::Size& size)
{
    setDragData(range, size);
    addDragEvents();
}

void DragNode::setDragData(const engine::Rect& range, const engine::Size& size)
{
    setDragSize(size);
    setDragRange(range);
}

void DragNode::setDragRange(const engine::Rect& range)
{
    m_dragRange = range;
    setDragPosition(position());
}

void DragNode::addDragEvents()
{
    if (m_listener) return;
    m_listener = engine::TouchListener::create();
    m_listener->began = [this](auto* touch, auto* event) { return onDragBegan(touch, event); };
    m_listener->moved = [this](auto* touch, auto* event) { onDragMove(touch, event); };
    m_listener->ended = [this](auto* touch, auto* event) { onDragEnd(touch, event); };
    m_listener->cancelled = [this](auto* touch, auto* event) { onDragCancel(touch, event); };
    m_listener->swallow = true;
    addListener(m_listener);
}

void DragNode::removeDragEvents()
{
    if (m_listener) removeListener(std::exchange(m_listener, nullptr));
}

bool DragNode::isInRect(const engine::Vec2& worldPoint) const
{
    const engine::Rect area(-m_dragSize.width / 2, -m_dragSize.height / 2, m_dragSize.width, m_dragSize.height);
    return area.contains(toNode(worldPoint));
}

bool DragNode::onDragBegan(engine::Touch* touch, engine::Event*)
{
    if (!touch || !isInRect(touch->location())) return false;
    m_beginPosition = position();
    m_beginTouch = touch->location();
    m_dragging = true;
    return true;
}

void DragNode::onDragMove(engine::Touch* touch, engine::Event*)
{
    if (m_dragging && touch) setDragPosition(m_beginPosition + (touch->location() - m_beginTouch));
}

static const auto nodeBinding =
    engine::ScriptClass<DragNode>("varnui", "varn.DragNode")
        .base<engine::Node>()
        .fn<[] { return DragNode::create(); }>("create")
        .fn<&DragNode::getDragRange>("getDragRange")
        .fn<&DragNode::isInRect>("isInRect")
        .fn<&DragNode::isInBigRect>("isInBigRect")
        .fn<&DragNode::onDragBegan>("onDragBegan")
        .fn<&DragNode::onDragMove>("onDragMove")
        .fn<&DragNode::onDragEnd>("onDragEnd")
        .fn<&DragNode::onDragCancel>("onDragCancel")
        .fn<&DragNode::setDragData>("setDragData")
        .fn<&DragNode::setDragPosition>("setDragPosition")
        .fn<&DragNode::setDragRange>("setDragRange")
        .fn<&DragNode::setDragSize>("setDragSize")
        .fn<&DragNode::startDrag>("startDrag")
        .fn<&DragNode::stopDrag>("stopDrag")
        .inPlace<&DragNode::validDragPosition>("validDragPosition");

} // namespace varn
