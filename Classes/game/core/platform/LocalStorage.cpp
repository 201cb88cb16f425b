#include "game/core/platform/LocalStorage.h"

#include "engine/files/Settings.h"
#include "game/core/app/Managers.h"

namespace varn {

MANAGER(LocalStorage)

namespace settings = engine::settings;

void LocalStorage::init()
{
    firstRun = !settings::getBool("used");
    if (firstRun) {
        settings::setBool("used", true);
        settings::setFloat("musicVolume", musicVolume);
        settings::setFloat("soundVolume", soundVolume);
        settings::setText("serverId", "");
        for (const char* tip : {"queBuildingFullTip", "queArmyFullTip", "queTechFullTip", "queBattleFullTip"}) settings::setBool(tip, false);
        settings::flush();
    } else {
        musicVolume = settings::getFloat("musicVolume");
        soundVolume = settings::getFloat("soundVolume");
        resMainVersion = settings::getInt("resMainVersion");
        resVersion = settings::getInt("resVersion");
    }
}

void LocalStorage::storeVolume(float music, float sound)
{
    musicVolume = music;
    soundVolume = sound;
    settings::setFloat("musicVolume", music);
    settings::setFloat("soundVolume", sound);
    settings::flush();
}

void LocalStorage::storeResMainVersion(int version)
{
    if (version == resMainVersion) return;
    resMainVersion = version;
    settings::setInt("resMainVersion", version);
    settings::flush();
}

void LocalStorage::storeResVersion(int version)
{
    if (version == resVersion) return;
    resVersion = version;
    settings::setInt("resVersion", version);
    settings::flush();
}

void LocalStorage::storeUserName(const std::string& text) { userName = text; }
void LocalStorage::storePassword(const std::string& text) { password = text; }

} // namespace varn
