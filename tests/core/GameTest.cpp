// The application object: its start-up, pauses, disconnects, and content that is broken.
#include "game/core/app/Game.h"

#include "engine/base/Director.h"
#include "engine/base/Events.h"
#include "engine/node/Sprite.h"
#include "engine/script/ScriptEngine.h"
#include "game/config/ModuleId.h"
#include "tests/support/WatchedScreens.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/config/GameConfig.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/layer/LayerManager.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/dialogs/TipsPanelInfoModule.h"
#include "tests/support/GameTest.h"
#include "tests/support/Pictures.h"
#include "tests/support/WatchedStage.h"

#include <SDL.h>
#include <build_paths.h>
#include <minizip/zip.h>

#include <fstream>
#include <thread>

using namespace varn;

namespace {

bool hasStarted() { return Game::Instance()->stage() == Game::Started; }
void run(const std::string& chunk) { EXPECT_TRUE(engine::ScriptEngine::current()->execute(chunk)) << chunk; }

struct Screen : IResponder {
    void listResponder() override { m_ids = {Event::Disconnected, Event::GameDisconnected}; }
    void handleResponder(int id, const EventArgs&) override { heard.push_back(id); }
    std::vector<int> heard;
};

} // namespace

using DisconnectTest = test::GameTest;

// A lost connection raises one dialog, however often it is reported while that is open. Receivers
// hear the events before the battle is taken away, and closing the dialog leads scripts to module
// 151; after that the former receivers hear nothing more.
TEST_F(DisconnectTest, AsksOnceAndStartsAnew)
{
    ASSERT_TRUE(launch());
    Game& game = *Game::Instance();
    bool ready = false;
    game.whenReady([&ready] { ready = ModuleManager::Instance() != nullptr; });
    EXPECT_FALSE(ready);
    ASSERT_TRUE(stepUntil([&] { return game.stage() == Game::Started; }));
    EXPECT_TRUE(ready);

    int dialogs = 0;
    // Keeps what the dialog would call on closing, so that the test can close it when it likes.
    std::function<void()> press;
    test::WatchedScreens screens;
    screens.onShowSpecialTipInfoModule = [&](Screens::Text, Screens::Text, Screens::Text, Screens::Callback onClose) -> engine::Node* {
        ++dialogs;
        press = std::move(onClose);
        engine::Node* dialog = engine::Node::create();
        LayerManager::TopLayer()->addChild(dialog);
        return dialog;
    };
    Screen screen;
    bool battleRemoved = false;
    test::WatchedStage stage;
    // Becomes true only if both ids had been heard, in this order, when the battle was removed; |=
    // keeps that through later removals.
    stage.onRemove = [&] { battleRemoved |= screen.heard == std::vector<int>{100004, 970600}; };
    ResponderManager::add(&screen);
    // Takes the places of the scripts' own receivers of two events. shown holds the last module
    // asked for, told counts the messages 970600 and is not set back between checks, and expect
    // prints its verdict because the C++ side reads the log.
    engine::ScriptEngine::current()->execute(R"(
        shown, told = 0, 0
        local events = varn.ScriptEventManager:Instance()
        for name, count in pairs({showModuleHOOK = function(q) shown = q.moduleId end, normalMsg = function(m) if m.msgid == 970600 then told = told + 1 end end}) do
            events:removeEventName(name)
            events:setEventName(name, count)
        end
        function expect(module, times) print('scripts: ' .. tostring(shown == module and told == times)) end
    )");
    const auto scriptsHeard = [&](int module, int times) {
        log.clear();
        engine::ScriptEngine::current()->execute("expect(" + std::to_string(module) + ", " + std::to_string(times) + ")");
        return logged("scripts: true");
    };

    for (int i = 0; i < 3; ++i) {
        game.reqDisconnect(Game::DisconnectQuietly);
        game.reqDisconnect(Game::DisconnectWithError); // the last one counts
        step();
    }
    EXPECT_EQ(dialogs, 1);
    EXPECT_TRUE(battleRemoved);
    EXPECT_TRUE(scriptsHeard(0, 6)); // once for each receiver
    press();
    EXPECT_TRUE(scriptsHeard(151, 6));

    // Only the game itself is still subscribed.
    screen.heard.clear();
    game.reqDisconnect(Game::DisconnectQuietly);
    step();
    EXPECT_TRUE(screen.heard.empty());
    EXPECT_TRUE(scriptsHeard(151, 7));
    EXPECT_EQ(dialogs, 1);
}

// Uses the real dialogs: the disconnect closes the open AskDialog and puts the tip on the top
// layer, and after the player's answer the back key opens AskDialog again.
TEST_F(DisconnectTest, ThePlayerIsToldAndTheBackKeyWorksAgain)
{
    ASSERT_TRUE(launch());
    ASSERT_TRUE(stepUntil(hasStarted));
    ModuleManager& modules = *ModuleManager::Instance();
    LayerManager::Instance()->onBack();
    ASSERT_TRUE(modules.isModuleShow(ModuleId::AskDialog));

    Game::Instance()->reqDisconnect(Game::DisconnectWithError);
    step();
    EXPECT_FALSE(modules.isModuleShow(ModuleId::AskDialog));
    // The weak pointer turns null when the dialog is freed, and the cast gives null if the last
    // child is something else.
    const engine::WeakPtr<TipsPanelInfoModule> dialog = dynamic_cast<TipsPanelInfoModule*>(LayerManager::TopLayer()->children().back());
    ASSERT_NE(dialog.get(), nullptr);
    // This event must not take the tip away: the player's answer is what leads back to EnterGame.
    ResponderManager::dispatch(Event::CloseDialogs);
    step();
    ASSERT_NE(dialog.get(), nullptr);
    dialog->onYesClick(nullptr);
    step();
    EXPECT_EQ(dialog.get(), nullptr);
    EXPECT_EQ(modules.getCurrentModule(), ModuleId::EnterGame);

    LayerManager::Instance()->onBack();
    EXPECT_TRUE(modules.isModuleShow(ModuleId::AskDialog));
}

TEST_F(DisconnectTest, AStartThatIsUnderWayGoesOn)
{
    ASSERT_TRUE(launch());
    // The condition itself asks for a disconnect each time it is checked, so the requests come all
    // through the start; 600 limits the wait.
    ASSERT_TRUE(stepUntil(
        [] {
            Game::Instance()->reqDisconnect(Game::DisconnectQuietly);
            return hasStarted();
        },
        600));
    step();
    EXPECT_EQ(ModuleManager::Instance()->getCurrentModule(), ModuleId::EnterGame);
}

using GameLifeTest = test::GameTest;

TEST_F(GameLifeTest, StagesComeOneAFrame)
{
    ASSERT_TRUE(launch());
    Game& game = *Game::Instance();
    const engine::WeakPtr<engine::Node> splash = game.getStage()->children().front();
    ASSERT_NE(dynamic_cast<engine::Sprite*>(splash.get()), nullptr);
    EXPECT_EQ(GameConfig::Instance()->getClientVersion(), "1.0.0");
    // Without a server for updates, that stage ends in the frame in which it begins.
    for (const int stage : {1, 3, 5, 6}) {
        // The managers come with stage 3; each step leads to the next number in the list and no
        // further.
        EXPECT_EQ(game.stage(), stage);
        EXPECT_EQ(ModuleManager::Instance() != nullptr, stage >= 3);
        step();
    }
    EXPECT_FALSE(AudioManager::Instance()->getAudioOn());
    ASSERT_TRUE(stepUntil(hasStarted, 600));
    step();
    EXPECT_EQ(splash.get(), nullptr);
    EXPECT_TRUE(AudioManager::Instance()->getAudioOn());
}

// Scripts call the steps of the start themselves. preload before its time is logged and does not
// stop the chunk, and after one frame the game is at Started; a second createMgrs keeps the
// managers that exist.
TEST_F(GameLifeTest, ScriptsMayCutTheStartShort)
{
    ASSERT_TRUE(launch());
    run("local game = varn.Game:Instance()  game:preload()  game:init()  game:runStage()  game:onDataLoaded()");
    EXPECT_TRUE(logged("Game::preload comes too early"));
    step();
    EXPECT_TRUE(hasStarted());
    EXPECT_EQ(ModuleManager::Instance()->getCurrentModule(), ModuleId::EnterGame);

    const LayerManager* layers = LayerManager::Instance();
    run("varn.Game:Instance():createMgrs()");
    EXPECT_EQ(LayerManager::Instance(), layers);
    EXPECT_TRUE(hasStarted());
}

// The manager made last answers as Instance. Dropping the older one while second lives changes
// nothing, and once second is dropped too the game's own is back. collectgarbage makes Lua destroy
// them now and not at some later time.
TEST_F(GameLifeTest, AManagerThatScriptsMadeAndDroppedLeavesTheGamesOwn)
{
    ASSERT_TRUE(launch());
    const GameConfig* own = GameConfig::Instance();
    run("first, second = varn.GameConfig:new(), varn.GameConfig:new()  second:setAid('7')  first = nil  collectgarbage()");
    EXPECT_EQ(GameConfig::Instance()->getAid(), "7");
    run("second = nil  collectgarbage()");
    EXPECT_EQ(GameConfig::Instance(), own);
}

// A pause or resume may come from another thread. Sound stops at once, but what belongs to the
// game, such as the id of the music, changes with the next frame.
TEST_F(GameLifeTest, APauseStopsTimeMusicAndTouches)
{
    // What the player hears lies in a file.
    const std::string sound = folder / "sound", writable = folder / "saved";
    // SDL's disk driver writes the samples to a file instead of a device. Both variables have to
    // be set before SDL opens the audio.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", sound.c_str(), 1);
    // Skips 8192 bytes that may still come from before, waits for 16384 more and looks for a byte
    // that is not 0. From a size of 100000 it reads from 108192 once 124576 are written. It
    // depends on silence being written too, or the wait would not end.
    const auto isHeard = [&sound] {
        constexpr uintmax_t kUnderWay = 8192;
        const uintmax_t from = std::filesystem::file_size(sound) + kUnderWay;
        while (std::filesystem::file_size(sound) < from + 2 * kUnderWay) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        std::ifstream file(sound, std::ios::binary);
        file.seekg(static_cast<std::streamoff>(from));
        return std::any_of(std::istreambuf_iterator<char>(file), {}, [](char sample) { return sample != 0; });
    };
    std::thread(game_pause).join(); // the phone's own
    const game_options options{CONTENT_FOLDER, writable.c_str(), 1, 0, 0};
    ASSERT_TRUE(game_launch(&options));
    // Paused before the launch, the game stays at Staged through these three frames.
    step(3);
    EXPECT_EQ(Game::Instance()->stage(), Game::Staged);
    std::thread(game_resume).join();
    run("TemplateData.ConfAudioFile = {size = 1, {sn = 17, audioName = 'sys_qran', voiceMin = 0, voiceMax = 0, voiceIntervalTime = 0}}");
    ASSERT_TRUE(stepUntil(hasStarted, 600));
    AudioManager& audio = *AudioManager::Instance();
    EXPECT_NE(AudioManager::playSound(17, false), -1);
    EXPECT_EQ(AudioManager::playSound(18, false), -1);
    ASSERT_NE(AudioManager::playPVEBGMusic(), -1);
    struct Stopwatch : IProcess {
        void process(float dt) override { seconds += dt; }
        float seconds = 0;
    } watch;
    ProcessManager::add(&watch);

    int touches = 0;
    engine::MultiTouchListener* finger = engine::MultiTouchListener::create();
    finger->began = [&touches](const auto&, engine::Event*) { ++touches; };
    Game::Instance()->getStage()->addListener(finger);

    EXPECT_TRUE(isHeard());
    std::thread(game_pause).join();
    EXPECT_NE(audio.getBgAudioId(), -1) << "a frame may be under way";
    EXPECT_FALSE(isHeard());
    std::thread(game_resume).join();
    EXPECT_FALSE(isHeard()) << "the music begins anew with the first frame";
    std::thread(game_pause).join();
    // The frame still succeeds while paused, gives no time to processes and clears the music's id.
    EXPECT_TRUE(game_frame(1));
    EXPECT_EQ(watch.seconds, 0);
    EXPECT_EQ(audio.getBgAudioId(), -1);
    // Pushed during the pause, this touch must be gone after the resume.
    SDL_Event tap{.type = SDL_FINGERDOWN};
    SDL_PushEvent(&tap);
    std::thread(game_resume).join();
    // The first frame after a pause counts as 1/60 s, though 0.25 s is passed in: the processes
    // must not leap ahead.
    step(1, 0.25);
    EXPECT_EQ(touches, 0);
    EXPECT_EQ(watch.seconds, 1 / 60.0f);
    EXPECT_NE(audio.getBgAudioId(), -1);
    EXPECT_EQ(audio.getLastBgType(), BgPVE);
    EXPECT_TRUE(isHeard());
    // Called on the game's own thread, the pause takes effect without a frame.
    game_pause();
    EXPECT_EQ(audio.getBgAudioId(), -1);
}

#if __has_feature(address_sanitizer)
TEST_F(GameLifeTest, OtherThreadsKeepOffWhatBelongsToTheGames)
{
    ASSERT_TRUE(launch());
    // The plus turns each lambda into a plain function pointer, so that all three share one type.
    // EXPECT_DEATH runs the deed in a child process and looks for isGameThread in what it prints
    // before it dies.
    for (void (*deed)() :
         {+[] { engine::Node::create(); }, +[] { ResponderManager::dispatch(Event::CloseDialogs); }, +[] { run("a = 1"); }})
        EXPECT_DEATH(std::thread(deed).join(), "isGameThread");
}
#endif

// What can be shown is shown: the first screen, or else the splash. The log names the place.
struct Damage {
    // Also becomes part of the test's name, where gtest allows letters, digits and underscores.
    const char* name;
    std::function<void(const std::filesystem::path&)> apply;
    const char* logged;
    bool starts;
};

// gtest finds this by its name and prints it for the parameter; without it a failure would show
// raw bytes.
static void PrintTo(const Damage& damage, std::ostream* out) { *out << damage.name; }

class BrokenContentTest : public test::GameTest, public testing::WithParamInterface<Damage> {};

TEST_P(BrokenContentTest, TheGameStaysUp)
{
    const auto packaged = folder / "content/packaged";
    // Each case damages its own copy; the folder above is copied, so that the neighbours of
    // packaged come along.
    std::filesystem::copy(std::filesystem::path(CONTENT_FOLDER).parent_path(), folder / "content",
                          std::filesystem::copy_options::recursive);
    GetParam().apply(packaged);
    const std::string content = packaged, writable = folder / "saved";
    const game_options options{content.c_str(), writable.c_str(), 1, 1, 0};
    ASSERT_TRUE(game_launch(&options));
    if (GetParam().starts) {
        ASSERT_TRUE(stepUntil(hasStarted, 600));
        EXPECT_EQ(ModuleManager::Instance()->getCurrentModule(), ModuleId::EnterGame);
    } else {
        EXPECT_NE(dynamic_cast<engine::Sprite*>(engine::Director::instance().runningScene()->children().back()), nullptr);
    }
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(game_frame(1 / 60.0));
    EXPECT_TRUE(logged(GetParam().logged));
    gaps.take(); // damaged content has them
    test::saveToGallery(std::string("broken_") + GetParam().name);
}

static void overwrite(const std::filesystem::path& file, const std::string& text) { std::ofstream(file) << text; }

// Of two scripts with one name the later counts.
static void replaceScript(const std::filesystem::path& archive, const char* name, const std::string& text)
{
    // Adds an entry to the archive that exists; the old one of the same name stays in it.
    zipFile file = zipOpen(archive.c_str(), APPEND_STATUS_ADDINZIP);
    zipOpenNewFileInZip(file, name, nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, Z_DEFAULT_COMPRESSION);
    zipWriteInFileInZip(file, text.data(), static_cast<unsigned>(text.size()));
    zipCloseFileInZip(file);
    zipClose(file, nullptr);
}

static std::string damageName(const testing::TestParamInfo<Damage>& damage) { return damage.param.name; }

INSTANTIATE_TEST_SUITE_P(
    Core, BrokenContentTest,
    testing::Values(
        Damage{"NoScripts", [](const auto& root) { std::filesystem::remove(root / "main.data"); }, "main.data is missing", false},
        Damage{"BrokenScripts", [](const auto& root) { overwrite(root / "main.data", "PK no zip"); }, "main.data is broken", false},
        Damage{"FailingLauncher", [](const auto& root) { replaceScript(root / "main.data", "launcher.lua", "\nlaunch()"); },
               "launcher.lua:2:", false},
        Damage{"FailingFeature", [](const auto& root) { replaceScript(root / "main.data", "features/music.lua", "\n\nplay()"); },
               "features/music.lua:3:", true},
        Damage{"NoLua", [](const auto& root) { replaceScript(root / "main.data", "features/other.lua", "\nend"); },
               "features/other.lua:2:", true},
        Damage{"UnsignedUpdate",
               [](const auto& root) {
                   // Two folders up from content/packaged is the test's folder, so this lands in
                   // saved, the writable folder of the launch. A readable archive without a
                   // signature is put there; it is refused, and the game still starts.
                   const auto updates = root / "../../saved/1.0.0/res";
                   std::filesystem::create_directories(updates);
                   std::filesystem::copy(root / "common.data", updates / "main.data");
               },
               "res/main.data has no valid signature", true},
        Damage{"NoTables", [](const auto& root) { std::filesystem::remove(root / "common.data"); }, "common.data is missing", true},
        Damage{"OneTableLess",
               [](const auto& root) {
                   replaceScript(root / "main.data", "back.lua", "TemplateData.ConfConstants = nil  return function() end");
               },
               "TemplateData.ConfConstants is not a sub table!!!", true},
        Damage{"BrokenConfiguration", [](const auto& root) { overwrite(root / "GameConfig.xml", "<config>\n<firstView value="); },
               "GameConfig.xml cannot be used: Error=XML_ERROR_PARSING_ATTRIBUTE ErrorID=7 (0x7) Line number=2", true}),
    damageName);

// The window may be closed at any moment, also while data and images are loaded: nothing is left over.
class EarlyEndTest : public test::GameTest, public testing::WithParamInterface<int> {};

// The body just brings the game to a certain frame and checks that the start is not over; ending
// it is left to the fixture.
TEST_P(EarlyEndTest, LeavesNothing)
{
    ASSERT_TRUE(launch());
    step(GetParam());
    EXPECT_LT(Game::Instance()->stage(), Game::Started);
}

INSTANTIATE_TEST_SUITE_P(Core, EarlyEndTest, testing::Values(0, 1, 3, 6));
