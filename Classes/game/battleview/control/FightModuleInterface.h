// The display side of a battle as the controller sees it: one hook for each message that shows something.
// A hook acts at once and keeps nothing of its message. Positions in messages are points of the battle grid.
#pragma once

#include "engine/base/Geometry.h"

#include <battle_events.fwd.h>

#include <string>
#include <vector>

namespace varn {

class FightActor;
class ConfResCsb;

class FightModuleInterface {
public:
    virtual ~FightModuleInterface() = default;

    virtual void addFightUnit(const msg::DFightUnit& unit) = 0;
    virtual void addBossFightUnit(const msg::DFightUnit& boss, const std::vector<const msg::DFightUnit*>& parts) = 0;
    virtual void addTroop(const msg::SCTroopAdd& message) = 0;
    virtual void addMove(const std::string& id, const std::vector<engine::Vec2>& path) = 0;
    virtual void addStop(const std::string& id, const engine::Vec2& point) = 0;
    virtual void addAtk(const msg::SCFightAtk& message) = 0;
    virtual void addImmobilize(const msg::SCFightImmobilize& message) = 0;
    virtual void addActive(const msg::SCFightActive& message) = 0;
    virtual void addHpChange(const msg::SCFightHpChg& message) = 0;
    virtual void addSpeedChange(const msg::SCFightMoveSpeedChg& message) = 0;
    virtual void addDie(const msg::SCFightDie& message) = 0;
    virtual void addRetreat(const msg::SCFightUnitRetreat&) {}
    virtual void addFlameBegin(const msg::SCBattleFlameBegin&) {}
    virtual void addFlameEnd(const msg::SCBattleFlameEnd&) {}
    virtual void addFlamed(const msg::SCBattleFlamed&) {}
    virtual void addNPCAttTroop(const msg::SCNpcTroopAdd& message) = 0;
    virtual void addKillone(const msg::SCFightKillone& message) = 0;
    virtual void addHurtRecovery(const msg::SCFightHurtRecovery& message) = 0;
    virtual void addUnlockBeach() = 0;
    virtual void addPlaneTakeOff(const msg::SCPlaneTakeOff& message) = 0;
    virtual void addPlaneLanding(const msg::SCPlaneLanding& message) = 0;
    virtual void addFightTransform(const msg::SCFightTransform& message) = 0;
    virtual void addFightTransformOver(const msg::SCFightTransformOver& message) = 0;
    virtual void addSuperWeaponAdd(const msg::SCSuperWeaponAdd& message) = 0;
    virtual void addSuperWeaponSkillStart(const msg::SCSuperWeaponSkillStart& message) = 0;
    virtual void addSuperWeaponSkillEnd(const msg::SCSuperWeaponSkillEnd& message) = 0;
    virtual void addHeroUnitAdd(const msg::SCHeroUnitAdd& message) = 0;
    virtual void addTriggerLineInfo(const msg::SCTriggerLineInfo& message) = 0;

    // Asked by an actor: an animation of its own that lies under or over all units.
    virtual void addBattleAniPlay(FightActor* actor, const ConfResCsb* row) = 0;
    // Troops that land on the beach are not offered while it is locked.
    virtual bool isLockBeach() const = 0;
};

} // namespace varn
