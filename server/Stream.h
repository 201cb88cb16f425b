// One connected game: cuts its frames out of the stream and sends ours, as badly as the server is told to.
//
// A frame is its whole length and an id, 32 bits each with the high byte first, and the body. The ids 50 and 51
// carry an id of their own and raw bytes instead of a message.
#pragma once

#include "server/Server.h"

#include <deque>
#include <random>
#include <string>

namespace server {

constexpr int kCustomRequest = 50;
constexpr int kCustomReply = 51;

struct Frame {
    int id = 0;
    std::string body;
};

class Stream {
public:
    explicit Stream(int socket) : m_socket(socket) {}
    Stream(const Stream&) = delete;
    Stream& operator=(const Stream&) = delete;
    ~Stream() { close(); }

    bool isOpen() const { return m_socket >= 0; }
    void close();
    void closeWhenSent() { m_closing = true; }

    // Reads what has come. A game that sends what no frame can be is cut off.
    void receive();
    bool take(Frame& frame);

    void send(int id, const std::string& body, int64_t due);
    // Before all that is not due yet.
    void sendAhead(int id, const std::string& body, int64_t now);
    void sendRaw(const std::string& bytes, int64_t due) { m_out.push_back({due, bytes}); }
    void flush(int64_t now, int piece);
    // Whether all that was sent lies with the game, read or not.
    bool hasArrived() const;

private:
    struct Chunk {
        int64_t due;
        std::string bytes;
    };

    int m_socket;
    bool m_closing = false;
    std::string m_in;
    size_t m_taken = 0; // of it
    std::deque<Chunk> m_out;
    std::minstd_rand m_random{12345};
};

void putNumber(std::string& out, int32_t value);
int32_t getNumber(const std::string& in, size_t at);

} // namespace server
