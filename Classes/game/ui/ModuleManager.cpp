#include "game/ui/ModuleManager.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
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

#include <account.fwd.h>
#include <algorithm>

namespace varn {

MANAGER(ModuleManager)

namespace {

bool isOneOf(ModuleType type, std::initializer_list<ModuleType> types)
{
    return std::find(types.begin(), types.end(), type) != types.end();
}

// Without them nobody would find out of the view that they lie on.
bool isDisplayOfView(ModuleType type)
{
    return isOneOf(type, {ModuleId::ScoutUi, ModuleId::VisitUi, ModuleId::ResourceCityUi, ModuleId::BattleResult});
}

} // namespace

// ---- Registry

void ModuleManager::pushModuleType(ModuleType type, ModuleBelongType belong)
{
    using B = ModuleBelongType;
    if (belong != B::Scene && belong != B::Special && belong != B::NotRemoved && belong != B::View && belong != B::Kept) {
        engine::log("Not support belongtype!");
        return;
    }
    m_belongs.emplace_back(type, belong);
}

// A type that was pushed under several counts as the first of these.
ModuleBelongType ModuleManager::getModuleTypeBelong(ModuleType type) const
{
    using B = ModuleBelongType;
    for (const B belong : {B::Scene, B::View, B::Special, B::NotRemoved, B::Kept})
        if (std::find(m_belongs.begin(), m_belongs.end(), std::pair(type, belong)) != m_belongs.end()) return belong;
    return B::Normal;
}

BaseUIModule* ModuleManager::find(const Modules& modules, ModuleType type)
{
    const auto it = modules.find(type);
    return it == modules.end() || !it->second || it->second->hasLeft() ? nullptr : it->second.get();
}

BaseUIModule* ModuleManager::getModule(ModuleType type) const
{
    const auto pushed = [this](ModuleBelongType belong) {
        return std::any_of(m_belongs.begin(), m_belongs.end(), [=](const auto& entry) { return entry.second == belong; });
    };
    if (m_scene && m_scene->getModuleType() == type && pushed(ModuleBelongType::Scene)) return m_scene;
    if (pushed(ModuleBelongType::NotRemoved)) {
        if (type == ModuleId::MainFace) return m_mainFace;
        if (type == ModuleId::World) return m_world;
        if (type == ModuleId::WorldUi) return m_worldUi;
    }
    if (BaseUIModule* special = find(m_special, type)) return special;
    return find(m_normal, type);
}

bool ModuleManager::isModuleShow(ModuleType type) const { return find(m_normal, type) != nullptr; }

bool ModuleManager::isHaveModuleShowOnMainFace() const
{
    std::vector<ModuleType> panels;
    for (const auto& [type, module] : m_normal)
        if (find(m_normal, type)) panels.push_back(type);
    if (panels.size() > 1) return true;
    if (panels.size() == 1) return !isOneOf(panels.front(), {ModuleId::BuildingUnlock, ModuleId::BuildingUnlockSkill});
    for (const auto& [type, module] : m_special)
        if (type != ModuleId::ChatDialog && find(m_special, type)) return module->isVisible();
    return false;
}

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
    for (const Slot& module : std::exchange(m_leaving, {}))
        if (module && module->hasLeft()) module->announceEnd();
}

// ---- Making

BaseUIModule* ModuleManager::creatLogicModule(ModuleType type) { return ModuleFactory::create(type, ModuleKind::Logic); }

BaseUIModule* ModuleManager::createSceneModule(ModuleType type)
{
    const auto& all = ModuleFactory::entries();
    if (std::none_of(all.begin(), all.end(), [=](const ModuleEntry& e) { return e.type == type && e.kind == ModuleKind::Scene; }))
        engine::log("[ModuleManager::showSceneModule] module is not scene module!!!");
    return ModuleFactory::create(type, ModuleKind::Scene);
}

BaseUIModule* ModuleManager::createNORemoveModule(ModuleType type)
{
    if (!isOneOf(type, {ModuleId::MainFace, ModuleId::World, ModuleId::WorldUi})) return nullptr;
    Slot& slot = type == ModuleId::MainFace ? m_mainFace : type == ModuleId::World ? m_world : m_worldUi;
    if (!slot) slot = ModuleFactory::create(type, type == ModuleId::World ? ModuleKind::Logic : ModuleKind::Kept);
    return slot;
}

// ---- Showing

BaseUIModule* ModuleManager::showModule(ModuleType type)
{
    m_previous = std::exchange(m_current, type);
    if (getModuleTypeBelong(type) == ModuleBelongType::View) {
        turnAway();
        hideBackModule();
        removeViewModules();
        m_viewShown = true;
        ScriptEventManager::Instance()->dispatchEvent("VIEWMODULE_SHOW");
    }
    // What a view has hidden lies below it. A new one comes where it can be seen.
    if (BaseUIModule* hidden = find(m_normal, type); hidden && m_viewShown && !hidden->isVisible()) hidden->removeFromParent();
    announceLeavers();
    BaseUIModule* shown = find(m_normal, type);
    if (!shown) shown = find(m_special, type);
    if (!shown) return dynamic_cast<BaseUIModule*>(LuaFuncList::sendShowModuleHOOK(type));
    AudioManager::playPanelOpen();
    DisplayUtil::setToTop(shown);
    shown->show();
    return shown;
}

void ModuleManager::addLogicModule(BaseUIModule* module, ModuleType type, engine::Layer* layer)
{
    if (!module) return;
    const engine::RefPtr<BaseUIModule> held = module;
    DisplayUtil::setToTop(module);
    // What opens later on a lower layer takes none of its touches.
    if (getModuleTypeBelong(type) == ModuleBelongType::View) module->addListener(engine::TouchCover::create());
    Slot& slot = (getModuleTypeBelong(type) == ModuleBelongType::Special ? m_special : m_normal)[type];
    if (!slot || slot->hasLeft()) slot = module;
    if (layer == LayerManager::PanelLayer()) turnAway(MsgId::CSViewPlayer);
    const bool hadLeft = module->hasLeft();
    module->show();
    if (module->hasLeft() && !hadLeft) return; // closed while it opened
    if (!module->parent()) {
        const bool onView = isOneOf(type, {ModuleId::ScoutUi, ModuleId::VisitUi, ModuleId::BattleResult}) ||
                            (m_viewShown && isOneOf(type, {ModuleId::PlayerInfo, ModuleId::MailWrite}));
        DisplayUtil::AddChild(onView ? LayerManager::ViewLayer() : layer, module);
    }
    AudioManager::playPanelOpen();
}

void ModuleManager::addSceneModule(BaseUIModule* module, ModuleType, engine::Layer* layer)
{
    const engine::RefPtr<BaseUIModule> held = module;
    if (m_scene) m_scene->remove();
    m_scene = module;
    if (!module) return;
    if (BattleStage* stage = BattleStage::current()) stage->removeBattle();
    closeNormalModules(true);
    if (LayerManager::ViewLayer()) LayerManager::ViewLayer()->removeAllChildren();
    if (std::exchange(m_viewShown, false)) setNormalModulesVisible(true);
    DisplayUtil::AddChild(layer, module);
    module->show();
}

void ModuleManager::showNORemoveModule(ModuleType type)
{
    if (type == ModuleId::MainFace) m_face = CityFace;
    if (type == ModuleId::World) m_face = WorldFace;
    updateWorldMainVisible(false);
}

void ModuleManager::enterScene()
{
    destoryNOTRemoveModule();
    if (!m_world) m_world = ModuleFactory::create(ModuleId::World, ModuleKind::Logic);
    if (m_world) m_world->remove();
    ResponderManager::dispatch(Event::WorldCloseAsked);
    const bool toWorld = ServerConfig::Instance()->getSwitchBool("start_to_world", false);
    showModule(ModuleId::MainCity);
    if (toWorld) showModule(ModuleId::World);
}

// ---- Removing

void ModuleManager::removeModule(ModuleType type)
{
    switch (getModuleTypeBelong(type)) {
    case ModuleBelongType::Scene:
        if (const engine::RefPtr<BaseUIModule> scene = m_scene.get()) {
            scene->remove();
            m_scene = nullptr;
        }
        break;
    case ModuleBelongType::Special: break;
    case ModuleBelongType::Normal:
    case ModuleBelongType::Kept:
        if (BaseUIModule* module = getModule(type)) module->remove();
        if (type == ModuleId::ScriptShop) updateWorldMainVisible(true);
        break;
    case ModuleBelongType::NotRemoved:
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
        showBackModule();
        if (view) view->remove();
        removeViewModules();
        if (isOneOf(type, {ModuleId::Battle, ModuleId::SeaBattle, ModuleId::BattleReport, ModuleId::NpcBattle, ModuleId::BossBattle}))
            ResponderManager::dispatch(Event::BattleViewClosed);
        else if (type == ModuleId::World) ResponderManager::dispatch(Event::WorldCloseAsked);
        m_viewShown = false;
        AudioManager::playCommonBGMusic();
        ScriptEventManager::Instance()->dispatchEvent("VIEWMODULE_REMOVE");
        onViewModuleRemove();
        break;
    }
    }
}

void ModuleManager::removeModuleIndex(ModuleType type)
{
    if (m_normal.erase(type) == 0 && type == ModuleId::MainFace) m_mainFace = nullptr;
}

// The view that the player is in stays: he would be left with nothing.
void ModuleManager::removeNormalModules() { closeNormalModules(false); }

// Leaving the stage runs scripts and destructors that change the registry: each module is taken out first.
void ModuleManager::closeNormalModules(bool alsoViews)
{
    std::vector<engine::RefPtr<BaseUIModule>> leaving;
    std::erase_if(m_normal, [&](const auto& entry) {
        const ModuleBelongType belong = getModuleTypeBelong(entry.first);
        const bool isOfView = belong == ModuleBelongType::View || isDisplayOfView(entry.first);
        if (belong == ModuleBelongType::Kept || (isOfView && !alsoViews)) return false;
        if (entry.second) leaving.emplace_back(entry.second.get());
        return true;
    });
    for (const auto& module : leaving) module->leaveStage();
    removeSpecialModules();
}

void ModuleManager::removeSpecialModules()
{
    const Modules special = m_special;
    for (const auto& [type, module] : special)
        if (module) module->remove();
}

void ModuleManager::destorySpecialModule()
{
    const Modules special = std::exchange(m_special, {});
    for (const auto& [type, module] : special)
        if (module) module->leaveStage();
}

void ModuleManager::destoryNOTRemoveModule()
{
    for (Slot* slot : {&m_mainFace, &m_worldUi, &m_world})
        if (const engine::RefPtr<BaseUIModule> module = std::exchange(*slot, nullptr).get()) module->destory();
}

void ModuleManager::removeAllModules()
{
    const Modules normal = std::exchange(m_normal, {});
    for (const auto& [type, module] : normal)
        if (module) module->leaveStage();
    destorySpecialModule();
    destoryNOTRemoveModule();
    m_viewShown = false;
    m_hidden.clear();
}

// ---- What lies behind a view

void ModuleManager::setShown(BaseUIModule* module, bool shown)
{
    if (!module) return;
    module->setVisible(shown);
    module->setChildrenEventEnabled(shown);
    module->setEventEnabled(shown);
}

void ModuleManager::hideBackModule()
{
    setShown(m_scene, false);
    setShown(m_mainFace, false);
    if (m_world) m_world->remove();
    setShown(m_worldUi, false);
    setNormalModulesVisible(false);
}

void ModuleManager::setNormalModulesVisible(bool visible)
{
    if (visible) {
        for (const ModuleType type : m_hidden) setShown(getModule(type), true);
        return;
    }
    // A second view replaces the first; what that one hid stays recorded.
    if (m_viewShown) return;
    m_hidden.clear();
    for (const auto& [type, module] : m_normal) {
        if (!find(m_normal, type) || !module->isVisible()) continue;
        m_hidden.push_back(type);
        setShown(module, false);
    }
    removeSpecialModules();
}

void ModuleManager::removeViewModules()
{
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
    const bool city = m_face == CityFace;
    setShown(m_scene, city);
    setShown(m_mainFace, city);
    if (city && m_mainFace && !MainCityModel::Instance()->isFacein()) {
        m_mainFace->show();
        ResponderManager::dispatch(Event::MainFaceShown);
    }
    if (city) MainCityModel::Instance()->tellOfUpgrades();
    if (cityOnly) return;

    if (!city && m_world) m_world->show();
    if (!m_worldUi) return;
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
    if (!world || !world->journey().isUnderWay || world->enterNextFortress()) return;
    world->journey().isUnderWay = false;
    showModule(ModuleId::World);
}

static const auto managerBinding =
    engine::ScriptClass<ModuleManager>("varnui", "varn.ModuleManager")
        .fn<&ModuleManager::Instance>("Instance")
        .fn<&ModuleManager::addLogicModule>("addLogicModule")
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
        .fn<&ModuleManager::isHaveModuleShowOnMainFace>("isHaveModuleShowOnMainFace")
        .fn<&ModuleManager::isModuleShow>("isModuleShow")
        .fn<&ModuleManager::pushModuleType>("pushModuleType")
        .fn<&ModuleManager::removeAllModules>("removeAllModules")
        .fn<&ModuleManager::removeModule>("removeModule")
        .fn<&ModuleManager::removeModuleIndex>("removeModuleIndex")
        .fn<&ModuleManager::removeNormalModules>("removeNormalModules")
        .fn<&ModuleManager::showNORemoveModule>("showNORemoveModule");

} // namespace varn
