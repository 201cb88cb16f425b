// Every exhibit is looked over for what a player would trip over. With GALLERY=folder each leaves its picture.
#include "engine/widget/ScrollView.h"
#include "game/core/layer/ViewSizeManager.h"
#include "tests/support/Pictures.h"
#include "tests/ui/UiTest.h"

namespace varn {

namespace {

class GalleryTest : public test::UiTest {
protected:
    // Counts what is shown below the node.
    static int lookOver(const engine::Node* node, const std::string& path, bool scrolls = false)
    {
        if (!node->isVisible()) return 0;
        const auto* button = dynamic_cast<const engine::Button*>(node);
        const auto* label = dynamic_cast<const engine::Label*>(node);
        EXPECT_TRUE(!button || button->hasClick() || !button->isTouchEnabled()) << path << " does nothing";
        if (label) {
            EXPECT_EQ(label->text().find_first_of("%_"), std::string::npos) << path << " shows a key or a format: " << label->text();
            const float height = label->dimensions().height;
            EXPECT_TRUE(height == 0 || static_cast<float>(label->lineCount()) * label->fontSize() <= height) << path << " is cut";
        }
        const engine::Rect screen({}, ViewSizeManager::Instance()->getDesignSize());
        EXPECT_TRUE(scrolls || !(button || label) || screen.contains(middleOf(node))) << path << " is not on the screen";
        int shown = 1;
        for (const engine::Node* child : node->children())
            shown += lookOver(child, path + "." + child->name(), scrolls || dynamic_cast<const engine::ScrollView*>(node));
        return shown;
    }
};

} // namespace

TEST_F(GalleryTest, EveryExhibitShowsItselfWithoutAFlaw)
{
    for (const gallery::Exhibit& exhibit : gallery::exhibits()) {
        gallery::clear();
        exhibit.show();
        step(static_cast<int>(exhibit.seconds * 60));
        draw(true);
        step();
        test::saveToGallery(exhibit.name);
        draw(false);
        EXPECT_TRUE(exhibit.type == BaseUIModule::kNoType || manager->isModuleShow(exhibit.type)) << exhibit.name;
        EXPECT_GT(lookOver(LayerManager::PanelLayer(), exhibit.name) + lookOver(LayerManager::TopLayer(), exhibit.name), 5) << exhibit.name;
    }
    EXPECT_FALSE(logged("script error"));
}

} // namespace varn
