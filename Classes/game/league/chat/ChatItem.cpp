/*
 * Draws one chat line in one of four layouts: the cell's own for what is said, and three more for
 * lines that the league itself tells. init builds them all; setData hides them all and then shows
 * the one that leagueLineOf and the row's infoType select, so a cell can be given lines of
 * different kinds in turn. The handlers of the buttons read m_data, which setData therefore stores
 * first.
 */
#include "game/league/chat/ChatItem.h"

#include "game/config/ConfUnionMessage.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/PlayerModel.h"
#include "game/league/guild/GuildUtil.h"
#include "game/net/CustomMsgHelper.h"
#include "game/panels/PanelEvents.h"
#include "game/panels/PickedLine.h"
#include "game/ui/CutText.h"
#include "game/ui/PlayerMarks.h"

#include <battle_report.fwd.h>
#include <shared.pb.h>

#include <utility>

namespace varn {

namespace {

constexpr int64_t kSystem = 0; // as a sender

const msg::DHuman& self() { return PlayerModel::Instance()->getHuman(); }

} // namespace

const ConfUnionMessage* leagueLineOf(const ChatData& line)
{
    // A league line carries the number of a table row where a player's line has the sender's id.
    // An id beyond 32 bits can't be a row and is refused before the cast, which would cut it down
    // to another number: 4294967301 would become 5.
    if (line.channel != ChatData::League || !std::in_range<int32_t>(line.sendHumanId)) return nullptr;
    return rowOf<ConfUnionMessage>(static_cast<int32_t>(line.sendHumanId));
}

bool ChatItem::init()
{
    if (!loadLayout("csd/mainface/chat_item_private.csb")) return false;
    root().tap("btn_1", &ChatItem::onBtnClick);
    // The battle's id is fetched through a function, because init runs before the cell has a line.
    root().tapAlone("report.play", &ChatItem::reportBtnClick, MsgId::CSGetBattleReportView, [this] { return m_data.jsonData.battleId; });
    root().visible("report", false);
    for (const auto& [layout, kind] : {std::pair{&m_notice, "notice"}, {&m_alert, "alert"}, {&m_message, "message"}}) {
        *layout = DisplayUtil::CsbnodeByName(engine::format("csd/mainface/chat_item_%s.csb", kind));
        if (!*layout) return false;
        addChild(*layout);
        DisplayUtil::setSwallowTouches(*layout, "btn_1", false);
    }
    return true;
}

void ChatItem::setData(const ChatData& line)
{
    m_data = line;
    // With everything hidden first, a league line whose infoType has no layout leaves the cell
    // blank instead of showing the previous line.
    for (engine::Node* layout : children()) layout->setVisible(false);
    if (const ConfUnionMessage* row = leagueLineOf(line)) return showLeagueLine(*row);
    if (m_pCSBNode) m_pCSBNode->setVisible(true);
    showCut(root(), "txt_desc", line.jsonContent ? line.jsonData.words : line.content);
    root().visible("txt_time", true);
    root().plain("txt_time", TimeUtil::GetLocalTimeOfFullFormat("%04d-%02d-%02d %02d:%02d", line.date));
    // Only a private line that the player wrote is shown with its receiver. One that he received
    // goes to setDataSend and shows its sender, like the lines of the other channels.
    if (line.channel == ChatData::Private && line.sendHumanId == self().id()) setDataCeive();
    else setDataSend();
}

void ChatItem::showLeagueLine(const ConfUnionMessage& row)
{
    engine::Node* layout = nullptr;
    if (row.infoType == LeagueLine::Notice) layout = m_notice;
    if (row.infoType == LeagueLine::Alert) layout = m_alert;
    if (row.infoType == LeagueLine::Message) layout = m_message;
    if (!layout) return;
    layout->setVisible(true);
    const PanelPart part(*this, layout);
    showCut(part, "txt_guild", m_data.content);
    if (row.infoType == LeagueLine::Notice) part.plain("txt_playername", row.infoTitle);
}

void ChatItem::setDataSend()
{
    constexpr float kNameX = 9;
    // In the league's channel a role above 0 takes the place of the league's name; with role 0, or
    // in another channel, the name is shown.
    const bool withPost = m_data.channel == ChatData::League && m_data.unionRole > 0;
    root().visible("txt_title", false);
    showName(m_data.sendHumanName, kNameX, m_data.sendHumanVipLevel);
    showCut(root(), "txt_guild", withPost ? GuildUtil::roleName(m_data.unionRole) : m_data.unionName);
    root().visible("report", m_data.jsonContent);
    if (m_data.jsonContent) showBattle();
}

void ChatItem::setDataCeive()
{
    // Further right than the 9 of setDataSend, since txt_title is visible here.
    constexpr float kNameX = 78;
    root().visible("txt_title", true);
    showName(m_data.receiveHumanName, kNameX, self().viplevel());
    showCut(root(), "txt_guild", self().unionname());
    root().visible("report", false);
}

void ChatItem::showName(const std::string& name, float x, int32_t vipLevel)
{
    showCut(root(), "txt_playername", name);
    const PanelPart label = root().part("txt_playername");
    if (label.node()) label.node()->setPositionX(x);
    label.visible("node_1", isOfAnotherPlayer());
    // Level 1 has no badge; the first one appears at level 2.
    label.visible("node_2", vipLevel > 1);
    label.visible("node_3", m_data.sendHumanId == kSystem);
    label.plain("node_2.txt_vip_level", vipName(vipLevel));
}

void ChatItem::showBattle()
{
    constexpr int32_t kAttacked = 1;
    const ChatJsonData& battle = m_data.jsonData;
    const bool won = battle.isWin == 1;
    const PanelPart report = root().part("report");
    showCut(report, "otherName", battle.opposite);
    report.visible("img_result_win", won);
    report.visible("img_result_lose", !won);
    report.visible("img_result_lose_1", !won);
    // The text's key is built from both values: battleClass 1 and isWin 1 give
    // "chat_report_attack_win". Any other class counts as a defence, any other isWin as a defeat.
    report.text("result", engine::format("chat_report_%s_%s", battle.battleClass == kAttacked ? "attack" : "defend", won ? "win" : "lose"));
}

bool ChatItem::isOfAnotherPlayer() const { return m_data.sendHumanId != kSystem && m_data.sendHumanId != self().id(); }

void ChatItem::onBtnClick()
{
    // The system and the player himself are nobody to act on, so tapping their lines reports
    // nothing.
    if (!isOfAnotherPlayer()) return;
    // The listeners get a pointer to this copy, which stays the same even if one of them makes the
    // cell take another line. It is valid only until this method returns, so whoever needs the
    // line longer must copy it.
    const ChatData line = m_data;
    PickedLine picked{.chat = &line};
    ResponderManager::dispatch(Event::LineTapped, &picked, toWorld({}));
}

void ChatItem::reportBtnClick() { CustomMsgHelper::CSBattleReview(m_data.jsonData.battleId, {}); }

} // namespace varn
