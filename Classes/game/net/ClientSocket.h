// One TCP stream to the game server. It never blocks once it is connected; connecting may wait five seconds.
#pragma once

#include "game/core/base/Singleton.h"

#include <netinet/in.h>
#include <sys/socket.h>

#include <chrono>
#include <memory>
#include <string>

namespace varn {

// One address with its port, in network byte order.
union ENDPOINT {
    sockaddr any;
    sockaddr_in v4;
    sockaddr_in6 v6;
};

class BaseClientSocket {
public:
    virtual ~BaseClientSocket() = default;
    virtual void setIP(const std::string& host, unsigned port) = 0;
    virtual bool closeSocket() = 0;
    // Connects to the resolved address. A socket that was connected before starts a stream of its own.
    virtual bool connectSocket() = 0;
    // True with a count of 0: the server closed the stream.
    virtual bool hasPendingData(unsigned& count) = 0;
    // All of it, or false. `sent` is -1 when nothing went out.
    virtual bool sendBytes(const void* data, int length, int& sent) = 0;
    virtual bool recvBytes(void* buffer, int size, int& received) = 0;
    virtual bool setNonBlocking(bool on) = 0;
};

class StreamSocket : public BaseClientSocket {
public:
    using Deadline = std::chrono::steady_clock::time_point;

    // The deadline is that of the first connection.
    StreamSocket(int descriptor, const ENDPOINT& endpoint, Deadline deadline)
        : m_descriptor(descriptor), m_endpoint(endpoint), m_deadline(deadline)
    {}
    StreamSocket(const StreamSocket&) = delete;
    StreamSocket& operator=(const StreamSocket&) = delete;
    ~StreamSocket() override { closeSocket(); }

    bool closeSocket() override;
    bool connectSocket() override;
    bool hasPendingData(unsigned& count) override;
    bool sendBytes(const void* data, int length, int& sent) override;
    bool recvBytes(void* buffer, int size, int& received) override;
    bool setNonBlocking(bool on) override;

protected:
    int m_descriptor;
    ENDPOINT m_endpoint;

private:
    bool waitConnected();

    Deadline m_deadline;
    bool m_used = false;
};

class ClientSocketv4 final : public StreamSocket {
public:
    using StreamSocket::StreamSocket;
    void setIP(const std::string&, unsigned port) override { m_endpoint.v4.sin_port = htons(static_cast<uint16_t>(port)); }
};

class ClientSocketv6 final : public StreamSocket {
public:
    using StreamSocket::StreamSocket;
    void setIP(const std::string&, unsigned port) override { m_endpoint.v6.sin6_port = htons(static_cast<uint16_t>(port)); }
};

class SocketManager : public Singleton<SocketManager> {
public:
    // Resolves the host and opens a socket of the family of its first address; null when that fails.
    std::unique_ptr<BaseClientSocket> createClientSocket(const std::string& host, unsigned port);
    bool isIPv6(const std::string& host, unsigned port, int& error, ENDPOINT& endpoint);
};

} // namespace varn
