// Native handlers of server messages, by message id. A received frame and a message of a battle record come
// the same way.
#pragma once

#include "game/core/base/Singleton.h"

#include <string_view>
#include <unordered_map>

namespace google::protobuf {
class Message;
}

namespace varn {

// The message lives for the call: a handler copies what it keeps.
using MsgHandler = void (*)(google::protobuf::Message* message);

class MsgIDMgr : public Singleton<MsgIDMgr> {
public:
    MsgIDMgr() { registerGCMessages(); }

    void registerGCMessages();
    // The first handler of an id stays.
    void addGCCallback(int id, MsgHandler handler);
    void removeGCCallback(int id) { m_handlers.erase(id); }
    // Calls the handler with whatever could be read of the body: servers may leave fields out. False without one.
    bool doMsg(int id, std::string_view body);
    void doMsg(int id, google::protobuf::Message& message);
    // False when the scripts have no use for it.
    bool doByteMsgToLua(int id, std::string_view body);

    // Set by whoever has the handlers.
    static inline void (*collectObservers)() = [] {};

private:
    struct Entry {
        const google::protobuf::Message* prototype;
        MsgHandler handler;
    };
    std::unordered_map<int, Entry> m_handlers;
    bool m_registered = false;
};

} // namespace varn
