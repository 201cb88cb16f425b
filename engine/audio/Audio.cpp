#include "engine/audio/Audio.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <map>

namespace engine::audio {

namespace {

constexpr int kChannels = 32;
constexpr size_t kKeptRecords = 1000;

struct Output {
    bool opened = false, device = false, null = false;
    int lastId = 0;
    std::map<std::string, Mix_Chunk*> chunks;
    std::map<int, int> channels;               // id -> channel
    std::vector<Played> records;
};

Output& output()
{
    static auto* instance = new Output();
    return *instance;
}

bool open()
{
    Output& o = output();
    if (o.opened) return o.device;
    o.opened = true;
    if (o.null) return false;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || Mix_OpenAudio(44100, MIX_DEFAULT_FORMAT, 2, 1024) != 0) {
        log("no sound: %s", SDL_GetError());
        return false;
    }
    Mix_AllocateChannels(kChannels);
    return o.device = true;
}

Mix_Chunk* chunkOf(const std::string& full)
{
    Mix_Chunk*& chunk = output().chunks[full];
    if (chunk) return chunk;
    chunk = Mix_LoadWAV(full.c_str());
    if (!chunk) log("sound %s cannot be read: %s", full, Mix_GetError());
    return chunk;
}

int toMixer(float volume) { return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME); }

} // namespace

int play(const std::string& path, bool loop, float volume)
{
    const std::string full = files::fullPath(path);
    if (full.empty()) return kInvalid;
    Output& o = output();
    int channel = -1;
    if (open()) {
        Mix_Chunk* chunk = chunkOf(full);
        channel = chunk ? Mix_PlayChannel(-1, chunk, loop ? -1 : 0) : -1;
        if (channel < 0) return kInvalid;
        Mix_Volume(channel, toMixer(volume));
        std::erase_if(o.channels, [channel](const auto& entry) { return entry.second == channel; });
    }
    const int id = ++o.lastId;
    if (channel >= 0) o.channels[id] = channel;
    if (o.records.size() >= kKeptRecords) o.records.erase(o.records.begin());
    o.records.push_back({id, path, loop, volume});
    return id;
}

void stop(int id)
{
    Output& o = output();
    if (const auto it = o.channels.find(id); it != o.channels.end()) {
        Mix_HaltChannel(it->second);
        o.channels.erase(it);
    }
    if (o.null) std::erase_if(o.records, [id](const Played& p) { return p.id == id; });
}

void stopAll()
{
    Output& o = output();
    if (o.device) Mix_HaltChannel(-1);
    o.channels.clear();
    o.records.clear();
}

void setVolume(int id, float volume)
{
    Output& o = output();
    if (const auto it = o.channels.find(id); it != o.channels.end()) Mix_Volume(it->second, toMixer(volume));
    for (Played& p : o.records)
        if (p.id == id) p.volume = volume;
}

bool isPlaying(int id)
{
    const Output& o = output();
    if (const auto it = o.channels.find(id); it != o.channels.end()) return Mix_Playing(it->second) != 0;
    return o.null && std::any_of(o.records.begin(), o.records.end(), [id](const Played& p) { return p.id == id; });
}

void preload(const std::string& path)
{
    const std::string full = files::fullPath(path);
    if (!full.empty() && open()) chunkOf(full);
}

void uncache(const std::string& path)
{
    Output& o = output();
    const auto it = o.chunks.find(files::fullPath(path));
    if (it == o.chunks.end()) return;
    Mix_FreeChunk(it->second);
    o.chunks.erase(it);
}

void shutDown()
{
    Output& o = output();
    stopAll();
    for (const auto& [path, chunk] : o.chunks) Mix_FreeChunk(chunk);
    o.chunks.clear();
    if (o.device) {
        Mix_CloseAudio();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    o.opened = o.device = false;
}

void useNullOutput()
{
    shutDown();
    output().null = true;
}

const std::vector<Played>& played() { return output().records; }

} // namespace engine::audio
