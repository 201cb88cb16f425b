#include "engine/widget/VideoPlayer.h"

#include "engine/files/Files.h"

#include <algorithm>
#include <filesystem>

namespace engine {

bool VideoPlayer::init()
{
    m_ground = ColorLayer::create(Color4B(0, 0, 0), Size());
    m_still = Sprite::create();
    addPart(m_ground);
    addPart(m_still);
    setTouchEnabled(true);
    return true;
}

void VideoPlayer::setFile(const std::string& path)
{
    m_file = path;
    const std::string still = std::filesystem::path(path).replace_extension(".png");
    m_still->setVisible(files::exists(still));
    if (m_still->isVisible()) m_still->setTexture(still);
    refresh();
}

void VideoPlayer::setKeepsAspectRatio(bool keeps)
{
    m_keepsAspect = keeps;
    refresh();
}

void VideoPlayer::setContentSize(const Size& size)
{
    Widget::setContentSize(size);
    if (m_still) refresh();
}

void VideoPlayer::refresh()
{
    const Size& size = contentSize();
    const Size& film = m_still->contentSize();
    m_ground->setContentSize(size);
    m_still->setPosition(size.width / 2, size.height / 2);
    if (film.width <= 0 || film.height <= 0) return;
    const float x = size.width / film.width, y = size.height / film.height;
    if (m_keepsAspect) m_still->setScale(std::min(x, y));
    else m_still->setScale(x, y);
}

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
    if (!m_playing && m_left <= 0) return;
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
