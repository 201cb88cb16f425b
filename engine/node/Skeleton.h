// Pictures on a tree of bones, from "<path>.json" and "<path>.atlas". Missing or broken files show nothing.
//
// The atlas is a frame list (engine/render/FrameList.h); its frames belong to this skeleton alone, so every one may
// have a "head.png". The other file is JSON:
//
//     bones      [{name, parent, ...}]             a parent stands before its children; without one: the skeleton
//     slots      [{name, bone, additive, ...}]     the pictures, drawn in this order whatever their bones
//     timeline   as in a layout (engine/layout/Layout.h); a track's node is the name of a bone or a slot
//
// Bones and slots take the timeline's properties as keys (x, rotation, scalex, opacity, image, ...): their pose at rest.
#pragma once

#include "engine/node/Node.h"

namespace engine {

class Skeleton : public Node {
public:
    ENGINE_CREATE(Skeleton)
    Skeleton();
    bool init(const std::string& path);
    bool init(const std::string& jsonPath, const std::string& atlasPath, float scale = 1);

    // Takes the first pose at once. Track 0 is the only one; false for another, and for a name that is not there.
    bool setAnimation(int track, const std::string& name, bool loop);
    bool hasAnimation(const std::string& name) const;
    void setTimeScale(float scale) { m_timeScale = scale; }
    void update(float dt) override;
    void draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags) override;

protected:
    ~Skeleton() override;
    Node* newInstance() const override { return new Skeleton(); }
    void copyFrom(const Node& other) override;

private:
    struct Plan;
    void build(std::shared_ptr<const Plan> plan);
    void pose();

    std::shared_ptr<const Plan> m_plan; // null = shows nothing
    std::vector<RefPtr<Node>> m_joints; // bones, then slots; they hold the pose and hang in no tree
    std::string m_animation;
    float m_frame = 0;
    float m_timeScale = 1;
    bool m_loop = false;
};

} // namespace engine
