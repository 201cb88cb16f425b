// What an actor can be asked to do. Banks, tables and scripts speak of actions by these numbers.
#pragma once

#include <cstdint>

namespace varn {

namespace ActorAction {
enum : int32_t {
    Keep = -1, // in a request: the channel goes on with what it does
    IDLE1 = 0,
    IDLE2 = 1,
    RUN = 2,
    ATTACK1 = 3, // at a target on the ground
    ATTACK2 = 4, // at one in the air
    DEATH = 5,
    CHEER = 6,
    DESTROY = 7,
    UPGRADE = 101,
    REBORN = 102,
    MAKE = 201,
    RESEARCH = 301,
    TRAINING = 401,
    COMPLETE = 402,
    RECEIVE = 501,
    PRODUCTION = 601,
    STORAGE = 602,
    OPEN = 701,
    CLOSE = 702,
    EndlessAttack = 1001, // the drawing of ATTACK1, over and over
};
}

struct ActorActionInfo {
    int32_t id;
    const char* name;
    bool playsOnce;
};

inline constexpr ActorActionInfo kActorActions[] = {
    {ActorAction::IDLE1, "IDLE1", false},       {ActorAction::IDLE2, "IDLE2", false},
    {ActorAction::RUN, "RUN", false},           {ActorAction::ATTACK1, "ATTACK1", true},
    {ActorAction::ATTACK2, "ATTACK2", true},    {ActorAction::DEATH, "DEATH", true},
    {ActorAction::CHEER, "CHEER", false},       {ActorAction::DESTROY, "DESTROY", true},
    {ActorAction::UPGRADE, "UPGRADE", false},   {ActorAction::REBORN, "REBORN", false},
    {ActorAction::MAKE, "MAKE", false},         {ActorAction::RESEARCH, "RESEARCH", false},
    {ActorAction::TRAINING, "TRAINING", false}, {ActorAction::COMPLETE, "COMPLETE", true},
    {ActorAction::RECEIVE, "RECEIVE", false},   {ActorAction::PRODUCTION, "PRODUCTION", false},
    {ActorAction::STORAGE, "STORAGE", false},   {ActorAction::OPEN, "OPEN", true},
    {ActorAction::CLOSE, "CLOSE", true},
};

constexpr bool playsOnce(int32_t action)
{
    for (const ActorActionInfo& info : kActorActions)
        if (info.id == action) return info.playsOnce;
    return false;
}

// The group of the process registry that an animation runs in: panels go on while the map stands still.
namespace AnimationGroup {
enum : int32_t { Panel = 0, Map = 1 };
}

} // namespace varn
