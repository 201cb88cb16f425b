/*
 * Draws the mail selected in MailModel and sends the player's response to it. The panel keeps no
 * mail of its own: updateView and both button handlers look the selection up again, so each must
 * cope with a mail that has gone. Whether the mail has attachments decides which of two layouts is
 * filled, and updateView passes the mail on to the methods for the sender's marks and the
 * attachments.
 */
#include "game/league/mail/MailContentModule.h"

#include "engine/text/Label.h"
#include "engine/widget/ScrollView.h"
#include "game/config/ModuleId.h"
#include "game/panels/player/MailWriteModule.h"
#include "game/model/MailModel.h"
#include "game/model/ModelEvents.h"
#include "game/net/requests/MailCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/PanelKit.h"
#include "game/ui/WholeText.h"

#include <mail.fwd.h>
#include <mail.pb.h>

namespace varn {

namespace {

// Null when the selected id no longer has a mail. The pointer belongs to the model, so use it
// within the call and do not store it.
const msg::DMail* selected() { return MailModel::Instance()->getItem(MailModel::Instance()->getSelectedMailId()); }

} // namespace

MODULE(MailContentModule, ModuleId::MailContent)
PANEL(MailContentModule, "csd/panel/mail_content_view.csb")
{
    m_attachments = makeStrip<IconItem::Grid>(content.find<engine::ScrollView>("node_attachment.scroll_item"));
    bindCloseButtons();
    content.click("btn_reply", &MailContentModule::onBtnReply);
    content.click("node_attachment.btn_get", &MailContentModule::onBtnGet, MsgId::CSPickupMailItem,
                  [] { return MailModel::Instance()->getSelectedMailId(); });
    redrawOn(&MailContentModule::updateView, Event::MailsChanged);
    onShown(&MailContentModule::updateView);
}

// Runs when the panel is shown and again when the mails change. Without a mail it returns early
// and leaves what was drawn before.
void MailContentModule::updateView()
{
    const msg::DMail* mail = selected();
    if (!mail) return;
    const bool plain = mail->items().empty();
    content().visible("node_normal", plain);
    content().visible("node_attachment", !plain);
    // An answer is offered for a mail without attachments that is not the system's.
    content().visible("btn_reply", plain && mail->type() != MailType::System);
    showCut(bg(), "node_content.txt_title", mail->title());
    showCut(content(), "txt_sender", LangManager::Instance()->getFormatStr("mail_sender", mail->sendername()));
    showWhole(content().find<engine::Label>(plain ? "node_normal.txt_content" : "node_attachment.txt_content"), mail->detail());
    showSenderMarks(*mail);
    if (!plain) showAttachments(*mail);
}

void MailContentModule::showSenderMarks(const msg::DMail& mail)
{
    // Attachments alone make a mail count as the system's here, whatever its type says, so the
    // level and VIP marks stay hidden for it.
    const bool ofSystem = !mail.items().empty() || mail.type() == MailType::System, ofPlayer = !ofSystem && mail.type() == MailType::Player;
    const bool ofVip = ofPlayer && mail.senderviplevel() > 0;
    const PanelPart marks = content().part("detail");
    marks.visible("system", ofSystem);
    marks.visible("viplv", ofPlayer);
    marks.visible("vipicon", ofVip);
    if (ofPlayer) marks.plain("viplv", engine::format("Lv%d", mail.senderlevel()));
    if (ofVip) marks.image("vipicon", engine::format("vip_bg_%d.png", mail.senderviplevel()));
}

// Called for a mail with at least one item, which the division by the number of icons below relies
// on.
void MailContentModule::showAttachments(const msg::DMail& mail)
{
    content().enabled("node_attachment.btn_get", !mail.pickup());
    content().title("node_attachment.btn_get", mail.pickup() ? "mail_geted" : "mail_get");
    if (!m_attachments) return;
    m_attachments->setDatas({mail.items().pointer_begin(), mail.items().pointer_end()});
    // An icon lies around its own middle.
    const auto icons = static_cast<float>(mail.items_size());
    // Half of one icon's width and half of the height. Three icons in a strip 300 wide and 90 high
    // put it at 300 / 6 = 50 and 45.
    m_attachments->setPosition(m_attachments->m_fContentWidth / (2 * icons), m_attachments->m_fContentHeight / 2);
}

// The panel does not wait for the server's answer, and is removed also when the mail has gone.
void MailContentModule::onBtnGet()
{
    if (const msg::DMail* mail = selected()) MailCSHelper::CSPickupMailItem(mail->id());
    remove();
}

void MailContentModule::onBtnReply()
{
    if (const msg::DMail* mail = selected()) MailWriteModule::writeTo(mail->sender(), mail->sendername());
}

} // namespace varn
