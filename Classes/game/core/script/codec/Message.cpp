/*
 * Turns wire bytes into values grouped by field number, and collects values into parts that are
 * joined into wire bytes. Reading goes field by field through ReadMessage::add, which calls read
 * again for nested messages; one malformed field that the type knows makes the whole result null.
 * Writing appends parts through WriteMessage, and nested messages are written out only when bytes
 * is called, so they can be filled until then. Both classes refer to a MessageType that must
 * outlive them.
 */
#include "game/core/script/codec/Message.h"

#include "game/core/script/codec/Wire.h"

#include <algorithm>
#include <bit>

namespace varn::codec {

namespace {

// The outermost message has depth 0, so depth 64 is still read and depth 65 fails. This bounds the
// recursion between read and add.
constexpr int kDeepest = 64;

WireType wireTypeOf(FieldType type)
{
    switch (type) {
    case FieldType::Double:
    case FieldType::Fixed64:
    case FieldType::SFixed64: return Fixed64;
    case FieldType::Float:
    case FieldType::Fixed32:
    case FieldType::SFixed32: return Fixed32;
    case FieldType::String:
    case FieldType::Bytes:
    case FieldType::Message:
    case FieldType::Group: return Bytes;
    default: return Varint;
    }
}

bool isReal(FieldType type) { return type == FieldType::Double || type == FieldType::Float; }
bool isText(FieldType type) { return type == FieldType::String || type == FieldType::Bytes; }

// The number that the wire's bits stand for.
ReadMessage::Value numberOf(FieldType type, uint64_t bits)
{
    // The field's type decides how the same bits count. With all 64 bits set, Int32 gives -1 and
    // UInt32 gives 4294967295, while SInt32 turns 3 into -2.
    ReadMessage::Value value;
    switch (type) {
    case FieldType::Double: value.real = std::bit_cast<double>(bits); break;
    case FieldType::Float: value.real = static_cast<double>(std::bit_cast<float>(static_cast<uint32_t>(bits))); break;
    case FieldType::Int32:
    case FieldType::SFixed32:
    case FieldType::Enum: value.integer = static_cast<int32_t>(bits); break;
    case FieldType::UInt32:
    case FieldType::Fixed32: value.integer = static_cast<uint32_t>(bits); break;
    case FieldType::SInt32:
    case FieldType::SInt64: value.integer = unzigzag(bits); break;
    case FieldType::Bool: value.integer = bits != 0; break;
    default: value.integer = static_cast<int64_t>(bits); break;
    }
    // Whole numbers can thus be read through real as well, rounded beyond 2^53. Real fields leave
    // integer at 0.
    if (!isReal(type)) value.real = static_cast<double>(value.integer);
    return value;
}

void writeNumber(std::string& out, FieldType type, int64_t value)
{
    switch (wireTypeOf(type)) {
    case Fixed64: writeFixed(out, static_cast<uint64_t>(value), 8); break;
    case Fixed32: writeFixed(out, static_cast<uint64_t>(value), 4); break;
    default:
        // Zigzag keeps small negative numbers short: -2 is written as 3. In the last branch a
        // negative Int32 is extended to 64 bits and takes ten bytes, as the protobuf format
        // expects.
        if (type == FieldType::SInt32 || type == FieldType::SInt64) writeVarint(out, zigzag(value));
        else if (type == FieldType::UInt32) writeVarint(out, static_cast<uint32_t>(value));
        else if (type == FieldType::Bool) writeVarint(out, value != 0);
        else writeVarint(out, static_cast<uint64_t>(value));
        break;
    }
}

} // namespace

// ---- ReadMessage

std::shared_ptr<const ReadMessage> ReadMessage::read(const MessageType& type, std::string_view bytes, int depth)
{
    // Positions inside the message are passed on as 32-bit offsets, so longer input is refused
    // before any of it is read.
    if (depth > kDeepest || bytes.size() > UINT32_MAX) return nullptr;
    const std::shared_ptr<ReadMessage> message(new ReadMessage(type));
    const auto* begin = reinterpret_cast<const uint8_t*>(bytes.data());
    const uint8_t* end = begin + bytes.size();
    for (const uint8_t* at = begin; at != end;) {
        FieldAtom atom;
        // The last argument is the field's offset from the start of the message; add later cuts
        // the payload out of the whole by such offsets.
        at = codec_read_field(at, static_cast<size_t>(end - at), atom, static_cast<uint32_t>(at - begin));
        if (!at) return nullptr;
        const Field* field = type.find(atom.fieldNumber());
        if (field && !message->add(*field, atom, bytes, depth)) return nullptr;
    }
    return message;
}

bool ReadMessage::add(const Field& field, const FieldAtom& atom, std::string_view whole, int depth)
{
    const WireType expected = wireTypeOf(field.type);
    // Goes by what the wire holds and not by the field's packed flag, so a repeated number field
    // is read in either form, even when both are mixed in one message.
    const bool packed = atom.wireType() == Bytes && expected != Bytes && field.label == Label::Repeated;
    if (!packed && atom.wireType() != expected) return true; // as if the type did not have it

    std::vector<Value>& values = m_values[field.number];
    // When a single field comes more than once, the last one counts.
    if (field.label != Label::Repeated) values.clear();
    if (expected != Bytes && !packed) {
        values.push_back(numberOf(field.type, atom.number));
        return true;
    }
    const std::string_view payload = whole.substr(atom.begin, atom.end - atom.begin);
    if (packed) {
        const auto* at = reinterpret_cast<const uint8_t*>(payload.data());
        for (size_t left = payload.size(); left > 0;) {
            uint64_t bits = 0;
            size_t size = expected == Fixed64 ? 8 : 4;
            if (expected == Varint) size = readVarint(at, left, bits);
            // A varint that cannot be read or a fixed number cut short spoils the whole message.
            // For Int32 the payload 03 8E 02 gives 3 and then 270.
            if (size == 0 || size > left) return false;
            if (expected != Varint)
                for (size_t i = 0; i < size; ++i) bits |= uint64_t{at[i]} << 8 * i;
            values.push_back(numberOf(field.type, bits));
            at += size;
            left -= size;
        }
        return true;
    }
    Value value;
    if (isText(field.type)) value.text = payload;
    else if (!field.message || !(value.message = read(*field.message, payload, depth + 1))) return false;
    values.push_back(std::move(value));
    return true;
}

size_t ReadMessage::size(const Field& field) const
{
    const auto it = m_values.find(field.number);
    return it == m_values.end() ? 0 : it->second.size();
}

const ReadMessage::Value& ReadMessage::value(const Field& field, size_t index) const
{
    const auto it = m_values.find(field.number);
    if (it != m_values.end() && index < it->second.size()) return it->second[index];
    // Defaults are built at the first request and kept in a map, whose elements stay put, so the
    // returned reference lasts as long as the message. An index past the end of a repeated field
    // lands here too.
    const auto [missing, fresh] = m_defaults.try_emplace(field.number);
    if (fresh) {
        missing->second.integer = field.enumeration ? field.enumeration->defaultNumber : field.defaultInteger;
        // A default given by name outranks defaultNumber; a name that the enum does not have
        // leaves the number as it was.
        if (field.enumeration && !field.defaultText.empty()) {
            const auto named = field.enumeration->numbers.find(field.defaultText);
            if (named != field.enumeration->numbers.end()) missing->second.integer = named->second;
        }
        missing->second.real = isReal(field.type) ? field.defaultReal : static_cast<double>(missing->second.integer);
        if (isText(field.type)) missing->second.text = field.defaultText;
    }
    return missing->second;
}

const ReadMessage::Value& ReadMessage::find(const char* field) const
{
    static const Value none;
    const Field* found = m_type.find(std::string(field));
    return found ? value(*found) : none;
}

std::vector<const ReadMessage*> ReadMessage::messages(const char* field) const
{
    std::vector<const ReadMessage*> all;
    if (const Field* found = m_type.find(std::string(field)))
        for (size_t i = 0; i < size(*found); ++i)
            if (const ReadMessage* message = value(*found, i).message.get()) all.push_back(message);
    return all;
}

// ---- WriteMessage

std::string& WriteMessage::payloadFor(const Field& field, uint32_t wireType)
{
    // Packed values of one field share one part, found by the field's address, so callers must
    // pass the same Field object each time. Its key and length are left to bytes, since the length
    // is not known before the last value.
    if (field.packed && field.label == Label::Repeated) {
        const auto known = std::find_if(m_parts.begin(), m_parts.end(), [&field](const Part& part) { return part.field == &field; });
        if (known != m_parts.end()) return known->payload;
        return m_parts.emplace_back(Part{&field, {}, nullptr}).payload;
    }
    Part& part = m_parts.emplace_back(Part{nullptr, {}, nullptr});
    writeKey(part.payload, field.number, static_cast<WireType>(wireType));
    // The reference points into the vector's element and may dangle once another part is added, so
    // callers write to it at once.
    return part.payload;
}

bool WriteMessage::add(const Field& field, int64_t value)
{
    // Whole numbers are accepted for real fields, but the overload for doubles refuses integer
    // fields instead of rounding.
    if (isReal(field.type)) return add(field, static_cast<double>(value));
    if (wireTypeOf(field.type) == Bytes) return false;
    writeNumber(payloadFor(field, wireTypeOf(field.type)), field.type, value);
    return true;
}

bool WriteMessage::add(const Field& field, double value)
{
    if (field.type == FieldType::Double) writeFixed(payloadFor(field, Fixed64), std::bit_cast<uint64_t>(value), 8);
    else if (field.type == FieldType::Float) writeFixed(payloadFor(field, Fixed32), std::bit_cast<uint32_t>(static_cast<float>(value)), 4);
    else return false;
    return true;
}

bool WriteMessage::add(const Field& field, std::string_view value)
{
    if (!isText(field.type)) return false;
    std::string& payload = payloadFor(field, Bytes);
    writeVarint(payload, value.size());
    payload += value;
    return true;
}

std::shared_ptr<WriteMessage> WriteMessage::addMessage(const Field& field)
{
    if (!field.message) return nullptr;
    // The part and the caller share the nested message, so what the caller adds later still
    // reaches the parent's bytes.
    return m_parts.emplace_back(Part{&field, {}, std::make_shared<WriteMessage>(*field.message)}).message;
}

std::string WriteMessage::bytes() const
{
    std::string out;
    for (const Part& part : m_parts) {
        // Nested messages and packed runs have their field set and get key and length here. The
        // remaining parts have a null field because payloadFor has already put the key in front of
        // their payload.
        if (part.message) writeBytes(out, part.field->number, part.message->bytes());
        else if (part.field) writeBytes(out, part.field->number, part.payload);
        else out += part.payload;
    }
    return out;
}

} // namespace varn::codec
