// Plays a film. Here a still stands for it, which completes after a set time, also when the file is missing.
#pragma once

#include "engine/widget/Widget.h"

namespace engine {

class VideoPlayer : public Widget {
public:
    enum class Event { Playing = 0, Paused = 1, Stopped = 2, Completed = 3 };

    ENGINE_CREATE(VideoPlayer)
    void setFile(const std::string& path) { m_file = path; }
    const std::string& file() const { return m_file; }
    void play();
    void pause();
    void resume();
    void stop();
    bool isPlaying() const { return m_playing; }
    void setKeepsAspectRatio(bool keeps) { m_keepsAspect = keeps; }
    void onEvent(std::function<void(VideoPlayer*, Event)> callback) { m_event = std::move(callback); }
    static void setLength(float seconds) { s_length = seconds; }
    void update(float dt) override;

protected:
    Node* newInstance() const override { return new VideoPlayer(); }

private:
    void tell(Event event);
    inline static float s_length = 3;
    std::string m_file;
    std::function<void(VideoPlayer*, Event)> m_event;
    float m_left = 0;
    bool m_playing = false;
    bool m_keepsAspect = true;
};

} // namespace engine
