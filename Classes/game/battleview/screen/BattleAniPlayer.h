// Plays the animations that belong to an actor but lie under or over all units, and may outlive it: auras, buffs.
#pragma once

#include "engine/node/Node.h"

#include <string>
#include <vector>

namespace varn {

class ConfResCsb;
class FightActor;

class BattleAniPlayer {
public:
    BattleAniPlayer(engine::Node* topLayer, engine::Node* groundLayer) : m_topLayer(topLayer), m_groundLayer(groundLayer) {}
    // False for a row of another type, without a duration, or without its layout.
    bool playAni(FightActor* actor, const ConfResCsb* row);
    void process(float dt);

private:
    struct BattleAniData {
        std::string actorId;
        engine::Vec2 lastGridPos; // of the living actor
        double remaining;
        bool playsAfterDeath;
        engine::RefPtr<engine::Node> holder;
    };
    // False when it is over.
    static bool follow(BattleAniData& animation, float dt);

    engine::RefPtr<engine::Node> m_topLayer;
    engine::RefPtr<engine::Node> m_groundLayer;
    std::vector<BattleAniData> m_animations;
};

} // namespace varn
