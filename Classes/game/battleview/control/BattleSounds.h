// The sounds of skills, units and buildings in a battle: for each occasion a list of names, of which one is played.
// The lists are cut out of the tables when they are first asked for; without a row they are empty.
#pragma once

#include <map>
#include <string>
#include <tuple>
#include <vector>

namespace varn {

using SoundNames = std::vector<std::string>;

struct BattleSkillAudio {
    SoundNames select, aggregation, audio1, audio2, audio3, audio4, audio5;
};

struct BattleUnitAudio {
    SoundNames weapon1Fire, weapon2Fire, death, hit;
    SoundNames crash;            // units only
    SoundNames open, activation; // buildings only
};

// One of the names by chance; empty when there is none.
std::string anySound(const SoundNames& names);

class BattleSounds {
public:
    const BattleSkillAudio& getSkillAudio(int sn);
    // A building by its two building types, a unit by its category and type.
    const BattleUnitAudio& getFUAudio(bool isBuilding, int a, int b);
    std::string getGroupSelectAudio();
    std::string getGroupMassAudio();

private:
    std::map<int, BattleSkillAudio> m_skills;
    std::map<std::tuple<bool, int, int>, BattleUnitAudio> m_units;
};

} // namespace varn
