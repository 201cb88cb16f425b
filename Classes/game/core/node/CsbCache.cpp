/*
 * Holds raw layout bytes in one map: addCsb reads a file into it once, and getCsb lends out a view
 * that DisplayUtil::CsbnodeByName builds nodes from.
 */
#include "game/core/node/CsbCache.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"

namespace varn {

MANAGER(CsbCache)

CsbCache::Files::const_iterator CsbCache::find(const std::string& path) const
{
    // The name as given is tried first; only on a miss is the full path worked out and looked up.
    const auto it = m_files.find(path);
    return it != m_files.end() ? it : m_files.find(engine::files::fullPath(path));
}

void CsbCache::addCsb(const std::string& path)
{
    if (m_files.contains(path) || !engine::files::exists(path)) return;
    std::string bytes = engine::files::read(path);
    // An empty read is logged and not stored, so a later call tries the file again. The second
    // check skips a file already held under its full path.
    if (bytes.empty()) engine::log("[CsbCache addCsb fild->getData is null!<%s>]", path);
    else if (!isCsbCached(path)) m_files.emplace(path, std::move(bytes));
}

std::string_view CsbCache::getCsb(const std::string& path) const
{
    const auto it = find(path);
    return it == m_files.end() ? std::string_view() : it->second;
}

void CsbCache::dumpAllCache() const
{
    for (const auto& [path, bytes] : m_files) engine::log("CsbCache cache file-->>%s\n", path);
}

static const auto binding =
    engine::ScriptClass<CsbCache>("varn", "varn.CsbCache")
        .fn<&CsbCache::Instance>("Instance")
        // A second one would take the game's place, and leave none behind when the scripts let go of it.
        .fn<&CsbCache::Instance>("new")
        .fn<&CsbCache::addCsb>("addCsb")
        .fn<&CsbCache::removeCsb>("removeCsb")
        .fn<&CsbCache::isCsbCached>("isCsbCached")
        .fn<&CsbCache::clearAll>("clearAll")
        .fn<&CsbCache::dumpAllCache>("dumpAllCache");

} // namespace varn
