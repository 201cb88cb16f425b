// What a layout's root remembers of its file: the nodes by their paths there, wherever they went since, and
// how they keep their places when the root's size changes.
#pragma once

#include "engine/layout/Layout.h"
#include "engine/widget/Widget.h"

#include <unordered_map>

namespace engine {

class LayoutNodes : public Object {
public:
    void add(const std::string& path, Node* node) { m_nodes.try_emplace(path, node); }
    Node* find(const std::string& path) const
    {
        const auto it = m_nodes.find(path);
        return it == m_nodes.end() ? nullptr : it->second.get();
    }
    void setPlace(Node* node, const LayoutData& data) { m_places.emplace_back(node, data); }
    void place(Node& root);

    static void attach(Node& root, LayoutNodes* nodes);
    // Of the first layout root at or below the node.
    static LayoutNodes* below(Node& node);
    static Timeline* running(Node& node);
    // One timeline a node: the earlier ones end.
    static void takeOver(Node& node, Timeline* timeline);

private:
    std::unordered_map<std::string, WeakPtr<Node>> m_nodes;
    std::vector<std::pair<WeakPtr<Node>, LayoutData>> m_places;
};

} // namespace engine
