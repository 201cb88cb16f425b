/*
 * Tries the static DisplayUtil helpers on a small layout that is written to disk, loaded and hung
 * in the scene anew for each test. Nodes are reached by dotted paths from root; a test calls a
 * helper, lets frames pass where a timer, touch or timeline is involved, and then looks at the
 * nodes. The caches and managers behind some helpers are not passed to them: the test makes them
 * as locals first, and they are gone when it ends.
 */
#include "game/core/node/DisplayUtil.h"

#include "engine/files/Files.h"
#include "engine/layout/Layout.h"
#include "engine/script/Binder.h"
#include "engine/script/ScriptEngine.h"
#include "engine/text/RichText.h"
#include "game/core/app/ResManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/CsbCache.h"
#include "game/core/node/CustomShaderManager.h"
#include "tests/support/EngineTest.h"

using namespace engine;
using varn::DisplayUtil;

namespace {

// The only track moves a along x by one for each frame, from 0 at frame 0 to 30 at frame 30, so a
// position tells the frame. The part named out covers frames 10 to 20.
constexpr const char* kLayout = R"({"root": {"kind": "node", "name": "root", "children": [
    {"kind": "node", "name": "a", "children": [
        {"kind": "text", "name": "txt", "text": "old"},
        {"kind": "widget", "name": "area", "x": 100, "y": 100, "w": 50, "h": 50, "touch": true},
        {"kind": "bar", "name": "bar"}]}]},
    "timeline": {"length": 30, "animations": {"out": [10, 20]}, "tracks": [{"node": "a", "property": "x", "keys": [[0, 0], [30, 30]]}]}})";

class DisplayUtilTest : public test::EngineTest {
protected:
    void SetUp() override
    {
        EngineTest::SetUp();
        write("panel.csb", kLayout);
        root = LayoutLoader::load("panel.csb");
        // A fatal failure in SetUp makes gtest skip the body, so the tests may use root without
        // asking for null.
        ASSERT_NE(root, nullptr);
        scene->addChild(root);
    }
    Node* at(const char* path) { return DisplayUtil::GetChildByName(root, path); }

    Node* root = nullptr;
};

} // namespace

// Empty parts of a path are skipped, so a..txt means a.txt, but a path of nothing but dots finds
// no node, not the root. The typed find also gives null for a node of another kind.
TEST_F(DisplayUtilTest, FindsNodesByTheirPath)
{
    ASSERT_NE(at("a.txt"), nullptr);
    for (const char* path : {"a..txt", ".a.txt."}) EXPECT_EQ(at(path), at("a.txt")) << path;
    for (const char* path : {"", ".", "...", "a.none", "none.txt"}) EXPECT_EQ(at(path), nullptr) << path;
    EXPECT_EQ(DisplayUtil::GetChildByName(nullptr, "a"), nullptr);
    EXPECT_EQ(DisplayUtil::find<Button>(root, "a.txt"), nullptr);
}

// Adding a child to the parent it already has keeps its timers; moving it to another parent takes
// it off the first one and drops them.
TEST_F(DisplayUtilTest, MovesNodesWhole)
{
    Node* first = Node::create();
    Node* second = Node::create();
    Node* child = Node::create();
    scene->addChild(first);
    scene->addChild(second);
    DisplayUtil::AddChild(first, child);
    child->schedule([](float) {}, "timer");
    DisplayUtil::AddChild(first, child);
    EXPECT_TRUE(child->isScheduled("timer"));
    DisplayUtil::AddChild(second, child, 4);
    EXPECT_EQ(child->parent(), second);
    EXPECT_EQ(first->childCount(), 0u);
    EXPECT_EQ(child->localZ(), 4);
    EXPECT_FALSE(child->isScheduled("timer"));

    DisplayUtil::setToTop(first);
    DisplayUtil::setToTop(second);
    EXPECT_GT(second->localZ(), first->localZ());
}

// A second listener on the same widget takes the place of the first, so first stays at 0.
TEST_F(DisplayUtilTest, HearsClicksOnce)
{
    int first = 0, second = 0;
    bool tapped = false;
    DisplayUtil::AddClickEventListener(root, "a.area", [&](Widget*) { ++first; });
    DisplayUtil::AddClickEventListener(root, "a.area", [&](Widget* sender) {
        ++second;
        tapped = DisplayUtil::ClickCheck(sender, 8);
    });
    const Vec2 place = at("a.area")->toWorld({10, 10});
    step();
    tap(place);
    EXPECT_TRUE(first == 0 && second == 1 && tapped);
    press(place);
    // 8.5 is just beyond the limit of 8 but still inside the area, 50 wide: the click arrives and
    // second becomes 2, while ClickCheck turns it down.
    drag(place + Vec2(8.5f, 0));
    lift(place + Vec2(8.5f, 0));
    EXPECT_TRUE(second == 2 && !tapped);
    EXPECT_FALSE(DisplayUtil::ClickCheck(root, 8));
    EXPECT_TRUE(DisplayUtil::CheckWorldPointOnNode(at("a.area")->toWorld({50, 50}), at("a.area")));
    EXPECT_FALSE(DisplayUtil::CheckWorldPointOnNode(at("a.area")->toWorld({50.5f, 50}), at("a.area")));
}

TEST_F(DisplayUtilTest, ScriptsUseTheSameHelpers)
{
    ScriptEngine* scripts = ScriptEngine::instance();
    ScriptEngine::setCurrent(scripts);
    for (const char* module : {"engine", "varnutils"}) registerScriptModule(scripts->state(), module);
    scripts->stack()->pushObject(root);
    lua_setglobal(scripts->state(), "root");
    // The path none finds nothing, and setting a text on that result must not stop the script. The
    // click then joins new, false from hitTest and true from ClickCheck to newfalsetrue.
    scripts->execute(
        "local display = varn.DisplayUtil "
        "display:SetTextString(root, 'a.txt', 'new') "
        "display:SetTextString(display:GetChildByName(root, 'none'), 'no') "
        "display:AddClickEventListener(root, 'a.area', function(sender) "
        "  hit = HitDetectHelper:hitTest(sender, {x = 5, y = 5}) "
        "  display:SetTextString(root, 'a.txt', display:getTextFieldText(root, 'a.txt') .. tostring(hit) .. tostring(display:ClickCheck(sender, 8))) "
        "end)");
    step();
    tap(at("a.area")->toWorld({10, 10}));
    EXPECT_EQ(DisplayUtil::find<Label>(root, "a.txt")->text(), "newfalsetrue");
    // The listener holds a Lua function, so it is cleared while the script engine still exists.
    DisplayUtil::AddClickEventListener(root, "a.area", nullptr);
    ScriptEngine::destroy();
}

// Two blinks of red and white take four steps of 0.1 s. The old text stays until the fourth step,
// which brings the new one together with the last white.
TEST_F(DisplayUtilTest, BlinksAndShowsTheFinalText)
{
    const Color3B red{255, 0, 0};
    const Color3B white;
    auto* text = DisplayUtil::find<Label>(root, "a.txt");
    step();
    DisplayUtil::SetTextColorBlink(root, "a.txt", "new", red, 0.1f, 2);
    for (const Color3B& color : {red, white, red, white}) {
        EXPECT_EQ(text->text(), "old");
        step(1, 0.1f);
        EXPECT_EQ(text->color(), color);
    }
    EXPECT_EQ(text->text(), "new");
    step(3, 0.1f);
    EXPECT_EQ(text->color(), white);
    DisplayUtil::SetTextColorBlink(root, "a.txt", "at once", red, 0.1f, 0);
    step(2, 0.1f);
    EXPECT_EQ(text->text(), "at once");
}

TEST_F(DisplayUtilTest, TheBarEndsAtItsTarget)
{
    auto* bar = DisplayUtil::find<LoadingBar>(root, "a.bar");
    // steps is 40 for each second, cut down to a whole number: 0.5 s gives 20 and 0.33 s gives 13.
    // It is 0 where the bar is already at its target or has no time.
    const struct {
        float from, to, seconds;
        int steps;
    } cases[] = {{20, 80, 0.5f, 20},  {0, 15, 0.35f, 14}, {0, 55, 0.35f, 14}, {0, 95, 0.3f, 12},
                 {90, 10, 0.33f, 13}, {40, 40, 1, 0},     {0, 70, 0, 0}};
    for (const auto& c : cases) {
        DisplayUtil::SetLoadingBarValue(bar, c.from);
        DisplayUtil::SetLoadingBarValueAnim(root, "a.bar", c.to, c.seconds);
        step(c.steps / 2);
        EXPECT_TRUE(c.steps == 0 || (std::min(c.from, c.to) < bar->percent() && bar->percent() < std::max(c.from, c.to))) << c.to;
        step(c.steps - c.steps / 2 + 2);
        EXPECT_EQ(bar->percent(), c.to) << c.from << " to " << c.to << " in " << c.seconds;
        EXPECT_FALSE(bar->isScheduled("LoadingBar"));
    }
    // The call with 0 seconds must also stop the run to 100 that is under way, or the next frames
    // would move the bar off 5.
    DisplayUtil::SetLoadingBarValueAnim(root, "a.bar", 100, 1);
    DisplayUtil::SetLoadingBarValueAnim(root, "a.bar", 5, 0);
    step(3);
    EXPECT_EQ(bar->percent(), 5);
}

// A colour tag after text colours the piece before it, back to the previous tag; at the very start
// it colours what follows. So in abc[FF0000]def abc turns red and def stays white. Six characters
// in brackets that are no hex digits stay as text, [x] alone yields no piece, and [-] ends a piece
// without giving it a colour.
TEST_F(DisplayUtilTest, ColoursRichText)
{
    struct Piece {
        std::string text;
        Color3B color;
        bool operator==(const Piece&) const = default;
    };
    const Color3B white, red{255, 0, 0}, green{0, 255, 0}, yellow{255, 255, 0};
    const struct {
        const char* text;
        std::vector<Piece> pieces;
    } cases[] = {
        {"abc", {{"abc", white}}},
        {"[FF0000]abc", {{"abc", red}}},
        {"abc[FF0000]def", {{"abc", red}, {"def", white}}},
        {"[GGGGGG]x", {{"[GGGGGG]x", white}}},
        {"[x]", {}},
        {"abc[-]", {{"abc", white}}},
        {"[00ff00]ready[-]", {{"ready", green}}},
        {"Level [-][10][FFFF00] unlocked", {{"Level ", white}, {"[10]", yellow}, {" unlocked", white}}},
    };
    auto* rich = RichText::create();
    scene->addChild(rich);
    for (const auto& c : cases) {
        // The same object takes all cases, so each call must drop the pieces of the one before.
        DisplayUtil::ParseRichText(rich, c.text, "", 20);
        rich->formatNow();
        std::vector<Piece> pieces;
        for (Label* run : rich->runs())
            pieces.push_back(
                {run->text(), run->color() == white ? Color3B{run->textColor().r, run->textColor().g, run->textColor().b} : run->color()});
        EXPECT_EQ(pieces, c.pieces) << c.text;
    }
}

TEST_F(DisplayUtilTest, ScrollsByDirection)
{
    const varn::ViewSizeManager size;
    auto* view = ScrollView::create();
    view->setName("view");
    view->setContentSize({100, 100});
    // The content is as wide as the view, so only y can move, within 500 - 100 = 400; the x of the
    // targets below, 568 and 50, has no effect.
    view->setInnerSize({100, 500});
    root->addChild(view);
    DisplayUtil::SetScrollViewPos(root, "view", {568, 520}, true);
    EXPECT_EQ(view->innerPosition(), Vec2(0, -200));
    DisplayUtil::ScrollToPos(root, "view", {50, 100}, 0.2f, false);
    step(20);
    EXPECT_EQ(view->innerPosition(), Vec2(0, -100));
}

TEST_F(DisplayUtilTest, PlaysTimelines)
{
    int ends = 0;
    DisplayUtil::PlayNodeAnimationByNameWithCallback(root, "out", false, [&] { ++ends; });
    // Five frames into out, which begins at 10, give 15. Ten more would give 25, but the part ends
    // at 20 and calls back once.
    step(5);
    EXPECT_FLOAT_EQ(at("a")->position().x, 15);
    step(10);
    EXPECT_FLOAT_EQ(at("a")->position().x, 20);
    EXPECT_EQ(ends, 1);
    // Null keeps the callback of the call before: it is called again at the end of the whole
    // timeline, so ends becomes 2.
    DisplayUtil::PlayNodeAnimationWithCallback(root, false, nullptr);
    step(31);
    EXPECT_EQ(ends, 2);
    DisplayUtil::PauseNodeAnimation(root, 7);
    EXPECT_FLOAT_EQ(at("a")->position().x, 7);
    DisplayUtil::PlayNodeAnimation(root, "a.txt", true); // has no timeline
}

TEST_F(DisplayUtilTest, BuildsLayoutsFromMemoryTheSecondTime)
{
    varn::CsbCache cache;
    ASSERT_NE(DisplayUtil::CsbnodeByName("panel.csb"), nullptr);
    const std::string path = files::fullPath("panel.csb");
    // With the file gone, only the copy in memory can supply the layout; once that is removed too,
    // the result is null.
    std::filesystem::remove(path);
    EXPECT_NE(DisplayUtil::CsbnodeByName("panel.csb"), nullptr);
    EXPECT_EQ(DisplayUtil::GetCSNode("panel.csb")->contentSize(), Size(80, 40));
    cache.removeCsb("panel.csb");
    EXPECT_EQ(DisplayUtil::CsbnodeByName("panel.csb"), nullptr);

    write("empty.csb", "");
    cache.addCsb("empty.csb");
    EXPECT_TRUE(logged("[CsbCache addCsb fild->getData is null!<empty.csb>]"));
    write("panel.csb", kLayout);
    cache.addCsb(path);
    EXPECT_TRUE(cache.isCsbCached("panel.csb"));
    EXPECT_EQ(cache.getCsb("panel.csb"), kLayout);
}

TEST_F(DisplayUtilTest, GreysPictures)
{
    varn::CustomShaderManager shaders;
    shaders.init();
    EXPECT_EQ(shaders.getShader(static_cast<varn::ECustomShader>(3)), nullptr);
    auto* sprite = Sprite::create(picture(40, 40, {200, 0, 0, 255}));
    sprite->setName("sprite");
    sprite->setPosition(200, 100);
    scene->addChild(sprite);
    for (const bool etc : {false, true}) {
        sprite->texture()->setEtc(etc);
        DisplayUtil::SetSpriteShaderGray(scene, "sprite");
        step();
        // Red 200 alone becomes 60 in all three channels, a weight of 0.3. The result must be the
        // same for both values given to setEtc.
        EXPECT_TRUE(shows({200, 100}, {60, 60, 60, 255}));
        DisplayUtil::SetSpriteShaderNormal(scene, "sprite");
        step();
        EXPECT_TRUE(shows({200, 100}, {200, 0, 0, 255}));
    }
}

TEST_F(DisplayUtilTest, LoadsTheAtlasOfAMissingFrame)
{
    const auto list = [](const char* frame) {
        return std::string(R"(<plist version="1.0"><dict><key>frames</key><dict><key>)") + frame + R"(</key><dict>
            <key>frame</key><string>{{0,0},{2,2}}</string><key>offset</key><string>{0,0}</string><key>rotated</key><false/>
            <key>sourceSize</key><string>{2,2}</string></dict></dict><key>metadata</key><dict><key>format</key><integer>2</integer></dict></dict></plist>)";
    };
    Image::fromPixels(2, 2, std::vector<uint8_t>(16, 255))->savePng((folder / "sheet.png").string());
    write("sheet.plist", list("frame.png"));
    write("other.plist", list("frame.png"));
    write("bare.plist", list("bare.png"));
    varn::ResManager resources;
    // gone.plist has no file and other.plist is named twice; neither may disturb the rest.
    // frame.png stands in two lists, and sheet.plist is the one given.
    resources.initFrameCacheData({{"gone.plist", 1}, {"other.plist", 2}, {"sheet.plist", 1}, {"other.plist", 1}, {"bare.plist", 1}});
    EXPECT_EQ(resources.getPlistPath("frame.png"), "sheet.plist");

    std::vector<std::string> unused;
    resources.getUnusedPlist(unused);
    EXPECT_TRUE(unused.empty());
    EXPECT_FALSE(DisplayUtil::IsImageExist("none.png") || DisplayUtil::IsImageExist("bare.png"));
    // Another sheet with the same frame takes it along when it goes.
    EXPECT_TRUE(DisplayUtil::IsImageExist("frame.png"));
    FrameCache::instance().addList("other.plist", "sheet.png");
    FrameCache::instance().removeList("other.plist");
    Sprite* sprite = Sprite::create(picture(8, 8, {0, 0, 0, 255}));
    // A frame that cannot be found leaves the sprite as it was. frame.png has to be fetched anew,
    // as it went with other.plist.
    DisplayUtil::SetSpriteImg(sprite, "none.png");
    EXPECT_EQ(sprite->contentSize(), Size(8, 8));
    DisplayUtil::SetSpriteImg(sprite, "frame.png");
    EXPECT_EQ(sprite->contentSize(), Size(2, 2));
    step(); // releases the sprite, and with it the frame
    resources.getUnusedPlist(unused);
    std::sort(unused.begin(), unused.end());
    EXPECT_EQ(unused, (std::vector<std::string>{"other.plist", "sheet.plist"}));
}
