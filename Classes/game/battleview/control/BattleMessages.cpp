// The controller's queue, and what each message of a battle does when its time has come.
//
// Messages are played in the order of their arrival: one that is not due holds back all behind it.
#include "game/battleview/control/BattleManager.h"

#include "engine/base/Log.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/server/BattleRealTimeData.h"
#include "game/battle/server/FightServer.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleMgrItem.h"
#include "game/battleview/control/FightModuleInterface.h"
#include "game/battleview/effect/BattleSkillShow.h"
#include "game/battleview/hero/CliHeroSkillManager.h"
#include "game/battleview/hero/CliSkinManager.h"
#include "game/battleview/hero/CliTriggerManager.h"
#include "game/battleview/record/MessageBounds.h"
#include "game/config/ConstantsModel.h"
#include "game/net/handlers/MessageEvents.h"

#include <battle.pb.h>
#include <battle_events.pb.h>

#include <unordered_map>

namespace varn {

namespace {

using Message = google::protobuf::Message;
using Screen = FightModuleInterface;
using Bus = ResponderManager;

engine::Vec2 pointOf(const msg::DVector2& point) { return {point.x(), point.y()}; }
BattleManager& battle() { return *BattleManager::Instance(); }

// The hook's parameter types and the given ones are deduced apart, so an argument may convert on
// the way. The screen is looked up with every call, and without one the message has no visible
// effect.
template <class... Taken, class... Given>
void show(void (Screen::*hook)(Taken...), const Given&... arguments)
{
    if (Screen* screen = battle().getBattleModule()) (screen->*hook)(arguments...);
}

void addUnits(const msg::SCFightUnitAdd& message)
{
    // The skin manager takes the whole message before the first unit reaches the screen, so what
    // it keeps is in place when the actors are made.
    CliSkinManager::Instance()->doFightUnitAdd(message);
    for (const msg::DFightUnit& unit : message.fightunit()) show(&Screen::addFightUnit, unit);
}

void addBoss(const msg::SCBossFightUnitAdd& message)
{
    // Guards bodyunit(0) below. Weapons without a body are dropped, and of several bodies the
    // first is used.
    if (message.bodyunit().empty()) return;
    std::vector<const msg::DFightUnit*> parts;
    // These pointers lead into the message and hold just while it is being played; the screen must
    // not keep them.
    for (const msg::DFightUnit& part : message.weaponsunits()) parts.push_back(&part);
    show(&Screen::addBossFightUnit, message.bodyunit(0), parts);
}

void move(const msg::SCFightMove& message)
{
    std::vector<engine::Vec2> path;
    path.reserve(static_cast<size_t>(message.poses_size()));
    for (const msg::DVector2& point : message.poses()) path.push_back(pointOf(point));
    show(&Screen::addMove, message.id(), path);
}

void retreat(const msg::SCFightRetreat& message)
{
    // A refused retreat passes silently; no event tells of it.
    if (message.success()) Bus::dispatch(Event::RetreatAnswered, &message);
}

void addTroop(const msg::SCTroopAdd& message)
{
    // The screen receives refusals too and must look at the success flag itself. The event
    // follows, so its listeners find the screen already up to date.
    show(&Screen::addTroop, message);
    Bus::dispatch(message.success() ? Event::TroopAdded : Event::TroopNotAdded, message.id());
}

void addWave(const msg::SCNpcTroopAdd& message)
{
    show(&Screen::addNPCAttTroop, message);
    Bus::dispatch(Event::WaveChanged, message.waveid());
}

void takeLoot(const msg::SCBattleResGet& message)
{
    // Filled by onResourceGet() for callers that want the totals; here they are not used.
    int32_t collected = 0, left = 0;
    for (const msg::DBattleResGetInfo& loot : message.resinfos())
        battle().getBaseInfo()->onResourceGet(loot.restype(), loot.getcount(), collected, left);
}

void progress(const msg::SCBattleRealTimeData& message)
{
    // Lives on the stack, so a listener has to copy what it wants to keep.
    const BattleRealTimeData data{message.percent(), message.stars()};
    Bus::dispatch(Event::BattleProgress, &data);
}

void useSkill(const msg::SCBattleSkillUse& message)
{
    if (!message.success()) return Bus::dispatch(Event::SkillNotUsed, message.sn(), message.nextcommand());
    // The first operation is the message's own aim, and further ones join it just for an operable
    // skill: two aims in the list give three operations, or one if the skill is not operable.
    std::vector<BattleSkillOperationInfo> operations{{message.timestamp(), message.xpos(), message.ypos()}};
    if (message.operable())
        for (const msg::DBattleSkillOperation& aim : message.operations()) operations.push_back({aim.timestamp(), aim.xpos(), aim.ypos()});
    Bus::dispatch(Event::SkillUsed, message.id(), message.sn(), message.nextcommand(), &operations);
}

void changePoints(const msg::SCBattleSkillCommandChanged& message)
{
    // Stored before the event goes out, so a listener that asks getSkillCommand() gets the new
    // value.
    battle().setSkillCommond(message.command());
    Bus::dispatch(Event::CommandPointsChanged, message.command(), message.buildingid());
}

} // namespace

// How one kind of message is kept and played.
struct BattleManager::Play {
    // Makes a queue item with its own copy of the message, as playing may come long after the
    // sender's object is gone.
    BattleMsgQueueItem (*copy)(int id, const EventArgs& args);
    void (*play)(const Message& message);

    // The second parameter serves just to deduce the lambda's type; play makes a fresh one with
    // Body(). That works only for lambdas without captures, and it lets plain function pointers
    // suffice.
    template <class M, class Body>
    static std::pair<const int, Play> of(const EventId<const M*>& event, Body)
    {
        const auto copy = [](int id, const EventArgs& args) {
            const M& message = *args.get(EventId<const M*>{id});
            // A time of 0 is due at once, yet the message still waits for those that arrived
            // before it.
            float time = 0; // hero skills and triggers have none
            if constexpr (requires { message.timestamp(); }) time = message.timestamp();
            return BattleMsgQueueItem{id, time, std::make_unique<M>(message)};
        };
        // The cast holds because copy and play are made together for one M and found under the
        // same id.
        return {event, {copy, [](const Message& message) { Body()(static_cast<const M&>(message)); }}};
    }
    static const std::unordered_map<int, Play>& all();

    static void result(const msg::SCBattleResult& message)
    {
        // Showing the result may remove the battle or start another. The event is then withheld,
        // since it would carry the guide value of the wrong battle.
        const auto item = battle().m_item;
        item->doResult(message);
        if (item == battle().m_item) Bus::dispatch(Event::BattleResultArrived, battle().m_guide);
    }
};

// Built at the first call. Besides playing, it supplies the ids to listen for, so a new row is
// enough to have a message received, queued and played.
const std::unordered_map<int, BattleManager::Play>& BattleManager::Play::all()
{
// One name serves for both the event and the message class, so the two must match. The body may be
// empty, as for SCFightTurn, which is still queued and taken off in its turn but shows nothing.
#define PLAY(Name, body) of(Event::Name, []([[maybe_unused]] const msg::Name& m) { body; })
    // clang-format off
    static const std::unordered_map<int, Play> plays{
        PLAY(SCFightEnd,                  battle().endBattle(m.rettag())),
        PLAY(SCBattleResult,              result(m)),
        PLAY(SCFightRetreat,              retreat(m)),
        PLAY(SCTroopRetreated,            Bus::dispatch(Event::TroopRetreated, m.id())),
        PLAY(SCFightUnitAdd,              addUnits(m)),
        PLAY(SCBossFightUnitAdd,          addBoss(m)),
        PLAY(SCTroopAdd,                  addTroop(m)),
        PLAY(SCNpcTroopAdd,               addWave(m)),
        PLAY(SCHeroUnitAdd,               show(&Screen::addHeroUnitAdd, m)),
        PLAY(SCFightMove,                 move(m)),
        PLAY(SCFightStop,                 show(&Screen::addStop, m.id(), pointOf(m.pos()))),
        PLAY(SCFightTurn,                 ),
        PLAY(SCFightAtk,                  show(&Screen::addAtk, m)),
        PLAY(SCFightImmobilize,           show(&Screen::addImmobilize, m)),
        PLAY(SCFightActive,               show(&Screen::addActive, m)),
        PLAY(SCFightHpChg,                show(&Screen::addHpChange, m)),
        PLAY(SCFightHurtRecovery,         show(&Screen::addHurtRecovery, m)),
        PLAY(SCFightMoveSpeedChg,         show(&Screen::addSpeedChange, m)),
        PLAY(SCFightDie,                  show(&Screen::addDie, m)),
        PLAY(SCFightKillone,              show(&Screen::addKillone, m)),
        PLAY(SCFightUnitRetreat,          show(&Screen::addRetreat, m)),
        PLAY(SCFightTransform,            show(&Screen::addFightTransform, m)),
        PLAY(SCFightTransformOver,        show(&Screen::addFightTransformOver, m)),
        PLAY(SCBattleFlameBegin,          show(&Screen::addFlameBegin, m)),
        PLAY(SCBattleFlameEnd,            show(&Screen::addFlameEnd, m)),
        PLAY(SCBattleFlamed,              show(&Screen::addFlamed, m)),
        PLAY(SCPlaneTakeOff,              show(&Screen::addPlaneTakeOff, m)),
        PLAY(SCPlaneLanding,              show(&Screen::addPlaneLanding, m)),
        PLAY(SCUnlockBeach,               show(&Screen::addUnlockBeach)),
        PLAY(SCSuperWeaponAdd,            show(&Screen::addSuperWeaponAdd, m)),
        PLAY(SCSuperWeaponSkillStart,     show(&Screen::addSuperWeaponSkillStart, m)),
        PLAY(SCSuperWeaponSkillEnd,       show(&Screen::addSuperWeaponSkillEnd, m)),
        PLAY(SCTriggerLineInfo,           show(&Screen::addTriggerLineInfo, m)),
        PLAY(SCBattleTargetChanged,       Bus::dispatch(Event::BattleTargetChanged, m.id(), m.targetid(), m.targettype())),
        PLAY(SCBattleOpenDome,            Bus::dispatch(Event::BattleDomeOpened, m.id())),
        PLAY(SCBattleResGet,              takeLoot(m)),
        PLAY(SCBattleRealTimeData,        progress(m)),
        PLAY(SCBattleSkillUse,            useSkill(m)),
        PLAY(SCBattleSkillCommandChanged, changePoints(m)),
        PLAY(SCBattleSkillRemove,         Bus::dispatch(Event::SkillRemoved, m.id())),
        PLAY(SCBattleSkillCureBegin,      Bus::dispatch(Event::CureBegan, m.id())),
        PLAY(SCBattleSkillCureEnd,        Bus::dispatch(Event::CureEnded, m.id())),
        PLAY(SCEnableHeroSkill,           CliHeroSkillManager::Instance()->enableSkill(m)),
        PLAY(SCDisableHeroSkillBuff,      CliHeroSkillManager::Instance()->disableSkill(m)),
        PLAY(SCInsertUnit2Hero,           CliHeroSkillManager::Instance()->insertUnit2Hero(m)),
        PLAY(SCTriggerInfo,               CliTriggerManager::Instance()->doTrigger(m)),
    };
    // clang-format on
#undef PLAY
    return plays;
}

void BattleManager::listResponder()
{
    // These two have no row in the table: they act on arrival and bypass the queue.
    m_ids = {Event::BattleSpeed, Event::SCFightBegin};
    for (const auto& [id, play] : Play::all()) m_ids.push_back(id);
}

void BattleManager::handleResponder(int id, const EventArgs& args)
{
    switch (id) {
    case Event::BattleSpeed: m_speed = static_cast<float>(args.get(Event::BattleSpeed)); return;
    case Event::SCFightBegin: beginBattle(*args.get(Event::SCFightBegin)); return;
    case Event::SCEnableHeroSkill:
    case Event::SCDisableHeroSkillBuff:
    case Event::SCTriggerInfo:
        // Otherwise their managers take them on arrival.
        if (!ConstantsModel::Instance()->getConstantBool("USE_ONLY_ONE_BATTLE_MSG_PROCESS", true)) return;
        break;
    }
    // With no battle there is nothing to queue for, and the message is dropped.
    if (!m_item) return;
    // at() finds a row for each id that gets here: the ids listened for are those of the table and
    // the two handled above.
    BattleMsgQueueItem message = Play::all().at(id).copy(id, args);
    // A record has been checked, and our own simulation is trusted. What else comes is a server's.
    if (!isReplay() && !FightServer::OriInstance()->isSpeaking()) {
        // No value means that the message is refused, and it is dropped before it can reach the
        // queue.
        const std::optional<size_t> entries = MessageBounds::entriesOf(*message.message, message.time);
        if (!entries) return engine::log("a battle: no battle sends such a %s", message.message->GetDescriptor()->name());
        // One with three entries weighs 4. Messages of a replay or of the local simulation keep
        // weight 0 and so do not use up the tick's allowance.
        message.weight = 1 + *entries;
        // Seconds by which it may be early. One that is not due for long would hold up all that follow.
        constexpr float kEarliest = 5;
        // At clock 10 a message for 14 keeps its time, while one for 16 is set to 10 and plays as
        // soon as it is at the front.
        if (message.time > m_time + kEarliest) message.time = m_time;
    }
    m_queue.push_back(std::move(message));
}

// The clock starts here.
void BattleManager::beginBattle(const msg::SCFightBegin& message)
{
    if (!m_item) return;
    // Until this call process() does not run, so messages that arrive earlier gather in the queue.
    // removeBattle() takes the manager off again.
    ProcessManager::add(this);
    Bus::dispatch(Event::BattleBegins, m_guide, &message);
    Bus::dispatch(Event::BattleBegunForScripts);
}

// A message is off the queue before it is played: it may end this battle and start the next, which has a queue of its own.
void BattleManager::processMsg()
{
    const auto item = m_item;
    size_t played = 0;
    // A message is due when its time equals the clock, and the negated comparison also lets a time
    // that is not a number through, which would otherwise block the queue for good. With times 1,
    // 3, 2 and the clock at 2.5, the first is played and the 3 holds back the 2. The weight is
    // tested before each message, so the last one may overshoot the limit; the rest stays for the
    // next tick.
    while (m_item == item && !m_queue.empty() && !(m_queue.front().time > m_time) && played < MessageBounds::kMostInATick) {
        // Moved out, so the message stays alive while it is played, even if that clears the queue.
        const BattleMsgQueueItem due = std::move(m_queue.front());
        m_queue.pop_front();
        played += due.weight;
        Play::all().at(due.id).play(*due.message);
    }
}

} // namespace varn
