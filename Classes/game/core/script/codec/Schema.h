// What the codec knows of message types: every environment begins with the description of the descriptor
// schema itself, and learns all others from serialized descriptor sets that are read with it.
#pragma once

#include "game/core/script/codec/CodecMaps.h"

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace varn::codec {

// As the descriptor schema numbers them.
enum class FieldType : int32_t {
    Double = 1,
    Float,
    Int64,
    UInt64,
    Int32,
    Fixed64,
    Fixed32,
    Bool,
    String,
    Group,
    Message,
    Bytes,
    UInt32,
    Enum,
    SFixed32,
    SFixed64,
    SInt32,
    SInt64,
};
enum class Label : int32_t { Optional = 0, Required = 1, Repeated = 2 };

struct MessageType;

struct EnumType {
    std::string name;
    std::deque<std::string> names; // in the order of the schema
    IntMap byNumber;               // number to one of `names`
    std::map<std::string, int32_t, std::less<>> numbers;
    int32_t defaultNumber = 0; // the first value
};

struct Field {
    int32_t number = 0;
    std::string name;
    FieldType type = FieldType::Int32;
    Label label = Label::Optional;
    std::string typeName;
    int64_t defaultInteger = 0;
    double defaultReal = 0;
    std::string defaultText; // also the name of an enum's default value
    bool packed = false;
    const MessageType* message = nullptr;
    const EnumType* enumeration = nullptr;
};

struct MessageType {
    std::string name;
    std::deque<Field> fields;
    TextMap byName;
    IntMap byNumber;

    const Field* find(const std::string& field) const { return static_cast<const Field*>(byName.find(field.c_str())); }
    const Field* find(int32_t fieldNumber) const { return static_cast<const Field*>(byNumber.find(fieldNumber)); }
};

class Schema {
public:
    Schema();
    Schema(const Schema&) = delete;
    Schema& operator=(const Schema&) = delete;

    // All files of a serialized descriptor set. One that is known already changes nothing. False, with
    // lastError(), when it cannot be read; what was known stays.
    bool registerSet(std::string_view descriptorSet);

    const MessageType* message(const std::string& name) const { return static_cast<const MessageType*>(m_messages.find(name.c_str())); }
    const EnumType* enumeration(const std::string& name) const { return static_cast<const EnumType*>(m_enums.find(name.c_str())); }
    std::string lastError;

private:
    friend bool codec_register_builtin_schema(Schema& schema, std::string_view block);

    bool addFile(const std::string& name);
    void addEnum(const std::string& name, const std::vector<std::pair<int32_t, std::string>>& values);
    // New fields join those that the type has.
    void addFields(const std::string& message, std::vector<Field> fields);
    // Finds the types that the fields added since name; false, with lastError, when one is missing.
    bool resolveFields();
    void addMessages(const class ReadMessage& container, const std::string& scope, const char* nestedField);
    void addExtensions(const class ReadMessage& container);
    static Field fieldOf(const class ReadMessage& description);

    std::deque<std::string> m_fileNames;
    std::deque<EnumType> m_enumTypes;
    std::deque<MessageType> m_messageTypes;
    TextMap m_files, m_enums, m_messages;
    std::vector<Field*> m_unresolved;
};

// Learns the messages and enums of a block in the codec's compact file form. False when it does not unpack.
bool codec_register_builtin_schema(Schema& schema, std::string_view block);
// The description of the descriptor schema in that form.
const std::string& builtinSchema();

} // namespace varn::codec
