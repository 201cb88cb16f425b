/*
 * Holds the checks and the question that stand between a fight button and the fight itself.
 */
#include "game/panels/FightChecks.h"

#include "game/core/script/LuaFuncList.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <world.fwd.h>

namespace varn {

bool checkArmy()
{
    if (!MainCityModel::Instance()->isMyArmyEmpty(BuildingType::Troops)) return true;
    notify("world_res_not_enough_army_tip");
    return false;
}

// Looks at CSAttackFortress alone.
bool isFightPrepared() { return isUnderWay(MsgId::CSAttackFortress); }

void confirmSuperWeapon(std::function<void()> fight, const char* yesKey, ModuleType dialog)
{
    // Without a need to ask, the fight begins inside this call; otherwise it is handed to the
    // dialog and begins only after a yes.
    if (!LuaFuncList::superWeaponNeedCheck()) return fight();
    const LangManager& texts = *LangManager::Instance();
    const std::string title = texts.getStr("tip_title"), text = texts.getStr("superweapon_has_consume");
    // This dialog takes no text for the no button, the second one does.
    if (dialog == ModuleId::AskDialog) return void(askYesNo(title, text, std::move(fight), yesKey));
    ModuleManager::Instance()->showTipAskModule2(title, text, {}, texts.getStr(yesKey), texts.getStr("cancel"), std::move(fight), nullptr);
}

} // namespace varn
