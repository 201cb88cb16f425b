#include "game/battleview/record/FightReporter.h"

#include "engine/base/Log.h"
#include "engine/files/Archive.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battleview/record/RecordFormat.h"
#include "game/core/base/ByteArray.h"
#include "game/net/MsgIDMgr.h"
#include "game/net/handlers/MsgHelper.h"

#include <battle_input.pb.h>

#include <algorithm>
#include <unordered_map>

namespace varn {

using namespace RecordFormat;

namespace {

// No battle lasts so long; a later time would hold up all that follows it.
constexpr float kLatestTime = 24 * 60 * 60;

// Many times the busiest frame. A record that floods one moment is played more slowly, and the game goes on answering.
constexpr size_t kMostInATick = 2000;

// What our simulation gives, what a server's may give besides, and the result.
constexpr int32_t kBattleMessages[] = {
#define EMITTED(Name) MsgId::Name,
#include "game/battle/server/emitted.def"
#undef EMITTED
    MsgId::SCFightTurn, MsgId::SCBattleSkillRemove, MsgId::SCFightTransform, MsgId::SCBattleResult};

struct Entry {
    float time;
    int32_t id; // 0: nothing to play
    std::string_view body;
};

template <class Message>
Message parsed(std::string_view body)
{
    Message message;
    message.ParsePartialFromArray(body.data(), static_cast<int>(body.size()));
    return message;
}

template <class Message>
void handOver(std::string_view body, MsgHandler handler)
{
    Message message = parsed<Message>(body);
    handler(&message);
}

void play(const Entry& entry)
{
    // No server sends these two, so the registry does not know them.
    if (entry.id == MsgId::SCInsertUnit2Hero) handOver<msg::SCInsertUnit2Hero>(entry.body, &MsgHelper::SCInsertUnit2Hero);
    else if (entry.id == MsgId::SCTriggerLineInfo) handOver<msg::SCTriggerLineInfo>(entry.body, &MsgHelper::SCTriggerLineInfo);
    else if (std::ranges::count(kBattleMessages, entry.id)) MsgIDMgr::Instance()->doMsg(entry.id, entry.body);
}

// Takes things off the front of bytes that are known to be there.
struct Reader {
    template <class Word = int32_t>
    Word take()
    {
        uint32_t word = 0;
        for (const char byte : rest.substr(0, 4)) word = word << 8 | static_cast<uint8_t>(byte);
        rest.remove_prefix(4);
        return std::bit_cast<Word>(word);
    }
    // The next entry without its length; nothing when that is too small or reaches beyond the bytes.
    std::optional<Reader> takeEntry(uint32_t leastSize)
    {
        if (rest.size() < leastSize) return std::nullopt;
        const auto size = take<uint32_t>();
        if (size < leastSize || size - 4 > rest.size()) return std::nullopt;
        const Reader entry{rest.substr(0, size - 4)};
        rest.remove_prefix(size - 4);
        return entry;
    }

    std::string_view rest;
};

using KeptEntries = std::unordered_map<int32_t, Entry>;

bool readKept(Reader section, KeptEntries& kept)
{
    while (!section.rest.empty()) {
        std::optional<Reader> entry = section.takeEntry(kKeptHeadSize);
        if (!entry) return false;
        const int32_t index = entry->take();
        kept.try_emplace(index, Entry{entry->take<float>(), entry->take(), entry->rest});
    }
    return true;
}

// A marker is replaced by its kept entry, which serves one marker only.
bool readMessages(Reader section, KeptEntries& kept, std::vector<Entry>& entries)
{
    while (!section.rest.empty()) {
        std::optional<Reader> fields = section.takeEntry(kMessageHeadSize);
        if (!fields) return false;
        Entry entry{fields->take<float>(), fields->take(), fields->rest};
        if (!(entry.time <= kLatestTime)) return false;
        if (entry.id == kMarker) {
            if (entry.body.size() < kMarkerSize - kMessageHeadSize) return false;
            const auto found = kept.extract(fields->take());
            entry = found ? Entry{entry.time, found.mapped().id, found.mapped().body} : Entry{entry.time, 0, {}};
        }
        entries.push_back(entry);
    }
    return true;
}

bool readEntries(std::string_view data, std::vector<Entry>& entries)
{
    if (data.size() < kHeaderSize || data.size() > kLargestRecord) return false;
    Reader header{data};
    const auto headerSize = header.take<uint32_t>();
    const int32_t version = header.take();
    header.take<float>(); // the last time
    const auto keptOffset = header.take<uint32_t>();
    const size_t sectionEnd = keptOffset == 0 ? data.size() : keptOffset;
    if (headerSize < kHeaderSize || headerSize > sectionEnd || sectionEnd > data.size()) return false;

    KeptEntries kept;
    if (version == kVersion && !readKept({data.substr(sectionEnd)}, kept)) return false;
    return readMessages({data.substr(headerSize, sectionEnd - headerSize)}, kept, entries);
}

bool refuse(const char* why)
{
    engine::log("a battle record is refused: %s", why);
    return false;
}

} // namespace

struct FightReporter::Record {
    std::string data;
    std::vector<Entry> entries; // they look into the data
};

FightReporter::FightReporter(ReplayHost& host) : m_host(host) {}
FightReporter::~FightReporter() = default;

FightReporter* FightReporter::Instance()
{
    FightReporter* player = OriInstance();
    return player && player->m_state != State::Idle ? player : nullptr;
}

bool FightReporter::begin(const ByteArray& bytes)
{
    if (m_state != State::Idle) return false;
    const auto record = std::make_shared<Record>();
    record->data = engine::archive::gunzip(bytes.content(), kLargestRecord);
    if (!readEntries(record->data, record->entries)) return refuse("it is broken");
    const auto input = std::ranges::find(record->entries, int32_t{MsgId::SCBattleInfo}, &Entry::id);
    if (input == record->entries.end()) return refuse("it holds no battle");
    const auto battle = parsed<msg::SCBattleInfo>(input->body);
    if (!BattleInfo(battle).isPlayable()) return refuse("its battle cannot be played");

    m_record = record;
    m_state = State::Playing;
    m_clock = 0;
    m_readTime = input->time;
    m_next = static_cast<size_t>(input - record->entries.begin()) + 1;
    ProcessManager::add(this);
    m_host.initBattleInfo(battle);
    return true;
}

void FightReporter::process(float dt)
{
    const std::shared_ptr<const Record> record = m_record;
    if (!record || m_host.isPaused()) return;
    m_clock += dt * m_host.getSpeed();
    const size_t last = std::min(record->entries.size(), m_next + kMostInATick);
    while (m_record == record && m_next < last && m_clock >= m_readTime) {
        const Entry& entry = record->entries[m_next++];
        m_readTime = entry.time;
        play(entry);
    }
}

void FightReporter::end(int)
{
    if (m_state == State::Playing) m_state = State::Ended;
}

void FightReporter::remove()
{
    m_state = State::Idle;
    m_record.reset();
    ProcessManager::remove(this);
}

} // namespace varn
