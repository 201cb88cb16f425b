// The schema is a contract: what it holds is counted, and no id names two messages.
#include "game/net/MsgSchema.h"

#include <msgCpp.pb.h>

#include <gtest/gtest.h>

#include <map>
#include <set>

using google::protobuf::FieldDescriptor;

TEST(SchemaTest, HoldsEveryMessageFieldAndId)
{
    const auto* all = varn::msg::SCPing::descriptor()->file()->pool()->FindFileByName("msgCpp.proto");
    ASSERT_NE(all, nullptr);
    int messages = 0, fields = 0, withId = 0;
    std::set<int> ids;
    std::map<FieldDescriptor::Label, int> labels;
    std::map<FieldDescriptor::Type, int> types;
    for (int f = 0; f < all->dependency_count(); ++f) {
        const auto* file = all->dependency(f);
        for (int m = 0; m < file->message_type_count(); ++m) {
            const auto* type = file->message_type(m);
            ++messages;
            fields += type->field_count();
            for (int i = 0; i < type->field_count(); ++i) {
                ++labels[type->field(i)->label()];
                ++types[type->field(i)->type()];
            }
            if (!type->options().HasExtension(msgid)) continue;
            ++withId;
            const int id = type->options().GetExtension(msgid);
            ids.insert(id);
            ASSERT_NE(varn::messageOfId(id), nullptr);
            EXPECT_EQ(varn::messageOfId(id)->GetDescriptor(), type);
        }
    }
    SCOPED_TRACE("deployed messages never lose a field or an id; where some were added on purpose, write the new counts here");
    EXPECT_EQ(messages, 1602);
    EXPECT_EQ(fields, 4856);
    EXPECT_EQ(withId, 1270);
    EXPECT_EQ(ids.size(), 1270u);
    EXPECT_EQ(
        labels,
        (std::map<FieldDescriptor::Label, int>{
            {FieldDescriptor::LABEL_OPTIONAL, 1071}, {FieldDescriptor::LABEL_REQUIRED, 3206}, {FieldDescriptor::LABEL_REPEATED, 579}}));
    EXPECT_EQ(types, (std::map<FieldDescriptor::Type, int>{
                         {FieldDescriptor::TYPE_INT32, 2441},
                         {FieldDescriptor::TYPE_INT64, 675},
                         {FieldDescriptor::TYPE_STRING, 688},
                         {FieldDescriptor::TYPE_BOOL, 205},
                         {FieldDescriptor::TYPE_FLOAT, 102},
                         {FieldDescriptor::TYPE_MESSAGE, 744},
                         {FieldDescriptor::TYPE_ENUM, 1}}));
    EXPECT_EQ(varn::idOfMessage(varn::msg::CSLogin::default_instance()), 111);
    EXPECT_EQ(varn::messageOfId(112)->GetTypeName(), "varn.msg.SCLoginResult");
    EXPECT_EQ(varn::messageOfId(50), nullptr);
}
