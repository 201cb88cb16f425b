// The four kinds of record that describe an actor, each built on the one before:
//
//   FA   FrameAnimationData            a sequence of pictures
//   ASA  ActorSingleAnimationData      a sequence with points on it: muzzles, places for other parts
//   ACA  ActorCompositeAnimationData   a part that shows another sequence for each action and direction
//   AA   ActorAnimationData            a whole actor: its parts, its heights, where it can be touched
//
// `fields` lists what is stored of a record, in the order of the files; reading, writing and comparing follow it
// (AnimationDataUtil). `derive` works out the other members, and is due again whenever a stored one was changed.
#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace varn {

// What kind of record a part of an actor plays, or an item of a composite names.
namespace AnimationKind {
enum : int32_t { FA = 1, ASA = 2, ACA = 3 };
}

namespace PointType {
enum : int32_t {
    fire1 = 1,
    fire2 = 2,
    p_front = 101,
    p_back = 102,
    s_front = 111,
    s_back = 112,
    bind_point = 1000,
    child_act_point = 2000
};
}

// The channels that a composite follows. A weapon's "part" does not send its channel back to idle when it has finished.
namespace PartFlag {
enum : int32_t { body = 1, w1 = 2, w2 = 4, w1_part = 8, w2_part = 16 };
}

struct FrameAnimationData {
    std::string id;
    int32_t frames = 1;
    float delay = 0.04f; // seconds for each frame
    float anchorX = 0.5f;
    float anchorY = 0.5f;
    int32_t reverse = 0;
    float scale = 1;
    int32_t preblank = 0; // blank frames before the first picture
    std::string image;    // a format for the frame's number

    std::string imageFile;

    static void fields(auto&& visit, auto& r)
    {
        visit(r.id, r.frames, r.delay, r.anchorX, r.anchorY, r.reverse, r.scale, r.preblank, r.image);
    }
    void derive() { imageFile = image + ".png"; }
};

// Relative to the position of the node that shows the record.
struct BindPointData {
    int32_t type = 0;
    float x = 0;
    float y = 0;

    static void fields(auto&& visit, auto& r) { visit(r.type, r.x, r.y); }
    bool operator==(const BindPointData&) const = default;
};

struct ActorSingleAnimationData {
    std::string id;
    std::string faId;
    std::vector<BindPointData> points;

    bool hasBindPoint = false;
    BindPointData bindPoint; // the last of its type

    static void fields(auto&& visit, auto& r) { visit(r.id, r.faId, r.points); }
    void derive();
};

struct ActorCompositeAnimationItemData {
    int32_t action = 0;
    int32_t direction = 0; // a DirectionMode
    int32_t aniType = 0;   // AnimationKind::FA or ASA
    std::string format;    // of that record's id, for the direction value

    static void fields(auto&& visit, auto& r) { visit(r.action, r.direction, r.aniType, r.format); }
};

struct ActorCompositeAnimationData {
    std::string id;
    int32_t flags = 0; // PartFlag bits
    std::vector<ActorCompositeAnimationItemData> items;

    std::map<int32_t, ActorCompositeAnimationItemData> itemsByAction; // of two for one action, the later

    static void fields(auto&& visit, auto& r) { visit(r.id, r.flags, r.items); }
    void derive();
};

struct ActorAnimationItemData {
    int32_t index = 0; // drawing order
    int32_t type = 0;  // an AnimationKind
    float x = 0;
    float y = 0;
    std::string name;
    std::string itemId;

    static void fields(auto&& visit, auto& r) { visit(r.index, r.type, r.x, r.y, r.name, r.itemId); }
};

struct ActorAnimationData {
    std::string id;
    float weaponHeight = 0;
    float hpHeight = 0;
    std::vector<ActorAnimationItemData> items;
    std::vector<engine::Vec2> hotSpot; // a polygon from three points on

    static void fields(auto&& visit, auto& r) { visit(r.id, r.weaponHeight, r.hpHeight, r.items, r.hotSpot); }
};

} // namespace varn
