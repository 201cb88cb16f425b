/*
 * Turns a protobuf message into a Lua table through reflection, so a new field in the schema
 * reaches the scripts without a change here. pushMessageTable walks the fields and hands each to
 * pushField or pushList, which call it again for nested messages. Each of these functions leaves
 * exactly one new value on the Lua stack, and the table stores rely on that.
 */
#include "game/model/ScriptRecords.h"

namespace varn {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;

namespace {

// Passes the length, so texts and byte fields with zero bytes inside arrive whole.
void pushText(lua_State* L, const std::string& text) { lua_pushlstring(L, text.data(), text.size()); }

void pushField(lua_State* L, const Message& message, const FieldDescriptor& field)
{
    const Reflection& fields = *message.GetReflection();
    switch (field.cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: lua_pushnumber(L, fields.GetInt32(message, &field)); break;
    case FieldDescriptor::CPPTYPE_UINT32: lua_pushnumber(L, fields.GetUInt32(message, &field)); break;
    // A Lua number that is a double holds whole numbers exactly only up to 2^53, so a larger id
    // would change on the way; as text it does not.
    case FieldDescriptor::CPPTYPE_INT64: pushText(L, std::to_string(fields.GetInt64(message, &field))); break;
    case FieldDescriptor::CPPTYPE_UINT64: pushText(L, std::to_string(fields.GetUInt64(message, &field))); break;
    case FieldDescriptor::CPPTYPE_FLOAT: lua_pushnumber(L, fields.GetFloat(message, &field)); break;
    case FieldDescriptor::CPPTYPE_DOUBLE: lua_pushnumber(L, fields.GetDouble(message, &field)); break;
    case FieldDescriptor::CPPTYPE_BOOL: lua_pushboolean(L, fields.GetBool(message, &field)); break;
    case FieldDescriptor::CPPTYPE_ENUM: lua_pushnumber(L, fields.GetEnumValue(message, &field)); break;
    case FieldDescriptor::CPPTYPE_STRING: pushText(L, fields.GetString(message, &field)); break;
    case FieldDescriptor::CPPTYPE_MESSAGE: pushMessageTable(L, fields.GetMessage(message, &field)); break;
    }
}

void pushList(lua_State* L, const Message& message, const FieldDescriptor& field)
{
    const Reflection& fields = *message.GetReflection();
    const int count = fields.FieldSize(message, &field);
    lua_createtable(L, count, 0);
    for (int i = 0; i < count; ++i) {
        switch (field.cpp_type()) {
        case FieldDescriptor::CPPTYPE_MESSAGE:
            pushMessageTable(L, fields.GetRepeatedMessage(message, &field, i));
            // Stores at i + 1 and skips the store below, which would put the value at i.
            lua_rawseti(L, -2, i + 1);
            continue;
        case FieldDescriptor::CPPTYPE_INT32: lua_pushnumber(L, fields.GetRepeatedInt32(message, &field, i)); break;
        case FieldDescriptor::CPPTYPE_INT64: pushText(L, std::to_string(fields.GetRepeatedInt64(message, &field, i))); break;
        case FieldDescriptor::CPPTYPE_STRING: pushText(L, fields.GetRepeatedString(message, &field, i)); break;
        default: lua_pushnil(L); break; // no such list in the schema
        }
        // From 0: the numbers 7 and 9 become t[0] = 7 and t[1] = 9, so # gives 1 and ipairs starts
        // at the 9.
        lua_rawseti(L, -2, i);
    }
}

} // namespace

void pushMessageTable(lua_State* L, const Message& message)
{
    const google::protobuf::Descriptor& type = *message.GetDescriptor();
    // Asked for again at every level of nesting, since the tables and keys of the outer levels
    // still lie on the stack.
    luaL_checkstack(L, 8, nullptr);
    lua_createtable(L, 0, type.field_count());
    for (int i = 0; i < type.field_count(); ++i) {
        const FieldDescriptor& field = *type.field(i);
        const bool absent = !field.is_repeated() && field.cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE &&
                            !message.GetReflection()->HasField(message, &field);
        // Reading an unset record would give its default instance, and a type that contains itself
        // would then never end. Unset plain fields are still written, with their defaults.
        if (absent) continue;
        pushText(L, field.name());
        if (field.is_repeated()) pushList(L, message, field);
        else pushField(L, message, field);
        lua_rawset(L, -3);
    }
}

} // namespace varn
