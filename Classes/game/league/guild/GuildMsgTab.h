// What waits for an answer, the newest first: applications to the player's league, or invitations to him.
#pragma once

#include "game/league/guild/GuildMemberItem.h"
#include "game/league/guild/GuildTab.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

class GuildInfoMemberApplyItem;
using GuildMsgList = DataGrid<GuildInfoMemberApplyItem, GuildMessagerData>;

class GuildInfoMemberApplyItem : public GuildRow<GuildMsgList, GuildMessagerData> {
public:
    using GuildRow::GuildRow;
    bool init() override;
    void setData(const GuildMessagerData& record) override;

private:
    using Request = void (*)(int64_t messageId);
    void answer(Request invitation, Request application);
    void onGet();
    void onRefuse();
    void onInfo();

    // The row may get another message while a finger is on it; m_data is the one that the finger went down on, and empty without.
    GuildMessagerData m_shown;
};

class GuildMsgTab : public GuildTab {
    GUILD_TAB_CLASS(GuildMsgTab)
    void updateView() override;
    static bool compairFunc(const GuildMessagerData& one, const GuildMessagerData& other);

private:
    engine::WeakPtr<GuildMsgList> m_list;
};

} // namespace varn
