// The player's commands. Each is checked against the battle as it stands, and answered as a remote server would.
#include "game/battle/server/Battle.h"

#include "game/battle/input/BattleDefUtil.h"
#include "game/battle/map/Grid.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConstantsModel.h"
#include "game/config/TemplateDataUtil.h"

#include <battle_events.pb.h>

namespace varn {

using engine::Vec2;

namespace {

constexpr float kGroupOrderSeconds = 10;

// A large troop on the ground is shown a few at a time, which spares the screen a long frame.
bool comesGradually(const BattleTroopInfo& troop, bool firstBattle)
{
    ConstantsModel& constants = *ConstantsModel::Instance();
    // The first battle overrides only the switch; the troop still has to be on the ground and
    // large enough. With the default of 7, it takes eight soldiers.
    return (firstBattle || constants.getConstantBool("ENABLE_ADD_TROOP_PROCESS", false)) && !troop.air &&
           std::ssize(troop.soldiers) > constants.getConstantInt("ADD_TROOP_PROCESS_UNIT_SIZE", 7);
}

// An aim may lie beside the map, but not anywhere.
bool isNearMap(float x, float y)
{
    // The comparison also fails for NaN and infinity, so neither gets into the battle as an aim.
    constexpr float kLimit = 1000000;
    return std::abs(x) < kLimit && std::abs(y) < kLimit;
}

void listTroops(msg::SCFightRetreat& message, const FightDataManager& world)
{
    for (const auto& [id, troop] : world.getTroops()) {
        if (!troop.isAtker || troop.members.empty()) continue;
        msg::DRetreatTroop& entry = *message.add_troops();
        entry.set_id(id);
        entry.set_bornx(troop.position.x);
        entry.set_borny(troop.position.y);
    }
}

} // namespace

// Like the other commands, this works inside run(): without a battle nothing happens and no answer
// comes, and a Removed thrown on the way ends the command there. A refused troop is still
// answered, with success false; for an unknown id the type is 0.
void FightServer::CSTroopAdd(const std::string& troopId, int32_t x, int32_t y)
{
    run([&](Battle& battle) {
        const BattleTroopInfo* troop = battle.info.getAtkTroopInfo(troopId);
        // One shared bit is enough: a troop for Ground (2) may land on a cell with Air and Ground
        // (3). The test for null has to stay in front, as the later ones read the troop.
        const bool allowed = troop && troop->available && !battle.world->isShutOut(*troop) && (getCastArea(x, y) & troop->areaMask);
        if (allowed) battle.spawner.dropTroop(*troop, {x, y}, comesGradually(*troop, m_gradualDropFirstBattle));

        msg::SCTroopAdd answer;
        answer.set_id(troopId);
        answer.set_success(allowed);
        // The request names a cell, the answer a point in grid space: cell (2,3) comes back as
        // (200, 280).
        answer.set_xpos(centreOf({x, y}).x);
        answer.set_ypos(centreOf({x, y}).y);
        answer.set_isairunit(troop && troop->air);
        answer.set_trooptype(troop ? TemplateDataUtil::getTroopAddType(troop->actorSn, troop->air, battle.info.isInSeaBattle()) : 0);
        SCTroopAdd(answer);
    });
}

// Unlike a troop, a refused drop is not answered here.
void FightServer::CSSuperWeaponAdd(int32_t x, int32_t y)
{
    run([&](Battle& battle) {
        const BattleSuperWeaponUnit& weapon = battle.info.getAtkSuperWeapon();
        if (weapon.isExist() && !weapon.isUsed() && (getCastArea(x, y) & weapon.getDroopAreaValue()))
            battle.spawner.dropSuperWeapon({x, y});
    });
}

void FightServer::CSSuperWeaponSkillStart(const std::string& unitId)
{
    run([&](Battle& battle) {
        if (FightUnit* unit = battle.units->getFightUnitById(unitId)) unit->skillStart();
    });
}

void FightServer::CSBattleSkillUse(int32_t sn, bool forTarget, int32_t cellX, int32_t cellY, float x, float y, const std::string& targetId)
{
    run([&](Battle& battle) {
        BattleSkillInfo* skill = battle.info.getAtkSkillInfo(sn);
        // The cell and the exact point are checked apart: the cell has to be on the grid, the
        // point only near the map. Points equal to the cost are enough, and an areaValue of 0 or
        // less allows any cell of the grid.
        const bool allowed =
            skill && !skill->isUsedUp() && battle.info.skillCommand >= skill->nextCost && battleMap().isGridValid(cellX, cellY) &&
            isNearMap(x, y) && (skill->conf->areaValue <= 0 || (getCastArea(cellX, cellY) & skill->conf->areaValue));
        msg::SCBattleSkillUse answer;
        // The same id goes to the answer and to the stored skill; CSBattleSkillUseRequest later
        // uses it to name the skill that it aims.
        answer.set_id(BattleDefUtil::getStringID());
        answer.set_sn(sn);
        answer.set_success(allowed);
        answer.set_xpos(x);
        answer.set_ypos(y);
        answer.set_beforecasting(true);
        answer.set_operable(allowed && PlayerSkills::needsAim(*skill->conf));
        if (allowed) {
            // Has to come before nextCostPoint(), so that the player is charged the cost that was
            // checked above. The answer reads nextCost only after that call.
            doSkillCommandChange({}, sn, skill->useCount + 1, -skill->nextCost);
            battle.skills.add({answer.id(), skill->conf, forTarget, {x, y}, battle.units->getFightUnitById(targetId)});
            skill->nextCostPoint();
        }
        answer.set_nextcommand(skill ? skill->nextCost : 0);
        SCBattleSkillUse(answer);
    });
}

void FightServer::CSBattleSkillUseRequest(const std::string& skillUseId, float x, float y)
{
    run([&](Battle& battle) {
        // Only an aim that the skill accepts is passed on; otherwise there is no answer.
        if (!isNearMap(x, y) || !battle.skills.aim(skillUseId, {x, y})) return;
        msg::SCBattleSkillUseRequest answer;
        answer.set_id(skillUseId);
        answer.set_xpos(x);
        answer.set_ypos(y);
        SCBattleSkillUseRequest(answer);
    });
}

void FightServer::CSBattleGroupOperation(int32_t groupId, bool forTarget, float x, float y, const std::string& targetId)
{
    run([&](Battle& battle) {
        // The point has to lie on the map even when the order is meant for a unit.
        if (!battleMap().isPixPosValid(x, y)) return;
        BattleMassInfo order{
            .startTime = m_time,
            .duration = kGroupOrderSeconds,
            .toUnit = forTarget,
            .groupId = groupId,
            .target = battle.units->getFightUnitById(targetId),
            .position = {x, y}};
        order.init();
        battle.units->addMassInfo(order);
    });
}

void FightServer::CSFightRetreat()
{
    run([&](Battle& battle) {
        // Set ahead of the answer and of doRetreat(), so that whatever those calls set off already
        // finds the battle retreating.
        m_retreating = m_realTimeDirty = true;
        msg::SCFightRetreat answer;
        answer.set_success(true);
        listTroops(answer, *battle.world);
        const BattleSuperWeaponUnit& weapon = battle.info.getAtkSuperWeapon();
        // The weapon's unit may not be found even though the weapon exists; the three fields then
        // stay unset.
        if (const FightUnit* unit = weapon.isExist() ? battle.units->getFightUnitById(weapon.getBattleId()) : nullptr) {
            answer.set_superweaponanisn(weapon.getRetreatGroundAnimationSn());
            answer.set_superweaponbornx(unit->data->bornX);
            answer.set_superweaponborny(unit->data->bornY);
        }
        SCFightRetreat(answer);
        // Comes last, because the answer lists the troops and the weapon's unit as they stood
        // before the retreat.
        battle.units->doRetreat();
    });
}

} // namespace varn
