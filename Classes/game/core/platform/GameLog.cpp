/*
 * Filters repeated action texts and unchanged user values, then passes the rest to the
 * crash-report service.
 */
#include "game/core/platform/GameLog.h"

#include "engine/base/Format.h"
#include "game/core/platform/DeviceTools.h"

namespace varn {

GameLog* GameLog::GetInstance()
{
    // Never deleted: destructors of the last objects still look up nodes.
    static auto* log = new GameLog();
    return log;
}

void GameLog::log(int type, const std::string& text)
{
    constexpr int kAlways = -1, kStart = 1, kLastKnown = 1000;
    if (type != kAlways) {
        if (type == kStart) m_logged.clear();
        // The text alone is compared, so the same text under another type is held back too.
        if (!m_logged.insert(text).second) return;
    }
    // Type 1000 gives "action[1000]", type 1001 gives "unknown".
    DeviceTools::logForBugly(type > kLastKnown ? "unknown" : engine::format("action[%d]", type), text);
}

void GameLog::setUserVal(const std::string& key, const std::string& value)
{
    // A new entry already holds the value, so isNew is what lets the first report through.
    const auto [entry, isNew] = m_values.try_emplace(key, value);
    if (!isNew && entry->second == value) return;
    entry->second = value;
    DeviceTools::setInfo("user_data", key, value);
}

} // namespace varn
