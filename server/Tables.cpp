/*
 * Runs the content's Lua scripts once, in the constructor, and answers lookups from the global
 * TemplateData that they leave behind. rows indexes a table by sn on first use, and push finds its
 * row through that index. The lookups share one Lua stack, which pushTable empties at its start,
 * so the getters read a pushed value at once, before another lookup can remove it.
 */
#include "server/Tables.h"

#include <lua.hpp>
#include <minizip/unzip.h>

#include <cstdio>
#include <sstream>

namespace server {

namespace {

constexpr const char* kArchives[] = {"common.data", "main.data"};

// The loader of one script module: its source, when an archive has it.
std::string readModule(const std::string& folder, std::string name)
{
    // The module config.init is looked for as config/init.lua.
    for (char& c : name)
        if (c == '.') c = '/';
    name += ".lua";
    for (const char* archive : kArchives) {
        const unzFile zip = unzOpen((folder + "/" + archive).c_str());
        if (!zip) continue;
        std::string source;
        unz_file_info info{};
        if (unzLocateFile(zip, name.c_str(), 1) == UNZ_OK &&
            unzGetCurrentFileInfo(zip, &info, nullptr, 0, nullptr, 0, nullptr, 0) == UNZ_OK && unzOpenCurrentFile(zip) == UNZ_OK) {
            source.resize(info.uncompressed_size);
            // A short or failed read counts as not found, and the next archive is tried.
            if (unzReadCurrentFile(zip, source.data(), static_cast<unsigned>(source.size())) != static_cast<int>(source.size()))
                source.clear();
        }
        unzClose(zip);
        if (!source.empty()) return source;
    }
    return {};
}

int searchArchives(lua_State* L)
{
    const char* name = luaL_checkstring(L, 1);
    const std::string source = readModule(lua_tostring(L, lua_upvalueindex(1)), name);
    // By the rules of Lua 5.1 a loader returns a function or a string; require adds the string to
    // its error message when no loader has the module.
    if (source.empty()) lua_pushfstring(L, "\n\tno script '%s' in the archives", name);
    else if (luaL_loadbuffer(L, source.data(), source.size(), name) != 0) return lua_error(L);
    return 1;
}

} // namespace

void Tables::Close::operator()(lua_State* state) const { lua_close(state); }

Tables::Tables(const std::string& folder) : m_state(luaL_newstate())
{
    lua_State* L = m_state.get();
    luaL_openlibs(L);
    luaJIT_setmode(L, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF); // it miscompiles now and then: fields of rows went missing
    if (folder.empty()) return;
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "loaders");
    lua_pushlstring(L, folder.data(), folder.size());
    lua_pushcclosure(L, searchArchives, 1);
    // Goes to the end of the list, so the ordinary loaders are asked first: after four of them
    // this is the fifth.
    lua_rawseti(L, -2, static_cast<int>(lua_objlen(L, -2)) + 1);
    lua_settop(L, 0);
    // A failure is printed, not thrown; lookups then find whatever was loaded before it.
    if (luaL_dostring(L, "require 'config.init'") != 0) std::fprintf(stderr, "the content's tables: %s\n", lua_tostring(L, -1));
    lua_settop(L, 0);
}

Tables::~Tables() = default;

bool Tables::pushTable(const char* table)
{
    lua_State* L = m_state.get();
    lua_settop(L, 0);
    lua_getglobal(L, "TemplateData");
    // Indexing nil outside a protected call would end the process, hence this test before the next
    // lookup.
    if (!lua_istable(L, -1)) return false;
    lua_getfield(L, -1, table);
    return lua_istable(L, -1);
}

const std::map<int, int>& Tables::rows(const char* table)
{
    // The entry is made before the table is looked for, so a missing table is remembered as empty
    // too. The returned reference stays valid, since a map does not move its elements.
    const auto [it, fresh] = m_rows.try_emplace(table);
    if (!fresh || !pushTable(table)) return it->second;
    lua_State* L = m_state.get();
    const int top = lua_gettop(L);
    lua_getfield(L, top, "size");
    const int size = static_cast<int>(lua_tointeger(L, -1));
    for (int i = 1; i <= size; ++i) {
        lua_rawgeti(L, top, i);
        if (lua_istable(L, -1)) {
            lua_getfield(L, -1, "sn");
            // With sn 1005 in row 2, the index maps 1005 to 2. Of two rows with the same sn,
            // emplace keeps the first.
            it->second.emplace(static_cast<int>(lua_tointeger(L, -1)), i);
        }
        lua_settop(L, top);
    }
    return it->second;
}

int Tables::indexOf(const char* table, int sn)
{
    const auto& all = rows(table);
    const auto it = all.find(sn);
    return it == all.end() ? 0 : it->second;
}

bool Tables::push(const char* table, int sn, const char* field)
{
    const int index = indexOf(table, sn);
    // indexOf has to come first, because building the index empties the stack. Its 0 can mean a
    // missing row since Lua's rows count from 1 here.
    if (!index || !pushTable(table)) return false;
    lua_rawgeti(m_state.get(), -1, index);
    lua_getfield(m_state.get(), -1, field);
    return true;
}

int64_t Tables::number(const char* table, int sn, const char* field)
{
    // Lua reads a numeral in a text as its number and nil as 0; the cast cuts 2.9 to 2.
    return push(table, sn, field) ? static_cast<int64_t>(lua_tonumber(m_state.get(), -1)) : 0;
}

double Tables::real(const char* table, int sn, const char* field) { return push(table, sn, field) ? lua_tonumber(m_state.get(), -1) : 0; }

// By Lua's rule just nil and false are false: a field holding 0 counts as true.
bool Tables::flag(const char* table, int sn, const char* field) { return push(table, sn, field) && lua_toboolean(m_state.get(), -1); }

std::string Tables::text(const char* table, int sn, const char* field)
{
    if (!push(table, sn, field)) return {};
    const char* value = lua_tostring(m_state.get(), -1);
    return value ? value : "";
}

std::vector<int64_t> Tables::numbers(const char* table, int sn, const char* field)
{
    std::vector<int64_t> values;
    std::istringstream list(text(table, sn, field));
    // The text "1,,3" gives 1, 0, 3, and an empty text gives no values.
    for (std::string value; std::getline(list, value, ',');) values.push_back(std::strtoll(value.c_str(), nullptr, 10));
    return values;
}

} // namespace server
