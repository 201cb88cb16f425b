// Texts that come from a game. What the server keeps it sends on to others, so it takes only whole letters, and not many.
#pragma once

#include <string_view>

namespace google::protobuf {
class Message;
}

namespace server {

// Good UTF-8 of at most so many letters.
bool isText(std::string_view text, size_t mostLetters);
// Letters of any script, digits and a few marks: nothing that a text elsewhere would take for its own signs.
bool hasOnlyNameLetters(std::string_view name);
// For every text of a request, however deep it lies: a feature checks only its own narrower limits.
bool hasOnlyGoodTexts(const google::protobuf::Message& request);

} // namespace server
