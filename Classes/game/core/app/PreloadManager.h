// What happens between the server's settings and the first screen: the game's data are loaded, then the images that
// the first screens need, one step at a time, while a loading screen covers the wait. Later the scripts may ask for
// more images by category.
#pragma once

#include "game/core/app/PreloadItem.h"
#include "game/core/base/Singleton.h"

#include <memory>
#include <set>
#include <unordered_map>

namespace varn {

class PreloadView;

class PreloadManager : public Singleton<PreloadManager> {
public:
    ~PreloadManager() override;

    // Puts the game's data first in the queue.
    void gameDataInit();
    // Queues what ResManager lists for the start, and shows the loading screen.
    void gameResInit();
    void loadCategoryRes(int32_t category);

    EPreloadStatus getCategoryResStatus(int32_t category) const;
    void setCategoryResStatus(int32_t category, EPreloadStatus status) { m_categories[category] = status; }
    void onCategoryItemLoaded(int32_t category) { setCategoryResStatus(category, EPreloadStatus::Finished); }
    EPreloadStatus getGameDatasStatus() const { return m_gameDatas; }
    void onGameDatasInited() { m_gameDatas = EPreloadStatus::Finished; }
    EPreloadStatus getEnterResStatus() const { return m_enterRes; }
    void onEnterResLoaded() { m_enterRes = EPreloadStatus::Finished; }
    // Hides the loading screen and lets the game start.
    void onEnterGameResReady();
    void setLoadingViewVisible(bool visible);

    // Images are decoded once a run. Any thread.
    bool isFileLoaded(const std::string& path) const;
    void addLoadedFile(const std::string& path) { takeFile(path); }

    // On the worker. Ends early when `stopping` becomes true.
    void loadImages(const std::vector<SResItem>& resources, ImageQueue& images, const std::atomic<bool>& stopping);
    void addImageToEngineCache(const SPreloadImageData& data);

    void nextLoad();
    void process(float dt);

private:
    // False when somebody had it already.
    bool takeFile(const std::string& path);
    void queueResources(const std::vector<SResItem>& resources, PreloadEnterResType type, int32_t& priority);

    std::unique_ptr<PreloadItem> m_current;
    std::deque<std::unique_ptr<PreloadItem>> m_queue;
    EPreloadStatus m_gameDatas = EPreloadStatus::None;
    EPreloadStatus m_enterRes = EPreloadStatus::None;
    std::unordered_map<int32_t, EPreloadStatus> m_categories;

    mutable std::mutex m_filesMutex;
    std::set<std::string> m_loadedFiles;
    // Frames that a switch of the server settings keeps cached for the whole run.
    std::vector<engine::RefPtr<engine::SpriteFrame>> m_retained;

    engine::WeakPtr<PreloadView> m_view;
    bool m_viewVisible = false;
};

} // namespace varn
