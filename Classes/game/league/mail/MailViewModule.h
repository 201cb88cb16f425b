// The player's mails in three tabs: the system's, those of players and the league, and the league's alone.
#pragma once

#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn::msg {
class DMail;
} // namespace varn::msg

namespace varn {

// It knows only the id of its mail, which may be gone when the list moves or the row is tapped.
class MailViewItem : public IGridItem<DataGridSuper<MailViewItem, int64_t>, int64_t> {
public:
    using Grid = DataGridSuper<MailViewItem, int64_t>;
    static constexpr engine::Size kSize{760, 90};
    using IGridItem::IGridItem;

    bool init() override;
    void setData(const int64_t& mailId) override;

private:
    void onViewBtn();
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
