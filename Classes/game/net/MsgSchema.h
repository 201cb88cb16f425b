// The message classes by the frame ids that the schema gives them.
#pragma once

#include <memory>
#include <string_view>

namespace google::protobuf {
class Message;
}

namespace varn {

// An empty message to make others from; null for an id that no message has.
const google::protobuf::Message* messageOfId(int id);
// With whatever could be read of the body: servers may leave fields out.
std::unique_ptr<google::protobuf::Message> readMessage(const google::protobuf::Message& prototype, std::string_view body);
// 0 for a record.
int idOfMessage(const google::protobuf::Message& message);

} // namespace varn
