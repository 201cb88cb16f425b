// The overlay over a city that the player only looks at: whose it is, the way to the owner's card, and the way home.
#include "game/config/ServerConfig.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/WorldModel.h"
#include "game/panels/PanelEvents.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelModule.h"
#include "game/world/WorldEvents.h"

#include <world.pb.h>

namespace varn {

namespace {

// Keeps no copy of the city: updateView() reads it from WorldModel whenever it runs. Going home
// removes the city's module and not this one.
class VisitUIModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;
    // It goes with the city that it lies on.
    void remove() override { clearEvent(); }

protected:
    Frame frame() const override { return Frame::None; }

private:
    void updateView();
    void onBackClick();

    // Set by the first press on the way home and never cleared, so the loading is asked for only
    // once.
    bool m_leaving = false;
};

// Needs nothing of the overlay, so it can be handed on as a callback and run when the overlay is
// already gone.
void goHome()
{
    AudioManager::playBackBtn();
    ModuleManager::Instance()->removeModule(ModuleId::ScoutedCity);
}

} // namespace

MODULE(VisitUIModule, ModuleId::VisitUi)
PANEL(VisitUIModule,
      ViewSizeManager::Instance()->isSpecialScreen() ? "csd/battle/battle_visit_view_special.csb" : "csd/battle/battle_visit_view.csb")
{
    root.click("btn_home", &VisitUIModule::onBackClick);
    root.click("btn_info", [] {
        // The event is sent only once showModule() has succeeded, so it never goes out for a card
        // that did not open.
        if (ModuleManager::Instance()->showModule(ModuleId::PlayerInfo)) ResponderManager::dispatch(Event::ViewedCardAsked);
    });
    root.text("btn_info.Text_9", "check_information");
    root.text("btn_home.txt_1", "back_home");
    listen(Event::VisitViewUpdated);
}

void VisitUIModule::show()
{
    ViewSizeManager::DoLayout(m_pCSBNode);
    joinBus();
    updateView();
}

void VisitUIModule::updateView()
{
    const msg::SCViewFortress* city = WorldModel::Instance()->getViewFortress();
    if (!city) return;
    const msg::DHuman& owner = city->humaninfo();
    // Three cases: no player, a player without a league (union id 0), and a player in one. A union
    // id counts only for a player.
    const bool isPlayer = city->isplayer(), inLeague = isPlayer && owner.unionid() > 0;
    const PanelPart plate = root().part("node_battle_player_item");
    // Both groups hold a name and an honour count under the same child names, so the right group
    // is picked here and filled by the same lines below. For a city without a player the name lies
    // directly on the plate.
    const PanelPart names = isPlayer ? plate.part(inLeague ? "have_guild" : "without_guild") : plate;
    plate.plain("txt_level", std::to_string(owner.level()));
    plate.visible("have_guild", inLeague);
    plate.visible("without_guild", isPlayer && !inLeague);
    names.plain("txt_playername", owner.name());
    names.plain("icon_honor.txt_num", std::to_string(owner.medals()));
    names.visible("icon_honor.txt_num", isPlayer);
    // Only the group for league members is given a league name.
    if (inLeague) names.plain("txt_guildname", owner.unionname());
    root().visible("btn_info", isPlayer);
    ResponderManager::dispatch(Event::VisitViewUpdated);
}

void VisitUIModule::onBackClick()
{
    if (!ServerConfig::Instance()->getSwitchBool("exit_show_loading", true)) return goHome();
    // The exchange returns the old value: the first press gets false and shows the loading, later
    // ones get true and do nothing. goHome() is handed over as the callback.
    if (!std::exchange(m_leaving, true)) ModuleManager::Instance()->showDeepReleaseLoading(goHome, nullptr, ModuleId::ScoutedCity, 0);
}

} // namespace varn
