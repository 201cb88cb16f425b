// Screens from layout files. Children keep their order in the file; each root, nested ones too, has a
// timeline of its own that stands still until it is told to play.
#pragma once

#include "engine/node/Actions.h"
#include "engine/node/Node.h"

#include <functional>
#include <string>
#include <string_view>

namespace engine {

// Tracks of node properties over frames, 60 a second. Run it on any node: it moves what lies below the first
// layout root at or under that node, found by the paths in the file. One runs on a node at a time.
class Timeline : public Action {
public:
    static constexpr int kFramesPerSecond = 60;

    void play(int startFrame, bool loop);
    void play(int startFrame, int endFrame, bool loop);
    // A named part of the timeline; false when there is none of that name.
    bool play(const std::string& animation, bool loop);
    bool hasAnimation(const std::string& animation) const;
    // Sets the pose at once, also off stage.
    void pauseAt(int frame);
    void pause() { m_playing = false; }
    void resume() { m_playing = true; }
    bool isPlaying() const { return m_playing; }
    int currentFrame() const { return static_cast<int>(m_frame); }
    int startFrame() const { return m_start; }
    int endFrame() const { return m_end; }
    // In frames of the whole file.
    int duration() const;
    float timeSpeed() const { return m_speed; }
    void setTimeSpeed(float speed) { m_speed = speed; }
    // At the end of whatever plays and at each end of a loop, until it is replaced.
    void setLastFrameCallback(std::function<void()> callback) { m_lastFrame = std::move(callback); }

    void start(Node* target) override;
    void step(float dt) override;
    bool isDone() const override { return false; }
    Action* clone() const override;

    struct Data;
    explicit Timeline(std::shared_ptr<const Data> data);

private:
    void apply();
    std::shared_ptr<const Data> m_data;
    std::vector<WeakPtr<Node>> m_targets;
    std::function<void()> m_lastFrame;
    float m_frame = 0;
    float m_speed = 1;
    int m_start = 0;
    int m_end = 0;
    bool m_playing = false;
    bool m_loop = false;
};

class LayoutLoader {
public:
    // A fresh tree each time; null when the file is missing or broken.
    static Node* load(const std::string& path);
    static Node* loadBytes(std::string_view bytes, const std::string& path);
    // Null when the file has none.
    static Timeline* timeline(const std::string& path);
    static Timeline* timelineFromBytes(std::string_view bytes, const std::string& path);
    // The one that runs on this node, or null.
    static Timeline* runningTimeline(Node* node);

    // Runs for every tree made, nested ones too, with the path of its file.
    static void setCreatedCallback(std::function<void(const std::string&, Node*)> callback);
    // Places and stretches the children by their layout data, after the node's size was set.
    static void layOutAgain(Node* root);
    static void clearCache();
};

} // namespace engine
