/*
 * Plays one film at a time, a layout animation or a video, in a panel that is hidden in between.
 * Both kinds start with begin(), which first clears away the film before, and both leave through
 * onSkip(), whether the film has run out, was skipped or could not be started. A video takes one
 * step more: its player's events lead to videoPlayOverCallback(), which hides it and leaves the
 * removal to a timer. stop() does the clearing for all of them and dispatches nothing.
 */
#include "game/guide/MovieCsbPlayer.h"

#include "engine/base/Log.h"
#include "engine/layout/Layout.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/guide/GuideEvents.h"

namespace varn {

using engine::VideoPlayer;

namespace {

constexpr const char* kPassButton = "node_1.btn_pass";
constexpr float kSecondsUnskipped = 2;

} // namespace

PANEL(MovieCsbPlayer, "csd/tutorial/nguide_film.csb")
{
    ViewSizeManager::DoLayout(root.node());
    setVisible(false);
    root.click(kPassButton, &MovieCsbPlayer::onSkip);
    DisplayUtil::PauseNodeAnimation(root.node(), 0);
}

// The taps that ended a story must not end the film after it too.
void MovieCsbPlayer::begin()
{
    // Also cancels the timers of the film before; a "delayRemoveVideo" still pending would
    // otherwise end the new film.
    stop();
    setVisible(true);
    root().visible(kPassButton, false);
    scheduleOnce([this](float) { root().visible(kPassButton, true); }, kSecondsUnskipped, "showPass");
}

void MovieCsbPlayer::stop()
{
    setVisible(false);
    unscheduleAll();
    bringMusicBack();
    // m_film is weak, so a strong reference holds the node until it is out of the tree.
    if (const engine::RefPtr<engine::Node> film = std::exchange(m_film, nullptr).get()) film->removeFromParent();
    m_video = nullptr;
    DisplayUtil::RemoveAllChildren(root().node("node_movie"));
}

void MovieCsbPlayer::onSkip()
{
    stop();
    ResponderManager::dispatch(Event::FilmOver);
}

void MovieCsbPlayer::playCsb(const std::string& path)
{
    engine::log("--------------------play csb------------------------");
    begin();
    m_film = DisplayUtil::CsbnodeByName(path);
    // Without a timeline there would be no last frame to call back, and the guide would wait for
    // good.
    if (!m_film || !engine::LayoutLoader::timeline(path)) return onSkip();
    addChild(m_film, -1);
    ViewSizeManager::DoLayout(m_film);
    DisplayUtil::PlayNodeAnimationWithCallback(m_film, false, [this] { onSkip(); });
}

// ---- Videos

void MovieCsbPlayer::playMp4(const std::string& file)
{
    begin();
    engine::Node* holder = root().node("node_movie");
    m_video = holder ? VideoPlayer::create() : nullptr;
    if (!m_video) return onSkip();
    const ViewSizeManager& view = *ViewSizeManager::Instance();
    m_video->setContentSize(view.getDesignSize());
    m_video->setPosition(view.halfDesignWidth, view.halfDesignHeight);
    m_video->setKeepsAspectRatio(true);
    m_video->setSwallowTouches(false);
    m_video->setTouchEnabled(true);
    m_video->onEvent([this](VideoPlayer*, VideoPlayer::Event event) { videoEventCallback(event); });
    m_video->onClick([this](engine::Widget*) { onMovieClick(); });
    // The end of an earlier video has hidden it.
    holder->setVisible(true);
    holder->addChild(m_video);

    // Read before the music goes off, or it could not be told whether there is any to bring back.
    m_musicSilenced = AudioManager::Instance()->getMusicOn();
    AudioManager::Instance()->setMusicOn(false);
    m_video->setFile(file);
    m_video->play();
}

void MovieCsbPlayer::videoEventCallback(VideoPlayer::Event event)
{
    if (event == VideoPlayer::Event::Paused) videoPauseCallback();
    if (event == VideoPlayer::Event::Stopped || event == VideoPlayer::Event::Completed) videoPlayOverCallback();
}

void MovieCsbPlayer::videoPauseCallback()
{
    if (m_video) m_video->resume();
}

// The video is taken away only when it is done with telling of its end.
void MovieCsbPlayer::videoPlayOverCallback()
{
    bringMusicBack();
    setVisible(false);
    root().visible("node_movie", false);
    scheduleOnce([this](float) { onSkip(); }, 0.001f, "delayRemoveVideo");
}

void MovieCsbPlayer::onMovieClick()
{
    if (m_video) m_video->stop();
}

// Not for a player who has turned it off.
void MovieCsbPlayer::bringMusicBack()
{
    // The flag is cleared as it is read: a video's end calls this twice, here and again through
    // stop(), and only the first call acts.
    if (std::exchange(m_musicSilenced, false)) AudioManager::Instance()->setMusicOn(true);
}

} // namespace varn
