// Values handed to the scripts as plain data: numbers, texts, objects, and tables of them.
#pragma once

#include "engine/base/Object.h"

#include <cstdint>
#include <map>
#include <string>
#include <variant>
#include <vector>

namespace engine {

class ScriptValue;
using ScriptDict = std::map<std::string, ScriptValue>;
using ScriptArray = std::vector<ScriptValue>;

// An engine object under the script class that it shall appear as; empty = its own.
struct ScriptObjectValue {
    ScriptObject* object = nullptr;
    std::string type;
    bool shared = false; // a counted object that lives for as long as the scripts refer to it
};

class ScriptValue {
public:
    using Data = std::variant<std::monostate, bool, int64_t, double, std::string, ScriptObjectValue, ScriptDict, ScriptArray>;

    ScriptValue() = default;
    ScriptValue(bool value) : data(value) {}
    ScriptValue(int value) : data(int64_t{value}) {}
    ScriptValue(int64_t value) : data(value) {}
    ScriptValue(float value) : data(double{value}) {}
    ScriptValue(double value) : data(value) {}
    ScriptValue(const char* value) : data(std::string(value ? value : "")) {}
    ScriptValue(std::string value) : data(std::move(value)) {}
    ScriptValue(ScriptObject* object, std::string type = {}) : data(ScriptObjectValue{object, std::move(type)}) {}
    ScriptValue(ScriptDict value) : data(std::move(value)) {}
    ScriptValue(ScriptArray value) : data(std::move(value)) {}

    Data data;
};

// A text as an object: the only form in which scripts answer an event with a text.
class StringObject : public Object {
public:
    static StringObject* create(const std::string& text)
    {
        auto* object = new StringObject();
        object->m_text = text;
        object->autorelease();
        return object;
    }
    const std::string& text() const { return m_text; }
    // "", "0" and "false" are false.
    bool boolValue() const { return !m_text.empty() && m_text != "0" && m_text != "false"; }

private:
    std::string m_text;
};

} // namespace engine
