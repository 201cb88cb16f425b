// The one place through which the game plays sound: effects, one background music at a time, and battle
// effects, which are not started again too soon; no effect starts twice in a frame. Names stand for "sounds/<name>.ogg".
//
// Functions answer the id of the started sound, or -1. Without an instance the static ones do nothing.
#pragma once

#include "game/core/base/Singleton.h"

#include <functional>
#include <string>
#include <unordered_map>
#include <unordered_set>

namespace varn {

// Kinds of background music.
enum EBgSoundType : int { BgNone = 0, BgLogin = 1, BgCommon = 2, BgPVP = 3, BgPVE = 4, BgHoliday = 5, BgNamed = 6, BgSea = 7 };

// Function, sound.
#define AUDIO_CUES(CUE)                                   \
    CUE(playFightWin, "sys_zdsl")                         \
    CUE(playFightLose, "sys_zdsb")                        \
    CUE(playStarDown, "sys_zbxx")                         \
    CUE(playConfirmBtn, "sys_qran")                       \
    CUE(playBackBtn, "sys_fhan")                          \
    CUE(playPanelOpen, "sys_tcmb")                        \
    CUE(playBuildingLevelUp, "sys_jzsj")                  \
    CUE(playResGet, "sys_hdzy")                           \
    CUE(playTaskComplete, "sys_rwwc")                     \
    CUE(playMissionPass, "sys_yh")                        \
    CUE(playMailNew, "sys_xxts")                          \
    CUE(playAirbornerThrow, "sys_tfsb")                   \
    CUE(playBuildingLaySuccess, "ui_building_place")      \
    CUE(playBuildingLayFaile, "ui_building_place_error")  \
    CUE(playActorComplete, "soldier_ready")               \
    CUE(playOnSpy, "ui_recon_view_start")                 \
    CUE(playBuildingStart, "ui_construction_start")       \
    CUE(playBuildingComplete, "ui_construction_complete") \
    CUE(playChangeDeploy, "ui_command_squad")             \
    CUE(playOpenCloud, "ui_message_sent")                 \
    CUE(playRemoveSceneObj, "ui_hit")                     \
    CUE(playGetSparStone, "ui_stonepickup")               \
    CUE(playLevelUp, "ui_xplevelup")                      \
    CUE(playGetExp, "ui_epgain")                          \
    CUE(playGetItem, "rewards_get")                       \
    CUE(playGuildCityBomb, "gexpapoa")                    \
    CUE(playGuildWorship, "power_medkit")

class AudioManager : public Singleton<AudioManager> {
public:
    AudioManager();

    static bool isSoundAllowed();
    static int playSound(const std::string& name, bool loop);
    // By its row in the table of sound files.
    static int playSound(int id, bool loop);
    static int playMusic(const std::string& name, bool loop);
    static void stopSound(int audioId);

#define CUE(function, sound) \
    static int function() { return playSound(sound, false); }
    AUDIO_CUES(CUE)
#undef CUE
    // Runs what a button does, and plays the button's cue unless that had a sound of its own. That of a panel which opens
    // is the panel's.
    static void press(int (*cue)(), const std::function<void()>& deed);
    static int playBuildingSelect(int buildingType);
    static int playResCollect(int currencyType);

    int playBGMusic(EBgSoundType kind, const std::string& name);
    static int playLoginBGMusic();
    static int playPVPBGMusic();
    static int playPVEBGMusic();
    static int playSEABGMusic();
    // The scripts choose and start it.
    static int playCommonBGMusic();
    void stopBGMusic();

    void setMusicOn(bool on);
    void setSoundOn(bool on) { m_soundOn = on; }
    void setMusicVolume(float volume);
    // For effects that start from now on.
    void setSoundVolume(float volume) { m_soundVolume = volume; }
    static void updateMusicVolume(float volume);
    static void updateSoundVolume(float volume);

    // Closed while the game is in the background.
    static void openAudioSystem();
    static void closeAudioSystem();
    void setAudioOn();
    void setAudioOff();

    // Frame time in seconds.
    void process(float dt);

    // Refused when the same sound started less than 0.35 s ago, unless forced.
    static int playBattleSound(const std::string& name, bool loop, bool force);
    bool isBattleAudioAllowed(const std::string& path) const;
    void addBattleSound(int audioId, const std::string& path, bool loop);
    // These three are called by scripts and change nothing.
    void resetBattleSound() {}
    static void resetBattleInfo();
    void battleSoundCallback(int, const std::string&) {}

    bool getAudioOn() const { return m_audioOn; }
    bool getMusicOn() const { return m_musicOn; }
    bool getSoundOn() const { return m_soundOn; }
    float getMusicVolume() const { return m_musicVolume; }
    float getSoundVolume() const { return m_soundVolume; }
    int getBgAudioId() const { return m_bgAudioId; }
    EBgSoundType getLastBgType() const { return m_lastBgType; }

private:
    bool m_audioOn = false;
    bool m_musicOn = true;
    bool m_soundOn = true;
    float m_musicVolume = 0.2f;
    float m_soundVolume = 1;
    double m_clock = 0;
    int m_bgAudioId = -1;
    EBgSoundType m_lastBgType = BgNone;
    std::unordered_map<std::string, double> m_battleStarts;
    std::unordered_set<std::string> m_frameSounds; // that have started in this frame
};

} // namespace varn
