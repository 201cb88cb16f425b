// The player's mails, and what the mail panels share.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <string>

namespace varn::msg {
class DMail;
class SCMailChange;
} // namespace varn::msg

namespace varn {

namespace MailType {
enum : int32_t { None = -1, System = 1, Player = 2, League = 3 };
} // namespace MailType

class MailModel : public Singleton<MailModel> {
public:
    static constexpr const char* kNoReceiver = "xxx1";

    MailModel();
    ~MailModel() override;
    // Before another login: the mails stay until the next list comes.
    void reset() { m_loaded = false; }
    // Nothing of one player is left for the next one on this device.
    void forgetPlayer();

    void saveItems(const RecordList<msg::DMail>& mails);
    void itemChange(const msg::SCMailChange& change);
    bool isLoaded() const { return m_loaded; }
    const RecordMap<int64_t, msg::DMail>& getItems() const { return m_mails; }
    const msg::DMail* getItem(int64_t id) const { return recordOf(m_mails, id); }
    // Of either MailType.
    std::vector<const msg::DMail*> getByItemType(int32_t typeA, int32_t typeB) const;
    int32_t getUnreadCountsByType(int32_t typeA, int32_t typeB) const;

    PROPERTY(int64_t, SelectedMailId, 0)
    // Of the mail being written; -1 is the whole league.
    PROPERTY(int64_t, ReceiverId, 0)
    PROPERTY(std::string, Receiver, kNoReceiver)
    FLAG_PROPERTY(SendSuccess, true)

private:
    RecordMap<int64_t, msg::DMail> m_mails;
    bool m_loaded = false;
};

} // namespace varn
