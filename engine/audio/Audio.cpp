// Short sounds are decoded whole and kept. A large one that is looped is music: it is decoded while it plays,
// since the start of a track must not hold up a frame. The mixer has one place for such a stream.
#include "engine/audio/Audio.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <map>
#include <utility>

namespace engine::audio {

namespace {

constexpr int kChannels = 32;
constexpr int kStream = kChannels; // stands for the stream's place
constexpr int kNoChannel = -1;
constexpr int64_t kLargestWhole = 100'000; // bytes of a file
constexpr uint32_t kLowestRate = 4000, kHighestRate = 192'000;
constexpr size_t kLongestHead = 256;
constexpr size_t kKeptRecords = 1000;
constexpr int64_t kBetweenTries = 10'000;

struct Output {
    enum class Kind { Closed, Device, Null };
    Kind kind = Kind::Closed;
    int64_t nextTry = 0;
    bool isKnownMissing = false;
    bool isListed = true; // the system names the device that it has
    int lastId = 0;
    std::map<std::string, Mix_Chunk*> chunks; // null = cannot be read
    Mix_Music* stream = nullptr;
    std::vector<Played> records; // one that has ended stays until its channel is used again
};

std::atomic<bool> muted, deviceLost;

Output& output()
{
    static auto* instance = new Output();
    return *instance;
}

int toMixer(float volume) { return volume > 0 ? static_cast<int>(std::min(volume, 1.0f) * MIX_MAX_VOLUME) : 0; }

void setChannelVolume(int channel, float volume)
{
    if (channel == kStream) Mix_VolumeMusic(toMixer(volume));
    else if (channel != kNoChannel) Mix_Volume(channel, toMixer(volume));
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

// The channel on which the file now plays, if any. The mixer's thread may take the first samples at once, so the
// volume is set before.
int start(Output& o, const std::string& file, bool loop, float volume)
{
    if (loop && !Mix_PlayingMusic() && files::size(file) > kLargestWhole) {
        endStream(o);
        o.stream = Mix_LoadMUS(file.c_str());
        setChannelVolume(kStream, volume);
        if (o.stream && Mix_PlayMusic(o.stream, -1) == 0) return kStream;
        log("sound %s cannot be played: %s", file, Mix_GetError());
        return kNoChannel;
    }
    const auto [entry, isNew] = o.chunks.try_emplace(file);
    if (isNew) entry->second = readWhole(file);
    const int channel = entry->second ? Mix_GroupAvailable(-1) : kNoChannel;
    if (channel == kNoChannel) return kNoChannel;
    setChannelVolume(channel, volume);
    return Mix_PlayChannel(channel, entry->second, loop ? -1 : 0);
}

void SDLCALL silence(void*, Uint8* samples, int size)
{
    if (muted) std::memset(samples, 0, static_cast<size_t>(size));
}

// On the driver's thread. Devices that were not in use are told of without a number.
int SDLCALL onSystemEvent(void*, SDL_Event* event)
{
    if (event->type == SDL_AUDIODEVICEREMOVED && event->adevice.which != 0 && !event->adevice.iscapture) deviceLost = true;
    return 0;
}

void close(Output& o)
{
    if (o.kind != Output::Kind::Device) return;
    SDL_DelEventWatch(onSystemEvent, nullptr);
    Mix_AllocateChannels(0); // or the next close would halt channels that are gone
    endStream(o);
    for (const auto& [path, chunk] : o.chunks) Mix_FreeChunk(chunk);
    o.chunks.clear();
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    for (Played& p : o.records) p.channel = kNoChannel;
    o.kind = Output::Kind::Closed;
}

// Once, until a device has been there again.
void tellMissing(Output& o)
{
    if (!std::exchange(o.isKnownMissing, true)) log("no sound: %s", SDL_GetError());
}

// A call or another program may hold the device for a while, or it fails. What loops meanwhile is heard from then on.
void open(Output& o)
{
    if (o.kind != Output::Kind::Closed || now() < o.nextTry) return;
    o.nextTry = now() + kBetweenTries;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return tellMissing(o);
    o.kind = Output::Kind::Device;
    deviceLost = false;
    SDL_AddEventWatch(onSystemEvent, nullptr);
    // The system's library has its own words for a missing device, at each try.
    const bool isListed = SDL_GetNumAudioDevices(0) > 0;
    const bool isStillMissing = o.isKnownMissing && o.isListed && !isListed;
    if (isStillMissing || Mix_OpenAudio(44100, MIX_DEFAULT_FORMAT, 2, 1024) != 0) {
        tellMissing(o);
        return close(o);
    }
    o.isKnownMissing = false;
    o.isListed = isListed;
    Mix_SetPostMix(silence, nullptr);
    Mix_AllocateChannels(kChannels);
    for (Played& p : o.records)
        if (p.playing && p.loop) p.channel = start(o, files::fullPath(p.path), true, p.volume);
}

Played* find(int id)
{
    std::vector<Played>& records = output().records;
    const auto it = std::ranges::find(records, id, &Played::id);
    return it == records.end() ? nullptr : &*it;
}

} // namespace

int play(const std::string& path, bool loop, float volume)
{
    const std::string file = files::fullPath(path);
    if (file.empty()) return kInvalid;
    Output& o = output();
    open(o);
    int channel = kNoChannel;
    if (o.kind == Output::Kind::Device) {
        channel = start(o, file, loop, volume);
        if (channel == kNoChannel) return kInvalid;
        std::erase_if(o.records, [channel](const Played& p) { return p.channel == channel; });
    }
    if (o.records.size() >= kKeptRecords) { // what loops may have to be heard yet
        const auto over = std::ranges::find_if(o.records, [](const Played& p) { return !p.playing || !p.loop; });
        o.records.erase(over == o.records.end() ? o.records.begin() : over);
    }
    o.records.push_back({++o.lastId, path, loop, volume, true, channel});
    return o.lastId;
}

void stop(int id)
{
    Played* const sound = find(id);
    if (!sound) return;
    if (sound->channel == kStream) endStream(output());
    else if (sound->channel != kNoChannel) Mix_HaltChannel(sound->channel);
    sound->channel = kNoChannel;
    sound->playing = false;
}

void setVolume(int id, float volume)
{
    Played* const sound = find(id);
    if (!sound) return;
    setChannelVolume(sound->channel, volume);
    sound->volume = volume;
}

void setMuted(bool on) { muted = on; }

void update()
{
    Output& o = output();
    if (deviceLost.exchange(false)) close(o);
    if (!o.records.empty()) open(o);
}

void shutDown()
{
    close(output());
    output() = Output();
    muted = false;
}

void useNullOutput()
{
    shutDown();
    output().kind = Output::Kind::Null;
}

const std::vector<Played>& played() { return output().records; }

} // namespace engine::audio
