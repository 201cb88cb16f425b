// The lists of all rooms together. An id that stands for two events stops the build here: "redefinition of
// IdOfOneEvent<id>". Nothing of this file runs.
#include "game/core/event/EventId.h"

namespace varn::Event {
template <int kId>
struct IdOfOneEvent;
}

#undef EVENT
#define EVENT(Name, number, ...) \
    template <>                  \
    struct IdOfOneEvent<number> {};

#include "game/battle/ai/DebugEvents.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/city/CityEvents.h"
#include "game/core/event/CoreEvents.h"
#include "game/guide/GuideEvents.h"
#include "game/league/LeagueEvents.h"
#include "game/login/LoginEvents.h"
#include "game/model/ModelEvents.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/panels/PanelEvents.h"
#include "game/ui/UiEvents.h"
#include "game/world/WorldEvents.h"
