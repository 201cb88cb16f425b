// The one connection to the game server: sends frames, cuts what comes in, and hands each frame to its
// native handler and then to the scripts. It also ends a connection that no longer answers.
//
// A frame is its whole length and its message id, 32 bits each with the high byte first, and the body.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/net/Backlog.h"
#include "game/net/ClientSocket.h"
#include "game/net/Deeds.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace varn {

class ByteArray;

class MsgManager : public Singleton<MsgManager> {
public:
    static constexpr int kHeaderSize = 8;
    static constexpr int kBufferSize = 1 << 20; // also the longest frame
    static constexpr int kCustomRequest = 50;   // these two carry an id of their own and raw bytes
    static constexpr int kCustomReply = 51;

    MsgManager();
    ~MsgManager() override;

    // Waits five seconds at most. True at once when there is a connection already.
    bool connect(const std::string& host, unsigned port);
    // A fresh stream to the same address.
    bool reconnect();
    void disconnect();
    bool getConnected() const { return m_connected; }
    void setNonBlocking(bool on);

    // One frame, which fills the array's storage to the last byte. Without a connection, or when it breaks, the
    // game disconnects.
    void sendMsg(const ByteArray& frame);
    // A body that the scripts have encoded.
    void sendLuaMsg(int id, int length, std::string_view bytes);
    // Once a frame: reads what has come in and dispatches every frame that is complete; when that takes long, the rest waits
    // for the next time.
    void processMsg();
    // The same within one message: false when the rest of its list waits. Then the message comes again, before all others.
    static bool takeInTurns(int size, const std::function<void(int)>& take);
    Deeds& deeds() { return m_deeds; }

private:
    enum class Watch { Idle, Waiting, SecondStage };

    bool announceConnect();
    void forgetStream();
    void send(const ByteArray& frame);
    bool write(const std::string& bytes);
    // True when anything has come.
    bool receive();
    void checkMsg();
    void dispatch(int id, std::string_view body);
    void watchReply();
    void ping() {}

    Deeds m_deeds;
    SocketManager m_sockets;
    std::unique_ptr<BaseClientSocket> m_socket;
    bool m_connected = false;
    bool m_broken = false; // a frame went out in part: nothing may follow it
    bool m_dispatching = false;
    int m_stream = 0; // counts the streams, so that a dispatch notices that its own has ended
    std::unique_ptr<char[]> m_buffer;
    size_t m_buffered = 0;
    int64_t m_turn = 0;     // when the present one began
    bool m_hasRest = false; // complete frames for which there was no time
    int m_taken = 0;        // of the list in the first of them
    Watch m_watch = Watch::Idle;
    int64_t m_watchStart = 0;
    size_t m_heard = 0; // bytes since the request that the watch waits for
    Backlog m_backlog;
};

} // namespace varn
