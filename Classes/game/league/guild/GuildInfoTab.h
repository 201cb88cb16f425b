// A league's card beside the list of its members: the player's own with what he may do there, or another that he may join.
#pragma once

#include "game/league/guild/GuildMemberItem.h"
#include "game/league/guild/GuildTab.h"

namespace varn::msg {
class DLeague;
class SCGetLeagueInfo;
} // namespace varn::msg

namespace varn {

class GuildCardTab : public GuildTab {
protected:
    using Order = bool (*)(const GuildMemberData&, const GuildMemberData&);

    void makeList();
    void showLeague(const msg::DLeague& league, std::vector<GuildMemberData> members, Order order);
    IProcess* listProcess() const override { return m_list.get(); }

    engine::WeakPtr<GuildMemberList> m_list;
};

class GuildInfoTab : public GuildCardTab {
    GUILD_TAB_CLASS(GuildInfoTab)
    void updateView() override;
    // By role, then the most contribution of the week, then the newest player.
    static bool compairFunc(const GuildMemberData& one, const GuildMemberData& other);

private:
    void onDscrBtn();
    void onEditBtn();
    void onChat();
    void onRecruit();
    void onQuit();
    void updateSignMark();
};

class GuildInfoTabOther : public GuildCardTab {
    GUILD_TAB_CLASS(GuildInfoTabOther)
    void setLeague(const msg::SCGetLeagueInfo& message);
    void updateView() override;
    // The most medals first.
    static bool compairFunc(const GuildMemberData& one, const GuildMemberData& other);

private:
    GuildData m_league;
    std::vector<GuildMemberData> m_members;
};

} // namespace varn
