/*
 * Starts and stops effects and music through the audio engine, subject to the switches and volumes
 * kept here. Nothing starts until setAudioOn has run, since the audio begins closed. Effects pass
 * through playSound, which refuses a repeated name until process empties the frame's set; unforced
 * battle effects are spaced by the clock that process advances, so process has to run every frame.
 * Background music lives under one stored id that playBGMusic replaces, and the last kind that
 * started is remembered so that setAudioOn can resume it.
 */
#include "game/core/audio/AudioManager.h"

#include "engine/audio/Audio.h"
#include "engine/base/Format.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"
#include "game/core/audio/SoundNames.h"
#include "game/core/base/StringUtil.h"
#include "game/core/platform/LocalStorage.h"
#include "game/core/script/ScriptEventManager.h"

namespace varn {

MANAGER(AudioManager)

namespace {

// A volume has to be above this to count as audible; at 0.01 or below the engine is not asked to
// play at all.
constexpr float kSilence = 0.01f;
constexpr float kBattleSoundPause = 0.35f;
constexpr const char* kPanelOpens = "sys_tcmb";

// So far, but for those of panels that open.
int soundsMade = 0;

std::string soundPath(const std::string& name) { return engine::format("sounds/%s.ogg", name); }

// For the kinds with a fixed track. The empty name does no harm, as BgNamed alone reads it.
int playBackground(EBgSoundType kind)
{
    AudioManager* audio = AudioManager::Instance();
    return audio ? audio->playBGMusic(kind, "") : engine::audio::kInvalid;
}

} // namespace

AudioManager::AudioManager()
{
    // Without storage the volumes keep their defaults from the class, 0.2 for music and 1 for
    // effects.
    if (const LocalStorage* saved = LocalStorage::Instance()) {
        m_musicVolume = saved->musicVolume;
        m_soundVolume = saved->soundVolume;
    }
}

bool AudioManager::isSoundAllowed()
{
    const AudioManager* audio = Instance();
    return audio && audio->m_audioOn && audio->m_soundOn && audio->m_soundVolume > kSilence;
}

int AudioManager::playSound(const std::string& name, bool loop)
{
    // Passing isSoundAllowed also proves that the instance exists, which the lines below rely on.
    if (name.empty() || !isSoundAllowed()) return engine::audio::kInvalid;
    // Counted before the check for repeats, so a deed whose sound has already started in this
    // frame still keeps press from adding its cue.
    if (name != kPanelOpens) ++soundsMade;
    // insert answers false for a name that is already in the set. Looping sounds are neither
    // checked nor noted.
    if (!loop && !Instance()->m_frameSounds.insert(name).second) return engine::audio::kInvalid;
    return engine::audio::play(soundPath(name), loop, Instance()->m_soundVolume);
}

void AudioManager::press(int (*cue)(), const std::function<void()>& deed)
{
    // If the count is 7 before and 7 after the deed, the cue plays; at 8 it does not. Music and
    // unforced battle sounds leave the count alone, and a sound that the deed delays comes too
    // late to matter.
    const int before = soundsMade;
    deed();
    if (soundsMade == before) cue();
}

int AudioManager::playSound(int id, bool loop) { return playSound(soundOfFile(id), loop); }
int AudioManager::playBuildingSelect(int buildingType) { return playSound(soundOfBuilding(buildingType), false); }
int AudioManager::playResCollect(int currencyType) { return playSound(soundOfCurrency(currencyType), false); }

// The id is handed back but not stored: stopBGMusic and setMusicVolume reach only a track that was
// started through playBGMusic.
int AudioManager::playMusic(const std::string& name, bool loop)
{
    const AudioManager* audio = Instance();
    if (name.empty() || !audio || !audio->m_audioOn || !audio->m_musicOn || audio->m_musicVolume <= kSilence)
        return engine::audio::kInvalid;
    return engine::audio::play(soundPath(name), loop, audio->m_musicVolume);
}

void AudioManager::stopSound(int audioId) { engine::audio::stop(audioId); }

int AudioManager::playBGMusic(EBgSoundType kind, const std::string& name)
{
    if (kind == BgNone) return m_bgAudioId;
    // The old track stops even when the new one is then refused, in which case the answer is the
    // invalid id.
    stopBGMusic();
    switch (kind) {
    case BgLogin:
    case BgCommon: m_bgAudioId = playMusic("bgm_alliance", true); break;
    case BgPVP: m_bgAudioId = playMusic("bgm_zd2", true); break;
    case BgPVE: m_bgAudioId = playMusic("bgm_zd1", true); break;
    case BgHoliday: m_bgAudioId = playMusic("bgm_holiday", true); break;
    case BgNamed: m_bgAudioId = playMusic(name, true); break;
    case BgSea: m_bgAudioId = playMusic("warseabattlebg", true); break;
    default: break;
    }
    // A refused start leaves the remembered kind as it was, so setAudioOn goes back to the last
    // music that really played.
    if (m_bgAudioId != engine::audio::kInvalid) m_lastBgType = kind;
    return m_bgAudioId;
}

int AudioManager::playLoginBGMusic() { return playBackground(BgLogin); }
int AudioManager::playPVPBGMusic() { return playBackground(BgPVP); }
int AudioManager::playPVEBGMusic() { return playBackground(BgPVE); }
int AudioManager::playSEABGMusic() { return playBackground(BgSea); }

int AudioManager::playCommonBGMusic()
{
    int audioId = engine::audio::kInvalid;
    // The callback writes to a local by reference, so it has to run before the dispatch returns.
    // It takes the id as a number or as a string object; with neither, the answer stays invalid.
    // m_bgAudioId is not set here, but changes when a script calls playBGMusic.
    ScriptEventManager::Instance()->dispatchEventFunc(
        "PLAY_BACKGROUND_MUSIC", {{"soundName", ""}},
        [&audioId](lua_State* L, int) {
            if (lua_isnumber(L, -1)) audioId = static_cast<int>(lua_tointeger(L, -1));
            else if (const auto* text = engine::scriptObject<engine::StringObject>(L, lua_gettop(L)))
                audioId = StringUtil::ParseInt(text->text(), audioId);
        },
        1);
    return audioId;
}

void AudioManager::stopBGMusic()
{
    if (m_bgAudioId != engine::audio::kInvalid) engine::audio::stop(m_bgAudioId);
    // Clearing the id makes a second stop harmless. m_lastBgType stays, because setAudioOn needs
    // it after a stop.
    m_bgAudioId = engine::audio::kInvalid;
}

void AudioManager::setMusicOn(bool on)
{
    // Set before the scripts are asked, since playMusic refuses while it is false. Switching on
    // asks for the common music, whatever kind played before.
    m_musicOn = on;
    if (on) playCommonBGMusic();
    else stopBGMusic();
}

void AudioManager::setMusicVolume(float volume)
{
    if (volume == m_musicVolume) return;
    m_musicVolume = volume;
    // Affects the running track at once. Lowering to 0 does not stop it, so raising the volume
    // later makes it heard again.
    if (m_bgAudioId != engine::audio::kInvalid) engine::audio::setVolume(m_bgAudioId, volume);
}

void AudioManager::updateMusicVolume(float volume)
{
    if (Instance()) Instance()->setMusicVolume(volume);
}

void AudioManager::updateSoundVolume(float volume)
{
    if (Instance()) Instance()->setSoundVolume(volume);
}

void AudioManager::openAudioSystem()
{
    if (Instance()) Instance()->setAudioOn();
}

void AudioManager::closeAudioSystem()
{
    if (Instance()) Instance()->setAudioOff();
}

// Takes up the music that played when the audio was closed.
void AudioManager::setAudioOn()
{
    // A repeated call must not restart the music from its beginning.
    if (m_audioOn) return;
    // This comes before the switch because playMusic refuses while the audio is closed.
    m_audioOn = true;
    switch (m_lastBgType) {
    case BgLogin:
    case BgPVP:
    case BgPVE:
    case BgSea: playBGMusic(m_lastBgType, ""); break;
    case BgCommon: playCommonBGMusic(); break;
    default: break;
    }
}

void AudioManager::setAudioOff()
{
    if (!m_audioOn) return;
    m_audioOn = false;
    // Only the background track is stopped; effects that are already playing are left to run.
    stopBGMusic();
}

void AudioManager::process(float dt)
{
    // Battle sounds are timed by this sum of frame times, so their pause does not pass while
    // process is not called.
    m_clock += dt;
    m_frameSounds.clear();
}

int AudioManager::playBattleSound(const std::string& name, bool loop, bool force)
{
    // A forced sound skips the pause but still obeys the frame rule of playSound. Its start is not
    // recorded, so it does not hold back a later unforced one.
    if (force) return playSound(name, loop);
    if (name.empty() || !isSoundAllowed()) return engine::audio::kInvalid;
    const std::string path = soundPath(name);
    if (!Instance()->isBattleAudioAllowed(path)) return engine::audio::kInvalid;
    const int audioId = engine::audio::play(path, loop, Instance()->m_soundVolume);
    // Only a real start is recorded; a failed one does not block the next try.
    if (audioId != engine::audio::kInvalid) Instance()->addBattleSound(audioId, path, loop);
    return audioId;
}

bool AudioManager::isBattleAudioAllowed(const std::string& path) const
{
    const auto it = m_battleStarts.find(path);
    // A path that has never started is allowed. After a start at 10.0 s, a try at 10.3 s is
    // refused and one at 10.4 s passes. Within one frame the difference is 0, so repeats are
    // refused there too.
    return it == m_battleStarts.end() || m_clock - it->second >= kBattleSoundPause;
}

// Keyed by the full path, as in isBattleAudioAllowed; a bare name would never match. A new start
// overwrites the old time, so there is one entry per sound.
void AudioManager::addBattleSound(int, const std::string& path, bool) { m_battleStarts[path] = m_clock; }

void AudioManager::resetBattleInfo()
{
    if (Instance()) Instance()->resetBattleSound();
}

// The header expands AUDIO_CUES into the functions, and this expands the same list into their
// script names, so a cue added there is bound here without further work.
#define CUE(function, sound) .fn<&AudioManager::function>(#function)
static const auto audioBinding =
    engine::ScriptClass<AudioManager>("varnmamager", "varn.AudioManager")
        .constructor()
        .fn<&AudioManager::Instance>("Instance")
        .fn<&AudioManager::isSoundAllowed>("isSoundAllowed")
        .fn<engine::overload<int, bool>(&AudioManager::playSound), engine::overload<const std::string&, bool>(&AudioManager::playSound)>(
            "playSound")
        .fn<&AudioManager::playMusic>("playMusic")
        .fn<&AudioManager::stopSound>("stopSound") AUDIO_CUES(CUE)
        .fn<&AudioManager::playBuildingSelect>("playBuildingSelect")
        .fn<&AudioManager::playResCollect>("playResCollect")
        .fn<&AudioManager::playBGMusic>("playBGMusic")
        .fn<&AudioManager::playLoginBGMusic>("playLoginBGMusic")
        .fn<&AudioManager::playPVPBGMusic>("playPVPBGMusic")
        .fn<&AudioManager::playPVEBGMusic>("playPVEBGMusic")
        .fn<&AudioManager::playSEABGMusic>("playSEABGMusic")
        .fn<&AudioManager::playCommonBGMusic>("playCommonBGMusic")
        .fn<&AudioManager::stopBGMusic>("stopBGMusic")
        .fn<&AudioManager::setMusicOn>("setMusicOn")
        .fn<&AudioManager::setSoundOn>("setSoundOn")
        .fn<&AudioManager::setMusicVolume>("setMusicVolume")
        .fn<&AudioManager::setSoundVolume>("setSoundVolume")
        .fn<&AudioManager::updateMusicVolume>("updateMusicVolume")
        .fn<&AudioManager::updateSoundVolume>("updateSoundVolume")
        .fn<&AudioManager::openAudioSystem>("openAudioSystem")
        .fn<&AudioManager::closeAudioSystem>("closeAudioSystem")
        .fn<&AudioManager::setAudioOn>("setAudioOn")
        .fn<&AudioManager::setAudioOff>("setAudioOff")
        .fn<&AudioManager::process>("process")
        .fn<&AudioManager::playBattleSound>("playBattleSound")
        .fn<&AudioManager::isBattleAudioAllowed>("isBattleAudioAllowed")
        .fn<&AudioManager::addBattleSound>("addBattleSound")
        .fn<&AudioManager::resetBattleSound>("resetBattleSound")
        .fn<&AudioManager::resetBattleInfo>("resetBattleInfo")
        .fn<&AudioManager::battleSoundCallback>("battleSoundCallback")
        .fn<&AudioManager::getAudioOn>("getAudioOn")
        .fn<&AudioManager::getMusicOn>("getMusicOn")
        .fn<&AudioManager::getSoundOn>("getSoundOn")
        .fn<&AudioManager::getMusicVolume>("getMusicVolume")
        .fn<&AudioManager::getSoundVolume>("getSoundVolume")
        .fn<&AudioManager::getBgAudioId>("getBgAudioId")
        .fn<&AudioManager::getLastBgType>("getLastBgType");
#undef CUE

} // namespace varn
