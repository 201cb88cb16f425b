// Whatever bytes a server sends: the game takes them or gives the connection up, and plays on.
#include "engine/base/Log.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/ByteArray.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Request.h"
#include "game/net/requests/StageCSHelper.h"
#include "tests/net/Connected.h"
#include "tests/support/WatchedStage.h"

#include <google/protobuf/message.h>

#include <memory>
#include <random>

using namespace varn;

class FuzzTest : public test::Connected {
protected:
    std::string bytes(int most)
    {
        std::string out(static_cast<size_t>(number(0, most)), '\0');
        for (char& c : out) c = static_cast<char>(number(0, 255));
        return out;
    }
    int number(int from, int to) { return std::uniform_int_distribution<int>(from, to)(random); }

    void fill(google::protobuf::Message& message, int depth = 0)
    {
        using google::protobuf::FieldDescriptor;
        const auto* reflection = message.GetReflection();
        for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
            const FieldDescriptor* field = message.GetDescriptor()->field(i);
            const bool many = field->is_repeated();
            for (int count = many ? number(0, 3) : number(0, 5) > 0; count > 0; --count) {
                const int64_t value = numbers[static_cast<size_t>(number(0, static_cast<int>(numbers.size()) - 1))];
                const auto narrow = static_cast<int32_t>(value);
                const std::string text = number(0, 2) ? "%s%n,1,;x" : bytes(20);
                switch (field->type()) {
                case FieldDescriptor::TYPE_INT32:
                    many ? reflection->AddInt32(&message, field, narrow) : reflection->SetInt32(&message, field, narrow);
                    break;
                case FieldDescriptor::TYPE_INT64:
                    many ? reflection->AddInt64(&message, field, value) : reflection->SetInt64(&message, field, value);
                    break;
                case FieldDescriptor::TYPE_FLOAT:
                    many ? reflection->AddFloat(&message, field, static_cast<float>(value))
                         : reflection->SetFloat(&message, field, static_cast<float>(value));
                    break;
                case FieldDescriptor::TYPE_BOOL:
                    many ? reflection->AddBool(&message, field, value > 1) : reflection->SetBool(&message, field, value > 1);
                    break;
                case FieldDescriptor::TYPE_STRING:
                    many ? reflection->AddString(&message, field, text) : reflection->SetString(&message, field, text);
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

    std::vector<int64_t> numbers{0, 1, 2, 3, 5, 7, 100, 1001, 11001, -1, 2147483647, -2147483648LL, 9223372036854775807LL};
    std::mt19937 random{20240501};
};

namespace {

// What a stream holds for the scripts and for the replay, up to its end or to a length that no frame can have.
struct Content {
    explicit Content(std::string_view stream)
    {
        const auto number = [](std::string_view bytes) {
            uint32_t value = 0;
            for (const char byte : bytes.substr(0, 4)) value = value << 8 | static_cast<unsigned char>(byte);
            return static_cast<int32_t>(value);
        };
        while (stream.size() >= 8) {
            const int32_t length = number(stream);
            isRubbish = length < 8 || length > 1 << 20;
            if (isRubbish || static_cast<size_t>(length) > stream.size()) return;
            const int32_t id = number(stream.substr(4));
            const std::string_view body = stream.substr(8, static_cast<size_t>(length) - 8);
            if (id != 51) frames.emplace_back(id, body);
            else if (body.size() >= 4 && number(body) == 1383) records.emplace_back(body.substr(4));
            stream.remove_prefix(static_cast<size_t>(length));
        }
    }

    std::vector<std::pair<int, std::string>> frames;
    std::vector<std::string> records;
    bool isRubbish = false;
};

} // namespace

// Streams of good, damaged, invented and custom frames, each in pieces of its own: what is whole arrives, and no more.
TEST_F(FuzzTest, FrameReader)
{
    engine::setLogListener(nullptr);
    for (int id = 0; id < 8000; ++id) MsgIDMgr::Instance()->removeGCCallback(id); // they have the next test
    std::vector<std::string> records;
    ServerConfig::Instance()->setSwitch("save_release_msg", "false");
    test::WatchedStage stage;
    stage.onReplay = [&records](ByteArray& record) { records.emplace_back(record.content()); };
    const std::string inner("\0\0\x05\x67", 4);

    int givenUp = 0, replayed = 0;
    for (int round = 0; round < 200; ++round) {
        std::string stream;
        for (int i = number(1, 40); i > 0; --i) {
            const std::string body = bytes(number(0, 19) ? 60 : 20000);
            const std::string custom =
                number(0, 1) ? inner + body : (inner + body).substr(static_cast<size_t>(number(0, 1)), static_cast<size_t>(number(0, 5)));
            std::string frame = number(0, 2) ? test::frame(number(-5, 8000), body) : test::frame(51, custom);
            if (number(0, 40) == 0) frame[static_cast<size_t>(number(0, 7))] = static_cast<char>(number(0, 255));
            if (number(0, 80) == 0) frame.resize(static_cast<size_t>(number(0, static_cast<int>(frame.size()))));
            stream += frame;
        }
        const Content expected(stream);

        connection()->disconnect();
        server.dropClients();
        server.behave({.silent = true, .piece = round % 3 ? number(1, 4) * static_cast<int>(stream.size()) / 8 : 0});
        ASSERT_TRUE(connect());
        frames.clear();
        records.clear();
        server.sendRaw(stream);
        ASSERT_TRUE(stepUntil([&] {
            return frames.size() >= expected.frames.size() && records.size() >= expected.records.size() &&
                   connection()->getConnected() != expected.isRubbish;
        })) << "round "
            << round;
        step(2);

        std::vector<std::pair<int, std::string>> heard;
        for (const Request& frame : frames) heard.emplace_back(frame.id, frame.body);
        ASSERT_TRUE(heard == expected.frames && records == expected.records) << "round " << round;
        ASSERT_NE(connection()->getConnected(), expected.isRubbish) << "round " << round;
        givenUp += expected.isRubbish;
        replayed += static_cast<int>(records.size());
    }
    EXPECT_GT(givenUp, 20);
    EXPECT_GT(replayed, 200);
}

// Every message with fields left out and values that no server should send, some of them cut short.
TEST_F(FuzzTest, Bodies)
{
    engine::setLogListener(nullptr);
    int taken = 0;
    MsgIDMgr::Instance()->removeGCCallback(MsgId::SCRedirect); // the login would look its host up
    for (int id = 100; id < 8000; ++id) {
        const google::protobuf::Message* prototype = messageOfId(id);
        if (!prototype) continue;
        for (int i = 0; i < 8; ++i) {
            const std::unique_ptr<google::protobuf::Message> message(prototype->New());
            fill(*message);
            std::string body = message->SerializePartialAsString();
            if (i % 4 == 0) body.resize(static_cast<size_t>(number(0, static_cast<int>(body.size()))));
            MsgIDMgr::Instance()->doMsg(id, body);
        }
        ++taken;
    }
    EXPECT_EQ(taken, 1270);
    step(5);
}

// The other way round: every request of a player in the game, with his own buildings' ids among its odd values.
TEST_F(FuzzTest, Requests)
{
    engine::setLogListener(nullptr);
    const int64_t self = enterGame().human().id();
    await<msg::SCBuildingInfoEnd>();
    numbers.push_back(self);
    for (const auto& [id, building] : MainCityModel::Instance()->getBuildingList()) numbers.push_back(id);
    for (int id = MsgId::CSInitData; id < 8000; ++id) {
        const google::protobuf::Message* prototype = messageOfId(id);
        if (!prototype || !prototype->GetDescriptor()->name().starts_with("CS")) continue;
        for (int i = 0; i < 40; ++i) {
            const std::unique_ptr<google::protobuf::Message> request(prototype->New());
            fill(*request);
            sendRequest(*request);
        }
        step();
    }
    frames.clear();
    StageCSHelper::CSStageEnter();
    await<msg::SCStageEnterEnd>();
}
