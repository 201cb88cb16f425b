#include "game/core/script/ScriptManager.h"

#include "engine/base/Log.h"
#include "game/core/app/Managers.h"
#include "game/core/script/ScriptUtil.h"

#include <lua.hpp>

namespace varn {

MANAGER(ScriptManager)

void ScriptManager::init(engine::ScriptEngine* engine)
{
    m_state = engine ? engine->state() : nullptr;
    if (engine) engine->execute("require 'config.init'");
}

bool ScriptManager::gotoTableFromRoot(lua_State* L, const std::string& path)
{
    if (!L) return false;
    size_t start = 0;
    bool first = true;
    while (start <= path.size()) {
        const size_t end = std::min(path.find('.', start), path.size());
        const std::string piece = path.substr(start, end - start);
        start = end + 1;
        if (piece.empty()) continue;
        if (first) lua_getglobal(L, piece.c_str());
        else lua_getfield(L, -1, piece.c_str());
        if (!lua_istable(L, -1)) {
            if (first) engine::log("%s is not a exist global table!!!", piece);
            else engine::log("%s is not a sub table!!!", path);
            return false;
        }
        first = false;
    }
    return !first;
}

void ScriptManager::readTemplateData(const RowReader& reader, const std::string& path)
{
    readLuaTblData([&reader](lua_State* L, int) { reader(L); }, 0, path);
}

void ScriptManager::readLuaTblData(const std::function<void(lua_State*, int)>& reader, int userValue, const std::string& path)
{
    if (!m_state) return;
    const ScriptUtil::LuaStatePtr guard(m_state);
    if (!gotoTableFromRoot(m_state, path)) return;
    const int size = ScriptUtil::getInt(m_state, "size");
    for (int index = 1; index <= size; ++index) {
        lua_rawgeti(m_state, -1, index);
        if (lua_istable(m_state, -1)) reader(m_state, userValue);
        else engine::log("%s does not have data of index %d!!!", path, index);
        lua_pop(m_state, 1);
    }
}

void ScriptManager::readTemplateData(const RowReader& reader, const std::string& path, int index)
{
    if (!m_state) return;
    const ScriptUtil::LuaStatePtr guard(m_state);
    if (!gotoTableFromRoot(m_state, path)) return;
    lua_rawgeti(m_state, -1, index);
    if (lua_istable(m_state, -1)) reader(m_state);
    else engine::log("%s does not have data of index %d!!!", path, index);
}

} // namespace varn
