// The player's orders to his three groups: their cool-downs, the flag of the last order, and the red lines from the
// units to where they were sent.
#pragma once

#include "engine/node/Shapes.h"

#include <array>

namespace varn {

class BattleScreen;
struct MapSpot;

class GroupOrders {
public:
    static constexpr int32_t kGroups = 3;

    GroupOrders(BattleScreen& screen, engine::DrawNode* canvas) : m_screen(screen), m_canvas(canvas) {}
    static bool isGroup(int32_t group) { return group >= 0 && group < kGroups; }

    // A ring under each of its units.
    void markUnits(int32_t group);
    bool isCooling(int32_t group) const { return stateOf(group).cooling; }
    // To the tower, or without one to the spot.
    void doGroupOperation(int32_t group, const MapSpot& spot, const std::string& towerId);
    void setRedLineInfo(int32_t group, const engine::Vec2& target);
    void process(float dt);

private:
    struct Group {
        bool cooling = false;
        float sinceOrder = 0;
        float lineTime = 0; // seconds left
        engine::Vec2 lineTarget;
    };

    Group& stateOf(int32_t group) { return m_groups[static_cast<size_t>(group)]; }
    const Group& stateOf(int32_t group) const { return m_groups[static_cast<size_t>(group)]; }
    void plantFlag(int32_t group, const engine::Vec2& point);
    void removeFlag();
    void processCooldowns(float dt);
    void processRedLine(float dt);

    BattleScreen& m_screen;
    engine::RefPtr<engine::DrawNode> m_canvas;
    std::array<Group, kGroups> m_groups;
    engine::WeakPtr<engine::Node> m_flag;
    float m_flagTime = 0; // seconds left
};

} // namespace varn
