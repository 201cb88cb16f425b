/*
 * Gives Lua scripts a table of functions to register schemas and to read, write, pack and unpack
 * messages. A script starts with an environment, registers type sets in it and then makes readers,
 * writers and patterns by message name. These share the environment's schema, so they stay usable
 * after the environment object is gone. Unknown message names and damaged input to a reader give
 * null and set the schema's lastError, while wrong field names and unfitting values raise script
 * errors. A keeper can take over ownership of patterns and readers from their script values.
 */
#include "game/core/script/codec/ProtobufModule.h"

#include "engine/script/Binder.h"
#include "game/core/script/codec/Message.h"

namespace varn {

namespace {

using namespace codec;

// What scripts hold. Each keeps the schema that its types belong to.
struct Environment : engine::ScriptObject {
    std::shared_ptr<Schema> schema = std::make_shared<Schema>();
};
// The message refers to its type inside the schema without owning it, so the schema pointer has to
// travel with it.
struct Reader : engine::ScriptObject {
    Reader(std::shared_ptr<Schema> types, std::shared_ptr<const ReadMessage> content)
        : schema(std::move(types)), message(std::move(content))
    {}
    std::shared_ptr<Schema> schema;
    std::shared_ptr<const ReadMessage> message;
};
struct Writer : engine::ScriptObject {
    Writer(std::shared_ptr<Schema> types, std::shared_ptr<WriteMessage> content) : schema(std::move(types)), message(std::move(content)) {}
    std::shared_ptr<Schema> schema;
    std::shared_ptr<WriteMessage> message;
};
// The order of fields is the order of the arguments in packPattern and of the results in
// unpackPattern. The raw pointers rely on the schema held beside them.
struct Pattern : engine::ScriptObject {
    std::shared_ptr<Schema> schema;
    const MessageType* type = nullptr;
    std::vector<const Field*> fields;
};
// Its unique pointers end the kept objects together with the keeper.
struct Keeper : engine::ScriptObject {
    std::vector<std::unique_ptr<engine::ScriptObject>> kept;
};

const MessageType* typeNamed(Environment& environment, const std::string& name)
{
    const MessageType* type = environment.schema->message(name);
    // Written only on failure, so a later success leaves the old text standing; scripts should
    // look at it only after a null result.
    if (!type) environment.schema->lastError = "unknown message " + name;
    return type;
}

// Errors in the script that names a field wrongly.
const Field& fieldNamed(const MessageType& type, const std::string& name)
{
    const Field* field = type.find(name);
    if (!field) throw std::runtime_error(type.name + " has no field " + name);
    return *field;
}

// ---- Values by the kind of their field

const char* kindOf(const Field& field)
{
    // These names are script-visible through typeOf and error texts, and pushValue and addValue
    // branch on them, so a renamed kind must change in all those places.
    switch (field.type) {
    case FieldType::Double:
    case FieldType::Float: return "real";
    case FieldType::Int64:
    case FieldType::UInt64:
    case FieldType::SInt64:
    case FieldType::Fixed64:
    case FieldType::SFixed64: return "int64";
    case FieldType::Bool: return "boolean";
    case FieldType::String:
    case FieldType::Bytes: return "string";
    case FieldType::Message:
    case FieldType::Group: return "message";
    case FieldType::Enum: return "enum";
    default: return "integer";
    }
}

bool isUnsigned(const Field& field) { return field.type == FieldType::UInt64 || field.type == FieldType::Fixed64; }

std::string digitsOf(const Field& field, int64_t value)
{
    // Unsigned 64-bit values are held in an int64_t with the same bits: a stored -1 gives
    // 18446744073709551615 for UInt64 and -1 for Int64.
    return isUnsigned(field) ? std::to_string(static_cast<uint64_t>(value)) : std::to_string(value);
}

double numberOf(const Field& field, int64_t value)
{
    return isUnsigned(field) ? static_cast<double>(static_cast<uint64_t>(value)) : static_cast<double>(value);
}

void pushValue(lua_State* L, const std::shared_ptr<Schema>& schema, const Field& field, const ReadMessage::Value& value)
{
    // This is 2^53, up to which a double holds each whole number exactly. Larger values go to the
    // script as decimal text: 9007199254740994 arrives as a string, 42 as a number.
    constexpr double kExact = 9007199254740992.0;
    const std::string_view kind = kindOf(field);
    if (kind == "message")
        engine::ScriptType<std::unique_ptr<Reader>>::push(L, value.message ? std::make_unique<Reader>(schema, value.message) : nullptr);
    else if (kind == "string") engine::ScriptType<std::string>::push(L, value.text);
    else if (kind == "real") lua_pushnumber(L, value.real);
    else if (kind == "boolean") lua_pushboolean(L, value.integer != 0);
    else if (std::abs(numberOf(field, value.integer)) > kExact) engine::ScriptType<std::string>::push(L, digitsOf(field, value.integer));
    else lua_pushnumber(L, numberOf(field, value.integer));
}

void mustFit(const WriteMessage& message, const Field& field, bool fits)
{
    // Turns the false that WriteMessage::add returns for a wrong kind into an exception that names
    // message, field and expected kind.
    if (!fits) throw std::runtime_error(message.type().name + "." + field.name + " is of kind " + kindOf(field));
}

// An enum also by the name of its value.
int64_t integerAt(lua_State* L, int index, const Field& field)
{
    // Comes first because lua_isnumber refuses booleans; true counts as 1 and false as 0.
    if (lua_isboolean(L, index)) return lua_toboolean(L, index);
    // An unknown name is not refused here but falls through: "2" still passes as a number, other
    // text fails the check below.
    if (field.enumeration && lua_type(L, index) == LUA_TSTRING) {
        const auto named = field.enumeration->numbers.find(std::string_view(lua_tostring(L, index)));
        if (named != field.enumeration->numbers.end()) return named->second;
    }
    if (!lua_isnumber(L, index)) throw std::runtime_error(field.name + " needs a number");
    // Large unsigned numbers come as text because a double would round them.
    // "18446744073709551615" is stored as the bits of -1, which digitsOf turns back into the same
    // text.
    if (isUnsigned(field) && lua_type(L, index) == LUA_TSTRING)
        return static_cast<int64_t>(std::strtoull(lua_tostring(L, index), nullptr, 10));
    return engine::scriptInteger(L, index);
}

void addValue(lua_State* L, int index, WriteMessage& message, const Field& field)
{
    const std::string_view kind = kindOf(field);
    // The Lua type is tested before the value is fetched, and a failed test ends in the same error
    // as a refused add. Lua counts numbers as strings here, so a number passes for a string field.
    if (kind == "string")
        mustFit(message, field, lua_isstring(L, index) && message.add(field, engine::ScriptType<std::string>::get(L, index)));
    else if (kind == "real") mustFit(message, field, lua_isnumber(L, index) && message.add(field, lua_tonumber(L, index)));
    else mustFit(message, field, message.add(field, integerAt(L, index, field)));
}

// ---- Environments

std::unique_ptr<Environment> newEnvironment() { return std::make_unique<Environment>(); }
bool registerSet(Environment& environment, std::string_view set) { return environment.schema->registerSet(set); }
std::string lastError(Environment& environment) { return environment.schema->lastError; }

int typeOf(lua_State* L)
{
    auto* environment = engine::scriptObject<Environment>(L, 1);
    if (!environment) return luaL_argerror(L, 1, "environment expected");
    const std::string name = luaL_checkstring(L, 2);
    const MessageType* type = environment->schema->message(name);
    if (lua_isnoneornil(L, 3)) {
        // Lua turns a null string into nil, so a name that is neither a message nor an enum gives
        // nil. A message is looked for before an enum.
        lua_pushstring(L, type ? "message" : environment->schema->enumeration(name) ? "enum" : nullptr);
        return 1;
    }
    // With a field name the answer is three values: kind, type name and whether it repeats. An
    // unknown message or field gives no results at all.
    const Field* field = type ? type->find(std::string(luaL_checkstring(L, 3))) : nullptr;
    if (!field) return 0;
    lua_pushstring(L, kindOf(*field));
    lua_pushstring(L, field->typeName.c_str());
    lua_pushboolean(L, field->label == Label::Repeated);
    return 3;
}

int enumId(lua_State* L)
{
    auto* environment = engine::scriptObject<Environment>(L, 1);
    if (!environment) return luaL_argerror(L, 1, "environment expected");
    const EnumType* type = environment->schema->enumeration(luaL_checkstring(L, 2));
    if (!type) return 0;
    // Looks at the real Lua type, so the text "3" is taken as a name and only a number asks for
    // the reverse direction.
    if (lua_type(L, 3) == LUA_TNUMBER) {
        // The number map holds untyped pointers; for enums they point to the name strings, and the
        // cast must match what was stored there.
        const auto* name = static_cast<const std::string*>(type->byNumber.find(engine::ScriptType<int32_t>::get(L, 3)));
        lua_pushstring(L, name ? name->c_str() : nullptr);
        return 1;
    }
    const auto named = type->numbers.find(std::string_view(luaL_checkstring(L, 3)));
    if (named == type->numbers.end()) return 0;
    lua_pushnumber(L, named->second);
    return 1;
}

// ---- Reading

std::unique_ptr<Reader> newReader(Environment& environment, const std::string& name, std::string_view bytes)
{
    const MessageType* type = typeNamed(environment, name);
    // The values copy their text out of the bytes, so the reader does not need the script's string
    // afterwards.
    const auto message = type ? ReadMessage::read(*type, bytes) : nullptr;
    // Tells damaged bytes apart from an unknown name, for which typeNamed has already left its own
    // text.
    if (type && !message) environment.schema->lastError = "damaged message " + name;
    return message ? std::make_unique<Reader>(environment.schema, message) : nullptr;
}

const ReadMessage::Value& valueIn(const Reader& reader, const std::string& field, std::optional<int> index)
{
    // Places below the first one hold nothing either.
    return reader.message->value(fieldNamed(reader.message->type(), field), static_cast<size_t>(index.value_or(1)) - 1);
}

using Place = std::optional<int>;
int64_t readInteger(Reader& reader, const std::string& field, Place index) { return valueIn(reader, field, index).integer; }
int32_t readInt32(Reader& reader, const std::string& field, Place index)
{
    // Keeps the low 32 bits, so an unsigned field holding 4294967295 reads as -1.
    return static_cast<int32_t>(valueIn(reader, field, index).integer);
}
std::string readInt64(Reader& reader, const std::string& field, Place index)
{
    // The field is looked up a second time because its type decides whether the top bit is a sign.
    return digitsOf(fieldNamed(reader.message->type(), field), valueIn(reader, field, index).integer);
}
double readUint52(Reader& reader, const std::string& field, Place index)
{
    // Takes the bits as unsigned whatever the field's type; the result is exact up to 2^53.
    return static_cast<double>(static_cast<uint64_t>(valueIn(reader, field, index).integer));
}
double readReal(Reader& reader, const std::string& field, Place index) { return valueIn(reader, field, index).real; }
std::string readString(Reader& reader, const std::string& field, Place index) { return valueIn(reader, field, index).text; }
std::unique_ptr<Reader> readMessage(Reader& reader, const std::string& field, Place index)
{
    const auto& message = valueIn(reader, field, index).message;
    // The new reader shares the nested message and the schema, so it stays valid after the outer
    // reader is ended.
    return message ? std::make_unique<Reader>(reader.schema, message) : nullptr;
}
size_t sizeOf(Reader& reader, const std::string& field) { return reader.message->size(fieldNamed(reader.message->type(), field)); }

// ---- Writing

std::unique_ptr<Writer> newWriter(Environment& environment, const std::string& name)
{
    const MessageType* type = typeNamed(environment, name);
    return type ? std::make_unique<Writer>(environment.schema, std::make_shared<WriteMessage>(*type)) : nullptr;
}

// One function for every kind: the field knows how it is written.
int write(lua_State* L)
{
    // Holds the error text beyond the catch block, because what() points into an exception that is
    // gone by then. luaL_error leaves the function without returning, so it is called only after
    // the exception has been dealt with.
    std::string problem;
    try {
        auto* writer = engine::scriptObject<Writer>(L, 1);
        // An explicit nil counts as a given value here and is then refused by the field's own
        // check.
        if (!writer || lua_gettop(L) < 3) throw std::runtime_error("a message, a field and a value are needed");
        addValue(L, 3, *writer->message, fieldNamed(writer->message->type(), engine::ScriptType<std::string>::get(L, 2)));
        return 0;
    } catch (const std::exception& error) {
        problem = error.what();
    }
    return luaL_error(L, "%s", problem.c_str());
}

std::unique_ptr<Writer> writeMessage(Writer& writer, const std::string& field)
{
    auto message = writer.message->addMessage(fieldNamed(writer.message->type(), field));
    if (!message) throw std::runtime_error(writer.message->type().name + "." + field + " holds no messages");
    // Parent and child writer share the nested message: ending the child keeps its content, and
    // values added to it still appear when the parent is written.
    return std::make_unique<Writer>(writer.schema, std::move(message));
}

std::string bytesOf(Writer& writer) { return writer.message->bytes(); }
std::tuple<std::string, size_t> bufferOf(Writer& writer)
{
    std::string bytes = writer.message->bytes();
    // Measured before the move below, which may leave the string empty.
    const size_t size = bytes.size();
    return {std::move(bytes), size};
}

// ---- Patterns and streams

std::unique_ptr<Pattern> newPattern(Environment& environment, const std::string& name, const std::string& fields)
{
    const MessageType* type = typeNamed(environment, name);
    if (!type) return nullptr;
    auto pattern = std::make_unique<Pattern>();
    pattern->schema = environment.schema;
    pattern->type = type;
    // Commas and blanks both separate names, and runs of them count as one. In "uid, name" the
    // first name spans 0 to 3, the search then skips to 5, and the second ends at the text's end,
    // 9.
    for (size_t start = 0; (start = fields.find_first_not_of(", ", start)) != std::string::npos;) {
        const size_t end = std::min(fields.find_first_of(", ", start), fields.size());
        // An unknown name throws, so a finished pattern holds only fields of its type. A name
        // listed twice takes two places.
        pattern->fields.push_back(&fieldNamed(*type, fields.substr(start, end - start)));
        start = end;
    }
    return pattern;
}

size_t patternSize(Pattern& pattern) { return pattern.fields.size(); }

int packPattern(lua_State* L)
{
    std::string problem;
    try {
        auto* pattern = engine::scriptObject<Pattern>(L, 1);
        if (!pattern) throw std::runtime_error("a pattern is needed");
        // A fresh message for each call, so nothing carries over from the previous pack.
        WriteMessage message(*pattern->type);
        for (size_t i = 0; i < pattern->fields.size(); ++i)
            if (const int index = static_cast<int>(i) + 2; !lua_isnoneornil(L, index)) addValue(L, index, message, *pattern->fields[i]);
        // Reached only when the values given all fit. Arguments that are nil or missing leave
        // their field out: with fields a and b, the arguments nil and 5 write b alone.
        engine::ScriptType<std::string>::push(L, message.bytes());
        return 1;
    } catch (const std::exception& error) {
        problem = error.what();
    }
    return luaL_error(L, "%s", problem.c_str());
}

int unpackPattern(lua_State* L)
{
    auto* pattern = engine::scriptObject<Pattern>(L, 1);
    if (!pattern) return luaL_argerror(L, 1, "pattern expected");
    // Raises the argument error before any C++ object exists here that a jump out of the function
    // would skip.
    luaL_checkstring(L, 2);
    const auto message = ReadMessage::read(*pattern->type, engine::ScriptType<std::string>::get(L, 2));
    if (!message) return 0;
    // Lua promises a C function only a small number of free stack places, and a pattern may have
    // more fields than that.
    luaL_checkstack(L, static_cast<int>(pattern->fields.size()) + 4, "too many fields");
    // Absent fields give their default and repeated ones their first value, so the number of
    // results depends only on the pattern; damaged bytes give none.
    for (const Field* field : pattern->fields) pushValue(L, pattern->schema, *field, message->value(*field));
    return static_cast<int>(pattern->fields.size());
}

int decode(lua_State* L)
{
    const auto* reader = engine::scriptObject<Reader>(L, 1);
    if (!reader) return luaL_argerror(L, 1, "message to read expected");
    luaL_checktype(L, 2, LUA_TFUNCTION);
    const Reader kept = *reader; // the function may end it
    // Goes in the order of the type's fields, not that of the wire. A single field that is absent
    // is passed over.
    for (const Field& field : kept.message->type().fields) {
        const bool repeats = field.label == Label::Repeated;
        const size_t size = kept.message->size(field);
        // An empty repeated field still gets one call, with nil as its value, so the script learns
        // that the field is a list. With two values there are two calls and none with nil.
        for (size_t i = 0; i < size || (repeats && i == 0); ++i) {
            lua_pushvalue(L, 2);
            lua_pushstring(L, field.name.c_str());
            if (i < size) pushValue(L, kept.schema, field, kept.message->value(field, i));
            else lua_pushnil(L);
            lua_pushboolean(L, repeats);
            // Takes the function and its three arguments off the stack again, so the stack does
            // not grow with the number of values.
            lua_call(L, 3, 0);
        }
    }
    return 0;
}

// From the script's value into the keeper's hands.
void keep(Keeper& keeper, engine::ScriptObject& object)
{
    // Ownership moves once: the exchange clears the flag, so a second call for the same object
    // adds nothing and it is not deleted twice. The script's value still refers to the object and
    // must not be used after the keeper is gone.
    if (engine::ScriptBox* box = engine::ScriptBox::of(object); box && std::exchange(box->owned, false)) keeper.kept.emplace_back(&object);
}
void addPattern(Keeper& keeper, Pattern& pattern) { keep(keeper, pattern); }
void addReader(Keeper& keeper, Reader& reader) { keep(keeper, reader); }
std::unique_ptr<Keeper> newKeeper() { return std::make_unique<Keeper>(); }

template <class T>
void end(T& object)
{
    // Only an object that its script value still owns is deleted. One handed to a keeper is left
    // alone, since the keeper will delete it.
    if (engine::ScriptBox* box = engine::ScriptBox::of(object); box && box->owned) delete &object;
}

const auto environmentClass = engine::ScriptClass<Environment>("varnextra", "varn.ProtocolEnvironment");
const auto readerClass = engine::ScriptClass<Reader>("varnextra", "varn.ProtocolReader");
const auto writerClass = engine::ScriptClass<Writer>("varnextra", "varn.ProtocolWriter");
const auto patternClass = engine::ScriptClass<Pattern>("varnextra", "varn.ProtocolPattern");
const auto keeperClass = engine::ScriptClass<Keeper>("varnextra", "varn.ProtocolKeeper");

// Wraps a plain C++ function for Lua. Functions whose arguments or results vary in number or type
// take the lua_State themselves and go into the table unwrapped.
template <auto Function>
constexpr lua_CFunction fn = engine::scriptFunction<Function>;

// The number and string names for writing share one function, since the field's type picks the
// wire form. For reading, the names differ in the form that the script receives.
const luaL_Reg kFunctions[] = {
    {"_env_new", fn<&newEnvironment>},
    {"_env_register", fn<&registerSet>},
    {"_env_type", typeOf},
    {"_env_enum_id", enumId},
    {"_last_error", fn<&lastError>},
    {"_rmessage_new", fn<&newReader>},
    {"_rmessage_delete", fn<&end<Reader>>},
    {"_rmessage_size", fn<&sizeOf>},
    {"_rmessage_integer", fn<&readInteger>},
    {"_rmessage_int32", fn<&readInt32>},
    {"_rmessage_int64", fn<&readInt64>},
    {"_rmessage_int52", fn<&readInteger>},
    {"_rmessage_uint52", fn<&readUint52>},
    {"_rmessage_real", fn<&readReal>},
    {"_rmessage_string", fn<&readString>},
    {"_rmessage_message", fn<&readMessage>},
    {"_wmessage_new", fn<&newWriter>},
    {"_wmessage_delete", fn<&end<Writer>>},
    {"_wmessage_integer", write},
    {"_wmessage_int32", write},
    {"_wmessage_int64", write},
    {"_wmessage_int52", write},
    {"_wmessage_uint52", write},
    {"_wmessage_real", write},
    {"_wmessage_string", write},
    {"_wmessage_message", fn<&writeMessage>},
    {"_wmessage_buffer", fn<&bufferOf>},
    {"_wmessage_buffer_string", fn<&bytesOf>},
    {"_pattern_new", fn<&newPattern>},
    {"_pattern_delete", fn<&end<Pattern>>},
    {"_pattern_size", fn<&patternSize>},
    {"_pattern_pack", packPattern},
    {"_pattern_unpack", unpackPattern},
    {"_decode", decode},
    {"_gc", fn<&newKeeper>},
    {"_add_pattern", fn<&addPattern>},
    {"_add_rmessage", fn<&addReader>},
    {nullptr, nullptr},
};

} // namespace

int luaopen_protobuf_c(lua_State* L)
{
    lua_newtable(L);
    // The null name in the last entry ends the loop, so new functions must go in front of it.
    for (const luaL_Reg* function = kFunctions; function->name; ++function) {
        lua_pushcfunction(L, function->func);
        // The table lies just below the function, hence -2; setting the field pops the function
        // and leaves the table on top as the result.
        lua_setfield(L, -2, function->name);
    }
    return 1;
}

} // namespace varn
