// The VIP window: the player's level, points and time, and a page for each level. Pages are made as they come near.
#pragma once

#include "engine/widget/ScrollView.h"
#include "game/core/event/ProcessManager.h"
#include "game/ui/PanelModule.h"

namespace varn {

class ItemTipsModule;
class RichTextEx;
struct ItemStruct;

// Lies over the window, and is only hidden.
class VipHelpModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override { setVisible(true); }
    void remove() override { setVisible(false); }
    bool goBack() override { return close(), true; }

protected:
    Frame frame() const override { return Frame::None; }
};

class VipModule : public PanelModule, public IProcess {
    PANEL_CLASS
public:
    void show() override;
    void remove() override { fadeAway(m_pBgNode); }
    void updateView();
    void process(float) override { showTime(); }

private:
    void showLevels();
    void showTime();
    void showActive();
    void makePagesUpTo(int32_t level);
    void fillPage(int32_t level);
    void fillPagesInSight();
    void pageViewEvent();
    void turn(int by);
    void showItemTip(const ItemStruct* item);

    engine::WeakPtr<engine::PageView> m_pages;
    engine::WeakPtr<VipHelpModule> m_help;
    engine::WeakPtr<ItemTipsModule> m_itemTip;
    engine::WeakPtr<RichTextEx> m_today;
    int32_t m_secondsShown = -1;
};

} // namespace varn
