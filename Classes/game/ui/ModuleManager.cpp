/*
 * Keeps track of the modules on screen in slots that do not own them: one each for the scene and
 * the three fixed modules, and two maps by type for normal and special ones. A type's belonging,
 * from the factory's table or pushed by scripts, decides which path showing and removing take.
 * showModule() raises what is registered or asks the scripts, and addLogicModule() registers a
 * module and finds its layer. m_view, m_hidden and m_face remember which view is up, what it
 * covered, and whether city or world lies behind it. Many calls run scripts that change the
 * registry, so the order of steps matters throughout.
 */
#include "game/ui/ModuleManager.h"

#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "engine/widget/EditBox.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/app/BattleStage.h"
#include "game/core/app/Managers.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/core/script/LuaFuncList.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Views.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/UiEvents.h"

#include <algorithm>

namespace varn {

MANAGER(ModuleManager)

namespace {

bool isOneOf(ModuleType type, std::initializer_list<ModuleType> types)
{
    return std::find(types.begin(), types.end(), type) != types.end();
}

// Types that only scripts know have no row and count as panels.
ModuleKind kindOf(ModuleType type)
{
    const ModuleEntry* entry = ModuleFactory::entryOf(type);
    return entry ? entry->kind : ModuleKind::Panel;
}

// Panel, News, Dialog and Display become Normal. Kept is no kind's result: a type gets it only by
// a push.
ModuleBelongType belongOf(ModuleKind kind)
{
    switch (kind) {
    case ModuleKind::View:
    case ModuleKind::Battle: return ModuleBelongType::View;
    case ModuleKind::Scene: return ModuleBelongType::Scene;
    case ModuleKind::Fixed: return ModuleBelongType::NotRemoved;
    case ModuleKind::Special: return ModuleBelongType::Special;
    default: return ModuleBelongType::Normal;
    }
}

// What is drawn last lies uppermost.
bool goBackWithin(engine::Node& node)
{
    // A hidden node rules out its whole subtree, so nothing behind a view can take the step.
    if (!node.isVisible()) return false;
    const std::vector<engine::Node*>& children = node.children();
    // Children are asked before the node itself. The walk ends with the first that takes the step,
    // so a list which that step has changed is not read further.
    if (std::any_of(children.rbegin(), children.rend(), [](engine::Node* child) { return goBackWithin(*child); })) return true;
    auto* layer = dynamic_cast<GameLayer*>(&node);
    return layer && layer->goBack();
}

} // namespace

ModuleManager::ModuleManager()
{
    // Normal is left out, since it is the answer for a type with no record, and pushModuleType()
    // would refuse it.
    for (const ModuleEntry& entry : ModuleFactory::entries())
        if (const ModuleBelongType belong = belongOf(entry.kind); belong != ModuleBelongType::Normal) pushModuleType(entry.type, belong);
}

// ---- Registry

void ModuleManager::pushModuleType(ModuleType type, ModuleBelongType belong)
{
    using B = ModuleBelongType;
    if (belong != B::Scene && belong != B::Special && belong != B::NotRemoved && belong != B::View && belong != B::Kept) {
        engine::log("Not support belongtype!");
        return;
    }
    // Adds to what was pushed before and replaces nothing; the same pair twice is one entry.
    m_belongs.emplace(type, belong);
}

// A type that was pushed under several counts as the first of these.
ModuleBelongType ModuleManager::getModuleTypeBelong(ModuleType type) const
{
    using B = ModuleBelongType;
    // World, for instance, is NotRemoved by its row, but once scripts push it as a View it counts
    // as a View, which stands earlier in this list.
    for (const B belong : {B::Scene, B::View, B::Special, B::NotRemoved, B::Kept})
        if (m_belongs.contains({type, belong})) return belong;
    return B::Normal;
}

// Null for a type without an entry, for a slot whose module has died, and for a module that has
// left the stage but still exists. Ask here rather than look into the map, which may hold such
// entries for a while.
BaseUIModule* ModuleManager::find(const Modules& modules, ModuleType type)
{
    const auto it = modules.find(type);
    return it == modules.end() || !it->second || it->second->hasLeft() ? nullptr : it->second.get();
}

// Single slots come before the maps, so for MainFace, World and WorldUi the maps are not asked,
// even when the slot is empty.
BaseUIModule* ModuleManager::getModule(ModuleType type) const
{
    if (m_scene && m_scene->getModuleType() == type) return m_scene;
    if (type == ModuleId::MainFace) return m_mainFace;
    if (type == ModuleId::World) return m_world;
    if (type == ModuleId::WorldUi) return m_worldUi;
    if (BaseUIModule* special = find(m_special, type)) return special;
    return find(m_normal, type);
}

// Visibility is not asked: a panel that a view has hidden still counts. Scenes and special modules
// do not.
bool ModuleManager::isModuleShow(ModuleType type) const { return find(m_normal, type) != nullptr; }

// BuildingUnlock alone gives false, BuildingUnlock together with Bag gives true. Special modules
// matter only when no normal one is there.
bool ModuleManager::isHaveModuleShowOnMainFace() const
{
    std::vector<ModuleType> panels;
    // The size of the map would also count dead entries.
    for (const auto& [type, module] : m_normal)
        if (find(m_normal, type)) panels.push_back(type);
    if (panels.size() > 1) return true;
    if (panels.size() == 1) return !isOneOf(panels.front(), {ModuleId::BuildingUnlock, ModuleId::BuildingUnlockSkill});
    for (const auto& [type, module] : m_special)
        if (type != ModuleId::ChatDialog && find(m_special, type)) return module->isVisible();
    return false;
}

// The module is being destroyed, so only its address is compared. Entries that are already empty
// are swept out along with it.
void ModuleManager::forget(const BaseUIModule* module)
{
    for (Modules* modules : {&m_normal, &m_special})
        std::erase_if(*modules, [=](const auto& entry) { return !entry.second || entry.second.get() == module; });
    for (Slot* slot : {&m_scene, &m_world, &m_worldUi, &m_mainFace, &m_tradeDialog})
        if (slot->get() == module) *slot = nullptr;
    std::erase_if(m_leaving, [=](const Slot& slot) { return !slot || slot.get() == module; });
}

// A type may be closed and opened in one frame. The scripts must hear of the old module's end before they make the
// new one, or they would take it for the new one's.
void ModuleManager::announceLeavers()
{
    // The list is taken out first: scripts that hear of an end may make further modules leave, and
    // these go to a new list instead of the one being walked.
    for (const Slot& module : std::exchange(m_leaving, {}))
        if (module && module->hasLeft()) module->announceEnd();
}

// ---- Making

BaseUIModule* ModuleManager::creatLogicModule(ModuleType type)
{
    // Refuses scenes, MainFace and WorldUi, which have their own ways of being made. A type
    // without a row goes on to the factory, which logs it if a class has registered for it.
    const ModuleEntry* entry = ModuleFactory::entryOf(type);
    return entry && !entry->isFree() ? nullptr : ModuleFactory::create(type);
}

BaseUIModule* ModuleManager::createSceneModule(ModuleType type)
{
    if (kindOf(type) == ModuleKind::Scene) return ModuleFactory::create(type);
    engine::log("[ModuleManager::showSceneModule] module is not scene module!!!");
    return nullptr;
}

BaseUIModule* ModuleManager::createNORemoveModule(ModuleType type)
{
    // Just three types are Fixed, so what is neither MainFace nor World must be WorldUi. A further
    // Fixed row in the factory's table would need a slot of its own here.
    if (kindOf(type) != ModuleKind::Fixed) return nullptr;
    Slot& slot = type == ModuleId::MainFace ? m_mainFace : type == ModuleId::World ? m_world : m_worldUi;
    // Made only while the slot is empty; later calls get the same module until it dies.
    if (!slot) slot = ModuleFactory::create(type);
    return slot;
}

// ---- Showing

BaseUIModule* ModuleManager::showModule(ModuleType type)
{
    // Noted on every call, whether or not a module appears. Bag and then Shop leaves Bag as the
    // previous one; Shop twice leaves Shop as both.
    m_previous = std::exchange(m_current, type);
    const bool isView = getModuleTypeBelong(type) == ModuleBelongType::View;
    if (isView || kindOf(type) == ModuleKind::Panel) turnAway();
    if (isView) {
        // Must come before m_view is set: setNormalModulesVisible() takes a set m_view for an
        // earlier view and would then hide nothing. The old view goes next, so that its index
        // entry is not taken for the new one.
        hideBackModule();
        removeViewModules();
        m_view = type;
        ScriptEventManager::Instance()->dispatchEvent("VIEWMODULE_SHOW");
    }
    // What a view has hidden lies below it. A new one comes where it can be seen.
    if (BaseUIModule* hidden = find(m_normal, type); hidden && m_view && !hidden->isVisible()) hidden->removeFromParent();
    announceLeavers();
    // Looked up only now, because the removal above and the scripts that were just told may have
    // changed the registry.
    BaseUIModule* shown = find(m_normal, type);
    if (!shown) shown = find(m_special, type);
    // The slots of the scene and the fixed modules are not looked at, so those types come this way
    // as well. Null when the scripts give nothing or something that is no module.
    if (!shown) return dynamic_cast<BaseUIModule*>(LuaFuncList::sendShowModuleHOOK(type));
    AudioManager::playPanelOpen();
    DisplayUtil::setToTop(shown);
    shown->show();
    return shown;
}

void ModuleManager::addLogicModule(BaseUIModule* module, ModuleType type, engine::Layer* layer)
{
    if (!module) return;
    // The slots do not own the module, and show() may close it; this keeps it alive to the end of
    // the call.
    const engine::RefPtr<BaseUIModule> held = module;
    engine::EditBox::finish(false); // its line would lie over the module
    // A module from the factory has its type already, and keeps it even if it is added under
    // another.
    if (module->getModuleType() == BaseUIModule::kNoType) module->setModuleType(type);
    DisplayUtil::setToTop(module);
    // What opens later on a lower layer takes none of its touches.
    if (getModuleTypeBelong(type) == ModuleBelongType::View) module->addListener(engine::TouchCover::create());
    Slot& slot = (getModuleTypeBelong(type) == ModuleBelongType::Special ? m_special : m_normal)[type];
    // A live module keeps its slot: a second one of the same type reaches the stage, but
    // getModule() goes on answering the first.
    if (!slot || slot->hasLeft()) slot = module;
    // A module may be added again after it had left. Only a departure during show() means that it
    // must not be put on a layer.
    const bool hadLeft = module->hasLeft();
    module->show();
    if (module->hasLeft() && !hadLeft) return; // closed while it opened
    if (!module->parent()) DisplayUtil::AddChild(layerFor(type, layer), module);
    AudioManager::playPanelOpen();
}

// Below a view a panel would lie unseen. A battle is not disturbed: what opens meanwhile waits there for its end, but for what
// the player can open from it.
engine::Layer* ModuleManager::layerFor(ModuleType type, engine::Layer* chosen) const
{
    const ModuleKind kind = kindOf(type);
    const ModuleBelongType belong = getModuleTypeBelong(type);
    engine::Layer *panels = LayerManager::PanelLayer(), *view = LayerManager::ViewLayer();
    // Whatever layer was asked for, and even when no view is up.
    if (kind == ModuleKind::Display) return view;
    if (!chosen) chosen = kind == ModuleKind::Dialog ? LayerManager::TopLayer() : belong == ModuleBelongType::View ? view : panels;
    const bool waits = kindOf(m_view) == ModuleKind::Battle && !isOneOf(type, {ModuleId::PlayerInfo, ModuleId::MailWrite});
    // With ScoutedCity up, Bag moves from the panel layer to the view layer. With Battle up it
    // stays on the panel layer, while PlayerInfo still moves. A layer other than the panel layer
    // is left as chosen.
    return m_view && chosen == panels && !waits && belong != ModuleBelongType::Special ? view : chosen;
}

void ModuleManager::addSceneModule(BaseUIModule* module, ModuleType, engine::Layer* layer)
{
    // Keeps the module alive even if it is the scene that the next line removes.
    const engine::RefPtr<BaseUIModule> held = module;
    if (m_scene) m_scene->remove();
    m_scene = module;
    if (!module) return;
    if (BattleStage* stage = BattleStage::current()) stage->removeBattle();
    // Closes views and special modules too; what remains of the normal ones is Kept.
    closeNormalModules(true);
    if (LayerManager::ViewLayer()) LayerManager::ViewLayer()->removeAllChildren();
    // Kept modules that the view had hidden are shown again. The others on the list are no longer
    // found, and setShown() passes over null.
    if (std::exchange(m_view, 0)) setNormalModulesVisible(true);
    DisplayUtil::AddChild(layer, module);
    module->show();
}

void ModuleManager::showNORemoveModule(ModuleType type)
{
    // WorldUi leaves the face as it is and only brings the screen in line with it.
    if (type == ModuleId::MainFace) m_face = CityFace;
    if (type == ModuleId::World) m_face = WorldFace;
    updateWorldMainVisible(false);
}

void ModuleManager::enterScene()
{
    // Has to come first: it empties the slots, so that the world below is a new one.
    destoryNOTRemoveModule();
    if (!m_world) m_world = ModuleFactory::create(ModuleId::World);
    if (m_world) m_world->remove();
    ResponderManager::dispatch(Event::WorldCloseAsked);
    const bool toWorld = ServerConfig::Instance()->getSwitchBool("start_to_world", false);
    showModule(ModuleId::MainCity);
    // Comes after the city and not instead of it, so both are asked for when the switch is on.
    if (toWorld) showModule(ModuleId::World);
}

// ---- Removing

void ModuleManager::removeModule(ModuleType type)
{
    switch (getModuleTypeBelong(type)) {
    case ModuleBelongType::Scene:
        // The given type is not compared with the scene's: any Scene type removes the one that is
        // up.
        if (const engine::RefPtr<BaseUIModule> scene = m_scene.get()) {
            scene->remove();
            m_scene = nullptr;
        }
        break;
    // A single special module is not removed by type; these go when the panels are cleared.
    case ModuleBelongType::Special: break;
    case ModuleBelongType::Normal:
    case ModuleBelongType::Kept:
        if (BaseUIModule* module = getModule(type)) module->remove();
        if (type == ModuleId::ScriptShop) updateWorldMainVisible(true);
        break;
    case ModuleBelongType::NotRemoved:
        // Taking one face away brings the other: without MainFace the world shows, without World
        // the city. WorldUi changes neither.
        if (type == ModuleId::MainFace) m_face = WorldFace;
        if (type == ModuleId::World) {
            m_face = CityFace;
            // Of a battle that was asked for on the map and never came.
            if (WorldModel* world = WorldModel::Instance()) world->journey().callOff();
        }
        updateWorldMainVisible(false);
        break;
    case ModuleBelongType::View: {
        // Its farewell is heard by what it has hidden, and by itself as long as the view layer is not cleared.
        const engine::RefPtr<BaseUIModule> view = getModule(type);
        removeModuleIndex(type);
        // Cleared before anything behind comes back, so that a panel opened from there on goes to
        // the panel layer and not to the view layer, which is emptied below.
        m_view = 0;
        showBackModule();
        if (view) view->remove();
        removeViewModules();
        if (kindOf(type) == ModuleKind::Battle) ResponderManager::dispatch(Event::BattleViewClosed);
        else if (type == ModuleId::World) ResponderManager::dispatch(Event::WorldCloseAsked);
        AudioManager::playCommonBGMusic();
        ScriptEventManager::Instance()->dispatchEvent("VIEWMODULE_REMOVE");
        // Comes last because it may open World, and with it perhaps a new view, which the steps
        // above would clear away again.
        onViewModuleRemove();
        break;
    }
    }
}

// Only forgets the module and leaves it on the stage. The face's own slot is emptied only if the
// map had no entry for it.
void ModuleManager::removeModuleIndex(ModuleType type)
{
    if (m_normal.erase(type) == 0 && type == ModuleId::MainFace) m_mainFace = nullptr;
}

// The view that the player is in stays: he would be left with nothing.
void ModuleManager::removeNormalModules(std::optional<ModuleType> kept) { closeNormalModules(false, kept); }

// Leaving the stage runs scripts and destructors that change the registry: each module is taken out first.
void ModuleManager::closeNormalModules(bool alsoViews, std::optional<ModuleType> kept)
{
    std::vector<engine::RefPtr<BaseUIModule>> leaving;
    std::erase_if(m_normal, [&](const auto& entry) {
        const ModuleBelongType belong = getModuleTypeBelong(entry.first);
        const bool isOfView = belong == ModuleBelongType::View || kindOf(entry.first) == ModuleKind::Display;
        // An empty kept equals no type, so nothing is spared on its account.
        if (belong == ModuleBelongType::Kept || (isOfView && !alsoViews) || entry.first == kept) return false;
        if (entry.second) leaving.emplace_back(entry.second.get());
        return true;
    });
    for (const auto& module : leaving) module->leaveStage();
    // These go in any case, whatever type was to be kept.
    removeSpecialModules();
}

void ModuleManager::removeSpecialModules()
{
    // Works on a copy, since a removal can reach forget(), which erases from the map. The copied
    // slots do not own either, so a module that dies meanwhile is skipped.
    const Modules special = m_special;
    for (const auto& [type, module] : special)
        if (module) module->remove();
}

void ModuleManager::destorySpecialModule()
{
    // Here the map is emptied at once, so nobody can find a module that is on its way out.
    const Modules special = std::exchange(m_special, {});
    for (const auto& [type, module] : special)
        if (module) module->leaveStage();
}

void ModuleManager::destoryNOTRemoveModule()
{
    // Each slot is empty before its module is destroyed, so scripts that ask for it meanwhile get
    // null. The local pointer holds the module until destory() returns.
    for (Slot* slot : {&m_mainFace, &m_worldUi, &m_world})
        if (const engine::RefPtr<BaseUIModule> module = std::exchange(*slot, nullptr).get()) module->destory();
}

void ModuleManager::removeAllModules()
{
    // Kept modules and views go too, unlike in closeNormalModules(). The scene stays, and so do
    // the pushed belongings.
    const Modules normal = std::exchange(m_normal, {});
    for (const auto& [type, module] : normal)
        if (module) module->leaveStage();
    destorySpecialModule();
    destoryNOTRemoveModule();
    m_view = 0;
    m_hidden.clear();
}

// ---- The way back

bool ModuleManager::goBack()
{
    engine::Scene* stage = engine::Director::instance().runningScene();
    return stage && goBackWithin(*stage);
}

// ---- What lies behind a view

void ModuleManager::setShown(BaseUIModule* module, bool shown)
{
    // Callers pass slots that may be empty.
    if (!module) return;
    module->setVisible(shown);
    module->setChildrenEventEnabled(shown);
    module->setEventEnabled(shown);
}

void ModuleManager::hideBackModule()
{
    setShown(m_scene, false);
    setShown(m_mainFace, false);
    // Not switched off like the others but removed; updateWorldMainVisible() calls show() on it
    // when the world's face returns.
    if (m_world) m_world->remove();
    setShown(m_worldUi, false);
    setNormalModulesVisible(false);
}

void ModuleManager::setNormalModulesVisible(bool visible)
{
    if (visible) {
        // The list is not cleared here but when the next first view hides its own. Types whose
        // module has gone meanwhile are passed over.
        for (const ModuleType type : m_hidden) setShown(getModule(type), true);
        return;
    }
    // A second view replaces the first; what that one hid stays recorded.
    if (m_view) return;
    m_hidden.clear();
    for (const auto& [type, module] : m_normal) {
        // What was invisible before the view came is not recorded, or it would appear when the
        // view goes.
        if (!find(m_normal, type) || !module->isVisible()) continue;
        m_hidden.push_back(type);
        setShown(module, false);
    }
    // Special modules are not recorded, so the end of the view does not bring them back.
    removeSpecialModules();
}

void ModuleManager::removeViewModules()
{
    // Goes through every type that was ever pushed as a View, not just m_view. Clearing the layer
    // then also takes the panels and displays that lay on the view.
    for (const auto& [type, belong] : m_belongs)
        if (belong == ModuleBelongType::View) removeModuleIndex(type);
    if (LayerManager::ViewLayer()) LayerManager::ViewLayer()->removeAllChildren();
}

void ModuleManager::showBackModule()
{
    updateWorldMainVisible(false);
    setNormalModulesVisible(true);
}

void ModuleManager::updateWorldMainVisible(bool cityOnly)
{
    // NoFace counts as the world, as does anything but CityFace.
    const bool city = m_face == CityFace;
    setShown(m_scene, city);
    setShown(m_mainFace, city);
    if (city && m_mainFace && !MainCityModel::Instance()->isFacein()) {
        m_mainFace->show();
        ResponderManager::dispatch(Event::MainFaceShown);
    }
    if (city) MainCityModel::Instance()->tellOfUpgrades();
    // With cityOnly the world's modules keep their state, even if the face is the world.
    if (cityOnly) return;

    if (!city && m_world) m_world->show();
    if (!m_worldUi) return;
    // Put on its layer at the first need, even under the city, where the next line hides it.
    if (!m_worldUi->parent()) DisplayUtil::AddChild(LayerManager::PanelLayer(), m_worldUi);
    setShown(m_worldUi, !city);
    if (city) return;
    m_worldUi->show();
    WorldModel::Instance()->enterNextFortress();
}

// A battle or a scouting that began on the world map ends there.
void ModuleManager::onViewModuleRemove()
{
    WorldModel* world = WorldModel::Instance();
    // The order counts: enterNextFortress() is tried only while a journey is under way, and if it
    // answers true the journey goes on.
    if (!world || !world->journey().isUnderWay || world->enterNextFortress()) return;
    // Falls before World is shown, so that a view removed from then on does not lead back here.
    world->journey().isUnderWay = false;
    showModule(ModuleId::World);
}

// Scripts call the manager by these strings, so their spelling, as in creatLogicModule or
// destoryNOTRemoveModule, must stay even if a method is renamed.
static const auto managerBinding =
    engine::ScriptClass<ModuleManager>("varnui", "varn.ModuleManager")
        .fn<&ModuleManager::Instance>("Instance")
        .fn<[](ModuleManager& self, BaseUIModule* module, ModuleType type, std::optional<engine::Layer*> layer) {
            // Scripts may leave the layer out; null then lets layerFor() choose by kind.
            self.addLogicModule(module, type, layer.value_or(nullptr));
        }>("addLogicModule")
        .fn<&ModuleManager::addSceneModule>("addSceneModule")
        .fn<&ModuleManager::creatLogicModule>("creatLogicModule")
        .fn<&ModuleManager::createNORemoveModule>("createNORemoveModule")
        .fn<&ModuleManager::createSceneModule>("createSceneModule")
        .fn<&ModuleManager::destoryNOTRemoveModule>("destoryNOTRemoveModule")
        .fn<&ModuleManager::destorySpecialModule>("destorySpecialModule")
        .fn<&ModuleManager::enterScene>("enterScene")
        .fn<&ModuleManager::getCurrentModule>("getCurrentModule")
        .fn<&ModuleManager::getFaceName>("getFaceName")
        .fn<&ModuleManager::getModule>("getModule")
        .fn<&ModuleManager::getModuleTypeBelong>("getModuleTypeBelong")
        .fn<&ModuleManager::getPreModule>("getPreModule")
        .fn<&ModuleManager::getSceneModule>("getSceneModule")
        .fn<&ModuleManager::goBack>("goBack")
        .fn<&ModuleManager::isHaveModuleShowOnMainFace>("isHaveModuleShowOnMainFace")
        .fn<&ModuleManager::isModuleShow>("isModuleShow")
        .fn<&ModuleManager::pushModuleType>("pushModuleType")
        .fn<&ModuleManager::removeAllModules>("removeAllModules")
        .fn<&ModuleManager::removeModule>("removeModule")
        .fn<&ModuleManager::removeModuleIndex>("removeModuleIndex")
        .fn<&ModuleManager::removeNormalModules>("removeNormalModules")
        .fn<&ModuleManager::showNORemoveModule>("showNORemoveModule");

} // namespace varn
