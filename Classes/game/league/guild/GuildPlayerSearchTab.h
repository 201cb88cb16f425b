// Finds players by their names, to visit or to invite them. Those that were found stay until the next search.
#pragma once

#include "game/league/guild/GuildMemberItem.h"
#include "game/league/guild/GuildTab.h"

namespace varn::msg {
class SCSearchPlayer;
} // namespace varn::msg

namespace varn {

class GuildSearchPlayerItem;
using GuildPlayerList = DataGridSuper<GuildSearchPlayerItem, GuildMemberData>;

class GuildSearchPlayerItem : public GuildRow<GuildPlayerList, GuildMemberData> {
public:
    using GuildRow::GuildRow;
    bool init() override;
    void setData(const GuildMemberData& record) override;

private:
    void onGet();
};

class GuildPlayerSearchTab : public GuildTab {
    GUILD_TAB_CLASS(GuildPlayerSearchTab)
    void updateView() override;
    // The highest level first.
    static bool compairFunc(const GuildMemberData& one, const GuildMemberData& other);

private:
    void onSearchClick();
    void onFound(const msg::SCSearchPlayer* message);
    IProcess* listProcess() const override { return m_list.get(); }

    engine::WeakPtr<GuildPlayerList> m_list;
    std::vector<GuildMemberData> m_found;
};

} // namespace varn
