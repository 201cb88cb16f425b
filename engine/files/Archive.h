// Zip archives and gzip blocks.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace engine::archive {

struct Entry { std::string name; std::string bytes; };

// All files of an archive, in its order. False when it is broken or larger than `limit` unpacked.
bool readZip(std::string_view bytes, const std::function<void(Entry&&)>& each, size_t limit = 256u << 20);

std::string gzip(std::string_view bytes);
// Bytes without the gzip signature come back as they are; empty when broken or above the limit.
std::string gunzip(std::string_view bytes, size_t limit = 64u << 20);

} // namespace engine::archive
