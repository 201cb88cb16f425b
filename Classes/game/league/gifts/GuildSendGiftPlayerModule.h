// The other members of the league, of whom one is to get a gift.
#pragma once

#include "game/league/guild/GuildMemberItem.h"
#include "game/ui/PanelModule.h"

namespace varn {

class GuildSendGiftPlayerModule : public PanelModule {
    PANEL_CLASS
public:
    // Who has more medals comes first.
    static bool compairFunc(const GuildMemberData& a, const GuildMemberData& b);

private:
    void updateView();

    engine::WeakPtr<GuildMemberList> m_list;
};

} // namespace varn
