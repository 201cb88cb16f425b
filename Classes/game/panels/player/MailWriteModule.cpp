/*
 * Lets the player write a title and a text, and sends them to the receiver that is stored in the
 * mail model. The receiver has to be in the model before the panel is shown, because the set-up
 * reads the name from there. The id is read back when the player sends, and its sign decides
 * whether the mail goes to one player or to the league.
 */
#include "game/panels/player/MailWriteModule.h"

#include "game/config/ModuleId.h"
#include "game/core/base/StringUtil.h"
#include "game/model/MailModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/net/requests/MailCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

namespace varn {

namespace {

constexpr const char* kText = "node_normal.txt_content";

std::string withoutTail(std::string text)
{
    StringUtil::Trim(text, false, true);
    return text;
}

} // namespace

MODULE(MailWriteModule, ModuleId::MailWrite)
PANEL(MailWriteModule, "csd/panel/mail_content_write.csb")
{
    constexpr int kLongestTitle = 20, kLongestText = 150;
    bg.text("node_content.txt_title", "mail_write_title");
    showCut(content, "txt_sender", LangManager::Instance()->getFormatStr("mail_receiver", MailModel::Instance()->getReceiver()));
    bindCloseButtons();
    content.click("btn_send", &MailWriteModule::onSender);
    m_title = placeInput(content.node("input_bg_port"), {.maxLength = kLongestTitle});
    // The label under this input is what onSender reads the text from, so this input, unlike the
    // title's, has no member.
    placeInputOver(content.find<engine::Label>(kText), {.maxLength = kLongestText, .mode = engine::EditBox::Mode::Any});
    listen(Event::MailSent, [] {
        if (MailModel::Instance()->isSendSuccess()) notify("mail_tip_3");
    });
}

void MailWriteModule::writeTo(int64_t playerId, const std::string& name)
{
    MailModel::Instance()->setReceiverId(playerId);
    MailModel::Instance()->setReceiver(name);
    ModuleManager::Instance()->showModule(ModuleId::MailWrite);
}

void MailWriteModule::writeToLeague()
{
    // No player's id: onSender sends to a player for ids above 0 alone.
    constexpr int64_t kWholeLeague = -1;
    writeTo(kWholeLeague, LangManager::Instance()->getStr("guild_all_mail"));
}

void MailWriteModule::setTitle(const std::string& title)
{
    if (m_title) m_title->setText(title);
}

void MailWriteModule::onSender()
{
    const auto* label = content().find<engine::Label>(kText);
    const std::string title = withoutTail(m_title ? m_title->text() : ""), text = withoutTail(label ? label->text() : "");
    // Blanks at the end are cut first. Both checks return before remove(), so the form stays open
    // with what was typed.
    if (title.empty()) return notify("mail_tip_1");
    if (text.empty()) return notify("mail_tip_2");
    if (const int64_t receiver = MailModel::Instance()->getReceiverId(); receiver > 0) MailCSHelper::CSSendMail(title, text, receiver);
    else LeagueCSHelper::CSSendLeagueMail(title, text);
    remove();
}

} // namespace varn
