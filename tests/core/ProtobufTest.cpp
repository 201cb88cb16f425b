// The protocol codec of the scripts, down to its maps, against the protocol library.
#include "game/core/base/PbJson.h"
#include "game/core/script/codec/Message.h"
#include "game/core/script/codec/ProtobufModule.h"
#include "game/core/script/codec/Wire.h"
#include "tests/support/Scripts.h"

#include <account.pb.h>
#include <build_paths.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/util/message_differencer.h>
#include <gtest/gtest.h>
#include <msgCpp.pb.h>

#include <bit>
#include <set>

using namespace varn::codec;
using google::protobuf::FieldDescriptor;

namespace {

// The schema with everything that it imports.
std::string descriptorSet()
{
    google::protobuf::FileDescriptorSet set;
    // Files that are already in the set. Several files may import the same one, and it must be
    // added just once.
    std::set<const google::protobuf::FileDescriptor*> known;
    // A std::function because the lambda calls itself and needs a name for that. Imports are added
    // before the file that needs them, so the set can be registered from front to back.
    const std::function<void(const google::protobuf::FileDescriptor*)> add = [&](const auto* file) {
        if (!known.insert(file).second) return;
        for (int i = 0; i < file->dependency_count(); ++i) add(file->dependency(i));
        file->CopyTo(set.add_file());
    };
    add(google::protobuf::DescriptorPool::generated_pool()->FindFileByName("msgCpp.proto"));
    return set.SerializeAsString();
}

// Every field set, repeated ones twice; messages in messages down to a depth.
void fill(google::protobuf::Message& message, int depth, int64_t seed)
{
    const auto* type = message.GetDescriptor();
    const auto* values = message.GetReflection();
    for (int i = 0; i < type->field_count(); ++i) {
        const FieldDescriptor* field = type->field(i);
        for (int k = 0; k < (field->is_repeated() ? 2 : 1); ++k) {
            // Each value moves the seed on by 7919, so neighbouring fields differ and a mix-up
            // shows. The second value of a repeated field is negative. The seed is passed by
            // value, so what a nested message does to it does not reach the caller.
            const int64_t number = (seed += 7919) * (k ? -1 : 1);
// Chooses between adding to a repeated field and setting a single one, since reflection has
// separate methods for the two.
#define SET(Kind, value) (field->is_repeated() ? values->Add##Kind(&message, field, value) : values->Set##Kind(&message, field, value))
            switch (field->cpp_type()) {
            case FieldDescriptor::CPPTYPE_INT32: SET(Int32, static_cast<int32_t>(number)); break;
            // The shift moves the number beyond 32 bits, so a codec that cuts to 32 would be
            // noticed.
            case FieldDescriptor::CPPTYPE_INT64: SET(Int64, number << 40); break;
            case FieldDescriptor::CPPTYPE_UINT32: SET(UInt32, static_cast<uint32_t>(number)); break;
            case FieldDescriptor::CPPTYPE_UINT64: SET(UInt64, static_cast<uint64_t>(number)); break;
            // Dividing by 3 gives fractions that use the whole precision.
            case FieldDescriptor::CPPTYPE_DOUBLE: SET(Double, static_cast<double>(number) / 3); break;
            case FieldDescriptor::CPPTYPE_FLOAT: SET(Float, static_cast<float>(number) / 3); break;
            case FieldDescriptor::CPPTYPE_BOOL: SET(Bool, k == 0); break;
            // The first value of the enum is certain to be a declared one.
            case FieldDescriptor::CPPTYPE_ENUM: SET(EnumValue, field->enum_type()->value(0)->number()); break;
            // The zero byte inside shows whether text is carried by length and not up to its end
            // mark.
            case FieldDescriptor::CPPTYPE_STRING: SET(String, std::string("t\0", 2) + std::to_string(number)); break;
            case FieldDescriptor::CPPTYPE_MESSAGE:
                // Below the depth only required messages are still filled, since without them the
                // whole message would be incomplete and could not be parsed back. Optional ones
                // stop there, which ends the recursion for types that contain themselves.
                if (depth > 0 || field->is_required())
                    fill(field->is_repeated() ? *values->AddMessage(&message, field) : *values->MutableMessage(&message, field), depth - 1,
                         seed);
                break;
            }
#undef SET
        }
    }
}

// Reads with the codec and writes all that it found.
void copy(const ReadMessage& from, WriteMessage& to)
{
    // Goes by the fields of the type, not by the bytes. A field that was not in the message has
    // size 0 and is skipped.
    for (const Field& field : from.type().fields)
        for (size_t i = 0; i < from.size(field); ++i) {
            const ReadMessage::Value& value = from.value(field, i);
            const bool real = field.type == FieldType::Double || field.type == FieldType::Float;
            if (value.message) copy(*value.message, *to.addMessage(field));
            else if (real) EXPECT_TRUE(to.add(field, value.real));
            else EXPECT_TRUE(to.add(field, value.integer) || to.add(field, std::string_view(value.text)));
        }
}

} // namespace

TEST(Protobuf, ReadsAndWritesEveryMessageOfTheSchema)
{
    EXPECT_EQ(builtinSchema().size(), 4298u);
    Schema schema;
    // Registering the same set twice is allowed, while bytes that are no set are refused.
    ASSERT_TRUE(schema.registerSet(descriptorSet())) << schema.lastError;
    EXPECT_TRUE(schema.registerSet(descriptorSet()));
    EXPECT_FALSE(schema.registerSet("no set"));

    const auto* pool = google::protobuf::DescriptorPool::generated_pool();
    const auto* root = pool->FindFileByName("msgCpp.proto");
    int types = 0;
    // msgCpp.proto is used for its imports: the loops visit the top-level messages of each file
    // that it imports directly.
    for (int f = 0; f < root->dependency_count(); ++f)
        for (int i = 0; i < root->dependency(f)->message_type_count(); ++i) {
            const auto* type = root->dependency(f)->message_type(i);
            if (!type->full_name().starts_with("varn.")) continue;
            const auto* prototype = google::protobuf::MessageFactory::generated_factory()->GetPrototype(type);
            // New() hands over ownership, hence the unique pointers.
            const std::unique_ptr<google::protobuf::Message> original(prototype->New()), back(prototype->New());
            // The running count is the seed, so each type gets numbers of its own.
            fill(*original, 2, ++types);

            const MessageType* known = schema.message(type->full_name());
            ASSERT_NE(known, nullptr) << type->full_name();
            // The way round: the library writes, the codec reads, copy() carries the values over,
            // the codec writes, and the library reads again.
            const auto read = ReadMessage::read(*known, original->SerializeAsString());
            ASSERT_NE(read, nullptr) << type->full_name();
            WriteMessage written(*known);
            copy(*read, written);
            ASSERT_TRUE(back->ParseFromString(written.bytes())) << type->full_name();
            // Messages are compared, not bytes, since the same content may be written in another
            // order.
            EXPECT_TRUE(google::protobuf::util::MessageDifferencer::Equals(*original, *back)) << type->full_name();
        }
    // Makes sure that the loops found the schema. With no types at all, everything above would
    // pass.
    EXPECT_GT(types, 800);
}

TEST(Protobuf, CutsFieldsOutOfWireBytes)
{
    // The last byte read decides the end, with -1 for bytes that must be refused. In the first
    // case the key 0x08 is field 1 with a number, and 0x96 0x01 gives 22 + 1 * 128 = 150; the 0xff
    // after it is left alone. The lengths are written out because the bytes contain zeros.
    const struct {
        std::string bytes;
        long end;
        uint64_t number;
        // Where the content of a text lies, counted from the position 100 passed below: after a
        // key and a length of one byte each, "hi" runs from 102 to 104.
        uint32_t begin, finish;
    } cases[] = {
        {{"\x08\x96\x01\xff", 4}, 3, 150, 0, 0},
        {{"\x08\x96", 2}, -1, 0, 0, 0},      // cut in the number
        {{"\x12\x02hi", 4}, 4, 0, 102, 104}, // ends with the message
        {{"\x12\x03hi", 4}, -1, 0, 0, 0},
        {{"\x09\1\0\0\0\0\0\0\x80", 9}, 9, 0x8000000000000001u, 0, 0},
        {{"\x09\1\0\0\0\0\0\0", 8}, -1, 0, 0, 0},
        {{"\x0d\1\0\0\x80", 5}, 5, 0x80000001u, 0, 0},
        {{"\x0b", 1}, -1, 0, 0, 0},
        {{"\x0c", 1}, -1, 0, 0, 0},
        {{"\x0e\1", 2}, -1, 0, 0, 0},
        {{"\x0f\1", 2}, -1, 0, 0, 0},
        {{"\xff\xff\xff\xff\xff\xff\xff\xff\xff\xff\x01", 11}, -1, 0, 0, 0},   // a key without an end
        {{"\x80\x80\x80\x80\x10\1", 6}, -1, 0, 0, 0},                          // a key of more than 32 bits
        {{"\x12\xff\xff\xff\xff\xff\xff\xff\xff\xff\x01hi", 13}, -1, 0, 0, 0}, // a length beyond all bounds
    };
    for (const auto& each : cases) {
        // A copy of exactly the right size. A std::string has a zero behind its last byte, which
        // could hide a read past the end.
        const std::vector<uint8_t> exact(each.bytes.begin(), each.bytes.end());
        FieldAtom atom;
        const uint8_t* end = codec_read_field(exact.data(), exact.size(), atom, 100);
        EXPECT_EQ(end ? end - exact.data() : -1, each.end);
        // After a refusal the atom is not looked at.
        if (!end) continue;
        EXPECT_EQ(atom.number, each.number);
        EXPECT_EQ(atom.begin, each.begin);
        EXPECT_EQ(atom.end, each.finish);
    }
}

TEST(Protobuf, MapsFindWhatTheyHold)
{
    EXPECT_EQ(codec_text_hash(""), 0u);
    // Of 40 bytes every second one counts, from the last.
    std::string even(40, 'a'), odd = even;
    // Counted from index 39 down in twos, the odd indices take part. Index 1 does, so changing it
    // changes the hash; index 0 does not.
    even[1] = odd[0] = 'b';
    EXPECT_NE(codec_text_hash(even.c_str()), codec_text_hash(std::string(40, 'a').c_str()));
    EXPECT_EQ(codec_text_hash(odd.c_str()), codec_text_hash(std::string(40, 'a').c_str()));

    std::vector<std::string> keys;
    for (int i = 0; i < 1000; ++i) keys.push_back("key" + std::to_string(i));
    // The capacity is rounded up to a power of two, 5 to 8.
    TextMap map(5);
    EXPECT_EQ(map.capacity(), 8u);
    for (size_t i = 0; i < keys.size(); ++i) {
        // The map is given the address of each string as its value, so the vector must not grow
        // once the inserting has begun.
        map.insert(keys[i].c_str(), &keys[i]);
        // The table may fill up completely before it doubles: eight entries fit into 8, and the
        // ninth raises it to 16.
        EXPECT_EQ(map.capacity(), std::max<size_t>(8, std::bit_ceil(i + 1)));
    }
    for (std::string& key : keys) EXPECT_EQ(map.find(key.c_str()), &key);
    EXPECT_EQ(map.find("none"), nullptr);

    int values[4];
    // Three kinds of keys: close together, widely scattered with a negative one, and evenly spaced
    // but too far apart. With four entries, keys up to 8 go into the plain array, and a largest
    // key of 12 no longer does.
    for (const auto& numbers : {std::vector<int32_t>{0, 3, 6, 8}, {1, 5000, -7, 54321}, {0, 4, 8, 12}}) {
        IntMap::Pairs pairs;
        for (size_t i = 0; i < 4; ++i) pairs.emplace_back(numbers[i], &values[i]);
        const IntMap small(pairs);
        EXPECT_EQ(small.array.empty(), numbers[3] > 8);
        for (size_t i = 0; i < 4; ++i) EXPECT_EQ(small.find(numbers[i]), &values[i]);
        // 2 is missing from all three sets. In the first it falls into a gap of the array, and -1
        // lies before its beginning.
        EXPECT_EQ(small.find(2), nullptr);
        EXPECT_EQ(small.find(-1), nullptr);
        IntMap::Pairs back;
        codec_int_map_pairs(back, small);
        // Compared as sets, because the pairs come back in no particular order.
        EXPECT_EQ(std::set(back.begin(), back.end()), std::set(pairs.begin(), pairs.end()));
    }
}

TEST(Protobuf, ScriptsSpeakInTables)
{
    test::Scripts scripts({"varnextra"});
    lua_State* L = scripts.state();
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "preload");
    // Under package.preload the native part is found by require 'protobuf.c' without any file
    // being searched for.
    lua_pushcfunction(L, varn::luaopen_protobuf_c);
    lua_setfield(L, -2, "protobuf.c");
    // Takes package and preload off again; lua_setfield has already taken the function.
    lua_pop(L, 2);
    scripts.engine->stack()->addModulePath(SOURCE_FOLDER "/content/scripts");
    scripts.engine->stack()->pushText(descriptorSet());
    lua_setglobal(L, "set");

    // An empty result means that the script printed nothing and raised no error.
    EXPECT_EQ(scripts.run("protobuf = require 'protobuf'  protobuf.register(set)"), "");
    EXPECT_EQ(scripts.run("bytes = protobuf.encode('varn.msg.CSLogin', {loginStr = '{}', loginType = 'test', device = 'desktop'})"), "");
    lua_getglobal(L, "bytes");
    varn::msg::CSLogin login;
    // The library parses what the scripts encoded, so the codec is not merely checked against
    // itself.
    EXPECT_TRUE(login.ParseFromString(engine::ScriptType<std::string>::get(L, -1)));
    EXPECT_EQ(login.device(), "desktop");
    lua_pop(L, 1);
    EXPECT_EQ(scripts.run("login = protobuf.decode('varn.msg.CSLogin', bytes)  print(login.loginStr, login.device)"), "{}\tdesktop\n");

    // Unknown fields and values of the wrong kind are errors that name the cause; they are not
    // skipped silently.
    EXPECT_NE(scripts.run("protobuf.encode('varn.msg.CSLogin', {nothing = 1})").find("has no field nothing"), std::string::npos);
    EXPECT_NE(scripts.run("protobuf.encode('varn.msg.CSLogin', {device = {}})").find("is of kind string"), std::string::npos);
    // Lua reads \10 as a decimal escape, the byte 0x0a: the key of field 1 with a length to
    // follow, but nothing does. decode returns nil and a message and raises no error.
    EXPECT_EQ(scripts.run("print(protobuf.decode('varn.msg.CSLogin', '\\10'))"), "nil\tdamaged message varn.msg.CSLogin\n");
    // The pattern names four fields, separated by commas or spaces. Only three values are packed,
    // so label comes back as its default 1, and the enum given by name comes back as its number
    // 18. The pattern is handed to the keeper, so once keeper and env are collected, using it is
    // an error that pcall catches, not a call into freed memory.
    EXPECT_EQ(
        scripts.run(R"(
        local c = require 'protobuf.c'
        local env = c._env_new()
        c._env_register(env, set)
        local pattern = c._pattern_new(env, 'google.protobuf.FieldDescriptorProto', 'name, number type label')
        print(c._pattern_size(pattern), c._pattern_unpack(pattern, c._pattern_pack(pattern, 'id', 7, 'TYPE_SINT64')))
        print(c._env_enum_id(env, 'google.protobuf.FieldDescriptorProto.Type', 18), c._env_type(env, 'google.protobuf.FileDescriptorProto', 'options'))
        local keeper = c._gc()
        c._add_pattern(keeper, pattern)
        keeper, env = nil
        collectgarbage()
        print(pcall(c._pattern_size, pattern))
    )"),
        "4\tid\t7\t18\t1\nTYPE_SINT64\tmessage\tgoogle.protobuf.FileOptions\tfalse\nfalse\ta function is called on an object that is gone\n");
    engine::ScriptEngine::destroy();
}

TEST(Protobuf, BecomesJson)
{
    google::protobuf::FieldDescriptorProto field;
    field.set_name("a\"b");
    field.set_type(google::protobuf::FieldDescriptorProto::TYPE_BOOL);
    // Text that is already there must stay: the JSON is appended.
    std::string out = "> ";
    pbjson::pb2json(&field, out);
    // The quote is escaped, the enum is written as its number, and optional fields that were not
    // set are left out.
    EXPECT_EQ(out, R"(> {"name":"a\"b","type":8})");

    google::protobuf::UninterpretedOption option;
    // Only the name part is set, yet is_extension is written as false: a required field appears
    // even when it was not set.
    option.add_name()->set_name_part("x");
    // Beyond 2^53 a double no longer holds each whole number, so a detour through one could lose
    // digits.
    option.set_positive_int_value(1ULL << 62);
    option.set_double_value(static_cast<double>(0.1f));
    // These bytes are no valid text, so a field of bytes is written in base64: 0x00 0xff becomes
    // AP8=.
    option.set_string_value(std::string("\0\xff", 2));
    out.clear();
    pbjson::pb2json(&option, out);
    EXPECT_EQ(
        out,
        R"({"name":[{"name_part":"x","is_extension":false}],"positive_int_value":4611686018427387904,"double_value":0.10000000149011612,"string_value":"AP8="})");

    google::protobuf::EnumValueDescriptorProto empty;
    google::protobuf::DescriptorProto::ExtensionRange range;
    option.Clear();
    // JSON has no infinity, so null is written in its place.
    option.set_double_value(std::numeric_limits<double>::infinity());
    out.clear();
    for (const google::protobuf::Message* message : std::initializer_list<const google::protobuf::Message*>{&empty, &option})
        pbjson::pb2json(message, out);
    // A message with nothing set is an empty object, while an empty repeated field is still
    // written, as []. The two objects stand side by side because both calls append to the same
    // text.
    EXPECT_EQ(out, R"({}{"name":[],"double_value":null})");
}
