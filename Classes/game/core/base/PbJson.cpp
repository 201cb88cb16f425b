/*
 * Walks a message through protobuf's reflection and builds a rapidjson tree from it, which is then
 * written as compact text. Two functions call each other: one goes through the fields of a
 * message, the other turns a single value into JSON and goes back to the first for a nested
 * message. The allocator of one document is handed down through all of them and owns every node
 * and string of the tree.
 */
#include "game/core/base/PbJson.h"

#include "game/core/base/Crypto.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>
#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <cmath>

namespace pbjson {

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using Allocator = rapidjson::Document::AllocatorType;

// Declared ahead because value() and object() call each other.
rapidjson::Value object(const Message& message, Allocator& allocator);

rapidjson::Value text(const std::string& bytes, Allocator& allocator)
{
    // Given an allocator, rapidjson copies the bytes. The tree needs its own copy, as callers pass
    // strings that end before it is written.
    return {bytes.data(), static_cast<rapidjson::SizeType>(bytes.size()), allocator};
}

// JSON has no word for infinity, and the writer would stop there.
rapidjson::Value real(double number) { return std::isfinite(number) ? rapidjson::Value(number) : rapidjson::Value(); }

// One value: the field's own, or the element of a repeated one.
rapidjson::Value value(const Message& message, const FieldDescriptor* field, int index, Allocator& allocator)
{
    const google::protobuf::Reflection& values = *message.GetReflection();
    const bool repeated = field->is_repeated();
#define GET(Kind) (repeated ? values.GetRepeated##Kind(message, field, index) : values.Get##Kind(message, field))
    switch (field->cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: return rapidjson::Value(GET(Int32));
    case FieldDescriptor::CPPTYPE_INT64: return rapidjson::Value(GET(Int64));
    case FieldDescriptor::CPPTYPE_UINT32: return rapidjson::Value(GET(UInt32));
    case FieldDescriptor::CPPTYPE_UINT64: return rapidjson::Value(GET(UInt64));
    case FieldDescriptor::CPPTYPE_DOUBLE: return real(GET(Double));
    // Widening shows the float's exact value: 0.1f is written as 0.10000000149011612.
    case FieldDescriptor::CPPTYPE_FLOAT: return real(static_cast<double>(GET(Float)));
    case FieldDescriptor::CPPTYPE_BOOL: return rapidjson::Value(GET(Bool));
    case FieldDescriptor::CPPTYPE_ENUM: return rapidjson::Value(GET(EnumValue));
    case FieldDescriptor::CPPTYPE_MESSAGE: return object(GET(Message), allocator);
    case FieldDescriptor::CPPTYPE_STRING: {
        const std::string bytes = GET(String);
        // Strings and bytes share one C++ type, so only the declared type tells them apart. Raw
        // bytes need not be valid text, hence the Base64.
        return text(field->type() == FieldDescriptor::TYPE_BYTES ? varn::b64_encode(bytes) : bytes, allocator);
    }
    }
#undef GET
    return {};
}

rapidjson::Value object(const Message& message, Allocator& allocator)
{
    rapidjson::Value members(rapidjson::kObjectType);
    const google::protobuf::Descriptor* type = message.GetDescriptor();
    for (int i = 0; i < type->field_count(); ++i) {
        const FieldDescriptor* field = type->field(i);
        rapidjson::Value content;
        if (field->is_repeated()) {
            content.SetArray();
            for (int k = 0; k < message.GetReflection()->FieldSize(message, field); ++k)
                content.PushBack(value(message, field, k, allocator), allocator);
        } else if (field->is_required() || message.GetReflection()->HasField(message, field)) {
            // A required field that is not set gives its default value here; the index is not used
            // for a single field.
            content = value(message, field, 0, allocator);
        } else {
            continue;
        }
        // AddMember moves the content and leaves it null, so it must not be read afterwards.
        members.AddMember(text(field->name(), allocator), content, allocator);
    }
    return members;
}

} // namespace

void pb2json(const Message* message, std::string& out)
{
    rapidjson::Document document;
    // The document only lends its allocator. It has to outlive the tree, which points into its
    // memory.
    const rapidjson::Value json = object(*message, document.GetAllocator());
    json2string(&json, out);
}

void json2string(const rapidjson::Value* json, std::string& out)
{
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    json->Accept(writer);
    out.append(buffer.GetString(), buffer.GetSize());
}

} // namespace pbjson
