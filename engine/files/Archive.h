// Zip archives and gzip blocks.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine::archive {

struct Entry {
    std::string name;
    std::string bytes;
};

// All files of an archive, in its order. Nothing when it is broken or larger than `limit` unpacked, which is logged
// with the name and why.
std::optional<std::vector<Entry>> readZip(std::string_view bytes, const std::string& name, size_t limit = 256u << 20);

// Writes an archive's files below the folder, which ends in "/", over those that are there. `progress` is told
// the entries done and all of them, first with none done. Stops at the first entry that is broken or whose name
// leads out of the folder, and logs why; what was written before stays.
bool unpackZip(const std::string& zipPath, const std::string& folder, const std::function<void(int done, int count)>& progress);

std::string gzip(std::string_view bytes);
// Bytes without the gzip signature come back as they are; empty when broken or above the limit.
std::string gunzip(std::string_view bytes, size_t limit = 64u << 20);

} // namespace engine::archive
