// What screens ask of the tutorial, which lies in a room further down. Whoever runs it implements this; it is found from
// its construction on. Without one nobody is guided.
#pragma once

#include "game/model/GuideModel.h"

namespace varn {

class BuildingUnit;

class Tutorial {
public:
    Tutorial() { s_running = this; }
    Tutorial(const Tutorial&) = delete;
    virtual ~Tutorial()
    {
        if (s_running == this) s_running = nullptr;
    }

    // The step whose overlay is on the screen, or null.
    static const ConfGuide* step() { return s_running ? s_running->shownStep() : nullptr; }
    // Guiding is on and the main chain is not finished.
    static bool leads() { return s_running && s_running->isGuiding() && !GuideModel::Instance()->getIsType1GuideFinished(); }
    static bool hasStarted() { return s_running && s_running->isStarted(); }
    static void start(int32_t step)
    {
        if (s_running) s_running->startGuide(step);
    }

    // The overlay is that of another step than the player has reached.
    static bool showsOtherStep() { return step() && s_running->isGuiding() && s_running->isOutOfStep(); }
    // The player has closed what the shown step pointed at.
    static void stepBack()
    {
        if (s_running) s_running->reversGuide();
    }

    // Goes on where the player has stopped.
    static void resume()
    {
        if (s_running) s_running->tryToGuide();
    }
    // While a step is shown, only the building that it points at may be tapped.
    static bool allowsTapOn(const BuildingUnit* unit) { return !step() || (unit && s_running->targetBuilding() == unit); }

    virtual void tryToGuide() {}
    virtual void reversGuide() {}
    virtual bool isOutOfStep() const { return false; }
    virtual const BuildingUnit* targetBuilding() const { return nullptr; }
    virtual bool isGuiding() const = 0;
    virtual bool isStarted() const = 0;
    virtual const ConfGuide* shownStep() const = 0;
    virtual void startGuide(int32_t step) = 0;

private:
    static inline Tutorial* s_running = nullptr;
};

} // namespace varn
