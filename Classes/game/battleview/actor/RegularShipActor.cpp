/*
 * Gives ships their wake, their swell and an attacker's entry from the sea, and builds carriers,
 * submarines and amphibians on top. The submarine changes its picture with its orders, the
 * amphibian with the ground under it; both keep the present form in a TwoForms and reload the body
 * when that reports a change. The carrier only shows or hides single planes on its deck, as its
 * plane actors ask.
 */
#include "game/battleview/actor/RegularShipActor.h"

#include "game/animation/ActorKinds.h"
#include "game/battle/input/SkinUtils.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/actor/ActorFactory.h"
#include "game/battleview/hero/CliSkinManager.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfAircraftCarriers.h"
#include "game/config/TemplateDataUtil.h"

namespace varn {

using engine::Vec2;

ACTOR(RegularShipActor, UnitType::Ship, UnitType::PhantomThird)
ACTOR(RegularAircraftCarriersActor, UnitType::Carrier)
ACTOR(RegularSubmarineActor, UnitType::Submarine)
ACTOR(RegularAmphibiousActor, UnitType::Amphibian)

// ---- RegularShipActor

bool RegularShipActor::init(const msg::DFightUnit& unit)
{
    if (!FightActor::init(unit)) return false;
    if (const ConfActorType* kind = TemplateDataUtil::getConfActorType(m_sn)) m_wake.add(*this, *kind);
    return true;
}

ActorAnimation* RegularShipActor::createAnimation() { return ShipActorAnimation::create(inOwnColours(m_animationId)); }

void RegularShipActor::findImages(std::string& battleImage, std::string& otherImage) const
{
    // The skin's pictures win; the unit's own row is read only when the skin manager has none.
    if (CliSkinManager::Instance()->getAllSkinBattleImages(m_id, battleImage, otherImage)) return;
    const auto* row = rowOf<ConfActor>(m_sn);
    if (!row) return;
    battleImage = row->battleImage;
    otherImage = row->otherImage;
}

void RegularShipActor::doNavyInBattle()
{
    constexpr float kInbound = 70, kOnGuard = 250;
    if (m_bHeroUnit) return appearAtSea();
    m_targetDirection[Body] = m_bAtker ? kInbound : kOnGuard;
    m_battlePos = m_gridPos;
    m_sailsIn = m_bAtker;
    // A step of no time puts the ship at the start of its way at once, so it is not first drawn at
    // its battle position.
    if (m_sailsIn) processInBattle(0);
}

void RegularShipActor::process(float dt)
{
    FightActor::process(dt);
    if (m_sailsIn) processInBattle(dt);
    if (!isMoving()) setHeight(m_swell.heightAfter(dt));
}

void RegularShipActor::processInBattle(float dt)
{
    constexpr float kSeconds = 2, kWay = 10 * BattleMapManager::kGridSize;
    m_entryTime = std::min(m_entryTime + dt, kSeconds);
    // The ship begins ten cells below its battle position in y: after 1 of the 2 seconds five are
    // left. The time is capped at kSeconds, so the last step lands exactly on m_battlePos.
    setGridPosition(m_battlePos - Vec2(0, kWay * (1 - m_entryTime / kSeconds)));
    // Death also ends the entry, and the ship stays where it was hit.
    m_sailsIn = m_entryTime < kSeconds && !m_bDead;
}

void RegularShipActor::setDirectionEnabled(bool enabled)
{
    FightActor::setDirectionEnabled(enabled);
    m_wake.setDirectionEnabled(enabled);
}

// ---- RegularAircraftCarriersActor

ActorAnimation* RegularAircraftCarriersActor::createAnimation()
{
    const ConfActorSkinLogicData* skin = CliSkinManager::Instance()->getSkinCfg(m_id);
    // Which planes stand on deck depends on the ship and its skin, with 0 for no skin. If a row is
    // missing the plane's name stays empty.
    const auto* wing = rowOf<ConfAircraftCarriers>(SkinUtils::GetAircraftCarriersInfoSn(m_sn, skin ? static_cast<int32_t>(skin->sn) : 0));
    const auto* plane = wing ? rowOf<ConfActor>(wing->planSn) : nullptr;
    return ShipAircraftCarriersAnimation::create(inOwnColours(m_animationId), plane ? inOwnColours(plane->battleImage) : std::string());
}

void RegularAircraftCarriersActor::aircraftPlaneTakeOff(int32_t slot)
{
    // The slot is the plane's m_index, handed over by RegularAircraftPlaneActor::showOnDeck.
    m_pAnimation->setPlaneAnimationVisible(static_cast<unsigned>(slot), false);
}
void RegularAircraftCarriersActor::aircraftPlaneLanding(int32_t slot)
{
    m_pAnimation->setPlaneAnimationVisible(static_cast<unsigned>(slot), true);
}

// ---- RegularSubmarineActor

bool RegularSubmarineActor::init(const msg::DFightUnit& unit)
{
    if (!RegularShipActor::init(unit)) return false;
    m_depth.prepare(*this, "BATTLE_SUBMARINE_UNDER_EFF", "", "BATTLE_SUBMARINE_ON_EFF", "");
    return true;
}

void RegularSubmarineActor::initData()
{
    RegularShipActor::initData();
    findImages(m_surfacedImage, m_submergedImage);
    // The first body is the submerged one, to match m_depth, which starts as Water. The pictures
    // must be known before the body is made.
    m_animationId = m_submergedImage;
}

void RegularSubmarineActor::doUnderEff()
{
    // Several orders in a row ask for the dive; the body is reloaded only when change answers
    // true.
    if (m_depth.change(*this, TwoForms::Water)) reloadBody(m_submergedImage);
}

void RegularSubmarineActor::doOnEff()
{
    if (m_depth.change(*this, TwoForms::Land)) reloadBody(m_surfacedImage);
}

void RegularSubmarineActor::doWait()
{
    RegularShipActor::doWait();
    doUnderEff();
}

void RegularSubmarineActor::doMove(const std::vector<Vec2>& path)
{
    RegularShipActor::doMove(path);
    doUnderEff();
}

void RegularSubmarineActor::doRetreat()
{
    RegularShipActor::doRetreat();
    doUnderEff();
}

// Up first: the muzzles are those of the surfaced boat, and a new picture would take the flash away.
void RegularSubmarineActor::doAttack(SAttackInfo& info)
{
    doOnEff();
    RegularShipActor::doAttack(info);
}

// ---- RegularAmphibiousActor

bool RegularAmphibiousActor::init(const msg::DFightUnit& unit)
{
    if (!RegularShipActor::init(unit)) return false;
    const ConfActorType* kind = TemplateDataUtil::getConfActorType(m_sn);
    // A type without a spray image gets no effects for the change between land and sea.
    if (kind && !kind->sprayImage.empty()) m_forms.prepare(*this, kind->aniGround2Sea, kind->aniSea2Ground);
    return true;
}

// A plain picture, which the swell does not lift.
ActorAnimation* RegularAmphibiousActor::createAnimation()
{
    // Both pictures are kept here, since process needs them for each later change. The sea picture
    // comes first, as m_forms starts as Water.
    findImages(m_seaImage, m_groundImage);
    return ActorAnimation::create(inOwnColours(m_seaImage));
}

void RegularAmphibiousActor::process(float dt)
{
    RegularShipActor::process(dt);
    // While the ship still sails in, change is not called, so the form is first checked once the
    // entry is over.
    if (!isStartFight() || !m_forms.change(*this, TwoForms::formUnder(*this))) return;
    const bool swims = m_forms.form() == TwoForms::Water;
    // With no ground picture, or the same one, the body stays; the wake is still switched below.
    if (!m_groundImage.empty() && m_groundImage != m_seaImage) reloadBody(swims ? m_seaImage : m_groundImage);
    m_wake.setVisible(swims);
}

} // namespace varn
