// Members of JSON that comes from outside.
#pragma once

#include "engine/base/Json.h"

#include <string>

namespace varn {

using engine::parseJson;

// False, and the value stays as it was, when the member is absent or of another kind.
template <class T>
bool readField(const rapidjson::Value& object, const char* name, T& value)
{
    const auto member = object.FindMember(name);
    if (member == object.MemberEnd()) return false;
    if constexpr (std::is_same_v<T, std::string>) {
        if (!member->value.IsString()) return false;
        value.assign(member->value.GetString(), member->value.GetStringLength());
    } else {
        if (!member->value.template Is<T>()) return false;
        value = member->value.template Get<T>();
    }
    return true;
}

} // namespace varn
