// Reads the scripts' data tables: finds a global table by its dotted path and hands its rows to a reader.
// A broken table or row is logged and skipped, so nothing here ever stops the loading.
#pragma once

#include "engine/script/ScriptEngine.h"
#include "game/core/base/Singleton.h"

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

namespace varn {

class ScriptManager : public Singleton<ScriptManager> {
public:
    using Texts = std::unordered_map<std::string, std::string>;
    // Called with the row on top of the stack, which it leaves as it found it.
    using RowReader = std::function<void(lua_State*)>;

    void init(engine::ScriptEngine* engine);

    // Rows 1 to "size", or one of them.
    void readTemplateData(const RowReader& reader, const std::string& path);
    void readTemplateData(const RowReader& reader, const std::string& path, int index);
    void readLuaTblData(const std::function<void(lua_State*, int)>& reader, int userValue, const std::string& path);
    // The table lies on top of the stack; what lies below it goes with the caller's guard.
    bool gotoTableFromRoot(lua_State* L, const std::string& path);

    // Module types that the scripts build themselves.
    void readReplaceModuleData(const std::string& path);
    bool isReplaceModule(int moduleType);

    // Into the map, which keeps what it has.
    void readLangData(Texts& texts);
    void readDebugLangData(Texts& texts);
    void readCSBLangData(std::unordered_map<std::string, Texts>& layouts);
    void readReleaseConfig(Texts& values);
    // The key itself when there is no such value.
    std::string getReleaseConfigVal(const std::string& key);

private:
    // Calls for every pair of the table at the path, with the key at -2 and the value at -1.
    void eachPair(const std::string& path, const std::function<void(lua_State*)>& pair);
    void readTexts(const std::string& path, Texts& texts);
    lua_State* m_state = nullptr;
    std::vector<int> m_replacedModules;
};

} // namespace varn
