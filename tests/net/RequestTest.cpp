// Every request builder: what it sends is a whole message of its name, with each argument in its own field.
#include "tests/net/Connected.h"

#include <msgCpp.fwd.h>
#include <msgCpp.pb.h>

#include "game/net/requests/all.def"

#include <set>

using namespace varn;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace {

// Values that differ: the arguments of a builder and the fields of its message ask in the same order.
class Samples {
public:
    // Yields one argument and moves the counter exactly as fill does for the matching field, since
    // the results are compared byte for byte. For the parameters int, list of int, int the values
    // are 1, {3, 4}, 5: the list itself uses up the 2.
    template <class T>
    T make()
    {
        const int number = ++m_last;
        // A bool has used up a number as well, which keeps the values after it in step with fill.
        if constexpr (std::is_same_v<T, bool>) return true;
        else if constexpr (std::is_arithmetic_v<T>) return static_cast<T>(number);
        else if constexpr (std::is_same_v<T, std::string>) return std::to_string(number);
        else if constexpr (std::is_pointer_v<T>) {
            T record = new std::remove_pointer_t<T>();
            fill(*record, record->GetDescriptor()->field_count());
            return record;
        } else {
            T list(2);
            for (auto&& item : list)
                if constexpr (std::is_base_of_v<Message, typename T::value_type>) fill(item, item.GetDescriptor()->field_count());
                else item = static_cast<typename T::value_type>(++m_last);
            return list;
        }
    }

    // Sets only the first fields in the order of their declaration, so later ones that a builder
    // has no argument for stay unset. Nested records are filled completely.
    void fill(Message& message, int fields)
    {
        const auto* reflection = message.GetReflection();
        for (int i = 0; i < fields; ++i) {
            const FieldDescriptor* field = message.GetDescriptor()->field(i);
            ++m_last;
            if (!field->is_repeated() && field->type() == FieldDescriptor::TYPE_MESSAGE) {
                Message* record = reflection->MutableMessage(&message, field);
                fill(*record, record->GetDescriptor()->field_count());
            } else if (!field->is_repeated()) {
                set(message, field);
            } else {
                for (int k = 0; k < 2; ++k) add(message, field);
            }
        }
    }

private:
    // Protobuf's reflection aborts if a setter doesn't fit the field's type, and the default
    // treats every other type as a string: a further scalar type in the schema needs its own case.
    void set(Message& message, const FieldDescriptor* field)
    {
        const auto* reflection = message.GetReflection();
        switch (field->type()) {
        case FieldDescriptor::TYPE_INT32: return reflection->SetInt32(&message, field, m_last);
        case FieldDescriptor::TYPE_INT64: return reflection->SetInt64(&message, field, m_last);
        case FieldDescriptor::TYPE_FLOAT: return reflection->SetFloat(&message, field, static_cast<float>(m_last));
        case FieldDescriptor::TYPE_BOOL: return reflection->SetBool(&message, field, true);
        default: return reflection->SetString(&message, field, std::to_string(m_last));
        }
    }
    // Counts up for each plain item, because fill has counted only once for the whole field; a
    // record's own fields do their counting in fill.
    void add(Message& message, const FieldDescriptor* field)
    {
        const auto* reflection = message.GetReflection();
        if (field->type() == FieldDescriptor::TYPE_MESSAGE) {
            Message* record = reflection->AddMessage(&message, field);
            fill(*record, record->GetDescriptor()->field_count());
        } else if (field->type() == FieldDescriptor::TYPE_INT64) {
            reflection->AddInt64(&message, field, ++m_last);
        } else {
            reflection->AddInt32(&message, field, ++m_last);
        }
    }

    int m_last = 0;
};

// Calls the builder and says how many fields it has arguments for.
template <class... Args>
int call(void (*builder)(Args...))
{
    Samples samples;
    // The braces matter: they make the calls of make run from left to right, whereas the order of
    // ordinary function arguments is unspecified and could mix up the numbers. Decayed types let
    // the tuple hold real values for reference parameters.
    std::tuple<std::decay_t<Args>...> arguments{samples.make<std::decay_t<Args>>()...};
    std::apply(builder, arguments);
    return sizeof...(Args);
}

// A lambda without captures turns into a plain function pointer, so builders of any signature fit
// into one table.
struct Builder {
    int id;
    int (*call)();
};
const Builder kBuilders[] = {
#define REQUEST(Class, Name) {MsgId::Name, [] { return call(&Class::Name); }},
#include "game/net/requests/all.def"
};

} // namespace

using RequestTest = test::Connected;

TEST_F(RequestTest, EveryBuilderSendsItsMessage)
{
    // These turn positions of the city's grid into the server's, which another test looks at.
    const std::set<int> converting{MsgId::CSMoveBuilding, MsgId::CSBuyBuilding, MsgId::CSMoveBuildings, MsgId::CSPlaceMonument};
    // A lower bound, so a new request passes without a change here.
    EXPECT_GE(std::size(kBuilders), 373u) << "a name has gone from net/requests/*.list, but delivered scripts may send that request";
    for (const Builder& builder : kBuilders) {
        if (builder.id == MsgId::CSServerTime) continue; // it follows the others, and isn't noted
        requests.clear();
        const int arguments = builder.call();
        // The builder returns before the server has the request, so the test steps until it has
        // arrived.
        ASSERT_TRUE(stepUntil([&] { return !requests.empty(); })) << builder.id;
        ASSERT_EQ(requests.size(), 1u);
        EXPECT_EQ(requests.front().id, builder.id);

        const std::unique_ptr<Message> sent(messageOfId(builder.id)->New());
        // Parsing also fails when a required field is missing, which is how a forgotten argument
        // shows even for the converting builders skipped below.
        EXPECT_TRUE(sent->ParseFromString(requests.front().body)) << sent->GetTypeName();
        if (converting.count(builder.id)) continue;
        const std::unique_ptr<Message> expected(sent->New());
        // A new Samples counts from 0 again, like the one in call, and so arrives at the same
        // values.
        Samples().fill(*expected, arguments);
        // This field must be 1 on the wire, whatever number the counter has put there.
        if (auto* share = dynamic_cast<msg::CSShareBattleReport*>(expected.get())) share->set_battleland(1);
        EXPECT_EQ(requests.front().body, expected->SerializeAsString()) << expected->DebugString();
    }
}

TEST_F(RequestTest, AZeroIsSentAndAnEmptyListIsNot)
{
    BuildingCSHelper::CSUpgradeBuilding(5, 0);
    HeroCSHelper::CSHeroUpStar(1, {}, 2, 0);
    ItemCSHelper::CSItemUse(1, 0, 0, {});
    HeroCSHelper::CSDiamondHeroRandom();
    ASSERT_TRUE(stepUntil([&] { return requests.size() == 4; }));
    // The length is given because the text holds a zero byte, at which a plain literal would end.
    // 08 and 10 are the tags of fields 1 and 2 (number times 8 plus wire type 0).
    EXPECT_EQ(requests[0].body, std::string("\x08\x05\x10\x00", 4));
    // Tag 10 is absent: the empty list in second place leaves no trace, while the zero in field 4
    // is written as 20 00.
    EXPECT_EQ(requests[1].body, std::string("\x08\x01\x18\x02\x20\x00", 6));
    EXPECT_EQ(requests[2].body, std::string("\x08\x01\x10\x00\x18\x00\x22\x00", 8));
    EXPECT_EQ(requests[3].body, "");
}

TEST_F(RequestTest, PlacesGoInTheServersGrid)
{
    std::vector<msg::DBuildingMove> moves(1);
    moves[0].set_id(7);
    moves[0].set_x(10);
    moves[0].set_y(30);
    BuildingCSHelper::CSMoveBuilding(7, 10, 30);
    BuildingCSHelper::CSBuyBuilding(3, 10, 30, 0);
    BuildingCSHelper::CSMoveBuildings(moves);
    MonumentCSHelper::CSPlaceMonument(10, 30);
    ASSERT_TRUE(stepUntil([&] { return requests.size() == 4; }));
    EXPECT_EQ(requests[0].body, "\x08\x07\x10\x0a\x18\x06");
    EXPECT_EQ(requests[1].body, std::string("\x08\x03\x10\x0a\x18\x06\x20\x00", 8));
    // 0a 06 announces a record of six bytes in field 1, and those six are the same as for the
    // single move above: x stays 10, y turns from 30 into 6.
    EXPECT_EQ(requests[2].body, "\x0a\x06\x08\x07\x10\x0a\x18\x06");
    EXPECT_EQ(requests[3].body, "\x08\x0a\x10\x06");
    EXPECT_EQ(moves[0].y(), 6) << "the caller's own list is converted";
}
