// What an actor is doing as far as the eye is concerned: it decides the body's action and what is switched on and off
// with it. Any state may follow any other, also itself; nothing follows death.
#pragma once

namespace varn {

class FightActor;

enum class EFSMStateType { None, Hide, Wait, Move, Attack, Flame, Death, Active, Immobilize, Open };

class FightActorFSM {
public:
    void enterState(FightActor& actor, EFSMStateType type);
    void exexuteState(FightActor& actor) const;
    EFSMStateType state() const { return m_state; }

private:
    EFSMStateType m_state = EFSMStateType::None;
};

} // namespace varn
