// Whatever bytes a server sends: the game takes them or gives the connection up, and plays on.
#include "engine/base/Log.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/ByteArray.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Request.h"
#include "game/net/requests/StageCSHelper.h"
#include "tests/net/Connected.h"
#include "tests/support/OddValues.h"
#include "tests/support/WatchedStage.h"

#include <account.fwd.h>
#include <session.fwd.h>

using namespace varn;

class FuzzTest : public test::Connected, protected test::OddValues {
protected:
    FuzzTest() : OddValues(20240501) {}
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
            else if (body.size() > 4 && number(body) == 1383) records.emplace_back(body.substr(4));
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
            std::string body = like(*prototype)->SerializePartialAsString();
            if (i % 4 == 0) body.resize(static_cast<size_t>(number(0, static_cast<int>(body.size()))));
            MsgIDMgr::Instance()->doMsg(id, body);
        }
        ++taken;
    }
    EXPECT_GE(taken, 1270);
    step(5);
    gaps.take(); // odd numbers have no pictures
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
        for (int i = 0; i < 40; ++i) sendRequest(*like(*prototype));
        step();
    }
    frames.clear();
    StageCSHelper::CSStageEnter();
    await<msg::SCStageEnterEnd>();
}
