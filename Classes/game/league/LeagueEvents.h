// League panels, chat and mail.
#pragma once

#include "engine/base/Geometry.h"
#include "game/core/event/EventId.h"

namespace varn {

struct GuildMemberData;

} // namespace varn

namespace varn::Event {

EVENT(ChatSettingsChanged, 161008)
EVENT(OrderHeadPicked, 220006, int64_t)
EVENT(FlagPicked, 950001, std::string)
EVENT(FlagConfirmed, 950002, std::string)
EVENT(MemberTapped, 950003, GuildMemberData*, engine::Vec2)
EVENT(MemberSelected, 950004, int64_t)

} // namespace varn::Event
