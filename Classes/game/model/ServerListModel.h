// What the account service answered: the game server's address and the data for the login there.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/model/ModelUtil.h"

#include <rapidjson/fwd.h>

#include <cstdint>
#include <string>

namespace varn {

class ServerListModel : public Singleton<ServerListModel> {
public:
    // False when no address was read; then `Msg` says why.
    bool parseServerList(const std::string& reply);

    FLAG_PROPERTY(ListReady, false)
    PROPERTY(std::string, Ip, {})
    PROPERTY(int32_t, Port, 8096)
    PROPERTY(std::string, Msg, {})
    PROPERTY(std::string, Id, {}) // of the account; of the server after a redirect
    PROPERTY(std::string, Account, {})
    PROPERTY(std::string, ChannelId, {})
    PROPERTY(std::string, ChannelUserId, {})
    PROPERTY(std::string, Token, {}) // never logged
    PROPERTY(int32_t, LoginType, 3)  // 3 logs in as "SINGLE", others as "platform"

private:
    bool takeServer(const rapidjson::Value& json);
};

} // namespace varn
