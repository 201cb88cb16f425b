/*
 * Plays generated and bundled sounds through SDL drivers chosen by environment variables, and asks
 * SDL_mixer what is really sounding. A test sets its driver before the first play and ends with
 * audio::shutDown() and SDL_Quit(), so that the next can choose another. Where a device is lost or
 * absent, the test moves the clock with advanceTime() and calls audio::update(), which is what
 * brings the music back.
 */
#include "engine/audio/Audio.h"
#include "engine/base/Clock.h"
#include "engine/files/Files.h"
#include "tests/support/Damage.h"
#include "tests/support/ServiceTest.h"

#include <SDL.h>
#include <SDL_mixer.h>

using namespace engine;
using AudioTest = test::ServiceTest;

namespace {

// A quiet tone, 16 bits mono.
std::string wave(uint32_t bytes)
{
    // Writes the lowest byte first, as WAV files want it: 44100 is 0xAC44 and becomes 44 AC 00 00.
    const auto number = [](uint32_t value, int count) {
        std::string text;
        for (int i = 0; i < count; ++i) text += static_cast<char>(value >> (8 * i));
        return text;
    };
    std::string samples;
    // Two bytes a sample, so bytes must be even to match the length in the header. A period of 100
    // samples makes a tone of 441 Hz.
    for (uint32_t i = 0; i < bytes / 2; ++i) samples += number(i % 100 < 50 ? 300 : 0, 2);
    // The header has 44 bytes, and its first size leaves out the 8 before it ends, hence 36 +
    // bytes. 88200 is the bytes in a second, so wave(400'000) lasts about 4.5 seconds.
    return "RIFF" + number(36 + bytes, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(44100, 4) + number(88200, 4) +
           number(2, 2) + number(16, 2) + "data" + number(bytes, 4) + samples;
}

} // namespace

TEST_F(AudioTest, PlaysEffectsAndStreamsMusic)
{
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    save("click.wav", wave(40'000));
    save("music.wav", wave(400'000));
    save("broken.wav", "no sound");
    EXPECT_EQ(audio::play("missing.wav"), audio::kInvalid);
    EXPECT_EQ(audio::play("broken.wav"), audio::kInvalid);
    EXPECT_TRUE(logged("broken.wav"));

    EXPECT_GT(audio::play("sounds/sys_qran.ogg"), 0);
    // Silences the effect, which would otherwise be counted with the channels below.
    Mix_HaltChannel(-1);

    // SDL_mixer has one music stream. The first call takes it, so the second music and the click
    // play on channels, which makes two.
    const int music = audio::play("music.wav", true, 0.5f);
    const int second = audio::play("music.wav", true, 0.5f);
    const int click = audio::play("click.wav", true, 2.0f);
    EXPECT_TRUE(music > 0 && second > music && click > second);
    EXPECT_TRUE(Mix_PlayingMusic());
    EXPECT_EQ(Mix_Playing(-1), 2);
    audio::setVolume(music, 0.25f);
    EXPECT_EQ(Mix_VolumeMusic(-1), MIX_MAX_VOLUME / 4);

    audio::stop(music);
    // An id that has ended must have no effect on the other sounds, neither by stopping it again
    // nor by setting its volume.
    audio::stop(music);
    audio::setVolume(music, 1);
    EXPECT_FALSE(Mix_PlayingMusic());
    EXPECT_EQ(Mix_Playing(-1), 2);
    audio::stop(click);
    EXPECT_EQ(Mix_Playing(-1), 1);
    audio::shutDown();
    SDL_Quit();
}

TEST_F(AudioTest, ADeviceThatWasTakenIsUsedWhenItIsFree)
{
    // No driver has this name, so the device can't be opened, yet repeated music still gets an id.
    setenv("SDL_AUDIODRIVER", "none", 1);
    save("music.wav", wave(400'000));
    const int music = audio::play("music.wav", true), stopped = audio::play("music.wav", true);
    EXPECT_GT(music, 0);
    audio::stop(stopped);
    // Effects without a device must not be kept for later: only the one played afterwards may
    // sound on a channel.
    for (int i = 0; i < 1000; ++i) audio::play("sounds/sys_qran.ogg");
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    advanceTime(60);
    audio::update();
    EXPECT_TRUE(Mix_PlayingMusic());
    EXPECT_GT(audio::play("sounds/sys_qran.ogg"), stopped);
    EXPECT_EQ(Mix_Playing(-1), 1);
    audio::stop(music);
    EXPECT_FALSE(Mix_PlayingMusic());
    audio::shutDown();
    SDL_Quit();
}

// The "disk" driver's device goes when nothing more can be written, and can't be opened without its folder.
TEST_F(AudioTest, MusicGoesOnWhenTheDeviceWasLost)
{
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", "/dev/full", 1);
    save("music.wav", wave(400'000));
    const int music = audio::play("music.wav", true, 0.5f);
    // Takes effect when the device is opened again, which fails until the folder is made below.
    setenv("SDL_DISKAUDIOFILE", (folder + "later/heard").c_str(), 1);
    const auto update = [] {
        advanceTime(1);
        audio::update();
        return true;
    };
    // The loss shows up on SDL's own audio thread, so it takes real time, however far the clock is
    // moved.
    EXPECT_TRUE(waitUntil([&] { return update() && logged("no sound"); }));
    for (int i = 0; i < 60; ++i) update();
    EXPECT_EQ(log.size(), 1u); // a missing device is told once
    files::createFolder(folder + "later");
    // Silence is written as zeros, so another byte proves that the music itself goes on.
    EXPECT_TRUE(waitUntil([&] { return update() && saved("later/heard").find_first_not_of('\0') != std::string::npos; }));
    EXPECT_EQ(Mix_VolumeMusic(-1), MIX_MAX_VOLUME / 2);
    audio::stop(music);
    EXPECT_FALSE(Mix_PlayingMusic());
    audio::shutDown();
    SDL_Quit();
}

// The system's own library has a device of its settings, also where the machine has none that it could name.
TEST_F(AudioTest, MusicGoesOnWhenADeviceThatNobodyNamesIsFreeAgain)
{
    save("settings", "pcm.!default { type null } ctl.!default { type null }");
    setenv("ALSA_CONFIG_PATH", (folder + "settings").c_str(), 1);
    setenv("SDL_AUDIODRIVER", "alsa", 1);
    save("music.wav", wave(400'000));
    audio::play("music.wav", true);
    ASSERT_TRUE(Mix_PlayingMusic());
    ASSERT_EQ(SDL_GetNumAudioDevices(0), 0);

    // SDL opens the device this variable names; the settings define none called "taken", so
    // opening fails until it is unset.
    setenv("AUDIODEV", "taken", 1);
    SDL_Event lost{.type = SDL_AUDIODEVICEREMOVED};
    // SDL_OpenAudioDevice gives out ids from 2 on, as 1 is kept for SDL_OpenAudio.
    lost.adevice.which = 2;
    SDL_PushEvent(&lost);
    const auto pass = [] {
        advanceTime(60);
        audio::update();
    };
    pass();
    EXPECT_TRUE(logged("no sound"));
    unsetenv("AUDIODEV");
    pass();
    EXPECT_TRUE(Mix_PlayingMusic());
    audio::shutDown();
    SDL_Quit();
}

TEST_F(AudioTest, DamagedSoundsAreLoggedOrPlayed)
{
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    const std::string good[] = {wave(2000), files::read("sounds/sys_qran.ogg"), wave(120'000)};
    ASSERT_FALSE(good[1].empty());
    // The sample rate starts at offset 24, lowest byte first. Without its second byte 0xAC44
    // becomes 0x44, a rate of 68.
    save("slow.wav", wave(2000).replace(25, 1, 1, '\0'));
    EXPECT_EQ(audio::play("slow.wav"), audio::kInvalid);
    EXPECT_TRUE(logged("slow.wav cannot be read: its sample rate"));

    test::Damage damaged;
    int played = 0;
    for (int i = 0; i < 150; ++i) {
        const std::string name = "damaged" + std::to_string(i);
        save(name, damaged(good[i % 3]));
        const int id = audio::play(name, true);
        // Damage may leave a sound playable, so either result is right, but a refusal has to be
        // logged with the file's name.
        EXPECT_TRUE(id != audio::kInvalid || logged(name + " cannot be")) << name;
        played += id != audio::kInvalid;
        audio::stop(id);
    }
    // If every sound were refused, the loop would say nothing about playing damaged ones.
    EXPECT_GT(played, 0);
    audio::shutDown();
    SDL_Quit();
}
