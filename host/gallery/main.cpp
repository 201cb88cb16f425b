// Shows every panel and dialog in the running game, one after the other, or saves a picture of each.
#include "engine/base/Director.h"
#include "engine/base/Format.h"
#include "engine/platform/Window.h"
#include "engine/text/Label.h"
#include "game/core/app/GameLibrary.h"
#include "game/core/layer/LayerManager.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <thread>

namespace {

constexpr const char* kHelp = R"(usage: show_gallery CONTENT WRITABLE [options]
  --pictures DIR    opens no window and saves a picture of each exhibit
  --size WxH        of the window (default: 1136x640)
)";

constexpr double kFrame = 1.0 / 60;

// The arrow keys turn the pages.
class Tour {
public:
    Tour()
    {
        m_caption = engine::Label::create("", "font/default.ttf", 16.0f);
        m_caption->setAnchor({0, 0});
        m_caption->setPosition(10, 8);
        m_caption->enableOutline({20, 32, 43, 255}, 2);
        varn::LayerManager::Instance()->getGuideLayer()->addChild(m_caption);

        engine::KeyListener* keys = engine::KeyListener::create();
        keys->pressed = [this](engine::Key key, engine::Event*) {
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

    const std::vector<gallery::Exhibit> m_exhibits = gallery::exhibits();
    engine::Label* m_caption = nullptr;
    size_t m_shown = 0;
};

void walk()
{
    using Clock = std::chrono::steady_clock;
    const Tour tour;
    for (auto last = Clock::now();;) {
        const auto now = Clock::now();
        if (!game_frame(std::chrono::duration<double>(now - last).count())) return;
        last = now;
        std::this_thread::sleep_until(now + std::chrono::duration<double>(kFrame));
    }
}

bool savePictures(const std::filesystem::path& folder)
{
    std::filesystem::create_directories(folder);
    for (const gallery::Exhibit& exhibit : gallery::exhibits()) {
        gallery::clear();
        exhibit.show();
        for (double passed = 0; passed < exhibit.seconds; passed += kFrame) game_frame(kFrame);
        const std::string path = folder / (exhibit.name + ".png");
        if (!game_save_picture(path.c_str())) return false;
        std::puts(path.c_str());
    }
    return true;
}

// Through the loading screen, up to the first one.
bool start()
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!varn::ModuleManager::Instance() || !varn::ModuleManager::Instance()->getSceneModule())
        if (!game_frame(kFrame) || std::chrono::steady_clock::now() > end) return false;
    gallery::setUp();
    return true;
}

} // namespace

int main(int argc, char** argv)
{
    const char* pictures = nullptr;
    engine::Size size{1136, 640};
    bool understood = argc >= 3 && argc % 2 == 1;
    for (int i = 3; understood && i < argc; i += 2) {
        const std::string option = argv[i];
        if (option == "--pictures") pictures = argv[i + 1];
        else understood = option == "--size" && std::sscanf(argv[i + 1], "%fx%f", &size.width, &size.height) == 2;
    }
    if (!understood) {
        std::fputs(kHelp, stderr);
        return 2;
    }

    const game_options options{argv[1], argv[2], pictures != nullptr, pictures != nullptr, 0};
    engine::Window::setOffscreen(pictures != nullptr);
    engine::Director::instance().setWindow(engine::Window::create("Gallery", {0, 0, size.width, size.height}).release());
    bool shown = game_launch(&options) && start();
    if (shown && pictures) shown = savePictures(pictures);
    else if (shown) walk();
    game_end();
    return shown ? 0 : 1;
}
