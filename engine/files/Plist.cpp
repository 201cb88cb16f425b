/*
 * Turns the XML of a property list into nested values that are easy to ask. readPlist fetches the
 * file and hands it to parsePlist, which lets valueOf descend from the first dictionary below the
 * root element. Each value knows its kind and converts only when asked, so an absent key or an
 * unsuitable kind gives an empty value or a default and no error.
 */
#include "engine/files/Plist.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"

#include <tinyxml2.h>

#include <cstdlib>

namespace engine {

namespace {

// Bounds the recursion of valueOf. The outermost dictionary has depth 0, so one at depth 65
// becomes an empty value.
constexpr int kMaxDepth = 64;

PlistValue valueOf(const tinyxml2::XMLElement& element, int depth)
{
    const std::string kind = element.Name();
    const std::string text = element.GetText() ? element.GetText() : "";
    if (kind == "string" || kind == "date" || kind == "data") return PlistValue::text(text);
    if (kind == "integer" || kind == "real") return PlistValue::number(std::strtod(text.c_str(), nullptr));
    if (kind == "true" || kind == "false") return PlistValue::boolean(kind == "true");
    if (kind != "dict" || depth > kMaxDepth) return {};
    PlistDict members;
    // Key and value are neighbours: after <key>a</key> the next element, such as
    // <integer>1</integer>, is the value of "a". A key with nothing behind it is skipped, and of
    // equal keys the last one counts. A value of an unknown kind is kept as an empty one.
    for (auto* key = element.FirstChildElement("key"); key; key = key->NextSiblingElement("key"))
        if (auto* child = key->NextSiblingElement()) members[key->GetText() ? key->GetText() : ""] = valueOf(*child, depth + 1);
    return PlistValue::dict(std::move(members));
}

} // namespace

PlistValue PlistValue::text(std::string value)
{
    PlistValue v;
    v.m_kind = Kind::Text;
    v.m_text = std::move(value);
    return v;
}
PlistValue PlistValue::number(double value)
{
    PlistValue v;
    v.m_kind = Kind::Number;
    v.m_number = value;
    return v;
}
PlistValue PlistValue::boolean(bool value)
{
    PlistValue v;
    v.m_kind = Kind::Bool;
    // Stored as 0 or 1, which asNumber and asBool read back.
    v.m_number = value;
    return v;
}
PlistValue PlistValue::dict(PlistDict value)
{
    PlistValue v;
    v.m_kind = Kind::Dict;
    v.m_dict = std::move(value);
    return v;
}

// A whole number gets no decimals: 3.0 gives "3".
std::string PlistValue::asText() const { return m_kind == Kind::Number ? format("%.15g", m_number) : m_text; }

double PlistValue::asNumber(double otherwise) const
{
    if (m_kind == Kind::Number || m_kind == Kind::Bool) return m_number;
    // Only an empty text gives the default; one that doesn't begin with a number gives 0.
    return m_kind == Kind::Text && !m_text.empty() ? std::strtod(m_text.c_str(), nullptr) : otherwise;
}

bool PlistValue::asBool() const { return m_kind == Kind::Text ? m_text == "true" || m_text == "1" : m_number != 0; }

const PlistValue& PlistValue::operator[](const std::string& key) const
{
    // One lasting empty value for all misses, so the reference stays valid and a chain such as
    // v["a"]["b"] works without "a".
    static const PlistValue none;
    const auto it = m_dict.find(key);
    return it == m_dict.end() ? none : it->second;
}

PlistDict readPlist(const std::string& path)
{
    const std::string xml = files::read(path);
    // A missing or empty file is not logged, unlike a broken one.
    return xml.empty() ? PlistDict() : parsePlist(xml, path);
}

PlistDict parsePlist(std::string_view xml, const std::string& name)
{
    tinyxml2::XMLDocument document;
    if (document.Parse(xml.data(), xml.size()) != tinyxml2::XML_SUCCESS) {
        log("property list %s cannot be read: %s", name, document.ErrorName());
        return {};
    }
    const auto* root = document.RootElement();
    const auto* dict = root ? root->FirstChildElement("dict") : nullptr;
    if (dict) return valueOf(*dict, 0).asDict();
    log("property list %s cannot be read: it holds no dictionary", name);
    return {};
}

} // namespace engine
