// The native handlers of server messages, one static function each, under the message's name. The lists of the
// features (all.def) tell what each one does.
#pragma once

namespace google::protobuf {
class Message;
}

namespace varn {

class MsgHelper {
public:
    // Enters the handlers into the registry of messages.
    static void collectObservers();

#define LIST "game/net/handlers/all.def"
#define EACH(Name) static void Name(google::protobuf::Message* message);
#include "game/net/handlers/walk.def"
};

} // namespace varn
