/*
 * Keeps the chat lines and the presents of the player. RecvMsg turns a message into a numbered
 * line in a bounded queue. noteSeen marks how far a channel has been read, by number in memory and
 * by date in the settings store, and isNewOn holds each line against both marks. recallSeen has to
 * run once the player's id is known, since the stored dates are kept per player. Presents lie in a
 * map by id; savePresentInfo fills it anew, updatePresentInfo changes it, and both recount before
 * they dispatch.
 */
#include "game/model/ChatModel.h"

#include "engine/base/Log.h"
#include "engine/files/Settings.h"
#include "engine/script/Binder.h"
#include "game/config/ConstantsModel.h"
#include "game/core/layer/Screens.h"
#include "game/core/base/JsonField.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/requests/InformCSHelper.h"

#include <chat.pb.h>
#include <gifts.pb.h>
#include <shared.pb.h>

#include <algorithm>
#include <utility>

namespace engine {

using varn::ChatData;
using varn::ChatJsonData;

// The quoted names are what scripts use to reach the fields, so renaming one breaks the scripts
// that read it. ChatData below has a field of this type.
template <>
struct ScriptType<ChatJsonData>
    : ScriptRecord<ChatJsonData, ScriptField<"isWin", &ChatJsonData::isWin>, ScriptField<"battleClass", &ChatJsonData::battleClass>,
                   ScriptField<"battleType", &ChatJsonData::battleType>, ScriptField<"words", &ChatJsonData::words>,
                   ScriptField<"opposite", &ChatJsonData::opposite>, ScriptField<"battleId", &ChatJsonData::battleId>,
                   ScriptField<"battleLand", &ChatJsonData::battleLand>> {};

// `number` is not passed on: it is the model's own count and has no meaning for scripts.
template <>
struct ScriptType<ChatData>
    : ScriptRecord<ChatData, ScriptField<"channel", &ChatData::channel>, ScriptField<"content", &ChatData::content>,
                   ScriptField<"sendHumanName", &ChatData::sendHumanName>, ScriptField<"sendHumanId", &ChatData::sendHumanId>,
                   ScriptField<"receiveHumanName", &ChatData::receiveHumanName>, ScriptField<"receiveHumanId", &ChatData::receiveHumanId>,
                   ScriptField<"sendHumanVipLevel", &ChatData::sendHumanVipLevel>,
                   ScriptField<"sendHumanImageId", &ChatData::sendHumanImageId>, ScriptField<"sendHumanLevel", &ChatData::sendHumanLevel>,
                   ScriptField<"sendHumanLocaleType", &ChatData::sendHumanLocaleType>, ScriptField<"unionName", &ChatData::unionName>,
                   ScriptField<"unionRole", &ChatData::unionRole>, ScriptField<"unionId", &ChatData::unionId>,
                   ScriptField<"date", &ChatData::date>, ScriptField<"jsonContent", &ChatData::jsonContent>,
                   ScriptField<"jsonData", &ChatData::jsonData>> {};

} // namespace engine

namespace varn {

namespace {

// With this much left, in milliseconds, a present has run out.
constexpr int64_t kRunOut = 1000;

// `number` and jsonData keep their defaults here; RecvMsg fills them in afterwards.
ChatData lineOf(const msg::SCInformMsg& message)
{
    ChatData line;
    line.channel = message.channel();
    line.content = message.content();
    line.sendHumanName = message.sendhumanname();
    line.sendHumanId = message.sendhumanid();
    line.receiveHumanName = message.receivehumanname();
    line.receiveHumanId = message.receivehumanid();
    line.sendHumanVipLevel = message.sendhumanviplevel();
    line.sendHumanImageId = message.sendhumanimageid();
    line.sendHumanLevel = message.sendhumanlevel();
    line.sendHumanLocaleType = message.sendhumanlocaletype();
    line.unionName = message.unionname();
    line.unionRole = message.unionrole();
    line.unionId = message.unionid();
    line.date = message.date();
    line.jsonContent = message.jsoncontent();
    return line;
}

// None stands for all channels together: a league line is on League and on None, but not on
// Private.
bool isOn(const ChatData& line, int32_t channel) { return channel == ChatData::None || line.channel == channel; }

// Player 42 and the private channel give "chat_seen_42_2"; the mark for all channels ends in
// "_-1".
std::string seenKey(int32_t channel) { return engine::format("chat_seen_%lld_%d", PlayerModel::Instance()->getHuman().id(), channel); }
int64_t newestSeen(int32_t channel) { return StringUtil::ParseI64(engine::settings::getText(seenKey(channel))); }

} // namespace

// The remaining times are taken over at construction, so build this when the message arrives.
// Copies share one present.
GiveGiftData::GiveGiftData(const msg::DPresent& present)
    : freeTime(present.expireremaintime()), lateTime(present.deleteremaintime()), m_present(std::make_shared<msg::DPresent>(present))
{}

ChatModel::ChatModel() = default;
ChatModel::~ChatModel() = default;

// m_received and m_seen stay. The numbers go on rising, so a mark left by the earlier player
// cannot hide a later line by its number.
void ChatModel::forgetPlayer()
{
    m_msgs.clear();
    m_presents.clear();
    m_presentHumans.clear();
    m_HasNewPresent = false;
    m_HasNewPresentNum = 0;
}

// ---- Lines

void ChatModel::SendMsg(int32_t channel, const std::string& content, int64_t targetKey, const std::string& name)
{
    // None is negative and serves only to ask about all channels; nothing can be sent to it.
    if (channel < 0) return;
    if (name == PlayerModel::Instance()->getHuman().name()) {
        Screens::get().showNotice(LangManager::Instance()->getStr("cant_send_message_to_self"), engine::Color3B(255, 255, 255));
        return;
    }
    InformCSHelper::CSInformChat(channel, content, targetKey, name);
}

void ChatModel::recallSeen()
{
    // These are the channels that the getHasNew methods ask about. Only the date is set, the
    // number stays as it is.
    for (const int32_t channel : {ChatData::None, ChatData::Private, ChatData::League}) m_seen[channel].date = newestSeen(channel);
}

void ChatModel::ReqMsgs()
{
    InformCSHelper::CSInformAllBuff();
    InformCSHelper::CSInformLeagueAllBuff();
}

bool ChatModel::RecvMsg(const msg::SCInformMsg& message)
{
    ChatData line = lineOf(message);
    // Decoded before the queue is touched, so an unreadable share neither pushes out an older line
    // nor uses up a number.
    if (line.jsonContent && !decoContent(line.content, line.jsonData)) return false;
    const int32_t most = ConstantsModel::Instance()->getConstantInt("CHAT_MSG_MAX_NUM", 200);
    if (!m_msgs.empty() && static_cast<int64_t>(m_msgs.size()) >= most) m_msgs.pop_front();
    // Counting starts at 1, so the default mark of 0 lies before every line.
    line.number = ++m_received;
    m_msgs.push_back(std::move(line));
    return true;
}

bool ChatModel::holds(const msg::SCInformMsg& message) const
{
    // Numbers are given on arrival and cannot show a repeat, so the server's own fields are
    // compared. Equal lines with the same date count as one.
    return std::ranges::any_of(m_msgs, [&](const ChatData& line) {
        return line.date == message.date() && line.channel == message.channel() && line.sendHumanId == message.sendhumanid() &&
               line.content == message.content();
    });
}

bool ChatModel::dropLinesOfOtherLeagues()
{
    // The player's record must already hold the new league when this runs.
    const int64_t own = PlayerModel::Instance()->getHuman().unionid();
    return std::erase_if(m_msgs, [own](const ChatData& line) { return line.channel == ChatData::League && line.unionId != own; }) > 0;
}

void ChatModel::noteSeen(int32_t channel)
{
    // The latest number on any channel will do, since whatever comes later has a higher one.
    m_seen[channel].number = m_received;
    int64_t newest = 0;
    for (const ChatData& line : m_msgs)
        if (isOn(line, channel)) newest = std::max(newest, line.date);
    // Written only when the newest date has moved on. Showing the same lines again costs no flush,
    // and the stored mark does not go back.
    if (newest <= newestSeen(channel)) return;
    engine::settings::setText(seenKey(channel), std::to_string(newest));
    engine::settings::flush();
}

// A server may send lines without a date.
bool ChatModel::isNewOn(int32_t channel) const
{
    const auto known = m_seen.find(channel);
    const Seen seen = known == m_seen.end() ? Seen() : known->second;
    return std::ranges::any_of(m_msgs, [&](const ChatData& line) {
        // Both marks must be passed. With a stored date of 500 and number 0, a line dated 400 is
        // old, one dated 600 is new, and one without a date is judged by its number alone. After
        // noteSeen at number 7, lines up to 7 are old whatever their date.
        return isOn(line, channel) && line.number > seen.number && (line.date == 0 || line.date > seen.date);
    });
}

bool ChatModel::decoContent(const std::string& text, ChatJsonData& out)
{
    const rapidjson::Document json = parseJson(text);
    // Valid JSON that is no object, such as [1], fails here as well; the code logged is then 0.
    if (!json.IsObject()) {
        engine::log("[ChatModel::decoContent] ERROR!!!! CODE = %d", json.GetParseError());
        return false;
    }
    readField(json, "isWin", out.isWin);
    readField(json, "battleClass", out.battleClass);
    readField(json, "battleType", out.battleType);
    readField(json, "words", out.words);
    readField(json, "opposite", out.opposite);
    readField(json, "battleId", out.battleId);
    readField(json, "battleLand", out.battleLand);
    return true;
}

// The sort is stable, so lines of the same date, or without one, keep the order in which they
// came. The front is then the line with the lowest date, which RecvMsg drops first.
void ChatModel::sortMsgVec() { std::stable_sort(m_msgs.begin(), m_msgs.end(), compairFunc); }

std::string ChatModel::getChatContent(bool json, const std::string& content, int32_t flag, const ChatJsonData& data)
{
    // The translated text needs both a JSON line and a flag other than 0: battleLand 2 then looks
    // up "chat_share_2".
    return json && flag != 0 ? LangManager::Instance()->getStr(engine::format("chat_share_%d", data.battleLand)) : content;
}

// ---- Presents

void ChatModel::countPresents()
{
    // Counts the presents that are still free at this moment: 1001 milliseconds left count, 1000
    // do not.
    m_HasNewPresentNum =
        static_cast<int32_t>(std::ranges::count_if(m_presents, [](const auto& entry) { return entry.second.freeTime.left() > kRunOut; }));
}

void ChatModel::savePresentInfo(const msg::SCPresentInfo& message)
{
    // The old map is moved aside to tell which ids are new, while m_presents is filled from
    // nothing; presents that the message lacks are gone. The mark is only raised here, never
    // lowered.
    const auto known = std::exchange(m_presents, {});
    for (const msg::DPresent& present : message.presents()) {
        m_presents.insert_or_assign(present.id(), GiveGiftData(present));
        m_HasNewPresent |= !known.contains(present.id());
    }
    countPresents();
    ResponderManager::dispatch(Event::PresentsReceived);
}

void ChatModel::updatePresentInfo(const msg::SCPresentInfoChange& change)
{
    for (const msg::DPresent& present : change.add()) {
        // A present that is already held stays untouched, unlike under `mod`, which replaces it
        // along with its times.
        m_presents.try_emplace(present.id(), present);
        m_HasNewPresent = true;
    }
    // The order decides when an id occurs twice: added and deleted ends up gone, deleted and
    // modified ends up held.
    for (const int64_t id : change.del()) m_presents.erase(id);
    for (const msg::DPresent& present : change.mod()) m_presents.insert_or_assign(present.id(), GiveGiftData(present));
    countPresents();
    ResponderManager::dispatch(Event::PresentsChanged);
}

void ChatModel::deleteInfo(int64_t id)
{
    m_presents.erase(id);
    ResponderManager::dispatch(Event::PresentsChanged);
}

std::vector<GiveGiftData> ChatModel::getPresentInfo() const
{
    // The copies share ownership of their messages, so the list stays usable after a present is
    // erased from the map.
    std::vector<GiveGiftData> list;
    for (const auto& [id, present] : m_presents) list.push_back(present);
    return list;
}

void ChatModel::savePresentHunmanList(const msg::SCGetPresentHumanList& list)
{
    m_presentHumans.clear();
    for (const msg::DHuman& human : list.humans()) m_presentHumans.push_back(std::make_shared<msg::DHuman>(human));
    ResponderManager::dispatch(Event::PresentReceiversChanged);
}

std::vector<const msg::DHuman*> ChatModel::getPresentHunmanList() const
{
    // These pointers hold only until the next savePresentHunmanList or forgetPlayer, which free
    // the records.
    std::vector<const msg::DHuman*> humans;
    for (const auto& human : m_presentHumans) humans.push_back(human.get());
    return humans;
}

// getMsgs copies the queue into a vector, so a list that a script holds does not change as lines
// come and go.
static const auto binding =
    engine::ScriptClass<ChatModel>("varnmodel", "varn.ChatModel")
        .constructor()
        .fn<&ChatModel::Instance>("Instance")
        .fn<&ChatModel::ReqMsgs>("ReqMsgs")
        .fn<[](ChatModel& self) { return std::vector<ChatData>(self.getMsgs().begin(), self.getMsgs().end()); }>("getMsgs")
        .fn<&ChatModel::getHasNew>("getHasNew")
        .fn<&ChatModel::getHasNewLeague>("getHasNewLeague")
        .fn<&ChatModel::getHasNewPrivate>("getHasNewPrivate")
        .fn<&ChatModel::getHasNewPresent>("getHasNewPresent")
        .fn<&ChatModel::getHasNewPresentNum>("getHasNewPresentNum");

} // namespace varn
