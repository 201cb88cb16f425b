/*
 * Holds the views of a resource city and a scouted city, which share their showing, hiding and
 * event registration through OtherCityModule. init() makes the city on the map that WorldModel's
 * fortress names, and show() fills it with updateData(), so the fortress should be in the model
 * before the view is made. Listening starts in show() and stops in onExit().
 */
#include "game/city/scene/OtherCityModules.h"

#include "game/city/CityEvents.h"
#include "game/city/scene/ResCity.h"
#include "game/city/scene/ScoutCity.h"
#include "game/config/ConfNpcMap.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/ModuleManager.h"

#include <world.pb.h>

namespace varn {

MODULE(ResCityModule, ModuleId::ResourceCity)
MODULE(ScoutCityModule, ModuleId::ScoutedCity)

namespace {

MapConfig mapOf(int32_t sn)
{
    MapConfig config;
    config.fromTemplate(sn);
    return config;
}

int32_t viewedMap()
{
    // Gives 0 when no fortress has been viewed.
    const msg::SCViewFortress* fortress = WorldModel::Instance()->getViewFortress();
    return fortress ? fortress->stageid() : 0;
}

} // namespace

void OtherCityModule::setActive(bool active)
{
    // Visibility and events are switched together, for the view and its children, so that a hidden
    // view does not go on taking touches.
    setVisible(active);
    setEventEnabled(active);
    setChildrenEventEnabled(active);
}

void OtherCityModule::show()
{
    ResponderManager::add(this);
    setActive(true);
}

void OtherCityModule::remove()
{
    // Switched off first, so that a view which something still holds after it has left its parent
    // takes no more input.
    setActive(false);
    removeFromParent();
}

// The next view may also sweep it away without remove().
void OtherCityModule::onExit()
{
    BaseUIModule::onExit();
    ResponderManager::remove(this);
}

// ---- The resource city

ResCityModule::ResCityModule() : OtherCityModule(ModuleId::ResourceCity) {}

bool ResCityModule::init()
{
    if (!OtherCityModule::init()) return false;
    // Without a fortress the module still opens, only with no city in it; callers of getCity()
    // must expect null.
    if (const auto* fortress = WorldModel::Instance()->getContestFortreeInfo()) m_pCity = ResCity::create(mapOf(fortress->mapid()));
    if (m_pCity) addChild(m_pCity);
    return true;
}

void ResCityModule::show()
{
    OtherCityModule::show();
    // On the first showing the screen opens before the city has its buildings, so it cannot count
    // on finding them while it opens.
    ModuleManager::Instance()->showModule(ModuleId::ResourceCityUi);
    if (m_pCity) m_pCity->updateData();
}

// ---- The scouted city

ScoutCityModule::ScoutCityModule() : OtherCityModule(ModuleId::ScoutedCity) {}

// While it still listens: else the scripts would not hear of it.
void ScoutCityModule::onExit()
{
    ResponderManager::dispatch(Event::ScoutedCityRemoved);
    ResponderManager::dispatch(Event::ScoutedCityLeft);
    OtherCityModule::onExit();
}

bool ScoutCityModule::init()
{
    if (!OtherCityModule::init()) return false;
    m_pCity = ScoutCity::create(mapOf(viewedMap()));
    if (m_pCity) addChild(m_pCity, 0, "m_pCity");
    return true;
}

void ScoutCityModule::show()
{
    OtherCityModule::show();
    if (!m_pCity) return;
    m_pCity->updateData();
    const auto* map = rowOf<ConfNpcMap>(viewedMap());
    // The view is centred only for maps marked with isSpyShot 1, and only when both coordinates
    // are there to be read.
    if (map && map->isSpyShot == 1 && map->defaultCenterPos.size() >= 2)
        m_pCity->setToPos(engine::Vec2(map->defaultCenterPos[0], map->defaultCenterPos[1]));
    ResponderManager::dispatch(Event::ScoutedCityEntered);
}

// The last two are listed so that they reach the scripts.
void ScoutCityModule::listResponder() { m_ids = {Event::FortressViewed, Event::ScoutedCityDescribed, Event::ScoutedCityRemoved}; }

void ScoutCityModule::handleResponder(int id, const EventArgs&)
{
    // The module's other listed events come through here as well; for them the pointer stays null
    // and nothing happens.
    const msg::SCViewFortress* fortress = id == Event::FortressViewed ? WorldModel::Instance()->getViewFortress() : nullptr;
    if (!fortress) return;
    // Keeps the module alive to the end of the handler, should showing another one take it down.
    // The city is held only weakly and is tested afterwards for the same reason.
    const engine::RefPtr<ScoutCityModule> held = this;
    ModuleManager::Instance()->showModule(fortress->isvisit() ? ModuleId::VisitUi : ModuleId::ScoutUi);
    if (m_pCity) m_pCity->updateBuildingInfo();
    ResponderManager::dispatch(Event::ScoutedCityDescribed);
}

} // namespace varn
