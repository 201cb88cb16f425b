// Every exhibit is looked over for what a player would trip over. With GALLERY=folder each leaves its picture.
#include "engine/widget/ScrollView.h"
#include "game/config/ModuleId.h"
#include "game/core/layer/ViewSizeManager.h"
#include "engine/widget/Controls.h"
#include "game/core/layer/LayerManager.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"
#include "host/visit/Visitor.h"
#include "tests/support/EngineTest.h"
#include "tests/support/GameTest.h"
#include "tests/support/Pictures.h"

#include <regex>

namespace varn {

namespace {

// The design size is the test parameter, so one test body runs once for each of the three sizes
// given at the end of the file.
class GalleryTest : public test::GameTest, public testing::WithParamInterface<engine::Size> {
protected:
    GalleryTest() : GameTest(gallery::grownBase()) {}

    // Counts what is shown below the node.
    static int lookOver(const engine::Node* node, const std::string& path, bool scrolls = false)
    {
        // A hidden node ends the walk there: what lies below it is neither judged nor counted. A
        // visible leaf counts 1 and a node with two such leaves 3.
        if (!node->isVisible()) return 0;
        const auto* button = dynamic_cast<const engine::Button*>(node);
        const auto* label = dynamic_cast<const engine::Label*>(node);
        EXPECT_TRUE(!button || button->hasClick() || !button->isTouchEnabled()) << path << " does nothing";
        if (label && label->textColor().a > 0) {
            // An underscore betrays a key, and a percent sign before a dot, digit or small letter
            // an unfilled format. So "%d" and "%.1f" fail while "50%" passes.
            static const std::regex keyOrFormat("_|%[.0-9a-z]");
            EXPECT_FALSE(std::regex_search(label->text(), keyOrFormat)) << path << " shows a key or a format: " << label->text();
            const float height = label->dimensions().height;
            // A height of 0 sets no limit. Otherwise 3 lines at size 20 need 60.
            EXPECT_TRUE(height == 0 || static_cast<float>(label->lineCount()) * label->fontSize() <= height) << path << " is cut";
        }
        const engine::Rect screen({}, ViewSizeManager::Instance()->getDesignSize());
        // Judged by the middle alone, so a button may stick out over the edge. Plain containers
        // are exempt, and so is what lies in a scroll view, since it may be scrolled out of sight.
        EXPECT_TRUE(scrolls || !(button || label) || screen.contains(visit::Visitor::middleOf(node))) << path << " is not on the screen";
        int shown = 1;
        for (const engine::Node* child : node->children())
            shown += lookOver(child, path + "." + child->name(), scrolls || dynamic_cast<const engine::ScrollView*>(node));
        return shown;
    }
};

} // namespace

TEST_P(GalleryTest, EveryExhibitShowsItselfWithoutAFlaw)
{
    ASSERT_TRUE(gallery::settle(*this, GetParam()));
    draw(false);
    for (const gallery::Exhibit& exhibit : gallery::exhibits()) {
        gallery::clear();
        exhibit.show();
        // The cast cuts off, and the 1 more makes sure of a step: 1.5 seconds give 16 steps of
        // 0.1, 0 seconds give one.
        step(static_cast<int>(exhibit.seconds * 10) + 1, 0.1);
        if (const char* folder = std::getenv("GALLERY")) savePicture(std::filesystem::path(folder) / (exhibit.name + ".png"));
        EXPECT_TRUE(exhibit.type == BaseUIModule::kNoType || ModuleManager::Instance()->getModule(exhibit.type)) << exhibit.name;
        const int panels = lookOver(LayerManager::PanelLayer(), exhibit.name) + lookOver(LayerManager::TopLayer(), exhibit.name);
        // Each layer counts itself when visible, so two visible layers need four shown nodes
        // between them to get past 5.
        EXPECT_TRUE(panels > 5 || exhibit.type == ModuleId::MainFace) << exhibit.name;
        // Parts of the overlay make way by sliding off the screen.
        if (exhibit.type == ModuleId::MainFace) lookOver(LayerManager::FaceLayer(), exhibit.name, true);
    }
    EXPECT_FALSE(logged("script error"));
}

// As the screens are designed, on a long phone and on a tablet.
INSTANTIATE_TEST_SUITE_P(, GalleryTest, testing::Values(engine::Size(1136, 640), engine::Size(1600, 720), engine::Size(1024, 768)),
                         [](const auto& screen) {
                             // The casts drop the decimals: "1136.000000" has a dot, which a test
                             // name must not contain.
                             return std::to_string(int(screen.param.width)) + "x" + std::to_string(int(screen.param.height));
                         });

} // namespace varn
