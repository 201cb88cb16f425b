/*
 * Cuts incoming bytes into frames and sends outgoing ones when they are due. receive appends to
 * m_in, and take then yields one frame a call until it gives false; m_taken marks how far m_in is
 * used up, and the next receive drops that part. send, sendAhead and sendRaw queue chunks in
 * m_out, which flush writes from the front. close drops m_out but leaves m_in, so frames that came
 * in whole can still be taken.
 */
#include "server/Stream.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <utility>

namespace server {

namespace {

constexpr int kHeader = 8;
constexpr int kLongestFrame = 4 << 20;    // battle records are large
constexpr size_t kMostWaiting = 64 << 20; // a game that doesn't read is given up

bool wouldBlock() { return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR; }

// The game's system holds a small request back until the one before it is acknowledged, and a test's clock runs
// faster than the timer that would do it.
void acknowledge(int socket)
{
    // Linux does not keep this option set for good, so receive sets it again after each successful
    // read.
    const int yes = 1;
    ::setsockopt(socket, IPPROTO_TCP, TCP_QUICKACK, &yes, sizeof yes);
}

std::string frameOf(int id, const std::string& body)
{
    std::string frame;
    putNumber(frame, static_cast<int32_t>(body.size() + kHeader));
    putNumber(frame, id);
    return frame + body;
}

} // namespace

void putNumber(std::string& out, int32_t value)
{
    for (const int shift : {24, 16, 8, 0}) out += static_cast<char>(static_cast<uint32_t>(value) >> shift);
}

int32_t getNumber(const std::string& in, size_t at)
{
    uint32_t value = 0;
    for (size_t i = 0; i < 4; ++i) value = value << 8 | static_cast<unsigned char>(in[at + i]);
    return static_cast<int32_t>(value);
}

void Stream::close()
{
    if (const int socket = std::exchange(m_socket, -1); socket >= 0) ::close(socket);
    m_out.clear();
}

void Stream::receive()
{
    m_in.erase(0, std::exchange(m_taken, 0));
    char buffer[65536];
    // The bound still lets one frame of the greatest length come in whole; with a lower one take
    // would wait for its end forever.
    while (isOpen() && m_in.size() < kLongestFrame) {
        const ssize_t n = ::recv(m_socket, buffer, sizeof buffer, MSG_DONTWAIT);
        if (n > 0) {
            m_in.append(buffer, static_cast<size_t>(n));
            acknowledge(m_socket);
            continue;
        }
        if (n == 0 || !wouldBlock()) close();
        return;
    }
}

bool Stream::take(Frame& frame)
{
    const size_t waiting = m_in.size() - m_taken;
    if (waiting < kHeader) return false;
    const int32_t length = getNumber(m_in, m_taken);
    // Tested before the body is waited for. After a bad length the next frame's beginning cannot
    // be found, so the rest of m_in is thrown away.
    if (length < kHeader || length > kLongestFrame) {
        close();
        m_taken = m_in.size();
        return false;
    }
    if (waiting < static_cast<size_t>(length)) return false;
    frame.id = getNumber(m_in, m_taken + 4);
    frame.body = m_in.substr(m_taken + kHeader, static_cast<size_t>(length - kHeader));
    m_taken += static_cast<size_t>(length);
    return true;
}

void Stream::send(int id, const std::string& body, int64_t due) { sendRaw(frameOf(id, body), due); }

void Stream::sendAhead(int id, const std::string& body, int64_t now)
{
    // A chunk that flush has sent in part was due already, so the new frame lands behind it and
    // does not split it.
    m_out.insert(std::ranges::find_if(m_out, [now](const Chunk& chunk) { return chunk.due > now; }), {now, frameOf(id, body)});
}

bool Stream::hasArrived() const
{
    // TIOCOUTQ counts the bytes not yet acknowledged by the other side, without the chunks still
    // in m_out. A closed stream or a failed query counts as arrived, so that nobody waits for it.
    int onTheWay = 0;
    return !isOpen() || ::ioctl(m_socket, TIOCOUTQ, &onTheWay) != 0 || onTheWay == 0;
}

void Stream::flush(int64_t now, int piece)
{
    size_t waiting = 0;
    for (const Chunk& chunk : m_out) waiting += chunk.bytes.size();
    if (waiting > kMostWaiting) close();

    // A piece pays no heed to frames: it may hold the end of one and the beginning of the next.
    size_t allowed = piece > 0 ? 1 + m_random() % static_cast<unsigned>(piece) : waiting;
    // The front alone decides: a chunk due later holds back those behind it. With a piece of 10,
    // one call sends at most 1 to 10 bytes.
    while (isOpen() && allowed > 0 && !m_out.empty() && m_out.front().due <= now) {
        std::string& bytes = m_out.front().bytes;
        const ssize_t n = ::send(m_socket, bytes.data(), std::min(bytes.size(), allowed), MSG_NOSIGNAL | MSG_DONTWAIT);
        // close empties m_out and so destroys what bytes refers to; the return has to follow at
        // once.
        if (n < 0 && !wouldBlock()) close();
        if (n < 0) return;
        allowed -= static_cast<size_t>(n);
        bytes.erase(0, static_cast<size_t>(n));
        if (!bytes.empty()) return;
        m_out.pop_front();
    }
    if (m_closing && m_out.empty()) close();
}

} // namespace server
