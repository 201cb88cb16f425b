/*
 * Sets up the engine's services around a fresh folder, a manual clock and a log kept line by line.
 * The folder is searched before the packaged content, so a saved file takes the place of a
 * packaged one of the same name. Functions posted by other threads run when the test's own thread
 * calls for them, in waitUntil and in TearDown.
 */
#include "tests/support/ServiceTest.h"

#include "engine/base/Clock.h"
#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "host/NewFolder.h"

#include <build_paths.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <thread>

namespace test {

void ServiceTest::SetUp()
{
    // The empty last part adds the closing slash, which save and saved rely on when they append a
    // name.
    folder = newFolder() / "";
    engine::setManualTime(1'700'000'000'000);
    engine::setLogToConsole(false);
    engine::setLogListener([this](const std::string& line) { log.push_back(line); });
    engine::files::setPackagedRoot(CONTENT_FOLDER);
    engine::files::setSearchPaths({folder, engine::files::packagedRoot()});
    engine::files::setWritablePath(folder);
}

void ServiceTest::TearDown()
{
    // Posted functions go first, as they may leave objects in the pool. The listener goes last,
    // because both steps may still log, and it points to this test.
    engine::runPostedFunctions();
    engine::drainAutoreleasePool();
    engine::setLogListener(nullptr);
}

bool ServiceTest::waitUntil(const std::function<bool()>& condition)
{
    using Clock = std::chrono::steady_clock;
    // The limit is real time, since the engine's clock is set by hand.
    for (const auto end = Clock::now() + std::chrono::seconds(60); !condition(); std::this_thread::yield()) {
        if (Clock::now() > end) return false;
        engine::runPostedFunctions();
    }
    return true;
}

void ServiceTest::save(const std::string& name, const std::string& bytes) const
{
    std::filesystem::create_directories(std::filesystem::path(folder + name).parent_path());
    std::ofstream(folder + name, std::ios::binary) << bytes;
}

std::string ServiceTest::saved(const std::string& name) const
{
    // A file that is not there reads as empty text.
    std::ifstream file(folder + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::vector<std::string> ServiceTest::filesIn(const std::string& path)
{
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(path)) names.push_back(entry.path().filename());
    // The system lists a folder in no particular order.
    std::ranges::sort(names);
    return names;
}

bool ServiceTest::logged(const std::string& text) const
{
    return std::any_of(log.begin(), log.end(), [&](const std::string& line) { return line.find(text) != std::string::npos; });
}

} // namespace test
