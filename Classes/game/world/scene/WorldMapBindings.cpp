// The world map as the scripts see it.
#include "engine/script/Binder.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/scene/ViewDelegates.h"
#include "game/world/scene/WorldCloudUi.h"
#include "game/world/scene/WorldMap.h"

namespace varn {

namespace {

using Map = WorldMap;

WorldMap* createMap(const std::string& path, std::optional<engine::ScriptFunction> handler)
{
    // A script that leaves the handler out gets a map with an empty one. The views are made within
    // this call, so ids named on the returned map count only for views that do not exist yet.
    return Map::create(path, handler.value_or(engine::ScriptFunction()));
}

// For who names delegated views before initWithFile() makes them.
WorldMap* createEmptyMap()
{
    // The map has neither layout nor views at this point. Scripts that want views of their own
    // call setLuaHandler() and addDelegateMap() on it first and initWithFile() after that; in the
    // other order the built-in views are already in place and stay.
    auto* map = new WorldMap();
    map->autorelease();
    return map;
}

// The texts are what scripts call, so renaming a C++ method must leave its text as it is. Some
// differ from the method behind them: the "doMultiTouches" names lead to the "onMultiTouches"
// methods of GameLayer. What is not listed here, such as leave() or goToWantedPlace(), is not
// offered by this binding.
const auto mapBinding =
    engine::ScriptClass<Map>("varnworld", "varn.WorldMap")
        .base<InteractLayer>()
        .fn<&createEmptyMap>("new")
        .fn<&createMap>("create")
        .fn<&Map::initWithFile>("initWithFile")
        .fn<&Map::initDatas>("initDatas")

        .fn<&Map::getCityIdByName>("getCityIdByName")
        .fn<&Map::getCloudIdByName>("getCloudIdByName")
        .fn<&Map::getCityUiById>("getCityUiById")
        .fn<&Map::getMyCityUi>("getMyCityUi")
        .fn<&Map::getMyLordCityUi>("getMyLordCityUi")
        .fn<&Map::getCloudUiById>("getCloudUiById")
        .fn<&Map::getNodeCover>("getNodeCover")
        .fn<&Map::updateFortressData>("updateFortressData")
        .fn<&Map::updateMyFortressData>("updateMyFortressData")
        .fn<&Map::updateOpenedCloud>("updateOpenedCloud")
        .fn<&Map::getFirstNotOpenedCloudLevel>("getFirstNotOpenedCloudLevel")
        .fn<&Map::updateBox>("updateBox")
        .fn<&Map::clearBox>("clearBox")
        .fn<&Map::doBattleWinEffect>("doBattleWinEffect")

        .fn<&Map::showWithAni>("showWithAni")
        .fn<&Map::getIsInAction>("getIsInAction")
        .fn<&Map::isInAnyAni>("isInAnyAni")
        .fn<&Map::doMoveToScaleAction>("doMoveToScaleAction")
        .fn<&Map::setPosTo>("setPosTo")
        .fn<&Map::clearCenterOffset>("clearCenterOffset")
        .fn<&Map::doScaleBackAction>("doScaleBackAction")
        .fn<&Map::doScaleBack>("doScaleBack")
        .fn<&Map::initEnterAction>("initEnterAction")
        .fn<&Map::doEnterAction>("doEnterAction")
        .fn<&Map::onEnterAniScaleUpdate>("onEnterAniScaleUpdate")
        .fn<&Map::playAni>("playAni")
        .fn<&Map::onScaleUpdate>("onScaleUpdate")
        .fn<&Map::onMoveToUpdate>("onMoveToUpdate")
        .fn<&Map::setScaleFixed>("setScaleFixed")
        .fn<&Map::setPosition3D>("setPosition3D")
        .fn<&Map::listResponder>("listResponder")
        .fn<&GameLayer::onMultiTouchesBegan>("doMultiTouchesBegan")
        .fn<&GameLayer::onMultiTouchesMoved>("doMultiTouchesMoved")
        .fn<&GameLayer::onMultiTouchesEnded>("doMultiTouchesEnded")
        .fn<&GameLayer::onMultiTouchesCancelled>("doMultiTouchesCancelled")

        .fn<&Map::setLuaHandler>("setLuaHandler")
        .fnOrNothing<[](Map& self, const std::string& name, int32_t id) -> Map& { return self.addDelegateMap(name, id), self; },
                     [](Map& self, const std::string& name, const std::unordered_set<int32_t>& ids) -> Map& {
                         // A whole set counts only if its name has none yet: after {1, 2}, a
                         // second set {3} changes nothing, while the single id 3 would join. These
                         // two forms return the map, so a script can chain its calls; the form
                         // that takes a text does nothing and returns nothing.
                         return self.addDelegateMap(name, ids), self;
                     },
                     [](Map&, const std::string&, const std::string&) {}>("addDelegateMap") // digits in a text are no id
        .fn<&Map::isInCreate4LuaMap>("isInCreate4LuaMap")
        .fn<&Map::createClassByLua>("createClassByLua")
        .fn<&Map::registerWithCreate4Lua>("registerWithCreate4Lua");

} // namespace

} // namespace varn
