// The bytes of layout files, by the path that they were asked for, so that a panel that opens again is built
// from memory. Entries stay until somebody removes them.
#pragma once

#include "game/core/base/Singleton.h"

#include <string>
#include <string_view>
#include <unordered_map>

namespace varn {

class CsbCache : public Singleton<CsbCache> {
public:
    void addCsb(const std::string& path);
    // Also true for a path whose full path was added.
    bool isCsbCached(const std::string& path) const { return find(path) != m_files.end(); }
    // Empty when there is none; valid until the entry is removed.
    std::string_view getCsb(const std::string& path) const;
    // Only the entry of exactly this name.
    void removeCsb(const std::string& path) { m_files.erase(path); }
    void clearAll() { m_files.clear(); }
    void dumpAllCache() const;

private:
    using Files = std::unordered_map<std::string, std::string>;
    Files::const_iterator find(const std::string& path) const;
    Files m_files;
};

} // namespace varn
