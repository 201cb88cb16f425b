#include "engine/widget/VideoPlayer.h"

namespace engine {

void VideoPlayer::play()
{
    m_left = s_length;
    m_playing = true;
    scheduleUpdate();
    tell(Event::Playing);
}

void VideoPlayer::pause()
{
    if (!m_playing) return;
    m_playing = false;
    tell(Event::Paused);
}

void VideoPlayer::resume()
{
    if (m_playing || m_left <= 0) return;
    m_playing = true;
    tell(Event::Playing);
}

void VideoPlayer::stop()
{
    m_playing = false;
    m_left = 0;
    tell(Event::Stopped);
}

void VideoPlayer::update(float dt)
{
    if (!m_playing) return;
    m_left -= dt;
    if (m_left > 0) return;
    m_playing = false;
    tell(Event::Completed);
}

void VideoPlayer::tell(Event event)
{
    const RefPtr<Object> held = this;
    const auto callback = m_event;
    if (callback) callback(this, event);
}

} // namespace engine
