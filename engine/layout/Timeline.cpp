/*
 * Turns the JSON of a timeline into tracks of keys and plays them on nodes. read() pairs each
 * track with a setter from a fixed table and keeps its keys sorted. start() looks up one node per
 * track, step() moves the current frame on, and apply() writes the values at that frame through
 * the setters. A frame may be chosen before start(): m_posed remembers this, and the pose is
 * written once the nodes are known.
 */
#include "engine/layout/Timeline.h"

#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/LayoutTree.h"
#include "engine/layout/TimelineData.h"
#include "engine/widget/Controls.h"

#include <algorithm>

namespace engine {

// ---- TimelineData

namespace {

// Whole numbers up to here are exact in a float, which frameOf() and m_frame depend on. At 60
// frames a second this is about 4.9 hours.
constexpr int kMaxFrame = 1 << 20; // hours; what lies beyond is damage

void setPicture(Node& node, const Vec3&, const std::string& name)
{
    if (auto* image = dynamic_cast<ImageView*>(&node)) image->loadTexture(name);
    else if (auto* sprite = dynamic_cast<Sprite*>(&node)) sprite->setSpriteFrame(name);
}

uint8_t byteOf(float value) { return static_cast<uint8_t>(std::clamp(value, 0.0f, 255.0f)); }

using Text = const std::string&;
constexpr TimelineData::Property kProperties[] = {
    // name, glides, setter
    {"x", true, [](Node& n, const Vec3& v, Text) { n.setPositionX(v.x); }},
    {"y", true, [](Node& n, const Vec3& v, Text) { n.setPositionY(v.x); }},
    {"scale", true, [](Node& n, const Vec3& v, Text) { n.setScale(v.x); }},
    {"scalex", true, [](Node& n, const Vec3& v, Text) { n.setScaleX(v.x); }},
    {"scaley", true, [](Node& n, const Vec3& v, Text) { n.setScaleY(v.x); }},
    {"rotation", true, [](Node& n, const Vec3& v, Text) { n.setRotation(v.x); }},
    {"skewx", true, [](Node& n, const Vec3& v, Text) { n.setSkewX(v.x); }},
    {"skewy", true, [](Node& n, const Vec3& v, Text) { n.setSkewY(v.x); }},
    {"opacity", true, [](Node& n, const Vec3& v, Text) { n.setOpacity(byteOf(v.x)); }},
    {"color", true, [](Node& n, const Vec3& v, Text) { n.setColor({byteOf(v.x), byteOf(v.y), byteOf(v.z)}); }},
    {"visible", false, [](Node& n, const Vec3& v, Text) { n.setVisible(v.x != 0); }},
    {"image", false, setPicture},
};

using Json = rapidjson::Value;

float numberOf(const Json& json)
{
    return json.IsBool() ? json.GetBool() : json.IsNumber() ? static_cast<float>(std::clamp(json.GetDouble(), -1e7, 1e7)) : 0;
}

int frameOf(const Json& json) { return static_cast<int>(std::clamp(numberOf(json), 0.0f, static_cast<float>(kMaxFrame))); }

// A number fills value.x, a string fills text, and an array such as [255, 128, 0] fills all three
// parts. A shorter array leaves zeros.
TimelineData::Key keyOf(int frame, const Json& value)
{
    TimelineData::Key key{frame, {numberOf(value), 0, 0}, {}, Ease::Linear};
    if (value.IsString()) key.text.assign(value.GetString(), value.GetStringLength());
    if (value.IsArray() && value.Size() >= 3) key.value = {numberOf(value[0]), numberOf(value[1]), numberOf(value[2])};
    return key;
}

TimelineData::Key keyOf(const Json& json)
{
    TimelineData::Key key = keyOf(frameOf(json[0]), json[1]);
    if (json.Size() > 2 && json[2].IsInt()) key.ease = static_cast<Ease>(json[2].GetInt());
    return key;
}

} // namespace

std::string TimelineData::textOf(const Json& json, const char* name)
{
    const auto it = json.FindMember(name);
    return it != json.MemberEnd() && it->value.IsString() ? std::string(it->value.GetString(), it->value.GetStringLength()) : std::string();
}

// Needs at least one key. With keys at 0, 10 and 20, frame 10 finds 20 as the next and returns the
// key at 10; among keys of the same frame the last one wins.
const TimelineData::Key& TimelineData::Track::keyAt(float frame) const
{
    const auto next = std::upper_bound(keys.begin(), keys.end(), frame, [](float wanted, const Key& key) {
        return wanted < static_cast<float>(key.frame);
    });
    return next == keys.begin() ? *next : *(next - 1);
}

void TimelineData::Track::apply(Node& target, float frame) const
{
    const Key& key = keyAt(frame);
    Vec3 value = key.value;
    // Before the first key and after the last the value holds still. In between, next.frame is
    // greater than frame, so the divisor is never 0. Linear keys of 0 at frame 10 and 100 at frame
    // 20 give t = 0.5 and the value 50 at frame 15.
    if (property->glides && &key != &keys.back() && frame > static_cast<float>(key.frame)) {
        const Key& next = *(&key + 1);
        const float t = ease(key.ease, (frame - static_cast<float>(key.frame)) / static_cast<float>(next.frame - key.frame));
        value = {value.x + (next.value.x - value.x) * t, value.y + (next.value.y - value.y) * t, value.z + (next.value.z - value.z) * t};
    }
    property->set(target, value, key.text);
}

std::vector<TimelineData::Track> TimelineData::readPose(const Json& json)
{
    std::vector<Track> pose;
    for (const Property& property : kProperties)
        if (const auto it = json.FindMember(property.name); it != json.MemberEnd()) pose.push_back({{}, &property, {keyOf(0, it->value)}});
    return pose;
}

std::shared_ptr<const TimelineData> TimelineData::read(const Json& json, const std::string& file)
{
    auto data = std::make_shared<TimelineData>();
    if (const auto length = json.FindMember("length"); length != json.MemberEnd()) data->length = frameOf(length->value);
    if (const auto parts = json.FindMember("animations"); parts != json.MemberEnd() && parts->value.IsObject())
        for (const auto& part : parts->value.GetObject())
            if (part.value.IsArray() && part.value.Size() == 2)
                data->animations[part.name.GetString()] = {frameOf(part.value[0]), frameOf(part.value[1])};
    const auto tracks = json.FindMember("tracks");
    if (tracks == json.MemberEnd() || !tracks->value.IsArray()) return data;
    for (const Json& entry : tracks->value.GetArray()) {
        if (!entry.IsObject()) continue;
        const std::string name = textOf(entry, "property");
        const auto* property =
            std::find_if(std::begin(kProperties), std::end(kProperties), [&](const Property& p) { return name == p.name; });
        if (property == std::end(kProperties)) {
            log("timeline of %s: there is no property %s", file, name);
            continue;
        }
        Track track{textOf(entry, "node"), property, {}};
        if (const auto keys = entry.FindMember("keys"); keys != entry.MemberEnd() && keys->value.IsArray())
            for (const Json& key : keys->value.GetArray())
                if (key.IsArray() && key.Size() >= 2) track.keys.push_back(keyOf(key));
        // Stable, so that keys of the same frame stay in file order and the later one wins in
        // keyAt().
        std::stable_sort(track.keys.begin(), track.keys.end(), [](const Key& a, const Key& b) { return a.frame < b.frame; });
        // A track without a usable key is left out, since keyAt() would read past an empty list.
        if (!track.keys.empty()) data->tracks.push_back(std::move(track));
    }
    return data;
}

// ---- Timeline

Timeline::Timeline(std::shared_ptr<const TimelineData> data) : m_data(std::move(data)), m_end(m_data->length) {}

int Timeline::duration() const { return m_data->length; }

void Timeline::play(int startFrame, bool loop) { play(startFrame, m_data->length, loop); }

void Timeline::play(int startFrame, int endFrame, bool loop)
{
    m_start = startFrame;
    m_end = endFrame;
    m_frame = static_cast<float>(startFrame);
    m_loop = loop;
    m_fresh = m_posed = true;
    apply();
    resume();
}

void Timeline::run(State state)
{
    m_state = state;
    // A standing timeline reports itself idle, so its node has to be woken when that changes.
    if (Node* node = target(); node && node->isOnStage()) Director::instance().scheduler().wake(*node);
}

bool Timeline::play(const std::string& animation, bool loop)
{
    const auto it = m_data->animations.find(animation);
    if (it == m_data->animations.end()) {
        // The next step() then runs the callback, so code that waits for the end is not left
        // hanging.
        if (!isPlaying()) run(State::Over);
        return false;
    }
    play(it->second.start, it->second.end, loop);
    return true;
}

bool Timeline::hasAnimation(const std::string& animation) const { return m_data->animations.contains(animation); }

void Timeline::pauseAt(int frame)
{
    m_frame = static_cast<float>(frame);
    pause();
    m_posed = true;
    apply();
}

bool Timeline::hasTag(int tag) const { return target() && target()->tag() == tag; }

void Timeline::start(Node* node)
{
    Action::start(node);
    LayoutTree::stopTimelines(*node, this);
    m_nodes.clear();
    // A path that is not found still adds a null entry, because apply() pairs nodes and tracks by
    // index. Without a tree the list stays empty, yet frames and callbacks go on.
    if (const LayoutTree* tree = LayoutTree::below(*node))
        for (const TimelineData::Track& track : m_data->tracks) m_nodes.emplace_back(tree->find(track.node));
    if (m_posed) apply();
}

void Timeline::stop()
{
    pause();
    // Otherwise a later start() on another node would write the old pose there.
    m_posed = false;
    m_nodes.clear();
    Action::stop();
}

void Timeline::step(float dt)
{
    if (!isPlaying() || (m_state == State::Playing && !reachesEnd(dt))) return;
    // Pausing comes before the callback, so a play() inside it is not undone.
    if (m_state == State::Over || !m_loop) pause();
    // The callback may drop the last reference to this timeline or replace m_lastFrame, hence the
    // reference and the copy.
    const RefPtr<Object> held = this;
    const auto callback = m_lastFrame;
    if (callback) callback();
}

bool Timeline::reachesEnd(float dt)
{
    // The first step after play() counts for at most kFirstFrame, so a long frame spent loading
    // does not swallow the beginning.
    m_frame += (std::exchange(m_fresh, false) ? std::min(dt, Scheduler::kFirstFrame) : dt) * kFramesPerSecond * m_speed;
    const auto end = static_cast<float>(m_end);
    // For a loop from 0 to 60, reaching 62.5 leaves 2.5 over and goes on from 2.5; 70 over, more
    // than a whole round, goes on from 0. With a length of 0 the end is reached at once.
    const float over = m_frame - end;
    // The end pose is written exactly, even when the step went past it, and before a loop goes
    // back.
    m_frame = std::min(m_frame, end);
    apply();
    if (over < 0) return false;
    // A loop keeps its beat; what a long frame swallowed is not made up for.
    if (m_loop) m_frame = static_cast<float>(m_start) + (over < static_cast<float>(m_end - m_start) ? over : 0);
    return true;
}

void Timeline::apply()
{
    for (size_t i = 0; i < m_nodes.size(); ++i)
        if (Node* node = m_nodes[i]) m_data->tracks[i].apply(*node, m_frame);
}

} // namespace engine
