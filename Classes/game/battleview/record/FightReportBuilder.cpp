/*
 * Collects the messages of a running battle in one growing byte stream and packs it on demand.
 * addMessage() appends entries behind a header, while skills that can still be steered are kept in
 * m_kept, leaving a marker in the stream, and later requests are merged into them.
 * generateReport() appends these kept skills behind the messages, completes the header and gzips
 * it all into m_record, which sendToServer() and saveToLocal() hand on.
 */
#include "game/battleview/record/FightReportBuilder.h"

#include "engine/base/Log.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "game/battleview/record/RecordFormat.h"
#include "game/net/CustomMsgHelper.h"

#include <battle_events.fwd.h>
#include <battle_events.pb.h>

#include <array>
#include <bit>

namespace varn {

using namespace RecordFormat;

namespace {

// An ordinary battle never outgrows these.
constexpr uint32_t kRawReserve = 6 << 20;
constexpr uint32_t kPackedReserve = 2 << 20;

constexpr std::string_view kFolderMark = "not_delete.br";

// Every word must be 32 bits wide, or bit_cast does not compile. A float goes out as its bit
// pattern: 1.0f becomes the bytes 3F 80 00 00.
template <class... Words>
auto bigEndian(Words... words)
{
    std::array<char, 4 * sizeof...(words)> bytes;
    char* next = bytes.data();
    for (const uint32_t word : {std::bit_cast<uint32_t>(words)...})
        for (int shift = 24; shift >= 0; shift -= 8) *next++ = static_cast<char>(word >> shift);
    return bytes;
}

template <class... Words>
void append(std::string& stream, Words... words)
{
    stream.append(bigEndian(words...).data(), 4 * sizeof...(words));
}

template <class... Words>
void overwrite(std::string& stream, size_t offset, Words... words)
{
    std::ranges::copy(bigEndian(words...), stream.data() + offset);
}

} // namespace

struct FightReportBuilder::FRSkillMessage {
    // The value of m_messageCount at the cast; the marker carries the same number, and the reader
    // joins the two by it.
    int32_t insertIndex;
    float time;
    msg::SCBattleSkillUse use;
};

FightReportBuilder::FightReportBuilder() : m_record(kPackedReserve) { m_raw.reserve(kRawReserve); }
FightReportBuilder::~FightReportBuilder() = default;

void FightReportBuilder::start(int64_t battleId)
{
    m_battleId = battleId;
    m_recording = true;
    m_generated = false;
    m_messageCount = 0;
    m_lastTime = 0;
    m_kept.clear();
    m_record.reset();
    m_raw.assign(kHeaderSize, 0);
    writeHeader(0);
}

// Overwrites the first 16 bytes in place, so the stream must already be that long. A sectionEnd of
// 0 tells the reader that no kept entries follow.
void FightReportBuilder::writeHeader(uint32_t sectionEnd) { overwrite(m_raw, 0, kHeaderSize, kVersion, m_lastTime, sectionEnd); }

void FightReportBuilder::finishEntry(size_t begin, const google::protobuf::Message& message)
{
    message.AppendPartialToString(&m_raw);
    overwrite(m_raw, begin, static_cast<uint32_t>(m_raw.size() - begin));
}

void FightReportBuilder::addMessage(float time, int id, const google::protobuf::Message& message)
{
    if (!m_recording) return;
    m_lastTime = time;
    // Requests count too, though they leave no entry of their own: an index is unique, but it is
    // no position in the stream.
    ++m_messageCount;
    if (id == MsgId::SCBattleSkillUseRequest) return addOperation(static_cast<const msg::SCBattleSkillUseRequest&>(message));
    if (id == MsgId::SCBattleSkillUse)
        if (const auto& use = static_cast<const msg::SCBattleSkillUse&>(message); use.operable()) return keepSkillUse(time, use);

    const size_t begin = m_raw.size();
    // The 0 holds the place of the length until finishEntry() knows it: 12 bytes of head and 20 of
    // message make it 32.
    append(m_raw, 0, time, id);
    finishEntry(begin, message);
}

void FightReportBuilder::keepSkillUse(float time, const msg::SCBattleSkillUse& use)
{
    append(m_raw, kMarkerSize, time, kMarker, m_messageCount);
    m_kept.push_back({m_messageCount, time, use});
}

void FightReportBuilder::addOperation(const msg::SCBattleSkillUseRequest& request)
{
    const auto kept = std::ranges::find_if(m_kept, [&](const FRSkillMessage& skill) { return skill.use.id() == request.id(); });
    if (kept == m_kept.end()) return;
    msg::DBattleSkillOperation& operation = *kept->use.add_operations();
    operation.set_timestamp(request.timestamp());
    operation.set_id(request.id());
    operation.set_xpos(request.xpos());
    operation.set_ypos(request.ypos());
}

void FightReportBuilder::generateReport()
{
    // m_generated begins as true, so nothing is packed before the first start().
    if (std::exchange(m_generated, true)) return;
    // Must come before the kept entries are appended, as the size at this point is the offset of
    // the first one.
    writeHeader(static_cast<uint32_t>(m_raw.size()));
    for (const FRSkillMessage& skill : m_kept) {
        const size_t begin = m_raw.size();
        append(m_raw, 0, skill.insertIndex, skill.time, int32_t{MsgId::SCBattleSkillUse});
        finishEntry(begin, skill.use);
    }

    const std::string packed = m_raw.size() <= kLargestRecord ? engine::archive::gzip(m_raw) : std::string();
    // start() has emptied m_record, so after this return hasRecord() is false and nothing is sent
    // or saved.
    if (packed.empty()) return engine::log("the record of battle %lld cannot be packed", m_battleId);
    m_record.writeData(packed.data(), static_cast<uint32_t>(packed.size()));
}

void FightReportBuilder::sendToServer()
{
    generateReport();
    if (hasRecord()) CustomMsgHelper::CSBattleReport(m_record.content(), m_battleId);
}

void FightReportBuilder::saveToLocal()
{
    generateReport();
    std::string path = engine::files::fullPath(engine::format("battle_report/%s", std::string(kFolderMark)));
    // The marker file serves to find the folder; only the name at the end of its path is
    // exchanged, so battle 42 goes to 42.br.
    const bool hasFolder = path.ends_with(kFolderMark);
    if (hasFolder) path.replace(path.size() - kFolderMark.size(), kFolderMark.size(), engine::format("%lld.br", m_battleId));
    if (!hasRecord() || !hasFolder || !engine::files::write(path, m_record.content()))
        engine::log("the record of battle %lld cannot be saved", m_battleId);
}

} // namespace varn
