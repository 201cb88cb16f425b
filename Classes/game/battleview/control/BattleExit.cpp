/*
 * Leaves the battle at once or hands that step to the loading cover as a callback, which holds the
 * asker weakly.
 */
#include "game/battleview/control/BattleExit.h"

#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleManager.h"
#include "game/config/ServerConfig.h"
#include "game/ui/ModuleManager.h"

namespace varn {

void leaveBattle(engine::Node& asker, BattleExit exit)
{
    const auto leave = [node = engine::WeakPtr<engine::Node>(&asker), exit] {
        if (!node || !node->isOnStage()) return;
        // The asker goes first, since leaveBattle() may start a waiting battle before it returns;
        // the replay event follows the removal.
        node->removeFromParent();
        BattleManager::Instance()->leaveBattle();
        if (exit == BattleExit::FromReplay) ResponderManager::dispatch(Event::BattleReportLeft);
    };
    if (!ServerConfig::Instance()->getSwitchBool("exit_show_loading", true)) return leave();
    ModuleManager::Instance()->showDeepReleaseLoading(leave, nullptr, static_cast<int>(exit), 0);
}

} // namespace varn
