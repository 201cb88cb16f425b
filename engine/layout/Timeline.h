// Node properties over frames, 60 a second. Run it on any node: it moves what lies below the nearest layout
// root at or under that node, found by the paths in the file. One runs on a node at a time, the newest.
//
// It stands still until it is told to play, and writes nothing while it stands, so that code may change the nodes.
#pragma once

#include "engine/node/Actions.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

struct TimelineData;

class Timeline : public Action {
public:
    static constexpr int kFramesPerSecond = 60;

    explicit Timeline(std::shared_ptr<const TimelineData> data);

    // The pose of the first frame is taken at once, also off stage.
    void play(int startFrame, bool loop);
    void play(int startFrame, int endFrame, bool loop);
    // A named part of the timeline. False when there is none of that name: it is over in the next frame, and what still
    // plays goes on.
    bool play(const std::string& animation, bool loop);
    bool hasAnimation(const std::string& animation) const;
    void pauseAt(int frame);
    void pause() { m_state = State::Standing; }
    void resume() { run(State::Playing); }
    bool isPlaying() const { return m_state != State::Standing; }
    int endFrame() const { return m_end; }
    // In frames of the whole file, whatever the speed.
    int duration() const;
    void setTimeSpeed(float speed) { m_speed = speed; }
    // At the end of whatever plays, at each end of a loop, and when the length is 0; until it is replaced.
    void setLastFrameCallback(std::function<void()> callback) { m_lastFrame = std::move(callback); }

    // Found by the tag that its node has now.
    bool hasTag(int tag) const override;
    void start(Node* target) override;
    void stop() override;
    void step(float dt) override;
    bool isDone() const override { return false; }
    bool isIdle() const override { return !isPlaying(); }

private:
    enum class State { Standing, Playing, Over }; // over: only the callback is still due

    void run(State state);
    bool reachesEnd(float dt);
    void apply();

    std::shared_ptr<const TimelineData> m_data;
    std::vector<WeakPtr<Node>> m_nodes; // one a track; null = not in this tree
    std::function<void()> m_lastFrame;
    float m_frame = 0;
    float m_speed = 1;
    int m_start = 0;
    int m_end;
    bool m_posed = false; // was told a frame, perhaps before it ran on a node
    State m_state = State::Standing;
    bool m_loop = false;
    bool m_fresh = false; // has had no frame since play()
};

} // namespace engine
