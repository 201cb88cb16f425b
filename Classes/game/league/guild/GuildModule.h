// The league window: the frame, its tab buttons and the member menu. The pages are the scripts' to make and to refresh:
// they register a function under each page's class name, which returns a new one, and one under that name with
// "_updateView". A page is made when it is first shown, and kept until the player joins or leaves a league.
#pragma once

#include "game/config/ModuleId.h"
#include "game/core/script/LuaBindUiDelegate.h"
#include "game/league/guild/GuildInfoTipModule.h"
#include "game/ui/PanelModule.h"

#include <array>

namespace varn::msg {
class SCGetLeagueInfo;
} // namespace varn::msg

namespace varn {

class GuildTab;

class GuildModule : public PanelOn<BaseTabsUIModule>, public luaBindUiDelegate {
    PANEL_CLASS
public:
    // Home is the own league, or the form that founds one.
    enum Tab { Home = 1, Leagues, Messages, Table, Players, OtherLeague, Edit };

    GuildModule() : PanelOn(ModuleId::Guild) {}
    // Null while there is none.
    static GuildModule* shown();
    // Nothing without a window.
    static void turnTo(Tab tab);

    void show() override;
    void remove() override;
    bool goBack() override;
    engine::Node* getTabView(int tab) override;
    void initTabs() override;
    void updateView() override;
    void refresh(const GuildTab& page) const;

private:
    void onBtnSearchPlayer() { showTab(Players); }
    void onLeagueNews();
    void onOtherLeague(const msg::SCGetLeagueInfo* message);
    void onPlayerChanged(int32_t parts);
    void onMemberTapped(const GuildMemberData* member, const engine::Vec2& worldPoint);

    void restPages();
    void updateTabButtons();
    void updateTitle();
    GuildInfoTipModule::Kind menuKind() const;

    std::array<engine::WeakPtr<engine::Node>, Edit + 1> m_pages; // by tab
    int m_lastButton = Leagues;                                  // pages without one lie over its page
    engine::WeakPtr<GuildInfoTipModule> m_menu;
};

} // namespace varn
