// Plays the tutorial's films: a layout whose timeline is the film, or a video. Each ends with Event::FilmOver, once;
// one that cannot be played ends at once. It belongs to the guide overlay and is hidden between films.
#pragma once

#include "engine/widget/VideoPlayer.h"
#include "game/ui/PanelModule.h"

namespace varn {

class MovieCsbPlayer : public PanelModule {
    PANEL_CLASS
public:
    ENGINE_CREATE(MovieCsbPlayer)
    void show() override {}
    void remove() override {}

    void playCsb(const std::string& path);
    void playMp4(const std::string& file);
    void onSkip();
    // Without a word to anybody.
    void stop();

protected:
    Frame frame() const override { return Frame::None; }

private:
    void begin();
    void videoEventCallback(engine::VideoPlayer::Event event);
    void videoPauseCallback();
    void videoPlayOverCallback();
    void onMovieClick();
    void bringMusicBack();

    engine::WeakPtr<engine::Node> m_film;
    engine::WeakPtr<engine::VideoPlayer> m_video;
    bool m_musicSilenced = false;
};

} // namespace varn
