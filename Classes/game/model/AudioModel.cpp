/*
 * Looks up sound names in the configuration tables. The class methods and the free functions for
 * buildings and currencies meet in soundOf, while soundOfFile reads a table of its own. Without a
 * matching row the result is an empty string.
 */
#include "game/model/AudioModel.h"

#include "game/config/ConfAudioFile.h"
#include "game/config/ConfBuildAudio.h"
#include "game/core/audio/SoundNames.h"

namespace varn {

namespace {

enum AudioType : int32_t { OfBuilding = 1, OfCurrency = 4 };

std::string soundOf(AudioType type, int32_t id)
{
    // The id alone does not decide: building type 1 and currency 1 differ only in audioType, 1
    // against 4.
    const auto* row = firstRow<ConfBuildAudio>([&](const ConfBuildAudio& r) { return r.audioType == type && r.id == id; });
    return row ? row->Audio1 : std::string();
}

} // namespace

std::string AudioModel::getAudioByBuildingType(int32_t buildingType) const { return soundOf(OfBuilding, buildingType); }
std::string AudioModel::getAudioByCurrencyType(int32_t currency) const { return soundOf(OfCurrency, currency); }

std::string soundOfBuilding(int buildingType) { return soundOf(OfBuilding, buildingType); }
std::string soundOfCurrency(int currencyType) { return soundOf(OfCurrency, currencyType); }

std::string soundOfFile(int sn)
{
    const auto* row = rowOf<ConfAudioFile>(sn);
    return row ? row->audioName : std::string();
}

} // namespace varn
