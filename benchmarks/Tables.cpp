// What the configuration costs: reading it at start-up, and finding a row.
#include "benchmarks/Bench.h"

#include "engine/script/ScriptEngine.h"
#include "game/config/ConfBuilding.h"
#include "game/core/script/ScriptManager.h"

#include <lua.hpp>

using namespace varn;

namespace {

constexpr int kRows = 30000;

// Rows for every table, with a value of the right kind in every field.
void fillTables(lua_State* L)
{
    const char* values[] = {"sn * 7", "sn / 8", "sn % 2 == 0", "'text_' .. sn", "sn .. ',2,3'", "'a,b' .. sn", "sn * 3", "sn / 4"};
    std::string chunk = "TemplateData = {}\n";
    for (const TableEntry& entry : allTables()) {
        const std::string path = entry.table->path;
        const size_t rows = kRows / allTables().size() + 1;
        chunk += "do local rows = { size = " + std::to_string(rows) + " } " + path + " = rows for sn = 1, rows.size do rows[sn] = {";
        for (const TableField& field : entry.table->fields)
            chunk += std::string(field.key) + " = " + (std::string("sn") == field.key ? "sn" : values[static_cast<int>(field.kind)]) + ", ";
        chunk += "} end end\n";
    }
    if (luaL_dostring(L, chunk.c_str()) != 0) std::abort();
}

void load()
{
    for (const TableEntry& entry : allTables()) entry.init();
}

// The same fields, each looked up, checked and converted, and forgotten.
void walk(lua_State* L)
{
    using Kind = TableField::Kind;
    double sum = 0;
    lua_getglobal(L, "TemplateData");
    for (const TableEntry& entry : allTables()) {
        lua_getfield(L, -1, entry.table->path + sizeof "TemplateData." - 1);
        lua_getfield(L, -1, "size");
        const int size = static_cast<int>(lua_tointeger(L, -1));
        lua_pop(L, 1);
        for (int index = 1; index <= size; ++index) {
            lua_rawgeti(L, -1, index);
            for (const TableField& field : entry.table->fields) {
                lua_getfield(L, -1, field.key);
                switch (field.kind) {
                case Kind::Bool: sum += lua_isboolean(L, -1) && lua_toboolean(L, -1); break;
                case Kind::String:
                case Kind::Ints:
                case Kind::Strings: {
                    size_t length = 0;
                    if (lua_isstring(L, -1)) lua_tolstring(L, -1, &length);
                    sum += static_cast<double>(length);
                    break;
                }
                default:
                    if (lua_isnumber(L, -1)) sum += lua_tonumber(L, -1);
                }
                lua_pop(L, 1);
            }
            lua_pop(L, 1);
        }
        lua_pop(L, 1);
    }
    lua_pop(L, 1);
    if (sum == 0) std::abort();
}

} // namespace

BENCH(tables, 2, "walking 30,000 rows with Lua's own interface and storing nothing")
{
    engine::ScriptEngine* engine = engine::ScriptEngine::instance();
    engine::ScriptEngine::setCurrent(engine);
    engine->execute("package.preload['config.init'] = function() end"); // the tables are made below
    ScriptManager scripts;
    scripts.init(engine);
    fillTables(engine->state());
    const double ratio = bench::ratioOfTimes(
        [] {
            for (const TableEntry& entry : allTables()) entry.destroy();
            const double start = bench::cpuTime();
            load();
            return bench::cpuTime() - start;
        },
        [engine] {
            const double start = bench::cpuTime();
            walk(engine->state());
            return bench::cpuTime() - start;
        },
        10);
    for (const TableEntry& entry : allTables()) entry.destroy();
    return ratio;
}

BENCH(lookup, 1.2, "std::map::find")
{
    constexpr int kBuildings = 5000, kLookups = 200000;
    std::map<int32_t, ConfBuilding> plain;
    ScriptManager scripts;
    scripts.init(nullptr);
    ConfBuilding::Init(); // an empty table
    for (int sn = 1; sn <= kBuildings; ++sn) {
        ConfBuilding row;
        row.sn = sn * 3;
        ConfBuilding::Instance()->add(row);
        plain[sn * 3] = row;
    }
    int64_t found = 0;
    const double ratio = bench::ratio(
        [&] {
            for (int i = 0; i < kLookups; ++i)
                if (const auto* row = ConfBuilding::Instance()->get(i * 7919 % (kBuildings * 3))) found += row->sn;
        },
        [&] {
            for (int i = 0; i < kLookups; ++i)
                if (const auto it = plain.find(i * 7919 % (kBuildings * 3)); it != plain.end()) found -= it->second.sn;
        });
    ConfBuilding::Destroy();
    return found == 0 ? ratio : 1e9;
}
