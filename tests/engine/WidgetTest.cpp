// Buttons, pictures, check boxes, sliders, bars and films: how they look and what they tell.
#include "engine/widget/Controls.h"
#include "engine/widget/ScrollView.h"
#include "engine/widget/VideoPlayer.h"
#include "tests/support/EngineTest.h"
#include "tests/support/Pictures.h"

#include <cmath>

using namespace engine;

namespace {

// Puts widgets on a plain background, works them with simulated fingers and reads single pixels
// and callbacks to see what they did. The pictures are generated in flat colours before each test,
// so one pixel tells which of them is shown, and the background's 60, 70, 80 means that nothing is
// drawn there. Changes are drawn by step(), which therefore comes between a change and a look at
// the screen. Callbacks add to a local counter, text or list, which also shows their order and
// whether one came too often.
class WidgetTest : public test::EngineTest {
protected:
    void SetUp() override
    {
        // The base comes first, as the scene used in the next line is its work.
        EngineTest::SetUp();
        scene->addChild(ColorLayer::create(Color4B(60, 70, 80)), -1);
        test::addRounded("normal.png", 30, 30, 10, {70, 150, 230, 255});
        test::addRounded("pressed.png", 30, 30, 10, {40, 100, 170, 255});
        test::addRounded("disabled.png", 30, 30, 10, {130, 130, 130, 255});
        test::addRounded("trough.png", 24, 16, 8, {30, 34, 40, 255});
        test::addRounded("fill.png", 24, 16, 8, {110, 210, 90, 255});
        test::addRounded("ball.png", 26, 26, 13, {240, 240, 240, 255});
        test::addRounded("tick.png", 16, 16, 8, {110, 210, 90, 255});
        // As wide as its bar in BarsTakeAnyPercent, where one percent is one pixel.
        test::addPlain("half.png", 100, 10, {255, 0, 0, 255});
    }

    // Returns the widget with its own type, so that a caller can go on setting it up in the same
    // expression.
    template <class T>
    T* put(T* widget, float x, float y)
    {
        widget->setPosition(x, y);
        scene->addChild(widget);
        return widget;
    }

    Button* button(const std::string& title, float x, float y)
    {
        Button* one = Button::create("normal.png", "pressed.png", "disabled.png");
        // The 30 x 30 pictures are stretched to this size around the position, so a button at 240,
        // 160 reaches from 180 to 300 and from 138 to 182.
        one->setContentSize({120, 44});
        one->setTitle(title);
        return put(one, x, y);
    }
};

} // namespace

TEST_F(WidgetTest, Gallery)
{
    button("Normal", 80, 280);
    button("Pressed", 220, 280);
    // Not lifted again, so that the button is still held down when the picture is taken.
    press({220, 280});
    button("Disabled", 360, 280)->setBright(false);
    Button* plain = put(Button::create("normal.png"), 450, 280);
    plain->setSliced(false);

    for (int i = 0; i < 2; ++i) {
        CheckBox* box = put(CheckBox::create(), 40 + 50 * static_cast<float>(i), 220);
        box->loadTextures("trough.png", "tick.png");
        box->setContentSize({30, 30});
        box->setSelected(i == 1);
    }
    for (int i = 0; i < 3; ++i) {
        const float y = 180 - 30 * static_cast<float>(i);
        // Gives 15, 55 and 95, so slider and bar are seen nearly empty, half full and nearly full.
        const float percent = 15 + 40 * static_cast<float>(i);
        Slider* slider = put(Slider::create(), 110, y);
        slider->loadTextures("trough.png", "fill.png", "ball.png");
        slider->setContentSize({180, 16});
        slider->setPercent(static_cast<int>(percent));
        LoadingBar* bar = put(LoadingBar::create(), 330, y);
        bar->setSliced(i > 0);
        bar->loadTexture("fill.png");
        bar->setContentSize({220, 16});
        bar->setDirection(i == 2 ? LoadingBar::Direction::Right : LoadingBar::Direction::Left);
        bar->setPercent(percent);
    }
    TextField* field = put(TextField::create(), 120, 60);
    field->setContentSize({200, 30});
    field->setPlaceholder("type here");
    ImageView* image = put(ImageView::create("normal.png"), 330, 60);
    image->setSliced(true);
    image->setContentSize({200, 50});
    step();
    show("widgets");
}

TEST_F(WidgetTest, ButtonsShowTheirState)
{
    constexpr Color4B kNormal{70, 150, 230}, kPressed{40, 100, 170}, kDisabled{130, 130, 130};
    int clicks = 0;
    Button* one = button("", 240, 160);
    one->onClick([&](Widget*) { ++clicks; });
    // Draws a frame first, then looks at a point ten above the middle, which the button covers at
    // rest and when it has grown.
    const auto looks = [&](const Color4B& color) {
        step();
        return shows({240, 170}, color);
    };
    EXPECT_TRUE(looks(kNormal));
    press({240, 160});
    EXPECT_TRUE(looks(kPressed));
    EXPECT_TRUE(shows({240 + 64, 160}, Color4B(24, 60, 102), 60)); // grown by a tenth
    lift({240, 160});
    EXPECT_EQ(clicks, 1);

    one->setEnabled(false); // no click, the look stays
    EXPECT_TRUE(looks(kNormal));
    tap({240, 160});
    EXPECT_EQ(clicks, 1);
    // Brightness and touch are separate: the grey button below still counts its tap.
    one->setBright(false); // the look only
    one->setEnabled(true);
    EXPECT_TRUE(looks(kDisabled));
    tap({240, 160});
    EXPECT_EQ(clicks, 2);
    one->loadTextureDisabled("");
    // The button is still not bright here, but without a picture for that state it falls back to
    // the normal one.
    EXPECT_TRUE(looks(kNormal));
    one->setHighlighted(true); // as helpers do when they take the grey look off
    one->setBright(true);
    EXPECT_TRUE(looks(kNormal));
    one->loadTextureNormal("");
    EXPECT_TRUE(looks({60, 70, 80}));
    // The size belongs to the widget and outlasts its picture.
    EXPECT_EQ(one->contentSize(), Size(120, 44));

    one->loadTextureNormal("normal.png");
    one->setColor({0, 255, 0});
    // The colour is multiplied in: of 70, 150, 230 the factors 0, 1, 0 leave the green 150.
    EXPECT_TRUE(looks({0, 150, 0}));
    one->loadTextureNormal("");

    // What is put out of sight under the finger is not meant any more.
    press({240, 160});
    one->setVisible(false);
    lift({240, 160});
    one->setVisible(true);
    // Showing the button again does not bring the click back, as its press was given up when it
    // was hidden.
    EXPECT_EQ(clicks, 2);

    // Binding again replaces, and whoever shows a frame holds it.
    one->onClick([&](Widget*) { clicks += 10; });
    tap({240, 160});
    // 2 + 10; with the first callback still bound it would be 13.
    EXPECT_EQ(clicks, 12);
    SpriteFrame* frame = FrameCache::instance().get("normal.png");
    step();
    // The button has given up its normal picture, so one holder is left; setting the picture again
    // must add another.
    EXPECT_EQ(frame->referenceCount(), 1);
    one->loadTextureNormal("normal.png");
    EXPECT_GT(frame->referenceCount(), 1);
}

TEST_F(WidgetTest, ChecksAndSlidersTellOfChanges)
{
    std::string heard;
    CheckBox* box = put(CheckBox::create(), 100, 100);
    box->loadTextures("normal.png", "tick.png");
    box->onChange([&](CheckBox*, bool selected) { heard += selected ? "on " : "off "; });
    // Both callbacks write into the same text, which shows that the change is told before the
    // click and that the click already finds the new state.
    box->onClick([&](Widget*) { heard += box->isSelected() ? "click-on " : "click-off "; });
    tap({100, 100});
    tap({100, 100});
    // A change by code is not told: the text below ends with the second tap.
    box->setSelected(true);
    EXPECT_EQ(heard, "on click-on off click-off ");

    heard.clear();
    Slider* slider = put(Slider::create(), 240, 200);
    slider->loadTextures("trough.png", "fill.png", "ball.png");
    slider->setContentSize({200, 16});
    slider->onChange([&](Slider* s) { heard += std::to_string(s->percent()) + " "; });
    slider->setPercent(500);
    // Limited to 100, and silent too, since the text heard below starts with the first drag.
    EXPECT_EQ(slider->percent(), 100);
    // The bar reaches from 140 to 340, and at 100 percent the ball of 26 is centred on its end, so
    // 345 is still on the ball.
    press({345, 205}); // the ball stands out of the bar
    // (290 - 140) / 200 is 75 percent. The next drag gives 75.1, still 75 as a whole number, so it
    // is not told again; -50 is held at 0, and a place that is no number changes nothing.
    drag({290, 205});
    drag({290.2f, 205});
    drag({-50, 205});
    drag({NAN, INFINITY});
    lift({0, 0});
    EXPECT_EQ(heard, "75 0 ");
    slider->setTouchEnabled(false);
    tap({240, 200});
    // With touch on, a tap in the middle would have made it 50.
    EXPECT_EQ(slider->percent(), 0);
}

TEST_F(WidgetTest, BarsTakeAnyPercent)
{
    LoadingBar* bar = put(LoadingBar::create(), 100, 100);
    bar->loadTexture("half.png");
    bar->setContentSize({100, 10});
    struct Case {
        float percent, kept;
    };
    for (const Case& c : {Case{40, 40}, {-3, 0}, {0, 0}, {NAN, 0}, {INFINITY, 100}, {-INFINITY, 0}, {250, 100}}) {
        bar->setPercent(c.percent);
        EXPECT_EQ(bar->percent(), c.kept);
        step();
        // The bar starts at 50, so its filling ends at 50 + percent. Two pixels beyond that must
        // be background and two before it red: at 40 percent these are 92 and 88. At 0 the second
        // point lies left of the bar.
        EXPECT_TRUE(shows({52 + c.kept, 100}, {60, 70, 80}));
        EXPECT_TRUE(shows({48 + c.kept, 100}, c.kept > 0 ? Color4B(255, 0, 0) : Color4B(60, 70, 80)));
    }
    // Percent and direction must survive a new picture. From the right, 30 percent fill 120 to
    // 150, so 115 is empty and 130 is blue.
    bar->setPercent(30);
    bar->setDirection(LoadingBar::Direction::Right);
    bar->loadTexture("normal.png");
    EXPECT_EQ(bar->percent(), 30);
    step();
    EXPECT_TRUE(shows({115, 100}, {60, 70, 80}));
    EXPECT_TRUE(shows({130, 100}, {70, 150, 230}));
}

// Trimmed and turned frames of an atlas look like whole ones, also when a bar shows a part of them.
TEST_F(WidgetTest, AtlasFramesKeepTheirPlace)
{
    // 20 x 10, left half red and right half green, trimmed from 40 x 20 and turned clockwise in the sheet.
    Texture* sheet = picture(10, 20, [](int, int y) { return y < 10 ? Color4B(255, 0, 0) : Color4B(0, 255, 0); });
    // The offset counts from middle to middle: 20 + 5 = 25 and 10 - 5 = 5, around which 20 x 10
    // give the place named below.
    FrameCache::instance().add(SpriteFrame::create(sheet, {0, 0, 20, 10}, true, {5, -5}, {40, 20}), "trimmed.png");
    // Takes points in the untrimmed 40 x 20 picture and carries them to the scene around the
    // widget's middle. At scale 2 and x = 160, the point 16, 5 lands on 152, 150. The last
    // argument is where the bar's filling ends, in the picture's own measure.
    const auto check = [&](float x, float scale, float shown) {
        // The picture lies from 15 to 35 and from 0 to 10.
        const auto at = [&](float px, float py) { return Vec2(x + (px - 20) * scale, 160 + (py - 10) * scale); };
        EXPECT_TRUE(shows(at(16, 5), {255, 0, 0}));
        EXPECT_TRUE(shows(at(24, 5), {255, 0, 0}));
        EXPECT_TRUE(shows(at(26, 5), shown > 26 ? Color4B(0, 255, 0) : Color4B(60, 70, 80)));
        EXPECT_TRUE(shows(at(34, 5), shown > 34 ? Color4B(0, 255, 0) : Color4B(60, 70, 80)));
        // What was trimmed away must stay empty, left of 15 and above 10.
        EXPECT_TRUE(shows(at(13, 5), {60, 70, 80}));
        EXPECT_TRUE(shows(at(25, 12), {60, 70, 80}));
    };
    put(ImageView::create("trimmed.png"), 60, 160);
    put(ImageView::create("trimmed.png"), 160, 160)->setContentSize({80, 40});
    LoadingBar* bar = put(LoadingBar::create(), 260, 160);
    bar->loadTexture("trimmed.png");
    // Counted over the whole 40 this ends at 25, just where green begins. Counted over the trimmed
    // 20 it would end at 27.5, and the green at 26 would show.
    bar->setPercent(62.5f);
    // No percent is set: a new bar is full.
    LoadingBar* full = put(LoadingBar::create(), 360, 160);
    full->loadTexture("trimmed.png");
    step();
    show("trimmed");
    check(60, 1, 40);
    check(160, 2, 40);
    check(260, 1, 25);
    check(360, 1, 40);
}

TEST_F(WidgetTest, CopiesAreDeep)
{
    int clicks = 0;
    Button* model = button("Group", 100, 100);
    model->onClick([&](Widget*) { ++clicks; });
    model->setTag(1);
    CheckBox* box = CheckBox::create();
    box->loadTextures("trough.png", "tick.png");
    box->setSelected(true);
    Slider* slider = Slider::create();
    slider->loadTextures("trough.png", "fill.png", "ball.png");
    slider->setPercent(60);
    ScrollView* view = ScrollView::create();
    view->setContentSize({50, 50});
    view->setInnerSize({50, 200});
    view->addChild(box, 0, "box");
    model->addChild(view, 3, "view");
    model->addChild(slider, 2, "slider");

    // The copy comes back as a general type; the cast relies on clone() making the same kind of
    // widget as its model.
    auto* copy = static_cast<Button*>(model->clone());
    copy->setTitle("Other");
    copy->setPosition(300, 100);
    scene->addChild(copy);
    EXPECT_EQ(model->title(), "Group");
    EXPECT_EQ(copy->contentSize(), model->contentSize());
    auto* innerView = dynamic_cast<ScrollView*>(copy->childByName("view"));
    ASSERT_NE(innerView, nullptr);
    EXPECT_EQ(innerView->innerSize(), Size(50, 200));
    auto* innerBox = dynamic_cast<CheckBox*>(innerView->childByName("box"));
    ASSERT_NE(innerBox, nullptr);
    EXPECT_TRUE(innerBox->isSelected());
    // A box shared between the two trees would be unchecked in the model as well.
    innerBox->setSelected(false);
    EXPECT_TRUE(box->isSelected());
    EXPECT_EQ(dynamic_cast<Slider*>(copy->childByName("slider"))->percent(), 60);
    // Near the right end of the copy, which reaches from 240 to 360. The counter goes up because
    // the callback was copied too.
    tap({345, 100});
    EXPECT_EQ(clicks, 1);
    step();
    show("copies");
}

TEST_F(WidgetTest, AFilmReportsItsEndOnce)
{
    std::vector<int> events;
    // Half a second, while each step(60) below lasts a whole one: a pause that did not hold would
    // let the film end too early.
    VideoPlayer::setLength(0.5f);
    VideoPlayer* film = put(VideoPlayer::create(), 240, 160);
    film->setContentSize({480, 320});
    film->setFile("video/missing.mp4");
    film->onEvent([&](VideoPlayer*, VideoPlayer::Event event) { events.push_back(static_cast<int>(event)); });
    film->onClick([&](Widget*) { film->stop(); });
    film->play();
    film->pause();
    step(60);
    film->resume();
    step(60);
    // Play, pause, resume, end: resuming tells the same number as playing, and the end comes once
    // although time goes on.
    EXPECT_EQ(events, (std::vector{0, 1, 0, 3}));
    film->stop();
    film->play();
    // The film covers the whole scene, so this click stops it. The stop after it tells nothing, as
    // it has already stopped, and no end follows in the second after that.
    tap({10, 10});
    film->stop();
    step(60);
    EXPECT_EQ(events, (std::vector{0, 1, 0, 3, 0, 2}));
}
