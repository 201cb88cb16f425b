#include "tests/support/LocalServer.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>

namespace test {

namespace {

std::string readRequest(int client)
{
    std::string request;
    char buffer[65536];
    for (;;) {
        const size_t head = request.find("\r\n\r\n");
        if (head != std::string::npos) {
            const size_t field = request.find("Content-Length: ");
            const size_t body = field < head ? std::strtoul(request.c_str() + field + 16, nullptr, 10) : 0;
            if (request.size() >= head + 4 + body) return request;
        }
        const ssize_t n = ::recv(client, buffer, sizeof buffer, 0);
        if (n <= 0) return request;
        request.append(buffer, static_cast<size_t>(n));
    }
}

} // namespace

std::string httpAnswer(const std::string& status, const std::string& body, const std::string& headers)
{
    return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\nConnection: close\r\n" + headers + "\r\n" +
           body;
}

LocalServer::LocalServer(Answer answer) : m_answer(std::move(answer)), m_listener(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    if (::bind(m_listener, reinterpret_cast<sockaddr*>(&address), length) != 0 || ::listen(m_listener, 16) != 0 ||
        ::getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &length) != 0)
        std::abort();
    m_port = ntohs(address.sin_port);
    m_thread = std::thread([this] { serve(); });
}

LocalServer::~LocalServer()
{
    m_stopping = true;
    m_thread.join();
    ::close(m_listener);
}

std::string LocalServer::url(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(m_port) + path; }

std::vector<std::string> LocalServer::requests() const
{
    const std::lock_guard lock(m_mutex);
    return m_requests;
}

void LocalServer::serve()
{
    std::vector<int> silent;
    while (!m_stopping) {
        pollfd waiting{m_listener, POLLIN, 0};
        if (::poll(&waiting, 1, 20) <= 0) continue;
        const int client = ::accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC);
        const std::string request = readRequest(client);
        {
            const std::lock_guard lock(m_mutex);
            m_requests.push_back(request);
        }
        const std::optional<std::string> answer = m_answer(request);
        if (!answer) {
            silent.push_back(client);
            continue;
        }
        for (size_t sent = 0; sent < answer->size();) {
            const ssize_t n = ::send(client, answer->data() + sent, answer->size() - sent, MSG_NOSIGNAL);
            if (n <= 0) break;
            sent += static_cast<size_t>(n);
        }
        ::close(client);
    }
    for (const int client : silent) ::close(client);
}

} // namespace test
