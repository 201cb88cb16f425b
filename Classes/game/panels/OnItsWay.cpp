#include "game/panels/OnItsWay.h"

#include "engine/base/Clock.h"
#include "game/config/ModuleId.h"
#include "game/core/layer/Screens.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/WorldModel.h"
#include "game/net/MsgManager.h"
#include "game/panels/FightChecks.h"
#include "game/ui/ModuleManager.h"

#include <world.fwd.h>

namespace varn {

bool isViewAwaited() { return MsgManager::Instance() && MsgManager::Instance()->deeds().isViewAwaited(); }

static bool isMapAwaited()
{
    return Screens::get().isModuleVisible(ModuleId::World) && !WorldModel::Instance()->isEnterWorld() && isUnderWay(MsgId::CSEnterWorld);
}

bool OnItsWay::init()
{
    engine::Node* sign = Node::init() ? DisplayUtil::CsbnodeByName("csd/panel/wait_view.csb") : nullptr;
    if (!sign) return false;
    addChild(sign);
    DisplayUtil::SetNodeVisible(sign, "bg", false);
    DisplayUtil::PlayNodeAnimation(sign, "loading_effect", true);
    ViewSizeManager::onResizeWindow(this);
    setVisible(false);
    scheduleUpdate();
    return true;
}

// What covers the screen has a ring of its own, and nobody needs one for what comes within a second.
void OnItsWay::update(float)
{
    constexpr int64_t kPatience = 1000;
    if (!isViewAwaited() && !isFightPrepared() && !isMapAwaited()) m_restedAt = engine::now();
    setVisible(engine::now() - m_restedAt > kPatience && !ModuleManager::Instance()->isModuleShow(ModuleId::Wait));
}

} // namespace varn
