#include "game/world/views/ViewedCityUi.h"

#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/WorldModel.h"
#include "game/panels/PanelEvents.h"
#include "game/ui/ModuleManager.h"
#include "game/world/WorldEvents.h"

#include <world.pb.h>

namespace varn {

namespace {

void onBtnInfo()
{
    if (ModuleManager::Instance()->showModule(ModuleId::PlayerInfo)) ResponderManager::dispatch(Event::ViewedCardAsked);
}

} // namespace

void ViewedCityUi::bindButtons(const char* back)
{
    root().click(back, &ViewedCityUi::goBack);
    root().click("btn_info", onBtnInfo);
    listen(Event::ViewedCityShown);
}

void ViewedCityUi::show()
{
    ViewSizeManager::DoLayout(m_pCSBNode);
    joinBus();
    updateView();
}

void ViewedCityUi::updateView()
{
    const msg::SCViewFortress* city = WorldModel::Instance()->getViewFortress();
    if (!city) return;
    showCity(*city);
    ResponderManager::dispatch(Event::ViewedCityShown);
}

void ViewedCityUi::showOwner(const msg::SCViewFortress& city, const char* garrisonGroup)
{
    const msg::DHuman& owner = city.humaninfo();
    const bool isPlayer = city.isplayer(), inLeague = isPlayer && owner.unionid() > 0;
    const char* group = !isPlayer ? garrisonGroup : inLeague ? "have_guild" : "without_guild";
    const PanelPart plate = root().part("node_battle_player_item");
    const PanelPart names = group ? plate.part(group) : plate;
    plate.plain("txt_level", std::to_string(owner.level()));
    plate.visible("have_guild", inLeague);
    plate.visible("without_guild", group && !inLeague);
    names.fitted("txt_playername", owner.name());
    names.plain("icon_honor.txt_num", std::to_string(owner.medals()));
    names.visible("icon_honor.txt_num", isPlayer);
    names.visible("icon_honor", isPlayer);
    if (inLeague) names.fitted("txt_guildname", owner.unionname());
    root().visible("btn_info", isPlayer);
}

bool ViewedCityUi::goBack()
{
    if (!leave()) return true;
    AudioManager::playBackBtn();
    const auto close = [] { ModuleManager::Instance()->removeModule(ModuleId::ScoutedCity); };
    if (ServerConfig::Instance()->getSwitchBool("exit_show_loading", true))
        ModuleManager::Instance()->showDeepReleaseLoading(close, nullptr, ModuleId::ScoutedCity, 0);
    else close();
    return true;
}

} // namespace varn
