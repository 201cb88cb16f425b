// The button of one skill, with its price in command points. It is grey while that cannot be paid.
#pragma once

#include "game/battle/input/BattleRecords.h"
#include "game/battleview/hud/BattleButton.h"

namespace varn {

class BattleSkillItem : public BattleButton {
public:
    ENGINE_CREATE(BattleSkillItem)
    bool init() override;
    void setData(const BattleSkillInfo& skill);
    int32_t getSkillType() const;
    int32_t getCost() const { return m_skill.nextCost; }
    void onClick() override;

private:
    void setSelect(bool selected);
    void onUsed(int32_t nextCost);
    void updateSkillCommand();

    BattleSkillInfo m_skill;
};

} // namespace varn
