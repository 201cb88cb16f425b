// Server messages as texts, which take the way of a received frame: through the registry and their handlers.
//
//     receive<msg::SCOpenedClouds>("clouds: 3 clouds: 4");
#pragma once

#include "game/net/MsgIDMgr.h"
#include "game/net/MsgSchema.h"
#include "tests/support/ModelTest.h"

#include <google/protobuf/text_format.h>

namespace test {

inline void readText(const std::string& text, google::protobuf::Message& message)
{
    google::protobuf::TextFormat::Parser parser;
    parser.AllowPartialMessage(true);
    EXPECT_TRUE(parser.ParseFromString(text, &message)) << text;
}

template <class Message>
Message messageOf(const std::string& text)
{
    Message message;
    readText(text, message);
    return message;
}

class MessageTest : public ModelTest {
protected:
    template <class Message>
    void receive(const std::string& text)
    {
        const auto message = messageOf<Message>(text);
        registry.doMsg(varn::idOfMessage(message), message.SerializePartialAsString());
    }

    varn::MsgIDMgr registry;
};

} // namespace test
