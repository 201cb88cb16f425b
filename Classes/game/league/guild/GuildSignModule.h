// The league's calendar: a reward for every day on which the player signs in, and three boxes for days on which enough
// members do. The server's "selfSignAmount" is today's place in the calendar, whether it is taken or not.
#pragma once

#include "game/panels/ItemTipsModule.h"
#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGridSuper.h"
#include "game/ui/popups/TouchPopup.h"

namespace varn::msg {
class DLeagueSign;
} // namespace varn::msg

namespace varn {

class GuildSignItem;
using GuildSignGrid = DataGridSuper<GuildSignItem, ItemStruct>;

class GuildSignItem : public IGridItem<GuildSignGrid, ItemStruct> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const ItemStruct& reward) override;

private:
    bool isTaken() const;
    bool isDue() const;
};

// The rules. The next touch closes them, and does nothing else.
class GuildSignHelpModule : public TouchPopup {
public:
    bool init() override;
};

class GuildSignModule : public PanelModule {
    PANEL_CLASS
public:
    void updateView();

protected:
    Frame frame() const override { return Frame::Centred; }

private:
    void onHelp();
    void onGetRewardTip(int32_t box);
    void showTip(const ItemStruct* reward);
    void updateBoxes(const msg::DLeagueSign& sign);
    void updateScroll(const msg::DLeagueSign& sign);

    engine::WeakPtr<GuildSignGrid> m_days;
    engine::WeakPtr<ItemTipsModule> m_tip;
    int32_t m_today = 0; // the day that was scrolled to
};

} // namespace varn
