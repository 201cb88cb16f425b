// The chat lines that have come in, and the presents of league members.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/RunningTime.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <chat.fwd.h>
#include <gifts.fwd.h>
#include <shared.fwd.h>

#include <deque>
#include <string>

namespace varn {

// A battle that somebody shares in the chat.
struct ChatJsonData {
    int32_t isWin = 0;
    int32_t battleClass = 1;
    int32_t battleType = 1;
    std::string words;
    std::string opposite;
    int64_t battleId = 0;
    int32_t battleLand = 1;
};

struct ChatData {
    enum Channel : int32_t { None = -1, World = 1, Private = 2, League = 8, LeagueHelp = 16 };

    int64_t number = 0; // as the lines came in: what tells two equal ones apart
    int32_t channel = 0;
    std::string content;
    std::string sendHumanName;
    int64_t sendHumanId = 0; // on the league channel a row of ConfUnionMessage
    std::string receiveHumanName;
    int64_t receiveHumanId = 0;
    int32_t sendHumanVipLevel = 0;
    int64_t sendHumanImageId = 0;
    int32_t sendHumanLevel = 0;
    std::string sendHumanLocaleType;
    std::string unionName;
    int32_t unionRole = 0;
    int64_t unionId = 0;
    int64_t date = 0;
    bool jsonContent = false;
    ChatJsonData jsonData;
};

// A present: free to take for a while, then at a price until it is gone.
class GiveGiftData {
public:
    GiveGiftData() = default;
    explicit GiveGiftData(const msg::DPresent& present);
    const msg::DPresent* getData() const { return m_present.get(); }

    RunningTime freeTime, lateTime;

private:
    std::shared_ptr<const msg::DPresent> m_present;
};

class ChatModel : public Singleton<ChatModel> {
public:
    ChatModel();
    ~ChatModel() override;
    // Nothing of one player is left for the next one on this device.
    void forgetPlayer();
    // What a player has read before he came. Who he is must be known.
    void recallSeen();

    // ---- Lines
    void SendMsg(int32_t channel, const std::string& content, int64_t targetKey, const std::string& name);
    void ReqMsgs();
    // The oldest line goes when there are too many. A shared battle that cannot be read is dropped: false.
    bool RecvMsg(const msg::SCInformMsg& message);
    // A backlog repeats what came before the line was cut.
    bool holds(const msg::SCInformMsg& message) const;
    // The player has changed his league. Whether any have gone.
    bool dropLinesOfOtherLeagues();
    static bool decoContent(const std::string& text, ChatJsonData& out);
    void sortMsgVec();
    static bool compairFunc(const ChatData& a, const ChatData& b) { return a.date < b.date; }
    const std::deque<ChatData>& getMsgs() const { return m_msgs; }
    // Whether there are new ones. The chat panels note what they have shown, of one channel or at all; the next start knows it.
    bool getHasNew() const { return isNewOn(ChatData::None); }
    bool getHasNewLeague() const { return isNewOn(ChatData::League); }
    bool getHasNewPrivate() const { return isNewOn(ChatData::Private); }
    void noteSeen(int32_t channel = ChatData::None);
    static std::string getChatContent(bool json, const std::string& content, int32_t flag, const ChatJsonData& data);

    // ---- Presents
    void savePresentInfo(const msg::SCPresentInfo& message);
    void updatePresentInfo(const msg::SCPresentInfoChange& change);
    void deleteInfo(int64_t id);
    std::vector<GiveGiftData> getPresentInfo() const;
    void savePresentHunmanList(const msg::SCGetPresentHumanList& list);
    std::vector<const msg::DHuman*> getPresentHunmanList() const;

    // The mark of a new one; the chat window clears it.
    PROPERTY(bool, HasNewPresent, false)
    PROPERTY(int32_t, HasNewPresentNum, 0)

private:
    struct Seen {
        int64_t number = 0; // of the last line then
        int64_t date = 0;   // of the newest line that was seen before this login
    };
    bool isNewOn(int32_t channel) const;
    void countPresents();

    std::deque<ChatData> m_msgs; // oldest first
    int64_t m_received = 0;
    std::map<int32_t, Seen> m_seen; // by channel
    std::map<int64_t, GiveGiftData> m_presents;
    std::vector<std::shared_ptr<msg::DHuman>> m_presentHumans;
};

} // namespace varn
