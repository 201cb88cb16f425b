// The script module "protobuf.c": messages of the protocol, read and written by the scripts themselves. The
// script module "protobuf" puts whole tables on top of it.
//
//     _env_new()                         an environment; _last_error(env) says why something gave nil or false
//     _env_register(env, set)            learns the messages of a serialized descriptor set
//     _env_type(env, type [, field])     "message" or "enum"; of a field: its kind, its type's name, whether it repeats
//                                        kinds: "integer" "int64" "real" "boolean" "string" "message" "enum"
//     _env_enum_id(env, enum, value)     number of a name, name of a number
//     _rmessage_new(env, type, bytes)    a message to read; _rmessage_<kind>(message, field [, index]) and
//                                        _rmessage_size(message, field) look into it; indexes count from 1
//     _wmessage_new(env, type)           a message to write; _wmessage_<kind>(message, field, value) adds to it,
//                                        _wmessage_message(message, field) gives the new inner message
//     _wmessage_buffer(message)          its bytes and their number; _wmessage_buffer_string only the bytes
//     _pattern_new(env, type, fields)    some fields by position: _pattern_pack(pattern, values...) gives bytes,
//                                        _pattern_unpack(pattern, bytes) the values, _pattern_size their number
//     _decode(message, call)             call(field, value, repeats) for each value, in the order of the schema; once
//                                        with nil for a repeated field that is empty
//     _gc()                              keeps what _add_pattern and _add_rmessage hand to it, and ends it with itself
//
// 64-bit numbers: _int64 speaks decimal text with all digits, _int52 and _uint52 plain numbers, and where no kind is
// named a number beyond 2^53 comes as text. Everything ends with its last script value; _delete ends it at once.
#pragma once

struct lua_State;

namespace varn {

// For `require "protobuf.c"`.
int luaopen_protobuf_c(lua_State* L);

} // namespace varn
