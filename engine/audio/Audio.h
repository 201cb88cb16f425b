// Sounds by path. Dead ids are harmless; a missing file is silent.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace engine::audio {

inline constexpr int kInvalid = -1;

// An id, or kInvalid.
int play(const std::string& path, bool loop = false, float volume = 1.0f);
void stop(int id);
void stopAll();
void setVolume(int id, float volume);
bool isPlaying(int id);
void preload(const std::string& path);
void uncache(const std::string& path);
void shutDown();

// No device: ids are given and paths kept, nothing is heard. The only output without a sound card.
struct Played { int id; std::string path; bool loop; float volume; };
void useNullOutput();
const std::vector<Played>& played();

} // namespace engine::audio
