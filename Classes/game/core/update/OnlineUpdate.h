// The start-up stage that looks for a newer resource package, with one line of text. It keeps the stored
// resource versions in step with the one that this client was built with, and hands back to the game when done.
#pragma once

#include "engine/net/PackageUpdater.h"
#include "engine/node/Layer.h"

#include <memory>

namespace engine {
class Label;
}

namespace varn {

class OnlineUpdate : public engine::Layer, public engine::PackageUpdater::Delegate {
public:
    static constexpr int kMainVersion = 99999;

    ENGINE_CREATE(OnlineUpdate)
    bool init() override;
    // May be called again, for instance after a network error.
    void begin();
    void end();

    void onError(engine::PackageUpdater::Error error) override;
    void onProgress(int percent) override;
    void onSuccess() override;

protected:
    std::unique_ptr<engine::PackageUpdater> m_updater;

private:
    void matchStoredVersions();
    void say(const std::string& text);

    int m_currentVersion = 0;
    int m_newVersion = 0;
    engine::WeakPtr<engine::Label> m_label;
};

} // namespace varn
