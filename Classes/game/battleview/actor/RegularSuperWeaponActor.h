// Super weapons on land, in the air, at sea and over it. While its skill lasts, one has another picture and other weapons.
// What its skin leaves empty comes from the rows of its type and of its unit.
#pragma once

#include "game/battleview/actor/RegularPlaneActor.h"
#include "game/battleview/actor/Seafaring.h"

namespace varn::msg {
class DFightUnit;
} // namespace varn::msg

namespace engine {
class ClippingNode;
class Sprite;
}

namespace varn {

class ConfSuperWeaponSkin;
class ConfSuperWeaponType;

// Makes a super weapon of a ground unit or of a plane.
template <class Base>
class SuperWeapon : public Base {
public:
    void skillStart() override { change(m_skill); }
    void skillEnd() override { change(m_normal); }
    void doRetreat() override;

protected:
    void setData(const msg::DFightUnit& unit) override;
    void initData() override;

    // Empty rows stand in for missing ones.
    const ConfSuperWeaponType* m_kind = nullptr;
    const ConfSuperWeaponSkin* m_skin = nullptr;

private:
    struct Form {
        std::string animationId;
        int32_t weapon1 = 0, weapon2 = 0;
        int32_t effect = 0; // the row of ConfResCsb that hides the change into it
    };
    void change(const Form& form);

    Form m_normal, m_skill;
    int32_t m_retreatAnimationSn = 0;
};

class RegularSuperWeaponActor : public SuperWeapon<FightActor> {
public:
    ENGINE_CREATE(RegularSuperWeaponActor)
};

class RegularSuperWeaponPlaneActor : public SuperWeapon<RegularPlaneActor> {
public:
    ENGINE_CREATE(RegularSuperWeaponPlaneActor)
};

// Wades: in the water it stands lower, and what is under the surface is cut off.
class RegularSuperWeaponSeaActor : public RegularSuperWeaponActor {
public:
    ENGINE_CREATE(RegularSuperWeaponSeaActor)
    using RegularSuperWeaponActor::init;
    bool init(const msg::DFightUnit& unit) override;
    void process(float dt) override;
    void doNavyInBattle() override { appearAtSea(); }

private:
    void addAnimation() override;
    void onBodyTurned() override { m_wake.turn(m_direction[Body]); }
    engine::Vec2 getFireOffsetPos() const override;
    void wade(bool inWater);

    engine::ClippingNode* m_clip = nullptr; // a child; holds the body
    engine::Sprite* m_stencil = nullptr;
    Wake m_wake;
    TwoForms m_forms{TwoForms::Unknown};
};

// Floats just above the water.
class RegularSuperWeaponSeaPlaneActor : public RegularSuperWeaponActor {
public:
    ENGINE_CREATE(RegularSuperWeaponSeaPlaneActor)
    using RegularSuperWeaponActor::init;
    bool init(const msg::DFightUnit& unit) override;
    void doNavyInBattle() override { appearAtSea(); }

private:
    ActorAnimation* createAnimation() override;
};

} // namespace varn
