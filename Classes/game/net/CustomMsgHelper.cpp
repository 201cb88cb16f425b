#include "game/net/CustomMsgHelper.h"

#include "engine/base/Log.h"
#include "game/net/CustomIDMgr.h"
#include "game/net/Frame.h"
#include "game/net/MsgManager.h"
#include "game/net/requests/FightCSHelper.h"

namespace varn {

namespace {

// The inner ids are those of the schema's two empty messages.
constexpr int kUploadRecord = MsgId::CSBattleReport;
constexpr int kDeliverRecord = MsgId::SCBattleReport;

} // namespace

void CustomMsgHelper::collectObservers()
{
    if (CustomIDMgr::Instance()) CustomIDMgr::Instance()->addGCCallback(kDeliverRecord, &CustomMsgHelper::SCBattleReport);
}

void CustomMsgHelper::CS(int innerId, std::string_view bytes)
{
    std::string frame = MsgManager::frameHeader(MsgManager::kCustomRequest, sizeof(int32_t) + bytes.size());
    appendBig(frame, innerId);
    frame += bytes;
    MsgManager::Instance()->sendMsg(frame);
}

void CustomMsgHelper::CSBattleReport(std::string_view record, int64_t) { CS(kUploadRecord, record); }

void CustomMsgHelper::CSBattleReview(int64_t recordId, const std::string&) { FightCSHelper::CSGetBattleReportView(recordId); }

void CustomMsgHelper::SCBattleReport(std::string_view record) { engine::log("a battle record of %d bytes has come", record.size()); }

} // namespace varn
