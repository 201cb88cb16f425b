/*
 * Unpacks a recorded battle, checks it, and feeds its messages to handlers as a clock advances.
 * begin() splits the unpacked bytes into entries, tests the battle input and the beginning that
 * must follow it directly, and registers with ProcessManager. process() then moves the clock at
 * the host's speed and hands the due entries to play(), which bounds a message before a handler
 * sees it. The record is shared, since a handler may call remove() in the middle of that loop.
 */
#include "game/battleview/record/FightReporter.h"

#include "engine/base/Log.h"
#include "engine/files/Archive.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battleview/record/MessageBounds.h"
#include "game/battleview/record/RecordFormat.h"
#include "game/core/base/ByteArray.h"
#include "game/core/event/ResponderManager.h"
#include "game/net/MsgIDMgr.h"
#include "game/net/MsgSchema.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/handlers/MsgHelper.h"

#include <battle.fwd.h>
#include <battle.pb.h>
#include <battle_events.fwd.h>

#include <algorithm>
#include <map>

namespace varn {

using namespace RecordFormat;

namespace {

// No battle lasts so long; a later time would hold up all that follows it.
constexpr float kLatestTime = 24 * 60 * 60;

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

using Message = google::protobuf::Message;

// Only for ids that the caller has compared with known ones, since the prototype from
// messageOfId() is used directly.
std::unique_ptr<Message> read(const Entry& entry)
{
    std::unique_ptr<Message> message(messageOfId(entry.id)->New());
    message->ParsePartialFromArray(entry.body.data(), static_cast<int>(entry.body.size()));
    return message;
}

// What it counts in its tick.
size_t play(const Entry& entry)
{
    // An id outside the list, such as the 0 of an unmatched marker, costs one and does nothing.
    if (std::ranges::count(kBattleMessages, entry.id) == 0) return 1;
    const std::unique_ptr<Message> message = read(entry);
    const std::optional<size_t> entries = MessageBounds::entriesOf(*message, entry.time);
    if (!entries) {
        // A refused message has still cost its parsing, so its bytes are charged: a body of 1000
        // bytes counts 501, and a flood of them is spread over several ticks.
        constexpr size_t kLeastEntry = 2; // bytes
        engine::log("a battle record: no battle sends such a %s", message->GetDescriptor()->name());
        return 1 + entry.body.size() / kLeastEntry;
    }
    // No server sends these two, so the registry does not know them.
    if (entry.id == MsgId::SCInsertUnit2Hero) MsgHelper::SCInsertUnit2Hero(message.get());
    else if (entry.id == MsgId::SCTriggerLineInfo) MsgHelper::SCTriggerLineInfo(message.get());
    // Its handler would tell the map of a new victory.
    else if (entry.id == MsgId::SCBattleResult)
        ResponderManager::dispatch(Event::SCBattleResult, static_cast<const msg::SCBattleResult*>(message.get()));
    else MsgIDMgr::Instance()->doMsg(entry.id, *message);
    return 1 + *entries;
}

// Takes things off the front of bytes that are known to be there.
struct Reader {
    // Needs at least four bytes in rest, as remove_prefix() beyond the end is undefined. The bytes
    // 00 00 01 00 give 256.
    template <class Word = int32_t>
    Word take()
    {
        uint32_t word = 0;
        for (const char byte : rest.substr(0, 4)) word = word << 8 | static_cast<uint8_t>(byte);
        rest.remove_prefix(4);
        return std::bit_cast<Word>(word);
    }
    // The next entry without its length; nothing when that is too small, too large or reaches beyond the bytes.
    std::optional<Reader> takeEntry(uint32_t leastSize)
    {
        if (rest.size() < leastSize) return std::nullopt;
        const auto size = take<uint32_t>();
        // The length includes its own four bytes, which are already taken: a size of 32 needs 28
        // more. As leastSize covers the whole head, callers can take its fields without further
        // tests.
        if (size < leastSize || size > kLargestEntry || size - 4 > rest.size()) return std::nullopt;
        const Reader entry{rest.substr(0, size - 4)};
        rest.remove_prefix(size - 4);
        return entry;
    }

    std::string_view rest;
};

using KeptEntries = std::map<int32_t, Entry>;

bool readKept(Reader section, KeptEntries& kept)
{
    constexpr size_t kMostKept = 10'000; // a player steers a handful
    while (!section.rest.empty()) {
        std::optional<Reader> entry = section.takeEntry(kKeptHeadSize);
        if (!entry || kept.size() == kMostKept) return false;
        // Taken in a statement of its own because function arguments have no fixed order, whereas
        // the braces of Entry are evaluated from left to right. For a repeated index the first
        // entry stays.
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
        if (!fields || entries.size() == kMostEntries) return false;
        Entry entry{fields->take<float>(), fields->take(), fields->rest};
        // Written as a negation so that NaN is refused too.
        if (!(entry.time <= kLatestTime)) return false;
        if (entry.id == kMarker) {
            if (entry.body.size() < kMarkerSize - kMessageHeadSize) return false;
            // extract() takes the entry out of the map, so a second marker with this index finds
            // nothing and becomes id 0. The time stays that of the marker, not that of the kept
            // entry.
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
    // The kept entries come first, since the markers among the messages are resolved against them.
    // For another version the map stays empty and markers play nothing.
    if (version == kVersion && !readKept({data.substr(sectionEnd)}, kept)) return false;
    return readMessages({data.substr(headerSize, sectionEnd - headerSize)}, kept, entries);
}

bool refuse(const char* why)
{
    engine::log("a battle record is refused: %s", why);
    return false;
}

} // namespace

// The string must not change once the entries are read, or their views would dangle.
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
    const std::unique_ptr<Message> message = read(*input);
    const auto& battle = static_cast<const msg::SCBattleInfo&>(*message);
    if (!MessageBounds::entriesOf(battle, 0, MessageBounds::kMostInInput) || !BattleInfo(battle).isPlayable())
        return refuse("its battle cannot be played");
    // The screen's clock starts with the beginning: whatever came before would pile up until then.
    const auto beginning = input + 1;
    if (beginning == record->entries.end() || beginning->id != MsgId::SCFightBegin ||
        !MessageBounds::entriesOf(*read(*beginning), beginning->time))
        return refuse("its battle does not begin");

    // Set before the host is called, so that Instance() already finds this replay while the host
    // sets up the battle.
    m_record = record;
    m_state = State::Playing;
    m_clock = m_readTime = 0;
    m_next = static_cast<size_t>(beginning - record->entries.begin());
    ProcessManager::add(this);
    m_host.initBattleInfo(battle);
    return true;
}

void FightReporter::process(float dt)
{
    const std::shared_ptr<const Record> record = m_record;
    if (!record || m_host.pause()) return;
    m_clock += dt * m_host.getSpeed();
    // m_readTime is the time of the last entry read, so after an entry at 3.0 nothing more is read
    // until the clock reaches 3.0. The loop also stops when a handler has removed or replaced the
    // record, and when the tick's budget is spent; the remaining entries then wait for the next
    // tick.
    for (size_t played = 0;
         m_record == record && m_next < record->entries.size() && m_clock >= m_readTime && played < MessageBounds::kMostInATick;) {
        const Entry& entry = record->entries[m_next++];
        m_readTime = entry.time;
        played += play(entry);
    }
}

void FightReporter::end(int)
{
    // Only the state changes: m_record stays, and process() goes on reading it until remove().
    if (m_state == State::Playing) m_state = State::Ended;
}

void FightReporter::remove()
{
    // A process() that is under way holds its own reference, so its entries outlive the reset
    // below.
    m_state = State::Idle;
    m_record.reset();
    ProcessManager::remove(this);
}

} // namespace varn
