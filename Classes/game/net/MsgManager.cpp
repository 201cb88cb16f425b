#include "game/net/MsgManager.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/core/app/Game.h"
#include "game/core/app/Managers.h"
#include "game/core/base/ByteArray.h"
#include "game/core/base/BytesUtil.h"
#include "game/core/base/Missing.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/event/MessageAge.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/event/Time.h"
#include "game/core/layer/Screens.h"
#include "game/core/script/LuaFuncList.h"
#include "game/net/CustomIDMgr.h"
#include "game/net/MsgIDMgr.h"
#include "game/net/MsgSchema.h"

#include <google/protobuf/message.h>
#include <shop.fwd.h>

#include <algorithm>
#include <cstring>
#include <utility>

namespace varn {

MANAGER(MsgManager)

namespace {

// A request may stay without any answer for two of these.
constexpr int32_t kReplyTimeout = 10000;
// An answer is a whole frame, or this much of a long one. A server that says less hangs.
constexpr size_t kPartialAnswer = 1024;
// Milliseconds of a frame in which messages are handled, unless a single thing in them takes longer.
constexpr int64_t kLongestTurn = 100;

// A message whose line among the handlers was forgotten looks like one that never came.
void tellUnheard(int id)
{
    const google::protobuf::Message* message = messageOfId(id);
    const std::string name = message ? message->GetTypeName() : std::to_string(id);
    engine::log("message %s: no handler, and no script listens to it", name);
    if (message && Missing::watcher) Missing::watcher->noHandler(name);
}

// The server has refused something, and it could be several things.
void tellToTryAgain()
{
    constexpr const char* kTryAgain = "重试";
    Screens::get().showNotice(LangManager::Instance()->getStr(kTryAgain), engine::Color3B(255, 255, 255));
}

} // namespace

MsgManager::MsgManager() : m_buffer(new char[kBufferSize]) {}

MsgManager::~MsgManager() { disconnect(); }

bool MsgManager::connect(const std::string& host, unsigned port)
{
    if (m_connected) return true;
    m_socket = m_sockets.createClientSocket(host, port);
    if (m_socket) {
        m_socket->setIP(host, port);
        forgetStream();
        m_connected = m_socket->connectSocket();
    } else {
        engine::log("MsgManager::connect socket is null!!!");
    }
    return announceConnect();
}

bool MsgManager::reconnect()
{
    if (!m_socket) return false;
    forgetStream();
    m_connected = m_socket->connectSocket();
    engine::log("MsgManager::connect connectSocket() return %s!!!", m_connected ? "true" : "false");
    return announceConnect();
}

bool MsgManager::announceConnect()
{
    if (m_connected) {
        ResponderManager::dispatch(Event::Connected);
    } else {
        disconnect();
        ResponderManager::dispatch(Event::ConnectFailed);
    }
    return m_connected;
}

// What was received or awaited before belongs to another stream.
void MsgManager::forgetStream()
{
    ++m_stream;
    m_buffered = 0;
    m_hasRest = false;
    m_taken = 0;
    m_broken = false;
    m_watch = Watch::Idle;
    m_backlog = {};
    m_deeds.clear();
}

void MsgManager::disconnect()
{
    m_socket.reset();
    m_connected = false;
    forgetStream();
}

void MsgManager::setNonBlocking(bool on)
{
    if (m_socket) m_socket->setNonBlocking(on);
}

void MsgManager::sendMsg(const ByteArray& frame)
{
    const char* header = frame.getData();
    engine::log("Send Message: len:[%d] msgID:[%d]", BytesUtil::ReadBigEndianInt(header), BytesUtil::ReadBigEndianInt(header + 4));
    send(frame);
}

void MsgManager::sendLuaMsg(int id, int length, std::string_view bytes)
{
    if (length < 0 || static_cast<size_t>(length) > bytes.size()) {
        engine::log("message %d: its length lies beyond its bytes", id);
        return;
    }
    ByteArray frame(static_cast<uint32_t>(length + kHeaderSize));
    frame.writeBigEndianInt(length + kHeaderSize);
    frame.writeBigEndianInt(id);
    frame.writeData(bytes.data(), static_cast<uint32_t>(length));
    engine::log("Send Lua Message: len:[%d] msgID:[%d]", length + kHeaderSize, id);
    send(frame);
}

void MsgManager::send(const ByteArray& frame)
{
    if (m_broken) return;
    const std::string_view request(frame.getData(), frame.fullSize());
    const int id = BytesUtil::ReadBigEndianInt(request.data() + 4);
    if (!write(std::string(request) + m_deeds.sent(id, request.substr(kHeaderSize)))) return;
    // The time counts from the first request that nothing has followed.
    if (m_watch != Watch::Idle) return;
    m_watch = Watch::Waiting;
    m_watchStart = Time::Instance()->getMilliseconds();
    m_heard = 0;
}

bool MsgManager::write(const std::string& bytes)
{
    int sent = 0;
    if (m_socket && m_socket->sendBytes(bytes.data(), static_cast<int>(bytes.size()), sent)) return true;
    m_broken = m_socket != nullptr;
    Game::Instance()->reqDisconnect(Game::DisconnectWithError);
    return false;
}

void MsgManager::processMsg()
{
    // A script that is being told of a frame may call this.
    if (!m_connected || m_dispatching) return;
    if (receive() || m_hasRest) checkMsg();
    watchReply();
    if (const std::string question = m_deeds.askIfWanted(); !question.empty() && !m_broken) write(question);
}

bool MsgManager::receive()
{
    unsigned waiting = 0;
    const size_t size = m_socket->hasPendingData(waiting) ? std::min<size_t>(waiting, kBufferSize - m_buffered) : 0;
    int received = 0;
    if (size == 0 || !m_socket->recvBytes(m_buffer.get() + m_buffered, static_cast<int>(size), received)) return false;
    if (m_buffered == 0) m_backlog.caughtUp();
    m_buffered += static_cast<size_t>(received);
    m_heard += static_cast<size_t>(received);
    const bool isWhole = m_buffered >= kHeaderSize && BytesUtil::ReadBigEndianInt(m_buffer.get()) <= static_cast<int32_t>(m_buffered);
    if (isWhole || m_heard >= kPartialAnswer) m_watch = Watch::Idle;
    return true;
}

void MsgManager::watchReply()
{
    if (m_watch == Watch::Idle) return;
    const int64_t now = Time::Instance()->getMilliseconds();
    if (now - m_watchStart <= kReplyTimeout) return;
    m_watchStart = now;
    if (m_watch == Watch::Waiting) {
        m_watch = Watch::SecondStage;
        ping();
    } else {
        m_watch = Watch::Idle;
        Game::Instance()->reqDisconnect(Game::DisconnectWithError);
    }
}

void MsgManager::checkMsg()
{
    struct Mark {
        explicit Mark(bool& value) : flag(value) { flag = true; }
        ~Mark() { flag = false; }
        bool& flag;
    } mark(m_dispatching);

    m_turn = engine::now();
    size_t begin = 0;
    m_hasRest = false;
    while (m_buffered - begin >= kHeaderSize && !m_hasRest) {
        const char* frame = m_buffer.get() + begin;
        const int32_t length = BytesUtil::ReadBigEndianInt(frame);
        const int32_t id = BytesUtil::ReadBigEndianInt(frame + 4);
        engine::log("Recevied msg len:[%d] msgid:[%d]", length, id);
        if (length < kHeaderSize || length > kBufferSize) {
            engine::log("the server sent a frame of %d bytes: the connection is given up", length);
            m_buffered = 0;
            Game::Instance()->reqDisconnect(Game::DisconnectWithError);
            return;
        }
        if (static_cast<size_t>(length) > m_buffered - begin) break;

        // Whoever is called may disconnect or connect anew.
        const int stream = m_stream;
        {
            const MessageAge age(m_backlog.ageOf({frame, m_buffered - begin}));
            dispatch(id, {frame + kHeaderSize, static_cast<size_t>(length - kHeaderSize)});
        }
        if (stream != m_stream) return;
        m_hasRest = m_taken > 0 || engine::now() - m_turn >= kLongestTurn;
        if (m_taken > 0) break;
        m_backlog.passed(static_cast<size_t>(length));
        begin += static_cast<size_t>(length);
    }
    m_buffered -= begin;
    std::memmove(m_buffer.get(), m_buffer.get() + begin, m_buffered);
}

bool MsgManager::takeInTurns(int size, const std::function<void(int)>& take)
{
    // What does not come over the line, such as a record's messages, is taken at once.
    MsgManager* line = Instance() && Instance()->m_dispatching ? Instance() : nullptr;
    const int stream = line ? line->m_stream : 0;
    for (int next = line ? std::exchange(line->m_taken, 0) : 0; next < size;) {
        take(next++);
        if (!line) continue;
        if (stream != line->m_stream) return false;
        if (next == size || engine::now() - line->m_turn < kLongestTurn) continue;
        line->m_taken = next;
        return false;
    }
    return true;
}

void MsgManager::dispatch(int id, std::string_view body)
{
    // A handler that fails costs its own frame, and no other.
    try {
        std::optional<std::string> alert;
        if (id == MsgId::SCAlertNotEnoughCurrencys) {
            alert = m_deeds.complete(body);
            if (!alert) {
                m_deeds.received(id, body);
                return tellToTryAgain();
            }
            body = *alert;
        }
        if (id == kCustomReply) {
            CustomIDMgr::Instance()->doMsg(body);
            m_deeds.received(id, body);
            return;
        }
        const bool isHandled = MsgIDMgr::Instance()->doMsg(id, body);
        if (m_taken > 0) return;
        const bool isHeard = m_deeds.received(id, body) && MsgIDMgr::Instance()->doByteMsgToLua(id, body);
        if (!isHandled && !isHeard) tellUnheard(id);
    } catch (const std::exception& error) {
        engine::log("the handler of message %d failed: %s", id, error.what());
    }
}

static const auto connectionBinding =
    engine::ScriptClass<MsgManager>("varnnet", "varn.MsgManager")
        .fn<&MsgManager::Instance>("Instance")
        .fn<&MsgManager::connect>("connect")
        .fn<&MsgManager::reconnect>("reconnect")
        .fn<&MsgManager::disconnect>("disconnect")
        .fn<&MsgManager::processMsg>("processMsg")
        .fn<&MsgManager::getConnected>("getConnected")
        .fn<[](MsgManager&, int32_t request, std::optional<int64_t> thing) { return isUnderWay(request, thing); }>("isUnderWay")
        .fn<&MsgManager::setNonBlocking>("setNonBlocking")
        .fn<&MsgManager::sendLuaMsg>("sendLuaMsg")
        .fn<&MsgManager::sendLuaMsg>("sendLuaMsgEx");

} // namespace varn
