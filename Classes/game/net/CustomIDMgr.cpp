#include "game/net/CustomIDMgr.h"

#include "game/core/app/Managers.h"
#include "game/core/base/BytesUtil.h"
#include "game/net/CustomMsgHelper.h"

#include <utility>

namespace varn {

MANAGER(CustomIDMgr)

void CustomIDMgr::registerGCMessages()
{
    if (!std::exchange(m_registered, true)) CustomMsgHelper::collectObservers();
}

void CustomIDMgr::doMsg(std::string_view body)
{
    if (body.size() < sizeof(int32_t)) return;
    const auto it = m_handlers.find(BytesUtil::ReadBigEndianInt(body.data()));
    if (it != m_handlers.end()) it->second(body.substr(sizeof(int32_t)));
}

} // namespace varn
