// Pictures and frame lists from files: one of each in the caches, and what becomes of damaged ones.
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/widget/Controls.h"
#include "game/core/base/Crypto.h"
#include "tests/support/Damage.h"
#include "tests/support/EngineTest.h"
#include "tests/support/Refusals.h"

#include <SDL_image.h>
#include <sanitizer/lsan_interface.h>

#include <thread>

using namespace engine;

namespace {

// Writes small pictures and frame lists into the test's folder and loads them through the texture
// and frame caches, as sprites and widgets do. The tests follow one picture from file to image to
// texture to frame: which names share a texture, what keeps it loaded, when it is read again, and
// what is logged when its bytes are bad. The list names two frames of one sheet, left with an
// offset and right turned, and several tests spoil it by replacing a piece of its text.
const std::string kList =
    "<plist><dict><key>frames</key><dict>"
    "<key>left</key><dict><key>frame</key><string>{{0,0},{16,16}}</string><key>offset</key><string>{1,2}</string><key>sourceSize</key><string>{20,20}</string></dict>"
    "<key>right</key><dict><key>frame</key><string>{{16,0},{16,12}}</string><key>rotated</key><true/></dict>"
    "</dict><key>metadata</key><dict><key>textureFileName</key><string>sheet.png</string></dict></dict></plist>";

class PictureTest : public test::EngineTest {
protected:
    void SetUp() override
    {
        EngineTest::SetUp();
        // One colour throughout, and 32 by 16, so that both frames of the list lie inside it.
        SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 32, 16, 32, SDL_PIXELFORMAT_RGBA32);
        SDL_FillRect(surface, nullptr, SDL_MapRGBA(surface->format, 200, 40, 40, 255));
        // Writing an empty file first gives the path that the picture is then saved to.
        IMG_SavePNG(surface, write("ui/sheet.png", "").c_str());
        // JPG does not keep colours exactly, which is why checks on this picture allow a
        // difference of 6.
        IMG_SaveJPG(surface, write("photo.jpg", "").c_str(), 95);
        SDL_FreeSurface(surface);
        write("ui/list.plist", kList);
    }

    TextureCache& textures = TextureCache::instance();
    FrameCache& frames = FrameCache::instance();
};

} // namespace

TEST_F(PictureTest, ShortNamesAndFullPathsMeetTheSameTexture)
{
    std::vector<std::string> made;
    textures.setCreatedCallback([&](const std::string& path, Texture*) { made.push_back(path); });
    const std::string full = files::fullPath("photo.jpg");
    RefPtr<Image> image;
    // Only the decoding happens on the other thread; the texture is made from the image after the
    // join, back on this one.
    std::thread([&] { image = Image::load(full); }).join();
    Texture* preloaded = textures.add(image, full);
    EXPECT_EQ(textures.add("photo.jpg"), preloaded);
    Texture* asked = textures.add("ui/sheet.png");
    // The path already has its texture, so that one is returned and the image handed in is not
    // used.
    EXPECT_EQ(textures.add(image, files::fullPath("ui/sheet.png")), asked);
    // Two textures for four requests, each reported under the name that was used first.
    EXPECT_EQ(made, (std::vector<std::string>{full, "ui/sheet.png"}));
    // The callback refers to made and must be gone before that list is.
    textures.setCreatedCallback(nullptr);

    // The bytes are those of a PNG, so the answer of isEtc follows the name and not the content.
    write("packed.pkm", files::read("ui/sheet.png"));
    EXPECT_TRUE(Sprite::create("packed.pkm")->isEtc());
    Sprite* photo = Sprite::create("photo.jpg");
    EXPECT_FALSE(photo->isEtc());
    EXPECT_EQ(photo->contentSize(), Size(32, 16));
    scene->addChild(photo);
    step();
    EXPECT_TRUE(shows({4, 4}, {200, 40, 40}, 6));
}

TEST_F(PictureTest, ACountOfOneMeansUnused)
{
    ASSERT_TRUE(frames.addList("ui/list.plist"));
    // Lets the references that loading left behind go, so that the cache alone holds the frames.
    step();
    SpriteFrame* left = frames.get("left");
    const std::function<Node*()> users[] = {
        [] { return Sprite::createWithFrame("left"); }, [] { return ImageView::create("left"); }, [] { return Button::create("left"); }};
    for (const auto& user : users) {
        // Checked at the start of each round, so it also proves that the user before gave its
        // reference back.
        EXPECT_EQ(left->referenceCount(), 1);
        scene->addChild(user());
        step();
        EXPECT_GT(left->referenceCount(), 1);
        scene->removeAllChildren();
        step();
    }
}

TEST_F(PictureTest, WhatWasUnloadedIsLoadedAgainWhenItIsAskedFor)
{
    // Called for names the cache does not hold. In the second round, after the list was removed,
    // it is what brings the frames back.
    frames.setFinder([this](const std::string& name) {
        if (name == "left" || name == "right") frames.addList("ui/list.plist");
    });
    constexpr Vec2 kMiddle(10, 10);
    constexpr Color4B kRed(200, 40, 40);
    const std::function<Node*()> ways[] = {[] { return Sprite::createWithFrame("left"); }, [] { return ImageView::create("left"); }};
    for (const auto& make : ways) {
        Node* shown = make();
        shown->setAnchor({0, 0});
        scene->addChild(shown);
        step();
        EXPECT_TRUE(shows(kMiddle, kRed));

        // What is shown outlives its list.
        frames.removeList("ui/list.plist");
        // The sprite still holds its frame and through it the texture, so neither this nor the
        // removal of the list may take the picture away.
        textures.removeUnused();
        step();
        EXPECT_TRUE(shows(kMiddle, kRed));
        EXPECT_EQ(textures.count(), 1u);

        scene->removeAllChildren();
        step();
        textures.removeUnused();
        EXPECT_EQ(textures.count(), 0u);
        // held only looks and does not ask the finder, which would have loaded the list again.
        EXPECT_EQ(frames.held("right"), nullptr);
    }
    frames.setFinder(nullptr);
}

TEST_F(PictureTest, PixelsOfAFileAreReadAgainWhenTheContextWasLost)
{
    constexpr Vec2 kHere(4.5f, 4.5f);
    constexpr Color4B kRed(200, 40, 40);
    Sprite* photo = Sprite::create("photo.jpg");
    photo->setAnchor({0, 0});
    scene->addChild(photo);
    const auto loseContext = [this] {
        Director::instance().renderer().setContext(true);
        step();
    };
    step();
    loseContext();
    EXPECT_TRUE(shows(kHere, kRed, 6));

    Sprite* sheet = Sprite::create("ui/sheet.png");
    sheet->setAnchor({0, 0});
    scene->addChild(sheet);
    step();
    EXPECT_TRUE(shows(kHere, kRed));
    // Gone only after it was loaded, so the loss of the context is what makes the texture look for
    // its file again.
    std::filesystem::remove(folder / "ui/sheet.png");
    loseContext();
    EXPECT_TRUE(logged("sheet.png is missing"));
    EXPECT_TRUE(shows(kHere, kRed, 6)); // the photo below it
}

TEST_F(PictureTest, BrokenFilesAreLoggedWithNameAndReason)
{
    const std::string png = files::read("ui/sheet.png"), jpg = files::read("photo.jpg");
    // The PNG cases overwrite the header: width stands at byte 16 and height at 20. One asks for a
    // width of 0x100000, the other for 8000 by 8000. The lengths are passed because the bytes
    // contain zeros. In the JPG the height stands 5 bytes after the start of the size marker, and
    // the copy of 30 bytes ends before that marker.
    const struct {
        std::string name, bytes, line;
    } pictures[] = {
        {"empty.png", "", "empty.png is empty"},
        {"text.png", "<html>not found</html>", "text.png cannot be read: it is neither PNG nor JPG"},
        {"cut.png", png.substr(0, 50), "cut.png cannot be read: Error"},
        {"huge.png", std::string(png).replace(16, 4, "\x00\x10\x00\x00", 4), "huge.png cannot be read: it is too large"},
        {"wide.png", std::string(png).replace(16, 8, "\0\0\x1f\x40\0\0\x1f\x40", 8), "wide.png cannot be read: it is too large"},
        {"huge.jpg", std::string(jpg).replace(jpg.find("\xff\xc0") + 5, 2, "\xf0\x01"), "huge.jpg cannot be read: it is too large"},
        {"cut.jpg", jpg.substr(0, 30), "cut.jpg cannot be read: it tells no size"},
    };
    for (const auto& c : pictures) {
        write(c.name, c.bytes);
        EXPECT_EQ(Sprite::create(c.name), nullptr) << c.name;
        EXPECT_TRUE(logged(c.line)) << c.line;
        // A widget is made all the same from a broken picture; the check after the loop wants it
        // to draw nothing.
        scene->addChild(ImageView::create(c.name));
    }
    step();
    EXPECT_TRUE(shows({1, 1}, {0, 0, 0}));

    // Replaces the first match in a copy of the list. The text must occur in it, or replace
    // throws.
    const auto changed = [](const std::string& from, const std::string& to) {
        return std::string(kList).replace(kList.find(from), from.size(), to);
    };
    const struct {
        std::string bytes;
        bool loads;
        std::string line;
    } lists[] = {
        {kList.substr(0, 90), false, "ui/bad.plist cannot be read: XML_ERROR"},
        {"<plist><array/></plist>", false, "ui/bad.plist cannot be read: it holds no dictionary"},
        {changed("frames", "other"), false, "ui/bad.plist is broken: it has no frames"},
        {changed("sheet.png", "gone.png"), false, "ui/bad.plist cannot be used without its sheet ui/gone.png"},
        {changed("{16,0}", "{24,0}"), true, "frame right of ui/bad.plist lies outside its sheet"},
    };
    for (const auto& c : lists) {
        write("ui/bad.plist", c.bytes);
        EXPECT_EQ(frames.addList("ui/bad.plist"), c.loads) << c.line;
        EXPECT_TRUE(logged(c.line)) << c.line;
    }
    // Left by the last case: the frame moved to 24 no longer fits into the width of 32 and is
    // dropped, while its neighbour stays usable.
    EXPECT_EQ(frames.namesOf("ui/bad.plist"), std::vector<std::string>{"left"});
}

TEST_F(PictureTest, ADamagedFileIsReadOnceAndARefusedOneAgain)
{
    const std::string png = files::read("ui/sheet.png");
    write("late.png", png.substr(0, 50));
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Sprite::create("late.png"), nullptr);
    // Three attempts but one line in the log: the failure is remembered while the file stays as it
    // is.
    EXPECT_EQ(std::ranges::count_if(log, [](const std::string& line) { return line.find("late.png") != line.npos; }), 1);
    write("late.png", png);
    {
        // The file is whole by now, but opening it is refused inside this block. Such a failure
        // says nothing about the file and must not be remembered.
        const test::NoMoreFiles refused;
        EXPECT_EQ(Sprite::create("late.png"), nullptr);
    }
    {
        const test::NoMoreMemory refused;
        EXPECT_EQ(Sprite::create("late.png"), nullptr);
    }
    EXPECT_NE(Sprite::create("late.png"), nullptr);

    write("soon.png", png.substr(0, 50));
    // The failure belongs to the bytes that were read. If it were noted for the file as it stands
    // after the log line, the second attempt would be refused as well.
    engine::setLogListener([&](const std::string&) { write("soon.png", png); }); // a download completes it while it is decoded
    EXPECT_EQ(Sprite::create("soon.png"), nullptr);
    EXPECT_NE(Sprite::create("soon.png"), nullptr);
}

TEST_F(PictureTest, OneColourOfAPictureMayStandForNothing)
{
    // Two pixels without opacity of their own; a chunk beside them names the first one's colour.
    const struct {
        const char *kind, *file;
        // The four bytes expected for the second pixel, which must keep its colour and be fully
        // opaque.
        std::vector<uint8_t> second;
    } pictures[] = {
        {"colours",
         "iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAIAAAB7QOjdAAAABnRSTlMACgAUAB7FNin/AAAAD0lEQVR42mPgEpE7oaEBAAPvAVXwOejpAAAAAElFTkSuQmCC",
         {200, 40, 40, 255}},
        {"greys",
         "iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAAAAADRSSBWAAAAAnRSTlMACpZGJCYAAAALSURBVHjaY+A6AQAA3wDT2IXSrgAAAABJRU5ErkJggg==",
         {200, 200, 200, 255}},
        {"a palette",
         "iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAMAAADD/I+4AAAABlBMVEUKFB7IKCjWDkrvAAAAAXRSTlMAQObYZgAAAAtJREFUeNpjYGAEAAAEAAIs3kitAAAAAElFTkSuQmCC",
         {200, 40, 40, 255}},
    };
    for (const auto& c : pictures) {
        const RefPtr<Image> image = Image::decode(varn::Crypto::decodeBase64(c.file), c.kind);
        ASSERT_TRUE(image && image->hasOpacity()) << c.kind;
        // Four bytes a pixel, so index 3 is the opacity of the first one.
        EXPECT_EQ(image->pixels()[3], 0) << c.kind;
        // Compares everything from byte 4 to the end, so surplus pixels would show up too.
        EXPECT_EQ(std::vector<uint8_t>(image->pixels().begin() + 4, image->pixels().end()), c.second) << c.kind;
    }
}

TEST_F(PictureTest, DamagedCopiesAreRefusedOrDrawn)
{
    test::Damage damaged;
    const std::string png = files::read("ui/sheet.png"), jpg = files::read("photo.jpg");
    int read = 0;
    // Debian 13's library loses the pixels of a JPG whose tables are broken: leaks are looked for with the PNG.
    const auto decodeJpg = [&] {
#if __has_feature(address_sanitizer)
        // Covers the decoding of this one JPG and ends with the return; the PNG rounds stay
        // watched.
        const __lsan::ScopedDisabler unwatched;
#endif
        return Image::decode(damaged(jpg), "damaged");
    };
    for (int i = 0; i < 1200; ++i) {
        // Emptied in each round so that a line from an earlier copy cannot answer for this one.
        log.clear();
        if (const RefPtr<Image> image = i % 2 ? Image::decode(damaged(png), "damaged") : decodeJpg()) {
            ++read;
            // At least three bytes for each pixel the image claims. The factors are widened first
            // so that damaged sizes cannot overflow an int.
            ASSERT_GE(image->pixels().size(), static_cast<size_t>(image->width()) * static_cast<size_t>(image->height()) * 3);
        } else {
            ASSERT_TRUE(logged("picture damaged cannot be read"));
        }

        write("ui/damaged.plist", damaged(kList));
        frames.addList("ui/damaged.plist");
        for (const std::string& name : frames.namesOf("ui/damaged.plist")) {
            scene->addChild(Sprite::createWithFrame(name));
            // The sprite just added is the last child, as all have the same z and the newest
            // arrival comes last.
            const Size& size = scene->children().back()->contentSize();
            ASSERT_TRUE(std::isfinite(size.width) && std::isfinite(size.height));
        }
        frames.removeList("ui/damaged.plist");
        if (i % 100 == 0) step();
    }
    // Without these two checks the test would also pass if every copy were refused.
    EXPECT_GT(read, 0);
    EXPECT_GT(scene->childCount(), 0u);
}
