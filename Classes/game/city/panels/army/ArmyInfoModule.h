// A kind of unit at the level that the player has researched. The scripts hear of each step in which it is filled.
#pragma once

#include "game/ui/PanelModule.h"

namespace engine {
class Sprite;
}

namespace varn {

class ConfActor;
class ConfTech;

class ArmyInfoModule : public PanelModule {
    PANEL_CLASS
public:
    static void open(int32_t actorType, int32_t actorSn, bool landingShip);
    // What a landing ship carries is shown without skins and military technologies.
    void setData(int32_t actorType, int32_t actorSn, bool landingShip);
    engine::Sprite* getIconImage() const;

private:
    void updateView(const ConfActor& unit, const ConfTech* tech, bool landingShip);

    engine::WeakPtr<engine::Sprite> m_photo;
};

} // namespace varn
