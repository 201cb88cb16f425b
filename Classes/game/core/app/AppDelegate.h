// The application of this game: prepares the window and the frame rate, then hands over to the scripts.
#pragma once

#include "engine/platform/Application.h"

#include <memory>

namespace varn {

class Game;

class AppDelegate : public engine::Application {
public:
    AppDelegate();
    ~AppDelegate() override;
    bool onLaunch() override;
    void onBackground() override;
    void onForeground() override;

private:
    std::unique_ptr<Game> m_game;
};

} // namespace varn
