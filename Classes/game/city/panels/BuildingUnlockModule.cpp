/*
 * Shows what a finished upgrade allows the player to build, by comparing the row of the new level
 * with the one before it. setData fills one slot per gain, up to the number that the view has, and
 * chooses one itself so that the picture is not empty. A tap on another slot takes the same way
 * through onBtnCheckNewBuild, which marks the slot and shows the building's first level.
 */
#include "game/city/panels/BuildingUnlockModule.h"

#include "game/city/panels/BuildingRows.h"
#include "game/city/panels/UnlockView.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ModuleId.h"
#include "game/model/Records.h"
#include "game/model/Types.h"

namespace varn {

MODULE(BuildingUnlockModule, ModuleId::BuildingUnlock)
PANEL(BuildingUnlockModule, "csd/panel/building_unlock.csb")
{
    bindCloseButtons();
    content.click("btn_yes", &BuildingUnlockModule::close);
}

// The levels of a building have consecutive rows.
void BuildingUnlockModule::setData(const BuildingData& building)
{
    m_sn = building.confid;
    const auto* row = rowOf<ConfBuilding>(m_sn);
    // Row 121002 is compared with 121001. Without a row before it there is nothing to compare, and
    // the panel keeps the texts of its layout.
    const auto* before = row ? rowOf<ConfBuilding>(m_sn - 1) : nullptr;
    if (!before) return;
    setTitle(LangManager::Instance()->getStr("building_detail_panel_title"));
    content().format("txt_desc", "building_unlock_lv", row->level);

    const bool raisesLimits = row->buildingType1 == BuildingType::Headquarters;
    const std::vector<LimitGain> gains = raisesLimits ? limitGains(before->level, row->level) : std::vector<LimitGain>();
    const int shown = std::min(static_cast<int>(gains.size()), UnlockView::kSlots);
    const UnlockView view(content());
    view.hide();
    view.showSlots(gains.size());
    content().visible("node_BuildingUnlockList", raisesLimits);
    content().visible("node_BuildingUnlockList.common_title1_1", shown > 0);
    for (int number = 1; number <= shown; ++number) {
        const LimitGain gain = gains[static_cast<size_t>(number) - 1];
        const PanelPart slot = view.slot(number);
        if (const ConfBuilding* first = firstLevelOf(gain.buildingType))
            slot.image("img_icon", "building_icon_" + first->buildingCsdImage + ".png");
        slot.plain("txt_num", std::to_string(gain.count));
        // The gain is copied into the handler, because the list it comes from is gone when setData
        // returns.
        slot.click("btn_1", [this, number, gain] { onBtnCheckNewBuild(number, gain.buildingType); });
    }
    // The highest even slot is chosen: 5 shown gives 5 / 2 * 2 = 4, and 3 gives 2. A single one
    // gives 0, which max lifts to 1. Slots count from 1 and the list from 0, hence the step back
    // below.
    const int chosen = std::max(1, shown / 2 * 2);
    if (shown > 0) onBtnCheckNewBuild(chosen, gains[static_cast<size_t>(chosen) - 1].buildingType);
}

void BuildingUnlockModule::onBtnCheckNewBuild(int slot, int32_t buildingType)
{
    const UnlockView view(content());
    view.mark(slot);
    if (const ConfBuilding* first = firstLevelOf(buildingType)) view.show(*first);
}

} // namespace varn
