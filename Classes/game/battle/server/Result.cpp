// How a battle stands and ends, and what the game server is told of it.
#include "game/battle/server/Battle.h"

#include "game/net/requests/FightCSHelper.h"

#include <battle.pb.h>
#include <battle_events.fwd.h>
#include <battle_events.pb.h>

namespace varn {

namespace {

// The result messages are separate generated types that share only the names of their setters,
// hence a template.
template <class Entry>
void fillResult(Entry& entry, const FightUnitData& unit)
{
    entry.set_id(unit.id);
    entry.set_hp(unit.hp);
}

template <class Entry, class Units>
void addResults(std::vector<Entry>& results, const Units& units)
{
    for (const FightUnitData* unit : units) fillResult(results.emplace_back(), *unit);
}

// For the request, which it then belongs to; null when the attacker brought none.
msg::DBattleSuperWeaponCSResult* newSuperWeaponResult(const FightDataManager& world)
{
    // The first super weapon in the list is the one reported. Its entry alone also carries the
    // full hit points.
    for (const FightUnitData* unit : world.getAtkArmies()) {
        if (!unit->isSuperWeapon) continue;
        auto* result = new msg::DBattleSuperWeaponCSResult();
        fillResult(*result, *unit);
        result->set_maxhp(unit->maxHp);
        return result;
    }
    return nullptr;
}

std::vector<msg::DBattleValidationCommand> commandsOf(const FightDataManager& world)
{
    std::vector<msg::DBattleValidationCommand> commands;
    // Kept in the order in which the world lists them, each with what was left after the change.
    for (const FightDataManager::CommandChange& change : world.getCommandChanges()) {
        msg::DBattleValidationCommand& command = commands.emplace_back();
        command.set_building(change.buildingId);
        command.set_skill(change.skill);
        command.set_usecount(change.useCount);
        command.set_change(change.change);
        command.set_left(change.left);
    }
    return commands;
}

void fillTriggerCommand(msg::DTriggerEffectCommand& command, int32_t triggerSn, const std::vector<std::pair<int32_t, int32_t>>& changes)
{
    command.set_triggersn(triggerSn);
    // One entry for each pair of effect and change; an empty list leaves just the trigger's sn.
    for (const auto& [effectSn, change] : changes) {
        msg::DTriggerEffectCommandVal& value = *command.add_values();
        value.set_effectsn(effectSn);
        value.set_value(change);
    }
}

void fillShots(msg::DUnitBulletData& entry, const BulletCheckData& shots)
{
    // The values are matched to the fields by position: values[0] goes into the field declared
    // first, values[1] into the second. The message must therefore begin with at least as many
    // int32 fields, in the same order as the array. Moving a field in the proto file would shift
    // the numbers without an error, and one of another type makes SetInt32 fail.
    for (int field = 0; field < std::ssize(shots.values); ++field)
        entry.GetReflection()->SetInt32(&entry, entry.GetDescriptor()->field(field), shots.values[static_cast<size_t>(field)]);
    entry.set_firecount(shots.fireCount);
}

void fillCheckData(msg::DUnitCheckData& entry, const FightUnitData& unit)
{
    entry.set_id(unit.id);
    // Calling mutable_hpdata() is what creates the part, so a unit without this check sends none
    // at all rather than zeros.
    if (unit.hpCheck) {
        entry.mutable_hpdata()->set_subhp(unit.hpCheck->getSubHp());
        entry.mutable_hpdata()->set_addhp(unit.hpCheck->getAddHp());
        entry.mutable_hpdata()->set_overhp(unit.hpCheck->getOverHp());
    }
    if (!unit.bulletCheck) return;
    // One entry per hash, but the hash itself is not sent.
    for (const auto& [hash, shots] : unit.bulletCheck->getData()) fillShots(*entry.add_bulletdatas(), shots);
}

BattleRealTimeData realTimeDataOf(const FightDataManager& world, int32_t battleType)
{
    // Every type but these two is judged by the common rules of getRealTimeCliData().
    switch (battleType) {
    case BattleType::NpcAttack: return world.getRealTimeNPCAttData();
    case BattleType::Boss: return world.getRealTimeBossAttData();
    default: return world.getRealTimeCliData();
    }
}

} // namespace

void FightServer::doRealTimeData(Battle& battle)
{
    const BattleRealTimeData data = realTimeDataOf(*battle.world, battle.info.battleType);
    // The new standing is stored in the same step that compares it with the old one, so a message
    // goes out only on a change. It is stored before the message is sent, so a handler that leads
    // back here does not send it again.
    if (std::exchange(battle.reported, data) != data) {
        msg::SCBattleRealTimeData message;
        message.set_percent(data.percent);
        message.set_stars(data.stars);
        SCBattleRealTimeData(message);
    }
    // The state is asked again because a handler of the message above may have called end().
    // Without this the battle would finish twice.
    if (data.ended && m_state == State::Running) finish(battle, 0);
}

void FightServer::finish(Battle& battle, int32_t result)
{
    // Comes first, so that whatever the steps below set off finds the battle ended and cannot
    // finish it again.
    m_state = State::Ended;
    battle.units->setAllFightUnitWaitRemoved();
    // Must come before SCFightEnd, whose handler may remove the battle and with it the data read
    // here.
    if (battle.info.isSaveCheckData()) sendUnitCheckData(*battle.world);
    msg::SCFightEnd message;
    message.set_rettag(result);
    SCFightEnd(message);
}

// Only into the record: the game server reads it there.
void FightServer::sendUnitCheckData(const FightDataManager& world)
{
    msg::SCUnitCheckData message;
    // Both the message and its place in the record have the battle time of the end.
    message.set_timestamp(m_time);
    for (const auto* records : {&world.getAtkArmies(), &world.getDefArmies(), &world.getDefBuildingInfo()})
        for (const FightUnitData* unit : *records)
            if (unit->hpCheck || unit->bulletCheck) fillCheckData(*message.add_checkdatas(), *unit);
    m_recorder.addMessage(m_time, MsgId::SCUnitCheckData, message);
}

void FightServer::sendBattleEndMesage(int32_t result) const
{
    // Works until remove(), and does not ask whether the battle has ended. The result is the
    // caller's: the one given to finish() is not kept.
    if (!m_battle) return;
    const FightDataManager& world = *m_battle->world;
    std::vector<msg::DBattleSoldierResult> soldiers;
    // Attackers and defenders share one list, attackers first; buildings have their own.
    addResults(soldiers, world.getAtkArmies());
    addResults(soldiers, world.getDefArmies());
    std::vector<msg::DBattleBuildingResult> buildings;
    addResults(buildings, world.getDefBuildingInfo());
    std::vector<msg::DTriggerCommand> triggerCommands;
    // Three levels deep: unit, trigger, then pairs of effect and change.
    for (const auto& [unitId, triggers] : m_battle->triggerCommandChanges) {
        msg::DTriggerCommand& command = triggerCommands.emplace_back();
        command.set_id(unitId);
        for (const auto& [triggerSn, changes] : triggers) fillTriggerCommand(*command.add_effects(), triggerSn, changes);
    }
    // The duration goes out in whole milliseconds, 12.5 s as 12500. It leaves out the overlong
    // frames and so may be shorter than the battle time.
    FightCSHelper::CSBattleResult(m_battle->info.base.battleId, soldiers, buildings, commandsOf(world), m_battle->info.battleType, result,
                                  truncated(m_battle->duration * 1000.0), newSuperWeaponResult(world), triggerCommands);
}

} // namespace varn
