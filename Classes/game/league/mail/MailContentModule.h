// Shows the mail that the list has selected: with its sender's marks and a way to answer, or with its attachments.
#pragma once

#include "game/league/mail/IconItem.h"
#include "game/ui/PanelModule.h"

namespace varn::msg {
class DMail;
} // namespace varn::msg

namespace varn {

class MailContentModule : public PanelModule {
    PANEL_CLASS
public:
    void updateView();

private:
    void showSenderMarks(const msg::DMail& mail);
    void showAttachments(const msg::DMail& mail);
    void onBtnGet();
    void onBtnReply();

    engine::WeakPtr<IconItem::Grid> m_attachments;
};

} // namespace varn
