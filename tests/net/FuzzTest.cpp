// Whatever bytes a server sends: the game takes them or gives the connection up, and plays on.
#include "engine/base/Log.h"
#include "game/core/app/Game.h"
#include "game/net/CustomIDMgr.h"
#include "tests/net/Connected.h"

#include <google/protobuf/message.h>

#include <iterator>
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
        constexpr int64_t kNumbers[] = {0, 1, 2, 3, 5, 7, 100, 1001, 11001, -1, 2147483647, -2147483648LL, 9223372036854775807LL};
        const auto* reflection = message.GetReflection();
        for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
            const FieldDescriptor* field = message.GetDescriptor()->field(i);
            const bool many = field->is_repeated();
            for (int count = many ? number(0, 3) : number(0, 5) > 0; count > 0; --count) {
                const int64_t value = kNumbers[number(0, std::size(kNumbers) - 1)];
                const auto narrow = static_cast<int32_t>(value);
                const std::string text = number(0, 2) ? "%s%n,1,;x" : bytes(20);
                switch (field->type()) {
                case FieldDescriptor::TYPE_INT32: many ? reflection->AddInt32(&message, field, narrow) : reflection->SetInt32(&message, field, narrow); break;
                case FieldDescriptor::TYPE_INT64: many ? reflection->AddInt64(&message, field, value) : reflection->SetInt64(&message, field, value); break;
                case FieldDescriptor::TYPE_FLOAT: many ? reflection->AddFloat(&message, field, static_cast<float>(value)) : reflection->SetFloat(&message, field, static_cast<float>(value)); break;
                case FieldDescriptor::TYPE_BOOL: many ? reflection->AddBool(&message, field, value > 1) : reflection->SetBool(&message, field, value > 1); break;
                case FieldDescriptor::TYPE_STRING: many ? reflection->AddString(&message, field, text) : reflection->SetString(&message, field, text); break;
                case FieldDescriptor::TYPE_MESSAGE:
                    if (depth < 3) fill(many ? *reflection->AddMessage(&message, field) : *reflection->MutableMessage(&message, field), depth + 1);
                    break;
                default: break;
                }
            }
        }
    }

    std::mt19937 random{20240501};
};

// Streams of good, damaged and invented frames, each in pieces of its own.
TEST_F(FuzzTest, FrameReader)
{
    engine::setLogListener(nullptr);
    for (int round = 0; round < 150; ++round) {
        if (!connection()->getConnected()) {
            ASSERT_TRUE(connect()) << "round " << round;
        }
        server.behave({.piece = round % 3 ? number(1, 3000) : 0});
        std::string stream;
        for (int i = number(1, 40); i > 0; --i) {
            std::string frame = test::frame(number(0, 4) ? MsgId::SCOpenBuildingFormationStart : number(-5, 8000), bytes(number(0, 9) ? 60 : 20000));
            if (number(0, 60) == 0) frame[static_cast<size_t>(number(0, 7))] = static_cast<char>(number(0, 255));
            if (number(0, 60) == 0) frame.resize(static_cast<size_t>(number(0, static_cast<int>(frame.size()))));
            stream += frame;
        }
        server.sendRaw(stream);
        step(number(1, 12));
        if (number(0, 5) == 0) connection()->disconnect();
    }
    // After all of that a good frame still arrives.
    connection()->disconnect();
    server.behave({});
    server.dropClients();
    ASSERT_TRUE(connect());
    frames.clear();
    entries.clear();
    server.sendRaw(test::numbered(5));
    ASSERT_TRUE(stepUntil([] { return !frames.empty(); }));
    EXPECT_EQ(diary(), "native 4088:5 script 4088:2");
}

// Every message with fields left out and values that no server should send, some of them cut short, and custom
// frames of all lengths.
TEST_F(FuzzTest, Bodies)
{
    engine::setLogListener(nullptr);
    int taken = 0;
    CustomIDMgr::Instance()->addGCCallback(0x01020304, [](std::string_view) {});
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
        CustomIDMgr::Instance()->doMsg(bytes(12));
    }
    EXPECT_EQ(taken, 1270);
    step(5);
}
