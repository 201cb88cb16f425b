// The node that shows one actor: a soldier, a vehicle, a building. It is built of the parts that its record lists.
//
// It has three channels, each with an action and an angle: the body and two weapons. Every composite part follows one
// of them, and a request plays only those anew whose channel it changed. An action that plays once stays on its last
// picture; the next request that changes no action, a turn for one, sends that channel back to idling.
//
// Angles are degrees clockwise from the screen's up.
#pragma once

#include "engine/node/Layer.h"
#include "game/animation/ActorAction.h"
#include "game/animation/AnimationData.h"

#include <array>
#include <memory>

namespace varn {

class ActorCompositeAnimation;
class ActorSingleAnimation;
class AnimationItemInterface;
class FAnimation;

class ActorAnimation : public engine::Layer {
public:
    // realAction: the one whose drawing was shown. It may remove the actor.
    using Listener = std::function<void(int action, int realAction)>;

    // An id without a record shows the actor "default".
    static ActorAnimation* create(const std::string& id, int processType = AnimationGroup::Map);
    // An enemy is shown by the actor's twin in the other colours, where the banks have one.
    static std::string idOfSide(const std::string& id, bool isFoe);
    bool init() override;

    // For the parts that are made from now on.
    void setFAniProcessType(int processType) { m_processType = processType; }
    // Reuses the parts that are there; they idle facing up until the next request.
    void setDataById(const std::string& id, bool keepState);
    // Removes every child and builds anew; actions and angles go on.
    void reloadById(const std::string& id);
    const ActorAnimationData* record() const { return m_record; }

    virtual void doAction(int action);
    virtual void doTurn(float angle);
    virtual void doActionAndTurn(int action, float angle);
    void doFullyAction(int body, int weapon1, int weapon2);
    void doFullyTurn(float body, float weapon1, float weapon2);
    // Every request ends here.
    virtual void doFullyActionAndTurn(int body, int weapon1, int weapon2, float bodyAngle, float weapon1Angle, float weapon2Angle);
    // weapon: PartFlag::w1, or else the second. A part that is both body and that weapon follows the weapon this once.
    void doAttakAction(int action, float angle, int weapon);
    void setDirectionEnabled(bool enabled) { m_directionEnabled = enabled; }
    bool isDirectionEnabled() const { return m_directionEnabled; }

    // Replaces the earlier one. It hears of each part that has finished its own drawing of an action, and once of all
    // that had none. An actor without composite parts has finished every action at once.
    void addAniCompleteListener(Listener listener) { m_listener = std::move(listener); }
    void onAniComplete(int action, int realAction);

    // Above the ground; what that does is up to the kind.
    void setHeight(float height);
    float getHeight() const { return m_height; }
    float getWeaponHeight() const { return m_record ? m_record->weaponHeight : 0; }
    float getHPHeight() const { return m_record ? m_record->hpHeight : 0; }
    float getAngle() const { return m_channels[Body].angle; }
    // The body's angle as it is drawn.
    float getStandardAngle() const { return m_standardAngle; }
    int getCurAction() const { return m_channels[Body].action; }
    // False for an action that it plays by another's drawing.
    bool draws(int action) const;

    const engine::Rect& getHsRect() const { return m_hotSpotRect; }
    bool isLocalPointInHS(const engine::Vec2& point) const;
    bool isWorldPointInHS(const engine::Vec2& point) const { return isLocalPointInHS(toNode(point)); }

    std::vector<FAnimation*> getFAnimations() const;
    std::vector<AnimationItemInterface*> partsNamed(const std::string& name) const;
    // Appends the muzzles of a weapon (PartFlag::w1, or else the second), each in the space of its part's parent.
    void getFirePoints(int weapon, int action, std::vector<BindPointData>& out) const;
    // All points of the drawings that are shown.
    std::vector<BindPointData> bindPoints() const;

    // The planes on a carrier's deck; other actors have none.
    virtual void setPlaneAnimationVisible(unsigned /*index*/, bool /*visible*/) {}
    virtual void setPlaneAnimationVisible(bool /*visible*/) {}

protected:
    using Composites = std::vector<std::unique_ptr<ActorCompositeAnimation>>;

    ActorAnimation();
    ~ActorAnimation() override;
    // What `create` does for every kind.
    template <class Kind>
    static Kind* started(Kind* actor, const std::string& id)
    {
        actor->autorelease();
        actor->init();
        actor->setDataById(id, false);
        return actor;
    }
    virtual void updateInternalPositions() {}
    // In the record's order.
    const std::vector<AnimationItemInterface*>& parts() const { return m_parts; }
    const Composites& composites() const { return m_composites; }

private:
    static constexpr float kFirstAngle = 135;
    enum ChannelId { Body, Weapon1, Weapon2 };
    struct Channel {
        int action = ActorAction::IDLE1;
        float angle = kFirstAngle;
        bool dirty = false;
    };
    // What all parts of a channel show while they loop. As small as can be: a crowd turns as fast as its memory comes.
    struct Facing {
        uint8_t mode = 0; // a DirectionMode
        uint8_t direction = 0;
        bool operator==(const Facing&) const = default;
    };
    using Facings = std::array<Facing, 3>;
    struct Role {
        ChannelId channel;
        bool returnsToIdle;
    };

    void resetDatas();
    void use(const ActorAnimationData& record);
    void buildParts(bool hangOnBindPoints);
    void placePart(AnimationItemInterface& part, const ActorAnimationItemData& item);
    void useFA(size_t slot, const ActorAnimationItemData& item);
    void useASA(size_t slot, const ActorAnimationItemData& item);
    ActorCompositeAnimation* useACA(size_t slot, const ActorAnimationItemData& item, engine::Node* bindNode);
    void dropPartsBeyond(size_t sequences, size_t singles, size_t composites);
    void initHotSpotRect();
    bool isPointInHotSpot(const engine::Vec2& point) const;

    void markAllDirty();
    Role roleOf(int32_t flags) const;
    bool looksTheSame() const;
    // False when the next request has to look at the parts.
    bool noteFacings();
    void updateAnimations(bool actionChanged);
    void playPart(ActorCompositeAnimation& part, ChannelId channel);

    std::array<Channel, 3> m_channels;
    ChannelId m_attacking = Body; // a weapon while its attack is requested
    bool m_directionEnabled = true;
    bool m_facingsHold = false; // while all parts play without end, so that only a turn can change what they show
    Facings m_facings;
    float m_standardAngle = kFirstAngle;
    size_t m_completions = 0;
    Composites m_composites;
    std::vector<std::unique_ptr<ActorSingleAnimation>> m_singles;
    std::vector<engine::RefPtr<FAnimation>> m_sequences;
    std::vector<AnimationItemInterface*> m_parts;
    const ActorAnimationData* m_record = nullptr;
    int m_processType = AnimationGroup::Map;
    float m_height = 0;
    engine::Rect m_hotSpotRect;
    Listener m_listener;
};

} // namespace varn
