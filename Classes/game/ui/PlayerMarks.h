// What marks a player wherever he is shown: his head, his country's and his league's flag, his VIP
// level and his title.
#pragma once

#include <cstdint>
#include <string>

namespace varn {

class PanelPart;

// By the id of a head image. One that has no row leaves the picture as it is.
void showHead(const PanelPart& part, const std::string& path, int32_t imageId);
// For lines that name the picture by a pattern, such as "mainui_head_%d.png": that one where the content has it, else the
// head of the row, else the first head.
std::string headImage(int32_t imageId, const char* pattern = "mainui_head_%d.png");

// The picture for "en_US" or for "US".
std::string countryFlag(const std::string& locale);
// One that has no row leaves the picture as it is.
void showLeagueFlag(const PanelPart& part, const std::string& path, int32_t flag);

// The levels above this one count anew, as super levels.
constexpr int32_t kLastPlainVip = 10;
constexpr bool isSuperVip(int32_t level) { return level > kLastPlainVip; }
// The number that a level is shown with.
constexpr int32_t vipNumber(int32_t level) { return isSuperVip(level) ? level - kLastPlainVip : level; }
// "VIP10", "SVIP2"; and "V10", "SV2".
std::string vipName(int32_t level);
std::string vipShortName(int32_t level);

// In "node_title", which is hidden for a player without one.
void showPlayerTitle(const PanelPart& part, int32_t titleSn);

} // namespace varn
