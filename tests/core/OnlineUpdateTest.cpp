// The start-up stage that looks for a newer resource package, with versions that no real server offers.
#include "engine/base/Director.h"
#include "engine/files/Settings.h"
#include "game/core/app/Game.h"
#include "game/core/config/GameConfig.h"
#include "game/core/platform/LocalStorage.h"
#include "game/core/update/OnlineUpdate.h"
#include "tests/support/ServiceTest.h"

using namespace varn;

// Runs the start-up stage against an updater that reaches no server: a test chooses the offered
// version, calls begin(), and reads the outcome from the game's stage, the settings and the
// folder.
class OnlineUpdateTest : public test::ServiceTest {
protected:
    // Answers with a set version and merely notes that the update was started.
    class Offer : public engine::PackageUpdater {
    public:
        Offer() : PackageUpdater("", "") {}
        std::string checkUpdate() override { return version; }
        void update() override { started = true; }
        std::string version;
        bool started = false;
    };
    class Stage : public OnlineUpdate {
    public:
        ENGINE_CREATE(Stage)
        Offer& offer()
        {
            // The offer is made on first use and belongs to m_updater; m_offer only points to it.
            // Tests call offer() before begin(), so that the stage finds this updater in place.
            if (!m_offer) m_updater.reset(m_offer = new Offer());
            return *m_offer;
        }

    private:
        Offer* m_offer = nullptr;
    };

    // The stage is over once the game has moved on to WaitingForSettings.
    bool hasEnded() const { return game.stage() == Game::WaitingForSettings; }

    Game game;
    GameConfig config;
    LocalStorage storage;
};

TEST_F(OnlineUpdateTest, EndsAtOnceAndDropsWhatAnotherClientDownloaded)
{
    save("res_update_12345/a.txt", "a");
    save("res_update_99999/a.txt", "a");
    // The stored versions belong to another client. begin() has to set both to 99999 and remove
    // the folder of 12345, while the folder that matches stays.
    storage.resMainVersion = 12345;
    storage.resVersion = 12350;
    OnlineUpdate* stage = OnlineUpdate::create();
    stage->begin();
    EXPECT_TRUE(hasEnded());
    EXPECT_EQ(engine::settings::getInt("resMainVersion"), 99999);
    EXPECT_EQ(engine::settings::getInt("resVersion"), 99999);
    EXPECT_FALSE(std::filesystem::exists(folder + "res_update_12345"));
    EXPECT_TRUE(std::filesystem::exists(folder + "res_update_99999"));
}

TEST_F(OnlineUpdateTest, UpdatesOnlyToANewerVersion)
{
    // No answer, the same version, an older one and something that is no number: none may start an
    // update.
    for (const char* version : {"", "100000", "99", "no number"}) {
        // Set anew in each round, so that no round depends on what the one before stored.
        storage.resMainVersion = 99999;
        storage.resVersion = 100000;
        Stage* stage = Stage::create();
        stage->offer().version = version;
        stage->begin();
        EXPECT_FALSE(stage->offer().started) << version;
    }
    EXPECT_TRUE(hasEnded());

    Stage* stage = Stage::create();
    // Greater than the stored 100000, so the update starts.
    stage->offer().version = "100002";
    stage->begin();
    EXPECT_TRUE(stage->offer().started);
    EXPECT_EQ(stage->offer().packageUrl(), "unuse_resdownloadurl");
    // The offer downloads nothing, so the success is reported by hand. Only then is the offered
    // version stored.
    stage->onSuccess();
    EXPECT_EQ(engine::settings::getInt("resVersion"), 100002);
}
