// What the player's city asks of the tutorial.
#pragma once

#include "engine/base/Geometry.h"

#include <optional>

namespace varn {

class BuildingUnit;

class CityGuide {
public:
    // Null in a game without a tutorial.
    static CityGuide* get() { return s_guide; }

    // While a step is shown, only the building that it points at may be tapped.
    virtual bool allowsTapOn(const BuildingUnit* unit) const = 0;
    // The cell that the shown step names for what is bought.
    virtual std::optional<engine::Vec2> placeOfNewBuilding() const = 0;
    // Goes on where the player has stopped. Answers, when a step is shown then, whether the city is seen behind it.
    virtual std::optional<bool> resumeInCity() = 0;

protected:
    CityGuide() { s_guide = this; }
    virtual ~CityGuide()
    {
        if (s_guide == this) s_guide = nullptr;
    }

private:
    inline static CityGuide* s_guide = nullptr;
};

} // namespace varn
