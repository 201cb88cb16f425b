/*
 * Computes where a shot is from its elapsed time alone. The height of the hit is fixed once, in
 * init; calculate then turns the time into a share of the flight, from 0 to 1, and feeds it to the
 * curve's formula. Nothing adds up between calls, so a new target counts from the next one.
 */
#include "game/battleview/effect/BulletTrack.h"

#include "game/core/base/CalculateUtil.h"

#include <algorithm>

namespace varn {

using engine::Vec2;

void BulletTrackCalculator::init(int32_t trackId, const SBulletTrackData& track)
{
    m_trackId = trackId;
    m_track = track;
    if (trackId == BulletTrack::Level || trackId == BulletTrack::Homing) {
        // The muzzle's height, clamped to the body: with a body from 10 to 50, a muzzle at 70 hits
        // at 50 and one at 5 hits at 10.
        m_endHeight = track.startHeight > track.highHeight ? track.highHeight : std::max(track.startHeight, track.lowHeight);
        return;
    }
    // Leaves out the outer quarters: a body from 0 to 40 is hit between 10 and 30.
    const float quarter = (track.highHeight - track.lowHeight) / 4;
    m_endHeight = CalculateUtil::Random(track.lowHeight + quarter, track.highHeight - quarter);
}

BulletTrackCalculator::Place BulletTrackCalculator::calculate(float elapsed) const
{
    constexpr float kLobSpeed = 250; // upwards, in points a second
    const float time = std::max(m_track.time, 0.0f);
    const float part = time > 0 ? std::min(elapsed / time, 1.0f) : 1;
    // The slope falls from 1.5 to 0.5, and the end is still exactly 1.
    const float braked = (1.5f - 0.5f * part) * part;
    const float climb = m_endHeight - m_track.startHeight;

    const auto towards = [&](float height, float way) { return m_track.start + (m_track.target + Vec2(0, height) - m_track.start) * way; };
    // So far along the line at the muzzle's height, and so much above that line.
    const auto above = [&](float way, float lift) {
        return Place{towards(m_track.startHeight, way) + Vec2(0, lift), m_track.startHeight + lift};
    };
    switch (m_trackId) {
    case BulletTrack::Level:
    case BulletTrack::Homing: return {towards(m_endHeight, braked), m_track.startHeight};
    case BulletTrack::Dive: return above(part, climb * part * part * part * part);
    // The arc is highest halfway: a flight of 2 seconds rises 250 * 2 / 4 = 125 points there, plus
    // a quarter of the climb.
    case BulletTrack::Lob: return above(part, kLobSpeed * time * part * (1 - part) + climb * part * part);
    case BulletTrack::Standing:
    case BulletTrack::Standing2: return {m_track.start, m_track.startHeight};
    case BulletTrack::Braking: return above(braked, climb * part);
    default: return above(part, climb * part);
    }
}

} // namespace varn
