// Property lists: dictionaries and plain values in XML. No list of the game holds arrays; they are passed over.
#pragma once

#include <map>
#include <string>
#include <string_view>

namespace engine {

class PlistValue;
using PlistDict = std::map<std::string, PlistValue>;

class PlistValue {
public:
    enum class Kind { None, Text, Number, Bool, Dict };

    PlistValue() = default;
    static PlistValue text(std::string value);
    static PlistValue number(double value);
    static PlistValue boolean(bool value);
    static PlistValue dict(PlistDict value);

    Kind kind() const { return m_kind; }
    // Of another kind: the given or an empty value; numbers and texts read as each other.
    std::string asText() const;
    double asNumber(double otherwise = 0) const;
    bool asBool() const;
    const PlistDict& asDict() const { return m_dict; }
    // A member of a dictionary, or an empty value.
    const PlistValue& operator[](const std::string& key) const;

private:
    Kind m_kind = Kind::None;
    std::string m_text;
    double m_number = 0;
    PlistDict m_dict;
};

// Empty for a missing or broken file; the latter is logged.
PlistDict readPlist(const std::string& path);
PlistDict parsePlist(std::string_view xml, const std::string& name);

} // namespace engine
