/*
 * Runs two game servers and the HTTP services over one World, on sockets that do not wait. A call
 * to step() takes new connections, lets each client read, answer and tick, saves the players, and
 * then flushes the streams and drops closed ones. Replies go through each client's stream, and
 * step() flushes those only after a successful save. Both doors put their clients into the one
 * list of the World, told apart by serverId.
 */
#include "server/Server.h"

#include "server/HttpServices.h"
#include "server/Neighbours.h"
#include "server/league/Leagues.h"

#include <battle_report.pb.h>
#include <session.pb.h>

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <openssl/rand.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <list>

namespace server {

namespace {

// A game gives up a connection that stays silent for twenty seconds after a request.
constexpr int64_t kPingAfter = 5'000;
// Then the others have their turn.
constexpr int kFramesAtOnce = 50;

// Returns a listener that does not block, or -1. On failure found is left as it was, so a door
// that cannot listen keeps port 0. With port 0 the system picks one, which getsockname then reads
// back.
int listenOn(const char* host, int port, int& found)
{
    const int listener = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    const int yes = 1;
    ::setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = ::inet_addr(host);
    socklen_t length = sizeof address;
    if (::bind(listener, reinterpret_cast<sockaddr*>(&address), length) != 0 || ::listen(listener, 16) != 0) {
        ::close(listener);
        return -1;
    }
    ::getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
    found = ntohs(address.sin_port);
    return listener;
}

// Works on its own copy, so the caller's options keep their empty secret. Servers that are to
// accept each other's logins must be given the same one, since 32 random bytes differ with each
// start.
Options withSecret(Options options)
{
    if (options.secret.empty()) {
        options.secret.resize(32);
        RAND_bytes(reinterpret_cast<unsigned char*>(options.secret.data()), static_cast<int>(options.secret.size()));
    }
    return options;
}

} // namespace

struct Server::State {
    explicit State(const Options& options) : world(withSecret(options)) {}

    void accept(int listener, int serverId);
    void dropClosed();
    void serve(Client& client);
    void answer(Client& client, const Frame& frame);

    // Must stay the first member: clients refers into it, and http, which is built on it, has to
    // be destroyed before it.
    World world;
    struct Door {
        int serverId;
        int listener = -1;
        int port = 0;
    };
    // Server 1 is at index 0 and server 2 at index 1; port() relies on this order.
    Door doors[2] = {{1}, {2}};
    std::list<Client>& clients = world.clients;
    std::unique_ptr<HttpServices> http;
};

Server::Server(const Options& options) : m_state(std::make_unique<State>(options))
{
    settleNeighbours(world());
    foundNeighbourLeagues(world());
    for (const AtStart::Function furnish : AtStart::all()) furnish(world());
    // Only server 1 gets the configured port, the other takes any free one. The doors open after
    // the world is furnished, and before the HTTP services, which need both port numbers.
    for (State::Door& door : m_state->doors) door.listener = listenOn(kHost, door.serverId == 1 ? options.port : 0, door.port);
    m_state->http = std::make_unique<HttpServices>(m_state->world, port(1), port(2));
}

Server::~Server()
{
    // The HTTP services use the world and go first. The players are saved last, when nothing is
    // left that could still change them.
    m_state->http.reset();
    m_state->clients.clear();
    for (const State::Door& door : m_state->doors)
        if (door.listener >= 0) ::close(door.listener);
    m_state->world.players.save();
}

int Server::port(int serverId) const { return m_state->doors[serverId == 1 ? 0 : 1].port; }
int Server::httpPort() const { return m_state->http->port(); }
int Server::httpsPort() const { return m_state->http->securePort(); }
std::string Server::settings() const { return m_state->http->settings(); }

void Server::step()
{
    m_state->http->step();
    for (const State::Door& door : m_state->doors) m_state->accept(door.listener, door.serverId);
    for (Client& client : m_state->clients) m_state->serve(client);
    // Nothing is told before it is kept.
    if (world().players.save() && !world().options.behaviour.stalled)
        for (Client& client : m_state->clients) client.stream.flush(world().now(), world().options.behaviour.piece);
    m_state->dropClosed();
}

void Server::State::accept(int listener, int serverId)
{
    // Takes all that wait, until accept4 fails because none is left. A listener of -1 fails at
    // once, so a closed door needs no check.
    for (int socket; (socket = ::accept4(listener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK)) >= 0;) {
        // What is said leaves at once: a test's clock runs faster than the system's timers.
        const int yes = 1;
        ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        // Built in place in a std::list, because its habits and timekeeper hold a reference to the
        // client itself: it must never move.
        clients.emplace_back(world, socket, serverId);
    }
}

void Server::State::dropClosed()
{
    // Two passes, so that each unseat() runs while all clients are still in the list.
    for (Client& client : clients)
        if (!client.stream.isOpen()) client.unseat();
    clients.remove_if([](const Client& client) { return !client.stream.isOpen(); });
}

// What goes wrong for one game ends its connection, and nobody else's.
void Server::State::serve(Client& client)
try {
    // Returns before receive(), so the bytes stay in the system's buffers and the game feels the
    // jam.
    if (world.options.behaviour.stalled) return;
    client.stream.receive();
    Frame frame;
    // The count and the halt are tested before take(), so no frame is taken out and then left
    // unanswered. After 50 frames the rest waits for the next step.
    for (int i = 0; i < kFramesAtOnce && !client.timekeeper.isHalting() && client.stream.take(frame); ++i) answer(client, frame);
    Replies::tick(client);
    client.habits.tick();
    client.timekeeper.tick(); // after what its word is to date
    // With lastSent at 10'000 the ping is due from 15'000 on. A new client starts with the time of
    // its connection, so this holds before any login too.
    if (world.now() - client.lastSent >= kPingAfter) client.send(msg::SCPing());
} catch (const std::exception& fault) {
    std::fprintf(stderr, "a game is cut off: %s\n", fault.what());
    // Only closed here, since step() is still walking the list; dropClosed() removes it at the end
    // of the same step.
    client.stream.close();
}

void Server::State::answer(Client& client, const Frame& frame)
{
    if (world.options.onRequest) world.options.onRequest(frame.id, frame.body);
    // A custom request gets no reply and no onAnswered. Its body is a four-byte number and then
    // the record, so a body of 4 bytes holds no record and is ignored.
    if (frame.id != kCustomRequest) {
        Replies::answer(client, frame);
        if (world.options.onAnswered) world.options.onAnswered();
        return;
    }
    // The record of the battle whose result came before it.
    if (frame.body.size() > 4 && getNumber(frame.body, 0) == idOf(msg::CSBattleReport::descriptor()) && client.playerId &&
        client.lastBattle)
        world.saveRecord(client.lastBattle, frame.body.substr(4));
}

void Server::behave(const Behaviour& behaviour)
{
    // Compared before the old behaviour is overwritten. Changing only the delay, for example,
    // leaves the sequence of chance running instead of starting it again.
    if (behaviour.habits != world().options.behaviour.habits) world().chance.seed(behaviour.habits);
    world().options.behaviour = behaviour;
}
bool Server::addAccount(const std::string& name, const std::string& password) { return m_state->world.players.addAccount(name, password); }
World& Server::world() { return m_state->world; }
bool Server::hasArrived() const
{
    // Also true when no game is connected.
    return std::ranges::all_of(m_state->clients, [](const Client& c) { return c.stream.hasArrived(); });
}
int Server::clients() const { return static_cast<int>(m_state->clients.size()); }

void Server::send(const google::protobuf::Message& message)
{
    for (Client& client : m_state->clients) client.send(message);
}

void Server::sendRaw(const std::string& bytes)
{
    for (Client& client : m_state->clients) client.stream.sendRaw(bytes, m_state->world.now());
}

// Clears the list at once, so it must not be called from a callback that runs while step() walks
// the clients.
void Server::dropClients() { m_state->clients.clear(); }

} // namespace server
