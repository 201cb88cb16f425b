/*
 * Keeps the state of league battles, the two maps of members and the world craft, as the server
 * reports them. A full message builds the battle with saveLeagueBattle; the later updates change
 * it in place and are dropped while m_battle is null. Both battle messages hand their state to
 * saveBattleState, whose value GuildModel reads to decide what the player may do. Maps go through
 * one shared routine for the own and the other league. Most changes end with an event, sent after
 * the data are in place.
 */
#include "game/model/GuildWarModel.h"

#include "game/config/ModuleId.h"
#include "game/core/layer/Screens.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"

#include <league_battle.pb.h>

namespace varn {

namespace {

// Has to stay below 0, which GuildModel takes as no battle, and equal to the initial value of
// m_state in the header.
constexpr int32_t kNoBattle = -1;

void fill(std::shared_ptr<GuildBattle>& held, const msg::DLeagueBattle& league)
{
    // An existing side is refilled and not replaced, so a pointer from getAttacker or getDefender
    // stays valid over a new message.
    if (!held) held = std::make_shared<GuildBattle>();
    held->leagueId = league.id();
    held->name = league.name();
    held->flag = league.flag();
    held->exploits = league.exploits();
    held->completeTasks.assign(league.completetasks().begin(), league.completetasks().end());
    replaceAll(held->members, league.members(), &msg::DLeagueBattleParticipateMember::id, Keep::Last);
}

void setProgress(GuildBattle& side, int32_t exploits, const NumberList<int32_t>& tasks)
{
    side.exploits = exploits;
    side.completeTasks.assign(tasks.begin(), tasks.end());
}

} // namespace

GuildWarModel::GuildWarModel() = default;
GuildWarModel::~GuildWarModel() = default;

void GuildWarModel::reset()
{
    // The panels go before what they show.
    Screens::get().removeModule(ModuleId::LeagueHelp);
    Screens::get().removeModule(ModuleId::LeagueBattleMap);
    // Once m_battle is gone, updates are ignored until the next saveLeagueBattle. The two sides
    // must go along with it, as the updates rely on all three being there together.
    m_myMap.reset();
    m_otherMap.reset();
    m_attacker.reset();
    m_defender.reset();
    m_battle.reset();
    // Set directly, so no LeagueBattleStateChanged goes out as it would from saveBattleState.
    m_state = kNoBattle;
    m_stateTime = {};
}

// ---- The battle

void GuildWarModel::saveBattleState(int32_t state, int64_t leftTime)
{
    m_stateTime = RunningTime(leftTime);
    // The exchange returns the former state. From 0 to 1 sends the event; from 1 to 1 only the
    // time above is renewed. The time is set first, so listeners read the new one.
    if (std::exchange(m_state, state) != state) ResponderManager::dispatch(Event::LeagueBattleStateChanged);
}

void GuildWarModel::saveLeagueBattle(const msg::SCLeagueBattle& message)
{
    keep(m_battle, message);
    m_battleTime = RunningTime(message.lefttime());
    fill(m_attacker, message.attacker());
    fill(m_defender, message.defender());
    m_Pattern = message.pattern();
    m_ResType = message.restype();
    ResponderManager::dispatch(Event::LeagueBattleReceived);
    // The state comes last, so that whoever hears of its change finds sides, pattern and resource
    // type already filled.
    saveBattleState(message.state(), message.lefttime());
}

void GuildWarModel::updateLeagueBattle(const msg::SCUpdateLeagueBattle& message)
{
    // This test also covers both sides: saveLeagueBattle sets all three and reset drops all three,
    // so m_attacker and m_defender can be dereferenced below.
    if (!m_battle) return;
    m_battle->set_state(message.state());
    m_battleTime = RunningTime(message.lefttime());
    m_battle->set_gold(message.gold());
    m_battle->set_crystal(message.crystal());
    m_battle->set_pattern(message.pattern());
    m_battle->set_restype(message.restype());
    setProgress(*m_attacker, message.atackerexploits(), message.attackercompletetasks());
    setProgress(*m_defender, message.defenderexploits(), message.defendercompletetasks());
    // Pattern and resource type are held twice, in the record and as properties, and both have to
    // change together.
    m_Pattern = message.pattern();
    m_ResType = message.restype();
    ResponderManager::dispatch(Event::LeagueBattleChanged);
    saveBattleState(message.state(), message.lefttime());
}

void GuildWarModel::updateLeagueBattle(const msg::SCLeagueBattleParticipateMembers& message)
{
    if (!m_battle) return;
    for (const auto& member : message.members()) {
        GuildBattle* side = sideOf(member.leagueid());
        // A member of neither side is skipped, and a newcomer is taken whole. Only a member
        // already held goes on to the lines below.
        if (!side || add(side->members, member.id(), member)) continue;
        auto& held = *recordOf(side->members, member.id());
        // Only fields that the message carries are copied. If it has just exploits of 40, role and
        // occupyamount keep their values.
        if (member.has_role()) held.set_role(member.role());
        if (member.has_exploits()) held.set_exploits(member.exploits());
        if (member.has_occupyamount()) held.set_occupyamount(member.occupyamount());
    }
    ResponderManager::dispatch(Event::LeagueBattleMembersChanged);
}

void GuildWarModel::updateLeagueBattle(const msg::SCLeagueBattleTasks& message)
{
    if (!m_battle) return;
    // The message brings only tasks, while setProgress writes both values, so the side's present
    // exploits are passed back in.
    if (GuildBattle* side = sideOf(message.leagueid())) setProgress(*side, side->exploits, message.completetasks());
    ResponderManager::dispatch(Event::LeagueBattleTasksChanged);
}

void GuildWarModel::updateLeftDareTimes(int32_t times)
{
    if (!m_battle) return;
    m_battle->set_leftdaretimes(times);
    ResponderManager::dispatch(Event::LeagueDareTimesChanged);
}

void GuildWarModel::leagueBattleEnd()
{
    // Ends less than reset does: m_battle, both sides and m_otherMap stay. The logs, which reset
    // keeps, are dropped here. No event is sent.
    m_state = kNoBattle;
    m_stateTime = {};
    m_logs.clear();
    m_myMap.reset();
}

GuildBattle* GuildWarModel::sideOf(int64_t leagueId) const
{
    // The list holds copies of the shared pointers, but the returned raw pointer stays valid
    // because the model still owns the side.
    for (const auto& side : {m_attacker, m_defender})
        if (side && side->leagueId == leagueId) return side.get();
    return nullptr;
}

std::vector<const msg::DLeagueBattleParticipateMember*> GuildWarModel::getGuildBattleMyMember(int32_t side) const
{
    const auto& league = side == Attacker ? m_attacker : m_defender;
    std::vector<const msg::DLeagueBattleParticipateMember*> list;
    // The pointers belong to the model; do not keep them beyond the next message that replaces the
    // members.
    if (league)
        for (const auto& [id, member] : league->members) list.push_back(member.get());
    return list;
}

std::vector<const msg::DLeagueBattleLog*> GuildWarModel::getGuildBattleLog(int32_t side) const
{
    const auto& league = side == Attacker ? m_attacker : m_defender;
    std::vector<const msg::DLeagueBattleLog*> list;
    // Logs of both leagues lie in one map, so each is matched by league id. Without that side the
    // result is empty.
    for (const auto& [id, log] : m_logs)
        if (league && log->leagueid() == league->leagueId) list.push_back(log.get());
    return list;
}

std::vector<const msg::DLeagueBattleBattleReport*> GuildWarModel::getGuildBattleHistory() const
{
    std::vector<const msg::DLeagueBattleBattleReport*> list;
    for (const auto& [id, report] : m_reports) list.push_back(report.get());
    return list;
}

void GuildWarModel::saveLeagueLog(const msg::SCLeagueBattleLogs& message)
{
    // Adds to the logs already held, so they can arrive in portions; leagueBattleEnd empties them.
    for (const auto& log : message.logs()) add(m_logs, log.id(), log);
}

void GuildWarModel::saveLeagueBattleReports(const msg::SCLeagueBattleBattleReports& message)
{
    for (const auto& report : message.reports()) add(m_reports, report.id(), report);
}

void GuildWarModel::deleteLeagueBattleReports(const msg::SCLeagueBattleRemoveBattleReport& message)
{
    // An id that is not held is passed over without effect.
    for (const int64_t id : message.reportid()) m_reports.erase(id);
}

// ---- The maps

void GuildWarModel::saveMap(std::shared_ptr<GuildMapData>& map, const msg::SCLeagueBattleMap* message)
{
    if (!message) {
        // Whoever shows it learns that this kind of map is gone.
        if (const auto gone = std::exchange(map, nullptr)) ResponderManager::dispatch(Event::LeagueMapChanged, gone->mapType);
        return;
    }
    // The object is reused, so a pointer from getMyMap or getOtherMap survives a refresh; the
    // members in it are replaced.
    if (!map) map = std::make_shared<GuildMapData>();
    map->mapType = message->maptype();
    map->leagueId = message->leagueid();
    map->honor = message->honor();
    map->successHonor = message->successhonor();
    map->failedHonor = message->failedhonor();
    map->name = message->name();
    map->flag = message->flag();
    map->exploit = message->exploit();
    replaceAll(map->members, message->members(), &msg::DLeagueBattleMember::id, Keep::Last);
    replaceAll(map->decorations, message->leaguedecos(), &msg::DLeagueDeco::id, Keep::Last);
    ResponderManager::dispatch(Event::LeagueMapChanged, map->mapType);
}

msg::DLeagueBattleMember* GuildWarModel::getMemberById(int64_t id) const
{
    // The own map is searched first and wins if both hold the id.
    for (const auto& map : {m_myMap, m_otherMap})
        if (auto* member = map ? recordOf(map->members, id) : nullptr) return member;
    return nullptr;
}

void GuildWarModel::openBox(int64_t memberId)
{
    msg::DLeagueBattleMember* member = getMemberById(memberId);
    if (!member) return;
    member->set_isshield(false);
    // The record is changed before the event, so checkWhiteBox already lets the member be seen.
    // The map he stands on decides which event goes out.
    const bool own = m_myMap && m_myMap->members.contains(memberId);
    ResponderManager::dispatch(own ? Event::BattleLeagueMemberChanged : Event::TargetMemberUnshielded, member);
}

void GuildWarModel::setAttacking(int64_t leagueId, int64_t memberId, bool attacked)
{
    for (const auto& map : {m_myMap, m_otherMap}) {
        // Both ids have to match: a map of another league is passed over even if it holds the
        // member id.
        auto* member = map && map->leagueId == leagueId ? recordOf(map->members, memberId) : nullptr;
        if (!member) continue;
        member->set_iswereattacked(attacked);
        ResponderManager::dispatch(Event::MemberAttackStateChanged, member);
        return;
    }
}

void GuildWarModel::updateLeagueExplort(const msg::SCUpdateLeagueExploit& message)
{
    // Both maps are gone through without stopping, since the league looked at can be the own one.
    // The event goes out even if neither matched.
    for (const auto& map : {m_myMap, m_otherMap})
        if (map && map->leagueId == message.id()) map->exploit = message.exploit();
    ResponderManager::dispatch(Event::LeagueExploitChanged);
}

// ---- World craft

void GuildWarModel::saveWorldCraft(const msg::SCWorldCraft& message)
{
    keep(m_craft, message);
    ResponderManager::dispatch(Event::WorldCraftReceived);
}

void GuildWarModel::saveWorldCraftRank(const msg::SCWorldCraftRank& message)
{
    keep(m_craftRank, message);
    ResponderManager::dispatch(Event::WorldCraftRankReceived);
}

void GuildWarModel::saveWorldOnceData(const msg::SCWorldTerritory& message)
{
    // Territories arrive singly and are kept by id, each with its own version.
    put(m_territories, message.id(), message);
    ResponderManager::dispatch(Event::TerritoryReceived);
}

int32_t GuildWarModel::getWorldCraftVersion() const { return m_craft ? m_craft->version() : kNoVersion; }
int32_t GuildWarModel::getWorldCraftRankVersion() const { return m_craftRank ? m_craftRank->version() : kNoVersion; }

int32_t GuildWarModel::getWorldItemVision(int32_t id) const
{
    // A territory held with version 7 gives 7; one not yet received gives kNoVersion.
    const msg::SCWorldTerritory* territory = getWorldOnceData(id);
    return territory ? territory->version() : kNoVersion;
}

void GuildWarModel::savePrivilegeTime(int32_t kind, int64_t leftTime)
{
    // The first message for a kind creates its entry, later ones restart its timer.
    m_privilegeTimes[kind] = RunningTime(leftTime);
    ResponderManager::dispatch(Event::PrivilegeTimeReceived, kind);
}

int64_t GuildWarModel::getPrivilegeTime(int32_t kind) const
{
    const auto it = m_privilegeTimes.find(kind);
    // A kind that was never received counts as 0 and gets no entry by being asked for.
    return it == m_privilegeTimes.end() ? 0 : it->second.shown();
}

} // namespace varn
