// A skeletal animation from "<path>.json" and "<path>.atlas". Missing files show nothing.
#pragma once

#include "engine/node/Node.h"

namespace engine {

class Skeleton : public Node {
public:
    ENGINE_CREATE(Skeleton)
    bool init(const std::string& path);
    bool init(const std::string& jsonPath, const std::string& atlasPath, float scale = 1);
    // Track 0 is the only one.
    bool setAnimation(int track, const std::string& name, bool loop);
    bool hasAnimation(const std::string& name) const;
    const std::string& animation() const { return m_animation; }
    void setTimeScale(float scale) { m_timeScale = scale; }
    void update(float dt) override;

protected:
    Node* newInstance() const override { return new Skeleton(); }

private:
    std::vector<std::string> m_animations;
    std::string m_animation;
    float m_timeScale = 1;
};

} // namespace engine
