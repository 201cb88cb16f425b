/*
 * Builds node trees and timelines from layout files. The plan read from a file is kept by path, so
 * loading the same bytes again only builds new nodes. loadBytes fetches the plan, adds its sprite
 * sheets, builds the nodes, starts the timeline on the root and then tells the callback. Layouts
 * can be nested, and the shared list of open paths stops one that contains itself.
 */
#include "engine/layout/Layout.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/layout/LayoutPlan.h"
#include "engine/layout/LayoutTree.h"
#include "engine/layout/TimelineData.h"
#include "engine/render/Texture.h"

#include <algorithm>

namespace engine {

namespace {

struct Known {
    size_t hash = 0; // of the bytes, which others keep
    // Shared, so a build that is under way keeps its plan when other bytes for the same path
    // replace this entry.
    std::shared_ptr<const LayoutPlan> plan;
};

struct Loader {
    std::unordered_map<std::string, Known> files;
    std::vector<std::string> open; // those that are being built now, one inside the other
    std::function<void(const std::string&, Node*)> created;
};

Loader& loader()
{
    static auto* instance = new Loader();
    return *instance;
}

// Read anew only when the bytes differ from last time; null when they are broken.
std::shared_ptr<const LayoutPlan> planOf(std::string_view bytes, const std::string& path)
{
    Known& known = loader().files[path];
    const size_t hash = std::hash<std::string_view>()(bytes);
    // A null plan is no hit, so broken bytes are read again at each request.
    if (!known.plan || known.hash != hash) known = {hash, LayoutPlan::read(bytes, path)};
    return known.plan;
}

// Makes the nodes in the plan's order. The plan needs at least one item, the first being the root,
// and each parent must come before its children.
Node* build(const std::shared_ptr<const LayoutPlan>& plan)
{
    const auto tree = RefPtr<LayoutTree>::adopt(new LayoutTree(plan));
    std::vector<Node*> nodes;
    nodes.reserve(plan->items.size());
    for (const LayoutPlan::Item& item : plan->items) {
        Node* node = item.make(item.file);
        // Its children stay reachable, whatever is missing here.
        if (!node) node = Node::create();
        node->setName(item.name);
        node->setTag(item.tag);
        node->setPassOpacityOn(true);
        for (const LayoutPlan::Setting& setting : item.settings) setting.apply(*node, setting.value);
        // The parent is an index into the nodes made so far: an item with parent 1 is added to
        // nodes[1]. The root has a negative one.
        if (item.parent >= 0) nodes[static_cast<size_t>(item.parent)]->addChild(node, item.z);
        nodes.push_back(node);
        tree->add(node);
    }
    LayoutTree::attach(*nodes[0], tree);
    return nodes[0];
}

} // namespace

Node* LayoutLoader::load(const std::string& path)
{
    const std::string bytes = files::read(path);
    if (!bytes.empty()) return loadBytes(bytes, path);
    log("layout %s is missing", path);
    return nullptr;
}

Node* LayoutLoader::loadBytes(std::string_view bytes, const std::string& path)
{
    const auto plan = planOf(bytes, path);
    if (!plan) return nullptr;
    std::vector<std::string>& open = loader().open;
    // If A holds B and B holds A, the inner request for A finds it open and gets null; without
    // this the building would never end.
    if (std::find(open.begin(), open.end(), path) != open.end()) {
        log("layout %s contains itself", path);
        return nullptr;
    }
    // The sheets come before the nodes, so that their frames are there when the items are made and
    // set.
    for (const std::string& sheet : plan->sheets) FrameCache::instance().addList(sheet);
    // No return lies between push and pop, so a path can't stay open and block later loads.
    open.push_back(path);
    Node* root = build(plan);
    open.pop_back();
    // A layout without a timeline runs an empty one, shared by all such layouts.
    static const auto nothing = std::make_shared<const TimelineData>();
    root->runAction(RefPtr<Timeline>::adopt(new Timeline(plan->timeline ? plan->timeline : nothing)));
    // A copy, because the callback may set another one while it runs, which would destroy the
    // function being executed. Nested layouts are reported before the one around them.
    const auto created = loader().created;
    if (created) created(path, root);
    return root;
}

Timeline* LayoutLoader::timeline(const std::string& path)
{
    const std::string bytes = files::read(path);
    return bytes.empty() ? nullptr : timelineFromBytes(bytes, path);
}

// Uses the same kept plans as loadBytes, so a layout loaded before isn't read a second time. Null
// when the plan is broken or has no timeline.
Timeline* LayoutLoader::timelineFromBytes(std::string_view bytes, const std::string& path)
{
    const auto plan = planOf(bytes, path);
    if (!plan || !plan->timeline) return nullptr;
    auto* timeline = new Timeline(plan->timeline);
    // The caller doesn't own the result and must retain it to keep it.
    timeline->autorelease();
    return timeline;
}

Timeline* LayoutLoader::runningTimeline(Node* node) { return node ? LayoutTree::timelineOn(*node) : nullptr; }
void LayoutLoader::setCreatedCallback(std::function<void(const std::string&, Node*)> callback) { loader().created = std::move(callback); }

void LayoutLoader::layOutAgain(Node* root)
{
    if (!root) return;
    // Does nothing for a node without a layout tree.
    if (const LayoutTree* tree = LayoutTree::below(*root)) tree->place();
}

} // namespace engine
