/*
 * Offers what can be done with the sender of one chat line, such as viewing, inviting, writing to
 * or blocking him. show stores a copy of the line, and the handlers work from that copy, so it has
 * to come before any tap. All handlers but the one for mail also hide the menu, which stays in
 * place for the next line.
 */
#include "game/league/chat/ChatMenuModule.h"

#include "game/config/ModuleId.h"
#include "game/league/chat/ChatModule.h"
#include "game/panels/player/MailWriteModule.h"
#include "game/model/BlackListModel.h"
#include "game/model/WorldModel.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/FightCSHelper.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <league.fwd.h>

namespace varn {

bool ChatMenuModule::init()
{
    if (!loadLayout("CSDChatMenuModule", "csd/mainface/chat_menu_commander.csb")) return false;
    const PanelPart menu = content();
    menu.text("btn_7.btntxt_7", "player_sendmail");
    menu.click("btn_1", &ChatMenuModule::onBtnInfo);
    menu.click("btn_3", &ChatMenuModule::onBtnCheck);
    menu.click("btn_4", &ChatMenuModule::onBtnChat);
    menu.click("btn_5", &ChatMenuModule::onBtnZ, MsgId::CSInviteHuman, [this] { return m_line.sendHumanId; });
    menu.click("btn_7", &ChatMenuModule::onBtnSendMail);
    updateShieldState();
    // Kept from the untouched layout, because fit changes the size of the background. Measured
    // later, the height would shrink again with each line that has no invitation.
    if (const engine::Node* ground = menu.node("bg")) m_fullHeight = ground->contentSize().height;
    return true;
}

void ChatMenuModule::show(const ChatData& line, int type)
{
    show();
    setVisible(true);
    m_line = line;
    content().plain("txt_level", std::to_string(line.sendHumanLevel));
    content().image("node_head.img_head", headImage(saturated(line.sendHumanImageId)));
    content().image("img_flag", countryFlag(line.sendHumanLocaleType));
    fit(type == WithInvite);
    // init has set this button for an empty line; now it must match the sender just stored.
    updateShieldState();
}

void ChatMenuModule::fit(bool withInvite)
{
    constexpr float kMargin = 5;
    engine::Node *ground = content().node("bg"), *invite = content().node("btn_5");
    if (!ground || !invite) return;
    invite->setVisible(withInvite);
    // The space of the hidden button is taken off: a full height of 300 and a button of 40 leave
    // 260.
    const float height = m_fullHeight - (withInvite ? 0 : invite->contentSize().height);
    ground->setContentSize({ground->contentSize().width, height});
    // The position must lie high enough for the whole background and a margin to fit below it.
    // With the background at 0, a height of 260 and the margin of 5, a menu at 200 is moved to
    // 265.
    const float lowest = ground->position().y + height + kMargin;
    if (toWorld({}).y < lowest) setPositionY(lowest);
}

void ChatMenuModule::remove()
{
    setVisible(false);
    removeOneTouchEvent();
}

void ChatMenuModule::updateShieldState()
{
    const bool blocked = BlackListModel::Instance()->isInBlackList(m_line.sendHumanId);
    // One button serves both directions, so its handler and its text have to change together.
    content().click("btn_6", blocked ? &ChatMenuModule::onBtnUnShield : &ChatMenuModule::onBtnShield);
    content().text("btn_6.btntxt_6", blocked ? "chat_not_shield" : "chat_shield");
}

void ChatMenuModule::onBtnInfo()
{
    CommonCSHelper::CSViewPlayer(m_line.sendHumanId);
    remove();
}

void ChatMenuModule::onBtnCheck()
{
    WorldModel::Instance()->journey().callOff();
    FightCSHelper::CSGetLastBattleReportView(m_line.sendHumanId);
    remove();
}

void ChatMenuModule::onBtnZ()
{
    LeagueCSHelper::CSInviteHuman(m_line.sendHumanId);
    remove();
}

void ChatMenuModule::onBtnChat()
{
    // The cast gives null for a missing window too; then the menu just closes.
    if (auto* window = dynamic_cast<ChatModule*>(ModuleManager::Instance()->getModule(ModuleId::Chat)))
        window->talkTo(m_line.sendHumanName);
    remove();
}

void ChatMenuModule::onBtnShield()
{
    BlackListModel& blocked = *BlackListModel::Instance();
    // Hidden before the check, so the menu also closes when the blacklist is full and nobody is
    // added.
    remove();
    if (blocked.isMaxBlacklist()) return notify("player_relieved_max");
    blocked.add(m_line.sendHumanId, m_line.sendHumanName, m_line.unionName, saturated(m_line.sendHumanImageId), m_line.sendHumanLevel,
                m_line.sendHumanVipLevel);
    notify("player_relieved_tips");
}

void ChatMenuModule::onBtnUnShield()
{
    remove();
    BlackListModel::Instance()->remove(m_line.sendHumanId);
    notify("player_unrelieved_tips");
}

void ChatMenuModule::onBtnSendMail() { MailWriteModule::writeTo(m_line.sendHumanId, m_line.sendHumanName); }

} // namespace varn
