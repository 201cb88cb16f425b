#include "game/net/MsgManager.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/script/LuaFuncList.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

namespace varn {

MANAGER(MsgManager)

namespace {

uint32_t readBig(const char* p)
{
    const auto* b = reinterpret_cast<const unsigned char*>(p);
    return uint32_t{b[0]} << 24 | uint32_t{b[1]} << 16 | uint32_t{b[2]} << 8 | b[3];
}

void appendBig(std::string& out, uint32_t value)
{
    for (const int shift : {24, 16, 8, 0}) out += static_cast<char>(value >> shift);
}

} // namespace

MsgManager::~MsgManager() { disconnect(); }

bool MsgManager::connect(const std::string& host, unsigned port)
{
    if (getConnected()) return true;
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (::getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found) == 0 && found) {
        m_socket = ::socket(found->ai_family, SOCK_STREAM | SOCK_CLOEXEC, 0);
        if (::connect(m_socket, found->ai_addr, found->ai_addrlen) != 0) disconnect();
        ::freeaddrinfo(found);
    }
    if (getConnected()) ResponderManager::dispatch(Event::Connected);
    else ResponderManager::dispatch(Event::ConnectFailed);
    return getConnected();
}

void MsgManager::disconnect()
{
    if (m_socket >= 0) ::close(m_socket);
    m_socket = -1;
    m_received.clear();
}

void MsgManager::sendLuaMsg(int id, int length, std::string_view bytes)
{
    if (length < 0 || static_cast<size_t>(length) > bytes.size()) {
        engine::log("message %d: its length lies beyond its bytes", id);
        return;
    }
    std::string frame;
    appendBig(frame, static_cast<uint32_t>(length + kHeaderSize));
    appendBig(frame, static_cast<uint32_t>(id));
    frame += bytes.substr(0, static_cast<size_t>(length));
    engine::log("Send Lua Message: len:[%d] msgID:[%d]", length + kHeaderSize, id);
    for (size_t sent = 0; sent < frame.size();) {
        const ssize_t n = ::send(m_socket, frame.data() + sent, frame.size() - sent, MSG_NOSIGNAL);
        if (n <= 0) return;
        sent += static_cast<size_t>(n);
    }
}

void MsgManager::processMsg()
{
    if (!getConnected()) return;
    char buffer[65536];
    const ssize_t n = ::recv(m_socket, buffer, sizeof buffer, MSG_DONTWAIT);
    if (n <= 0) return;
    m_received.append(buffer, static_cast<size_t>(n));
    checkMsg();
}

void MsgManager::checkMsg()
{
    while (m_received.size() >= kHeaderSize) {
        const uint32_t length = readBig(m_received.data());
        const auto id = static_cast<int>(readBig(m_received.data() + 4));
        if (length > m_received.size()) return;
        engine::log("Recevied msg len:[%d] msgid:[%d]", length, id);
        const std::string body = m_received.substr(kHeaderSize, length - kHeaderSize);
        m_received.erase(0, length);
        LuaFuncList::sendSocketMsg2Lua(id, body);
    }
}

static const auto connectionBinding = engine::ScriptClass<MsgManager>("varnnet", "varn.MsgManager")
    .fn<&MsgManager::Instance>("Instance")
    .fn<&MsgManager::connect>("connect")
    .fn<&MsgManager::disconnect>("disconnect")
    .fn<&MsgManager::processMsg>("processMsg")
    .fn<&MsgManager::getConnected>("getConnected")
    .fn<&MsgManager::sendLuaMsg>("sendLuaMsg");

} // namespace varn
