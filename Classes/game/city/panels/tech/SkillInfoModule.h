// A skill at the level that the player has researched.
#pragma once

#include "engine/node/Sprite.h"
#include "game/ui/PanelModule.h"

namespace varn {

class ConfSkill;

class SkillInfoModule : public PanelModule {
    PANEL_CLASS
public:
    static void open(int32_t sn);
    // Any level of it.
    void setData(int32_t sn);
    engine::Sprite* getIconImage() const { return m_pIconImage; }

private:
    void updateView(const ConfSkill& skill);

    int32_t m_sn = 0;
    engine::WeakPtr<engine::Sprite> m_pIconImage;
};

} // namespace varn
