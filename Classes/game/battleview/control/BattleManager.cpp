/*
 * Carries a battle from start to removal and answers questions about its troops, skills and
 * ground. A start clears the previous battle, picks an item for the battle's type and lets that
 * item do the type's own work; each tick then advances the clock, the item and the message queue,
 * in that order. Because calls made on the way can remove or replace the battle, methods keep
 * their own reference to the item and compare it with the member afterwards. The battle's input
 * outlives its removal, while queue, item and waiting battle do not.
 */
#include "game/battleview/control/BattleManager.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/script/Binder.h"
#include "game/battle/ai/BattleDebugManager.h"
#include "game/battle/input/BattleConfProxy2Lua.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battle/map/GridTables.h"
#include "game/battle/server/FightServer.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleMgrItem.h"
#include "game/battleview/effect/BattleEffectPoolManager.h"
#include "game/battleview/hero/CliHeroSkillManager.h"
#include "game/battleview/hero/CliSkinManager.h"
#include "game/battleview/hero/CliTriggerManager.h"
#include "game/battleview/record/FightReportBuilder.h"
#include "game/battleview/record/FightReporter.h"
#include "game/battleview/screen/BattleNotice.h"
#include "game/battleview/screen/BattleScreen.h"
#include "game/core/app/Managers.h"
#include "game/core/base/ByteArray.h"
#include "game/model/PlayerModel.h"

#include <battle.pb.h>

#include <ranges>

namespace varn {

MANAGER(BattleManager)

// Those who serve every battle; each is the Instance() of its class.
struct BattleManager::Crew {
    // Members are built in the order of their declaration, so the writer exists before the server
    // receives it, and it is destroyed after the server.
    explicit Crew(ReplayHost& host) : server(host, writer), player(host) {}

    BattleMapManager map;
    BattleCastAreaInfo castAreas; // as the battle began
    BattleConfProxy2Lua proxy;
    FightReportBuilder writer;
    FightServer server;
    FightReporter player;
    CliHeroSkillManager heroes;
    CliSkinManager skins;
    CliTriggerManager triggers;
};

namespace {

bool isEligible(const BattleTroopInfo& troop) { return troop.available && !troop.soldiers.empty(); }

void takeEffectsBack()
{
    BattleEffectPoolManager* pool = BattleEffectPoolManager::Instance();
    if (!pool) return;
    pool->cleanEffectData();
    pool->releaseEffectNode(pool->getMaxSize());
}

} // namespace

BattleManager::BattleManager() : m_crew(std::make_unique<Crew>(*this)) { ResponderManager::add(this); }
BattleManager::~BattleManager() = default;

// ---- Life

void BattleManager::start(ByteArray* record, const msg::SCBattleInfo* info, int guide)
{
    removeBattle();
    // Who heard of that removal has started another; it was asked for later.
    if (m_state != BattleState::Idle) return;
    // Set before anything below is called, because removeBattle() does nothing in the idle state
    // and a removal from within the start would otherwise be lost.
    m_state = BattleState::Running;
    resetBattle();
    takeEffectsBack();
    m_type = record ? EBattleType::Replay : EBattleType::Client;
    m_guide = guide;
    // The local reference keeps the item alive through the calls below, even if one of them
    // removes the battle, and shows afterwards whether this battle is still the current one.
    const auto item = m_item = BattleMgrItemFactory::getItem(m_type);
    m_crew->proxy.init(m_type, info);
    if (item != m_item) return; // the scripts, which it asks, have removed the battle
    // Null for a replay, whose input is built later through the same method, out of the record.
    if (info) initBattleInfo(*info);
    // If the item has changed, a failure no longer concerns the current battle: removing it here
    // would hit its successor. The notice is thus shown just for a failed start that nobody has
    // replaced.
    if (item->start(record, info) || item != m_item) return;
    removeBattle();
    showBattleNotice(record ? "battle_record_broken" : "battle_not_started");
}

// Of two at once the later one counts, as long as the player has done nothing yet.
void BattleManager::fight(const msg::SCBattleInfo& info)
{
    // An item that has not been fought in is replaced at once. Otherwise the newcomer waits in
    // m_next, where a still later one overwrites it.
    if (!m_item || !m_item->isFought()) return start(nullptr, &info, 0);
    engine::log("battle %lld waits until the player has left this one", static_cast<long long>(info.battleid()));
    m_next = std::make_unique<msg::SCBattleInfo>(info);
}

void BattleManager::playServerReport(ByteArray& record)
{
    // A report never interrupts a battle that is still going on; one that is over gives way.
    if (!m_item || m_item->isOver()) start(&record, nullptr, 0);
}

void BattleManager::playLocalReport(const std::string& path, int guide)
{
    if (m_state != BattleState::Idle || !engine::files::exists(path)) return;
    std::string bytes = engine::files::read(path);
    ByteArray record(bytes.data(), static_cast<uint32_t>(bytes.size()), false);
    start(&record, nullptr, guide);
}

void BattleManager::playCacheReport()
{
    if (m_crew->writer.hasRecord()) start(&m_crew->writer.getRecord(), nullptr, 0);
}

void BattleManager::initBattleInfo(const msg::SCBattleInfo& info)
{
    // The input asks the grid where its buildings stand.
    m_crew->map.init(info.stageid());
    // Assigning into the existing object keeps its address, so a pointer from getBaseInfo()
    // survives the change of battle. Pointers to troops or buildings inside it need not.
    if (m_info) *m_info = BattleInfo(info);
    else m_info = std::make_unique<BattleInfo>(info);
    const int64_t defender = info.defencer().id();
    // A player who is on both sides counts as the attacker: with 7 as attacker, defender and
    // player the result is false, with 3 as attacker it is true.
    m_defender = defender == PlayerModel::Instance()->getHuman().id() && defender != info.attacker().id();
    m_totalTime = static_cast<float>(m_info->base.duration);
    m_crew->castAreas = BattleCastAreaInfo(info);

    m_crew->skins.init(info);
    m_crew->heroes.init(info);
    m_crew->triggers.init(info);
    if (BattleDebugManager* debug = BattleDebugManager::Instance()) debug->setAllUnits(info);
}

void BattleManager::endBattle(int retTag)
{
    // Lets the first end through and ignores repeats, as well as an end that arrives when no
    // battle runs.
    if (m_state != BattleState::Running) return;
    m_state = BattleState::Ended;
    if (const auto item = m_item) item->end(retTag);
}

void BattleManager::removeBattle()
{
    if (m_state == BattleState::Idle) return;
    m_type = EBattleType::None;
    // State and members are cleared before the item is told, so that a nested removal returns at
    // once and a handler can already start another battle. Nothing may be touched after remove(),
    // since it could belong to that new battle.
    m_state = BattleState::Idle;
    ProcessManager::remove(this);
    m_queue.clear();
    m_next = nullptr;
    takeEffectsBack();
    if (const auto item = std::move(m_item)) item->remove();
}

void BattleManager::leaveBattle()
{
    // Taken out first, because removeBattle() drops whatever waits. It starts after the listeners
    // have heard that the old battle is left, and through fight(), which settles the matter if one
    // of them has started a battle meanwhile.
    const auto next = std::move(m_next);
    removeBattle();
    ResponderManager::dispatch(Event::BattleLeft);
    if (next) fight(*next);
}

// Resets clock, speed, pause and queue, but leaves item, type and input alone, so it does not end
// a battle.
void BattleManager::resetBattle()
{
    m_speed = 1;
    m_time = 0;
    m_retreated = false;
    m_pause.end();
    m_queue.clear();
}

void BattleManager::setBattlePause(bool paused)
{
    if (paused) m_pause.hold(BattlePause::By::Story, true);
    else m_pause.end();
}

void BattleManager::process(float dt)
{
    // Held for the whole tick, as the item or a message may remove the battle while its own code
    // is still running.
    const auto item = m_item;
    if (m_pause || !item) return;
    // Scales real time to battle time: a tick of 0.05 at speed 2 moves the clock by 0.1. The item
    // and the due times of messages both follow this scaled clock.
    dt *= m_speed;
    m_time += dt;
    // Runs before the queue, so a message that it adds for the new time can be played in this same
    // tick.
    item->process(dt);
    processMsg();
    if (item != m_item || m_state != BattleState::Ended) return;
    // A result that is still queued will be played in its turn; the item is asked to wait for one
    // just when none is there. This repeats with each tick until the state changes.
    if (std::ranges::count(m_queue, int{MsgId::SCBattleResult}, &BattleMsgQueueItem::id) == 0) item->awaitResult();
}

// ---- What the battle is made of

FightModuleInterface* BattleManager::getBattleModule() const { return m_item ? m_item->getModule() : nullptr; }
BattleTroopInfo* BattleManager::getAtkTroopInfo(const std::string& troopId) const
{
    return m_info ? m_info->getAtkTroopInfo(troopId) : nullptr;
}
BattleSkillInfo* BattleManager::getAtkSkillInfo(int sn) const { return m_info ? m_info->getAtkSkillInfo(sn) : nullptr; }
const BattleSuperWeaponUnit* BattleManager::getAtkSuperWeapon() const { return m_info ? &m_info->getAtkSuperWeapon() : nullptr; }
int BattleManager::getSkillCommand() const { return m_info ? m_info->skillCommand : 0; }

void BattleManager::setSkillCommond(int points)
{
    if (m_info) m_info->setSkillCommand(points);
}

void BattleManager::getBuildingResourcesInfo(const std::string& buildingId, std::vector<BattleBuildingResourceInfo>& out) const
{
    if (!m_info) return;
    // Of several with that id the last.
    const auto buildings = m_info->buildings | std::views::reverse;
    if (const auto building = std::ranges::find(buildings, buildingId, &BattleBuildingInfo::id); building != buildings.end())
        out = building->resources;
}

bool BattleManager::isPassableForAreaValue(int x, int y, int mask) const
{
    const FightServer* server = FightServer::Instance();
    return (server ? server->getCastAreas() : m_crew->castAreas).allows(x, y, static_cast<uint8_t>(mask));
}

// ---- Which troop comes next

// Those that land on the beach come last, and not while it is locked.
BattleTroopInfo* BattleManager::getAvailableTroopInfo() const
{
    if (!m_info) return nullptr;
    BattleTroopInfo* onBeach = nullptr;
    for (BattleTroopInfo& troop : m_info->atkTroops) {
        if (!isEligible(troop)) continue;
        // The comparison is exact: a troop that may land on the beach and elsewhere too is
        // returned here like any other.
        if (troop.dropAreaMask != AreaBit::Beach) return &troop;
        if (!onBeach) onBeach = &troop;
    }
    // Without a screen there is no lock, so the first beach troop found is returned.
    const FightModuleInterface* screen = getBattleModule();
    return screen && screen->isLockBeach() ? nullptr : onBeach;
}

BattleTroopInfo* BattleManager::getNextCastTroopInfo(const std::string& troopId, bool sameAir) const
{
    const BattleTroopInfo* last = getAtkTroopInfo(troopId);
    if (!last) return nullptr;
    auto& troops = m_info->atkTroops;
    // Valid because the troop found lies in this same array; the distance between the pointers is
    // its index.
    const auto lastIndex = static_cast<size_t>(last - troops.data());
    for (size_t step = 1; step < troops.size(); ++step) {
        // Goes once round the circle, starting behind the last troop: with four troops and the
        // last at index 2 the order is 3, 0, 1.
        BattleTroopInfo& troop = troops[(lastIndex + step) % troops.size()];
        if (!isEligible(troop) || troop.id == troopId) continue;
        if (sameAir && troop.air != last->air) continue;
        // Outside sea battles the landing area plays no part in the choice.
        if (m_info->isInSeaBattle() && troop.dropAreaMask != last->dropAreaMask) continue;
        return &troop;
    }
    return nullptr;
}

void BattleManager::setTroopCasted(const std::string& troopId)
{
    // An unavailable troop is skipped by both searches above; its entry stays, so the indices of
    // the others do not shift.
    if (BattleTroopInfo* troop = getAtkTroopInfo(troopId)) troop->available = false;
}

static const auto skillBinding = engine::ScriptClass<BattleSkillInfo>("varnmamager", "varn.BattleSkillInfo");

// Scripts may leave out the guide of playLocalReport, which the lambda then takes as 0, just as
// the default argument does in C++.
static const auto managerBinding =
    engine::ScriptClass<BattleManager>("varnmamager", "varn.BattleManager")
        .fn<&BattleManager::Instance>("Instance")
        .fn<&BattleManager::getType>("getType")
        .fn<&BattleManager::getState>("getState")
        .fn<&BattleManager::inBattle>("inBattle")
        .fn<&BattleManager::getTime>("getTime")
        .fn<&BattleManager::getTotalTime>("getTotalTime")
        .fn<&BattleManager::getPlaySpeed>("getPlaySpeed")
        .fn<&BattleManager::setPlaySpeed>("setPlaySpeed")
        .fn<&BattleManager::isBattlePause>("isBattlePause")
        .fn<&BattleManager::setBattlePause>("setBattlePause")
        .fn<&BattleManager::isInRetreat>("isInRetreat")
        .fn<&BattleManager::retreatBattle>("retreatBattle")
        .fn<&BattleManager::isDefender>("isDefender")
        .fn<&BattleManager::isForGuide>("isForGuide")
        .fn<&BattleManager::getSkillCommand>("getSkillCommand")
        .fn<&BattleManager::setSkillCommond>("setSkillCommond")
        .fn<&BattleManager::getAtkSkillInfo>("getAtkSkillInfo")
        .fn<&BattleManager::setTroopCasted>("setTroopCasted")
        .fn<&BattleManager::isPassableForAreaValue>("isPassableForAreaValue")
        .fn<[](BattleManager& self) { return self.getGroupSelectAudio(); }>("getGroupSelectAudio")
        .fn<[](BattleManager& self) { return self.getGroupMassAudio(); }>("getGroupMassAudio")
        .fn<[](BattleManager& self, const std::string& path, std::optional<int> guide) { self.playLocalReport(path, guide.value_or(0)); }>(
            "playLocalReport")
        .fn<&BattleManager::playCacheReport>("playCacheReport")
        .fn<&BattleManager::endBattle>("endBattle")
        .fn<&BattleManager::removeBattle>("removeBattle")
        .fn<&BattleManager::resetBattle>("resetBattle");

} // namespace varn
