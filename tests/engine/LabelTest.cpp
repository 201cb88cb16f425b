// Texts: their measures without a drawing, their lines and their looks.
#include "engine/files/Files.h"
#include "engine/text/Font.h"
#include "engine/text/Label.h"
#include "engine/text/RichText.h"
#include "tests/support/EngineTest.h"
#include "tests/support/Pictures.h"

#include <algorithm>
#include <cmath>
#include <numeric>

using namespace engine;
using LabelTest = test::EngineTest;

TEST_F(LabelTest, GalleryOfLabels)
{
    // The middle of the next row. Each row lowers it by 1.6 times its font size, so the row after
    // the first one, of size 20, stands at 290 - 32 = 258.
    float y = 290;
    const auto add = [&](const std::string& text, float size, const std::function<void(Label&)>& style) {
        Label* label = Label::create(text, "", size);
        label->setAnchor({0, 0.5f});
        label->setPosition(20, y);
        // The style comes after the position, so it may move the label again, as the one of the
        // huge text does.
        style(*label);
        scene->addChild(label);
        y -= size * 1.6f;
        return label;
    };
    scene->addChild(ColorLayer::create(Color4B(70, 90, 110)), -1);
    add("Plain text, Größe, Привет, 12:34", 20, [](Label&) {});
    add("Outline of two points", 22, [](Label& l) { l.enableOutline({20, 30, 60, 255}, 2); });
    add("Shadow, hard", 22, [](Label& l) { l.enableShadow({0, 0, 0, 255}, {2, -2}); });
    add("Shadow, soft", 22, [](Label& l) { l.enableShadow({0, 0, 0, 255}, {3, -3}, 4); });
    add("Glow", 26, [](Label& l) {
        l.setTextColor({255, 250, 200, 255});
        l.enableGlow({255, 160, 0, 255});
    });
    add("All of them", 26, [](Label& l) {
        l.enableOutline({120, 0, 0, 255}, 1);
        l.enableShadow({0, 0, 0, 200}, {2, -3}, 3);
        l.enableGlow({255, 200, 80, 255});
    });
    Label* box = add("A fixed box wraps its words and keeps them in the middle, line by line", 14, [](Label& l) {
        l.setDimensions({150, 80});
        l.setAlignment(TextAlign::Center, VerticalAlign::Center);
    });
    // Taken out of the column by hand; the rows after it still leave the room that its font size
    // of 14 asked for.
    box->setPosition(310, 80);
    add("HUGE", 120, [](Label& l) {
        l.setPosition(20, 50);
        l.setOpacity(90);
        l.setScale(0.8f);
    });
    step();
    show("labels");
}

// Off stage, hidden and without any drawing.
TEST_F(LabelTest, SizesAreRightAtOnce)
{
    Label* label = Label::create("Hello", "", 20);
    // The label is in no scene and no frame has run, so these measures must come from the font
    // alone. They are the yardstick for the rest of the test.
    const Size small = label->contentSize();
    EXPECT_GT(small.width, 40);
    EXPECT_GT(small.height, 18);
    label->setFontSize(40);
    EXPECT_NEAR(label->contentSize().width, small.width * 2, 0.5f);
    label->setFontSize(20);
    label->setText("Hello Hello");
    EXPECT_GT(label->contentSize().width, small.width * 2);
    label->setText("Hello\nHello");
    // The width is that of the widest line, the height the sum of both.
    EXPECT_EQ(label->contentSize(), Size(small.width, small.height * 2));
    EXPECT_EQ(label->boundingBox().size(), label->contentSize());
    label->enableOutline({0, 0, 0, 255}, 3);
    // An outline of 3 goes round the whole text: 3 on each side make 6 more in width and in
    // height, once and not for each line.
    EXPECT_EQ(label->contentSize(), Size(small.width + 6, small.height * 2 + 6));
    label->setText("");
    // Without letters the two sides of the outline are still counted.
    EXPECT_EQ(label->contentSize().width, 6);
    // A name that leads to no font gives the measures of the default one, but the label goes on
    // telling the name that it was given.
    for (const char* unknown : {"arial", "Verdana", "defaultFont", "font", "../.."}) {
        Label* other = Label::create("Hello", unknown, 20);
        EXPECT_EQ(other->contentSize(), small) << unknown;
        EXPECT_EQ(other->fontName(), unknown);
    }
}

TEST_F(LabelTest, EveryPrefixOfATextCanBeMeasured)
{
    // Characters of one, two, three and four bytes, then two bytes that can begin or stand for
    // nothing in UTF-8.
    const std::string text = "Aé–€𝄞 文字\x80\xff z";
    Font& font = Font::get("", 20);
    float before = 0;
    // Goes byte by byte, so many prefixes end in the middle of a character. Such a torn end may
    // not make the text narrower than the prefix before it.
    for (size_t length = 0; length <= text.size(); ++length) {
        const float width = font.width(std::string_view(text).substr(0, length));
        EXPECT_GE(width, before);
        before = width;
    }
    // Eight characters up to the stray bytes, then a space and the z. The stray bytes are not
    // counted, and they are gone after decoding and encoding again.
    EXPECT_EQ(utf8Length(text), 10u);
    EXPECT_EQ(encodeUtf8(decodeUtf8(text)), "Aé–€𝄞 文字 z");
}

TEST_F(LabelTest, NamesOfAllScriptsCanBeRead)
{
    Font& font = Font::get("", 40);
    // What the font shows for a character it lacks. A character of the names below with this same
    // box would be one that nobody can read.
    const Rect box = font.glyph(U'\u0378').box; // a character that does not exist
    for (const char32_t c : std::u32string(U"城の한אب😀🔥")) EXPECT_NE(font.glyph(c).box, box) << encodeUtf8({&c, 1});
    // A joiner, a mark that turns the direction and a variation selector: they steer their
    // neighbours and take no room themselves.
    for (const char32_t c : std::u32string(U"\u200d\u202e\ufe0f")) EXPECT_EQ(font.advance(c), 0);

    // An emoji keeps its colours, whatever the text's is; its shape has no outline or shadow.
    scene->addChild(ColorLayer::create(Color4B(40, 50, 60)), -1);
    Label* square = Label::create("🟥", "", 100);
    square->setTextColor({0, 0, 255, 255});
    // Shifted by 60, the shadow of a square about 100 wide would reach from about 250 to 350, so
    // the point at 330 looked at below would turn green if there were one.
    square->enableShadow({0, 255, 0, 255}, {60, 0});
    square->setPosition(240, 240);
    scene->addChild(square);
    Label* names = Label::create("城市の王 한국어 Ann 😀🔥👍\nשלום 123 (אב) مرحبا بكم", "", 30);
    names->enableOutline({0, 0, 0, 255}, 2);
    names->setPosition(240, 80);
    scene->addChild(names);
    step();
    show("scripts");
    // The middle of the square: red, though the text colour set above is blue.
    const Color4B seen = colorAt(240, 240);
    EXPECT_TRUE(seen.r > 180 && seen.g < 100 && seen.b < 100) << testing::PrintToString(seen);
    EXPECT_TRUE(shows({330, 240}, {40, 50, 60}));
}

// Their pictures are in the drawing context alone, and only as many as the window shows.
TEST_F(LabelTest, LettersAreDrawnWhenTheyAreSeen)
{
    // 27,647 characters, far more than the window has room for at size 40.
    std::u32string text;
    for (char32_t c = 0x3400; c < 0x9fff; ++c) text += c;
    Label* all = Label::create(encodeUtf8(text), "", 40);
    all->setDimensions({kWidth, 0});
    all->setAnchor({0, 1});
    // With its top left corner in that of the window the label shows its first lines; the rest
    // hangs below the lower edge.
    all->setPosition(0, kHeight);
    scene->addChild(all);
    // Looks at every second point in both directions, 38,400 in all, and counts the bright ones as
    // a measure of how much text is there.
    const auto letters = [this] {
        int seen = 0;
        for (int x = 0; x < 480; x += 2)
            for (int y = 0; y < 320; y += 2) seen += colorAt(static_cast<float>(x), static_cast<float>(y)).r > 128;
        return seen;
    };
    step();
    const unsigned generation = Font::generation();
    const int first = letters();
    EXPECT_GT(first, 1000);
    // The top now lies as high as the text is tall, so its lower edge meets that of the window and
    // the last lines are seen. They need other letters than the first ones, yet the generation may
    // not change.
    all->setPosition(0, all->contentSize().height);
    step();
    EXPECT_GT(letters(), 1000);
    EXPECT_EQ(Font::generation(), generation);

    all->setPosition(0, kHeight);
    // Back at the first lines, the letters must come out point for point as many as before the
    // context was set.
    Director::instance().renderer().setContext(true);
    step();
    EXPECT_EQ(letters(), first);
}

// Where the caret stands before each character, as the order of these places from the left.
TEST_F(LabelTest, LettersStandInTheDirectionInWhichTheyAreRead)
{
    // The texts are kept as whole characters, since characterPosition counts characters and not
    // bytes.
    const struct {
        std::u32string text;
        std::vector<size_t> fromLeft;
    } cases[] = {
        {U"abc", {0, 1, 2}},
        {U"אבג", {2, 1, 0}},
        {U"a אב c", {0, 1, 3, 2, 4, 5}},
        {U"אב 12", {3, 4, 2, 1, 0}},
        {U"\u202eabc א", {0, 1, 2, 3, 4, 5}}, // a name does not turn what follows it
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(encodeUtf8(c.text));
        Label* label = Label::create(encodeUtf8(c.text), "", 20);
        std::vector<size_t> order(c.text.size());
        std::iota(order.begin(), order.end(), 0);
        // Two places can share one x: in "a אב c" the caret before א stands at the right end of
        // the word, where the next space begins. A stable sort leaves such a pair in the order of
        // the text, so 2 comes before 4.
        std::stable_sort(order.begin(), order.end(),
                         [&](size_t a, size_t b) { return label->characterPosition(a).x < label->characterPosition(b).x; });
        EXPECT_EQ(order, c.fromLeft);
    }
    Label* hebrew = Label::create("אבג", "", 20);
    // Place 3 is the one after the last letter. Read from the right, the text ends at the left
    // edge and begins at its full width.
    EXPECT_EQ(hebrew->characterPosition(3).x, 0);
    EXPECT_NEAR(hebrew->characterPosition(0).x, hebrew->contentSize().width, 0.01f);
    // Letters that are joined are narrower, and stay in one line.
    Label* arabic = Label::create("بببب", "", 20);
    const float width = arabic->contentSize().width;
    // Four single letters would be 4 widths; joined they must stay below 3.6.
    EXPECT_LT(width, 3.6f * Label::create("ب", "", 20)->contentSize().width);
    arabic->setText("بببب بب");
    // One more than the first word needs: that word fits, the second does not. Place 4 is the
    // space, which stays on the upper line, and place 5 begins the lower one; y grows upwards.
    arabic->setDimensions({width + 1, 0});
    EXPECT_EQ(arabic->lineCount(), 2);
    EXPECT_GT(arabic->characterPosition(4).y, arabic->characterPosition(5).y);
}

TEST_F(LabelTest, BreaksLinesBetweenWords)
{
    struct Case {
        const char* text;
        float width;
        // The character with which each line begins; there are as many lines as entries.
        std::vector<size_t> starts;
    };
    // Widths are given in letters of the font itself, so the cases do not hang on its real
    // measures. At 8 letters two words of three fit with their space, a third would need more than
    // 9, and so the second line begins at character 8.
    const float em = Font::get("", 20).width("m");
    // clang-format off
    const Case cases[] = {
        {"mmm mmm mmm", 8 * em, {0, 8}},
        {"mmm mmm mmm", 3.1f * em, {0, 4, 8}},
        {"mmmmmmm mm", 3.1f * em, {0, 3, 6, 8}},       // a word that is too long is cut
        {"mm    mm", 2.5f * em, {0, 6}},               // spaces hang over
        {"m\n\nm", 5 * em, {0, 2, 3}},
        {"文字文字文字", 3.2f * Font::get("", 20).width("文"), {0, 3}},
    };
    // clang-format on
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        Label* label = Label::create(c.text, "", 20);
        label->setDimensions({c.width, 0});
        EXPECT_EQ(static_cast<size_t>(label->lineCount()), c.starts.size());
        const float height = Font::get("", 20).lineHeight();
        for (size_t i = 0; i < c.starts.size(); ++i) {
            // The caret stands at the lower edge of its line, counted from the bottom of the
            // label: of three lines the first is at two line heights, the last at 0.
            const Vec2 at = label->characterPosition(c.starts[i]);
            EXPECT_NEAR(at.x, 0, 0.01f);
            EXPECT_NEAR(at.y, label->contentSize().height - height * static_cast<float>(i + 1), 0.01f);
        }
    }
}

TEST_F(LabelTest, ADamagedFontIsLoggedAndReplaced)
{
    // Taken with the default font, which has to step in for the damaged one.
    const Size expected = Label::create("Hello", "", 20)->contentSize();
    write("font/broken.ttf", "this is no font");
    EXPECT_EQ(Label::create("Hello", "font/broken.ttf", 20)->contentSize(), expected);
    EXPECT_TRUE(logged("font/broken.ttf"));

    // Bytes changed and cut off at random: whatever can be read of it is drawn.
    const std::string good = files::read(Font::kDefaultPath);
    ASSERT_GT(good.size(), 1000u);
    // A fixed seed gives the same damage in each run, so a round that fails can be repeated.
    srand48(3);
    for (int i = 0; i < 60; ++i) {
        // Each fifth round also cuts the file off at a random length; the others keep it whole and
        // have only their bytes changed.
        std::string bytes = good.substr(0, i % 5 == 0 ? static_cast<size_t>(lrand48()) % good.size() : good.size());
        // The tables' places stand at the start, their contents everywhere.
        for (int n = 0; n < 200; ++n)
            bytes[static_cast<size_t>(lrand48()) % (n < 2 ? std::min<size_t>(bytes.size(), 400) : bytes.size())] =
                static_cast<char>(lrand48());
        // Each round has a name of its own, so a font kept under an earlier name cannot stand in
        // for the new bytes.
        const std::string name = "font/damaged" + std::to_string(i) + ".ttf";
        write(name, bytes);
        Label* label = Label::create("Hamburg 123 äöü", name, 20);
        label->enableOutline({0, 0, 0, 255}, 2);
        label->enableGlow({255, 0, 0, 255});
        scene->addChild(label);
        EXPECT_TRUE(std::isfinite(label->contentSize().width));
        // Measuring alone would not do: the frame draws the letters too, with their outline and
        // glow.
        step();
        scene->removeAllChildren();
    }
}

TEST_F(LabelTest, GalleryOfRichText)
{
    scene->addChild(ColorLayer::create(Color4B(40, 50, 60)), -1);
    test::addRounded("coin.png", 22, 22, 11, {250, 200, 60, 255});
    // The same five elements go into both texts, so these differ only in how they are laid out.
    const auto fill = [](RichText& text) {
        text.push(RichElement::makeText(0, {255, 255, 255}, 255, "Upgrade the ", "", 20));
        text.push(RichElement::makeText(1, {255, 210, 80}, 255, "headquarters", "", 20));
        text.push(RichElement::makeText(2, {255, 255, 255}, 255, " to level 5 and win ", "", 20));
        RichElement coin;
        coin.kind = RichElement::Kind::Image;
        coin.text = "coin.png";
        text.push(coin);
        text.push(RichElement::makeText(3, {120, 230, 120}, 160, " 2,500 gold", "", 26));
    };
    RichText* line = RichText::create();
    fill(*line);
    line->setPosition(240, 280);
    line->setScale(0.75f);
    scene->addChild(line);
    const Size whole = line->contentSize(); // before any drawing
    EXPECT_GT(whole.width, 400);
    EXPECT_LT(whole.height, 40);

    RichText* box = RichText::create();
    // The size set next is kept and the elements are wrapped into it; the other text takes its
    // size from its elements instead.
    box->setFitsContent(false);
    box->setContentSize({220, 120});
    fill(*box);
    box->setPosition(240, 150);
    scene->addChild(box);
    EXPECT_EQ(box->contentSize(), Size(220, 120));
    // Four of the elements are texts. They need more than 400 in one line, so in a width of 220 at
    // least one of them is broken into several labels.
    ASSERT_GE(box->runs().size(), 5u);
    for (Label* run : box->runs()) {
        run->enableOutline({0, 0, 0, 255}, 1);
        // The outline of 1 makes a run 2 wider, so the limit lies a little above the 220 of the
        // box.
        EXPECT_LE(run->position().x + run->contentSize().width, 224);
    }
    step();
    show("richtext");
    // The top of a run less the ascent of its font. The first run has size 20 and the last 26, so
    // only their baselines can agree, not their edges.
    const auto baselineOf = [](const Label* run) { return run->boundingBox().maxY() - Font::get("", run->fontSize()).ascent(); };
    EXPECT_NEAR(baselineOf(line->runs().front()), baselineOf(line->runs().back()), 0.01f);

    // A script without spaces fills the line that it finds begun.
    box->clearElements();
    box->push(RichElement::makeText(0, {}, 255, "Mail: ", "", 20));
    // Thirty characters at size 20 are far wider than 220 and must be broken, but the first piece
    // belongs beside the word before it.
    box->push(RichElement::makeText(1, {}, 255, encodeUtf8(std::u32string(30, U'\u57ce')), "", 20));
    EXPECT_EQ(box->runs()[1]->position().y, box->runs()[0]->position().y);

    line->clearElements();
    EXPECT_EQ(line->contentSize(), Size());
    line->push(RichElement::makeText(0, {}, 255, "ok", "", 20));
    const Size word = Label::create("ok", "", 20)->contentSize();
    EXPECT_EQ(line->contentSize(), word);
    // The first break ends the line of the first "ok", the second leaves an empty line, and the
    // new word stands on the third. The empty line counts with its full height.
    line->push(RichElement::makeText(1, {}, 255, "\n\nok", "", 20));
    EXPECT_EQ(line->contentSize(), Size(word.width, 3 * word.height));
}
