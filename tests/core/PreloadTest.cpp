// Images that wait for the first screen: decoded beside the main thread, handed over one a frame.
#include "game/core/app/PreloadManager.h"

#include "engine/files/Files.h"
#include "engine/layout/Layout.h"
#include "engine/node/Sprite.h"
#include "engine/script/ScriptEngine.h"
#include "engine/widget/Controls.h"
#include "game/config/ConfDeviceSwitch.h"
#include "game/config/ConfPlistInfo.h"
#include "game/config/ServerConfig.h"
#include "game/core/app/Game.h"
#include "game/core/app/PreloadView.h"
#include "game/core/config/GameConfig.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/PlayerCacheModel.h"
#include "tests/support/EngineTest.h"
#include "tests/support/GameTest.h"
#include "tests/support/Refusals.h"

#include <thread>

using namespace engine;
using namespace varn;

namespace {

// Gives each test three small atlases and an empty table of images. A test lists rows, has the
// resource manager read them with initConfig(), and then drives the preloader frame by frame.
class PreloadTest : public test::EngineTest {
protected:
    void SetUp() override
    {
        EngineTest::SetUp();
        for (const char* name : {"a", "b", "c"}) {
            // 2 * 2 pixels of four bytes each make the 16 bytes.
            Image::fromPixels(2, 2, std::vector<uint8_t>(16, 255))->savePng((folder / (std::string(name) + ".png")).string());
            // Each atlas holds a single frame named after it, such as frame_a.png, so has() can
            // tell which atlas was loaded.
            write(
                std::string(name) + ".plist",
                std::string(R"(<plist version="1.0"><dict><key>frames</key><dict><key>frame_)") + name +
                    R"(.png</key><dict><key>frame</key><string>{{0,0},{2,2}}</string><key>offset</key><string>{0,0}</string><key>rotated</key><false/>
                  <key>sourceSize</key><string>{2,2}</string></dict></dict><key>metadata</key><dict><key>format</key><integer>2</integer></dict></dict></plist>)");
        }
        config.device = "Android";
        config.deviceType = "OLD";
    }
    void TearDown() override
    {
        // The tables are static and outlive the fixture. Rows left in them would be loaded by the
        // next test.
        ConfPlistInfo::m_rows.clear();
        ConfDeviceSwitch::m_rows.clear();
        EngineTest::TearDown();
    }
    // Adds or overwrites the row of this number, with loading and caching both switched on.
    void list(int32_t sn, const std::string& path, int32_t type)
    {
        ConfPlistInfo& row = ConfPlistInfo::m_rows[sn];
        row.sn = sn;
        row.path = path;
        row.type = type;
        row.isLoad = true;
        row.isCache = true;
    }
    // Frames that the preloading took, or -1.
    int finish(int frames = 20000)
    {
        // Bounded, so that a preloading that never ends fails the test instead of hanging it.
        for (int i = 0; i < frames; ++i) {
            if (preloader.getEnterResStatus() == EPreloadStatus::Finished) return i;
            const size_t before = TextureCache::instance().count();
            preloader.process(1 / 60.0f);
            // One call may add at most one texture. This is what spreads the cost of uploading
            // over the frames.
            EXPECT_LE(TextureCache::instance().count(), before + 1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1)); // the worker's clock is the system's
        }
        return -1;
    }
    bool has(const char* frame) const { return FrameCache::instance().held(frame) != nullptr; }

    // Members go in reverse order, so the preloader, declared last, is destroyed before the
    // managers and settings declared above it.
    Game game;
    GameConfig config;
    ServerConfig server;
    PlayerCacheModel player;
    ResManager resources;
    PreloadManager preloader;
};

} // namespace

TEST_F(PreloadTest, LoadsWhatIsThere)
{
    // Three kinds of damage: broken has a picture that cannot be decoded, bare has a list without
    // a picture, and missing has neither. None of them may keep the preloading from its end.
    write("broken.plist", "");
    write("broken.png", "no picture");
    write("bare.plist", "");
    list(1, "b.png", 1);
    list(2, "a.png", 1);
    list(3, "broken.png", 1);
    list(4, "bare.png", 1);
    list(5, "missing.png", 1);
    list(6, "c.png", 2);
    player.insert("earlier.plist");
    server.setSwitch("force_cache_retain", "true");
    resources.initConfig();
    // initConfig() takes over all six rows, even those whose files are damaged or absent, and not
    // in the order of their numbers: a.plist comes first although b.png is row 1.
    ASSERT_EQ(resources.enterGameList().size(), 6u);
    EXPECT_EQ(resources.enterGameList().front().name, "a.plist");
    EXPECT_EQ(resources.getPlistPath("frame_b.png"), "b.plist");

    preloader.gameResInit();
    EXPECT_NE(finish(), -1);
    // c.png is listed with type 2 and stays out here, although it is in the list.
    EXPECT_TRUE(has("frame_a.png") && has("frame_b.png") && !has("frame_c.png"));
    EXPECT_TRUE(preloader.isFileLoaded(files::fullPath("a.png")));
    step();
    std::vector<std::string> unused;
    resources.getUnusedPlist(unused);
    // Sorted because the order of the result is not part of what is promised here.
    std::sort(unused.begin(), unused.end());
    // The atlases a and b are not reported, although nothing shows their frames. In the next test,
    // where force_cache_retain is not set, b.plist is reported in the same situation.
    EXPECT_EQ(unused, (std::vector<std::string>{"bare.plist", "broken.plist"})); // they hold no frames

    // The category that was asked for last comes first.
    for (const int32_t category : {6, 7, 7}) preloader.loadCategoryRes(category);
    // Asking only queues a category; the work is done in process().
    EXPECT_EQ(preloader.getCategoryResStatus(7), EPreloadStatus::Requested);
    for (int i = 0; i < 20000 && preloader.getCategoryResStatus(7) != EPreloadStatus::Finished; ++i) {
        preloader.process(0);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(preloader.getCategoryResStatus(7), EPreloadStatus::Finished);
    // Category 6 was asked for first but still waits when 7 is done. 8 was never asked for and has
    // no status.
    EXPECT_EQ(preloader.getCategoryResStatus(6), EPreloadStatus::Requested);
    EXPECT_EQ(preloader.getCategoryResStatus(8), EPreloadStatus::None);
}

TEST_F(PreloadTest, WeakDevicesLoadOnlyWhatTheTableSays)
{
    ConfDeviceSwitch& device = ConfDeviceSwitch::m_rows[1];
    // The table has small letters where the device reports Android and OLD, so the match must not
    // depend on case.
    device.platform = "android";
    device.model = "old";
    list(1, "b.png", 1);
    list(2, "c.png", 2);
    resources.initConfig();
    // Both rows are in the list whatever their type; the type only decides later what gets loaded.
    ASSERT_EQ(resources.enterGameList().size(), 2u);
    EXPECT_EQ(resources.enterGameList()[1].type, 2);
    preloader.gameResInit();
    EXPECT_NE(finish(), -1);
    EXPECT_TRUE(has("frame_b.png"));

    // An atlas is unused while it is loaded and nothing shows a frame of it.
    step();
    // Holding the reference stands for a sprite that shows the frame. The atlas counts as used as
    // long as it is held, and as unused as soon as it is let go.
    RefPtr<SpriteFrame> shown = FrameCache::instance().get("frame_b.png");
    std::vector<std::string> unused;
    resources.getUnusedPlist(unused);
    EXPECT_TRUE(unused.empty());
    shown = nullptr;
    resources.getUnusedPlist(unused);
    EXPECT_EQ(unused, std::vector<std::string>{"b.plist"});
}

TEST_F(PreloadTest, LoadsWithoutAThreadToo)
{
    // Has to be a named object, because the refusal lasts as long as it does. The preloader then
    // has to do the decoding without a worker.
    const test::NoMoreThreads refused;
    list(1, "a.png", 1);
    list(2, "b.png", 1);
    resources.initConfig();
    preloader.gameResInit();
    EXPECT_NE(finish(), -1);
    EXPECT_TRUE(has("frame_a.png") && has("frame_b.png"));
}

TEST_F(PreloadTest, NothingToLoadEndsAtOnce)
{
    // With no rows the status is Finished as soon as gameResInit() returns, without any call of
    // process(). Otherwise the first screen would wait for nothing.
    preloader.gameResInit();
    EXPECT_EQ(preloader.getEnterResStatus(), EPreloadStatus::Finished);
}

TEST_F(PreloadTest, EndsInTheMiddleOfALoad)
{
    // 2000 * 2000 pixels of four bytes make 16,000,000, large enough that decoding is likely still
    // going on when the test ends.
    Image::fromPixels(2000, 2000, std::vector<uint8_t>(16'000'000, 99))->savePng((folder / "a.png").string());
    list(1, "a.png", 1);
    resources.initConfig();
    preloader.gameResInit();
    // Nothing is checked after this. The test passes if the preloader can be destroyed with a load
    // under way.
    preloader.process(0);
}

TEST_F(PreloadTest, TheBarFollowsTheTime)
{
    // The smallest layout that has the names the view looks up: the background, the text, and the
    // bar inside its holder.
    write("csd/login/loading.csb", R"({"root": {"kind": "node", "name": "root", "children": [
        {"kind": "node", "name": "bg"}, {"kind": "text", "name": "txt_info", "text": ""},
        {"kind": "node", "name": "loadBar", "children": [{"kind": "bar", "name": "load_bar"}]}]}})");
    PreloadView* view = PreloadView::create();
    ASSERT_NE(view, nullptr);
    scene->addChild(view);
    Node* layout = view->children().front();
    // The view moves the background to the middle of the screen by itself.
    EXPECT_EQ(DisplayUtil::GetChildByName(layout, "bg")->position(), Vec2(kWidth / 2, kHeight / 2));
    // The doubled sign prints a single percent sign after the number, as in 50%.
    view->reset(2, "%d%%");
    // The dot separates levels: load_bar is looked for inside loadBar.
    const auto* bar = DisplayUtil::find<LoadingBar>(layout, "loadBar.load_bar");
    step(6, 0.25f);
    EXPECT_EQ(bar->percent(), 50);
    EXPECT_EQ(DisplayUtil::find<Label>(layout, "txt_info")->text(), "50%");
    // No image is loaded in this test, so time alone moves the bar. More steps must bring it to
    // exactly 100 and not beyond.
    step(8, 0.25f);
    EXPECT_EQ(bar->percent(), 100);
}

using PreloadGameTest = test::GameTest;

TEST_F(PreloadGameTest, TheFirstScreenWaitsForItsImages)
{
    ASSERT_TRUE(launch());
    // The table is replaced after the launch but before the game reaches Started, so that the
    // preloading reads this one row.
    ScriptEngine::current()->execute(
        "TemplateData.ConfPlistInfo = {size = 1, {sn = 1, path = 'atlas/ui.png', type = 1, isLoad = true, isCache = true}}");
    const std::string sheet = files::fullPath("atlas/ui.png");
    // Without this check an empty path would be compared below, and a missing sheet would be hard
    // to tell from a failed load.
    ASSERT_FALSE(sheet.empty());
    ASSERT_TRUE(stepUntil([] { return Game::Instance()->stage() == Game::Started; }, 600));
    // Reaching Started has to mean that the images are already there, both the picture and its
    // list of frames.
    EXPECT_EQ(PreloadManager::Instance()->getGameDatasStatus(), EPreloadStatus::Finished);
    EXPECT_TRUE(PreloadManager::Instance()->isFileLoaded(sheet));
    EXPECT_TRUE(FrameCache::instance().isListLoaded("atlas/ui.plist"));
}
