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
    // Only buffs that last have an icon. By hero, by skill, and in the order in which they came. Unknown heroes come first,
    // then those of the highest priority, then the larger ids.
    std::vector<std::string> getBuffIconIdList(size_t most) const;

private:
    using Skills = std::map<int32_t, std::vector<int32_t>>;

    std::map<int64_t, Skills> m_buffs; // by hero and skill
};

using TroopHeroData = FightActorData;

} // namespace varn
