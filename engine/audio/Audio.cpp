// Short sounds are decoded whole and kept. A large one that is looped is music: it is decoded while it plays,
// since the start of a track must not hold up a frame. The mixer has one place for such a stream.
#include "engine/audio/Audio.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <cstring>
#include <map>

namespace engine::audio {

namespace {

constexpr int kChannels = 32;
constexpr int kStream = kChannels;         // stands for the stream's place
constexpr int64_t kLargestWhole = 100'000; // bytes of a file
constexpr uint32_t kLowestRate = 4000, kHighestRate = 192'000;
constexpr size_t kLongestHead = 256;
constexpr size_t kKeptRecords = 1000;
constexpr int64_t kBetweenTries = 30'000;

struct Output {
    enum class Kind { Closed, Device, Null };
    Kind kind = Kind::Closed;
    int64_t nextTry = 0;
    int lastId = 0;
    std::map<int, int> channels;              // by id; those that have ended stay until their channel is used again
    std::map<std::string, Mix_Chunk*> chunks; // null = cannot be read
    Mix_Music* stream = nullptr;
    std::vector<Played> records;
};

Output& output()
{
    static auto* instance = new Output();
    return *instance;
}

int toMixer(float volume) { return volume > 0 ? static_cast<int>(std::min(volume, 1.0f) * MIX_MAX_VOLUME) : 0; }

void setChannelVolume(int channel, float volume)
{
    if (channel == kStream) Mix_VolumeMusic(toMixer(volume));
    else Mix_Volume(channel, toMixer(volume));
}

void endStream(Output& o)
{
    if (o.stream) Mix_FreeMusic(o.stream);
    o.stream = nullptr;
}

// A sound is stretched to the output's rate: one whose damaged head says a few samples a second would fill the
// memory. In both formats the rate stands 12 bytes after a mark.
bool hasDamagedRate(std::string_view bytes)
{
    const size_t mark = bytes.find(bytes.starts_with("OggS") ? "\x01vorbis" : "fmt ");
    if (mark > kLongestHead || mark + 16 > bytes.size()) return false;
    uint32_t rate = 0;
    std::memcpy(&rate, &bytes[mark + 12], sizeof rate);
    return SDL_SwapLE32(rate) < kLowestRate || SDL_SwapLE32(rate) > kHighestRate;
}

// The mixer's own way from a path forgets to close a file that it cannot read.
Mix_Chunk* readWhole(const std::string& file)
{
    const std::string bytes = files::read(file);
    if (hasDamagedRate(bytes)) {
        log("sound %s cannot be read: its sample rate is beyond reason", file);
        return nullptr;
    }
    SDL_RWops* const source = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    Mix_Chunk* const chunk = source ? Mix_LoadWAV_RW(source, 0) : nullptr;
    if (source) SDL_RWclose(source);
    if (!chunk) log("sound %s cannot be read: %s", file, Mix_GetError());
    else if (chunk->alen == 0) log("sound %s cannot be played: it is empty", file);
    return chunk;
}

// The channel on which the file now plays, or -1. The mixer's thread may take the first samples at once, so the
// volume is set before.
int start(Output& o, const std::string& file, bool loop, float volume)
{
    if (loop && !Mix_PlayingMusic() && files::size(file) > kLargestWhole) {
        endStream(o);
        o.stream = Mix_LoadMUS(file.c_str());
        setChannelVolume(kStream, volume);
        if (o.stream && Mix_PlayMusic(o.stream, -1) == 0) return kStream;
        log("sound %s cannot be played: %s", file, Mix_GetError());
        return -1;
    }
    const auto [entry, isNew] = o.chunks.try_emplace(file);
    if (isNew) entry->second = readWhole(file);
    const int channel = entry->second ? Mix_GroupAvailable(-1) : -1;
    if (channel < 0) return -1;
    setChannelVolume(channel, volume);
    return Mix_PlayChannel(channel, entry->second, loop ? -1 : 0);
}

bool startAs(Output& o, int id, const std::string& file, bool loop, float volume)
{
    const int channel = start(o, file, loop, volume);
    if (channel < 0) return false;
    std::erase_if(o.channels, [channel](const auto& entry) { return entry.second == channel; });
    o.channels[id] = channel;
    return true;
}

// A call or another program may hold the device for a while. What loops meanwhile is heard from then on.
void open(Output& o)
{
    if (o.kind != Output::Kind::Closed || now() < o.nextTry) return;
    o.nextTry = now() + kBetweenTries;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return log("no sound: %s", SDL_GetError());
    if (Mix_OpenAudio(44100, MIX_DEFAULT_FORMAT, 2, 1024) != 0) {
        log("no sound: %s", Mix_GetError());
        return SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    Mix_AllocateChannels(kChannels);
    o.kind = Output::Kind::Device;
    for (const Played& p : o.records)
        if (p.playing && p.loop) startAs(o, p.id, files::fullPath(p.path), true, p.volume);
}

} // namespace

int play(const std::string& path, bool loop, float volume)
{
    const std::string file = files::fullPath(path);
    if (file.empty()) return kInvalid;
    Output& o = output();
    open(o);
    const int id = o.lastId + 1;
    if (o.kind == Output::Kind::Device) {
        if (!startAs(o, id, file, loop, volume)) return kInvalid;
    } else {
        if (o.records.size() >= kKeptRecords) o.records.erase(o.records.begin());
        o.records.push_back({id, path, loop, volume, true});
    }
    return o.lastId = id;
}

void stop(int id)
{
    Output& o = output();
    if (const auto it = o.channels.find(id); it != o.channels.end()) {
        if (it->second == kStream) endStream(o);
        else Mix_HaltChannel(it->second);
        o.channels.erase(it);
    }
    for (Played& p : o.records)
        if (p.id == id) p.playing = false;
}

void setVolume(int id, float volume)
{
    Output& o = output();
    if (const auto it = o.channels.find(id); it != o.channels.end()) setChannelVolume(it->second, volume);
    for (Played& p : o.records)
        if (p.id == id) p.volume = volume;
}

void shutDown()
{
    Output& o = output();
    if (o.kind == Output::Kind::Device) {
        Mix_HaltChannel(-1);
        endStream(o);
        for (const auto& [path, chunk] : o.chunks) Mix_FreeChunk(chunk);
        Mix_CloseAudio();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    o = Output();
}

void useNullOutput()
{
    shutDown();
    output().kind = Output::Kind::Null;
}

const std::vector<Played>& played() { return output().records; }

} // namespace engine::audio
