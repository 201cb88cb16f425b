// What a layout's root remembers of its file: which nodes came from which line, wherever they went since, and
// how they keep their places when the root's size changes.
#pragma once

#include "engine/layout/Timeline.h"
#include "engine/node/Node.h"

#include <string>
#include <vector>

namespace engine {

struct LayoutPlan;

class LayoutTree : public Object {
public:
    explicit LayoutTree(std::shared_ptr<const LayoutPlan> plan);

    // In the order of the file.
    void add(Node* node) { m_nodes.emplace_back(node); }
    // By its dotted path in the file; "" is the root.
    Node* find(const std::string& path) const;
    // Places and stretches the nodes that are still where the file had them.
    void place() const;

    static void attach(Node& root, LayoutTree* tree) { root.ownRare().layoutTree = tree; }
    // Of the nearest layout root at or below the node.
    static LayoutTree* below(const Node& node);
    static Timeline* timelineOn(const Node& node);
    // All but the given one.
    static void stopTimelines(Node& node, const Timeline* except);

private:
    std::shared_ptr<const LayoutPlan> m_plan;
    std::vector<WeakPtr<Node>> m_nodes;
};

} // namespace engine
