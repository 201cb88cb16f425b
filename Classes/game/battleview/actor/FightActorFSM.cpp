/*
 * A table drives what an actor shows: each row says whether walking stops, which action the body
 * plays and what runs on entering and on leaving. enterState runs the old state's exit, stores the
 * new state and then applies the new row. The exit therefore undoes what the enter switched on,
 * whichever state comes next. exexuteState is the check that turns a finished walk into a wait.
 */
#include "game/battleview/actor/FightActorFSM.h"

#include "game/animation/ActorAction.h"
#include "game/battleview/actor/FightActor.h"

namespace varn {

namespace {

// The rows are found by the number of the enum value, so kStates must keep the order of
// EFSMStateType.
struct State {
    bool stops;
    int32_t action;
    void (*enter)(FightActor&);
    void (*exit)(FightActor&);
};

void hide(FightActor& actor) { actor.setVisible(false); }
void show(FightActor& actor) { actor.setVisible(true); }
void stun(FightActor& actor) { actor.overlays().showImmoblizeEffect(); }
void wake(FightActor& actor) { actor.overlays().removeImmoblizeEffect(); }
void quench(FightActor& actor) { actor.overlays().removeFlameEffect(); }
void opened(FightActor& actor) { actor.doOpenCompleted(); }

// clang-format off
constexpr State kStates[] = {
    //               stops  the body's action           enter    exit
    /* None */       {false, ActorAction::Keep,          nullptr, nullptr},
    /* Hide */       {true,  ActorAction::IDLE1,         hide,    show},
    /* Wait */       {true,  ActorAction::IDLE1,         nullptr, nullptr},
    /* Move */       {false, ActorAction::RUN,           nullptr, nullptr},
    /* Attack */     {false, ActorAction::Keep,          nullptr, nullptr},
    /* Flame */      {false, ActorAction::EndlessAttack, nullptr, quench},
    /* Death */      {false, ActorAction::DEATH,         nullptr, nullptr},
    /* Active */     {false, ActorAction::IDLE2,         nullptr, nullptr},
    /* Immobilize */ {true,  ActorAction::IDLE1,         stun,    wake},
    /* Open */       {false, ActorAction::OPEN,          nullptr, opened},
};
// clang-format on

const State& rowOf(EFSMStateType type) { return kStates[static_cast<size_t>(type)]; }

} // namespace

void FightActorFSM::enterState(FightActor& actor, EFSMStateType type)
{
    if (m_state == EFSMStateType::Death) return;
    // A state entered again also passes here: Immobilize after Immobilize takes the effect off and
    // shows it anew.
    if (const auto exit = rowOf(m_state).exit) exit(actor);
    m_state = type;
    const State& state = rowOf(type);
    if (state.stops) actor.stopWalking();
    if (state.action != ActorAction::Keep) actor.act(state.action);
    if (state.enter) state.enter(actor);
}

void FightActorFSM::exexuteState(FightActor& actor) const
{
    if (m_state == EFSMStateType::Move && !actor.isMoving()) actor.doWait();
}

} // namespace varn
