// The performance of a player's skill on the map. The damage comes from the battle; a show only looks like it.
// A screen gets one from the factory, starts it, ticks it, and removes it from its parent when it is finished.
#pragma once

#include "engine/node/Node.h"
#include "game/battle/input/BattleTypes.h"

#include <string>
#include <vector>

namespace varn {

struct BattleSkillAudio;
class ConfSkill;
class ConfSkillEffect;

// The use of a skill, or one later move of its aim: battle time and a point of the battle grid.
struct BattleSkillOperationInfo {
    float time = 0, x = 0, y = 0;
};

class BattleSkillShow : public engine::Node {
public:
    using Operations = std::vector<BattleSkillOperationInfo>;

    using Node::init;
    // What covers the screen is shown in the holder of the heads-up display.
    bool init(const std::string& id, const ConfSkill& skill, engine::Node* hudHolder);
    // Adds itself to one of the layers.
    void start(engine::Node* actorLayer, engine::Node* topLayer, engine::Node* groundLayer, const Operations& operations);
    void process(float dt);
    // The skill is over; some shows play to their end all the same.
    virtual void end() {}

    const std::string& getId() const { return m_id; }
    bool isFinished() const { return m_finished; }

protected:
    // The show stands at its point by then.
    virtual void begin(const Operations& operations) = 0;
    virtual void step(float) {}

    void moveTo(const BattleSkillOperationInfo& operation);
    const ConfSkillEffect* firstEffect() const;
    void playSound(std::vector<std::string> BattleSkillAudio::* list) const;
    static void shake(float amplitude);

    std::string m_id;
    const ConfSkill* m_skill = nullptr;
    engine::WeakPtr<engine::Node> m_topLayer, m_groundLayer, m_hudHolder;
    engine::Vec2 m_point;
    float m_total = 0; // seconds since the start
    bool m_finished = false;
};

class BattleSkillShowFactory {
public:
    // Null for a skill that has no show.
    static BattleSkillShow* getSkillShow(EBattleType kind, const std::string& id, int32_t skillSn, engine::Node* hudHolder);
};

} // namespace varn
