/*
 * Records lookups that came to nothing as lines in a set, which take() hands out and empties. The
 * constructor reads the names left out on purpose and makes this object the watcher, and the
 * destructor clears that slot. layoutLoaded() remembers which node is the root of which layout;
 * noNode() needs this to word its line and to drop what the list excuses.
 */
#include "host/visit/Gaps.h"

#include "engine/widget/Controls.h"

#include <build_paths.h>

#include <fnmatch.h>

#include <algorithm>
#include <fstream>

namespace visit {

// What is there in place of what a screen has looked for.
static std::string faultOf(const engine::Node* found)
{
    if (!found) return "no node ";
    return dynamic_cast<const engine::Button*>(found) ? "is a button, use title() for its words: " : "a node of another kind: ";
}

Gaps::Gaps()
{
    std::ifstream list(CONTENT_FOLDER "/csd/without.txt");
    for (std::string layout, name; list >> layout >> name;) m_leftOut.emplace(layout, name);
    varn::Missing::watcher = this;
}

Gaps::~Gaps() { varn::Missing::watcher = nullptr; }

std::string Gaps::take()
{
    std::string lines;
    for (const std::string& gap : std::exchange(m_found, {})) lines += gap + "\n";
    return lines;
}

void Gaps::layoutLoaded(const std::string& path, engine::Node& root)
{
    // Entries whose root has died go first, so the map does not grow with each load. Its key is a
    // bare address, which a later node may get again; so noNode() also checks that the root lives.
    std::erase_if(m_layouts, [](const auto& known) { return !known.second.root; });
    m_layouts[&root] = {&root, path};
}

bool Gaps::isLeftOut(const std::string& layout, const std::string& name) const
{
    const auto [first, last] = m_leftOut.equal_range(layout);
    return std::any_of(first, last, [&](const auto& entry) { return fnmatch(entry.second.c_str(), name.c_str(), 0) == 0; });
}

// Named from the outermost layout, which is the screen's own.
void Gaps::noNode(engine::Node& parent, std::string_view name)
{
    const std::string fault = faultOf(parent.childByName(std::string(name)));
    std::string path(name), gap = fault + path + " in " + parent.name();
    // The path grows upwards: "icon" asked of "row" inside "list" becomes "list.row.icon". The
    // line is worded before a root's own name is added, and each outer layout overwrites the inner
    // one's wording.
    for (const engine::Node* node = &parent; node; node = node->parent()) {
        if (const auto it = m_layouts.find(node); it != m_layouts.end() && it->second.root) {
            if (isLeftOut(it->second.path, std::string(name))) return;
            gap = fault + path + " in " + it->second.path;
        }
        if (!node->name().empty()) path = node->name() + "." + path;
    }
    m_found.insert(gap);
}

// Texts of tables and of the server are looked up too, in case they are keys. Words are no key.
void Gaps::noText(const std::string& key)
{
    // "gold_pack" and "start" pass as keys; "Gold" and "start now" do not.
    const bool isKey = key.find('_') != std::string::npos || (!key.empty() && key.front() >= 'a' && key.front() <= 'z');
    if (isKey && key.find(' ') == std::string::npos) m_found.insert("no text " + key);
}

void Gaps::noHandler(const std::string& message) { m_found.insert(message + " has no line in net/handlers, and no script listens to it"); }

void Gaps::noPicture(const std::string& name)
{
    if (!name.empty()) m_found.insert("no picture " + name);
}

} // namespace visit
