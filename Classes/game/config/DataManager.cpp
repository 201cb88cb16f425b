#include "game/config/DataManager.h"

#include "engine/base/Log.h"
#include "game/core/app/Managers.h"
#include "game/core/script/ScriptManager.h"
#include "game/core/script/ScriptUtil.h"

namespace varn {

MANAGER(DataManager)

void DataManager::init()
{
    int rows = 0;
    ScriptManager::Instance()->readTemplateData([&rows](lua_State* L) { rows += ScriptUtil::getInt(L, "sn") > 0; }, "TemplateData.ConfFilterMsgId");
    engine::log("configuration: %d rows", rows);
}

} // namespace varn
