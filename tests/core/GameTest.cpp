// The application object: its start-up, disconnects, and content that is broken.
#include "game/core/app/Game.h"

#include "engine/node/Layer.h"
#include "engine/script/ScriptEngine.h"
#include "game/core/app/Upcalls.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/layer/LayerManager.h"
#include "game/ui/ModuleManager.h"
#include "tests/support/GameTest.h"

#include <fstream>

using namespace varn;

namespace {

struct Screen : IResponder {
    void listResponder() override { m_ids = {Event::Disconnected, Event::GameDisconnected}; }
    void handleResponder(int id, const EventArgs&) override { heard.push_back(id); }
    std::vector<int> heard;
};

} // namespace

using DisconnectTest = test::GameTest;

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
    std::function<void()> press;
    Upcalls::showSpecialTipInfoModule = [&](Upcalls::Text, Upcalls::Text, Upcalls::Text, Upcalls::Callback onClose) -> engine::Node* {
        ++dialogs;
        press = std::move(onClose);
        engine::Node* dialog = engine::Node::create();
        LayerManager::TopLayer()->addChild(dialog);
        return dialog;
    };
    Screen screen;
    bool battleRemoved = false;
    Upcalls::removeBattle = [&] { battleRemoved |= screen.heard == std::vector<int>{100004, 970600}; };
    ResponderManager::add(&screen);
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
        game.reqDisconnect(Game::DisconnectWithError);       // the last one counts
        step();
    }
    EXPECT_EQ(dialogs, 1);
    EXPECT_TRUE(battleRemoved);
    EXPECT_TRUE(scriptsHeard(0, 6));                          // once for each receiver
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

// What can be shown is shown, and the log names the place.
struct Damage { const char* name; std::function<void(const std::filesystem::path&)> apply; const char* logged; bool starts; };

static void PrintTo(const Damage& damage, std::ostream* out) { *out << damage.name; }

class BrokenContentTest : public test::GameTest, public testing::WithParamInterface<Damage> {};

TEST_P(BrokenContentTest, TheGameStaysUp)
{
    const auto packaged = folder / "content/packaged";
    std::filesystem::copy(std::filesystem::path(CONTENT_FOLDER).parent_path(), folder / "content", std::filesystem::copy_options::recursive);
    GetParam().apply(packaged);
    const std::string content = packaged, writable = folder / "saved";
    const game_options options{content.c_str(), writable.c_str(), 1, 1, 0};
    ASSERT_TRUE(game_launch(&options));
    for (int i = 0; i < 20; ++i) EXPECT_TRUE(game_frame(1 / 60.0));
    EXPECT_TRUE(logged(GetParam().logged));
    EXPECT_EQ(stepUntil([] { return Game::Instance()->stage() == Game::Started; }, 3), GetParam().starts);
}

static void overwrite(const std::filesystem::path& file, const std::string& text) { std::ofstream(file) << text; }

static std::string damageName(const testing::TestParamInfo<Damage>& damage) { return damage.param.name; }

INSTANTIATE_TEST_SUITE_P(Core, BrokenContentTest, testing::Values(
    Damage{"NoScripts", [](const auto& root) { std::filesystem::remove(root / "main.data"); }, "main.data is missing", false},
    Damage{"BrokenScripts", [](const auto& root) { overwrite(root / "main.data", "PK no zip"); }, "main.data is broken", false},
    Damage{"UnsignedUpdate", [](const auto& root) {
        const auto updates = root / "../../saved/1.0.0/res";
        std::filesystem::create_directories(updates);
        std::filesystem::copy(root / "common.data", updates / "main.data");
    }, "res/main.data has no valid signature", true},
    Damage{"NoTables", [](const auto& root) { std::filesystem::remove(root / "common.data"); }, "common.data is missing", true},
    Damage{"BrokenConfiguration", [](const auto& root) { overwrite(root / "GameConfig.xml", "<config><firstView value="); }, "GameConfig.xml cannot be used", false}),
    damageName);

// The window may be closed at any moment, also while data and images are loaded: nothing is left over.
class EarlyEndTest : public test::GameTest, public testing::WithParamInterface<int> {};

TEST_P(EarlyEndTest, LeavesNothing)
{
    ASSERT_TRUE(launch());
    step(GetParam());
    EXPECT_LT(Game::Instance()->stage(), Game::Started);
}

INSTANTIATE_TEST_SUITE_P(Core, EarlyEndTest, testing::Values(0, 1, 3, 6));
