/*
 * Connects to the console over a loopback socket and checks that a typed line reaches its command
 * as the text behind the command's name, on the thread that runs the test.
 */
#include "engine/net/DebugConsole.h"
#include "tests/support/ServiceTest.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

using engine::DebugConsole;
using DebugConsoleTest = test::ServiceTest;

TEST_F(DebugConsoleTest, LinesReachTheirCommandOnTheMainThread)
{
    DebugConsole& console = DebugConsole::instance();
    const int port = console.listen(0);
    ASSERT_GT(port, 0);
    std::vector<std::string> texts;
    const auto mainThread = pthread_self();
    console.add("fdebug", "shows a unit",
                [&](const std::string& text) { texts.push_back(pthread_self() == mainThread ? text : "wrong thread"); });

    const int client = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    ASSERT_EQ(::connect(client, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    // Both line ends occur: "fdebug 12 on\r\n" gives "12 on", and the bare "fdebug\n" gives an
    // empty text. Neither the unknown name nor "fdeb", which has no line end yet, may add a third
    // text.
    const std::string typed = "fdebug 12 on\r\nfdebug\nunknown 1\nfdeb";
    ASSERT_EQ(::send(client, typed.data(), typed.size(), 0), static_cast<ssize_t>(typed.size()));
    EXPECT_TRUE(waitUntil([&] { return logged("fdebug: shows a unit"); }));
    EXPECT_EQ(texts, (std::vector<std::string>{"12 on", ""}));
    ::close(client);
    console.remove("fdebug");
    console.close();
}
