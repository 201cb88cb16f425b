// The system's events on their way into the game, and the game's end when its window is closed.
#include "engine/platform/Application.h"
#include "engine/platform/Window.h"
#include "game/core/app/GameLibrary.h"
#include "host/visit/KeepLibraries.h"
#include "host/visit/LocalGame.h"
#include "tests/support/EngineTest.h"
#include "tests/support/ServiceTest.h"

#include <build_paths.h>
#include <SDL.h>

#include <csignal>
#include <thread>

using namespace engine;

namespace {

// Feeds SDL events through the real queue into the window and watches what reaches the scene:
// touches, keys, frames and the size of the picture. Mouse places are pixels counted from the
// upper left, while the scene counts design units from the lower left, so most expected numbers
// come from a scale, a margin and a flipped y. The last two tests run a whole game instead and
// look at what it leaves behind when it ends: threads after a closed window, a folder after a
// signal.
class WindowTest : public test::EngineTest {
protected:
    static Window& window() { return *Director::instance().window(); }

    // Polls at once, so the event has been dealt with when this returns and a test can check its
    // effect in the next line.
    static bool send(SDL_Event event)
    {
        SDL_PushEvent(&event);
        return window().pollInput();
    }

    static void mouse(Uint32 type, int x, int y)
    {
        SDL_Event event{.button = {type, 0, 0, 0, SDL_BUTTON_LEFT, 0, 1, 0, x, y}};
        // SDL lays out a motion differently from a button event, so its place has to be written
        // into other fields.
        if (type == SDL_MOUSEMOTION) event = {.motion = {type, 0, 0, 0, 0, x, y, 0, 0}};
        send(event);
    }

    // For a change of size x and y are the new width and height; the other events here leave them
    // at zero.
    static void happen(SDL_WindowEventID what, int x = 0, int y = 0)
    {
        send({.window = {SDL_WINDOWEVENT, 0, 0, static_cast<Uint8>(what), 0, 0, 0, x, y}});
    }
};

size_t threadCount()
{
    // Linux lists each thread of the process as one entry in this folder.
    const std::filesystem::directory_iterator tasks("/proc/self/task");
    return static_cast<size_t>(std::distance(begin(tasks), end(tasks)));
}

} // namespace

TEST_F(WindowTest, PictureAndMouseMeetUnderBothPolicies)
{
    std::vector<Vec2> fingers;
    MultiTouchListener* listener = MultiTouchListener::create();
    listener->moved = [&](const std::vector<Touch*>& touches, Event*) {
        for (const Touch* touch : touches) fingers.push_back(touch->location());
    };
    scene->addListener(listener);
    // Far larger than the design, so it would run into the bands at the sides if nothing cut it
    // off there.
    scene->addChild(ColorLayer::create(Color4B(255, 0, 0), Size(1000, 1000)));

    // The window has 480 x 320 pixels; the mouse is moved to 160, 80 from its upper left.
    const struct {
        ResolutionPolicy policy;
        SDL_Keymod held;
        std::vector<Vec2> fingers;
        uint8_t redAtTheSide;
    } cases[] = {
        {ResolutionPolicy::ShowAll, KMOD_NONE, {{40, 120}}, 0},
        {ResolutionPolicy::ShowAll, KMOD_LCTRL, {{40, 120}, {120, 40}}, 0},
        {ResolutionPolicy::ExactFit, KMOD_NONE, {{160.0f / 3, 120}}, 255},
    };
    for (const auto& c : cases) {
        // ShowAll scales 160 x 160 by 2 and leaves 80 pixels on both sides: the mouse at 160, 80
        // is at (160 - 80) / 2 = 40 and (320 - 80) / 2 = 120. ExactFit scales the width by 3 and
        // has no margin: 160 / 3 and 120.
        window().setDesignResolution({160, 160}, c.policy);
        EXPECT_EQ(Director::instance().windowSize(), Size(160, 160));
        fingers.clear();
        // Without a button held a move is no finger, so this one must not show up in the list.
        mouse(SDL_MOUSEMOTION, 10, 10);
        // What counts is the key at the moment of the press. It is let go before the move, yet the
        // second finger goes on mirroring the first around the middle at 80, 80.
        SDL_SetModState(c.held);
        mouse(SDL_MOUSEBUTTONDOWN, 200, 100);
        SDL_SetModState(KMOD_NONE);
        mouse(SDL_MOUSEMOTION, 160, 80);
        mouse(SDL_MOUSEBUTTONUP, 160, 80);
        EXPECT_EQ(fingers, c.fingers);
        step();
        // The red byte of row 160, column 470, with four bytes to a pixel. Under ShowAll that
        // column lies in the right band, which begins at 400.
        EXPECT_EQ(window().readPixels()[(160 * 480 + 470) * 4], c.redAtTheSide);
        EXPECT_TRUE(shows({158, 158}, {255, 0, 0}));
    }
}

TEST_F(WindowTest, AMouseOnAPhoneIsOneFinger)
{
    size_t fingers = 0;
    MultiTouchListener* listener = MultiTouchListener::create();
    listener->began = [&](const std::vector<Touch*>& touches, Event*) { fingers += touches.size(); };
    scene->addListener(listener);
    mouse(SDL_MOUSEBUTTONDOWN, 240, 160);
    SDL_Event finger{.type = SDL_FINGERDOWN};
    // SDL marks with this number a touch that it made from the mouse. The press itself has been
    // counted, so taking this one too would make two fingers of one.
    finger.tfinger.touchId = SDL_MOUSE_TOUCHID;
    send(finger);
    EXPECT_EQ(fingers, 1u);
    finger.tfinger.touchId = 1;
    send(finger);
    EXPECT_EQ(fingers, 2u);
}

TEST_F(WindowTest, ResizingDoesNotDistort)
{
    happen(SDL_WINDOWEVENT_SIZE_CHANGED, 1000, 640);
    // The scale is the smaller of 1000 / 480 and 640 / 320, thus 2. The picture is 960 wide and
    // leaves 20 on each side.
    EXPECT_EQ(window().viewport(), Rect(20, 0, 960, 640));
    // (120 - 20) / 2 = 50 and (640 - 40) / 2 = 300.
    EXPECT_EQ(window().toDesign({120, 40}), Vec2(50, 300));
    EXPECT_EQ(window().toPixel({50, 300}), Vec2(120, 40));
    happen(SDL_WINDOWEVENT_SIZE_CHANGED, 240, 640);
    EXPECT_EQ(window().viewport(), Rect(0, 240, 240, 160));

    // Beside the picture there is nothing to touch, but a finger may slide there.
    std::string touches;
    TouchListener* finger = TouchListener::create();
    // Returning true claims the finger, without which its end would not be told here.
    finger->began = [&](Touch*, Event*) { return touches += "began ", true; };
    finger->ended = [&](Touch*, Event*) { touches += "ended "; };
    scene->addListener(finger);
    // The picture now reaches from 240 to 400: the first and last press just miss it, the two
    // between just hit. All are lifted at 600, far outside, and those that began must still end.
    for (const int y : {230, 241, 399, 410}) {
        mouse(SDL_MOUSEBUTTONDOWN, 120, y);
        mouse(SDL_MOUSEBUTTONUP, 120, 600);
    }
    EXPECT_EQ(touches, "began ended began ended ");
}

TEST_F(WindowTest, AScreenThatIsHeldUprightIsFilledWhenItHasTurned)
{
    for (const ResolutionPolicy policy : {ResolutionPolicy::ExactFit, ResolutionPolicy::ShowAll}) {
        // release() gives up the unique pointer, so from here on the window is the director's to
        // hold.
        Director::instance().setWindow(Window::create("test", {0, 0, 320, 480}).release());
        window().setDesignResolution(window().frameSize(), policy);
        EXPECT_EQ(window().designSize(), Size(480, 320));
        // The wide design is fitted into a width of 320: 320 * 320 / 480. Even ExactFit, which
        // would stretch it, must wait for the turn.
        EXPECT_FLOAT_EQ(window().viewport().height, 640.0f / 3) << "undistorted until then";
        happen(SDL_WINDOWEVENT_SIZE_CHANGED, 480, 320);
        EXPECT_EQ(window().viewport(), Rect(0, 0, 480, 320));
    }
}

TEST_F(WindowTest, NothingRunsWhileItIsPutAwayAndNothingStaysPressed)
{
    // It is not handed to anything: constructing it is enough for the window's events to reach it.
    struct App : Application {
        std::string told;
        bool onLaunch() override { return true; }
        void onBackground() override
        {
            told += "away ";
            Director::instance().stopAnimation();
        }
        void onForeground() override
        {
            told += "back ";
            Director::instance().startAnimation();
        }
    } application;
    std::vector<float> frames;
    scene->schedule([&](float dt) { frames.push_back(dt); });
    std::string touches;
    TouchListener* finger = TouchListener::create();
    finger->began = [&](Touch*, Event*) { return touches += "began ", true; };
    finger->ended = [&](Touch*, Event*) { touches += "ended "; };
    finger->cancelled = [&](Touch*, Event*) { touches += "cancelled "; };
    scene->addListener(finger);
    std::string keys;
    KeyListener* keyboard = KeyListener::create();
    keyboard->pressed = [&](Key, Event*) { keys += "pressed "; };
    keyboard->released = [&](Key, Event*) { keys += "released "; };
    scene->addListener(keyboard);

    // Counts neither as going away nor as coming back, so it leaves no word in what is told.
    happen(SDL_WINDOWEVENT_MAXIMIZED);
    mouse(SDL_MOUSEBUTTONDOWN, 5, 5);
    // Held down while the window goes away, to see whether it counts as pressed afterwards.
    Director::instance().events().key(Key::Back, true);
    happen(SDL_WINDOWEVENT_MINIMIZED);
    // Forty seconds that the scene must not see.
    step(4, 10);
    mouse(SDL_MOUSEBUTTONDOWN, 5, 5);
    mouse(SDL_MOUSEBUTTONUP, 5, 5);
    EXPECT_TRUE(frames.empty());
    EXPECT_EQ(touches, "began cancelled ");
    happen(SDL_WINDOWEVENT_RESTORED);
    // A phone's host has drawn nothing meanwhile, and says so: at once, or with the next frame if it was held up within this one.
    step(1, 240);
    // Just the first frame after the return is taken for an ordinary one; half a second after that
    // is passed on as it is.
    step(1, 0.5f);
    happen(SDL_WINDOWEVENT_MINIMIZED);
    happen(SDL_WINDOWEVENT_RESTORED);
    step();
    step(1, 240);
    EXPECT_EQ(application.told, "away back away back ");
    EXPECT_EQ(frames, (std::vector<float>{1 / 60.0f, 0.5f, 1 / 60.0f, 1 / 60.0f}));
    // One that has said nothing of it, or miscounts.
    for (const float seconds : {120.0f, -3600.0f}) step(1, seconds);
    // Too long is cut to the longest frame, and time running backwards becomes zero.
    EXPECT_EQ(std::vector(frames.end() - 2, frames.end()), (std::vector<float>{Director::kLongestFrame, 0}));
    mouse(SDL_MOUSEBUTTONUP, 5, 5);
    mouse(SDL_MOUSEBUTTONDOWN, 5, 5);
    // The press was cancelled on the way out, so the late release ends nothing and the next press
    // begins anew.
    EXPECT_EQ(touches, "began cancelled began ");
    Director::instance().events().key(Key::Back, false);
    Director::instance().events().key(Key::Back, true);
    // The release is not told, as the key was already given up when the window went away;
    // otherwise the second press would have been taken for a repetition.
    EXPECT_EQ(keys, "pressed pressed ");
}

// After so many frames: before anything is loaded, while the worker decodes pictures, and on the first screen.
// Without the local server, whose threads would be counted too.
class ClosedWindowTest : public test::ServiceTest, public testing::WithParamInterface<int> {};

TEST_P(ClosedWindowTest, EndsTheGameAndLeavesNoThread)
{
    const size_t before = threadCount();
    const game_options options{CONTENT_FOLDER, folder.c_str(), 1, 1, 0};
    ASSERT_TRUE(game_launch(&options));
    for (int i = 0; i < GetParam(); ++i) ASSERT_TRUE(game_frame(1 / 60.0));
    SDL_Event close{.type = SDL_QUIT};
    // Put in the queue without polling: the next frame has to find it and answer 0 by itself.
    SDL_PushEvent(&close);
    EXPECT_EQ(game_frame(1 / 60.0), 0);
    visit::keepLibrariesLoaded();
    game_end();
    // A thread that was joined is listed for a moment longer.
    for (int i = 0; i < 2000 && threadCount() > before; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    // At most some two seconds have been waited; a thread that is still there was left behind.
    EXPECT_EQ(threadCount(), before);
}

INSTANTIATE_TEST_SUITE_P(Frames, ClosedWindowTest, testing::Values(0, 4, 5, 7, 120));

// The visit and the tests step the frames themselves, and would not heed a closed window.
TEST(LocalGameTest, EndsWithItsFolderAtASignal)
{
    // The game is played in a child process, whose variables are lost with it. The pipe carries
    // the folder's path out.
    int line[2];
    ASSERT_EQ(pipe(line), 0);
    const auto play = [&] {
        visit::LocalGame game;
        // Without a launch nothing raises the signal, and the check for the way it died fails.
        if (!game.launch()) return;
        EXPECT_GT(write(line[1], game.folder.c_str(), game.folder.native().size()), 0);
        std::raise(SIGINT);
    };
    // The process must die of the signal itself, not leave with an ordinary exit code after
    // clearing up.
    EXPECT_EXIT(play(), testing::KilledBySignal(SIGINT), "");
    // With this end still open here, a read would wait for ever if the child had written nothing.
    close(line[1]);
    std::string folder(1000, '\0');
    // Cut to what was read, as the zeros behind it would make another path.
    folder.resize(static_cast<size_t>(read(line[0], folder.data(), folder.size())));
    for (int i = 0; i < 2000 && std::filesystem::exists(folder); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_FALSE(std::filesystem::exists(folder));
}
