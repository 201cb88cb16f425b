// Texts that come from a game. What the server keeps it sends on to others, so it takes only whole letters, and not many.
#pragma once

#include <string>
#include <string_view>

namespace google::protobuf {
class Message;
}

namespace server {

// Good UTF-8 of at most so many letters.
bool isText(std::string_view text, size_t mostLetters);
// Whoever reads it sees nothing.
bool isBlank(std::string_view text);

// ---- Names of players and leagues, by which the others know them
// In their mails the server signs with it.
constexpr const char* kHighCommand = "High Command";
// As it is kept: whatever shows nothing counts as a blank, and there are none at the ends and no two in a row.
std::string tidyName(std::string_view typed);
// Why nobody may be called so; empty for a good name. It may still be taken.
std::string faultOfName(std::string_view tidy, size_t mostLetters);
// Whatever the case of their letters.
bool isSameName(std::string_view one, std::string_view other);

// For every text and every list of a request, however deep they lie: a feature checks only its own narrower limits.
bool isModest(const google::protobuf::Message& request);

} // namespace server
