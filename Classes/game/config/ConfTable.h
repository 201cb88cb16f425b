// A configuration table: one class is at once the row and, as Instance(), the table that holds all rows.
//
// The classes are made from tables/*.def. Rows are read from the scripts' "TemplateData" at start-up, ordered
// by their key. A row that is read again is overwritten in place: whoever holds one, as the units of a city do,
// sees its new values. So do those of a destroyed table once it is loaded anew; until then they stay as they were.
#pragma once

#include "game/core/base/FInt.h"

#include <cstdint>
#include <map>
#include <new>
#include <span>
#include <string>
#include <vector>

struct lua_State;

namespace varn {

struct TableField {
    enum class Kind : uint8_t { Int, Float, Bool, String, Ints, Strings, FInt, FFloat };
    const char* key;
    Kind kind;
    size_t offset;
};

struct TableInfo {
    const char* path;
    std::span<const TableField> fields;
};

using RowMaker = void (*)(lua_State*);
// Fills a row from the script table on top of the stack.
void readRow(lua_State* L, const TableInfo& table, void* row);
void readAllRows(const TableInfo& table, RowMaker create);
void readOneRow(const TableInfo& table, RowMaker create, int index);

// A search reads only the links and the key of each node. They lie at its start, and so in one cache line.
template <class T>
struct CacheAligned {
    using value_type = T;
    static constexpr std::align_val_t kLine{64};

    CacheAligned() = default;
    template <class Other>
    CacheAligned(const CacheAligned<Other>&)
    {}
    T* allocate(size_t count) { return static_cast<T*>(::operator new(count * sizeof(T), kLine)); }
    void deallocate(T* memory, size_t) { ::operator delete(memory, kLine); }
    bool operator==(const CacheAligned&) const = default;
};

template <class Row, class Key>
class ConfTable {
public:
    using Rows = std::map<Key, Row, std::less<Key>, CacheAligned<std::pair<const Key, Row>>>;

    // Null before the table is loaded.
    static Row* Instance() { return m_pSingleton; }

    // Does nothing for a loaded table.
    static void Init()
    {
        if (m_pSingleton) return;
        m_pSingleton = new Row();
        readAllRows(Row::kTable, &Create);
    }
    // Reads one row again, by its position in the script table.
    static void Modify(int index)
    {
        if (!m_pSingleton) m_pSingleton = new Row();
        readOneRow(Row::kTable, &Create, index);
    }
    static void Create(lua_State* L)
    {
        Row row;
        row.initFromLua(L);
        if (m_pSingleton) m_pSingleton->add(std::move(row));
    }
    static void Destroy()
    {
        delete m_pSingleton;
        m_pSingleton = nullptr;
        m_destroyed.merge(m_rows);
    }

    void initFromLua(lua_State* L) { readRow(L, Row::kTable, static_cast<Row*>(this)); }
    void update(Row row) { static_cast<Row&>(*this) = std::move(row); }
    void add(Row row)
    {
        // Most rows come in the order of their keys, so the end is the place to look first.
        const auto place = m_rows.insert(m_rows.end(), m_destroyed.extract(row.sn));
        m_rows.try_emplace(place, row.sn)->second.update(std::move(row));
    }

    const Row* get(const Key& sn) const
    {
        const auto it = m_rows.find(sn);
        return it == m_rows.end() ? nullptr : &it->second;
    }

    static inline Rows m_rows;

private:
    static inline Row* m_pSingleton = nullptr;
    static inline Rows m_destroyed;
};

// The row with that key, or null; also while the table is not loaded.
template <class Row, class Key>
const Row* rowOf(const Key& sn)
{
    const auto it = Row::m_rows.find(sn);
    return it == Row::m_rows.end() ? nullptr : &it->second;
}

// The first row, by ascending key, that fits; or null.
template <class Row, class Fits>
const Row* firstRow(Fits&& fits)
{
    for (const auto& [sn, row] : Row::m_rows)
        if (fits(row)) return &row;
    return nullptr;
}

// What DataManager does with every table.
struct TableEntry {
    const TableInfo* table;
    void (*init)();
    void (*modify)(int index);
    void (*destroy)();

    template <class Row>
    static TableEntry of()
    {
        return {&Row::kTable, &Row::Init, &Row::Modify, &Row::Destroy};
    }
};

// In the order of loading.
const std::vector<TableEntry>& allTables();

} // namespace varn
