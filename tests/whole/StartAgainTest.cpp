// A phone keeps the process when the player leaves, and starts the game in it again when he comes back.
#include "game/login/LoginHelper.h"
#include "tests/support/CityTest.h"

#include <build_paths.h>

#include <cstdlib>

using StartAgainTest = test::CityTest;

TEST_F(StartAgainTest, AfterTheBackKeyAndAfterALaunchWithoutAWindow)
{
    for (int starts = 0; starts < 3; ++starts) {
        varn::LoginHelper::tryLogin("bert", "secret"); // by a friend of hers, and no server has answered
        press(engine::Key::Back);
        tap("OK");
        EXPECT_FALSE(game_frame(kFrame));
        if (starts == 1) game_pause();
        end();
        EXPECT_FALSE(game_frame(kFrame));

        ::setenv("SDL_VIDEODRIVER", "none", 1);
        const std::string writable = folder / "saved";
        const game_options options{CONTENT_FOLDER, writable.c_str(), 0, 1, 0};
        EXPECT_FALSE(game_launch(&options));
        ::unsetenv("SDL_VIDEODRIVER");

        ASSERT_NO_FATAL_FAILURE(arrive());
        tap("Start");
        ASSERT_NO_FATAL_FAILURE(awaitCity());
        snapshot("start_again_" + std::to_string(starts));
    }
}
