// Another player, or somebody who means harm: a plain socket to the local server that says what the test wants.
#pragma once

#include "server/Server.h"

#include <google/protobuf/message.h>

#include <functional>
#include <string>

namespace test {

class Peer {
public:
    // While he waits he steps the server.
    explicit Peer(server::Server& server);
    // For a server that runs by itself.
    explicit Peer(int port);
    ~Peer();
    Peer(const Peer&) = delete;

    void send(const google::protobuf::Message& request);
    // Takes the next message of the class with all that came before it. False when the server has answered all that was
    // sent, and none is among it.
    bool receive(google::protobuf::Message& message);
    // In the text form of messages: say<msg::CSChangeName>("name: 'Bert'").
    template <class M>
    void say(const std::string& fields = {})
    {
        M request;
        fill(request, fields);
        send(request);
    }
    // Fails the test when it does not come.
    template <class M>
    M await()
    {
        M message;
        expect(message);
        return message;
    }
    // Logs in with an account that the server knows, and enters its first role, which is made if there is none. Its id.
    int64_t enter(const std::string& account, const std::string& password, const std::string& name);

private:
    static void fill(google::protobuf::Message& request, const std::string& fields);
    void expect(google::protobuf::Message& message);

    server::Server* m_server = nullptr;
    int m_socket;
    std::string m_in;
    int m_marks = 0; // on their way
};

} // namespace test
