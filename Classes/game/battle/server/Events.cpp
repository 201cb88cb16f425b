// What happens in a battle, put into its messages.
#include "game/battle/server/Battle.h"

#include "game/config/ConfBuilding.h"
#include "game/config/ConfSuperWeapon.h"
#include "game/config/ConfSuperWeaponSkinData.h"
#include "game/config/ConfSuperWeaponStar.h"
#include "game/config/ConfWeapon.h"
#include "game/model/Types.h"
#include "game/net/handlers/MsgHelper.h"

#include <battle.pb.h>
#include <battle_events.pb.h>
#include <shared.pb.h>

namespace varn {

using engine::Vec2;

namespace {

void fill(msg::DVector2& point, const Vec2& position)
{
    point.set_x(position.x);
    point.set_y(position.y);
}

void fill(msg::DBattleReportHumanInfo& entry, const msg::DBattleHumanInfo& player)
{
    // The two optional fields are copied only when the player has them, so a field absent there
    // stays absent in the report instead of being set to an empty or zero value.
    entry.set_id(player.id());
    entry.set_name(player.name());
    entry.set_level(player.level());
    if (player.has_unionname()) entry.set_unionname(player.unionname());
    if (player.has_localetype()) entry.set_localetype(player.localetype());
}

// Shared by doFightUnitAdd and doBossAdd, so ordinary units, boss bodies and boss weapons are
// described by the same fields.
void setDFightUnitData(msg::DFightUnit& entry, const FightUnitData& unit)
{
    // Slots past the end of the list give 0, so a unit with one weapon sends its number as weapon1
    // and 0 as weapon2.
    const auto weapon = [&unit](size_t index) { return index < unit.weapons.size() ? unit.weapons[index].weaponSn : 0; };
    entry.set_id(unit.id);
    entry.set_sn(unit.sn);
    entry.set_type(unit.type);
    entry.set_isatker(unit.isAtker);
    fill(*entry.mutable_pos(), unit.position());
    entry.set_xgrid(unit.xgrid);
    entry.set_ygrid(unit.ygrid);
    entry.set_hp(unit.hp);
    entry.set_maxhp(unit.hp);
    entry.set_direction(0);
    entry.set_groupid(unit.groupId);
    entry.set_troopid(unit.troopId);
    entry.set_hide(unit.hide);
    entry.set_status(unit.status);
    entry.set_weapon1(weapon(0));
    entry.set_weapon2(weapon(1));
    entry.set_skinsn(unit.skinSn);
    entry.set_parentid(unit.parentId);
    entry.set_issummoning(unit.isSummoning);
    entry.set_index(unit.index);
    // The fields below are read through the super weapon's config rows. Leaving here keeps those
    // pointers untouched for other units; a unit with the flag set must have both rows.
    if (!unit.isSuperWeapon) return;
    entry.set_superweaponsn(unit.superWeaponConf->sn);
    entry.set_superweaponskinsn(unit.superWeaponSkinDataConf->sn);
    entry.set_speed(unit.moveSpeed);
}

// A message that names a unit.
template <class Message>
Message about(const std::string& id)
{
    // Message cannot be deduced from the argument, so callers name it. Only the id is set, and
    // everything else stays at its protobuf default until the caller fills it in.
    Message message;
    message.set_id(id);
    return message;
}

} // namespace

// The way out for the messages listed in emitted.def: stamp, hand to the handler, then record. A
// handler or check that throws leaves the message unrecorded, and the recorder gets the message as
// the handler left it, since both work on the same object.
template <class Message>
void FightServer::emit(Message& message, int id, void (*handler)(google::protobuf::Message*))
{
    // Taken before the handler runs, so that the check after it is made against the battle this
    // call began with and not against whatever m_battle holds by then.
    const Battle* battle = m_battle.get();
    // Decided at compile time: a message type without a timestamp field compiles as well and just
    // goes without the stamp.
    if constexpr (requires { message.set_timestamp(m_time); }) message.set_timestamp(m_time);
    handler(&message);
    throwIfRemoved(battle);
    m_recorder.addMessage(m_time, id, message);
}

#define EMITTED(Name) \
    void FightServer::Name(msg::Name& message) { emit(message, MsgId::Name, &MsgHelper::Name); }
#include "game/battle/server/emitted.def"
#undef EMITTED

// The events that say nothing but whom they are about.
#define TELL(method, Name)                          \
    void FightServer::method(const std::string& id) \
    {                                               \
        auto message = about<msg::Name>(id);        \
        Name(message);                              \
    }
// The first argument is the method to define. The second is used both as the message type and as
// the sending method, so it has to be one that FightServer can emit.
TELL(doFightUnitActive, SCFightActive)
TELL(doFightUnitImmobilize, SCFightImmobilize)
TELL(doSkillCureBegin, SCBattleSkillCureBegin)
TELL(doSkillCureEnd, SCBattleSkillCureEnd)
TELL(doDomeOpen, SCBattleOpenDome)
TELL(doFlameEnd, SCBattleFlameEnd)
#undef TELL

void FightServer::doSCFightBegin(const msg::SCBattleInfo& info)
{
    auto message = about<msg::SCFightBegin>(std::to_string(info.battleid()));
    message.set_type(info.battletype());
    fill(*message.mutable_attacker(), info.attacker());
    fill(*message.mutable_defencer(), info.defencer());
    // A sea battle has its own type of headquarters, and looking for the land type there would
    // leave the level out.
    const int32_t headquarters = getBattleInfo().isInSeaBattle() ? BuildingType::SeaHeadquarters : BuildingType::Headquarters;
    const auto building = std::ranges::find(info.buildings(), headquarters, &msg::DBattleBuilding::type);
    // With no headquarters among the buildings, or no config row for its sn, the level stays unset
    // and the message still goes out. The end test comes first because the iterator may be
    // dereferenced only after it.
    if (const auto* row = building != info.buildings().end() ? rowOf<ConfBuilding>(building->sn()) : nullptr)
        message.set_headquarterslv(row->level);
    SCFightBegin(message);
}

void FightServer::doFightUnitAdd(std::span<FightUnitData* const> units)
{
    // No units, no message; otherwise all of them travel together in a single one.
    if (units.empty()) return;
    msg::SCFightUnitAdd message;
    for (const FightUnitData* unit : units) setDFightUnitData(*message.add_fightunit(), *unit);
    SCFightUnitAdd(message);
}

void FightServer::doBossAdd(const FightUnitData& body, std::span<FightUnitData* const> weapons)
{
    // Body and weapons share one message, so a receiver gets the boss as a whole and not piece by
    // piece.
    msg::SCBossFightUnitAdd message;
    setDFightUnitData(*message.add_bodyunit(), body);
    for (const FightUnitData* weapon : weapons) setDFightUnitData(*message.add_weaponsunits(), *weapon);
    SCBossFightUnitAdd(message);
}

void FightServer::doFightUnitMove(const std::string& id, const std::vector<Vec2>& path)
{
    auto message = about<msg::SCFightMove>(id);
    // The points keep the order of the path. An empty path gives a message with an id and no
    // points.
    for (const Vec2& point : path) fill(*message.add_poses(), point);
    SCFightMove(message);
}

void FightServer::doFightUnitStop(const std::string& id, const Vec2& position)
{
    auto message = about<msg::SCFightStop>(id);
    fill(*message.mutable_pos(), position);
    SCFightStop(message);
}

void FightServer::doFightUnitAttack(const SBulletData& bullet)
{
    auto message = about<msg::SCFightAtk>(bullet.id);
    message.set_atkid(bullet.shooter.id());
    // A bullet that intercepts is aimed at another bullet, so the target id is then a bullet's and
    // not a unit's. The flag set by set_isbullethit below tells the receiver which of the two it
    // is.
    message.set_targetid(bullet.isInterception() ? bullet.targetBulletId : bullet.target.id());
    message.set_time(bullet.flightTime);
    message.set_dmg(bullet.shot.damage);
    message.set_weapon(bullet.weapon->sn);
    message.set_isbullethit(bullet.isInterception());
    for (const Vec2& point : bullet.scatterPoints) fill(*message.add_splash(), point);
    SCFightAtk(message);
}

void FightServer::doFightUnitHpChange(const FightUnitData& unit, const std::string& attackerId, int32_t weaponSn, bool recovered,
                                      DamageSource source, int32_t param)
{
    // Set before the message is emitted, so the mark stands even if emit throws. The hit points
    // are read from the record, so the caller must have changed them before calling.
    m_realTimeDirty = true;
    auto message = about<msg::SCFightHpChg>(unit.id);
    message.set_hp(unit.hp);
    message.set_maxhp(unit.maxHp);
    message.set_atkid(attackerId);
    message.set_weapon(weaponSn);
    message.set_isown(recovered);
    message.set_damagesource(static_cast<int32_t>(source));
    message.set_srcparam(param);
    SCFightHpChg(message);
}

void FightServer::doFightUnitHurtRecover(const std::string& id, int32_t hp)
{
    auto message = about<msg::SCFightHurtRecovery>(id);
    message.set_hp(hp);
    SCFightHurtRecovery(message);
}

void FightServer::doFightUnitMoveSpeedChange(const std::string& id, float speed, float addRate)
{
    auto message = about<msg::SCFightMoveSpeedChg>(id);
    message.set_speed(speed);
    message.set_addrate(addRate);
    SCFightMoveSpeedChg(message);
}

void FightServer::doFightUnitRetreated(const std::string& id)
{
    // A retreat changes no hit points, yet it can end the battle through
    // isAtkersAllRetreatedOrDead, so the real-time data is marked here too.
    m_realTimeDirty = true;
    auto message = about<msg::SCFightUnitRetreat>(id);
    SCFightUnitRetreat(message);
}

void FightServer::doFightUnitDie(const std::string& id)
{
    // Loot and command points are settled before the death is told, so their messages come before
    // SCFightDie. An id that is not among the buildings, such as a soldier's, gives the death
    // message alone. The iterator points into the battle's own vector, which must not grow or
    // shrink while the two calls run.
    const std::vector<BattleBuildingInfo>& buildings = getBattleInfo().buildings;
    if (const auto building = std::ranges::find(buildings, id, &BattleBuildingInfo::id); building != buildings.end()) {
        if (!building->resources.empty()) doLoot(*building);
        // No skill was used to earn these points, so skill and use count are passed as 0.
        if (building->destroyPoint > 0) doSkillCommandChange(id, 0, 0, building->destroyPoint);
    }
    auto message = about<msg::SCFightDie>(id);
    SCFightDie(message);
}

void FightServer::doLoot(const BattleBuildingInfo& building)
{
    // One message covers all resources of the building, with one entry for each.
    msg::SCBattleResGet message;
    for (const BattleBuildingResourceInfo& resource : building.resources) {
        int32_t collected = 0, left = 0;
        // The battle info does the booking and gives the running total and the rest back through
        // the last two arguments, so this must run once per resource and before the entry is
        // filled.
        getBattleInfo().onResourceGet(resource.type, saturated(resource.initialAmount), collected, left);
        msg::DBattleResGetInfo& entry = *message.add_resinfos();
        entry.set_restype(resource.type);
        entry.set_getcount(saturated(resource.initialAmount));
        entry.set_totalget(collected);
        entry.set_leftcount(left);
    }
    SCBattleResGet(message);
}

void FightServer::doFightUnitKillone(const std::string& id, int32_t count)
{
    auto message = about<msg::SCFightKillone>(id);
    message.set_cnt(count);
    SCFightKillone(message);
}

void FightServer::doFightUnitRemove(const FightUnit& unit)
{
    // The steps run from the unit list to the troop, then the world's cells, then the beach. The
    // unit and its data are read to the end, so both must outlive their removal from the unit
    // list.
    FightDataManager& world = *m_battle->world;
    m_battle->units->removeFightUnit(unit);
    // A troop that dies out in the fight has not retreated.
    if (world.removeFromTroop(unit.data->troopId, unit.id()) == 0 && m_retreating) {
        // Sent when the count of remaining members is 0 during a retreat: a troop of three gives
        // 2, 1, 0, and the message goes out with the third.
        auto message = about<msg::SCTroopRetreated>(unit.data->troopId);
        SCTroopRetreated(message);
    }
    world.removeFightUnit(*unit.data);
    world.checkLockBeach();
}

void FightServer::doTargetChanged(const std::string& id, const std::string& targetId, TargetKind kind)
{
    auto message = about<msg::SCBattleTargetChanged>(id);
    message.set_targetid(targetId);
    message.set_targettype(static_cast<int32_t>(kind));
    SCBattleTargetChanged(message);
}

void FightServer::doFlameBegin(const std::string& id, int32_t weaponSn)
{
    auto message = about<msg::SCBattleFlameBegin>(id);
    message.set_weapon(weaponSn);
    SCBattleFlameBegin(message);
}

void FightServer::doFlamed(const std::string& id, float seconds)
{
    auto message = about<msg::SCBattleFlamed>(id);
    message.set_time(seconds);
    SCBattleFlamed(message);
}

void FightServer::doUnlockBeach()
{
    // There is no unit to name, so the message is sent without an id. checkLockBeach clears its
    // lock before calling, which keeps it from asking twice.
    msg::SCUnlockBeach message;
    SCUnlockBeach(message);
}

void FightServer::doPlaneTakeOff(const std::string& id, const Vec2& position)
{
    auto message = about<msg::SCPlaneTakeOff>(id);
    fill(*message.mutable_pos(), position);
    SCPlaneTakeOff(message);
}

void FightServer::doPlaneLanding(const std::string& id, float timeLeft)
{
    auto message = about<msg::SCPlaneLanding>(id);
    message.set_lefttime(timeLeft);
    SCPlaneLanding(message);
}

void FightServer::doUnitTransformOver(const std::string& id, EFightUnitActionStatus status)
{
    auto message = about<msg::SCFightTransformOver>(id);
    message.set_actiontype(static_cast<int32_t>(status));
    SCFightTransformOver(message);
}

void FightServer::doSuperWeaponSkillStart(const FightUnit& unit)
{
    // The start names the weapon, its star and its skin, so all three config rows must be present;
    // the end needs only the id and the side.
    auto message = about<msg::SCSuperWeaponSkillStart>(unit.id());
    message.set_isatker(unit.isAtker());
    message.set_sn(unit.data->superWeaponConf->sn);
    message.set_star(unit.data->superWeaponStarConf->sn);
    message.set_skinsn(unit.data->superWeaponSkinDataConf->sn);
    SCSuperWeaponSkillStart(message);
}

void FightServer::doSuperWeaponSkillEnd(const FightUnit& unit)
{
    auto message = about<msg::SCSuperWeaponSkillEnd>(unit.id());
    message.set_isatker(unit.isAtker());
    SCSuperWeaponSkillEnd(message);
}

// Gives the change that was made.
int32_t FightServer::changeCommandPoints(int32_t change, bool allowNegative)
{
    // With 3 points, a change of -5 leads to -2. Without allowNegative 0 is stored and the result
    // is -3; with it the result is -5, provided setSkillCommand keeps the value it is given.
    BattleInfo& info = getBattleInfo();
    // The sum is formed in 64 bits, so it cannot overflow before it is narrowed.
    const int32_t before = info.skillCommand, after = saturated(int64_t{before} + change);
    info.setSkillCommand(allowNegative ? after : std::max(after, 0));
    // Measured from what is stored now, so any limit that setSkillCommand applies is reflected in
    // the result too.
    return saturated(int64_t{info.skillCommand} - before);
}

void FightServer::reportCommandPoints(int32_t change, const std::string& buildingId)
{
    // The total is read from the battle info here, so the points must have been changed before
    // this call.
    msg::SCBattleSkillCommandChanged message;
    message.set_command(getBattleInfo().skillCommand);
    message.set_change(change);
    message.set_buildingid(buildingId);
    SCBattleSkillCommandChanged(message);
}

void FightServer::doSkillCommandChange(const std::string& buildingId, int32_t skill, int32_t useCount, int32_t change)
{
    // From here on change is what really happened and not what was asked for; the log entry and
    // the message both use it. Passing false keeps a cost from taking the points below 0.
    change = changeCommandPoints(change, false);
    m_battle->world->addCommandChangeInfo({buildingId, skill, useCount, change, getBattleInfo().skillCommand});
    reportCommandPoints(change, buildingId);
}

void FightServer::doTriggerEffectCommandChange(const std::string& unitId, int32_t triggerSn, int32_t effectSn, int32_t change,
                                               bool allowNegative)
{
    change = changeCommandPoints(change, allowNegative);
    // Kept by unit and trigger, in the order of the effects, instead of in the world's list of
    // command changes. The subscripts create missing entries on first use.
    m_battle->triggerCommandChanges[unitId][triggerSn].emplace_back(effectSn, change);
    // The message has a single field for the source, so the unit's id goes where a building's id
    // goes otherwise.
    reportCommandPoints(change, unitId);
}

} // namespace varn
