// What the simulation needs of those who show a battle.
#pragma once

#include "game/battle/server/BattlePause.h"

#include <cstdint>

namespace google::protobuf {
class Message;
}

namespace varn {

// The battle's controller: the pace of the battle is the player's.
class BattleHost {
public:
    virtual float getSpeed() const = 0;
    virtual BattlePause& pause() = 0;

protected:
    virtual ~BattleHost() = default;
};

// The writer of the record: it gets the battle's input, and then every message that the battle gives.
class BattleRecorder {
public:
    virtual void start(int64_t battleId) = 0;
    virtual void addMessage(float time, int id, const google::protobuf::Message& message) = 0;

protected:
    virtual ~BattleRecorder() = default;
};

} // namespace varn
