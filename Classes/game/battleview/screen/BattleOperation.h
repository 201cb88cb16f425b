// What the next tap on the battlefield will do. Entering an operation first leaves the one before, and tells its button.
#pragma once

#include <cstdint>
#include <string>

namespace varn {

enum class EBattleOperation { None, AddTroop, AddSkill, Group, SuperWeapon };

class BattleOperation {
public:
    void enterAddTroop(const std::string& troopId) { enter(EBattleOperation::AddTroop, 0, troopId); }
    void enterAddSkill(int32_t sn)
    {
        enter(EBattleOperation::AddSkill, sn, m_kind == EBattleOperation::SuperWeapon ? std::string() : m_id);
    }
    void enterGroupOperation(int32_t group);
    void enterSuperWeapon(const std::string& unitId) { enter(EBattleOperation::SuperWeapon, 0, unitId); }
    void exitOperation();
    // Tells nobody.
    void clearOperation() { *this = {}; }

    EBattleOperation kind() const { return m_kind; }
    // The skill or the group.
    int32_t number() const { return m_number; }
    // The troop or the super weapon; of a skill the troop that waits behind it.
    const std::string& id() const { return m_id; }
    // The skill that calls all groups together.
    bool isSkillMass() const;

private:
    void enter(EBattleOperation kind, int32_t number, std::string id);

    EBattleOperation m_kind = EBattleOperation::None;
    int32_t m_number = 0;
    std::string m_id;
};

} // namespace varn
