/*
 * Runs text commands by name, from code through run() or from one client at a time on a loopback
 * socket. listen() starts a thread that cuts what arrives into lines and posts them to the main
 * thread, where run() finds the handler. The table of commands has no lock, so it belongs to the
 * main thread; the socket thread leaves it alone.
 */
#include "engine/net/DebugConsole.h"

#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/base/Thread.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <map>

namespace engine {

struct DebugConsole::Server {
    struct Command {
        std::string help;
        std::function<void(const std::string&)> handler;
    };
    std::map<std::string, Command> commands;
    std::thread thread;
    std::atomic<bool> stopping = false;
    int socket = -1;

    void serve()
    {
        int client = -1;
        std::string text;
        while (!stopping) {
            pollfd waiting[2] = {{socket, POLLIN, 0}, {client, POLLIN, 0}};
            // The limit of 100 ms lets the loop notice stopping while nobody sends. Without a
            // client, only the listening socket is polled.
            if (::poll(waiting, client < 0 ? 1 : 2, 100) <= 0) continue;
            if (waiting[0].revents & POLLIN) {
                // A new connection replaces the old one, and text is cleared so that half a line
                // from the old client is not joined to the new one's.
                if (client >= 0) ::close(client);
                client = ::accept4(socket, nullptr, nullptr, SOCK_CLOEXEC);
                text.clear();
                continue;
            }
            char buffer[512];
            const ssize_t n = ::recv(client, buffer, sizeof buffer, 0);
            // Finished lines are already erased, so text holds one unfinished line; a client whose
            // line has grown past 4096 bytes is dropped.
            if (n <= 0 || text.size() > 4096) {
                ::close(client);
                client = -1;
                continue;
            }
            text.append(buffer, static_cast<size_t>(n));
            for (size_t end; (end = text.find('\n')) != std::string::npos; text.erase(0, end + 1))
                postToMainThread([line = text.substr(0, end)] { DebugConsole::instance().run(line); });
        }
        if (client >= 0) ::close(client);
    }
};

DebugConsole::DebugConsole() : m_server(std::make_unique<Server>()) {}
DebugConsole::~DebugConsole() { close(); }

DebugConsole& DebugConsole::instance()
{
    static DebugConsole console;
    return console;
}

void DebugConsole::add(const std::string& name, const std::string& help, std::function<void(const std::string&)> handler)
{
    m_server->commands[name] = {help, std::move(handler)};
}

void DebugConsole::remove(const std::string& name) { m_server->commands.erase(name); }

bool DebugConsole::run(const std::string& line)
{
    std::string text = line;
    while (!text.empty() && (text.back() == '\r' || text.back() == ' ')) text.pop_back();
    const size_t space = text.find(' ');
    const auto it = m_server->commands.find(text.substr(0, space));
    if (it == m_server->commands.end()) {
        for (const auto& [name, command] : m_server->commands) log("%s: %s", name, command.help);
        return false;
    }
    // A copy, because the handler may remove or replace its own command while it runs.
    const auto handler = it->second.handler;
    handler(space == std::string::npos ? std::string() : text.substr(space + 1));
    return true;
}

int DebugConsole::listen(int port)
{
    close();
    const int fd = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const int yes = 1;
    ::setsockopt(fd, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    // For port 0 the system picks one, and getsockname() writes it into address for the return
    // value.
    if (fd < 0 || ::bind(fd, reinterpret_cast<sockaddr*>(&address), length) != 0 || ::listen(fd, 1) != 0 ||
        ::getsockname(fd, reinterpret_cast<sockaddr*>(&address), &length) != 0) {
        if (fd >= 0) ::close(fd);
        return 0;
    }
    m_server->socket = fd;
    m_server->stopping = false;
    m_server->thread = startThread([this] { m_server->serve(); });
    if (m_server->thread.joinable()) return ntohs(address.sin_port);
    ::close(fd);
    return 0;
}

void DebugConsole::close()
{
    if (!m_server->thread.joinable()) return;
    m_server->stopping = true;
    // The thread still polls the socket, so it is closed after the join.
    m_server->thread.join();
    ::close(m_server->socket);
    m_server->socket = -1;
}

} // namespace engine
