// What screens ask of the tutorial, which lies in a room further down. The guide manager implements it; without one nobody
// is guided.
#pragma once

#include "game/model/GuideModel.h"

namespace varn {

class BuildingUnit;

class Tutorial : public Singleton<Tutorial> {
public:
    // The step whose overlay is on the screen, or null. It may only wait for its moment, while the player goes on: see guides().
    static const ConfGuide* step() { return Instance() ? Instance()->shownStep() : nullptr; }
    // A step points at something, or keeps the player until it can.
    static bool guides() { return Instance() && Instance()->isGuiding(); }
    // It has started, and the main chain is not finished.
    static bool leads() { return hasStarted() && !GuideModel::Instance()->getIsType1GuideFinished(); }
    // The shown step of the main chain allows nothing but what it points at.
    static bool locksScreen();
    // The overlay takes the touch that is under way, so nothing can be dragged.
    static bool takesTouch() { return Instance() && Instance()->holdsScreen(); }
    // The city stays black in steps that are to be seen without it.
    static bool coversCity();
    static bool hasStarted() { return Instance() && Instance()->isStarted(); }
    static void start(int32_t step)
    {
        if (Instance()) Instance()->startGuide(step);
    }

    // The overlay is that of another step than the player has reached.
    static bool showsOtherStep() { return guides() && Instance()->isOutOfStep(); }
    // The player has closed what the shown step pointed at.
    static void stepBack()
    {
        if (Instance()) Instance()->reversGuide();
    }

    // Goes on where the player has stopped.
    static void resume()
    {
        if (Instance()) Instance()->tryToGuide();
    }
    // While the player is guided, only the building that the step points at may be tapped.
    static bool allowsTapOn(const BuildingUnit* unit) { return !guides() || (unit && Instance()->targetBuilding() == unit); }

    virtual void tryToGuide() = 0;
    virtual void reversGuide() = 0;
    virtual bool isOutOfStep() const = 0;
    virtual const BuildingUnit* targetBuilding() const = 0;
    virtual bool isStarted() const = 0;
    virtual const ConfGuide* shownStep() const = 0;
    virtual bool holdsScreen() const = 0;
    virtual bool isGuiding() const = 0;
    virtual void startGuide(int32_t step) = 0;
};

} // namespace varn
