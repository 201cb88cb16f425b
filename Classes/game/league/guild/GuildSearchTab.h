// The leagues that a search has found or, without one, those that the server recommends, the advertised ones first.
#pragma once

#include "game/league/guild/GuildMemberItem.h"
#include "game/league/guild/GuildTab.h"
#include "game/model/GuildModel.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn {

class GuildSearchItem;
using GuildSearchList = DataGridSuper<GuildSearchItem, GuildData>;

// Has two layouts, and shows the one with an advertisement's text when its league has one.
class GuildSearchItem : public GuildRow<GuildSearchList, GuildData> {
public:
    using GuildRow::GuildRow;
    bool init() override;
    void setData(const GuildData& record) override;

private:
    engine::WeakPtr<engine::Node> m_advertised;
};

class GuildSearchTab : public GuildTab {
    GUILD_TAB_CLASS(GuildSearchTab)
    void updateView() override;

private:
    void onSearchClick();
    void showLeagues(const GuildModel::Leagues& leagues);
    IProcess* listProcess() const override { return m_list.get(); }

    engine::WeakPtr<GuildSearchList> m_list;
};

} // namespace varn
