// The floating line by which a battle tells the player why something does not happen.
#pragma once

#include "game/core/config/LangManager.h"
#include "game/ui/dialogs/TipsPopupNotice.h"

namespace varn {

inline void showBattleNotice(const std::string& key) { TipsPopupNotice::ShowNotice(LangManager::Instance()->getStr(key), {255, 255, 255}); }

} // namespace varn
