// What every request builder ends with: frames the message and sends it. Nobody waits for an answer; replies
// come as messages of their own.
#pragma once

namespace google::protobuf {
class Message;
}

namespace varn {

// Required fields may be missing: the server judges what it gets.
void sendRequest(const google::protobuf::Message& request);

} // namespace varn
