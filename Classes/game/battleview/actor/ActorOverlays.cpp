/*
 * Shows what hangs on or follows an actor besides its body: the hit point bar, loss numbers, buff
 * icons, status signs, a flame and a debug marker. Signs have one slot each in m_signs, filled by
 * show and emptied by drop, so a sign is never doubled. processTimers ends the timed ones, and
 * follow moves what does not move with the actor by itself. m_visible is remembered, so that signs
 * created later obey it too.
 */
#include "game/battleview/actor/ActorOverlays.h"

#include "engine/base/Format.h"
#include "engine/layout/Layout.h"
#include "engine/node/Particles.h"
#include "game/animation/ActorAnimation.h"
#include "game/animation/FAnimation.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/actor/BattleHitPointBar.h"
#include "game/battleview/actor/BattleHurtLabel.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/core/node/DisplayUtil.h"

#include <algorithm>

namespace varn {

using engine::Node;

namespace {

constexpr float kHpBarSeconds = 3;
constexpr int kHpBarZ = 10000, kFlameZ = 1000;

// Null if the layout gives no node. A timeline without length is not played.
Node* addLooping(const char* layout, Node& parent)
{
    Node* node = DisplayUtil::CsbnodeByName(layout);
    if (!node) return nullptr;
    parent.addChild(node);
    if (engine::Timeline* timeline = engine::LayoutLoader::runningTimeline(node); timeline && timeline->duration() > 0)
        timeline->play(0, true);
    return node;
}

} // namespace

ActorOverlays::ActorOverlays(FightActor& actor) : m_actor(actor) {}
ActorOverlays::~ActorOverlays() = default;

Node* ActorOverlays::show(Sign sign, const char* layout, Node* parent)
{
    // Null therefore also means that the sign is already there. Callers do their set-up only on a
    // fresh node; updateBuffList, which needs the old one too, reads the slot instead.
    if (m_signs[sign] || !parent || m_actor.isDead()) return nullptr;
    Node* node = m_signs[sign] = addLooping(layout, *parent);
    if (node) node->setVisible(m_visible);
    return node;
}

void ActorOverlays::drop(Sign sign)
{
    // The slot is emptied first, so the sign can be shown again afterwards.
    if (Node* node = std::exchange(m_signs[sign], nullptr)) node->removeFromParent();
}

void ActorOverlays::processTimers(float dt)
{
    // The first test makes the end happen once: with 0.05 left and a dt of 0.1 the timer falls to
    // -0.05 and the bar is updated, and the next tick skips it.
    if (m_hpBarTimer > 0 && (m_hpBarTimer -= dt) <= 0) updateHpBarVisible();
    if (m_burnTimer > 0 && (m_burnTimer -= dt) <= 0) drop(Burn);
}

void ActorOverlays::follow()
{
    if (m_pHpBar) m_pHpBar->setPositionY(m_actor.getHPBarHeight());
    // These two hang in the ground layer, not on the actor, so its position must be copied to
    // them.
    for (const Sign sign : {Cure, Mobilize})
        if (Node* node = m_signs[sign]) node->setPosition(m_actor.position());
}

void ActorOverlays::setVisible(bool visible)
{
    m_visible = visible;
    updateHpBarVisible();
    for (Node* node : m_signs)
        if (node) node->setVisible(visible);
}

void ActorOverlays::removeAllEffect()
{
    setHurtLabelEnable(false);
    // Called besides the loop below because it also resets the body's look, which dropping the
    // sign would not do.
    removeImmoblizeEffect();
    removeFlameEffect();
    for (size_t sign = 0; sign < SignCount; ++sign) drop(static_cast<Sign>(sign));
    // Hides the bar, which is kept, and leaves m_visible false for whatever might be shown later.
    setVisible(false);
}

// Nodes in the ground layer are not children of the actor and would stay behind when it leaves the
// ground.
void ActorOverlays::removeFromGround()
{
    drop(Cure);
    drop(Mobilize);
}

// ---- Hit points

void ActorOverlays::createBloodBar()
{
    if (m_pHpBar) return;
    m_actor.addChild(m_pHpBar = BattleHitPointBar::create(m_hpBarKind), kHpBarZ);
    follow();
}

void ActorOverlays::updateHpBarVisible()
{
    if (m_pHpBar) m_pHpBar->setVisible(m_visible && (m_hpBarForced || m_hpBarTimer > 0));
}

void ActorOverlays::forceHpBar()
{
    m_hpBarForced = true;
    createBloodBar();
}

void ActorOverlays::showHpChange(int32_t previousHp, bool isOwn)
{
    const int32_t hp = m_actor.getHp();
    if (!m_bNoHpBar) {
        // Must precede setPercent, since the bar is not made until it is first needed.
        createBloodBar();
        m_hpBarTimer = kHpBarSeconds;
        updateHpBarVisible();
        m_pHpBar->setPercent(static_cast<int>(m_actor.getHpPercent()));
    }
    // Of 100 points, a rise from 80 to 90 lights the glow unless isOwn is set, and reaching 100
    // puts it out.
    if (hp == m_actor.getMaxHp()) drop(HpPlus);
    else if (!isOwn && hp > previousHp) addHpPlusEfect();
    // Widened before subtracting, so that the difference cannot overflow 32 bits.
    if (hp < previousHp) popLoss(int64_t{previousHp} - hp);
}

void ActorOverlays::addHpPlusEfect()
{
    Node* glow = show(HpPlus, "csd/battle/fight_health_plus.csb", &m_actor);
    // While the glow is on, further healing leaves its particles running instead of restarting
    // them.
    if (!glow) return;
    glow->setPositionY(m_actor.getHeight());
    if (auto* particles = dynamic_cast<engine::ParticleSystem*>(glow->childByName("Particle_1"))) particles->restart();
}

void ActorOverlays::setHurtLabelEnable(bool enabled)
{
    constexpr int kLabels = 6;
    if (enabled) {
        for (int i = 0; i < kLabels; ++i) m_actor.addChild(m_hurtLabels.emplace_back(BattleHurtLabel::create()));
        return;
    }
    for (BattleHurtLabel* label : std::exchange(m_hurtLabels, {})) label->removeFromParent();
}

void ActorOverlays::popLoss(int64_t loss)
{
    // Each loss takes an idle label. If all are busy, or labels are not enabled, the number is not
    // shown.
    const auto idle = std::ranges::find_if(m_hurtLabels, [](const BattleHurtLabel* label) { return !label->isBusy(); });
    if (idle != m_hurtLabels.end()) (*idle)->popValue(1, 100, loss);
}

// ---- Buffs

void ActorOverlays::setBuffOffset(const engine::Vec2& offset)
{
    // Until an offset is set, updateBuffList creates no icons.
    m_hasBuffs = true;
    m_buffOffset = offset;
}

void ActorOverlays::updateBuffList(const std::vector<std::string>& images)
{
    constexpr size_t kSlots = 4;
    // Only a list with images creates the root. An empty list later keeps it and hides its slots.
    if (m_hasBuffs && !images.empty()) show(Buffs, "csd/battle/battle_hero_buff_root.csb", &m_actor);
    Node* root = m_signs[Buffs];
    if (!root) return;
    root->setPosition(m_buffOffset);
    // Two images fill slots 0 and 1 and hide 2 and 3; images beyond the fourth are ignored.
    for (size_t i = 0; i < kSlots; ++i) {
        const std::string slot = engine::format("img_buf_%d", i);
        DisplayUtil::SetNodeVisible(root, slot, i < images.size());
        if (i < images.size()) DisplayUtil::SetImg(root, slot, images[i]);
    }
}

// ---- Signs

void ActorOverlays::addSkillCureEffect(Node* groundLayer)
{
    // Placed at once, without waiting for the next call of follow.
    if (show(Cure, "csd/battle/fight_health_ground.csb", groundLayer)) follow();
}

void ActorOverlays::addSkillMobilizeEffect(Node* groundLayer)
{
    Node* ring = show(Mobilize, "csd/battle/fight_speed_ground.csb", groundLayer);
    if (!ring) return;
    ring->setScale(m_actor.effects().getEffectScale());
    follow();
}

void ActorOverlays::addAirMobilizeEffect(float height)
{
    if (Node* streaks = show(AirMobilize, "csd/battle/fight_speed_cast_v6.csb", &m_actor)) streaks->setPositionY(height);
}

void ActorOverlays::removeSkillMobilizeEffect()
{
    drop(Mobilize);
    drop(AirMobilize);
}

void ActorOverlays::showImmoblizeEffect()
{
    const bool big = m_actor.getType() == UnitType::Building;
    Node* sparks = show(Stun, big ? "csd/battle/fight_stun_big.csb" : "csd/battle/fight_stun.csb", &m_actor);
    if (!sparks) return;
    sparks->setPositionY(m_actor.getHeight());
    // Reached only with fresh sparks, so a repeated stun does not restart the pulse.
    m_actor.look().pulse(BodyLook::Stun, 155, 0.4f);
}

void ActorOverlays::removeImmoblizeEffect()
{
    drop(Stun);
    m_actor.look().set(BodyLook::Stun, 255);
}

void ActorOverlays::burn(float seconds)
{
    // A new burn replaces the time left and does not add to it: 2 seconds given with 3 left leaves
    // 2. Zero or less puts the fire out.
    m_burnTimer = seconds;
    if (seconds > 0) show(Burn, "csd/battle/fight_burn.csb", &m_actor);
    else drop(Burn);
}

void ActorOverlays::showFlameEffect(const std::string& frames)
{
    // A flame already burning keeps its frames; other ones need removeFlameEffect first.
    if (!m_flame) m_flame = BattleEffects::playLoop(frames, m_actor.getAnimation(), {}, kFlameZ);
}

void ActorOverlays::removeFlameEffect()
{
    if (Node* flame = std::exchange(m_flame, nullptr)) flame->removeFromParent();
}

void ActorOverlays::playDebugOn()
{
    // Not a sign, so a dead actor can be marked too. playDebugOff only hides the marker, and it is
    // used again here.
    if (!m_debugMarker) m_debugMarker = addLooping("csd/battle/fight_aim.csb", m_actor);
    if (m_debugMarker) m_debugMarker->setVisible(true);
}

void ActorOverlays::playDebugOff()
{
    if (m_debugMarker) m_debugMarker->setVisible(false);
}

} // namespace varn
