// Keeps the server's invitations to something big (a battle, a fortress view, a replay) until the scripts say
// that it may begin. One of each kind; a newer one replaces the older.
#pragma once

#include "game/core/base/Singleton.h"

#include <memory>
#include <string>

namespace varn::msg {
class SCBattleInfo;
class SCViewFortress;
} // namespace varn::msg

namespace varn {

class ByteArray;

class MsgStoreManager : public Singleton<MsgStoreManager> {
public:
    MsgStoreManager();
    ~MsgStoreManager() override;

    // Copies; null empties the place.
    void saveSCBattleInfo(const msg::SCBattleInfo* info);
    void doSCBattleInfo();
    void saveSCViewFortress(const msg::SCViewFortress* view);
    void doSCViewFortress();
    // Tells the scripts at once.
    void saveReportByteArray(const ByteArray& bytes);
    void doReportByteArray();

private:
    std::unique_ptr<msg::SCBattleInfo> m_battleInfo;
    std::unique_ptr<msg::SCViewFortress> m_fortressView;
    std::string m_record;
};

} // namespace varn
