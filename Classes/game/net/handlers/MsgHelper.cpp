/*
 * Enters the listed handlers into MsgIDMgr, which gets at this function through a pointer.
 */
#include "game/net/handlers/MsgHelper.h"

#include "game/net/MsgIDMgr.h"

#include <msgCpp.fwd.h>

namespace varn {

void MsgHelper::collectObservers()
{
    MsgIDMgr* registry = MsgIDMgr::Instance();
    if (!registry) return;
#define LIST "game/net/handlers/all.def"
#define LOCAL(Name)
#define EACH(Name) registry->addGCCallback(MsgId::Name, &MsgHelper::Name);
#include "game/net/handlers/walk.def"
}

// Exists for its side effect: static initialization sets the pointer.
static const bool collectorSet = (MsgIDMgr::collectObservers = &MsgHelper::collectObservers, true);

} // namespace varn
