#include "game/ui/PanelKit.h"

#include "game/config/ConfItem.h"
#include "game/core/config/LangManager.h"
#include "game/ui/ModuleManager.h"

namespace varn {

namespace {

constexpr ModuleType kCharge = 142;         // made by the scripts

} // namespace

void offerCharge(std::function<void()> first)
{
    const LangManager& texts = *LangManager::Instance();
    ModuleManager::Instance()->showTipAskModule({}, texts.getStr("goto_charge"), {}, texts.getStr("ok"), texts.getStr("cancel"),
        [first = std::move(first)] {
            if (first) first();
            ModuleManager::Instance()->showModule(kCharge);
        }, nullptr);
}

std::string itemIcon(int32_t item)
{
    const ConfItem* row = rowOf<ConfItem>(item);
    return row ? row->iconId + ".png" : std::string();
}

} // namespace varn
