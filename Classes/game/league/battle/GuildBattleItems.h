// The rows of a league battle's two sides: who takes part, and the targets.
#pragma once

#include "game/ui/list/DataGridSuper.h"

namespace varn {

struct Participant {
    std::string name;
    int32_t occupyAmount = 0;
    int32_t exploits = 0;
};

struct TaskData {
    int32_t target = 0; // row of ConfBattleTarget
    bool completed = false;
};

constexpr engine::Size kGuildBattleRow{330, 27};

class GuildInfoMemberItem : public IGridItem<DataGridSuper<GuildInfoMemberItem, Participant>, Participant> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const Participant& member) override;
};

class GuildInfoTaskItem : public IGridItem<DataGridSuper<GuildInfoTaskItem, TaskData>, TaskData> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const TaskData& task) override;
};

} // namespace varn
