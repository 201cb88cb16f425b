/*
 * Brings the league battle messages into GuildWarModel and then tells the panels through
 * ResponderManager. The two maps are that of the player's own league and that of its opponent; a
 * handler finds its map, looks the member up by id, changes the record and dispatches afterwards,
 * so listeners read the new state. Where the map, the member or the battle that a message needs is
 * not held, the handler returns without an event. Later handlers set the battle's times, flags and
 * pool in the same model.
 */
#include "game/config/ModuleId.h"
#include "game/net/handlers/MsgHelper.h"

#include "game/core/layer/Screens.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/GuildWarModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <msgCpp.pb.h>

namespace varn {

#define LIST "game/net/handlers/leaguebattle.def"
#include "game/net/handlers/bodies.def"

static GuildWarModel& war() { return *GuildWarModel::Instance(); }
static int64_t ownLeague() { return PlayerModel::Instance()->getHuman().unionid(); }

// ---- Members on the two maps. A map that is not there changes nothing.

static void handle(msg::SCLeagueBattleMember& message)
{
    const msg::DLeagueBattleMember& member = message.member();
    GuildMapData* const target = war().getOtherMap();
    // The own league is compared first; the opponent's map is the second choice. A member of a
    // third league fits neither and is dropped.
    GuildMapData* map = member.leagueid() == ownLeague() ? war().getMyMap() : nullptr;
    if (!map && target && target->leagueId == member.leagueid()) map = target;
    if (!map) return;

    const msg::DLeagueBattleMember* held = recordOf(map->members, member.id());
    const bool isNew = !held;
    // Both flags are worked out before put, because they compare the message with the record as it
    // was: 1 star held and 2 in the message is a rise, 2 and 2 is not.
    const bool starRose = held && held->star() < member.star();
    held = &put(map->members, member.id(), member);
    // A rise from 1 star to 2 is reported as BattleLeagueStarRose on the opponent's map, but as a
    // plain change on the own one.
    if (isNew) ResponderManager::dispatch(Event::BattleLeagueMemberAdded, held);
    else if (map != target || !starRose) ResponderManager::dispatch(Event::BattleLeagueMemberChanged, held);
    else ResponderManager::dispatch(Event::BattleLeagueStarRose, held);
}

static void handle(msg::SCLeagueBattleTargetMember& message)
{
    GuildMapData* map = war().getOtherMap();
    if (!map) return;
    // Asked before put; afterwards the id would be there in either case. No league is compared
    // here, and a risen star counts as a plain change.
    const bool isNew = !map->members.contains(message.member().id());
    const auto* held = &put(map->members, message.member().id(), message.member());
    ResponderManager::dispatch(isNew ? Event::BattleLeagueMemberAdded : Event::BattleLeagueMemberChanged, held);
}

static void handle(msg::SCLeagueBattleMoveMember& message)
{
    const GuildMapData* map = war().getMyMap();
    msg::DLeagueBattleMember* member = map ? recordOf(map->members, message.memberid()) : nullptr;
    // The member is looked up on the own map alone and must belong to the league that the message
    // names. His other fields stay as they are.
    if (!member || member->leagueid() != message.leagueid()) return;
    member->set_x(message.x());
    member->set_y(message.y());
    ResponderManager::dispatch(Event::BattleLeagueMemberMoved, message.leagueid(), message.memberid(), message.x(), message.y());
}

static void handle(msg::SCLeagueBattleRemoveMember& message)
{
    GuildMapData* map = war().getMyMap();
    if (!map || message.leagueid() != ownLeague()) return;
    map->members.erase(message.memberid());
    // Carries ids, not a record as the events for added members do, since the record is gone by
    // now. It goes out even if the id was not held.
    ResponderManager::dispatch(Event::BattleLeagueMemberRemoved, message.leagueid(), message.memberid());
}

static void occupy(const GuildMapData* map, int64_t id, bool occupied)
{
    // The map is const, yet recordOf gives a record that can be written to.
    msg::DLeagueBattleMember* member = map ? recordOf(map->members, id) : nullptr;
    if (!member) return;
    member->set_occupy(occupied);
    ResponderManager::dispatch(Event::BattleLeagueMemberChanged, member);
}

static void handle(msg::SCLeagueBattleMemberOccupy& message) { occupy(war().getMyMap(), message.id(), message.occupy()); }
static void handle(msg::SCLeagueBattleTargetMemberOccupy& message) { occupy(war().getOtherMap(), message.id(), message.occupy()); }

static void handle(msg::SCLeagueBattleMemberAttackState& message)
{
    // No map is looked up and no event sent here; the model gets the three values as they came.
    war().setAttacking(message.leagueid(), message.memberid(), message.iswereattacked());
}

static void handle(msg::SCLeagueBattleUpdateMap& message)
{
    GuildMapData* map = war().getMyMap();
    if (!map) return;
    map->honor = message.honor();
    map->flag = message.flag();
    map->name = message.name();
    ResponderManager::dispatch(Event::LeagueMapOwnerChanged);
}

// ---- The battle

static void handle(msg::SCLeagueBattleStatus& message) { war().saveBattleState(message.state(), message.statelefttime()); }

static void handle(msg::SCLeagueBattleNextMatchTime& message)
{
    war().setNextMatchOpen(message.open());
    war().setNextMatchTime(RunningTime(message.lefttime()));
    // Comes after both setters, so a listener never sees the new time with the old open state.
    ResponderManager::dispatch(Event::NextLeagueBattleChanged);
}

static void handle(msg::SCLeagueBattleEnd& message)
{
    war().leagueBattleEnd();
    // Listeners get the handler's own message by pointer, so one that needs the data later has to
    // copy it.
    ResponderManager::dispatch(Event::SCLeagueBattleEnd, &message);
}

static void handle(msg::SCLeagueBattleBattleReport& message)
{
    // The panel is asked for before the event, because one that is made later could not hear the
    // report.
    Screens::get().showModule(ModuleId::GuildBattleReport);
    ResponderManager::dispatch(Event::SCLeagueBattleBattleReport, &message);
}

static void handle(msg::SCLeagueBattleFlagChanged& message)
{
    // The attacker and the defender are dereferenced right below, so this has to come first.
    if (!war().getLeagueBattle()) return;
    war().getAttacker()->flag = message.attackerflag();
    war().getDefender()->flag = message.defenderflag();
    ResponderManager::dispatch(Event::LeagueBattleFlagsChanged);
}

static void handle(msg::SCLeagueBattleCrystalCollector& message)
{
    war().setCrystalState(message.state());
    war().setCrystalTime(RunningTime(message.stateendtime()));
    ResponderManager::dispatch(Event::CrystalCollectorChanged);
}

static void handle(msg::SCLeagueBattleNotOpened& message)
{
    // Stored before the module is shown, so that the module can read it while it opens.
    war().setNotOpenedLeftTime(message.lefttime());
    Screens::get().showModule(ModuleId::LeagueBattleNotOpened);
}

static void handle(msg::SCUpdateLeagueBattleRewardPool& message)
{
    msg::SCLeagueBattle* battle = war().getLeagueBattle();
    if (!battle) return;
    // The message holds totals, not gains: 500 gold held and 700 in the message leave 700.
    battle->set_gold(message.gold());
    battle->set_crystal(message.crystal());
    ResponderManager::dispatch(Event::LeagueBattlePoolChanged);
}

static void handle(msg::SCLeagueBattleAttackFail&) { ResponderManager::dispatch(Event::LeagueBattleAttackFailed); }

static void handle(msg::SCReceivePrivilegeTime& message) { war().savePrivilegeTime(message.territoryid(), message.lefttime()); }

} // namespace varn
