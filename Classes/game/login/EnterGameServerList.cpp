/*
 * Fills the server box and the panel behind it: a tab for each server group, up to four recent
 * servers and two recycled grids. The constructor wires the buttons, makes the tabs and grids and
 * leaves the panel closed; showRecent, showChosen and selectFirstGroup put in the contents
 * afterwards. A tap on a tab ends in onGroupBtn, which picks the grid by its sender. Names and
 * states are read for the current server, so showRecent makes each recent one current in turn and
 * leaves the last of them current: the chosen server has to be set again before showChosen.
 */
#include "game/login/EnterGameServerList.h"

#include "engine/base/Log.h"
#include "engine/widget/ScrollView.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/GameConfig.h"
#include "game/ui/PanelKit.h"

#include <algorithm>

namespace varn {

namespace {

constexpr const char* kRecentScroll = "serverlist_2.node_lastbest.node_scroll.scroll";
constexpr const char* kGroupScroll = "serverlist_2.node_normalLists.scroll";
constexpr const char* kCurrents = "serverlist_2.node_lastbest.node_currents";
constexpr const char* kRecentTitle = "serverlist_2.node_lastbest.txt_last";
constexpr const char* kListTitle = "serverlist_2.node_lastbest.node_scroll.txt_list";
constexpr engine::Size kCell{335, 55};
constexpr size_t kRecentShown = 4;

// Slots count from 1, as in the layout: number 2 with ".txt_name" ends in
// "node_server_current2.txt_name".
std::string recentPath(size_t number, const std::string& rest = {})
{
    return StringUtil::Format("%s.node_server_current%d%s", kCurrents, number, rest);
}

void showState(const PanelPart& badges) { ServerItem::showState(badges, std::to_string(ServerConfig::Instance()->getServerState())); }

void makeCurrent(const std::string& id) { GameConfig::Instance()->setServerIdAndName(id, {}); }

} // namespace

EnterGameServerList::EnterGameServerList(engine::Node& owner, engine::Node* layout) : m_owner(owner), m_layout(layout)
{
    root().click("serverlist_1.btn_serverlist", [this] {
        root().visible("serverlist_2", true);
        root().visible("node_logo", false);
    });
    root().click("serverlist_2.btn_close", [this] { close(); });

    m_model = root().find<engine::Button>("serverlist_2.btn_part");
    auto* tabs = root().find<engine::ListView>("serverlist_2.list_parts");
    if (m_model && tabs) {
        tabs->setItemModel(m_model);
        const std::map<int, ServerGroup>& groups = ServerConfig::Instance()->getServerGroup();
        m_model->setVisible(!groups.empty());
        bool first = true;
        // The model button itself is the tab of the first group, and each further group gets an
        // item pushed to the back: three groups make two pushes. Without groups the loop does
        // nothing and the model stays hidden.
        for (const auto& [order, group] : groups) {
            if (!first) tabs->pushBackDefaultItem();
            auto* button = first ? m_model.get() : dynamic_cast<engine::Button*>(tabs->items().back());
            first = false;
            // The tag carries the group's key in the map; onGroupBtn reads it back to fetch the
            // servers.
            button->setTag(order);
            button->setTitle(group.name);
            button->onClick([this](engine::Widget* sender) {
                AudioManager::playConfirmBtn();
                onGroupBtn(sender);
            });
        }
    }
    m_recentGrid = makeGrid(kRecentScroll);
    m_groupGrid = makeGrid(kGroupScroll);
    root().plain("serverlist_1.txt_name", "");
    close();
}

// Gives null when the layout has no scroll view at the path; onGroupBtn checks for that.
ServerItem::Grid* EnterGameServerList::makeGrid(const char* path)
{
    auto* scroll = root().find<engine::ScrollView>(path);
    if (!scroll) return nullptr;
    engine::log("[EnterGameModule]m_pGrid added!");
    return makeRecycleGrid<ServerItem::Grid>(scroll, kCell);
}

bool EnterGameServerList::close()
{
    engine::Node* list = root().node("serverlist_2");
    // Read before the panel is hidden, or the answer would be false each time.
    const bool wasOpen = list && list->isVisible();
    root().visible("serverlist_2", false);
    return wasOpen;
}

void EnterGameServerList::raiseList(const std::string& from, const std::string& to)
{
    engine::Node* list = root().node("serverlist_2.node_lastbest.node_scroll");
    const engine::Node* lower = root().node(from);
    const engine::Node* upper = root().node(to);
    if (!list || !lower || !upper) return;
    // The nodes may hang under different parents, so both heights are brought into the space of
    // the list's parent first. With from at 100 and to at 180 the list rises by 80. The shift
    // starts from the present position, so a second call adds to the first.
    const auto heightOf = [list](const engine::Node* node) { return list->parent()->toNode(node->parent()->toWorld(node->position())).y; };
    list->setPositionY(list->position().y + heightOf(upper) - heightOf(lower));
}

std::deque<std::string> EnterGameServerList::lastPlayed()
{
    std::deque<std::string> ids = GameConfig::Instance()->getLastServerList();
    // Works on a copy: the saved history keeps the servers that are not listed at present.
    std::erase_if(ids, [](const std::string& id) { return !ServerConfig::Instance()->isListed(id); });
    return ids;
}

void EnterGameServerList::showRecent()
{
    const std::deque<std::string> recent = lastPlayed();
    if (recent.empty()) {
        root().visible(kCurrents, false);
        root().visible(kListTitle, false);
        // With no recent servers the list's title takes over the place of the recent title, and
        // the list moves up after it.
        if (const auto* title = root().find<engine::Label>(kListTitle)) root().plain(kRecentTitle, title->text());
        raiseList(kListTitle, kRecentTitle);
        return;
    }
    root().visible(kCurrents, true);
    const size_t shown = std::min(recent.size(), kRecentShown);
    for (size_t number = shown + 1; number <= kRecentShown; ++number) root().visible(recentPath(number), false);
    // One or two servers leave slots 3 and 4 free, so the list rises by the distance from slot 3
    // to slot 1. With three or four it stays.
    if (shown <= 2) raiseList(recentPath(3), recentPath(1));

    for (size_t i = 0; i < shown; ++i) {
        const std::string& id = recent[i];
        makeCurrent(id);
        showState(root().part(recentPath(i + 1)));
        root().plain(recentPath(i + 1, ".txt_name"), ServerConfig::Instance()->getServerName());
        // The handler holds its own copy of the id, as recent is gone when this function returns.
        root().click(recentPath(i + 1, ".btn_1"), [id](engine::Widget* button) { ServerItem::pick(button, id); });
    }
}

void EnterGameServerList::showChosen()
{
    showState(root().part("serverlist_1"));
    root().plain("serverlist_1.txt_name", ServerConfig::Instance()->getServerName());
}

void EnterGameServerList::selectFirstGroup()
{
    if (m_model) onGroupBtn(m_model);
}

void EnterGameServerList::onGroupBtn(engine::Widget* sender)
{
    std::vector<ServerData> servers;
    ServerConfig::Instance()->getServerListInGroup(sender->tag(), servers);
    std::stable_sort(servers.begin(), servers.end(), ServerConfig::compairFunc);
    const bool first = sender == m_model.get();
    root().visible("serverlist_2.node_lastbest", first);
    root().visible("serverlist_2.node_normalLists", !first);
    ServerItem::Grid* grid = first ? m_recentGrid : m_groupGrid;
    // Without a grid the selection marks below stay as they were.
    if (!grid) return;
    grid->setDatas(servers);
    grid->scrollToFirst();
    // The old tab is enabled before the new one is disabled, so choosing the same tab twice still
    // leaves it disabled.
    if (m_selected) DisplayUtil::SetButtonEnabled(m_selected, true, true);
    m_selected = dynamic_cast<engine::Button*>(sender);
    if (m_selected) DisplayUtil::SetButtonEnabled(m_selected, false, true);
}

} // namespace varn
