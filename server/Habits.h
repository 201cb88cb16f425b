// The ways of a real server, which lie between the replies and the line. It speaks unasked, refuses what it would have
// granted a moment ago, leaves out what is optional and says the rest in an order of its own.
//
// What it says is true, and all that belongs to a request has left before the next one is answered. Only a battle or a base
// that was asked for may take its time, and a battle may never come.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <vector>

namespace google::protobuf {
class Message;
}

namespace server::saved {
class Player;
}

namespace server {

class Client;

class Habits {
public:
    explicit Habits(Client& client) : m_client(client) {}

    // Grants what a player asks for, or refuses it.
    void answer(const google::protobuf::Message& request, const std::function<void()>& grant);
    // Keeps what a reply says until the whole answer is known. False for what answers nothing.
    bool keep(const google::protobuf::Message& message);
    // What nobody has asked for, and what has taken its time.
    void tick();

private:
    using Words = std::vector<std::unique_ptr<google::protobuf::Message>>;

    int below(int count);
    bool happens(int oneIn) { return below(oneIn) == 0; }
    void refuse(const google::protobuf::Message& request);
    void say(Words words);
    // Said later, or never.
    bool isPutOff(std::unique_ptr<google::protobuf::Message>& message);
    void speakUnasked(saved::Player& player);

    struct Later {
        int64_t due;
        std::unique_ptr<google::protobuf::Message> message;
    };

    Client& m_client;
    bool m_isAnswering = false;
    Words m_words;
    std::deque<Later> m_later; // in their order
    int64_t m_speaksAt = 0;
};

} // namespace server
