/*
 * Carries out the single steps of the preloading. The manager calls launch once, then process in
 * each frame until the step is loaded, then end, which reports back to the manager or the game.
 * Resource steps decode on a worker that fills the step's image queue; process empties it on the
 * main thread. The atomic status tells the main thread when the worker is done.
 */
#include "game/core/app/PreloadItem.h"

#include "engine/base/Thread.h"
#include "engine/script/Binder.h"
#include "game/core/app/Game.h"
#include "game/core/app/PreloadManager.h"

namespace varn {

void ImageQueue::push(SPreloadImageData&& image)
{
    const std::lock_guard lock(m_mutex);
    m_images.push_back(std::move(image));
}

bool ImageQueue::pop(SPreloadImageData& image)
{
    const std::lock_guard lock(m_mutex);
    if (m_images.empty()) return false;
    image = std::move(m_images.front());
    m_images.pop_front();
    return true;
}

bool ImageQueue::empty() const
{
    const std::lock_guard lock(m_mutex);
    return m_images.empty();
}

PreloadItem::~PreloadItem() = default;

void PreloadItem::process(float)
{
    const EPreloadStatus status = getStatus();
    // A resource step stays at None while its worker decodes, so the handover begins once start
    // has set Decoded.
    if (status == EPreloadStatus::None || status == EPreloadStatus::Finished) return;
    // Taken before the check for readiness, so the step finishes in the frame of its last image:
    // three decoded images take three calls, and none takes one.
    if (SPreloadImageData image; m_images.pop(image)) PreloadManager::Instance()->addImageToEngineCache(image);
    if (!isReady()) return;
    setStatus(EPreloadStatus::Finished);
    m_loaded = true;
}

void PreloadGameDatasItem::start()
{
    Game::Instance()->initDatas();
    setStatus(EPreloadStatus::DataReady);
}

void PreloadGameDatasItem::end()
{
    // The order matters: gameResInit creates the view with the visibility set here, and hides it
    // again at once when there is nothing to load for entering.
    PreloadManager* manager = PreloadManager::Instance();
    manager->setLoadingViewVisible(true);
    manager->onGameDatasInited();
    manager->gameResInit();
}

PreloadBaseResItem::~PreloadBaseResItem()
{
    // Set before the join, so that loadImages stops at the next resource. A std::thread destroyed
    // while still joinable would end the program.
    m_stopping = true;
    if (m_worker.joinable()) m_worker.join();
}

void PreloadBaseResItem::launch()
{
    // The qualified call isn't virtual, so the worker stays out of derived classes, whose parts
    // are destroyed before the join.
    m_worker = engine::startThread([this] { PreloadBaseResItem::start(); });
    // If no thread could be started, the images are decoded here and the frame waits for them.
    if (!m_worker.joinable()) PreloadBaseResItem::start();
}

void PreloadBaseResItem::start()
{
    PreloadManager::Instance()->loadImages(m_resources, m_images, m_stopping);
    // Set after the last push. isReady reads the status before it looks at the queue, so an empty
    // queue then means that all images are handed over, not that the worker is slow.
    setStatus(EPreloadStatus::Decoded);
}

void PreloadEnterResItem::addEnterRes(const SResItem& resource)
{
    if (getStatus() == EPreloadStatus::None) m_resources.push_back(resource);
}

void PreloadEnterResItem::end()
{
    if (!m_last) return;
    if (m_type == PreloadEnterResType::EnterGame) PreloadManager::Instance()->onEnterGameResReady();
    else Game::Instance()->onBackDataLoaded();
}

void PreloadCategoryResItem::end() { PreloadManager::Instance()->onCategoryItemLoaded(m_category); }

static const auto itemBinding =
    engine::ScriptClass<PreloadItem>("varnmamager", "varn.PreloadItem")
        .fn<&PreloadItem::getLoaded>("getLoaded")
        .fn<&PreloadItem::getPriority>("getPriority")
        .fn<&PreloadItem::setPriority>("setPriority")
        .fn<&PreloadItem::getStatus>("getStatus")
        .fn<&PreloadItem::getProgress>("getProgress")
        .fn<&PreloadItem::getShowLoadingView>("getShowLoadingView")
        .fn<&PreloadItem::start>("start")
        .fn<&PreloadItem::end>("end")
        .fn<&PreloadItem::process>("process");
static const auto gameDatasBinding =
    engine::ScriptClass<PreloadGameDatasItem>("varnmamager", "varn.PreloadGameDatasItem").base<PreloadItem>();
static const auto baseResBinding = engine::ScriptClass<PreloadBaseResItem>("varnmamager", "varn.PreloadBaseResItem").base<PreloadItem>();
static const auto enterResBinding =
    engine::ScriptClass<PreloadEnterResItem>("varnmamager", "varn.PreloadEnterResItem")
        .base<PreloadBaseResItem>()
        .fn<[](PreloadEnterResItem& self, const std::string& name, int32_t type) { self.addEnterRes({name, type}); }>("addEnterRes")
        .fn<&PreloadEnterResItem::setExeEndFunc>("setExeEndFunc");
static const auto categoryResBinding =
    engine::ScriptClass<PreloadCategoryResItem>("varnmamager", "varn.PreloadCategoryResItem").base<PreloadBaseResItem>();

} // namespace varn
