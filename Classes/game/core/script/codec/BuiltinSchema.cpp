// The description of the descriptor schema, from which the codec learns to read descriptor sets: 20 messages
// and 4 enums, written into the codec's compact file form.
#include "game/core/script/codec/Schema.h"
#include "game/core/script/codec/Wire.h"

namespace varn::codec {

namespace {

// Put before every message, enum and type name when the block is written; the tables below leave
// it out.
constexpr const char* kPackage = "google.protobuf.";

// `standard` is the declared default: a text for enums, "false" for the bool fields that declare it.
struct FieldRow {
    const char* name;
    int number;
    Label label;
    FieldType type;
    const char* typeName = "";
    const char* standard = "";
};
// One message with its fields. The number of rows is written into the block as the field count, so
// it needs no upkeep by hand.
struct MessageRows {
    const char* name;
    std::vector<FieldRow> fields;
};
// One enum with its names and numbers, in the order in which they are written.
struct EnumRows {
    const char* name;
    std::vector<std::pair<const char*, int>> values;
};

using enum FieldType;
// Short names that keep a field on one line. Only UninterpretedOption.NamePart uses kMust.
constexpr Label kOne = Label::Optional, kMust = Label::Required, kMany = Label::Repeated;
// Shared by the seven options messages, each of which has this field under the same number.
constexpr FieldRow kUninterpreted{"uninterpreted_option", 999, kMany, Message, "UninterpretedOption"};

// Nested messages stand in the same flat list under dotted names, as in
// "DescriptorProto.ExtensionRange". A type name in a row must match an entry here or in kEnums
// exactly. The order of the rows is free of the numbers: in DescriptorProto, field 6 comes before
// field 3. The number is what identifies a field in encoded data, so it must not change.
const MessageRows kMessages[] = {
    {"FileDescriptorSet", {{"file", 1, kMany, Message, "FileDescriptorProto"}}},
    {"FileDescriptorProto",
     {{"name", 1, kOne, String},
      {"package", 2, kOne, String},
      {"dependency", 3, kMany, String},
      {"message_type", 4, kMany, Message, "DescriptorProto"},
      {"enum_type", 5, kMany, Message, "EnumDescriptorProto"},
      {"service", 6, kMany, Message, "ServiceDescriptorProto"},
      {"extension", 7, kMany, Message, "FieldDescriptorProto"},
      {"options", 8, kOne, Message, "FileOptions"},
      {"source_code_info", 9, kOne, Message, "SourceCodeInfo"}}},
    {"DescriptorProto",
     {{"name", 1, kOne, String},
      {"field", 2, kMany, Message, "FieldDescriptorProto"},
      {"extension", 6, kMany, Message, "FieldDescriptorProto"},
      {"nested_type", 3, kMany, Message, "DescriptorProto"},
      {"enum_type", 4, kMany, Message, "EnumDescriptorProto"},
      {"extension_range", 5, kMany, Message, "DescriptorProto.ExtensionRange"},
      {"options", 7, kOne, Message, "MessageOptions"}}},
    {"DescriptorProto.ExtensionRange", {{"start", 1, kOne, Int32}, {"end", 2, kOne, Int32}}},
    {"FieldDescriptorProto",
     {{"name", 1, kOne, String},
      {"number", 3, kOne, Int32},
      {"label", 4, kOne, Enum, "FieldDescriptorProto.Label"},
      {"type", 5, kOne, Enum, "FieldDescriptorProto.Type"},
      {"type_name", 6, kOne, String},
      {"extendee", 2, kOne, String},
      {"default_value", 7, kOne, String},
      {"options", 8, kOne, Message, "FieldOptions"}}},
    {"EnumDescriptorProto",
     {{"name", 1, kOne, String}, {"value", 2, kMany, Message, "EnumValueDescriptorProto"}, {"options", 3, kOne, Message, "EnumOptions"}}},
    {"EnumValueDescriptorProto",
     {{"name", 1, kOne, String}, {"number", 2, kOne, Int32}, {"options", 3, kOne, Message, "EnumValueOptions"}}},
    {"ServiceDescriptorProto",
     {{"name", 1, kOne, String}, {"method", 2, kMany, Message, "MethodDescriptorProto"}, {"options", 3, kOne, Message, "ServiceOptions"}}},
    {"MethodDescriptorProto",
     {{"name", 1, kOne, String},
      {"input_type", 2, kOne, String},
      {"output_type", 3, kOne, String},
      {"options", 4, kOne, Message, "MethodOptions"}}},
    {"FileOptions",
     {{"java_package", 1, kOne, String},
      {"java_outer_classname", 8, kOne, String},
      {"java_multiple_files", 10, kOne, Bool, "", "false"},
      {"java_generate_equals_and_hash", 20, kOne, Bool, "", "false"},
      {"optimize_for", 9, kOne, Enum, "FileOptions.OptimizeMode", "SPEED"},
      {"cc_generic_services", 16, kOne, Bool, "", "false"},
      {"java_generic_services", 17, kOne, Bool, "", "false"},
      {"py_generic_services", 18, kOne, Bool, "", "false"},
      kUninterpreted}},
    {"MessageOptions",
     {{"message_set_wire_format", 1, kOne, Bool, "", "false"},
      {"no_standard_descriptor_accessor", 2, kOne, Bool, "", "false"},
      kUninterpreted}},
    {"FieldOptions",
     {{"ctype", 1, kOne, Enum, "FieldOptions.CType", "STRING"},
      {"packed", 2, kOne, Bool},
      {"deprecated", 3, kOne, Bool, "", "false"},
      {"experimental_map_key", 9, kOne, String},
      kUninterpreted}},
    {"EnumOptions", {kUninterpreted}},
    {"EnumValueOptions", {kUninterpreted}},
    {"ServiceOptions", {kUninterpreted}},
    {"MethodOptions", {kUninterpreted}},
    {"UninterpretedOption",
     {{"name", 2, kMany, Message, "UninterpretedOption.NamePart"},
      {"identifier_value", 3, kOne, String},
      {"positive_int_value", 4, kOne, UInt64},
      {"negative_int_value", 5, kOne, Int64},
      {"double_value", 6, kOne, Double},
      {"string_value", 7, kOne, FieldType::Bytes},
      {"aggregate_value", 8, kOne, String}}},
    {"UninterpretedOption.NamePart", {{"name_part", 1, kMust, String}, {"is_extension", 2, kMust, Bool}}},
    {"SourceCodeInfo", {{"location", 1, kMany, Message, "SourceCodeInfo.Location"}}},
    {"SourceCodeInfo.Location", {{"path", 1, kMany, Int32}, {"span", 2, kMany, Int32}}},
};

// A default text in kMessages must be one of the names listed for its enum, as "SPEED" is for
// FileOptions.OptimizeMode. Numbers need not start at 1: those of FieldOptions.CType start at 0.
const EnumRows kEnums[] = {
    {"FieldDescriptorProto.Type",
     {{"TYPE_DOUBLE", 1},
      {"TYPE_FLOAT", 2},
      {"TYPE_INT64", 3},
      {"TYPE_UINT64", 4},
      {"TYPE_INT32", 5},
      {"TYPE_FIXED64", 6},
      {"TYPE_FIXED32", 7},
      {"TYPE_BOOL", 8},
      {"TYPE_STRING", 9},
      {"TYPE_GROUP", 10},
      {"TYPE_MESSAGE", 11},
      {"TYPE_BYTES", 12},
      {"TYPE_UINT32", 13},
      {"TYPE_ENUM", 14},
      {"TYPE_SFIXED32", 15},
      {"TYPE_SFIXED64", 16},
      {"TYPE_SINT32", 17},
      {"TYPE_SINT64", 18}}},
    {"FieldDescriptorProto.Label", {{"LABEL_OPTIONAL", 1}, {"LABEL_REQUIRED", 2}, {"LABEL_REPEATED", 3}}},
    {"FileOptions.OptimizeMode", {{"SPEED", 1}, {"CODE_SIZE", 2}, {"LITE_RUNTIME", 3}}},
    {"FieldOptions.CType", {{"STRING", 0}, {"CORD", 1}, {"STRING_PIECE", 2}}},
};

// Texts keep their terminating zero byte.
void writeText(std::string& out, int32_t field, const std::string& text)
{
    // The length counts the zero byte too: "file" is written with length 5. The view may reach one
    // past the size because c_str() ends with that byte.
    writeBytes(out, field, std::string_view(text.c_str(), text.size() + 1));
}

// A key and then a varint. A negative value would be widened to 64 bits and take ten bytes; the
// tables here hold none.
void writeNumber(std::string& out, int32_t field, int64_t value)
{
    writeKey(out, field, Varint);
    writeVarint(out, static_cast<uint64_t>(value));
}

// Encodes one field description: name, number, label and type are written in every case, while
// type name and default appear only where the row has them. The result has numbers of its own from
// 1 to 7, which do not clash with those of the outer block because it is embedded as a byte
// string.
std::string record(const FieldRow& field)
{
    std::string out;
    writeText(out, 1, field.name);
    writeNumber(out, 2, field.number);
    // Label and type go out as the plain numbers of their C++ enums, so those numbers are part of
    // the file form, and renumbering either enum changes the block.
    writeNumber(out, 3, static_cast<int32_t>(field.label));
    writeNumber(out, 4, static_cast<int32_t>(field.type));
    if (*field.typeName) writeText(out, 5, std::string(kPackage) + field.typeName);
    // A bool default is written as the number 0, an enum default as its name. The row "packed"
    // declares none, so it gets neither field and stays distinct from "deprecated", which declares
    // false. Since the text itself is not looked at, "false" is the only default that a bool row
    // may declare.
    if (field.type == Bool && *field.standard) writeNumber(out, 6, 0);
    else if (*field.standard) writeText(out, 7, field.standard);
    return out;
}

} // namespace

const std::string& builtinSchema()
{
    // Built on the first call and kept, so the returned reference stays valid while the program
    // runs. The tables hold vectors that are filled during static initialisation; a call from
    // another file's static initialiser could come before that.
    static const std::string block = [] {
        std::string out;
        writeText(out, 1, "descriptor");
        for (const MessageRows& message : kMessages) {
            // The block is flat: a field 3 opens a message, and the records in field 5 that follow
            // belong to it until the next name. The count stands between them, so it is known
            // before the first record. For EnumOptions this gives the name, the count 1 and one
            // record.
            writeText(out, 3, std::string(kPackage) + message.name);
            writeNumber(out, 4, static_cast<int64_t>(message.fields.size()));
            for (const FieldRow& field : message.fields) writeBytes(out, 5, record(field));
        }
        for (const EnumRows& each : kEnums) {
            // Enums follow the same pattern with 6 for the name and 7 for the count.
            // FieldOptions.CType gives its name, the count 3 and then three pairs: STRING 0, CORD
            // 1, STRING_PIECE 2.
            writeText(out, 6, std::string(kPackage) + each.name);
            writeNumber(out, 7, static_cast<int64_t>(each.values.size()));
            for (const auto& [name, number] : each.values) {
                // Name and number are not wrapped in a record, so they belong together only by
                // their order: each 9 goes with the 8 just before it.
                writeText(out, 8, name);
                writeNumber(out, 9, number);
            }
        }
        return out;
    }();
    return block;
}

} // namespace varn::codec
