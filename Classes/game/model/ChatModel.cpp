#include "game/model/ChatModel.h"

#include <chat_items.pb.h>
#include <presents_worldcraft.pb.h>
#include <shared.pb.h>

namespace varn {

GiveGiftData::GiveGiftData() = default;
GiveGiftData::GiveGiftData(const GiveGiftData&) {}
GiveGiftData::~GiveGiftData() = default;
void GiveGiftData::setData(const msg::DPresent*) {}
ChatModel::ChatModel() = default;
ChatModel::~ChatModel() = default;
void ChatModel::forgetPlayer() {}
void ChatModel::SendMsg(int32_t, const std::string&, int64_t, const std::string&) {}
void ChatModel::ReqMsgs() {}
void ChatModel::RecvMsg(const msg::SCInformMsg&) {}
bool ChatModel::decoContent(const std::string&, ChatJsonData&) { return {}; }
void ChatModel::sortMsgVec() {}
std::string ChatModel::getChatContent(bool, const std::string&, int32_t, const ChatJsonData&) { return {}; }
void ChatModel::savePresentInfo(const msg::SCPresentInfo&) {}
void ChatModel::updatePresentInfo(const msg::SCPresentInfoChange&) {}
void ChatModel::deleteInfo(int64_t) {}
std::vector<const msg::DPresent*> ChatModel::getPresentInfo() const { return {}; }
void ChatModel::savePresentHunmanList(const msg::SCGetPresentHumanList&) {}
std::vector<const msg::DHuman*> ChatModel::getPresentHunmanList() const { return {}; }
void ChatModel::process(float) {}
void ChatModel::countPresents() {}

} // namespace varn
