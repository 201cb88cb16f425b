// Sounds by path. Dead ids are harmless; a missing file is silent.
#pragma once

#include <string>
#include <vector>

namespace engine::audio {

inline constexpr int kInvalid = -1;

// An id, or kInvalid. The volume goes from 0 to 1.
int play(const std::string& path, bool loop = false, float volume = 1.0f);
void stop(int id);
void setVolume(int id, float volume);
// From any thread, at once: what plays goes on unheard.
void setMuted(bool muted);
// Once a frame: a device that was taken or lost is tried again.
void update();
void shutDown();

// The latest sounds. While no device is free, or when asked for, ids are given and nothing is heard; such sounds go on
// until they are stopped.
struct Played {
    int id;
    std::string path;
    bool loop;
    float volume;
    bool playing;
    int channel; // of the mixer
};
void useNullOutput();
const std::vector<Played>& played();

} // namespace engine::audio
