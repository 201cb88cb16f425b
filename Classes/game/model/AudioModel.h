// Sound names of the city's buildings and resources.
#pragma once

#include "game/core/base/Singleton.h"

#include <cstdint>
#include <string>

namespace varn {

class AudioModel : public Singleton<AudioModel> {
public:
    // Empty without a sound.
    std::string getAudioByBuildingType(int32_t buildingType) const;
    std::string getAudioByCurrencyType(int32_t currency) const;
};

} // namespace varn
