/*
 * Chooses the show for a skill and drives it through its life. The factory finds the skill's row
 * and picks a maker from kShows by type and by whether the battle is a replay. start places the
 * show, adds it to the actor layer and calls begin; after that each process adds to m_total and
 * calls step until m_finished is set. Derived shows fill in begin and step, and share the point,
 * the layers and the clock kept here.
 */
#include "game/battleview/effect/BattleSkillShow.h"

#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/actor/ScreenShakeAction.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/effect/AimedSkillShows.h"
#include "game/battleview/effect/AreaSkillShows.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/battleview/effect/BombSkillShows.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfSkillEffect.h"
#include "game/core/audio/AudioManager.h"

namespace varn {

namespace {

// Gives all shows one signature, so that the table can hold their makers as plain function
// pointers.
template <class Show>
BattleSkillShow* make(const std::string& id, const ConfSkill& skill, engine::Node* hudHolder)
{
    return engine::make<Show>(id, skill, hudHolder);
}

// The two makers differ only for AirBomb and Particle; the other types look the same live and in a
// replay.
struct ShowKind {
    int32_t skillType;
    decltype(&make<BattleBombSkillShow>) live, replayed;
};
// clang-format off
constexpr ShowKind kShows[] = {
    // type               live                           in a replay
    {SkillType::Bomb,     make<BattleBombSkillShow>,     make<BattleBombSkillShow>},
    {SkillType::Mass,     make<BattleMassSkillShow>,     make<BattleMassSkillShow>},
    {SkillType::AirBomb,  make<BattleAirBombSkillShow>,  make<BattleAirBombSkillReplayShow>},
    {SkillType::Emp,      make<BattleEMPSkillShow>,      make<BattleEMPSkillShow>},
    {SkillType::Particle, make<BattleParticleSkillShow>, make<BattleParticleSkillReplayShow>},
    {SkillType::Nuke,     make<BattleNukeSkillShow>,     make<BattleNukeSkillShow>},
    {SkillType::Common,   make<BattleCommonSkillShow>,   make<BattleCommonSkillShow>},
};
// clang-format on

void playAny(int32_t skillType, SoundNames BattleSkillAudio::* list)
{
    AudioManager::playSound(anySound(BattleManager::Instance()->getSkillAudio(skillType).*list), false);
}

} // namespace

bool BattleSkillShow::init(const std::string& id, const ConfSkill& skill, Node* hudHolder)
{
    m_id = id;
    // Only the address is kept, so the row has to outlive the show.
    m_skill = &skill;
    m_hudHolder = hudHolder;
    return true;
}

void BattleSkillShow::start(Node* actorLayer, Node* topLayer, Node* groundLayer, const Operations& operations)
{
    m_topLayer = topLayer;
    m_groundLayer = groundLayer;
    // Without an operation or one of the layers the show counts as finished at once: it gets no
    // parent and begin is not called. That is why begin may use the layers and the first or last
    // operation without a test.
    m_finished = operations.empty() || !actorLayer || !topLayer || !groundLayer;
    if (m_finished) return;
    moveTo(operations.front());
    actorLayer->addChild(this);
    begin(operations);
}

void BattleSkillShow::process(float dt)
{
    if (m_finished) return;
    // Comes before step, so that a step compares its times with a clock that already includes this
    // tick.
    m_total += dt;
    step(dt);
}

void BattleSkillShow::moveTo(const BattleSkillOperationInfo& operation)
{
    constexpr float kAboveUnits = 150;
    m_point = BattleEffects::mapPointOf({operation.x, operation.y});
    setPosition(m_point);
    // Lifts the show over units near it: at y 300 it gets the depth of something on the ground at
    // y 150.
    setLocalZ(BattleEffects::depthAt(m_point.y, kAboveUnits));
}

const ConfSkillEffect* BattleSkillShow::firstEffect() const { return rowOf<ConfSkillEffect>(m_skill->skillEffect1); }
void BattleSkillShow::playSound(SoundNames BattleSkillAudio::* list) const { playAny(m_skill->skillType, list); }

void BattleSkillShow::shake(float amplitude)
{
    const ScreenShakeInfo info{amplitude, amplitude, 0, 0.25f};
    ResponderManager::dispatch(Event::ScreenShakes, &info);
}

BattleSkillShow* BattleSkillShowFactory::getSkillShow(EBattleType kind, const std::string& id, int32_t skillSn, engine::Node* hudHolder)
{
    const auto* skill = rowOf<ConfSkill>(skillSn);
    if (!skill) return nullptr;
    // These show on the units that they reach.
    if (skill->skillType == SkillType::Cure || skill->skillType == SkillType::Mobilize)
        playAny(skill->skillType, &BattleSkillAudio::audio1);
    // Cure and Mobilize are not in the table, so they end with null after their sound, as does a
    // type that is not listed.
    for (const ShowKind& show : kShows)
        if (show.skillType == skill->skillType) return (kind == EBattleType::Replay ? show.replayed : show.live)(id, *skill, hudHolder);
    return nullptr;
}

} // namespace varn
