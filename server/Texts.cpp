#include "server/Texts.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>
#include <google/protobuf/stubs/common.h>

#include <algorithm>

namespace server {

using google::protobuf::FieldDescriptor;

bool isText(std::string_view text, size_t mostLetters)
{
    const auto letters = std::count_if(text.begin(), text.end(), [](unsigned char c) { return (c & 0xc0) != 0x80; });
    return static_cast<size_t>(letters) <= mostLetters &&
           google::protobuf::internal::IsStructurallyValidUTF8(text.data(), static_cast<int>(text.size()));
}

bool hasOnlyNameLetters(std::string_view name)
{
    return std::ranges::all_of(name, [](unsigned char c) {
        return c >= 0x80 || std::isalnum(c) || std::string_view(" -_.'").find(static_cast<char>(c)) != std::string_view::npos;
    });
}

bool hasOnlyGoodTexts(const google::protobuf::Message& request)
{
    constexpr size_t kLongestText = 16'000;
    const google::protobuf::Reflection& read = *request.GetReflection();
    std::vector<const FieldDescriptor*> fields;
    read.ListFields(request, &fields);
    for (const FieldDescriptor* field : fields) {
        const bool list = field->is_repeated();
        for (int i = 0; i < (list ? read.FieldSize(request, field) : 1); ++i) {
            if (field->type() == FieldDescriptor::TYPE_STRING &&
                !isText(list ? read.GetRepeatedString(request, field, i) : read.GetString(request, field), kLongestText))
                return false;
            if (field->type() == FieldDescriptor::TYPE_MESSAGE &&
                !hasOnlyGoodTexts(list ? read.GetRepeatedMessage(request, field, i) : read.GetMessage(request, field)))
                return false;
        }
    }
    return true;
}

} // namespace server
