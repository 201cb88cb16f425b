// Protocol messages as JSON text, so that scripts get a whole message as one string.
//
// Members stand in the order in which the schema declares them. Optional fields that are not set are left out;
// required and repeated ones are always there. Enums are numbers, bytes are Base64.
#pragma once

#include <rapidjson/fwd.h>

#include <string>

namespace google::protobuf {
class Message;
}

namespace pbjson {

// Both append to the text.
void pb2json(const google::protobuf::Message* message, std::string& out);
void json2string(const rapidjson::Value* json, std::string& out);

} // namespace pbjson
