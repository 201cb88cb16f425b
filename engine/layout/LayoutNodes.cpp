/*
 * Keeps what a layout's root needs to find its nodes, place them again and control their
 * timelines. The object hangs on the root node by attach, and below fetches it back by searching a
 * tree from the top. Placing walks the stored places and works from the size that each node's
 * present parent has, so a parent has to be placed before its children.
 */
#include "engine/layout/LayoutNodes.h"

#include "engine/base/Scheduler.h"

namespace engine {

void LayoutNodes::attach(Node& root, LayoutNodes* nodes) { root.m_layoutNodes = nodes; }

// Depth first: the node itself, then each child's whole subtree before the next child. Null when
// no node there carries the data.
LayoutNodes* LayoutNodes::below(Node& node)
{
    if (node.m_layoutNodes) return static_cast<LayoutNodes*>(node.m_layoutNodes.get());
    for (Node* child : node.children())
        if (LayoutNodes* found = below(*child)) return found;
    return nullptr;
}

Timeline* LayoutNodes::running(Node& node)
{
    if (!node.m_tasks) return nullptr;
    for (const auto& action : node.m_tasks->actions)
        if (auto* timeline = dynamic_cast<Timeline*>(action.get())) return timeline;
    return nullptr;
}

// A null timeline spares none, so all that run on the node are stopped.
void LayoutNodes::takeOver(Node& node, Timeline* timeline)
{
    if (!node.m_tasks) return;
    // A copy, because stopAction may change the list while it is walked; the references in it also
    // keep the actions alive until the loop ends.
    const std::vector<RefPtr<Action>> actions = node.m_tasks->actions;
    for (const auto& action : actions)
        if (action && action != timeline && dynamic_cast<Timeline*>(action.get())) node.stopAction(action);
}

void LayoutNodes::place(Node& root)
{
    for (const auto& [weak, data] : m_places) {
        Node* node = weak;
        const Node* parent = node ? node->parent() : nullptr;
        if (!parent) continue;
        const Size area = parent == &root ? root.contentSize() : parent->contentSize();
        Size size = node->contentSize();
        if (data.percentWidth) size.width = area.width * data.percentSize.x;
        if (data.percentHeight) size.height = area.height * data.percentSize.y;
        // Comes after the percentages, so a stretched side wins: with an area 400 wide, left 20
        // and right 30 the width is 350.
        if (data.stretchWidth || (data.leftEdge && data.rightEdge)) size.width = area.width - data.left - data.right;
        if (data.stretchHeight || (data.topEdge && data.bottomEdge)) size.height = area.height - data.top - data.bottom;
        if (!(size == node->contentSize())) node->setContentSize(size);

        Vec2 position = node->position();
        const float left = size.width * node->scaleX() * node->anchor().x;
        const float below = size.height * node->scaleY() * node->anchor().y;
        if (data.percentPositionX) position.x = area.width * data.percentPosition.x;
        if (data.percentPositionY) position.y = area.height * data.percentPosition.y;
        // The left edge wins over the right one. Area 400, right 10, width 100, scale 1 and anchor
        // 0.5 give 400 - 10 - 100 + 50 = 340.
        if (data.leftEdge) position.x = data.left + left;
        else if (data.rightEdge) position.x = area.width - data.right - size.width * node->scaleX() + left;
        if (data.bottomEdge) position.y = data.bottom + below;
        else if (data.topEdge) position.y = area.height - data.top - size.height * node->scaleY() + below;
        node->setPosition(position);
    }
}

} // namespace engine
