// The chat window: the lines of the world, of the league and of private talks, the league's gifts and its calls for help.
//
// A reader at the newest line follows what comes in. One who has scrolled up keeps his lines where they are, also while
// the oldest ones are dropped. However many lines a frame brings, the list is filled once.
#pragma once

#include "engine/widget/EditBox.h"
#include "game/league/chat/CDItem.h"
#include "game/league/chat/ChatItem.h"
#include "game/league/chat/GiveGiftItem.h"
#include "game/ui/PanelModule.h"
#include "game/ui/touch/TapGuard.h"

namespace varn {

class ChatMenuModule;
struct PickedLine;

class ChatModule : public TabsPanelModule, public engine::EditBoxDelegate {
    PANEL_CLASS
public:
    enum Tab { WorldTab = 1, LeagueTab, PrivateTab, GiftTab, HelpTab };

    bool init() override;
    void show() override;
    void initTabs() override;
    void showTab(int tab) override;
    void updateView() override;
    void onTab4(engine::Widget*) override;
    void editBoxEnded(engine::EditBox* box) override;

    // In the private tab. A private line finds its receiver by his name.
    void talkTo(const std::string& name);
    // Of the menu for a tapped line.
    int getType() const;
    // The newer call first.
    static bool compairFunc(const HelpCall& first, const HelpCall& second);

private:
    void makeLists();
    void makeInputs();
    void setRedPointTxtVisible(bool visible);
    void showPage(int tab);
    void forgetSeenNews();
    void showMarks();
    void showLines();
    void showGifts();
    void showHelpCalls();
    void scrollTo();
    void openMenu(const PickedLine* picked, const engine::Vec2& origin);
    void onOpenGuild();
    void onHelpAll();
    void onSendMsg();

    engine::WeakPtr<ChatItem::Grid> m_lines, m_privateLines;
    engine::WeakPtr<GiveGiftItem::Grid> m_gifts;
    engine::WeakPtr<CDItem::Grid> m_helpCalls;
    engine::WeakPtr<engine::EditBox> m_messageBox, m_nameBox;
    engine::WeakPtr<ChatMenuModule> m_menu;
    std::string m_targetName;
    TapGuard m_taps; // of "Send", since the last line has left
};

} // namespace varn
