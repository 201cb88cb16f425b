/*
 * Puts one participant or one target into a row of a league battle's lists: init loads the row's
 * layout, and setData writes an entry's values into it.
 */
#include "game/league/battle/GuildBattleItems.h"

#include "game/config/ConfBattleTarget.h"
#include "game/ui/CutText.h"

namespace varn {

bool GuildInfoMemberItem::init() { return loadLayout("csd/guild/guild_battle_info_item.csb"); }

void GuildInfoMemberItem::setData(const Participant& member)
{
    showCut(root(), "txt_name", member.name);
    root().plain("txt_1", std::to_string(member.occupyAmount));
    root().plain("txt_2", std::to_string(member.exploits));
}

bool GuildInfoTaskItem::init() { return loadLayout("csd/guild/guild_battle_info_item_0.csb"); }

void GuildInfoTaskItem::setData(const TaskData& task)
{
    const auto* target = rowOf<ConfBattleTarget>(task.target);
    // A target that the table doesn't have leaves the cell's texts and checkbox as they were.
    if (!target) return;
    root().plain("txt_name", target->targetName);
    root().plain("txt_1", engine::format("+%d", target->targetPoint));
    root().checked("checkbox_1", task.completed);
}

} // namespace varn
