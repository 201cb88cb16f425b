// A building's description and properties at one level, beside its model, which looks around.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class ActorAnimation;
class BuildingData;
class ConfBuilding;

class BuildingDetailModule : public PanelModule {
    PANEL_CLASS
public:
    // A row of ConfBuilding, and the building of the city that it stands for, or 0.
    void setData(int32_t sn, int64_t id);
    ActorAnimation* getIconImage() const;

private:
    void updateView(const ConfBuilding& row);
    void showBunker(const BuildingData* building);
    void turnModel(float from);

    int64_t m_id = 0;
    engine::WeakPtr<ActorAnimation> m_model;
};

} // namespace varn
