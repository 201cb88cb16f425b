#include "game/net/Backlog.h"

#include "game/core/base/BytesUtil.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/event/ProcessManager.h"
#include "game/net/MsgManager.h"

#include <account.fwd.h>
#include <account.pb.h>

#include <algorithm>

namespace varn {

void Backlog::reach(std::string_view frames)
{
    if (m_age == 0 || frames.size() > m_dated) return;
    m_clock.reset();
    m_age = std::clamp<int64_t>(ageOfNextWord(frames), 0, m_age);
    m_clock.emplace(m_age);
    // What has run down until then goes first: the server's words know of it.
    ProcessManager::Instance()->process(0);
}

int64_t Backlog::ageOfNextWord(std::string_view frames)
{
    while (frames.size() >= MsgManager::kHeaderSize) {
        const int32_t length = BytesUtil::ReadBigEndianInt(frames.data());
        if (length < MsgManager::kHeaderSize || static_cast<size_t>(length) > frames.size()) break;
        const std::string_view frame = frames.substr(0, static_cast<size_t>(length));
        frames.remove_prefix(frame.size());
        if (BytesUtil::ReadBigEndianInt(frame.data() + 4) != MsgId::SCServerTime) continue;
        msg::SCServerTime word;
        word.ParsePartialFromArray(frame.data() + MsgManager::kHeaderSize, length - MsgManager::kHeaderSize);
        m_dated = frames.size();
        return TimeUtil::getCurTime() - std::max<int64_t>(0, word.time());
    }
    return 0;
}

} // namespace varn
