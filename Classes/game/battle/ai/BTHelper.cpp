/*
 * Turns the text outlines into node trees and gives a unit a BehaviorTree over the one tree its
 * type shares. Leaves enter a table by name through registerLeaf, which must happen before a tree
 * that names them is built. getBehaviorTree builds and numbers a type's tree on first use and
 * keeps it for later calls. build takes the outline line by line, makeNode splits a line into
 * words, and makeLeaf looks each leaf up.
 */
#include "game/battle/ai/BTHelper.h"

#include "engine/base/Log.h"
#include "game/battle/ai/BTLeaves.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/core/base/StringUtil.h"

#include <cstdlib>
#include <map>
#include <span>

namespace varn::ai {

namespace {

constexpr size_t kIndent = 2;

// Static inside the function, so the map exists as soon as any leaf registers, even during static
// initialisation.
std::map<std::string_view, LeafMaker>& leafMakers()
{
    static std::map<std::string_view, LeafMaker> all;
    return all;
}

std::unique_ptr<BTNode> makeLeaf(std::string_view word)
{
    LeafOptions options;
    options.negate = word.starts_with('!');
    if (options.negate) word.remove_prefix(1);
    if (const size_t sign = word.find('='); sign != word.npos) {
        // A view into the words that makeNode holds, so a leaf that keeps it must copy it.
        options.argument = word.substr(sign + 1);
        word = word.substr(0, sign);
    }
    const auto maker = leafMakers().find(word);
    if (maker != leafMakers().end()) return maker->second(options);
    engine::log("a behaviour tree names the unknown leaf %s", std::string(word));
    std::abort();
}

std::unique_ptr<BTNode> makeNode(const std::string& line)
{
    const std::vector<std::string> words = StringUtil::Split(line, " ");
    if (words.size() == 1) return makeLeaf(words[0]);
    const std::string name = words[1] == "-" ? "" : words[1];
    std::unique_ptr<BTNode> node;
    if (words[0] == "selector") node = std::make_unique<BTSelectorNode>(name);
    else node = std::make_unique<BTSequenceNode>(name);
    for (const std::string& word : std::span(words).subspan(2)) node->addChild(makeLeaf(word));
    return node;
}

} // namespace

bool registerLeaf(std::string_view name, LeafMaker maker) { return leafMakers().emplace(name, maker).second; }

std::unique_ptr<BTNode> BTHelper::build(std::string_view outline, bool forCarrier)
{
    std::unique_ptr<BTNode> root;
    std::vector<BTNode*> path; // from the root to the node of the last line
    for (std::string& line : StringUtil::Split(outline, "\n")) {
        // Marks count for their own line alone: children indented below a marked line need the
        // mark too.
        if (line[0] == (forCarrier ? '-' : '+')) continue;
        if (line[0] == '-' || line[0] == '+') line[0] = ' ';
        std::unique_ptr<BTNode> node = makeNode(line);
        // Four spaces give depth 2, so two nodes stay in the path and the second is the parent. A
        // mark was blanked above so that it counts as a space.
        path.resize(line.find_first_not_of(' ') / kIndent);
        BTNode* parent = path.empty() ? nullptr : path.back();
        path.push_back(node.get());
        if (parent) parent->addChild(std::move(node));
        else root = std::move(node);
    }
    return root;
}

std::unique_ptr<BehaviorTree> BTHelper::getBehaviorTree(int32_t treeType, float targetChangeTime)
{
    struct Shared {
        std::unique_ptr<BTNode> root;
        size_t size = 0;
    };
    static std::map<int32_t, Shared> trees;

    const std::string_view outline = outlineOf(treeType);
    if (outline.empty()) return nullptr;
    Shared& tree = trees[treeType];
    if (!tree.root) {
        tree.root = build(outline, treeType == AiType::CarrierAtk || treeType == AiType::CarrierDef);
        tree.size = tree.root->numberFrom(0);
    }
    return std::make_unique<BehaviorTree>(treeType, *tree.root, tree.size, targetChangeTime);
}

} // namespace varn::ai
