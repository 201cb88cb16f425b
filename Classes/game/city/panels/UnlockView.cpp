/*
 * Fills the unlock nodes of a panel and keeps nothing itself but the part they hang under. Each
 * show goes through describe, which reveals the close-up, writes name and description and answers
 * the node where the caller then puts the picture. hide conceals the close-up again and clears
 * that same node.
 */
#include "game/city/panels/UnlockView.h"

#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSkill.h"
#include "game/ui/PanelPictures.h"

namespace varn {

PanelPart UnlockView::slot(int number) const { return m_content.part("node_BuildingUnlockList.node_" + std::to_string(number)); }

// Slots 1 to count become visible and the rest are hidden: 3 leaves 4 to 8 hidden, and a count
// above kSlots shows all eight. A slot without a node is skipped.
void UnlockView::showSlots(size_t count) const
{
    for (int number = 1; number <= kSlots; ++number)
        if (engine::Node* node = slot(number).node()) node->setVisible(static_cast<size_t>(number) <= count);
}

void UnlockView::mark(int number) const
{
    for (int other = 1; other <= kSlots; ++other) slot(other).visible("img_selected", other == number);
}

engine::Node* UnlockView::describe(const std::string& name, const std::string& description) const
{
    const PanelPart view = m_content.part("node_BuildingUnlockView");
    m_content.visible("node_BuildingUnlockView", true);
    view.plain("txt_title", name);
    view.plain("txt_desc", description);
    return view.node("node_BuildingPhoto.node_building");
}

void UnlockView::show(const ConfBuilding& building) const
{
    placeActor(describe(building.name, building.infoDesc), building.buildingCsdImage);
}
void UnlockView::show(const ConfActor& unit) const { placePicture(describe(unit.name, unit.infoDesc), actorPhoto(unit)); }
void UnlockView::show(const ConfSkill& skill) const
{
    placePicture(describe(skill.name, skill.infoDesc), engine::format("skill_photo_%d.png", skill.icon));
}

void UnlockView::hide() const
{
    m_content.visible("node_BuildingUnlockView", false);
    clearPlace(m_content.node("node_BuildingUnlockView.node_BuildingPhoto.node_building"));
}

} // namespace varn
