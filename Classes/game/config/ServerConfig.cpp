/*
 * Fetches the server settings as XML, reads them into maps, and answers questions about servers,
 * channels, links and battle addresses from those. Loading tries the document in hand first, then
 * the network or a local file, and repeats after a failure. Every document goes through parse(),
 * which refuses foreign ones before anything held is touched. Most answers depend on GameConfig,
 * which names the current server, channel and version. Switches and battle headers are kept apart
 * from the document and outlive a reload.
 */
#include "game/config/ServerConfig.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/files/Settings.h"
#include "engine/net/Http.h"
#include "engine/node/Layer.h"
#include "engine/script/Binder.h"
#include "game/config/ConfNpcMap.h"
#include "game/config/ConstantsModel.h"
#include "game/core/app/Game.h"
#include "game/core/app/Managers.h"
#include "game/core/layer/Screens.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/GameConfig.h"
#include "game/core/config/LangManager.h"

#include <tinyxml2.h>

#include <algorithm>
#include <array>

namespace varn {

MANAGER(ServerConfig)

namespace {

constexpr int kAttempts = 3;
constexpr float kPause = 1;

// The default stands in only for a missing attribute. One that is present but empty gives empty
// text.
std::string text(const tinyxml2::XMLElement& element, const char* name, const char* def = "")
{
    const char* value = element.Attribute(name);
    return value ? value : def;
}

int number(const tinyxml2::XMLElement& element, const char* name) { return StringUtil::ParseInt(text(element, name)); }

// Calls for every child of that name.
template <class F>
void each(const tinyxml2::XMLElement* parent, const char* name, F function)
{
    // Callers pass the result of FirstChildElement straight in, so a missing section has to count
    // as one without children.
    if (!parent) return;
    for (const auto* child = parent->FirstChildElement(name); child; child = child->NextSiblingElement(name)) function(*child);
}

// A network that wants a login of its own answers with a page, which may be well-formed too.
bool holdsSettings(const tinyxml2::XMLElement& root)
{
    return std::ranges::any_of(std::array{"client", "app", "servers", "check_servers"}, [&root](const char* part) {
        return root.FirstChildElement(part) != nullptr;
    });
}

// Returns a copy, so the answer stays good when a later document replaces the map's entries.
template <class Map>
typename Map::mapped_type valueOr(const Map& map, const typename Map::key_type& key, typename Map::mapped_type def)
{
    const auto it = map.find(key);
    return it == map.end() ? def : it->second;
}

// What was loaded replaces what was held under the same key.
template <class Map>
void renew(Map& held, Map& loaded)
{
    // merge() moves over only the keys that the new map lacks. Held {1: a, 2: b} and loaded {2: c,
    // 3: d} become {1: a, 2: c, 3: d}. An entry that a newer document leaves out therefore stays.
    loaded.merge(held);
    held.swap(loaded);
}

} // namespace

void ServerConfig::init()
{
    // The count has to start at zero here: the retry dialog comes back through init(), and with
    // the old count loadSettingNet() would ask again at once.
    m_attempts = 0;
    loadSetting();
}

void ServerConfig::loadSetting()
{
    if (!loadSettingXml()) loadSettingNet();
}

bool ServerConfig::loadSettingXml() { return !m_document.empty() && parse(m_document); }

void ServerConfig::loadSettingNet()
{
    // While no channels are held, calls one to three load and the fourth asks the player. Once
    // there are channels the limit no longer applies, though the count goes on.
    if (++m_attempts > kAttempts && m_channels.empty()) {
        askToRetry();
        return;
    }
    const GameConfig& config = *GameConfig::Instance();
    engine::log("[url]  %s", config.getServerXmlUrl());
    if (config.getServerXmlUrlType() == "local") {
        // With no channels held, tryAgain() calls straight back into this method. The count of
        // attempts is what ends that recursion when the file cannot be used.
        if (!parse(engine::files::read("../res/settings.xml"))) tryAgain();
        return;
    }
    auto* request = engine::HttpRequest::create(engine::HttpRequest::Method::Get, config.getServerXmlUrl());
    request->tag = "request server list";
    request->setCallback(this, [this](engine::HttpRequest&, const engine::HttpResponse& response) { onRequestComplete(response); });
    engine::HttpClient::instance().sendImmediately(request);
    // This timeout belongs to the shared client, not to this one request. parse() sets it to 60 as
    // soon as a document is accepted.
    engine::HttpClient::instance().setReadTimeout(30);
}

void ServerConfig::onRequestComplete(const engine::HttpResponse& response)
{
    // A body that arrived but cannot be used is treated like a failed request.
    if (!response.success || !parse(response.body)) tryAgain();
}

// At the start at once, a few times. Once there was a document, it is asked for until it comes, with a pause.
void ServerConfig::tryAgain()
{
    // Only the flag falls. The servers, channels and links of the last good document stay
    // available during the retries.
    m_loaded = false;
    if (m_channels.empty()) loadSettingNet();
    else if (engine::Scene* stage = Game::Instance()->getStage())
        stage->scheduleOnce([](float) { Instance()->loadSettingNet(); }, kPause, "loadSettings");
}

void ServerConfig::askToRetry()
{
    // The first failures come before anything can be shown.
    Game::Instance()->whenReady([] {
        const LangManager& texts = *LangManager::Instance();
        Screens::get().showTipInfoModule({}, texts.getStr("请检查网络连接后重试"), texts.getStr("重试"), [] { Instance()->init(); });
    });
}

bool ServerConfig::parse(const std::string& text)
{
    tinyxml2::XMLDocument document;
    document.Parse(text.c_str(), text.size());
    // The root is asked for only after an error-free parse, so a null root stands for both broken
    // and empty documents.
    const tinyxml2::XMLElement* root = document.Error() ? nullptr : document.RootElement();
    if (!root || !holdsSettings(*root)) {
        const char* fault = document.Error() ? document.ErrorName() : "another document";
        engine::log("the server settings cannot be used: %s", text.empty() ? "missing or empty" : fault);
        return false;
    }
    m_loaded = true;
    engine::HttpClient::instance().setReadTimeout(60);
    if (const auto* client = root->FirstChildElement("client")) parseClient(*client);
    if (const auto* app = root->FirstChildElement("app")) parseApp(*app);
    // This must come after parseApp(): getCheck() reads the version list filled there. The other
    // way round, the choice between the two server lists would rest on the previous document.
    if (const auto* servers = root->FirstChildElement(getCheck() ? "check_servers" : "servers")) parseServers(*servers);
    m_notice.clear();
    return true;
}

void ServerConfig::parseClient(const tinyxml2::XMLElement& client)
{
    // These plain texts are overwritten even when the attribute is missing, which leaves them
    // empty. The maps below keep their old entries instead.
    m_startUrl = text(client, "startURL");
    m_registerUrl = text(client, "regURL");
    m_platformUrl = text(client, "thirdregURL");
    m_verifyUrl = text(client, "verifyURL");
    std::map<std::string, Channel> channels;
    // emplace keeps the first of two channels with the same aid. A channel that says nothing about
    // reports gets "1", which is also what getReport() gives for an unknown channel.
    each(client.FirstChildElement("f"), "channel",
         [&](const auto& channel) { channels.emplace(text(channel, "aid"), Channel{text(channel, "f"), text(channel, "report", "1")}); });
    renew(m_channels, channels);
    const auto* update = client.FirstChildElement("updateControl");
    // Without this section the advert address and the links held so far stay in use.
    if (!update) return;
    m_updateAdUrl = text(*update, "advUrl");
    // The section's note is the default for each link that has none of its own.
    const std::string note = text(*update, "note");
    std::map<std::string, fData> links;
    each(update, "dl", [&](const auto& link) {
        links.emplace(text(link, "f"), fData{text(link, "f"), text(link, "link"), text(link, "update"), text(link, "min"),
                                             text(link, "max"), text(link, "note", note.c_str())});
    });
    renew(m_links, links);
}

void ServerConfig::parseApp(const tinyxml2::XMLElement& app)
{
    m_gameId = number(app, "gameId");
    // Cleared rather than renewed, so a version that is no longer listed falls back to 0 in
    // getCheck().
    m_versionChecks.clear();
    each(app.FirstChildElement("android"), "version",
         [this](const auto& version) { m_versionChecks.emplace(text(version, "versionId"), number(version, "check")); });
}

void ServerConfig::parseServers(const tinyxml2::XMLElement& servers)
{
    m_serverCenter = text(servers, "center");
    m_loginCheck = text(servers, "check");
    m_battleRead.common = text(servers, "battle_read");
    m_battleUpload.common = text(servers, "battle_upload");
    Servers all;
    std::map<int, ServerGroup> groups;
    each(&servers, "group", [&](const auto& element) {
        ServerGroup group;
        group.state = number(element, "state");
        // A group in state 0 is filed under 0 whatever order it gives: state 0 with order 5
        // becomes 0. The servers outside any group join the same key below.
        group.order = group.state == 0 ? 0 : number(element, "order");
        group.name = text(element, "name");
        group.servers = parseServerList(element, all);
        groups.emplace(group.order, std::move(group));
    });
    // Groups may be numbered from 1: one without servers would stand before them.
    if (const std::vector<ServerData> rest = parseServerList(servers, all); !rest.empty()) {
        // Takes the group already filed under 0, or makes one named "default", and puts the
        // servers without a group behind those it has.
        std::vector<ServerData>& first = groups.try_emplace(0, ServerGroup{0, 0, "default", {}}).first->second.servers;
        first.insert(first.end(), rest.begin(), rest.end());
    }
    renew(m_groups, groups);
    renew(m_servers, all);
    // Has to follow the renewal of m_servers, because the current server's own battle addresses
    // are looked up there.
    updateBattleUrl();
}

// Returns the direct "server" children of one element and also enters them in `all`. Called on the
// whole section it therefore finds only the servers outside the groups.
std::vector<ServerData> ServerConfig::parseServerList(const tinyxml2::XMLElement& parent, Servers& all)
{
    std::vector<ServerData> list;
    each(&parent, "server", [&](const auto& element) {
        const auto read = [](const tinyxml2::XMLElement& e, int order) {
            return ServerData{text(e, "id"),          text(e, "name"), text(e, "state"),
                              text(e, "ip"),          text(e, "port"), text(e, "battle_upload"),
                              text(e, "battle_read"), order,           {}};
        };
        ServerData server = read(element, number(element, "order"));
        // A sub-server takes its parent's order; an order of its own is not read.
        each(&element, "s_server", [&](const auto& sub) { server.subServers.push_back(read(sub, server.order)); });
        const auto* switches = element.FirstChildElement("switch");
        // giftCode keeps its initial value unless the attribute is there, while httpBattle is set
        // whenever there is a switch element.
        if (switches && switches->Attribute("giftCode")) server.giftCode = number(*switches, "giftCode");
        if (switches) server.httpBattle = number(*switches, "httpBattle");
        // The copy for `all` must be made before the move below empties `server`. If an id occurs
        // twice, `all` keeps the first.
        all.emplace(server.id, server);
        list.push_back(std::move(server));
    });
    return list;
}

void ServerConfig::getServerList(std::vector<ServerData>& list) const
{
    list.clear();
    for (const auto& [id, server] : m_servers) list.push_back(server);
}

void ServerConfig::getServerListInGroup(int order, std::vector<ServerData>& list) const
{
    const auto it = m_groups.find(order);
    // Appends to the caller's list, unlike getServerList(), which empties it first. An unknown
    // group adds nothing.
    if (it != m_groups.end()) list.insert(list.end(), it->second.servers.begin(), it->second.servers.end());
}

// `id` goes in and out: an unknown one is replaced by that of the server chosen instead. With no
// servers at all, the three texts stay as they were.
void ServerConfig::getServerInfo(std::string& id, std::string& ip, std::string& port) const
{
    if (m_servers.empty()) return;
    auto it = m_servers.find(id);
    if (it == m_servers.end()) {
        // The server that compairFunc puts first stands in for the unknown one, with its own
        // address, even if it has sub-servers.
        it = std::min_element(m_servers.begin(), m_servers.end(), [](const auto& a, const auto& b) {
            return compairFunc(a.second, b.second);
        });
        id = it->first;
        ip = it->second.ip;
        port = it->second.port;
        return;
    }
    const std::vector<ServerData>& subServers = it->second.subServers;
    // A known server with sub-servers hands out the address of one picked at random, while `id`
    // remains that of the parent.
    const ServerData& server =
        subServers.empty() ? it->second
                           : subServers[static_cast<size_t>(CalculateUtil::RandomInt(0, static_cast<int32_t>(subServers.size())))];
    ip = server.ip;
    port = server.port;
}

// Null when the configured id is not in the list. The pointer must not be kept across a reload,
// since renew() drops the entries it replaces.
const ServerData* ServerConfig::currentServer() const
{
    const auto it = m_servers.find(GameConfig::Instance()->getServerId());
    return it == m_servers.end() ? nullptr : &it->second;
}

std::string ServerConfig::getServerName() const { return currentServer() ? currentServer()->name : ""; }
int ServerConfig::getServerState() const { return currentServer() ? StringUtil::ParseInt(currentServer()->state) : 0; }
int ServerConfig::getCheck() const { return valueOr(m_versionChecks, GameConfig::Instance()->getClientVersion(), 0); }
int ServerConfig::checkHttpBattle() const { return currentServer() ? currentServer()->httpBattle : 0; }
// Without a current server the answer is 1, where the state and the HTTP battle switch answer 0.
int ServerConfig::getServerGiftCodeByVersion(const std::string&) const { return currentServer() ? currentServer()->giftCode : 1; }
fData ServerConfig::getLink() const { return valueOr(m_links, GameConfig::Instance()->getSDKFKey(), {}); }

std::string ServerConfig::checkSId(const std::string& id) const
{
    if (isListed(id)) return id;
    std::string best = id;
    std::string bestState = "0";
    for (const auto& [other, server] : m_servers) {
        const bool isLater = server.state == bestState && StringUtil::ParseInt(best) < StringUtil::ParseInt(other);
        const bool isBetter =
            server.state != bestState && (bestState == "0" || server.state == "4" || (server.state != "0" && server.state < bestState));
        // The first server is taken whatever its state, as `best` is still the unlisted id. After
        // that a server must have a better state, or the same state and a higher number. With 1
        // (state 2), 2 (state 0) and 3 (state 2), 1 is taken, 2 is passed over and 3 wins. States
        // are compared as text.
        if (best != id && !isLater && !isBetter) continue;
        best = other;
        bestState = server.state;
    }
    return best;
}

std::string ServerConfig::getLegalSId(int) const
{
    const ServerData* legal = nullptr;
    for (const auto& [id, server] : m_servers) {
        const int state = StringUtil::ParseInt(server.state);
        // Among the servers in state -1 or 4 the lowest order wins, and on a tie the one met
        // first. If none qualifies, the id is empty.
        if ((state == -1 || state == 4) && (!legal || server.order < legal->order)) legal = &server;
    }
    return legal ? legal->id : "";
}

// Shows the complaint on screen when the channel is unknown, so each call to getF() or getReport()
// can bring up a notice.
const ServerConfig::Channel* ServerConfig::findChannel(const char* complaint) const
{
    const auto it = m_channels.find(GameConfig::Instance()->getAid());
    if (it != m_channels.end()) return &it->second;
    Screens::get().showNotice(complaint, engine::Color3B(255, 255, 255));
    return nullptr;
}

std::string ServerConfig::getF() const
{
    const Channel* channel = findChannel("not find f");
    return channel ? channel->f : "";
}

std::string ServerConfig::getReport() const
{
    const Channel* channel = findChannel("not find report");
    return channel ? channel->report : "1";
}

// The server's own address comes first, then the chosen one, then the common one. With none of its
// own, "b" chosen and "c" common, "b" is used. The result is stored, so this has to run again
// after the current server or a chosen address changes.
void ServerConfig::updateBattleUrl()
{
    const auto choose = [server = currentServer()](RecordService& service, const std::string ServerData::* own) {
        const std::string& common = service.chosen.empty() ? service.common : service.chosen;
        service.inUse = server && !(server->*own).empty() ? server->*own : common;
    };
    choose(m_battleRead, &ServerData::battle_read);
    choose(m_battleUpload, &ServerData::battle_upload);
}

void ServerConfig::setBattleHttp(const std::string& type, const std::string& name, const std::string& value)
{
    // For "CLEAR", `name` holds the type whose headers are to go, and `value` is not used.
    if (type != "CLEAR") {
        m_battleHeaders[type][name] = value;
        return;
    }
    engine::log("[BATTLE_HTTP] clear : %s", name);
    m_battleHeaders.erase(name);
}

void ServerConfig::getBattleHttpForType(const std::string& type, std::unordered_map<std::string, std::string>& headers) const
{
    const auto it = m_battleHeaders.find(type);
    // Replaces all the caller's headers when the type is known, and leaves them alone otherwise.
    if (it != m_battleHeaders.end()) headers = it->second;
}

int ServerConfig::getRealCityMapSn(int sn) const
{
    // Only the player's base map can be exchanged, through the stored setting. Any other number
    // comes back unchanged.
    const bool isOwn = sn == ConstantsModel::Instance()->getConstantInt("BASE_MAP_SN", 1);
    return isOwn ? engine::settings::getInt("cityMapSn", sn) : sn;
}

const ConfNpcMap* ServerConfig::getRealCityMapConf(int sn) const { return rowOf<ConfNpcMap>(getRealCityMapSn(sn)); }

int ServerConfig::getRealBattleMapSn(int sn) const
{
    const ConfNpcMap* city = getRealCityMapConf(sn);
    // If base map 1 is set to 7 and row 7 names battle map 9, the answer is 9. Without a row 7 it
    // is 7.
    return city ? city->battleMapSn : getRealCityMapSn(sn);
}

const ConfNpcMap* ServerConfig::getRealBattleMapConf(int sn) const { return rowOf<ConfNpcMap>(getRealBattleMapSn(sn)); }

// Null means that the switch was not set, which the getters must tell apart from one set to empty
// text.
const std::string* ServerConfig::findSwitch(const std::string& key) const
{
    const auto it = m_switches.find(key);
    return it == m_switches.end() ? nullptr : &it->second;
}

bool ServerConfig::getSwitchBool(const std::string& key, bool def) const
{
    const std::string* value = findSwitch(key);
    // Only the exact text "true" counts. A switch set to "1" is false, even where the default is
    // true.
    return value ? *value == "true" : def;
}

int32_t ServerConfig::getSwitchInt(const std::string& key, int32_t def) const
{
    const std::string* value = findSwitch(key);
    // Text that does not begin with a number gives the default, just as a missing switch does.
    return value && StringUtil::BeginsWithNumber(*value) ? StringUtil::ParseInt(*value) : def;
}

float ServerConfig::getSwitchFloat(const std::string& key, float def) const
{
    const std::string* value = findSwitch(key);
    return value && StringUtil::BeginsWithNumber(*value) ? StringUtil::ParseFloat(*value) : def;
}

std::string ServerConfig::getSwitchStr(const std::string& key, const std::string& def) const
{
    const std::string* value = findSwitch(key);
    return value ? *value : def;
}

static const auto binding =
    engine::ScriptClass<ServerConfig>("varn", "varn.ServerConfig")
        .fn<&ServerConfig::Instance>("Instance")
        .fn<&ServerConfig::isLoadComplete>("isLoadComplete")
        .fn<&ServerConfig::init>("init")
        .fn<&ServerConfig::loadSetting>("loadSetting")
        .fn<&ServerConfig::loadSettingXml>("loadSettingXml")
        .fn<&ServerConfig::loadSettingNet>("loadSettingNet")
        .fn<&ServerConfig::setXmlString>("setXmlString")
        .fn<&ServerConfig::getStartUrl>("getStartUrl")
        .fn<&ServerConfig::getRegUrl>("getRegUrl")
        .fn<&ServerConfig::getUserVerifyUrl>("getUserVerifyUrl")
        .fn<&ServerConfig::getThirdRegUrl>("getThirdRegUrl")
        .fn<&ServerConfig::getUpdateAdUrl>("getUpdateAdUrl")
        .fn<&ServerConfig::getCheckServerUrl>("getCheckServerUrl")
        .fn<&ServerConfig::getCheckServerNotice>("getCheckServerNotice")
        .fn<&ServerConfig::getCheckGiftCode>("getCheckGiftCode")
        .fn<&ServerConfig::getServerCenter>("getServerCenter")
        .fn<&ServerConfig::getloginCheck>("getloginCheck")
        .fn<&ServerConfig::getGameID>("getGameID")
        .fn<&ServerConfig::getNoticeStr>("getNoticeStr")
        .fn<&ServerConfig::setNoticeStr>("setNoticeStr")
        .fn<&ServerConfig::getCurrentSid>("getCurrentSid")
        .fn<&ServerConfig::setCurrentSid>("setCurrentSid")
        .fn<&ServerConfig::getBattleReadUrl>("getBattleReadUrl")
        .fn<&ServerConfig::getBattleUploadUrl>("getBattleUploadUrl")
        .fn<&ServerConfig::setBattleReadUrl>("setBattleReadUrl")
        .fn<&ServerConfig::setBattleUploadUrl>("setBattleUploadUrl")
        .fn<&ServerConfig::updateBattleUrl>("updateBattleUrl")
        .fn<&ServerConfig::getServerCount>("getServerCount")
        .fn<&ServerConfig::getServerUrlByVersion>("getServerUrlByVersion")
        .fn<&ServerConfig::getServerNoticeByVersion>("getServerNoticeByVersion")
        .fn<&ServerConfig::getServerName>("getServerName")
        .fn<&ServerConfig::getServerState>("getServerState")
        .fn<&ServerConfig::checkSId>("checkSId")
        .fn<&ServerConfig::getLegalSId>("getLegalSId")
        .fn<&ServerConfig::getCheck>("getCheck")
        .fn<&ServerConfig::checkHttpBattle>("checkHttpBattle")
        .fn<&ServerConfig::getServerGiftCodeByVersion>("getServerGiftCodeByVersion")
        .fn<&ServerConfig::getF>("getF")
        .fn<&ServerConfig::getReport>("getReport")
        .fn<[](const ServerConfig& self) -> engine::ScriptValue {
            // Scripts get the link as a dictionary of copied texts, so a later reload does not
            // change what they hold.
            const fData link = self.getLink();
            return engine::ScriptDict{
                {"f", link.f}, {"link", link.link}, {"update", link.update}, {"min", link.min}, {"max", link.max}, {"note", link.note}};
        }>("getLink")
        .fn<&ServerConfig::setBattleHttp>("setBattleHttp")
        .fn<&ServerConfig::getRealCityMapSn>("getRealCityMapSn")
        .fn<&ServerConfig::getRealBattleMapSn>("getRealBattleMapSn")
        .fn<&ServerConfig::setSwitch>("setSwitch")
        .fn<&ServerConfig::getSwitchBool>("getSwitchBool")
        .fn<&ServerConfig::getSwitchInt>("getSwitchInt")
        .fn<&ServerConfig::getSwitchFloat>("getSwitchFloat")
        .fn<&ServerConfig::getSwitchStr>("getSwitchStr");

} // namespace varn
