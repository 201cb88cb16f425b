// Reads the scripts' data tables: finds a global table by its dotted path and hands its rows to a reader.
#pragma once

#include "engine/script/ScriptEngine.h"
#include "game/core/base/Singleton.h"

#include <functional>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

namespace varn {

class ScriptManager : public Singleton<ScriptManager> {
public:
    // Called with the row on top of the stack, which it leaves as it found it.
    using RowReader = std::function<void(lua_State*)>;

    void init(engine::ScriptEngine* engine);
    void readTemplateData(const RowReader& reader, const std::string& path);
    void readTemplateData(const RowReader& reader, const std::string& path, int index);
    void readLuaTblData(const std::function<void(lua_State*, int)>& reader, int userValue, const std::string& path);
    bool gotoTableFromRoot(lua_State* L, const std::string& path);

private:
    lua_State* m_state = nullptr;
};

} // namespace varn
