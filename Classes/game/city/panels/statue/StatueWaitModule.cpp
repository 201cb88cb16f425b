/*
 * Shows the statue in the works and a countdown in words that removes the panel at its end.
 * updateView fills it on showing: metals and count come first because they need no factory, the
 * rest is skipped without one.
 */
#include "game/city/panels/statue/StatueWaitModule.h"

#include "game/city/building/ResourceUnits.h"
#include "game/city/scene/City.h"
#include "game/config/ConfDeco.h"
#include "game/config/ModuleId.h"
#include "game/ui/PanelKit.h"

namespace varn {

namespace {

// No city, no such building, or one of another class all count as 0 seconds, the same as a time
// that is over.
int64_t secondsLeft()
{
    City* city = City::shown();
    const auto* factory = dynamic_cast<TitaniumUnit*>(city ? city->getBuildingByType(BuildingType::Titanium) : nullptr);
    return factory ? factory->getProduceLeftTime() : 0;
}

} // namespace

MODULE(StatueWaitModule, ModuleId::StatueWait)
PANEL(StatueWaitModule, "csd/panel/statue_build_place_wait.csb")
{
    bindCloseButtons();
    content.click("btn_desc", [] { Statues::showEffects(Statues::inFactory()); });
    onShown(&StatueWaitModule::updateView);
}

void StatueWaitModule::updateView()
{
    const PanelPart panel = content();
    updateRes();
    Statues::showCount(panel);
    if (!Statues::factory()) return;
    if (const ConfDeco* statue = Statues::inFactory()) {
        setTitle(statue->name);
        Statues::showLarge(panel, *statue);
        panel.plain("txt_1", statue->infoDesc);
    }
    // Opened when the time is over already, it stays.
    CountdownStyle style{.words = timeInWords};
    if (secondsLeft() > 0) style.over = [this] { remove(); };
    // The countdown takes milliseconds: 90 seconds left are passed as 90000.
    countDown(panel.node("txt_time"), secondsLeft() * 1000, std::move(style));
}

} // namespace varn
