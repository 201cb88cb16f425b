// The button of one troop: its picture, its hero, how many of it are alive, and while it trains the time that is left.
#pragma once

#include "game/battle/input/BattleRecords.h"
#include "game/battleview/hero/BuffIconHolder.h"
#include "game/battleview/hud/BattleButton.h"
#include "game/core/event/ProcessManager.h"

namespace varn {

class BattleTroopItem : public BattleButton, public IProcess, public BuffIconHolder {
public:
    ENGINE_CREATE(BattleTroopItem)
    bool init() override;
    // `defaultIcon` is the row of ConfActor whose picture a troop without a row of its own gets.
    virtual void setData(const BattleTroopInfo& troop, int32_t defaultIcon);
    const BattleTroopInfo& getTroop() const { return m_troop; }
    bool isUsed() const { return m_used; }

    void onClick() override;
    void setSelect(bool selected);
    void setUsed(bool used);
    void updateArmyNum(int32_t count);
    void updateBuffList(const std::vector<std::string>& images) override { showBuffIcons(images); }
    // In frame time.
    void process(float dt) override;

protected:
    // When the root is set.
    void initButton();

private:
    PanelPart photo() { return root().part("panel_shear.node_ArmyPhotoSmall"); }
    void showRemainTime();
    void showHero();
    void showClique();

    BattleTroopInfo m_troop;
    engine::WeakPtr<engine::Node> m_cliqueEffects; // landing troops have none
    bool m_used = false;
    bool m_hasHero = false;
    float m_sinceStep = 0;
};

// For a troop that lands on the beach: a lock until that is free.
class BattleBeachTroopItem : public BattleTroopItem {
public:
    ENGINE_CREATE(BattleBeachTroopItem)
    bool init() override;
    void setData(const BattleTroopInfo& troop, int32_t defaultIcon) override;
    void hideTroopItem() { DisplayUtil::PauseNodeAnimation(m_frame, 0); }
    void showTroopItem() { DisplayUtil::PlayNodeAnimationByName(m_frame, "animation", false); }

private:
    engine::WeakPtr<engine::Node> m_frame;
};

} // namespace varn
