// The local server as a program: steps it until it is told to end.
//
//     game_server --folder saved --content packaged --settings res/settings.xml
//
// The settings document that leads a game here is written to the file of that name.
#include "server/Server.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string_view>

#include <unistd.h>

static volatile std::sig_atomic_t ending = 0;

int main(int argc, char** argv)
{
    server::Options options;
    options.certificate = SERVER_CERTIFICATE;
    options.key = SERVER_KEY;
    std::string settings;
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
    }
    std::signal(SIGTERM, [](int) { ending = 1; });
    std::signal(SIGINT, [](int) { ending = 1; });
    server::Server server(options);
    if (!server.port()) {
        std::fputs("the server cannot listen\n", stderr);
        return 1;
    }
    if (!settings.empty()) std::ofstream(settings) << server.settings();
    std::printf("listening on port %d, HTTP %d, HTTPS %d\n", server.port(), server.httpPort(), server.httpsPort());
    std::fflush(stdout);
    while (!ending) {
        server.step();
        ::usleep(5000);
    }
    return 0;
}
