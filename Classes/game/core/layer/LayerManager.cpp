/*
 * Builds the seven root layers on the game's stage and runs the question that the back key raises.
 * The constructor calls Init, which can be called again if there was no stage yet. The question is
 * guarded by m_quitAsked: onBack sets it, onBackShow asks again while it is set, and onBackCancle,
 * which the "no" answer calls, clears it.
 */
#include "game/core/layer/LayerManager.h"

#include "engine/base/Director.h"
#include "engine/script/Binder.h"
#include "game/core/app/Game.h"
#include "game/core/app/Managers.h"
#include "game/core/layer/Screens.h"
#include "game/core/config/GameConfig.h"
#include "game/core/config/LangManager.h"
#include "game/core/script/LuaFuncList.h"

namespace varn {

MANAGER(LayerManager)

LayerManager::LayerManager() { Init(); }

void LayerManager::Init()
{
    if (m_initialised) return;
    engine::Scene* stage = Game::Instance() ? Game::Instance()->getStage() : nullptr;
    // Nothing is marked as done here, so a later call can still build the layers once the stage
    // exists.
    if (!stage) return;
    struct Place {
        engine::WeakPtr<engine::Layer>& layer;
        int z;
    };
    // A higher z is drawn later, so the guide at 80 covers everything and the scene at 0 lies
    // below all. The gaps leave room for other children of the stage in between.
    for (const Place& place : {Place{m_scene, 0}, {m_face, 20}, {m_panel, 30}, {m_view, 40}, {m_subTop, 60}, {m_top, 70}, {m_guide, 80}}) {
        place.layer = engine::Layer::create();
        stage->addChild(place.layer, place.z);
    }
    m_initialised = true;
}

void LayerManager::clearAllLayers()
{
    // The layers themselves stay on the stage, so pointers to them remain usable; one that is gone
    // is passed over.
    for (const auto* layer : {&m_scene, &m_view, &m_face, &m_panel, &m_top, &m_subTop, &m_guide})
        if (*layer) (*layer)->removeAllChildren();
}

void LayerManager::onBack()
{
    if (m_quitAsked) return;
    // The platforms with these numbers ask by themselves.
    const std::string channel = GameConfig::Instance()->getSDKChannelId();
    // m_quitAsked is left alone here, so each press of the key is handed on to the scripts.
    if (channel == "18" || channel == "3") {
        LuaFuncList::onBack();
        return;
    }
    // Set before the question is shown, so that a second press does not stack another one on top.
    m_quitAsked = true;
    askToQuit();
}

void LayerManager::onBackShow()
{
    if (m_quitAsked) askToQuit();
}

void LayerManager::askToQuit()
{
    const auto text = [](const char* key) { return LangManager::Instance()->getStr(key); };
    Screens::get().showTipAskModule(
        text("quit_title"), text("confirm_quit"), "quitGame", text("ok"), text("cancel"), [] { exitGame(); },
        [] {
            // The callback holds no pointer to the manager and looks it up when the answer comes,
            // as the manager may be gone by then.
            if (Instance()) Instance()->onBackCancle();
        });
}

void LayerManager::exitGame() { engine::Director::instance().end(); }

static const auto layerBinding =
    engine::ScriptClass<LayerManager>("varnmamager", "varn.LayerManager")
        .constructor()
        .fn<&LayerManager::Instance>("Instance")
        .fn<&LayerManager::Init>("Init")
        .fn<&LayerManager::SceneLayer>("SceneLayer")
        .fn<&LayerManager::FaceLayer>("FaceLayer")
        .fn<&LayerManager::PanelLayer>("PanelLayer")
        .fn<&LayerManager::ViewLayer>("ViewLayer")
        .fn<&LayerManager::SubTopLayer>("SubTopLayer")
        .fn<&LayerManager::TopLayer>("TopLayer")
        .fn<&LayerManager::getSceneLayer>("getSceneLayer")
        .fn<&LayerManager::getFaceLayer>("getFaceLayer")
        .fn<&LayerManager::getPanelLayer>("getPanelLayer")
        .fn<&LayerManager::getViewLayer>("getViewLayer")
        .fn<&LayerManager::getSubTopLayer>("getSubTopLayer")
        .fn<&LayerManager::getTopLayer>("getTopLayer")
        .fn<&LayerManager::getGuideLayer>("getGuideLayer")
        .fn<&LayerManager::clearAllLayers>("clearAllLayers")
        .fn<&LayerManager::onBack>("onBack")
        .fn<&LayerManager::onBackShow>("onBackShow")
        .fn<&LayerManager::onBackCancle>("onBackCancle")
        .fn<&LayerManager::exitGame>("exitGame");

} // namespace varn
