// The schema is a contract: it loses nothing that is in use, and no id names two messages.
#include "game/net/MsgSchema.h"

#include <msgCpp.pb.h>

#include <gtest/gtest.h>

#include <map>
#include <set>

using google::protobuf::FieldDescriptor;

// Walks the files that msgCpp.proto imports directly and counts their top-level messages with
// their fields, then compares the totals with lower bounds. Additions pass; a loss shows as soon
// as a total falls below its bound.
TEST(SchemaTest, KeepsEveryMessageFieldAndId)
{
    // Any generated message leads to the pool that holds all linked schema files; SCPing is just
    // the way in.
    const auto* all = varn::msg::SCPing::descriptor()->file()->pool()->FindFileByName("msgCpp.proto");
    ASSERT_NE(all, nullptr);
    int messages = 0;
    size_t withId = 0;
    std::set<int> ids;
    std::map<FieldDescriptor::Label, int> labels;
    std::map<FieldDescriptor::Type, int> types;
    for (int f = 0; f < all->dependency_count(); ++f) {
        const auto* file = all->dependency(f);
        for (int m = 0; m < file->message_type_count(); ++m) {
            const auto* type = file->message_type(m);
            ++messages;
            for (int i = 0; i < type->field_count(); ++i) {
                ++labels[type->field(i)->label()];
                ++types[type->field(i)->type()];
            }
            // A message without an id, such as a record inside others, counts for the totals but
            // has nothing to look up.
            if (!type->options().HasExtension(msgid)) continue;
            ++withId;
            const int id = type->options().GetExtension(msgid);
            ids.insert(id);
            ASSERT_NE(varn::messageOfId(id), nullptr);
            // Comparing pointers is enough, as a pool has one descriptor for each type.
            EXPECT_EQ(varn::messageOfId(id)->GetDescriptor(), type);
        }
    }
    // A repeated id enters the set only once, so the set would be smaller than the count.
    EXPECT_EQ(ids.size(), withId) << "two messages have one id";

    SCOPED_TRACE("servers in use and old records know these messages: one of them, a field or its type has gone from net/proto/");
    EXPECT_GE(messages, 1602);
    EXPECT_GE(withId, 1270u);
    EXPECT_GE(labels[FieldDescriptor::LABEL_OPTIONAL], 1071);
    EXPECT_GE(labels[FieldDescriptor::LABEL_REQUIRED], 3206);
    EXPECT_GE(labels[FieldDescriptor::LABEL_REPEATED], 579);
    EXPECT_GE(types[FieldDescriptor::TYPE_INT32], 2441);
    EXPECT_GE(types[FieldDescriptor::TYPE_INT64], 675);
    EXPECT_GE(types[FieldDescriptor::TYPE_STRING], 688);
    EXPECT_GE(types[FieldDescriptor::TYPE_BOOL], 205);
    EXPECT_GE(types[FieldDescriptor::TYPE_FLOAT], 102);
    EXPECT_GE(types[FieldDescriptor::TYPE_MESSAGE], 744);
    EXPECT_EQ(varn::idOfMessage(varn::msg::CSLogin::default_instance()), 111);
    EXPECT_EQ(varn::messageOfId(112)->GetTypeName(), "varn.msg.SCLoginResult");
    // An id without a message gives null, which callers have to expect.
    EXPECT_EQ(varn::messageOfId(50), nullptr);
}
