/*
 * Lists the player's mails by tab and opens the one that is tapped. updateView takes the shown
 * tab's mails from MailModel, sorts them and gives the grid their ids; each row then looks its
 * mail up by id when it is drawn. If the mails are not loaded yet, show asks the server for them
 * and leaves the choice of a tab to the updateView that follows their arrival. A tap stores the
 * selection in MailModel, from which the content panel reads it.
 */
#include "game/league/mail/MailViewModule.h"

#include "engine/base/Log.h"
#include "game/config/ModuleId.h"
#include "game/core/base/TimeUtil.h"
#include "game/model/MailModel.h"
#include "game/model/ModelEvents.h"
#include "game/net/requests/MailCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <mail.pb.h>

#include <algorithm>

namespace varn {

namespace {

// Tabs are numbered from 1 while the table starts at 0, hence the tab - 1 wherever it is read. A
// tab shows up to two types of mail, with None for an unused second one.
struct Tab {
    const char* label;
    int32_t type, otherType;
    bool counts; // its unread mails
};
// clang-format off
constexpr Tab kTabs[] = {
    {"mail_tab_system",        MailType::System, MailType::None,   true},
    {"mail_tab_user",          MailType::Player, MailType::League, true},
    {"battlearena_view_txt_2", MailType::League, MailType::None,   false},
};
// clang-format on

bool holdsSomething(const msg::DMail& mail) { return !mail.items().empty() && !mail.pickup(); }

} // namespace

bool MailViewItem::init()
{
    if (!loadLayout("csd/panel/mail_item.csb", {})) return false;
    m_fWidth = kSize.width;
    m_fHeight = kSize.height;
    root().tap("btn_view", &MailViewItem::onViewBtn);
    DisplayUtil::setSwallowTouches(m_pCSBNode, "btn_select", false);
    return true;
}

// The id is stored before the lookup, so a row whose mail has gone still holds the right id but
// keeps its old picture.
void MailViewItem::setData(const int64_t& mailId)
{
    m_data = mailId;
    const msg::DMail* mail = MailModel::Instance()->getItem(mailId);
    if (!mail) return;
    const PanelPart row = root();
    showCut(row, "txt_name", mail->title());
    row.plain("txt_time", TimeUtil::GetLocalTimeOfFullFormat("%04d-%02d-%02d %02d:%02d:%02d", mail->timestamp()));
    // A read league mail gets guildmail_read.png, an unread one of another type mail_unread.png.
    row.image("icon_mail",
              engine::format("%smail_%s.png", mail->type() == MailType::League ? "guild" : "", mail->read() ? "read" : "unread"));
    // A mail that was read keeps its mark until its attachments are taken.
    row.visible("img_unread", !mail->read() || holdsSomething(*mail));
    row.visible("icon_attachment", holdsSomething(*mail));
}

// The selection must be set before the panel opens, because the panel asks the model which mail to
// show. For a mail that has gone nothing is sent or opened.
void MailViewItem::onViewBtn()
{
    MailModel::Instance()->setSelectedMailId(m_data);
    if (!MailModel::Instance()->getItem(m_data)) return;
    MailCSHelper::CSReadMail(m_data);
    ModuleManager::Instance()->showModule(ModuleId::MailContent);
}

MODULE(MailViewModule, ModuleId::MailView)
PANEL(MailViewModule, "csd/panel/mail_view.csb")
{
    // The number of rows in the table is also the number of the last tab, so the loops over the
    // tabs never read past its end.
    m_nLastTab = std::size(kTabs);
    m_list = makeRecycleGrid<MailViewItem::Grid>(content.find<engine::ScrollView>("scroll"), MailViewItem::kSize);
    setTitle(LangManager::Instance()->getStr("mail_module_title"));
    bindCloseButtons();
    for (int tab = m_nFirstTab; tab <= m_nLastTab; ++tab) {
        tabButton(tab).text("txt", kTabs[tab - 1].label);
        tabButton(tab).visible("icon_notice", false);
    }
    redrawOn(&MailViewModule::updateView, Event::MailsReceived, Event::MailsChanged);
}

// Without loaded mails the tab logic of TabsPanelModule::show is passed over.
void MailViewModule::show()
{
    if (MailModel::Instance()->isLoaded()) return TabsPanelModule::show();
    PanelOn::show();
    MailCSHelper::CSOpenMailList();
}

void MailViewModule::turnToMails(int tab)
{
    content().visible("node_report", false);
    for (const char* path : {"scroll", "wanring", "btn_receive"}) content().visible(path, true);
    pressTab(tab);
    // The last button is released first, as it may still be marked from the reports.
    setTabSelected(m_nLastTab, false);
    setTabSelected(tab, true);
}

// The tuples compare from left to right and true is greater than false. A read mail of time 100
// with untaken items therefore comes before an unread one of time 200 without any.
bool MailViewModule::sortFunc(const msg::DMail* a, const msg::DMail* b)
{
    const auto urgency = [](const msg::DMail& mail) { return std::tuple(holdsSomething(mail), !mail.read(), mail.timestamp()); };
    return urgency(*a) > urgency(*b);
}

void MailViewModule::updateView()
{
    if (!m_list) return;
    // No tab was chosen yet, as after a show that had to wait for the mails; the first one is
    // opened instead of drawing with index 0, which would read before the table.
    if (m_nTabIndex == 0) return showTab(m_nFirstTab);
    engine::log("MailViewModule::updateView");
    const MailModel& model = *MailModel::Instance();
    for (int tab = m_nFirstTab; tab <= m_nLastTab; ++tab)
        if (const Tab& kinds = kTabs[tab - 1]; kinds.counts)
            showCount(tabButton(tab).part("icon_notice"), model.getUnreadCountsByType(kinds.type, kinds.otherType));

    const Tab& shown = kTabs[m_nTabIndex - 1];
    std::vector<const msg::DMail*> mails = model.getByItemType(shown.type, shown.otherType);
    // Mails equal in all three respects keep the order in which the model gave them.
    std::ranges::stable_sort(mails, sortFunc);
    std::vector<int64_t> ids;
    for (const msg::DMail* mail : mails) ids.push_back(mail->id());
    m_list->setDatas(std::move(ids));
    content().visible("txt_nothing", mails.empty());
}

} // namespace varn
