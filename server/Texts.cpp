/*
 * Checks and tidies texts that come from a game. Most of the work is done on the UTF-8 bytes
 * themselves; the comparison of names goes through wide characters to ignore case. A typed name
 * passes tidyName first and then faultOfName, which expects the tidied form. isModest walks a
 * request by protobuf reflection and applies isText to its strings.
 */
#include "server/Texts.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>
#include <google/protobuf/stubs/common.h>

#include <algorithm>
#include <cctype>
#include <clocale>
#include <cstdlib>
#include <cwctype>
#include <functional>
#include <utility>

namespace server {

using google::protobuf::FieldDescriptor;

namespace {

bool continuesLetter(char byte) { return (byte & 0xc0) == 0x80; }

// Blanks of every width, signs that join, part or turn the letters beside them, and letters without a shape. Texts in
// UTF-8 are ordered as their letters are.
bool showsNothing(std::string_view letter)
{
    // Both ends belong to a range. U+200B, the bytes e2 80 8b, falls between U+2000, e2 80 80, and
    // U+200F, e2 80 8f.
    constexpr std::pair<std::string_view, std::string_view> kRanges[] = {
        {" ", " "},           {"\u007f", "\u00a0"}, {"\u00ad", "\u00ad"}, {"\u034f", "\u034f"}, {"\u061c", "\u061c"},
        {"\u115f", "\u1160"}, {"\u1680", "\u1680"}, {"\u17b4", "\u17b5"}, {"\u180b", "\u180f"}, {"\u2000", "\u200f"},
        {"\u2028", "\u202f"}, {"\u205f", "\u206f"}, {"\u2800", "\u2800"}, {"\u3000", "\u3000"}, {"\u3164", "\u3164"},
        {"\ufe00", "\ufe0f"}, {"\ufeff", "\ufeff"}, {"\uffa0", "\uffa0"}, {"\ufff0", "\ufffc"}, {"\U000e0000", "\U000e0fff"},
    };
    return std::ranges::any_of(kRanges, [letter](const auto& range) { return letter >= range.first && letter <= range.second; });
}

// Of any script, with digits and a few marks: nothing that a text elsewhere would take for its own signs.
bool isNameLetter(char byte)
{
    const auto c = static_cast<unsigned char>(byte);
    // Bytes from 0x80 up pass unexamined, so faultOfName has isText check the UTF-8 before it
    // comes here.
    return c >= 0x80 || std::isalnum(c) || std::string_view(" -_.'").find(byte) != std::string_view::npos;
}

// Of any script. Empty for what is no text.
std::wstring inSmallLetters(std::string_view text)
{
    // uselocale changes the calling thread alone. The former locale is put back below, but after
    // towlower, which needs this one too.
    static const locale_t kAnyScript = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    const locale_t before = uselocale(kAnyScript);
    std::wstring letters(text.size(), 0);
    const size_t count = std::mbstowcs(letters.data(), std::string(text).c_str(), letters.size());
    // For bad UTF-8 mbstowcs returns the largest size_t, which becomes a length of 0. One wide
    // character for each byte is room enough, as a letter takes at least one byte.
    letters.resize(count <= letters.size() ? count : 0);
    for (wchar_t& letter : letters) letter = static_cast<wchar_t>(std::towlower(static_cast<wint_t>(letter)));
    uselocale(before);
    return letters;
}

} // namespace

bool isText(std::string_view text, size_t mostLetters)
{
    // Counts the bytes that do not continue a letter, so an é with its two bytes counts once.
    const auto letters = std::ranges::count_if(text, std::not_fn(continuesLetter));
    return static_cast<size_t>(letters) <= mostLetters &&
           google::protobuf::internal::IsStructurallyValidUTF8(text.data(), static_cast<int>(text.size()));
}

bool isBlank(std::string_view text) { return tidyName(text).empty(); }

std::string tidyName(std::string_view typed)
{
    std::string name;
    for (size_t i = 0; i < typed.size();) {
        const size_t start = i++;
        while (i < typed.size() && continuesLetter(typed[i])) ++i;
        const std::string_view letter = typed.substr(start, i - start);
        // Two blanks, "Ann", a no-break space, a blank and "Lee" become "Ann Lee": the leading
        // blanks find name empty, and the second one in the middle finds a blank at its end.
        if (!showsNothing(letter)) name += letter;
        else if (!name.empty() && name.back() != ' ') name += ' ';
    }
    if (name.ends_with(' ')) name.pop_back();
    return name;
}

std::string faultOfName(std::string_view tidy, size_t mostLetters)
{
    if (tidy.empty()) return "Please enter a name.";
    if (!isText(tidy, mostLetters)) return "This name is too long.";
    if (!std::ranges::all_of(tidy, isNameLetter)) return "A name is made of letters and digits.";
    if (isSameName(tidy, kHighCommand)) return "This name is taken.";
    return {};
}

bool isSameName(std::string_view one, std::string_view other) { return inSmallLetters(one) == inSmallLetters(other); }

bool isModest(const google::protobuf::Message& request)
{
    constexpr size_t kLongestText = 16'000;
    constexpr int kLongestList = 10'000; // the units of a large battle
    const google::protobuf::Reflection& read = *request.GetReflection();
    std::vector<const FieldDescriptor*> fields;
    read.ListFields(request, &fields);
    for (const FieldDescriptor* field : fields) {
        const bool list = field->is_repeated();
        // ListFields gives the fields that are set. The length is tested before the elements, so
        // an overlong list is refused without a walk through it.
        if (list && read.FieldSize(request, field) > kLongestList) return false;
        for (int i = 0; i < (list ? read.FieldSize(request, field) : 1); ++i) {
            if (field->type() == FieldDescriptor::TYPE_STRING &&
                !isText(list ? read.GetRepeatedString(request, field, i) : read.GetString(request, field), kLongestText))
                return false;
            // Nested messages get the same limits by recursion, and each list is counted by
            // itself.
            if (field->type() == FieldDescriptor::TYPE_MESSAGE &&
                !isModest(list ? read.GetRepeatedMessage(request, field, i) : read.GetMessage(request, field)))
                return false;
        }
    }
    return true;
}

} // namespace server
