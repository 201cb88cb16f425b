// Players for the timelines of layouts: effects that come, play and go.
#pragma once

#include "engine/layout/Timeline.h"
#include "engine/node/Layer.h"

#include <functional>
#include <string>

namespace varn {

// For the scripts, which own it. It can play again after it has ended.
class CSBAnimation : public engine::ScriptObject {
public:
    explicit CSBAnimation(std::string path) : m_path(std::move(path)) {}
    ~CSBAnimation() override { stop(); }

    void play(int startFrame, bool loop, engine::Node* parent);
    void stop();
    void onEnd();
    // Lets go of what plays, which stays where it is.
    void reset();
    bool isRunning() const { return m_node != nullptr; }
    engine::Node* getNode() const { return m_node; }

private:
    std::string m_path;
    engine::RefPtr<engine::Node> m_node; // while it plays
    engine::WeakPtr<engine::Timeline> m_timeline;
    bool m_loop = false;
};

// Plays once, and stays on its last frame or goes.
class CSBOnceAnimation : public engine::Layer {
public:
    ENGINE_CREATE(CSBOnceAnimation)
    bool play(const std::string& path, bool removeAtEnd, float speed);
    void onEnd();

    std::function<void()> m_onEndCallback; // before it goes
    float m_duration = 0;                  // seconds at speed 1
};

class CSBAnimationUtil {
public:
    // A layout stands still until it is told to play. Only an animation that it calls "always" begins by itself and goes on.
    static void keepMoving(engine::Node* node);
    // Over and over. A layout without a timeline is made, and not added.
    static engine::Node* playAnimation(const std::string& path, engine::Node* parent);
    static engine::Node* playAnimation(const std::string& path, engine::Node* parent, const engine::Vec2& position);
    static CSBOnceAnimation* playAniOnce(const std::string& path, engine::Node* parent, bool removeAtEnd, float speed);
    static CSBOnceAnimation* playAniOnce(const std::string& path, engine::Node* parent, const engine::Vec2& position, bool removeAtEnd,
                                         float speed);
};

} // namespace varn
