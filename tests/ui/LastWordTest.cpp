// Scripts have the last word on a native panel: what they have hidden stays hidden while time runs on.
#include "engine/text/Label.h"
#include "engine/widget/Controls.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"
#include "tests/support/GameTest.h"

namespace varn {

namespace {

struct Hidden {
    // Weak, because a panel may drop its nodes while time runs on. One that is gone counts as
    // still hidden.
    engine::WeakPtr<engine::Node> node;
    std::string path;
};

void hideAll(engine::Node* node, const std::string& path, std::vector<Hidden>& hidden)
{
    // What the panel hides by itself isn't recorded, so it may still appear later without failing
    // the test.
    if (!node->isVisible()) return;
    const std::vector<engine::Node*> children = node->children();
    for (engine::Node* child : children) hideAll(child, path + "." + child->name(), hidden);
    // Buttons and labels are hidden one by one and their containers left as they are, so a path
    // names the exact node that came back.
    if (!dynamic_cast<engine::Button*>(node) && !dynamic_cast<engine::Label*>(node)) return;
    node->setVisible(false);
    hidden.push_back({node, path});
}

class LastWordTest : public test::GameTest {
protected:
    LastWordTest() : GameTest(gallery::grownBase()) {}
};

} // namespace

TEST_F(LastWordTest, WhatScriptsHaveHiddenStaysHidden)
{
    ASSERT_TRUE(gallery::settle(*this));
    draw(false);
    for (const gallery::Exhibit& exhibit : gallery::exhibits()) {
        gallery::clear();
        exhibit.show();
        // An exhibit of 2 seconds gets 30 steps, one second more than it asks for.
        step(static_cast<int>(exhibit.seconds * 10) + 10, 0.1); // until the server has answered the panel
        BaseUIModule* panel = ModuleManager::Instance()->getModule(exhibit.type);
        if (!panel) continue;
        std::vector<Hidden> hidden;
        hideAll(panel, exhibit.name, hidden);
        step(15, 0.1);
        for (const Hidden& each : hidden) EXPECT_FALSE(each.node && each.node->isVisible()) << each.path;
    }
}

} // namespace varn
