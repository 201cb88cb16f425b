#include "game/core/app/Game.h"

#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/layout/Layout.h"
#include "engine/node/Sprite.h"
#include "engine/render/Texture.h"
#include "engine/script/Binder.h"
#include "game/animation/AnimationDataManager.h"
#include "game/battleview/actor/ActorCsbUtil.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/effect/BattleEffectPoolManager.h"
#include "game/animation/editor/AnimationEditor.h"
#include "game/config/ModuleId.h"
#include "game/config/ConfFilterMsgId.h"
#include "game/config/DataManager.h"
#include "game/config/ServerConfig.h"
#include "game/core/app/Managers.h"
#include "game/core/app/PreloadManager.h"
#include "game/core/app/ResManager.h"
#include "game/core/layer/Screens.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/config/GameConfig.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/node/CustomShaderManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/core/platform/LocalStorage.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/core/script/ScriptManager.h"
#include "game/core/update/OnlineUpdate.h"
#include "game/guide/GuideManager.h"
#include "game/login/LoginHelper.h"
#include "game/net/MsgIDMgr.h"
#include "game/net/MsgManager.h"
#include "game/panels/OnItsWay.h"
#include "game/ui/ModuleManager.h"
#include "game/city/collect/ResCollectManager.h"

#include <algorithm>
#include <map>

namespace varn {

namespace {

std::map<std::string, ManagerMaker>& makers()
{
    static auto* all = new std::map<std::string, ManagerMaker>();
    return *all;
}

// When each manager is made (0 by init, 1 with the others after the first frame), in this order, and when
// it goes: lower ranks first.
struct ManagerPlace {
    const char* name;
    int phase;
    int deletionRank;
};
constexpr ManagerPlace kManagers[] = {
    {"ViewSizeManager", 0, 18},
    {"GameConfig", 0, 11},
    {"LocalStorage", 0, 16},
    {"CryptManager", 0, 17},
    {"ScriptManager", 0, 100},
    {"LangManager", 0, 13},
    {"CsbCache", 0, 22},
    {"ResponderManager", 0, 1},
    {"Time", 0, 14},
    {"ServerConfig", 0, 21},
    {"BattleDebugManager", 0, 23},
    {"BattleEffectPoolManager", 0, 0}, // goes with the root scene
    {"ResManager", 1, 10},
    {"DataManager", 1, 8},
    {"AnimationDataManager", 1, 9},
    {"ModuleManager", 1, 7},
    {"UnreadMessages", 1, 7},
    {"LayerManager", 1, 6},
    {"GuideManager", 1, 25},
    {"ProcessManager", 1, 5},
    {"TweenManager", 1, 5},
    {"ParticleManager", 1, 26},
    {"MsgIDMgr", 1, 4},
    {"CustomIDMgr", 1, 3},
    {"MsgManager", 1, 2},
    {"CustomShaderManager", 1, 12},
    {"AudioManager", 1, 15},
    {"PreloadManager", 1, 15},
    {"BattleManager", 1, 19},
    {"ReceiveResEffectMgr", 1, 20},
    {"MsgStoreManager", 1, 24},
};

// Scripts may call every step of the start, also before what it builds on.
bool isDue(bool prepared, const char* step)
{
    if (!prepared) engine::log("Game::%s comes too early and does nothing", step);
    return prepared;
}

} // namespace

bool registerManager(const char* name, ManagerMaker maker) { return makers().emplace(name, maker).second; }

Game::Game() = default;

// What lives as long as the process keeps nothing for the next game.
Game::~Game()
{
    deleteManagers();
    ResCollectManager::Instance()->clearCollectors();
    ScriptEventManager::Instance()->removeAllEvent();
    LoginHelper::dropPlatformRequest();
    LoginHelper::endTry(false);
}

void Game::createManagers(int phase)
{
    for (const ManagerPlace& place : kManagers)
        if (place.phase == phase) m_managers.push_back({place.name, place.deletionRank, makers().at(place.name)()});
}

void Game::deleteManagers()
{
    std::stable_sort(m_managers.begin(), m_managers.end(), [](const Owned& a, const Owned& b) { return a.deletionRank < b.deletionRank; });
    while (!m_managers.empty()) deleteManager(m_managers.front().name);
}

void Game::deleteManager(const std::string& name)
{
    const auto it = std::find_if(m_managers.begin(), m_managers.end(), [&name](const Owned& owned) { return owned.name == name; });
    if (it == m_managers.end()) return;
    engine::ScriptObject* object = it->object;
    m_managers.erase(it);
    delete object;
}

void Game::init()
{
    if (m_initialised) return;
    createManagers(0);
    GameConfig::Instance()->init();
    LocalStorage::Instance()->init();
    engine::ScriptEngine* scripts = engine::ScriptEngine::instance();
    engine::ScriptEngine::setCurrent(scripts);
    ScriptManager::Instance()->init(scripts);
    LangManager::Instance()->init();
    ResponderManager::add(this);
    m_initialised = true;
}

void Game::runStage()
{
    if (m_root || !isDue(m_initialised, "runStage")) return;
    GameStage* root = GameStage::create();
    m_root = root;
    engine::Director::instance().replaceScene(root);
    addSplash(*root);
    ServerConfig::Instance()->init();
    m_stage = Staged;
}

void Game::showSplashOnly()
{
    engine::Scene* scene = engine::Scene::create();
    engine::Director::instance().replaceScene(scene);
    addSplash(*scene);
}

void Game::addSplash(engine::Scene& scene)
{
    engine::Sprite* splash = engine::Sprite::create(std::string("map/init_bg.jpg"));
    if (!splash) return;
    const engine::Size window = engine::Director::instance().windowSize();
    splash->setPosition(window.width / 2, window.height / 2);
    scene.addChild(splash);
    m_splash = splash;
}

engine::Scene* Game::getStage() const { return m_root; }

void Game::update(float dt)
{
    if (engine::ScriptEngine* scripts = engine::ScriptEngine::current()) scripts->stack()->clean();
    if (auto* connection = MsgManager::Instance()) connection->processMsg();
    if (auto* processes = ProcessManager::Instance()) processes->process(dt);
    if (auto* audio = AudioManager::Instance()) audio->process(dt);
    if (auto* preloader = PreloadManager::Instance()) preloader->process(dt);
    if (const int kind = std::exchange(m_pendingDisconnect, NoDisconnect)) onDisconnect(kind == DisconnectWithError);
    advanceStart();
}

// One step a frame.
void Game::advanceStart()
{
    if (m_stage == Started) return;
    if (m_dataLoaded) {
        createMgrs();
        m_stage = Started;
        start();
    } else if (m_stage == Staged) {
        m_stage = CreatingManagers;
        createMgrs();
    } else if (m_stage == ManagersReady) {
        m_stage = Updating;
        beginOnlineUpdate();
    } else if (m_stage == WaitingForSettings && ServerConfig::Instance()->isLoadComplete()) {
        m_stage = Preloading;
        preload();
    }
}

void Game::createMgrs()
{
    if (m_hasManagers || !isDue(m_root, "createMgrs")) return;
    createManagers(1);
    CalculateUtil::ResetRandomSeed();
    engine::LayoutLoader::setCreatedCallback(DisplayUtil::CSBCreateCallback);
    engine::TextureCache::instance().setCreatedCallback(ResManager::OnTextureCreated);
    CustomShaderManager::Instance()->init();
    m_hasManagers = true;
    m_stage = ManagersReady;
    for (const auto& function : std::exchange(m_whenReady, {})) function();
}

void Game::whenReady(std::function<void()> function)
{
    if (m_hasManagers) function();
    else m_whenReady.push_back(std::move(function));
}

void Game::beginOnlineUpdate()
{
    if (!isDue(m_root, "beginOnlineUpdate")) return;
    OnlineUpdate* layer = OnlineUpdate::create();
    m_onlineUpdate = layer;
    m_root->addChild(layer);
    layer->begin();
}

void Game::endOnlineUpdate()
{
    if (m_onlineUpdate) m_onlineUpdate->removeFromParent();
    m_onlineUpdate = nullptr;
    m_stage = WaitingForSettings;
}

void Game::preload()
{
    if (isDue(m_hasManagers, "preload")) PreloadManager::Instance()->gameDataInit();
}

void Game::initDatas()
{
    if (m_hasModels || !isDue(m_hasManagers, "initDatas")) return;
    m_hasModels = true;
    DataManager::Instance()->init();
    ResManager::Instance()->initConfig();
    AnimationDataManager::Instance()->init();
    GuideManager::Instance()->init();
    ActorCsbUtil::InitCommonList();
    ActorCsbUtil::InitSpecialMap();
    BattleEffectPoolManager::Instance()->init();
    filterCpp2LuaMsgId();
}

// These messages are the scripts' alone.
void Game::filterCpp2LuaMsgId()
{
    for (const auto& [messageId, row] : ConfFilterMsgId::m_rows) MsgIDMgr::Instance()->removeGCCallback(messageId);
}

void Game::start()
{
    if (m_started || !isDue(m_root, "start")) return;
    m_started = true;
    // Scripts may cut the stages short; no screen can do without these two.
    createMgrs();
    initDatas();
    AudioManager::openAudioSystem();
    DisplayUtil::AddChild(LayerManager::TopLayer(), OnItsWay::create());
    switch (GameConfig::Instance()->getFirstView()) {
    case GameConfig::AnimationEditor:
        if (engine::Node* editor = AnimationEditor::create()) LayerManager::TopLayer()->addChild(editor);
        removeSplash();
        break;
    case GameConfig::EnterGame:
        ModuleManager::Instance()->showModule(ModuleId::EnterGame);
        removeSplash();
        break;
    default: break;
    }
    ResponderManager::Instance()->init();
}

void Game::removeSplash()
{
    if (m_splash) m_splash->removeFromParent();
    m_splash = nullptr;
}

void Game::pause() { AudioManager::closeAudioSystem(); }
void Game::resume() { AudioManager::openAudioSystem(); }

void Game::onDisconnect(bool isError)
{
    engine::log("[Game::onDisconnect] isError = %d", isError ? 1 : 0);
    if (auto* guide = GuideManager::Instance()) guide->reset();
    if (auto* connection = MsgManager::Instance()) connection->disconnect();
    ResponderManager::dispatch(Event::Disconnected);
    ResponderManager::dispatch(Event::GameDisconnected);
    if (BattleStage* stage = BattleStage::current()) stage->removeBattle();
    ModuleManager* modules = ModuleManager::Instance();
    if (modules) modules->removeAllModules();
    // The question whether to quit went with them, unanswered; the back key has to work again.
    if (auto* layers = LayerManager::Instance()) layers->onBackCancle();
    if (isError && modules) {
        // Whoever goes on sending finds no connection and asks again: one dialog is enough.
        if (m_disconnectDialog && m_disconnectDialog->parent()) return;
        const LangManager& texts = *LangManager::Instance();
        m_disconnectDialog = Screens::get().showSpecialTipInfoModule(
            texts.getStr("tip_title"), texts.getStr("net_disconnet"), texts.getStr("ok"), [this] { resetAfterDisconnect(); });
        if (m_disconnectDialog) return;
    }
    resetAfterDisconnect();
}

// To the first screen, as after the start.
void Game::resetAfterDisconnect()
{
    if (m_disconnectDialog) m_disconnectDialog->removeFromParent();
    m_disconnectDialog = nullptr;
    if (auto* bus = ResponderManager::Instance()) bus->clear();
    ResponderManager::add(BattleManager::Instance());
    ResponderManager::add(this);
    if (m_hasModels) DataManager::Instance()->reset();
    ResCollectManager::Instance()->clearCollectors();
    // A start that is still under way ends with the first screen anyway.
    if (m_started) ModuleManager::Instance()->showModule(ModuleId::EnterGame);
}

void Game::listResponder() { m_ids = {Event::GameDisconnected, Event::ScriptHeartbeat}; }

bool GameStage::init()
{
    if (!Scene::init()) return false;
    m_game = Game::Instance();
    scheduleUpdate();
    constexpr int kAboveEverything = 10000000;
    addChild(KeyCatchLayer::create(), kAboveEverything);
    return true;
}

void GameStage::update(float dt)
{
    if (m_game) m_game->update(dt);
}

// Effects are nodes and must not outlive the scene.
GameStage::~GameStage()
{
    if (auto* modules = ModuleManager::Instance()) modules->exitGame();
    if (m_game) m_game->deleteManager("BattleEffectPoolManager");
}

bool KeyCatchLayer::init()
{
    if (!Layer::init()) return false;
    setKeyboardEnabled(true);
    return true;
}

static const auto gameBinding =
    engine::ScriptClass<Game>("varn", "varn.Game")
        .fn<&Game::Instance>("Instance")
        .fn<&Game::init>("init")
        .fn<&Game::runStage>("runStage")
        .fn<&Game::update>("update")
        .fn<&Game::createMgrs>("createMgrs")
        .fn<&Game::beginOnlineUpdate>("beginOnlineUpdate")
        .fn<&Game::endOnlineUpdate>("endOnlineUpdate")
        .fn<&Game::preload>("preload")
        .fn<&Game::onDataLoaded>("onDataLoaded")
        .fn<&Game::initDatas>("initDatas")
        .fn<&Game::start>("start")
        .fn<&Game::pause>("pause")
        .fn<&Game::resume>("resume")
        .fn<&Game::getStage>("getStage")
        .fn<&Game::reqDisconnect>("reqDisconnect");

} // namespace varn
