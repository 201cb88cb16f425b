// The application object: owns the managers, walks the start-up stages, one a frame, and runs every frame
// in a fixed order.
#pragma once

#include "engine/node/Layer.h"
#include "game/core/base/Singleton.h"
#include "game/core/event/ResponderManager.h"

#include <functional>
#include <string>
#include <vector>

namespace engine {
class Sprite;
}

namespace varn {

class GameStage;

class Game : public Singleton<Game>, public IResponder {
public:
    enum Stage { Created, Staged, CreatingManagers, ManagersReady, Updating, WaitingForSettings, Preloading, Started };
    enum Disconnect { NoDisconnect = 0, DisconnectQuietly = 1, DisconnectWithError = 2 };

    Game();
    ~Game() override;

    void init();
    void runStage();
    // For a launcher that failed before runStage: the splash alone, in place of an empty window.
    void showSplashOnly();
    void update(float dt);
    void createMgrs();
    void beginOnlineUpdate();
    void endOnlineUpdate();
    void preload();
    void initDatas();
    void filterCpp2LuaMsgId();
    void onDataLoaded() { m_dataLoaded = true; }
    void onBackDataLoaded() {}
    // At once, or as soon as the managers stand: for dialogs that the first steps may need.
    void whenReady(std::function<void()> function);
    void start();
    void pause();
    void resume();
    void reqDisconnect(int kind) { m_pendingDisconnect = kind; }
    void onDisconnect(bool isError);
    engine::Scene* getStage() const;
    int stage() const { return m_stage; }

    void listResponder() override;
    void handleResponder(int, const EventArgs&) override {}

private:
    friend class GameStage;
    struct Owned {
        std::string name;
        int deletionRank;
        engine::ScriptObject* object;
    };
    void createManagers(int phase);
    void deleteManagers();
    void deleteManager(const std::string& name);
    void advanceStart();
    void addSplash(engine::Scene& scene);
    void removeSplash();
    void resetAfterDisconnect();

    std::vector<Owned> m_managers;
    engine::WeakPtr<GameStage> m_root;
    engine::WeakPtr<engine::Sprite> m_splash;
    engine::WeakPtr<engine::Layer> m_onlineUpdate;
    engine::WeakPtr<engine::Node> m_disconnectDialog;
    std::vector<std::function<void()>> m_whenReady;
    int m_stage = Created;
    int m_pendingDisconnect = NoDisconnect;
    bool m_started = false;
    bool m_hasManagers = false;
    bool m_hasModels = false;
    bool m_dataLoaded = false;
    bool m_initialised = false;
};

// The one root scene; its tick drives the game.
class GameStage : public engine::Scene {
public:
    ENGINE_CREATE(GameStage)
    bool init() override;
    void update(float dt) override;

private:
    ~GameStage() override;
    Game* m_game = nullptr;
};

// Above everything else. The back key is the scripts' business.
class KeyCatchLayer : public engine::Layer {
public:
    ENGINE_CREATE(KeyCatchLayer)
    bool init() override;
    void onKeyReleased(engine::Key, engine::Event*) override {}
};

} // namespace varn
