// Server messages between models and scripts. Scripts hold no native messages: they get one as a table of its
// fields, and hand one over as the bytes of its frame.
#pragma once

#include "engine/script/Binder.h"

#include <google/protobuf/message.h>

namespace varn {

// The result of a binding: every field under its schema name, but for records that are not there. 64-bit numbers
// are decimal texts, lists of numbers count from 0, lists of records from 1.
struct MessageTable {
    const google::protobuf::Message* message = nullptr; // null is nil
};

void pushMessageTable(lua_State* L, const google::protobuf::Message& message);

// A model's function for a message, as one that scripts can call. Like a received frame, the bytes may lack fields.
//     .fn<&OfBytes<&MailModel::itemChange>::call>("itemChange")
template <auto Operation, class Type = decltype(Operation)>
struct OfBytes;
template <auto Operation, class Model, class Message>
struct OfBytes<Operation, void (Model::*)(const Message&)> {
    static void call(Model& model, const std::string& body)
    {
        Message message;
        message.ParsePartialFromString(body);
        (model.*Operation)(message);
    }
};

} // namespace varn

template <>
struct engine::ScriptType<varn::MessageTable> {
    static void push(lua_State* L, const varn::MessageTable& table)
    {
        if (table.message) varn::pushMessageTable(L, *table.message);
        else lua_pushnil(L);
    }
};
