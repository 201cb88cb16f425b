// The one connection to the game server: sends frames, cuts what comes in, and hands each frame to its
// native handler and then to the scripts.
//
// A frame is its whole length and its message id, 32 bits each with the high byte first, and the body.
#pragma once

#include "game/core/base/Singleton.h"

#include <string>
#include <string_view>

namespace varn {

class MsgManager : public Singleton<MsgManager> {
public:
    static constexpr int kHeaderSize = 8;
    static constexpr int kBufferSize = 1 << 20;

    ~MsgManager() override;
    bool connect(const std::string& host, unsigned port);
    void disconnect();
    bool getConnected() const { return m_socket >= 0; }
    void sendLuaMsg(int id, int length, std::string_view bytes);
    void processMsg();

private:
    void checkMsg();
    int m_socket = -1;
    std::string m_received;
};

} // namespace varn
