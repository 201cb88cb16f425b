/*
 * Works through a queue of preload steps, one at a time and highest priority first. Each call of
 * process either launches the next step or advances the current one, and calls its end once it is
 * loaded. The game data step comes first; its end calls gameResInit, which queues the resources
 * for entering the game and those for the background. Workers come in through loadImages and share
 * the set of loaded files, which a mutex guards; queue, view and engine caches belong to the main
 * thread.
 */
#include "game/core/app/PreloadManager.h"

#include "engine/files/Files.h"
#include "engine/script/Binder.h"
#include "game/config/ServerConfig.h"
#include "game/core/app/Game.h"
#include "game/core/app/Managers.h"
#include "game/core/app/PreloadView.h"
#include "game/core/layer/LayerManager.h"

#include <algorithm>

namespace varn {

MANAGER(PreloadManager)

namespace {

constexpr int32_t kGameDataPriority = 200;
// Enter and background steps count down from 199, so a requested category overtakes those from the
// twentieth on: the nineteenth has 181, the twentieth 180, and at a tie the category wins because
// it was queued at the front.
constexpr int32_t kCategoryPriority = 180;
// Longer than a load takes as a rule; the bar goes by time.
constexpr float kLoadingSeconds = 10;

// The image of a resource; "" when there is none.
std::string imagePath(const SResItem& resource)
{
    if (resource.name.empty()) return {};
    const std::string path = engine::files::fullPath(resource.name);
    if (resource.type != SResItem::kFrameList) return path;
    // A frame list is named by its own file, and its image lies beside it: for a/b.plist this
    // tries a/b.png, then a/b.jpg.
    const std::string stem = path.substr(0, path.rfind('.'));
    for (const char* ending : {".png", ".jpg"})
        if (!path.empty() && engine::files::exists(stem + ending)) return stem + ending;
    return {};
}

} // namespace

PreloadManager::~PreloadManager()
{
    // Its worker still asks for the loaded files.
    m_current.reset();
}

void PreloadManager::gameDataInit()
{
    m_queue.push_back(std::make_unique<PreloadGameDatasItem>());
    m_queue.back()->setPriority(kGameDataPriority);
}

void PreloadManager::gameResInit()
{
    // The view is made once; a second call queues resources again but keeps the view that stands.
    if (!m_view)
        if (PreloadView* view = PreloadView::create()) {
            m_view = view;
            if (engine::Layer* layer = LayerManager::TopLayer()) layer->addChild(view);
            view->setVisible(m_viewVisible);
            view->reset(kLoadingSeconds, "");
        }
    // Passed on by reference, so the background goes on counting where the first list ended: three
    // enter steps get 199, 198 and 197, and the background starts at 196.
    int32_t priority = kGameDataPriority;
    const ResManager* resources = ResManager::Instance();
    queueResources(resources->enterGameList(), PreloadEnterResType::EnterGame, priority);
    // An empty list has no last step whose end would report, so the report is made here.
    if (resources->enterGameList().empty()) onEnterGameResReady();
    queueResources(resources->backgroundList(), PreloadEnterResType::Background, priority);
}

void PreloadManager::queueResources(const std::vector<SResItem>& resources, PreloadEnterResType type, int32_t& priority)
{
    for (const SResItem& resource : resources) {
        auto item = std::make_unique<PreloadEnterResItem>(type);
        item->addEnterRes(resource);
        item->setPriority(--priority);
        // Compares addresses, not contents, so a resource listed twice still gives one last step.
        // This needs the loop variable to be a reference into the list.
        item->setExeEndFunc(&resource == &resources.back());
        m_queue.push_back(std::move(item));
    }
}

void PreloadManager::onEnterGameResReady()
{
    setLoadingViewVisible(false);
    onEnterResLoaded();
    Game::Instance()->onDataLoaded();
}

void PreloadManager::loadCategoryRes(int32_t category)
{
    // Any entry blocks a second request, whatever its status, so a category that is waiting or
    // loaded isn't queued again.
    if (m_categories.contains(category)) return;
    m_queue.push_front(std::make_unique<PreloadCategoryResItem>(category, ResManager::Instance()->categoryList(category)));
    m_queue.front()->setPriority(kCategoryPriority);
    setCategoryResStatus(category, EPreloadStatus::Requested);
}

EPreloadStatus PreloadManager::getCategoryResStatus(int32_t category) const
{
    const auto it = m_categories.find(category);
    return it == m_categories.end() ? EPreloadStatus::None : it->second;
}

void PreloadManager::setLoadingViewVisible(bool visible)
{
    // Remembered even without a view, for gameResInit to apply when it makes one.
    m_viewVisible = visible;
    if (m_view) m_view->setVisible(visible);
}

bool PreloadManager::isFileLoaded(const std::string& path) const
{
    const std::lock_guard lock(m_filesMutex);
    return m_loadedFiles.contains(path);
}

bool PreloadManager::takeFile(const std::string& path)
{
    const std::lock_guard lock(m_filesMutex);
    // Check and mark happen under one lock, so of several callers with the same path just one gets
    // true.
    return m_loadedFiles.insert(path).second;
}

void PreloadManager::loadImages(const std::vector<SResItem>& resources, ImageQueue& images, const std::atomic<bool>& stopping)
{
    for (const SResItem& resource : resources) {
        // Looked at between images; one that is being decoded is finished first.
        if (stopping) return;
        const std::string path = imagePath(resource);
        // The path is marked before the file is looked for and decoded, so one that is missing or
        // can't be read isn't tried again by later steps.
        if (path.empty() || !takeFile(path) || !engine::files::exists(path)) continue;
        if (auto image = engine::Image::load(path)) images.push({resource.type, resource.name, path, std::move(image)});
    }
}

void PreloadManager::addImageToEngineCache(const SPreloadImageData& data)
{
    engine::TextureCache& textures = engine::TextureCache::instance();
    // The texture may be in the cache already, for instance when a script added it; then it is
    // used and the decoded image is not.
    engine::Texture* texture = textures.get(data.path);
    if (!texture) texture = textures.add(data.image, data.path);
    // A plain image is done once its texture is cached; a frame list still needs its frames cut
    // from that texture.
    if (!texture || data.type != SResItem::kFrameList) return;
    engine::FrameCache& frames = engine::FrameCache::instance();
    frames.addList(data.name, texture);
    if (!ServerConfig::Instance()->getSwitchBool("force_cache_retain", false)) return;
    for (const std::string& name : frames.namesOf(data.name))
        if (engine::SpriteFrame* frame = frames.get(name)) m_retained.emplace_back(frame);
}

void PreloadManager::nextLoad()
{
    if (m_current || m_queue.empty()) return;
    // Sorted at each pick, since steps are added at both ends and priorities can change while they
    // wait. The sort is stable, so equal priorities keep their order in the queue.
    std::stable_sort(m_queue.begin(), m_queue.end(), [](const auto& a, const auto& b) { return a->getPriority() > b->getPriority(); });
    m_current = std::move(m_queue.front());
    m_queue.pop_front();
    m_current->launch();
}

void PreloadManager::process(float dt)
{
    // A launch takes up the whole call; the new step is first advanced by the next one.
    if (!m_current) {
        nextLoad();
        return;
    }
    m_current->process(dt);
    if (!m_current->getLoaded()) return;
    // The end may queue more, which start in the next frame.
    const std::unique_ptr<PreloadItem> loaded = std::move(m_current);
    // The local variable keeps the step alive through its own end, while m_current is already
    // empty and nextLoad may fill it.
    loaded->end();
}

static const auto binding =
    engine::ScriptClass<PreloadManager>("varnmamager", "varn.PreloadManager")
        .fn<&PreloadManager::Instance>("Instance")
        .fn<&PreloadManager::gameDataInit>("gameDataInit")
        .fn<&PreloadManager::gameResInit>("gameResInit")
        .fn<&PreloadManager::loadCategoryRes>("loadCategoryRes")
        .fn<&PreloadManager::getCategoryResStatus>("getCategoryResStatus")
        .fn<&PreloadManager::setCategoryResStatus>("setCategoryResStatus")
        .fn<&PreloadManager::onCategoryItemLoaded>("onCategoryItemLoaded")
        .fn<&PreloadManager::getGameDatasStatus>("getGameDatasStatus")
        .fn<&PreloadManager::onGameDatasInited>("onGameDatasInited")
        .fn<&PreloadManager::getEnterResStatus>("getEnterResStatus")
        .fn<&PreloadManager::onEnterResLoaded>("onEnterResLoaded")
        .fn<&PreloadManager::isFileLoaded>("isFileLoaded")
        .fn<&PreloadManager::addLoadedFile>("addLoadedFile")
        .fn<&PreloadManager::setLoadingViewVisible>("setLoadingViewVisible")
        // Scripts hold no decoded images: they name the resource, and wait for its decoding.
        .fn<[](PreloadManager& self, const std::string& name, int32_t type) {
            // Bypasses takeFile, so the path isn't marked as loaded. A later step may decode the
            // file again, but then finds the texture in the cache.
            const std::string path = imagePath({name, type});
            if (auto image = engine::Image::load(path)) self.addImageToEngineCache({type, name, path, std::move(image)});
        }>("addImageToEngineCache")
        .fn<&PreloadManager::nextLoad>("nextLoad")
        .fn<&PreloadManager::process>("process");

} // namespace varn
