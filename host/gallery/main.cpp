// Shows every panel and dialog in the running game, one after the other, or saves a picture of each.
#include "engine/base/Format.h"
#include "engine/text/Label.h"
#include "game/core/app/GameLibrary.h"
#include "game/core/layer/LayerManager.h"
#include "host/gallery/Exhibits.h"
#include "host/visit/LocalGame.h"

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <thread>

namespace {

// Starts a local game and goes through the exhibits, either in a window or as pictures in a
// folder. The game must settle before anything is shown. Then a Tour turns the pages by key while
// walk drives server and frames in real time, or savePictures steps a fixed time for each exhibit
// and saves it. Both take the previous exhibit away with gallery::clear before they show the next.
constexpr const char* kHelp = R"(usage: show_gallery [options]
  --pictures DIR    opens no window and saves a picture of each exhibit
  --only PREFIX     of those whose names begin so
  --size WxH        of the window (default: 1136x640)
)";

constexpr double kFrame = 1.0 / 60;

// The arrow keys turn the pages.
class Tour {
public:
    // The caption is created first, because the key listener hangs on it and show writes into it.
    Tour()
    {
        m_caption = engine::Label::create("", "font/default.ttf", 16.0f);
        m_caption->setAnchor({0, 0});
        m_caption->setPosition(10, 8);
        m_caption->enableOutline({20, 32, 43, 255}, 2);
        varn::LayerManager::Instance()->getGuideLayer()->addChild(m_caption);

        engine::KeyListener* keys = engine::KeyListener::create();
        keys->pressed = [this](engine::Key key, engine::Event*) {
            // show takes the remainder, so Right on the last page leads to the first. Left adds
            // size - 1 instead of subtracting 1, because size_t has no negative numbers: with 20
            // exhibits, page 0 gives 19, and page 5 gives 24, which becomes 4.
            if (key == engine::Key::Right) show(m_shown + 1);
            else if (key == engine::Key::Left) show(m_shown + m_exhibits.size() - 1);
            else if (key == engine::Key::Up) show(m_shown);
        };
        m_caption->addListener(keys);
        show(0);
    }

private:
    void show(size_t index)
    {
        m_shown = index % m_exhibits.size();
        gallery::clear();
        m_exhibits[m_shown].show();
        m_caption->setText(engine::format("%d / %d  %s      Left, Right: the others      Up: this one again      Ctrl and drag: pinch",
                                          m_shown + 1, m_exhibits.size(), m_exhibits[m_shown].name));
    }

    // Initialized before the constructor's body runs, which already shows the first exhibit.
    const std::vector<gallery::Exhibit> m_exhibits = gallery::exhibits();
    engine::Label* m_caption = nullptr;
    size_t m_shown = 0;
};

void walk(visit::LocalGame& game)
{
    using Clock = std::chrono::steady_clock;
    const Tour tour;
    for (auto last = Clock::now();;) {
        const auto now = Clock::now();
        game.server.step();
        // Gets the time that really passed since the last frame; false means that the game wants
        // to end.
        if (!game_frame(std::chrono::duration<double>(now - last).count())) return;
        last = now;
        // Counted from the start of the frame, so its work is part of the 1/60 s. A frame that
        // took longer does not sleep.
        std::this_thread::sleep_until(now + std::chrono::duration<double>(kFrame));
    }
}

bool savePictures(visit::LocalGame& game, const std::filesystem::path& folder, const std::string& prefix)
{
    std::filesystem::create_directories(folder);
    for (const gallery::Exhibit& exhibit : gallery::exhibits()) {
        // An empty prefix matches every name, so all are saved without --only.
        if (!exhibit.name.starts_with(prefix)) continue;
        gallery::clear();
        game.draw(false);
        exhibit.show();
        // The fraction is cut off: 0.28 s makes 16.8 and thus 16 steps, about 0.27 s, which ends
        // before the report list asks the server at 0.3 s.
        game.step(static_cast<int>(exhibit.seconds / kFrame), kFrame);
        const std::string path = folder / (exhibit.name + ".png");
        // The first failure ends the run; pictures saved before it remain.
        if (!game.savePicture(path)) return false;
        std::puts(path.c_str());
    }
    return true;
}

} // namespace

int main(int argc, char** argv)
{
    const char* pictures = nullptr;
    std::string prefix;
    engine::Size size{1136, 640};
    // Every option takes a value, so with the program's name the count must be odd. That also
    // makes argv[i + 1] valid in the loop.
    bool understood = argc % 2 == 1;
    for (int i = 1; understood && i < argc; i += 2) {
        const std::string option = argv[i];
        if (option == "--pictures") pictures = argv[i + 1];
        else if (option == "--only") prefix = argv[i + 1];
        else understood = option == "--size" && std::sscanf(argv[i + 1], "%fx%f", &size.width, &size.height) == 2;
    }
    if (!understood) {
        std::fputs(kHelp, stderr);
        return 2;
    }

    visit::LocalGame game(gallery::grownBase());
    // Set before settle, which is the first to work with the game.
    game.onScreen = !pictures;
    bool shown = gallery::settle(game, size);
    if (shown && pictures) shown = savePictures(game, pictures, prefix);
    else if (shown) walk(game);
    // Reached after a failed settle or picture too, so the game is ended in each case.
    game.end();
    return shown ? 0 : 1;
}
