/*
 * Walks the compiled schema once to build a table from frame id to message prototype, and answers
 * every lookup from it. A received body becomes a message through messageOfId and then
 * readMessage; idOfMessage goes the other way and reads the id from the options of the message's
 * type.
 */
#include "game/net/MsgSchema.h"

#include <msgCpp.pb.h>

#include <unordered_map>

namespace varn {

namespace {

using google::protobuf::Descriptor;
using google::protobuf::FileDescriptor;
using google::protobuf::Message;
using google::protobuf::MessageFactory;

std::unordered_map<int, const Message*> readSchema()
{
    std::unordered_map<int, const Message*> messages;
    const FileDescriptor* all = msg::SCPing::descriptor()->file()->pool()->FindFileByName("msgCpp.proto");
    // Only the files that msgCpp.proto imports directly are walked. Of two types with the same id
    // the first one found stays, since emplace does not overwrite.
    for (int f = 0; f < all->dependency_count(); ++f) {
        const FileDescriptor* file = all->dependency(f);
        for (int m = 0; m < file->message_type_count(); ++m) {
            const Descriptor* type = file->message_type(m);
            if (type->options().HasExtension(msgid))
                messages.emplace(type->options().GetExtension(msgid), MessageFactory::generated_factory()->GetPrototype(type));
        }
    }
    return messages;
}

} // namespace

const Message* messageOfId(int id)
{
    // Filled on the first call. The prototypes belong to the generated factory and must not be
    // deleted.
    static const auto messages = readSchema();
    const auto it = messages.find(id);
    return it == messages.end() ? nullptr : it->second;
}

std::unique_ptr<Message> readMessage(const Message& prototype, std::string_view body)
{
    std::unique_ptr<Message> message(prototype.New());
    message->ParsePartialFromArray(body.data(), static_cast<int>(body.size()));
    return message;
}

int idOfMessage(const Message& message) { return message.GetDescriptor()->options().GetExtension(msgid); }

} // namespace varn
