// The steps of the preloading. A step does its heavy work in start(); afterwards the main thread advances it once a
// frame until it is loaded.
//
// Resource steps decode their images on a worker thread and hand them over through one queue, of which the main
// thread takes one a frame. What the worker touches belongs to the step alone; the engine's caches, the scripts
// and counted objects that others hold stay with the main thread.
#pragma once

#include "engine/base/Object.h"
#include "engine/render/Texture.h"
#include "game/core/app/ResManager.h"

#include <atomic>
#include <cstdint>
#include <deque>
#include <mutex>
#include <thread>

namespace varn {

enum class EPreloadStatus : int32_t {
    None = 0,      // not started; a category that nobody asked for
    Requested = 1, // a category whose step waits in the queue
    Running = 2,   // of the manager
    DataReady = 3, // the game data are loaded
    Decoded = 4,   // all images wait for their handover
    Finished = 5,
};

// A decoded image on its way to the caches.
struct SPreloadImageData {
    int32_t type;
    std::string name; // of the resource; for a frame list that list
    std::string path; // of the image file, and the texture's key
    engine::RefPtr<engine::Image> image;
};

class ImageQueue {
public:
    void push(SPreloadImageData&& image);
    // False when there is none.
    bool pop(SPreloadImageData& image);
    bool empty() const;

private:
    mutable std::mutex m_mutex;
    std::deque<SPreloadImageData> m_images;
};

class PreloadItem : public engine::ScriptObject {
public:
    ~PreloadItem() override;

    virtual void start() = 0;
    virtual void end() = 0;
    virtual void process(float dt);
    // Starts on the worker, or here and now.
    virtual void launch() { start(); }

    bool getLoaded() const { return m_loaded; }
    int32_t getPriority() const { return m_priority; }
    void setPriority(int32_t priority) { m_priority = priority; }
    EPreloadStatus getStatus() const { return m_status.load(std::memory_order_acquire); }
    // Not measured; the loading screen goes by time.
    int32_t getProgress() const { return 0; }
    bool getShowLoadingView() const { return false; }

protected:
    void setStatus(EPreloadStatus status) { m_status.store(status, std::memory_order_release); }
    virtual bool isReady() const = 0;

    ImageQueue m_images;

private:
    std::atomic<EPreloadStatus> m_status = EPreloadStatus::None;
    int32_t m_priority = 0;
    bool m_loaded = false;
};

// All tables and models, on the main thread: they are read from the scripts.
class PreloadGameDatasItem : public PreloadItem {
public:
    void start() override;
    void end() override;

protected:
    bool isReady() const override { return getStatus() == EPreloadStatus::DataReady; }
};

class PreloadBaseResItem : public PreloadItem {
public:
    explicit PreloadBaseResItem(std::vector<SResItem> resources = {}) : m_resources(std::move(resources)) {}
    // Waits for the image that is being decoded.
    ~PreloadBaseResItem() override;

    void start() override;
    void end() override {}
    void launch() override;

protected:
    bool isReady() const override { return getStatus() == EPreloadStatus::Decoded && m_images.empty(); }

    std::vector<SResItem> m_resources;

private:
    std::thread m_worker;
    std::atomic<bool> m_stopping = false;
};

enum class PreloadEnterResType : int32_t { EnterGame = 1, Background = 2 };

class PreloadEnterResItem : public PreloadBaseResItem {
public:
    explicit PreloadEnterResItem(PreloadEnterResType type = PreloadEnterResType::EnterGame) : m_type(type) {}
    // Before the start only.
    void addEnterRes(const SResItem& resource);
    // The last of its kind tells the others.
    void setExeEndFunc(bool last) { m_last = last; }
    void end() override;

private:
    PreloadEnterResType m_type;
    bool m_last = false;
};

class PreloadCategoryResItem : public PreloadBaseResItem {
public:
    PreloadCategoryResItem(int32_t category, std::vector<SResItem> resources)
        : PreloadBaseResItem(std::move(resources)), m_category(category)
    {}
    void end() override;

private:
    int32_t m_category;
};

} // namespace varn
