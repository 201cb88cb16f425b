// The seven root layers below which everything is shown, and what the back key does.
#pragma once

#include "engine/node/Layer.h"
#include "game/core/base/Singleton.h"

namespace varn {

class LayerManager : public Singleton<LayerManager> {
public:
    // The root scene must stand.
    LayerManager();
    void Init();

    // Null without a manager.
    static engine::Layer* SceneLayer() { return Instance() ? Instance()->getSceneLayer() : nullptr; }
    static engine::Layer* FaceLayer() { return Instance() ? Instance()->getFaceLayer() : nullptr; }
    static engine::Layer* PanelLayer() { return Instance() ? Instance()->getPanelLayer() : nullptr; }
    static engine::Layer* ViewLayer() { return Instance() ? Instance()->getViewLayer() : nullptr; }
    static engine::Layer* SubTopLayer() { return Instance() ? Instance()->getSubTopLayer() : nullptr; }
    static engine::Layer* TopLayer() { return Instance() ? Instance()->getTopLayer() : nullptr; }
    engine::Layer* getSceneLayer() const { return m_scene; }
    engine::Layer* getFaceLayer() const { return m_face; }
    engine::Layer* getPanelLayer() const { return m_panel; }
    engine::Layer* getViewLayer() const { return m_view; }
    engine::Layer* getSubTopLayer() const { return m_subTop; }
    engine::Layer* getTopLayer() const { return m_top; }
    engine::Layer* getGuideLayer() const { return m_guide; }
    void clearAllLayers();

    // The scripts hear the back key and call this. It asks whether to quit, once at a time.
    void onBack();
    void onBackShow();
    void onBackCancle() { m_quitAsked = false; }
    // Leaves through the main loop, so it may be called from anywhere.
    static void exitGame();

private:
    void askToQuit();

    bool m_initialised = false;
    engine::WeakPtr<engine::Layer> m_scene, m_face, m_panel, m_view, m_subTop, m_top, m_guide;
    bool m_quitAsked = false;
};

} // namespace varn
