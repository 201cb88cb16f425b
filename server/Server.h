// The local game server: answers the game over real sockets and keeps its players. It knows nothing of the game's
// code but the message schema. The program calls step() in real time, a test between two frames.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>

namespace google::protobuf {
class Message;
}

namespace server {

class World;

// What lies between the server and the line, and answers who asks for the time. All else passes it as it is.
enum class Gateway {
    None,
    Forgetful, // some words of the time get lost
    Slow,      // or come a second late
    Hasty,     // tells it at once, while the server's own answers take their `delay`
    Talkative, // tells it each second, asked or not
    Thrifty,   // of questions that come together it answers the first
    Strict,    // answers ten a second
    Halting,   // no gateway, but a server that halts for half a second between two words
};

// How the server misbehaves, or sends a login elsewhere.
struct Behaviour {
    bool silent = false;                          // takes everything and says nothing
    bool stalled = false;                         // takes nothing either: what the game sends piles up
    int64_t delay = 0;                            // milliseconds that every answer waits
    int piece = 0;                                // what it says leaves in random pieces of at most so many bytes, one a step
    std::string refusal{};                        // why nobody may log in
    std::string redirect{};                       // "host:port" of the server that logins are sent on to
    std::map<std::string, std::string> answers{}; // by the path of an account service: what it says instead
    int queue = 0;                                // so many wait already: the server is full
    Gateway gateway = Gateway::None;
    unsigned habits = 0; // has those of a real one (Habits.h), by chance from this number on
};

struct Options {
    int port = 0; // of the first game server; 0 = any free one, for each of the three
    int httpPort = 0;
    int httpsPort = 0;
    std::string folder{};      // keeps players and battle records; empty = only while the server lives
    std::string content{};     // folder with the game's script archives, for prices and levels
    std::string files{};       // folder with the resource files that are offered over HTTP
    std::string certificate{}; // these two, in PEM form, for the account services; without them there are none
    std::string key{};
    bool platformLogins = false;      // gives a login to whoever names a platform account, without proof: for tests
    bool commands = false;            // obeys the developer panel, whoever opens it
    bool tutorial = false;            // players are led through it
    std::string secret{};             // signs the logins that are sent on; servers that share it take each other's
    std::function<int64_t()> clock{}; // milliseconds since 1970; empty = the system's clock
    std::function<void(int id, const std::string& body)> onRequest{};
    std::function<void()> onAnswered{};
    Behaviour behaviour{};
};

constexpr const char* kHost = "127.0.0.1";

class Server {
public:
    explicit Server(const Options& options);
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    // 0 when the server cannot listen. It is two game servers, 1 and 2: an account has other roles on each.
    int port(int serverId = 1) const;
    int httpPort() const;
    int httpsPort() const;
    // The settings document that leads a game here.
    std::string settings() const;
    // Takes what has come in and sends what is due; never waits.
    void step();
    // Whether all that was sent lies with the games, read or not. The system takes a moment, also within one machine.
    bool hasArrived() const;

    void behave(const Behaviour& behaviour);
    bool addAccount(const std::string& name, const std::string& password);
    // What it holds, for tests to look at and to arrange.
    World& world();
    int clients() const;
    // To every game that is connected.
    void send(const google::protobuf::Message& message);
    void sendRaw(const std::string& bytes);
    void dropClients();

private:
    struct State;
    std::unique_ptr<State> m_state;
};

} // namespace server
