/*
 * Brings the answers about the world map into WorldModel and leaves out views that nobody waits
 * for any more. An arriving view is matched with the request noted in Deeds, and the numbers of
 * that request tell which place it shows and of what kind it is. The result of starting a battle
 * goes back to the same Deeds. The other handlers store what the message says, tell the listeners,
 * or do both.
 */
#include "game/net/handlers/MsgHelper.h"

#include "game/config/ServerConfig.h"
#include "game/core/app/MsgStoreManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/BufferModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldBoxModel.h"
#include "game/model/WorldModel.h"
#include "game/net/MsgManager.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <msgCpp.pb.h>

namespace varn {

#define LIST "game/net/handlers/world.def"
#include "game/net/handlers/bodies.def"

// Without a player the record is an empty one, never none.
static void handle(msg::SCWorldPlayerInfo& message) { ResponderManager::dispatch(Event::WorldPlayerFound, &message.player()); }

static void handle(msg::SCBaseFortress& message)
{
    WorldModel::Instance()->saveBaseFortress(&message);
    ResponderManager::dispatch(Event::BaseFortressChanged);
}

// Numbers 42 and 1 ask for the lord at place 42; 42 alone, or 42 and 0, do not.
static bool asksForLord(const Deed& scouting) { return scouting.numbers.size() > 1 && scouting.numbers[1] != 0; }

// Whether it is the base that was asked for, by who lives there as far as the game knows.
static bool isOf(const Deed& asked, const msg::SCViewFortress& base)
{
    // A base where no player lives counts as player 0. What the first number means depends on the
    // request: a report, a place or a player.
    const int64_t player = base.isplayer() ? base.humaninfo().id() : 0, thing = asked.numbers.empty() ? 0 : asked.numbers[0];
    if (asked.request == MsgId::CSBattleReportRevengeView) {
        const msg::DBattleReport* report = WorldModel::Instance()->getBattleReport(thing);
        // The report leads to the player it was about. If it is not held any more, the base does
        // not match.
        return report && report->targetid() == player;
    }
    if (asked.request != MsgId::CSViewFortress) return thing == player;
    // Here the number is a place, so the defender that the map knows there is compared with the
    // player in the answer.
    return WorldModel::Instance()->defenderAt(static_cast<int32_t>(thing), asksForLord(asked)) == player;
}

// A base that the player does not wait for any more would cover what he does by now. What was asked for says what it is, also
// where the server leaves that out. The scripts may want to open the view themselves.
static void handle(msg::SCViewFortress& message)
{
    Deeds& deeds = MsgManager::Instance()->deeds();
    const Deed* asked = deeds.takeView(MsgId::SCViewFortress, [&message](const Deed& deed) { return isOf(deed, message); });
    // The request may be null and the view still awaited, which is why it is tested again below.
    // Leaving here keeps the viewed place and the saved view as they were.
    if (!deeds.isAwaited(asked)) return;
    WorldModel& world = *WorldModel::Instance();
    int32_t place = world.getCityInfoID();
    // A request without numbers is treated like none, so the cases may read numbers[0]. The place
    // then stays the one whose city info is open.
    switch (asked && !asked->numbers.empty() ? asked->request : 0) {
    case MsgId::CSViewFortress:
        place = static_cast<int32_t>(asked->numbers[0]);
        // Filled in from the request only where the server was silent; its own word counts first.
        if (!message.has_isowner()) message.set_isowner(asksForLord(*asked));
        break;
    case MsgId::CSBattleReportRevengeView:
        // A view for revenge or for the arena does not come from a place on the map, so none is
        // kept.
        place = WorldModel::kNone;
        message.set_isrevenge(true);
        message.set_battlereport(asked->numbers[0]);
        break;
    case MsgId::CSViewNArenaChallengeHuman:
        place = WorldModel::kNone;
        message.set_isnarena(true);
        break;
    default: break;
    }
    // Set before the view is saved, so that whoever opens it then finds the right place.
    world.setViewedId(place);
    if (ServerConfig::Instance()->getSwitchBool("save_release_msg", true)) MsgStoreManager::Instance()->saveSCViewFortress(&message);
    else world.saveViewFortress(message);
}

static void handle(msg::SCEnterContestedFortress& message)
{
    Deeds& deeds = MsgManager::Instance()->deeds();
    // No test is passed along here, unlike for a scouted base: the answer is not compared with
    // what was asked.
    if (deeds.isAwaited(deeds.takeView(MsgId::SCEnterContestedFortress))) WorldModel::Instance()->saveContestedFortress(message);
}

static void handle(msg::SCPrepareEnterContestedFortress& message) { WorldModel::Instance()->journey().nextFortress = message.id(); }

static void handle(msg::SCStartWorldBattleResult& message)
{
    Deeds& deeds = MsgManager::Instance()->deeds();
    if (message.success()) return deeds.promise();
    // Settled before the event, so the listeners of the refusal find the deeds up to date. A
    // success sends no event from here.
    deeds.settleBattles();
    ResponderManager::dispatch(Event::WorldBattleRefused);
}

static void handle(msg::SCCollectQueueInfo& message)
{
    WorldModel::Instance()->saveCollectQueueInfo(message.count(), message.totalcount());
    ResponderManager::dispatch(Event::CollectQueueChanged);
}

static void handle(msg::SCConquerQueueInfo& message)
{
    WorldModel::Instance()->saveConquerQueueInfo(message.count(), message.totalcount());
    ResponderManager::dispatch(Event::ConquestQueueChanged);
}

static void handle(msg::SCFocusFortress& message)
{
    // The listeners get the fortress first, and the journey begins after they have been told.
    ResponderManager::dispatch(Event::FortressFocused, message.fortressid());
    WorldModel::Instance()->journey().begin();
}

static void handle(msg::SCInvadeSuccess& message) { ResponderManager::dispatch(Event::FortressInvaded, message.id()); }

} // namespace varn
