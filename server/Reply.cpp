/*
 * Connects the games' requests with the features that answer them. Features enter their functions
 * in shared lists; Replies::answer() finds the one for a frame by its message id, after parsing
 * and checking the request, while tick() runs what is due by time. Client sends the replies and
 * sees to it that a player sits at one connection only. Message ids come from the schema itself,
 * for requests as for replies.
 */
#include "server/Reply.h"

#include "server/Calendar.h"
#include "server/Texts.h"
#include "server/league/Leagues.h"

#include <account.pb.h>
#include <session.pb.h>

#include <chrono>
#include <filesystem>
#include <map>
#include <stdexcept>

namespace server {

namespace {

int64_t systemTime()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

// A clock that the caller supplies is kept, so time can be driven from outside.
Options complete(Options options)
{
    if (!options.clock) options.clock = systemTime;
    if (!options.folder.empty()) std::filesystem::create_directories(options.folder);
    return options;
}

// Collects an empty message for each request type, by id. Only files that msgCpp.proto imports
// directly are searched, and only their outermost types whose names begin with "CS"; any other is
// refused as unknown.
std::map<int, const google::protobuf::Message*> readRequests()
{
    std::map<int, const google::protobuf::Message*> requests;
    const google::protobuf::FileDescriptor* schema = google::protobuf::DescriptorPool::generated_pool()->FindFileByName("msgCpp.proto");
    for (int f = 0; f < schema->dependency_count(); ++f)
        for (int m = 0; m < schema->dependency(f)->message_type_count(); ++m) {
            const google::protobuf::Descriptor* type = schema->dependency(f)->message_type(m);
            if (type->name().starts_with("CS"))
                requests.emplace(idOf(type), google::protobuf::MessageFactory::generated_factory()->GetPrototype(type));
        }
    return requests;
}

// Null for an id that no request has.
const google::protobuf::Message* requestOf(int id)
{
    // Built at the first request and kept. The prototypes belong to protobuf's factory and are not
    // to be deleted.
    static const auto requests = readRequests();
    const auto it = requests.find(id);
    return it == requests.end() ? nullptr : it->second;
}

} // namespace

World::World(const Options& given) : options(complete(given)), players(given.folder), tables(given.content), chance(given.behaviour.habits)
{}

Client* World::clientOf(int64_t playerId)
{
    const auto it = std::find_if(clients.begin(), clients.end(), [playerId](const Client& client) { return client.playerId == playerId; });
    // 0 is the id of nobody, so it must not find a connection where no one is logged in.
    return playerId == 0 || it == clients.end() ? nullptr : &*it;
}

// A static inside the function, as in the other lists here, exists from the first call on, so
// entries can be made even before main() begins.
std::vector<AtLogin::Function>& AtLogin::all()
{
    static std::vector<Function> functions;
    return functions;
}

std::vector<AtLogin::Function>& AtMidnight::all()
{
    static std::vector<AtLogin::Function> functions;
    return functions;
}

std::vector<AtStart::Function>& AtStart::all()
{
    static std::vector<Function> functions;
    return functions;
}

int idOf(const google::protobuf::Descriptor* type) { return type->options().GetExtension(msgid); }

// Nothing goes out when the server is silent or the client's habits keep the message back.
void Client::send(const google::protobuf::Message& message)
{
    if (world.options.behaviour.silent || habits.keep(message)) return;
    lastSent = world.now();
    // The delay moves only the time given to the stream: at 5000 with a delay of 200 it gets 5200,
    // while lastSent stays 5000.
    stream.send(idOf(message.GetDescriptor()), message.SerializeAsString(), lastSent + world.options.behaviour.delay);
}

void Client::sendCustom(int innerId, const std::string& bytes)
{
    if (world.options.behaviour.silent) return;
    std::string body;
    // Custom replies share one outer id, so the inner one leads the body. Habits are not consulted
    // for them.
    putNumber(body, innerId);
    lastSent = world.now();
    stream.send(kCustomReply, body + bytes, lastSent + world.options.behaviour.delay);
}

void Client::notify(const std::string& text)
{
    msg::SCErrorNotice notice;
    notice.set_content(text);
    notice.set_type(0);
    send(notice);
}

void Client::mark(int type, int64_t count)
{
    msg::SCPrompt told;
    told.set_type(type);
    told.set_subtype(0);
    told.set_count(static_cast<int>(count));
    send(told);
}

void Client::seat(int64_t id)
{
    // Whoever sat here before leaves first; done later, this would clear the new seat.
    unseat();
    playerId = id;
    // Without today's date the first tick() would take the login for a midnight.
    day = dayOf(world);
    for (Client& other : world.clients) {
        if (&other == this || other.playerId != id) continue;
        msg::SCHumanKick kick;
        kick.set_reason("You have logged in elsewhere.");
        // Sent before the connection is told to close, which it does only after sending, so the
        // game still learns the reason.
        other.send(kick);
        other.unseat();
        other.account.clear();
        other.stream.closeWhenSent();
    }
}

void Client::unseat()
{
    // Fetched before the seat is cleared, since afterwards the player could no longer be found
    // through it.
    saved::Player* gone = player();
    static_cast<Seat&>(*this) = {};
    if (gone) noteGone(world, *gone);
}

std::map<int, Replies::Entry>& Replies::entries()
{
    static std::map<int, Entry> all;
    return all;
}

std::vector<std::function<void(Client&, saved::Player&)>>& Replies::ticks()
{
    static std::vector<std::function<void(Client&, saved::Player&)>> all;
    return all;
}

std::vector<void (*)(World&, saved::Player&)>& Replies::starts()
{
    static std::vector<void (*)(World&, saved::Player&)> all;
    return all;
}

void Replies::enter(const google::protobuf::Message& prototype, bool needsPlayer, Answer answer)
{
    // Two features for one message would depend on the order of entry, so the second throws.
    if (!entries().emplace(idOf(prototype.GetDescriptor()), Entry{needsPlayer, std::move(answer)}).second)
        throw std::logic_error("two replies answer " + prototype.GetTypeName());
}

void Replies::answer(Client& client, const Frame& frame)
{
    const google::protobuf::Message* prototype = requestOf(frame.id);
    if (!prototype) return client.refuse("There is no such request.");
    const std::unique_ptr<google::protobuf::Message> request(prototype->New());
    // Parsing leniently leaves missing required fields to IsInitialized(), so both kinds of
    // failure get the same refusal.
    if (!request->ParsePartialFromString(frame.body) || !request->IsInitialized()) return client.refuse("The request is incomplete.");
    if (!isModest(*request)) return client.refuse("This request is too long or broken.");
    const auto it = entries().find(frame.id);
    if (it == entries().end()) {
        const std::string& name = prototype->GetDescriptor()->name();
        // Each name is reported once; the game gets no reply.
        if (client.world.unanswered.insert(name).second) std::fprintf(stderr, "no feature answers %s\n", name.c_str());
        return;
    }
    if (it->second.needsPlayer && !client.player()) return client.refuse("Please log in first.");
    // Holds references to locals of this call, so it must not be kept for later.
    const auto grant = [&] { it->second.answer(client, *request); };
    // Requests that need no player, such as those before a login, bypass the habits.
    if (it->second.needsPlayer && client.world.options.behaviour.habits) client.habits.answer(*request, grant);
    else grant();
}

void Replies::tick(Client& client)
{
    saved::Player* player = client.player();
    if (!player) return;
    // The new day is stored before the functions run, so they run once for each change, even if
    // several days have passed: from day 10 to 12 is one midnight.
    if (const int64_t today = dayOf(client.world); std::exchange(client.day, today) != today)
        for (const AtLogin::Function begin : AtMidnight::all()) begin(client, *player);
    for (const auto& function : ticks()) function(client, *player);
}

void Replies::equip(World& world, saved::Player& newPlayer)
{
    for (const auto function : starts()) function(world, newPlayer);
    world.players.changed();
}

} // namespace server
