#include "game/net/ClientSocket.h"

#include "engine/base/Log.h"
#include "engine/base/Thread.h"

#include <fcntl.h>
#include <netdb.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <future>
#include <tuple>
#include <utility>

namespace varn {

namespace {

using Clock = std::chrono::steady_clock;

constexpr std::chrono::seconds kConnectTimeout{5}; // from the question for the address on
constexpr std::chrono::seconds kSendTimeout{2};    // for a whole buffer that the system's own doesn't take at once

int millisecondsUntil(Clock::time_point deadline)
{
    const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(deadline - Clock::now()).count();
    return static_cast<int>(std::max<int64_t>(left, 0));
}

int openStream(int family) { return ::socket(family, SOCK_STREAM | SOCK_CLOEXEC, IPPROTO_TCP); }

// What poll says: above 0 ready, 0 not in time, below 0 an error.
int wait(int descriptor, short event, int milliseconds)
{
    pollfd entry{descriptor, event, 0};
    return ::poll(&entry, 1, milliseconds);
}

// The resolver's error code, or 0 with the first address.
using Answer = std::pair<int, ENDPOINT>;

Answer askResolver(const std::string& host)
{
    addrinfo hints{}, *found = nullptr;
    hints.ai_family = AF_UNSPEC;
    hints.ai_socktype = SOCK_STREAM;
    if (const int error = ::getaddrinfo(host.c_str(), nullptr, &hints, &found)) return {error, {}};
    ENDPOINT endpoint{};
    std::memcpy(&endpoint, found->ai_addr, std::min<size_t>(found->ai_addrlen, sizeof endpoint));
    ::freeaddrinfo(found);
    return {0, endpoint};
}

// The resolver takes its own time, if need be beyond the end of the game: nobody waits for its thread.
Answer resolve(const std::string& host, Clock::time_point deadline)
{
    std::packaged_task<Answer(std::string)> question(askResolver);
    std::future<Answer> answer = question.get_future();
    std::thread asking = engine::startThread(std::move(question), host);
    if (!asking.joinable()) return {EAI_AGAIN, {}};
    asking.detach();
    return answer.wait_until(deadline) == std::future_status::ready ? answer.get() : Answer{EAI_AGAIN, {}};
}

} // namespace

bool StreamSocket::closeSocket()
{
    const int descriptor = std::exchange(m_descriptor, -1);
    return descriptor >= 0 && ::close(descriptor) == 0;
}

bool StreamSocket::setNonBlocking(bool on)
{
    const int flags = ::fcntl(m_descriptor, F_GETFL);
    return flags >= 0 && ::fcntl(m_descriptor, F_SETFL, on ? flags | O_NONBLOCK : flags & ~O_NONBLOCK) >= 0;
}

bool StreamSocket::connectSocket()
{
    // A stream can't be connected twice.
    if (m_used) {
        closeSocket();
        m_descriptor = openStream(m_endpoint.any.sa_family);
        m_deadline = Clock::now() + kConnectTimeout;
    }
    m_used = true;

    const int flags = ::fcntl(m_descriptor, F_GETFL);
    if (flags < 0) {
        engine::log("[connectSocket] Error fcntl(..., F_GETFL) (%s)\n", std::strerror(errno));
        return false;
    }
    if (::fcntl(m_descriptor, F_SETFL, flags | O_NONBLOCK) < 0) {
        engine::log("[connectSocket] Error fcntl(..., F_SETFL) (%s)\n", std::strerror(errno));
        return false;
    }
    const socklen_t length = m_endpoint.any.sa_family == AF_INET6 ? sizeof m_endpoint.v6 : sizeof m_endpoint.v4;
    if (::connect(m_descriptor, &m_endpoint.any, length) == 0) return true;
    if (errno != EINPROGRESS) {
        engine::log("[connectSocket] Error connecting %d - %s\n", errno, std::strerror(errno));
        return false;
    }
    engine::log("[connectSocket] EINPROGRESS in connect() - selecting\n");
    return waitConnected();
}

bool StreamSocket::waitConnected()
{
    const int ready = wait(m_descriptor, POLLOUT, millisecondsUntil(m_deadline));
    if (ready == 0 || (ready < 0 && errno == EINTR)) {
        engine::log("[connectSocket] Timeout in select() - Cancelling!\n");
        return false;
    }
    if (ready < 0) {
        engine::log("[connectSocket] Error connecting %d - %s\n", errno, std::strerror(errno));
        return false;
    }
    int error = 0;
    socklen_t length = sizeof error;
    if (::getsockopt(m_descriptor, SOL_SOCKET, SO_ERROR, &error, &length) < 0) {
        engine::log("[connectSocket] Error in getsockopt() %d - %s\n", errno, std::strerror(errno));
        return false;
    }
    if (error != 0) {
        engine::log("[connectSocket] Error in delayed connection() %d - %s\n", error, std::strerror(error));
        return false;
    }
    return true;
}

bool StreamSocket::hasPendingData(unsigned& count)
{
    count = 0;
    if (wait(m_descriptor, POLLIN, 0) == 0) return false;
    int bytes = 0;
    if (::ioctl(m_descriptor, FIONREAD, &bytes) < 0) return false;
    count = static_cast<unsigned>(bytes);
    return true;
}

bool StreamSocket::sendBytes(const void* data, int length, int& sent)
{
    const auto deadline = Clock::now() + kSendTimeout;
    sent = 0;
    while (sent < length) {
        const ssize_t n =
            ::send(m_descriptor, static_cast<const char*>(data) + sent, static_cast<size_t>(length - sent), MSG_NOSIGNAL | MSG_DONTWAIT);
        if (n >= 0) {
            sent += static_cast<int>(n);
            continue;
        }
        if (errno == EINTR) continue;
        const bool isFull = errno == EAGAIN || errno == EWOULDBLOCK;
        const int left = millisecondsUntil(deadline);
        if (isFull && left > 0 && wait(m_descriptor, POLLOUT, left) != 0) continue;
        if (sent == 0) sent = -1;
        return false;
    }
    return true;
}

bool StreamSocket::recvBytes(void* buffer, int size, int& received)
{
    received = static_cast<int>(::recv(m_descriptor, buffer, static_cast<size_t>(size), 0));
    return received >= 0;
}

std::unique_ptr<BaseClientSocket> SocketManager::createClientSocket(const std::string& host, unsigned port)
{
    const auto deadline = Clock::now() + kConnectTimeout;
    int error = 0;
    ENDPOINT endpoint{};
    const bool isV6 = isIPv6(host, port, error, endpoint);
    if (error != 0) return nullptr;
    const int descriptor = openStream(isV6 ? AF_INET6 : AF_INET);
    if (descriptor < 0) return nullptr;
    if (isV6) return std::make_unique<ClientSocketv6>(descriptor, endpoint, deadline);
    return std::make_unique<ClientSocketv4>(descriptor, endpoint, deadline);
}

bool SocketManager::isIPv6(const std::string& host, unsigned port, int& error, ENDPOINT& endpoint)
{
    engine::log("SocketManager::isIPv6*******************ip[%s], port[%d]", host, port);
    std::tie(error, endpoint) = resolve(host, Clock::now() + kConnectTimeout);
    engine::log("SocketManager::isIPv6*******************errorCode[%d]", error);
    if (error != 0) return false;
    const bool isV6 = endpoint.any.sa_family == AF_INET6;
    engine::log(isV6 ? "SocketManager::isIPv6*******************IPv6" : "SocketManager::isIPv6*******************IPv4");
    return isV6;
}

} // namespace varn
