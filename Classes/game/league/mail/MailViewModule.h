// The player's mails in three tabs: the system's, those of players and the league, and the league's alone.
#pragma once

#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGrid.h"

namespace varn::msg {
class DMail;
} // namespace varn::msg

namespace varn {

// It keeps only the id of its mail, which may be gone when the row is tapped.
class MailViewItem : public IGridItem<DataGrid<MailViewItem, const msg::DMail*>, const msg::DMail*> {
public:
    using Grid = DataGrid<MailViewItem, const msg::DMail*>;
    using IGridItem::IGridItem;

    bool init() override;
    void setData(const msg::DMail* const& mail) override;

private:
    void onViewBtn();

    int64_t m_mailId = 0;
};

class MailViewModule : public TabsPanelModule {
    PANEL_CLASS
public:
    void show() override;
    void updateView() override;
    void onTab1(engine::Widget*) override { turnToMails(1); }
    void onTab2(engine::Widget*) override { turnToMails(2); }
    // What is still to be taken comes first, then what is unread, then what is newer.
    static bool sortFunc(const msg::DMail* a, const msg::DMail* b);

private:
    // Under the last button the scripts may show reports of their own in the mails' place, without a change of tab here.
    void turnToMails(int tab);

    engine::WeakPtr<MailViewItem::Grid> m_list;
};

} // namespace varn
