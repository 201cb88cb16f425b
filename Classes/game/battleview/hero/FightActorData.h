// The buffs of heroes that are on one unit, or on one troop, and the icons that show them.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace varn {

class FightActorData {
public:
    void enableSkill(int64_t heroId, int32_t skillId, int32_t buffId);
    void disableSkill(int64_t heroId, int32_t skillId, int32_t buffId);
    // Only buffs that last have an icon. By hero, by skill, and in the order in which they came.
    std::vector<std::string> getBuffIconIdList(size_t most) const;
    // Whether a's icons come before b's: unknown heroes first, then by priority, then the larger id.
    static bool sort2Hero(int64_t a, int64_t b);

private:
    std::map<int64_t, std::map<int32_t, std::vector<int32_t>>> m_buffs; // by hero and skill
};

using TroopHeroData = FightActorData;

} // namespace varn
