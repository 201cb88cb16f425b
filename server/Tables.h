// The game's content tables, read from its script archives by a script state of the server's own.
//
// A table has a field "size" and so many rows of named fields; "sn" is a row's key.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct lua_State;

namespace server {

class Tables {
public:
    // The folder with the archives. Without one every table is empty.
    explicit Tables(const std::string& folder);
    ~Tables();

    bool has(const char* table, int sn) { return indexOf(table, sn) != 0; }
    // 0 for what is missing.
    int64_t number(const char* table, int sn, const char* field);
    double real(const char* table, int sn, const char* field);
    bool flag(const char* table, int sn, const char* field);
    std::string text(const char* table, int sn, const char* field);
    // Of a text like "1,2,3".
    std::vector<int64_t> numbers(const char* table, int sn, const char* field);
    // The rows' keys in ascending order, each with its place in the table.
    const std::map<int, int>& rows(const char* table);

private:
    int indexOf(const char* table, int sn);
    // Leaves the row's field on the stack, or nothing and false.
    bool push(const char* table, int sn, const char* field);
    bool pushTable(const char* table);

    struct Close {
        void operator()(lua_State* state) const;
    };
    std::unique_ptr<lua_State, Close> m_state;
    std::map<std::string, std::map<int, int>> m_rows;
};

// A number that is known to be small: an sn, a level, hit points.
inline int field(Tables& tables, const char* table, int sn, const char* name) { return static_cast<int>(tables.number(table, sn, name)); }

// The number in a row of ConfConstants.
inline int constantOf(Tables& tables, int sn) { return std::atoi(tables.text("ConfConstants", sn, "value").c_str()); }

} // namespace server
