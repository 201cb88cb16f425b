/*
 * Hangs animated layouts on one of two map layers and keeps them with their actor until their time
 * runs out. playAni wraps the layout in a holder node and records it with the actor's id; process
 * then moves the holders, counts their time down and drops those that are over. The actor is
 * looked up by id at each step, so it may vanish while its animation still plays.
 */
#include "game/battleview/screen/BattleAniPlayer.h"

#include "game/battleview/actor/ActorManager.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/battleview/screen/BattleLayouts.h"
#include "game/battleview/screen/MapSpot.h"
#include "game/core/node/DisplayUtil.h"

namespace varn {

namespace {

engine::Vec2 placeOf(const FightActor& actor) { return actor.position() + engine::Vec2(0, actor.getHeight()); }

} // namespace

bool BattleAniPlayer::playAni(FightActor* actor, const ConfResCsb* row)
{
    if (!actor || !row || row->type != ResCsbType::InMap || row->duration <= 0) return false;
    const bool onTheGround = row->location == ResCsbLocation::Bottom;
    engine::Node& layer = onTheGround ? *m_groundLayer : *m_topLayer;
    engine::Node* layout = BattleEffects::hasRoom(&layer) ? DisplayUtil::CsbnodeByName(effectLayout(row->aniName)) : nullptr;
    if (!layout) return false;
    const engine::Node* anchor = onTheGround ? actor->effects().getEffectBottomNode() : actor->effects().getEffectTopNode();
    // The anchor sets the layout's place and scale within the holder, so follow can move the
    // holder without losing them.
    if (anchor && !row->isDisableScale) {
        layout->setScale(anchor->scaleX(), anchor->scaleY());
        layout->setPosition(anchor->position());
    }
    engine::Node* holder = engine::Node::create();
    holder->addChild(layout);
    holder->setPosition(placeOf(*actor));
    layer.addChild(holder);
    DisplayUtil::PlayNodeAnimationByName(layout, "animation", row->isLoop != 0);
    // The duration is divided by 1000 to match dt: 1500 becomes 1.5 seconds.
    m_animations.push_back({actor->getId(), actor->getGridPos(), row->duration / 1000.0, row->playAfterDeath, holder});
    return true;
}

void BattleAniPlayer::process(float dt)
{
    // Finished entries only lose their holder here, as erasing them would upset the running loop.
    for (BattleAniData& animation : m_animations)
        if (!follow(animation, dt)) std::exchange(animation.holder, nullptr)->removeFromParent();
    std::erase_if(m_animations, [](const BattleAniData& animation) { return !animation.holder; });
}

bool BattleAniPlayer::follow(BattleAniData& animation, float dt)
{
    const FightActor* actor = ActorManager::Instance()->getActor(animation.actorId);
    const bool lives = actor && !actor->isDead();
    if (lives) animation.lastGridPos = actor->getGridPos();
    // Without a living actor the animation stays at the centre of the last cell where it was seen
    // alive.
    animation.holder->setPosition(lives ? placeOf(*actor) : cellCentreOf(animation.lastGridPos));
    animation.remaining -= dt;
    return animation.remaining > 0 && (lives || animation.playsAfterDeath);
}

} // namespace varn
