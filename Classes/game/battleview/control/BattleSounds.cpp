/*
 * Turns the comma-separated sound columns of the config tables into lists of names and picks from
 * them by chance. BattleSounds looks a row up on the first request and keeps the result in a map;
 * later requests get the same entry without touching the tables.
 */
#include "game/battleview/control/BattleSounds.h"

#include "game/config/ConfActorAudio.h"
#include "game/config/ConfBuildingAudio.h"
#include "game/config/ConfSkillAudio.h"
#include "game/config/TemplateDataUtil.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/base/StringUtil.h"

namespace varn {

namespace {

// The row of ConfSkillAudio that holds the sounds of group orders.
constexpr int kGroupSounds = 999;

SoundNames names(const std::string& list) { return StringUtil::Split(list, ","); }

// A template because actor and building rows are separate types that share these column names.
template <class Row>
BattleUnitAudio weaponsAndWounds(const Row& row)
{
    BattleUnitAudio audio;
    audio.weapon1Fire = names(row.w1FireAudio);
    audio.weapon2Fire = names(row.w2FireAudio);
    audio.death = names(row.deathAudio);
    audio.hit = names(row.hitAudio);
    return audio;
}

BattleUnitAudio soundsOf(const ConfActorAudio* row)
{
    if (!row) return {};
    BattleUnitAudio audio = weaponsAndWounds(*row);
    audio.crash = names(row->crashAudio);
    return audio;
}

BattleUnitAudio soundsOf(const ConfBuildingAudio* row)
{
    if (!row) return {};
    BattleUnitAudio audio = weaponsAndWounds(*row);
    audio.open = names(row->openAudio);
    audio.activation = names(row->activationAudio);
    return audio;
}

BattleSkillAudio soundsOf(const ConfSkillAudio* row)
{
    if (!row) return {};
    // The values follow the order of the fields in BattleSkillAudio; a field moved there must move
    // here too.
    return {names(row->selectAudio), names(row->aggregationAudio), names(row->audio1), names(row->audio2),
            names(row->audio3),      names(row->audio4),           names(row->audio5)};
}

} // namespace

std::string anySound(const SoundNames& sounds)
{
    if (sounds.size() < 2) return sounds.empty() ? std::string() : sounds.front();
    // The index must stay below the size, so RandomInt has to leave out its upper bound.
    return sounds[static_cast<size_t>(CalculateUtil::RandomInt(0, static_cast<int>(sounds.size())))];
}

const BattleSkillAudio& BattleSounds::getSkillAudio(int sn)
{
    // A missing row is remembered too, as an empty entry. References handed out stay valid, since
    // a std::map does not move its entries when it grows.
    const auto [it, isNew] = m_skills.try_emplace(sn);
    if (isNew) it->second = soundsOf(rowOf<ConfSkillAudio>(sn));
    return it->second;
}

const BattleUnitAudio& BattleSounds::getFUAudio(bool isBuilding, int a, int b)
{
    // The flag is part of the key: building 1, 2 and unit 1, 2 are different entries.
    const auto [it, isNew] = m_units.try_emplace({isBuilding, a, b});
    if (isNew)
        it->second = isBuilding ? soundsOf(TemplateDataUtil::getBuildingAudio(a, b)) : soundsOf(TemplateDataUtil::getActorAudio(a, b));
    return it->second;
}

std::string BattleSounds::getGroupSelectAudio() { return anySound(getSkillAudio(kGroupSounds).select); }
std::string BattleSounds::getGroupMassAudio() { return anySound(getSkillAudio(kGroupSounds).aggregation); }

} // namespace varn
