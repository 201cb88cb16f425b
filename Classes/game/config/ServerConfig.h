// The server settings document (services, channels, updates, servers), and what the scripts set at run time: the
// switches and the headers of the battle-record requests.
//
// "The current server" is the one that GameConfig names.
#pragma once

#include "game/core/base/Singleton.h"

#include <cstdint>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {
struct HttpResponse;
}
namespace tinyxml2 {
class XMLElement;
}

namespace varn {

class ConfNpcMap;

struct ServerData {
    std::string id, name, state, ip, port, battle_upload, battle_read;
    int order = 0;
    std::vector<ServerData> subServers;
    int giftCode = 1, httpBattle = 0;
};

struct ServerGroup {
    int order = 0;
    int state = 0;
    std::string name;
    std::vector<ServerData> servers;
};

// Where a channel's players get a newer version.
struct fData {
    std::string f, link, update, min, max, note;
};

class ServerConfig : public Singleton<ServerConfig> {
public:
    // Loads the document anew: from the text that the scripts handed over, a local file or the settings service.
    void init();
    void loadSetting();
    bool loadSettingXml();
    void loadSettingNet();
    void setXmlString(const std::string& text) { m_document = text; }
    bool isLoadComplete() const { return m_loaded; }

    std::string getStartUrl() const { return m_startUrl; }
    std::string getRegUrl() const { return m_registerUrl; }
    std::string getUserVerifyUrl() const { return m_verifyUrl; }
    std::string getThirdRegUrl() const { return m_platformUrl; }
    std::string getUpdateAdUrl() const { return m_updateAdUrl; }
    std::string getServerCenter() const { return m_serverCenter; }
    std::string getloginCheck() const { return m_loginCheck; }
    int getGameID() const { return m_gameId; }
    std::string getNoticeStr() const { return m_notice; }
    void setNoticeStr(const std::string& text) { m_notice = text; }
    std::string getCurrentSid() const { return m_currentSid; }
    void setCurrentSid(const std::string& id) { m_currentSid = id; }
    std::string getBattleReadUrl() const { return m_battleRead.inUse; }
    std::string getBattleUploadUrl() const { return m_battleUpload.inUse; }
    void setBattleReadUrl(const std::string& url) { m_battleRead.chosen = m_battleRead.inUse = url; }
    void setBattleUploadUrl(const std::string& url) { m_battleUpload.chosen = m_battleUpload.inUse = url; }
    // The current server's own addresses; where it has none, those that were set, or else the document's.
    void updateBattleUrl();

    // Fixed answers for the scripts.
    std::string getCheckServerUrl() const { return {}; }
    std::string getCheckServerNotice() const { return {}; }
    int getCheckGiftCode() const { return 0; }
    int getServerCount() const { return 0; }
    std::string getServerUrlByVersion(const std::string&) const { return {}; }
    std::string getServerNoticeByVersion(const std::string&) const { return {}; }

    const std::map<int, ServerGroup>& getServerGroup() const { return m_groups; }
    void getServerList(std::vector<ServerData>& list) const;
    void getServerListInGroup(int order, std::vector<ServerData>& list) const;
    // The address of a server, or of the first in order when the id is unknown; the id changes with it.
    void getServerInfo(std::string& id, std::string& ip, std::string& port) const;
    std::string getServerName() const;
    int getServerState() const;
    bool isListed(const std::string& id) const { return m_servers.contains(id); }
    // The id itself, or the best replacement for one that no server has.
    std::string checkSId(const std::string& id) const;
    std::string getLegalSId(int type = 0) const;
    // Whether this version is under review and sees the servers set aside for that.
    int getCheck() const;
    int checkHttpBattle() const;
    int getServerGiftCodeByVersion(const std::string& version) const;
    std::string getF() const;
    std::string getReport() const;
    fData getLink() const;
    static bool compairFunc(const ServerData& a, const ServerData& b) { return a.order < b.order; }

    void setSwitch(const std::string& key, const std::string& value) { m_switches[key] = value; }
    // Only "true" is true; a number that cannot be read is the default.
    bool getSwitchBool(const std::string& key, bool def) const;
    int32_t getSwitchInt(const std::string& key, int32_t def) const;
    float getSwitchFloat(const std::string& key, float def) const;
    std::string getSwitchStr(const std::string& key, const std::string& def) const;

    // Headers of the battle-record requests, by type. The type "CLEAR" removes the table that `name` names.
    void setBattleHttp(const std::string& type, const std::string& name, const std::string& value);
    void getBattleHttpForType(const std::string& type, std::unordered_map<std::string, std::string>& headers) const;

    // The own city's map can be another than the one that it is named by; a battle there has a map of its own.
    int getRealCityMapSn(int sn) const;
    const ConfNpcMap* getRealCityMapConf(int sn) const;
    int getRealBattleMapSn(int sn) const;
    const ConfNpcMap* getRealBattleMapConf(int sn) const;

private:
    struct Channel {
        std::string f, report;
    };
    struct RecordService {
        std::string common, chosen, inUse;
    };
    using Servers = std::map<std::string, ServerData>;

    bool parse(const std::string& text);
    void parseClient(const tinyxml2::XMLElement& element);
    void parseApp(const tinyxml2::XMLElement& element);
    void parseServers(const tinyxml2::XMLElement& element);
    // Also adds those to `all` that are not there yet.
    static std::vector<ServerData> parseServerList(const tinyxml2::XMLElement& parent, Servers& all);
    void onRequestComplete(const engine::HttpResponse& response);
    void tryAgain();
    void askToRetry();
    const Channel* findChannel(const char* complaint) const;
    const ServerData* currentServer() const;
    const std::string* findSwitch(const std::string& key) const;

    std::string m_document;
    bool m_loaded = false;
    int m_attempts = 0;

    std::string m_startUrl, m_registerUrl, m_verifyUrl, m_platformUrl, m_updateAdUrl, m_serverCenter, m_loginCheck;
    std::string m_notice;
    RecordService m_battleRead, m_battleUpload;
    std::string m_currentSid = "0";
    int m_gameId = 0;
    // Of a key that a document has twice the first entry counts; a later document replaces it, or leaves it as it is.
    std::map<std::string, Channel> m_channels;
    std::map<std::string, fData> m_links;
    std::map<std::string, int> m_versionChecks;
    std::map<int, ServerGroup> m_groups;
    Servers m_servers;

    std::unordered_map<std::string, std::string> m_switches;
    std::unordered_map<std::string, std::unordered_map<std::string, std::string>> m_battleHeaders;
};

} // namespace varn
