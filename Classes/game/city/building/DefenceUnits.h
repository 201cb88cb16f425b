// Defences look about while nobody attacks.
#pragma once

#include "game/city/building/BuildingUnit.h"

namespace varn::msg {
class DBuildingWorker;
} // namespace varn::msg

namespace varn {

class DefenceBuildingUnit : public BuildingUnit {
public:
    ENGINE_CREATE(DefenceBuildingUnit)
    void clearData() override;

    // The next thing that it does when idle.
    virtual void updateAction();
    using BuildingUnit::showCountDown;
    void showCountDown(const msg::DBuildingWorker& worker) override;
    // The mark of a strengthening shows while that has time left.
    void setPowerLevel(int32_t strengthenLevel, int64_t timeLeft);
    // The scripts may hang a badge on it, once.
    void showTrait(int64_t id) override;

protected:
    bool initKind() override;
    void turnComplete() override;
    void initPowerNode();
    void idleAfter(float shortest, float longest);
    void stopIdling();

private:
    bool isBeingBuilt() const;

    engine::WeakPtr<engine::Node> m_powerNode;
};

// A gun under a dome, which is an animation of its own. It shuts now and then, and while it is worked on; a new level
// closes with the old picture and opens with the new one.
class DomeUnit : public DefenceBuildingUnit {
public:
    ENGINE_CREATE(DomeUnit)
    void clearData() override;

    void openDome();
    void closeDome();
    bool isOpen() const { return m_bOpen; }
    void updateAction() override;
    void setState(int32_t status) override;
    void enableDrag() override;
    void disableDrag() override;
    void setUIVisible(bool visible) override;

protected:
    bool initKind() override;
    void actionComplete(int action) override;

private:
    void showDome(int action);
    bool showsDome() const;

    std::string m_domeName;
    engine::WeakPtr<ActorAnimation> m_domeAnim;
    bool m_bNewImage = false;
    bool m_bTurnedHome = false; // the next idle step shuts it
    bool m_bOpen = false;
    bool m_bAnimating = false;
};

} // namespace varn
