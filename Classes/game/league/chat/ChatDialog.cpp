/*
 * Keeps a bar with the newest chat lines on the screen, and a panel that chooses which channels it
 * draws from. A scheduled check asks whether the visible overlay leaves the bar its place, and
 * shows or hides the bar only when that answer changes, so what scripts do in between stands. Chat
 * and settings events lead to updateView, which picks, shortens and draws the lines. The settings
 * panel works on its checkboxes alone until saving writes them to SettingModel and dispatches the
 * event that redraws the bar.
 */
#include "game/league/chat/ChatDialog.h"

#include "engine/layout/Layout.h"
#include "engine/layout/Timeline.h"
#include "engine/script/Binder.h"
#include "engine/text/Label.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/config/ModuleId.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/league/LeagueEvents.h"
#include "game/model/ChatModel.h"
#include "game/model/GuideModel.h"
#include "game/model/SettingModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/ui/CutText.h"
#include "game/ui/ModuleManager.h"
#include "game/world/hud/WorldModuleUi.h"

#include <algorithm>

namespace varn {

namespace {

constexpr int kBoxes = SettingModel::kChatBoxes;
// In the order of their boxes and their icons, which count from 1.
constexpr int32_t kChannels[kBoxes] = {ChatData::World, ChatData::League, ChatData::Private};
constexpr size_t kRows = 3;

std::string checkBox(int box) { return engine::format("node_%d.checkbox", box); }

// A channel without an icon, such as LeagueHelp, gets box 0 and so stays off the bar whatever the
// settings say.
bool isShown(int32_t channel)
{
    const int box = ChatDialog::getImgId(channel);
    return box > 0 && !SettingModel::isOffChatBar(box);
}

// The oldest first.
std::vector<const ChatData*> newestLines()
{
    std::vector<const ChatData*> taken;
    const auto& all = ChatModel::Instance()->getMsgs();
    // Walks back from the newest line and stops once three are taken; inserting at the front
    // restores the reading order. The pointers refer to entries of the model's list, so they must
    // be used before it changes.
    for (auto line = all.rbegin(); line != all.rend() && taken.size() < kRows; ++line)
        if (isShown(line->channel) && !line->content.empty()) taken.insert(taken.begin(), &*line);
    return taken;
}

std::string textOf(const ChatData& line)
{
    std::string content = ChatModel::getChatContent(line.jsonContent, line.content, line.sendHumanLevel, line.jsonData);
    std::erase(content, '\n');
    // A line without a sender's name reads ":text", one with a name "[name]:text".
    return oneLine(line.sendHumanName.empty() ? engine::format(":%s", content) : engine::format("[%s]:%s", line.sendHumanName, content));
}

// Whether the overlay that is shown leaves the bar its place. Nothing without one: then it is the scripts' to show.
std::optional<bool> hasRoom()
{
    if (const MainFaceModule* city = MainFaceModule::shown(); city && city->isVisible()) return city->leavesRoomForChat();
    if (const WorldModuleUi* world = WorldModuleUi::shown(); world && world->isVisible()) return world->leavesRoomForChat();
    return std::nullopt;
}

} // namespace

MODULE(ChatDialog, ModuleId::ChatDialog)
PANEL(ChatDialog, "csd/mainface/chat_dialog.csb")
{
    // The callback reads m_isShown only when the last frame is reached, so a bar that was shown
    // again while the timeline ran stays visible.
    if (engine::Timeline* timeline = engine::LayoutLoader::runningTimeline(root.node()))
        timeline->setLastFrameCallback([this] {
            if (!m_isShown) setVisible(false);
        });
    content.enabled("btn_1", false);
    // Touches on the background and the button pass on to what lies beneath; only "panel" keeps
    // them.
    for (const char* path : {"btn_1", "bg"}) DisplayUtil::setSwallowTouches(content.node(), path, false);
    DisplayUtil::setSwallowTouches(content.node(), "panel", true);
    content.click("panel", &ChatDialog::onBtnChat);
    content.click("btn_set", [] { ModuleManager::Instance()->showModule(ModuleId::ChatSettings); });
    root.text("node_hide.txt_title", "currency_24");

    redrawOn(&ChatDialog::updateView, Event::ChatReceived, Event::ChatSettingsChanged);
    joinBus();
    updateView();
    schedule([this](float) { followScreen(); }, "place");
}

void ChatDialog::followScreen()
{
    const std::optional<bool> room = hasRoom();
    // The new answer is stored while it is compared with the old one, so a lasting "true" shows
    // the bar once and not at each check. No overlay at all counts as no room.
    if (room == std::exchange(m_hadRoom, room)) return;
    if (room.value_or(false)) show();
    else hide();
}

void ChatDialog::show()
{
    if (std::exchange(m_isShown, true)) return;
    setVisible(true);
    setPosition(ViewSizeManager::Instance()->halfDesignWidth, 0);
}

void ChatDialog::hide()
{
    if (std::exchange(m_isShown, false)) setVisible(false);
}

void ChatDialog::remove()
{
    hide();
    // Forgetting the answer brings the bar back: the next check finds "true" where nothing is
    // stored and calls show. After hide alone the stored answer still matches, and the bar stays
    // away.
    m_hadRoom.reset();
}

void ChatDialog::updateView()
{
    const std::vector<const ChatData*> lines = newestLines();
    // Rows count from 1 as their nodes do, lines from 0. With two lines, row 3 gets null, which
    // empties its text and hides its icon.
    for (size_t row = 1; row <= kRows; ++row) {
        const ChatData* line = row <= lines.size() ? lines[row - 1] : nullptr;
        const std::string icon = engine::format("channel_%d", row);
        content().plain(engine::format("panel.txt_desc_%d", row), line ? stringCut(textOf(*line)) : "");
        content().visible(icon, line != nullptr);
        if (line) content().image(icon, engine::format("icon_channel_%d.png", getImgId(line->channel)));
    }
    // Judged by the whole history: when lines exist but their channels are switched off, the rows
    // are empty and this text stays hidden.
    content().visible("txt_nothing", ChatModel::Instance()->getMsgs().empty());
}

std::string ChatDialog::stringCut(const std::string& text)
{
    constexpr float kWidth = 300;
    // The width depends on the font, so a label of the layout measures each candidate. Without
    // that label the text comes back uncut.
    auto* ruler = content().find<engine::Label>("panel.txt_desc_test");
    if (!ruler) return text;
    size_t end = fittingPart(text, [ruler](const std::string& start) {
        ruler->setText(start);
        return ruler->contentSize().width <= kWidth;
    });
    if (end == text.size()) return text;
    // The end counts bytes. One more character is taken together with its continuation bytes, so
    // that the cut doesn't split it: if 20 bytes fit and the next character has 3, the result is
    // 23 bytes and "...".
    do ++end;
    while (end < text.size() && continuesCharacter(text[end]));
    return text.substr(0, end) + "...";
}

int ChatDialog::getImgId(int32_t channel)
{
    const int32_t* found = std::ranges::find(kChannels, channel);
    // World gives 1, League 2, Private 3. The 0 for any other channel is what isShown tests.
    return found == std::end(kChannels) ? 0 : static_cast<int>(found - kChannels) + 1;
}

void ChatDialog::onBtnChat()
{
    ModuleManager& modules = *ModuleManager::Instance();
    ChatModel::Instance()->noteSeen();
    content().visible("icon_notice", false);
    const auto unmarkButton = [&modules](ModuleType overlay, const char* path) {
        if (const BaseUIModule* module = modules.getModule(overlay)) DisplayUtil::SetNodeVisible(module->getCSBNode(), path, false);
    };
    unmarkButton(ModuleId::MainFace, "node_right_top.node_chat.icon_notice");
    unmarkButton(ModuleId::WorldUi, "right_top.node_chat.icon_notice");
    if (BaseUIModule* window = modules.showModule(ModuleId::Chat)) window->setVisible(true);
}

// The scripts' "remove" is bound to hide, which keeps m_hadRoom; bound to remove, the bar would
// return at the next check.
static const auto binding =
    engine::ScriptClass<ChatDialog>("varnui", "varn.ChatDialog").base<BaseUIModule>().fn<&ChatDialog::hide>("remove");

MODULE(ChatSetView, ModuleId::ChatSettings)
PANEL(ChatSetView, "csd/mainface/chat_dialog_setting_view.csb")
{
    bindCloseButtons();
    content.click("btn_yes", &ChatSetView::onBtnSave);
    for (int box = 1; box <= kBoxes; ++box) content.click(engine::format("node_%d.btn_1", box), [this, box] { onBtnSelect(box); });
}

void ChatSetView::show()
{
    if (!GuideModel::Instance()->isFaceShown()) return;
    PanelModule::show();
    // Filled from the settings at each show, so ticks that were changed but not saved are lost.
    // The settings name what is off, the boxes what is on.
    for (int box = 1; box <= kBoxes; ++box) content().checked(checkBox(box), !SettingModel::isOffChatBar(box));
}

void ChatSetView::onBtnSelect(int box) { content().checked(checkBox(box), !content().isChecked(checkBox(box))); }

void ChatSetView::onBtnSave()
{
    for (int box = 1; box <= kBoxes; ++box) SettingModel::keepOffChatBar(box, !content().isChecked(checkBox(box)));
    // Dispatched after all boxes are stored, since the bar reads the settings when it redraws.
    ResponderManager::dispatch(Event::ChatSettingsChanged);
    remove();
}

} // namespace varn
