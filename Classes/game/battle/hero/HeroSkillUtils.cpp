/*
 * Turns the configuration rows of heroes into what the skill system works with: a hero's skills, a
 * skill's pairs of target and buff, and a buff's effect as a factor. The look-ups chain by number,
 * from hero and star to skills, from a skill to its buffs, from a buff to its data. kMajorTypes
 * decides which property a buff touches and in which direction. Nothing is kept between calls, and
 * a missing row gives an empty, null or neutral answer.
 */
#include "game/battle/hero/HeroSkillUtils.h"

#include "game/battle/trigger/TriggerTypes.h"
#include "game/config/ConfGeneralCliqueEffect.h"
#include "game/config/ConfHeroSkill.h"
#include "game/config/ConfHeroSkillIdx.h"
#include "game/config/ConfHeroUnitStar.h"
#include "game/config/ConfSkillBuff.h"
#include "game/config/ConstantsModel.h"

namespace varn {

namespace {

// What each major type of buff changes, and whether its value is added to the whole or taken from it.
struct MajorType {
    int32_t typeMajor;
    BuffPerType kind;
    int32_t sign;
};
// clang-format off
constexpr MajorType kMajorTypes[] = {
    // for the better                          for the worse
    {101, BuffPerType::Damage,         +1},    {111, BuffPerType::Damage,      -1},
    {102, BuffPerType::DamageTaken,    -1},    {112, BuffPerType::DamageTaken, +1},
    {103, BuffPerType::Hp,             +1},    {113, BuffPerType::Hp,          -1},
    {104, BuffPerType::MaxHp,          +1},    {114, BuffPerType::MaxHp,       -1},
    {105, BuffPerType::MoveSpeed,      +1},    {115, BuffPerType::MoveSpeed,   -1},
    {106, BuffPerType::AttackSpeed,    -1},    {116, BuffPerType::AttackSpeed, +1},
    {107, BuffPerType::AddTriggers,     0},    {108, BuffPerType::RemoveTriggers, 0},
};
// clang-format on

MajorType majorType(int32_t typeMajor)
{
    for (const MajorType& major : kMajorTypes)
        if (major.typeMajor == typeMajor) return major;
    // An unknown major type keeps its number but gets sign 0, so that GetSkillBuffData leaves the
    // factor at the whole.
    return {typeMajor, BuffPerType::None, 0};
}

} // namespace

int32_t HeroSkillUtils::GetBuffMajorType(int32_t buffId)
{
    const ConfSkillBuff* row = rowOf<ConfSkillBuff>(buffId);
    return row ? row->typeMajor.getVal() : 0;
}

BuffPerType HeroSkillUtils::GetBuffPerType(int32_t buffId) { return majorType(GetBuffMajorType(buffId)).kind; }

const ConfHeroUnitStar* HeroSkillUtils::getConfHeroUnitStar(int32_t heroSn, int32_t star)
{
    // The row's key is put together from hero and star: with a base of 1000, hero 12 at star 3 is
    // row 12003. The base is a double so that the product cannot overflow an int. If no row has
    // that key, the columns are searched instead.
    const double base = ConstantsModel::Instance()->getConstantInt("HERO_UNIT_ID_STAR_BASE", 1000);
    if (const ConfHeroUnitStar* row = rowOf<ConfHeroUnitStar>(truncated(heroSn * base + star))) return row;
    return firstRow<ConfHeroUnitStar>([&](const ConfHeroUnitStar& row) { return row.heroSn == heroSn && row.heroStar == star; });
}

std::vector<int32_t> HeroSkillUtils::getSkills(int32_t heroSn, int32_t star)
{
    const auto* row = firstRow<ConfHeroSkillIdx>([&](const ConfHeroSkillIdx& each) { return each.heroid == heroSn && each.star == star; });
    if (!row) return {};
    std::vector<int32_t> skills = {row->skill1, row->skill2, row->skill3};
    std::erase_if(skills, [](int32_t sn) { return sn <= 0; });
    return skills;
}

const ConfGeneralCliqueEffect* HeroSkillUtils::getCliqueEffect(int32_t clique, int32_t generals)
{
    // Both bounds are inclusive, and where ranges overlap the first row wins.
    return firstRow<ConfGeneralCliqueEffect>([&](const ConfGeneralCliqueEffect& row) {
        return row.type == clique && row.minlevel <= generals && row.maxlevel >= generals;
    });
}

HeroSkillUtils::BuffList HeroSkillUtils::GetBuffList(int32_t skillSn)
{
    const ConfHeroSkill* row = rowOf<ConfHeroSkill>(skillSn);
    if (!row) return {};
    BuffList buffs = {
        {row->targetId1, row->buffId1}, {row->targetId2, row->buffId2}, {row->targetId3, row->buffId3}, {row->targetId4, row->buffId4}};
    // A slot counts only if both its target and its buff are set; the others keep their order.
    std::erase_if(buffs, [](const auto& pair) { return pair.first <= 0 || pair.second <= 0; });
    return buffs;
}

bool HeroSkillUtils::GetSkillBuffData(int32_t buffId, SkillBuffData& data, int32_t skillSn)
{
    // Filled before the row is looked up, so that a missing row leaves the two ids and a neutral
    // value. The answer is then false, just as for a row whose enableCalc is off.
    data = {};
    data.skillSn = skillSn;
    data.buffId = buffId;
    const ConfSkillBuff* row = rowOf<ConfSkillBuff>(buffId);
    if (!row) return false;

    const MajorType major = majorType(row->typeMajor);
    data.typeMajor = major.typeMajor;
    data.type = ConstantsModel::Instance()->getConstantBool("USE_NEW_HERO_SKILL_BUFF_TYPE", false) ? row->typeSub : row->type;
    // A row value of 2500 gives 12500 for a damage buff and 7500 for one that lowers the damage
    // taken. Trigger buffs have sign 0, stay at the whole and carry their list in values.
    data.value = truncated(kWhole + static_cast<double>(major.sign) * row->value.getVal());
    if (major.kind == BuffPerType::AddTriggers || major.kind == BuffPerType::RemoveTriggers) data.values = row->values;
    return row->enableCalc;
}

} // namespace varn
