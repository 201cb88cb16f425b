/*
 * Draws a member's row and tells the rest of the league window when it is tapped. The list hands a
 * record to setData; a tap sends that record out with MemberTapped, for whoever shows the menu,
 * and then the id with MemberSelected, which each row hears to set or clear its own mark. A row
 * also keeps the online state in its record up to date from GuildModel.
 */
#include "game/league/guild/GuildMemberItem.h"

#include "game/league/LeagueEvents.h"
#include "game/league/guild/GuildUtil.h"
#include "game/model/GuildModel.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"

#include <shared.pb.h>

namespace varn {

// The listeners get a pointer to this call's own copy, so it holds even if a listener refills the
// row, but only until dispatch returns. For a "size" of 1034 by 75 the point is (517, 37.5) in it,
// turned into world coordinates.
void raiseMemberTapped(const PanelPart& row, GuildMemberData member)
{
    const engine::Node* size = row.node("size");
    if (!size) return;
    const engine::Vec2 middle(size->contentSize().width / 2, size->contentSize().height / 2);
    ResponderManager::dispatch(Event::MemberTapped, &member, size->toWorld(middle));
}

engine::Size guildRowSize(const std::string& layout)
{
    const engine::Node* size = DisplayUtil::GetChildByName(DisplayUtil::CsbnodeByName(layout), "size");
    return size ? size->contentSize() : GuildInfoMemberListItem::kSize;
}

bool GuildInfoMemberListItem::init()
{
    if (!loadLayout(kLayout, {"size"})) return false;
    root().tap("btn_info", &GuildInfoMemberListItem::onGet);
    // Selecting one row clears the mark on the others, as their ids differ.
    m_events.listen(Event::MemberSelected, [this](int64_t id) { root().visible("img_selected", id == memberId()); });
    m_events.listen(Event::LeagueMemberOnlineChanged, this, &GuildInfoMemberListItem::takeOnlineState);
    return true;
}

// 0 stands for a row without a record.
int64_t GuildInfoMemberListItem::memberId() const { return m_data.getData() ? m_data.getData()->id() : 0; }

void GuildInfoMemberListItem::setData(const GuildMemberData& record)
{
    const PanelPart row = root();
    const int64_t before = memberId();
    m_data = record;
    // A row is used again for other members while the list scrolls. The mark goes only when the
    // member changes, so a refresh with the same one keeps it.
    if (memberId() != before) row.visible("img_selected", false);
    if (!record.getData()) return;
    const msg::DLeagueMember& member = *record.getData();
    GuildUtil::showPlayer(row, member.localetype(), member.imageid(), member.name(), member.level());
    // The index counts from 0, the shown place from 1.
    row.plain("txt_num", std::to_string(m_nIndex + 1));
    row.plain("txt_desc", GuildUtil::roleName(member.role()));
    row.visible("icon_info", member.id() != PlayerModel::Instance()->getHuman().id());
    row.fitted("txt_1", std::to_string(member.weekcontribution()));
    row.fitted("txt_3", std::to_string(member.contribution()));
}

// The player's own row does not react, in line with the info icon that setData hides on it.
void GuildInfoMemberListItem::onGet()
{
    const int64_t id = memberId();
    if (id == PlayerModel::Instance()->getHuman().id()) return;
    raiseMemberTapped(root(), m_data);
    ResponderManager::dispatch(Event::MemberSelected, id);
}

// Takes over the two online fields alone and leaves the rest of the record. Nothing is drawn; the
// new state reaches the menu with the next tap.
void GuildInfoMemberListItem::takeOnlineState(int64_t id)
{
    const msg::DLeagueMember* known = GuildModel::Instance()->getGuildMemberById(id);
    if (!known || !m_data.getData() || id != memberId()) return;
    msg::DLeagueMember member = *m_data.getData();
    member.set_online(known->online());
    member.set_lastlogintime(known->lastlogintime());
    m_data.setData(&member);
}

} // namespace varn
