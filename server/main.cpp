// The local server as a program: steps it until it is told to end.
#include "server/Server.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include <unistd.h>

static volatile std::sig_atomic_t ending = 0;

int main(int argc, char** argv)
{
    server::Options options;
    for (int i = 1; i + 1 < argc; i += 2)
        if (std::strcmp(argv[i], "--port") == 0) options.port = std::atoi(argv[i + 1]);
    std::signal(SIGTERM, [](int) { ending = 1; });
    std::signal(SIGINT, [](int) { ending = 1; });
    server::Server server(options);
    if (!server.port()) {
        std::fputs("the server cannot listen\n", stderr);
        return 1;
    }
    std::printf("listening on port %d\n", server.port());
    std::fflush(stdout);
    while (!ending) {
        server.step();
        ::usleep(5000);
    }
    return 0;
}
