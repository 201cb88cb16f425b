/*
 * Shows the finished statue with the effect drawn for it and offers two ways on: handing it to the
 * city for placing, or melting it down for an item. The module keeps no state of its own.
 * updateView reads the factory and its statue when the panel is shown, and both button handlers
 * ask for the statue again and do nothing if it is gone. Either way ends by removing the panel.
 */
#include "game/city/panels/statue/StatuePlaceModule.h"

#include "game/city/CityEvents.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfEffectType.h"
#include "game/config/ConfItem.h"
#include "game/config/ConfSparAttribute.h"
#include "game/config/ModuleId.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/MonumentCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

namespace varn {

namespace {

// Null when nothing speaks against placing it.
const char* alertFor(const TitaniumData* factory)
{
    // The full city is tested first, so its alert wins when both reasons hold. With a limit of 3,
    // the third statue standing already brings it.
    if (MainCityModel::Instance()->getDecoNum() >= Statues::limit()) return "statue_place_alert1";
    return factory && !factory->place ? "statue_place_alert2" : nullptr;
}

std::string effectOf(const TitaniumData& factory)
{
    // An unknown attribute or effect type gives an empty string, which still overwrites the old
    // text of the label.
    const auto* attribute = rowOf<ConfSparAttribute>(factory.attributeId);
    const auto* type = attribute ? rowOf<ConfEffectType>(attribute->effectTypeId) : nullptr;
    return type ? engine::format(type->effectInfo, attribute->effectNum) : std::string();
}

} // namespace

MODULE(StatuePlaceModule, ModuleId::StatuePlace)
PANEL(StatuePlaceModule, "csd/panel/statue_build_place.csb")
{
    bindCloseButtons();
    content.click("btn_place", &StatuePlaceModule::onPlace);
    content.click("btn_return", &StatuePlaceModule::onRetrieve);
    content.click("btn_desc", [] { Statues::showEffects(Statues::inFactory()); });
    content.text("Text_108", "statue_place_title");
    content.text("Text_107", "recycling_statue");
    onShown(&StatuePlaceModule::updateView);
}

void StatuePlaceModule::updateView()
{
    const PanelPart panel = content();
    updateRes();
    Statues::showCount(panel);
    const TitaniumData* factory = Statues::factory();
    const char* alert = alertFor(factory);
    panel.visible("txt_alert", alert != nullptr);
    if (alert) panel.text("txt_alert", alert);

    const ConfDeco* statue = Statues::inFactory();
    if (!statue) return;
    setTitle(statue->name);
    Statues::showLarge(panel, *statue);
    panel.plain("txt_1", effectOf(*factory));
    // Without a row for the item the icon stays as it was, while the amount below is written
    // regardless.
    if (rowOf<ConfItem>(statue->removeGetID)) panel.image("icon_res", itemIcon(statue->removeGetID));
    panel.plain("txt_2", std::to_string(statue->removeGetNum));
    panel.enabled("btn_place", factory->place);
}

void StatuePlaceModule::onPlace()
{
    const ConfDeco* statue = Statues::inFactory();
    if (!statue) return;
    ResponderManager::dispatch(Event::StatuePlacingAsked, statue);
    ModuleManager::Instance()->removeModule(ModuleId::StatuePlace);
}

void StatuePlaceModule::onRetrieve()
{
    const ConfDeco* statue = Statues::inFactory();
    if (!statue) return;
    // It captures nothing, so it does not depend on this panel still being there when the tips
    // call it. The request goes out from here only, not from the press of the button.
    const auto meltDown = [] {
        MonumentCSHelper::CSRemoveMonument();
        ModuleManager::Instance()->removeModule(ModuleId::StatuePlace);
    };
    ModuleManager::Instance()->showTipsTradeResModule(
        ModuleManager::ItemPairs{{statue->removeGetID, statue->removeGetNum}}, meltDown, nullptr);
}

} // namespace varn
