/*
 * Keeps the player's mails by id, along with the choices that the mail panels share. A full list
 * replaces the mails and marks them as loaded; later change messages add, update and delete single
 * ones. Each of the two ends with its own event, sent when the mails are already up to date.
 */
#include "game/model/MailModel.h"

#include "engine/script/Binder.h"
#include "game/core/base/StringUtil.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"

#include <mail.pb.h>

#include <algorithm>

namespace varn {

MailModel::MailModel() = default;
MailModel::~MailModel() = default;

// Sends no event, so a panel that is open learns nothing of it from here.
void MailModel::forgetPlayer()
{
    m_mails.clear();
    m_loaded = false;
    m_SelectedMailId = m_ReceiverId = 0;
    m_Receiver = kNoReceiver;
}

void MailModel::saveItems(const RecordList<msg::DMail>& mails)
{
    // Of two mails with one id the first stays.
    replaceAll(m_mails, mails, &msg::DMail::id, Keep::First);
    m_loaded = true;
    ResponderManager::dispatch(Event::MailsReceived);
}

void MailModel::itemChange(const msg::SCMailChange& change)
{
    // A mail that is already held is left as it is, with its read and pickup states.
    for (const msg::DMail& mail : change.add()) add(m_mails, mail.id(), mail);
    for (const msg::DMail& mail : change.mod()) {
        msg::DMail* held = recordOf(m_mails, mail.id());
        if (!held) continue;
        // Only the fields that the message carries are copied. If it brings `read` alone, the held
        // `pickup` stays, where a plain copy would reset it to the default.
        if (mail.has_read()) held->set_read(mail.read());
        if (mail.has_pickup()) held->set_pickup(mail.pickup());
    }
    for (const int64_t id : change.del()) m_mails.erase(id);
    ResponderManager::dispatch(Event::MailsChanged);
}

std::vector<const msg::DMail*> MailModel::getByItemType(int32_t typeA, int32_t typeB) const
{
    std::vector<const msg::DMail*> mails;
    // One test covers both types, so giving the same type twice lists each of its mails once.
    for (const auto& [id, mail] : m_mails)
        if (mail->type() == typeA || mail->type() == typeB) mails.push_back(mail.get());
    return mails;
}

int32_t MailModel::getUnreadCountsByType(int32_t typeA, int32_t typeB) const
{
    const auto mails = getByItemType(typeA, typeB);
    return static_cast<int32_t>(std::count_if(mails.begin(), mails.end(), [](const msg::DMail* mail) { return !mail->read(); }));
}

// Scripts pass the ids as text, which is parsed here into 64 bits.
static const auto binding =
    engine::ScriptClass<MailModel>("varnmailmodel", "varn.MailModel")
        .constructor()
        .fn<&MailModel::Instance>("Instance")
        .fn<&MailModel::reset>("reset")
        .fn<&MailModel::getUnreadCountsByType>("getUnreadCountsByType")
        .fn<&MailModel::getSelectedMailId>("getSelectedMailId")
        .fn<[](MailModel& self, const std::string& id) { self.setSelectedMailId(StringUtil::ParseI64(id)); }>("setSelectedMailId")
        .fn<&MailModel::getReceiverId>("getReceiverId")
        .fn<[](MailModel& self, const std::string& id) { self.setReceiverId(StringUtil::ParseI64(id)); }>("setReceiverId")
        .fn<&MailModel::getReceiver>("getReceiver")
        .fn<&MailModel::setReceiver>("setReceiver")
        .fn<&MailModel::isSendSuccess>("isSendSuccess")
        .fn<&MailModel::setSendSuccess>("setSendSuccess");

} // namespace varn
