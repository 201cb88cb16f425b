// What a message of a battle may hold that our own simulation has not made. Records come from anybody, servers are not all
// ours, and a tiny one may unpack to endless lists and texts: they are bounded here, in whatever field they stand.
#pragma once

#include <cstddef>
#include <optional>

namespace google::protobuf {
class Message;
}

namespace varn::MessageBounds {

// In all lists of one message. 800 fighters against a full base come to 1200; a battle's input may also name whole waves.
constexpr size_t kMostEntries = 5000, kMostInInput = 20'000;

// Messages and the entries of their lists. Who floods one moment is played more slowly, and the game goes on answering.
constexpr size_t kMostInATick = 2000;

// The entries of all lists of the message, those inside others included. Nothing for a message that no battle sends, or none
// at that moment.
std::optional<size_t> entriesOf(const google::protobuf::Message& message, float time, size_t most = kMostEntries);

} // namespace varn::MessageBounds
