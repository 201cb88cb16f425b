/*
 * Builds the beam from looping effects: a foot, and 281 segments stacked upwards every 15.5
 * points, from 146 to 4486.
 */
#include "game/battleview/effect/ParticleWeapon.h"

#include "game/battleview/effect/BattleEffects.h"

namespace varn {

bool ParticleWeapon::init()
{
    constexpr int kSegments = 281;
    constexpr float kFoot = 146, kSegment = 15.5f;
    BattleEffects::playLoop("skill_10000701_1_0", this);
    for (int i = 0; i < kSegments; ++i) BattleEffects::playLoop("skill_10000701_0_0", this, {2, kFoot + kSegment * static_cast<float>(i)});
    return true;
}

} // namespace varn
