#include "game/net/CustomMsgHelper.h"

#include "engine/base/Format.h"
#include "game/config/ServerConfig.h"
#include "game/core/app/BattleStage.h"
#include "game/core/app/MsgStoreManager.h"
#include "game/core/layer/Screens.h"
#include "game/core/base/ByteArray.h"
#include "game/core/config/LangManager.h"
#include "game/net/ClientHttp.h"
#include "game/net/CustomIDMgr.h"
#include "game/net/MsgManager.h"
#include "game/net/requests/FightCSHelper.h"

#include <battle_report.fwd.h>

namespace varn {

namespace {

// The inner ids are those of the schema's two empty messages.
constexpr int kUploadRecord = MsgId::CSBattleReport;
constexpr int kDeliverRecord = MsgId::SCBattleReport;

bool isOverHttp() { return ServerConfig::Instance()->checkHttpBattle() == 1; }

void addHeaders(ClientHttp& request, const std::string& type)
{
    std::unordered_map<std::string, std::string> headers;
    ServerConfig::Instance()->getBattleHttpForType(type, headers);
    for (const auto& [name, value] : headers) request.headers.push_back(name + ":" + value);
}

void sayThatItIsGone() { Screens::get().showNotice(LangManager::Instance()->getStr("battle_reportact"), engine::Color3B(255, 255, 255)); }

} // namespace

void CustomMsgHelper::collectObservers()
{
    const auto play = [](std::string_view record) {
        Deeds& deeds = MsgManager::Instance()->deeds();
        if (deeds.isAwaited(deeds.takeView(kDeliverRecord))) SCBattleReport(record);
    };
    if (CustomIDMgr::Instance()) CustomIDMgr::Instance()->addGCCallback(kDeliverRecord, play);
}

void CustomMsgHelper::CS(int innerId, std::string_view bytes)
{
    const auto length = static_cast<int32_t>(MsgManager::kHeaderSize + sizeof innerId + bytes.size());
    ByteArray frame(static_cast<uint32_t>(length));
    frame.writeBigEndianInt(length);
    frame.writeBigEndianInt(MsgManager::kCustomRequest);
    frame.writeBigEndianInt(innerId);
    frame.writeData(bytes.data(), static_cast<uint32_t>(bytes.size()));
    MsgManager::Instance()->sendMsg(frame);
}

void CustomMsgHelper::CSBattleReport(std::string_view record, int64_t recordId)
{
    if (!isOverHttp()) {
        CS(kUploadRecord, record);
        return;
    }
    ClientHttp* request = ClientHttp::post(ServerConfig::Instance()->getBattleUploadUrl() + std::to_string(recordId));
    addHeaders(*request, "S_HEADER");
    request->setContent(record);
    request->send(false);
}

void CustomMsgHelper::CSBattleReview(int64_t recordId, const std::string& url)
{
    if (!isOverHttp()) {
        FightCSHelper::CSGetBattleReportView(recordId);
        return;
    }
    const std::string base = url.empty() ? ServerConfig::Instance()->getBattleReadUrl() : url;
    const auto take = [view = MsgManager::Instance()->deeds().views.awaitElsewhere()] {
        return MsgManager::Instance()->deeds().views.take(view);
    };
    const auto play = [take](const std::string& record) {
        if (take()) SCBattleReport(record);
    };
    const auto fail = [take] {
        take();
        sayThatItIsGone();
    };
    ClientHttp* request = ClientHttp::post(base + std::to_string(recordId), play, fail);
    addHeaders(*request, "G_HEADER");
    request->send(false);
}

void CustomMsgHelper::SCBattleReport(std::string_view record)
{
    if (record.empty()) return sayThatItIsGone();
    ByteArray bytes(static_cast<uint32_t>(record.size()));
    bytes.writeData(record.data(), static_cast<uint32_t>(record.size()));
    if (ServerConfig::Instance()->getSwitchBool("save_release_msg", true)) MsgStoreManager::Instance()->saveReportByteArray(bytes);
    else if (BattleStage* stage = BattleStage::current()) stage->playServerReport(bytes);
}

} // namespace varn
