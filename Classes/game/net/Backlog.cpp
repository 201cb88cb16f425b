#include "game/net/Backlog.h"

#include "engine/base/Clock.h"
#include "game/core/base/BytesUtil.h"
#include "game/net/MsgManager.h"

#include <session.fwd.h>
#include <session.pb.h>

#include <algorithm>
#include <optional>

namespace varn {

namespace {

// No line is so even that less would tell anything.
constexpr int64_t kUsualDelay = 2000;

size_t lengthOfFirst(std::string_view frames)
{
    if (frames.size() < MsgManager::kHeaderSize) return 0;
    const int32_t length = BytesUtil::ReadBigEndianInt(frames.data());
    return length < MsgManager::kHeaderSize || static_cast<size_t>(length) > frames.size() ? 0 : static_cast<size_t>(length);
}

std::optional<int64_t> timeIn(std::string_view frame)
{
    if (BytesUtil::ReadBigEndianInt(frame.data() + 4) != MsgId::SCServerTime) return std::nullopt;
    constexpr int64_t kLatest = int64_t{1} << 53;
    msg::SCServerTime word;
    word.ParsePartialFromArray(frame.data() + MsgManager::kHeaderSize, static_cast<int>(frame.size()) - MsgManager::kHeaderSize);
    return std::clamp<int64_t>(word.time(), 0, kLatest);
}

} // namespace

int64_t Backlog::ageOf(std::string_view frames)
{
    if (m_dated == 0) date(frames);
    return std::max<int64_t>(0, engine::now() - m_said);
}

// All up to the next word, and with it. Behind the last word that has come they are as old as that.
void Backlog::date(std::string_view frames)
{
    const int64_t now = engine::now();
    std::optional<int64_t> time;
    while (const size_t length = time ? 0 : lengthOfFirst(frames)) {
        time = timeIn(frames.substr(0, length));
        frames.remove_prefix(length);
        m_dated += length;
    }
    if (time) {
        // The quickest word tells best how the clocks go; but they drift apart, so its weight goes by and by. One that would be
        // older than what came before it means that the server has set its clock.
        const int64_t lead = *time - now;
        const bool isSet = !m_knowsLead || *time - m_lead < m_said - kUsualDelay;
        m_lead = isSet ? lead : std::max(lead, m_lead - 1);
        m_knowsLead = true;
        m_isBehind = lead < m_lead - kUsualDelay;
        m_said = *time - m_lead;
    }
    if (!m_isBehind) m_said = now;
}

} // namespace varn
