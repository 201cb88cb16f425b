// The design area on windows of several shapes, the root layers, and the way out of the game.
#include "engine/files/Files.h"
#include "engine/platform/Window.h"
#include "engine/script/ScriptTypes.h"
#include "game/core/app/Game.h"
#include "game/core/app/MsgStoreManager.h"
#include "tests/support/WatchedScreens.h"
#include "game/core/base/ByteArray.h"
#include "game/core/config/GameConfig.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "tests/support/EngineTest.h"
#include "tests/support/GameTest.h"
#include "tests/support/WatchedStage.h"

#include <battle.pb.h>

using namespace varn;

using ViewSizeTest = test::EngineTest;

// Each round puts a new window into the director, lets setView derive the design area from it, and
// then uses the same figures to check the policy, the drawn corners and the node helpers.
TEST_F(ViewSizeTest, FollowsTheWindowsShape)
{
    using engine::ResolutionPolicy;
    // The design area starts from 1136x640 and grows along one side when the window has another
    // shape. At 2048x1536 the width stays 1136 and the height becomes 1136 * 1536 / 2048 = 852; at
    // 2400x1080 the height stays 640 and the width becomes 640 * 2400 / 1080 = 1422.2. 1920x1080
    // is so close to 1136:640 that the picture is stretched to fit exactly.
    const struct {
        engine::Size window;
        engine::Size design;
        ResolutionPolicy policy;
        // Half of what the design area has beyond 1136x640: (852 - 640) / 2 = 106 and (1422.2 -
        // 1136) / 2 = 143.1.
        engine::Vec2 moved;
    } cases[] = {
        {{1920, 1080}, {1136, 640}, ResolutionPolicy::ExactFit, {0, 0}},
        {{2048, 1536}, {1136, 852}, ResolutionPolicy::ShowAll, {0, 106}},
        {{2400, 1080}, {1422.2f, 640}, ResolutionPolicy::ShowAll, {143.1f, 0}},
    };
    // The layer is larger than each design area in the table, so a corner pixel that is not red
    // means that part of the window was left undrawn.
    scene->addChild(engine::ColorLayer::create(engine::Color4B(255, 0, 0), engine::Size(3000, 3000)));
    for (const auto& each : cases) {
        // release() gives up the unique pointer, so the director is handed a raw one. The window
        // is fetched again in each round because the one before has been replaced.
        engine::Director::instance().setWindow(engine::Window::create("test", {{}, each.window}).release());
        engine::Window& window = *engine::Director::instance().window();
        ViewSizeManager sizes;
        sizes.setView();
        EXPECT_NEAR(sizes.designWidth, each.design.width, 0.1f);
        EXPECT_NEAR(sizes.designHeight, each.design.height, 0.1f);
        EXPECT_FLOAT_EQ(sizes.halfDesignHeight, sizes.designHeight / 2);
        EXPECT_EQ(window.policy(), each.policy);
        EXPECT_EQ(window.designSize(), sizes.getDesignSize());
        step();
        const std::vector<uint8_t> pixels = window.readPixels();
        EXPECT_EQ(pixels.front(), 255) << "the upper left corner is drawn";
        // A pixel takes four bytes, so size - 4 is the first byte of the last pixel, its red part.
        EXPECT_EQ(pixels[pixels.size() - 4], 255) << "the lower right corner is drawn";

        engine::Node* node = engine::Node::create();
        ViewSizeManager::onResizeWindow(node);
        EXPECT_NEAR(node->position().x, each.moved.x, 0.1f);
        EXPECT_NEAR(node->position().y, each.moved.y, 0.1f);
        ViewSizeManager::DoLayout(node);
        // A null node has to be accepted and passed over.
        ViewSizeManager::DoLayout(nullptr);
        EXPECT_EQ(node->contentSize(), sizes.getDesignSize());
        // The position is given in percent of the design area, so (50, 50) has to come out as its
        // middle, whatever the window's shape.
        engine::Vec2 middle(50, 50);
        sizes.conertToAbsolutePosition(middle);
        EXPECT_EQ(middle, engine::Vec2(sizes.halfDesignWidth, sizes.halfDesignHeight));
    }
}

using LayersTest = test::GameTest;

// The dialog is replaced by a hook that counts the questions and keeps both answers, so that the
// test decides when a question is answered and with what.
TEST_F(LayersTest, TheBackKeyAsksOnceAndTheGameEnds)
{
    ASSERT_TRUE(launch());
    // The layers are looked up only after the frames have brought the game to Started.
    ASSERT_TRUE(stepUntil([] { return Game::Instance()->stage() == Game::Started; }));
    LayerManager& layers = *LayerManager::Instance();
    EXPECT_EQ(LayerManager::TopLayer()->localZ(), 70);
    EXPECT_EQ(layers.getGuideLayer()->localZ(), 80);

    int asked = 0;
    Screens::Callback yes, no;
    test::WatchedScreens screens;
    // Neither callback is called here. The question stays open, which is what lets the next press
    // of the back key meet an unanswered one.
    screens.onShowTipAskModule =
        [&](Screens::Text, Screens::Text, Screens::Text, Screens::Text, Screens::Text, Screens::Callback onYes, Screens::Callback onNo) {
            ++asked;
            yes = std::move(onYes);
            no = std::move(onNo);
        };
    // With no question open there is nothing to show again, so the count stays 0. After onBack has
    // asked, a second onBack adds nothing, while onBackShow puts the open question once more and
    // makes it 2.
    layers.onBackShow();
    EXPECT_EQ(asked, 0);
    layers.onBack();
    layers.onBack();
    EXPECT_EQ(asked, 1);
    layers.onBackShow();
    EXPECT_EQ(asked, 2);
    // Answering no closes the question, so the next onBack may ask again.
    no();
    layers.onBack();
    EXPECT_EQ(asked, 3);
    // The third question must be closed too. Left open, it would by itself keep the count at 3
    // below, and that check would say nothing about the channel.
    no();

    // These platforms have a dialog of their own.
    GameConfig::Instance()->sdkChannelId = "3";
    // The earlier listener is taken off before the new one is set. The two literals join without a
    // separator, which Lua reads as two statements.
    engine::ScriptEngine::current()->execute(
        "varn.ScriptEventManager:Instance():removeEventName('onBack')"
        "varn.ScriptEventManager:Instance():setEventName('onBack', function() print('scripts heard the back key') end)");
    // On this channel the key goes to the scripts, and the game's own dialog stays out of it.
    layers.onBack();
    EXPECT_TRUE(logged("scripts heard the back key"));
    EXPECT_EQ(asked, 3);

    // The layer gets a child first, so that the count of 0 after clearing means something was
    // removed.
    LayerManager::TopLayer()->addChild(engine::Node::create());
    layers.clearAllLayers();
    EXPECT_EQ(LayerManager::TopLayer()->childCount(), 0u);
    // yes still holds the callback of the third question, since the last press asked nothing. Once
    // it has run, the next frame returns 0.
    yes();
    EXPECT_EQ(game_frame(1 / 60.0), 0);
}

// What the launcher itself needs of native code.
TEST_F(LayersTest, ScriptsReadFilesAndStartBattles)
{
    ASSERT_TRUE(launch());
    engine::files::createFolder(folder / "saved/1.0.0/res");
    // The length is given because a plain literal would end at the zero byte. The script has to
    // see all 3 bytes.
    engine::files::write(folder / "saved/1.0.0/res/zeros.bin", std::string_view("a\0b", 3));
    std::string battle;
    test::WatchedStage stage;
    // The hook keeps the serialized bytes, not a reference to the message, so the comparison does
    // not depend on how long the message lives.
    stage.onBattle = [&battle](const msg::SCBattleInfo& info) { battle = info.SerializePartialAsString(); };
    msg::SCBattleInfo info;
    info.set_battleid(7);
    // pushText leaves the bytes on top of the stack, and lua_setglobal pops them into the global
    // info. Only the battle id is set, hence the partial serialization, which does not insist on
    // required fields.
    engine::ScriptEngine::current()->stack()->pushText(info.SerializePartialAsString());
    lua_setglobal(engine::ScriptEngine::current()->state(), "info");
    engine::ScriptEngine::current()->execute(R"(
        print(#G_bsReadFile("zeros.bin"), #G_bsReadFile("nothing.bin"), varn.Game.getMD5("nothing.bin"), varn.Game:getMD5("zeros.bin") == varn.Game.getMD5("zeros.bin"))
        varn.Game:clientBattle(1000000, info)
        print(pcall(G_bsReadFile))
        print(cjson.encode({1, 2}))
    )");
    // The digest is the MD5 of empty input: a missing file reads as length 0 and is hashed as if
    // it were empty. The final true shows that getMD5 takes its argument after a dot as well as
    // after a colon.
    EXPECT_TRUE(logged("3\t0\td41d8cd98f00b204e9800998ecf8427e\ttrue"));
    EXPECT_EQ(battle, info.SerializePartialAsString());
    EXPECT_TRUE(logged("false\tbad argument #1"));
    EXPECT_TRUE(logged("[1,2]"));
}

TEST_F(LayersTest, TheScriptsLetAReplayIn)
{
    ASSERT_TRUE(launch());
    // launch() returns before the message store exists, so frames are run until there is one.
    ASSERT_TRUE(stepUntil([] { return MsgStoreManager::Instance() != nullptr; }));
    std::vector<std::string> played;
    test::WatchedStage stage;
    stage.onReplay = [&played](ByteArray& record) { played.emplace_back(record.content()); };
    ByteArray record;
    // The record is still empty here and must not lead to a replay of its own. Only the second
    // save, with 3 bytes, is played.
    MsgStoreManager::Instance()->saveReportByteArray(record);
    record.writeData("a\0b", 3);
    MsgStoreManager::Instance()->saveReportByteArray(record);
    MsgStoreManager::Instance()->doReportByteArray();
    EXPECT_EQ(played, std::vector<std::string>{std::string("a\0b", 3)});
}

// The two messages differ in the battle id, so their bytes tell which one was started. The first
// round saves both and starts the second; the last round saves one, wipes it with null and starts
// nothing.
TEST(MsgStore, KeepsTheLatestOfAKind)
{
    std::vector<std::string> started;
    test::WatchedStage stage;
    stage.onBattle = [&started](const msg::SCBattleInfo& info) { started.push_back(info.SerializePartialAsString()); };
    MsgStoreManager store;
    msg::SCBattleInfo first, second;
    second.set_battleid(2);
    store.saveSCBattleInfo(&first);
    store.saveSCBattleInfo(&second);
    store.doSCBattleInfo();
    // Starting a battle uses up the stored message, so the second call finds nothing.
    store.doSCBattleInfo();
    store.saveSCBattleInfo(&first);
    // Null takes the place of the message saved just before, which therefore never starts.
    store.saveSCBattleInfo(nullptr);
    store.doSCBattleInfo();
    EXPECT_EQ(started, std::vector<std::string>{second.SerializePartialAsString()});
}
