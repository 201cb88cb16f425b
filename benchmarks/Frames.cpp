// What a received frame costs besides the parsing of its message: reading, cutting, finding the handler and asking
// the scripts. The handlers only count, no script listens and nobody reads the log.
#include "benchmarks/Bench.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/event/Time.h"
#include "game/net/CustomIDMgr.h"
#include "game/net/MsgIDMgr.h"
#include "game/net/MsgManager.h"
#include "game/net/MsgSchema.h"

#include <bag.fwd.h>
#include <battle_events.fwd.h>
#include <chat.fwd.h>
#include <city.fwd.h>
#include <mail.fwd.h>
#include <session.fwd.h>

#include <google/protobuf/message.h>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <memory>
#include <string>
#include <thread>
#include <vector>

using namespace varn;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace {

constexpr int kFrames = 200'000;

// Battle, city and chat as they come in a busy minute.
constexpr int kMix[] = {
    MsgId::SCFightMove,       MsgId::SCFightAtk,           MsgId::SCFightHpChg, MsgId::SCFightMove,      MsgId::SCFightStop,
    MsgId::SCHumanInfoChange, MsgId::SCServerTime,         MsgId::SCInformMsg,  MsgId::SCCommonBuilding, MsgId::SCBuildingTroopTarmac,
    MsgId::SCItemChange,      MsgId::SCBattleRealTimeData, MsgId::SCMailChange,
};

struct Sample {
    int id;
    std::string body;
};

// Every field set, lists with three entries.
void fill(Message& message, int depth = 0)
{
    const auto* reflection = message.GetReflection();
    for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor* field = message.GetDescriptor()->field(i);
        for (int k = 0; k < (field->is_repeated() ? 3 : 1); ++k) {
            const bool many = field->is_repeated();
            switch (field->type()) {
            case FieldDescriptor::TYPE_INT32:
                many ? reflection->AddInt32(&message, field, 1000 * i) : reflection->SetInt32(&message, field, 1000 * i);
                break;
            case FieldDescriptor::TYPE_INT64:
                many ? reflection->AddInt64(&message, field, 100'000 + i) : reflection->SetInt64(&message, field, 100'000 + i);
                break;
            case FieldDescriptor::TYPE_FLOAT:
                many ? reflection->AddFloat(&message, field, 0.5f) : reflection->SetFloat(&message, field, 0.5f);
                break;
            case FieldDescriptor::TYPE_BOOL:
                many ? reflection->AddBool(&message, field, true) : reflection->SetBool(&message, field, true);
                break;
            case FieldDescriptor::TYPE_STRING:
                many ? reflection->AddString(&message, field, "some text") : reflection->SetString(&message, field, "some text");
                break;
            case FieldDescriptor::TYPE_MESSAGE:
                if (depth < 3)
                    fill(many ? *reflection->AddMessage(&message, field) : *reflection->MutableMessage(&message, field), depth + 1);
                break;
            default: break;
            }
        }
    }
}

std::vector<Sample> samples()
{
    std::vector<Sample> all;
    for (const int id : kMix) {
        const std::unique_ptr<Message> message(messageOfId(id)->New());
        fill(*message);
        all.push_back({id, message->SerializePartialAsString()});
    }
    return all;
}

// Sends the same frames to every connection.
class Peer {
public:
    explicit Peer(const std::vector<Sample>& samples) : m_listener(::socket(AF_INET, SOCK_STREAM, 0))
    {
        for (int i = 0; i < kFrames; ++i) {
            const Sample& sample = samples[static_cast<size_t>(i) % samples.size()];
            for (const auto value : {static_cast<uint32_t>(sample.body.size() + 8), static_cast<uint32_t>(sample.id)})
                for (const int shift : {24, 16, 8, 0}) m_stream += static_cast<char>(value >> shift);
            m_stream += sample.body;
        }
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        ::bind(m_listener, reinterpret_cast<sockaddr*>(&address), length);
        ::listen(m_listener, 1);
        ::getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &length);
        port = ntohs(address.sin_port);
    }

    std::thread serve()
    {
        return std::thread([this] {
            const int game = ::accept(m_listener, nullptr, nullptr);
            for (size_t sent = 0; sent < m_stream.size();) {
                const ssize_t n = ::send(game, m_stream.data() + sent, m_stream.size() - sent, MSG_NOSIGNAL);
                if (n <= 0) break;
                sent += static_cast<size_t>(n);
            }
            ::close(game);
        });
    }

    unsigned port = 0;

private:
    int m_listener;
    std::string m_stream;
};

int counted = 0;

} // namespace

BENCH(frames, 1.2, "parsing the bodies of the same 200,000 messages")
{
    engine::setLogToConsole(false);
    // What the connection needs of the game, for as long as the measure runs.
    new ResponderManager();
    new Time();
    new MsgIDMgr();
    new CustomIDMgr();
    new MsgManager();
    const std::vector<Sample> all = samples();
    for (const Sample& sample : all) {
        MsgIDMgr::Instance()->removeGCCallback(sample.id);
        MsgIDMgr::Instance()->addGCCallback(sample.id, [](Message*) { ++counted; });
    }
    Peer peer(all);
    MsgManager* connection = MsgManager::Instance();

    const auto receive = [&] {
        std::thread sender = peer.serve();
        connection->connect("127.0.0.1", peer.port);
        counted = 0;
        double seconds = 0;
        while (counted < kFrames) {
            // A tick with nothing to read costs next to nothing, but the sender needs the time.
            const int before = counted;
            const double start = bench::cpuTime();
            connection->processMsg();
            if (counted > before) seconds += bench::cpuTime() - start;
            else std::this_thread::yield();
        }
        connection->disconnect();
        sender.join();
        return seconds;
    };
    const auto parse = [&] {
        const double start = bench::cpuTime();
        for (int i = 0; i < kFrames; ++i) {
            const Sample& sample = all[static_cast<size_t>(i) % all.size()];
            const std::unique_ptr<Message> message(messageOfId(sample.id)->New());
            message->ParsePartialFromString(sample.body);
        }
        return bench::cpuTime() - start;
    };
    return bench::ratioOfTimes(receive, parse, 10);
}
