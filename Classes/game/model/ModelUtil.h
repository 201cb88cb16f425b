// What the models share: keeping the server's records by key, and values that screens park.
#pragma once

#include "engine/base/Clock.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <vector>

namespace varn {

// A value that screens and scripts keep in a model for one another: getName and setName, for flags isName.
#define PROPERTY(Type, Name, initial)                       \
    const Type& get##Name() const { return m_##Name; }      \
    void set##Name(const Type& value) { m_##Name = value; } \
                                                            \
private:                                                    \
    Type m_##Name = initial;                                \
                                                            \
public:
#define FLAG_PROPERTY(Name, initial)                 \
    bool is##Name() const { return m_##Name; }       \
    void set##Name(bool value) { m_##Name = value; } \
                                                     \
private:                                             \
    bool m_##Name = initial;                         \
                                                     \
public:

// Copies of server records. A record keeps its address as long as its key is there: a newer one is written into
// it. Who still looks at it after that keeps a shared pointer.
template <class Key, class Record>
using RecordMap = std::map<Key, std::shared_ptr<Record>>;

template <class Key, class Record, class Wanted>
Record* recordOf(const RecordMap<Key, Record>& records, const Wanted& key)
{
    const auto it = records.find(static_cast<Key>(key));
    return it == records.end() ? nullptr : it->second.get();
}

// Adds the record, or writes it over the one with that key.
template <class Key, class Record, class Wanted>
Record& put(RecordMap<Key, Record>& records, const Wanted& key, const Record& record)
{
    std::shared_ptr<Record>& held = records[static_cast<Key>(key)];
    if (held) *held = record;
    else held = std::make_shared<Record>(record);
    return *held;
}

// Adds the record unless the key is there. True when it was added.
template <class Key, class Record, class Wanted>
bool add(RecordMap<Key, Record>& records, const Wanted& key, const Record& record)
{
    std::shared_ptr<Record>& held = records[static_cast<Key>(key)];
    if (held) return false;
    held = std::make_shared<Record>(record);
    return true;
}

// Keeps the last message of its kind, at its address.
template <class Message>
void keep(std::shared_ptr<Message>& held, const Message& message)
{
    if (held) *held = message;
    else held = std::make_shared<Message>(message);
}

// Which of several records with one key a list leaves behind.
enum class Keep { First, Last };

// The list instead of all that was held. `keyOf` is a getter of the record, &msg::DMail::id, or a function of it.
template <class Key, class Record, class List, class KeyOf>
void replaceAll(RecordMap<Key, Record>& records, const List& list, KeyOf keyOf, Keep keep)
{
    RecordMap<Key, Record> old;
    old.swap(records);
    for (const Record& record : list) {
        const Key key = static_cast<Key>(std::invoke(keyOf, record));
        if (keep == Keep::First && records.contains(key)) continue;
        if (const auto it = old.find(key); it != old.end()) records.insert(old.extract(it));
        put(records, key, record);
    }
}

// For each key in the list one entry goes, the first that has it.
template <class Entry, class List, class KeyOf>
void removeEach(std::vector<Entry>& entries, const List& list, KeyOf keyOf)
{
    std::map<typename List::value_type, int> leaving;
    for (const auto& key : list) ++leaving[key];
    std::erase_if(entries, [&](const Entry& entry) {
        const auto it = leaving.find(std::invoke(keyOf, entry));
        return it != leaving.end() && it->second-- > 0;
    });
}

template <class Key, class Record>
std::vector<Record*> listOf(const RecordMap<Key, Record>& records)
{
    std::vector<Record*> list;
    list.reserve(records.size());
    for (const auto& [key, record] : records) list.push_back(record.get());
    return list;
}

// How much time has gone by since it was last asked, in whole seconds by the clock: for what is shown anew every second.
class PassedTime {
public:
    void restart() { m_countedAt = engine::now(); }
    // In milliseconds; 0 within a second.
    int64_t take()
    {
        const int64_t passed = std::max<int64_t>(0, engine::now() - m_countedAt) / 1000 * 1000;
        m_countedAt += passed;
        return passed;
    }

private:
    int64_t m_countedAt = engine::now();
};

} // namespace varn
