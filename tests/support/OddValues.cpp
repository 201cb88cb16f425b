#include "tests/support/OddValues.h"

namespace test {

using google::protobuf::FieldDescriptor;

std::string OddValues::bytes(int most)
{
    std::string out(static_cast<size_t>(number(0, most)), '\0');
    for (char& c : out) c = static_cast<char>(number(0, 255));
    return out;
}

std::unique_ptr<google::protobuf::Message> OddValues::like(const google::protobuf::Message& prototype)
{
    std::unique_ptr<google::protobuf::Message> message(prototype.New());
    fill(*message, 0);
    return message;
}

std::unique_ptr<google::protobuf::Message> OddValues::spoiled(const google::protobuf::Message& sound)
{
    std::unique_ptr<google::protobuf::Message> message(sound.New());
    message->CopyFrom(sound);
    spoil(*message, number(2, 6));
    return message;
}

void OddValues::spoil(google::protobuf::Message& message, int oneIn)
{
    const auto* reflection = message.GetReflection();
    for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor* field = message.GetDescriptor()->field(i);
        if (field->type() != FieldDescriptor::TYPE_MESSAGE) {
            if (number(1, oneIn) == 1) put(message, field, 0);
        } else if (field->is_repeated()) {
            for (int k = 0; k < reflection->FieldSize(message, field); ++k)
                spoil(*reflection->MutableRepeatedMessage(&message, field, k), oneIn);
        } else if (reflection->HasField(message, field)) {
            spoil(*reflection->MutableMessage(&message, field), oneIn);
        }
    }
}

void OddValues::fill(google::protobuf::Message& message, int depth)
{
    for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor* field = message.GetDescriptor()->field(i);
        for (int count = field->is_repeated() ? number(0, 3) : (complete && field->is_required()) || number(0, 5) > 0; count > 0; --count)
            put(message, field, depth);
    }
}

// Sets the field, or adds to it.
void OddValues::put(google::protobuf::Message& message, const FieldDescriptor* field, int depth)
{
    const auto* reflection = message.GetReflection();
    const bool many = field->is_repeated();
    const int64_t value = numbers[static_cast<size_t>(number(0, static_cast<int>(numbers.size()) - 1))];
    const auto narrow = static_cast<int32_t>(value);
    const std::string text = number(0, 2) ? "%s%n,1,;x" : bytes(20);
    switch (field->type()) {
    case FieldDescriptor::TYPE_INT32:
        many ? reflection->AddInt32(&message, field, narrow) : reflection->SetInt32(&message, field, narrow);
        break;
    case FieldDescriptor::TYPE_INT64:
        many ? reflection->AddInt64(&message, field, value) : reflection->SetInt64(&message, field, value);
        break;
    case FieldDescriptor::TYPE_FLOAT:
        many ? reflection->AddFloat(&message, field, static_cast<float>(value))
             : reflection->SetFloat(&message, field, static_cast<float>(value));
        break;
    case FieldDescriptor::TYPE_BOOL:
        many ? reflection->AddBool(&message, field, value > 1) : reflection->SetBool(&message, field, value > 1);
        break;
    case FieldDescriptor::TYPE_STRING:
        many ? reflection->AddString(&message, field, text) : reflection->SetString(&message, field, text);
        break;
    case FieldDescriptor::TYPE_MESSAGE:
        if (depth < 3 || (complete && field->is_required()))
            fill(many ? *reflection->AddMessage(&message, field) : *reflection->MutableMessage(&message, field), depth + 1);
        break;
    default: break;
    }
}

} // namespace test
