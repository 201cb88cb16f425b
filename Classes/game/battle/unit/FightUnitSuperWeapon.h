// The heavy unit that a side brings along. Its strength is the sum of its level, star, skin and extensions. Once a
// battle it may use its skill: for a while it then has other weapons and further triggers.
#pragma once

#include "game/battle/unit/FightUnit.h"

namespace varn {

class FightUnitSuperWeapon : public FightUnit {
public:
    FightUnitSuperWeapon(FightServer& battle, FightUnitData& record);

    void enterBattle() override;
    void process(float dt, float time) override;
    bool skillStart() override;
    float getSight() const override;
    float getRange() const override { return getMaxRange(); }
    float getMaxRange() const override;
    void createTriggerList(TriggerList& items) override;

private:
    enum class SkillState { Unused, Running, Ended };

    void addWeapon(size_t slot, std::vector<FUWeapon>& set) const;
    float rangeBonus() const;
    void skillEnd();
    void changeWeapons();
    void takeTargetMasks();

    // The set that it does not use just now.
    std::vector<FUWeapon> m_spareWeapons;
    SkillState m_skillState = SkillState::Unused;
    float m_skillTimeLeft = 0;
};

} // namespace varn
