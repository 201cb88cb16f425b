// What the handlers ask of the league's panels, which define it.
#pragma once

#include <msg_forward.h>

namespace varn {

void showLeagueBattleReport(const msg::SCLeagueBattleBattleReport& report);

} // namespace varn
