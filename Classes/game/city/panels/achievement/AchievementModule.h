// The player's achievements with their stars and progress. The list moves to the first reward that waits.
#pragma once

#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn {

struct AchieveTempData {
    int32_t confId = 0;
    int32_t stage = 0; // 1 to 3
    bool achieved = false;
    bool claimable = false;
    int64_t currentNum = 0;
    int32_t stars = 0;

    bool waits() const { return claimable && !achieved; }
};

class AchievementItem : public IGridItem<DataGridSuper<AchievementItem, AchieveTempData>, AchieveTempData> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const AchieveTempData& achievement) override;
};

class AchievementModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;
    void updateView();

private:
    void scrollTo();

    engine::WeakPtr<DataGridSuper<AchievementItem, AchieveTempData>> m_list;
    std::ptrdiff_t m_waiting = PTRDIFF_MAX; // prizes, when it was last drawn
};

} // namespace varn
