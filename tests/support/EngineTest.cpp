#include "tests/support/EngineTest.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/platform/Window.h"
#include "engine/render/Program.h"
#include "engine/text/Font.h"
#include "host/NewFolder.h"
#include "host/visit/KeepLibraries.h"
#include "tests/support/Pictures.h"

#include <build_paths.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>

namespace test {

using namespace engine;

void EngineTest::SetUp()
{
    folder = newFolder();
    setManualTime(1'700'000'000'000);
    setLogToConsole(false);
    setLogListener([this](const std::string& line) { log.push_back(line); });
    files::setPackagedRoot(CONTENT_FOLDER);
    files::setSearchPaths({folder.string() + "/", files::packagedRoot()});
    files::setWritablePath(folder.string() + "/");

    Window::setOffscreen(true);
    Director& director = Director::instance();
    director.setWindow(Window::create("test", {0, 0, kWidth, kHeight}).release());
    ASSERT_NE(director.window(), nullptr);
    scene = Scene::create();
    director.replaceScene(scene);
}

void EngineTest::TearDown()
{
    visit::keepLibrariesLoaded();
    Director& director = Director::instance();
    director.shutDown();
    FrameCache::instance().clear();
    TextureCache::instance().clear();
    ProgramCache::instance().clear();
    drainAutoreleasePool();
    director.setWindow(nullptr);
    setLogListener(nullptr);
    if (HasFailure())
        for (const std::string& line : log) std::fprintf(stderr, "%s\n", line.c_str());
}

void EngineTest::step(int frames, float seconds)
{
    m_pixels.clear();
    for (int i = 0; i < frames; ++i) Director::instance().step(seconds);
}

Color4B EngineTest::colorAt(const Vec2& point)
{
    Window& window = *Director::instance().window();
    if (m_pixels.empty()) m_pixels = window.readPixels();
    const Rect& view = window.viewport();
    const auto x = static_cast<int>(view.x + point.x * view.width / window.designSize().width);
    const auto y = static_cast<int>(window.frameSize().height - (view.y + point.y * view.height / window.designSize().height));
    const int width = static_cast<int>(window.frameSize().width), height = static_cast<int>(window.frameSize().height);
    const auto* p = &m_pixels[static_cast<size_t>(std::clamp(y, 0, height - 1) * width + std::clamp(x, 0, width - 1)) * 4];
    return {p[0], p[1], p[2], p[3]};
}

testing::AssertionResult EngineTest::shows(const Vec2& point, const Color4B& color, int tolerance)
{
    const Color4B seen = colorAt(point);
    const int difference = std::max({std::abs(seen.r - color.r), std::abs(seen.g - color.g), std::abs(seen.b - color.b)});
    if (difference <= tolerance) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "at " << testing::PrintToString(point) << " stands " << testing::PrintToString(seen)
                                       << " instead of " << testing::PrintToString(color);
}

void EngineTest::press(const Vec2& point) { Director::instance().events().touch(EventDispatcher::Phase::Began, {{1, point}}); }
void EngineTest::drag(const Vec2& point) { Director::instance().events().touch(EventDispatcher::Phase::Moved, {{1, point}}); }
void EngineTest::lift(const Vec2& point) { Director::instance().events().touch(EventDispatcher::Phase::Ended, {{1, point}}); }

Texture* EngineTest::picture(int width, int height, const std::function<Color4B(int x, int y)>& pixel)
{
    std::vector<uint8_t> rgba;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Color4B c = pixel(x, y);
            rgba.insert(rgba.end(), {c.r, c.g, c.b, c.a});
        }
    return Texture::create(Image::fromPixels(width, height, std::move(rgba)));
}

Texture* EngineTest::picture(int width, int height, const Color4B& color)
{
    return picture(width, height, [&](int, int) { return color; });
}

std::string EngineTest::write(const std::string& name, std::string_view bytes) const
{
    const std::filesystem::path path = folder / name;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary).write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    return path;
}

bool EngineTest::logged(const std::string& text) const
{
    return std::any_of(log.begin(), log.end(), [&](const std::string& line) { return line.find(text) != std::string::npos; });
}

void EngineTest::show(const std::string& name) { saveToGallery(name); }

} // namespace test
