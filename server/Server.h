// The local game server: answers the game over real sockets. The program calls step() in real time, a test
// between two frames.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace server {

struct Options {
    int port = 0;                   // 0 = any free one
};

class Server {
public:
    explicit Server(const Options& options);
    ~Server();
    int port() const;
    // Takes what has come in and sends what is due; never waits.
    void step();

private:
    struct State;
    std::unique_ptr<State> m_state;
};

} // namespace server
