// Calls to rooms further down, or to classes that are not built yet: functions that do nothing until the room
// that has the thing sets its own.
#pragma once

#include "engine/base/Color.h"

#include <functional>
#include <string>

namespace varn {

struct Upcalls {
    static inline std::function<void(const std::string& text, engine::Color3B color)> showNotice = [](const std::string&, engine::Color3B) {};

    // Names of sounds: a row of the table of sound files, selecting a building, collecting a resource.
    static inline std::function<std::string(int sn)> soundOfFile = [](int) { return std::string(); };
    static inline std::function<std::string(int buildingType)> soundOfBuilding = [](int) { return std::string(); };
    static inline std::function<std::string(int currencyType)> soundOfCurrency = [](int) { return std::string(); };
};

} // namespace varn
