// The JSON text by which a game names its account, at the login and at the server check.
#pragma once

#include "engine/base/Json.h"

#include <string>

namespace server {

class LoginText {
public:
    explicit LoginText(const std::string& json) : m_document(engine::parseJson(json)) {}

    // Empty for a member that is missing or no text.
    std::string operator[](const char* key) const
    {
        if (!m_document.IsObject()) return {};
        const auto it = m_document.FindMember(key);
        return it != m_document.MemberEnd() && it->value.IsString() ? it->value.GetString() : "";
    }

private:
    rapidjson::Document m_document;
};

} // namespace server
