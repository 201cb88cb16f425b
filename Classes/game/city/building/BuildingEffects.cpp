// The little shows of a building.
#include "engine/node/Actions.h"
#include "game/animation/ActorKinds.h"
#include "game/animation/FAnimation.h"
#include "game/city/building/BuildingDisplays.h"
#include "game/city/building/BuildingUnit.h"
#include "game/city/scene/BaseCity.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/node/CSBAnimation.h"

namespace varn {

namespace {

constexpr float kDropHeight = 50, kFirstScale = 0.1f;
constexpr float kGrowSeconds = 0.3f, kDropSeconds = 0.25f;
constexpr float kDustCells = 3; // the footprint that the dust is drawn for

// By "buildingType2", from 1.
constexpr const char* kStatueEffects[] = {
    "csd/effect/effect_statue_1.csb",
    "csd/effect/effect_statue_1.csb",
    "csd/effect/effect_statue_3.csb",
    "csd/effect/effect_statue_4.csb",
};

} // namespace

void BuildingUnit::hide()
{
    stopAllActions();
    setVisible(false);
    BuildingDisplays::show(displays().root, false);
}

void BuildingUnit::show(std::function<void()> callback, int64_t seconds, bool animate)
{
    stopAllActions();
    setVisible(true);
    BuildingDisplays::show(displays().root, true);
    setScale(animate ? kFirstScale : 1);
    setPosition(m_mapPosition + Vec2(0, animate ? kDropHeight : 0));
    if (!animate) {
        if (callback) callback();
        return;
    }
    using namespace engine::actions;
    std::vector<engine::Action*> steps = {
        eased(scaleTo(kGrowSeconds, 1), engine::Ease::BounceOut), eased(moveTo(kDropSeconds, m_mapPosition), engine::Ease::BounceOut)};
    if (seconds != 0) {
        showCountDown(int64_t{saturated(seconds)} * 1000, CountdownType::Appearing, BuildingStatus::Working);
        steps.push_back(delay(static_cast<float>(seconds)));
        steps.push_back(call([this] { clearCountdown(CountdownType::Appearing); }));
    }
    steps.push_back(call([this, callback = std::move(callback)] {
        AudioManager::playBuildingLaySuccess();
        showDustEffect();
        if (callback) callback();
    }));
    runAction(sequence(std::move(steps)));
}

void BuildingUnit::showDustEffect()
{
    if (!m_city || type() == BuildingType::WallGroup) return;
    BuildingDisplays::remove(displays().dust);
    FAnimation* dust = FAnimation::create();
    displays().dust = dust;
    dust->setAutoRemove(true);
    dust->play("dust", 1);
    dust->setAAScale(static_cast<float>(std::max(m_conf.width, m_conf.height)) / kDustCells);
    dust->setPosition(position());
    m_city->getMapLayer(MapLayer::Units)->addChild(dust, localZ() - 1);
}

void BuildingUnit::showStatueEffect()
{
    const auto kind = static_cast<size_t>(m_conf.buildingType2) - 1;
    if (!m_city || kind >= std::size(kStatueEffects)) return;
    BuildingDisplays::Sign& effect = displays().statueEffect;
    BuildingDisplays::remove(effect);
    effect = CSBAnimationUtil::playAniOnce(kStatueEffects[kind], m_city->getMapLayer(MapLayer::Units), position(), true, 1);
    if (effect) effect->setLocalZ(localZ() + 1);
}

bool BuildingUnit::trainFor(int homes, int32_t actorSn)
{
    if (m_homesTrained == homes) return false;
    for (; m_homesTrained < homes; ++m_homesTrained) trainning(true, actorSn);
    for (; m_homesTrained > homes; --m_homesTrained) trainning(false, 0);
    return true;
}

void BuildingUnit::trainning(bool start, int32_t actorSn)
{
    if (!start && m_trainingCount == 0) return;
    m_trainingCount += start ? 1 : -1;
    if (!m_actor) return;
    if (start) buildingActor()->playProjection(std::to_string(actorSn) + "_qx");
    else if (m_trainingCount == 0) buildingActor()->stopProjection();
}

} // namespace varn
