// The button of the attacker's super weapon. The first click chooses it for the drop, the next one starts its skill,
// which it has once in a battle.
#pragma once

#include "engine/node/Shapes.h"
#include "game/battle/input/BattleSuperWeaponUnit.h"
#include "game/battleview/hero/BuffIconHolder.h"
#include "game/battleview/hud/BattleButton.h"

namespace varn {

class BattleSuperWeaponItem : public BattleButton, public BuffIconHolder {
public:
    enum class State { Waiting = 1, Dropped, SkillAsked, SkillRunning, SkillOver, Destroyed };

    ENGINE_CREATE(BattleSuperWeaponItem)
    bool init() override;
    void setData(const BattleSuperWeaponUnit& weapon);
    State getState() const { return m_state; }
    void onClick() override;
    void updateBuffList(const std::vector<std::string>& images) override { showBuffIcons(images); }

private:
    PanelPart icons() { return root().part("icon_clip1.icon_clip2.icon_clip3.icon_clip4.icon_clip5.icon_clip6"); }
    void listenToTheBattle();
    void setSelect(bool selected);
    void setIdling(bool idling);
    void setPressable(bool pressable) { DisplayUtil::SetButtonEnabled(m_root, "btn", pressable, false, false); }
    void showSkillIcon(bool skill);
    void onDropped();
    void onSkillStart();
    void onSkillEnd();
    void onDestroyed();
    void createTimer();
    void showSpent();

    BattleSuperWeaponUnit m_weapon;
    State m_state = State::Waiting;
    engine::WeakPtr<engine::ProgressTimer> m_timer;
};

} // namespace varn
