// What several of the league's panels ask and show.
#pragma once

#include "game/model/Types.h"
#include "game/ui/PanelKit.h"

#include <cstdint>
#include <string>

namespace varn {

class PanelPart;

// Keys of ConfUnionPost. Up to Marshal they are the officers.
namespace GuildRole {
enum : GuildJob { Leader = 1, Deputy, Marshal, Envoy, Veteran, Elite, Member };
} // namespace GuildRole

// Rows of ConfConstants.
enum class GuildConstant : int32_t {
    SearchLength = 69,
    NameLength = 70,
    DescriptionLength = 71,
    NoticeLength = 73,
    NeedMedal = 75,
    NeedLevel = 76,
    AdvertisementLength = 135,
    AdvertisementPrice = 136,
};

namespace GuildUtil {

// 0 without the row.
int32_t constant(GuildConstant row);
bool isInLeague();
bool isOfficer();
// Empty for who has none.
std::string roleName(GuildJob role);
// Country, head, name and level, as the rows of members, applicants and found players have them.
void showPlayer(const PanelPart& row, const std::string& locale, int32_t imageId, const std::string& name, int32_t level);
// An input over the label at that path, which is emptied.
void typeInto(const PanelPart& part, const std::string& path, GuildConstant length, InputStyle style);
// What was typed, without the blanks around it.
std::string textOf(const PanelPart& part, const std::string& path);

} // namespace GuildUtil

} // namespace varn
