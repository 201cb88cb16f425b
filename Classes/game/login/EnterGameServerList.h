// The server box of the enter-game screen and the panel that it opens: a tab for each group of servers, the first
// with the servers that were used last.
#pragma once

#include "game/login/ServerItem.h"
#include "game/ui/PanelModule.h"

#include <deque>
#include <string>

namespace engine {
class Button;
}

namespace varn {

class EnterGameServerList {
public:
    EnterGameServerList(engine::Node& owner, engine::Node* layout);

    // Those played on last that are still listed, the newest first.
    static std::deque<std::string> lastPlayed();
    void showRecent();
    // The current server, in the box.
    void showChosen();
    void selectFirstGroup();
    // Whether it was open.
    bool close();

private:
    ServerItem::Grid* makeGrid(const char* scroll);
    // Into the room that recent servers leave free: by the distance between the two nodes.
    void raiseList(const std::string& from, const std::string& to);
    void onGroupBtn(engine::Widget* button);

    PanelPart root() const { return {m_owner, m_layout}; }

    engine::Node& m_owner;
    engine::WeakPtr<engine::Node> m_layout;
    engine::WeakPtr<engine::Button> m_model, m_selected;
    engine::WeakPtr<ServerItem::Grid> m_recentGrid, m_groupGrid;
};

} // namespace varn
