/*
 * Holds the map node that a script hands over, and turns events and outside requests into calls on
 * it. show() starts the map's entrance, or sends a map already in view to the wanted place.
 * Event::WorldCloseAsked ends in remove(), which stops the camera and the listening but keeps the
 * nodes. The map is held weakly and may be missing, so its uses test it first.
 */
#include "game/world/scene/WorldModule.h"

#include "engine/script/Binder.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/WorldModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/UiEvents.h"
#include "game/world/WorldEvents.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/scene/WorldMap.h"

namespace varn {

MODULE(WorldModule, ModuleId::World)

constexpr const char* CSDWorldAni = "csd/map/cloud_cover.csb";

bool WorldModule::init()
{
    if (!GameLayer::init()) return false;
    // If the script returns nothing or a node of another type, the cast gives null and the module
    // still starts, without a map.
    m_map = dynamic_cast<WorldMap*>(ScriptEventManager::Instance()->dispatchEventCallback("LUA_CREATE_NODE", {{"nodeName", "WorldMap"}}));
    if (m_map) addChild(m_map, 0, "WorldMap");

    if (!loadLayout(CSDWorldAni)) return false;
    ViewSizeManager::DoLayout(m_pCSBNode);
    hideCover();
    setVisible(false);
    DisplayUtil::AddChild(LayerManager::SceneLayer(), this);
    return true;
}

WorldMap* WorldModule::map()
{
    const auto* world = ModuleManager::Instance() ? ModuleManager::Instance()->get<WorldModule>(ModuleId::World) : nullptr;
    return world ? world->getMap() : nullptr;
}

bool WorldModule::isMapInAction() { return !map() || map()->isInAnyAni(); }

void WorldModule::leave()
{
    ModuleManager::Instance()->removeModule(ModuleId::World);
    ResponderManager::dispatch(Event::WorldCloseAsked);
}

WorldMap* WorldModule::getMap() const { return m_map; }

// Who asks for the world while he sees it may want to go to a place.
void WorldModule::show()
{
    // Read before setShown(true), which would make it true for every call and so skip the
    // entrance.
    const bool wasSeen = isVisible();
    ResponderManager::add(this);
    PlayerModel::Instance()->setExpGain(0);
    setShown(true);
    ModuleManager::Instance()->showModule(ModuleId::WorldUi);
    if (wasSeen) {
        if (m_map) m_map->goToWantedPlace();
        return;
    }

    if (!WorldModel::Instance()->isEnterWorld()) WorldCSHelper::CSEnterWorld();
    // The cover stays hidden until the map's dive dispatches Event::WorldEntered. A return from a
    // battle has no dive and so shows no cover.
    hideCover();
    if (m_map) m_map->showWithAni();
}

void WorldModule::remove()
{
    setShown(false);
    // Ends a dive that is waiting or running, so that its timer cannot move the camera of a hidden
    // map.
    if (m_map) m_map->leave();
    ResponderManager::dispatch(Event::BattleOrWorldLeft);
    ResponderManager::remove(this);
}

void WorldModule::destory()
{
    if (m_map) m_map->clearBox();
    removeFromParent();
}

void WorldModule::setShown(bool shown)
{
    setVisible(shown);
    setEventEnabled(shown);
    setChildrenEventEnabled(shown);
}

void WorldModule::hideCover()
{
    DisplayUtil::PauseNodeAnimation(m_pCSBNode, 0);
    if (m_pCSBNode) m_pCSBNode->setVisible(false);
}

void WorldModule::playCover()
{
    if (m_pCSBNode) m_pCSBNode->setVisible(true);
    DisplayUtil::PlayNodeAnimationWithCallback(m_pCSBNode, false, [this] { hideCover(); });
}

void WorldModule::listResponder()
{
    m_ids = {Event::WorldCloseAsked, Event::WorldEntered, Event::WorldBattleRefused, Event::WorldBoxesChanged};
}

void WorldModule::handleResponder(int id, const EventArgs&)
{
    // Closing and the cover need no map, so both come before the test for it. Event::WorldEntered
    // then goes on to updateBox(), just as Event::WorldBoxesChanged does.
    if (id == Event::WorldCloseAsked) return remove();
    if (id == Event::WorldEntered) playCover();
    if (!m_map) return;
    if (id != Event::WorldBattleRefused) return m_map->updateBox();
    // The move to the place left both until the battle, which does not come. Another one's victory is not won there.
    ModuleManager::Instance()->removeModule(ModuleId::Wait);
    WorldModel::Instance()->journey().isUnderWay = false;
    // Zooms around the focus that doMoveToScaleAction() left behind: a pause of 0.3 s, then 0.5 s
    // to scale 0.8.
    m_map->doScaleBack();
}

bool WorldModule::moveTo(int32_t cityId, std::function<void()> arrived)
{
    // False means that the place is unknown or has no node, and arrived is never called. True says
    // that the place was found, not that the camera is there yet.
    const WorldCityUi* city = m_map ? m_map->getCityUiById(cityId) : nullptr;
    if (!city || !city->getNode()) return false;
    m_map->doMoveToScaleAction(city->getNode(), WorldMap::kBattleScale, [hidden = !isVisible(), arrived = std::move(arrived)] {
        // Over a scouted base nothing else would take the move's wait overlay away: it would cover the battle's start.
        if (hidden) ModuleManager::Instance()->removeModule(ModuleId::Wait);
        if (arrived) arrived();
    });
    return true;
}

static const auto moduleBinding =
    engine::ScriptClass<WorldModule>("varnworld", "varn.WorldModule")
        .base<BaseUIModule>()
        .fn<[] { return WorldModule::create(); }>("create")
        .fn<&WorldModule::destory>("destory")
        .fn<&WorldModule::getMap>("getMap")
        .fn<&WorldModule::isMapInAction>("isMapInAction");

} // namespace varn
