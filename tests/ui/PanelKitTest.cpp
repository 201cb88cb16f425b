// The small things that all panels share.
#include "engine/node/Sprite.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PanelPart.h"
#include "tests/support/EngineTest.h"

namespace varn {

namespace {

// All but the scroll test hand this label to the kit: "Hello" in letters of 24, 200 by 40, at
// (100, 50). The numbers expected below follow from these.
class PanelKitTest : public test::EngineTest {
protected:
    void SetUp() override
    {
        EngineTest::SetUp();
        label = engine::Label::create("Hello", "font/default.ttf", 24.0f);
        label->setDimensions({200, 40});
        label->setPosition(100, 50);
        scene->addChild(label);
    }

    engine::Label* label = nullptr;
};

} // namespace

TEST_F(PanelKitTest, ALabelIsTypedInto)
{
    // "Hello" and " you all" make 13 characters; the limit of 9 counts the words already there, so
    // "Hello you" is left.
    engine::EditBox* box = placeInputOver(label, {.maxLength = 9});
    step();
    tap(label->position() + engine::Vec2(20, 10));
    ASSERT_TRUE(box->isOpen());
    EXPECT_FALSE(label->isVisible());
    engine::EditBox::type(" you all");
    box->close();
    EXPECT_EQ(label->text(), "Hello you");
    EXPECT_TRUE(label->isVisible());
    EXPECT_EQ(box->text(), "");

    // Without startsEmpty the result would be "Hello youBye".
    box = placeInputOver(label, {.startsEmpty = true});
    step();
    tap(label->position() + engine::Vec2(20, 10));
    engine::EditBox::type("Bye");
    box->close();
    EXPECT_EQ(label->text(), "Bye");

    // One that is as large as its words may have none.
    label->setDimensions({});
    label->setText("");
    EXPECT_EQ(placeInputOver(label, {.leastSize = {240, 75}})->contentSize(), engine::Size(240, 75));
}

TEST_F(PanelKitTest, LongWordsGetSmallerLettersAndShortOnesTheLayouts)
{
    label->setName("txt");
    // Fitting must work through the letter size and leave a scale from the layout alone.
    label->setScale(0.5f);
    const PanelPart part(*scene, scene);
    part.fitted("txt", "Many more words than this place was made for");
    EXPECT_EQ(label->scale(), 0.5f);
    EXPECT_LT(label->letterSize(), 24);
    EXPECT_LE(static_cast<float>(label->lineCount()) * label->letterSize(), 40);
    // The label was shrunk a moment ago, so 24 only comes back if the layout's size is remembered.
    part.fitted("txt", "Few words");
    EXPECT_EQ(label->letterSize(), 24);
}

TEST_F(PanelKitTest, ATextCountsDown)
{
    int ends = 0;
    countDown(label, 500, {.over = [&] { ++ends; }});
    // A second countdown on the same label replaces the first, whose end is then never reported:
    // ends stays at 1.
    countDown(label, 3000, {.over = [&] { ++ends; }});
    std::vector<std::string> shown;
    for (int frame = 0; frame < 300; ++frame) {
        if (shown.empty() || shown.back() != label->text()) shown.push_back(label->text());
        step();
    }
    EXPECT_EQ(shown, (std::vector<std::string>{"00:00:03", "00:00:02", "00:00:01", "00:00:00"}));
    EXPECT_EQ(ends, 1);
}

TEST_F(PanelKitTest, APhotoTakesThePlaceOfThePlaceholder)
{
    struct {
        float imageLocationX = 5, imageLocationY = -5, imageScaleX = 2, imageScaleY = 1;
    } row;
    const engine::Node* photo = placePhoto(label, Placing(row));
    // The offsets are added to the placeholder's position: 100 + 5 and 50 - 5.
    EXPECT_EQ(photo->position(), engine::Vec2(105, 45));
    EXPECT_EQ(photo->scaleX(), 2);
    EXPECT_EQ(photo->parent(), scene);
    EXPECT_FALSE(label->isVisible());
    EXPECT_EQ(placePhoto(nullptr), nullptr);
}

TEST_F(PanelKitTest, LinesStayBelowTheTopAndScrollAsFarAsTheyReach)
{
    // Row i sits at 460 - 40 * i - 202 within the scroll view and reaches 18 up and down. The
    // sixth ends at 40 and fits; the eighth, at -22, ends at -40.
    constexpr float kView = 289, kPlace = -202, kFirst = 460, kStep = 40, kHalf = 18;
    auto* scroll = engine::ScrollView::create();
    scroll->setContentSize({448, kView});
    scroll->setInnerSize({448, kView});
    auto* lines = engine::Node::create();
    scroll->addChild(lines);
    lines->setPositionY(kPlace);
    for (int i = 0; i < 8; ++i) {
        auto *line = engine::Node::create(), *back = engine::Node::create();
        lines->addChild(line);
        line->addChild(back);
        line->setPositionY(kFirst - kStep * static_cast<float>(i));
        line->setVisible(i < 6);
        back->setContentSize({400, 2 * kHalf});
        back->setAnchor({0.5f, 0.5f});
    }
    fitRows(lines);
    EXPECT_EQ(lines->position().y, kPlace);
    EXPECT_EQ(scroll->innerSize().height, kView);

    for (engine::Node* line : lines->children()) line->setVisible(true);
    // All eight need 40 more: the inner height becomes 329 and the rows' parent moves to -162,
    // which keeps their distance from the top at 491. The second call must not add another 40.
    for (int time = 0; time < 2; ++time) fitRows(lines);
    EXPECT_EQ(scroll->innerSize().height - lines->position().y, kView - kPlace);
    EXPECT_EQ(lines->position().y + lines->children().back()->position().y, kHalf);

    scroll->jumpToPercentVertical(60);
    fitRows(lines);
    EXPECT_NEAR(scroll->percentVertical(), 60, 1) << "what is read stays in sight";
}

} // namespace varn
