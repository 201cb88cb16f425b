/*
 * Puts animated nodes on one layer and later swaps each for an animation that plays once. The show
 * methods look up a layout and a point and pass them to raise; the leave methods pass the kept
 * sign to replace. The layer holds the nodes, while the members only watch them through weak
 * pointers.
 */
#include "game/battleview/screen/RetreatSigns.h"

#include "game/battleview/actor/FightActor.h"
#include "game/battleview/hero/CliHeroSkillManager.h"
#include "game/battleview/screen/BattleLayouts.h"
#include "game/battleview/screen/BattleScreen.h"
#include "game/battleview/screen/MapSpot.h"
#include "game/config/ConfHeroUnit.h"
#include "game/core/node/DisplayUtil.h"

#include <battle_events.pb.h>

namespace varn {

namespace {

const ConfHeroUnit* heroRowOf(const std::string& unitId)
{
    const FightActorHero* hero = CliHeroSkillManager::Instance()->getHeroUnitHeroData(unitId);
    return hero ? rowOf<ConfHeroUnit>(hero->getConfId()) : nullptr;
}

} // namespace

void RetreatSigns::showForSuperWeapon(const msg::SCFightRetreat& message)
{
    // A sign that still stands is kept, and a message without the animation or either coordinate
    // raises nothing.
    if (m_superWeapon || !message.has_superweaponanisn() || !message.has_superweaponbornx() || !message.has_superweaponborny()) return;
    const engine::Vec2 point = BattleEffects::mapPointOf({message.superweaponbornx(), message.superweaponborny()});
    m_superWeapon = raise(superWeaponLayout(message.superweaponanisn()), point);
}

void RetreatSigns::showForHeroes()
{
    for (const FightActor* actor : ActorManager::Instance()->getHeroUnits()) {
        const ConfHeroUnit* row = actor->isAtker() && !actor->isDead() ? heroRowOf(actor->getId()) : nullptr;
        // The entry stays after the hero has left, and also when raise gave null, so a later call
        // raises no second sign for the same unit.
        if (row && !m_heroes.contains(actor->getId()))
            m_heroes[actor->getId()] = raise(effectLayout(row->retreatAniSn), cellCentreOf(actor->getGridPos()));
    }
}

void RetreatSigns::superWeaponLeaves(int32_t animationSn) { replace(m_superWeapon, superWeaponLayout(animationSn)); }

void RetreatSigns::heroLeaves(const std::string& unitId)
{
    const auto it = m_heroes.find(unitId);
    const ConfHeroUnit* row = it != m_heroes.end() ? heroRowOf(unitId) : nullptr;
    if (row) replace(it->second, effectLayout(row->retreatEndAniSn));
}

RetreatSigns::Sign RetreatSigns::raise(const std::string& layout, const engine::Vec2& point)
{
    // An empty layout name or a node that can't be made ends in null, which replace accepts.
    engine::Node* sign = layout.empty() ? nullptr : DisplayUtil::CsbnodeByName(layout);
    if (!sign) return nullptr;
    sign->setPosition(point);
    m_layer->addChild(sign);
    DisplayUtil::PlayNodeAnimationByName(sign, "animation", true);
    return sign;
}

void RetreatSigns::replace(Sign& sign, const std::string& farewell)
{
    if (!sign) return;
    // The position has to be read while the sign is still there, so the farewell starts before the
    // removal.
    BattleScreen::playOnce(farewell, m_layer, sign->position());
    std::exchange(sign, nullptr)->removeFromParent();
}

} // namespace varn
