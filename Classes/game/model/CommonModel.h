// The action behind the army button of a troop building, and a clock of the server's time for dates.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/ResponderManager.h"

#include <cstdint>
#include <string>

namespace varn {

class CommonModel : public Singleton<CommonModel>, public IResponder {
public:
    void listResponder() override {}
    void handleResponder(int, const EventArgs&) override {}

    void updateServerTime(int64_t milliseconds);
    // Year, month, day, hour, minute, second in local time. Leaves `out` alone for a time that is no date.
    void getServerTimeFullStr(const char* format, std::string& out);
    // Trains, changes or cancels soldiers in the selected building.
    void showDefendArmyModule();

private:
    int64_t m_serverTime = 0;
    int64_t m_localTime = 0; // milliseconds of the game's clock when the server's time was stored
};

} // namespace varn
