/*
 * Fills configuration rows from Lua through a list of field descriptions, so one loop serves every
 * row class. The two readers hand ScriptManager a table's path and a row maker. ConfTable's maker
 * builds a row, has readRow fill it, and files it under its key.
 */
#include "game/config/ConfTable.h"

#include "game/core/script/ScriptManager.h"
#include "game/core/script/ScriptUtil.h"

namespace varn {

void readRow(lua_State* L, const TableInfo& table, void* row)
{
    using Kind = TableField::Kind;
    for (const TableField& field : table.fields) {
        // The member is reached by its byte offset alone. Nothing checks the cast, so a field's
        // kind must match the member's real type, or the write would hit its neighbours.
        void* const member = static_cast<char*>(row) + field.offset;
        switch (field.kind) {
        case Kind::Int: *static_cast<int32_t*>(member) = ScriptUtil::getInt(L, field.key); break;
        case Kind::Float: *static_cast<float*>(member) = ScriptUtil::getFloat(L, field.key); break;
        case Kind::Bool: *static_cast<bool*>(member) = ScriptUtil::getBool(L, field.key); break;
        case Kind::String: *static_cast<std::string*>(member) = ScriptUtil::getString(L, field.key); break;
        case Kind::Ints: *static_cast<std::vector<int32_t>*>(member) = ScriptUtil::getIntVector(L, field.key); break;
        case Kind::Strings: *static_cast<std::vector<std::string>*>(member) = ScriptUtil::getStringVector(L, field.key); break;
        case Kind::FInt: *static_cast<FInt*>(member) = ScriptUtil::getInt(L, field.key); break;
        case Kind::FFloat: *static_cast<FFloat*>(member) = ScriptUtil::getFloat(L, field.key); break;
        }
    }
}

void readAllRows(const TableInfo& table, RowMaker create) { ScriptManager::Instance()->readTemplateData(create, table.path); }
void readOneRow(const TableInfo& table, RowMaker create, int index)
{
    ScriptManager::Instance()->readTemplateData(create, table.path, index);
}

} // namespace varn
