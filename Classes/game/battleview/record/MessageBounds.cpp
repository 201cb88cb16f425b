/*
 * Walks a protobuf message by reflection and counts what its lists hold, giving up at the first
 * thing beyond its bounds. entriesOf() tests the due time and starts a Counter. Its add() goes
 * through the fields and addValue() through single values, which calls add() again for a nested
 * message, so that one total covers the whole tree.
 */
#include "game/battleview/record/MessageBounds.h"

#include <google/protobuf/message.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <string_view>
#include <vector>

namespace varn::MessageBounds {

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

constexpr size_t kLongestText = 4000; // bytes
constexpr float kLargestNumber = 1e9f;

// Where each entry may concern every unit of a side. One that sets off much counts for several, a cell of the map for none.
struct ShortList {
    std::string_view field;
    int most;
    size_t weight;
};
// Matched by field name alone, in whichever message the field stands. 200 entries of heroSkill
// count 2000; the cells of an area add nothing themselves, but what they contain is still checked.
constexpr ShortList kShortLists[] = {
    {"atkSoldiers", 300, 1}, {"troopHeros", 100, 1},    {"defenseHeros", 100, 1}, {"resources", 100, 1},      {"heroIds", 100, 1},
    {"heroSkill", 200, 10},  {"heroSKillBuff", 500, 4}, {"airArea", INT_MAX, 0},  {"groundArea", INT_MAX, 0}, {"blockArea", INT_MAX, 0},
};

struct Counter {
    size_t most, entries = 0;

    // False as soon as something is beyond its bounds.
    bool add(const Message& message)
    {
        const auto& values = *message.GetReflection();
        std::vector<const FieldDescriptor*> fields;
        values.ListFields(message, &fields);
        return std::ranges::all_of(fields, [&](const FieldDescriptor* field) {
            if (!field->is_repeated()) return addValue(message, *field, 0);
            const int size = values.FieldSize(message, field);
            const auto* shorter = std::ranges::find(kShortLists, std::string_view(field->name()), &ShortList::field);
            const bool isShort = shorter != std::end(kShortLists);
            // Counted before the walk, so that an oversized list is refused without looking at its
            // entries.
            entries += static_cast<size_t>(size) * (isShort ? shorter->weight : 1);
            if (entries > most || (isShort && size > shorter->most)) return false;
            for (int i = 0; i < size; ++i)
                if (!addValue(message, *field, i)) return false;
            return true;
        });
    }

    // Of a list the entry of that index.
    bool addValue(const Message& message, const FieldDescriptor& field, int index)
    {
        const auto& values = *message.GetReflection();
        const bool listed = field.is_repeated();
        // Reflection may return a reference to this buffer, so it has to live until the text is
        // measured.
        std::string scratch;
        switch (field.cpp_type()) {
        case FieldDescriptor::CPPTYPE_MESSAGE:
            return add(listed ? values.GetRepeatedMessage(message, &field, index) : values.GetMessage(message, &field));
        case FieldDescriptor::CPPTYPE_STRING: {
            const std::string& text = listed ? values.GetRepeatedStringReference(message, &field, index, &scratch)
                                             : values.GetStringReference(message, &field, &scratch);
            return text.size() <= kLongestText;
        }
        case FieldDescriptor::CPPTYPE_FLOAT:
            // NaN fails the comparison and is refused, as infinity is.
            return std::abs(listed ? values.GetRepeatedFloat(message, &field, index) : values.GetFloat(message, &field)) <= kLargestNumber;
        default: return true;
        }
    }
};

} // namespace

std::optional<size_t> entriesOf(const Message& message, float time, size_t most)
{
    // One that is due later than it comes would hold up all that follow.
    const FieldDescriptor* due = message.GetDescriptor()->FindFieldByName("timestamp");
    // A timestamp of 0 passes even when time is negative, thanks to the max(); the negated test
    // refuses NaN as well.
    if (due && !(message.GetReflection()->GetFloat(message, due) <= std::max(time, 0.0f))) return std::nullopt;
    Counter counter{most};
    return counter.add(message) ? std::optional(counter.entries) : std::nullopt;
}

} // namespace varn::MessageBounds
