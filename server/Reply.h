// How the features answer. Each has a file below replies/ that names its functions once:
//
//     static void move(Client& client, saved::Player& player, const msg::CSMoveBuilding& request) { ... }
//     static const Replies city{&move, &upgrade};
//
// A function that takes the player is called only when he is in the game. A request that lacks required fields, or
// comes too early, is refused before it gets here. One that takes the world and a player gives a new player what
// he starts with. Beside them stand what a feature tells a player who enters or who plays into the
// next day, and what it puts into the world:
//
//     static const AtLogin greeting{&sendMails};
//     static const AtMidnight nextGift{&offerGift};
//     static const AtStart furnishing{&foundLeagues};
//
// What a feature keeps it declares in a file of its own below kept/, as an extension of saved.Player or saved.World.
#pragma once

#include "server/Habits.h"
#include "server/Players.h"
#include "server/Server.h"
#include "server/Stream.h"
#include "server/Tables.h"
#include "server/Timekeeper.h"

#include <google/protobuf/message.h>

#include <functional>
#include <list>
#include <memory>
#include <random>
#include <set>
#include <string>

namespace server {

namespace msg = varn::msg;

class Client;

// What all games share.
class World {
public:
    explicit World(const Options& given);

    int64_t now() const { return options.clock(); }
    void saveRecord(int64_t id, const std::string& record) { players.saveRecord(id, record); }
    std::string loadRecord(int64_t id) { return players.loadRecord(id); }
    // Null while that player is not in the game.
    Client* clientOf(int64_t playerId);

    Options options;
    Players players;
    Tables tables;
    std::list<Client> clients;
    std::set<std::string> unanswered{}; // the requests that came and that no feature answers
    std::minstd_rand chance{};          // of the habits
};

struct RunningBattle;

// What a connection holds of the player who is in the game.
struct Seat {
    int64_t playerId = 0;                  // 0 until he has entered
    std::shared_ptr<RunningBattle> battle; // that he fights now
    int64_t lastBattle = 0;                // whose record he may still send
    bool hasMap = false;                   // the game holds the places of the world map
    int64_t lastTime = 0;                  // when it was told the time
    int64_t day = 0;                       // that the game has been told of
};

// One connected game.
class Client : public Seat {
public:
    Client(World& shared, int socket, int server) : world(shared), stream(socket), serverId(server), lastSent(shared.now()) {}

    void send(const google::protobuf::Message& message);
    void sendCustom(int innerId, const std::string& bytes);
    // A notice that the player sees.
    void notify(const std::string& text);
    // The mark of a button, or its number; none for 0.
    void mark(int type, int64_t count);
    // Says why a request is not done.
    void refuse(const std::string& reason) { notify(reason); }
    saved::Player* player() const { return playerId ? world.players.find(playerId) : nullptr; }
    // He is in one game at a time: this one from now on, without anything of the player before him.
    void seat(int64_t id);
    // His league hears that he has gone.
    void unseat();

    World& world;
    Stream stream;
    int serverId;
    std::string account; // empty until the login
    int64_t lastSent;
    Habits habits{*this};
    Timekeeper timekeeper{*this};
};

int idOf(const google::protobuf::Descriptor* type);

// After the player's own data and his city.
struct AtLogin {
    using Function = void (*)(Client&, saved::Player&);
    explicit AtLogin(Function function) { all().push_back(function); }
    static std::vector<Function>& all();
};

// When a day begins, for every player in the game.
struct AtMidnight {
    explicit AtMidnight(AtLogin::Function function) { all().push_back(function); }
    static std::vector<AtLogin::Function>& all();
};

// At every start of the server, when the neighbours are there: also on a world that has been furnished before.
struct AtStart {
    using Function = void (*)(World&);
    explicit AtStart(Function function) { all().push_back(function); }
    static std::vector<Function>& all();
};

class Replies {
public:
    template <class... F>
    explicit Replies(F... functions)
    {
        (add(functions), ...);
    }

    // Every request of the schema is checked; a good one that no feature answers is noted.
    static void answer(Client& client, const Frame& frame);
    // What happens by itself, for every player in the game.
    static void tick(Client& client);
    static void equip(World& world, saved::Player& newPlayer);

private:
    using Answer = std::function<void(Client&, const google::protobuf::Message&)>;
    struct Entry {
        bool needsPlayer;
        Answer answer;
    };
    static void enter(const google::protobuf::Message& prototype, bool needsPlayer, Answer answer);
    static std::map<int, Entry>& entries();
    static std::vector<std::function<void(Client&, saved::Player&)>>& ticks();
    static std::vector<void (*)(World&, saved::Player&)>& starts();

    template <class M>
    static void add(void (*function)(Client&, const M&))
    {
        enter(M::default_instance(), false,
              [function](Client& client, const google::protobuf::Message& m) { function(client, static_cast<const M&>(m)); });
    }
    template <class M>
    static void add(void (*function)(Client&, saved::Player&, const M&))
    {
        enter(M::default_instance(), true, [function](Client& client, const google::protobuf::Message& m) {
            function(client, *client.player(), static_cast<const M&>(m));
        });
    }
    static void add(void (*function)(Client&, saved::Player&)) { ticks().emplace_back(function); }
    static void add(void (*function)(World&, saved::Player&)) { starts().push_back(function); }
};

// For a request that wants nothing of this server.
template <class M>
void takeNote(Client&, const M&)
{}

} // namespace server
