// The panels of upgrades show what a level unlocks in the same nodes: up to eight slots in "node_BuildingUnlockList", and
// one thing close up in "node_BuildingUnlockView".
#pragma once

#include "game/ui/PanelPart.h"

namespace varn {

class ConfActor;
class ConfBuilding;
class ConfSkill;

class UnlockView {
public:
    static constexpr int kSlots = 8;

    explicit UnlockView(const PanelPart& content) : m_content(content) {}

    // From 1.
    PanelPart slot(int number) const;
    // So many from the first one on.
    void showSlots(size_t count) const;
    // 0 marks none.
    void mark(int number) const;

    void show(const ConfBuilding& building) const;
    void show(const ConfActor& unit) const;
    void show(const ConfSkill& skill) const;
    void hide() const;

private:
    // Answers the place of its picture.
    engine::Node* describe(const std::string& name, const std::string& description) const;

    PanelPart m_content;
};

} // namespace varn
