/*
 * Plays keyed animations on a tree of bones and draws the pictures that hang on it. Plan holds
 * what the files say and is shared by copies of a skeleton, while each skeleton has its own nodes
 * for the current pose. Reading fills the plan, build makes the nodes in their rest pose, and
 * setAnimation and update move the frame and let pose write the tracks into the nodes. The draw
 * then combines transforms and opacities from parent to child. Nodes and joints share one index,
 * so both lists must keep the same order.
 */
#include "engine/node/Skeleton.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/layout/Timeline.h"
#include "engine/layout/TimelineData.h"
#include "engine/node/Sprite.h"
#include "engine/render/FrameList.h"

#include <rapidjson/error/en.h>

#include <algorithm>
#include <cmath>

namespace engine {

struct Skeleton::Plan {
    struct Joint {
        std::string name;
        int parent; // a bone before it; -1 = the skeleton
        bool slot, additive;
        std::vector<TimelineData::Track> rest; // of one key each
    };

    std::vector<Joint> joints;
    std::shared_ptr<const TimelineData> timeline = std::make_shared<TimelineData>();
    // Runs parallel to the timeline's tracks, so that pose need not search for names.
    std::vector<int> jointOfTrack; // -1 = there is none of that name
    FrameList frames;

    static std::shared_ptr<const Plan> read(const std::string& path, const std::string& atlasPath);
    void readJoints(const rapidjson::Value& document, bool slots, const std::string& path);
    int indexOf(const std::string& name) const;
    void apply(const TimelineData::Track& track, float frame, Node& joint) const;
};

int Skeleton::Plan::indexOf(const std::string& name) const
{
    const auto it = std::find_if(joints.begin(), joints.end(), [&](const Joint& joint) { return joint.name == name; });
    // An empty name means no joint, even if one has no name. Of equal names the first wins, so a
    // bone goes before a slot.
    return it == joints.end() || name.empty() ? -1 : static_cast<int>(it - joints.begin());
}

void Skeleton::Plan::readJoints(const rapidjson::Value& document, bool slots, const std::string& path)
{
    const auto list = document.FindMember(slots ? "slots" : "bones");
    if (list == document.MemberEnd() || !list->value.IsArray()) return;
    for (const rapidjson::Value& json : list->value.GetArray()) {
        if (!json.IsObject()) continue;
        const std::string name = TimelineData::textOf(json, "name"), parent = TimelineData::textOf(json, slots ? "bone" : "parent");
        // Joints read so far are the ones searched, so a parent's index is lower than its child's,
        // on which draw relies. A joint whose parent is not found hangs on the skeleton itself.
        if (!parent.empty() && indexOf(parent) < 0) log("skeleton %s: there is no bone %s before %s", path, parent, name);
        const auto additive = json.FindMember("additive");
        joints.push_back(
            {name, indexOf(parent), slots, additive != json.MemberEnd() && additive->value.IsTrue(), TimelineData::readPose(json)});
    }
}

std::shared_ptr<const Skeleton::Plan> Skeleton::Plan::read(const std::string& path, const std::string& atlasPath)
{
    const std::string text = files::read(path);
    std::optional<FrameList> pictures = text.empty() ? std::nullopt : readFrameList(atlasPath);
    if (!pictures) return nullptr;
    rapidjson::Document document = parseJson(text);
    if (document.HasParseError() || !document.IsObject()) {
        log("skeleton %s is broken: %s", path,
            document.HasParseError() ? rapidjson::GetParseError_En(document.GetParseError()) : "it is no object");
        return nullptr;
    }
    auto plan = std::make_shared<Plan>();
    plan->frames = std::move(*pictures);
    // Bones go first, so that slots can find them; the tracks are matched below, once both are
    // there.
    plan->readJoints(document, false, path);
    plan->readJoints(document, true, path);
    if (const auto it = document.FindMember("timeline"); it != document.MemberEnd() && it->value.IsObject())
        plan->timeline = TimelineData::read(it->value, path);
    for (const TimelineData::Track& track : plan->timeline->tracks) plan->jointOfTrack.push_back(plan->indexOf(track.node));
    return plan;
}

// Pictures are looked up here and not in the frame cache; a name that is not there shows none.
void Skeleton::Plan::apply(const TimelineData::Track& track, float frame, Node& joint) const
{
    if (std::string_view(track.property->name) != "image") return track.apply(joint, frame);
    auto* slot = dynamic_cast<Sprite*>(&joint);
    if (!slot) return;
    const auto picture = frames.find(track.keyAt(frame).text);
    // Takes the picture away but leaves the slot's size as it was.
    if (picture == frames.end()) slot->setTexture(nullptr);
    else slot->setSpriteFrame(picture->second);
}

Skeleton::Skeleton() = default;
Skeleton::~Skeleton() = default;

bool Skeleton::init(const std::string& path) { return init(path + ".json", path + ".atlas"); }

bool Skeleton::init(const std::string& jsonPath, const std::string& atlasPath, float scale)
{
    setScale(scale);
    // A plan that could not be read is null; the node is still valid and simply has no joints.
    build(Plan::read(jsonPath, atlasPath));
    return true;
}

void Skeleton::build(std::shared_ptr<const Plan> plan)
{
    m_plan = std::move(plan);
    m_joints.clear();
    if (!m_plan) return;
    for (const Plan::Joint& joint : m_plan->joints) {
        m_joints.emplace_back(joint.slot ? Sprite::create() : Node::create());
        // These tracks have one key each, so the frame given does not matter.
        for (const TimelineData::Track& track : joint.rest) m_plan->apply(track, 0, *m_joints.back());
    }
}

bool Skeleton::hasAnimation(const std::string& name) const { return m_plan && m_plan->timeline->animations.contains(name); }

bool Skeleton::setAnimation(int track, const std::string& name, bool loop)
{
    if (track != 0 || !hasAnimation(name)) return false;
    m_animation = name;
    m_loop = loop;
    m_frame = static_cast<float>(m_plan->timeline->animations.at(name).start);
    pose();
    scheduleUpdate();
    return true;
}

void Skeleton::update(float dt)
{
    if (!hasAnimation(m_animation)) return;
    const TimelineData::Part& part = m_plan->timeline->animations.at(m_animation);
    const auto start = static_cast<float>(part.start), end = static_cast<float>(part.end);
    m_frame += dt * Timeline::kFramesPerSecond * m_timeScale;
    // A loop keeps the overshoot: from 10 to 30, frame 33 becomes 13. An animation without length
    // goes to the branch below, since fmod by 0 would give NaN.
    if (m_frame >= end && m_loop && end > start) {
        m_frame = start + std::fmod(m_frame - start, end - start);
    } else if (m_frame >= end) {
        m_frame = end;
        unscheduleUpdate();
    }
    pose();
}

void Skeleton::pose()
{
    // Callers check hasAnimation first, which also ensures that there is a plan. Joints without a
    // track keep their rest pose.
    const std::vector<TimelineData::Track>& tracks = m_plan->timeline->tracks;
    for (size_t i = 0; i < tracks.size(); ++i)
        if (const int joint = m_plan->jointOfTrack[i]; joint >= 0) m_plan->apply(tracks[i], m_frame, *m_joints[static_cast<size_t>(joint)]);
}

// A bone hands its place, its opacity and whether it is visible on to what hangs on it.
void Skeleton::draw(Renderer& renderer, const AffineTransform& transform, uint32_t)
{
    struct Placed {
        AffineTransform transform;
        int opacity;
    };
    std::vector<Placed> placed;
    placed.reserve(m_joints.size());
    for (size_t i = 0; i < m_joints.size(); ++i) {
        const Plan::Joint& joint = m_plan->joints[i];
        Node& node = *m_joints[i];
        const Placed above = joint.parent < 0 ? Placed{transform, displayedOpacity()} : placed[static_cast<size_t>(joint.parent)];
        // Hidden joints get 0, which passes on to their children through the product. Otherwise
        // 200 under 128 gives 100.
        placed.push_back({above.transform * node.localTransform(), node.isVisible() ? above.opacity * node.opacity() / 255 : 0});
        if (!joint.slot || placed.back().opacity == 0) continue;

        auto& slot = static_cast<Sprite&>(node);
        // The slot's opacity belongs to the pose. It is put back after drawing, or the parents'
        // share would be multiplied in again at the next draw.
        const uint8_t opacity = slot.opacity();
        // Set at each draw, because a picture from another texture resets the sprite's blend.
        if (joint.additive) slot.setBlend(kBlendAdditive);
        slot.setProgramState(programState());
        slot.setOpacity(static_cast<uint8_t>(placed.back().opacity));
        slot.draw(renderer, placed.back().transform, kTransformChanged);
        slot.setOpacity(opacity);
    }
}

void Skeleton::copyFrom(const Node& other)
{
    const auto& from = static_cast<const Skeleton&>(other);
    // The plan is shared, the nodes are made anew. The animation then starts from its beginning,
    // not from the frame the other has reached.
    build(from.m_plan);
    m_timeScale = from.m_timeScale;
    setAnimation(0, from.m_animation, from.m_loop);
    Node::copyFrom(other);
}

} // namespace engine
