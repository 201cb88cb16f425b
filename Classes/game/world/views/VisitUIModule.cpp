// The overlay over a city that the player only looks at: whose it is, the way to the owner's card, and the way home.
#include "game/config/ModuleId.h"
#include "game/ui/ModuleManager.h"
#include "game/world/views/ViewedCityUi.h"

namespace varn {

namespace {

class VisitUIModule : public ViewedCityUi {
    PANEL_CLASS
    void showCity(const msg::SCViewFortress& city) override { showOwner(city, nullptr); }
};

} // namespace

MODULE(VisitUIModule, ModuleId::VisitUi)
PANEL(VisitUIModule, "csd/battle/battle_visit_view.csb")
{
    bindButtons("btn_home");
    root.text("btn_info.Text_9", "check_information");
    root.text("btn_home.txt_1", ModuleManager::Instance()->getFaceName() == ModuleManager::WorldFace ? "chat_channel_tab1" : "back_home");
}

} // namespace varn
