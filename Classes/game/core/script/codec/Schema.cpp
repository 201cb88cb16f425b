/*
 * Fills the tables by which messages, fields and enums are found, from two sources: blocks in a
 * compact form, and descriptor sets that are read as ordinary messages. Both end in addEnum() and
 * addFields(), and resolveFields() links type names to types once everything from that source is
 * in. The constructor loads the built-in block first, since registerSet() reads its input with the
 * types from it. Types, fields and names stand in deques, so pointers to them stay good while more
 * are added.
 */
#include "game/core/script/codec/Schema.h"

#include "game/core/script/codec/Message.h"
#include "game/core/script/codec/Wire.h"

#include <algorithm>
#include <bit>

namespace varn::codec {

namespace {

// The codec's compact file form: a message of its own, whose texts end with a zero byte.
enum FileField { FileName = 1, Dependency, MessageName, FieldCount, FieldRecord, EnumName, ValueCount, ValueName, ValueNumber };
// The numbers run on from 1, so the order of the names is part of the form.
enum RecordField { RecordName = 1, RecordNumber, RecordLabel, RecordType, RecordTypeName, IntegerDefault, TextDefault, RealDefault };

// Flat lists that the counts cut up: with fieldCounts 2 and 3, records 0 and 1 belong to the first
// message and 2 to 4 to the second. Enum values work the same way. `fields` holds views into the
// block, which has to outlive this.
struct CompactFile {
    std::string name;
    std::vector<std::string> messages, enums, valueNames;
    std::vector<int32_t> fieldCounts, valueCounts, valueNumbers;
    std::vector<std::string_view> fields;
};

// Calls for every field; false when one is malformed.
template <class F>
bool eachField(std::string_view bytes, F&& use)
{
    const auto* begin = reinterpret_cast<const uint8_t*>(bytes.data());
    const uint8_t* end = begin + bytes.size();
    for (const uint8_t* at = begin; at != end;) {
        FieldAtom atom;
        // The offset counts from the start of `bytes`, so the atom's begin and end can be used
        // with substr() below.
        at = codec_read_field(at, static_cast<size_t>(end - at), atom, static_cast<uint32_t>(at - begin));
        if (!at) return false;
        // Number fields come with an empty payload; their value is in the atom.
        use(atom, atom.wireType() == Bytes ? bytes.substr(atom.begin, atom.end - atom.begin) : std::string_view());
    }
    return true;
}

// Without a zero byte, find() gives npos and the whole text is kept.
std::string withoutEnd(std::string_view text) { return std::string(text.substr(0, text.find('\0'))); }

bool unpack(std::string_view block, CompactFile& file)
{
    const bool whole = eachField(block, [&file](const FieldAtom& atom, std::string_view payload) {
        // Keeps the low 32 bits, which brings back negative numbers: -1 travels as a varint of 64
        // set bits and is -1 again here.
        const auto number = static_cast<int32_t>(atom.number);
        switch (atom.fieldNumber()) {
        case FileName: file.name = withoutEnd(payload); break;
        case MessageName: file.messages.push_back(withoutEnd(payload)); break;
        case FieldCount: file.fieldCounts.push_back(number); break;
        case FieldRecord: file.fields.push_back(payload); break;
        case EnumName: file.enums.push_back(withoutEnd(payload)); break;
        case ValueCount: file.valueCounts.push_back(number); break;
        case ValueName: file.valueNames.push_back(withoutEnd(payload)); break;
        case ValueNumber: file.valueNumbers.push_back(number); break;
        default: break;
        }
    });
    // A negative count is added as a large number, with a 64-bit size_t -1 as 4294967295, so it
    // fails the check below instead of making up for another count.
    const auto sum = [](const std::vector<int32_t>& counts) {
        size_t total = 0;
        for (const int32_t count : counts) total += static_cast<uint32_t>(count);
        return total;
    };
    // codec_register_builtin_schema() indexes the lists by these counts without further checks, so
    // the counts have to fit here. Records left over are allowed.
    return whole && file.fieldCounts.size() == file.messages.size() && file.valueCounts.size() == file.enums.size() &&
           sum(file.fieldCounts) <= file.fields.size() &&
           sum(file.valueCounts) <= std::min(file.valueNames.size(), file.valueNumbers.size());
}

bool unpackField(std::string_view record, Field& field)
{
    // The defaults wait here because the type decides which of them counts, and it may stand later
    // in the record.
    double real = 0;
    int64_t integer = 0;
    std::string text;
    const bool whole = eachField(record, [&](const FieldAtom& atom, std::string_view payload) {
        const auto number = static_cast<int32_t>(atom.number);
        switch (atom.fieldNumber()) {
        case RecordName: field.name = withoutEnd(payload); break;
        case RecordNumber: field.number = number; break;
        case RecordLabel: field.label = static_cast<Label>(number); break;
        case RecordType: field.type = static_cast<FieldType>(number); break;
        case RecordTypeName: field.typeName = withoutEnd(payload); break;
        case IntegerDefault: integer = number; break;
        case TextDefault: text = withoutEnd(payload); break;
        // The number holds the bit pattern of a double, not its value.
        case RealDefault: real = std::bit_cast<double>(atom.number); break;
        default: break;
        }
    });
    if (field.type == FieldType::Double || field.type == FieldType::Float) field.defaultReal = real;
    else if (field.type == FieldType::String || field.type == FieldType::Enum) field.defaultText = text;
    else field.defaultInteger = integer;
    return whole;
}

} // namespace

Schema::Schema() { codec_register_builtin_schema(*this, builtinSchema()); }

// The block is unpacked in full before the schema is touched, so a malformed one leaves no trace.
// The result is also false when a field names an unknown type, but then the types stay registered.
bool codec_register_builtin_schema(Schema& schema, std::string_view block)
{
    CompactFile file;
    if (!unpack(block, file)) return false;
    schema.addFile(file.name);

    // Runs on across all enums and is not reset for each: after an enum with two values, the next
    // one starts at value 2.
    size_t next = 0;
    for (size_t i = 0; i < file.enums.size(); ++i) {
        std::vector<std::pair<int32_t, std::string>> values;
        for (int32_t k = 0; k < file.valueCounts[i]; ++k, ++next) values.emplace_back(file.valueNumbers[next], file.valueNames[next]);
        schema.addEnum(file.enums[i], values);
    }
    next = 0;
    for (size_t i = 0; i < file.messages.size(); ++i) {
        std::vector<Field> fields;
        // A malformed record is left out alone. The index moves on all the same, so later records
        // stay with their messages.
        for (int32_t k = 0; k < file.fieldCounts[i]; ++k)
            if (Field field; unpackField(file.fields[next++], field)) fields.push_back(std::move(field));
        schema.addFields(file.messages[i], std::move(fields));
    }
    return schema.resolveFields();
}

bool Schema::addFile(const std::string& name)
{
    if (m_files.find(name.c_str())) return false;
    // The map gets the text of this kept copy, since the caller's string may be gone later. The
    // value `this` is just a mark that is not null.
    const std::string& kept = m_fileNames.emplace_back(name);
    m_files.insert(kept.c_str(), this);
    return true;
}

// The first definition of a name wins; a later one is ignored as a whole.
void Schema::addEnum(const std::string& name, const std::vector<std::pair<int32_t, std::string>>& values)
{
    if (m_enums.find(name.c_str())) return;
    EnumType& type = m_enumTypes.emplace_back();
    type.name = name;
    IntMap::Pairs pairs;
    for (const auto& [number, value] : values) {
        // Points to the string inside the deque, which does not move when further names are added.
        pairs.emplace_back(number, &type.names.emplace_back(value));
        type.numbers.emplace(value, number);
    }
    type.byNumber = IntMap(pairs);
    if (!values.empty()) type.defaultNumber = values.front().first;
    m_enums.insert(type.name.c_str(), &type);
}

// Creates the type or extends it, so an extension may come before the message it belongs to: the
// type then starts with that field, and the others join later.
void Schema::addFields(const std::string& message, std::vector<Field> fields)
{
    auto* type = static_cast<MessageType*>(m_messages.find(message.c_str()));
    if (!type) {
        type = &m_messageTypes.emplace_back();
        type->name = message;
        type->byName = TextMap(fields.size());
        m_messages.insert(type->name.c_str(), type);
    }
    // The number map is built anew from its old pairs and the added ones.
    IntMap::Pairs pairs;
    codec_int_map_pairs(pairs, type->byNumber);
    for (Field& added : fields) {
        // A number that the type had before this call keeps its field.
        if (type->find(added.number)) continue;
        Field& field = type->fields.emplace_back(std::move(added));
        type->byName.insert(field.name.c_str(), &field);
        pairs.emplace_back(field.number, &field);
        // The type it names may not be registered yet, so the lookup waits for resolveFields().
        m_unresolved.push_back(&field);
    }
    type->byNumber = IntMap(pairs);
}

// Goes on after a missing type, so all others still get linked, and lastError names the last one
// missing. The list is emptied either way; a field without its type keeps null pointers.
bool Schema::resolveFields()
{
    bool complete = true;
    for (Field* field : m_unresolved) {
        if (field->type == FieldType::Message || field->type == FieldType::Group) field->message = message(field->typeName);
        else if (field->type == FieldType::Enum) field->enumeration = enumeration(field->typeName);
        else continue;
        if (field->message || field->enumeration) continue;
        lastError = "unknown type " + field->typeName + " of field " + field->name;
        complete = false;
    }
    m_unresolved.clear();
    return complete;
}

// ---- Descriptor sets

Field Schema::fieldOf(const ReadMessage& description)
{
    Field field;
    field.name = description.text("name");
    field.number = static_cast<int32_t>(description.integer("number"));
    field.type = static_cast<FieldType>(description.integer("type"));
    // The descriptor schema counts optional, required, repeated from 1.
    field.label = static_cast<Label>(description.integer("label") - 1);
    field.typeName = description.text("type_name");
    // A leading dot marks a full name, while the tables hold names without it: ".game.Item" is
    // looked up as "game.Item".
    if (field.typeName.starts_with('.')) field.typeName.erase(0, 1);
    // Defaults come as text for every type. Unsigned 64-bit ones need strtoull, as strtoll would
    // stop at 2^63-1; 18446744073709551615 is then stored with the same bits, as -1.
    const std::string& standard = description.text("default_value");
    if (field.type == FieldType::String || field.type == FieldType::Bytes || field.type == FieldType::Enum) field.defaultText = standard;
    else if (field.type == FieldType::Bool) field.defaultInteger = standard == "true";
    else if (field.type == FieldType::Double || field.type == FieldType::Float) field.defaultReal = std::strtod(standard.c_str(), nullptr);
    else if (field.type == FieldType::UInt64 || field.type == FieldType::Fixed64)
        field.defaultInteger = static_cast<int64_t>(std::strtoull(standard.c_str(), nullptr, 10));
    else field.defaultInteger = std::strtoll(standard.c_str(), nullptr, 10);
    if (const ReadMessage* options = description.message("options")) field.packed = options->integer("packed") != 0;
    return field;
}

// With everything that they hold. Messages stand in a file under another name than in a message.
void Schema::addMessages(const ReadMessage& container, const std::string& scope, const char* nestedField)
{
    for (const ReadMessage* description : container.messages("enum_type")) {
        std::vector<std::pair<int32_t, std::string>> values;
        for (const ReadMessage* value : description->messages("value"))
            values.emplace_back(static_cast<int32_t>(value->integer("number")), value->text("name"));
        addEnum(scope + description->text("name"), values);
    }
    for (const ReadMessage* description : container.messages(nestedField)) {
        // The scope ends with a dot or is empty: "game." and "Item" give "game.Item", whose inner
        // messages and enums get the scope "game.Item.".
        const std::string name = scope + description->text("name");
        std::vector<Field> fields;
        for (const ReadMessage* field : description->messages("field")) fields.push_back(fieldOf(*field));
        addFields(name, std::move(fields));
        addMessages(*description, name + ".", "nested_type");
    }
}

// An extension becomes a plain field of the type it extends, found by its own short name and
// number.
void Schema::addExtensions(const ReadMessage& container)
{
    for (const ReadMessage* description : container.messages("extension")) {
        const std::string& extended = description->text("extendee");
        addFields(extended.starts_with('.') ? extended.substr(1) : extended, {fieldOf(*description)});
    }
}

bool Schema::registerSet(std::string_view descriptorSet)
{
    // Relies on the built-in block having defined this type; the pointer is not checked.
    const auto set = ReadMessage::read(*message("google.protobuf.FileDescriptorSet"), descriptorSet);
    if (!set) {
        lastError = "no descriptor set, or a damaged one";
        return false;
    }
    for (const ReadMessage* file : set->messages("file")) {
        // A known file name skips the file, whatever it holds now.
        if (!addFile(file->text("name"))) continue;
        const std::string& package = file->text("package");
        addMessages(*file, package.empty() ? "" : package + ".", "message_type");
        addExtensions(*file);
    }
    // Comes after the last file, because a file may use types from one further back in the set.
    return resolveFields();
}

} // namespace varn::codec
