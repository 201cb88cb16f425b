/*
 * Holds what the server has told about the player's league and other leagues, as records keyed by
 * id, and answers the screens' questions about them. The save methods replace the held records,
 * and most then dispatch an event, so listeners read the new state through the getters. A change
 * to the calls for help ends in callsChanged, which counts anew before it tells anyone; process
 * removes calls that have run out. The checks for the battle map keep nothing here: they combine
 * the player's league id and role with the battle state held by GuildWarModel.
 */
#include "game/model/GuildModel.h"

#include "game/core/layer/Screens.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/GuildWarModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"

#include <league.pb.h>
#include <league_battle.pb.h>
#include <shared.pb.h>

#include <algorithm>

namespace varn {

namespace {

constexpr GuildJob kHead = 1, kLastManager = 3;

const msg::DHuman& player() { return PlayerModel::Instance()->getHuman(); }
// Below 0 there is no league battle, above 0 it runs.
int32_t battleState() { return GuildWarModel::Instance()->getBattleState(); }

bool isAnswered(const msg::DLeagueEvent& event)
{
    const auto& helpers = event.helppersonid();
    return std::find(helpers.begin(), helpers.end(), player().id()) != helpers.end();
}

// The own league's first, then the newest.
bool comesBefore(const std::shared_ptr<msg::DLeagueAdvetisement>& a, const std::shared_ptr<msg::DLeagueAdvetisement>& b)
{
    // The own league wins over any age; otherwise the larger createtime comes first. With the own
    // league at 50 and others at 90 and 70, the order is 50, 90, 70. Two equal times give false
    // both ways, as a sort needs.
    const int64_t own = player().unionid();
    const bool ownA = a->league().id() == own, ownB = b->league().id() == own;
    return ownA != ownB ? ownA : a->createtime() > b->createtime();
}

} // namespace

// The message is copied, so a call outlives the packet it came in. Both timers start from the
// remaining times at this moment.
HelpCall::HelpCall(const msg::DLeagueEvent& message)
    : event(std::make_shared<msg::DLeagueEvent>(message)), time(message.remaintime()), work(message.buildingremaintime())
{}

GuildModel::GuildModel() { ProcessManager::add(this); }
GuildModel::~GuildModel() = default;

// Nobody else tells when a call ends.
void GuildModel::process(float)
{
    // Whichever timer reaches 0 first ends the call. The event goes out only if something was
    // erased, not on each tick.
    const auto isOver = [](const auto& entry) { return entry.second.time.left() == 0 || entry.second.work.left() == 0; };
    if (std::erase_if(m_calls, isOver) > 0) callsChanged();
}

// ---- The own league

void GuildModel::saveMyGuildInfo(const msg::DLeague* league)
{
    // Null means that there is no league: getMyGuildInfo then returns null and
    // getGuildMaxMemberNum 0. Members, messages and calls are left as they are; forgetCalls clears
    // the last of these.
    if (league) keep(m_league, *league);
    else m_league.reset();
    ResponderManager::dispatch(Event::OwnLeagueChanged);
}

void GuildModel::saveGuildMembers(const RecordList<msg::DLeagueMember>& members)
{
    replaceAll(m_members, members, &msg::DLeagueMember::id, Keep::Last);
}

int32_t GuildModel::getGuildfuPostNum(GuildJob role) const
{
    // Counted on demand, because handlers change roles in place through getGuildMembers and a
    // stored number would go stale.
    return static_cast<int32_t>(
        std::count_if(m_members.begin(), m_members.end(), [&](const auto& entry) { return entry.second->role() == role; }));
}

int32_t GuildModel::getGuildMaxMemberNum() const { return m_league ? m_league->membertotalamount() : 0; }

void GuildModel::saveMsgInfos(const RecordList<msg::DLeagueMessage>& messages)
{
    replaceAll(m_messages, messages, &msg::DLeagueMessage::id, Keep::Last);
    // An empty list sets no mark and sends no event. A mark from before does not show either,
    // since hasNotice also wants messages.
    if (messages.empty()) return;
    saveNotice(true);
    // Needed besides the event in saveNotice, which stays silent for a player without office or
    // when the mark is already set.
    ResponderManager::dispatch(Event::LeagueMessagesChanged);
}

void GuildModel::saveNotice(bool unread)
{
    // Who has lost his office can still be rid of the mark.
    if ((unread && !checkJob(kLastManager)) || m_notice == unread) return;
    m_notice = unread;
    ResponderManager::dispatch(Event::LeagueMessagesChanged);
}

// The office is asked again here, as the role can change after the mark was set.
bool GuildModel::hasNotice() const { return m_notice && !m_messages.empty() && checkJob(kLastManager); }
// A smaller number is a higher office, and a role below 1 is none. checkJob(3) holds for roles 1,
// 2 and 3, but not for 0 or 4.
bool GuildModel::checkJob(GuildJob job) const { return player().unionrole() >= kHead && player().unionrole() <= job; }

// ---- Signing in

void GuildModel::saveSign(const msg::DLeagueSign& sign)
{
    keep(m_sign, sign);
    // The rewards get a list of their own, which callers can change through getSignRewards without
    // touching the record.
    m_signRewards.assign(sign.signrewardrecord().begin(), sign.signrewardrecord().end());
}

void GuildModel::saveSignData(const msg::SCInitLeagueInfo& message) { saveSign(message.sign()); }

void GuildModel::saveSignData(const msg::SCGetLeagueSign& message)
{
    saveSign(message.sign());
    ResponderManager::dispatch(Event::LeagueSignReceived);
}

// ---- Other leagues

void GuildModel::saveGuildList(const RecordList<msg::DLeague>& leagues)
{
    replaceAll(m_searched, leagues, &msg::DLeague::id, Keep::Last);
    // Only the notice depends on an empty result; the event follows in both cases, so that a list
    // on screen can be emptied too.
    if (m_searched.empty()) Screens::get().showNotice(LangManager::Instance()->getStr("not_search_guild"), engine::Color3B(255, 255, 255));
    ResponderManager::dispatch(Event::LeagueListChanged);
}

GuildModel::Leagues GuildModel::getGuildList() const
{
    Leagues list;
    for (const auto& [id, league] : m_searched) list.push_back(league);
    return list;
}

void GuildModel::saveGuildListPush(const msg::SCPushLeague& message)
{
    // Keyed by the league and not by the advertisement, so that a league id finds its
    // advertisement here, in getMyGuildRecommoned and in getGuildListPush.
    const auto leagueOf = [](const msg::DLeagueAdvetisement& advertisement) { return advertisement.league().id(); };
    replaceAll(m_pushed, message.leagueinfo(), &msg::DLeague::id, Keep::Last);
    replaceAll(m_advertisements, message.advertises(), leagueOf, Keep::Last);
    // The loop below only sets times. Without clearing, a league that is no longer advertised
    // would keep its old one.
    m_advertisedTimes.clear();
    m_searched.clear();
    for (const auto& [league, advertisement] : m_advertisements) m_advertisedTimes[league] = RunningTime(advertisement->remaintime());
    ResponderManager::dispatch(Event::LeagueListChanged);
}

GuildModel::Leagues GuildModel::getGuildListPush()
{
    std::vector<std::shared_ptr<msg::DLeagueAdvetisement>> advertised;
    for (const auto& [id, advertisement] : m_advertisements) advertised.push_back(advertisement);
    std::stable_sort(advertised.begin(), advertised.end(), comesBefore);

    Leagues list;
    // The pointer aims at the league inside the advertisement but shares ownership of the whole
    // advertisement. The league thus stays valid for the caller after the next push replaces
    // m_advertisements.
    for (const auto& advertisement : advertised) list.emplace_back(advertisement, &advertisement->league());
    // A league that is both pushed and advertised appears once, in its advertised place.
    for (const auto& [id, league] : m_pushed)
        if (!m_advertisements.contains(id)) list.push_back(league);
    // Reading has a side effect: getGuildList is empty from here until the next search is saved.
    m_searched.clear();
    return list;
}

const msg::DLeagueAdvetisement* GuildModel::getMyGuildRecommoned() const { return recordOf(m_advertisements, player().unionid()); }

int64_t GuildModel::getMyGuildRecommonedTime() const
{
    const auto time = m_advertisedTimes.find(player().unionid());
    return time == m_advertisedTimes.end() ? 0 : time->second.shown();
}

// ---- Calls for help

void GuildModel::saveEventCDs(const msg::SCGetLeagueEvent& message)
{
    // Remembered before clearing, so that a list that becomes empty is still announced, while
    // empty to empty stays silent.
    const bool hadCalls = !m_calls.empty();
    m_calls.clear();
    for (const msg::DLeagueEvent& event : message.events())
        if (!isAnswered(event)) m_calls.try_emplace(event.id(), event);
    m_HelpRemainAmount = message.remainamount();
    if (hadCalls || !m_calls.empty()) callsChanged();
}

void GuildModel::updateEventCD(const msg::SCLeagueEventInfoChange& message)
{
    // Order matters: an id in both add and del ends up gone. A call already held is not
    // overwritten by add, only by mod, which ignores unknown ids and restarts both timers.
    for (const msg::DLeagueEvent& event : message.add()) m_calls.try_emplace(event.id(), event);
    for (const int64_t id : message.del()) m_calls.erase(id);
    for (const msg::DLeagueEvent& event : message.mod())
        if (const auto held = m_calls.find(event.id()); held != m_calls.end()) held->second = HelpCall(event);
    callsChanged();
}

void GuildModel::delEventCDData(int64_t id)
{
    if (m_calls.erase(id)) callsChanged();
}

void GuildModel::forgetCalls()
{
    // The exchange empties m_calls before callsChanged counts, so listeners find a count of 0.
    if (!std::exchange(m_calls, {}).empty()) callsChanged();
}

std::vector<HelpCall> GuildModel::getEventCDData() const
{
    std::vector<HelpCall> list;
    for (const auto& [id, call] : m_calls) list.push_back(call);
    return list;
}

void GuildModel::callsChanged()
{
    // The player's own calls are held but not counted. Of three calls, one his own and one already
    // answered, the count is 1. It is set before the event, as listeners ask for it.
    m_helpable = static_cast<int32_t>(std::ranges::count_if(m_calls, [](const auto& entry) {
        const msg::DLeagueEvent& event = *entry.second.event;
        return event.humanid() != player().id() && !isAnswered(event);
    }));
    ResponderManager::dispatch(Event::LeagueHelpChanged);
}

void GuildModel::setWorshipTimes(const msg::SCLeagueMemberOnlineUpdate& message)
{
    // The update can concern another member, whose count must not replace the player's.
    if (message.id() == player().id()) m_worshipTimes = message.worshipleftcount();
}

// ---- The league-battle map

bool GuildModel::checkFriend(Member member) const { return member && member->leagueid() == player().unionid(); }
bool GuildModel::checkSelf(Member member) const { return member && member->id() == player().id(); }
// Without a battle anyone may be written to; from state 0 on, only managers may write, and only to
// their own league.
bool GuildModel::checkMail(Member member) const { return battleState() < 0 || (checkFriend(member) && checkJob(kLastManager)); }
bool GuildModel::checkTagEdit(Member member) const { return battleState() >= 0 && checkEnemy(member) && checkJob(kLastManager); }
// State 0 allows marking but not attacking. The null test is needed, because checkEnemy is true
// for null.
bool GuildModel::checkAttack(Member member) const { return member && battleState() > 0 && checkEnemy(member) && !checkBeAttacked(member); }

bool GuildModel::checkHead(Member member) const
{
    // checkFriend comes first, as it turns away null before the role is read.
    return checkFriend(member) && (checkJob(kLastManager) || battleState() < 0) && member->role() == kHead;
}

// A shield hides who stands there; only managers see their own under it.
bool GuildModel::checkWhiteBox(Member member) const
{
    if (!member) return false;
    return !member->isshield() || (checkFriend(member) && checkJob(kLastManager));
}

bool GuildModel::checkCheck(Member member) const
{
    // checkSelf lets a member without office look at himself under his own shield.
    return battleState() < 0 || checkSelf(member) || checkWhiteBox(member) || (checkFriend(member) && checkJob(kLastManager));
}

bool GuildModel::checkBeAttacked(Member member) const { return member && member->iswereattacked(); }
bool GuildModel::checkEnemyTag(Member member) const { return member && battleState() >= 0 && checkEnemy(member) && member->hasmark(); }

} // namespace varn
