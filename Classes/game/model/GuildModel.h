// The player's league: its record, members, messages and calls for help; other leagues that were found or are
// recommended; and what the player may do with a member on the league-battle map.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/event/RunningTime.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <league.fwd.h>
#include <league_battle.fwd.h>
#include <shared.fwd.h>

#include <string>

namespace varn {

// A call for help: faster building or research. It ends with its own time, or with the work.
struct HelpCall {
    HelpCall() = default;
    explicit HelpCall(const msg::DLeagueEvent& message);

    std::shared_ptr<const msg::DLeagueEvent> event;
    RunningTime time, work;
};

class GuildModel : public Singleton<GuildModel>, public IProcess {
public:
    using Leagues = std::vector<std::shared_ptr<const msg::DLeague>>;
    using Member = const msg::DLeagueBattleMember*;

    GuildModel();
    ~GuildModel() override;
    // League data stay until the next messages replace them.
    void reset() {}
    void doQuit() {}
    void process(float dt) override;

    // ---- The own league. Handlers change the records in place.
    void saveMyGuildInfo(const msg::DLeague* league);
    msg::DLeague* getMyGuildInfo() const { return m_league.get(); }
    void saveGuildMembers(const RecordList<msg::DLeagueMember>& members);
    RecordMap<int64_t, msg::DLeagueMember>& getGuildMembers() { return m_members; }
    msg::DLeagueMember* getGuildMemberById(int64_t id) const { return recordOf(m_members, id); }
    void removeMember(int64_t id) { m_members.erase(id); }
    int32_t getGuildfuPostNum(GuildJob role) const;
    int32_t getGuildMaxMemberNum() const;
    void saveMsgInfos(const RecordList<msg::DLeagueMessage>& messages);
    RecordMap<int64_t, msg::DLeagueMessage>& getMsgInfos() { return m_messages; }
    // Messages that a manager of the league has not looked at.
    void saveNotice(bool unread);
    bool hasNotice() const;
    bool checkJob(GuildJob job) const;

    // ---- Signing in
    void saveSignData(const msg::SCInitLeagueInfo& message);
    void saveSignData(const msg::SCGetLeagueSign& message);
    msg::DLeagueSign* getSignData() const { return m_sign.get(); }
    std::vector<int32_t>& getSignRewards() { return m_signRewards; }

    // ---- Other leagues
    void saveGuildList(const RecordList<msg::DLeague>& leagues);
    Leagues getGuildList() const;
    void saveGuildListPush(const msg::SCPushLeague& message);
    // Advertised ones first, of them the own league and then the newest. Forgets what a search has found.
    Leagues getGuildListPush();
    const msg::DLeagueAdvetisement* getAdvertisement(int64_t leagueId) const { return recordOf(m_advertisements, leagueId); }
    const msg::DLeagueAdvetisement* getMyGuildRecommoned() const;
    int64_t getMyGuildRecommonedTime() const;

    // ---- Calls for help
    void saveEventCDs(const msg::SCGetLeagueEvent& message);
    void updateEventCD(const msg::SCLeagueEventInfoChange& message);
    void delEventCDData(int64_t id);
    // They end with the league that they belong to; how often the player may still help does not.
    void forgetCalls();
    std::vector<HelpCall> getEventCDData() const;
    // Those of others that the player has not answered.
    int32_t getHelpableCount() const { return m_helpable; }
    bool hasHelpable() const { return m_helpable > 0; }
    PROPERTY(int32_t, HelpRemainAmount, 0)

    void setWorshipTimes(int32_t times) { m_worshipTimes = times; }
    void setWorshipTimes(const msg::SCLeagueMemberOnlineUpdate& message);
    int32_t getWorshipTimes() const { return m_worshipTimes; }
    PROPERTY(int32_t, OnlineCount, 0)
    PROPERTY(int32_t, MemberCount, 0)
    // Picked for a new or edited league.
    PROPERTY(std::string, SelectedFlagIcon, {})

    // ---- The league-battle map. Null is nobody's friend.
    bool checkFriend(Member member) const;
    bool checkEnemy(Member member) const { return !checkFriend(member); }
    bool checkSelf(Member member) const;
    bool checkMail(Member member) const;
    bool checkTagEdit(Member member) const;
    bool checkAttack(Member member) const;
    bool checkHead(Member member) const;
    bool checkWhiteBox(Member member) const;
    bool checkBlackBox(Member member) const { return !checkWhiteBox(member); }
    bool checkCheck(Member member) const;
    bool checkBeAttacked(Member member) const;
    bool checkEnemyTag(Member member) const;

private:
    void saveSign(const msg::DLeagueSign& sign);
    void callsChanged();

    std::shared_ptr<msg::DLeague> m_league;
    std::shared_ptr<msg::DLeagueSign> m_sign;
    std::vector<int32_t> m_signRewards;
    RecordMap<int64_t, msg::DLeague> m_searched;
    RecordMap<int64_t, msg::DLeague> m_pushed;
    RecordMap<int64_t, msg::DLeagueMember> m_members;
    RecordMap<int64_t, msg::DLeagueMessage> m_messages;
    std::map<int64_t, HelpCall> m_calls;
    RecordMap<int64_t, msg::DLeagueAdvetisement> m_advertisements;
    std::map<int64_t, RunningTime> m_advertisedTimes; // by league
    int32_t m_helpable = 0;
    int32_t m_worshipTimes = 0;
    bool m_notice = false;
};

} // namespace varn
