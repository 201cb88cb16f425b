// The one reader of JSON. A text may come from anybody, so what the library cannot take is refused before it gets
// there: nesting deeper than the stack should go, and exponents that overflow in its reckoning.
// All of it stands here, since the local server reads with it too.
#pragma once

#include <rapidjson/document.h>

#include <string_view>

namespace engine {

// How much of the text is harmless.
inline size_t harmlessJsonLength(std::string_view text)
{
    constexpr int kDeepest = 512, kLongestExponent = 4;
    int depth = 0, exponentDigits = -1;
    bool inText = false;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == '"') inText = !inText;
        if (inText) {
            i += c == '\\';
        } else if (c >= '0' && c <= '9') {
            if (exponentDigits >= 0 && ++exponentDigits > kLongestExponent) return i - kLongestExponent;
        } else if (c != '+' && c != '-') {
            exponentDigits = c == 'e' || c == 'E' ? 0 : -1;
            depth += (c == '[' || c == '{') - (c == ']' || c == '}');
            if (depth > kDeepest) return i;
        }
    }
    return text.size();
}

// A refused text has a parse error like any broken one, at the place where it went too far.
inline rapidjson::Document parseJson(std::string_view text)
{
    rapidjson::Document document;
    document.Parse(text.empty() ? "" : text.data(), harmlessJsonLength(text));
    return document;
}

} // namespace engine
