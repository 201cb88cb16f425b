// The eight flight curves of bullets. Each is a closed formula of the time, so a bullet is at the same place however the
// frames fell. Points are those of the map, with the height already in their y.
#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>

namespace varn {

// "trackId" of a weapon's row.
namespace BulletTrack {
enum : int32_t {
    Level = 0, // keeps its height if the target's body allows; arrives at half speed
    Dive = 1,  // stays up, and drops at the end
    Lob = 2,   // a parabola
    Straight = 3,
    Standing = 4, // two that stay at the muzzle
    Standing2 = 5,
    Braking = 6, // straight; arrives at half speed
    Homing = 7,  // level, after a target that moves
};
} // namespace BulletTrack

struct SBulletTrackData {
    float time = 0;
    float lowHeight = 0, highHeight = 0; // the target's body
    float startHeight = 0;
    engine::Vec2 target, start;
};

class BulletTrackCalculator {
public:
    struct Place {
        engine::Vec2 position;
        float height;
    };

    // Picks the height of the hit by chance. An id that names no curve flies straight.
    void init(int32_t trackId, const SBulletTrackData& track);
    // A flight without time is at its end at once.
    Place calculate(float elapsed) const;
    bool isHoming() const { return m_trackId == BulletTrack::Homing; }
    void setTarget(const engine::Vec2& target) { m_track.target = target; }

private:
    int32_t m_trackId = BulletTrack::Straight;
    SBulletTrackData m_track;
    float m_endHeight = 0;
};

} // namespace varn
