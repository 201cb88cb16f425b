// The chat bar shares the lower edge of the screen with the build menu and a building's buttons, and gives way to them.
// Each function does nothing while there is no bar.
#pragma once

#include "game/core/node/DisplayUtil.h"
#include "game/ui/ModuleManager.h"

namespace varn::ChatBar {

inline BaseUIModule* module() { return ModuleManager::Instance()->getModule(ModuleId::ChatDialog); }

inline void hide()
{
    if (BaseUIModule* bar = module()) bar->remove();
}

inline void show()
{
    if (BaseUIModule* bar = module()) bar->show();
}

inline void mark(bool marked)
{
    if (const BaseUIModule* bar = module()) DisplayUtil::SetNodeVisible(bar->getCSBNode(), "node_content.icon_notice", marked);
}

// A line, a present or a call for help waits.
bool hasNews();
void markNews();

// The window behind the bar; these work without a bar too.
void openWindow();
void openLeagueHelp();

} // namespace varn::ChatBar
