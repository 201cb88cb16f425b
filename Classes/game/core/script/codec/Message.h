// One message of a known type: read from its wire form, or put together and written.
#pragma once

#include "game/core/script/codec/Schema.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace varn::codec {

class ReadMessage {
public:
    struct Value {
        int64_t integer = 0; // also of bool and enum fields
        double real = 0;
        std::string text; // of strings and bytes
        std::shared_ptr<const ReadMessage> message;
    };

    // Null when the bytes are cut off or malformed. Fields that the type does not have are skipped.
    static std::shared_ptr<const ReadMessage> read(const MessageType& type, std::string_view bytes, int depth = 0);

    const MessageType& type() const { return m_type; }
    size_t size(const Field& field) const;
    // The field's default when it is not there.
    const Value& value(const Field& field, size_t index = 0) const;

    // By name; a field of another type gives 0 or nothing.
    int64_t integer(const char* field) const { return find(field).integer; }
    const std::string& text(const char* field) const { return find(field).text; }
    const ReadMessage* message(const char* field) const { return find(field).message.get(); }
    std::vector<const ReadMessage*> messages(const char* field) const;

private:
    explicit ReadMessage(const MessageType& type) : m_type(type) {}
    const Value& find(const char* field) const;
    bool add(const Field& field, const struct FieldAtom& atom, std::string_view whole, int depth);

    const MessageType& m_type;
    std::map<int32_t, std::vector<Value>> m_values;
    mutable std::map<int32_t, Value> m_defaults;
};

class WriteMessage {
public:
    explicit WriteMessage(const MessageType& type) : m_type(type) {}

    // False for a field of another kind. A repeated field grows by each call.
    bool add(const Field& field, int64_t value);
    bool add(const Field& field, double value);
    bool add(const Field& field, std::string_view value);
    // Filled by the caller; null when the field holds no messages.
    std::shared_ptr<WriteMessage> addMessage(const Field& field);

    const MessageType& type() const { return m_type; }
    std::string bytes() const;

private:
    // In the order in which they were added; packed fields are gathered at the place of their first value.
    struct Part {
        const Field* field;
        std::string payload;
        std::shared_ptr<WriteMessage> message;
    };
    // Where the field's next value goes; keyed unless the field is packed.
    std::string& payloadFor(const Field& field, uint32_t wireType);

    const MessageType& m_type;
    std::vector<Part> m_parts;
};

} // namespace varn::codec
