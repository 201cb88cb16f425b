// The two look-ups of the protocol codec: pointers by text and by number.
#pragma once

#include <cstdint>
#include <memory_resource>
#include <utility>
#include <vector>

namespace varn::codec {

// Texts stay with their owner. Entries whose places collide form a chain: a look-up starts at the hash's own
// place and follows `next`.
struct TextMap {
    struct Slot {
        const char* key = nullptr; // null = free
        uint32_t hash = 0;
        void* value = nullptr;
        uint32_t next = 0; // counts from 1; 0 ends the chain
    };

    // Room for the next power of two. An arena releases all its maps together.
    explicit TextMap(size_t size = 1, std::pmr::memory_resource* arena = std::pmr::get_default_resource());

    void* find(const char* key) const;
    void insert(const char* key, void* value); // replaces what stands there
    size_t capacity() const { return slots.size(); }

    std::pmr::vector<Slot> slots;
    size_t count = 0;

private:
    const Slot* findSlot(const char* key, uint32_t hash) const;
};

// Long texts are sampled: at most 31 of their bytes take part.
uint32_t codec_text_hash(const char* key);
// For a key that is not there yet.
void codec_text_map_store(TextMap& map, const char* key, uint32_t hash, void* value);
void codec_text_map_double(TextMap& map);

// Built once from all its entries: a plain array when the numbers are small, else a hashed one.
struct IntMap {
    using Pairs = std::vector<std::pair<int32_t, void*>>;
    struct Entry {
        int32_t key = 0;
        void* value = nullptr;
        uint32_t next = 0;
    };

    IntMap() = default;
    // Of two entries with one number the later counts.
    explicit IntMap(const Pairs& pairs);
    void* find(int32_t key) const;

    std::vector<void*> array;
    std::vector<Entry> entries;
};

// Appends the map's entries.
void codec_int_map_pairs(IntMap::Pairs& pairs, const IntMap& map);

} // namespace varn::codec
