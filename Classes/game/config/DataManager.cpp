#include "game/config/DataManager.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/config/ConfTable.h"
#include "game/core/app/Managers.h"

namespace varn {

MANAGER(DataManager)

DataManager::~DataManager() { destroyTemplates(); }

void DataManager::init()
{
    initTemplates();
}

void DataManager::initTemplates()
{
    m_reload.clear();
    for (const TableEntry& entry : allTables()) {
        entry.init();
        m_reload.try_emplace(entry.table->path, entry.modify);
    }
    engine::log("configuration: %d tables", m_reload.size());
}

void DataManager::destroyTemplates()
{
    for (const TableEntry& entry : allTables()) entry.destroy();
}

void DataManager::modifyConf(const std::string& name, int index)
{
    const auto reload = m_reload.find(name);
    if (reload != m_reload.end()) reload->second(index);
}

static const auto binding = engine::ScriptClass<DataManager>("varn", "varn.DataManager")
    .constructor()
    .fn<&DataManager::Instance>("Instance")
    .fn<&DataManager::init>("init")
    .fn<&DataManager::initTemplates>("initTemplates")
    .fn<&DataManager::destroyTemplates>("destroyTemplates")
    .fn<&DataManager::modifyConf>("modifyConf");

} // namespace varn
