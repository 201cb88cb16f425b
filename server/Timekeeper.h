// Tells a game the server's time: when it asks for it, and every few seconds by itself. Where a gateway lies between the
// server and the line, that answers, and has ways of its own.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>

namespace server {

class Client;

class Timekeeper {
public:
    explicit Timekeeper(Client& client) : m_client(client) {}

    void answer();
    void tell();
    void tick();
    // It takes nothing meanwhile.
    bool isHalting() const;

private:
    bool happens(int oneIn);
    // Unless it has answered as many questions already within so many milliseconds.
    void answerAtMost(size_t questions, int64_t milliseconds);
    // Before all that still takes its time.
    void tellAhead(int64_t time);

    Client& m_client;
    std::deque<int64_t> m_late;   // the times that are still to be told
    std::deque<int64_t> m_lately; // when it has answered
    int64_t m_haltsUntil = 0;
};

} // namespace server
