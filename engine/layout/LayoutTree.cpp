/*
 * Ties the nodes built from a plan to its items, to find them by path and to place them again when
 * sizes change. Nodes and items run in parallel: the same index means the same node in both, and
 * the root is 0. Since the list has parents before children, one pass of place works from sizes
 * that are already settled.
 */
#include "engine/layout/LayoutTree.h"

#include "engine/base/Scheduler.h"
#include "engine/layout/LayoutPlan.h"

namespace engine {

LayoutTree::LayoutTree(std::shared_ptr<const LayoutPlan> plan) : m_plan(std::move(plan)) { m_nodes.reserve(m_plan->items.size()); }

// The bounds check matters while the tree is still being built, when there are fewer nodes than
// items.
Node* LayoutTree::find(const std::string& path) const
{
    const int index = m_plan->indexOf(path);
    return index >= 0 && static_cast<size_t>(index) < m_nodes.size() ? m_nodes[static_cast<size_t>(index)].get() : nullptr;
}

LayoutTree* LayoutTree::below(const Node& node)
{
    // Level by level: what hangs deep in an earlier child is not the layout that the node was made from.
    std::vector<const Node*> nodes{&node};
    // The vector grows while it is walked and serves as the queue, hence the index instead of
    // iterators.
    for (size_t i = 0; i < nodes.size(); ++i) {
        if (Object* tree = nodes[i]->rare().layoutTree) return static_cast<LayoutTree*>(tree);
        nodes.insert(nodes.end(), nodes[i]->children().begin(), nodes[i]->children().end());
    }
    return nullptr;
}

Timeline* LayoutTree::timelineOn(const Node& node)
{
    if (!node.m_tasks) return nullptr;
    for (const NodeAction& one : node.m_tasks->actions)
        if (auto* timeline = dynamic_cast<Timeline*>(one.action.get())) return timeline;
    return nullptr;
}

void LayoutTree::stopTimelines(Node& node, const Timeline* except)
{
    // A copy, since stopAction may change the list during the loop. With no exception given, every
    // timeline is stopped.
    const std::vector<NodeAction> actions = node.m_tasks->actions;
    for (const auto& [action, fresh] : actions)
        if (action != except && dynamic_cast<Timeline*>(action.get())) node.stopAction(action);
}

void LayoutTree::place() const
{
    // Starts after the root, which has no parent item; its own size is set from outside.
    for (size_t i = 1; i < m_nodes.size() && i < m_plan->items.size(); ++i) {
        const LayoutPlan::Item& item = m_plan->items[i];
        if (!item.place) continue;
        Node* node = m_nodes[i];
        const Node* parent = m_nodes[static_cast<size_t>(item.parent)];
        if (!node || !parent || !node->parent()) continue;
        // What a scroll view holds lies in its container.
        if (node->parent() != parent && !node->parent()->isPartOf(parent)) continue;

        const LayoutPlan::Place& data = *item.place;
        // The area is that of the actual parent, which inside a scroll view is the container and
        // not the view.
        const Size area = node->parent()->contentSize();
        Size size = node->contentSize();
        if (data.widthPart) size.width = area.width * *data.widthPart;
        if (data.heightPart) size.height = area.height * *data.heightPart;
        // Two opposite edges win over a part: in an area 400 wide, a part of 0.5 gives 200, but
        // left 20 with right 30 gives 350.
        if (data.left && data.right) size.width = area.width - *data.left - *data.right;
        if (data.top && data.bottom) size.height = area.height - *data.top - *data.bottom;
        if (!(size == node->contentSize())) {
            node->setContentSize(size);
            // The node is the root of a nested layout here, whose own children depend on the size
            // just changed.
            if (Object* tree = node->rare().layoutTree) static_cast<LayoutTree*>(tree)->place();
        }

        const Size shown(size.width * node->scaleX(), size.height * node->scaleY());
        const Vec2 anchor(shown.width * node->anchor().x, shown.height * node->anchor().y);
        Vec2 position = node->position();
        if (data.xPart) position.x = area.width * *data.xPart;
        if (data.yPart) position.y = area.height * *data.yPart;
        // Edges win over parts, and left over right.
        if (data.left) position.x = *data.left + anchor.x;
        else if (data.right) position.x = area.width - *data.right - shown.width + anchor.x;
        if (data.bottom) position.y = *data.bottom + anchor.y;
        else if (data.top) position.y = area.height - *data.top - shown.height + anchor.y;
        node->setPosition(position);
    }
}

} // namespace engine
