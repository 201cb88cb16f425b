// How the rows of hero skills and their buffs are read.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

namespace varn {

class ConfGeneralCliqueEffect;
class ConfHeroUnitStar;

// What a buff changes.
enum class BuffPerType : int32_t {
    None = 0,
    Damage = 11,
    DamageTaken = 12,
    Hp = 13,
    MaxHp = 14,
    MoveSpeed = 15,
    AttackSpeed = 16, // the time between shots
    AddTriggers = 17,
    RemoveTriggers = 18,
};

// What a unit reports to the skills that watch it.
enum class TriggerType : int32_t { Enter = 1001, Attack = 2001, Hurt = 3001, Kill = 4001, Die = 5001 };

enum class SkillTargetType : int32_t { None = 0, OwnSide = 101, OtherSide = 102, Led = 201 };
enum class EnableSideType : int32_t { Any = 0, Attacker = 1, Defender = 2 };

struct SkillBuffData {
    int32_t skillSn = 0;
    int32_t buffId = 0;
    int32_t typeMajor = 0;
    int32_t type = 0;      // of the buffs of one type on a unit only the highest counts
    int32_t value = 10000; // ten-thousandths
    std::vector<int32_t> values;
};

class HeroSkillUtils {
public:
    using BuffList = std::vector<std::pair<int32_t, int32_t>>; // target sn and buff id

    // 0 without a row.
    static int32_t GetBuffMajorType(int32_t buffId);
    static BuffPerType GetBuffPerType(int32_t buffId);
    static const ConfHeroUnitStar* getConfHeroUnitStar(int32_t heroSn, int32_t star);
    // Up to three skill sns.
    static std::vector<int32_t> getSkills(int32_t heroSn, int32_t star);
    // The hero that so many generals of a clique bring along, or null.
    static const ConfGeneralCliqueEffect* getCliqueEffect(int32_t clique, int32_t generals);
    static BuffList GetBuffList(int32_t skillSn);
    // Answers the row's "enableCalc": the buff counts only once its skill has been cast.
    static bool GetSkillBuffData(int32_t buffId, SkillBuffData& data, int32_t skillSn);
};

} // namespace varn
