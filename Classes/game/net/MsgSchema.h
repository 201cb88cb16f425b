// The message classes by the frame ids that the schema gives them.
#pragma once

namespace google::protobuf {
class Message;
}

namespace varn {

// An empty message to make others from; null for an id that no message has.
const google::protobuf::Message* messageOfId(int id);
// 0 for a record.
int idOfMessage(const google::protobuf::Message& message);

} // namespace varn
