// Pictures on bones.
#include "engine/files/Files.h"
#include "engine/node/Skeleton.h"
#include "tests/support/Damage.h"
#include "tests/support/EngineTest.h"

using namespace engine;

namespace {

constexpr Color4B kRed(255, 0, 0), kGreen(0, 255, 0), kBlue(0, 0, 255), kBlack(0, 0, 0);

// A crane: an arm of 80 and a forearm of 80 with a lamp at its tip. The arm is drawn over what hangs on it.
const std::string kCrane = R"({
    "bones": [{"name": "arm"}, {"name": "forearm", "parent": "arm", "x": 80, "rotation": -90}],
    "slots": [{"name": "upper", "bone": "forearm", "image": "green", "x": 40},
              {"name": "lower", "bone": "arm", "image": "red", "x": 40},
              {"name": "lamp", "bone": "forearm", "image": "blue", "x": 70, "additive": true}],
    "timeline": {"animations": {"lift": [0, 60], "dark": [61, 61]}, "tracks": [
        {"node": "arm", "property": "rotation", "keys": [[0, 0], [60, -90]]},
        {"node": "lamp", "property": "image", "keys": [[0, "blue"], [60, ""]]},
        {"node": "forearm", "property": "opacity", "keys": [[60, 255], [61, 128]]},
        {"node": "nobody", "property": "x", "keys": [[0, 1]]}]}})";

const std::string kAtlas =
    "<plist><dict><key>frames</key><dict>"
    "<key>red</key><dict><key>frame</key><string>{{0,2},{80,20}}</string></dict>"
    "<key>green</key><dict><key>frame</key><string>{{0,26},{80,20}}</string></dict>"
    "<key>blue</key><dict><key>frame</key><string>{{0,50},{20,20}}</string></dict></dict></dict></plist>";

class SkeletonTest : public test::EngineTest {
protected:
    void SetUp() override
    {
        EngineTest::SetUp();
        write("crane.json", kCrane);
        write("crane.atlas", kAtlas);
        std::vector<uint8_t> sheet;
        for (int i = 0; i < 80 * 72; ++i) {
            const Color4B c = i / 80 < 24 ? kRed : i / 80 < 48 ? kGreen : kBlue;
            sheet.insert(sheet.end(), {c.r, c.g, c.b, c.a});
        }
        Image::fromPixels(80, 72, sheet)->savePng(folder / "crane.png");
    }

    Skeleton* add(const Vec2& position)
    {
        Skeleton* crane = Skeleton::create("crane");
        crane->setPosition(position);
        scene->addChild(crane);
        return crane;
    }
};

} // namespace

TEST_F(SkeletonTest, GalleryOfPoses)
{
    add({20, 60});
    Skeleton* looped = add({220, 60});
    Skeleton* once = add({430, 60});
    EXPECT_FALSE(once->setAnimation(0, "fly", false));
    ASSERT_TRUE(once->setAnimation(0, "lift", false));
    ASSERT_TRUE(looped->setAnimation(0, "lift", true));
    step(90);
    show("skeleton");
    EXPECT_EQ(FrameCache::instance().get("red"), nullptr);

    // At rest: the arm to the right, the forearm up.
    EXPECT_TRUE(shows({50, 60}, kRed));
    EXPECT_TRUE(shows({95, 65}, kRed));
    EXPECT_TRUE(shows({100, 100}, kGreen));
    EXPECT_TRUE(shows({100, 130}, {0, 255, 255}));
    // Half way through its second turn.
    const Vec2 along = Vec2(1, 1).normalized(), elbow = Vec2(220, 60) + along * 80;
    EXPECT_TRUE(shows(Vec2(220, 60) + along * 40, kRed));
    EXPECT_TRUE(shows(elbow + Vec2(-along.x, along.y) * 70, {0, 255, 255}));
    EXPECT_TRUE(shows({270, 60}, kBlack));
    // Staying on its last pose, where the lamp is out.
    EXPECT_TRUE(shows({430, 100}, kRed));
    EXPECT_TRUE(shows({360, 140}, kGreen));

    once->setAnimation(0, "dark", true);
    once->setOpacity(128);
    step(2);
    EXPECT_TRUE(shows({430, 100}, {128, 0, 0}));
    EXPECT_TRUE(shows({360, 140}, {0, 64, 0}));
}

TEST_F(SkeletonTest, MissingAndDamagedFilesShowNothing)
{
    const struct {
        const char* file;
        std::string bytes;
        const char* line;
    } cases[] = {
        {"crane.json", "", nullptr},
        {"crane.atlas", "", nullptr},
        {"crane.json", kCrane.substr(0, 60), "skeleton crane.json is broken: "},
        {"crane.json", std::string(1'000'000, '['), "skeleton crane.json is broken: "},
        {"crane.atlas", kAtlas.substr(0, 60), "crane.atlas cannot be read: "},
    };
    for (const auto& c : cases) {
        write("crane.json", kCrane);
        write("crane.atlas", kAtlas);
        write(c.file, c.bytes);
        log.clear();
        EXPECT_FALSE(add({20, 60})->setAnimation(0, "lift", true));
        step();
        EXPECT_TRUE(shows({50, 60}, kBlack));
        EXPECT_TRUE(c.line ? logged(c.line) : log.empty()) << c.file;
    }

    test::Damage damaged;
    write("crane.atlas", kAtlas);
    int playing = 0;
    for (int i = 0; i < 1000; ++i) {
        write("crane.json", damaged(kCrane));
        playing += add({20, 60})->setAnimation(0, "lift", true);
        if (i % 100 == 99) step(2, 0.7f);
    }
    EXPECT_GT(playing, 0);
}
