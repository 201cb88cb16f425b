// Collects, while it lives, what screens ask for in vain: nodes, texts and pictures; and messages that nobody takes in. A node that a
// layout around it names after "without" is left out on purpose, and no gap.
#pragma once

#include "engine/node/Node.h"
#include "game/core/base/Missing.h"

#include <map>
#include <set>
#include <string>

namespace visit {

class Gaps final : varn::Missing::Watcher {
public:
    Gaps();
    ~Gaps();
    Gaps(const Gaps&) = delete;

    // A line for each since the last call; empty when there was none.
    std::string take();

private:
    struct Layout {
        engine::WeakPtr<engine::Node> root;
        std::string path;
    };

    void layoutLoaded(const std::string& path, engine::Node& root) override;
    void noNode(engine::Node& parent, std::string_view name) override;
    void noText(const std::string& key) override;
    void noPicture(const std::string& name) override;
    void noHandler(const std::string& message) override;
    bool isLeftOut(const std::string& layout, const std::string& name) const;

    std::multimap<std::string, std::string> m_leftOut; // layout, pattern of names
    std::map<const engine::Node*, Layout> m_layouts;
    std::set<std::string> m_found;
};

} // namespace visit
