/*
 * Walks from the Lua globals to a table by its dotted path and copies its contents into native
 * maps, lists or row readers. init must come first, because it stores the state that the readers
 * use. The row readers go by index up to "size", while texts and module lists go through eachPair.
 * Both kinds take a stack guard before gotoTableFromRoot, which leaves its intermediate tables on
 * the stack. Access that may run script code is wrapped in readGuarded, so that a script error
 * ends in the log.
 */
#include "game/core/script/ScriptManager.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"
#include "game/core/script/ScriptUtil.h"

namespace varn {

MANAGER(ScriptManager)

namespace {

// Texts and numbers; the latter in the scripts' own writing. The value stays what it is: a key that turned
// into a text would end the walk over its table.
std::optional<std::string> textAt(lua_State* L, int index)
{
    if (!lua_isstring(L, index)) return std::nullopt;
    lua_pushvalue(L, index);
    std::string text = engine::ScriptType<std::string>::get(L, -1);
    lua_pop(L, 1);
    return text;
}

// False when one of both is no text.
bool addTextPair(lua_State* L, ScriptManager::Texts& texts)
{
    auto key = textAt(L, -2);
    auto value = textAt(L, -1);
    if (!key || !value) return false;
    // An existing key keeps its value. Number keys become texts, so 1 and "1" are the same key
    // here and the first one met wins.
    texts.try_emplace(std::move(*key), std::move(*value));
    return true;
}

// Runs `read` on the table on top of the stack, where it leaves so many values. A table may answer through a
// function of the scripts; when that fails, the error is logged and the values are nil. Plain tables, which are
// nearly all, pay nothing for this.
template <class Read>
void readGuarded(lua_State* L, int values, Read read)
{
    // Pushes nothing when there is no metatable, so `read` finds the table still on top.
    if (!lua_getmetatable(L, -1)) return read();
    lua_pop(L, 1);
    // Only the address is passed on; this is enough because `read` outlives the protected call
    // below.
    lua_pushlightuserdata(L, &read);
    lua_pushcclosure(
        L,
        [](lua_State* state) {
            (*static_cast<Read*>(lua_touserdata(state, lua_upvalueindex(1))))();
            // The call has a stack frame of its own with the table as its single entry, so all
            // above it is result. `read` must therefore use indices relative to the top, which fit
            // both ways of running it.
            return lua_gettop(state) - 1;
        },
        1);
    lua_pushvalue(L, -2);
    if (lua_pcall(L, 1, values, 0) == 0) return;
    engine::log("script error: %s", engine::ScriptType<std::string>::get(L, -1));
    lua_pop(L, 1);
    // The error message is gone by now; raising the top fills the new places with nil, so the
    // caller finds the same number of values as after success.
    lua_settop(L, lua_gettop(L) + values);
}

// Of the table on top of the stack.
void readRow(lua_State* L, const ScriptManager::RowReader& reader, const std::string& path, int index)
{
    readGuarded(L, 1, [L, index] {
        lua_pushinteger(L, index);
        lua_gettable(L, -2);
    });
    // The reader gets the same protection, since the row itself may have a metatable even if its
    // parent has none.
    if (lua_istable(L, -1)) readGuarded(L, 0, [L, &reader] { reader(L); });
    else engine::log("%s does not have data of index %d!!!", path, index);
    lua_pop(L, 1);
}

} // namespace

void ScriptManager::init(engine::ScriptEngine* engine)
{
    // Without an engine the state becomes null, and gotoTableFromRoot and eachPair then find
    // nothing.
    m_state = engine ? engine->state() : nullptr;
    if (!engine) return;
    engine->stack()->clean();
    engine->execute("require 'config.init'");
}

bool ScriptManager::gotoTableFromRoot(lua_State* L, const std::string& path)
{
    if (!L) return false;
    bool first = true;
    for (size_t start = 0, end; start < path.size(); start = end + 1) {
        end = std::min(path.find('.', start), path.size());
        // Empty pieces are skipped, so ".a..b" is read as "a.b". Each piece is looked up as a
        // text: "a.1" finds the key "1", not the number 1.
        if (end == start) continue;
        const std::string piece = path.substr(start, end - start);
        // For "a.b" the stack grows by the globals, a and b, in this order. Nothing is popped, on
        // failure neither.
        if (first) lua_pushvalue(L, LUA_GLOBALSINDEX);
        readGuarded(L, 1, [L, &piece] { lua_getfield(L, -1, piece.c_str()); });
        if (!lua_istable(L, -1)) {
            if (first) engine::log("%s is not a exist global table!!!", piece);
            else engine::log("%s is not a sub table!!!", path);
            return false;
        }
        first = false;
    }
    // False for a path without any piece, in which case nothing was pushed.
    return !first;
}

void ScriptManager::readTemplateData(const RowReader& reader, const std::string& path)
{
    const ScriptUtil::LuaStatePtr guard(m_state);
    if (!gotoTableFromRoot(m_state, path)) return;
    int size = 0;
    // If the lookup fails, the size stays 0 and no row is read. With a size of 3 and no row 2,
    // rows 1 and 3 still reach the reader.
    readGuarded(m_state, 0, [this, &size] { size = ScriptUtil::getInt(m_state, "size"); });
    for (int index = 1; index <= size; ++index) readRow(m_state, reader, path, index);
}

void ScriptManager::readLuaTblData(const std::function<void(lua_State*, int)>& reader, int userValue, const std::string& path)
{
    readTemplateData([&reader, userValue](lua_State* L) { reader(L, userValue); }, path);
}

void ScriptManager::readTemplateData(const RowReader& reader, const std::string& path, int index)
{
    const ScriptUtil::LuaStatePtr guard(m_state);
    if (gotoTableFromRoot(m_state, path)) readRow(m_state, reader, path, index);
}

void ScriptManager::eachPair(const std::string& path, const std::function<void(lua_State*)>& pair)
{
    if (!m_state) return;
    const ScriptUtil::LuaStatePtr guard(m_state);
    if (!gotoTableFromRoot(m_state, path)) return;
    // lua_next takes the key off and pushes the next pair, so only the value is popped between
    // steps. The callback must leave the key unchanged and add no new keys to the table, or the
    // walk breaks.
    for (lua_pushnil(m_state); lua_next(m_state, -2); lua_pop(m_state, 1)) pair(m_state);
}

void ScriptManager::readReplaceModuleData(const std::string& path)
{
    eachPair(path, [this](lua_State* L) {
        if (lua_isnumber(L, -2) && lua_isnumber(L, -1)) m_replacedModules.push_back(engine::ScriptType<int>::get(L, -1));
        else engine::log("ScriptManager::readReplaceModuleData invalid data exist!");
    });
}

bool ScriptManager::isReplaceModule(int moduleType)
{
    // An empty list counts as not yet read, so the table is looked up again until it yields an
    // entry. After that, later changes in the scripts are not seen.
    if (m_replacedModules.empty()) readReplaceModuleData("REPLACE_MODULE");
    return std::find(m_replacedModules.begin(), m_replacedModules.end(), moduleType) != m_replacedModules.end();
}

void ScriptManager::readTexts(const std::string& path, Texts& texts)
{
    eachPair(path, [&texts](lua_State* L) {
        if (!addTextPair(L, texts)) engine::log("ScriptManager::readLangData invalid data exist!!!");
    });
}

void ScriptManager::readLangData(Texts& texts) { readTexts("Lang", texts); }
void ScriptManager::readDebugLangData(Texts& texts) { readTexts("DebugLang", texts); }

void ScriptManager::readCSBLangData(std::unordered_map<std::string, Texts>& layouts)
{
    eachPair("CSB_NODE_LANG", [&layouts](lua_State* L) {
        const auto layout = textAt(L, -2);
        if (!layout) {
            engine::log("ScriptManager::readCSBLangData 2 invalid data exist!!!");
            return;
        }
        // The layout gets an entry even when its value is no table; it then has no texts.
        Texts& texts = layouts[*layout];
        if (!lua_istable(L, -1)) return;
        for (lua_pushnil(L); lua_next(L, -2); lua_pop(L, 1))
            if (!addTextPair(L, texts)) engine::log("ScriptManager::readCSBLangData 1 invalid data exist!!!");
    });
}

void ScriptManager::readReleaseConfig(Texts& values)
{
    eachPair("ReleaseConfig", [&values](lua_State* L) { addTextPair(L, values); });
}

std::string ScriptManager::getReleaseConfigVal(const std::string& key)
{
    // The whole table is read on every call, so the answer follows the scripts' current values.
    Texts values;
    readReleaseConfig(values);
    const auto it = values.find(key);
    return it == values.end() ? key : it->second;
}

} // namespace varn
