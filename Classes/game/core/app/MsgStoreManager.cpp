/*
 * Holds server messages between their arrival and the scripts' word to act on them. A save method
 * puts a copy in its place; the matching do method empties that place and hands the content to the
 * current battle stage or the world model. A do call that finds its place empty has no effect, so
 * a repeated call does no harm.
 */
#include "game/core/app/MsgStoreManager.h"

#include "engine/script/Binder.h"
#include "game/core/app/BattleStage.h"
#include "game/core/app/Managers.h"
#include "game/core/base/ByteArray.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/WorldModel.h"

#include <battle.pb.h>
#include <world.pb.h>

namespace varn {

MANAGER(MsgStoreManager)

MsgStoreManager::MsgStoreManager() = default;
// Defined here, where the protobuf headers complete the message types that the unique_ptrs must
// delete.
MsgStoreManager::~MsgStoreManager() = default;

void MsgStoreManager::saveSCBattleInfo(const msg::SCBattleInfo* info)
{
    m_battleInfo = info ? std::make_unique<msg::SCBattleInfo>(*info) : nullptr;
}

// The place is empty before the battle starts: a battle may bring the next invitation.
void MsgStoreManager::doSCBattleInfo()
{
    // Without a current stage the message is dropped, not kept for a later call.
    if (const auto info = std::move(m_battleInfo); info && BattleStage::current()) BattleStage::current()->fight(*info);
}

void MsgStoreManager::saveSCViewFortress(const msg::SCViewFortress* view)
{
    m_fortressView = view ? std::make_unique<msg::SCViewFortress>(*view) : nullptr;
}

void MsgStoreManager::doSCViewFortress()
{
    if (const auto view = std::move(m_fortressView)) WorldModel::Instance()->saveViewFortress(*view);
}

void MsgStoreManager::saveReportByteArray(const ByteArray& bytes)
{
    // Stored before the event goes out, so that a handler may call doReportByteArray at once.
    m_record = bytes.content();
    ScriptEventManager::Instance()->dispatchEvent("enterReport");
}

void MsgStoreManager::doReportByteArray()
{
    std::string record = std::exchange(m_record, {});
    if (record.empty()) return;
    ByteArray bytes(record.data(), static_cast<uint32_t>(record.size()), false);
    if (BattleStage* stage = BattleStage::current()) stage->playServerReport(bytes);
}

static const auto storeBinding =
    engine::ScriptClass<MsgStoreManager>("varnmamager", "varn.MsgStoreManager")
        .fn<&MsgStoreManager::Instance>("Instance")
        .fn<&MsgStoreManager::doSCBattleInfo>("doSCBattleInfo")
        .fn<&MsgStoreManager::doSCViewFortress>("doSCViewFortress")
        .fn<&MsgStoreManager::doReportByteArray>("doReportByteArray");

} // namespace varn
