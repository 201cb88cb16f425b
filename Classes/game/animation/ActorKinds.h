// The families of actors that do more than act and turn: buildings, planes, ships and carriers. They know their parts
// by the names that the record gives them.
#pragma once

#include "game/animation/ActorAnimation.h"

namespace varn {

// Stands in a scaffold while it is upgraded; while it is rebuilt there is only the scaffold.
class BuildingActorAnimation : public ActorAnimation {
public:
    static BuildingActorAnimation* create(const std::string& id);

    void doAction(int action) override { doActionAndTurn(action, getAngle()); }
    void doTurn(float angle) override { doActionAndTurn(getCurAction(), angle); }
    void doActionAndTurn(int action, float angle) override;

    // The footprint in cells. There are scaffolds for squares of three to six.
    void setScaffold(int width, int height);
    void updateScaffold(int action);
    void setMainVisible(bool visible);
    // What is being trained, shown by the parts "qx".
    void playProjection(const std::string& faId);
    void stopProjection();
    // Shown by the frames of the parts "storage".
    void setStoragePercent(int percent);

protected:
    void updateInternalPositions() override { setPositionY(getHeight()); }

private:
    enum ScaffoldSide { Front = 1, Back = 2 };
    void addScaffold(engine::WeakPtr<engine::Node>& scaffold, ScaffoldSide side);
    std::vector<FAnimation*> sequencesNamed(const std::string& name) const;
    void showStorage();

    int m_storagePercent = 0;
    int m_scaffoldSize = 0; // none
    bool m_mainVisible = true;
    engine::WeakPtr<engine::Node> m_frontScaffold;
    engine::WeakPtr<engine::Node> m_backScaffold;
};

// The node stays on the ground: the height lifts the body and moves the shadow sideways.
class PlaneActorAnimation : public ActorAnimation {
public:
    static PlaneActorAnimation* create(const std::string& id);

    void doAction(int action) override;
    void doTurn(float angle) override;
    void doActionAndTurn(int action, float angle) override;
    // Until it next acts, turns or changes its height.
    void setShadowPositionY(float y);

protected:
    void updateInternalPositions() override;

private:
    engine::Vec2 placeOf(std::string_view partName) const;

    engine::Vec2 m_front, m_back, m_shadowFront, m_shadowBack;
};

class ShipActorAnimation : public ActorAnimation {
public:
    static ShipActorAnimation* create(const std::string& id);

protected:
    void updateInternalPositions() override { setPositionY(getHeight()); }
};

// Has a plane on each child point of its deck, which turns with it.
class ShipAircraftCarriersAnimation : public ShipActorAnimation {
public:
    static ShipAircraftCarriersAnimation* create(const std::string& carrierId, const std::string& planeId);

    void setDataByIds(const std::string& carrierId, const std::string& planeId);
    // Those that are still on deck.
    std::vector<ActorAnimation*> getAnimationChildren() const;
    void setPlaneAnimationVisible(unsigned index, bool visible) override;
    void setPlaneAnimationVisible(bool visible) override;
    void doFullyActionAndTurn(int body, int weapon1, int weapon2, float bodyAngle, float weapon1Angle, float weapon2Angle) override;

private:
    const ActorCompositeAnimation* deck() const;

    std::vector<engine::WeakPtr<ActorAnimation>> m_planes;
};

} // namespace varn
