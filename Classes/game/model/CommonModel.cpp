/*
 * Works out what the army button does for the selected troop building, and keeps a server time
 * that runs on with the game's clock. The button leads to a question about cancelling while
 * soldiers are in production, and otherwise to one of two panels. The clock stores a server time
 * with the local time of its arrival, and each request for a date moves both forward.
 */
#include "game/model/CommonModel.h"

#include "engine/base/Clock.h"
#include "engine/script/Binder.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ModuleId.h"
#include "game/core/layer/Screens.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/config/LangManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/Records.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/model/city/CityView.h"

namespace varn {

void CommonModel::updateServerTime(int64_t milliseconds)
{
    m_serverTime = milliseconds;
    m_localTime = engine::now();
}

void CommonModel::getServerTimeFullStr(const char* format, std::string& out)
{
    // Adds the time passed since the last update. With 10000 stored at local 4000, a call at 4500
    // gives 10500, which is then stored with the new local time.
    updateServerTime(m_serverTime + engine::now() - m_localTime);
    const std::string text = TimeUtil::GetLocalTimeOfFullFormat(format, m_serverTime);
    if (!text.empty()) out = text;
}

// Cancelling gives half of the price back, which the storages may not hold.
static void askToCancel(const BuildingData& building, const ConfActor* actor)
{
    const LangManager& texts = *LangManager::Instance();
    // The id is copied because the answer comes later, when the reference to the building may no
    // longer hold.
    const auto cancel = [id = building.id] { BuildingCSHelper::CSCancelBuildActors(id); };
    const auto ask = [&](const char* title, const std::string& content) {
        Screens::get().showTipAskModule(texts.getStr(title), content, {}, texts.getStr("ok"), texts.getStr("cancel"), cancel, {});
    };
    const PlayerModel& player = *PlayerModel::Instance();
    // Without a row for the soldier the space can't be checked, so the plain question is asked.
    // Both questions lead to the same request.
    if (actor && player.isNotEnoughSpace(player.getResPair(actor))) {
        ask("tips_res_full_title", texts.getFormatStr("tips_res_full_content_army", actor->name));
        return;
    }
    const auto* row = rowOf<ConfBuilding>(building.confid);
    ask("tips_speedup_army_cancel", texts.getFormatStr("tips_speedup_army_cancel_content", row ? row->name : std::string()));
}

void CommonModel::showDefendArmyModule()
{
    const ShownBuilding shown = CityView::building(MainCityModel::Instance()->getCurrentSelectBuilding());
    // Null for no record as well as for a building that is not a troop building; the button then
    // does nothing.
    const auto* building = dynamic_cast<const BaseTroopData*>(shown.record);
    if (!building) return;
    if (shown.producing) {
        askToCancel(*building, rowOf<ConfActor>(shown.producedActor));
        return;
    }
    const ModuleType panel = shown.change == ProduceChange::Refill ? ModuleId::SoldierTraining : ModuleId::SoldierChange;
    // The panel opens first, so that a listener registered while it opens is there to receive the
    // building's id.
    Screens::get().showModule(panel);
    ResponderManager::dispatch(Event::TroopPanelAsked, panel, building->id);
}

static const auto binding =
    engine::ScriptClass<CommonModel>("varnmodel", "varn.CommonModel")
        .fn<&CommonModel::Instance>("Instance")
        .fn<&CommonModel::showDefendArmyModule>("showDefendArmyModule");

} // namespace varn
