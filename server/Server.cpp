#include "server/Server.h"

#include <account.pb.h>

#include <arpa/inet.h>
#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <vector>

namespace server {

namespace {

struct Client { int socket; std::string received; };

void put(std::string& out, uint32_t value)
{
    for (const int shift : {24, 16, 8, 0}) out += static_cast<char>(value >> shift);
}

uint32_t get(const std::string& in, size_t at)
{
    uint32_t value = 0;
    for (size_t i = 0; i < 4; ++i) value = value << 8 | static_cast<unsigned char>(in[at + i]);
    return value;
}

void send(Client& client, const google::protobuf::Message& message)
{
    const int id = message.GetDescriptor()->options().GetExtension(msgid);
    const std::string body = message.SerializeAsString();
    std::string frame;
    put(frame, static_cast<uint32_t>(body.size() + 8));
    put(frame, static_cast<uint32_t>(id));
    frame += body;
    if (::send(client.socket, frame.data(), frame.size(), MSG_NOSIGNAL) < 0) client.received.clear();
}

} // namespace

struct Server::State {
    int listener = -1;
    int port = 0;
    std::vector<Client> clients;
};

Server::Server(const Options& options) : m_state(std::make_unique<State>())
{
    m_state->listener = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    const int yes = 1;
    ::setsockopt(m_state->listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(options.port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    if (::bind(m_state->listener, reinterpret_cast<sockaddr*>(&address), length) != 0 || ::listen(m_state->listener, 16) != 0) return;
    ::getsockname(m_state->listener, reinterpret_cast<sockaddr*>(&address), &length);
    m_state->port = ntohs(address.sin_port);
}

Server::~Server()
{
    for (const Client& client : m_state->clients) ::close(client.socket);
    ::close(m_state->listener);
}

int Server::port() const { return m_state->port; }

void Server::step()
{
    const int fresh = ::accept4(m_state->listener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
    if (fresh >= 0) m_state->clients.push_back({fresh, {}});
    for (Client& client : m_state->clients) {
        char buffer[65536];
        const ssize_t n = ::recv(client.socket, buffer, sizeof buffer, 0);
        if (n > 0) client.received.append(buffer, static_cast<size_t>(n));
        while (client.received.size() >= 8 && get(client.received, 0) <= client.received.size()) {
            const uint32_t length = get(client.received, 0);
            const uint32_t id = get(client.received, 4);
            client.received.erase(0, length);
            if (id != 111) continue;
            varn::msg::SCLoginResult result;
            result.set_resultcode(1);
            send(client, result);
        }
    }
}

} // namespace server
