/*
 * Speaks the server's framing over a loopback TCP socket: requests are built from text, framed and
 * written, and answers pile up in m_in until one has the wanted id. With a Server object at hand,
 * sending and receiving step it on the caller's own thread, so neither side waits for the other in
 * vain. The count of marks outlives a call of receive. enter strings these pieces together into a
 * login.
 */
#include "tests/support/Peer.h"

#include "game/net/MsgSchema.h"
#include "server/Stream.h"

#include <account.pb.h>
#include <session.pb.h>

#include <arpa/inet.h>
#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <unistd.h>

#include <chrono>

namespace test {

namespace msg = varn::msg;

// Two 4-byte numbers: the length of the whole frame, these 8 bytes included, and at offset 4 the
// message's id. An empty body thus gives a frame of length 8.
constexpr size_t kHeader = 8;

Peer::Peer(server::Server& server) : Peer(server.port()) { m_server = &server; }

Peer::Peer(int port) : m_socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    EXPECT_EQ(::connect(m_socket, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    const int yes = 1;
    ::setsockopt(m_socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
}

Peer::~Peer() { ::close(m_socket); }

// Required fields that are left out count as empty.
void Peer::fill(google::protobuf::Message& request, const std::string& fields)
{
    google::protobuf::TextFormat::Parser parser;
    parser.AllowPartialMessage(true);
    parser.AllowCaseInsensitiveField(true);
    EXPECT_TRUE(parser.ParseFromString(fields, &request)) << fields;
    for (int i = 0; i < request.GetDescriptor()->field_count(); ++i) {
        const google::protobuf::FieldDescriptor* field = request.GetDescriptor()->field(i);
        if (!field->is_required() || request.GetReflection()->HasField(request, field)) continue;
        const bool isText = field->cpp_type() == google::protobuf::FieldDescriptor::CPPTYPE_STRING;
        // Set explicitly, the field counts as present although its value equals the default.
        parser.ParseFieldValueFromString(isText ? "''" : "0", field, &request);
    }
}

void Peer::send(const google::protobuf::Message& request)
{
    const std::string body = request.SerializePartialAsString();
    std::string frame;
    server::putNumber(frame, static_cast<int32_t>(body.size() + kHeader));
    server::putNumber(frame, varn::idOfMessage(request));
    frame += body;
    for (std::string_view rest = frame; !rest.empty();) {
        // A full socket buffer gives EAGAIN instead of blocking; then the server is stepped so
        // that it can read and make room. Blocking here would stop the very thread that has to
        // empty the buffer. MSG_NOSIGNAL turns a closed connection into an error instead of
        // SIGPIPE.
        const ssize_t sent = ::send(m_socket, rest.data(), rest.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
        if (sent < 0 && errno != EAGAIN) return;
        if (sent > 0) rest.remove_prefix(static_cast<size_t>(sent));
        else if (m_server) m_server->step();
    }
}

// The server answers in order, and refuses a message that is no request: that is the mark behind all that is due.
bool Peer::receive(google::protobuf::Message& message)
{
    send(msg::SCPing());
    // A call that finds its message returns before its own mark has come, leaving m_marks at 1.
    // The next call makes it 2 and gives up only after both refusals have passed.
    ++m_marks;
    const auto patience = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (m_marks > 0 && std::chrono::steady_clock::now() < patience) {
        // With fewer than 8 bytes the length cannot be read yet; kHeader then makes the test below
        // fail, and more is received.
        const size_t length = m_in.size() < kHeader ? kHeader : static_cast<size_t>(server::getNumber(m_in, 0));
        if (m_in.size() >= length) {
            const int id = server::getNumber(m_in, 4);
            const std::string body = m_in.substr(kHeader, length - kHeader);
            m_in.erase(0, length);
            // Tested before the id, so that a caller who waits for the class that carries this
            // text is not handed a mark.
            if (body.find("There is no such request.") != std::string::npos) --m_marks;
            else if (id == varn::idOfMessage(message)) return message.ParsePartialFromString(body);
            continue;
        }
        if (m_server) m_server->step();
        pollfd waiting{m_socket, POLLIN, 0};
        if (::poll(&waiting, 1, 1) <= 0) continue;
        char buffer[65536];
        const ssize_t got = ::recv(m_socket, buffer, sizeof buffer, 0);
        if (got <= 0) break;
        m_in.append(buffer, static_cast<size_t>(got));
    }
    return false;
}

void Peer::expect(google::protobuf::Message& message) { EXPECT_TRUE(receive(message)) << message.GetTypeName() << " has not come"; }

int64_t Peer::enter(const std::string& account, const std::string& password, const std::string& name)
{
    // The values go into the JSON and the text form as they are, so quotes in them would break the
    // request.
    say<msg::CSLogin>(R"(loginStr: '{"account":")" + account + R"(","password":")" + password + "\"}'");
    EXPECT_EQ(await<msg::SCLoginResult>().resultcode(), 1);
    say<msg::CSQueryCharacters>();
    const auto roles = await<msg::SCQueryCharactersResult>();
    if (roles.characters().empty()) say<msg::CSCharacterCreate>("name: '" + name + "'");
    const int64_t id = roles.characters().empty() ? await<msg::SCCharacterCreateResult>().humanid() : roles.characters(0).id();
    say<msg::CSCharacterLogin>("humanId: " + std::to_string(id));
    EXPECT_EQ(await<msg::SCCharacterLoginResult>().resultcode(), 0);
    return id;
}

} // namespace test
