/*
 * Keeps pointers under C strings and under whole numbers, with colliding entries chained inside
 * one flat vector. Text entries go in through insert, which hashes the key once and uses that hash
 * both to look for the key and to store it. The text map doubles when full and files its slots
 * again under their stored hashes. The number map is filled in its constructor, which picks an
 * array or a hashed table, and find tests for the array first.
 */
#include "game/core/script/codec/CodecMaps.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace varn::codec {

// ---- By text

TextMap::TextMap(size_t size, std::pmr::memory_resource* arena) : slots(std::bit_ceil(std::max<size_t>(size, 1)), arena) {}

const TextMap::Slot* TextMap::findSlot(const char* key, uint32_t hash) const
{
    const Slot* slot = &slots[hash & (slots.size() - 1)];
    // Store fills an empty home before it looks elsewhere, and no slot is emptied singly, so a
    // free home proves that the key is absent.
    if (!slot->key) return nullptr;
    while (slot->hash != hash || std::strcmp(slot->key, key) != 0) {
        if (slot->next == 0) return nullptr;
        slot = &slots[slot->next - 1];
    }
    return slot;
}

void* TextMap::find(const char* key) const
{
    const Slot* slot = findSlot(key, codec_text_hash(key));
    return slot ? slot->value : nullptr;
}

void TextMap::insert(const char* key, void* value)
{
    const uint32_t hash = codec_text_hash(key);
    if (const Slot* slot = findSlot(key, hash)) const_cast<Slot*>(slot)->value = value;
    else codec_text_map_store(*this, key, hash, value);
}

uint32_t codec_text_hash(const char* key)
{
    const size_t length = std::strlen(key);
    const size_t step = (length >> 5) + 1;
    auto hash = static_cast<uint32_t>(length);
    // Walks backwards from the last byte. A text of 100 bytes has step 4 and gives 25 bytes; the
    // test i >= step also keeps the unsigned i from wrapping below zero.
    for (size_t i = length; i >= step; i -= step) hash ^= (hash << 5) + (hash >> 2) + static_cast<uint8_t>(key[i - 1]);
    return hash;
}

void codec_text_map_store(TextMap& map, const char* key, uint32_t hash, void* value)
{
    while (map.count >= map.capacity()) codec_text_map_double(map);
    const size_t mask = map.capacity() - 1;
    // Taken only after the doubling above, which swaps the vector and would leave this reference
    // pointing into the old slots.
    TextMap::Slot& home = map.slots[hash & mask];
    ++map.count;
    if (!home.key) {
        home = {key, hash, value, 0};
        return;
    }
    size_t place = hash & mask;
    while (map.slots[place].key) place = (place + 1) & mask;
    // The new slot goes in right behind its home, so older links stay whole. With home 1 and
    // places 1 and 2 taken out of 4, it lands in 3 and home.next becomes 4.
    map.slots[place] = {key, hash, value, home.next};
    home.next = static_cast<uint32_t>(place + 1);
}

void codec_text_map_double(TextMap& map)
{
    const size_t size = map.capacity() * 2;
    // Made with the map's own allocator, because swapping pmr vectors with unequal allocators is
    // undefined.
    std::pmr::vector<TextMap::Slot> old(size, map.slots.get_allocator());
    old.swap(map.slots);
    map.count = 0;
    for (const TextMap::Slot& slot : old)
        if (slot.key) codec_text_map_store(map, slot.key, slot.hash, slot.value);
}

// ---- By number

IntMap::IntMap(const Pairs& pairs)
{
    if (pairs.empty()) return;
    const auto [low, high] = std::minmax_element(pairs.begin(), pairs.end());
    // Three pairs with highest number 5 pass, since 5 <= 6, and get an array of 6 places; a
    // highest number of 7 goes to the hashed form.
    if (low->first >= 0 && static_cast<size_t>(high->first) <= pairs.size() * 2) {
        array.resize(static_cast<size_t>(high->first) + 1);
        for (const auto& [key, value] : pairs) array[static_cast<size_t>(key)] = value;
        return;
    }
    // Later entries come last and win.
    Pairs sorted = pairs;
    std::stable_sort(sorted.begin(), sorted.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    Pairs single;
    for (size_t i = 0; i < sorted.size(); ++i)
        if (i + 1 == sorted.size() || sorted[i + 1].first != sorted[i].first) single.push_back(sorted[i]);

    entries.resize(single.size());
    // The cast gives negative numbers a home too: -1 becomes 4294967295, which is place 3 of 4.
    // The look-up must use the same formula.
    const auto home = [this](int32_t key) { return static_cast<uint32_t>(key) % entries.size(); };
    for (const auto& [key, value] : single) {
        Entry& first = entries[home(key)];
        if (!first.value) {
            first = {key, value, 0};
            continue;
        }
        size_t place = home(key);
        while (entries[place].value) place = (place + 1) % entries.size();
        entries[place] = {key, value, first.next};
        first.next = static_cast<uint32_t>(place + 1);
    }
}

void* IntMap::find(int32_t key) const
{
    if (!array.empty()) return key >= 0 && static_cast<size_t>(key) < array.size() ? array[static_cast<size_t>(key)] : nullptr;
    if (entries.empty()) return nullptr;
    for (uint32_t place = static_cast<uint32_t>(key) % static_cast<uint32_t>(entries.size()) + 1; place != 0;
         place = entries[place - 1].next)
        if (entries[place - 1].key == key) return entries[place - 1].value;
    return nullptr;
}

void codec_int_map_pairs(IntMap::Pairs& pairs, const IntMap& map)
{
    for (size_t key = 0; key < map.array.size(); ++key)
        if (map.array[key]) pairs.emplace_back(static_cast<int32_t>(key), map.array[key]);
    for (const IntMap::Entry& entry : map.entries) pairs.emplace_back(entry.key, entry.value);
}

} // namespace varn::codec
