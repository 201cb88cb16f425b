/*
 * Makes super weapons out of a ground unit or a plane by laying two forms over it, normal and
 * skill, each with a picture, two weapons and an effect. setData works both out once from the rows
 * of skin, type and unit; initData puts on the normal one, and skillStart and skillEnd swap them
 * through change. The wading actor also puts its body in a clipping node, whose window and place
 * change between land and water.
 */
#include "game/battleview/actor/RegularSuperWeaponActor.h"

#include "engine/node/Shapes.h"
#include "game/animation/ActorKinds.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/actor/ActorFactory.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfSuperWeapon.h"
#include "game/config/ConfSuperWeaponSkin.h"
#include "game/config/ConfSuperWeaponSkinData.h"
#include "game/config/ConfSuperWeaponType.h"
#include "game/core/event/ResponderManager.h"

#include <battle_events.pb.h>

namespace varn {

using engine::Vec2;

ACTOR(RegularSuperWeaponActor, UnitType::SuperVehicle)
ACTOR(RegularSuperWeaponPlaneActor, UnitType::SuperAircraft)
ACTOR(RegularSuperWeaponSeaActor, UnitType::SuperShip)
ACTOR(RegularSuperWeaponSeaPlaneActor, UnitType::SuperSubmarine)

namespace {

template <class Row>
const Row& rowOrEmpty(int32_t sn)
{
    // The empty row is static and lives on, so m_kind and m_skin can point at it and be read
    // without a test for null.
    static const Row empty{};
    const Row* row = rowOf<Row>(sn);
    return row ? *row : empty;
}

// The skin's pair of numbers if it has one, else the type's.
Vec2 pairOf(int32_t skinX, int32_t skinY, int32_t typeX, int32_t typeY)
{
    // The pair is taken whole: a skin with (0, 40) over a type with (100, 60) gives (0, 40), not
    // (100, 40).
    const bool own = skinX != 0 || skinY != 0;
    return {static_cast<float>(own ? skinX : typeX), static_cast<float>(own ? skinY : typeY)};
}

} // namespace

// ---- SuperWeapon

template <class Base>
void SuperWeapon<Base>::setData(const msg::DFightUnit& unit)
{
    Base::setData(unit);
    const auto& row = rowOrEmpty<ConfActor>(unit.sn());
    const auto* skinData = rowOf<ConfSuperWeaponSkinData>(unit.superweaponskinsn());
    m_kind = &rowOrEmpty<ConfSuperWeaponType>(rowOrEmpty<ConfSuperWeapon>(unit.superweaponsn()).type);
    m_skin = &rowOrEmpty<ConfSuperWeaponSkin>(skinData ? skinData->skinId : 0);

    const auto weapon = [&](FInt ConfSuperWeaponSkinData::* ofSkin, int32_t own) {
        // For weapons 0 counts as the skin's choice, and only a negative number falls back to the
        // unit's own. For the animations below 0 falls back too.
        return skinData && skinData->*ofSkin >= 0 ? static_cast<int32_t>(skinData->*ofSkin) : own;
    };
    const auto animation = [](int32_t ofSkin, int32_t ofType) { return ofSkin > 0 ? ofSkin : ofType; };
    // The skill picture decides for both forms, so the normal and the skill picture come from the
    // same source.
    const bool skinned = !m_skin->skillImage.empty();
    m_normal = {skinned ? m_skin->battleImage : row.battleImage, weapon(&ConfSuperWeaponSkinData::weapon1, row.weapon1),
                weapon(&ConfSuperWeaponSkinData::weapon2, row.weapon2), animation(m_skin->endCsbSn, m_kind->endCsbSn)};
    m_skill = {skinned ? m_skin->skillImage : row.skillImage, weapon(&ConfSuperWeaponSkinData::weapon3, row.weapon3),
               weapon(&ConfSuperWeaponSkinData::weapon4, row.weapon4), animation(m_skin->starCsbSn, m_kind->starCsbSn)};
    m_retreatAnimationSn = animation(m_skin->retreatAnimationSn, m_kind->retreatAnimationSn);
    this->m_speed = std::max(BattleEffects::bounded(unit.speed()), 0.0f);
}

template <class Base>
void SuperWeapon<Base>::initData()
{
    this->takeActorRow();
    // Needs m_normal, so setData must have run before; the body is then made from this picture.
    this->m_animationId = m_normal.animationId;
    this->m_weapon1 = m_normal.weapon1;
    this->m_weapon2 = m_normal.weapon2;
}

template <class Base>
void SuperWeapon<Base>::change(const Form& form)
{
    // The end of a skill may come after death, and must not put a new body in place of the dying
    // one.
    if (this->m_bDead) return;
    this->effects().playAniByCfgId({&form.effect, 1});
    if (!form.animationId.empty()) this->reloadBody(form.animationId);
    // A reloaded body has to be given the present action and height again. Without a picture of
    // its own the form keeps the old body and changes only effect and weapons.
    this->act(this->m_action);
    this->setHeight(this->m_height);
    this->m_weapon1 = form.weapon1;
    this->m_weapon2 = form.weapon2;
}

template <class Base>
void SuperWeapon<Base>::doRetreat()
{
    Base::doRetreat();
    ResponderManager::dispatch(Event::SuperWeaponLeft, m_retreatAnimationSn);
}

// The members are defined in this source file, so each base in use must be instantiated here; a
// new base needs its own line.
template class SuperWeapon<FightActor>;
template class SuperWeapon<RegularPlaneActor>;

// ---- RegularSuperWeaponSeaActor

bool RegularSuperWeaponSeaActor::init(const msg::DFightUnit& unit)
{
    if (!RegularSuperWeaponActor::init(unit)) return false;
    // A skin with a spray image brings its own wake, else the type's row is used.
    if (m_skin->sprayImage.empty()) m_wake.add(*this, *m_kind);
    else m_wake.add(*this, *m_skin);
    m_forms.prepare(*this, "BATTLE_SUPER_WEAPON_TO_SEA_EFF", "105", "BATTLE_SUPER_WEAPON_TO_GOUND_EFF", "104");
    // Starts uncut and without a wake until process finds out what is under the actor. It needs
    // the clip and the stencil, which addAnimation makes.
    wade(false);
    return true;
}

void RegularSuperWeaponSeaActor::addAnimation()
{
    m_stencil = engine::Sprite::create();
    // Anchored at the middle of its lower edge, so the stencil's position is the waterline and its
    // size reaches up from there.
    m_stencil->setAnchor({0.5f, 0});
    addChild(m_clip = engine::ClippingNode::create(m_stencil));
    m_clip->addChild(m_pAnimation);
}

void RegularSuperWeaponSeaActor::process(float dt)
{
    RegularSuperWeaponActor::process(dt);
    if (m_forms.change(*this, TwoForms::formUnder(*this))) wade(m_forms.form() == TwoForms::Water);
}

void RegularSuperWeaponSeaActor::wade(bool inWater)
{
    // On land the window is made wide instead of being taken away: 1000 by 1000 from y -200
    // reaches from -500 to 500 across and up to 800.
    const Vec2 size = inWater ? pairOf(m_skin->clipW, m_skin->clipH, m_kind->clipW, m_kind->clipH) : Vec2(1000, 1000);
    m_stencil->setContentSize({size.x, size.y});
    m_stencil->setPosition(inWater ? pairOf(m_skin->clipX, m_skin->clipY, m_kind->clipX, m_kind->clipY) : Vec2(0, -200));
    m_clip->setPosition(inWater ? pairOf(m_skin->seaX, m_skin->seaY, m_kind->seaX, m_kind->seaY) : Vec2());
    m_wake.setVisible(inWater);
}

// The body hangs in the clip, so shots must start shifted by as much as wade has moved it.
Vec2 RegularSuperWeaponSeaActor::getFireOffsetPos() const { return m_clip->position(); }

// ---- RegularSuperWeaponSeaPlaneActor

bool RegularSuperWeaponSeaPlaneActor::init(const msg::DFightUnit& unit)
{
    if (!RegularSuperWeaponActor::init(unit)) return false;
    // Set after the base's init, so that this height is the one that stays.
    setHeight(20);
    return true;
}

ActorAnimation* RegularSuperWeaponSeaPlaneActor::createAnimation() { return PlaneActorAnimation::create(inOwnColours(m_animationId)); }

} // namespace varn
