/*
 * Reads the JSON reply with the game server's address and the login data into the model's
 * properties. parseServerList decides between success, the server's own refusal text and a general
 * failure text, and takeServer does the storing.
 */
#include "game/model/ServerListModel.h"

#include "engine/base/Log.h"
#include "game/core/layer/Screens.h"
#include "game/core/base/JsonField.h"
#include "game/core/config/GameConfig.h"
#include "game/core/config/LangManager.h"

namespace varn {

bool ServerListModel::parseServerList(const std::string& reply)
{
    // Cleared before anything is read, so a failed reply does not leave an older list marked as
    // ready.
    m_ListReady = false;
    const rapidjson::Document json = parseJson(reply);
    if (json.HasParseError()) engine::log("[ServerListModel::parseServerList] ERROR!!!! CODE = %d", json.GetParseError());
    if (json.IsObject() && json.HasMember("ok")) {
        if (json["ok"].IsTrue()) {
            if (takeServer(json)) return true;
        } else if (readField(json, "msg", m_Msg)) {
            Screens::get().showNotice(m_Msg, engine::Color3B(255, 255, 255));
            return false;
        }
    }
    // Reached by broken JSON, by a refusal without text, and by an accepted reply whose address is
    // unusable.
    m_Msg = LangManager::Instance()->getStr("server_list_get_failed");
    return false;
}

bool ServerListModel::takeServer(const rapidjson::Value& json)
{
    std::string ip;
    int32_t port = 0;
    // Checked on local copies first: a port of 70000 is refused and the former address stays.
    if (!readField(json, "ip", ip) || !readField(json, "port", port) || port < 1 || port > 0xffff) return false;
    m_Ip = ip;
    m_Port = port;
    readField(json, "id", m_Id);
    readField(json, "token", m_Token);
    readField(json, "account", m_Account);
    readField(json, "channelId", m_ChannelId);
    readField(json, "channelUserId", m_ChannelUserId);
    GameConfig::Instance()->setDataSDKUsername(m_Account);
    return true;
}

} // namespace varn
