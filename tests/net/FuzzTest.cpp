// Whatever bytes a server sends: the game takes them or gives the connection up, and plays on.
#include "engine/base/Log.h"
#include "game/core/app/Game.h"
#include "game/net/CustomIDMgr.h"
#include "tests/net/Connected.h"

#include <google/protobuf/message.h>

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

// Damaged bodies of every message that has a handler, and custom frames of all lengths.
TEST_F(FuzzTest, Bodies)
{
    engine::setLogListener(nullptr);
    int taken = 0;
    CustomIDMgr::Instance()->addGCCallback(0x01020304, [](std::string_view) {});
    for (int id = 100; id < 8000; ++id) {
        const google::protobuf::Message* prototype = messageOfId(id);
        if (!prototype) continue;
        for (int i = 0; i < 6; ++i) MsgIDMgr::Instance()->doMsg(id, bytes(40));
        ++taken;
        CustomIDMgr::Instance()->doMsg(bytes(12));
    }
    EXPECT_EQ(taken, 1270);
    step(5);
}
