// Daily activity: the day's quests with their progress, and a bar of boxes that the points of collected quests open.
// The rows say what there is, the reward model how far the player has come.
#pragma once

#include "game/config/ConfLivenessQuest.h"
#include "game/panels/ItemTipsModule.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn {

struct liData {
    bool received = false;
    ConfLivenessQuest quest;
};

class LivenessItem : public IGridItem<DataGridSuper<LivenessItem, liData>, liData> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const liData& record) override;
};

class LivenessModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;

private:
    void updateView();
    void updateListView();
    void onTips(int32_t box);

    engine::WeakPtr<DataGridSuper<LivenessItem, liData>> m_list;
    engine::WeakPtr<ItemTipsModule> m_tip;
};

} // namespace varn
