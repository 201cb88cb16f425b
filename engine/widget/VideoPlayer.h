// Plays a film. Here a still stands for it, the picture of the film's name with ".png", or black without one.
// It completes after a set time, also when the film is missing.
#pragma once

#include "engine/node/Layer.h"
#include "engine/node/Sprite.h"
#include "engine/widget/Widget.h"

namespace engine {

class VideoPlayer : public Widget {
public:
    enum class Event { Playing = 0, Paused = 1, Stopped = 2, Completed = 3 };

    ENGINE_CREATE(VideoPlayer)
    bool init() override;
    void setFile(const std::string& path);
    const std::string& file() const { return m_file; }
    void play();
    void pause();
    void resume();
    // Reports only the end of a film that was playing or paused.
    void stop();
    bool isPlaying() const { return m_playing; }
    void setKeepsAspectRatio(bool keeps);
    void setContentSize(const Size& size) override;
    void onEvent(std::function<void(VideoPlayer*, Event)> callback) { m_event = std::move(callback); }
    static void setLength(float seconds) { s_length = seconds; }
    void update(float dt) override;

protected:
    Node* newInstance() const override { return new VideoPlayer(); }

private:
    void tell(Event event);
    void refresh();
    RefPtr<ColorLayer> m_ground;
    RefPtr<Sprite> m_still;
    inline static float s_length = 3;
    std::string m_file;
    std::function<void(VideoPlayer*, Event)> m_event;
    float m_left = 0;
    bool m_playing = false;
    bool m_keepsAspect = true;
};

} // namespace engine
