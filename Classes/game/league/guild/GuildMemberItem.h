// A member's row in a league's list. A tap on another than the player himself marks it and raises MemberTapped.
#pragma once

#include "game/core/event/EventListeners.h"
#include "game/league/guild/GuildRecords.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn {

// Tells whoever shows the member menu, with the middle of the row's "size".
void raiseMemberTapped(const PanelPart& row, GuildMemberData member);
// Of a row's layout, for lists that must know it before they have a row.
engine::Size guildRowSize(const std::string& layout);

// A row of the league's lists.
template <class List, class Data>
class GuildRow : public IGridItem<List, Data> {
public:
    static constexpr engine::Size kSize{1034, 75}; // without a "size" in the layout

    explicit GuildRow(List* list) : IGridItem<List, Data>(list)
    {
        this->m_fWidth = kSize.width;
        this->m_fHeight = kSize.height;
    }
};

class GuildInfoMemberListItem;
using GuildMemberList = DataGridSuper<GuildInfoMemberListItem, GuildMemberData>;

class GuildInfoMemberListItem : public Listening<GuildRow<GuildMemberList, GuildMemberData>> {
public:
    static constexpr const char* kLayout = "csd/guild/guild_item_member.csb";

    using Listening::Listening;
    bool init() override;
    void setData(const GuildMemberData& record) override;

private:
    void onGet();
    void takeOnlineState(int64_t memberId);
    int64_t memberId() const;
};

} // namespace varn
