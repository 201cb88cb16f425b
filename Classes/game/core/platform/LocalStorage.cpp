/*
 * Mirrors a few persistent settings and the login in public members. init fills the members from
 * storage, and the store functions update member and storage together. The login goes through a
 * separate store; entries left among the plain settings are moved there on loading and removed
 * once the save has succeeded.
 */
#include "game/core/platform/LocalStorage.h"

#include "engine/files/CredentialStore.h"
#include "engine/files/Settings.h"
#include "game/core/app/Managers.h"
#include "game/core/base/StringUtil.h"
#include "game/core/base/XOR.h"
#include "game/core/config/GameConfig.h"

namespace varn {

MANAGER(LocalStorage)

namespace settings = engine::settings;

namespace {

// An earlier version left it among the settings.
bool hasOldLogin() { return settings::has("username") || settings::has("password"); }

// Decodes one old entry with a key listed as numbers in the game configuration, which therefore
// has to be loaded before init runs. Surplus numbers are ignored, and Cutecode changes the text in
// place.
std::string oldCredential(const std::string& entry)
{
    std::string text = settings::getText(entry);
    XOR::Key key{};
    const std::vector<std::string> numbers = StringUtil::Split(GameConfig::Instance() ? GameConfig::Instance()->savedLoginKey : "", ", ");
    for (size_t i = 0; i < key.size() && i < numbers.size(); ++i) key[i] = StringUtil::ParseInt(numbers[i]);
    XOR::Cutecode(text, key);
    return text;
}

} // namespace

void LocalStorage::init()
{
    firstRun = !settings::getBool("used");
    if (firstRun) {
        settings::setBool("used", true);
        // Writes the members' defaults, so that the reads below find them on a first run as well.
        settings::setFloat("musicVolume", musicVolume);
        settings::setFloat("soundVolume", soundVolume);
        settings::setText("serverId", "");
        for (const char* tip : {"queBuildingFullTip", "queArmyFullTip", "queTechFullTip", "queBattleFullTip"})
            settings::setBool(tip, false);
        settings::flush();
    }
    musicVolume = settings::getFloat("musicVolume");
    soundVolume = settings::getFloat("soundVolume");
    resMainVersion = settings::getInt("resMainVersion");
    resVersion = settings::getInt("resVersion");
    loadLogin();
}

// The protected store wins over old entries. When it already has a name or password, storing the
// same pair again serves to remove the old ones.
void LocalStorage::loadLogin()
{
    const engine::SavedLogin saved = engine::loadLogin();
    userName = saved.userName;
    password = saved.password;
    if (!hasOldLogin()) return;
    // Both entries are decoded before storeLogin runs, since it removes the settings they are read
    // from.
    if (userName.empty() && password.empty()) storeLogin(oldCredential("username"), oldCredential("password"));
    else storeLogin(userName, password);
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
    // Compares with the member, so init must have run: with 5 stored and the member still 0,
    // storing 0 would be skipped.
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

void LocalStorage::storeLogin(const std::string& newName, const std::string& newPassword)
{
    userName = newName;
    password = newPassword;
    // Old entries go only after a successful save. If it fails they stay, and the next start tries
    // again.
    if (!engine::saveLogin({userName, password}) || !hasOldLogin()) return;
    settings::remove("username");
    settings::remove("password");
    settings::flush();
}

// The unchanged half is passed as a reference to its own member; storeLogin then assigns it to
// itself, which std::string permits.
void LocalStorage::storeUserName(const std::string& text) { storeLogin(text, password); }
void LocalStorage::storePassword(const std::string& text) { storeLogin(userName, text); }

} // namespace varn
