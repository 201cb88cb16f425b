// The local server as a program: steps it until it is told to end.
//
//     game_server --folder saved --content packaged --settings res/settings.xml --tutorial 1
//
// The settings document that leads a game here is written to the file of that name. To see how the game takes a bad
// server: --silent 1, --stalled 1, --delay MILLISECONDS, --piece BYTES, --refusal TEXT, --queue PLAYERS, --habits SEED,
// --gateway NUMBER (Server.h).
// With --commands 1 it obeys the developers' panel.
// A second one on the same folder only tells where the first one listens.
#include "server/Server.h"
#include "server/SharedFolder.h"

#include <build_paths.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string_view>

#include <poll.h>
#include <unistd.h>

static volatile std::sig_atomic_t ending = 0;

static int fail(const char* what, const char* detail)
{
    std::fprintf(stderr, "%s %s\n", what, detail);
    return 1;
}

// Until it is told to end, or whoever has started it reads no more.
static bool isWanted()
{
    pollfd reader{STDOUT_FILENO, 0, 0};
    return !ending && (::poll(&reader, 1, 0) <= 0 || !(reader.revents & POLLERR));
}

// The first line is for whoever has started it, the rest is the settings document.
static void tell(const std::string& words, const std::string& settings)
{
    const size_t line = words.find('\n') + 1;
    if (!settings.empty()) std::ofstream(settings) << words.substr(line);
    std::fwrite(words.data(), 1, line, stdout);
    std::fflush(stdout);
}

int main(int argc, char** argv)
try {
    server::Options options;
    options.certificate = SERVER_CERTIFICATE;
    options.key = SERVER_KEY;
    std::string settings;
    if (argc % 2 == 0) return fail("no value for", argv[argc - 1]);
    for (int i = 1; i + 1 < argc; i += 2) {
        const std::string_view name = argv[i];
        const char* value = argv[i + 1];
        if (name == "--port") options.port = std::atoi(value);
        else if (name == "--http") options.httpPort = std::atoi(value);
        else if (name == "--https") options.httpsPort = std::atoi(value);
        else if (name == "--folder") options.folder = value;
        else if (name == "--content") options.content = value;
        else if (name == "--files") options.files = value;
        else if (name == "--settings") settings = value;
        else if (name == "--commands") options.commands = std::atoi(value) != 0;
        else if (name == "--tutorial") options.tutorial = std::atoi(value) != 0;
        else if (name == "--silent") options.behaviour.silent = std::atoi(value) != 0;
        else if (name == "--stalled") options.behaviour.stalled = std::atoi(value) != 0;
        else if (name == "--delay") options.behaviour.delay = std::atoi(value);
        else if (name == "--piece") options.behaviour.piece = std::atoi(value);
        else if (name == "--refusal") options.behaviour.refusal = value;
        else if (name == "--habits") options.behaviour.habits = static_cast<unsigned>(std::atoi(value));
        else if (name == "--gateway") options.behaviour.gateway = static_cast<server::Gateway>(std::atoi(value));
        else if (name == "--queue") options.behaviour.queue = std::atoi(value);
        else return fail("unknown option", argv[i]);
    }
    std::signal(SIGTERM, [](int) { ending = 1; });
    std::signal(SIGINT, [](int) { ending = 1; });
    server::SharedFolder shared(options.folder);
    if (!shared.told().empty()) {
        tell(shared.told(), settings);
        while (isWanted() && shared.isKept()) ::usleep(5000);
        return 0;
    }
    server::Server server(options);
    if (!server.port() || !server.httpPort() || !server.httpsPort()) return fail("the server", "cannot listen");
    const std::string words = "listening on port " + std::to_string(server.port()) + ", HTTP " + std::to_string(server.httpPort()) +
                              ", HTTPS " + std::to_string(server.httpsPort()) + "\n" + server.settings();
    tell(words, settings);
    while (shared.hasGuests(words) || isWanted()) {
        server.step();
        ::usleep(5000);
    }
    return 0;
} catch (const std::exception& fault) {
    return fail("the server:", fault.what());
}
