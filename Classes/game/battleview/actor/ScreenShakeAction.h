// The trembling of the map after a heavy hit. A screen ticks it and shifts its map by getX() and getY().
#pragma once

#include "game/battle/input/BattleSuperWeaponUnit.h"

namespace varn {

// Something that runs for a time.
class BattleBaseAction {
public:
    virtual ~BattleBaseAction() = default;
    virtual void reset();
    virtual void process(float dt);
    virtual void stop() { m_stopped = true; }
    bool isStopped() const { return m_stopped; }

protected:
    bool m_stopped = true;
    float m_elapsed = 0;
    float m_duration = 0;
};

class ScreenShakeAction : public BattleBaseAction {
public:
    // Replaces a running one.
    void start(const ScreenShakeInfo& info);
    void process(float dt) override;
    bool isInFront() const { return m_frontTime < m_info.frontDuration; }
    // By chance, anew with every call.
    float getX() const;
    float getY() const;

private:
    ScreenShakeInfo m_info;
    float m_frontTime = 0;
};

} // namespace varn
